/*
 * Plays the result of a battle as one timed sequence: stars, headline, damage and time, rewards,
 * and a line of advice. The mediator works out the length of the battle and the advice, and the
 * layer strings its steps together by passing start times, in seconds from the call. Parts are
 * added at once and stay hidden until their time comes. The rewards tell when their counting is
 * over, and that moment ends the sequence. From then on a tap can close the layer, and the
 * mediator leads home.
 */
#include "game/celebration/BattleResultLayer.h"

#include <algorithm>
#include <cmath>

#include "base/DateTimeUtil.h"
#include "base/Numbers.h"
#include "base/i18n.h"
#include "data/BattleRules.h"
#include "game/attack/AttackEvents.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "ui/UIComponentFactory.h"
#include "ui/UIParticleAnimationFactory.h"
#include "velum/Velum.h"

using namespace UIComponentFactory;
using velum::theJuggler;

namespace {

int destroyedPercent(const wire::BattleReport& report) {
    // Rounded down, so that 0.499 counts as 49 and not as a reached 50.
    return toInt32(std::floor(*report.damagePercent * 100));
}

double stageWidth() {
    return velum::theVelum().stage().stageWidth();
}

void showAt(double at, const std::shared_ptr<MPTextField>& text) {
    // A tween of no length works as a switch at the given time; the text must have been hidden
    // before.
    theJuggler().tween(text, 0).alpha(1).after(at);
}

int lootOf(const wire::BattleReport& report) {
    return report.lootedResources.empty() ? 0 : static_cast<int>(*report.lootedResources.front().amount);
}

double timeLeft(const wire::BattleReport& report) {
    return 1000.0 * *report.remainingDurationInSeconds;
}
// In percent. A city that falls before the time is up leaves the hero less tired.
int sparedRest(const wire::BattleReport& report, double battleDuration) {
    return BattleRules::timeBonus(*report.damagePercent, timeLeft(report), battleDuration);
}

}  // namespace

BattleResultLayer::BattleResultLayer(wire::BattleReport shown) : report(std::move(shown)) {
    constexpr double untilTheHandRests = 2;  // it may still be calling troops
    staysFor(untilTheHandRests);
}

void BattleResultLayer::showLayer(double battleDuration, const std::string& advice) {
    const int stars = std::clamp(static_cast<int>(*report.battleScoreInfo->starGain), 0, 3);
    appearAfter(0);
    if (stars > 0) playSFX("s_victory");
    showStars(stars);
    // The headline starts 0.45 s after the last earned star. With three stars, these start at 0.9,
    // 1.15 and 1.4, the headline at 1.85, the course at 2.25, the rewards at 2.85 and the advice
    // at 3.45.
    const double headlineAt = 1.1 + 0.25 * stars;
    showHeadline(stars, headlineAt);
    showCourse(battleDuration - timeLeft(report), headlineAt + 0.4);
    endsAfter(showRewards(sparedRest(report, battleDuration), headlineAt + 1));
    if (!advice.empty()) showAdvice(advice, headlineAt + 1.6);
}

void BattleResultLayer::showAdvice(const std::string& advice, double at) {
    constexpr double width = 820;
    auto lines =
        createAndAddTextField(*this, width, getTextFormat(24, velum::TextAlign::center, 0xFFE08A), advice);
    lines->setWordWrap(true);
    lines->setPosition((stageWidth() - width) / 2, 490);
    lines->setAlpha(0);
    theJuggler().tween(lines, 0.4).alpha(1).after(at);
}

void BattleResultLayer::showHeadline(int stars, double at) {
    const std::string words = i18n("ui.common.battle.result." + std::to_string(stars));
    appear(addWords(getTextFormat(54), words, {stageWidth() / 2, 230}), at, 1.8, "s_victory_splash",
           0.4 + 0.2 * stars);
}

