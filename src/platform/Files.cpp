#include "platform/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <iterator>

#include "base/Error.h"
#include "base/Json.h"
#include "base/Log.h"

namespace platform {

namespace fs = std::filesystem;

namespace {

constexpr const char* gameName = "varn";
fs::path keptElsewhere;

[[noreturn]] void fail(const std::string& what, const fs::path& file, int error) {
    throw Error(what + " " + file.filename().string() + ": " + std::strerror(error), error);
}

Folder madeFolder(const char* variable, const char* belowHome, const char* name) {
    fs::path path;
    if (!keptElsewhere.empty()) {
        path = keptElsewhere / name;
    } else {
        const char* base = std::getenv(variable);
        const char* home = std::getenv("HOME");
        // The base folders must be absolute, else they do not count.
        path = base && *base == '/' ? fs::path(base) : fs::path(home ? home : "/tmp") / belowHome;
        path /= gameName;
    }
    std::error_code error;
    if (!fs::is_directory(path, error)) {
        fs::create_directories(path, error);
        if (error) fail("cannot make the folder", path, error.value());
        fs::permissions(path, fs::perms::owner_all, error);
    }
    return Folder(path);
}

struct Descriptor {
    int number;
    ~Descriptor() {
        if (number >= 0) ::close(number);
    }
};

// 0, or what went wrong.
int writeWhole(const fs::path& file, std::string_view text, bool onlyForOwner) {
    Descriptor out{
        ::open(file.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, onlyForOwner ? 0600 : 0644)};
    if (out.number < 0) return errno;
    while (!text.empty()) {
        const ssize_t written = ::write(out.number, text.data(), text.size());
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) return errno;
        text.remove_prefix(static_cast<std::size_t>(written));
    }
    if (::fsync(out.number)) return errno;
    return ::close(std::exchange(out.number, -1)) ? errno : 0;
}

bool holdsAssets(const fs::path& folder) {
    std::error_code ignored;
    return fs::is_directory(folder / "builtin", ignored);
}

fs::path findInstallFolder() {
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
    errno = 0;
    std::ifstream stream(file, std::ios::binary);
    if (!stream) {
        if (errno == ENOENT) return {};
        fail("cannot read", file, errno);
    }
    std::string text{std::istreambuf_iterator<char>(stream), {}};
    if (stream.bad()) fail("cannot read", file, errno);
    return text;
}

void Folder::write(std::string_view name, std::string_view text, bool onlyForOwner) const {
    const fs::path file = fileFor(name);
    const fs::path fresh = file.string() + ".new";
    int error = writeWhole(fresh, text, onlyForOwner);
    if (!error && ::rename(fresh.c_str(), file.c_str())) error = errno;
    if (error) {
        ::unlink(fresh.c_str());
        fail("cannot write", file, error);
    }
    // Without this the new name may be lost in a power cut. Some file systems cannot do it.
    const Descriptor folder{::open(path_.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)};
    if (folder.number >= 0) ::fsync(folder.number);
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
    const int log = ::open(file.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    if (log < 0) return {};
    ::dup2(log, STDERR_FILENO);
    ::close(log);
    return file;
}

const fs::path& installFolder() {
    static const fs::path folder = findInstallFolder();
    return folder;
}

Bytes readInstalled(const fs::path& relative) {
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
    for (char c : name) variable += c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
    if (const char* value = std::getenv(variable.c_str())) return value;

    static const Json file = [] {
        try {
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
    return found->is_string() ? found->get<std::string>() : found->dump();
}

}  // namespace platform
