#include "game/army/HeadquartersWindow.h"

#include "base/i18n.h"
#include "game/army/AbilityWindow.h"
#include "game/army/HeroManager.h"
#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"

namespace {

using namespace UIComponentFactory;

// What lies in a place: the type of a spell or a troop, which know their own portraits.
std::string portraitOf(const DomainInfo& domain, wire::HeroSlotType type, int id) {
    const SpellTypeDIO* spell = type == wire::HeroSlotType::SPELL ? domain.getSpell(id) : nullptr;
    const TroopTypeDIO* troop = type == wire::HeroSlotType::TROOP ? domain.getTroop(id) : nullptr;
    return spell ? spell->portraitVisual : troop ? troop->portraitVisual : "";
}

}  // namespace

// --- HeadquartersWindow

void HeadquartersWindow::initLayout() {
    GenericWindow::initLayout();
    setHeader(i18n("ui.window.warroom.header"));
    list_ = addChild(createHeroList(windowWidthDp()));
    frame_ = add<FrameView>(windowWidthDp() - 48, 134, i18n("ui.window.warroom.battlesetup.title"));
    setup_ = frame_->add<velum::Container>();
    validateLayout();
}
void HeadquartersWindow::drawLayout() {
    GenericWindow::drawLayout();
    const double frameTop = windowHeightDp() - 166;
    list_->setPosition(20, 60 + (frameTop - 60 - list_->height()) / 2);
    frame_->setPosition(24, frameTop);
    setup_->setPosition((windowWidthDp() - 48 - setup_->width()) / 2, 24);
}

void HeadquartersWindow::initializeHeroViews(std::vector<velum::ListCollection::Item> heroes) {
    list_->setDataProvider(std::make_shared<velum::ListCollection>(std::move(heroes)));
    list_->validate();
}

void HeadquartersWindow::updateWithActiveHeroBattleSetup(const std::string& portrait,
                                                         const std::vector<std::string>& slots) {
    constexpr double slotWidth = 98, gap = 19;
    taps_.disconnectAll();
    setup_->removeChildren();
    const auto addSlot = [&](const std::string& picture, double x) {
        auto slot = addSquareSlot(*setup_, slotWidth);
        if (!picture.empty()) slot->updateWithVisual(picture);
        slot->setX(x);
        return slot;
    };
    addSlot(portrait, 0);
    for (std::size_t i = 0; i < slots.size(); ++i) {
        const auto slot = addSlot(slots[i], slotWidth + 3 * gap + static_cast<double>(i) * (slotWidth + gap));
        slot->setName("slot" + std::to_string(i));
        taps_ += slot->tapped.add([this, i] { slotTapped.dispatch(i); });
    }
    validateLayout();
}

// --- HeadquartersWindowMediator

void HeadquartersWindowMediator::start() {
    GenericWindowMediator::start();
    listen(view.heroList().rendererAdded, [this](velum::ItemRenderer& row) {
        connections_ += row.triggered.add([this, &row] {
            const auto entry = row.dataAs<HeroEntry>();
            if (!entry->heroDIO)
                return dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.warning.getmoreheroes")});
            if (!entry->heroInfo->active) context().get<HeroManager>().activateHero(entry->heroDIO->id);
        });
    });
    listen(view.slotTapped, [this](std::size_t slot) {
        const HomeCityInfo& home = context().get<CityInfo>().home;
        if (home.spells.empty() && home.troops.empty())
            return dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.window.selectability.none")});
        const auto slots = context().get<HeroManager>().slotsOfActiveHero();
        if (slot < slots.size()) showWindow<SelectAbilityWindowParams>(*bus, *slots[slot].index);
    });
    listen(ModelUpdateEvent::HERO_INFO_UPDATED, [this] { fill(); });
    listen(ModelUpdateEvent::ACTIVE_HERO_INFO_UPDATED, [this] { updateSetup(); });
    fill();
}

