#include "game/army/TowerWindows.h"

#include <algorithm>

#include "base/i18n.h"
#include "data/SpecificInfo.h"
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
    showPictureAt(0.38, 122);  // the highest one reaches up to its name
    setGrey(entry->missing.has_value());
    showName(i18n(classKey(*entry->towerDIO) + ".name"));
    showWarning(entry->missing
                    ? i18n2("ui.window.troopacademy.lockedlevelnotenough",
                            i18n("domain.building." + std::to_string(entry->missing->id) + ".name"),
                            std::to_string(entry->missing->level))
                    : "");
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

    const auto tower = city->basic.getBuildingInfoByInstanceId(view.towerInstanceId());
    const CityRules::Buildings standing = rulesViewOf(city->basic);
    if (!tower) return closeWindow();
    std::vector<velum::ListCollection::Item> entries;
    for (const TowerTypeDIO* type : domain->getTowerTypes()) {
        auto entry = std::make_shared<TowerClassEntry>();
        entry->towerDIO = type;
        for (const PrerequisiteDIO& needed : type->buildingPrerequisites)
            if (!entry->missing && !CityRules::meets(standing, {needed})) entry->missing = needed;
        entry->isActive = tower->towerType == type;
        entries.push_back(std::move(entry));
    }
    view.showCardsInLines(entries);
}

void TowerWindowMediator::choose(const TowerClassEntry& entry) {
    playSFX(entry.missing ? "s_error" : "s_tap");
    if (entry.isActive)
        return dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.window.tower.alreadyactive")});
    if (!entry.missing) showWindow<ChangeTowerWindowParams>(*bus, view.towerInstanceId(), entry.towerDIO->id);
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
                              getPaperTextFormat(20, velum::TextAlign::center, TextFormats::COLOR_DARK_GREY));
    description_->setWordWrap(true);
    duration_ = add<DurationView>(DurationView::Plate::frame);
    purchase_ =
        createAndAddButton<LargeButton>(*this, {.width = 265, .color = Colors::green, .iconAssetId = "Ore"});
    purchase_->setName("purchase");
}

namespace {

// What grows has a bar; what stays the same from the first level on is told in words.
struct TowerValue {
    std::string icon, name;
    PerLevel values;

    bool grows() const {
        const auto& all = values.values();
        return all.size() > 2 &&
               std::ranges::any_of(all.begin() + 2, all.end(), [&](double value) { return value != all[1]; });
    }
};

std::vector<TowerValue> valuesOf(const BuildingTypeDIO& building, const TowerTypeDIO& tower) {
    std::vector<double> damage;
    for (int level = 0; level <= building.maxLevel; ++level) damage.push_back(damagePerSecond(tower, level));
    std::vector<TowerValue> all{{"Damage", "building.damage", PerLevel(damage)},
                                {"Health", "life", building.healthPointsPerLevel},
                                {"Range", "range", tower.rangePerLevel}};
    for (const auto& [kind, info] : tower.specificInfo)
        if (info.viewType != SpecificInfoViewType::NONE)
            all.push_back({"SpecialAbility", std::string(nameOf(kind).name), info.value});
    std::stable_partition(all.begin(), all.end(), std::mem_fn(&TowerValue::grows));
    return all;
}

}  // namespace

void ChangeTowerWindow::updateWithData(const BuildingTypeDIO& building, const TowerTypeDIO& tower, int level,
                                       int cost, bool isActive) {
    setHeader(i18n1("ui.window.changetower.header", i18n(classKey(tower) + ".name")));
    description_->setText(i18n(classKey(tower) + ".desc"));
    BuildingSilhouetteUtil::getTowerSilhouette(tower, *picture_);

    rows_->removeChildren();
    double y = 0;
    for (const TowerValue& value : valuesOf(building, tower)) {
        const std::string name = i18n("ui.common.attributes." + value.name);
        const double now = value.values[level], most = value.values[building.maxLevel];
        std::shared_ptr<BaseSpecificInfoView> row;
        if (value.grows())
            row = rows_->add<ProgressSpecificInfoView>(
                ProgressSpecificInfoView::Look{
                    .name = name, .iconAssetId = value.icon, .nameWidth = 200, .barWidth = 287},
                Comparison{now, now, most, {}, {}, {}});
        else
            row = rows_->add<ShortLabelSpecificInfoView>(name, value.icon, now, 240.0, 7.0);
        row->setY(y);
        y += row->visibleHeight() + 3;
    }
    duration_->updateWithSeconds(
        building.buildingSpecificInfo[BuildingSpecificInfoType::CHANGE_TOWER_CLASS_DURATIONS][level]);
    purchase_->setEnabled(!isActive);  // nothing opens it for the class that the tower has
    purchase_->setLabel(isActive ? i18n("ui.window.changetower.selected") : std::to_string(cost));
    validateLayout();
}

void ChangeTowerWindow::drawLayout() {
    GenericWindow::drawLayout();
    placeIn(*picture_, {margin, top}, {windowWidthDp() - statsWidth - 2 * margin - 10, frameHeight}, 0.5);
    stats_->setPosition(windowWidthDp() - statsWidth - margin, top);
    rows_->setPosition(8, 26);
    description_->setPosition(30, top + frameHeight + 8);
    const double bottom = windowHeightDp() - 92;
    duration_->setPosition(48, bottom + 14);
    purchase_->setPosition(windowWidthDp() - 265 - 40, bottom);
}

void ChangeTowerWindowMediator::start() {
    GenericWindowMediator::start();
    const TowerTypeDIO* tower = domain->getTowerType(view.params().towerClassId);
    const BuildingTypeDIO* type = domain->getBuilding(BuildingTypeInfo::TOWER);
    const auto building = city->basic.getBuildingInfoByInstanceId(view.params().instanceId);
    if (!tower || !type || !building) return closeWindow();
    view.updateWithData(*type, *tower, building->level, buildings->towerChangeCost(building->instanceId),
                        building->towerType == tower);
    listen(view.agreeingButton()->triggered, [this] {
        dispatch(ChangeTowerClassEvent::CHANGE_TOWER_CLASS,
                 {view.params().instanceId, view.params().towerClassId});
    });
    listen(ChangeTowerClassEvent::CHANGE_TOWER_CLASS_ENDED, [this] { closeWindow(); });
}
