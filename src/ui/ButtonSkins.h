#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "ui/MPSprite.h"

// What a button is drawn with: a body in the button's colour and a rim above it, so that one pair of pictures
// serves every colour.
struct ButtonSkinStyle {
    std::string_view body, rim;
    double bodyInset, rimInset, rimY;  // from each side, and of the rim from the top
};
namespace ButtonSkins {
inline constexpr ButtonSkinStyle large{"LargeButtonBg", "LargeButtonFg", 1, 0, 0};
inline constexpr ButtonSkinStyle medium{"MediumButtonBg", "MediumButtonFg", 1, 0, 0};
inline constexpr ButtonSkinStyle abilitySlot{"AbilityButtonBg", "AbilityButtonFg", 0, 6, 6};
inline constexpr ButtonSkinStyle heroAbility{"AbilityButtonBg", "AbilityButtonFg", 0, 5, 6};
inline constexpr ButtonSkinStyle tab{"TabButtonBg", "", 0, 0, 0};
inline constexpr ButtonSkinStyle subTab{"SubTabButtonBg", "", 0, 0, 0};
}  // namespace ButtonSkins

std::shared_ptr<MPSprite> makeButtonSkin(const ButtonSkinStyle& style, double width,
                                         std::uint32_t color = 0xFFFFFF);
