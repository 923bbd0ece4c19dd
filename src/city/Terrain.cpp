#include "city/Terrain.h"

#include "city/CanvasSprites.h"
#include "data/VisualTypes.h"
#include "moraki/GameRoot.h"

void Terrain::config() {
    if (initialized) return;
    Attribute::config();
    GameRoot& root = *static_cast<GameRoot*>(owner()->root());
    const Rect& canvas = root.options.canvas;
    holder_ = CanvasSprites::addHolder(
        root, {.point = {canvas.x + canvas.width / 2, canvas.y + canvas.height / 2}});

    for (const TerrainTileVisualDIO& tile : terrain_.tiles) {
        const AtlasReference* picture = root.atlasReference(tile.id);
        if (picture && tile.yReflect) picture = picture->yReflect();
        const Point3 middle = CanvasSprites::middleOf(root, tile.id);
        auto sprite = CanvasSprites::add(*holder_, layer_,
                                         {.point = middle,
                                          .projection = CanvasSprites::PROJECTION_OFFSET,
                                          .assetId = tile.id,
                                          .reference = picture});
        Matrix place;
        place.scale(tile.scale, tile.scale);
        const Point corner = terrain_.tilesOffset + tile.offset;
        place.translate(corner.x + tile.scale * middle.x, corner.y + tile.scale * middle.y);
        sprite->matrix->setMatrix(place);
    }
    const double scale = canvas.height / terrain_.height;
    holder_->matrix->scale(scale, scale);
}

void Terrain::changeYReflection(bool ownCity) {
    if (mirrored_ != ownCity) return;
    mirrored_ = !ownCity;
    holder_->matrix->scale(-1, 1);
}

void Terrain::destroy() {
    if (holder_) holder_->destroy();
    holder_ = nullptr;
    Attribute::destroy();
}
