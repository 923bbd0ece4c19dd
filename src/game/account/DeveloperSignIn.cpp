#include "game/account/DeveloperSignIn.h"

#include "base/Numbers.h"
#include "game/account/LoginAs.h"
#include "game/account/SignInEvents.h"
#include "services/AssetRepository.h"
#include "services/StartUpEvents.h"
#include "services/VarnAtlasManager.h"
#include "ui/Layout.h"
#include "ui/StageCover.h"
#include "ui/Tint.h"
#include "velum/Velum.h"

using namespace UIComponentFactory;
using Platform = platform::device::Service;

namespace {

constexpr double edge = 30;  // of the sign-in pictures
constexpr double playWidth = 135, playRight = 170, playBottom = 70;
constexpr double textWidth = 290, textY = 10;
constexpr double panelMargin = 140, listY = 70, tileWidth = 150, tileHeight = 60, tileGap = 5,
                 tileLabelX = 15;

bool isSupported(Platform which) {
    return platform::device::services().isSupported(which);
}

}  // namespace

void ShowDeveloperSignInCommand::execute() {
    velum::Container* screen = atlases->initialScreen();
    if (!screen) return;
    if (auto* before =
            screen->find([](auto& part) { return dynamic_cast<DeveloperSignIn*>(&part) != nullptr; }))
        before->removeFromParent(true);
    screen->add<DeveloperSignIn>(isSupported(Platform::googlePlayGames), isSupported(Platform::gameCenter));
    dispatch(WebManualAuthenticationEvent::LOAD_MANUAL_AUTH_USERS);
}

// --- InitialScreenLoginAsPanel

InitialScreenLoginAsItemRenderer::InitialScreenLoginAsItemRenderer() : MPItemRenderer(true) {
    setWidth(tileWidth);
    setHeight(tileHeight);
    label_ = createAndAddTextField(*this, tileWidth - 2 * tileLabelX, getTextFormat(16));
    label_->setWordWrap(true);
}
void InitialScreenLoginAsItemRenderer::setData(Item data) {
    MPItemRenderer::setData(std::move(data));
    const auto item = dataAs<LoginAsItem>();
    label_->setText(item ? item->label : "");
    label_->setPosition(tileLabelX, half(tileHeight - label_->height()));
}

InitialScreenLoginAsPanel::InitialScreenLoginAsPanel(const std::vector<GameProfileNamePair>& accounts) {
    idRow_ = add<MPSprite>();
    gameId_ = createAndAddTextInput(*idRow_, 210, getTextFormat(32, velum::TextAlign::left, 0x000000));
    gameId_->setName("gameId");
    gameId_->setMaxChars(10);
    gameId_->setRestrict("0-9");
    go_ = createAndAddButton<LargeButton>(*idRow_, {.width = 100, .color = 0x800000, .label = "GO"});

    const auto [width, height] = stageSize();
    list_ = addChild(createList(Direction::vertical, width, height - 2 * panelMargin - listY));
    list_->setLayout({.kind = velum::ListLayout::Kind::tiledRows, .gap = tileGap, .padding = tileGap});
    list_->setRenderer<InitialScreenLoginAsItemRenderer>();
    auto items = std::make_shared<velum::ListCollection>();
    for (const GameProfileNamePair& account : accounts) items->add(std::make_shared<LoginAsItem>(account));
    list_->setDataProvider(items);
    validateLayout();
}
void InitialScreenLoginAsPanel::setIdRowEnabled(bool enabled) {
    gameId_->setEnabled(enabled);
    go_->setEnabled(enabled);
}
void InitialScreenLoginAsPanel::drawLayout() {
    go_->setPosition(gameId_->width() + 10, half(gameId_->height() - go_->height()));
    idRow_->setX(half(stageSize().width - (go_->x() + go_->width())));
    list_->setY(listY);
}

void InitialScreenLoginAsPanelMediator::start() {
    listen(view.list().selectionChanged, [this] {
        if (const auto* chosen = dynamic_cast<LoginAsItem*>(view.list().selectedItem()))
            logInAs(*bus, chosen->gameProfile);
    });
    listen(view.gameIdButton().triggered, [this] {
        const std::string id = view.gameIdTextInput().text();
        if (id.empty()) return;
        view.setIdRowEnabled(false);
        dispatch(WebManualAuthenticationEvent::GET_GAME_TOKEN, {{id, ""}});
    });
    listen(WebManualAuthenticationEvent::REFRESH_GAME_ID_INPUT, [this] {
        view.gameIdTextInput().setDefaultText("NO USER");
        view.setIdRowEnabled(true);
    });
}

