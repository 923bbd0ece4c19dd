#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "ui/MPSprite.h"
#include "ui/TextFields.h"
#include "velum/Juggler.h"

// The curtain between city and battle: clouds sweep in from both sides and the hero runs through. It stays
// until the next scene is in place.
class BattleTransitionLayer : public MPSprite {
public:
    BattleTransitionLayer() { setVisible(false); }

    void show(const std::string& header, bool withWords, const std::string& advice = {});
    void hide();
    bool hasContent() const { return content_ != nullptr; }

    // Runs it once the curtain has gone, and says false; true if there is no curtain: then the caller may go
    // on.
    bool checkBattleTransitionLayer(const Owner& owner, std::function<void()> afterwards);

protected:
    void drawLayout() override;

private:
    void build(double darkness);
    void sweepOut();
    void end();
    void removeContent();

    std::shared_ptr<MPSprite> content_;
    std::shared_ptr<velum::DisplayObject> backdrop_, hero_;
    std::shared_ptr<MPTextField> header_, advice_;
    std::vector<std::shared_ptr<velum::DisplayObject>> clouds_;
    std::shared_ptr<velum::DelayedCall> hiding_;
    bool leaving_ = false;
    std::vector<OwnedCall<>> afterwards_;
};

// A black curtain with a caption, for a wait.
class LoadingLayer : public MPSprite {
public:
    LoadingLayer();
    void show(OwnedCall<> whenShown = {});
    void hide();
    bool ongoingShowAnimation() const { return showing_; }

protected:
    void drawLayout() override;

private:
    std::shared_ptr<velum::DisplayObject> curtain_;
    std::shared_ptr<MPSprite> caption_;
    std::shared_ptr<MPTextField> label_;
    bool showing_ = false;
};
