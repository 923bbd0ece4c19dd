#include "game/hud/CityUILayer.h"

#include <algorithm>
#include <cmath>

#include "base/Clock.h"
#include "base/DateTimeUtil.h"
#include "base/NumberUtil.h"
#include "base/i18n.h"
#include "city/CityEvents.h"
#include "city/CoreManager.h"
#include "data/DomainInfo.h"
#include "game/buildings/StoreWindow.h"
#include "game/hud/BuildingOptionsView.h"
#include "game/hud/HudParts.h"
#include "game/news/InboxWindow.h"
#include "game/news/MarkerManager.h"
#include "game/progress/AchievementWindow.h"
#include "game/session/EnterNameWindow.h"
#include "game/session/SettingsWindow.h"
#include "services/AssetRepository.h"
#include "services/Constants.h"
#include "services/Environment.h"
#include "services/UiSounds.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "velum/Velum.h"

namespace {

using namespace UIComponentFactory;

// Where things stand, from the nearest edges of the stage.
namespace Place {
constexpr Point badge{8, 8}, title{107, 20}, name{107, 42}, fame{112, 74};
constexpr double margin = 14, protectionTop = 10;
constexpr double goldTop = 16, capacityTop = 50, gemsTop = 78, bigButton = 106, sideButton = 84,
                 optionsHeight = 154;
}  // namespace Place

constexpr double goldWidth = 182, goldHeight = 34, iconHeight = 46, gemIconHeight = 43;

}  // namespace

// --- ResourceBackground

ResourceBackground::ResourceBackground(double width, const std::string& iconAssetId, double height)
    : trough_(addChild(getScale3DisplayObject("MFProgressBarBg"))),
      icon_(addChild(pictureOfHeight(iconAssetId, height))),
      text_(createAndAddAutoSizingTextField(*this, width - icon_->width(),
                                            getTextFormat(20, velum::TextAlign::center))) {
    trough_->setWidth(width);
    validateLayout();
}
void ResourceBackground::setText(const std::string& text) {
    text_->setText(text);
    validateLayout();
}
void ResourceBackground::drawLayout() {
    icon_->setPosition(-icon_->width() / 3, (trough_->height() - icon_->height()) / 2);
    text_->setPosition(icon_->width() * 2 / 3, (trough_->height() - text_->height()) / 2 + 1);
}

// --- CityUILayer

CityUILayer::CityUILayer()
    : level(add<LevelProgressBar>()),
      name(createAndAddTextField(*this, 250, getTextFormat(22))),
      title(createAndAddTextField(*this, 250, getTextFormat(16, velum::TextAlign::left, 0xFFE08A))),
      fame(add<ResourceBackground>(100, "MFFame", 38)),
      protection(add<ResourceBackground>(170, "MFProtection", 42)),
      gold(createAndAddProgressBarWithLabel<ResourceProgressBar>(
          *this, {.width = goldWidth,
                  .height = goldHeight,
                  .format = &getTextFormat(20, velum::TextAlign::center),
                  .fillColor = 0xF0B429,
                  .backFillColor = 0xFFE08A,
                  .labelWidth = goldWidth})),
      capacity(createAndAddTextField(*this, goldWidth, getTextFormat(14, velum::TextAlign::right))),
      goldIcon(addChild(pictureOfHeight("Ore", iconHeight))),
      gems(add<ResourceBackground>(163, "MFDiamond", gemIconHeight)),
      settings(createAndAddMainframeButton(*this, {"MFSmallGrayButtonBg", "MFSettings"})),
      achievements(createAndAddMainframeButton(*this, {"MFSmallGrayButtonBg", "MFAchievement"})),
      social(createAndAddMainframeButton(*this, {"MFSmallGrayButtonBg", "MFBattleReport"})),
      store(createAndAddMainframeButton(*this, {"MFBigGrayButtonBg", "MFStore"})),
      achievementsMarker(add<MarkerView>()),
      socialMarker(add<MarkerView>()),
      storeMarker(add<MarkerView>()),
      chat(add<ChatPanel>()),
      goldIconScale_(goldIcon->scaleX()) {
    capacity->setTouchable(false);
    for (const auto& marker : {achievementsMarker, socialMarker, storeMarker}) {
        marker->setTouchable(false);
        marker->updateCount(0);
    }
    protection->setVisible(false);
    settings->setName("settings");
    achievements->setName("achievements");
    social->setName("inbox");
    store->setName("store");
    validateLayout();
}

