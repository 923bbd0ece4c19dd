#include "game/tutorial/TutorialLayerMediator.h"

#include "base/i18n.h"
#include "game/buildings/BuildingCommands.h"
#include "game/tutorial/TutorialEvents.h"
#include "game/tutorial/TutorialSteps.h"

void TutorialLayerMediator::start() {
    listen(TutorialUpdateLayerEvent::UPDATE_LAYER, [this](const TutorialUpdateLayerEvent& event) {
        if (const TutorialStep* step = tutorialStep(event.stepId); step && step->says)
            view.poseLayer().show(step->pose, i18n(step->says));
    });
    listen(TutorialMaskEvent::MASK, [this](const TutorialMaskEvent& event) {
        view.maskLayer().update(event.masked, event.arrow ? &*event.arrow : nullptr, event.force);
    });
    // The player has found the button that the arrow points at.
    listen(UpgradeBuildingEvent::PROMPT_FINISH_UPGRADE, [this] { view.maskLayer().hideTutorialArrow(); });

    TutorialPoseLayer& pose = view.poseLayer();
    listen(pose.tapped, [this, &pose] {
        if (pose.isAnimating()) return;
        pose.hide(connections_, [this, &pose] {
            pose.setVisible(false);
            dispatch(TutorialTriggerEvent::POSE_LAYER_TRIGGERED);
        });
    });
}
