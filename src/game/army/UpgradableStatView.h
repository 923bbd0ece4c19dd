#pragma once

#include "context/Mediator.h"
#include "data/StatIdentity.h"
#include "game/army/StatManager.h"
#include "ui/InfoRows.h"
#include "ui/MPButton.h"

// A stat with its value, and a button that trains it. While it is trained, the bar shows how far that has
// come, the time that is left stands below the name, and the button buys the rest of it.
class UpgradableStatView : public MPSprite {
public:
    UpgradableStatView(const StatIdentity& statIdentity, const std::string& iconAssetId,
                       const std::string& statName, double progressBarWidth = 225);

    const StatIdentity& statIdentity() const { return statIdentity_; }
    MPButton& upgradeButton() const { return *upgrade_; }
    MPButton& speedUpButton() const { return *speedUp_; }

    // At rest.
    void updateWithComparisonInfo(const Comparison& values, bool isAtLimit);
    // In training. Milliseconds.
    void updateWithData(double completed, double totalTime, double remaining);
    void updateViewVisibility(bool upgradeInProgress, bool shouldShine);
    void disableUpgrade();  // no buttons at all

protected:
    void drawLayout() override;

private:
    StatIdentity statIdentity_;
    double barWidth_, value_ = 0;
    bool isDisabled_ = false;
    std::shared_ptr<ProgressSpecificInfoView> row_;
    std::shared_ptr<MPButton> upgrade_, speedUp_;
    std::shared_ptr<AutoSizingTextField> remaining_;
};

class UpgradableStatViewMediator : public Mediator<UpgradableStatView> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void updateStat();
    void updateJob(bool shouldShine);
    void updateProgress();
    void upgrade();
    std::optional<CityRules::Need> obstacle() const;  // to the next level

    Needs<StatManager> stats{this};
};
