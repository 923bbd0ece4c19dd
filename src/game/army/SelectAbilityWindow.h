#pragma once

#include "game/windows/AbilitySlotView.h"
#include "ui/Lists.h"
#include "ui/windows/GenericWindow.h"

class DomainInfo;
class HeroManager;
struct CityInfo;

class SelectAbilityWindow;
struct SelectAbilityWindowParams : WindowParamsOf<SelectAbilityWindow, SelectAbilityWindowParams> {
    SelectAbilityWindowParams(int slotIndex, int abilityId)
        : WindowParamsOf(748, 329), index(slotIndex), preSelectedAbilityId(abilityId) {
        closeButtonEnabled = false;
    }
    int index;
    int preSelectedAbilityId;  // what lies there now; 0 if nothing does
};

struct SelectAbilityEntry : velum::ListItem {
    AbilitySlot slot;
    bool isSelected = false;
};

class SelectAbilityRenderer : public MPItemRenderer {
public:
    SelectAbilityRenderer();
    void setData(Item item) override;

private:
    std::shared_ptr<HallOfHeroesAbilitySlotView> slot_;
    std::shared_ptr<AutoSizingTextField> name_;
};

// All that could go along in one of the hero's places. A tap beside them chooses nothing.
class SelectAbilityWindow : public GenericWindow {
public:
    explicit SelectAbilityWindow(std::shared_ptr<const SelectAbilityWindowParams> params)
        : GenericWindow(params), place_(std::move(params)) {}

    int index() const { return place_->index; }
    int preSelectedAbilityId() const { return place_->preSelectedAbilityId; }
    MPList& abilityList() const { return *list_; }
    void initializeAbilityViews(std::vector<velum::ListCollection::Item> abilities);
    Signal<> gapTapped;

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::shared_ptr<const SelectAbilityWindowParams> place_;
    std::shared_ptr<MPList> list_;
};

class SelectAbilityWindowMediator : public GenericWindowMediator<SelectAbilityWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    std::vector<velum::ListCollection::Item> entries() const;

    Needs<CityInfo> city{this};
    Needs<DomainInfo> domain{this};
    Needs<HeroManager> heroes{this};
};
