/*
 * Reads queued files on helper threads and keeps the results in maps by name. The enqueue calls
 * only collect paths; loadQueue() moves them into a Run, startMore() hands them to the helpers
 * within a limit of bytes, and each answer passes through arrived() until finish() stores what had
 * to wait. The helpers work on copies and never touch the State. Answers under way share the
 * State, so it can outlive the manager, and they count only while their Run is the current one.
 */
#include "velum/AssetManager.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <numeric>
#include <utility>
#include <variant>

#include "base/Log.h"
#include "platform/Loop.h"
#include "platform/Picture.h"

namespace velum {

namespace {

namespace fs = std::filesystem;

struct Queued {
    std::string path;
    std::string name;
    Texture::Options options;
    fs::path file = {};  // empty if there is none
    std::uintmax_t size = 0;
};

struct Missing {};
using Loaded =
    std::variant<Missing, platform::Picture, TextureAtlas::Description, platform::SoundPointer, Bytes>;

std::string baseName(const std::string& path) {
    return fs::path(path).stem().string();
}

// The file itself, or the image that a path without an extension means.
fs::path fileFor(const fs::path& path) {
    std::error_code ignored;
    if (fs::is_regular_file(path, ignored)) return path;
    for (const char* extension : {".png", ".webp", ".jpg"}) {
        fs::path image = path;
        // The extension is appended, not exchanged, so a name with a dot works: "hero.v2" is tried
        // as "hero.v2.png".
        image += extension;
        if (fs::is_regular_file(image, ignored)) return image;
    }
    return {};
}

// Runs on a helper thread.
Loaded load(const std::string& path, const fs::path& file, std::uintmax_t size) {
    if (file.empty()) return Missing{};
    std::ifstream stream(file, std::ios::binary);
    Bytes bytes(size);
    stream.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(size));
    // Fewer bytes may arrive than the size promised; without this the decoders would see zeros
    // that are not in the file.
    bytes.resize(static_cast<std::size_t>(stream.gcount()));

    // Plain bytes come last because anything passes for them. A text that starts with "<" but is
    // no atlas description still goes on to the sound decoder.
    if (auto picture = platform::decodePicture(bytes, platform::Picture::Order::bgra))
        return std::move(*picture);
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    if (text.starts_with("<"))
        if (auto description = TextureAtlas::readDescription(text)) {
            // A description that names no image goes with the picture of its own base name:
            // "ui.xml" then looks for the texture "ui".
            if (description->imagePath.empty()) description->imagePath = path;
            return std::move(*description);
        }
    if (auto sound = platform::decodeSound(bytes)) return sound;
    return bytes;
}

template <class Map>
auto valueOr(const Map& map, std::string_view name) {
    const auto found = map.find(name);
    return found == map.end() ? typename Map::mapped_type{} : found->second;
}

}  // namespace

struct AssetManager::State {
    template <class T>
    using ByName = std::map<std::string, T, std::less<>>;

    std::vector<Queued> queue;
    ByName<std::shared_ptr<Texture>> textures;
    ByName<std::shared_ptr<TextureAtlas>> atlases;
    ByName<std::shared_ptr<Texture>> parts;  // of all atlases; the later of two with one name counts
    ByName<platform::SoundPointer> sounds;
    ByName<std::shared_ptr<const Bytes>> bytes;

    // What is on its way. The late answers of a run that was dropped are dropped, too.
    struct Run {
        std::vector<Queued> files;
        // Has the same indexes as `files`. The slot of a picture stays Missing, since arrived()
        // stores it at once.
        std::vector<Loaded> loaded;
        std::vector<std::size_t> order;  // the largest first: whoever begins it last waits for it alone
        std::size_t started = 0, done = 0;
        std::uintmax_t bytesUnderWay = 0;
        std::function<void(double)> progress;
    };
    std::shared_ptr<Run> run;

    static void startMore(const std::shared_ptr<State>& state, const std::shared_ptr<Run>& of);
    void arrived(Run& of, std::size_t index, Loaded loaded);
    void finish(Run& of);
    void keep(const Queued& file, Loaded& loaded);
};

