#pragma once

#include "game/chat/ChatPanel.h"
#include "game/hud/GaugeButton.h"
#include "game/hud/HudParts.h"
#include "ui/ProgressBars.h"
#include "ui/Slots.h"
#include "ui/layers/RootScreen.h"

class BuildingOptionsView;

// What lies over the player's own city: who one is, what one owns, and the way to buildings and battles.
class CityUILayer : public UILayer {
public:
    CityUILayer();

    void updateTitle(int titleId);
    void updateScores(double experience, double experienceForLevel, std::int64_t fame);
    void updateResources(int gems, int gold, int capacity, bool isInitial);
    // Milliseconds. Without protection the box goes. Who is protected sees it in the lessons, too.
    void updateProtection(double remaining);
    // Along the lower edge, under the large buttons. None takes it away.
    void showBuildingOptions(std::shared_ptr<BuildingOptionsView> options);
    BuildingOptionsView* buildingOptions() const { return options_.get(); }

    bool goBack() override;
    double takenBelow() const override;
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
    const std::shared_ptr<GaugeButton> store;
    const std::shared_ptr<GaugeButton> war;  // shows how far the hero has rested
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
