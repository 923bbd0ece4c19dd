#pragma once

#include "ui/windows/GenericWindow.h"

class DomainInfo;
class ServerMessages;
struct UserInfo;

class EnterNameWindow;
// It stays until the player has a name.
struct EnterNameWindowParams : WindowParamsOf<EnterNameWindow, EnterNameWindowParams> {
    EnterNameWindowParams() : WindowParamsOf(0, 190) {
        closeButtonEnabled = false;
        modalLayerEnabled = false;
    }
};

class EnterNameWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;
    MPTextInput& enterNameTextInput() const { return *input_; }
    MPButton& enterNameButton() const { return *button_; }
    void showLimits(int fewest, int most);  // how many letters a name may have

protected:
    void initLayout() override;
    std::shared_ptr<velum::DisplayObject> createBackground() override;
    void drawLayout() override;

private:
    std::shared_ptr<AutoSizingTextField> title_, hint_;
    std::shared_ptr<MPTextInput> input_;
    std::shared_ptr<MPButton> button_;
};

class EnterNameWindowMediator : public GenericWindowMediator<EnterNameWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void takeKeysAgain();
    void changeName();

    Needs<DomainInfo> domain{this};
    Needs<ServerMessages> server{this};
    Needs<UserInfo> user{this};
};
