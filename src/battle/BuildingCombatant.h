/*
 * Declares the combatant that joins a building's shared data with its view. Its overrides add what
 * a building needs to the common course of hits, death, hiding and stunning.
 */
#pragma once

#include "battle/Combatant.h"

class BuildingAI;
class BuildingData;
class BuildingViewManager;

// A building of the city under attack.
class BuildingCombatant : public Combatant {
public:
    explicit BuildingCombatant(std::shared_ptr<const BuildingData> building);

    const std::shared_ptr<const BuildingData> data;
    // Valid from bind() on; before that there is nothing to dereference.
    BuildingViewManager& buildingView() const { return *buildingView_; }

    void applyHitWithContactPoint(double amount, Point contact) override;
    void die() override;
    void show() override;
    void hide() override;
    void stun() override;
    void recoverFromStun() override;

    Point3 getPointToTargetMiddle() const override;
    Point3 getPointToTargetRandom() const override;
    void getPathFind(UnitMovement& movement, double range) const override;
    Point getPointToCenterFloorOffset() const override;

    std::string typeString() const override;
    void bind() override;
    void config() override;

private:
    // Reached through poses() and disablePoses() of the base class.
    void changeSide(Side side) override;
    void addToFields();
    void removeFromFields();
    template <class Visit>
    void forFields(Visit visit);
    // Null if the building has no BuildingAI, and after die() has removed it.
    BuildingAI* mind() const;
    Point corner() const;

    std::shared_ptr<BuildingViewManager> buildingView_;
    // Whether the sprite is listed on its fields under currentSide.
    bool isOnFields_ = false;
};
