#pragma once

#include "velum/ColorMatrixFilter.h"
#include "velum/DisplayObject.h"

// For flashes and tints. Writing the brightness takes an earlier tint away.
class ColorFilter : public velum::ColorMatrixFilter {
public:
    double brightness() const { return brightness_; }
    void setBrightness(double brightness) {  // −1 to 1
        brightness_ = brightness;
        reset();
        adjustBrightness(brightness);
    }
    std::uint32_t color() const { return color_; }
    void setColor(std::uint32_t color) {
        color_ = color;
        tint(color);
    }

private:
    double brightness_ = 0;
    std::uint32_t color_ = 0;
};

// Grows bright and then as it was, each in so many seconds.
void flash(const std::shared_ptr<velum::DisplayObject>& part, double seconds, double after = 0);
