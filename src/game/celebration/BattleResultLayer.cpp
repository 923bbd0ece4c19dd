#include "game/celebration/BattleResultLayer.h"

#include <algorithm>
#include <cmath>

#include "base/DateTimeUtil.h"
#include "base/NumberUtil.h"
#include "base/i18n.h"
#include "game/attack/AttackEvents.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "ui/UIComponentFactory.h"
#include "ui/UIParticleAnimationFactory.h"
#include "velum/Velum.h"

using namespace UIComponentFactory;
using velum::theJuggler;

namespace {

double stageWidth() {
    return velum::theVelum().stage().stageWidth();
}

// Falls onto its place from nearer to the viewer.
void appear(velum::DisplayObject& part, double at, double from, const char* sound = nullptr,
            double volume = 1) {
    const double rest = part.scaleX();
    part.setAlpha(0);
    part.setScale(from * rest);
    theJuggler().tween(part, 0.2).scale(rest).alpha(1).ease(velum::easeIn).after(at).onEnd([=] {
        if (sound) playSFX(sound, {.volume = volume});
    });
}

}  // namespace

void BattleResultLayer::showLayer(double battleDuration) {
    const int stars = std::clamp(static_cast<int>(*report.battleScoreInfo->starGain), 0, 3);
    const double left = 1000.0 * *report.remainingDurationInSeconds;
    appearAfter(0);
    if (stars > 0) playSFX("s_victory");
    showStars(stars);

    const double width = stageWidth(), headlineAt = 1.1 + 0.25 * stars;
    auto headline = add<MPSprite>();
    auto text = createAndAddTextField(*headline, velum::unset, getTextFormat(54),
                                      i18n("ui.common.battle.result." + std::to_string(stars)));
    text->setPosition(-text->width() / 2, -text->height() / 2);
    headline->setPosition(width / 2, 262);
    appear(*headline, headlineAt, 1.8, "s_victory_splash", 0.4 + 0.2 * stars);

    const int damage = static_cast<int>(std::floor(*report.damagePercent * 100 + 0.5));
    showRow(345, headlineAt + 0.4,
            {{"Damage", std::to_string(damage) + "%"},
             {"Time", DateTimeUtil::getUserFriendlyTime(std::max(1000.0, battleDuration - left))}});

    auto panel = addChild(getScale3DisplayObject("VictoryRewardBg"));
    panel->setWidth(460);
    panel->setPosition(-460, 405);
    auto header =
        createAndAddTextField(*this, velum::unset, getTextFormat(24), i18n("ui.common.battle.rewards"));
    header->setPosition(-header->width(), 392);
    for (velum::DisplayObject* part : {panel.get(), static_cast<velum::DisplayObject*>(header.get())})
        theJuggler()
            .tween(*part, 0.3)
            .x((width - part->width()) / 2)
            .ease(velum::easeIn)
            .after(headlineAt + 1);
    theJuggler().tween(*this, headlineAt + 1).onEnd([] { playSFX("s_reward_swoosh"); });

    const double loot =
        report.lootedResources.empty() ? 0 : static_cast<double>(*report.lootedResources.front().amount);
    const int bonus =
        *report.damagePercent == 1 && battleDuration > 0 ? static_cast<int>(left / battleDuration * 100) : 0;
    showRow(451, headlineAt + 1.3,
            {{"MFFame", std::to_string(*report.battleScoreInfo->fameDifference)},
             {"Ore", NumberUtil::format(static_cast<int>(loot))},
             {"Supply", std::to_string(bonus) + "%"}});
    endsAfter(headlineAt + 2.2);
}

void BattleResultLayer::showStars(int earned) {
    constexpr double sideWidth = 140, middleScale = 1.425, bottom = 209;
    struct Firework {
        double at, x;
        int y;
        std::uint32_t color;
    };
    constexpr Firework fireworks[] = {
        {0.8, 1.0 / 6, 300, 0xFFFFC93F}, {1.4, 3.0 / 7, 120, 0xFF57C4B8}, {2.1, 2.0 / 3, 180, 0xFFEE7FA6}};
    for (int i = 0; i < 3; ++i) {
        const double scale = i == 1 ? middleScale : 1;
        const double x = stageWidth() / 2 + (i - 1) * sideWidth * (1 + middleScale) / 2;
        const auto place = [&](const char* assetId) {
            auto holder = add<MPSprite>();
            auto star = holder->addChild(getDisplayObject(assetId));
            star->setPosition(-star->width() / 2, -star->height() / 2);
            holder->setScale(scale);
            holder->setPosition(x, bottom - holder->height() / 2);
            return holder;
        };
        appear(*place("VictoryStarEmpty"), 0.3, 1);
        if (i >= earned) continue;
        appear(*place("VictoryStar"), 0.9 + 0.25 * i, 2, "s_victory_star_splash", 0.4 + 0.2 * i);
        const Firework& one = fireworks[i];
        theJuggler().tween(*this, one.at).onEnd([this, one] {
            UIParticleAnimationFactory::createFirework(*this, 1, one.color,
                                                       static_cast<int>(one.x * stageWidth()), one.y);
        });
    }
}

// Icons with their values, side by side around the middle.
void BattleResultLayer::showRow(double y, double at,
                                const std::vector<std::pair<std::string, std::string>>& values) {
    constexpr double cell = 150, iconHeight = 44;
    double x = (stageWidth() - cell * static_cast<double>(values.size())) / 2;
    for (const auto& [assetId, value] : values) {
        auto entry = add<MPSprite>();
        auto icon = entry->addChild(getDisplayObject(assetId));
        icon->setScale(iconHeight / icon->height());
        auto text = createAndAddTextField(*entry, velum::unset, getTextFormat(26), value);
        text->setPosition(icon->width() + 8, (iconHeight - text->height()) / 2);
        entry->setPosition(x + (cell - entry->width()) / 2, y - iconHeight / 2);
        appear(*entry, at, 1.5);
        x += cell;
        at += 0.25;
    }
}

void BattleResultLayerMediator::start() {
    listen(view.dismissed, [this] {
        dispatch(VictoryScreenEvent::HIDE);
        dispatch(LeaveBattleEvent::RETURN_HOME);
    });
    view.showLayer(domain->getBattleDuration() * *view.report.battleSetup->attackerRestPercentage);
}
