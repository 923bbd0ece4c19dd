/*
 * Runs the full-screen layers that celebrate a new feature, a hero or a title, on a common base
 * that BattleResultLayer shares. The free functions animate single parts; the base class adds
 * parts, times them and decides when a tap may close the layer. A layer's showLayer places its
 * parts, schedules them in seconds from the call and names the end with endsAfter. A tap before
 * that end jumps to it, a later one dismisses the layer. The mediators gather the data, listen for
 * the dismissal and give up when there is nothing to show.
 */
#include "game/celebration/CelebrationLayer.h"

#include <algorithm>
#include <numbers>

#include "base/Clock.h"
#include "base/Numbers.h"
#include "base/i18n.h"
#include "game/news/BattleReportManager.h"
#include "game/progress/NewFeatureUnlockedManager.h"
#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "state/InterfaceEvents.h"
#include "ui/ColorFilter.h"
#include "ui/StageCover.h"
#include "ui/Tint.h"
#include "ui/UIComponentFactory.h"
#include "ui/UIParticleAnimationFactory.h"
#include "velum/Velum.h"

using namespace UIComponentFactory;
using velum::theJuggler;

namespace {

// Swells by 8 percent and falls back. The scale found at the start is taken as the resting one, so
// no other scaling may be under way.
void pop(const std::shared_ptr<MPSprite>& part, const char* sound, double volume) {
    const double rest = part->scaleX();
    if (sound) playSFX(sound, {.volume = volume, .allowMultiple = true});
    theJuggler().tween(part, 0.08).scale(1.08 * rest).ease(velum::easeOut).onEnd(*part, [=] {
        theJuggler().tween(part, 0.02).scale(rest);
    });
}

}  // namespace

// Hides the part at once and later lets it shrink onto its place. Its present scale is where it
// ends, so set that first: with a scale of 1.2 and from at 2 it starts at 2.4, reaches 1.2 after
// 0.2 s and then pops to about 1.3. The sound belongs to the pop, not to the start.
void appear(const std::shared_ptr<MPSprite>& part, double at, double from, const char* sound, double volume) {
    const double rest = part->scaleX();
    part->setAlpha(0);
    part->setScale(from * rest);
    theJuggler().tween(part, 0.5).alpha(1).ease(velum::easeOut).after(at);
    theJuggler().tween(part, 0.2).scale(rest).ease(velum::easeIn).after(at).onEnd(*part, [=] {
        pop(part, sound, volume);
    });
}

// The target comes from the stage width at the time of the call, so a later resize has to be made
// good elsewhere, as onStageResized does. The pivot is what jumps: at -8 the part is drawn 8
// further right while x stays.
void slideToMiddle(velum::DisplayObject& part, double at, double seconds, velum::Curve curve, double jump) {
    // It jumps around its place, which the window may change meanwhile.
    const auto lean = [&part](double distance, double time) {
        return theJuggler()
            .tween(part, time)
            .to<&velum::DisplayObject::pivotX, &velum::DisplayObject::setPivotX>(-distance)
            .ease(velum::easeOut);
    };
    theJuggler()
        .tween(part, seconds)
        .x((stageSize().width - part.width()) / 2)
        .ease(curve)
        .after(at)
        .onStart([] { playSFX("s_reward_swoosh"); })
        .onEnd(part, [=, &part] { lean(jump, 0.08).onEnd(part, [=] { lean(0, 0.03); }); });
}

// Writes the first number right away, unlike countOn, which leaves the text alone until the number
// changes. So a second count can be queued on a text that still shows the first.
void countUp(const std::shared_ptr<MPTextField>& text, int from, int to, const std::string& unit, double at,
             double seconds) {
    text->setText(std::to_string(from) + unit);
    countOn(text, from, to, unit, at, seconds);
}
void countOn(const std::shared_ptr<MPTextField>& text, int from, int to, const std::string& unit, double at,
             double seconds) {
    struct Counter {
        double shown() const { return number; }
        void show(double now) {
            number = now;
            // Cut towards zero, so 7.9 is still 7. Frames that change no digit end here, so the
            // sound marks new numbers and not frames.
            const std::string next = std::to_string(static_cast<int>(number)) + unit;
            if (next == text->text()) return;
            playSFX("s_counter_increase", {.allowInterrupt = false});
            text->setText(next);
        }
        std::shared_ptr<MPTextField> text;
        std::string unit;
        double number;
    };
    theJuggler()
        .tween(std::make_shared<Counter>(Counter{text, unit, static_cast<double>(from)}), seconds)
        .to<&Counter::shown, &Counter::show>(to)
        .after(at);
}

