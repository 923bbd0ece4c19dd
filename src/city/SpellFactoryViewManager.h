#pragma once

#include <vector>

#include "city/BuildingViewManager.h"

// The spell factory with a disk for each of the player's spells. The one of which a stat is being improved
// has risen and floats.
class SpellFactoryViewManager : public BuildingViewManager {
public:
    // The spells, or the building's level, have changed.
    void showSpellAssets();
    // Raises the disk of the spell that is being improved, and lowers all others. A developer may have that
    // one lowered, too.
    void updateSpellFactoryState(bool raises = true);

protected:
    void addParts() override { showSpellAssets(); }
    void partsGone() override { disks_.clear(); }

private:
    struct Disk {
        int spellTypeId;
        std::shared_ptr<GameSprite> sprite;
        Matrix atRest;
        Point place;
        bool raised = false;
    };
    void raise(Disk& disk);
    void lower(Disk& disk);

    std::vector<Disk> disks_;
};
