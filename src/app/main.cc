#include <csignal>
#include <iostream>

#include "app/Client.h"
#include "app/CommandLine.h"
#include "app/LocalServer.h"
#include "platform/Files.h"
#include "platform/Loop.h"
#include "platform/NativeStage.h"
#include "services/Constants.h"

namespace {

volatile std::sig_atomic_t isAskedToEnd = 0;

void endWhenAsked() {
    for (const int signal : {SIGTERM, SIGINT}) std::signal(signal, [](int) { isAskedToEnd = 1; });
    platform::theLoop().onInput([] {
        if (isAskedToEnd) platform::theLoop().stop();
    });
}

void play() {
    const LocalServer server(theConstants().WEB_API_END_POINT_URL);
    platform::theStage().open({});
    {
        Client client;
        client.start();
        endWhenAsked();
        platform::theLoop().run();
    }
    platform::theStage().close();
}

}  // namespace

int main(int argc, char** argv) {
    const CommandLine commandLine = readCommandLine({argv + 1, static_cast<std::size_t>(argc - 1)});
    if (commandLine.answer) {
        (commandLine.isMistake ? std::cerr : std::cout) << *commandLine.answer;
        return commandLine.isMistake ? 2 : 0;
    }
    if (!commandLine.dataDir.empty()) platform::keepFilesIn(commandLine.dataDir);

    try {
        play();
    } catch (const std::exception& error) {
        platform::theApplication().fail(error.what());
    }
}
