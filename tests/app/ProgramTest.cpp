#include <gmock/gmock.h>
#include <netinet/in.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <optional>
#include <regex>
#include <thread>

#include "SourceFolder.h"
#include "app/LocalServer.h"
#include "base/Error.h"
#include "platform/Files.h"
#include "platform/Http.h"
#include "services/Kept.h"

using testing::HasSubstr;
namespace fs = std::filesystem;

namespace {

bool isFree(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const int again = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &again, sizeof again);
    const bool free = bind(listener, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
    close(listener);
    return free;
}

// The server takes three in a row. The system gives these to nobody by itself, and the mark keeps other tests
// away from them until this one has ended.
int threeFreePorts() {
    for (int port = 10'000; port < 30'000; port += 3) {
        sockaddr_un mark{.sun_family = AF_UNIX, .sun_path = {}};  // a name that starts with 0 is no file
        std::snprintf(mark.sun_path + 1, sizeof mark.sun_path - 1, "varn test at port %d", port);
        const int holder = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
        if (bind(holder, reinterpret_cast<const sockaddr*>(&mark), sizeof mark) == 0 && isFree(port) &&
            isFree(port + 1) && isFree(port + 2))
            return port;
        close(holder);
    }
    throw Error("all ports are taken");
}

void awaitOpen(LocalServer& server) {
    EXPECT_TRUE(turnUntil([&] { return server.open(); })) << "it neither opens nor says why";
}

std::string textOf(const fs::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

// The game as a program of its own, in the home folder of somebody who has never played.
class Program {
public:
    explicit Program(const fs::path& home, const std::vector<std::string>& arguments,
                     const char* display = "offscreen", bool hasErrorStream = true)
        : output_(home / "output"), log_(home / ".local/share/varn/varn.log") {
        process_ = fork();
        if (process_ == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            setpgid(0, 0);
            setenv("HOME", home.c_str(), 1);
            setenv("XDG_CONFIG_HOME", (home / "settings").c_str(), 1);
            for (const char* other : {"XDG_DATA_HOME", "XDG_CACHE_HOME", "DBUS_SESSION_BUS_ADDRESS"})
                unsetenv(other);
            if (display)
                setenv("SDL_VIDEODRIVER", display, 1);
            else
                for (const char* any : {"SDL_VIDEODRIVER", "DISPLAY", "WAYLAND_DISPLAY"}) unsetenv(any);
            setenv("SDL_AUDIODRIVER", "dummy", 1);
            if (!freopen(output_.c_str(), "w", stdout)) _exit(99);
            hasErrorStream ? dup2(STDOUT_FILENO, STDERR_FILENO) : close(STDERR_FILENO);
            std::vector<char*> words{const_cast<char*>("varn")};
            for (const std::string& argument : arguments)
                words.push_back(const_cast<char*>(argument.c_str()));
            words.push_back(nullptr);
            execv(VARN_PROGRAM, words.data());
            _exit(99);
        }
    }
    ~Program() {
        if (process_ <= 0) return;
        kill(process_, SIGKILL);
        waitpid(process_, nullptr, 0);
    }

    std::string output() const { return textOf(output_); }
    std::string log() const { return textOf(log_); }
    bool says(const std::string& text) const {
        for (int i = 0; i < 3000 && log().find(text) == std::string::npos; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        return log().find(text) != std::string::npos;
    }
    // As a terminal does: all of its job hear it.
    void ask(int signal) const { kill(-process_, signal); }
    // -1 if it did not end by itself.
    int exitCode() {
        int status = 0;
        waitpid(std::exchange(process_, 0), &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

private:
    fs::path output_, log_;
    pid_t process_ = 0;
};

}  // namespace

TEST(VarnProgram, answersWithoutADesktop) {
    const struct {
        std::vector<std::string> arguments;
        int code;
        const char* words;
    } cases[] = {
        {{"--version"}, 0, "Varn "},
        {{"--help"}, 0, "--data-dir"},
        {{"--fast"}, 2, "--help"},
        {{"--set", "WEB_API_END_POINT_URL="}, 1, "Varn needs a desktop"},
    };
    for (const auto& c : cases) {
        const Kept home;
        Program game(home.folder, c.arguments, nullptr);
        EXPECT_EQ(game.exitCode(), c.code) << c.words;
        EXPECT_THAT(game.output(), HasSubstr(c.words));
        EXPECT_EQ(fs::exists(home.folder / "settings"), c.code == 1) << "an answer leaves no trace";
    }
}

// Without it the player would ask for a new login in vain.
TEST(LocalServer, comesBackWhenItHasDied) {
    const Kept home;
    const int port = threeFreePorts();
    LocalServer server("http://127.0.0.1:" + std::to_string(port) + "/api");
    for (const char* when : {"at the start", "after its end"}) {
        awaitOpen(server);
        EXPECT_FALSE(isFree(port)) << when;
        pid_t child = 0;
        std::ifstream("/proc/thread-self/children") >> child;
        ASSERT_GT(child, 0) << when;
        kill(child, SIGKILL);
        siginfo_t ended;
        waitid(P_PID, static_cast<id_t>(child), &ended, WEXITED | WNOWAIT);
    }
}

// All three games start in the same moment.
TEST(LocalServer, belongsToOnePlayer) {
    const std::string usual = "http://127.0.0.1:7420/api";
    const Kept home;
    LocalServer anna(usual), sameAnna(usual), bert(usual);
    anna.open(), sameAnna.open();
    const Kept berts;
    bert.open();
    for (LocalServer* game : {&anna, &sameAnna, &bert}) {
        awaitOpen(*game);
        EXPECT_EQ(game->trouble(), "");
    }
    EXPECT_EQ(anna.url(), sameAnna.url()) << "she has opened the game twice";
    EXPECT_NE(anna.url(), bert.url());
}

// Who has opened the game twice closes one, while the other is still loading.
TEST(LocalServer, staysForWhoeverKnowsIt) {
    const std::string usual = "http://127.0.0.1:7420/api";
    const Kept home;
    std::optional<LocalServer> first(usual), second(usual);
    awaitOpen(*first);
    awaitOpen(*second);
    const int port = std::stoi(second->url().substr(std::string("http://127.0.0.1:").size()));
    first.reset();  // it has waited for the end in vain
    EXPECT_FALSE(isFree(port));
    second.reset();
    EXPECT_TRUE(turnUntil([&] { return isFree(port); }));
}

// Who plays with a neighbour waits for the neighbour's server, where their city is.
TEST(LocalServer, leavesThePlaceOfANeighboursServerFree) {
    const int port = threeFreePorts();
    const std::string url = "http://127.0.0.1:" + std::to_string(port) + "/api";
    LocalServer guest(url);
    {
        const Kept home;
        LocalServer host(url);
        awaitOpen(host);
        const Kept guests;
        awaitOpen(guest);
    }
    ASSERT_TRUE(turnUntil([&] { return isFree(port); })) << "the host's server ends soon after the game";
    const Kept guests;
    awaitOpen(guest);
    EXPECT_TRUE(isFree(port));
}

TEST(LocalServer, saysWhyItCannotStart) {
    const Kept home;
    LocalServer server("http://127.0.0.1:7420/api");
    const fs::path accounts = platform::storageFolder().path() / "server/accounts.db";
    fs::create_directories(accounts.parent_path());
    std::ofstream(accounts) << std::string(5000, 'x');
    awaitOpen(server);
    EXPECT_THAT(server.trouble(), HasSubstr(accounts.string()));
    EXPECT_EQ(server.url(), "") << "another player's server may be behind any other";
    fs::remove(accounts);
    awaitOpen(server);
    EXPECT_EQ(server.trouble(), "");
    EXPECT_NE(server.url(), "");
}

// As a double click does it.
TEST(VarnProgram, makesOneCityForTwoFirstStarts) {
    const Kept home;
    const std::vector<std::string> arguments{
        "--set", "WEB_API_END_POINT_URL=http://127.0.0.1:" + std::to_string(threeFreePorts()) + "/api"};
    const auto player = [](const std::string& log) {
        std::smatch found;
        return std::regex_search(log, found, std::regex(R"(ServerAuthMessage[^\n]*?id:(\d+))"))
                   ? found[1].str()
                   : "nobody";
    };
    const fs::path folder = home.folder / ".local/share/varn";
    Program first(home.folder, arguments);
    ASSERT_TRUE(turnUntil([&] { return fs::exists(folder / "varn.log"); })) << first.output();
    Program second(home.folder, arguments);
    EXPECT_TRUE(second.says("SERVER-RECV: UserStatusResponseMessage")) << second.log();
    const auto playerOfFirst = [&] { return player(textOf(folder / "varn-before.log")); };
    EXPECT_TRUE(turnUntil([&] { return playerOfFirst() != "nobody"; })) << "it may be the later one";
    EXPECT_EQ(player(second.log()), playerOfFirst());
}

// Half of a copied folder is worse than none: the city would be black, or a button missing.
TEST(VarnProgram, saysWhichPicturesAreMissing) {
    const fs::path whole = fs::path(sourceFolder()) / "assets";
    for (const char* damaged : {"sd/Ui.webp", "canvas/troops/Grunt.webp"}) {
        const Kept home;
        const fs::path assets = home.folder / "assets", file = assets / damaged;
        fs::copy(whole, assets, fs::copy_options::recursive);
        fs::remove(file);
        std::ofstream(file) << textOf(whole / damaged).substr(0, 5000);
        Program game(home.folder, {"--set", "ASSETS=" + assets.string()});
        EXPECT_EQ(game.exitCode(), 1) << damaged;
        EXPECT_THAT(game.log(), HasSubstr("\"" + file.stem().string() + "\" are missing or damaged"));
    }
}

// From the very first start to the city, with a server of its own, whatever lies in the settings folder, and
// also if whoever starts it has closed a standard stream.
TEST(VarnProgram, leavesNothingRunningWhenItIsAskedToEnd) {
    const Kept home;
    home.write("settings/varn/VarnSharedObjects", R"({"Tolm-Varn-Music-En)");
    home.write("settings/varn/settings.json", "{");
    const int port = threeFreePorts();
    Program game(home.folder,
                 {"--set", "WEB_API_END_POINT_URL=http://127.0.0.1:" + std::to_string(port) + "/api"},
                 "offscreen", false);
    EXPECT_TRUE(game.says("SERVER-RECV: UserStatusResponseMessage")) << game.log();
    EXPECT_FALSE(isFree(port));

    // Ctrl+Z is no end. Whoever then starts the game anew needs the server.
    game.ask(SIGSTOP);
    bool answers = false;
    const Connections here;
    platform::httpPost("http://127.0.0.1:" + std::to_string(port), {}, here, [&](auto&&) { answers = true; });
    EXPECT_TRUE(turnUntil([&] { return answers; }));
    game.ask(SIGCONT);

    game.ask(SIGTERM);
    EXPECT_EQ(game.exitCode(), 0);
    EXPECT_TRUE(turnUntil([&] { return isFree(port); })) << "its server goes, if not in the same moment";
    EXPECT_THAT(game.log(), HasSubstr("VarnSharedObjects is damaged and starts anew"));
    EXPECT_THAT(game.log(), HasSubstr("settings.json is no JSON object and is ignored"));
    EXPECT_THAT(game.output(), HasSubstr("varn.log"));
    EXPECT_EQ(std::ranges::count(game.output(), '\n'), 1) << "what a person reads: " << game.output();
    EXPECT_TRUE(fs::exists(home.folder / ".local/share/varn/Tolm-Varn-Config-File-Domain"));
}
