#pragma once

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <filesystem>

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

// Whether a running program has locked the file.
inline bool isHeld(const std::filesystem::path& file) {
    const int number = ::open(file.c_str(), O_RDONLY | O_CLOEXEC);
    if (number < 0) return false;
    const bool isFree = ::flock(number, LOCK_SH | LOCK_NB) == 0 || errno != EWOULDBLOCK;
    ::close(number);
    return !isFree;
}

}  // namespace platform
