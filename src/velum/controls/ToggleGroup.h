#pragma once

#include <memory>
#include <vector>

#include "velum/controls/Button.h"

namespace velum {

// Buttons of which one is selected, or none: a tap on the selected one takes the selection back.
class ToggleGroup {
public:
    static constexpr int none = -1;

    void add(std::shared_ptr<Button> button);
    void remove(Button& button);
    void removeAll();

    int selectedIndex() const { return selected_; }
    Button* selectedItem() const {
        return selected_ == none ? nullptr : buttons_[static_cast<std::size_t>(selected_)].button.get();
    }
    // An index outside the group is ignored.
    void setSelectedIndex(int index);
    int count() const { return static_cast<int>(buttons_.size()); }

    Signal<> changed;  // whoever caused it

private:
    struct Member {
        std::shared_ptr<Button> button;
        Connection connection;
    };
    void buttonChanged(Button& button);
    int indexOf(const Button& button) const;

    std::vector<Member> buttons_;
    int selected_ = none;
    bool updating_ = false;
};

}  // namespace velum
