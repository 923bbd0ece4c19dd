/*
 * Builds what windows share: background, header, close button, titled frames, the 4 to 3
 * full-screen size and tabs. The mediator's start() calls init(), which runs the virtual
 * initLayout() to create the children; placing them is left to drawLayout(), which works from
 * their current sizes. A tab button only reports its index through tabChosen, and the panels
 * change when activateTab() is called with it.
 */
#include "ui/windows/GenericWindow.h"

#include <algorithm>

#include "base/Numbers.h"
#include "services/AssetRepository.h"
#include "ui/Layout.h"
#include "velum/Velum.h"

namespace Window = Layout::Window;

WindowBackground::WindowBackground(double width, double height, double fieldHeight, double fieldY) {
    body_ = addChild(getScale9DisplayObject("WindowBg"));
    field_ = addChild(getScale9DisplayObject("WindowFg"));
    updateBg(width, height, fieldHeight, fieldY);
}
void WindowBackground::updateBg(double width, double height, double fieldHeight, double fieldY) {
    body_->setWidth(width);
    body_->setHeight(height);
    field_->setPosition(Window::rim, fieldY);
    field_->setWidth(width - 2 * Window::rim);
    field_->setHeight(fieldHeight);
}

FrameView::FrameView(double width, double height, const std::string& title) {
    frame_ = addChild(getScale9DisplayObject("FSLineFrame"));
    frame_->setWidth(width);
    frame_->setHeight(height);
    label_ = UIComponentFactory::createAndAddAutoSizingTextField(
        *this, velum::unset,
        getTextFormat(Window::frameText, velum::TextAlign::left, 0x000000, {{.color = 0xFFFBED, .blur = 8}}),
        title);
    validateLayout();
}
void FrameView::updateLabel(const std::string& title) {
    label_->setText(title);
    validateLayout();
}
void FrameView::drawLayout() {
    // The limit comes first because the centring reads the label's width, which the limit can
    // change. A label 100 wide in a frame of 300 starts at 100.
    label_->setMaxWidth(frame_->width() - 2 * Window::frameCorner);
    label_->setPosition(half(frame_->width() - label_->width()), frame_->y() - Window::frameOverlap);
}

namespace {
const MPTextFormat& headerFormat(double size) {
    return getCaptionTextFormat(size, velum::TextAlign::center, 0xFFFFFF, TextFormats::CAPTION_FILTERS);
}
}  // namespace

void GenericWindow::init() {
    initLayout();
    // Runs after a derived initLayout() has added its content, so that nothing added there covers
    // the button.
    if (closeButton_) setChildIndex(*closeButton_, numChildren() - 1);
}

void GenericWindow::initLayout() {
    background_ = createBackground();
    if (background_) addChild(background_);
    header_ = UIComponentFactory::createAndAddAutoSizingTextField(*this, velum::unset,
                                                                  headerFormat(Window::headerText));
    header_->creationComplete.add([this] { validateLayout(); });
    if (params_->closeButtonEnabled)
        closeButton_ = add<MPRigidButton>("WindowCloseButton", "WindowCloseButton");
}

std::shared_ptr<velum::DisplayObject> GenericWindow::createBackground() {
    return std::make_shared<WindowBackground>(windowWidthDp(), windowHeightDp(),
                                              windowHeightDp() - Window::fieldY - Window::footer,
                                              Window::fieldY);
}
void GenericWindow::setHeader(const std::string& text) {
    header_->setText(text);
}
void GenericWindow::setHeaderSize(double size) {
    header_->setFormat(headerFormat(size));
}

void GenericWindow::drawLayout() {
    double side = Window::closeRight;
    if (closeButton_) {
        side += closeButton_->width();
        closeButton_->setPosition(windowWidthDp() - side, Window::closeY);
    }
    // The header is centred, so what the button takes on the right is kept free on the left too.
    // With a side of 50 and a gap of 5, a window of 400 leaves 290 for the text.
    header_->setMaxWidth(windowWidthDp() - 2 * (side + Window::headerGap));
    header_->setPosition(half(windowWidthDp() - header_->width()),
                         Window::headerMiddle - half(header_->height()));
}

FullScreenSize FullScreenSize::ofStage() {
    const velum::Stage& stage = velum::theVelum().stage();
    // The tighter side decides. A stage of 1280 by 720 gives min(720, 960) = 720 and so 954 by
    // 712; one of 800 by 1000 gives 600 and so 794 by 592.
    const double height = std::min(stage.stageHeight(), stage.stageWidth() * 3 / 4);
    return {4 * height / 3 - 6, height - 8};
}

std::size_t ButtonTabbedWindow::addTab(velum::Container& parent, const std::string& label,
                                       std::shared_ptr<MPSprite> panel, Point panelPosition,
                                       double buttonWidth, const MPTextFormat* format,
                                       const MPTextFormat* selectedFormat) {
    // The index is taken before the tab is stored and is captured by its button. It stays right
    // because tabs are only ever appended.
    const std::size_t index = tabs_.size();
    auto button = UIComponentFactory::createAndAddTabButton(parent, buttonWidth, ButtonSkins::tab, label,
                                                            format, selectedFormat);
    button->triggered.add([this, index] { tabChosen.dispatch(index); });
    panel->setVisible(false);
    panel->setPosition(panelPosition.x, panelPosition.y);
    parent.addChild(panel);
    tabs_.push_back({std::move(button), std::move(panel)});
    return index;
}
void ButtonTabbedWindow::activateTab(std::size_t index) {
    // The value none is beyond any size, so it is turned away here too: once a tab is active,
    // another can replace it, but none cannot be restored.
    if (index >= tabs_.size() || index == active_) return;
    active_ = index;
    for (std::size_t i = 0; i < tabs_.size(); ++i) {
        tabs_[i].button->setSelected(i == index);
        tabs_[i].panel->setVisible(i == index);
    }
}
