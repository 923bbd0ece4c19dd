#include "game/buildings/StoreWindow.h"

#include <algorithm>

#include "base/DateTimeUtil.h"
#include "base/i18n.h"
#include "city/CoreManager.h"
#include "data/DomainInfo.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "state/CityInfo.h"
#include "ui/BuildingSilhouetteUtil.h"

namespace {

using namespace UIComponentFactory;

std::string nameOfType(int typeId) {
    return i18n("domain.building." + std::to_string(typeId) + ".name");
}

// Only these two hold a building type back in the menu.
std::optional<PrerequisiteDIO> missingFor(const BuildingTypeDIO& type, int built, const BasicCityInfo& city) {
    const auto next = static_cast<std::size_t>(std::min(type.maxInstances, built + 1));
    if (next >= type.buildingPrerequisitesPerInstance.size()) return {};
    for (const PrerequisiteDIO& needed : type.buildingPrerequisitesPerInstance[next])
        for (const int holder : {BuildingTypeInfo::CITY_CENTER, BuildingTypeInfo::WORKSHOP})
            if (needed.id == holder && needed.level > city.getBuildingLevelByTypeId(holder)) return needed;
    return {};
}

std::shared_ptr<BuildMenuEntry> entryOf(const BuildingTypeDIO& type, const BasicCityInfo& city,
                                        const DomainInfo& domain) {
    auto entry = std::make_shared<BuildMenuEntry>();
    entry->type = &type;
    if (type.id == BuildingTypeInfo::TOWER) entry->tower = domain.getTowerType(TowerTypeInfo::LONG_BOW);
    if (const auto counts = city.buildingTypes.find(type.id); counts != city.buildingTypes.end()) {
        entry->built = counts->second.currentInstanceCount;
        entry->allowed = counts->second.maxInstanceCount;
    }
    entry->missing = missingFor(type, entry->built, city);
    entry->resourceCapacity = city.totalGoldCapacity;
    return entry;
}

// What can be built comes first, then what waits for a level, then what is complete.
int groupOf(const BuildMenuEntry& entry) {
    if (entry.built >= entry.type->maxInstances) return 2;
    return entry.missing ? 1 : 0;
}

}  // namespace

std::string BuildMenuEntry::obstacle() const {
    if (missing)
        return i18n2("ui.window.store.hqlevelnotenough", nameOfType(missing->id),
                     std::to_string(missing->level));
    if (allowed <= built) return i18n("ui.window.store.maxinstancereached");
    if (resourceCapacity < cost())
        return i18n1("ui.window.store.resourcecapacitynotenough", nameOfType(BuildingTypeInfo::STOCKPILE));
    return {};
}

// --- BuildingMenuRenderer

BuildingMenuRenderer::BuildingMenuRenderer() {
    const auto darkText = [](double size, velum::TextAlign align) -> const MPTextFormat& {
        return getTextFormat(size, align, 0x404040, TextFormats::NO_FILTER);
    };
    count_ = createAndAddTextField(*this, 50, darkText(18, velum::TextAlign::right));
    costIcon_ = addChild(getDisplayObject("Ore"));
    costIcon_->setScale(33 / costIcon_->height());
    cost_ = createAndAddTextField(*this, 90, getTextFormat(20));
    timeIcon_ = addChild(getDisplayObject("Time"));
    timeIcon_->setScale(28 / timeIcon_->height());
    time_ = createAndAddTextField(*this, 70, getTextFormat(18));
    description_ = createAndAddTextField(*this, cardWidth - 50, darkText(17, velum::TextAlign::center));
    description_->setWordWrap(true);
    info_ = add<MPRigidButton>("InfoButton", "InfoButton");
}

