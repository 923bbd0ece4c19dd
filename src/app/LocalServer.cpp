#include "app/LocalServer.h"

#include <arpa/inet.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <charconv>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <string_view>
#include <thread>

#include "base/Log.h"
#include "platform/Files.h"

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

LocalServer::LocalServer(const std::string& url) : port_(localPort(url)) {}

void LocalServer::start() {
    if (process_ > 0 && waitpid(process_, nullptr, WNOHANG) == 0) return;  // it runs, or is about to
    process_ = 0;
    const fs::path program = serverProgram();
    std::error_code ignored;
    if (port_ == 0 || !fs::exists(program, ignored) || somebodyListensAt(port_)) return;

    const std::string path = program.string(), portText = std::to_string(port_);
    const std::string folder = (platform::storageFolder().path() / "server").string();
    const char* const arguments[] = {path.c_str(), "--port",       portText.c_str(),
                                     "--data-dir", folder.c_str(), nullptr};
    const pid_t game = getpid();
    process_ = fork();
    if (process_ == 0) {
        // Only plain system calls from here on: other threads may have held any lock.
        prctl(PR_SET_PDEATHSIG, SIGHUP);     // it may go when nobody plays any more
        if (getppid() != game) _exit(0);     // it has ended already
        dup2(STDERR_FILENO, STDOUT_FILENO);  // the player has not asked for it
        execv(path.c_str(), const_cast<char* const*>(arguments));
        _exit(127);
    }
    if (process_ < 0) trace("The server of this machine could not be started");
}

void LocalServer::awaitStart() {
    const auto end = std::chrono::steady_clock::now() + 10s;
    while (process_ > 0 && !somebodyListensAt(port_) && std::chrono::steady_clock::now() < end) {
        if (waitpid(process_, nullptr, WNOHANG) != 0) process_ = 0;  // it has failed, and said why
        std::this_thread::sleep_for(5ms);
    }
}

LocalServer::~LocalServer() {
    if (process_ <= 0) return;
    kill(process_, SIGHUP);
    for (int i = 0; i < 100; ++i) {
        if (waitpid(process_, nullptr, WNOHANG) != 0) return;
        std::this_thread::sleep_for(20ms);
    }
}
