#pragma once

#include "game/army/StatManager.h"
#include "game/windows/AbilitySlotView.h"
#include "ui/InfoRows.h"
#include "ui/Lists.h"
#include "ui/Slots.h"
#include "ui/windows/ResourcesWindow.h"

// --- All heroes there are

class HallOfHeroesWindow;
struct HallOfHeroesWindowParams : FullScreenWindowParamsOf<HallOfHeroesWindow, HallOfHeroesWindowParams> {};

struct HeroEntry : velum::ListItem {
    const HeroTypeDIO* heroDIO = nullptr;  // none: an empty card for one who may still come
    std::shared_ptr<HeroInfo> heroInfo;
    int levelsStillOpen = 0;  // of the stats of the hero and the abilities
    bool isChosen = false;    // in a golden frame
};

class HallOfHeroesHeroRenderer : public MPItemRenderer {
public:
    static constexpr double cardWidth = 235, cardHeight = 360;
    HallOfHeroesHeroRenderer();
    void setData(Item item) override;

protected:
    void drawLayout() override;

private:
    std::shared_ptr<velum::DisplayObject> frame_;
    std::shared_ptr<velum::Container> avatar_, corners_;  // of the one who is chosen
    std::shared_ptr<AutoSizingTextField> name_, alias_;
    std::shared_ptr<MarkerView> marker_;
};

// A row of such cards.
std::shared_ptr<MPList> createHeroList(double windowWidth);

// All heroes side by side, to choose, hire or train one.
class HallOfHeroesWindow : public FullScreenWithResourcesWindow {
public:
    using FullScreenWithResourcesWindow::FullScreenWithResourcesWindow;
    MPList& heroList() const { return *list_; }
    void initializeHeroViews(std::vector<velum::ListCollection::Item> heroes);

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::shared_ptr<MPList> list_;
    std::shared_ptr<velum::DisplayObject> infoFrame_;
    std::shared_ptr<MPTextField> info_;
};

class HallOfHeroesWindowMediator : public GenericWindowMediator<HallOfHeroesWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void fill();
    int levelsStillOpen(const HeroTypeDIO& type, const HeroInfo& hero) const;

    int hallLevel_ = 0;  // when the window opened

    Needs<DomainInfo> domain{this};
    Needs<CityInfo> city{this};
    Needs<StatManager> stats{this};
};

// --- One of them

class HeroDetailsWindow;
struct HeroDetailsWindowParams : FullScreenWindowParamsOf<HeroDetailsWindow, HeroDetailsWindowParams> {
    explicit HeroDetailsWindowParams(int id) : heroId(id) {}
    int heroId;
};

// Looks, powers and stats of a hero; one that the player lacks can be invited, or hired without training.
class HeroDetailsWindow : public FullScreenWithResourcesWindow {
public:
    using FullScreenWithResourcesWindow::FullScreenWithResourcesWindow;

    int selectedHeroId() const { return static_cast<const HeroDetailsWindowParams*>(windowParams())->heroId; }
    void updateWithHeroDIO(const HeroTypeDIO& type, const HeroInfo& hero, bool mayJoin);
    // Whether an ability can be used, trained or is being trained.
    struct AbilityState {
        bool isOpen = false;
        int levelsStillOpen = 0;
        const JobTime* training = nullptr;
    };
    void updateAbility(int abilityId, const AbilityState& state);

    MPButton& getHeroButton() const { return *get_.button; }
    MPButton& hireHeroButton() const { return *hire_.button; }
    velum::DisplayObject& towerPriorityView() const { return *towerPriority_; }
    Signal<const HeroAbilityTypeDIO&> abilityTapped;

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    struct Ability {
        int id;
        std::shared_ptr<BaseAbilitySlotView> slot;
        std::shared_ptr<MarkerView> marker;
        std::shared_ptr<velum::DisplayObject> clock;
    };
    // A way to win the hero, and what one has of it.
    struct Offer {
        std::shared_ptr<LargeButton> button;
        std::shared_ptr<MPTextField> promise;

        void setVisible(bool visible) const;
        void setPosition(double x, double y) const;
    };
    void addStats(const HeroTypeDIO& type);
    void addAbility(const HeroAbilityTypeDIO& ability, std::size_t count);
    Offer addOffer(const std::string& textKey, int price);

    std::shared_ptr<FrameView> powers_, stats_, descriptionFrame_;
    std::shared_ptr<velum::Container> avatar_, rows_;
    std::vector<Ability> abilities_;
    std::shared_ptr<velum::DisplayObject> towerPriority_, shadow_;
    std::shared_ptr<MPTextField> description_;
    Offer get_, hire_;
};

class HeroDetailsWindowMediator : public GenericWindowMediator<HeroDetailsWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void updateAbilities();
    void promptUnlock(const HeroTypeDIO& hero, bool isHiring);

    const HeroTypeDIO* type_ = nullptr;
    std::shared_ptr<HeroInfo> hero_;

    Needs<DomainInfo> domain{this};
    Needs<CityInfo> city{this};
    Needs<UserInfo> user{this};
    Needs<StatManager> stats{this};
};
