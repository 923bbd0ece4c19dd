#pragma once

#include <cstdint>

#include "battle/StandardAttackAI.h"

enum class AbilitySpecificInfoType;

// What the heroes who fight have in common. Abilities that the player starts come in through useAbility(); a
// defending hero starts one by himself from time to time.
class HeroAI : public StandardAttackAI {
public:
    // False if this hero cannot do that now: then it costs nothing.
    virtual bool useAbility(int abilityId, Point at) {
        static_cast<void>(abilityId), static_cast<void>(at);
        return false;
    }

    void update() override;

protected:
    // An attacker goes for the defending hero first, if he is near; a defender for whoever is most important
    // within his range.
    std::shared_ptr<Combatant> chooseTargetToAttack() override;
    // A defender chooses anew on the way, and turns on himself whom he reaches.
    bool moveToTarget() override;
    void reachedToTarget(GameSprite& self) override;
    void warn(Combatant& warner) override;
    void start() override;
    void stop() override;

    // --- A defender's own ability.
    virtual double ownAbilityPeriod() const { return 1000; }  // ms of the game
    virtual bool useOwnAbility() { return false; }            // false: he looks again after a second

    bool isDefending() const { return combatant->realSide == SIDE_HOST; }
    // At the level that the hero has reached.
    double abilityValue(int abilityId, AbilitySpecificInfoType kind) const;
    // Where his hands are when he looks in that direction.
    Point3 launchPoint(double height) const;

    // --- While an attacker winds up, all but him lies in the dark, and his ability's button is locked.
    void beginAbility(int abilityId, const char* action, int fadeFrames);
    void clearCurtain();
    void allowAbility(int abilityId, bool allowed) const;

private:
    std::shared_ptr<GameSprite> curtain_;
    std::shared_ptr<SpriteFilter> darkness_;  // of it
    int nextOwnAbility_ = 0;                  // game time
};