namespace {

// As narrow as its number of lines allows, so that no last word stands alone.
void balance(MPTextField& text) {
    // Needs word wrap to be set. The text narrows step by step until one more line appears, then
    // takes the last step back: two lines at 252 and three at 240 end at 252.
    constexpr double step = 12;
    const double height = text.height();
    while (text.width() > 2 * step && text.height() <= height) text.setWidth(text.width() - step);
    text.setWidth(text.width() + step);
}

}  // namespace

CelebrationLayer::CelebrationLayer() {
    // The cover has to be the first child: onStageResized and NewFeatureUnlockedLayer start at
    // child 1 to leave it where it is.
    add<StageCover>()->setAlpha(0.7);
    setAlpha(0);
    tapped.add([this] { tap(); });
}
// Jumps to the end first, then moves the finished scene. Sideways it takes half the growth, so
// from 1000 to 1200 wide the parts go 100 to the right and stay centred; parts at the foot take
// the full growth downwards. The request to tap is placed afresh last, whatever the loop did to
// it.
void CelebrationLayer::onStageResized(Size before) {
    // What is still on its way would go to the middle of before.
    if (!animationFinished_) theJuggler().advance(length_);
    const double further = (stageSize().width - before.width) / 2;
    for (int i = 1; i < numChildren(); ++i) childAt(i).setX(childAt(i).x() + further);
    for (velum::DisplayObject* part : atFoot_) part->setY(part->y() + stageSize().height - before.height);
    placeRequest();
}
void CelebrationLayer::appearAfter(double delay, double seconds) {
    theJuggler().tween(*this, seconds).alpha(1).ease(velum::easeIn).after(delay);
    fadeWhatLiesBelow(0, seconds, delay);
}
// HUD and signs: nothing of them shall shine through.
void CelebrationLayer::fadeWhatLiesBelow(double alpha, double seconds, double delay) {
    if (!parent()) return;
    for (int i = 0; &parent()->childAt(i) != this; ++i)
        theJuggler().tween(parent()->childAt(i), seconds).alpha(alpha).after(delay);
}
// The later of two moments holds, so no call can shorten a wait that is already set.
void CelebrationLayer::staysFor(double seconds) {
    mayGoAt_ = std::max(mayGoAt_, theClock().now() + toInt32(seconds * 1000));
}
// Names the moment when the last animation is over. A tap or a resize advances by this length, so
// too small a value would leave parts on their way. The tween changes nothing and works as a
// timer.
void CelebrationLayer::endsAfter(double seconds) {
    length_ = seconds;
    theJuggler().tween(*this, seconds).onEnd(*this, [this] {
        animationFinished_ = true;
        askForATap();
    });
}
// Nobody shall wait for what waits for them.
void CelebrationLayer::askForATap() {
    constexpr double swing = 4;
    request_ = add<MPSprite>();
    auto text =
        createAndAddTextField(*request_, velum::unset, getTextFormat(20, velum::TextAlign::left, 0xFFE08A),
                              i18n("ui.common.taptogoon"));
    text->setX(-text->width() / 2);
    placeRequest();
    theJuggler().tween(*text, 0.5).y(-swing).ease(velum::easeOut).repeat(velum::endless, true);
}
// Called on a resize too, when the request may not exist yet. HeroUnlockedLayer changes the
// distance to clear its description.
void CelebrationLayer::placeRequest() {
    if (request_) request_->setPosition(stageSize().width / 2, stageSize().height - requestAboveFoot_);
}
// A tap during the animation skips to its end and the next may close the layer, but not before
// mayGoAt_. After a tap at 0.5 s the battle result still waits until 2 s; one at 1.8 s makes it
// wait until 2.8 s.
void CelebrationLayer::tap() {
    if (isLeaving_) return;
    if (animationFinished_) {
        if (theClock().now() >= mayGoAt_) leave();
        return;
    }
    constexpr double glance = 1;  // for whoever was tapping already
    staysFor(glance);
    theJuggler().advance(length_);
}

