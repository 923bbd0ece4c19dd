#pragma once

#include <type_traits>

#include "context/Context.h"
#include "context/EventBus.h"
#include "state/InterfaceEvents.h"

struct VibrationEvent {
    double seconds = 0;

    static const EventType<VibrationEvent> VIBRATE;
};
inline constexpr EventType<VibrationEvent> VibrationEvent::VIBRATE{"vibrate"};

// The one way out of the scene: whatever happens there leaves through this.
class MorakiNotifier : public Service {
public:
    using Service::Service;

    template <class Payload>
    void notify(const EventType<Payload>& type, const std::type_identity_t<Payload>& payload = {}) {
        bus->dispatch(type, payload);
    }
    // A city's buildings are all there: the camera may fly in.
    void notifyForZoomToCity() { notify(BattleTransitionLayerEvent::CHECK_LAYER_FOR_ZOOM); }

    // The player is to feel it. Seconds.
    void vibrate(double seconds) { notify(VibrationEvent::VIBRATE, {seconds}); }

    // A developer looks at every hit and every healing. Nobody else pays for their reports.
    bool isWatched = false;

private:
    Needs<EventBus> bus{this};
};
