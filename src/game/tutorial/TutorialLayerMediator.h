#pragma once

#include "context/Mediator.h"
#include "ui/layers/TutorialLayer.h"

class TutorialLayerMediator : public Mediator<TutorialLayer> {
public:
    using Mediator::Mediator;
    void start() override;
};
