/*
 * Makes named pictures from image atlases available to the scene as plain pointers, and decodes
 * some images only when they are asked for. An enqueue call registers the atlas, the queue loads
 * it, and at ratio 1 build enters its parts in made_ and references_. A lookup goes through
 * references_ and, if sleepers_ knows the atlas, starts the decoding in the background. Disposing
 * clears handles and references_ but keeps the entries of atlasMap_ and made_, because pointers
 * into both may still be held.
 */
#include "services/AtlasManager.h"

#include <algorithm>
#include <array>
#include <fstream>
#include <iterator>
#include <utility>

#include "base/Log.h"
#include "base/Numbers.h"
#include "platform/Files.h"
#include "platform/Gl.h"
#include "platform/Loop.h"

namespace {

// These stand side by side without a seam. Their texture coordinates leave out the outermost texels, into
// which the neighbours in the atlas would shine.
constexpr std::string_view seamless[] = {
    "TerrainBg-p0",   "TerrainBg-p1-1", "TerrainBg-p1-2", "TerrainBg-p1-3", "TerrainBg-p1-4",
    "TerrainBg-p1-5", "TerrainBg-p1-6", "GrassTile",      "GrassTileM",     "beam0",
    "beam1",          "beam2",          "beam3",          "red_line_bound"};

// Texture coordinates are shares of the whole texture. A part at x 10 with width 20 in a texture
// 100 wide gets uMin 0.1 and uMax 0.3; with an inset of 1 it gets 0.11 and 0.29.
AtlasReference referenceTo(const std::string& name, const velum::Texture& part, const MorakiAtlas& atlas) {
    const Rect& region = part.region();
    const Rect& whole = part.whole().region();
    const double inset =
        std::find(std::begin(seamless), std::end(seamless), name) != std::end(seamless) ? 1 : 0;

    AtlasReference reference;
    reference.name = name;
    reference.uMin = (region.x + inset) / whole.width;
    reference.uMax = (region.right() - inset) / whole.width;
    reference.vMin = (region.y + inset) / whole.height;
    reference.vMax = (region.bottom() - inset) / whole.height;
    reference.x = toInt32(region.x);
    reference.y = toInt32(region.y);
    // Despite their names, these two hold the size of the part's own region, not of the atlas.
    reference.atlasWidth = toInt32(region.width);
    reference.atlasHeight = toInt32(region.height);
    if (const std::optional<Rect>& frame = part.frame()) {
        // The frame is measured from the corner of the region, hence the changed signs. With a
        // region 20 wide and a frame from -3 to 27, frameX becomes 3 and frameXR 20 - 27 = -7.
        reference.frameX = -frame->x;
        reference.frameY = -frame->y;
        reference.frameXR = region.width - frame->right();
        reference.frameYR = region.height - frame->bottom();
    }
    reference.width = part.width();
    reference.height = part.height();
    reference.atlas = &atlas;
    return reference;
}

bool showTheSame(const AtlasReference& a, const AtlasReference& b) {
    const auto numbers = [](const AtlasReference& r) {
        return std::array{r.uMin,   r.uMax,    r.vMin,    r.vMax,  r.frameX,
                          r.frameY, r.frameXR, r.frameYR, r.width, r.height};
    };
    return a.atlas == b.atlas && numbers(a) == numbers(b);
}

}  // namespace

const AtlasReference* AtlasManager::getAtlasReference(std::string_view id) {
    const auto found = references_.find(id);
    if (found == references_.end()) return nullptr;
    if (const auto sleeper = sleepers_.find(found->second->atlas); sleeper != sleepers_.end())
        wake(sleeper->second);
    return found->second;
}

std::shared_ptr<velum::Texture> AtlasManager::texture(std::string_view id) {
    if (auto loaded = assetManager_.texture(id)) return loaded;
    // This also wakes the atlas. An entry stays in sleepers_ after waking, so the textures are
    // found here until the atlas is disposed.
    const AtlasReference* reference = getAtlasReference(id);
    const auto sleeper = reference ? sleepers_.find(reference->atlas) : sleepers_.end();
    return sleeper == sleepers_.end() ? nullptr : sleeper->second.textures->texture(id);
}

// --- Loading.

MorakiAtlas& AtlasManager::registered(const std::string& name) {
    // Taken before the insertion, so the first atlas gets 0 and the second 1. A name that is
    // already registered keeps its id.
    const int nextId = static_cast<int>(atlasMap_.size());
    return atlasMap_.try_emplace(name, MorakiAtlas{.id = nextId}).first->second;
}

void AtlasManager::enqueueStaticTextureAtlas(const std::string& name, const std::string& atlasPath,
                                             const std::string& xmlPath, double scale,
                                             const std::string& hitPath) {
    MorakiAtlas& atlas = registered(name);
    assetManager_.enqueue(atlasPath, {.scale = scale});
    assetManager_.enqueueWithName(xmlPath, name + ".xml");

    // Not by the queue: to its eyes some masks are sounds.
    if (hitPath.empty()) return;
    std::ifstream mask(hitPath, std::ios::binary);
    if (!mask) log(LoggerContexts::GAME, "The mask " + hitPath + " is missing");
    atlas.hit.source.assign(std::istreambuf_iterator<char>(mask), {});
}

