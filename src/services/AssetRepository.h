#pragma once

#include <memory>
#include <string>

#include "velum/DisplayObject.h"
#include "velum/Image.h"

// A new picture of that name, from any atlas. What is missing shows as a small square of 2 by 2 units, with a
// line in the log. A skin has a name of its own: the picture's, followed by "Scale3" or "Scale9".
std::shared_ptr<velum::DisplayObject> getDisplayObject(const std::string& assetId);
// The skin that stretches one way, or both, without distorting its borders.
std::shared_ptr<velum::DisplayObject> getScale3DisplayObject(const std::string& assetId);
std::shared_ptr<velum::DisplayObject> getScale9DisplayObject(const std::string& assetId);

// A picture that can be touched a little beyond its edges.
class InflatedBoundsImage : public velum::Image {
public:
    using Image::Image;
    void setPaddings(double left = 0, double right = 0, double top = 0, double bottom = 0);
    velum::DisplayObject* hitTest(Point local, bool forTouch) override;

private:
    double left_ = 0, right_ = 0, top_ = 0, bottom_ = 0;
};
