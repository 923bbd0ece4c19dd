/*
 * Keeps the game's own files under plain names, holds locks between running games, sends the log
 * to a file, and finds what was installed. A name becomes a path in fileFor, and new text goes
 * through replace, which fills a neighbouring file and renames it over the old one while the
 * folder is locked. keepFilesIn sets a path that madeFolder reads whenever a folder is asked for,
 * so it has to come before any other use of the folders. It must also precede the first setting
 * that the environment does not answer, as settings.json is parsed once and then kept.
 */
#include "platform/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <map>

#include "base/Error.h"
#include "base/Json.h"
#include "base/Log.h"
#include "platform/Process.h"

namespace platform {

namespace fs = std::filesystem;

namespace {

constexpr const char* gameName = "varn";
fs::path keptElsewhere;

// Takes the error number as a value, because later calls may change errno before the message is
// built.
[[noreturn]] void fail(const std::string& what, const fs::path& file, int error) {
    throw Error(what + " " + file.filename().string() + ": " + std::strerror(error), error);
}

// With XDG_DATA_HOME=/srv/d the data folder is /srv/d/varn; if that is unset or relative, it is
// .local/share/varn in the home folder. After keepFilesIn("/tmp/t") it is /tmp/t/data.
Folder madeFolder(const char* variable, const char* belowHome, const char* name) {
    fs::path path;
    if (!keptElsewhere.empty()) {
        path = keptElsewhere / name;
    } else {
        const char* base = std::getenv(variable);
        // The base folders must be absolute, else they do not count.
        path = base && *base == '/' ? fs::path(base) : homeFolder() / belowHome;
        path /= gameName;
    }
    std::error_code error;
    // Only a folder that is made here is narrowed to its owner; one that exists keeps its
    // permissions.
    if (!fs::is_directory(path, error)) {
        fs::create_directories(path, error);
        if (error) fail("cannot make the folder", path, error.value());
        fs::permissions(path, fs::perms::owner_all, error);
    }
    return Folder(path);
}

// Owns an open file and closes it once: a move leaves -1 behind. A negative number from a failed
// open is allowed, so users check it.
struct Descriptor {
    int number;
    explicit Descriptor(int n) : number(n) {}
    Descriptor(Descriptor&& other) noexcept : number(std::exchange(other.number, -1)) {}
    ~Descriptor() {
        if (number >= 0) ::close(number);
    }
};

// Until the descriptor ends, everybody else who wants it waits.
Descriptor lockedFolder(const fs::path& path) {
    // The lock is on the folder, not on the file, because a rename puts another file in its place,
    // and a lock on the old one would hold nobody back. If the folder cannot be opened, the work
    // goes on unlocked.
    Descriptor folder{::open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)};
    if (folder.number >= 0) ::flock(folder.number, LOCK_EX);
    return folder;
}

// 0, or what went wrong.
int writeWhole(const fs::path& file, std::string_view text, bool onlyForOwner) {
    Descriptor out{
        ::open(file.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, onlyForOwner ? 0600 : 0644)};
    if (out.number < 0) return errno;
    while (!text.empty()) {
        // One call may take only a part of the text, so the loop goes on with the rest.
        const ssize_t written = ::write(out.number, text.data(), text.size());
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) return errno;
        text.remove_prefix(static_cast<std::size_t>(written));
    }
    // The content must be on the disk before the caller renames the file, or a power cut could
    // leave the new name with incomplete text. The exchange below keeps the destructor from
    // closing the number a second time.
    if (::fsync(out.number)) return errno;
    return ::close(std::exchange(out.number, -1)) ? errno : 0;
}

// Call it with the folder locked: the name with ".new" is the same for all writers, and two at
// once would mix their texts. Readers need no lock, since the rename shows them either the old
// file or the new one.
void replace(const Descriptor& folder, const fs::path& file, std::string_view text, bool onlyForOwner) {
    const fs::path fresh = file.string() + ".new";
    int error = writeWhole(fresh, text, onlyForOwner);
    if (!error && ::rename(fresh.c_str(), file.c_str())) error = errno;
    if (error) {
        ::unlink(fresh.c_str());
        fail("cannot write", file, error);
    }
    // Without this the new name may be lost in a power cut. Some file systems cannot do it.
    if (folder.number >= 0) ::fsync(folder.number);
}

bool holdsAssets(const fs::path& folder) {
    std::error_code ignored;
    return fs::is_directory(folder / "builtin", ignored);
}

fs::path findInstallFolder() {
    // A chosen folder is taken unchecked. Otherwise a program in /usr/bin looks in
    // /usr/bin/assets, /usr/assets and /usr/share/varn, then in the source folder.
    if (const std::string chosen = setting("assets"); !chosen.empty()) return chosen;
    std::error_code ignored;
    const fs::path program = fs::read_symlink("/proc/self/exe", ignored).parent_path();
    for (const fs::path& place :
         {program / "assets", program.parent_path() / "assets", program.parent_path() / "share" / gameName,
          fs::path(VARN_SOURCE_DIR) / "assets"})
        if (holdsAssets(place)) return place;
    return program / "assets";
}

}  // namespace

fs::path Folder::fileFor(std::string_view name) const {
    // The length 3 is needed because the set holds a zero byte, where a plain C string would end.
    // Such a byte in a name would cut the path short in the system calls.
    const bool isPlain = !name.empty() && name != "." && name != ".." &&
                         name.find_first_of(std::string_view("/\\\0", 3)) == name.npos;
    if (!isPlain) throw Error("not a plain file name: " + std::string(name));
    return path_ / name;
}

