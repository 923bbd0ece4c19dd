#pragma once

#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <vector>

#include "context/Context.h"
#include "platform/Loop.h"
#include "platform/Picture.h"
#include "velum/Velum.h"

// The front door of the game: from the opened window to the login, and back to the start whenever a run has
// to end.
//
// A run is a context and a display list. It is never repaired: a restart asks for a new GPU context, and each
// one that comes ends the run there was and begins another. What outlives a run is theEnvironment() and the
// like.
class Client {
public:
    Client() = default;
    Client(const Client&) = delete;
    Client& operator=(const Client&) = delete;
    ~Client();

    // Before the native stage is open, if there is time to win: reads what start() shows, while the window
    // opens.
    void readSplash();
    // The native stage is open. Returns at once; the rest happens on the loop.
    void start();

    // Asked in each frame before a run: whether all is there that it needs from outside.
    std::function<bool()> mayBegin = [] { return true; };
    // A run before anything in it has started, and the present one. Between two runs there is none.
    Signal<Context&> runBegins;
    Context* context() const { return context_.get(); }

private:
    void showSplash();
    void playIntro();
    void learnDeviceId();
    void followStage();
    void onGpuReady();
    void endRun();
    void beginRun();
    void showFrame();
    void restAtHome(int milliseconds);
    void prepareRestart();
    void report(const platform::UncaughtError& error);

    std::future<std::optional<platform::Picture>> splash_;
    std::unique_ptr<velum::Velum> velum_;
    std::unique_ptr<Context> context_;
    Connections run_;  // what ends with the run
    bool canReport_ = false;
    std::vector<platform::UncaughtError> earlyErrors_;  // from before anyone could report them
    Connections connections_;
};
