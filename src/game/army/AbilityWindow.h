#pragma once

#include "game/army/StatManager.h"
#include "ui/InfoRows.h"
#include "ui/windows/GenericWindow.h"

class DomainInfo;
struct CityInfo;

// The root of the text keys of a troop, a spell, a hero or an ability.
std::string textKeyOf(const StatIdentity& owner);

class AbilityWindow;
struct AbilityWindowParams : WindowParamsOf<AbilityWindow, AbilityWindowParams> {
    explicit AbilityWindowParams(const StatIdentity& ofWhom, int level = 1, bool inSchool = false);
    StatIdentity owner;  // of no stat in particular
    int abilityLevel;    // for values that nobody trains
    bool isInSchool;     // a troop or a spell whose school has opened it
};
// As a school does: it stands high, so that the school can still be seen below.
void showInSchool(EventBus& bus, const StatIdentity& owner, int level);

// What a troop, a spell or a hero's ability does. What gets better by training has a button for it.
class AbilityWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

    const AbilityWindowParams& params() const {
        return static_cast<const AbilityWindowParams&>(*windowParams());
    }
    void showPortrait(const std::string& assetId);
    void removeRows();
    velum::DisplayObject& addStat(int statId, const std::string& icon, const std::string& nameKey);
    velum::DisplayObject& addValue(const std::string& icon, const std::string& nameKey, double value);

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    velum::DisplayObject& addRow(std::shared_ptr<velum::DisplayObject> row, double height);

    std::shared_ptr<velum::DisplayObject> frame_, shadow_;  // abilities have no shadow
    std::shared_ptr<FrameView> stats_;
    std::shared_ptr<velum::Container> portrait_, rows_;
    std::shared_ptr<MPTextField> description_;
    double nextRow_ = 0;
    bool isBesideLast_ = false;  // where the next short value goes, if two share a line
};

class AbilityWindowMediator : public GenericWindowMediator<AbilityWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void fill();
    int level() const;
    void showInfos(const AbilitySpecificInfoMap& infos);
    void showTroop(const TroopTypeDIO& troop);

    Needs<DomainInfo> domain{this};
    Needs<CityInfo> city{this};
};
