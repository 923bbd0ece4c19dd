#pragma once

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <thread>

// What a program wants to know of the one who runs it, and of its sisters. It needs no library: the server
// uses it, too.
namespace platform {

// Where the user's own files belong, also if HOME does not say so.
inline std::filesystem::path homeFolder() {
    if (const char* home = std::getenv("HOME"); home && *home == '/') return home;
    const passwd* user = getpwuid(getuid());
    return user && *user->pw_dir == '/' ? user->pw_dir : "/tmp";
}

// A program may be started without some of its three standard streams. Then whatever is opened first would
// take their numbers, and get all that is written to them.
inline void fillStandardStreams() {
    int number = 0;
    while (number >= 0 && number <= STDERR_FILENO) number = ::open("/dev/null", O_RDWR);
    if (number >= 0) ::close(number);
}

// Beside the accounts stands where their server is open: in the file "port", which it locks for as long as it
// runs. The games that know it hold the folder.
class DoorPlate {
public:
    explicit DoorPlate(const std::filesystem::path& folder) {
        std::error_code ignored;
        std::filesystem::create_directories(folder, ignored);
        plate_ = ::open((folder / "port").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        // Later, since the system closes files in this order: whoever has waited for the folder finds the
        // plate free, too.
        folder_ = ::open(folder.c_str(), O_RDONLY | O_CLOEXEC);
    }
    DoorPlate(const DoorPlate&) = delete;
    DoorPlate& operator=(const DoorPlate&) = delete;
    ~DoorPlate() {
        for (const int mine : {plate_, folder_})
            if (mine >= 0) ::close(mine);
    }

    // --- For the server. If another one has the place, this is that one's port, as soon as it is open.
    std::string take() {
        while (!lock(plate_, LOCK_EX)) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            if (std::string port = read(); !port.empty()) return port;
        }
        write("");
        return {};
    }
    void write(const std::string& port) {
        if (::ftruncate(plate_, 0) == 0) (void)!::pwrite(plate_, port.data(), port.size(), 0);
    }
    // Whether no game is open. The next one then waits until this program has ended.
    bool closeFolder() { return lock(folder_, LOCK_EX); }

    // --- For games. False while the server is just ending, because nobody held the folder.
    bool holdFolder() { return lock(folder_, LOCK_SH); }
    // Where the server of that folder is open. One that was killed has left its port there, but no lock.
    static std::string portIn(const std::filesystem::path& folder) {
        std::error_code ignored;
        if (!std::filesystem::exists(folder / "port", ignored)) return "";  // guests need no folder
        const DoorPlate plate(folder);
        return lock(plate.plate_, LOCK_SH) ? "" : plate.read();
    }

private:
    static bool lock(int file, int how) { return !::flock(file, how | LOCK_NB) || errno != EWOULDBLOCK; }
    std::string read() const {
        char port[8] = {};
        (void)!::pread(plate_, port, sizeof port - 1, 0);
        return port;
    }

    int plate_ = -1, folder_ = -1;
};

}  // namespace platform
