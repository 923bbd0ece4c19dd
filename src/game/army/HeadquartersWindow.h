#pragma once

#include "game/army/HeroSetupView.h"
#include "game/army/HeroWindows.h"

class HeadquartersWindow;
struct HeadquartersWindowParams : FullScreenWindowParamsOf<HeadquartersWindow, HeadquartersWindowParams> {
    // A new hero has come: the slots turn up one and all.
    explicit HeadquartersWindowParams(bool withAnimation = false) : startWithAnimation(withAnimation) {}
    bool startWithAnimation;
};

// Who leads the army, and what goes along.
class HeadquartersWindow : public GenericWindow {
public:
    explicit HeadquartersWindow(std::shared_ptr<const HeadquartersWindowParams> params)
        : GenericWindow(params), startWithAnimation_(params->startWithAnimation) {}

    MPList& heroList() const { return *list_; }
    void initializeHeroViews(std::vector<velum::ListCollection::Item> heroes);
    HeroSetupView& battleSetup() const { return *setup_; }
    void showPortrait(const std::string& assetId);  // of the hero who leads; "" if nobody does

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    bool startWithAnimation_;
    std::shared_ptr<MPList> list_;
    std::shared_ptr<velum::DisplayObject> frame_, portraitFrame_;
    std::shared_ptr<velum::Container> portrait_;
    std::shared_ptr<HeroSetupView> setup_;
};

class HeadquartersWindowMediator : public GenericWindowMediator<HeadquartersWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void fill();
    void choose(const HeroEntry& entry);

    Needs<HeroManager> heroes{this};
    Needs<CityInfo> city{this};
    Needs<DomainInfo> domain{this};
};
