#include "game/army/TowerWindows.h"

#include <algorithm>

#include "base/i18n.h"
#include "game/army/ArmyCommands.h"
#include "game/buildings/BuildingTexts.h"
#include "game/buildings/HomeBuildingManager.h"
#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "state/InterfaceEvents.h"
#include "ui/BuildingSilhouetteUtil.h"

namespace {

using namespace UIComponentFactory;

std::string classKey(const TowerTypeDIO& tower) {
    return "domain.building.tower." + std::to_string(tower.id);
}

}  // namespace

// --- TowerWindow

void TowerSelectRenderer::setData(Item item) {
    CardRenderer::setData(std::move(item));
    const auto entry = dataAs<TowerClassEntry>();
    if (!entry) return;
    BuildingSilhouetteUtil::getTowerSilhouette(*entry->towerDIO, picture());
    setGrey(!entry->isEnabled);
    showName(i18n(classKey(*entry->towerDIO) + ".name"));
    const std::string workshop =
        i18n("domain.building." + std::to_string(BuildingTypeInfo::WORKSHOP) + ".name");
    showWarning(entry->isEnabled ? ""
                                 : i18n2("ui.window.troopacademy.lockedlevelnotenough", workshop,
                                         std::to_string(entry->requiredLevel)));
    validateLayout();
}

std::string TowerWindow::headerText() const {
    return i18n("ui.window.changetowerlist.header");
}

void TowerWindowMediator::start() {
    GenericWindowMediator::start();
    listen(view.list().rendererAdded, [this](velum::ItemRenderer& row) {
        connections_ += row.triggered.add([this, &row] { choose(*row.dataAs<TowerClassEntry>()); });
    });
    listen(ModelUpdateEvent::JOB_STARTED, [this] { closeWindow(); });

    const BasicCityInfo& city = context().get<CityInfo>().basic;
    const auto tower = city.getBuildingInfoByInstanceId(view.towerInstanceId());
    const int workshop = city.getBuildingLevelByTypeId(BuildingTypeInfo::WORKSHOP);
    std::vector<velum::ListCollection::Item> entries;
    for (const TowerTypeDIO* type : context().get<DomainInfo>().getTowerTypes()) {
        auto entry = std::make_shared<TowerClassEntry>();
        entry->towerDIO = type;
        entry->requiredLevel =
            type->buildingPrerequisites.empty() ? 0 : type->buildingPrerequisites.back().level;
        entry->isEnabled = workshop >= entry->requiredLevel;
        entry->isActive = tower && tower->towerType == type;
        entries.push_back(std::move(entry));
    }
    view.showCards(std::move(entries));
}

void TowerWindowMediator::choose(const TowerClassEntry& entry) {
    playSFX(entry.isEnabled ? "s_tap" : "s_error");
    if (entry.isActive)
        return dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.window.tower.alreadyactive")});
    if (entry.isEnabled)
        showWindow<ChangeTowerWindowParams>(*bus, view.towerInstanceId(), entry.towerDIO->id);
}

// --- ChangeTowerWindow

namespace {
constexpr double top = 78, frameHeight = 225, statsWidth = 361, margin = 24;
}

void ChangeTowerWindow::initLayout() {
    GenericWindow::initLayout();
    picture_ = add<velum::Container>();
    stats_ = add<FrameView>(statsWidth, frameHeight, i18n("ui.common.stats"));
    rows_ = stats_->add<velum::Container>();
    description_ =
        createAndAddTextField(*this, windowWidthDp() - 60,
                              getTextFormat(20, velum::TextAlign::center, 0x404040, TextFormats::NO_FILTER));
    description_->setWordWrap(true);
    duration_ = add<DurationView>();
    purchase_ =
        createAndAddButton<LargeButton>(*this, {.width = 265, .color = Colors::green, .iconAssetId = "Ore"});
    purchase_->setName("purchase");
}

void ChangeTowerWindow::addValue(const std::string& icon, const std::string& name, const PerLevel& values,
                                 int level, int highestLevel) {
    const auto& all = values.values();
    const bool isTheSame =
        all.size() < 3 ||
        std::ranges::all_of(all.begin() + 1, all.end(), [&](double value) { return value == all[1]; });
    const double y = rows_->numChildren() == 0 ? 0 : rows_->height() + 5;
    const std::string text = i18n("ui.common.attributes." + name);
    if (isTheSame)
        rows_->add<ShortLabelSpecificInfoView>(text, icon, values[level], 240.0, 7.0)->setY(y);
    else
        rows_
            ->add<ProgressSpecificInfoView>(
                ProgressSpecificInfoView::Look{
                    .name = text, .iconAssetId = icon, .nameWidth = 200, .barWidth = 287},
                Comparison{values[level], values[level], values[highestLevel], {}, {}, {}})
            ->setY(y);
}

void ChangeTowerWindow::updateWithData(const TowerTypeDIO& tower, int level, int highestLevel, int cost,
                                       double seconds) {
    setHeader(i18n1("ui.window.changetower.header", i18n(classKey(tower) + ".name")));
    description_->setText(i18n(classKey(tower) + ".desc"));
    BuildingSilhouetteUtil::getTowerSilhouette(tower, *picture_, level);
    rows_->removeChildren();
    std::vector<double> damage;
    for (int each = 0; each <= highestLevel; ++each) damage.push_back(damagePerSecond(tower, each));
    addValue("Damage", "building.damage", PerLevel(damage), level, highestLevel);
    addValue("Range", "range", tower.rangePerLevel, level, highestLevel);
    for (const BuildingSpecificInfoType kind : tower.infoWindowContent)
        if (const SpecificInfo* info = tower.specificInfo.find(kind))
            addValue(std::string(nameOf(kind).assetId), std::string(nameOf(kind).name), info->value, level,
                     highestLevel);
    duration_->updateWithSeconds(seconds);
    purchase_->setLabel(std::to_string(cost));
    validateLayout();
}

void ChangeTowerWindow::drawLayout() {
    GenericWindow::drawLayout();
    fitInto(*picture_, {margin, top}, {windowWidthDp() - statsWidth - 2 * margin - 10, frameHeight});
    stats_->setPosition(windowWidthDp() - statsWidth - margin, top);
    rows_->setPosition(8, 26);
    description_->setPosition(30, top + frameHeight + 8);
    const double bottom = windowHeightDp() - 92;
    duration_->setPosition(48, bottom + 14);
    purchase_->setPosition(windowWidthDp() - 265 - 40, bottom);
}

void ChangeTowerWindowMediator::start() {
    GenericWindowMediator::start();
    const DomainInfo& domain = context().get<DomainInfo>();
    const TowerTypeDIO* tower = domain.getTowerType(view.params().towerClassId);
    const BuildingTypeDIO* type = domain.getBuilding(BuildingTypeInfo::TOWER);
    const auto building =
        context().get<CityInfo>().basic.getBuildingInfoByInstanceId(view.params().instanceId);
    if (!tower || !type || !building) return closeWindow();
    view.updateWithData(
        *tower, building->level, type->maxLevel,
        context().get<HomeBuildingManager>().towerChangeCost(building->instanceId),
        type->buildingSpecificInfo[BuildingSpecificInfoType::CHANGE_TOWER_CLASS_DURATIONS][building->level]);
    listen(view.purchaseButton().triggered, [this] {
        dispatch(ChangeTowerClassEvent::CHANGE_TOWER_CLASS_SOFT_CURRENCY,
                 {view.params().instanceId, view.params().towerClassId});
    });
    listen(ChangeTowerClassEvent::CHANGE_TOWER_CLASS_ENDED, [this] { closeWindow(); });
}