// The holder's origin lies in the middle of the picture, so that scaling grows it from there. A
// height is met by scaling the picture inside, which leaves the holder at scale 1 for appear to
// work with.
std::shared_ptr<MPSprite> CelebrationLayer::addPicture(const char* assetId, Point middle, double height) {
    auto holder = add<MPSprite>();
    auto picture = holder->addChild(getDisplayObject(assetId));
    if (height > 0) picture->setScale(height / picture->height());
    picture->setPosition(-picture->width() / 2, -picture->height() / 2);
    holder->setPosition(middle.x, middle.y);
    return holder;
}
std::shared_ptr<MPSprite> CelebrationLayer::addWords(const MPTextFormat& format, const std::string& text,
                                                     Point middle) {
    auto holder = add<MPSprite>();
    auto words = createAndAddTextField(*holder, velum::unset, format, text);
    words->setPosition(-words->width() / 2, -words->height() / 2);
    holder->setPosition(middle.x, middle.y);
    return holder;
}
MPSprite& CelebrationLayer::addRewards(double width, double y, double at, velum::Curve curve, double jump) {
    auto rewards = add<MPSprite>();
    rewards->addChild(getScale3DisplayObject("VictoryRewardBg"))->setWidth(width);
    auto header =
        createAndAddTextField(*rewards, velum::unset, getTextFormat(24), i18n("ui.common.battle.rewards"));
    header->setPosition((width - header->width()) / 2, -13);
    rewards->setPosition(-width, y);
    slideToMiddle(*rewards, at, 0.3, curve, jump);
    return *rewards;
}
// An empty tween serves as the clock, so skipping the animation also sets off what is still to
// come.
void CelebrationLayer::sparkle(double at, Point where) {
    theJuggler().tween(*this, at).onEnd(*this, [=, this] {
        UIParticleAnimationFactory::createSparkles(*this, 1, static_cast<int>(where.x),
                                                   static_cast<int>(where.y));
    });
}
// Children are drawn in the order they are added, so call this before adding whatever the rays
// shall lie behind. The turning has no end and goes on after the layer's animation is over.
void CelebrationLayer::shine(double at, Point where) {
    constexpr double size = 720, secondsOfATurn = 40;
    const auto rays = addPicture("VictoryRays", where, size);
    rays->setAlpha(0);
    theJuggler().tween(rays, 0.8).alpha(0.6).ease(velum::easeOut).after(at);
    theJuggler().tween(rays, secondsOfATurn).rotation(2 * std::numbers::pi).repeat(velum::endless);
}
// Across, x is a fraction of the stage width, worked out at the launch: 0.25 on a stage 1000 wide
// is 250. Down, y is taken as it is.
void CelebrationLayer::launchFirework(double at, std::uint32_t color, double x, int y) {
    theJuggler().tween(*this, at).onEnd(*this, [=, this] {
        UIParticleAnimationFactory::createFirework(*this, 1, color, static_cast<int>(x * stageSize().width),
                                                   y);
    });
}

// In the next frame: no view can leave while it is still coming.
void CelebrationLayer::giveUp() {
    theJuggler().tween(*this, 0).onEnd(*this, [this] { leave(); });
}
// Marks the leaving first, so that further taps are ignored while a listener still plays
// something, as flyHome does.
void CelebrationLayer::leave() {
    isLeaving_ = true;
    uncover();
    dismissed.dispatch();
}

// --- NewFeatureUnlockedLayer

