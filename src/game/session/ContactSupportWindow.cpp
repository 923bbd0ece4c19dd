#include "game/session/ContactSupportWindow.h"

#include "base/i18n.h"
#include "state/InterfaceEvents.h"

using namespace UIComponentFactory;

void ContactSupportWindow::initLayout() {
    GenericWindow::initLayout();
    constexpr double messageHeight = 275;
    const double width = windowWidthDp() - 50;
    const MPTextFormat& format = getPaperTextFormat(20, velum::TextAlign::left, Colors::label);
    setHeader(i18n("ui.window.contactus.header"));
    subject_ = createAndAddTextInput(*this, width, format);
    subject_->setDefaultText(i18n("ui.window.contactus.subject"));
    subject_->setName("subject");
    email_ = createAndAddTextInput(*this, width, format);
    email_->setDefaultText(i18n("ui.window.contactus.email"));
    email_->setName("email");
    message_ = createAndAddTextArea(*this, width, messageHeight, format);
    message_->setName("message");
    send_ = createAndAddButton<LargeButton>(
        *this, {.width = 265, .color = Colors::green, .label = i18n("ui.window.contactus.sendmessage")});
    validateLayout();
}

void ContactSupportWindow::drawLayout() {
    GenericWindow::drawLayout();
    double y = 72;
    for (const std::shared_ptr<velum::DisplayObject>& field :
         std::initializer_list<std::shared_ptr<velum::DisplayObject>>{subject_, email_, message_}) {
        field->setPosition(25, y);
        y += field->height() + 8;
    }
    send_->setPosition((windowWidthDp() - send_->width()) / 2, windowHeightDp() - send_->height() / 2);
}

SupportTicket ContactSupportWindow::ticket() const {
    return {subject_->text(), email_->text(), message_->text()};
}
void ContactSupportWindow::showTicket(const SupportTicket& ticket) {
    // An empty text would take the place of the hint.
    if (!ticket.subject.empty()) subject_->setText(ticket.subject);
    if (!ticket.email.empty()) email_->setText(ticket.email);
    message_->setText(ticket.message);
}

void ContactSupportWindowMediator::start() {
    GenericWindowMediator::start();
    view.showTicket(desk->draft());
    listen(view.sendMessageButton().triggered, [this] { send(); });
}

void ContactSupportWindowMediator::send() {
    const SupportTicket ticket = view.ticket();
    if (const std::string_view fault = ticket.fault(); !fault.empty())
        return dispatch(UINotificationEvent::SHOW_WARNING, {i18n(fault)});
    isSent_ = true;
    dispatch(WebContactSupportEvent::CONTACT, {ticket});
    dispatch(WindowCloseEvent::CLOSE_ALL);
}

// From here on a sent ticket is the desk's affair.
void ContactSupportWindowMediator::end() {
    if (!isSent_) desk->keepDraft(view.ticket());
}
