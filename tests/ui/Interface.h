/*
 * Sets up a working interface for tests: stage, texts, atlases, theme, mediators and root screen,
 * all made by start, which the pilot is given to run. From then on a frame handler advances and
 * draws the stage on each frame of the platform's loop. The destructor takes things down by hand,
 * because the theme in use and the atlases are held outside this object.
 */
#pragma once

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "SourceFolder.h"
#include "base/Json.h"
#include "base/PText.h"
#include "context/Mediator.h"
#include "pilot/Pilot.h"
#include "platform/Files.h"
#include "platform/Loop.h"
#include "platform/NativeStage.h"
#include "services/AtlasManager.h"
#include "services/Environment.h"
#include "ui/Mediators.h"
#include "ui/MobileTheme.h"
#include "ui/layers/RootScreen.h"
#include "ui/windows/PromptWindow.h"
#include "ui/windows/ResourcesWindow.h"
#include "velum/Velum.h"

// The interface with its pictures, texts, looks and layers, but without a game behind it.
class Interface {
public:
    // pilot is declared last, so the members that start fills already exist when it runs.
    explicit Interface(const Pilot::Options& screen = {}) : pilot([&] { start(screen); }, screen) {}
    // The views go first, while the context still holds the mediators and the theme; then the
    // theme, velum and at last the pictures.
    ~Interface() {
        velum->stage().removeChildren(true);
        velum::Theme::use(nullptr);
        velum.reset();
        theAtlasManager().dispose();
    }

    velum::Stage& stage() { return velum->stage(); }
    velum::Juggler& juggler() { return velum->juggler(); }
    EventBus& bus() { return context.get<EventBus>(); }
    MediatorMap& mediators() { return context.get<MediatorMap>(); }

    Context context;
    std::unique_ptr<velum::Velum> velum;
    std::shared_ptr<RootScreen> root;
    Connections connections;
    Pilot pilot;

private:
    void start(const Pilot::Options& screen) {
        Environment& environment = theEnvironment();
        environment.setStageSize({static_cast<double>(screen.width), static_cast<double>(screen.height)});
        velum = std::make_unique<velum::Velum>(velum::Velum::Options{
            .stage = {environment.stageWidthDp, environment.stageHeightDp}, .viewport = environment.stagePx});
        environment.contentScaleFactor = velum->contentScaleFactor();
        loadTexts();
        loadPictures();

        // Connected before the root is added, or its views would arrive without mediators.
        stage().viewCame.add([this](View& view) { mediators().viewCame(view); });
        stage().viewLeaves.add([this](View& view) { mediators().viewLeaves(view); });
        // Layouts wait until velum has advanced, so changes made in a frame are laid out before it
        // is drawn.
        connections += platform::theLoop().onFrame([this] {
            mediators().sweep();
            velum->advance();
            TwoPassLayout::drawWaitingLayouts();
            velum->clear();
            velum->draw();
            platform::theStage().present();
        });
        bindInterfaceMediators(mediators());

        velum::Theme::use(&context.get<MobileTheme>());
        root = stage().add<RootScreen>();
    }
    static void loadTexts() {
        theTexts().installCoreTexts();
        theTexts().addLanguage(Languages::ENGLISH);
        theTexts().setActiveLanguageById(Languages::ENGLISH.id);
        std::ifstream file(sourceFolder() + "/content/Language.json");
        theTexts().install(Languages::ENGLISH, Json::parse(file));
    }
    static void loadPictures() {
        for (const char* name : {"Ui", "UiExtras1", "UiExtras2"}) {
            const std::string path = (platform::installFolder() / "sd" / name).string();
            theAtlasManager().enqueueStaticTextureAtlas(name, path, path + ".xml");
        }
        // Loading can take several turns of the loop, so start waits here; its frame handler is
        // not connected yet, so nothing is drawn meanwhile.
        theAtlasManager().loadStaticTextureAtlasQueue();
        while (theAtlasManager().assetManager().isLoading()) platform::theLoop().turn();
    }
};
