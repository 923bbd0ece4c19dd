#include "app/LocalServer.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <charconv>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <string_view>
#include <thread>
#include <utility>

#include "base/Log.h"
#include "services/Constants.h"

using namespace std::chrono_literals;

namespace {

namespace fs = std::filesystem;

// The port of an address like "http://127.0.0.1:7420/api"; 0 if it leads to another machine.
int localPort(std::string_view url) {
    constexpr std::string_view scheme = "http://";
    if (!url.starts_with(scheme)) return 0;
    url.remove_prefix(scheme.size());
    url = url.substr(0, url.find('/'));
    const auto colon = url.rfind(':');
    const std::string_view host = url.substr(0, colon);
    if (host != "127.0.0.1" && host != "localhost") return 0;
    int port = 80;
    if (colon != url.npos) std::from_chars(url.data() + colon + 1, url.data() + url.size(), port);
    return port;
}

bool somebodyListensAt(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const int line = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const bool answers = connect(line, reinterpret_cast<const sockaddr*>(&address), sizeof(address)) == 0;
    close(line);
    return answers;
}

// Beside this program.
fs::path serverProgram() {
    std::error_code ignored;
    return fs::read_symlink("/proc/self/exe", ignored).parent_path() / "varn-server";
}

}  // namespace

LocalServer::LocalServer(const std::string& url)
    : url_(url), port_(localPort(url)), isChosen_(url != Constants::ownServer) {}

bool LocalServer::open() {
    if (ear_ < 0 && !isRunning()) {
        if (!holdFolder()) return false;
        start();
    }
    hear();
    return ear_ < 0;
}

// The server of this folder stays for all who hold the folder, also for whoever is still on the way in.
bool LocalServer::holdFolder() {
    if (port_ == 0) return true;
    if (!plate_) plate_.emplace(Constants::ownServerFolder());
    return plate_->holdFolder();
}

bool LocalServer::isRunning() {
    const bool isEnding = !trouble_.empty();  // it has said why it cannot start
    if (process_ > 0 && waitpid(process_, nullptr, isEnding ? 0 : WNOHANG) == 0) return true;
    process_ = 0;
    return false;
}

void LocalServer::start() {
    const fs::path program = serverProgram();
    std::error_code ignored;
    if (port_ == 0 || isGuest_ || !fs::exists(program, ignored)) return;
    isGuest_ = isChosen_ && somebodyListensAt(port_);
    if (isGuest_) return;

    int ends[2];
    if (pipe2(ends, O_CLOEXEC | O_NONBLOCK) != 0)
        return trace("The server of this machine cannot be started");
    ear_ = ends[0];
    trouble_.clear();
    if (!isChosen_) url_.clear();  // until it is known: behind any other port may be another player's server
    const std::string path = program.string(), port = std::to_string(isChosen_ ? port_ : 0),
                      folderName = Constants::ownServerFolder().string(), mouth = std::to_string(ends[1]);
    const char* const arguments[] = {path.c_str(),       "--port", port.c_str(),  "--data-dir",
                                     folderName.c_str(), "--tell", mouth.c_str(), nullptr};
    const pid_t game = getpid();
    process_ = fork();
    if (process_ == 0) {
        // Only plain system calls from here on: other threads may have held any lock.
        setsid();                            // Ctrl+C and Ctrl+Z are for the game, and others may play, too
        prctl(PR_SET_PDEATHSIG, SIGHUP);     // it may go when nobody plays any more
        if (getppid() != game) _exit(0);     // it has ended already
        dup2(STDERR_FILENO, STDOUT_FILENO);  // the player has not asked for it
        fcntl(ends[1], F_SETFD, 0);
        execv(path.c_str(), const_cast<char* const*>(arguments));
        _exit(127);
    }
    close(ends[1]);
    if (process_ < 0) trace("The server of this machine could not be started");
}

// Until it has said all: its port, or a sentence.
void LocalServer::hear() {
    char piece[1000];
    while (ear_ >= 0) {
        const ssize_t count = read(ear_, piece, sizeof piece);
        if (count > 0)
            trouble_.append(piece, static_cast<std::size_t>(count));
        else if (count < 0 && errno == EAGAIN)
            return;
        else
            close(std::exchange(ear_, -1));
    }
    if (trouble_.empty() || trouble_.find_first_not_of("0123456789") != trouble_.npos) return;
    url_ = "http://127.0.0.1:" + std::exchange(trouble_, {}) + "/api";
}

LocalServer::~LocalServer() {
    if (ear_ >= 0) close(ear_);
    plate_.reset();
    if (process_ <= 0) return;
    kill(process_, SIGHUP);
    for (int i = 0; i < 100; ++i) {
        if (waitpid(process_, nullptr, WNOHANG) != 0) return;
        std::this_thread::sleep_for(20ms);
    }
}
