#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "ui/MPSprite.h"
#include "ui/TextFields.h"

// Swings above a place of the scene, in whose large units it is drawn.
class TutorialArrow : public MPSprite {
public:
    TutorialArrow();
    // Told the same again, it swings on. No place: it goes.
    void pointAt(std::optional<Point> place);

private:
    std::optional<Point> place_;
};

// An arrow that swings beside what the player shall use next. It may also take every touch that goes
// elsewhere.
class TutorialMaskLayer : public MPSprite {
public:
    enum class Side { top, right, bottom, left };
    struct Arrow {
        Side side = Side::top;
        double offsetX = 0, offsetY = 0;
    };

    // Without an object it hides. Without an arrow the last one stays as it is. Told the same again, the
    // arrow swings on.
    void update(std::weak_ptr<velum::DisplayObject> masked, const Arrow* arrow, bool force);
    void hideTutorialArrow();
    velum::DisplayObject* hitTest(Point local, bool forTouch) override;

private:
    void placeArrow(const velum::DisplayObject& masked, const Arrow& arrow);

    std::weak_ptr<velum::DisplayObject> masked_;
    std::shared_ptr<velum::DisplayObject> arrow_;
    Point arrowRests_;
    bool force_ = false;
};

// Whoever explains something rises from below and speaks. A tap goes on.
class TutorialPoseLayer : public MPSprite {
public:
    struct Pose {
        bool animate = true;  // rises, or stands there at once
        bool stay = false;    // the next pose follows without a pause
    };
    TutorialPoseLayer();

    void show(const Pose& pose, const std::string& text);
    void hide(const Owner& owner, std::function<void()> afterwards);
    bool isAnimating() const { return animating_; }

protected:
    void drawLayout() override;

private:
    void swingArrow();

    Pose pose_;
    bool animating_ = false;
    std::shared_ptr<velum::DisplayObject> backdrop_, portrait_;
    std::shared_ptr<MPSprite> speech_;
    std::shared_ptr<MPTextField> text_;  // of the speech
    std::shared_ptr<velum::DisplayObject> goesOn_;
};

class TutorialLayer : public MPSprite {
public:
    TutorialLayer() {
        maskLayer_ = add<TutorialMaskLayer>();
        poseLayer_ = add<TutorialPoseLayer>();
        maskLayer_->setVisible(false);
        poseLayer_->setVisible(false);
    }
    TutorialMaskLayer& maskLayer() const { return *maskLayer_; }
    TutorialPoseLayer& poseLayer() const { return *poseLayer_; }

private:
    std::shared_ptr<TutorialMaskLayer> maskLayer_;
    std::shared_ptr<TutorialPoseLayer> poseLayer_;
};
