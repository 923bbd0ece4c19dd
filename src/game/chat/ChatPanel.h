#pragma once

#include "context/Mediator.h"
#include "game/chat/ChatManager.h"
#include "ui/Slots.h"
#include "ui/UIComponentFactory.h"

class CoreManager;

// A line of the talk: who, how long ago, and what.
class ChatMessageRenderer : public MPItemRenderer {
public:
    explicit ChatMessageRenderer(double width);
    void setData(Item item) override;
    void updateAge();

private:
    std::shared_ptr<velum::DisplayObject> shade_;
    std::shared_ptr<MPTextField> name_, age_, text_;
};

// What the drawer holds: the last messages and a line to write one, or the state of the connection.
class GlobalChatPanel : public MPSprite {
public:
    GlobalChatPanel();

    void showConnection(bool connected, bool connecting);
    void updateAges();  // of the lines that are seen
    bool showsNewest() const { return list_->isVisible() && list_->isAtStart(); }

    MPList& messagesList() const { return *list_; }
    MPTextInput& messageTextInput() const { return *input_; }
    MPButton& sendMessageButton() const { return *send_; }
    MPButton& reconnectButton() const { return *reconnect_; }

protected:
    void drawLayout() override;

private:
    std::shared_ptr<velum::DisplayObject> front_, paper_;
    std::shared_ptr<MPTextField> title_, status_;
    std::shared_ptr<MPTextInput> input_;
    std::shared_ptr<MPButton> send_, reconnect_;
    std::shared_ptr<MPList> list_;
};

// The drawer on the left edge, and its tab.
class ChatPanel : public MPSprite {
public:
    static constexpr double BACKGROUND_WIDTH = 440;
    ChatPanel();

    void toggle();
    bool isShown() const { return shown_; }
    bool isAnimating() const { return animating_; }
    GlobalChatPanel& contents() const { return *contents_; }  // from the first opening on
    MPButton& showHideButton() const { return *tab_; }
    MarkerView& unreadMarker() const { return *unread_; }

protected:
    void drawLayout() override;

private:
    std::shared_ptr<GlobalChatPanel> contents_;
    std::shared_ptr<MPButton> tab_;
    std::shared_ptr<MarkerView> unread_;
    bool shown_ = false, animating_ = false;
};

class ChatPanelMediator : public Mediator<ChatPanel> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void updateUnread();

    Needs<ChatManager> chat{this};
    Needs<CoreManager> scene{this};
};

class GlobalChatPanelMediator : public Mediator<GlobalChatPanel> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void updateConnection();
    void send();

    Needs<ChatManager> chat{this};
};
