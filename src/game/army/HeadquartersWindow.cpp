#include "game/army/HeadquartersWindow.h"

#include "base/i18n.h"
#include "game/windows/CardRenderer.h"
#include "game/windows/Explain.h"
#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "ui/ColorFilter.h"
#include "velum/Velum.h"

void HeadquartersWindow::initLayout() {
    GenericWindow::initLayout();
    setHeader(i18n("ui.window.warroom.header"));
    list_ = addChild(createHeroList(windowWidthDp()));
    frame_ = addChild(getScale3DisplayObject("WindowResourcesBg"));
    frame_->setWidth(813);
    portraitFrame_ = addChild(getScale3DisplayObject("HeroPortraitFrame"));
    portraitFrame_->setWidth(131);
    portrait_ = add<velum::Container>();
    setup_ = add<HeroSetupView>(
        HeroSetupView::Look{.slotWidth = 112, .gap = 19, .between = 14, .turnsUp = startWithAnimation_});
    validateLayout();
}

void HeadquartersWindow::drawLayout() {
    GenericWindow::drawLayout();
    constexpr double inset = 6;
    const double frameX = (windowWidthDp() - frame_->width()) / 2;
    const double frameY = windowHeightDp() - Layout::Window::footer - frame_->height() - 8;
    frame_->setPosition(frameX, frameY);
    const Point corner{frameX + inset, frameY + (frame_->height() - portraitFrame_->height()) / 2};
    portraitFrame_->setPosition(corner.x, corner.y);
    fitInto(*portrait_, corner + Point{inset, inset},
            {portraitFrame_->width() - 2 * inset, portraitFrame_->height() - 2 * inset});
    setup_->setPosition(corner.x + portraitFrame_->width() + 12, frameY + (frame_->height() - 110) / 2);
    list_->setPosition((windowWidthDp() - list_->width()) / 2,
                       Layout::Window::fieldY + (frameY - Layout::Window::fieldY - list_->height()) / 2);
}

void HeadquartersWindow::initializeHeroViews(std::vector<velum::ListCollection::Item> heroes) {
    showInList(*list_, std::move(heroes));
    validateLayout();
}

void HeadquartersWindow::showPortrait(const std::string& assetId) {
    portrait_->removeChildren();
    if (assetId.empty()) return;
    flash(portrait_->addChild(getDisplayObject(assetId)), 0.2, 0.1);
    validateLayout();
}

// --- HeadquartersWindowMediator

void HeadquartersWindowMediator::start() {
    GenericWindowMediator::start();
    listen(view.heroList().rendererAdded, [this](velum::ItemRenderer& row) {
        connections_ += row.triggered.add([this, &row] { choose(*row.dataAs<HeroEntry>()); });
    });
    listen(view.battleSetup().slotTapped, [this](const AbilitySlot& slot, const velum::DisplayObject& place) {
        if (slot.kind != AbilitySlot::Kind::heroAbility || !slot.isFilled()) return;
        const std::string key = "domain.abilities." + std::to_string(slot.id);
        explain(*bus, place, i18n(key + ".name"), i18n(key + ".desc"));
    });
    listen(ModelUpdateEvent::HERO_INFO_UPDATED, [this] { fill(); });
    fill();
}

void HeadquartersWindowMediator::fill() {
    std::vector<velum::ListCollection::Item> entries;
    for (const auto& hero : city->home.heroes) {
        if (!hero->unlocked) continue;
        auto entry = std::make_shared<HeroEntry>();
        entry->heroDIO = domain->getHero(hero->heroId);
        entry->heroInfo = hero;
        entry->isChosen = hero->active;
        entries.push_back(std::move(entry));
    }
    entries.push_back(std::make_shared<HeroEntry>());  // there may be more to be had
    view.initializeHeroViews(std::move(entries));
    const HeroTypeDIO* leader = heroes->getActiveHeroDIO();
    view.showPortrait(leader ? leader->portraitVisual : "");
}

void HeadquartersWindowMediator::choose(const HeroEntry& entry) {
    if (!entry.heroDIO)
        dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.warning.getmoreheroes")});
    else if (!entry.heroInfo->active)
        heroes->activateHero(entry.heroDIO->id);
}
