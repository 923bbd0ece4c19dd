/*
 * Builds still pictures of buildings and towers in a container that the caller provides. Each
 * function empties the container, adds one sprite per layer and gathers the sprites' trimmed edges
 * in an Extent, whose rectangle becomes the clip rectangle. A complete tower is its base with a
 * head on top, and the head is a container of its own, filled by getTowerHeadSilhouette(). Layers
 * without a picture are skipped, so a container may end up empty and without a clip rectangle.
 */
#include "ui/BuildingSilhouetteUtil.h"

#include <algorithm>
#include <limits>

#include "base/Log.h"
#include "data/BuildingTypeInfo.h"
#include "data/TypeIds.h"
#include "services/AssetRepository.h"
#include "services/AtlasManager.h"
#include "ui/MPSprite.h"
#include "velum/Image.h"

namespace BuildingSilhouetteUtil {
namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();

// What several sprites, trimmed differently and laid over one another, take up together.
struct Extent {
    // The infinities lose against any real value, so the first sprite sets all six. A width below
    // 0 therefore means that nothing has been added yet.
    double left = infinity, top = infinity;        // the least that was trimmed there
    double right = -infinity, bottom = -infinity;  // the same, as a number of 0 or less
    double width = -infinity, height = -infinity;  // of the largest sprite, untrimmed

    void add(const AtlasReference& sprite) {
        left = std::min(left, sprite.frameX);
        right = std::max(right, sprite.frameXR);
        top = std::min(top, sprite.frameY);
        bottom = std::max(bottom, sprite.frameYR);
        width = std::max(width, sprite.width);
        height = std::max(height, sprite.height);
    }
    // A head that is larger than the base makes the rectangle reach beyond both by the difference. The
    // layouts of the windows count on it.
    void addHead(const Rect& head) {
        if (width < 0) {
            left = right = head.x, top = bottom = head.y, width = head.width, height = head.height;
            return;
        }
        // right and bottom are measured against the old size, so they come before width and height
        // grow. With a base 100 wide, left 10 and right -5, a head at x -20 that is 130 wide gives
        // left -20, right 10 and width 130: a rectangle 160 wide.
        left = std::min(left, head.x);
        right = std::max(right, head.right() - width);
        top = std::min(top, head.y);
        bottom = std::max(bottom, head.bottom() - height);
        height = std::max(height, head.height);
        width = std::max(width, head.width);
    }
    std::optional<Rect> clipRect() const {
        // Without this, an empty extent would hand out a rectangle made of infinities.
        if (width < 0) return {};
        // right is 0 or less for trimmed sprites, so it shortens the width: width 100, left 10 and
        // right -5 give 85, from x 10 to 95.
        return Rect{left, top, width - (left - right), height - (top - bottom)};
    }
};

void addLayer(velum::Container& container, Extent& extent, const std::string& name,
              std::uint32_t rgba = 0xFFFFFFFF) {
    // An empty name is a layer without a picture and no error, so it is not logged.
    if (name.empty()) return;
    const AtlasReference* sprite = theAtlasManager().getAtlasReference(name);
    if (!sprite) return log(LoggerContexts::GAME, "No picture for a silhouette: " + name);
    extent.add(*sprite);
    const auto picture = getDisplayObject(name);
    // The lowest byte is dropped, as setColor() gets only the upper three: 0x336699FF becomes
    // 0x336699. A display object that is not an Image is added uncoloured.
    if (auto* image = dynamic_cast<velum::Image*>(picture.get())) image->setColor(rgba >> 8);
    container.addChild(picture);
}

// A wheel or a gear stands still, but it is not missing.
std::string stillOf(const BuildingAssetTypeDIO& layer) {
    // An animated layer is shown by its first frame: root name "gear" with start index 3 gives
    // "gear3".
    return layer.isAnimation ? layer.rootName + std::to_string(layer.startIndex) : layer.name;
}

const BuildingVisualLevelTypeDIO* visualLevel(const BuildingVisualTypeDIO& visual, int level) {
    const auto& levels = visual.buildingVisualLevelVector;
    // The sign is tested before the cast, which would turn -1 into a huge index. A level equal to
    // the number of levels gives null as well.
    return level >= 0 && static_cast<std::size_t>(level) < levels.size()
               ? &levels[static_cast<std::size_t>(level)]
               : nullptr;
}

}  // namespace

void getSilhouette(const BuildingTypeDIO& type, velum::Container& container, int level) {
    container.removeChildren(true);
    // Comes after the clearing, so a tower type leaves the container empty and not with its former
    // picture.
    if (type.id == BuildingTypeInfo::TOWER || !type.buildingVisualTypeDIO) return;

    Extent extent;
    if (const auto* shown = visualLevel(*type.buildingVisualTypeDIO, level))
        for (const BuildingAssetTypeDIO& layer : shown->buildingAssetVector)
            addLayer(container, extent, stillOf(layer), layer.filterColor);
    container.setClipRect(extent.clipRect());
    container.setScale(0.5);
}

void getTowerHeadSilhouette(const TowerTypeDIO& type, velum::Container& container) {
    container.removeChildren(true);
    if (!type.towerTypeVisualTypeDIO) return;

    // Turning heads have numbered pictures, and number 0 is taken: "head" becomes "head0". Other
    // heads use the root name as it is.
    const char* const lookingAtUs = TowerTypeInfo::hasTurningHead(type.id) ? "0" : "";
    Extent extent;
    for (const TowerTypeAssetTypeDIO& layer : type.towerTypeVisualTypeDIO->towerTypeAssetVector)
        addLayer(container, extent, layer.rootName + lookingAtUs);
    container.setClipRect(extent.clipRect());
}

void getTowerSilhouette(const TowerTypeDIO& type, velum::Container& container, int level) {
    container.removeChildren(true);
    if (!type.towerTypeVisualTypeDIO) return;
    const TowerTypeVisualTypeDIO& visual = *type.towerTypeVisualTypeDIO;

    Extent extent;
    const auto* shown = visualLevel(visual.buildingVisualTypeDIO, level);
    if (shown)
        for (const BuildingAssetTypeDIO& layer : shown->buildingAssetVector)
            addLayer(container, extent, layer.name, layer.filterColor);

    const auto head = std::make_shared<MPSprite>();
    getTowerHeadSilhouette(type, *head);
    // The head has a clip rectangle only if at least one of its layers was found, so
    // towerTypeAssetVector is not empty and front() is valid.
    if (const std::optional<Rect>& clip = head->clipRect()) {
        const Point place =
            (shown ? shown->offset : Point{}) - visual.towerTypeAssetVector.front().offsetPoint;
        head->setPosition(place.x, place.y);
        // The clip is in the head's own coordinates and has to be moved by its place. A place of
        // (6, -10) and a clip at (2, 3) give (8, -7) in the container.
        extent.addHead({place.x + clip->x, place.y + clip->y, clip->width, clip->height});
        container.addChild(head);
    }
    container.setClipRect(extent.clipRect());
}

}  // namespace BuildingSilhouetteUtil
