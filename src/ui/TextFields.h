#pragma once

#include <string>

#include "ui/TextFormats.h"
#include "velum/controls/Label.h"
#include "velum/controls/TextInput.h"

// The kit's label.
class MPTextField : public velum::Label {
public:
    using Label::Label;
    Signal<> tapped;

    void setFormat(const MPTextFormat& format);
    void setWordWrap(bool wrap);
    void setMaxWidth(double width);  // for one that is else as wide as its text

protected:
    void onTouch(const velum::TouchEvent& event) override;
};

// Takes its letters smaller until the text fits on one line of its width.
class AutoSizingTextField : public MPTextField {
public:
    AutoSizingTextField();
};

std::shared_ptr<velum::TextRenderer> makeAutoSizingTextRenderer();

// An input that shows a hint while it is empty.
class MPTextInput : public velum::TextInput {
public:
    using TextInput::TextInput;

    void setFormat(const velum::ElementFormat& format);
    void setText(std::string text) override;
    void setDefaultText(std::string hint);
    std::string text() const override;  // "" while the hint is shown
    void focusIn() override;
    void focusOut() override;

private:
    std::string hint_;
    velum::ElementFormat format_;
};

// The same of several lines.
class MPTextArea : public MPTextInput {
public:
    MPTextArea() : MPTextInput(true) {}
};
