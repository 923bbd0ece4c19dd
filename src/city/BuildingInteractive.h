#pragma once

#include <functional>

#include "city/Parts.h"
#include "moraki/BaseInteract.h"

class BuildingData;
class BuildingViewManager;
class FieldManager;
class Grids;

// What the player does to one building of his city: he selects it, lifts it and puts it down. The scene's
// interaction decides when.
//
// A building may be put down at a bad place. There it stays, tinted, until it is moved on, or until it is
// unselected: then it goes back to where it was.
class BuildingInteractive : public SpritePart<BaseInteractive> {
public:
    void onClick(bool isCanvasCall = false) override;  // selects it
    void unSelect();
    bool isSelected() const { return isSelected_; }

    void grabbed();
    void moveTo(int x, int y);
    void moved();  // it is at another place now
    void drop();
    bool isAtBadPlace() const { return collided_ || outOfCity_; }
    bool collided() const { return collided_; }
    bool hasItsPlace() const { return !silhouette && !isInTheAir_ && !isAtBadPlace(); }
    bool lacksOnlyAGap() const;  // to its neighbours

    bool silhouette = false;  // it is only being placed: nobody asks the server to move it
    Point grabOffset;         // from the building's point to the finger, on the canvas

    void clearSilhouette();
    // Others come, go or move meanwhile, and its own place is judged anew.
    void makeWayFor(const std::function<void()>& change);
    // The server has answered a move: the record says where the building stands.
    void putWhereRecorded();
    // It has another level. What the player does to it goes on.
    void showAnew();

    void bind() override;

private:
    using Filter = std::shared_ptr<SpriteFilter>;
    void goBack();
    void checkCollisionAndOutOfCity();
    void tint(bool wanted, Filter& filter);
    void hideSelection();
    FieldManager& ground() const;
    void tellOverlay() const;
    void playSound() const;

    BuildingData* data_ = nullptr;
    BuildingViewManager* view_ = nullptr;
    bool isSelected_ = false;
    bool collided_ = false, outOfCity_ = false;
    bool isInTheAir_ = false;
    int unanswered_ = 0;  // moves that the server has been asked for
    IntPoint grabbedPoint_;
    Filter selection_, collision_, outside_;
};
