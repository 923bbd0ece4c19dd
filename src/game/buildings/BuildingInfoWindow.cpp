#include "game/buildings/BuildingInfoWindow.h"

#include <algorithm>

#include "game/buildings/BuildingCommands.h"
#include "game/buildings/BuildingTexts.h"
#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"
#include "state/StateEvents.h"
#include "ui/BuildingSilhouetteUtil.h"
#include "ui/layers/Tooltip.h"

namespace {

using namespace UIComponentFactory;

constexpr Size pictureRoom{251, 200};
constexpr double contentTop = 78, statsWidth = 361, frameHeight = 250, unlockedWidth = 146;

// What the city lacks for a next level. Buildings are named all at once, the rest one after the other.
std::string missingText(const CityRules::Requirements& requirements) {
    std::string buildings;
    for (const CityRules::Requirement& one : requirements)
        if (!one.isMet && one.need == CityRules::Need::building)
            buildings += i18n2("ui.window.upgrade.prerequisite",
                               i18n("domain.building." + std::to_string(one.typeId) + ".name"),
                               std::to_string(one.level));
    if (!buildings.empty()) return buildings;
    const auto obstacle = CityRules::firstObstacle(requirements);
    return obstacle ? requirementText(*obstacle) : "";
}

}  // namespace

// --- BuildingInfoWindow

void BuildingInfoWindow::initLayout() {
    GenericWindow::initLayout();
    picture_ = add<velum::Container>();
    stats_ = add<FrameView>(statsWidth, frameHeight, i18n("ui.common.stats"));
    rows_ = stats_->add<velum::Container>();
    description_ =
        createAndAddTextField(*this, windowWidthDp() - 90,
                              getTextFormat(20, velum::TextAlign::center, 0x404040, TextFormats::NO_FILTER));
    description_->setWordWrap(true);
    if (!isUpgrade()) return;

    duration_ = add<DurationView>();
    warningBand_ = addChild(getScale3DisplayObject("ErrorBg"));
    warningBand_->setWidth(windowWidthDp() - 30);
    warning_ =
        createAndAddTextField(*this, windowWidthDp() - 80, getTextFormat(22, velum::TextAlign::center));
    upgrade_ =
        createAndAddButton<LargeButton>(*this, {.width = 265, .color = Colors::green, .iconAssetId = "Ore"});
}

// --- Values

template <class Row>
void BuildingInfoWindow::addRow(std::shared_ptr<Row> row, const Comparison& values) {
    constexpr double gap = 5;
    const double y = rows_->numChildren() == 0 ? 0 : rows_->height() + gap;
    rows_->addChild(row)->setY(y);
    row->updateWithComparisonInfo(values);
}

void BuildingInfoWindow::addBar(const std::string& name, const std::string& icon, const Comparison& values) {
    addRow(std::make_shared<ProgressSpecificInfoView>(
               ProgressSpecificInfoView::Look{.name = i18n("ui.common.attributes." + name),
                                              .iconAssetId = icon,
                                              .nameWidth = 220,
                                              .barWidth = 287}),
           values);
}

Comparison BuildingInfoWindow::valuesOf(const PerLevel& values, double factor) const {
    return {values[level_] * factor, values[next_] * factor, values[most_] * factor, {}, {}, {}};
}

void BuildingInfoWindow::addSpecificRows(const std::vector<BuildingSpecificInfoType>& kinds,
                                         const BuildingSpecificInfoMap& infos) {
    for (const BuildingSpecificInfoType kind : kinds) {
        const SpecificInfo* info = infos.find(kind);
        if (!info) continue;
        const SpecificInfoName& name = nameOf(kind);
        const bool isShare = kind == BuildingSpecificInfoType::STORAGE_PROTECTION_PERCENTAGE_PER_LEVEL;
        const Comparison values = valuesOf(info->value, isShare ? 100 : 1);
        if (info->viewType == SpecificInfoViewType::PROGRESS)
            addBar(std::string(name.name), std::string(name.assetId), values);
        else if (info->viewType == SpecificInfoViewType::SHORT_LABEL)
            addRow(std::make_shared<ShortLabelSpecificInfoView>(
                       i18n("ui.common.attributes." + std::string(name.name)), std::string(name.assetId), 0,
                       200, 7),
                   values);
    }
}

void BuildingInfoWindow::showBuilding(const BuildingInfo& building, const BuildingTypeDIO& type) {
    level_ = building.level;
    most_ = type.maxLevel;
    next_ = isUpgrade() ? std::min(level_ + 1, most_) : level_;

    const std::string name = buildingName(building);
    setHeader(isUpgrade() ? i18n2("ui.window.upgradebuilding.header", name, std::to_string(level_ + 1))
              : type.maxLevel == 1 ? name
                                   : i18n2("ui.window.buildinginfo.header", name, std::to_string(level_)));
    description_->setText(buildingDescription(building));
    if (building.towerType)
        BuildingSilhouetteUtil::getTowerSilhouette(*building.towerType, *picture_, next_);
    else
        BuildingSilhouetteUtil::getSilhouette(type, *picture_, next_);

    if (!building.isTrap()) addBar("life", "Health", valuesOf(type.healthPointsPerLevel));
    addSpecificRows(type.infoWindowContent, type.buildingSpecificInfo);
    if (const TowerTypeDIO* tower = building.towerType) {
        const auto perSecond = [&](int level) { return damagePerSecond(*tower, level); };
        addBar("building.damage", "Damage",
               {perSecond(level_), perSecond(next_), perSecond(most_), {}, {}, {}});
        addSpecificRows(tower->infoWindowContent, tower->specificInfo);
        addRow(std::make_shared<ShortLabelSpecificInfoView>(i18n("ui.common.attributes.range"), "Range", 0,
                                                            200, 7),
               valuesOf(tower->rangePerLevel));
    }
    validateLayout();
}

