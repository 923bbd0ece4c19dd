#include "game/celebration/CelebrationLayer.h"

#include "base/NumberUtil.h"
#include "base/i18n.h"
#include "game/news/BattleReportManager.h"
#include "game/progress/NewFeatureUnlockedManager.h"
#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "state/InterfaceEvents.h"
#include "ui/StageCover.h"
#include "ui/Tint.h"
#include "ui/UIComponentFactory.h"
#include "ui/UIParticleAnimationFactory.h"
#include "velum/Velum.h"

using namespace UIComponentFactory;
using velum::theJuggler;

namespace {

Size stageSize() {
    return {velum::theVelum().stage().stageWidth(), velum::theVelum().stage().stageHeight()};
}

// From beyond the edge of the screen to its middle, where it gives a little jump.
void slideToMiddle(velum::DisplayObject& text, double delay) {
    theJuggler()
        .tween(text, 0.3)
        .x((stageSize().width - text.width()) / 2)
        .ease(velum::easeIn)
        .after(delay)
        .onStart([] { playSFX("s_reward_swoosh"); })
        .onEnd([&text, rest = text.y()] {
            theJuggler().tween(text, 0.08).y(rest - 8).ease(velum::easeOut).onEnd([&text, rest] {
                theJuggler().tween(text, 0.03).y(rest);
            });
        });
}

}  // namespace

void countUp(const std::shared_ptr<MPTextField>& text, int from, int to, const std::string& unit,
             double after, double seconds) {
    const auto show = [text, unit](double number) {
        const std::string next = NumberUtil::format(static_cast<int>(number)) + unit;
        if (next == text->text()) return;
        playSFX("s_counter_increase", {.allowInterrupt = false});
        text->setText(next);
    };
    text->setText(NumberUtil::format(from) + unit);
    theJuggler().count(from, to, seconds, show).after(after);
}

CelebrationLayer::CelebrationLayer() {
    add<StageCover>()->setAlpha(0.7);
    setAlpha(0);
    setTouchable(false);
    tapped.add([this] { tap(); });
}
void CelebrationLayer::onStageResized(Size before) {
    const double further = (stageSize().width - before.width) / 2;
    for (int i = 1; i < numChildren(); ++i) childAt(i).setX(childAt(i).x() + further);
}
void CelebrationLayer::appearAfter(double delay) {
    constexpr double surprise = 0.5;
    theJuggler().tween(*this, 0.4).alpha(1).ease(velum::easeIn).after(delay);
    theJuggler().tween(*this, delay + surprise).onEnd([this] {
        wasSeen_ = true;
        setTouchable(true);
    });
}
void CelebrationLayer::endsAfter(double seconds) {
    length_ = seconds;
    theJuggler().tween(*this, seconds).onEnd([this] { animationFinished_ = true; });
}
void CelebrationLayer::tap() {
    if (!wasSeen_) return;
    if (animationFinished_) return dismissed.dispatch();
    theJuggler().advance(length_);
}
// In the next frame: no view can leave while it is still coming.
void CelebrationLayer::giveUp() {
    theJuggler().tween(*this, 0).onEnd([this] { dismissed.dispatch(); });
}

// --- NewFeatureUnlockedLayer

void NewFeatureUnlockedLayer::showLayer(const std::string& bigVisualAssetId, const std::string& key,
                                        const std::optional<UnlockedItem>& sign) {
    const auto [width, height] = stageSize();
    const double textLeft = width * 2 / 5;
    auto picture = addChild(getDisplayObject(bigVisualAssetId));
    const double pictureHeight = std::min(picture->height(), height - 60);
    picture->setScale(pictureHeight / picture->height());
    picture->setPosition(textLeft - picture->width(), height);

    auto description =
        createAndAddTextField(*this, width - textLeft - 30, getTextFormat(28), i18n(key + ".desc"));
    auto title = createAndAddTextField(*this, width - textLeft - 30, getTextFormat(40), i18n(key + ".title"));
    for (const auto& text : {description, title}) text->setWordWrap(true);
    description->setPosition(textLeft + 20, height - 35 - description->height());
    title->setPosition(textLeft + 20, description->y() - 4 - title->height());
    if (sign) {
        constexpr double side = 120, margin = 10;
        const Point corner{title->x() - 4, title->y() - 10 - side};
        addSquareSlot(*this, side)->setPosition(corner.x, corner.y);
        fitInto(*addChild(pictureOf(*sign)), corner + Point{margin, margin},
                {side - 2 * margin, side - 2 * margin});
    }

    appearAfter(delay_);
    theJuggler().tween(*picture, 0.4).y(height - pictureHeight).ease(velum::easeIn).after(delay_);
    endsAfter(delay_ + 0.4);
}