// --- DeveloperSignIn

DeveloperSignIn::DeveloperSignIn(bool googleSupported, bool gameCenterSupported) {
    const auto addPicture = [this](std::uint32_t color) {
        auto button = add<MPSprite>();
        tint(*button->addChild(getDisplayObject("GooglePlusSignIn")), color);
        return button;
    };
    if (googleSupported) google_ = addPicture(0xFFFFFF);
    if (gameCenterSupported) gameCenter_ = addPicture(0x0000FF);
    play_ =
        createAndAddButton<MediumButton>(*this, {.width = playWidth, .color = Colors::blue, .label = "PLAY"});
    validateLayout();
}

void DeveloperSignIn::updateDeveloperComponents(const std::vector<GameProfileNamePair>& accounts) {
    if (panel_) removeChild(*panel_, true);
    panel_ = accounts.empty() ? nullptr : add<InitialScreenLoginAsPanel>(accounts);
    if (text_) removeChild(*text_, true);
    text_ = createAndAddTextField(*this, textWidth, getTextFormat(18));
    text_->setWordWrap(true);
    text_->setTouchable(false);
    validateLayout();
}
void DeveloperSignIn::updateDeveloperTextField(const std::string& text) {
    if (text_) text_->setText(text);
}

void DeveloperSignIn::drawLayout() {
    const auto [width, height] = stageSize();
    if (google_) google_->setPosition(width - google_->width() - edge, edge);
    if (gameCenter_) gameCenter_->setPosition(edge, edge);
    play_->setPosition(width - playRight, height - playBottom);
    if (panel_) panel_->setPosition(0, panelMargin);
    if (text_) text_->setPosition(half(width - textWidth), textY);
}

void DeveloperSignInMediator::start() {
    arm(view.googlePlusSignInBg(), GoogleManagerEvent::SIGN_IN, GoogleManagerEvent::SESSION_UPDATED,
        Platform::googlePlayGames);
    arm(view.gameCenterSignInBg(), GameCenterManagerEvent::SIGN_IN, GameCenterManagerEvent::SESSION_UPDATED,
        Platform::gameCenter);
    listen(view.playButton().triggered, [this] {
        if (!std::exchange(isPlaying_, true)) dispatch(WebAPIEvent::AUTHENTICATE);
    });
    listen(UserIdentificationManagerEvent::DISPLAY_LOGIN_AS_USERS, [this] {
        view.updateDeveloperComponents(account->loginAsUsers);
        writeSession();
    });
    for (const EventType<>& news :
         {UserIdentificationManagerEvent::STATUS_UPDATED, FacebookManagerEvent::SESSION_UPDATED,
          GoogleManagerEvent::SESSION_UPDATED, GameCenterManagerEvent::SESSION_UPDATED})
        listen(news, [this] { writeSession(); });
}

void DeveloperSignInMediator::arm(MPSprite* picture, const EventType<>& signIn,
                                  const EventType<>& sessionUpdated, Platform which) {
    if (!picture) return;
    const auto isArmed = std::make_shared<bool>(true);
    listen(picture->tapped, [this, isArmed, signIn] {
        if (std::exchange(*isArmed, false)) dispatch(signIn);
    });
    listen(sessionUpdated, [this, isArmed, which] { *isArmed = *isArmed || !signIns->session(which); });
}

void DeveloperSignInMediator::writeSession() {
    const auto& profile = account->gameProfile();
    std::string text = "SESSION VALUES\n\nGAME ID: " + (profile ? profile->gameId : "NULL") + "\n";
    for (const auto& [name, which] :
         {std::pair{"[GC]", Platform::gameCenter}, std::pair{"[G+]", Platform::googlePlayGames},
          std::pair{"[FB]", Platform::facebook}}) {
        const bool supported = isSupported(which);
        text += name + std::string(" supported: ") + (supported ? "true" : "false") + "\n";
        if (!supported) continue;
        const auto& session = signIns->session(which);
        text += name + std::string(" ID: ") + (session ? session->id : "NULL") +
                (which == Platform::facebook ? "" : "\n");
    }
    view.updateDeveloperTextField(text);
}