void BattleResultLayer::showCourse(double duration, double at) {
    constexpr double y = 325;
    const double middle = stageWidth() / 2;
    const std::string damage = std::to_string(destroyedPercent(report)) + "%";
    showAt(at + 0.2, showIcon("Damage", {middle - 130, y}, 1, 5, at, damage));
    const std::string time = DateTimeUtil::getUserFriendlyTime(std::max(1000.0, duration));
    showAt(at + 0.4, showIcon("Time", {middle + 8, y}, 1.2, 5, at + 0.2, time));
}

double BattleResultLayer::showRewards(int timeBonus, double at) {
    constexpr double panelTop = 380;
    constexpr int uncounted = -1;  // where each count begins
    const struct {
        const char* icon;
        double x, scale;
        int amount;
        const char* unit;
        double counting, pause;
    } rewards[] = {{"MFFame", -175, 1.3, *report.battleScoreInfo->fameDifference, "", 0.2, 0.1},
                   {"Ore", -50, 1.2, lootOf(report), "", 0.8, 0.7},
                   {"Supply", 110, 1.4, timeBonus, "%", 0.2, 0.2}};
    const double y = panelTop + addRewards(460, panelTop, at, velum::easeInBack, 0).childAt(0).height() / 2;
    at += 0.2;
    for (const auto& reward : rewards) {
        // An amount of exactly -1 leaves nothing to count, so it is written out from the start and
        // its pause is skipped. Any other starts as 0, which is also what fractions above -1 are
        // cut to.
        const bool counts = reward.amount != uncounted;
        const auto text = showIcon(reward.icon, {stageWidth() / 2 + reward.x, y}, reward.scale, 3, at,
                                   std::to_string(counts ? 0 : reward.amount) + reward.unit);
        at += 0.4;
        showAt(at, text);
        if (!counts) continue;
        countOn(text, uncounted, reward.amount, reward.unit, at, reward.counting);
        // The next icon may come before this count is over: fame counts for 0.2 s and pauses for
        // 0.1. For the last reward both are 0.2, so the time returned is the end of its count.
        at += reward.pause;
    }
    return at;
}

void BattleResultLayer::showStars(int earned) {
    constexpr double sideWidth = 140, middleScale = 1.425, bottom = 209;
    if (earned > 0) shine(0.9, {stageWidth() / 2, 130});
    for (int i = 0; i < 3; ++i) {
        const double scale = i == 1 ? middleScale : 1;
        // Half a side star and half the larger middle one: 140 * 2.425 / 2 puts the outer stars
        // 169.75 from the middle.
        const double x = stageWidth() / 2 + (i - 1) * sideWidth * (1 + middleScale) / 2;
        const auto place = [&](const char* assetId) {
            auto star = addPicture(assetId, {x, 0});
            // Scaled before it is measured, so that large and small stars stand on the same line.
            // appear also takes this scale as the one to end on.
            star->setScale(scale);
            star->setY(bottom - star->height() / 2);
            return star;
        };
        const auto empty = place("VictoryStarEmpty");
        empty->setAlpha(0);
        theJuggler().tween(empty, 0.1).alpha(1).ease(velum::easeIn).after(0.3);
        if (i >= earned) continue;
        const double at = 0.9 + 0.25 * i;
        const auto star = place("VictoryStar");
        appear(star, at, 2, "s_victory_star_splash", 0.4 + 0.2 * i);
        sparkle(at, {star->x(), star->y()});
    }
    if (earned > 0) launchFirework(0.8, 0xFFFFC93F, 1.0 / 6, 300);
    if (earned > 1) launchFirework(1.4, 0xFF57C4B8, 3.0 / 7, 120);
    if (earned > 2) launchFirework(2.1, 0xFFEE7FA6, 2.0 / 3, 180);
}

