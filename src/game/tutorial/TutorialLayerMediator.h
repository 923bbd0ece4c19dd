#pragma once

#include "context/Mediator.h"
#include "game/tutorial/TutorialManager.h"
#include "ui/layers/TutorialLayer.h"

class TutorialLayerMediator : public Mediator<TutorialLayer> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void showStep(int id);

    Needs<TutorialManager> tutorials{this};
};
