#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "context/Command.h"
#include "context/Mediator.h"
#include "game/session/UserIdentificationManager.h"
#include "platform/Device.h"
#include "ui/UIComponentFactory.h"

class SignIns;
class VarnAtlasManager;

// What a developer's device shows over the loading screen instead of logging in by itself.
class ShowDeveloperSignInCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute();

private:
    Needs<VarnAtlasManager> atlases{this};
};

struct LoginAsItem : velum::ListItem {
    explicit LoginAsItem(const GameProfileNamePair& account)
        : gameProfile(account.gameProfile), label(account.gameProfile.gameId + " " + account.name) {}
    GameProfile gameProfile;
    std::string label;
};
class InitialScreenLoginAsItemRenderer : public MPItemRenderer {
public:
    InitialScreenLoginAsItemRenderer();
    void setData(Item data) override;

private:
    std::shared_ptr<MPTextField> label_;
};

// An account by its id, or one of the test accounts.
class InitialScreenLoginAsPanel : public MPSprite {
public:
    explicit InitialScreenLoginAsPanel(const std::vector<GameProfileNamePair>& accounts);

    MPList& list() const { return *list_; }
    MPTextInput& gameIdTextInput() const { return *gameId_; }
    MPButton& gameIdButton() const { return *go_; }
    void setIdRowEnabled(bool enabled);

protected:
    void drawLayout() override;

private:
    std::shared_ptr<MPSprite> idRow_;
    std::shared_ptr<MPTextInput> gameId_;
    std::shared_ptr<MPButton> go_;
    std::shared_ptr<MPList> list_;
};
class InitialScreenLoginAsPanelMediator : public Mediator<InitialScreenLoginAsPanel> {
public:
    using Mediator::Mediator;
    void start() override;
};

class DeveloperSignIn : public MPSprite {
public:
    // Only platforms that the device supports get a picture to tap.
    DeveloperSignIn(bool googleSupported, bool gameCenterSupported);

    MPSprite* googlePlusSignInBg() const { return google_.get(); }
    MPSprite* gameCenterSignInBg() const { return gameCenter_.get(); }
    MPButton& playButton() const { return *play_; }

    // None: only the text.
    void updateDeveloperComponents(const std::vector<GameProfileNamePair>& accounts);
    void updateDeveloperTextField(const std::string& text);

protected:
    void drawLayout() override;

private:
    std::shared_ptr<MPSprite> google_, gameCenter_;
    std::shared_ptr<MPButton> play_;
    std::shared_ptr<InitialScreenLoginAsPanel> panel_;
    std::shared_ptr<MPTextField> text_;
};

class DeveloperSignInMediator : public Mediator<DeveloperSignIn> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    // One tap starts one sign-in. The next one counts when that has come to nothing.
    void arm(MPSprite* picture, const EventType<>& signIn, const EventType<>& sessionUpdated,
             platform::device::Service platform);
    void writeSession();
    bool isPlaying_ = false;
    Needs<SignIns> signIns{this};
    Needs<UserIdentificationManager> account{this};
};