void NewFeatureUnlockedLayerMediator::start() {
    listen(view.dismissed, [this] { dispatch(NewFeatureUnlockedLayerEvent::HIDE); });
    if (const auto feature = news->getNextUnlockedFeature())
        show(*feature);
    else
        view.giveUp();
}

void NewFeatureUnlockedLayerMediator::show(const wire::NewFeatureEventSnapshot& feature) {
    const int id = *feature.featureId;
    const auto key = [=](const char* kind) { return "ui.unlocked." + (kind + std::to_string(id)); };
    constexpr const char* companion = "SeekerTransition";
    const auto is = [&](wire::NewFeatureType type) { return *feature.newFeatureType == type; };
    using enum wire::NewFeatureType;
    if (const TroopTypeDIO* troop = domain->getTroop(id); troop && is(TROOP_UNLOCKED_FEATURE))
        return view.showLayer(troop->avatarVisual, key("troop."));
    if (const SpellTypeDIO* spell = domain->getSpell(id); spell && is(SPELL_UNLOCKED_FEATURE))
        return view.showLayer(companion, key("spell."), UnlockedItem(spell));
    if (const TowerTypeDIO* tower = domain->getTowerType(id); tower && is(TOWER_CLASS_UNLOCKED_FEATURE))
        return view.showLayer(companion, key("tower."), UnlockedItem(tower));
    view.giveUp();  // nobody knows what it is
}

// --- HeroUnlockedLayer

void HeroUnlockedLayer::showLayer(const HeroTypeDIO& hero, bool isHired) {
    constexpr double delay = 0.9;
    static constexpr Size frameSize{235, 360};
    const auto [width, height] = stageSize();
    appearAfter(delay);

    const std::string key = std::string("ui.animation.herounlock.") + (isHired ? "hire" : "get");
    auto name = createAndAddTextField(*this, velum::unset, getTextFormat(44),
                                      i18n("domain.hero." + std::to_string(hero.id) + ".name"));
    auto arrival = createAndAddTextField(
        *this, velum::unset, getTextFormat(28, velum::TextAlign::left, 0xFFE08A), i18n(key + ".title"));
    name->setPosition(-name->width(), 36);
    arrival->setPosition(width, 40 + name->height());
    slideToMiddle(*name, delay + 0.1);
    slideToMiddle(*arrival, delay + 0.2);

    auto portrait = add<velum::Container>();
    const auto plate = [&](const char* assetId) {
        auto picture = portrait->addChild(getScale9DisplayObject(assetId));
        picture->setWidth(frameSize.width);
        picture->setHeight(frameSize.height);
        return picture;
    };
    plate("SkewedPortraitBg");
    auto avatar = portrait->addChild(getDisplayObject(hero.avatarVisual));
    tint(*plate("SkewedPortraitFg"), Colors::selected);
    fitInto(*avatar, {14, 14}, {frameSize.width - 28, frameSize.height - 28});
    const auto placeFor = [width = width, height = height](double scale) {
        return Point{(width - frameSize.width * scale) / 2, (height - frameSize.height * scale) / 2 + 10};
    };
    portrait->setAlpha(0);
    portrait->setScale(0.6);
    portrait->setPosition(placeFor(0.6).x, placeFor(0.6).y);
    theJuggler()
        .tween(*portrait, 0.2)
        .alpha(1)
        .scale(1)
        .x(placeFor(1).x)
        .y(placeFor(1).y)
        .ease(velum::easeOutBounce)
        .after(delay + 0.7);

    auto description = createAndAddTextField(
        *this, width * 3 / 4, getTextFormat(24, velum::TextAlign::center), i18n(key + ".descriptionText"));
    description->setWordWrap(true);
    description->setPosition(width / 8, height - 10 - description->height());
    description->setAlpha(0);
    theJuggler().tween(*description, 0.3).alpha(1).ease(velum::easeOut).after(delay + 1.5);
    endsAfter(delay + 1.8);
    if (isHired) return;

    struct Firework {
        double at;
        std::uint32_t color;
        double x;
        int y;
    };
    for (const Firework& one :
         {Firework{0.7, 0xFFFFC93F, 0.25, 220}, {1.1, 0xFF57C4B8, 0.5, 330}, {1.8, 0xFFEE7FA6, 0.75, 195}})
        theJuggler().tween(*this, one.at).onEnd([this, one, width = width] {
            UIParticleAnimationFactory::createFirework(*this, 1, one.color, static_cast<int>(one.x * width),
                                                       one.y);
        });
}

void HeroUnlockedLayerMediator::start() {
    listen(view.dismissed, [this] { dispatch(HeroUnlockedLayerEvent::HIDE); });
    const HeroTypeDIO* type = domain->getHero(view.heroId);
    const auto hero = city->home.getHeroInfoByTypeId(view.heroId);
    if (!type || !hero) return view.giveUp();
    view.showLayer(*type, hero->hired);
}

