#include "ui/layers/Tooltip.h"

#include <numbers>

#include "base/Numbers.h"
#include "base/i18n.h"
#include "data/DomainInfo.h"
#include "platform/NativeStage.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "state/UserInfo.h"
#include "ui/Layout.h"
#include "ui/StageCover.h"
#include "velum/Velum.h"

namespace Box = Layout::Tooltip;

BaseTooltip::BaseTooltip(const Look& look) : look_(look) {
    box_ = addChild(getScale9DisplayObject("TooltipBg"));
    arrow_ = addChild(getDisplayObject("TooltipArrow"));
    arrowLength_ = arrow_->width();
    const auto addText = [&](double size, std::uint32_t color) {
        const MPTextFormat& format = getPaperTextFormat(size, velum::TextAlign::left, color);
        auto field = UIComponentFactory::createAndAddTextField(*this, look.width - Box::textInset, format);
        field->setWordWrap(true);
        return field;
    };
    header_ = addText(Box::headerText, 0x747474);
    line_ = addText(Box::text, 0x1D1D1D);
    text_ = addText(Box::text, 0x1D1D1D);
    validateLayout();
}

void BaseTooltip::setText(const std::string& header, const std::string& text, const std::string& line) {
    header_->setText(header);
    line_->setText(line);
    text_->setText(text);
    validateLayout();
}

void BaseTooltip::drawLayout() {
    setVisible(text_->height() > 0);
    if (look_.autoSize && text_->height() > 0) sizeToTexts();
    box_->setWidth(look_.width);
    box_->setHeight(look_.height);
    double top = Box::top;
    for (const auto& field : {header_, line_, text_}) {
        field->setPosition(Box::left, top);
        if (field != line_ || !line_->text().empty()) top += field->height() + Box::gap;
    }
    placeArrow();
}

void BaseTooltip::sizeToTexts() {
    const double before = look_.height;
    look_.width = text_->width() + Box::sides;
    look_.height = header_->height() + text_->height() + Box::heights;
    if (!line_->text().empty()) look_.height += line_->height() + Box::lineGap;
    // The caller has put the lower edge where the arrow shall point; this makes room for the arrow, once.
    if (look_.arrow == Arrow::bottom && stage()) {
        const double room = movedUp_ ? 0 : arrowLength_;
        setY(y() + before - look_.height - room);
        movedUp_ = true;
    }
}

void BaseTooltip::moveLeft(double distance) {
    if (look_.arrowX != 0) look_.arrowX += distance;
    setX(x() - distance);
    validateLayout();
}

void BaseTooltip::placeArrow() {
    using std::numbers::pi;
    arrow_->setRotation(0);
    arrow_->setPivotX(0);
    arrow_->setPivotY(0);
    const double length = arrow_->width(), breadth = arrow_->height();
    const double middleX = look_.arrowX != 0 ? look_.arrowX : (look_.width - breadth) / 2;
    const double middleY = look_.arrowY != 0 ? look_.arrowY : (look_.height - breadth) / 2;
    // The picture points to the left. The pivot is the corner that becomes the top left one after the turn.
    const auto place = [&](double turn, Point pivot, double x, double y) {
        arrow_->setRotation(turn);
        arrow_->setPivotX(pivot.x);
        arrow_->setPivotY(pivot.y);
        arrow_->setPosition(toInt32(x), toInt32(y));
    };
    switch (look_.arrow) {
        case Arrow::left:
            return place(0, {0, 0}, Box::arrowOverlap - length, middleY);
        case Arrow::right:
            return place(pi, {length, breadth}, look_.width - Box::arrowOverlap, middleY);
        case Arrow::top:
            return place(pi / 2, {0, breadth}, middleX, Box::arrowOverlap - length);
        case Arrow::bottom:
            return place(-pi / 2, {length, 0}, middleX, look_.height - Box::arrowOverlap);
    }
}

void TooltipLayer::showTooltip(std::shared_ptr<BaseTooltip> tooltip, double x, double y) {
    clear();
    tooltip_ = std::move(tooltip);
    tooltip_->setPosition(x, y);
    addChild(tooltip_);
    tooltip_->validateLayout();
    const double beyond = x + tooltip_->width() + Box::fromEdge - stageSize().width;
    if (beyond > 0) tooltip_->moveLeft(beyond);
}
void TooltipLayer::clear() {
    if (tooltip_) removeChild(*tooltip_);
    tooltip_.reset();
}
velum::DisplayObject* TooltipLayer::hitTest(Point local, bool forTouch) {
    if (!tooltip_ || !tooltip_->isVisible()) return nullptr;
    if (!tooltip_->boundsThrough(tooltip_->transformation(this)).contains(local)) return nullptr;
    velum::DisplayObject* hit = Container::hitTest(local, forTouch);
    return hit ? hit : tooltip_.get();
}

void TooltipLayerMediator::start() {
    listen(TooltipEvent::SHOW_TOOLTIP, [this](const TooltipEvent& event) {
        playSFX("s_tap");
        view.showTooltip(event.tooltip, event.x, event.y);
    });
    listen(TooltipEvent::CLOSE_TOOLTIP, [this] { view.clear(); });
    listen(platform::theStage().mouseDown, [this](Point px) {
        if (!view.hitTest(px * (1 / velum::contentScaleFactor()), true)) view.clear();
    });
}

void LevelTooltipMediator::start() {
    view.setText(i18n1("ui.tooltip.mainframe.level.header", std::to_string(user->level)),
                 i18n("ui.tooltip.mainframe.level.desc"),
                 i18n2("ui.tooltip.mainframe.level.exp", std::to_string(toInt32(user->experiencePoints)),
                       std::to_string(toInt32(user->totalXPForLevel))));
}

void CupTooltipMediator::start() {
    const auto& titles = domain->titleVector();
    int fameForNext = 0;
    for (const TitleTypeDIO* title : titles)  // the last title has no next one, and shows its own
        if (title->id == user->titleId || title->id == user->titleId + 1)
            fameForNext = std::max(fameForNext, title->requiredFame);
    view.setText(
        i18n1("ui.tooltip.mainframe.fame.header", std::to_string(user->level)),
        i18n("ui.tooltip.mainframe.fame.desc"),
        i18n2("ui.tooltip.mainframe.fame.title", std::to_string(user->fame), std::to_string(fameForNext)));
}
