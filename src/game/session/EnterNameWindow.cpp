#include "game/session/EnterNameWindow.h"

#include "base/Text.h"
#include "base/i18n.h"
#include "data/DomainInfo.h"
#include "game/SleepUntilRefused.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"
#include "velum/Velum.h"
#include "wire/LoginMessages.h"

using namespace UIComponentFactory;

std::shared_ptr<velum::DisplayObject> EnterNameWindow::createBackground() {
    return std::make_shared<WindowBackground>(windowWidthDp(), windowHeightDp(), windowHeightDp() - 26, 12);
}

void EnterNameWindow::initLayout() {
    GenericWindow::initLayout();
    title_ = createAndAddAutoSizingTextField(
        *this, windowWidthDp() - 20,
        getPaperTextFormat(24, velum::TextAlign::center, TextFormats::COLOR_DARK_GREY),
        i18n("ui.window.entername.title"));
    hint_ = createAndAddAutoSizingTextField(
        *this, windowWidthDp() - 50,
        getPaperTextFormat(18, velum::TextAlign::center, TextFormats::COLOR_DARK_GREY));
    input_ = createAndAddTextInput(*this, windowWidthDp() - 50,
                                   getTextFormat(28, velum::TextAlign::left, Colors::label));
    input_->setHeight(44);  // what is wrong with a name appears below
    input_->setName("name");
    button_ = createAndAddButton<LargeButton>(
        *this, {.width = 200, .color = Colors::green, .label = i18n("ui.common.ok")});
    validateLayout();
}

void EnterNameWindow::showLimits(int fewest, int most) {
    input_->setMaxChars(most);
    hint_->setText(i18n2("ui.window.entername.hint", std::to_string(fewest), std::to_string(most)));
    validateLayout();
}

void EnterNameWindow::drawLayout() {
    GenericWindow::drawLayout();
    constexpr double fromTop = 50;
    setX((velum::theVelum().stage().stageWidth() - windowWidthDp()) / 2);
    setY(fromTop);
    title_->setPosition((windowWidthDp() - title_->width()) / 2, 15);
    hint_->setPosition((windowWidthDp() - hint_->width()) / 2, 39);
    input_->setPosition(25, 61);
    button_->setPosition((windowWidthDp() - button_->width()) / 2, windowHeightDp() - button_->height() / 2);
}

void EnterNameWindowMediator::start() {
    GenericWindowMediator::start();
    listen(ModelUpdateEvent::NAME_UPDATED, [this] { closeWindow(); });
    listen(view.enterNameButton().triggered, [this] { changeName(); });
    listen(view.enterNameTextInput().submitted, [this] { changeName(); });
    listen(RefusalEvent::REFUSED, [this](const RefusalEvent& refusal) {
        if (refusal.isOf<wire::ChangeNameResponseMessage>()) view.enterNameTextInput().setFocus();
    });
    sleepUntilRefused<wire::ChangeNameMessage, wire::ChangeNameResponseMessage>(
        context(), connections_, [this] { return &view.enterNameButton(); });
    view.showLimits(domain->playerNameMinCharacters(), domain->playerNameMaxCharacters());
    view.enterNameTextInput().setFocus();
    listen(view.enterNameTextInput().focusedOut, [this] { takeKeysAgain(); });
}

// There is nothing else to type here, so a tap beside the field does not leave it.
void EnterNameWindowMediator::takeKeysAgain() {
    velum::theJuggler().call(0, connections_, [this] { view.enterNameTextInput().setFocus(); });
}

// One wish at a time, or the name on the screen would not be the one that was accepted.
void EnterNameWindowMediator::changeName() {
    if (!view.enterNameButton().isEnabled()) return;
    wire::ChangeNameMessage message;
    message.name = std::string(trim(view.enterNameTextInput().text()));
    const int length = static_cast<int>(utf16Length(*message.name));
    if (length < domain->playerNameMinCharacters() || length > domain->playerNameMaxCharacters()) {
        view.enterNameTextInput().setFocus();
        return dispatch(ResultCodeHandleEvent::HANDLE_RESULT_CODE,
                        {static_cast<int>(wire::ResultCodes::NAME_LENGTH_NOT_OKAY)});
    }
    user->newName = *message.name;
    server->send(message);
}
