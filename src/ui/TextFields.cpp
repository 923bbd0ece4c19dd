/*
 * Passes text settings to the renderer and keeps an input's hint apart from what was typed. The
 * hint is stored as ordinary text in the input, so setText(), text() and the focus methods compare
 * with hint_ to recognise it.
 */
#include "ui/TextFields.h"

#include <algorithm>

void MPTextField::setFormat(const MPTextFormat& format) {
    format.applyTo(textRenderer());
    invalidate();
}
void MPTextField::setWordWrap(bool wrap) {
    textRenderer().setWordWrap(wrap);
    textRenderer().setLeavesNoRest(wrap);
    invalidate();
}
void MPTextField::setMaxWidth(double width) {
    // Callers subtract margins from a width, which can fall below zero in a narrow bar.
    textRenderer().setMaxWidth(std::max(0.0, width));
    invalidate();
}
void MPTextField::onTouch(const velum::TouchEvent& event) {
    if (event.isTapOn(*this)) tapped.dispatch();
}

std::shared_ptr<velum::TextRenderer> makeAutoSizingTextRenderer() {
    auto renderer = std::make_shared<velum::TextRenderer>();
    renderer->setWordWrap(true);
    renderer->setShrinksToOneLine(true);
    return renderer;
}

AutoSizingTextField::AutoSizingTextField() {
    setTextRenderer(makeAutoSizingTextRenderer());
}

void MPTextInput::setFormat(const velum::ElementFormat& format) {
    format_ = format;
    // Setting the text again applies the new format; rawText() is used because text() would give
    // "" for a hint and wipe it.
    setText(rawText());
}
void MPTextInput::setText(std::string text) {
    // A hint is paler than what somebody has written.
    velum::ElementFormat shown = format_;
    if (!text.empty() && text == hint_) shown.color = 0x8C8478;
    TextInput::setFormat(shown);
    TextInput::setText(std::move(text));
}
void MPTextInput::setDefaultText(std::string hint) {
    hint_ = std::move(hint);
    setText(hint_);
}
std::string MPTextInput::text() const {
    // Typed text that equals the hint also counts as empty.
    return rawText() == hint_ ? "" : rawText();
}
void MPTextInput::focusIn() {
    if (rawText() == hint_) setText("");
    TextInput::focusIn();
}
void MPTextInput::focusOut() {
    if (text().empty()) setText(hint_);
    TextInput::focusOut();
}
