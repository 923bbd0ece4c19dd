#include "game/hud/CombatantSpriteView.h"

#include "base/NumberUtil.h"
#include "battle/BattleEntityController.h"
#include "battle/BattleManager.h"
#include "city/CanvasGameRoot.h"
#include "city/MorakiNotifier.h"
#include "state/BattleEvents.h"
#include "state/StateEvents.h"
#include "ui/UIComponentFactory.h"

using namespace UIComponentFactory;

namespace {

std::string listOf(const char* title, const Roster& fighters, const BattleLogEvent& change) {
    const auto number = [](double value) { return NumberUtil::numberFormat(value, 1, false, false); };
    std::string list = std::string(title) + "\n\n";
    for (const auto& each : fighters) {
        const int id = each->sprite()->id();
        list += std::to_string(id) + " " + each->typeString() + "\n" + number(each->healthPoint) + " ";
        if (id == change.id)
            list += (change.amountChangeType == BattleLogEvent::HIT ? "-" : "+") + number(change.amount);
        list += "\n";
    }
    return list;
}

}  // namespace

// Nobody has fought yet.
CombatantSpriteView::CombatantSpriteView() : host(addColumn(0)), guest(addColumn(95)) {
    setTouchable(false);
    setVisible(false);
}

std::shared_ptr<MPTextField> CombatantSpriteView::addColumn(double x) {
    constexpr double width = 90;
    const auto ground = createAndAddQuad(*this, width, 340);
    ground->setAlpha(0.4);
    ground->setX(x);
    auto list = createAndAddTextField(*this, width, getTextFormat(10));
    list->setWordWrap(true);
    list->setX(x);
    return list;
}

void CombatantSpriteView::drawLayout() {
    setPosition(stage()->width() - 200, 150);
}

void CombatantSpriteViewMediator::start() {
    view.validateLayout();
    notifier->isWatched = true;
    listen(BattleLogEvent::DISPLAY_BATTLE_LOG, [this](const BattleLogEvent& change) { show(change); });
    listen(GameModeChangedEvent::CHANGE, [this] { view.setVisible(false); });
}

void CombatantSpriteViewMediator::end() {
    notifier->isWatched = false;
}

void CombatantSpriteViewMediator::show(const BattleLogEvent& change) {
    BattleEntityController& fighters = *BattleManager::of(*root->gameRoot())->bec;
    view.host->setText(listOf("HOST", fighters.hostCombatants(), change));
    view.guest->setText(listOf("GUEST", fighters.guestCombatants(), change));
    view.setVisible(true);
}
