#pragma once

#include "context/Mediator.h"
#include "game/chat/ChatPanel.h"
#include "game/hud/GaugeButton.h"
#include "state/CityInfo.h"
#include "state/UserInfo.h"
#include "ui/ProgressBars.h"
#include "ui/Slots.h"
#include "ui/layers/RootScreen.h"

class BuildingOptionsView;
class CoreManager;
class DomainInfo;
class GameRootHolder;
class HomeBuildingManager;
class MarkerManager;
struct TutorialLimits;

// A trough with an icon on its left end and a text.
class ResourceBackground : public MPSprite {
public:
    ResourceBackground(double width, const std::string& iconAssetId, double iconHeight);
    void setText(const std::string& text);

protected:
    void drawLayout() override;

private:
    std::shared_ptr<velum::DisplayObject> trough_, icon_;
    std::shared_ptr<AutoSizingTextField> text_;
};

// What lies over the player's own city: who one is, what one owns, and the way to buildings and battles.
class CityUILayer : public UILayer {
public:
    CityUILayer();

    void updateTitle(int titleId);
    void updateScores(double experience, double experienceForLevel, std::int64_t fame);
    void updateResources(int gems, int gold, int capacity, bool isInitial);
    // Milliseconds. Without protection the box goes.
    void updateProtection(double remaining);
    // Along the lower edge, under the large buttons. None takes it away.
    void showBuildingOptions(std::shared_ptr<BuildingOptionsView> options);
    BuildingOptionsView* buildingOptions() const { return options_.get(); }

    bool goBack() override;
    bool isBusy() const override { return chat->isShown(); }
    void animateResourcePanel();
    void animateLevelPanel();
    void celebrateLevel();

    // From the bottom up.
    const std::shared_ptr<LevelProgressBar> level;
    const std::shared_ptr<MPTextField> name, title;
    const std::shared_ptr<ResourceBackground> fame, protection;
    const std::shared_ptr<ResourceProgressBar> gold;
    const std::shared_ptr<MPTextField> capacity;
    const std::shared_ptr<velum::DisplayObject> goldIcon;
    const std::shared_ptr<ResourceBackground> gems;
    const std::shared_ptr<MPButton> addGems;
    const std::shared_ptr<MPButton> settings, achievements, leaderboard, social;
    const std::shared_ptr<GaugeButton> store;  // shows how far the builder has come
    const std::shared_ptr<GaugeButton> war;    // and how far the hero has rested
    const std::shared_ptr<MarkerView> achievementsMarker, socialMarker, storeMarker;  // on their buttons
    const std::shared_ptr<ChatPanel> chat;

    enum Part : unsigned { profile = 1, resources = 2, buildButton = 4, optionsBar = 8, warButton = 16 };

protected:
    void drawLayout() override;
    unsigned partOf(const velum::DisplayObject& child) const override;

private:
    double goldIconScale_;
    std::shared_ptr<BuildingOptionsView> options_;
};

class CityUILayerMediator : public Mediator<CityUILayer> {
public:
    using Mediator::Mediator;
    void start() override;
    void end() override;

private:
    void listenToModel();
    void listenToTaps();
    void updateAll(bool isInitial);
    void updateHero();
    void updateScores();
    void askForName();
    void updateResources(bool isInitial);
    void updateProtection();
    void updateBuilder();
    void updateSupply(bool mayCall);
    void remindOfBattle();
    void levelUp();
    void updateMarkers();
    void tellWhereRewardsFly();
    void openAchievements();
    void openStore();

    bool supplyComplete_ = false;  // the hero has rested, and the player has been told
    std::shared_ptr<velum::DelayedCall> reminder_;

    Needs<UserInfo> user{this};
    Needs<CityInfo> city{this};
    Needs<DomainInfo> domain{this};
    Needs<HomeBuildingManager> buildings{this};
    Needs<MarkerManager> markers{this};
    Needs<CoreManager> scene{this};
    Needs<GameRootHolder> root{this};
    Needs<TutorialLimits> tutorial{this};
};
