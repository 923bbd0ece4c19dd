#pragma once

#include <cstdint>
#include <memory>

#include "battle/AbilitySpell.h"

class GameSprite;

// A spell that comes down from the sky and does its work where it lands, on the very point that was tapped.
class FallingSpell : public AbilitySpell {
public:
    using AbilitySpell::AbilitySpell;
    void destroy() override;

protected:
    struct Ball {
        const char* rootName;
        int first, last;
        double scale;
        Point anchor;  // as shares of the picture
        bool isIce;
    };
    // `aim` is marked on the ground until the ball is there.
    void fall(const Ball& ball, Point aim, std::uint32_t aimColor);
    virtual void land() = 0;

private:
    std::shared_ptr<GameSprite> ball_, targetCircle_;
};