void BuildingInfoWindow::showUpgrade(double seconds, int cost, const std::string& obstacle) {
    duration_->updateWithSeconds(seconds);
    upgrade_->setLabel(std::to_string(cost));
    warning_->setText(obstacle);
    const bool isPossible = obstacle.empty();
    warningBand_->setVisible(!isPossible);
    warning_->setVisible(!isPossible);
    description_->setVisible(isPossible);
    upgrade_->setVisible(isPossible);
    validateLayout();
}

void BuildingInfoWindow::showUnlockedItems(const std::vector<UnlockedItem>& items) {
    if (items.empty()) return;
    unlocked_ = add<FrameView>(unlockedWidth, frameHeight, i18n("ui.common.unlocks"));
    constexpr double top = 22, gap = 6, greatest = 74, margin = 4;
    const int count = static_cast<int>(items.size()), columns = count > 3 ? 2 : 1;
    const int rows = (count + columns - 1) / columns;
    const double side =
        std::min({greatest, (frameHeight - top - 6) / rows - gap, (unlockedWidth - 2 * gap) / columns - gap});
    const double left = (unlockedWidth - columns * (side + gap) + gap) / 2;
    for (int i = 0; i < count; ++i) {
        const UnlockedItem& item = items[static_cast<std::size_t>(i)];
        const Point corner =
            Point{left, top} + Point{1.0 * (i % columns), 1.0 * (i / columns)} * (side + gap);
        const auto slot = addSquareSlot(*unlocked_, side);
        slot->setPosition(corner.x, corner.y);
        slot->tapped.add([this, item, slot = slot.get()] { unlockedItemTapped.dispatch(item, *slot); });
        const auto picture = unlocked_->addChild(pictureOf(item));
        picture->setTouchable(false);
        fitInto(*picture, corner + Point{margin, margin}, {side - 2 * margin, side - 2 * margin});
    }
    validateLayout();
}

void BuildingInfoWindow::drawLayout() {
    GenericWindow::drawLayout();
    const double width = windowWidthDp(), right = width - 18 - statsWidth;
    stats_->setPosition(right, contentTop);
    rows_->setPosition(10, 26);
    const double pictureWidth = right - 24 - (unlocked_ ? unlockedWidth + 8 : 0);
    if (unlocked_) unlocked_->setPosition(right - unlockedWidth - 8, contentTop);
    fitInto(*picture_, {14, contentTop}, {std::min(pictureWidth, pictureRoom.width), pictureRoom.height});
    description_->setPosition(45, contentTop + frameHeight + 16);
    if (!isUpgrade()) return;

    const double plateX = 14 + (pictureWidth - 150) / 2, plateY = contentTop + pictureRoom.height + 12;
    duration_->setPosition(plateX - 8, plateY - 1);
    warningBand_->setPosition(15, contentTop + frameHeight + 24);
    warning_->setPosition(40,
                          contentTop + frameHeight + 24 + (warningBand_->height() - warning_->height()) / 2);
    upgrade_->setPosition((width - upgrade_->width()) / 2, windowHeightDp() - upgrade_->height() / 2 - 14);
}

// --- BuildingInfoWindowMediator

void BuildingInfoWindowMediator::start() {
    GenericWindowMediator::start();
    const int id = view.instanceId();
    const auto building = city->basic.getBuildingInfoByInstanceId(id);
    const BuildingTypeDIO* type =
        building ? context().get<DomainInfo>().getBuilding(building->buildingTypeId) : nullptr;
    if (!type) return closeWindow();
    view.showBuilding(*building, *type);
    if (!view.isUpgrade()) return;

    const int next = std::min(building->level + 1, type->maxLevel);
    const int cost = static_cast<int>(type->resourceCosts[next]);
    view.showUpgrade(type->upgradeDurationsPerLevel[next], cost,
                     missingText(buildings->upgradeRequirements(id)));
    view.showUnlockedItems(buildings->getUnlockedItems(type->id, id));
    listen(view.unlockedItemTapped, [this, type](const UnlockedItem& item, const velum::DisplayObject& slot) {
        // The headquarters allows one more tower, the workshop another class for those that stand.
        const bool isAnyTower =
            item.unlockedItemType() == UnlockedItemType::TOWER && type->id == BuildingTypeInfo::CITY_CENTER;
        explain(isAnyTower ? "domain.building." + std::to_string(BuildingTypeInfo::TOWER) : textKeyOf(item),
                slot);
    });
    listen(view.upgradeButton()->triggered,
           [this, id] { dispatch(UpgradeBuildingEvent::START_UPGRADE, {id}); });
    listen(ModelUpdateEvent::BUILDING_UPGRADE_JOBS_UPDATED, [this, id] {
        if (buildings->getBuildingUpgradeJobByInstanceId(id)) closeWindow();
    });
}

void BuildingInfoWindowMediator::explain(const std::string& key, const velum::DisplayObject& part) {
    constexpr Size size{300, 120};
    const auto tooltip = std::make_shared<BaseTooltip>(
        BaseTooltip::Look{.width = size.width, .height = size.height, .arrow = BaseTooltip::Arrow::bottom});
    tooltip->setText(i18n(key + ".name"), i18n(key + ".desc"));
    const Point top = part.parent()->localToGlobal({part.x() + part.width() / 2, part.y()});
    dispatch(TooltipEvent::SHOW_TOOLTIP,
             {tooltip, top.x - tooltip->width() / 2, top.y - tooltip->height() - 16});
}
