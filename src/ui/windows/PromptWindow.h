#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/Layout.h"
#include "ui/windows/GenericWindow.h"

// A button of a prompt and what a tap on it sends. Without an event it only closes the prompt.
struct PromptAction {
    std::shared_ptr<MPButton> button;
    PreparedEvent event = {};
    bool autoClose = true;
    bool spendsGems = false;  // then it takes a tap, and no key
};

class GenericPromptWindow;

struct GenericPromptWindowParams : WindowParamsOf<GenericPromptWindow, GenericPromptWindowParams> {
    GenericPromptWindowParams(double width, double height, std::string description,
                              std::vector<PromptAction> buttons, std::vector<EventType<>> closingEvents = {})
        : WindowParamsOf(width, height),
          descriptionText(std::move(description)),
          actions(std::move(buttons)),
          eventTypes(std::move(closingEvents)) {
        closeButtonEnabled = false;
    }

    std::string descriptionText;          // in the player's language
    std::function<bool()> matters;        // asked each second; a question about nothing goes
    std::vector<PromptAction> actions;    // left to right
    std::vector<EventType<>> eventTypes;  // each closes the prompt when it comes
};

// A question with its answers in a row across the lower edge.
class GenericPromptWindow : public GenericWindow {
public:
    explicit GenericPromptWindow(std::shared_ptr<const GenericPromptWindowParams> params)
        : GenericWindow(params), prompt_(std::move(params)) {}

    const std::vector<PromptAction>& actions() const { return prompt_->actions; }
    const std::vector<EventType<>>& eventTypes() const { return prompt_->eventTypes; }
    bool matters() const { return !prompt_->matters || prompt_->matters(); }
    MPButton* agreeingButton() const override;
    // Each tap on an answer counts, to the last moment.
    void beginToClose() override {
        GenericWindow::beginToClose();
        setTouchable(true);
    }

protected:
    void initLayout() override;
    std::shared_ptr<velum::DisplayObject> createBackground() override;
    void drawLayout() override;
    virtual double buttonGap() const { return Layout::Prompt::buttonGap; }

    MPTextField& description() const { return *description_; }

private:
    double buttonHeight() const;
    double fieldBottom() const;

    std::shared_ptr<const GenericPromptWindowParams> prompt_;
    std::shared_ptr<MPTextField> description_;
};

class GenericPromptWindowMediator : public GenericWindowMediator<GenericPromptWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;
};

// The usual buttons of a prompt: one that agrees and costs nothing, one that warns, and an answer with a
// price in gems.
std::shared_ptr<LargeButton> makePromptButton(const std::string& label,
                                              std::uint32_t color = UIComponentFactory::Colors::green,
                                              const std::string& iconAssetId = {});
PromptAction gemAnswer(int gems, const PreparedEvent& agreed);

// Whether something is worth its gems. The price stays while the player thinks about it, and the question
// goes once there is nothing left to pay for.
std::shared_ptr<const GenericPromptWindowParams> gemPrompt(const std::string& question, int gems,
                                                           const PreparedEvent& agreed,
                                                           std::function<bool()> matters = {});

// "Do you want to quit the game?"
std::shared_ptr<const GenericPromptWindowParams> leaveGamePrompt();
