#include "game/army/UpgradableStatView.h"

#include "base/DateTimeUtil.h"
#include "base/Text.h"
#include "base/i18n.h"
#include "game/army/ArmyCommands.h"
#include "game/army/UpgradeStatWindow.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "ui/UIComponentFactory.h"

using namespace UIComponentFactory;
using CityRules::Need;

// --- UpgradableStatView

UpgradableStatView::UpgradableStatView(const StatIdentity& statIdentity, const std::string& iconAssetId,
                                       const std::string& statName, double progressBarWidth)
    : statIdentity_(statIdentity),
      barWidth_(progressBarWidth),
      row_(add<ProgressSpecificInfoView>(ProgressSpecificInfoView::Look{
          .name = statName, .iconAssetId = iconAssetId, .barWidth = progressBarWidth})),
      upgrade_(createAndAddButton<StatButton>(
          *this, {.width = 46, .color = 0x97D637, .iconAssetId = "UpgradeWhite"})),
      speedUp_(
          createAndAddButton<StatButton>(*this, {.width = 46, .color = 0xF975F0, .iconAssetId = "SpeedUp"})),
      remaining_(createAndAddAutoSizingTextField(
          *this, 150, getTextFormat(16, velum::TextAlign::left, 0xFFFFFF, TextFormats::CAPTION_FILTERS))) {
    upgrade_->setName("train");
    speedUp_->setName("speedUp");
    updateViewVisibility(false, false);
}

void UpgradableStatView::updateWithComparisonInfo(const Comparison& values, bool isAtLimit) {
    value_ = values.current;
    row_->updateWithComparisonInfo(values);
    // Grey, but still to be tapped: then it says why.
    upgrade_->setFilter(isAtLimit ? getGrayscaleFilter() : nullptr);
}

void UpgradableStatView::updateWithData(double completed, double totalTime, double remaining) {
    constexpr double hour = 3'600'000;
    MPProgressBarWithLabel& bar = row_->nextLevelProgressBar();
    bar.updateMinMax(0, totalTime);
    bar.progressBar().setValue(completed);
    bar.backProgressBar().setValue(completed);
    remaining_->setText(remaining > hour ? DateTimeUtil::getUserFriendlyTimeWithoutSeconds(remaining)
                                         : DateTimeUtil::getUserFriendlyTime(remaining));
}

void UpgradableStatView::updateViewVisibility(bool upgradeInProgress, bool shouldShine) {
    MPProgressBarWithLabel& bar = row_->nextLevelProgressBar();
    if (upgradeInProgress) bar.label().setText(decimalText(value_));
    if (shouldShine && bar.progressBar().isVisible() == upgradeInProgress) bar.flash(0.4);
    bar.progressBar().setVisible(!upgradeInProgress);
    remaining_->setVisible(upgradeInProgress);
    row_->setNameOffsetY(upgradeInProgress ? -8 : 0);  // above the time
    speedUp_->setVisible(upgradeInProgress && !isDisabled_);
    upgrade_->setVisible(!upgradeInProgress && !isDisabled_);
    bar.updateFillSkinColor(ProgressSpecificInfoView::CURRENT_LEVEL_PROGRESS_COLOR,
                            upgradeInProgress ? ProgressSpecificInfoView::UPGRADE_PROGRESS_COLOR
                                              : ProgressSpecificInfoView::NEXT_LEVEL_PROGRESS_COLOR);
    validateLayout();
}

void UpgradableStatView::disableUpgrade() {
    isDisabled_ = true;
    upgrade_->setVisible(false);
    speedUp_->setVisible(false);
}

void UpgradableStatView::drawLayout() {
    for (const auto& button : {upgrade_, speedUp_}) button->setPosition(barWidth_ + 56, -5);
    remaining_->setPosition(62, 12);
}

// --- UpgradableStatViewMediator

void UpgradableStatViewMediator::start() {
    listen(view.upgradeButton().triggered, [this] { upgrade(); });
    listen(view.speedUpButton().triggered,
           [this] { dispatch(UpgradeStatEvent::PROMPT_FINISH_UPGRADE, {view.statIdentity()}); });
    listen(ModelUpdateEvent::STAT_UPGRADE_JOBS_UPDATED, [this] { updateJob(true); });
    listen(GameTickEvent::TICK, [this] { updateProgress(); });
    updateStat();
    updateJob(false);
}

std::optional<Need> UpgradableStatViewMediator::obstacle() const {
    const auto missing = CityRules::firstObstacle(stats->trainingRequirements(view.statIdentity()));
    return missing ? std::optional(missing->need) : std::nullopt;
}

void UpgradableStatViewMediator::updateStat() {
    const BaseStatDIO* type = stats->getStatDIOByIdentity(view.statIdentity());
    const PerLevel* values = stats->getStatValues(view.statIdentity());
    if (!type || !values) return view.disableUpgrade();
    const int level = stats->getStatLevel(view.statIdentity());
    const double current = (*values)[level];
    const std::optional<Need> obstacle = this->obstacle();
    view.updateWithComparisonInfo({current, current, (*values)[type->maxLevel], {}, {}, {}},
                                  obstacle == Need::building);
    if (obstacle == Need::nextLevel || obstacle == Need::owner) view.disableUpgrade();
}

void UpgradableStatViewMediator::updateJob(bool shouldShine) {
    const bool isTrained = stats->getUpgradeJobByStatIdentity(view.statIdentity()) != nullptr;
    view.updateViewVisibility(isTrained, shouldShine);
    if (isTrained)
        updateProgress();
    else
        updateStat();
}

void UpgradableStatViewMediator::updateProgress() {
    if (const StatUpgradeJob* job = stats->getUpgradeJobByStatIdentity(view.statIdentity()))
        view.updateWithData(job->time.done(), job->time.originalDuration, job->time.remaining());
}

void UpgradableStatViewMediator::upgrade() {
    const std::optional<Need> obstacle = this->obstacle();
    if (!obstacle) return showWindow<UpgradeStatWindowParams>(*bus, view.statIdentity());
    const std::string why = obstacle == Need::building
                                ? "upgrade." + std::to_string(view.statIdentity().ownerType)
                                : "nomoreupgrade";
    dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.window.herodetails.error." + why)});
}
