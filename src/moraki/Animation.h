#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/SimulationSignal.h"
#include "moraki/Component.h"
#include "moraki/GameSprite.h"

// Pictures that follow one another. All lengths are logical frames, 60 to a second of game time. A sprite has
// one animation of whatever kind.
class Animation : public Behavior {
public:
    static constexpr ComponentKey<Animation> key{"Animation"};

    virtual void startAnimation() { enable(); }
    virtual void stopAnimation() { disable(); }

    void bind() override;
    void update() override;
    void destroy() override;

    int frameDuration = 0;

protected:
    double precise() const;  // logical frames of this pass

    GameSprite* ownerSprite = nullptr;
    BaseView* view = nullptr;
    Root* root_ = nullptr;
    double frameCounter = 0;  // spent in the present picture
};

// One picture of an action.
struct ActionFrame {
    int index = 0;  // of the picture
    const AtlasReference* reference = nullptr;
    std::shared_ptr<SimulationSignal<>> action = {};  // comes when the frame is entered
    ActionFrame* next = nullptr;                      // none ends the action
    double duration = 0;
};

// A number that several hold and one may change.
struct NumberContainer {
    double value = 1;
};

// A named sequence of frames: "Stand", "Move", "Hit" …
class Action {
public:
    struct Options {
        bool loop = true;
        std::vector<double> frameDurations = {};  // one for each frame, in place of frameDuration
        std::shared_ptr<NumberContainer> modifier = {};
    };
    Action(std::string actionName, double frameDuration, std::vector<ActionFrame> actionFrames,
           const Options& options);
    Action(std::string actionName, double frameDuration, std::vector<ActionFrame> actionFrames)
        : Action(std::move(actionName), frameDuration, std::move(actionFrames), Options{}) {}
    Action(const Action&) = delete;
    Action& operator=(const Action&) = delete;

    const std::string name;
    std::vector<ActionFrame> frames;  // linked to one another: change them, but add none
    const bool loop;
    const std::shared_ptr<NumberContainer> modifier;  // of the speed
};

// Plays the pictures `root<start>` to `root<last>`, forwards or backwards, once or in a loop. The usual life:
// a sprite that ends with its animation.
class ActionAnimation : public Animation {
public:
    ActionAnimation(std::string rootName, int start, int last, int duration = 2);

    // Both read the three settings below.
    void startAnimation() override;
    void setForward(bool forward);
    int startFrame, stopFrame;
    bool loop = false;

    // Goes on from that picture.
    void setFrame(int picture);
    SimulationSignal<> animationFinished;

    void config() override;
    void update() override;
    void destroy() override;

private:
    ActionFrame& frame(int picture) { return frames_.at(static_cast<std::size_t>(picture - startIndex_)); }
    void buildRun();

    const std::string assetRootName_;
    const int startIndex_, lastIndex_;
    int way_ = 1;
    std::vector<ActionFrame> frames_;
    ActionFrame* current_ = nullptr;
    ActionFrame* stop_ = nullptr;  // none in a loop
    ActionFrame* shown_ = nullptr;
};

// Plays a range of pictures without end, from the sprite's init() on. Set what it plays before that.
class LoopAnimation : public Animation {
public:
    std::string assetRootName;
    int startIndex = 0, lastIndex = 0;
    std::vector<double> frameDurations;  // in place of frameDuration

    void config() override;
    void update() override;

    Action* action() { return action_.get(); }

private:
    std::unique_ptr<Action> action_;
    ActionFrame* current_ = nullptr;
    int shownPicture_ = 0;
};