AssetManager::AssetManager() : state_(std::make_shared<State>()) {}
AssetManager::~AssetManager() {
    purgeQueue();
}

void AssetManager::enqueue(const std::string& path, const Texture::Options& options) {
    enqueueWithName(path, baseName(path), options);
}

void AssetManager::enqueueWithName(const std::string& path, const std::string& name,
                                   const Texture::Options& options) {
    state_->queue.push_back({path, name, options});
}

void AssetManager::enqueueFolder(const std::string& path) {
    std::vector<std::string> files;
    std::error_code error;
    for (const fs::directory_entry& entry : fs::directory_iterator(path, error))
        if (entry.is_regular_file()) files.push_back(entry.path().string());
    if (error) log(LoggerContexts::RENDER, "asset folder missing: " + path);
    // A directory is listed in no particular order. Sorting gives the same queue each time, which
    // matters where two files share a name.
    std::sort(files.begin(), files.end());
    for (const std::string& file : files) enqueue(file);
}

void AssetManager::purgeQueue() {
    state_->queue.clear();
    // Helpers that are already reading carry on, but their answers no longer find their run here
    // and are dropped, and its progress function is not called again.
    state_->run.reset();
}

bool AssetManager::isLoading() const {
    return state_->run != nullptr;
}

// Takes over the whole queue, so what is enqueued afterwards waits for the next call. A run still
// under way is replaced and its late answers are ignored.
void AssetManager::loadQueue(std::function<void(double)> progress) {
    auto run = std::make_shared<State::Run>();
    run->files = std::exchange(state_->queue, {});
    run->loaded.resize(run->files.size());
    run->progress = std::move(progress);
    state_->run = run;
    if (run->files.empty()) {
        // Even with nothing to load, progress is called from the loop and not from within this
        // call. The run may have been purged or replaced by then, hence the check.
        platform::theLoop().post([state = state_, run] {
            if (state->run == run) state->finish(*run);
        });
        return;
    }
    for (Queued& file : run->files) {
        std::error_code ignored;
        file.file = fileFor(file.path);
        if (!file.file.empty()) file.size = fs::file_size(file.file, ignored);
        // On failure file_size() returns the largest number there is, which would ask for an
        // impossible buffer and upset the count of bytes under way.
        if (ignored) file.size = 0;
    }
    run->order.resize(run->files.size());
    std::iota(run->order.begin(), run->order.end(), 0);
    // Sorts indexes, so that `files` keeps the order of the queue for finish(): sizes 10, 30, 20
    // give the order 1, 2, 0.
    std::stable_sort(
        run->order.begin(), run->order.end(),
        [&files = run->files](std::size_t a, std::size_t b) { return files[a].size > files[b].size; });
    State::startMore(state_, run);
}

void AssetManager::State::startMore(const std::shared_ptr<State>& state, const std::shared_ptr<Run>& of) {
    // A decoded atlas takes much memory until it is on the GPU, so few of them are on their way at a time. Of
    // small files there are many, and the helpers must not run out of them within a frame.
    constexpr std::uintmax_t mostBytes = 4'000'000;

    // The limit is checked before a file is added, so one that is larger than it can still start.
    // With files of 3, 3 and 1 million bytes the first two start, making 6 million; the third
    // waits until one is back and 3 million remain.
    while (of->started < of->order.size() && of->bytesUnderWay < mostBytes) {
        const std::size_t index = of->order[of->started++];
        const Queued& file = of->files[index];
        of->bytesUnderWay += file.size;
        platform::theLoop().inBackground(
            [path = file.path, file = file.file, size = file.size]() -> Loaded {
                try {
                    return load(path, file, size);
                } catch (const std::exception&) {  // too large for the memory, say
                    return Missing{};
                }
            },
            [state, of, index](Loaded loaded) {
                if (state->run != of) return;
                of->bytesUnderWay -= of->files[index].size;
                // The next files start before this answer is dealt with, so the helpers have work
                // while a texture is made here. It also comes before arrived(), which may end the
                // run.
                startMore(state, of);
                state->arrived(*of, index, std::move(loaded));
            });
    }
}

