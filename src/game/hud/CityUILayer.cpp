#include "game/hud/CityUILayer.h"

#include "base/DateTimeUtil.h"
#include "base/NumberUtil.h"
#include "base/i18n.h"
#include "game/hud/BuildingOptionsView.h"
#include "services/UiSounds.h"
#include "ui/UIParticleAnimationFactory.h"
#include "velum/Velum.h"

namespace {

using namespace UIComponentFactory;

// Where things stand, from the nearest edges of the stage.
namespace Place {
constexpr Point badge{8, 8}, title{107, 20}, name{107, 42}, fame{112, 74};
constexpr double margin = 14, protectionTop = 10;
constexpr double goldTop = 16, capacityTop = 48, gemsTop = 78, sideButton = 84, optionsHeight = 154;
constexpr Point bigButton{120, 115};  // from its corner of the stage
}  // namespace Place

constexpr double protectionWidth = 238;  // 200 for its text
constexpr double goldWidth = 182, goldHeight = 34, iconHeight = 46, gemIconHeight = 43;

}  // namespace

CityUILayer::CityUILayer()
    : level(add<LevelProgressBar>()),
      name(createAndAddAutoSizingTextField(*this, velum::unset, getTextFormat(22))),
      title(createAndAddAutoSizingTextField(*this, velum::unset,
                                            getTextFormat(16, velum::TextAlign::left, 0xFFE08A))),
      fame(add<ResourceBackground>(100, "MFFame", 38)),
      protection(add<ResourceBackground>(protectionWidth, "MFProtection", 42)),
      gold(createAndAddProgressBarWithLabel<ResourceProgressBar>(
          *this, {.width = goldWidth,
                  .height = goldHeight,
                  .format = &getTextFormat(20, velum::TextAlign::center),
                  .fillColor = 0xF0B429,
                  .backFillColor = 0xFFE08A,
                  .labelWidth = goldWidth})),
      capacity(createAndAddTextField(*this, goldWidth, getTextFormat(16, velum::TextAlign::right))),
      goldIcon(addChild(pictureOfHeight("Ore", iconHeight))),
      gems(add<ResourceBackground>(163, "MFDiamond", gemIconHeight)),
      addGems(createAndAddButton<MediumButton>(*this,
                                               {.width = 47, .color = Colors::green, .iconAssetId = "Plus"})),
      settings(createAndAddMainframeButton(*this, {"MFSmallGrayButtonBg", "MFSettings"})),
      achievements(createAndAddMainframeButton(*this, {"MFSmallGrayButtonBg", "MFAchievement"})),
      leaderboard(createAndAddMainframeButton(*this, {"MFSmallGrayButtonBg", "MFLeaderboard", 0, -4})),
      social(createAndAddMainframeButton(*this, {"MFSmallGrayButtonBg", "MFBattleReport"})),
      store(add<GaugeButton>("MFStore")),
      war(add<GaugeButton>("MFWar")),
      achievementsMarker(add<MarkerView>()),
      socialMarker(add<MarkerView>()),
      storeMarker(add<MarkerView>()),
      chat(add<ChatPanel>()),
      goldIconScale_(goldIcon->scaleX()) {
    for (const auto& text : {name, title}) text->setMaxWidth(250);
    capacity->setTouchable(false);
    for (const auto& marker : {achievementsMarker, socialMarker, storeMarker}) {
        marker->setTouchable(false);
        marker->updateCount(0);
    }
    protection->setVisible(false);
    addGems->setName("addGems");
    leaderboard->setName("leaderboard");
    war->setName("war");
    settings->setName("settings");
    achievements->setName("achievements");
    social->setName("inbox");
    store->setName("store");
    validateLayout();
}

