#pragma once

#include "game/army/HeroSetupView.h"
#include "ui/InfoRows.h"
#include "ui/windows/GenericWindow.h"

class HeroManager;
struct CityInfo;

class BattleSetupWindow;
struct BattleSetupWindowParams : FullScreenWindowParamsOf<BattleSetupWindow, BattleSetupWindowParams> {};

// The hero who leads: what he is able to, and what goes along. Nothing opens it: the game shows the
// HeadquartersWindow.
class BattleSetupWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

    void updateWithHero(const HeroTypeDIO& type, const HeroInfo& hero);
    Signal<const velum::DisplayObject&> towerPriorityTapped;

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::shared_ptr<FrameView> portraitFrame_, stats_, setupFrame_;
    std::shared_ptr<velum::Container> avatar_, rows_;
    std::shared_ptr<HeroSetupView> setup_;
};

class BattleSetupWindowMediator : public GenericWindowMediator<BattleSetupWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void fill();

    Needs<CityInfo> city{this};
    Needs<HeroManager> heroes{this};
};
