#include "game/army/UpgradeStatWindow.h"

#include <algorithm>

#include "base/DateTimeUtil.h"
#include "base/i18n.h"
#include "data/SpecificInfo.h"
#include "data/TypeIds.h"
#include "game/army/ArmyCommands.h"

using namespace UIComponentFactory;

void UpgradeStatWindow::initLayout() {
    GenericWindow::initLayout();
    const StatIdentity& stat = statIdentity();
    // Some heroes shoot several rockets at once.
    const bool isSalvo = stat == StatIdentity{1, 6, StatOwnerType::HERO};
    const std::string name = i18n(isSalvo ? "ui.common.attributes.damageperburst"
                                          : "domain.stats." + std::to_string(stat.statId) + ".name");
    const auto kind = determineTypeById(stat.statId);
    setHeader(name);
    row_ = add<ProgressSpecificInfoView>(
        ProgressSpecificInfoView::Look{.name = name,
                                       .iconAssetId = kind ? std::string(nameOf(*kind).assetId) : "",
                                       .nameWidth = 270,
                                       .barWidth = 460});
    duration_ = add<DurationView>();
    upgrade_ =
        createAndAddButton<LargeButton>(*this, {.width = 265, .color = Colors::green, .iconAssetId = "Ore"});
    upgrade_->setName("upgrade");
}

void UpgradeStatWindow::updateWithData(const Comparison& values, double seconds, int cost) {
    row_->updateWithComparisonInfo(values);
    duration_->setText(DateTimeUtil::getCompactUserFriendlyTime(seconds * 1000));
    upgrade_->setLabel(std::to_string(cost));
    validateLayout();
}

void UpgradeStatWindow::drawLayout() {
    GenericWindow::drawLayout();
    row_->setPosition(26, 88);
    duration_->setPosition((windowWidthDp() - duration_->width()) / 2, 136);
    upgrade_->setPosition((windowWidthDp() - upgrade_->width()) / 2,
                          windowHeightDp() - upgrade_->height() / 2 - 14);
}

void UpgradeStatWindowMediator::start() {
    GenericWindowMediator::start();
    const StatIdentity stat = view.statIdentity();
    const BaseStatDIO* type = stats->getStatDIOByIdentity(stat);
    const PerLevel* values = stats->getStatValues(stat);
    if (!type || !values) return closeWindow();
    const int level = stats->getStatLevel(stat), next = std::min(level + 1, type->maxLevel);
    view.updateWithData({(*values)[level], (*values)[next], (*values)[type->maxLevel], {}, {}, {}},
                        type->upgradeDurationPerLevelInSecs[next],
                        static_cast<int>(type->upgradeCostsPerLevel[next]));
    listen(view.agreeingButton()->triggered, [this, stat, &events = *bus] {
        closeWindow();
        events.dispatch(UpgradeStatEvent::START_UPGRADE, {stat});
    });
    listen(UpgradeStatEvent::CONFIRM_UPGRADE, [this] { closeWindow(); });
}
