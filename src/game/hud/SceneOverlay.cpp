#include "game/hud/SceneOverlay.h"

#include "base/DateTimeUtil.h"
#include "base/Numbers.h"
#include "city/CityEvents.h"
#include "city/CoreManager.h"
#include "game/buildings/BuildingInfoWindow.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "state/GlobalInfo.h"
#include "state/StateEvents.h"
#include "ui/BuildingSilhouetteUtil.h"
#include "ui/UIComponentFactory.h"

using enum BuildingOverlayStateType;

namespace {

using namespace UIComponentFactory;

constexpr double slotWidth = 65, slotScale = 2, barWidth = 360, barHeight = 62;
constexpr double boxHeight = 275;

// Its lower middle stands at the point.
void standAt(velum::DisplayObject& sign, Point at) {
    sign.setPosition(at.x - half(sign.width()), at.y - sign.height());
}

}  // namespace

// --- WorkSignView

WorkSignView::WorkSignView(int id, std::shared_ptr<velum::DisplayObject> picture)
    : BuildingSignView(id),
      slot_(std::make_shared<GenericSlotView>(slotWidth)),
      picture_(std::move(picture)) {
    bar_ = createAndAddProgressBarWithLabel<OverlayProgressBar>(
        *this, {.width = barWidth,
                .height = barHeight,
                .format = &getTextFormat(58, velum::TextAlign::center),
                .labelOffsetX = 0,
                .labelOffsetY = 10,
                .labelWidth = barWidth});
    addChild(slot_);
    slot_->setScale(slotScale);
    addChild(picture_);
    setTouchable(false);
    validateLayout();
}
void WorkSignView::update(const JobTime& job) {
    constexpr double hour = 3'600'000;
    bar_->updateMinMax(0, job.originalDuration);
    bar_->progressBar().setValue(job.done());
    bar_->backProgressBar().setValue(job.done());
    bar_->label().setText(job.remaining() > hour
                              ? DateTimeUtil::getUserFriendlyTimeWithoutSeconds(job.remaining())
                              : DateTimeUtil::getUserFriendlyTime(job.remaining()));
}
void WorkSignView::drawLayout() {
    const double side = slotWidth * slotScale;
    const Rect picture = picture_->bounds();
    picture_->setPosition(picture_->x() - picture.x + (side - picture.width) / 2,
                          picture_->y() - picture.y + (slot_->height() - picture.height) / 2);
    bar_->setPosition(side - 3, (slot_->height() - barHeight) / 2);
}

// --- IndicatorView

IndicatorView::IndicatorView(int id, const Look& look) : BuildingSignView(id), iconTop_(look.iconTop) {
    light_ = addChild(getScale9DisplayObject("IndicatorLight"));
    box_ = addChild(getScale3DisplayObject(look.backgroundAssetId));
    box_->setHeight(boxHeight);
    light_->setWidth(box_->width() - 36);
    light_->setHeight(boxHeight / 2 - 10);
    icon_ = addChild(getDisplayObject(look.iconAssetId));
    icon_->setScale(look.iconHeight / icon_->height());
    validateLayout();
}
void IndicatorView::drawLayout() {
    light_->setPosition((box_->width() - light_->width()) / 2, 18);
    icon_->setPosition((box_->width() - icon_->width()) / 2, iconTop_);
}

// --- CanvasOptionsPanel

CanvasOptionsPanel::CanvasOptionsPanel()
    : cancelButton(add<MPRigidButton>("overlayCancel", "overlayCancel")),
      okButton(add<MPRigidButton>("overlayCheck", "overlayCheck")) {
    validateLayout();
}
void CanvasOptionsPanel::drawLayout() {
    constexpr double gap = 45;
    okButton->setX(cancelButton->width() + gap);
}
void CanvasOptionsPanel::placeOver(Point building) {
    constexpr double above = 50;
    setPosition(building.x - (okButton->x() + okButton->width()) / 2,
                building.y - okButton->height() - above);
}

// --- SceneOverlay

void SceneOverlay::showSign(std::shared_ptr<BuildingSignView> sign, Point at) {
    removeSign(sign->instanceId);
    signs_[sign->instanceId] = sign;
    // Under the buttons of a building that is being placed.
    addChildAt(sign, 0);
    standAt(*sign, at);
}
void SceneOverlay::moveSign(int instanceId, Point at) {
    if (const auto found = signs_.find(instanceId); found != signs_.end()) standAt(*found->second, at);
}
void SceneOverlay::removeSign(int instanceId) {
    if (const auto sign = signs_.extract(instanceId)) removeChild(*sign.mapped(), true);
}
void SceneOverlay::removeAllSigns() {
    while (!signs_.empty()) removeSign(signs_.begin()->first);
}

CanvasOptionsPanel& SceneOverlay::showPanel() {
    closePanel();
    panel_ = add<CanvasOptionsPanel>();
    return *panel_;
}
void SceneOverlay::closePanel() {
    if (const auto panel = std::exchange(panel_, nullptr)) removeChild(*panel, true);
}

// --- SceneOverlayMediator

