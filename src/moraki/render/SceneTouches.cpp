#include "moraki/render/SceneTouches.h"

#include "moraki/BaseInteract.h"
#include "platform/NativeStage.h"
#include "velum/Velum.h"

using platform::Gesture;

SceneTouches::SceneTouches(BaseInteract& interact, velum::Velum& velum) {
    interact.meets = [&velum](Point at) {
        using Meets = BaseInteract::Meets;
        velum::DisplayObject* part = velum.stage().touchTarget(at);
        if (part == &velum.stage()) return Meets::scene;
        return part && part->nearest<SceneSign>() ? Meets::sign : Meets::interface;
    };
    interact.setInterfaceTouchable = [&velum](bool touchable) { velum.stage().setTouchable(touchable); };

    platform::NativeStage& window = platform::theStage();
    interact.dragThreshold = window.dragThreshold();
    interact.slipOfATap = velum::Stage::slipOfATap;
    connections_ += window.mouseDown.add([&interact](Point) { interact.pointerDown(); });
    connections_ += window.mouseMove.add([&interact](Point at) { interact.pointerMoved(at); });
    connections_ += window.mouseUp.add([&interact](Point) { interact.pointerUp(); });
    // The pointer's taps are told above. What another finger began on only the stage knows.
    connections_ += velum.stage().touched().add([&interact, &velum](const velum::TouchEvent& event) {
        const velum::Touch& tap = event.first();
        if (tap.id != 0 && tap.target.get() == &velum.stage() && event.isTapOn(velum.stage()))
            interact.furtherTap(velum.toPixels(tap.position));
    });
    connections_ += window.touchesLost.add([&interact] { interact.pointerLost(); });
    connections_ += window.gesture.add([&interact](const Gesture& gesture) {
        switch (gesture.kind) {
            case Gesture::Kind::panMove:
                break;
            case Gesture::Kind::panEnd:
                return interact.panEnded(gesture.velocity);
            case Gesture::Kind::pinchMove:
                return interact.pinchMoved(gesture.position, gesture.velocity.y, gesture.wheelSteps != 0,
                                           gesture.hasPointer);
            case Gesture::Kind::pinchEnd:
                return interact.pinchEnded();
        }
    });
}