void CityUILayer::drawLayout() {
    const velum::Stage& stage = velum::theVelum().stage();
    const double right = stage.stageWidth() - Place::margin, bottom = stage.stageHeight() - Place::margin;
    const auto put = [](velum::DisplayObject& part, Point at) { part.setPosition(at.x, at.y); };
    put(*level, Place::badge);
    put(*title, Place::title);
    put(*name, Place::name);
    put(*fame, Place::fame);
    put(*protection, {(stage.stageWidth() - 170) / 2, Place::protectionTop});
    put(*gold, {right - goldWidth, Place::goldTop});
    put(*goldIcon, {right - goldWidth - 18, Place::goldTop + (goldHeight - iconHeight) / 2});
    put(*capacity, {right - goldWidth - 6, Place::capacityTop});
    put(*gems, {right - 163, Place::gemsTop});
    const double middle = stage.stageHeight() / 2;
    put(*settings, {Place::margin, middle + 10});  // below the tab of the chat
    put(*achievements, {Place::margin, middle + 10 + Place::sideButton});
    put(*social, {right - social->width(), middle + 10});
    put(*store, {Place::margin, bottom - Place::bigButton});
    const auto mark = [](MarkerView& marker, const MPButton& button) {
        marker.setPosition(button.x() + button.width() - 24, button.y() - 5);
    };
    mark(*achievementsMarker, *achievements);
    mark(*socialMarker, *social);
    mark(*storeMarker, *store);
    if (options_) put(*options_, {0, stage.stageHeight() - Place::optionsHeight});
}

void CityUILayer::updateTitle(int titleId) {
    title->setText(i18n("domain.title." + std::to_string(titleId) + ".name"));
}

void CityUILayer::updateScores(double experience, double experienceForLevel, std::int64_t fameNow) {
    const double fraction = experience / experienceForLevel;
    if (!std::isnan(fraction)) level->updateWithXp(std::clamp(fraction, 0.0, 1.0));
    fame->setText(NumberUtil::format(fameNow));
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
}

