#pragma once

#include "moraki/render/SceneTouches.h"
#include "state/Jobs.h"
#include "ui/ProgressBars.h"
#include "ui/Slots.h"

// For words over the scene.
const MPTextFormat& signTextFormat();

// What hangs over a building, by the state it tells of. All sizes are those of the scene.
class BuildingSignView : public MPSprite, public SceneSign {
public:
    explicit BuildingSignView(int buildingInstance) : instanceId(buildingInstance) {}
    const int instanceId;
};

// How far a running work has come, be it on the building or in it.
class WorkSignView : public BuildingSignView {
public:
    // The picture is so much smaller than its slot, which is 65 wide.
    WorkSignView(int instanceId, std::shared_ptr<velum::DisplayObject> picture, double margin,
                 std::uint32_t slotColor);
    void update(const JobTime& job);

protected:
    void drawLayout() override;

private:
    std::shared_ptr<GenericSlotView> slot_;
    std::shared_ptr<velum::DisplayObject> picture_;
    std::shared_ptr<OverlayProgressBar> bar_;
};

// A tall box with an icon that asks for a tap.
class IndicatorView : public BuildingSignView {
public:
    struct Look {
        std::string backgroundAssetId, iconAssetId;
        double iconHeight;
        double iconTop;
    };
    static constexpr double height = 275;
    IndicatorView(int instanceId, const Look& look);

protected:
    void drawLayout() override;

private:
    double iconTop_;
    std::shared_ptr<velum::DisplayObject> light_, box_, icon_;
};

// Rises from the building in which a stat was trained: whose it is, which one, and how much was gained.
class StatJobFinishedView : public MPSprite {
public:
    StatJobFinishedView(const std::string& portraitAssetId, const std::string& statAssetId, double gain,
                        std::uint32_t slotColor);

protected:
    void drawLayout() override;

private:
    std::shared_ptr<GenericSlotView> slot_;
    std::shared_ptr<velum::Container> stat_;  // its icon, if it has one
    std::shared_ptr<MPTextField> gain_;
};
