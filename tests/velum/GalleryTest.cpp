#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "Screen.h"
#include "velum/AssetManager.h"
#include "velum/ColorMatrixFilter.h"
#include "velum/Image.h"
#include "velum/Particles.h"
#include "velum/Quad.h"
#include "velum/TextRenderer.h"

using namespace velum;

namespace {

std::shared_ptr<TextRenderer> write(Container& parent, double x, double y, double size,
                                    const std::string& words, std::vector<TextFilter> filters = {},
                                    std::uint32_t color = 0xFFFFFF) {
    auto text = parent.add<TextRenderer>(words);
    text->setElementFormat({FontFace::normal, size, color});
    text->setNativeFilters(std::move(filters));
    text->setPosition(x, y);
    return text;
}

std::string installed(const std::string& name) {
    const auto bytes = platform::readInstalled(name);
    return {bytes.begin(), bytes.end()};
}

}  // namespace

TEST(Gallery, isWorthALook) {
    Screen screen;
    Stage& stage = screen.stage;
    stage.setColor(0x54704A);
    const TextFilter glow{.color = 0, .blur = 3};

    int y = 10;
    for (int size : {10, 12, 14, 16, 18, 20, 24, 30, 36, 44}) {
        const int blur = static_cast<int>(std::floor(size / 8.0 + 0.5));
        write(stage, 16, y, size, "The city of Varn " + std::to_string(size), {{.color = 0, .blur = blur}});
        y += size + 8;
    }

    stage.add<Quad>(260, 150, 0xF3E6C4)->setPosition(440, 16);
    auto wrapped = write(
        stage, 450, 22, 18,
        "A wrapped text in the middle, of more words than fit on one line. And a line\nbreak.", {}, 0x31140C);
    wrapped->setWordWrap(true);
    wrapped->setWidth(240);
    wrapped->setTextAlign(TextAlign::center);

    auto shrunk = write(stage, 450, 180, 30, "This one shrinks to its line", {glow});
    shrunk->setWordWrap(true);
    shrunk->setShrinksToOneLine(true);
    shrunk->setWidth(240);
    auto cutOff = write(stage, 450, 220, 24, "This one is cut off at the end", {glow});
    cutOff->setWidth(240);
    write(stage, 450, 255, 30, "Dropped shadow", {{.kind = TextFilter::Kind::dropShadow, .distance = 3}});
    write(stage, 450, 295, 30, "White glow", {{.color = 0xFFFFFF, .blur = 6}}, 0x542110);

    AssetManager assets;
    assets.enqueue((platform::installFolder() / "sd/Ui").string());
    assets.enqueueWithName((platform::installFolder() / "sd/Ui.xml").string(), "description");
    assets.loadQueue([](double) {});
    while (assets.isLoading()) screen.frame();
    auto star = assets.texture("VictoryStar");
    ASSERT_TRUE(star);
    const auto filtered = [&](double x, const char* words, auto change) {
        auto image = stage.add<Image>(star);
        image->setPosition(x, 20);
        image->setHeight(90);
        image->setScaleX(image->scaleY());
        auto filter = std::make_shared<ColorMatrixFilter>();
        change(*filter);
        image->setFilter(filter);
        write(stage, x + 20, 115, 14, words, {{.blur = 2}});
    };
    filtered(720, "plain", [](auto&) {});
    filtered(800, "grey", [](auto& f) { f.adjustSaturation(-1); });
    filtered(880, "bright", [](auto& f) { f.adjustBrightness(0.5); });
    filtered(960, "dark", [](auto& f) { f.adjustBrightness(-0.3); });
    filtered(1040, "red", [](auto& f) { f.tint(0xFF0000); });

    auto clipped = stage.add<Container>();
    clipped->setPosition(730, 170);
    clipped->add<Image>(star);
    clipped->setClipRect(Rect{0, 20, 75, 50});
    write(*clipped, 10, 25, 30, "clipped", {glow});

    auto masked = stage.add<Container>();
    masked->setPosition(830, 180);
    masked->add<Quad>(110, 110, 0x223366);
    masked->add<Image>(assets.texture("LevelProgressBarFill"))->setPosition(10, 10);
    std::vector<Point> pie{{55, 55}};
    for (double turn : {0.0, 1 / 6.0, 2 / 6.0, 3 / 6.0, 4 / 6.0, 0.75}) {
        const double angle = turn * 2 * std::numbers::pi - std::numbers::pi / 2;
        pie.push_back({55 + 55 * std::cos(angle), 55 + 55 * std::sin(angle)});
    }
    masked->setMask(pie);

    auto turned = stage.add<Container>();
    turned->setPosition(1020, 240);
    turned->setRotation(0.4);
    turned->add<Quad>(90, 60, 0xBAE42A)->setPosition(-45, -30);
    write(*turned, -40, -15, 20, "turned", {glow});

    int row = 0;
    for (auto [name, curve] : {std::pair{"linear", &linear},
                               {"easeIn", &easeIn},
                               {"easeOut", &easeOut},
                               {"easeInOut", &easeInOut},
                               {"easeInBack", &easeInBack},
                               {"easeOutBounce", &easeOutBounce}}) {
        write(stage, 450, 345 + row * 26, 14, name, {{.blur = 2}});
        for (int i = 0; i < 11; ++i) {
            auto dot = stage.add<Quad>(12, 12, 0xFFC93F);
            dot->setPosition(580, 347 + row * 26);
            // Each dot stands where the same tween is a tenth of a second later.
            screen.juggler().tween(dot, 1).x(1000).ease(curve).after(1 - i * 0.1);
        }
        ++row;
    }
    screen.frame(1);

    auto options = ParticleOptions::fromXml(installed("builtin/particles/sparkles.xml"),
                                            assets.texture("FireworkParticle"));
    ASSERT_TRUE(options);
    auto sparkles = stage.add<ParticleSystem>(*options);
    sparkles->setEmitterX(300);
    sparkles->setEmitterY(500);
    sparkles->start();
    for (int i = 0; i < 12; ++i) screen.frame(1 / 60.0);

    screen.save("velum");
}