void NewFeatureUnlockedLayer::showLayer(const std::string& bigVisualAssetId, const std::string& key,
                                        const std::optional<UnlockedItem>& sign) {
    const auto [width, height] = stageSize();
    const double textLeft = width * 2 / 5;
    auto picture = addChild(getDisplayObject(bigVisualAssetId));
    // Large pictures shrink to leave 60 free above, small ones are not enlarged. On a stage 640
    // high, 800 becomes 580 at a scale of 0.725.
    const double pictureHeight = std::min(picture->height(), height - 60);
    picture->setScale(pictureHeight / picture->height());
    picture->setPosition(textLeft - picture->width(), height);

    const double textWidth = width - textLeft - 10;
    auto description = createAndAddTextField(*this, textWidth, getTextFormat(28), i18n(key + ".desc"));
    auto title = createAndAddTextField(*this, textWidth, getTextFormat(40), i18n(key + ".title"));
    for (const auto& text : {description, title}) {
        text->setWordWrap(true);
        balance(*text);
    }
    // The texts are stacked from the foot upwards, which needs their final heights, so wrapping
    // and balancing come before.
    description->setPosition(textLeft, height - 35 - description->height());
    title->setPosition(textLeft, description->y() - 4 - title->height());
    if (sign) {
        const auto item = addChild(pictureOf(*sign));
        const auto frame = addChild(getScale3DisplayObject("AbilityButtonBg"));  // empty in its middle
        frame->setWidth(111);
        frame->setPosition(title->x() - 4, title->y() - 10 - frame->height());
        const double part = sign->unlockedItemType() == UnlockedItemType::TOWER ? 0.9 : 1;
        const Size room{part * (frame->width() - 1), part * (frame->height() - 1)};
        fitInto(*item,
                {frame->x() + (frame->width() - room.width) / 2,
                 frame->y() + (frame->height() - room.height) / 2},
                room);
    }

    // Runs after the last part has been added, because just the parts present now are told to keep
    // their distance to the lower edge on a resize.
    for (int i = 1; i < numChildren(); ++i) staysAtFoot(childAt(i));
    appearAfter(delay_, 0.4);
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
    // One id is looked up in three tables, so the type of the feature has to agree with the table
    // that knows it.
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
    name->setPosition(-name->width(), 56);
    arrival->setPosition(width, name->y() + name->height());
    slideToMiddle(*name, delay + 0.1);
    slideToMiddle(*arrival, delay + 0.2);

    auto portrait = add<velum::Container>();
    const auto plate = [&](const char* assetId) {
        auto picture = portrait->addChild(getScale9DisplayObject(assetId));
        picture->setWidth(frameSize.width);
        picture->setHeight(frameSize.height);
        return picture;
    };
    // Background, avatar and foreground are added in this order, which puts the avatar between the
    // two plates.
    plate("SkewedPortraitBg");
    auto avatar = portrait->addChild(getDisplayObject(hero.avatarVisual));
    tint(*plate("SkewedPortraitFg"), Colors::selected);
    fitInto(*avatar, {14, 14}, {frameSize.width - 28, frameSize.height - 28});
    // The portrait's origin is its upper left corner, so x and y have to move along with the scale
    // to let it grow from its centre. On a stage 1000 wide, x goes from 429.5 at 0.6 to 382.5 at
    // 1.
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
    // Puts the request to tap 30 above the top of the description. This has to be set before the
    // animation ends and the request is placed.
    requestAboveFoot_ = height - description->y() + 30;
    description->setAlpha(0);
    staysAtFoot(*description);
    theJuggler().tween(*description, 0.3).alpha(1).ease(velum::easeOut).after(delay + 1.5);
    endsAfter(delay + 1.8);
    if (isHired) return;

    launchFirework(0.7, 0xFFFFC93F, 0.25, 220);
    launchFirework(1.1, 0xFF57C4B8, 0.5, 330);
    launchFirework(1.8, 0xFFEE7FA6, 0.75, 195);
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
    appearAfter(0.9);
    launchFirework(0.6, 0xFFFFC93F, 2.0 / 8, 180);
    launchFirework(1.3, 0xFF57C4B8, 4.0 / 8, 380);
    launchFirework(2.0, 0xFFEE7FA6, 6.0 / 8, 225);

    // One below the other. The pictures of the fame, the badge and the rewards are 58, 60 and 92 high.
    constexpr double fameTop = 80, fameBottom = fameTop + 58, rewardsTop = fameBottom + 220,
                     nextTitleTop = rewardsTop + 92 + 90;
    const Point badge{stageSize().width / 2, fameBottom + 5 + 60 / 2.0};
    shine(1.7, badge);
    showFame(fameTop, rise);
    showStar(badge);
    const auto rankUp = addCaption(fameBottom + 65, 28, i18n("ui.animation.title.rankup"), 0xFFE08A);
    slideToMiddle(*rankUp, 2, 0.28, velum::easeOut);
    name_ = addCaption(rankUp->y() + rankUp->height(), 50,
                       i18n("domain.title." + std::to_string(rise.title->id) + ".name"));
    name_->setX(stageSize().width);
    slideToMiddle(*name_, 2.3, 0.35, velum::easeOut, 8);
    showGems(rewardsTop, rise.title->reward);
    // Above the highest title there is only the sound.
    const auto further = addWords(getTextFormat(24),
                                  i18n1("ui.animation.title.requiredcups",
                                        std::to_string((rise.next ? rise.next : rise.title)->requiredFame)),
                                  {stageSize().width / 2, nextTitleTop});
    further->setY(nextTitleTop + further->height() / 2);
    // Visibility is used because appear drives alpha and would show the words again.
    further->setVisible(rise.next);
    appear(further, 3.58, 2, "s_victory_splash", 0.3);
    // Fits the last arrivals: the line about the next title lands at 3.58 + 0.2, and the gems are
    // counted by 3.28 + 0.5.
    endsAfter(3.78);
}

