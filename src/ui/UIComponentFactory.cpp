#include "ui/UIComponentFactory.h"

#include <typeinfo>

#include "services/AssetRepository.h"
#include "services/AtlasManager.h"
#include "ui/Layout.h"
#include "ui/Tint.h"

namespace UIComponentFactory {
namespace {

const ButtonSkinStyle& skinStyleOf(const MPButton& button) {
    const std::type_info& type = typeid(button);
    if (type == typeid(MediumButton) || type == typeid(StatButton)) return ButtonSkins::medium;
    if (type == typeid(AbilitySlotButton)) return ButtonSkins::abilitySlot;
    if (type == typeid(HeroAbilityButton)) return ButtonSkins::heroAbility;
    return ButtonSkins::large;
}

void setUpTextInput(MPTextInput& input, double width, double height, const MPTextFormat& format) {
    for (const auto state : {velum::TextInput::State::normal, velum::TextInput::State::disabled,
                             velum::TextInput::State::focused})
        input.setSkin(state, getScale9DisplayObject("TextBoxBg"));
    input.setWidth(width);
    input.setHeight(height);
    input.setMinTouchSize(width, height);
    input.setFormat(format.elementFormat);
}

}  // namespace

void skinButton(MPButton& button, const ButtonLook& look) {
    const ButtonSkinStyle& style = skinStyleOf(button);
    button.setWidth(look.width);
    button.skins()
        .byDefault(makeButtonSkin(style, look.width, look.color))
        .bySelected(makeButtonSkin(style, look.width, Colors::selected));
    // A slot shows its colour also while it cannot be used.
    if (&style != &ButtonSkins::abilitySlot)
        button.skins().in(velum::ButtonState::disabled, makeButtonSkin(style, look.width, Colors::disabled));
    if (!look.iconAssetId.empty()) button.icons().byDefault(getDisplayObject(look.iconAssetId));
    button.setIconPlace(velum::Button::IconPlace::right, Layout::Button::padding);
    button.setLabelPadding(Layout::Button::padding, Layout::Button::padding);
    button.setLabel(look.label);
}

std::shared_ptr<MPButton> createAndAddMainframeButton(velum::Container& parent, const MainframeLook& look) {
    auto button = std::make_shared<MPButton>();
    button->setAnimated(look.animated);
    const auto normal = getDisplayObject(look.backgroundAssetId);
    const auto enlarged = getDisplayObject(look.backgroundAssetId);
    enlarged->setScale(look.pressedScale);
    const auto faded = getDisplayObject(look.backgroundAssetId);
    faded->setAlpha(0.5);
    button->setWidth(normal->width());
    button->setSkinsFollowWidth(false);
    button->skins()
        .byDefault(normal)
        .bySelected(normal)
        .in(velum::ButtonState::down, enlarged)
        .in(velum::ButtonState::hover, enlarged)
        .in(velum::ButtonState::disabled, faded)
        .inSelected(velum::ButtonState::disabled, faded);

    const auto icon = getDisplayObject(look.iconAssetId);
    if (!theAtlasManager().texture(look.iconAssetId)) {
        button->setLabel(look.iconAssetId);
    } else {
        const auto grey = getDisplayObject(look.iconAssetId);
        grey->setFilter(getGrayscaleFilter());
        button->icons().byDefault(icon).in(velum::ButtonState::disabled, grey);
        button->setIconPlace(velum::Button::IconPlace::centred);
        button->setIconOffset(look.iconOffsetX, look.iconOffsetY);
    }
    return parent.addChild(button);
}

std::shared_ptr<MPButton> createAndAddTabButton(velum::Container& parent, double width,
                                                const ButtonSkinStyle& skin, const std::string& label,
                                                const MPTextFormat* format,
                                                const MPTextFormat* selectedFormat) {
    auto button = std::make_shared<MPButton>();
    button->setLabelPadding(Layout::Button::tabPadding, Layout::Button::tabPadding);
    button->setWidth(width);
    const auto selected = makeButtonSkin(skin, width);
    button->setHeight(selected->height());
    button->skins().bySelected(selected);
    button->setLabel(label);
    parent.addChild(button);
    if (!format) return button;

    if (!selectedFormat) selectedFormat = format;
    button->labelFormats().byDefault(format->elementFormat).bySelected(selectedFormat->elementFormat);
    const auto outline = [tab = button.get(), format, selectedFormat] {
        tab->labelRenderer().setNativeFilters((tab->isSelected() ? selectedFormat : format)->filters);
    };
    outline();
    button->selectionChanged.add(outline);
    button->creationComplete.add(outline);  // by then the theme has given it another label
    return button;
}

std::shared_ptr<MPToggleSwitch> createAndAddToggleSwitch(velum::Container& parent) {
    auto toggle = parent.add<MPToggleSwitch>();
    toggle->setWidth(Layout::Toggle::width);
    return toggle;
}

std::shared_ptr<MPTextInput> createAndAddTextInput(velum::Container& parent, double width,
                                                   const MPTextFormat& format) {
    auto input = parent.add<MPTextInput>();
    setUpTextInput(*input, width, Layout::Input::height, format);
    return input;
}
std::shared_ptr<MPTextArea> createAndAddTextArea(velum::Container& parent, double width, double height,
                                                 const MPTextFormat& format) {
    auto area = parent.add<MPTextArea>();
    setUpTextInput(*area, width, height, format);
    return area;
}

std::shared_ptr<MPList> createList(Direction direction, double width, double height, bool useBackground) {
    auto list = std::make_shared<MPList>(useBackground);
    list->setWidth(width);
    list->setHeight(height);
    list->setLayout({.kind = direction == Direction::horizontal ? velum::ListLayout::Kind::row
                                                                : velum::ListLayout::Kind::column});
    return list;
}
std::shared_ptr<MPScrollPane> createScrollPane(Direction direction, double width, double height, double gap,
                                               double topPadding) {
    auto pane = std::make_shared<MPScrollPane>();
    pane->setWidth(width);
    pane->setHeight(height);
    if (direction == Direction::horizontal)
        pane->setLayout({.kind = velum::ListLayout::Kind::row});
    else
        pane->setLayout({.kind = velum::ListLayout::Kind::column, .gap = gap, .paddingTop = topPadding});
    return pane;
}

std::shared_ptr<velum::Quad> createQuad(double width, double height, std::uint32_t color) {
    return std::make_shared<velum::Quad>(std::max(1.0, width), std::max(1.0, height), color);
}
std::shared_ptr<velum::Quad> createAndAddQuad(velum::Container& parent, double width, double height,
                                              std::uint32_t color) {
    return parent.addChild(createQuad(width, height, color));
}

std::shared_ptr<MPSprite> createAndAddSeparator(velum::Container& parent, double height, double width,
                                                std::uint32_t leftColor, std::uint32_t rightColor) {
    auto separator = parent.add<MPSprite>();
    createAndAddQuad(*separator, width / 2, height, leftColor)->setAlpha(0.9);
    createAndAddQuad(*separator, width / 2, height, rightColor)->setX(width / 2);
    return separator;
}

std::shared_ptr<velum::ColorMatrixFilter> getGrayscaleFilter() {
    auto filter = std::make_shared<velum::ColorMatrixFilter>();
    filter->adjustSaturation(-1);
    return filter;
}

void configureProgressBar(MPProgressBarWithLabel& bar, const ProgressLook& look) {
    static const MPTextFormat& usual =
        getTextFormat(Layout::Bar::text, velum::TextAlign::left, Colors::progressLabel);
    bar.createSkins(look.height);
    if (look.fillColor != 0)
        bar.updateFillSkinColor(look.fillColor, look.backFillColor);
    else
        bar.updateFillSkinColor(bar.style().color, bar.style().backColor);
    for (velum::ProgressBar* one : {&bar.progressBar(), &bar.backProgressBar()}) {
        one->setWidth(look.width);
        one->setRange(look.minimum, look.maximum);
    }
    bar.label().setFormat(look.format ? *look.format : usual);
    bar.setLabelWidth(look.labelWidth);
    bar.setLabelOffsetX(look.labelOffsetX);
    bar.setLabelOffsetY(look.labelOffsetY);
}

}  // namespace UIComponentFactory
