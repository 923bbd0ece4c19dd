#pragma once

#include <map>

#include "game/hud/BuildingSigns.h"
#include "ui/MPButton.h"
#include "ui/layers/TutorialLayer.h"

// The two buttons over a building that is being placed. However small the city is shown, a finger finds them.
class CanvasOptionsPanel : public MPSprite {
public:
    CanvasOptionsPanel();
    void placeOver(Point building);
    void updateSceneScale(double scale);

    void pointAtOk(bool points);
    void allowOk(bool isFree);  // else it says what the place lacks
    void sayWhatIsMissing(bool onlyAGap);

    const std::shared_ptr<MPRigidButton> cancelButton, okButton;

protected:
    void drawLayout() override;

private:
    const std::shared_ptr<TutorialArrow> arrow_;
    const std::shared_ptr<MPTextField> hint_;
    Point building_;
};

// Lies over the scene and moves with its camera.
class SceneOverlay : public MPSprite {
public:
    void follow(Point at, double scale);

    void showSign(std::shared_ptr<BuildingSignView> sign, Point at);
    void moveSign(int instanceId, Point at);
    void removeSign(int instanceId);
    void removeAllSigns();
    const std::map<int, std::shared_ptr<BuildingSignView>>& signs() const { return signs_; }

    CanvasOptionsPanel& showPanel();
    void closePanel();
    CanvasOptionsPanel* panel() const { return panel_.get(); }

    TutorialArrow& arrow() const { return *arrow_; }

private:
    const std::shared_ptr<velum::Container> signLayer_ = add<velum::Container>();  // below all else
    const std::shared_ptr<TutorialArrow> arrow_ = add<TutorialArrow>();
    std::map<int, std::shared_ptr<BuildingSignView>> signs_;
    std::shared_ptr<CanvasOptionsPanel> panel_;
};
