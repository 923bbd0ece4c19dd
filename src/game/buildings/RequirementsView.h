#pragma once

#include "data/CityRules.h"
#include "ui/MPButton.h"

// What a wish asks of the city, side by side: done is ticked off, and what is missing can be tapped, to be
// led there.
class RequirementsView : public MPSprite {
public:
    explicit RequirementsView(double width) : width_(width) {}

    void show(const CityRules::Requirements& requirements);
    Signal<const CityRules::Requirement&> missingTapped;

private:
    void addRow(const CityRules::Requirement& requirement, Point at, double width);

    double width_;
};