bool Folder::has(std::string_view name) const {
    std::error_code ignored;
    return fs::is_regular_file(fileFor(name), ignored);
}

std::optional<std::string> Folder::read(std::string_view name) const {
    const fs::path file = fileFor(name);
    // The stream gives no reason for a failure, so errno, cleared first, tells an absent file from
    // an unreadable one.
    errno = 0;
    std::ifstream stream(file, std::ios::binary);
    if (!stream) {
        if (errno == ENOENT) return {};
        fail("cannot read", file, errno);
    }
    std::string text;
    // The last read comes up short and fails, yet its bytes count: 20000 bytes arrive as 16384 and
    // 3616, then 0 ends the loop.
    for (char block[16384]; stream.read(block, sizeof(block)) || stream.gcount() > 0;)
        text.append(block, static_cast<std::size_t>(stream.gcount()));
    if (stream.bad()) fail("cannot read", file, errno);
    return text;
}

void Folder::write(std::string_view name, std::string_view text, bool onlyForOwner) const {
    const fs::path file = fileFor(name);
    // The temporary lock lives until the end of this statement, and so through the whole
    // replacement.
    replace(lockedFolder(path_), file, text, onlyForOwner);
}

void Folder::change(std::string_view name, const std::function<std::string(const std::string&)>& changed,
                    bool onlyForOwner) const {
    const fs::path file = fileFor(name);
    // Locked before reading, so that no other writer's text is lost in between. `changed` must not
    // write to this folder itself: it would wait for ever for the lock held here. Equal text is
    // not written, so an absent file stays absent if the result is empty.
    const Descriptor folder = lockedFolder(path_);
    const std::string before = read(name).value_or("");
    if (const std::string after = changed(before); after != before)
        replace(folder, file, after, onlyForOwner);
}

void Folder::remove(std::string_view name) const {
    const fs::path file = fileFor(name);
    if (::unlink(file.c_str()) && errno != ENOENT) fail("cannot remove", file, errno);
}

Folder storageFolder() {
    return madeFolder("XDG_DATA_HOME", ".local/share", "data");
}
Folder settingsFolder() {
    return madeFolder("XDG_CONFIG_HOME", ".config", "settings");
}
std::shared_ptr<void> takeTurn(std::string_view name) {
    // A run of the game that has ended may still wait for an answer. It must not hold up the next one.
    static std::map<fs::path, std::weak_ptr<void>> taken;
    const fs::path file = settingsFolder().path() / name;
    // A second open of the same file would be refused even within this program, so callers here
    // share one lock. The map holds it weakly and does not prolong it.
    if (auto mine = taken[file].lock()) return mine;
    const auto lock = std::make_shared<Descriptor>(::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
    // Only a lock held elsewhere refuses the turn; a failed open or another error still gives an
    // answer.
    if (lock->number >= 0 && ::flock(lock->number, LOCK_EX | LOCK_NB) && errno == EWOULDBLOCK) return nullptr;
    taken[file] = lock;
    return lock;
}
void keepFilesIn(const fs::path& folder) {
    keptElsewhere = folder;
}
bool filesAreKeptElsewhere() {
    return !keptElsewhere.empty();
}

fs::path writeLogToFile() {
    fs::path file = storageFolder().path() / "varn.log";
    std::error_code ignored;
    fs::rename(file, storageFolder().path() / "varn-before.log", ignored);
    // Appending lets several programs share the log without overwriting each other. The copy made
    // by dup2 loses the close-on-exec flag, so started programs inherit it.
    const int log = ::open(file.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    if (log < 0) return {};
    ::dup2(log, STDERR_FILENO);
    ::close(log);
    return file;
}

const fs::path& installFolder() {
    // Never destroyed: helper threads may still read when the program ends.
    static const fs::path& folder = *new fs::path(findInstallFolder());
    return folder;
}

Bytes readInstalled(const fs::path& relative) {
    // Opened at its end, so that tellg gives the size; the read then starts from the front, and a
    // file that gives fewer bytes throws.
    std::ifstream stream(installFolder() / relative, std::ios::binary | std::ios::ate);
    if (!stream) throw Error("missing: " + relative.string());
    Bytes bytes(static_cast<std::size_t>(stream.tellg()));
    stream.seekg(0);
    stream.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    if (!stream) throw Error("cannot be read: " + relative.string());
    return bytes;
}

std::string setting(std::string_view name, std::string_view otherwise) {
    std::string variable = "VARN_";
    // "assets" becomes VARN_ASSETS. A variable that is set but empty still wins over the file.
    for (char c : name) variable += c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
    if (const char* value = std::getenv(variable.c_str())) return value;

    static const Json file = [] {
        try {
            // Parsing is told not to throw: broken JSON comes back as a value that is no object,
            // and is ignored like a list would be.
            Json parsed = Json::parse(settingsFolder().read("settings.json").value_or("{}"), nullptr, false);
            if (parsed.is_object()) return parsed;
            trace("settings.json is no JSON object and is ignored");
        } catch (const Error& error) {
            trace(error.what());
        }
        return Json::object();
    }();
    const auto found = file.find(name);
    if (found == file.end()) return std::string(otherwise);
    // Other values come as their JSON text: 3 gives "3", true gives "true".
    return found->is_string() ? found->get<std::string>() : found->dump();
}

}  // namespace platform
