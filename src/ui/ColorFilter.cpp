#include "ui/ColorFilter.h"

#include "velum/Velum.h"

void flash(const std::shared_ptr<velum::DisplayObject>& part, double seconds, double after) {
    const auto light = std::make_shared<ColorFilter>();
    part->setFilter(light);
    velum::theJuggler()
        .tween(light, seconds)
        .to<&ColorFilter::brightness, &ColorFilter::setBrightness>(0.6)
        .after(after)
        .repeat(2, true)
        .onEnd(*part, [&part = *part] { part.setFilter(nullptr); });
}