void SceneOverlayMediator::start() {
    using Event = BuildingOverlayStateUpdated;
    listen(Event::BUILDING_OVERLAY_STATE_UPDATED,
           [this](const Event& event) { showState(event.instanceId, event.newStateType); });
    listen(Event::SHOW_ALL_OVERLAY_VIEWS, [this] { showAll(); });
    listen(Event::CLOSE_ALL_OVERLAY_VIEWS, [this] { clearAll(); });
    listen(BuildingOverlayViewEvent::MOVE_OVERLAY_VIEWS,
           [this](const BuildingOverlayViewEvent& event) { moveSign(event.instanceId); });
    listen(GameTickEvent::TICK, [this] { updateWorks(); });
    listenToPlacing();
    showAll();
}

void SceneOverlayMediator::listenToPlacing() {
    using Event = CanvasOptionsPanelEvent;
    listen(Event::SHOW, [this](const Event& event) {
        dispatch(WindowCloseEvent::CLOSE_ALL);
        CanvasOptionsPanel& panel = view.showPanel();
        panel.placeOver(event.position);
        panel.okButton->triggered.add([this] { context().get<CoreManager>().confirmCanvasOperation(); });
        panel.cancelButton->triggered.add([this] { context().get<CoreManager>().cancelCanvasOperation(); });
    });
    listen(Event::MOVE, [this](const Event& event) {
        if (view.panel()) view.panel()->placeOver(event.position);
    });
    listen(Event::CLOSE, [this] { view.closePanel(); });
    const auto enableOk = [this](bool enabled) {
        if (view.panel()) view.panel()->okButton->setEnabled(enabled);
    };
    listen(Event::ENABLE_OK_BUTTON, [=] { enableOk(true); });
    listen(Event::DISABLE_OK_BUTTON, [=] { enableOk(false); });
}

void SceneOverlayMediator::showState(int instanceId, BuildingOverlayStateType state) {
    const auto building = city->basic.getBuildingInfoByInstanceId(instanceId);
    if (building) building->overlayStateInfo.state = state;
    const auto place = building ? context().get<CoreManager>().overlayPoint(instanceId) : std::nullopt;
    const auto sign = place ? makeSign(*building, state) : nullptr;
    if (!sign) return view.removeSign(instanceId);
    view.showSign(sign, *place);
    updateWorks();
}

std::shared_ptr<BuildingSignView> SceneOverlayMediator::makeSign(const BuildingInfo& building,
                                                                 BuildingOverlayStateType state) {
    const int id = building.instanceId;
    if (!isHighPriority(state)) return makeIndicator(building, state);
    auto picture = std::make_shared<velum::Container>();
    const TowerChangeJob* change = buildings->getTowerChangeJobByInstanceId(id);
    const TowerTypeDIO* tower =
        change ? context().get<DomainInfo>().getTowerType(change->towerTypeId) : nullptr;
    if (tower)
        BuildingSilhouetteUtil::getTowerHeadSilhouette(*tower, *picture);
    else
        picture->addChild(getDisplayObject("MFStore"));
    picture->setScale(0.85 * slotWidth * slotScale / std::max(picture->width(), picture->height()));
    return std::make_shared<WorkSignView>(id, picture);
}

std::shared_ptr<BuildingSignView> SceneOverlayMediator::makeIndicator(const BuildingInfo& building,
                                                                      BuildingOverlayStateType state) {
    const int id = building.instanceId;
    std::shared_ptr<IndicatorView> sign;
    if (state == HARVEST_MINE_INDICATOR || state == HARVEST_MINE_OVERFLOW_INDICATOR) {
        const char* box = state == HARVEST_MINE_INDICATOR ? "WhiteIndicatorBox" : "RedIndicatorBox";
        sign = std::make_shared<IndicatorView>(id, IndicatorView::Look{box, "Ore", 120, 50});
        sign->tapped.add([this, id] {
            playSFX("s_tap");
            dispatch(HarvestResourcesEvent::HARVEST, {id});
        });
    }
    if (state == IMPROVE_INDICATOR && building.buildingTypeId == BuildingTypeInfo::CITY_CENTER) {
        constexpr double height = boxHeight / 1.7;
        sign = std::make_shared<IndicatorView>(
            id, IndicatorView::Look{"WhiteIndicatorBox", "Up", height, (boxHeight - height) / 2 - 25});
        sign->tapped.add([this, id] {
            playSFX("s_tap");
            const bool unlocks = !buildings->getUnlockedItems(BuildingTypeInfo::CITY_CENTER, id).empty();
            showWindow<BuildingInfoWindowParams>(*bus, id, true, unlocks);
        });
    }
    return sign;
}

void SceneOverlayMediator::moveSign(int instanceId) {
    if (const auto place = context().get<CoreManager>().overlayPoint(instanceId))
        view.moveSign(instanceId, *place);
}

void SceneOverlayMediator::updateWorks() {
    for (const auto& [id, sign] : view.signs())
        if (auto* work = dynamic_cast<WorkSignView*>(sign.get()))
            if (const JobTime* job = buildings->jobOf(id)) work->update(*job);
}

void SceneOverlayMediator::showAll() {
    view.removeAllSigns();
    for (const auto& building : SharedList<BuildingInfo>(city->basic.buildings))
        showState(building->instanceId, building->overlayStateInfo.state);
}

// The next tick looks at all buildings anew.
void SceneOverlayMediator::clearAll() {
    context().get<GlobalInfo>().lastBuildingOverlaysUpdateTime = 0;
    for (const auto& building : city->basic.buildings) building->overlayStateInfo.state = NO_OVERLAY;
    view.removeAllSigns();
}
