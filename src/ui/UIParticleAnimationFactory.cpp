#include "ui/UIParticleAnimationFactory.h"

#include "base/Error.h"
#include "platform/Files.h"
#include "services/AtlasManager.h"
#include "services/UiSounds.h"
#include "velum/Particles.h"
#include "velum/Velum.h"

using velum::ParticleOptions;
using velum::ParticleSystem;

namespace {

ParticleOptions readOptions(const std::string& name) {
    const Bytes xml = platform::readInstalled("builtin/particles/" + name + ".xml");
    auto options = ParticleOptions::fromXml({reinterpret_cast<const char*>(xml.data()), xml.size()}, nullptr);
    if (!options) throw Error("No particles in " + name + ".xml");
    return *options;
}

std::shared_ptr<ParticleSystem> addSystem(velum::Container& addTo, int childIndex, ParticleOptions options) {
    // Looked up each time: after a restart it is another texture.
    options.texture = theAtlasManager().assetManager().texture("FireworkParticle");
    auto system = addTo.addChildAt(std::make_shared<ParticleSystem>(options), childIndex);
    system->setTouchable(false);
    return system;
}

void setColor(ParticleSystem& system, std::uint32_t argb) {
    system.setStartColor(argb);
    system.setEndColor(argb);
}

void burst(velum::Container& addTo, int childIndex, std::uint32_t color, const ParticleSystem& tail) {
    static const ParticleOptions options = readOptions("firework_burst");
    if (childIndex > addTo.numChildren()) return;
    const auto ball = addSystem(addTo, childIndex, options);
    ball->setEmitterX(tail.emitterX());
    ball->setEmitterY(tail.emitterY());
    setColor(*ball, color);
    ball->start(0.4);
}

}  // namespace

void UIParticleAnimationFactory::createSparkles(velum::Container& addTo, int childIndex, int targetX,
                                                int targetY, double gravityY, double speed) {
    static const ParticleOptions options = readOptions("sparkles");
    if (childIndex > addTo.numChildren()) return;
    const auto sparkles = addSystem(addTo, childIndex, options);
    sparkles->setGravityY(gravityY);
    sparkles->setSpeed(speed);
    sparkles->setEmitterX(targetX);
    sparkles->setEmitterY(targetY);
    sparkles->start();
}

void UIParticleAnimationFactory::createFirework(velum::Container& addTo, int childIndex, std::uint32_t color,
                                                int xEnd, int yEnd) {
    static const ParticleOptions options = readOptions("firework_tail");
    constexpr double climb = 0.7;
    if (childIndex > addTo.numChildren()) return;
    const auto tail = addSystem(addTo, childIndex, options);
    tail->setEmitterX(xEnd);
    tail->setEmitterY(velum::theVelum().stage().stageHeight());
    setColor(*tail, color);
    tail->start(climb);

    velum::theJuggler()
        .tween(tail, climb)
        .to<&ParticleSystem::emitterY, &ParticleSystem::setEmitterY>(yEnd)
        .onEnd(addTo, [=, &addTo, fading = tail.get()] {
            velum::theJuggler().tween(*fading, 0.4).alpha(0).ease(velum::easeOut);
            playSFX("s_fireworks_1", {.allowMultiple = true});
            burst(addTo, childIndex, color, *fading);
        });
}
