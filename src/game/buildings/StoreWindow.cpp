/*
 * Fills the build menu with cards and answers the taps on them. When the window's mediator starts,
 * it turns the building types of the domain into entries, puts them in order and hands them to the
 * list, whose cards draw themselves from their entry. List and card share the entry, so it also
 * remembers whether the card is turned over. A tap starts build mode or, if something stands in
 * the way, turns the card. The order is kept outside the window, so that the next opening can take
 * it up again.
 */
#include "game/buildings/StoreWindow.h"

#include <algorithm>

#include "base/Clock.h"
#include "base/DateTimeUtil.h"
#include "base/i18n.h"
#include "city/CoreManager.h"
#include "data/TypeIds.h"
#include "game/buildings/BuildingTexts.h"
#include "game/buildings/HomeBuildingManager.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "ui/BuildingSilhouetteUtil.h"

namespace {

using namespace UIComponentFactory;

std::string nameOfType(int typeId) {
    return i18n("domain.building." + std::to_string(typeId) + ".name");
}

std::shared_ptr<BuildMenuEntry> entryOf(const BuildingTypeDIO& type, Context& context) {
    const BasicCityInfo& city = context.get<CityInfo>().basic;
    auto entry = std::make_shared<BuildMenuEntry>();
    entry->type = &type;
    if (type.id == BuildingTypeInfo::TOWER)
        entry->tower = context.get<DomainInfo>().getTowerType(TowerTypeInfo::LONG_BOW);
    // Where the city keeps counts for the type, they give both numbers. Otherwise the city's
    // buildings are counted one by one, and the limit is the type's own.
    if (const auto counts = city.buildingTypes.find(type.id); counts != city.buildingTypes.end()) {
        entry->built = counts->second.currentInstanceCount;
        entry->allowed = counts->second.maxInstanceCount;
    } else {  // nothing has to stand before them
        entry->built = static_cast<int>(
            std::ranges::count(city.buildings, type.id, [](const auto& one) { return one->buildingTypeId; }));
        entry->allowed = type.maxInstances;
    }
    entry->obstacle =
        CityRules::firstObstacle(context.get<HomeBuildingManager>().constructionRequirements(type));
    return entry;
}

// What can be built comes first, then what waits for a level, then what is complete.
int groupOf(const BuildMenuEntry& entry) {
    // An obstacle that is neither a missing building nor a missing site also lands in group 0, so
    // such a card stays among those that can be built.
    return entry.isComplete() ? 2 : entry.isLocked() ? 1 : 0;
}

}  // namespace

// --- BuildingMenuRenderer

BuildingMenuRenderer::BuildingMenuRenderer() {
    const auto darkText = [](double size, velum::TextAlign align) -> const MPTextFormat& {
        return getPaperTextFormat(size, align, TextFormats::COLOR_DARK_GREY);
    };
    count_ = createAndAddTextField(*this, 50, darkText(18, velum::TextAlign::right));
    description_ = createAndAddTextField(*this, cardWidth - 50, darkText(17, velum::TextAlign::center));
    description_->setWordWrap(true);
    buildTime_ =
        createAndAddTextField(*this, velum::unset, darkText(13, velum::TextAlign::left), "Build Time");
    info_ = add<MPRigidButton>("InfoButton", "InfoButton");
}

