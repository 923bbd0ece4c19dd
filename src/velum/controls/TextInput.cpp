#include "velum/controls/TextInput.h"

#include <algorithm>
#include <vector>

#include "base/Text.h"
#include "platform/NativeStage.h"
#include "velum/Quad.h"
#include "velum/Velum.h"

namespace velum {
namespace {

constexpr double blinkSeconds = 0.5;
TextInput* focused = nullptr;

bool continuesCharacter(char byte) {
    return (byte & 0xC0) == 0x80;
}

std::size_t before(const std::string& text, std::size_t at) {
    if (at == 0) return 0;
    do --at;
    while (at > 0 && continuesCharacter(text[at]));
    return at;
}
std::size_t after(const std::string& text, std::size_t at) {
    if (at >= text.size()) return text.size();
    do ++at;
    while (at < text.size() && continuesCharacter(text[at]));
    return at;
}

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
    caret_ = text_.size();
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
    caret_ = text_.size();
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
        return !field->isEnabled() || !isOnScreen || !stage.hitTest(middle, true)->isInside(*field);
    });
    if (fields.empty()) return;
    if (backwards) std::reverse(fields.begin(), fields.end());
    const auto now = std::find(fields.begin(), fields.end(), focused);
    const bool isLast = now == fields.end() || now + 1 == fields.end();
    (isLast ? fields.front() : *(now + 1))->setFocus();
}

void TextInput::typed(const std::string& text) {
    for (std::size_t i = 0; i < text.size();) {
        const std::size_t next = after(text, i);
        const std::string character = text.substr(i, next - i);
        i = next;
        // What was pasted may hold more than letters.
        const bool isControl = static_cast<unsigned char>(character[0]) < ' ' || character == "\x7F";
        if (!isAllowed(character, allowed_) || (isControl && !(character == "\n" && multiline_))) continue;
        const std::size_t length = utf16Length(text_) + utf16Length(character);
        if (maxChars_ > 0 && length > static_cast<std::size_t>(maxChars_)) break;
        text_.insert(caret_, character);
        caret_ += character.size();
    }
    edited();
}

void TextInput::erase(std::size_t from, std::size_t to) {
    if (from >= to) return;
    text_.erase(from, to - from);
    caret_ = from;
    edited();
}

// The place nearest to x, so many lines below the caret.
std::size_t TextInput::inLine(int below, double x) const {
    const Rect caret = renderer_->caretAt(caret_);
    return std::min(renderer_->offsetAt({x, caret.y + (below + 0.5) * caret.height}), text_.size());
}

void TextInput::key(const platform::KeyEvent& event) {
    namespace Key = platform::Key;
    switch (event.code) {
        case Key::backspace:
            return erase(before(text_, caret_), caret_);
        case Key::remove:
            return erase(caret_, after(text_, caret_));
        case Key::left:
            caret_ = before(text_, caret_);
            break;
        case Key::right:
            caret_ = after(text_, caret_);
            break;
        case Key::up:
            caret_ = inLine(-1, renderer_->caretAt(caret_).x);
            break;
        case Key::down:
            caret_ = inLine(1, renderer_->caretAt(caret_).x);
            break;
        case Key::home:
            caret_ = inLine(0, 0);
            break;
        case Key::end:
            caret_ = inLine(0, renderer_->width());
            break;
        case Key::enter:
            if (multiline_) return typed("\n");
            return submitted.dispatch();
        case Key::tab:
            return focusNext(*stage(), event.shift);
        case 'V':
            if (event.control) typed(platform::theStage().clipboard());
            return;
        case 'C':
            if (event.control) platform::theStage().setClipboard(text_);
            return;
        default:
            return;
    }
    invalidate();
}

void TextInput::onTouch(const TouchEvent& event) {
    const Touch* ended = event.touchOn(*this, TouchPhase::ended);
    if (!ended || !isEnabled() || !touchArea().contains(ended->positionIn(*this))) return;
    setFocus();
    caret_ = std::min(renderer_->offsetAt(ended->positionIn(*renderer_)), text_.size());
    invalidate();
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

// The text moves so that the caret is always seen.
void TextInput::placeCaret(const Rect& room) {
    window_->setPosition(room.x, room.y);
    renderer_->setWidth(multiline_ ? room.width : unset);
    const Rect caret = renderer_->caretAt(caret_);
    caretBar_->setHeight(std::max(caret.height, 10.0));

    double x = 0, y = multiline_ ? 0 : (room.height - std::max(renderer_->height(), caret.height)) / 2;
    if (!multiline_ && hasFocus()) x = std::min(0.0, room.width - 2 - caret.x);
    if (multiline_ && hasFocus()) y = std::min(0.0, room.height - caret.bottom());
    renderer_->setPosition(x, y);
    caretBar_->setPosition(x + caret.x, y + caret.y);
    if (hasFocus()) caretBar_->setVisible(true);
    window_->setClipRect(Rect{0, 0, room.width, room.height});
}

}  // namespace velum
