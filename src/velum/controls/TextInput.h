#pragma once

#include <array>
#include <memory>
#include <string>
#include <utility>

#include "velum/TextRenderer.h"
#include "velum/Touch.h"
#include "velum/controls/Control.h"

namespace platform {
struct KeyEvent;
}

namespace velum {

// A field to type into, of one line or of several. One of them at the most has the focus.
class TextInput : public Control {
public:
    explicit TextInput(bool multiline = false);
    ~TextInput() override;

    virtual std::string text() const { return text_; }
    virtual void setText(std::string text);
    void setMaxChars(int utf16Units) { maxChars_ = utf16Units; }              // 0: no limit
    void setRestrict(std::string allowed) { allowed_ = std::move(allowed); }  // "0-9a-f"; empty: everything
    void setFormat(const ElementFormat& format);
    void setEnabled(bool enabled) override;

    enum class State { normal, disabled, focused };
    void setSkin(State state, std::shared_ptr<DisplayObject> skin);

    bool hasFocus() const;
    void setFocus();
    void clearFocus();
    // Tab: the next field on the stage that the player could tap takes the focus, after the last one the
    // first.
    static void focusNext(Stage& stage, bool backwards = false);
    static bool isTyping();  // some field has the focus
    virtual void focusIn() { focusedIn.dispatch(); }
    virtual void focusOut() { focusedOut.dispatch(); }
    Signal<> focusedIn, focusedOut;
    Signal<> textChanged;  // by the player or by code
    Signal<> submitted;    // the enter key, in a field of one line
    Signal<> cancelled;    // the back key, which has also ended the typing

    std::string_view shownText() const override { return text_; }
    DisplayObject* hitTest(Point local, bool forTouch) override;

protected:
    const std::string& rawText() const { return text_; }
    Size layOut() override;
    void onTouch(const TouchEvent& event) override;
    void onRemovedFromStage() override { clearFocus(); }

private:
    void typed(const std::string& text);
    void key(const platform::KeyEvent& event);
    void replace(std::size_t from, std::size_t to, const std::string& with);
    void edited();
    void moveCaret(std::size_t to, bool selects = false);
    std::pair<std::size_t, std::size_t> selected() const;
    std::size_t inLine(int below, double x) const;
    std::size_t besideCaret(const platform::KeyEvent& arrow) const;
    void placeCaret(const Rect& room);
    void markSelected();

    bool multiline_;
    std::string text_, allowed_;
    int maxChars_ = 0;
    // Byte offsets. What lies between the two is selected.
    std::size_t caret_ = 0, anchor_ = 0;
    std::array<std::shared_ptr<DisplayObject>, 3> skins_;
    std::shared_ptr<DisplayObject> skin_;
    std::shared_ptr<Container> window_, marks_;
    std::shared_ptr<TextRenderer> renderer_;
    std::shared_ptr<DisplayObject> caretBar_;
    std::shared_ptr<class DelayedCall> blink_;
    Connections typing_;
};

}  // namespace velum
