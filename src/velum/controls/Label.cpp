#include "velum/controls/Label.h"

#include "velum/controls/Theme.h"

namespace velum {

void Label::setText(std::string text) {
    if (text_ == text) return;
    text_ = std::move(text);
    if (renderer_) renderer_->setText(text_);
    invalidate();
}

TextRenderer& Label::textRenderer() const {
    if (!renderer_) const_cast<Label*>(this)->setTextRenderer(Theme::makeTextRenderer());
    return *renderer_;
}

void Label::setTextRenderer(std::shared_ptr<TextRenderer> renderer) {
    if (renderer_) removeChild(*renderer_);
    renderer_ = addChildAt(std::move(renderer), 0);
    renderer_->setText(text_);
    renderer_->setEnabled(isEnabled());
    invalidate();
}

void Label::setEnabled(bool enabled) {
    Control::setEnabled(enabled);
    if (renderer_) renderer_->setEnabled(enabled);
}

Size Label::layOut() {
    TextRenderer& renderer = textRenderer();
    renderer.setWidth(givenWidth());
    renderer.setHeight(givenHeight());
    return {renderer.width(), renderer.height()};
}

}  // namespace velum
