#pragma once

#include <memory>
#include <string>

#include "context/Mediator.h"
#include "ui/MPSprite.h"
#include "ui/TextFields.h"
#include "velum/Juggler.h"

// A sentence on a plate, as wide as it needs.
class NoticeStrip : public MPSprite {
public:
    explicit NoticeStrip(const std::string& plateAssetId);

    // It comes at once and goes when it has been read.
    void comeAndGo(const std::string& text, double delay);
    void stay(const std::string& text, double delay);
    void leave();
    bool isShown() const;  // or about to be

protected:
    void drawLayout() override;

private:
    void begin(const std::string& text);

    std::shared_ptr<velum::DisplayObject> plate_;
    std::shared_ptr<MPTextField> label_;
};

// Says what the player should hear: help quietly on a dark strip, warnings on a red one and with a sound.
// They stand in one place at the top, where neither windows nor the HUD have anything that a notice speaks
// of. A new text of a kind replaces the old one at once.
class FloatingTextLayer : public MPSprite {
public:
    FloatingTextLayer();

    void showWarningNotification(const std::string& text, double delay = 0);
    void showInfoNotification(const std::string& text, double delay = 0);
    // Stays until it is taken away; meanwhile no other help is shown.
    void showStaticInfoNotification(const std::string& text, double delay = 0);
    void hideStaticInfoNotification();

    // Below what the HUD has in the middle of its upper edge.
    void setTop(double y) { top_ = y; }

private:
    void place(NoticeStrip& strip, const NoticeStrip& other);

    std::shared_ptr<NoticeStrip> warning_, info_;
    bool isInfoStatic_ = false;
    double top_;
};

class FloatingTextLayerMediator : public Mediator<FloatingTextLayer> {
public:
    using Mediator::Mediator;
    void start() override;
};
