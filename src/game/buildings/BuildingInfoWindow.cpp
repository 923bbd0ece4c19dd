#include "game/buildings/BuildingInfoWindow.h"

#include <algorithm>

#include "base/i18n.h"
#include "data/SpecificInfo.h"
#include "game/SleepUntilRefused.h"
#include "game/buildings/BuildingCommands.h"
#include "game/buildings/BuildingTexts.h"
#include "game/windows/Explain.h"
#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"
#include "state/StateEvents.h"
#include "ui/BuildingSilhouetteUtil.h"
#include "wire/BuildingMessages.h"

namespace {

using namespace UIComponentFactory;

constexpr double contentTop = 78, statsWidth = 361, frameHeight = 250, unlockedWidth = 117,
                 pictureHeight = 212;

}  // namespace

// --- BuildingInfoWindow

void BuildingInfoWindow::initLayout() {
    GenericWindow::initLayout();
    picture_ = add<velum::Container>();
    stats_ = add<FrameView>(statsWidth, frameHeight, i18n("ui.common.stats"));
    rows_ = stats_->add<velum::Container>();
    description_ =
        createAndAddTextField(*this, windowWidthDp() - 90,
                              getPaperTextFormat(20, velum::TextAlign::center, TextFormats::COLOR_DARK_GREY));
    description_->setWordWrap(true);
    if (!isUpgrade()) return;

    duration_ = add<DurationView>();
    warningBand_ = addChild(getScale3DisplayObject("ErrorBg"));
    warningBand_->setWidth(windowWidthDp() - 40);
    warning_ =
        createAndAddTextField(*this, windowWidthDp() - 80, getTextFormat(18, velum::TextAlign::center));
    warning_->setWordWrap(true);
    upgrade_ =
        createAndAddButton<LargeButton>(*this, {.width = 265, .color = Colors::green, .iconAssetId = "Ore"});
}

// --- Values

template <class Row>
Row& BuildingInfoWindow::addRow(std::shared_ptr<Row> row, const Comparison& values) {
    constexpr double gap = 5;
    const double y = rows_->numChildren() == 0 ? 0 : rows_->height() + gap;
    rows_->addChild(row)->setY(y);
    row->updateWithComparisonInfo(values);
    return *row;
}

