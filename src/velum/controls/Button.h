#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>

#include "velum/TextRenderer.h"
#include "velum/Touch.h"
#include "velum/controls/Control.h"

namespace velum {

enum class ButtonState { up, down, hover, disabled };

// A value for each state of a button, selected or not. Where a state has none of its own, the defaults serve.
template <class T>
class ByState {
public:
    ByState& byDefault(T value) { return set(default_, std::move(value)); }
    ByState& bySelected(T value) { return set(selectedDefault_, std::move(value)); }
    ByState& in(ButtonState state, T value) { return set(plain_[index(state)], std::move(value)); }
    ByState& inSelected(ButtonState state, T value) { return set(selected_[index(state)], std::move(value)); }

    // None if nothing was given that would fit.
    const T* find(ButtonState state, bool isSelected) const {
        const std::optional<T>* order[] = {isSelected ? &selected_[index(state)] : &plain_[index(state)],
                                           isSelected ? &selectedDefault_ : &default_, &plain_[index(state)],
                                           &default_};
        for (const std::optional<T>* value : order)
            if (*value) return &**value;
        return nullptr;
    }

private:
    static std::size_t index(ButtonState state) { return static_cast<std::size_t>(state); }
    ByState& set(std::optional<T>& slot, T value) {
        slot = std::move(value);
        return *this;
    }
    std::optional<T> default_, selectedDefault_;
    std::array<std::optional<T>, 4> plain_, selected_;
};

// Something to tap, with a skin, an icon and a label. A tap is a touch that began on it and ends on it. As a
// toggle it changes its selection with each tap.
class Button : public Control {
public:
    explicit Button(std::string label = {}) : label_(std::move(label)) {}

    Signal<> triggered;
    // As a tap does. Nothing if it could not be tapped.
    void press() {
        if (isEnabled() && isTouchable() && stage()) onTrigger();
    }
    Signal<> selectionChanged;  // whoever changed it

    // --- What it shows. The same object may serve several states.
    using Picture = std::shared_ptr<DisplayObject>;
    ByState<Picture>& skins();
    ByState<Picture>& icons();
    ByState<ElementFormat>& labelFormats();
    // Off where pictures are shown just as they are; else a skin takes on the width of the button.
    void setSkinsFollowWidth(bool follow) { skinsFollowWidth_ = follow; }

    const std::string& label() const { return label_; }
    void setLabel(std::string label);
    TextRenderer& labelRenderer();
    void setLabelRenderer(std::shared_ptr<TextRenderer> renderer);
    TextRenderer* labelRendererIfAny() const { return renderer_.get(); }

    enum class IconPlace { left, right, centred };  // beside the label, or in the middle of the button
    void setIconPlace(IconPlace place, double gap = 0);
    void setIconOffset(double x, double y);
    void setLabelPadding(double left, double right);

    // --- What it does.
    void setToggle(bool toggle) { toggle_ = toggle; }
    bool isToggle() const { return toggle_; }
    bool isSelected() const { return selected_; }
    virtual void setSelected(bool selected);
    void setSelectedSilently(bool selected);
    void setEnabled(bool enabled) override;

    ButtonState state() const { return state_; }

    std::string_view shownText() const override { return label_; }
    DisplayObject* hitTest(Point local, bool forTouch) override;

protected:
    virtual void setState(ButtonState state);
    void onTouch(const TouchEvent& event) override;
    void onHover(bool isOver) override;
    void onRemovedFromStage() override;
    // A tap has been completed. The base selects a toggle and tells of it.
    virtual void onTrigger();

    // Hooks after each refresh, and after the whole layout.
    virtual void skinRefreshed() {}
    virtual void iconRefreshed() {}
    virtual void labelRefreshed() {}
    virtual void laidOut() {}
    Size layOut() override;

    DisplayObject* shownSkin() const { return skin_.get(); }
    DisplayObject* shownIcon() const { return icon_.get(); }

    // The touch that holds it down, −1 if there is none. For buttons with a touch handling of their own.
    int heldBy_ = -1;
    bool isOver(const Touch& touch);
    void letGo();

private:
    void show(Picture& shown, const ByState<Picture>& table, int index);
    void placeContent(double width, double height);

    std::string label_;
    std::shared_ptr<TextRenderer> renderer_;
    ByState<Picture> skins_, icons_;
    ByState<ElementFormat> formats_;
    Picture skin_, icon_;
    ButtonState state_ = ButtonState::up;
    bool isUnderMouse_ = false, toggle_ = false, selected_ = false, skinsFollowWidth_ = true;
    IconPlace iconPlace_ = IconPlace::left;
    double gap_ = 0, paddingLeft_ = 0, paddingRight_ = 0;
    Point iconOffset_;
};

}  // namespace velum
