#pragma once

#include "base/Geometry.h"
#include "platform/Gl.h"

namespace platform {

// One picture drawn straight onto the screen, for what the system shows without any interface: the splash,
// alerts.
class ScreenPicture {
public:
    explicit ScreenPicture(const Picture& picture);
    ScreenPicture(const ScreenPicture&) = delete;
    ScreenPicture& operator=(const ScreenPicture&) = delete;
    ~ScreenPicture();

    Size size() const { return size_; }
    // `place` and the screen's size are px. Leaves the state that the interface leaves behind, too: blending
    // on, nothing bound, no vertex attribute enabled.
    void draw(const Rect& place, Size screen) const;

private:
    Size size_;
    GLuint texture_, program_;
};

}  // namespace platform
