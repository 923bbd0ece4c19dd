#include "ui/Tint.h"

#include "velum/Image.h"
#include "velum/controls/SlicedImage.h"

void tint(velum::DisplayObject& picture, std::uint32_t color) {
    if (auto* image = dynamic_cast<velum::Image*>(&picture)) image->setColor(color);
    if (auto* sliced = dynamic_cast<velum::SlicedImage*>(&picture)) sliced->setColor(color);
}