std::shared_ptr<MPTextField> BattleResultLayer::showIcon(const char* assetId, Point middle, double scale,
                                                         double from, double at, const std::string& value) {
    const auto icon = addPicture(assetId, middle);
    icon->setScale(scale);
    // appear multiplies by the icon's own scale, so the division makes the icon start at from
    // itself: 5 / 1.2 * 1.2 is 5.
    appear(icon, at, from / scale);
    auto text = createAndAddTextField(*this, velum::unset, getTextFormat(26), value);
    text->setPosition(middle.x + 30, middle.y - text->height() / 2);
    text->setAlpha(0);
    return text;
}

void BattleResultLayerMediator::start() {
    listen(view.dismissed, [this] {
        dispatch(VictoryScreenEvent::HIDE);
        dispatch(LeaveBattleEvent::RETURN_HOME);
    });
    const double duration = domain->getBattleDuration(*view.report.battleSetup->attackerRestPercentage);
    view.showLayer(duration, advice(duration));
}

// The first reason that applies wins: a defeat, less loot reported than was taken from the city,
// rest that was spared, then the way to the next star. Past the last threshold nothing is left to
// say.
std::string BattleResultLayerMediator::advice(double battleDuration) const {
    if (*view.report.battleScoreInfo->starGain <= 0) return whyItWasLost() + "\n" + howToWin();
    const double won = attack->startingLootableResource - attack->lootableResource;
    // One unit of slack for the fraction that lootOf cuts off: 500.7 taken and 500 reported is no
    // loss.
    if (lootOf(view.report) < won - 1) return i18n("ui.battle.advice.full");
    const int spared = sparedRest(view.report, battleDuration);
    if (spared > 0) return i18n1("ui.battle.advice.rest", std::to_string(spared));
    const std::size_t stars = *view.report.battleScoreInfo->starGain;
    if (stars >= BattleRules::STAR_THRESHOLDS.size()) return "";
    const std::string unused = unusedEnergy();
    return i18n1("ui.battle.advice.nextstar", missingForStar(stars)) + (unused.empty() ? "" : "\n" + unused);
}

std::string BattleResultLayerMediator::whyItWasLost() const {
    using Hero = AttackInfo::AttackingHero;
    if (attack->attackingHero == Hero::absent) return i18n("ui.battle.lost.nobodycame");
    // A fallen hero counts before the clock, and retreat is what remains when neither applies.
    const char* what = attack->attackingHero == Hero::fallen ? "hero" : isTimeUp() ? "time" : "retreat";
    return i18n1(std::string("ui.battle.lost.") + what, missingForStar(0));
}

// How much more of the city, in percent, had to fall for one star more than these.
std::string BattleResultLayerMediator::missingForStar(std::size_t stars) const {
    // The thresholds count from 0, so the index for one star more is the number already earned,
    // which must be below their size. At a threshold of 50 with 42.7 percent destroyed, 42 is
    // taken off and 8 remain. At least 1 is named, so the text does not claim that nothing was
    // missing.
    return std::to_string(
        std::max(1, toInt32(BattleRules::STAR_THRESHOLDS[stars]) - destroyedPercent(view.report)));
}

std::string BattleResultLayerMediator::howToWin() const {
    using Hero = AttackInfo::AttackingHero;
    if (attack->attackingHero == Hero::absent) return i18n("ui.battle.advice.nobodycame");
    // Unless the hero did not come at all, unspent energy outranks the cause of the loss.
    if (std::string unused = unusedEnergy(); !unused.empty()) return unused;
    return i18n(attack->attackingHero == Hero::fallen ? "ui.battle.advice.hero" : "ui.battle.advice.train");
}

std::string BattleResultLayerMediator::unusedEnergy() const {
    constexpr double worthMentioning = 25;  // some troops
    if (attack->energyLeft < worthMentioning) return "";
    return i18n1("ui.battle.advice.energy", std::to_string(toInt32(attack->energyLeft)));
}

bool BattleResultLayerMediator::isTimeUp() const {
    return attack->battleResult && attack->battleResult->remainingDurationInSeconds <= 0;
}
