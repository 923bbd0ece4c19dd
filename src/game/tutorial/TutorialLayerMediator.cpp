#include "game/tutorial/TutorialLayerMediator.h"

#include "game/buildings/BuildingCommands.h"
#include "game/tutorial/TutorialEvents.h"

void TutorialLayerMediator::start() {
    listen(TutorialUpdateLayerEvent::UPDATE_LAYER, [this](const TutorialUpdateLayerEvent& event) {
        if (event.tutorial) showStep(*event.tutorial->currentStepId);
    });
    listen(TutorialMaskEvent::MASK, [this](const TutorialMaskEvent& event) {
        view.maskLayer().update(event.masked, event.arrow ? &*event.arrow : nullptr, event.force);
    });
    // The player has found the button that the arrow points at.
    listen(UpgradeBuildingEvent::PROMPT_FINISH_UPGRADE, [this] { view.maskLayer().hideTutorialArrow(); });

    TutorialPoseLayer& pose = view.poseLayer();
    listen(pose.tapped, [this, &pose] {
        if (pose.isAnimating()) return;
        pose.hide([this, &pose] {
            pose.setVisible(false);
            dispatch(TutorialTriggerEvent::POSE_LAYER_TRIGGERED);
        });
    });
}

void TutorialLayerMediator::showStep(int id) {
    const auto step = tutorials->steps.find(id);
    const auto pose = tutorials->poses.find(id);
    if (step == tutorials->steps.end() || pose == tutorials->poses.end()) return;
    const auto text = tutorials->i18nDict.find(id);
    view.poseLayer().show(pose->second,
                          *step->second.i18n && text != tutorials->i18nDict.end() ? text->second : "");
}
