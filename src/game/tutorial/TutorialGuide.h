#pragma once

#include <limits>
#include <optional>
#include <set>

#include "context/Context.h"
#include "context/EventBus.h"
#include "game/tutorial/TutorialSteps.h"

class BattleRequests;
class CoreManager;
class HomeBuildingManager;
class NewFeatureUnlockedManager;
struct AttackInfo;
struct CityInfo;
struct GlobalInfo;
struct TutorialLimits;

// Shows the player what a step asks for, and knows when it is done.
class TutorialGuide : public Service {
public:
    using Service::Service;
    void start() override;

    bool isSo(Condition condition, const TutorialStep& step) const;
    // As often as something may have changed. What is shown already stays as it is.
    void show(const TutorialStep& step, unsigned hudParts);
    void leave(const TutorialStep& step);
    void allowEverything();

private:
    bool isItsMoment(const TutorialStep& step) const;
    void begin(const TutorialStep& step);
    void limit(const TutorialStep& step);
    void point(const TutorialStep& step);
    void keepInSight(const TutorialStep& step);
    bool isToBeChosenFirst(const TutorialStep& step) const;
    void stopPointing();
    void act(const TutorialStep& step);
    void search();
    void selectAcademy();
    bool stands(int buildingTypeId, int level) const;
    std::optional<Point> placeOnField(const TutorialStep& step);

    // Since the step began.
    int begun_ = 0;
    double due_ = 0;
    double inSight_ = 0;  // when the arrow over the scene was last
    bool poseTapped_ = false, renamed_ = false;
    std::set<int> deployed_;

    static constexpr double never = std::numeric_limits<double>::lowest();
    int deployTarget_ = 0, lastDeployed_ = 0;
    double lastDeployment_ = never, lastSearch_ = never, placeConfirmed_ = never;
    int energyShortages_ = 0;
    std::optional<Point> anyPlace_;

    Connections connections_;
    Needs<EventBus> bus{this};
    Needs<TutorialLimits> limits{this};
    Needs<GlobalInfo> global{this};
    Needs<CityInfo> city{this};
    Needs<AttackInfo> attack{this};
    Needs<BattleRequests> requests{this};
    Needs<CoreManager> scene{this};
    Needs<HomeBuildingManager> buildings{this};
    Needs<NewFeatureUnlockedManager> news{this};
};
