#pragma once

#include <vector>

#include "city/ViewManager.h"

class BuildingData;
struct BuildingVisualLevelTypeDIO;

// A building's pictures: its body by level, the floor and the shadow, and what comes and goes around them.
// Kinds that carry more bring it in addParts().
class BuildingViewManager : public ViewManager {
public:
    void show() override;
    void hide() override;
    void showMainAssets();
    void hideMainAssets();
    void showBuildingFloor(bool shown);  // with the shadow

    // --- A selected building.
    void showArrows(bool shown);
    void popBuilding();
    void showRange(bool shown);

    void showUpgradeSign(bool shown);
    void showScaffold(bool shown);

    // --- In a battle.
    void getTargeted();  // a unit has chosen it as its target
    void tremble();      // under a blow
    void destroyedState() override;
    void buildingDestroyAnimations(int maxHealthPoint);

    bool silhouette = false;  // it is only being placed, and so has no floor

    void bind() override;
    void config() override;

protected:
    virtual void addParts() {}
    virtual void partsGone() {}

    BuildingData* data = nullptr;

private:
    bool isHiddenFromAttacker() const;
    void addLayer(const BuildingVisualLevelTypeDIO& level, const struct BuildingAssetTypeDIO& asset);
    std::shared_ptr<GameSprite> addBeside(int layer, const std::string& asset, const Point3& at,
                                          const Point3& anchor = {});
    void addScaffold();
    void addArrows();
    void changeLayer(int layer);

    struct Arrow {
        std::shared_ptr<GameSprite> sprite;
        std::shared_ptr<SpriteFilter> filter;
    };
    bool mainAssetsVisible_ = false;
    std::shared_ptr<GameSprite> floor_, shadow_, upgradeSign_, scaffold_, debris_, targetMark_;
    std::vector<std::shared_ptr<GameSprite>> ranges_;
    std::vector<Arrow> arrows_;
};
