#pragma once

#include "context/Mediator.h"
#include "ui/layers/RootScreen.h"

class CoreManager;

// Over a battle that is played again there is only the way home.
class ReplayUILayer : public UILayer {
public:
    MPButton& returnHomeButton() const { return *home_; }
    bool goBack() override;

protected:
    void initLayout() override;

private:
    std::shared_ptr<MPButton> home_;
};
class ReplayUILayerMediator : public Mediator<ReplayUILayer> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    Needs<CoreManager> scene{this};
};
