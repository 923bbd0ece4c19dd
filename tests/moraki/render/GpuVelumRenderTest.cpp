#include "moraki/render/GpuVelumRender.h"

#include <gtest/gtest.h>

#include "Crowd.h"
#include "moraki/BaseInteract.h"
#include "moraki/SpriteFilter.h"
#include "moraki/render/SceneTouches.h"
#include "velum/Quad.h"
#include "../../velum/Screen.h"

namespace {

const Art& art() {
    static const Art all(VARN_SOURCE_DIR "/assets/canvas");
    return all;
}

void save(const std::string& name) {
    const std::filesystem::path folder = platform::setting("PICTURES", "pictures");
    std::filesystem::create_directories(folder);
    platform::savePng(platform::theStage().screenshot(), folder / (name + ".png"));
}

SceneOptions drawnBy(velum::Velum& velum) {
    velum.setSharesFrame(true);
    return {.makeRender = [&velum] { return std::make_shared<GpuVelumRender>(velum); }};
}

}  // namespace

TEST(GpuVelumRender, drawsACrowdThatThePlayerPansAndZooms) {
    Screen screen;
    Crowd crowd(art(), drawnBy(screen.velum()));
    const SceneTouches touches(*crowd.root->userInteract, screen.velum());
    crowd.run(60);
    save("scene-1-start");

    const Viewport& viewport = *crowd.root->viewport;
    const double scale = viewport.scale();
    platform::theStage().injectWheel(5);
    platform::theLoop().turn();
    crowd.run(10);
    EXPECT_LT(viewport.scale(), scale);
    save("scene-2-near");

    crowd.root->viewport->zoomOutMax();
    crowd.run(10);
    save("scene-3-far");
    EXPECT_GT(static_cast<const GpuVelumRender*>(crowd.root->render)->callCount(), 6);
}