void BuildingMenuRenderer::setData(Item item) {
    BaseItemRenderer::setData(std::move(item));
    const auto entry = dataAs<BuildMenuEntry>();
    if (!entry) return;
    setGrey(entry->isLocked() || entry->isComplete());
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
    // At one scale for all, a trap would be a dot, and the largest building would cover its own name.
    constexpr double scale = 0.3, lowest = 64, highest = 122;
    // The picture may still have the scale of its last drawing, so it goes back to 1 before it is
    // measured. Then 0.3 is bent to the limits: a picture 100 high gets 0.64 and stands 64 high,
    // one of 300 keeps 0.3 and stands 90 high, one of 600 gets about 0.2 and stands 122 high.
    picture().setScale(1);
    const double height = picture().height();
    showPictureAt(std::min(std::max(scale, lowest / height), highest / height), cardHeight / 2);
    // Buildable is stricter than not locked: any obstacle takes away cost and time, but the count
    // is hidden just for a missing building, and then only while none is built.
    const bool isFront = !entry.infoVisible, isBuildable = !entry.obstacle;
    picture().setVisible(isFront);
    buildTime_->setVisible(isFront && isBuildable);
    count_->setText(std::to_string(entry.built) + "/" + std::to_string(entry.allowed));
    count_->setVisible(isFront && (!entry.isLocked() || entry.built > 0));
    if (isFront && isBuildable)
        showFigures(
            {"Ore", std::to_string(static_cast<int>(entry.type->resourceCosts[1]))},
            {"", DateTimeUtil::getCompactUserFriendlyTime(entry.type->upgradeDurationsPerLevel[1] * 1000)});
    else
        showFigures({}, {});
    showWarning(isFront && entry.obstacle ? requirementText(*entry.obstacle) : "", !entry.isLocked());
}

// The flag lives in the entry, and handing the card its own data again redraws both sides. The
// card must have an entry.
void BuildingMenuRenderer::turnOver() {
    const auto entry = dataAs<BuildMenuEntry>();
    entry->infoVisible = !entry->infoVisible;
    setData(data());
}

void BuildingMenuRenderer::drawLayout() {
    CardRenderer::drawLayout();
    info_->setPosition(4, 4);
    count_->setPosition(cardWidth - 62, 16);
    description_->setPosition(25, 60);
    buildTime_->setPosition(rightFigureX, 168);
}

// --- StoreWindow

std::string StoreWindow::headerText() const {
    return i18n("ui.window.store.header");
}

BuildingMenuRenderer* StoreWindow::getRendererByBuildingTypeId(int typeId) {
    const velum::ListCollection& entries = *list().dataProvider();
    for (int i = 0; i < entries.count(); ++i) {
        if (std::static_pointer_cast<BuildMenuEntry>(entries.at(i))->type->id != typeId) continue;
        // The scrolling comes first, because the list is held still right after it, with the card
        // in view.
        auto* card = dynamic_cast<BuildingMenuRenderer*>(list().scrollToItem(i));
        list().setScrolls(false, false);
        return card;
    }
    return nullptr;
}

// --- StoreWindowMediator

void StoreWindowMediator::start() {
    GenericWindowMediator::start();
    // Listens before the cards are shown, so that those made by showCards get their taps too.
    listen(view.list().rendererAdded, [this](velum::ItemRenderer& row) {
        auto& card = dynamic_cast<BuildingMenuRenderer&>(row);
        connections_ += card.infoButton().triggered.add([&card] { card.turnOver(); });
        connections_ += card.triggered.add([this, &card] {
            playSFX("s_tap");
            const auto entry = card.dataAs<BuildMenuEntry>();
            if (entry->infoVisible || entry->obstacle) return card.turnOver();
            scene->startBuildMode(entry->type->id);
        });
    });

    std::vector<std::shared_ptr<BuildMenuEntry>> entries;
    for (const BuildingTypeDIO* type : domain->getBuildings())
        if (type->buildMenuCategory != BuildMenuCategory::UNKNOWN)
            entries.push_back(entryOf(*type, context()));
    putInOrder(entries);
    view.showCards({entries.begin(), entries.end()});
}

void StoreWindowMediator::putInOrder(std::vector<std::shared_ptr<BuildMenuEntry>>& entries) const {
    constexpr std::int64_t streak = 60'000;  // ms
    // Within a minute of the last opening the old order wins. A type it does not know gets the
    // index past its end and so comes last. Each opening sets the time anew: when the menu opens
    // at 0, 50 and 100 seconds, the order holds throughout, since no gap reaches 60.
    if (!shown->typeIds.empty() && theClock().now() - shown->asOf < streak)
        std::ranges::sort(entries, {}, [&](const auto& entry) {
            return std::ranges::find(shown->typeIds, entry->type->id) - shown->typeIds.begin();
        });
    else
        std::ranges::stable_sort(entries, {}, [](const auto& entry) { return groupOf(*entry); });
    *shown = {{}, theClock().now()};
    for (const auto& entry : entries) shown->typeIds.push_back(entry->type->id);
}