void AssetManager::State::arrived(Run& of, std::size_t index, Loaded loaded) {
    if (std::holds_alternative<Missing>(loaded))
        log(LoggerContexts::RENDER, "asset missing: " + of.files[index].path);
    // A picture goes to the GPU at once, so that its memory does not wait for the others.
    if (std::holds_alternative<platform::Picture>(loaded))
        keep(of.files[index], loaded);
    else
        of.loaded[index] = std::move(loaded);

    if (++of.done < of.files.size())
        of.progress(static_cast<double>(of.done) / static_cast<double>(of.files.size()));
    else
        finish(of);
}

void AssetManager::State::finish(Run& of) {
    // Atlases need their textures, and by now every picture has been stored, whatever the order of
    // arrival. Going through the files in queue order lets the later of two atlases, sounds or
    // byte arrays with one name win.
    for (std::size_t i = 0; i < of.files.size(); ++i) keep(of.files[i], of.loaded[i]);
    // The run ends before the last report, so within progress(1) isLoading() is already false and
    // a new loadQueue() can begin without being wiped out afterwards.
    const std::shared_ptr<Run> held = std::exchange(run, nullptr);
    held->progress(1);
}

void AssetManager::State::keep(const Queued& file, Loaded& loaded) {
    if (auto* picture = std::get_if<platform::Picture>(&loaded)) {
        textures[file.name] = Texture::fromPicture(*picture, file.options);
    } else if (auto* description = std::get_if<TextureAtlas::Description>(&loaded)) {
        const std::string name = baseName(description->imagePath);
        const auto texture = textures.find(name);
        if (texture == textures.end()) {
            log(LoggerContexts::RENDER, "atlas without an image: " + file.path);
            return;
        }
        auto atlas = std::make_shared<TextureAtlas>(texture->second, description->parts);
        for (const std::string& part : atlas->names()) parts[part] = atlas->texture(part);
        atlases[name] = std::move(atlas);
    } else if (auto* sound = std::get_if<platform::SoundPointer>(&loaded)) {
        sounds[file.name] = std::move(*sound);
    } else if (auto* content = std::get_if<Bytes>(&loaded)) {
        bytes[file.name] = std::make_shared<const Bytes>(std::move(*content));
    }
}

std::shared_ptr<TextureAtlas> AssetManager::textureAtlas(std::string_view name) const {
    return valueOr(state_->atlases, name);
}
std::shared_ptr<Texture> AssetManager::texture(std::string_view name) const {
    if (auto texture = valueOr(state_->textures, name)) return texture;
    return valueOr(state_->parts, name);
}
platform::SoundPointer AssetManager::sound(std::string_view name) const {
    return valueOr(state_->sounds, name);
}
std::shared_ptr<const Bytes> AssetManager::byteArray(std::string_view name) const {
    return valueOr(state_->bytes, name);
}

void AssetManager::removeByteArray(std::string_view name) {
    if (const auto found = state_->bytes.find(name); found != state_->bytes.end()) state_->bytes.erase(found);
}

void AssetManager::removeTextureAtlas(std::string_view name) {
    const auto found = state_->atlases.find(name);
    if (found == state_->atlases.end()) return;
    // Keeps the atlas, and through it the texture, until release() below, after the maps have let
    // go of them.
    const std::shared_ptr<TextureAtlas> atlas = found->second;
    // Parts are told by the texture they are cut from, not by name: a part of the same name that
    // another atlas has put in its place stays.
    std::erase_if(state_->parts, [&](auto& part) { return &part.second->whole() == atlas->texture().get(); });
    // The key belongs to the atlas entry, so this must come before that entry is erased.
    state_->textures.erase(found->first);
    state_->atlases.erase(found);
    atlas->texture()->release();
}

void AssetManager::dispose() {
    purgeQueue();
    for (auto& [name, texture] : state_->textures) texture->release();
    *state_ = State{};
}

}  // namespace velum
