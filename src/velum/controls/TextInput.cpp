#include "velum/controls/TextInput.h"

#include <algorithm>
#include <vector>

#include "base/Text.h"
#include "base/TextSteps.h"
#include "platform/NativeStage.h"
#include "velum/Quad.h"
#include "velum/Velum.h"

namespace velum {
namespace {

constexpr double blinkSeconds = 0.5;
TextInput* focused = nullptr;

// "0-9 a" allows digits, the blank and "a". Only plain characters can be named.
bool isAllowed(std::string_view character, std::string_view allowed) {
    if (allowed.empty()) return true;
    if (character.size() != 1) return false;
    for (std::size_t i = 0; i < allowed.size(); ++i) {
        const bool isRange = i + 2 < allowed.size() && allowed[i + 1] == '-';
        const char last = isRange ? allowed[i + 2] : allowed[i];
        if (character[0] >= allowed[i] && character[0] <= last) return true;
        if (isRange) i += 2;
    }
    return false;
}

}  // namespace

TextInput::TextInput(bool multiline) : multiline_(multiline) {
    window_ = add<Container>();
    window_->setTouchable(false);
    marks_ = window_->add<Container>();
    renderer_ = window_->add<TextRenderer>();
    renderer_->setWordWrap(multiline);
    caretBar_ = window_->add<Quad>(2, 10, 0x222222);
    caretBar_->setVisible(false);
}
TextInput::~TextInput() {
    if (focused == this) focused = nullptr;
}

void TextInput::setText(std::string text) {
    if (text_ == text) return;
    text_ = std::move(text);
    moveCaret(text_.size());
    edited();
}
void TextInput::edited() {
    renderer_->setText(text_);
    invalidate();
    textChanged.dispatch();
}
void TextInput::setFormat(const ElementFormat& format) {
    renderer_->setElementFormat(format);
    renderer_->setDisabledElementFormat(format);
    static_cast<Quad&>(*caretBar_).setColor(format.color);
    invalidate();
}
void TextInput::setEnabled(bool enabled) {
    Control::setEnabled(enabled);
    if (!enabled) clearFocus();
}
void TextInput::setSkin(State state, std::shared_ptr<DisplayObject> skin) {
    skins_[static_cast<std::size_t>(state)] = std::move(skin);
    invalidate();
}

bool TextInput::hasFocus() const {
    return focused == this;
}

void TextInput::setFocus() {
    if (focused == this || !isEnabled() || !stage()) return;
    if (focused) focused->clearFocus();
    focused = this;
    moveCaret(text_.size());
    platform::NativeStage& native = platform::theStage();
    const Rect area = bounds(nullptr);
    const double px = contentScaleFactor();
    native.startTextInput({area.x * px, area.y * px, area.width * px, area.height * px});
    typing_ += native.mouseDown.add([this](Point at) {
        if (!touchArea().contains(globalToLocal(at * (1 / contentScaleFactor())))) clearFocus();
    });
    typing_ += native.textInput.add([this](const std::string& text) { typed(text); });
    typing_ += native.keyDown.add([this](platform::KeyEvent& event) {
        if (event.code == platform::Key::back) {
            event.stop();
            clearFocus();
            return cancelled.dispatch();
        }
        key(event);
        event.stop();
    });
    blink_ = theVelum().juggler().idleCall(blinkSeconds, *this, [this] {
        caretBar_->setVisible(!caretBar_->isVisible());
        blink_->start();
    });
    blink_->start();
    invalidate();
    focusIn();
}

void TextInput::clearFocus() {
    if (focused != this) return;
    focused = nullptr;
    typing_.disconnectAll();
    if (blink_) blink_->cancel();
    caretBar_->setVisible(false);
    platform::theStage().stopTextInput();
    invalidate();
    focusOut();
}

bool TextInput::isTyping() {
    return focused != nullptr;
}

namespace {
void collectFields(Container& container, std::vector<TextInput*>& fields) {
    for (const auto& child : container.children())
        if (auto* field = dynamic_cast<TextInput*>(child.get()))
            fields.push_back(field);
        else if (auto* inner = dynamic_cast<Container*>(child.get()))
            collectFields(*inner, fields);
}
}  // namespace

void TextInput::focusNext(Stage& stage, bool backwards) {
    std::vector<TextInput*> fields;
    collectFields(stage, fields);
    std::erase_if(fields, [&](const TextInput* field) {
        const Rect place = field->bounds(nullptr);
        const Point middle{place.x + place.width / 2, place.y + place.height / 2};
        const bool isOnScreen = Rect{0, 0, stage.stageWidth(), stage.stageHeight()}.contains(middle);
        if (!field->isEnabled() || !isOnScreen) return true;
        const DisplayObject* hit = stage.hitTest(middle, true);  // none while the scene is dragged
        return !hit || !hit->isInside(*field);
    });
    if (fields.empty()) return;
    if (backwards) std::reverse(fields.begin(), fields.end());
    const auto now = std::find(fields.begin(), fields.end(), focused);
    const bool isLast = now == fields.end() || now + 1 == fields.end();
    (isLast ? fields.front() : *(now + 1))->setFocus();
}

void TextInput::typed(const std::string& text) {
    const auto [first, last] = selected();
    const auto length = [](std::string_view t) { return static_cast<std::ptrdiff_t>(utf16Length(t)); };
    std::ptrdiff_t room =
        maxChars_ - length(text_) + length(std::string_view(text_).substr(first, last - first));
    std::string taken;
    for (std::size_t i = 0; i < text.size();) {
        const std::size_t begin = i;
        nextCharacter(text, i);
        std::string_view character = std::string_view(text).substr(begin, i - begin);
        // What was pasted may hold more than letters.
        if (character == "\t" || (character == "\n" && !multiline_)) character = " ";
        const bool isControl = static_cast<unsigned char>(character[0]) < ' ' || character == "\x7F";
        if (!isAllowed(character, allowed_) || (isControl && character != "\n")) continue;
        room -= length(character);
        if (maxChars_ > 0 && room < 0) break;
        taken += character;
    }
    if (!taken.empty()) replace(first, last, taken);
}

void TextInput::replace(std::size_t from, std::size_t to, const std::string& with) {
    if (from == to && with.empty()) return;
    text_.replace(from, to - from, with);
    moveCaret(from + with.size());
    edited();
}

void TextInput::moveCaret(std::size_t to, bool selects) {
    caret_ = to;
    if (!selects) anchor_ = to;
    invalidate();
}

std::pair<std::size_t, std::size_t> TextInput::selected() const {
    return std::minmax(anchor_, caret_);
}

// The place nearest to x, so many lines below the caret.
std::size_t TextInput::inLine(int below, double x) const {
    const Rect caret = renderer_->caretAt(caret_);
    return std::min(renderer_->offsetAt({x, caret.y + (below + 0.5) * caret.height}), text_.size());
}

std::size_t TextInput::besideCaret(const platform::KeyEvent& arrow) const {
    const auto [first, last] = selected();
    const bool goesBack = (arrow.code == platform::Key::left) != platform::isReadFromRight(text_);
    if (first < last && !arrow.shift) return goesBack ? first : last;
    const TextStep step = arrow.control ? TextStep::word : TextStep::letter;
    return goesBack ? stepBack(text_, caret_, step) : stepOn(text_, caret_, step);
}

void TextInput::key(const platform::KeyEvent& event) {
    namespace Key = platform::Key;
    const auto [first, last] = selected();
    const bool isSelected = first < last;
    const TextStep step = event.control ? TextStep::word : TextStep::letter;
    const double lineStart = platform::isReadFromRight(text_) ? renderer_->width() : 0;
    switch (event.code) {
        case Key::backspace:
            return replace(isSelected ? first : stepBack(text_, caret_, step), last, "");
        case Key::remove:
            return replace(first, isSelected ? last : stepOn(text_, caret_, step), "");
        case Key::left:
        case Key::right:
            return moveCaret(besideCaret(event), event.shift);
        case Key::up:
            return moveCaret(inLine(-1, renderer_->caretAt(caret_).x), event.shift);
        case Key::down:
            return moveCaret(inLine(1, renderer_->caretAt(caret_).x), event.shift);
        case Key::home:
            return moveCaret(inLine(0, lineStart), event.shift);
        case Key::end:
            return moveCaret(inLine(0, renderer_->width() - lineStart), event.shift);
        case Key::enter:
            if (multiline_) return typed("\n");
            return submitted.dispatch();
        case Key::tab:
            return focusNext(*stage(), event.shift);
        default:
            break;
    }
    if (!event.control) return;
    if (event.code == 'V') typed(platform::theStage().clipboard());
    if (event.code == 'A') {
        moveCaret(0);
        moveCaret(text_.size(), true);
    }
    if (!isSelected || (event.code != 'C' && event.code != 'X')) return;
    platform::theStage().setClipboard(text_.substr(first, last - first));
    if (event.code == 'X') replace(first, last, "");
}

void TextInput::onTouch(const TouchEvent& event) {
    const Touch* ended = event.touchOn(*this, TouchPhase::ended);
    if (!ended || !isEnabled() || !touchArea().contains(ended->positionIn(*this))) return;
    setFocus();
    moveCaret(std::min(renderer_->offsetAt(ended->positionIn(*renderer_)), text_.size()));
}
DisplayObject* TextInput::hitTest(Point local, bool forTouch) {
    if (forTouch && (!isVisible() || !isTouchable())) return nullptr;
    return touchArea().contains(local) ? this : nullptr;
}

Size TextInput::layOut() {
    const State state = !isEnabled() ? State::disabled : hasFocus() ? State::focused : State::normal;
    std::shared_ptr<DisplayObject> skin = skins_[static_cast<std::size_t>(state)];
    if (!skin) skin = skins_[0];
    if (skin != skin_) {
        if (skin_) removeChild(*skin_);
        skin_ = skin;
        if (skin_) addChildAt(skin_, 0);
    }
    const Size size{widthOr(skin_ ? skin_->width() : 200), heightOr(skin_ ? skin_->height() : 40)};
    if (skin_) {
        skin_->setWidth(size.width);
        skin_->setHeight(size.height);
    }
    constexpr double padding = 10;
    placeCaret({padding, padding, size.width - 2 * padding, size.height - 2 * padding});
    return size;
}

namespace {
// Where a text begins that may be longer than its room: it stays where it was, unless the caret would get out
// of sight.
double scrolled(double before, double length, double room, double caretBegin, double caretEnd) {
    const double full = std::clamp(before, std::min(0.0, room - length), 0.0);
    return std::min(std::max(full, -caretBegin), room - caretEnd);
}
}  // namespace

void TextInput::placeCaret(const Rect& room) {
    window_->setPosition(room.x, room.y);
    renderer_->setWidth(multiline_ ? room.width : unset);
    const Rect caret = renderer_->caretAt(caret_);
    caretBar_->setHeight(std::max(caret.height, 10.0));

    double x = 0, y = multiline_ ? 0 : (room.height - std::max(renderer_->height(), caret.height)) / 2;
    if (!multiline_ && hasFocus())
        x = scrolled(renderer_->x(), renderer_->width() + 2, room.width, caret.x, caret.x + 2);
    if (multiline_ && hasFocus())
        y = scrolled(renderer_->y(), renderer_->height(), room.height, caret.y, caret.bottom());
    renderer_->setPosition(x, y);
    caretBar_->setPosition(x + caret.x, y + caret.y);
    if (hasFocus()) caretBar_->setVisible(true);
    marks_->setPosition(x, y);
    markSelected();
    window_->setClipRect(Rect{0, 0, room.width, room.height});
}

void TextInput::markSelected() {
    marks_->removeChildren(true);
    if (!hasFocus()) return;
    const auto [first, last] = selected();
    for (const Rect& area : renderer_->areasOf(first, last)) {
        const auto mark = marks_->add<Quad>(area.width, area.height, static_cast<Quad&>(*caretBar_).color());
        mark->setPosition(area.x, area.y);
        mark->setAlpha(0.25);
    }
}

}  // namespace velum
