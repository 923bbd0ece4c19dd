#pragma once

#include "city/BaseUnitAI.h"

// The carriers of a city. As long as it wants supplies, they fetch boxes from beyond its border and bring
// them to the headquarters; then they only stroll. When the fight begins they run away. Nobody ever fights
// them.
class CitizenAI : public BaseUnitAI {
public:
    CitizenAI() { startEnabled = false; }

    void hqReady();  // now there is a place to bring boxes to
    void hqChanged();
    void stockNotNeeded();
    void scare();

    void bind() override;
    void config() override;
    void update() override;
    void clockJumped(std::int32_t realTime, std::int32_t gameTime) override;

private:
    enum class Status { NONE, WAIT, GET_BOX, CARRY_BOX, CONFUSED, ON_HQ_DOOR };
    using Step = void (CitizenAI::*)();

    void nextJob();
    void wander();
    void idleTurn();

    void carryBox();
    void arrivedToHQ();

    void getBox();
    void leaveAt(Point border, Point outward);
    void arrivedToBorder();
    void disappeared();

    void walkTo(Point target, Step arrived);
    void waitUntil(int time);
    void showBox(bool shown);
    void fade(std::uint32_t color);

    Status status_ = Status::NONE;
    int nextUpdate_ = 0;
    int hqReadyTime_ = 0;
    bool box_ = true;
    bool stockNeeded_ = true;
    bool scared_ = false;
    Point boxPoint_, boxDisappearPoint_;  // at the border and beyond it
    Step arrived_ = nullptr;
    std::shared_ptr<SpriteFilter> mainFilter_;
    std::shared_ptr<NumberContainer> pace_ = std::make_shared<NumberContainer>();
};