void HeadquartersWindowMediator::fill() {
    std::vector<velum::ListCollection::Item> entries;
    for (const auto& hero : context().get<CityInfo>().home.heroes) {
        if (!hero->unlocked) continue;
        auto entry = std::make_shared<HeroEntry>();
        entry->heroDIO = context().get<DomainInfo>().getHero(hero->heroId);
        entry->heroInfo = hero;
        entry->isChosen = hero->active;
        entries.push_back(std::move(entry));
    }
    entries.push_back(std::make_shared<HeroEntry>());  // there are more to be had
    view.initializeHeroViews(std::move(entries));
    updateSetup();
}

void HeadquartersWindowMediator::updateSetup() {
    const DomainInfo& domain = context().get<DomainInfo>();
    const auto hero = context().get<CityInfo>().home.activeHero;
    const HeroTypeDIO* type = hero ? domain.getHero(hero->heroId) : nullptr;
    if (!type) return;
    std::vector<std::string> slots;
    for (const wire::HeroSlot& slot : context().get<HeroManager>().slotsOfActiveHero())
        slots.push_back(portraitOf(domain, *slot.slotType, *slot.id));
    view.updateWithActiveHeroBattleSetup(type->portraitVisual, slots);
}

// --- SelectAbilityWindow

SelectAbilityRenderer::SelectAbilityRenderer() : MPItemRenderer(false) {
    setWidth(cellWidth);
    setHeight(cellHeight);
    slot_ = addSquareSlot(*this, cellWidth - 14);
    slot_->setPosition(7, 4);
    name_ =
        createAndAddAutoSizingTextField(*this, cellWidth - 4, getTextFormat(16, velum::TextAlign::center));
    name_->setPosition(2, cellHeight - 26);
}
void SelectAbilityRenderer::setData(Item item) {
    MPItemRenderer::setData(std::move(item));
    const auto entry = dataAs<SelectAbilityEntry>();
    if (!entry) return;
    slot_->updateWithVisual(entry->portrait);
    name_->setText(entry->name);
}

void SelectAbilityWindow::initLayout() {
    GenericWindow::initLayout();
    setHeader(i18n("ui.window.selectability.header"));
    list_ = addChild(createList(Direction::vertical, windowWidthDp() - 60, windowHeightDp() - 110, false));
    list_->setLayout({.kind = velum::ListLayout::Kind::tiledRows, .perLine = 6});
    list_->setSelectable(false);
    list_->setRenderer<SelectAbilityRenderer>();
    validateLayout();
}
void SelectAbilityWindow::drawLayout() {
    GenericWindow::drawLayout();
    list_->setPosition(30, 74);
}
void SelectAbilityWindow::initializeAbilityViews(std::vector<velum::ListCollection::Item> abilities) {
    list_->setDataProvider(std::make_shared<velum::ListCollection>(std::move(abilities)));
    list_->validate();
}

void SelectAbilityWindowMediator::start() {
    GenericWindowMediator::start();
    listen(view.abilityList().rendererAdded, [this](velum::ItemRenderer& row) {
        connections_ += row.triggered.add([this, &row] {
            const auto entry = row.dataAs<SelectAbilityEntry>();
            context().get<HeroManager>().changeSlot(view.index(), entry->slotType, entry->id);
            closeWindow();
        });
    });

    const DomainInfo& domain = context().get<DomainInfo>();
    const HomeCityInfo& home = context().get<CityInfo>().home;
    std::vector<velum::ListCollection::Item> entries;
    const auto add = [&](wire::HeroSlotType type, int ownerType, int id) {
        auto entry = std::make_shared<SelectAbilityEntry>();
        entry->slotType = type;
        entry->id = id;
        entry->portrait = portraitOf(domain, type, id);
        entry->name = i18n(textKeyOf({0, id, ownerType}) + ".name");
        entries.push_back(std::move(entry));
    };
    for (const auto& spell : home.spells)
        add(wire::HeroSlotType::SPELL, StatOwnerType::SPELL, spell->spellTypeId);
    for (const auto& troop : home.troops)
        add(wire::HeroSlotType::TROOP, StatOwnerType::TROOP, troop->troopTypeId);
    view.initializeAbilityViews(std::move(entries));
}
