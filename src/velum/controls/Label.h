#pragma once

#include "velum/TextRenderer.h"
#include "velum/Touch.h"
#include "velum/controls/Control.h"

namespace velum {

// A text. The theme says who draws it, unless the owner does.
class Label : public Control {
public:
    explicit Label(std::string text = {}) : text_(std::move(text)) {}

    const std::string& text() const { return text_; }
    void setText(std::string text);

    // What draws the text. It is made when first asked for; formats, alignment and filters are set on it.
    TextRenderer& textRenderer() const;
    void setTextRenderer(std::shared_ptr<TextRenderer> renderer);

    std::string_view shownText() const override { return text_; }
    void setEnabled(bool enabled) override;

protected:
    Size layOut() override;

private:
    std::string text_;
    mutable std::shared_ptr<TextRenderer> renderer_;
};

}  // namespace velum
