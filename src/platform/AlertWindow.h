#pragma once

#include <memory>
#include <vector>

#include "platform/Alert.h"
#include "platform/Gestures.h"
#include "platform/ScreenPicture.h"

namespace platform {

// How an alert looks and what a touch does to it.
class AlertWindow {
public:
    AlertWindow(const Alert& alert, OwnedCall<int> pressed) : alert_(alert), pressed_(std::move(pressed)) {}

    const Alert& alert() const { return alert_; }
    const OwnedCall<int>& pressed() const { return pressed_; }

    // The button that this touch has pressed, or -1.
    int touched(const Touch& touch);
    void draw(Size screen);
    // They are painted anew when they are next drawn.
    void forgetPictures();

private:
    void layOut(Size screen);
    Picture paint() const;
    int buttonAt(Point position) const;

    Alert alert_;
    OwnedCall<int> pressed_;
    Size laidOutFor_;
    double scale_ = 1;
    Rect place_;  // of the picture: the panel, its shadow and its buttons
    Rect panel_;
    double titleHeight_ = 0;
    std::vector<Rect> buttons_;
    std::vector<std::string_view> titleLines_, messageLines_;
    int held_ = -1;    // the button on which a finger has come down
    int finger_ = -1;  // which one, as long as it stays
    bool heldIsUnderFinger_ = false;
    std::unique_ptr<ScreenPicture> dim_;      // over all that lies behind
    std::unique_ptr<ScreenPicture> picture_;  // none while it looks old
};

// The one that is open, or none.
AlertWindow* openAlert();

}  // namespace platform
