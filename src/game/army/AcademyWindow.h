#pragma once

#include "game/army/StatManager.h"
#include "game/windows/CardListWindow.h"

// The two schools: the academy for troops, the factory for spells.
class AcademyWindow;
struct AcademyWindowParams : FullScreenWindowParamsOf<AcademyWindow, AcademyWindowParams> {
    explicit AcademyWindowParams(int ownerTypeOfStats) : ownerType(ownerTypeOfStats) {}
    int ownerType;  // StatOwnerType::TROOP or SPELL
};

// A troop or a spell, and what the player has of it.
struct AbilityViewData : velum::ListItem {
    StatIdentity owner;  // of no stat in particular
    std::string avatarVisual;
    int requiredLevel = 0, buildingLevel = 0;  // of the school
    int level = 0;                             // of the player's own, 0 without one
    int levelsStillOpen = 0;                   // of its stats
    double energyCost = 0;                     // in battle; none if it works by itself
    double remainingTraining = 0;              // ms; 0 if it is not trained now

    bool isOwned() const { return level > 0; }
    std::string name() const;
};

class AbilityView : public CardRenderer {
public:
    void setData(Item item) override;
};

// The school's troops or spells as cards, to choose whom to train.
class AcademyWindow : public CardListWindow<AbilityView> {
public:
    using CardListWindow::CardListWindow;
    int ownerType() const { return static_cast<const AcademyWindowParams*>(windowParams())->ownerType; }

protected:
    std::string headerText() const override;
};

class AcademyWindowMediator : public GenericWindowMediator<AcademyWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void fill();
    void countDown();
    template <class Type, class Owned>
    std::shared_ptr<AbilityViewData> entryOf(const Type& type, const PerLevel& requiredLevels,
                                             const Owned& owned) const;

    Needs<CityInfo> city{this};
    Needs<StatManager> stats{this};
    Needs<DomainInfo> domain{this};
};
