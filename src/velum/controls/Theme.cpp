#include "velum/controls/Theme.h"

namespace velum {
namespace {
Theme* inUse = nullptr;
}

Theme::~Theme() {
    if (inUse == this) inUse = nullptr;
}

void Theme::initialize(Control& control) const {
    for (const auto& give : initializers_) give(control);
}

Theme* Theme::current() {
    return inUse;
}
void Theme::use(Theme* theme) {
    inUse = theme;
}

std::shared_ptr<TextRenderer> Theme::makeTextRenderer() {
    return inUse ? inUse->textRenderer() : std::make_shared<TextRenderer>();
}

}  // namespace velum
