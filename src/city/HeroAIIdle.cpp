#include "city/HeroAIIdle.h"

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "city/UnitData.h"

UnitAnimation::Actions heroStandAndMove(int heroId, const std::shared_ptr<NumberContainer>& movementSpeed) {
    const auto actions = [&](double stand, std::initializer_list<int> standing,
                             std::initializer_list<int> moving) {
        return UnitAnimation::Actions{std::make_shared<Action>("Stand", stand, actionFrames(standing)),
                                      std::make_shared<Action>("Move", 5, actionFrames(moving),
                                                               Action::Options{.modifier = movementSpeed})};
    };
    switch (heroId) {
        case UnitType::SEEKER:
            return actions(30, {16, 15}, {7, 6, 5, 4, 3, 2, 1, 0});
        case UnitType::KETHERAN_DA_DORVALE:
            return actions(10, {0, 1, 2, 3, 4, 5, 6, 7}, {0, 1, 2, 3, 4, 5, 6, 7});
        default:
            return {};
    }
}

void HeroAIIdle::bind() {
    BaseUnitAI::bind();
    rawActions = heroStandAndMove(owner()->get<UnitData>()->dio.id);
}

void HeroAIIdle::config() {
    if (initialized) return;
    BaseUnitAI::config();
    ownerSprite->position->movePoint(randomDoorPoint(*canvasRoot));
}

void HeroAIIdle::update() {
    if (nextUpdate_ > gameTime()) return;
    // A look now and then will do: who has no way must not wait for his arrival for ever.
    if (isWalking()) {
        nextUpdate_ = gameTime() + 250;
        return;
    }
    if (!std::exchange(hasWalked_, false) && randomLooks().next() < 0.3) {
        hasWalked_ = true;
        movement->moveToPoint(Point3(randomDoorPoint(*canvasRoot)));
        return;
    }
    animation->turnOneStep(randomLooks().next() < 0.5);
    nextUpdate_ = gameTime() + toInt32(randomLooks().next() * 3000 + 1000);
}

bool HeroAIIdle::isWalking() const {
    const auto* walk = dynamic_cast<const UnitMovementWalk*>(movement);
    return !movement->waypoints().empty() || (walk && walk->path());
}
