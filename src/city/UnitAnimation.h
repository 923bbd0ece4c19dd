#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "moraki/UnitMovement.h"

// Into how many directions a unit can look. Its pictures show those to the right; the others are seen in a
// mirror.
struct Directions {
    int count;
    int drawn;                   // directions with pictures of their own
    int mirrorSum;               // a mirrored direction and the one that it shows add up to this
    std::vector<double> slopes;  // y / x of the world at which it turns on, falling

    int towards(double x, double y) const;

    static const Directions six, eight;
};

// Plays the named actions of a unit or an archer, on all parts of the body at once. An action that ends
// leaves it standing.
class UnitAnimation : public DirectedAnimation {
public:
    using Actions = std::vector<std::shared_ptr<Action>>;

    explicit UnitAnimation(const Directions& ways, Actions given = {})
        : directions(ways), rawActions(std::move(given)) {}

    const Directions& directions;

    // A unit brings its actions in its mind. It begins with the first one.
    Actions rawActions;
    Action* action(std::string_view name) const;  // none if it has no such action

    // Each begins at its first frame, also when it is playing already.
    void setAction(std::string_view name) override;
    std::string_view actionName() const override { return action_ ? std::string_view(action_->name) : ""; }

    // 0 to count - 1. The action goes on.
    void setDirection(int direction);
    int direction() const { return direction_; }
    void turnOneStep(bool left) {
        setDirection((direction_ + directions.count + (left ? -1 : 1)) % directions.count);
    }
    void turn(double x, double y) override { setDirection(directions.towards(x, y)); }
    void faceTo(Point point) override;

    // Another part of the body, shown by the pictures `rootName-d<direction>-f<frame>`. It leaves by itself.
    void addPart(GameSprite& sprite, const std::string& rootName);

    void bind() override;
    void config() override;
    void update() override;
    void disable() override;
    void destroy() override;

private:
    struct Part {
        std::weak_ptr<GameSprite> sprite;
        std::vector<const AtlasReference*> frames;  // of all drawn directions
    };
    void showFrame();

    int framesPerDirection_ = 17;
    std::vector<Part> parts_;
    int direction_ = 0;
    Action* action_ = nullptr;
    ActionFrame* frame_ = nullptr;
};
