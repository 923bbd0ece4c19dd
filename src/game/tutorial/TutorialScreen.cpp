#include "game/tutorial/TutorialScreen.h"

#include "data/BuildingTypeInfo.h"
#include "game/army/TowerWindows.h"
#include "game/buildings/StoreWindow.h"
#include "game/hud/BattleUILayer.h"
#include "game/hud/BuildingOptionsView.h"
#include "game/hud/CityUILayer.h"
#include "game/hud/SceneOverlay.h"
#include "velum/Velum.h"

TutorialScreen::TutorialScreen() {
    if (!velum::hasVelum()) return;
    root_ = dynamic_cast<RootScreen*>(velum::theVelum().stage().find(
        [](velum::DisplayObject& part) { return dynamic_cast<RootScreen*>(&part) != nullptr; }));
}

void TutorialScreen::afterCurtain(const Owner& owner, std::function<void()> run) const {
    if (root_) root_->battleTransitionLayer().checkBattleTransitionLayer(owner, std::move(run));
}
bool TutorialScreen::isCovered() const {
    return root_ && (root_->battleTransitionLayer().isVisible() || root_->isCelebrating());
}
bool TutorialScreen::hasWindows() const {
    return !root_ || root_->windowLayer().hasWindows();
}
bool TutorialScreen::hasBuildMenu() const {
    return window<StoreWindow>();
}
bool TutorialScreen::hasTowerWindow() const {
    return window<TowerWindow>();
}
bool TutorialScreen::isPlacingBuilding() const {
    return root_ && root_->currentScreen() && root_->currentScreen()->isBusy();
}

bool TutorialScreen::hasBuildingOptions() const {
    const auto* city = hud<CityUILayer>();
    return city && city->buildingOptions();
}

std::shared_ptr<velum::DisplayObject> TutorialScreen::find(const TutorialStep& step) const {
    const auto* city = hud<CityUILayer>();
    const BuildingOptionsView* options = city ? city->buildingOptions() : nullptr;
    const auto held = [](velum::DisplayObject* part) { return part ? part->shared_from_this() : nullptr; };
    const auto option = [&](BuildingAction action) {
        MPButton* button = options ? options->button(action) : nullptr;
        return held(button && button->isEnabled() ? button : nullptr);
    };
    switch (step.pointsAt) {
        case TutorialStep::Target::slot: {
            const auto* battle = hud<BattleUILayer>();
            auto* slot = battle ? battle->slotOf(step.whom) : nullptr;
            return held(slot && slot->button().isEnabled() ? slot : nullptr);
        }
        case TutorialStep::Target::buildButton:
            return city ? city->store : nullptr;
        case TutorialStep::Target::warButton:
            return city ? city->war : nullptr;
        case TutorialStep::Target::academyCard: {
            auto* menu = window<StoreWindow>();
            return held(menu ? menu->getRendererByBuildingTypeId(BuildingTypeInfo::TROOP_ACADEMY) : nullptr);
        }
        case TutorialStep::Target::finishButton:
            return option(BuildingAction::finishNow);
        case TutorialStep::Target::enterButton:
            return option(BuildingAction::enter);
        default:
            return nullptr;
    }
}

TutorialArrow* TutorialScreen::sceneArrow() const {
    return root_ ? dynamic_cast<TutorialArrow*>(root_->find([](velum::DisplayObject& part) {
        return part.isVisible() && dynamic_cast<TutorialArrow*>(&part);
    }))
                 : nullptr;
}
std::optional<Point> TutorialScreen::lostArrow() const {
    TutorialArrow* const arrow = sceneArrow();
    if (!arrow) return {};
    constexpr double below = 25;  // there one taps
    const Rect area = arrow->bounds(nullptr);
    const Point place{area.x + area.width / 2, area.bottom() + below};
    const velum::Stage& stage = velum::theVelum().stage();
    if (Rect{0, 0, stage.stageWidth(), stage.stageHeight()}.contains(place)) return {};
    return arrow->nearest<SceneOverlay>()->globalToLocal(place);
}
