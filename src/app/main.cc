#include <csignal>
#include <iostream>

#include "app/Client.h"
#include "app/CommandLine.h"
#include "app/LocalServer.h"
#include "base/Error.h"
#include "platform/Files.h"
#include "platform/Loop.h"
#include "platform/NativeStage.h"
#include "platform/Process.h"
#include "services/Constants.h"
#include "services/DocumentConfiguration.h"
#include "services/Environment.h"

namespace {

volatile std::sig_atomic_t isAskedToEnd = 0;

void endWhenAsked() {
    for (const int signal : {SIGTERM, SIGINT}) std::signal(signal, [](int) { isAskedToEnd = 1; });
    platform::theLoop().onInput([] {
        if (isAskedToEnd) platform::theLoop().stop();
    });
}

// Does it, or throws an Error that also says what the player can do.
template <class Work>
void orAdvise(Work work, const std::string& advice) {
    try {
        work();
    } catch (const Error& error) {
        throw Error(std::string(error.what()) + ". " + advice);
    }
}

void play() {
    orAdvise([] { platform::storageFolder(), platform::settingsFolder(); },
             "Varn needs a folder that it can write to. Name one with --data-dir.");
    const std::string log = platform::writeLogToFile();
    LocalServer server(theConstants().WEB_API_END_POINT_URL);
    server.open();  // while the window does the same
    {
        Client client;
        client.mayBegin = [&server] { return server.open(); };
        client.runBegins.add([&server](Context& run) {
            run.get<DocumentConfiguration>().setParameter(DocumentConfiguration::WEB_API_END_POINT_URL,
                                                          server.url());
        });
        theEnvironment().troubleOfOwnServer = [&server] { return server.trouble(); };
        platform::NativeStage& window = platform::theStage();  // before a thread reads the environment
        client.readSplash();
        orAdvise([&] { window.open({}); }, "Varn needs a desktop and a graphics driver with OpenGL ES 3.");
        std::cout << "Have a good time! F11 fills the screen."
                  << (log.empty() ? "" : " The full log is in " + log) << std::endl;
        client.start();
        endWhenAsked();
        platform::theLoop().run();
    }
    platform::theStage().close();
}

}  // namespace

int main(int argc, char** argv) {
    platform::fillStandardStreams();
    const CommandLine commandLine = readCommandLine({argv + 1, static_cast<std::size_t>(argc - 1)});
    if (commandLine.answer) {
        (commandLine.isMistake ? std::cerr : std::cout) << *commandLine.answer;
        return commandLine.isMistake ? 2 : 0;
    }
    if (!commandLine.dataDir.empty()) platform::keepFilesIn(commandLine.dataDir);

    try {
        play();
    } catch (const std::exception& error) {
        std::cout << error.what() << std::endl;
        platform::theApplication().fail(error.what());
    }
}
