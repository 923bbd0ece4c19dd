/*
 * Shows gold and gems in one row and gives full-screen windows a footer to hold it. The mediator
 * reads the amounts from UserInfo at the start and again on each event it listens for, then hands
 * them to the panel. The panel lays out its row from left to right, and the window centres it by
 * the width() that results.
 */
#include "ui/windows/ResourcesWindow.h"

#include "base/NumberUtil.h"
#include "base/Numbers.h"
#include "services/AlignmentUtil.h"
#include "services/AssetRepository.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"

using namespace AlignmentUtil;
namespace Row = Layout::Resources;

ResourcesPanel::ResourcesPanel() {
    const auto addAmount = [this] {
        return UIComponentFactory::createAndAddTextField(
            *this, velum::unset,
            getTextFormat(Row::text, velum::TextAlign::right, 0xFFFFFF, TextFormats::CAPTION_FILTERS));
    };
    const auto addIcon = [this](const char* assetId, double height) {
        auto icon = addChild(getDisplayObject(assetId));
        // Counts on the icon arriving unscaled: one 80 high that should be 20 gets a scale of
        // 0.25.
        icon->setScale(height / icon->height());
        return icon;
    };
    gold_ = addAmount();
    goldIcon_ = addIcon("Ore", Row::goldIcon);
    gems_ = addAmount();
    gemIcon_ = addIcon("MFDiamond", Row::gemIcon);
    validateLayout();
}
void ResourcesPanel::updateWithResourceInfo(int gemAmount, int goldAmount) {
    gold_->setText(std::to_string(goldAmount));
    gems_->setText(std::to_string(gemAmount));
    validateLayout();
}
double ResourcesPanel::width() const {
    // The gem icon ends the row, so its right edge is the width. It is only right after
    // drawLayout() has placed the icon.
    return gemIcon_->x() + gemIcon_->width();
}
void ResourcesPanel::drawLayout() {
    // The order matters, as each part is placed against the one before it. The gold amount is the
    // fixed start of the chain.
    alignRightOf(*goldIcon_, *gold_, Row::gap);
    alignRightOf(*gems_, *goldIcon_, Row::between);
    alignRightOf(*gemIcon_, *gems_, Row::gap);
    for (const auto& icon : {goldIcon_, gemIcon_}) alignMiddleYAxisOf(*icon, *gold_);
}

void ResourcesPanelMediator::start() {
    const auto refresh = [this] {
        // Gems come first. Both are plain integers, so swapped arguments would still compile.
        view.updateWithResourceInfo(user->gemAmount, user->getPrimaryResourceAmount());
    };
    for (const EventType<>& news :
         {ModelUpdateEvent::RESOURCES_UPDATED, ModelUpdateEvent::HARD_CURRENCY_AMOUNT_UPDATED,
          ModelUpdateEvent::RESOURCE_CAPACITY_UPDATED})
        listen(news, refresh);
    // Fills the row at once; otherwise it would stay empty until the first of these events.
    refresh();
}

void FullScreenWithResourcesWindow::initLayout() {
    GenericWindow::initLayout();
    resources_ = add<ResourcesPanel>();
}
std::shared_ptr<velum::DisplayObject> FullScreenWithResourcesWindow::createBackground() {
    // The base's initLayout() calls this before resources_ exists, so it may use only the params
    // and constants. With a content bottom of 700 and a field starting at 50, the field is 650
    // high.
    return std::make_shared<WindowBackground>(
        windowWidthDp(), windowHeightDp(), contentBottom() - Layout::Window::fieldY, Layout::Window::fieldY);
}
void FullScreenWithResourcesWindow::drawLayout() {
    GenericWindow::drawLayout();
    resources_->setPosition(half(windowWidthDp() - resources_->width()),
                            windowHeightDp() - Layout::Window::resourcesBottom);
}
