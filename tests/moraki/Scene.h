#pragma once

#include <map>
#include <memory>
#include <string>

#include "base/Clock.h"
#include "base/Numbers.h"
#include "moraki/ComponentProvider.h"
#include "moraki/FpsSync.h"
#include "moraki/GameRoot.h"

// A scene whose time stands until it is told to go on. Its atlas has a picture of 100 × 40 for every name but
// those that begin with "no ".
struct Scene {
    Scene() : Scene(SceneOptions{}) {}
    explicit Scene(SceneOptions options) {
        options.clock = &clock;
        atlas.loaded = true;
        if (!options.atlasReference)
            options.atlasReference = [this](const std::string& name) { return picture(name); };
        root = std::make_shared<GameRoot>(std::move(options));
        root->init();
        root->update();  // the first step is the time before the scene
    }
    ~Scene() { root->destroy(); }

    // Passes of 16 ms, which is 0.96 of a logical frame, unless told otherwise.
    void run(int passes = 1, int milliseconds = 16) {
        for (int i = 0; i < passes; ++i) {
            clock.advance(milliseconds);
            root->update();
        }
    }

    std::shared_ptr<GameSprite> sprite(const Point3& point = {}, int layer = 3,
                                       const std::string& asset = "tree") {
        auto made = ComponentProvider::createGameSprite(
            *root, layer,
            {.point = point, .projection = ComponentProvider::PROJECTION_ISO, .assetId = asset});
        made->init();
        return made;
    }

    const AtlasReference* picture(const std::string& name) {
        if (name.starts_with("no ")) return nullptr;
        AtlasReference& reference = references[name];
        reference.name = name;
        reference.uMax = reference.vMax = 1;
        reference.width = 100;
        reference.height = 40;
        reference.atlas = &atlas;
        return &reference;
    }

    DrivenClock clock{5000};
    MorakiAtlas atlas;
    std::map<std::string, AtlasReference> references;
    std::shared_ptr<GameRoot> root;
};
