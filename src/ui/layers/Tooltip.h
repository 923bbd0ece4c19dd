#pragma once

#include <memory>
#include <string>

#include "context/Mediator.h"
#include "ui/MPSprite.h"
#include "ui/UIComponentFactory.h"

class DomainInfo;
struct UserInfo;

// A small box that explains something. It sizes itself to its texts; without a text it stays hidden.
class BaseTooltip : public MPSprite {
public:
    enum class Arrow { left, right, top, bottom };  // the side that it stands on

    struct Look {
        double width, height;
        Arrow arrow = Arrow::left;
        double arrowX = 0, arrowY = 0;  // from the box's corner; 0: in the middle of the side
        bool autoSize = true;
    };
    explicit BaseTooltip(const Look& look);

    // An extra line stands between header and text, where one is given.
    void setText(const std::string& header, const std::string& text, const std::string& line = {});

    // The arrow goes on pointing where it did.
    void moveLeft(double distance);

    // The box without its arrow.
    double width() const override { return look_.width; }
    double height() const override { return look_.height; }

protected:
    void drawLayout() override;

private:
    void sizeToTexts();
    void placeArrow();

    Look look_;
    std::shared_ptr<velum::DisplayObject> box_, arrow_;
    std::shared_ptr<MPTextField> header_, line_, text_;
    double arrowLength_ = 0;  // as drawn, before it is turned
    bool movedUp_ = false;
};

// Fill themselves from the player's present state.
class LevelTooltip : public BaseTooltip {
    using BaseTooltip::BaseTooltip;
};
class CupTooltip : public BaseTooltip {
    using BaseTooltip::BaseTooltip;
};

struct TooltipEvent {
    std::shared_ptr<BaseTooltip> tooltip = {};
    double x = 0, y = 0;  // of the box, on the stage

    static const EventType<TooltipEvent> SHOW_TOOLTIP;
    static const EventType<TooltipEvent> CLOSE_TOOLTIP;
};
inline constexpr EventType<TooltipEvent> TooltipEvent::SHOW_TOOLTIP{"showTooltip"};
inline constexpr EventType<TooltipEvent> TooltipEvent::CLOSE_TOOLTIP{"closeTooltip"};

// Shows one tooltip at a time. A touch beside it takes it away, and goes on to what lies below.
class TooltipLayer : public velum::Container, public View {
public:
    void showTooltip(std::shared_ptr<BaseTooltip> tooltip, double x, double y);
    void clear();
    BaseTooltip* tooltip() const { return tooltip_.get(); }

    velum::DisplayObject* hitTest(Point local, bool forTouch) override;

private:
    std::shared_ptr<BaseTooltip> tooltip_;
};

class TooltipLayerMediator : public Mediator<TooltipLayer> {
public:
    using Mediator::Mediator;
    void start() override;
};
class LevelTooltipMediator : public Mediator<LevelTooltip> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    Needs<UserInfo> user{this};
};
class CupTooltipMediator : public Mediator<CupTooltip> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    Needs<DomainInfo> domain{this};
    Needs<UserInfo> user{this};
};
