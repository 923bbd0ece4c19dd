// A screen of 300 controls whose bars move: buttons with labels, progress bars, and panels with a line of
// text. SFML draws the same pictures, slice by slice.
#include <cmath>

#include "Frames.h"
#include "SourceFolder.h"
#include "velum/controls/Button.h"
#include "velum/controls/Label.h"
#include "velum/controls/ProgressBar.h"
#include "velum/controls/SlicedImage.h"

namespace {

// The grid fills 1128 by 625 of the window's 1136 by 640, and 12 times 25 gives the 300 controls.
constexpr int columns = 12, rows = 25, cellWidth = 94, cellHeight = 25, skin = 24;

// A light frame around a darker middle.
platform::Picture skinPicture() {
    platform::Picture picture(skin, skin, platform::Picture::Order::bgra);
    for (int y = 0; y < skin; ++y)
        for (int x = 0; x < skin; ++x) {
            // The distance to the nearest edge, so the frame is three pixels wide: at x = 21, y =
            // 12 it is 23 - 21 = 2, which is still frame.
            const bool frame = std::min({x, y, skin - 1 - x, skin - 1 - y}) < 3;
            // Grey has three equal channels, so SFML can take these pixels as they are, although
            // it expects red first.
            std::fill_n(picture.at(x, y), 3, static_cast<std::uint8_t>(frame ? 220 : 90));
            picture.at(x, y)[3] = 255;
        }
    return picture;
}

int colorOf(int i) {
    // The remainder is taken before the sum, so the result stays between 0x404040 and 0xFFFFFE and
    // fits in 24 bits. For i = 1 it is 0x405F2F.
    return 0x404040 + i * 7919 % 0xBFBFBF;
}
double valueOf(int i, int frame) {
    // Runs from 0 to 99 and starts over: bar 3 in frame 70 has 39 + 70 = 109, thus 9.
    return (i * 13 + frame) % 100;
}

void velumControls(benchmark::State& state) {
    measureVelum(state, [](velum::Velum& velum) {
        const auto texture = velum::Texture::fromPicture(skinPicture());
        const auto slices = [&](int i) {
            // The middle 16 of 24 pixels, which leaves corners of 4, wide enough to hold the whole
            // frame.
            auto image = std::make_shared<velum::SlicedImage>(texture, Rect{4, 4, 16, 16});
            image->setColor(static_cast<std::uint32_t>(colorOf(i)));
            image->setWidth(cellWidth - 2);
            image->setHeight(cellHeight - 2);
            return image;
        };
        const std::vector<velum::TextFilter> glow{{.color = 0, .blur = 2}};
        std::vector<std::shared_ptr<velum::ProgressBar>> bars;
        for (int i = 0; i < columns * rows; ++i) {
            std::shared_ptr<velum::Control> control;
            // Button, bar and panel take turns, so there are a hundred of each.
            if (i % 3 == 0) {
                auto button = std::make_shared<velum::Button>("Button " + std::to_string(i));
                button->skins().byDefault(slices(i));
                button->labelFormats().byDefault({velum::FontFace::normal, 14, 0xFFFFFF});
                button->labelRenderer().setNativeFilters(glow);
                control = button;
            } else if (i % 3 == 1) {
                auto bar = std::make_shared<velum::ProgressBar>();
                bar->setBackgroundSkin(slices(i));
                bar->setFillSkin(slices(i + 1));
                bar->setRange(0, 100);
                bars.push_back(bar);
                control = bar;
            } else {
                // The panel goes to the stage before its label, which therefore lies on top.
                velum.stage().addChild(slices(i))->setPosition(i % columns * cellWidth,
                                                               i / columns * cellHeight);
                auto label = std::make_shared<velum::Label>("Label " + std::to_string(i));
                label->textRenderer().setElementFormat({velum::FontFace::normal, 14, 0xFFFFFF});
                label->textRenderer().setNativeFilters(glow);
                control = label;
            }
            // Row by row: control 14 is in column 2 of row 1, at 188, 25.
            control->setPosition(i % columns * cellWidth, i / columns * cellHeight);
            control->setWidth(cellWidth - 2);
            control->setHeight(cellHeight - 2);
            velum.stage().addChild(control);
        }
        // Only the bars change from frame to frame. The copy of the list keeps them within reach
        // after this setup has returned.
        return [bars](int frame) {
            for (std::size_t i = 0; i < bars.size(); ++i)
                bars[i]->setValue(valueOf(static_cast<int>(i), frame));
        };
    });
}

#ifdef VARN_HAS_SFML
void sfmlControls(benchmark::State& state) {
    measureSfml(state, [](sf::RenderWindow& window) {
        sf::Image image;
        image.create(skin, skin, skinPicture().pixels.data());
        // Sprites and texts only point to their texture and font. Shared ownership keeps both at
        // one address while the returned lambda, which holds them, is moved about.
        auto texture = std::make_shared<sf::Texture>();
        texture->loadFromImage(image);
        auto font = std::make_shared<sf::Font>();
        font->loadFromFile(sourceFolder() + "/assets/builtin/fonts/normal.ttf");
        std::vector<sf::Text> texts;
        for (int i = 0; i < columns * rows; ++i) {
            texts.emplace_back((i % 3 ? "Label " : "Button ") + std::to_string(i), *font, 14);
            texts.back().setOutlineThickness(1);
            texts.back().setPosition(static_cast<float>(i % columns * cellWidth + 10),
                                     static_cast<float>(i / columns * cellHeight + 2));
        }
        auto drawSlices = [&window, slice = sf::Sprite(*texture)](int i, double share) mutable {
            // SFML wants the alpha in the lowest byte, hence the shift.
            slice.setColor(sf::Color(static_cast<sf::Uint32>(colorOf(i)) << 8 | 255));
            // Where the slices begin and end, in the texture and on the screen. The corners keep
            // their 4 pixels, the middle stretches from 16 to 84 across and to 15 down.
            const int cuts[] = {0, 4, 20, 24}, x[] = {0, 4, cellWidth - 6, cellWidth - 2},
                      y[] = {0, 4, cellHeight - 6, cellHeight - 2};
            for (int row = 0; row < 3; ++row)
                for (int column = 0; column < 3; ++column) {
                    // How much of this column lies left of the bar's end. With a share of 0.5 the
                    // end is at 46: the left column shows 4 pixels, the middle 46 - 4 = 42, the
                    // right none.
                    const double seen =
                        std::clamp((cellWidth - 2) * share - x[column], 0.0, 1.0 * x[column + 1] - x[column]);
                    if (seen == 0) continue;
                    const int w = cuts[column + 1] - cuts[column], h = cuts[row + 1] - cuts[row];
                    slice.setTextureRect({cuts[column], cuts[row], w, h});
                    slice.setScale(static_cast<float>(seen / w),
                                   static_cast<float>(y[row + 1] - y[row]) / static_cast<float>(h));
                    slice.setPosition(static_cast<float>(i % columns * cellWidth + x[column]),
                                      static_cast<float>(i / columns * cellHeight + y[row]));
                    window.draw(slice);
                }
        };
        return [texts, drawSlices, texture, font, &window](int frame) mutable {
            for (int i = 0; i < columns * rows; ++i) {
                drawSlices(i, 1);
                // The whole background is drawn already, and the fill goes over it. Cell 4 is bar
                // 1, as i / 3 counts the bars like the list in velumControls.
                if (i % 3 == 1)
                    drawSlices(i, valueOf(i / 3, frame) / 100);
                else
                    window.draw(texts[static_cast<std::size_t>(i)]);
            }
        };
    });
}
BENCHMARK(sfmlControls)->Arg(300)->Apply(asFrames);
#endif
// The 300 only shows in the name; neither function reads it.
BENCHMARK(velumControls)->Arg(300)->Apply(asFrames);

}  // namespace
