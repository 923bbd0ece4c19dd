// What a window lays over all that is behind it, by velum and by SFML.
#include "Frames.h"
#include "velum/Quad.h"

namespace {

void velumShade(benchmark::State& state) {
    measureVelum(state, [](velum::Velum& velum) {
        const auto shade = velum.stage().add<velum::Quad>(width, height, 0);
        return [shade](int frame) { shade->setAlpha(frame % 2 ? 0.5 : 0.6); };
    });
}

#ifdef VARN_HAS_SFML
void sfmlShade(benchmark::State& state) {
    measureSfml(state, [](sf::RenderWindow& window) {
        return [&window](int frame) {
            sf::RectangleShape shade({width, height});
            shade.setFillColor({0, 0, 0, static_cast<sf::Uint8>(frame % 2 ? 128 : 153)});
            window.draw(shade);
        };
    });
}
BENCHMARK(sfmlShade)->Apply(asFrames);
#endif
BENCHMARK(velumShade)->Apply(asFrames);

}  // namespace
