#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "city/Parts.h"

class CitizenAI;
class FieldManager;

// One city: its buildings, its people, and what happens to it as a whole. It ends them all with itself.
class CityComponent : public ScenePart<Attribute> {
public:
    static constexpr ComponentKey<CityComponent> key{"CityComponent"};

    // --- Buildings. One that is only being placed has the instance id -1.
    std::map<int, std::shared_ptr<GameSprite>> buildings;
    std::shared_ptr<GameSprite> hq;
    std::optional<Point> hqDoor;  // where it was last put down
    std::shared_ptr<GameSprite> buildModeSilhouette;

    GameSprite* building(int instanceId) const;  // none if the city lacks it
    void addBuilding(const std::shared_ptr<GameSprite>& building);
    void removeBuilding(int instanceId);
    void hqPlaceChanged();

    // --- People. Those that have died stay in the list.
    std::vector<std::shared_ptr<GameSprite>> units;
    std::shared_ptr<GameSprite> hero;           // that attacks
    std::shared_ptr<GameSprite> defendingHero;  // or that strolls about, in the player's own city

    // The player's active hero strolls there, if there is one and a hall for him.
    void createIdleHero();
    void createCitizens(int count);
    void leaveBuildings();  // to their doors, at once
    void supplyComplete();
    void scareCitizens();

    // --- Rewards.
    void harvestAnimation(int instanceId, double amount);
    void experienceAnimation(int instanceId, int count);
    void gainResourceAnimation(int count);
    void jobFinishedAnimation(int instanceId, bool xpGain);

    // --- The camera.
    void zoomToCityCenter();
    void zoomToCityCenterForTutorial(double x, double y, double scaleMultiplier);
    void zoomOutMax();
    // Shows where the city ends.
    void boundWarning();

    void bind() override;
    void config() override;
    void destroy() override;

private:
    template <class Action>
    void forCitizens(Action action);

    FieldManager* ground_ = nullptr;
    std::vector<std::weak_ptr<GameSprite>> citizens_;
    std::shared_ptr<GameSprite> bound_;
};
