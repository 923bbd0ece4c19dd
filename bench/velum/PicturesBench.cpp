// Moving pictures of one atlas, drawn by velum and by SFML.
#include <cmath>

#include "Frames.h"
#include "velum/Image.h"

namespace {

constexpr int size = 64, inRow = 16;

// 256 round pictures with soft edges.
platform::Picture atlas(bool premultiplied) {
    // A square of 1024 pixels, 16 pictures to a row.
    platform::Picture picture(size * inRow, size * inRow, platform::Picture::Order::bgra);
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            // Measured from the middle of the pixel to the middle of its picture, which lies
            // between pixels 31 and 32.
            const double distance = std::hypot(x % size - size / 2.0 + 0.5, y % size - size / 2.0 + 0.5);
            // Full up to a radius of 31, gone at 32: a distance of 31.5 gives 0.5.
            const double alpha = std::clamp(size / 2.0 - distance, 0.0, 1.0),
                         factor = premultiplied ? alpha : 1;
            // x / size divides whole numbers, so a picture has one colour throughout, from its
            // column and row.
            const double channels[] = {x / size * 16 * factor, y / size * 16 * factor, 200 * factor,
                                       255 * alpha};
            for (int c = 0; c < 4; ++c) picture.at(x, y)[c] = static_cast<std::uint8_t>(channels[c]);
        }
    return picture;
}

Rect part(int i) {
    // Starts over after 256 pictures: number 300 is column 12, row 2, at 768, 128.
    return {1.0 * size * (i % inRow), 1.0 * size * (i / inRow % inRow), size, size};
}

// Depends on nothing but its arguments, so both sides draw the same scene. The remainder keeps
// each picture wholly inside the window; the speeds differ, from 1.1 to 5.1 pixels a frame across.
Point placeOf(std::size_t i, int frame) {
    const auto n = static_cast<int>(i);
    return {std::fmod(n * 37.3 + frame * (1.1 + n % 5), width - size),
            std::fmod(n * 91.7 + frame * (0.7 + n % 3), height - size)};
}

void velumPictures(benchmark::State& state) {
    measureVelum(state, [&](velum::Velum& velum) {
        const auto texture = velum::Texture::fromPicture(atlas(true));
        std::vector<std::shared_ptr<velum::Image>> images;
        for (int i = 0; i < state.range(0); ++i)
            images.push_back(velum.stage().add<velum::Image>(velum::Texture::region(texture, part(i))));
        return [images](int frame) {
            for (std::size_t i = 0; i < images.size(); ++i) {
                const Point place = placeOf(i, frame);
                images[i]->setPosition(place.x, place.y);
            }
        };
    });
}

#ifdef VARN_HAS_SFML
void sfmlPictures(benchmark::State& state) {
    measureSfml(state, [&](sf::RenderWindow& window) {
        // Not premultiplied, because SFML's usual blending multiplies by alpha itself.
        platform::Picture picture = atlas(false);
        // Swaps blue and red, as sf::Image takes RGBA.
        for (std::size_t i = 0; i < picture.pixels.size(); i += 4)
            std::swap(picture.pixels[i], picture.pixels[i + 2]);
        sf::Image image;
        image.create(size * inRow, size * inRow, picture.pixels.data());
        // The sprites keep only a pointer to it, so the returned lambda holds it as well.
        auto texture = std::make_shared<sf::Texture>();
        texture->loadFromImage(image);
        std::vector<sf::Sprite> sprites;
        for (int i = 0; i < state.range(0); ++i)
            sprites.emplace_back(
                *texture, sf::IntRect(static_cast<int>(part(i).x), static_cast<int>(part(i).y), size, size));
        return [sprites, texture, &window](int frame) mutable {
            for (std::size_t i = 0; i < sprites.size(); ++i) {
                const Point place = placeOf(i, frame);
                sprites[i].setPosition(static_cast<float>(place.x), static_cast<float>(place.y));
                window.draw(sprites[i]);
            }
        };
    });
}
BENCHMARK(sfmlPictures)->Arg(1000)->Arg(5000)->Arg(12000)->Apply(asFrames);
#endif
BENCHMARK(velumPictures)->Arg(1000)->Arg(5000)->Arg(12000)->Apply(asFrames);

}  // namespace