void CityUILayer::drawLayout() {
    const velum::Stage& stage = velum::theVelum().stage();
    const double right = stage.stageWidth() - Place::margin;
    const auto put = [](velum::DisplayObject& part, Point at) { part.setPosition(at.x, at.y); };
    put(*level, Place::badge);
    put(*title, Place::title);
    put(*name, Place::name);
    put(*fame, Place::fame);
    put(*protection, {(stage.stageWidth() - protectionWidth) / 2, Place::protectionTop});
    put(*gold, {right - goldWidth, Place::goldTop});
    put(*goldIcon, {right - goldWidth - 18, Place::goldTop + (goldHeight - iconHeight) / 2});
    put(*capacity, {right - goldWidth - 6, Place::capacityTop});
    put(*gems, {right - 163, Place::gemsTop});
    put(*addGems, {right - addGems->width(), Place::gemsTop - 8});
    const double middle = stage.stageHeight() / 2;
    put(*settings, {Place::margin, middle + 10});  // below the tab of the chat
    put(*achievements, {Place::margin, middle + 10 + Place::sideButton});
    put(*social, {right - social->width(), middle + 10});
    put(*leaderboard, {right - leaderboard->width(), middle + 10 - Place::sideButton});
    const double bigTop = stage.stageHeight() - Place::bigButton.y;
    put(*store, {Place::margin, bigTop});
    put(*war, {stage.stageWidth() - Place::bigButton.x, bigTop});
    const auto mark = [](MarkerView& marker, const velum::DisplayObject& button) {
        marker.setPosition(button.x() + button.width() - 24, button.y() - 5);
    };
    mark(*achievementsMarker, *achievements);
    mark(*socialMarker, *social);
    mark(*storeMarker, *store);
    if (options_) put(*options_, {0, stage.stageHeight() - Place::optionsHeight});
}

unsigned CityUILayer::partOf(const velum::DisplayObject& child) const {
    const auto isOneOf = [&](const auto&... parts) { return ((&child == parts.get()) || ...); };
    if (isOneOf(level, name, fame)) return profile;
    if (isOneOf(gold, capacity, goldIcon, gems)) return resources;
    if (isOneOf(store, storeMarker)) return buildButton;
    if (isOneOf(options_)) return optionsBar;
    if (isOneOf(war)) return warButton;
    return 0;
}

void CityUILayer::updateTitle(int titleId) {
    title->setText(i18n("domain.title." + std::to_string(titleId) + ".name"));
}

void CityUILayer::updateScores(double experience, double experienceForLevel, std::int64_t fameNow) {
    const double fraction = experience / experienceForLevel;
    if (!std::isnan(fraction)) level->updateWithXp(std::clamp(fraction, 0.0, 1.0));
    fame->setText(std::to_string(fameNow));
}

void CityUILayer::updateResources(int gemsNow, int goldNow, int capacityNow, bool isInitial) {
    gold->updateMinMax(0, capacityNow);
    if (isInitial)
        gold->updateWithoutAnimation(goldNow);
    else
        gold->animateText(goldNow, 2.5, false);
    capacity->setText(i18n1("ui.mainframe.resourcecapacity", NumberUtil::format(capacityNow)));
    gems->setText(NumberUtil::format(gemsNow));
}

void CityUILayer::updateProtection(double remaining) {
    const bool isProtected = remaining > 0;
    if (isProtected) protection->setText(DateTimeUtil::getCompactUserFriendlyTime(remaining));
    protection->setVisible(isProtected);
    protection->setAlpha(1);
}

void CityUILayer::showBuildingOptions(std::shared_ptr<BuildingOptionsView> options) {
    if (options_) removeChild(*options_);
    options_ = std::move(options);
    if (options_) addChildAt(options_, childIndex(*settings));
    validateLayout();
}

double CityUILayer::takenBelow() const {
    return options_ ? Place::optionsHeight : 0;
}

bool CityUILayer::goBack() {
    if (!chat->isShown()) return false;
    chat->toggle();
    return true;
}

void CityUILayer::animateResourcePanel() {
    pulse(*goldIcon, goldIconScale_, 1.1);
}
void CityUILayer::animateLevelPanel() {
    pulse(*level, 1, 1.05);
}

void CityUILayer::celebrateLevel() {
    const int x = static_cast<int>(level->x() + level->width() / 2);
    const int y = static_cast<int>(level->y() + level->height() / 2);
    UIParticleAnimationFactory::createSparkles(*this, childIndex(*chat), x, y);
    playSFX("s_victory_star_splash");
}