void CityUILayer::showBuildingOptions(std::shared_ptr<BuildingOptionsView> options) {
    if (options_) removeChild(*options_);
    options_ = std::move(options);
    if (options_) addChildAt(options_, childIndex(*settings));
    validateLayout();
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

// --- CityUILayerMediator

void CityUILayerMediator::start() {
    listenToModel();
    listenToTaps();
    connections_ += theEnvironment().stageResized.add([this] { tellWhereRewardsFly(); });
    updateAll(true);
}

void CityUILayerMediator::listenToModel() {
    using namespace ModelUpdateEvent;
    listen(GameTickEvent::TICK, [this] {
        updateProtection();
        askForName();
    });
    listen(CanvasOptionsPanelEvent::SHOW, [this] { isPlacing_ = true; });
    listen(CanvasOptionsPanelEvent::CLOSE, [this] { isPlacing_ = false; });
    listen(STATUS_UPDATED, [this] { updateAll(true); });
    for (const auto& type : {HERO_INFO_UPDATED, ACTIVE_HERO_INFO_UPDATED})
        listen(type, [this] { updateHero(); });
    listen(XP_INFO_UPDATED, [this] { updateScores(); });
    listen(LEVEL_INFO_UPDATED, [this] { view.level->updateWithLevel(user->level); });
    for (const auto& type :
         {RESOURCES_UPDATED, STARS_UPDATED, HARD_CURRENCY_AMOUNT_UPDATED, RESOURCE_CAPACITY_UPDATED})
        listen(type, [this] { updateResources(false); });
    for (const auto& type :
         {BUILDING_TYPES_UPDATED, BUILDING_UPGRADE_JOBS_UPDATED, RESOURCES_UPDATED, ACHIEVEMENTS_UPDATED,
          BATTLE_REPORTS_UPDATED, ANNOUNCEMENTS_UPDATED, NotificationSeenEvent::BATTLE_REPORTS_SEEN,
          NotificationSeenEvent::ANNOUNCEMENTS_SEEN})
        listen(type, [this] { updateMarkers(); });
    listen(NAME_UPDATED, [this] { view.name->setText(theConstants().playerName); });
    listen(TITLE_INFO_UPDATED, [this] { view.updateTitle(user->titleId); });
    listen(UIAnimationEvent::RESOURCE_ANIMATED, [this] { view.animateResourcePanel(); });
    listen(UIAnimationEvent::XP_ANIMATED, [this] { view.animateLevelPanel(); });
    listen(CanvasSelectEvent::CANVAS_SELECT, [this](const CanvasSelectEvent& event) {
        view.showBuildingOptions(std::make_shared<BuildingOptionsView>(event.instanceId));
    });
    listen(BuildingOptionsEvent::CLOSE, [this] { view.showBuildingOptions(nullptr); });
}

void CityUILayerMediator::listenToTaps() {
    const auto explain = [this](velum::DisplayObject& part, std::shared_ptr<BaseTooltip> tooltip, double dx,
                                double dy) {
        dispatch(TooltipEvent::SHOW_TOOLTIP, {std::move(tooltip), part.x() + dx, part.y() + dy});
    };
    const auto look = [](double arrowX) {
        return BaseTooltip::Look{
            .width = 300, .height = 120, .arrow = BaseTooltip::Arrow::top, .arrowX = arrowX};
    };
    const auto textTooltip = [look](double arrowX, const std::string& key) {
        auto tooltip = std::make_shared<BaseTooltip>(look(arrowX));
        tooltip->setText(i18n(key + ".header"), i18n(key + ".desc"));
        return tooltip;
    };
    listen(view.level->tapped,
           [=, this] { explain(*view.level, std::make_shared<LevelTooltip>(look(30)), 0, 115); });
    const auto explainFame = [=, this] {
        explain(*view.fame, std::make_shared<CupTooltip>(look(30)), -40, 44);
    };
    for (Signal<>* tapped : {&view.name->tapped, &view.title->tapped, &view.fame->tapped})
        listen(*tapped, explainFame);
    listen(view.protection->tapped, [=, this] {
        explain(*view.protection, textTooltip(134, "ui.tooltip.mainframe.protection"), -65, 54);
    });
    listen(view.gold->tapped,
           [=, this] { explain(*view.gold, textTooltip(200, "ui.tooltip.mainframe.ore"), -118, 56); });
    listen(view.settings->triggered, [this] { showWindow<SettingsWindowParams>(*bus); });
    listen(view.achievements->triggered, [this] { openAchievements(); });
    listen(view.social->triggered, [this] { showWindow<InboxWindowParams>(*bus); });
    listen(view.store->triggered, [this] { openStore(); });
}

void CityUILayerMediator::openAchievements() {
    if (user->achievements.empty())
        return dispatch(UINotificationEvent::SHOW_INFO, {i18n("ui.common.comingsoon")});
    showWindow<AchievementWindowParams>(*bus);
}

void CityUILayerMediator::openStore() {
    scene->cancelCanvasOperation();
    showWindow<StoreWindowParams>(*bus);
}

void CityUILayerMediator::updateAll(bool isInitial) {
    updateProtection();
    view.name->setText(theConstants().playerName);
    view.updateTitle(user->titleId);
    updateResources(isInitial);
    updateMarkers();
    view.level->updateWithLevel(user->level);
    updateScores();
    tellWhereRewardsFly();
    updateHero();
}

void CityUILayerMediator::updateHero() {
    if (!city->home.activeHero) return;
    const HeroTypeDIO* hero = domain->getHero(city->home.activeHero->heroId);
    if (hero) view.level->updateWithHero(hero->profileVisual);
}

void CityUILayerMediator::updateScores() {
    view.updateScores(user->experiencePoints, user->totalXPForLevel, user->fame);
}

// Once the player has done something worth a name, and looks at the city again.
void CityUILayerMediator::askForName() {
    const bool hasBegun = user->experiencePoints > 0 || user->level > 1;
    const auto* screen = dynamic_cast<const RootScreen*>(view.parent());
    const bool isAtRest = screen && screen->isAtRest() && !isPlacing_;
    if (hasBegun && isAtRest && theConstants().playerName.empty())
        dispatch(WindowEvent::SHOW, {std::make_shared<EnterNameWindowParams>(), true});
}

void CityUILayerMediator::updateResources(bool isInitial) {
    view.updateResources(user->gemAmount, user->getPrimaryResourceAmount(),
                         static_cast<int>(user->totalResourceCapacity), isInitial);
}

void CityUILayerMediator::updateProtection() {
    view.updateProtection(user->battleProtectionStartTime + user->remainingBattleProtectionDuration -
                          theClock().wallTime());
}

void CityUILayerMediator::updateMarkers() {
    view.achievementsMarker->updateCount(markers->getUnclaimedAchievements());
    view.socialMarker->updateCount(markers->getUnreadBattleReportsAndAnnouncements());
    view.storeMarker->updateCount(markers->getAvailableBuildingInstances());
}

// As parts of the stage.
void CityUILayerMediator::tellWhereRewardsFly() {
    if (!root->gameRoot()) return;
    const velum::Stage& stage = velum::theVelum().stage();
    const auto part = [&](Point p) { return Point{p.x / stage.stageWidth(), p.y / stage.stageHeight()}; };
    ScreenLayout& layout = scene->screenLayout();
    layout.xpBarPoint = part({view.level->x() + 50, view.level->y() + 50});
    layout.resourceBarPoint = part({view.gold->x(), view.gold->y()});
}
