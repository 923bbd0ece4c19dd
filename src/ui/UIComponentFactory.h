#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "ui/ButtonSkins.h"
#include "ui/ColorFilter.h"
#include "ui/Lists.h"
#include "ui/MPButton.h"
#include "ui/ProgressBars.h"
#include "ui/TextFields.h"
#include "velum/Quad.h"

// Makes every control of the game, so that they all look of a piece. What it makes belongs to the caller; the
// …AndAdd… forms put it on top of a parent at once.
namespace UIComponentFactory {

namespace Colors {
inline constexpr std::uint32_t selected = 0xFFC93F, disabled = 0x808080;
inline constexpr std::uint32_t green = 0xBAE42A, red = 0xCA4D20, blue = 0x5094EC;
inline constexpr std::uint32_t tooDear = 0xFF8A7A;  // a price
inline constexpr std::uint32_t label = 0x222222, progressLabel = 0xFC0018;
}  // namespace Colors

// --- Buttons. Each is as high as its skin.
struct ButtonLook {
    double width;
    std::uint32_t color;
    std::string label = {};
    std::string iconAssetId = {};
};
void skinButton(MPButton& button, const ButtonLook& look);

template <class T = LargeButton>
std::shared_ptr<T> createButton(const ButtonLook& look, bool isToggle = false) {
    auto button = std::make_shared<T>(isToggle);
    skinButton(*button, look);
    return button;
}
template <class T = LargeButton>
std::shared_ptr<T> createAndAddButton(velum::Container& parent, const ButtonLook& look,
                                      bool isToggle = false) {
    return parent.addChild(createButton<T>(look, isToggle));
}

struct MainframeLook {
    std::string backgroundAssetId, iconAssetId;
    double iconOffsetX = 0, iconOffsetY = 0;
    double pressedScale = 1.05;
    bool animated = true;
};
std::shared_ptr<MPButton> createAndAddMainframeButton(velum::Container& parent, const MainframeLook& look);
// Shows a skin only while it is selected; its owner selects it. Its letters may then be others, too.
std::shared_ptr<MPButton> createAndAddTabButton(velum::Container& parent, double width,
                                                const ButtonSkinStyle& skin, const std::string& label,
                                                const MPTextFormat* format = nullptr,
                                                const MPTextFormat* selectedFormat = nullptr);
std::shared_ptr<MPToggleSwitch> createAndAddToggleSwitch(velum::Container& parent);

// --- Texts. Without a width a label is as wide as its text.
template <class T = MPTextField>
std::shared_ptr<T> createTextField(double width = velum::unset,
                                   const MPTextFormat& format = getTextFormat(18, velum::TextAlign::left,
                                                                              Colors::label)) {
    auto field = std::make_shared<T>();
    field->setWidth(width);
    field->setFormat(format);
    return field;
}
template <class T = MPTextField>
std::shared_ptr<T> createAndAddTextField(velum::Container& parent, double width, const MPTextFormat& format,
                                         const std::string& text = {}) {
    auto field = parent.addChild(createTextField<T>(width, format));
    field->setText(text);
    return field;
}
inline std::shared_ptr<AutoSizingTextField> createAndAddAutoSizingTextField(velum::Container& parent,
                                                                            double width,
                                                                            const MPTextFormat& format,
                                                                            const std::string& text = {}) {
    return createAndAddTextField<AutoSizingTextField>(parent, width, format, text);
}
std::shared_ptr<MPTextInput> createAndAddTextInput(
    velum::Container& parent, double width,
    const MPTextFormat& format = getTextFormat(16, velum::TextAlign::left, Colors::label));
std::shared_ptr<MPTextArea> createAndAddTextArea(velum::Container& parent, double width, double height,
                                                 const MPTextFormat& format);

// --- Lists and panes.
enum class Direction { horizontal, vertical };
std::shared_ptr<MPList> createList(Direction direction, double width, double height,
                                   bool useBackground = true);
std::shared_ptr<MPScrollPane> createScrollPane(Direction direction, double width, double height,
                                               double gap = 10, double topPadding = 15);

// --- Plain shapes and filters.
std::shared_ptr<velum::Quad> createQuad(double width, double height, std::uint32_t color = 0x000000);
std::shared_ptr<velum::Quad> createAndAddQuad(velum::Container& parent, double width, double height,
                                              std::uint32_t color = 0x000000);
std::shared_ptr<MPSprite> createAndAddSeparator(velum::Container& parent, double height, double width,
                                                std::uint32_t leftColor = 0x9D927C,
                                                std::uint32_t rightColor = 0xFEFAEF);
std::shared_ptr<velum::ColorMatrixFilter> getGrayscaleFilter();

// --- Bars with a label.
struct ProgressLook {
    double width, height;
    double minimum = 0, maximum = 100;
    const MPTextFormat* format = nullptr;            // 20 units, red
    std::uint32_t fillColor = 0, backFillColor = 0;  // 0: as usual for the kind of bar
    double labelOffsetX = velum::unset, labelOffsetY = velum::unset, labelWidth = velum::unset;
};
void configureProgressBar(MPProgressBarWithLabel& bar, const ProgressLook& look);

template <class T = MPProgressBarWithLabel>
std::shared_ptr<T> createAndAddProgressBarWithLabel(velum::Container& parent, const ProgressLook& look) {
    auto bar = std::make_shared<T>();
    bar->initLayout();
    configureProgressBar(*bar, look);
    return parent.addChild(bar);
}

}  // namespace UIComponentFactory