// --- TitleUnlockedLayer

void TitleUnlockedLayer::showLayer(const Rise& rise) {
    constexpr double delay = 0.9;
    const auto [width, height] = stageSize();
    appearAfter(delay);
    const auto line = [&](double y, double size, const std::string& text, std::uint32_t color = 0xFFFFFF) {
        auto field = createAndAddTextField(*this, velum::unset,
                                           getTextFormat(size, velum::TextAlign::left, color), text);
        field->setPosition(-field->width(), y);
        return field;
    };
    auto star = addChild(getDisplayObject("TitleStar"));
    star->setScale(1.6);
    star->setPosition((width - star->width()) / 2, 40);

    // An icon with a number, in the middle.
    const auto amount = [&, width = width](const char* assetId, double y, int number) {
        auto icon = addChild(getDisplayObject(assetId));
        auto text = createAndAddTextField(*this, velum::unset, getTextFormat(32), std::to_string(number));
        icon->setPosition((width - icon->width() - 8 - text->width()) / 2, y - icon->height() / 2);
        text->setPosition(icon->x() + icon->width() + 8, y - text->height() / 2);
        return text;
    };
    auto fame = amount("MFFame", 170, rise.fameNow);
    countUp(fame, rise.fameBefore, rise.fameNow, "", delay + 0.4, 0.6);

    slideToMiddle(*line(205, 28, i18n("ui.animation.title.rankup"), 0xFFE08A), delay + 1.1);
    name_ = line(240, 50, i18n("domain.title." + std::to_string(rise.title->id) + ".name"));
    slideToMiddle(*name_, delay + 1.4);
    showReward(rise.title->reward, delay + 1.8);
    if (rise.next)
        slideToMiddle(
            *line(height - 90, 24,
                  i18n1("ui.animation.title.requiredcups", std::to_string(rise.next->requiredFame))),
            delay + 2.2);
    endsAfter(delay + 2.6);

    constexpr std::uint32_t colors[] = {0xFFFFC93F, 0xFF57C4B8, 0xFFEE7FA6};
    for (int i = 0; i < 3; ++i)
        theJuggler().tween(*this, 0.9 + 0.7 * i).onEnd([this, i, color = colors[i], width = width] {
            UIParticleAnimationFactory::createFirework(*this, 1, color, static_cast<int>(width * (i + 1) / 4),
                                                       180 + 60 * i);
        });
}

// The gems that come with the title, on a panel of their own.
void TitleUnlockedLayer::showReward(int gems, double at) {
    constexpr double width = 200, top = 345, rim = 16;
    auto panel = add<MPSprite>();
    auto plate = panel->addChild(getScale3DisplayObject("VictoryRewardBg"));
    plate->setWidth(width);
    auto header =
        createAndAddTextField(*panel, velum::unset, getTextFormat(24), i18n("ui.common.battle.rewards"));
    header->setPosition((width - header->width()) / 2, -13);
    auto gem = panel->addChild(getDisplayObject("MFDiamond"));
    auto amount = createAndAddTextField(*panel, velum::unset, getTextFormat(32), std::to_string(gems));
    const double middle = (plate->height() + rim / 2) / 2;
    gem->setPosition((width - gem->width() - 8 - amount->width()) / 2, middle - gem->height() / 2);
    amount->setPosition(gem->x() + gem->width() + 8, middle - amount->height() / 2);
    panel->setPosition(-width, top);
    slideToMiddle(*panel, at);
}

void TitleUnlockedLayer::flyHome(std::function<void()> whenThere) {
    setTouchable(false);
    for (int i = 0; i < numChildren(); ++i)
        if (&childAt(i) != name_.get()) theJuggler().tween(childAt(i), 0.1).alpha(0);
    theJuggler().tween(*name_, 1).x(107).y(20).scale(0.36).alpha(0.6).after(0.12).onEnd(std::move(whenThere));
}

void TitleUnlockedLayerMediator::start() {
    user->hasTitleUnlockAnimation = false;
    const TitleTypeDIO* title = domain->getTitle(user->titleId);
    const auto leave = [this] { dispatch(TitleUnlockedLayerEvent::HIDE); };
    if (!title || reports->battleReports().empty()) {
        listen(view.dismissed, leave);
        return view.giveUp();
    }
    listen(view.dismissed, [this, leave] { view.flyHome(leave); });
    const auto fame = static_cast<int>(user->fame);
    const int won = *reports->battleReports().front().battleScoreInfo->fameDifference;
    view.showLayer({fame - won, fame, title, domain->getTitle(title->id + 1)});
}
