#pragma once

#include "game/attack/AttackEvents.h"
#include "ui/windows/PromptWindow.h"

class AttackManager;
class DomainInfo;
class HomeBuildingManager;
class RequestTargetPromptWindow;

// "Leave the battle?" It says what that costs. How it stands goes into the event that ends it.
std::shared_ptr<const GenericPromptWindowParams> leaveBattlePrompt(const LeaveBattleEvent& battle,
                                                                   bool hasFought);
// "End the rest for gems?" They also pay for the gold that the search lacks. Whoever agrees asks for the
// target.
std::shared_ptr<const GenericPromptWindowParams> endRestPrompt(const AttackManager& attack,
                                                               const EventType<RequestTargetEvent>& type);

// Opens the prompt below for one kind of attack.
struct RequestTargetPromptWindowParams : GenericPromptWindowParams {
    explicit RequestTargetPromptWindowParams(const EventType<RequestTargetEvent>& type);
    std::shared_ptr<GenericWindow> makeWindow() const override;

    EventType<RequestTargetEvent> requestTargetEventType;
};

// Whether to attack with a hero who has not rested: the battle will be shorter, and here is by how much. Gems
// end the rest at once. Nothing opens it.
class RequestTargetPromptWindow : public GenericPromptWindow {
public:
    explicit RequestTargetPromptWindow(std::shared_ptr<const RequestTargetPromptWindowParams> params)
        : GenericPromptWindow(params), request_(params->requestTargetEventType) {}

    void update(double battleTime);  // ms

    const EventType<RequestTargetEvent>& requestTargetEventType() const { return request_; }
    MPButton& skipToBattleButton() const { return *actions().back().button; }
    MPButton& fillSupplyButton() const { return *fill_; }

    static constexpr double shortBattle = 30'000;  // ms; below that the player is warned

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    EventType<RequestTargetEvent> request_;
    std::shared_ptr<FrameView> frame_;
    std::shared_ptr<velum::DisplayObject> clock_;
    std::shared_ptr<MPTextField> time_;
    std::shared_ptr<MPButton> fill_;
};

class RequestTargetPromptWindowMediator : public GenericPromptWindowMediator {
public:
    using Viewed = RequestTargetPromptWindow;
    RequestTargetPromptWindowMediator(Context& context, RequestTargetPromptWindow& shown)
        : GenericPromptWindowMediator(context, shown), prompt_(shown) {}
    void start() override;

private:
    double battleTime() const;
    void update();
    void offerToFillSupply();

    RequestTargetPromptWindow& prompt_;
    Needs<DomainInfo> domain{this};
    Needs<AttackManager> attack{this};
    Needs<HomeBuildingManager> buildings{this};
};
