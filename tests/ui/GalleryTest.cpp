#include "ui/InfoRows.h"
#include "ui/Interface.h"
#include "ui/Slots.h"
#include "ui/UIComponentFactory.h"
#include "services/AssetRepository.h"

using namespace UIComponentFactory;

namespace {

constexpr Pilot::Options screens[] = {{852, 639}, {1136, 640}};

// Pictures of every part, to be looked at. Each page is a layer on top of the stage.
class Gallery : public testing::TestWithParam<Pilot::Options>, protected Interface {
protected:
    Gallery() : Interface(GetParam()) { stage().setColor(0x54704A); }

    std::shared_ptr<MPSprite> plate(double width, double height) {
        auto page = stage().add<MPSprite>();
        page->add<WindowBackground>(width, height, height - 26, 12);
        page->setPosition((stage().stageWidth() - width) / 2, (stage().stageHeight() - height) / 2);
        return page;
    }
    void save(const std::string& name, double seconds = 0.1) {
        pilot.play(seconds);
        pilot.save(name + "-" + std::to_string(GetParam().width));
    }
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(Screens, Gallery, testing::ValuesIn(screens),
                         [](const auto& screen) { return std::to_string(screen.param.width); });

TEST_P(Gallery, buttons) {
    auto page = plate(800, 600);
    double x = 30;
    const auto row = [&](double y, const auto& make) {
        x = 30;
        for (int i = 0; i < 4; ++i) {
            const auto button = make(i);
            page->addChild(button);
            button->setPosition(x, y);
            x += button->width() + 15;
        }
    };
    const std::uint32_t colors[] = {Colors::green, Colors::red, Colors::blue, 0xF975F0};
    const std::string words[] = {"Attack", "Retreat", "120", "A rather long label"};
    row(30, [&](int i) {
        auto button = createButton<LargeButton>({.width = 170, .color = colors[i], .label = words[i], .iconAssetId = i == 2 ? "MFDiamond" : ""});
        return button;
    });
    row(120, [&](int i) { return createButton<MediumButton>({.width = 135, .color = colors[i], .label = words[i], .iconAssetId = i == 2 ? "SpeedUp" : ""}); });
    row(190, [&](int i) {
        auto button = createButton<LargeButton>({.width = 170, .color = Colors::green, .label = "State"}, true);
        if (i == 1) button->setSelected(true);
        if (i == 2) button->setEnabled(false);
        return button;
    });
    row(280, [&](int i) {
        auto button = createButton<AbilitySlotButton>({.width = 78, .color = 0xFFFFFF}, true);
        button->icons().byDefault(getDisplayObject("Troop101Portrait"));
        button->setSelected(i == 1);
        button->setEnabled(i != 2);
        return button;
    });
    row(400, [&](int i) {
        auto button = createAndAddTabButton(*page, 150, i < 2 ? ButtonSkins::tab : ButtonSkins::subTab, "Reports",
                                            &getTextFormat(22, velum::TextAlign::center));
        button->setSelected(i % 2 == 0);
        return button;
    });
    row(470, [&](int i) -> std::shared_ptr<velum::DisplayObject> {
        if (i < 2) return std::make_shared<MPRigidButton>(i ? "InfoButton" : "WindowCloseButton", i ? "InfoButton" : "WindowCloseButton");
        auto toggle = createAndAddToggleSwitch(*page);
        toggle->setSelected(i == 2);
        return toggle;
    });
    const auto main = createAndAddMainframeButton(*page, {"MFSmallGrayButtonBg", "MFSettings"});
    main->setPosition(420, 470);
    const auto stat = page->addChild(createButton<StatButton>({.width = 46, .color = 0x97D637, .iconAssetId = "UpgradeWhite"}));
    stat->setPosition(520, 480);
    save("buttons");
}

TEST_P(Gallery, bars) {
    auto page = plate(800, 600);
    double y = 40;
    const auto place = [&](const std::shared_ptr<MPProgressBarWithLabel>& bar, const std::string& text) {
        bar->setPosition(40, y);
        bar->progressBar().setValue(45);
        bar->backProgressBar().setValue(60);
        bar->label().setText(text);
        y += 60;
        bar->validateLayout();
    };
    const MPTextFormat& centred = getTextFormat(20, velum::TextAlign::center);
    place(createAndAddProgressBarWithLabel<MPProgressBarWithLabel>(*page, {.width = 300, .height = 30, .format = &centred, .fillColor = 0x50478A, .backFillColor = 0xA194FF}), "45 of 100");
    place(createAndAddProgressBarWithLabel<MPProgressBarWithLabel>(*page, {.width = 300, .height = 30, .format = &getTextFormat(20), .fillColor = 0x50478A, .backFillColor = 0xA194FF}), "Left");
    place(createAndAddProgressBarWithLabel<MainframeProgressBar>(*page, {.width = 180, .height = 34, .format = &getTextFormat(20), .fillColor = 0xFBB829, .backFillColor = 0xFFE08A}), "12 500");
    place(createAndAddProgressBarWithLabel<MainframeProgressBar>(*page, {.width = 180, .height = 34, .format = &centred, .fillColor = 0xFBB829, .backFillColor = 0xFFE08A}), "12 500");
    place(createAndAddProgressBarWithLabel<OverlayProgressBar>(*page, {.width = 120, .height = 18, .format = &getTextFormat(14, velum::TextAlign::center), .fillColor = Colors::green, .backFillColor = Colors::green}), "");
    place(createAndAddProgressBarWithLabel<OverlayProgressBar>(*page, {.width = 120, .height = 18, .format = &getTextFormat(14, velum::TextAlign::center)}), "1m 20s");
    const auto war = createAndAddProgressBarWithLabel<InteractableMainframeProgressBar>(*page, {.width = 111, .height = 107});
    war->progressBar().setValue(40);
    war->backProgressBar().setValue(40);
    war->setPosition(400, 40);
    for (int i = 0; i < 3; ++i) {
        auto badge = page->add<LevelProgressBar>();
        badge->setPosition(400 + i * 120, 200);
        badge->updateWithHero(i ? "Hero1Portrait" : "SeekerPortrait");
        badge->updateWithLevel(i == 2 ? 104 : 7);
        badge->updateWithXp(0.3 + 0.3 * i);
    }
    for (int i = 0; i < 3; ++i) {
        auto slot = page->add<GenericSlotView>(70, i == 1 ? 0xBAE42A : 0x869383);
        slot->updateWithVisual(i == 2 ? "Spell202Portrait" : "Troop103Portrait");
        slot->setPosition(400 + i * 90, 340);
        auto marker = page->add<MarkerView>();
        marker->updateCount(i == 0 ? 3 : i == 1 ? 12 : 120);
        marker->setPosition(400 + i * 90 + 52, 328);
    }
    save("bars", 3);
}