void BuildingMenuRenderer::setData(Item item) {
    BaseItemRenderer::setData(std::move(item));
    const auto entry = dataAs<BuildMenuEntry>();
    if (!entry) return;
    setGrey(entry->missing || entry->allowed <= entry->built);
    showName(nameOfType(entry->type->id));
    showFront(*entry);
    description_->setText(i18n("domain.building." + std::to_string(entry->type->id) + ".desc"));
    description_->setVisible(entry->infoVisible);
    validateLayout();
}

void BuildingMenuRenderer::showFront(const BuildMenuEntry& entry) {
    if (entry.tower)
        BuildingSilhouetteUtil::getTowerSilhouette(*entry.tower, picture());
    else
        BuildingSilhouetteUtil::getSilhouette(*entry.type, picture());
    const std::string obstacle = entry.obstacle();
    const bool isFront = !entry.infoVisible, isBuildable = obstacle.empty();
    picture().setVisible(isFront);
    count_->setText(std::to_string(entry.built) + "/" + std::to_string(entry.allowed));
    count_->setVisible(isFront && (!entry.missing || entry.built > 0));
    cost_->setText(std::to_string(entry.cost()));
    time_->setText(DateTimeUtil::getCompactUserFriendlyTime(entry.type->upgradeDurationsPerLevel[1] * 1000));
    const std::initializer_list<std::shared_ptr<velum::DisplayObject>> price{costIcon_, cost_, timeIcon_,
                                                                             time_};
    for (const auto& part : price) part->setVisible(isFront && isBuildable);
    showWarning(isFront ? obstacle : "", !entry.missing);
}

void BuildingMenuRenderer::turnOver() {
    const auto entry = dataAs<BuildMenuEntry>();
    entry->infoVisible = !entry->infoVisible;
    setData(data());
}

void BuildingMenuRenderer::drawLayout() {
    CardRenderer::drawLayout();
    constexpr double priceRow = 172;
    info_->setPosition(4, 4);
    count_->setPosition(cardWidth - 62, 16);
    costIcon_->setPosition(14, priceRow);
    cost_->setPosition(52, priceRow + 7);
    timeIcon_->setPosition(cardWidth - 108, priceRow + 2);
    time_->setPosition(cardWidth - 76, priceRow + 8);
    description_->setPosition(25, 60);
}

// --- StoreWindow

std::string StoreWindow::headerText() const {
    return i18n("ui.window.store.header");
}

BuildingMenuRenderer* StoreWindow::getRendererByBuildingTypeId(int typeId) {
    const velum::ListCollection& entries = *list().dataProvider();
    for (int i = 0; i < entries.count(); ++i) {
        if (std::static_pointer_cast<BuildMenuEntry>(entries.at(i))->type->id != typeId) continue;
        auto* card = dynamic_cast<BuildingMenuRenderer*>(list().scrollToItem(i));
        list().setScrolls(false, false);
        return card;
    }
    return nullptr;
}

// --- StoreWindowMediator

void StoreWindowMediator::start() {
    GenericWindowMediator::start();
    listen(view.list().rendererAdded, [this](velum::ItemRenderer& row) {
        auto& card = dynamic_cast<BuildingMenuRenderer&>(row);
        connections_ += card.infoButton().triggered.add([&card] { card.turnOver(); });
        connections_ += card.triggered.add([this, &card] {
            playSFX("s_tap");
            const auto entry = card.dataAs<BuildMenuEntry>();
            if (entry->infoVisible || !entry->obstacle().empty()) return card.turnOver();
            context().get<CoreManager>().startBuildMode(entry->type->id);
        });
    });

    const DomainInfo& domain = context().get<DomainInfo>();
    std::vector<std::shared_ptr<BuildMenuEntry>> entries;
    for (const BuildingTypeDIO* type : domain.getBuildings())
        if (type->buildMenuCategory != BuildMenuCategory::UNKNOWN)
            entries.push_back(entryOf(*type, context().get<CityInfo>().basic, domain));
    std::ranges::stable_sort(entries, {}, [](const auto& entry) { return groupOf(*entry); });
    view.showCards({entries.begin(), entries.end()});
}
