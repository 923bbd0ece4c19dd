/*
 * Sets, on construction, how buttons and toggle switches are dressed. forExactly() ties a function
 * to a control class and forStyle() ties one to a style name. A toggle switch needs both: it gets
 * its label format by class, while its thumb and tracks are plain velum buttons and can only be
 * told apart by style.
 */
#include "ui/MobileTheme.h"

#include "services/AssetRepository.h"
#include "ui/Layout.h"
#include "ui/UIComponentFactory.h"
#include "velum/Velum.h"

namespace {

constexpr std::uint32_t lightText = 0xE5E5E5;

// A label that shrinks to one line, for the button in every state.
template <class Button>
void giveLabel(Button& button, double size) {
    const MPTextFormat& format = getTextFormat(size, velum::TextAlign::left, lightText);
    auto renderer = makeAutoSizingTextRenderer();
    format.applyTo(*renderer);
    button.setLabelRenderer(std::move(renderer));
}

void giveSkins(MPRigidButton& button) {
    const auto normal = getDisplayObject(button.normalSkinId());
    // This is a second object of the normal picture, because the grey filter belongs to the object
    // and would otherwise show in the normal state too.
    const auto disabled = getDisplayObject(button.normalSkinId());
    disabled->setFilter(UIComponentFactory::getGrayscaleFilter());
    button.skins()
        .byDefault(normal)
        .in(velum::ButtonState::disabled, disabled)
        .in(velum::ButtonState::down, getDisplayObject(button.tapSkinId()));
}

void giveTracks(MPToggleSwitch& toggle) {
    // Only the element format is handed on, so the alignment and filters of the text format do not
    // reach the switch.
    toggle.setLabelFormat(getTextFormat(24).elementFormat);
    toggle.setPadding(-3, -3);
}

}  // namespace

MobileTheme::MobileTheme() {
    velum::theVelum().stage().setColor(0x000000);

    forExactly<MPButton>([](MPButton& button) { giveLabel(button, Layout::Button::mediumText); });
    forExactly<MPRigidButton>(giveSkins);
    forExactly<MediumButton>([](MediumButton& button) { giveLabel(button, Layout::Button::mediumText); });
    forExactly<LargeButton>([](LargeButton& button) { giveLabel(button, Layout::Button::largeText); });
    forExactly<MPToggleSwitch>(giveTracks);
    using velum::ToggleSwitch;
    forStyle<velum::Button>(ToggleSwitch::thumbStyle, [](velum::Button& thumb) {
        thumb.skins().byDefault(getDisplayObject("ToggleSwitchThumbSkin"));
    });
    forStyle<velum::Button>(ToggleSwitch::onTrackStyle, [](velum::Button& track) {
        track.skins().byDefault(getScale3DisplayObject("ToggleSwitchOnSkin"));
    });
    forStyle<velum::Button>(ToggleSwitch::offTrackStyle, [](velum::Button& track) {
        track.skins().byDefault(getScale3DisplayObject("ToggleSwitchOffSkin"));
    });
}
