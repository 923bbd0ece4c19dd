#pragma once

#include <vector>

#include "game/army/HeroWindows.h"

// --- Who leads the army, and what goes along

class HeadquartersWindow;
struct HeadquartersWindowParams : FullScreenWindowParamsOf<HeadquartersWindow, HeadquartersWindowParams> {};

class HeadquartersWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

    MPList& heroList() const { return *list_; }
    void initializeHeroViews(std::vector<velum::ListCollection::Item> heroes);
    // The portrait of the hero, then the pictures of what is taken along; "" is an empty place.
    void updateWithActiveHeroBattleSetup(const std::string& portrait, const std::vector<std::string>& slots);
    Signal<std::size_t> slotTapped;

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::shared_ptr<MPList> list_;
    std::shared_ptr<FrameView> frame_;
    std::shared_ptr<velum::Container> setup_;
    Connections taps_;
};

class HeadquartersWindowMediator : public GenericWindowMediator<HeadquartersWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void fill();
    void updateSetup();
};

// --- What could go along in one of the places

class SelectAbilityWindow;
struct SelectAbilityWindowParams : WindowParamsOf<SelectAbilityWindow, SelectAbilityWindowParams> {
    explicit SelectAbilityWindowParams(int slotIndex)
        : WindowParamsOf<SelectAbilityWindow, SelectAbilityWindowParams>(748, 360), index(slotIndex) {}
    int index;
};

struct SelectAbilityEntry : velum::ListItem {
    wire::HeroSlotType slotType = wire::HeroSlotType::EMPTY;
    int id = 0;
    std::string portrait, name;
};

class SelectAbilityRenderer : public MPItemRenderer {
public:
    static constexpr double cellWidth = 112, cellHeight = 132;
    SelectAbilityRenderer();
    void setData(Item item) override;

private:
    std::shared_ptr<GenericSlotView> slot_;
    std::shared_ptr<AutoSizingTextField> name_;
};

class SelectAbilityWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;
    int index() const { return static_cast<const SelectAbilityWindowParams*>(windowParams())->index; }
    MPList& abilityList() const { return *list_; }
    void initializeAbilityViews(std::vector<velum::ListCollection::Item> abilities);

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::shared_ptr<MPList> list_;
};

class SelectAbilityWindowMediator : public GenericWindowMediator<SelectAbilityWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;
};
