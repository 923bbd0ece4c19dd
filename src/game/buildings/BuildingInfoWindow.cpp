#include "game/buildings/BuildingInfoWindow.h"

#include <algorithm>

#include "base/NumberUtil.h"
#include "base/PText.h"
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

constexpr Size pictureRoom{251, 200};
constexpr double contentTop = 78, statsWidth = 361, frameHeight = 250, unlockedWidth = 146;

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
    price_ = add<FigureView>("Ore");
    requirements_ = add<RequirementsView>(windowWidthDp() - 40);
    upgrade_ = add<PriceButton>(Currency::gold, 265);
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

    setHeader(isUpgrade() ? i18n2("ui.window.upgradebuilding.header", buildingName(building),
                                  std::to_string(level_ + 1))
                          : buildingCaption(building, type));
    // Some levels bring more than their values tell.
    const std::string news = "domain.building." + std::to_string(type.id) + ".level." + std::to_string(next_);
    description_->setText(isUpgrade() && theTexts().hasKey(news) ? i18n(news)
                                                                 : buildingDescription(building));
    if (building.towerType)
        BuildingSilhouetteUtil::getTowerSilhouette(*building.towerType, *picture_, next_);
    else
        BuildingSilhouetteUtil::getSilhouette(type, *picture_, next_);

    if (!building.isTrap()) addBar("life", "Health", valuesOf(type.healthPointsPerLevel));
    addSpecificRows(type.infoWindowContent, type.buildingSpecificInfo);
    if (const TowerTypeDIO* tower = building.towerType) {
        const auto perSecond = [&](int level) { return damagePerSecond(*tower, level); };
        damage_ = &addBar("building.damage", "Damage",
                          {perSecond(level_), perSecond(next_), perSecond(most_), {}, {}, {}});
        addSpecificRows(tower->infoWindowContent, tower->specificInfo);
        // No list of rows can name this one, but some levels bring little else.
        constexpr auto targets = BuildingSpecificInfoType::MAX_TARGET_COUNT_PER_LEVEL;
        if (const SpecificInfo* count = tower->specificInfo.find(targets))
            addBar(std::string(nameOf(targets).name), "SpecialAbility", valuesOf(count->value));
        addRow(std::make_shared<ShortLabelSpecificInfoView>(i18n("ui.common.attributes.range"), "Range", 0,
                                                            200, 7),
               valuesOf(tower->rangePerLevel));
    }
    validateLayout();
}

void BuildingInfoWindow::showUpgrade(double seconds, int cost, const CityRules::Requirements& requirements) {
    duration_->updateWithSeconds(seconds);
    price_->setText(NumberUtil::format(cost));
    upgrade_->setPrice(cost);
    requirements_->show(requirements);
    const bool isPossible = !CityRules::firstObstacle(requirements);
    price_->setVisible(!isPossible);
    requirements_->setVisible(!isPossible);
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
        const int column = i % columns, row = i / columns;
        const Point corner{left + column * (side + gap), top + row * (side + gap)};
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
    const double pictureHeight = price_ && price_->isVisible() ? pictureRoom.height - 34 : pictureRoom.height;
    fitInto(*picture_, {14, contentTop}, {std::min(pictureWidth, pictureRoom.width), pictureHeight});
    description_->setPosition(45, contentTop + frameHeight + 16);
    if (!isUpgrade()) return;

    const double plateX = 6 + (pictureWidth - 150) / 2, plateY = contentTop + frameHeight - 38;
    duration_->setPosition(plateX, price_->isVisible() ? plateY - 40 : plateY);
    price_->setPosition(plateX, plateY);
    requirements_->setPosition(20, contentTop + frameHeight + 10);
    upgrade_->setPosition((width - upgrade_->width()) / 2, windowHeightDp() - upgrade_->height() / 2 - 14);
}

// --- BuildingInfoWindowMediator

void BuildingInfoWindowMediator::start() {
    GenericWindowMediator::start();
    const int id = view.instanceId();
    const auto building = city->basic.getBuildingInfoByInstanceId(id);
    const BuildingTypeDIO* type = building ? domain->getBuilding(building->buildingTypeId) : nullptr;
    if (!type) return closeWindow();
    view.showBuilding(*building, *type);
    if (view.damageBar())
        connections_ += explainOnTap(*bus, *view.damageBar(), "ui.tooltip.infowindow.damage");
    if (view.isUpgrade()) showUpgrade(*building, *type);
}

void BuildingInfoWindowMediator::showUpgrade(const BuildingInfo& building, const BuildingTypeDIO& type) {
    const int id = building.instanceId, next = std::min(building.level + 1, type.maxLevel);
    view.showUpgrade(type.upgradeDurationsPerLevel[next], static_cast<int>(type.resourceCosts[next]),
                     buildings->upgradeRequirements(id));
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
    listen(view.upgradeButton()->button().triggered,
           [this, id] { dispatch(UpgradeBuildingEvent::START_UPGRADE, {id}); });
    sleepUntilRefused<wire::UpgradeBuildingMessage, wire::UpgradeBuildingResponseMessage>(
        context(), connections_, [this] { return &view.upgradeButton()->button(); });
    listen(ModelUpdateEvent::BUILDING_UPGRADE_JOBS_UPDATED, [this, id] {
        if (buildings->getBuildingUpgradeJobByInstanceId(id)) closeWindow();
    });
}