void AtlasManager::enqueueSleepingTextureAtlas(const std::string& name, const std::string& atlasPath,
                                               const std::string& xmlPath) {
    std::ifstream xml(xmlPath, std::ios::binary);
    const auto description =
        velum::TextureAtlas::readDescription(std::string{std::istreambuf_iterator<char>(xml), {}});
    std::filesystem::path image;
    if (description) image = std::filesystem::path(xmlPath).parent_path() / description->imagePath;
    const auto picture = platform::pictureWithoutPixels(image);
    // The usual way tells what is wrong with it.
    if (!picture) return enqueueStaticTextureAtlas(name, atlasPath, xmlPath);

    auto textures =
        std::make_shared<velum::TextureAtlas>(velum::Texture::fromPicture(*picture), description->parts);
    MorakiAtlas& atlas = registered(name);
    sleepers_[&atlas] = {&atlas, std::move(textures), image};
}

void AtlasManager::wake(Sleeper& sleeper) {
    // Only the first request starts a read. A damaged image leaves the flag set, so later lookups
    // do not read it again.
    if (std::exchange(sleeper.isAwake, true)) return;
    // Both lambdas hold copies, because forget may erase the sleeper while the image is being
    // decoded. The atlas pointer stays valid since atlasMap_ keeps its entries, and the copy of
    // reading_ is what isReading counts.
    platform::theLoop().inBackground(
        [image = sleeper.image] {
            return platform::decodePicture(platform::readInstalled(image), platform::Picture::Order::bgra);
        },
        [atlas = sleeper.atlas, image = sleeper.image, texture = sleeper.textures->texture(),
         reading = reading_](const auto& picture) {
            if (!picture) return log(LoggerContexts::GAME, image.filename().string() + " is damaged");
            if (!texture->handle()) return;  // disposed meanwhile
            platform::fillTexture(texture->handle(), *picture);
            atlas->texture = texture->handle();
        });
}

void AtlasManager::loadStaticTextureAtlasQueue() {
    assetManager_.loadQueue([this](double ratio) {
        // Listeners hear of ratio 1 before the atlases are built, so whoever needs references must
        // wait for queueCompleted.
        queueOnProgress.dispatch(ratio);
        if (ratio < 1) return;
        if (!nothing_) nothing_ = velum::Texture::fromPicture(platform::Picture(4, 4));
        std::vector<std::map<std::string, MorakiAtlas, std::less<>>::iterator> inOrder;
        for (auto atlas = atlasMap_.begin(); atlas != atlasMap_.end(); ++atlas) inOrder.push_back(atlas);
        // The map is ordered by name, but the last atlas built wins a shared picture name, so the
        // order of registration is restored here.
        std::sort(inOrder.begin(), inOrder.end(), [](auto a, auto b) { return a->second.id < b->second.id; });
        for (const auto& atlas : inOrder) build(atlas->first, atlas->second);
        queueCompleted.dispatch();
    });
}

void AtlasManager::build(const std::string& name, MorakiAtlas& atlas) {
    const auto sleeper = sleepers_.find(&atlas);
    const bool sleeps = sleeper != sleepers_.end();
    const std::shared_ptr<velum::TextureAtlas> textures =
        sleeps ? sleeper->second.textures : assetManager_.textureAtlas(name);
    if (!textures) return log(LoggerContexts::GAME, "The atlas " + name + " could not be loaded");

    // A sleeping atlas gets the placeholder only on its first build. A later queue builds it
    // again, and by then it may have its real handle, which has to stay.
    if (!sleeps)
        atlas.texture = textures->texture()->handle();
    else if (!atlas.loaded)
        atlas.texture = nothing_->handle();
    atlas.compressed = textures->texture()->format() == "compressedAlpha";
    atlas.loaded = true;
    atlas.hit.width = static_cast<std::uint32_t>(textures->texture()->width());
    atlas.hit.height = static_cast<std::uint32_t>(textures->texture()->height());
    for (const std::string& part : textures->names()) {
        AtlasReference fresh = referenceTo(part, *textures->texture(part), atlas);
        // One name can have several references, from different atlases or from changed files. An
        // equal one is used again, so that pointers handed out before the reload remain current.
        const auto [first, last] = made_.equal_range(part);
        const auto known =
            std::find_if(first, last, [&](auto& old) { return showTheSame(old.second, fresh); });
        const auto place = known == last ? made_.emplace(part, std::move(fresh)) : known;
        // The key is a view of the name inside made_, from which nothing is erased. A view of the
        // loop's own string could outlive its text.
        references_[place->second.name] = &place->second;
    }
}

bool AtlasManager::isAtlasContainerLoaded(std::string_view name) const {
    const auto found = atlasMap_.find(name);
    return found != atlasMap_.end() && found->second.loaded;
}

void AtlasManager::disposeTextureAtlas(std::string_view name) {
    const auto found = atlasMap_.find(name);
    if (found == atlasMap_.end()) return;
    forget(found->second);
    assetManager_.removeTextureAtlas(name);
}

void AtlasManager::dispose() {
    for (auto& [name, atlas] : atlasMap_) forget(atlas);
    nothing_.reset();
    assetManager_.dispose();
}

void AtlasManager::forget(MorakiAtlas& atlas) {
    if (const auto sleeper = sleepers_.find(&atlas); sleeper != sleepers_.end()) {
        // Textures of sleeping atlases were made here and not by the asset manager, so they are
        // released here. A decoding still under way then finds no handle and drops its picture.
        sleeper->second.textures->texture()->release();
        sleepers_.erase(sleeper);
    }
    atlas.texture = 0;
    atlas.loaded = false;
    atlas.hit = {};
    // What counts is the atlas a name leads to now, so a name that another atlas has taken over
    // stays.
    std::erase_if(references_, [&](auto& reference) { return reference.second->atlas == &atlas; });
}

AtlasManager& theAtlasManager() {
    static AtlasManager& manager = *new AtlasManager;  // never destroyed: the GPU context may be gone by then
    return manager;
}
