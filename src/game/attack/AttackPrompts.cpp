#include "game/attack/AttackPrompts.h"

#include "base/DateTimeUtil.h"
#include "base/Numbers.h"
#include "base/i18n.h"
#include "game/attack/AttackManager.h"
#include "game/buildings/HomeBuildingManager.h"
#include "services/AlignmentUtil.h"
#include "services/AssetRepository.h"
#include "state/BattleEvents.h"
#include "state/StateEvents.h"
#include "ui/Layout.h"

using namespace UIComponentFactory;

std::shared_ptr<const GenericPromptWindowParams> leaveBattlePrompt(const LeaveBattleEvent& battle,
                                                                   bool hasFought) {
    return std::make_shared<GenericPromptWindowParams>(
        Layout::Prompt::width, Layout::Prompt::height,
        i18n(hasFought ? "ui.window.leavebattle.desc" : "ui.window.leavebattle.notbegun"),
        std::vector<PromptAction>{{makePromptButton(i18n("ui.window.leavebattle.stay"))},
                                  {makePromptButton(i18n("ui.window.leavebattle.retreat"), Colors::red),
                                   {LeaveBattleEvent::END_BATTLE, battle}}},
        std::vector<EventType<>>{BattleRecordEvent::ENDED});  // there is nothing left to leave
}

std::shared_ptr<const GenericPromptWindowParams> endRestPrompt(const AttackManager& attack,
                                                               const EventType<RequestTargetEvent>& type) {
    const char* question =
        attack.missingGold() > 0 ? "ui.window.prompt.fillsuppliesandore" : "ui.window.prompt.fillsupplies";
    return gemPrompt(i18n(question), attack.endRestPrice(), {type, {.fillSupply = true}},
                     [&attack] { return attack.endRestPrice() > 0; });
}

// --- RequestTargetPromptWindow

RequestTargetPromptWindowParams::RequestTargetPromptWindowParams(const EventType<RequestTargetEvent>& type)
    : GenericPromptWindowParams(609, 351, i18n("ui.window.requesttarget.desc"),
                                {{makePromptButton(i18n("ui.window.requesttarget.battle")), {type}, false}}),
      requestTargetEventType(type) {}

std::shared_ptr<GenericWindow> RequestTargetPromptWindowParams::makeWindow() const {
    return std::make_shared<RequestTargetPromptWindow>(
        std::static_pointer_cast<const RequestTargetPromptWindowParams>(shared_from_this()));
}

void RequestTargetPromptWindow::initLayout() {
    GenericPromptWindow::initLayout();
    frame_ = add<FrameView>(510, 158, i18n("ui.window.requesttarget.battletime"));
    clock_ = addChild(getDisplayObject("Time"));
    clock_->setScale(42 / clock_->height());
    time_ = createAndAddTextField(*this, 90, getTextFormat(44));
    fill_ = createAndAddButton<StatButton>(*this, {.width = 46, .color = 0xF975F0, .iconAssetId = "SpeedUp"});
    fill_->setName("fillSupply");
    validateLayout();
}

void RequestTargetPromptWindow::drawLayout() {
    GenericPromptWindow::drawLayout();
    if (!fill_) return;
    description().setY(40);
    frame_->setPosition(half(windowWidthDp() - 510), 124);
    clock_->setPosition(frame_->x() + 160, frame_->y() + 54);
    time_->setPosition(clock_->x() + clock_->width() + 13,
                       clock_->y() + half(clock_->height() - time_->height()));
    fill_->setPosition(time_->x() + time_->width() + 5, clock_->y() - 2);
}

void RequestTargetPromptWindow::update(double battleTime) {
    const auto color = battleTime < shortBattle ? 0xFF0000 : 0xFFFFFF;
    time_->setFormat(getTextFormat(44, velum::TextAlign::left, color));
    time_->setText(DateTimeUtil::getFormattedTimeWithCroppingHours(battleTime, ":", ""));
    validateLayout();
}

// --- RequestTargetPromptWindowMediator

void RequestTargetPromptWindowMediator::start() {
    GenericPromptWindowMediator::start();
    update();
    listen(GameTickEvent::TICK, [this] { update(); });
    listen(prompt_.fillSupplyButton().triggered, [this] { offerToFillSupply(); });
    // Whoever was rested for the battle goes there now, by the request that paid for it.
    listen(ModelUpdateEvent::REST_DURATION_UPDATED, [this] { closeWindow(); });
    // The request is on its way by now. So short a battle leaves the prompt open: the hero may rest first.
    listen(prompt_.skipToBattleButton().triggered, [this] {
        if (battleTime() >= RequestTargetPromptWindow::shortBattle) closeWindow();
    });
}

double RequestTargetPromptWindowMediator::battleTime() const {
    return domain->getBattleDuration(buildings->supplyRatio());
}
void RequestTargetPromptWindowMediator::update() {
    prompt_.update(battleTime());
}

void RequestTargetPromptWindowMediator::offerToFillSupply() {
    dispatch(WindowEvent::SHOW, {endRestPrompt(*attack, prompt_.requestTargetEventType())});
}
