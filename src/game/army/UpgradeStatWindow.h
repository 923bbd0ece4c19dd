#pragma once

#include "game/army/StatManager.h"
#include "game/windows/DurationView.h"
#include "ui/InfoRows.h"
#include "ui/windows/GenericWindow.h"

class UpgradeStatWindow;
struct UpgradeStatWindowParams : WindowParamsOf<UpgradeStatWindow, UpgradeStatWindowParams> {
    explicit UpgradeStatWindowParams(const StatIdentity& stat)
        : WindowParamsOf<UpgradeStatWindow, UpgradeStatWindowParams>(575, 246), statIdentity(stat) {}
    StatIdentity statIdentity;
};

// What the next level of a stat brings, how long it takes and what it costs.
class UpgradeStatWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

    const StatIdentity& statIdentity() const {
        return static_cast<const UpgradeStatWindowParams*>(windowParams())->statIdentity;
    }
    MPButton* agreeingButton() const override { return upgrade_.get(); }
    void updateWithData(const Comparison& values, double seconds, int cost);

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::shared_ptr<ProgressSpecificInfoView> row_;
    std::shared_ptr<DurationView> duration_;
    std::shared_ptr<LargeButton> upgrade_;
};

class UpgradeStatWindowMediator : public GenericWindowMediator<UpgradeStatWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    Needs<StatManager> stats{this};
};
