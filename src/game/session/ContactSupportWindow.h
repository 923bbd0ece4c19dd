#pragma once

#include "game/session/Support.h"
#include "ui/windows/GenericWindow.h"

class ContactSupportWindow;
struct ContactSupportWindowParams : WindowParamsOf<ContactSupportWindow, ContactSupportWindowParams> {
    ContactSupportWindowParams() : WindowParamsOf(835, 560) { showWindowsUnder = false; }
};

// A letter to the makers of the game.
class ContactSupportWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

    SupportTicket ticket() const;  // as it is typed
    void showTicket(const SupportTicket& ticket);
    MPButton& sendMessageButton() const { return *send_; }

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::shared_ptr<MPTextInput> subject_, email_;
    std::shared_ptr<MPTextArea> message_;
    std::shared_ptr<MPButton> send_;
};

class ContactSupportWindowMediator : public GenericWindowMediator<ContactSupportWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;
    void end() override;

private:
    void send();

    bool isSent_ = false;
    Needs<SupportDesk> desk{this};
};
