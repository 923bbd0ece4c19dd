/*
 * Opens an offscreen stage, loads the atlases found on disk and lends them to a scene, whose
 * frames can then be saved as PNG files. The constructor sets up stage, pictures and Velum in that
 * order, and the destructor takes them down in reverse. The scene gets its pictures and its
 * renderer through options, which refer to this object.
 */
#pragma once

#include <filesystem>
#include <string>

#include "SourceFolder.h"
#include "moraki/GameRoot.h"
#include "moraki/Projection.h"
#include "moraki/Viewport.h"
#include "moraki/render/ShownAtOnce.h"
#include "platform/Loop.h"
#include "platform/NativeStage.h"
#include "platform/Picture.h"
#include "services/AtlasManager.h"
#include "velum/Velum.h"

// Sees a scene as a player does, with the game's own art, and saves pictures of it.
class Eyes {
public:
    explicit Eyes(std::filesystem::path pictures) : folder_(std::move(pictures)) {
        std::filesystem::create_directories(folder_);
        platform::theStage().open({.offscreen = true});
        loadPictures();
        velum_ = std::make_unique<velum::Velum>();
    }
    ~Eyes() {
        velum_.reset();
        theAtlasManager().dispose();
        platform::theStage().close();
    }

    // For the scene, which has to go first.
    SceneOptions options() const {
        return {.atlasReference =
                    [](const std::string& name) { return theAtlasManager().getAtlasReference(name); },
                .makeRender = [this] { return std::make_shared<ShownAtOnce>(*velum_); }};
    }
    void save(const std::string& name) const {
        platform::savePng(platform::theStage().screenshot(), folder_ / (name + ".png"));
    }
    // Puts a point of the ground in the middle; seen from the next pass on.
    static void lookAt(GameRoot& root, Point ground, double scale) {
        root.viewport->zoomFixed(scale);
        // Scale and layout come before the centering, so that the middle is found for the new
        // scale.
        root.viewport->arrangeCanvasAndViewport();
        const Point at = root.projectionCalculator->transform(Point3(ground));
        root.viewport->centerTo(at.x, at.y);
    }

private:
    static void loadPictures() {
        namespace files = std::filesystem;
        // Each xml file describes an atlas; the path of its picture is the same without the
        // extension.
        for (const auto& file : files::recursive_directory_iterator(sourceFolder() + "/assets/canvas"))
            if (const files::path path = file.path(); path.extension() == ".xml")
                theAtlasManager().enqueueStaticTextureAtlas(path.stem(), path.parent_path() / path.stem(),
                                                            path);
        bool loaded = false;
        // Holds the listener for this call: it writes to the local flag, so it must not live on
        // after the return. The loop is turned by hand until the queue reports its end.
        Connections end;
        end += theAtlasManager().queueCompleted.addOnce([&] { loaded = true; });
        theAtlasManager().loadStaticTextureAtlasQueue();
        while (!loaded) platform::theLoop().turn();
    }

    const std::filesystem::path folder_;
    std::unique_ptr<velum::Velum> velum_;
};