velum::DisplayObject& BuildingInfoWindow::addBar(const std::string& name, const std::string& icon,
                                                 const Comparison& values) {
    return addRow(std::make_shared<ProgressSpecificInfoView>(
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
    setHeader(!isUpgrade()  ? buildingCaption(building, type)
              : level_ == 0 ? i18n1("ui.window.upgradebuilding.construct.header", name)
                            : i18n2("ui.window.upgradebuilding.header", name, std::to_string(level_ + 1)));
    description_->setText(buildingDescription(building));
    if (building.towerType)
        BuildingSilhouetteUtil::getTowerSilhouette(*building.towerType, *picture_, level_);
    else
        BuildingSilhouetteUtil::getSilhouette(type, *picture_, building.isInCity() ? level_ : 1);
    pictureScale_ = building.towerType ? 0.4 : 0.31;  // so that the headquarters have room, too

    if (!building.isTrap()) addBar("life", "Health", valuesOf(type.healthPointsPerLevel));
    addSpecificRows(type.infoWindowContent, type.buildingSpecificInfo);
    if (const TowerTypeDIO* tower = building.towerType) {
        const auto perSecond = [&](int level) { return damagePerSecond(*tower, level); };
        damage_ = &addBar("building.damage", "Damage",
                          {perSecond(level_), perSecond(next_), perSecond(most_), {}, {}, {}});
        addSpecificRows(tower->infoWindowContent, tower->specificInfo);
        addRow(std::make_shared<ShortLabelSpecificInfoView>(i18n("ui.common.attributes.range"), "Range", 0,
                                                            200, 7),
               valuesOf(tower->rangePerLevel));
    }
    validateLayout();
}

namespace {

// The first kind of need that is not met, with all that it asks for.
std::string warningAbout(const CityRules::Requirements& requirements) {
    const auto first = CityRules::firstObstacle(requirements);
    std::string text;
    for (const CityRules::Requirement& one : requirements)
        if (first && one.need == first->need && !one.isMet)
            text += requirementText(one, "ui.window.upgrade.prerequisite");
    return text;
}

}  // namespace

void BuildingInfoWindow::showUpgrade(double seconds, int cost, const CityRules::Requirements& requirements) {
    duration_->updateWithSeconds(seconds);
    upgrade_->setLabel(std::to_string(cost));
    warning_->setText(warningAbout(requirements));
    const bool isPossible = !CityRules::firstObstacle(requirements);
    warningBand_->setVisible(!isPossible);
    warning_->setVisible(!isPossible);
    description_->setVisible(isPossible);
    upgrade_->setVisible(isPossible);
    validateLayout();
}

void BuildingInfoWindow::showUnlockedItems(const std::vector<UnlockedItem>& items) {
    if (items.empty()) return;
    unlocked_ = add<FrameView>(unlockedWidth, frameHeight, i18n("ui.common.unlocks"));
    constexpr double top = 14, gap = 10, between = 5, edge = 10;
    // More than three stand in two columns, or they would lie over the price.
    const int count = static_cast<int>(items.size()), columns = count > 3 ? 2 : 1;
    const int rows = std::max(3, (count + columns - 1) / columns);
    const double side =
        std::min((frameHeight - top) / rows - gap,
                 columns == 1 ? UnlockedSlotView::side : (unlockedWidth - 2 * edge - between) / 2);
    const double left = (unlockedWidth - columns * (side + between) + between) / 2;
    for (int i = 0; i < count; ++i) {
        const UnlockedItem& item = items[static_cast<std::size_t>(i)];
        const int column = i % columns, row = i / columns;
        const auto slot = unlocked_->add<UnlockedSlotView>(item);
        slot->setScale(side / UnlockedSlotView::side);
        slot->setPosition(left + column * (side + between), top + row * (side + gap));
        slot->tapped.add([this, item, slot = slot.get()] { unlockedItemTapped.dispatch(item, *slot); });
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
    placeIn(*picture_, {14, contentTop}, {pictureWidth, pictureHeight}, pictureScale_);
    description_->setPosition(45, contentTop + frameHeight + 16);
    if (!isUpgrade()) return;

    duration_->setPosition(14 + (pictureWidth - duration_->width()) / 2, contentTop + frameHeight - 38);
    warningBand_->setPosition(20, contentTop + frameHeight + 40);
    warning_->setPosition(40, warningBand_->y() + (warningBand_->height() - warning_->height()) / 2);
    upgrade_->setPosition((width - upgrade_->width()) / 2, windowHeightDp() - upgrade_->height() / 2 - 14);
}

// --- BuildingInfoWindowMediator

void BuildingInfoWindowMediator::start() {
    GenericWindowMediator::start();
    auto building = city->basic.getBuildingInfoByInstanceId(view.instanceId());
    if (!building) building = std::make_shared<BuildingInfo>(BuildingInfo{.buildingTypeId = view.typeId()});
    const BuildingTypeDIO* type = domain->getBuilding(building->buildingTypeId);
    if (!type) return closeWindow();
    view.showBuilding(*building, *type);
    if (view.damageBar())
        connections_ += explainOnTap(*bus, *view.damageBar(), "ui.tooltip.infowindow.damage");
    if (view.isUpgrade()) showUpgrade(*building, *type);
}

void BuildingInfoWindowMediator::showUpgrade(const BuildingInfo& building, const BuildingTypeDIO& type) {
    const int id = building.instanceId, next = std::min(building.level + 1, type.maxLevel);
    view.showUpgrade(type.upgradeDurationsPerLevel[next], static_cast<int>(type.resourceCosts[next]),
                     buildings->upgradeRequirements(building));
    view.showUnlockedItems(buildings->getUnlockedItems(type.id, id));
    listen(
        view.unlockedItemTapped, [this, &type](const UnlockedItem& item, const velum::DisplayObject& slot) {
            // The headquarters allows one more tower, the workshop another class for those that stand.
            const bool isAnyTower = item.unlockedItemType() == UnlockedItemType::TOWER &&
                                    type.id == BuildingTypeInfo::CITY_CENTER;
            const std::string key =
                isAnyTower ? "domain.building." + std::to_string(BuildingTypeInfo::TOWER) : textKeyOf(item);
            explain(*bus, slot, i18n(key + ".name"), i18n(key + ".desc"));
        });
    listen(view.upgradeButton()->triggered,
           [this, id] { dispatch(UpgradeBuildingEvent::START_UPGRADE, {id}); });
    sleepUntilRefused<wire::UpgradeBuildingMessage, wire::UpgradeBuildingResponseMessage>(
        context(), connections_, [this] { return view.upgradeButton(); });
    listen(ModelUpdateEvent::BUILDING_UPGRADE_JOBS_UPDATED, [this, id] {
        if (buildings->getBuildingUpgradeJobByInstanceId(id)) closeWindow();
    });
}