// It falls from the upper edge, from nearer to the viewer.
void TitleUnlockedLayer::showStar(Point place) {
    const auto star = addPicture("TitleStar", place);
    star->setAlpha(0);
    star->setScale(2.3);
    // Half its enlarged height puts the star's top at the upper edge. The sparkles take this
    // starting height, as the star has not fallen yet.
    star->setY(star->height() / 2);
    sparkle(1.8, {star->x(), star->y()});
    theJuggler()
        .tween(star, 0.2)
        .alpha(1)
        .scale(1)
        .y(place.y)
        .ease(velum::easeIn)
        .after(1.7)
        .onEnd(*star, [star] { pop(star, "s_victory_star_splash", 0.4); });
}

// It lights up where the title begins.
void TitleUnlockedLayer::showFame(double y, const Rise& rise) {
    auto box = add<MPSprite>();
    auto frame = box->addChild(getScale3DisplayObject("EnergyProgressFrame"));
    frame->setWidth(130);
    auto bar = box->addChild(getScale3DisplayObject("MFProgressBarBg"));
    bar->setWidth(115);
    bar->setPosition((frame->width() - bar->width()) / 2, (frame->height() - bar->height()) / 2);
    auto icon = box->addChild(getDisplayObject("MFFame"));
    icon->setScale(1.4);
    icon->setPosition(-icon->width() / 3, (frame->height() - icon->height()) / 2);
    auto fame = createAndAddTextField(*box, velum::unset, getTextFormat(30), std::to_string(rise.fameNow));
    fame->setPosition((frame->width() + icon->width() / 2 - fame->width()) / 2,
                      (frame->height() - fame->height()) / 2);
    box->setPosition(-box->width(), y);
    slideToMiddle(*box, 1);
    const int threshold = rise.title->requiredFame;
    // With 95 before, a threshold of 100 and 112 now, it counts from 95 to 100 until 1.6, flashes
    // there, and goes on from 100 to 112 at 2, after the star has landed at 1.9.
    countUp(fame, rise.fameBefore, threshold, "", 1.3, 0.3);
    flash(box, 0.1, 1.6);
    countOn(fame, threshold, rise.fameNow, "", 2, 0.3);
}

void TitleUnlockedLayer::showGems(double y, int reward) {
    const double middle = stageSize().width / 2;
    // The panel is added first, so that gem and number lie over it; they wait until it has slid in
    // at 3.1.
    const double row = y + addRewards(200, y, 2.8).height() / 2;
    appear(addPicture("MFDiamond", {middle - 28, row}, 40), 3.18, 1.8);
    auto gems = createAndAddTextField(*this, velum::unset, getTextFormat(30), std::to_string(reward));
    gems->setPosition(middle + 4, row - gems->height() / 2);
    gems->setAlpha(0);
    theJuggler().tween(gems, 0).alpha(1).after(3.28);
    countUp(gems, 0, reward, "", 3.28, 0.5);
}

// Beyond the left edge.
std::shared_ptr<MPTextField> TitleUnlockedLayer::addCaption(double y, double size, const std::string& text,
                                                            std::uint32_t color) {
    auto caption =
        createAndAddTextField(*this, velum::unset, getTextFormat(size, velum::TextAlign::left, color), text);
    caption->setPosition(-caption->width(), y);
    return caption;
}

// Fades everything but the title's name, the cover included, while the name shrinks and flies to
// its place. The name has to exist, so this is for a layer that has been shown. The flight ends
// after 1.12 s, and whenThere runs then.
void TitleUnlockedLayer::flyHome(const Owner& owner, const std::function<void()>& whenThere) {
    for (int i = 0; i < numChildren(); ++i)
        if (&childAt(i) != name_.get()) theJuggler().tween(childAt(i), 0.1).alpha(0);
    theJuggler()
        .tween(*name_, 1)
        .x(107)
        .y(20)
        .scale(0.36)
        .alpha(0.6)
        .ease(velum::easeInOut)
        .after(0.12)
        .onEnd(owner, whenThere);
}

void TitleUnlockedLayerMediator::start() {
    user->hasTitleUnlockAnimation = false;
    const TitleTypeDIO* title = domain->getTitle(user->titleId);
    const auto leave = [this] { dispatch(TitleUnlockedLayerEvent::HIDE); };
    // Without a title or a report the layer is not filled and has no name to fly home, so the
    // dismissal hides it directly.
    if (!title || reports->battleReports().empty()) {
        listen(view.dismissed, leave);
        return view.giveUp();
    }
    listen(view.dismissed, [this, leave] { view.flyHome(connections_, leave); });
    const auto fame = static_cast<int>(user->fame);
    const int won = *reports->battleReports().front().battleScoreInfo->fameDifference;
    // The fame before is worked back from the first report: 112 now and 17 won give 95.
    view.showLayer({fame - won, fame, title, domain->getTitle(title->id + 1)});
}
