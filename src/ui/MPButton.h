#pragma once

#include <string>

#include "ui/MPSprite.h"
#include "ui/PressAnimation.h"
#include "velum/controls/Button.h"

// The base of every button: it sounds and gives way under the finger.
class MPButton : public PressAnimation<velum::Button>, public View {
public:
    explicit MPButton(bool isToggle = false);

    Signal<> pressed;  // a touch began on it

    void setAnimated(bool animated) { animated_ = animated; }
    const std::string& defaultSfxId() const { return sound_; }
    void setDefaultSfxId(std::string id) { sound_ = std::move(id); }
    // Room around it that takes touches, too.
    void setPaddings(double left, double right, double top, double bottom);

protected:
    virtual void playSound();
    void setState(velum::ButtonState state) override;
    void onTouch(const velum::TouchEvent& event) override;
    void onTrigger() override;
    void laidOut() override;

private:
    std::string sound_ = "s_tap";
    bool animated_ = true;
    double left_ = 0, right_ = 0, top_ = 0, bottom_ = 0;
};

// One picture is the whole button: close, info, confirm, cancel.
class MPRigidButton : public MPButton {
public:
    MPRigidButton(std::string normalSkinId, std::string tapSkinId);
    const std::string& normalSkinId() const { return normal_; }
    const std::string& tapSkinId() const { return tap_; }

protected:
    void laidOut() override;

private:
    std::string normal_, tap_;
};

class LargeButton : public MPButton {
public:
    explicit LargeButton(bool isToggle = false) : MPButton(isToggle) {}
};
class MediumButton : public MPButton {
public:
    explicit MediumButton(bool isToggle = false) : MPButton(isToggle) {}
};
class StatButton : public MPButton {
public:
    using MPButton::MPButton;
    int statId = 0;
};

// A slot for a spell or a troop. Selected, it shows a corner; disabled, it can still be tapped, silently, so
// that the battle can say why it does nothing.
class AbilitySlotButton : public MPButton {
public:
    explicit AbilitySlotButton(bool isToggle = false);
    void setSelected(bool selected) override;
    void setEnabled(bool enabled) override;

protected:
    void onTouch(const velum::TouchEvent& event) override;
    void laidOut() override;

private:
    std::shared_ptr<velum::DisplayObject> corner_;
};
class HeroAbilityButton : public AbilitySlotButton {
public:
    using AbilitySlotButton::AbilitySlotButton;
};

// A cell of a list that places its own children.
class ValidatingButton : public MPButton, public TwoPassLayout {
public:
    explicit ValidatingButton(bool isToggle = false) : MPButton(isToggle) { setAnimated(false); }
};
