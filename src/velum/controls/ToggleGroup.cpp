/*
 * Keeps a set of buttons exclusive by listening to each one's selectionChanged. A button's own
 * change arrives in buttonChanged, which passes it to setSelectedIndex; that brings the other
 * buttons in line and dispatches changed once.
 */
#include "velum/controls/ToggleGroup.h"

namespace velum {

int ToggleGroup::indexOf(const Button& button) const {
    for (std::size_t i = 0; i < buttons_.size(); ++i)
        if (buttons_[i].button.get() == &button) return static_cast<int>(i);
    return none;
}

void ToggleGroup::add(std::shared_ptr<Button> button) {
    if (indexOf(*button) != none) return;
    Button& added = *button;
    added.setToggle(true);
    buttons_.push_back(
        {std::move(button), added.selectionChanged.add([this, &added] { buttonChanged(added); })});
    // A button that arrives selected takes the selection from the current one.
    if (added.isSelected()) buttonChanged(added);
}

void ToggleGroup::remove(Button& button) {
    const int index = indexOf(button);
    if (index == none) return;
    buttons_[static_cast<std::size_t>(index)].connection.disconnect();
    buttons_.erase(buttons_.begin() + index);
    if (index == selected_) {
        selected_ = none;
        changed.dispatch();
    } else if (index < selected_) {
        // The same button stays selected and only its place moves, so changed is not dispatched:
        // with 2 selected, removing 0 leaves 1.
        --selected_;
    }
}

void ToggleGroup::removeAll() {
    for (Member& member : buttons_) member.connection.disconnect();
    buttons_.clear();
    if (selected_ == none) return;
    selected_ = none;
    changed.dispatch();
}

void ToggleGroup::setSelectedIndex(int index) {
    if (index == selected_ || index < none || index >= count()) return;
    selected_ = index;
    // Each setSelected below may come back through buttonChanged; without the flag, a button
    // deselected or selected here could start another pass.
    updating_ = true;
    for (int i = 0; i < count(); ++i) buttons_[static_cast<std::size_t>(i)].button->setSelected(i == index);
    updating_ = false;
    changed.dispatch();
}

void ToggleGroup::buttonChanged(Button& button) {
    if (updating_) return;
    const int index = indexOf(button);
    if (button.isSelected())
        setSelectedIndex(index);
    else if (index == selected_)
        setSelectedIndex(none);
}

}  // namespace velum
