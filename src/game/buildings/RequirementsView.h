#pragma once

#include "data/CityRules.h"
#include "ui/MPSprite.h"

// What an improvement asks of the city, side by side: done is ticked off, and what is missing is red.
class RequirementsView : public MPSprite {
public:
    explicit RequirementsView(double width) : width_(width) {}

    void show(const CityRules::Requirements& requirements);

private:
    void addRow(const CityRules::Requirement& requirement, Point at, double width);

    double width_;
};
