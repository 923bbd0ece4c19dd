#pragma once

#include <memory>
#include <string>

#include "velum/controls/Button.h"
#include "velum/controls/Label.h"

namespace velum {

// On or off: a thumb between two tracks. The parts are buttons, which the theme knows by their style names.
class ToggleSwitch : public Control {
public:
    static constexpr const char* thumbStyle = "toggle-switch-thumb";
    static constexpr const char* onTrackStyle = "toggle-switch-on-track";
    static constexpr const char* offTrackStyle = "toggle-switch-off-track";

    ToggleSwitch();

    bool isSelected() const { return selected_; }
    void setSelected(bool selected);          // tells of it, as a tap does
    void setSelectedSilently(bool selected);  // for showing what is stored
    void setTexts(std::string on, std::string off);
    void setLabelFormat(const ElementFormat& format);
    void setPadding(double left, double right);

    Signal<> selectionChanged;

    DisplayObject* hitTest(Point local, bool forTouch) override;

protected:
    Size layOut() override;
    void onTouch(const TouchEvent& event) override;
    void onHover(bool isOver) override;
    void onRemovedFromStage() override;

private:
    double thumbPlace() const { return thumbPlace_; }
    void setThumbPlace(double place);  // 0 (off) to 1 (on)
    void slide();

    std::shared_ptr<Button> onTrack_, offTrack_, thumb_;
    std::shared_ptr<Label> onLabel_, offLabel_;
    bool selected_ = false;
    bool isUnderMouse_ = false;
    double thumbPlace_ = 0, paddingLeft_ = 0, paddingRight_ = 0;
};

}  // namespace velum
