/*
 * Builds particle systems from installed XML configurations and checks when they emit, what moves
 * them and which documents are refused. The systems are advanced directly or by a Velum whose
 * stage holds them.
 */
#include <gtest/gtest.h>

#include "platform/Files.h"
#include "velum/Particles.h"
#include "velum/Velum.h"

using namespace velum;

namespace {

ParticleOptions optionsOf(const std::string& name) {
    const auto xml = platform::readInstalled("builtin/particles/" + name + ".xml");
    return ParticleOptions::fromXml({reinterpret_cast<const char*>(xml.data()), xml.size()}, nullptr).value();
}

}  // namespace

TEST(Particles, sparklesEndByThemselves) {
    auto sparkles = std::make_shared<ParticleSystem>(optionsOf("sparkles"));
    sparkles->start();
    sparkles->advance(0.1);
    EXPECT_GT(sparkles->particleCount(), 5);
    // Two more seconds in steps of 1/60, time for the emission to stop and for the last particles
    // to die.
    for (int i = 0; i < 120; ++i) sparkles->advance(1 / 60.0);
    EXPECT_FALSE(sparkles->isEmitting());
    EXPECT_EQ(sparkles->particleCount(), 0);
}

TEST(Particles, moveWithEachStepAndNotWithTheTweens) {
    Velum velum;
    auto tail = velum.stage().add<ParticleSystem>(optionsOf("firework_tail"));
    tail->start(0.5);
    // Had these ten seconds reached the tail, its half second would be used up before the next
    // step.
    velum.juggler().advance(10);
    EXPECT_EQ(tail->particleCount(), 0);
    velum.advanced(0.25);
    const int flying = tail->particleCount();
    EXPECT_GT(flying, 0);
    EXPECT_TRUE(tail->isEmitting());
    // 0.25 + 0.3 = 0.55 seconds, just past the 0.5 given to start.
    velum.advanced(0.3);
    EXPECT_FALSE(tail->isEmitting());
    EXPECT_EQ(velum.stage().hitTest({0, 0}, true), &velum.stage());
}

TEST(Particles, refusesOtherDocuments) {
    for (const char* xml : {"", "<TextureAtlas/>", "<particleEmitterConfig"})
        EXPECT_FALSE(ParticleOptions::fromXml(xml, nullptr)) << xml;
}
