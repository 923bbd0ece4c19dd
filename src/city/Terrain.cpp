/*
 * Builds the ground from the tiles of a terrain and adds moving water and clouds as particles.
 * config() hangs the tiles on one holder in the middle of the canvas, so that a single scaling
 * fits or mirrors the whole picture. Particles do not hang on that holder, so enliven() mirrors
 * their places itself, by the flag that changeYReflection leaves. The order is therefore config(),
 * changeYReflection(), enliven().
 */
#include "city/Terrain.h"

#include "base/SimulationMath.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "data/VisualTypes.h"
#include "moraki/ParticleEmitter.h"

namespace {

// Angles in radians on a canvas whose y grows downwards. level has the same value as down, but is
// the turn of a picture and not a direction of flight.
constexpr double right = 0, down = simulation::pi / 2, level = simulation::pi / 2;

// What moves on the painted ground. On the canvas, as it lies in the player's own city.
struct Life {
    Emission look;
    std::vector<Point> places;
};
// The looks are built by copying one and changing it, so a value set in an earlier one also
// reaches those copied from it unless they set their own.
const std::vector<Life>& terrainLife() {
    constexpr int layer = CanvasGameRoot::LAYER_BACKGROUND;
    constexpr Emission streak{.picture = "gradient_line", .layer = layer};

    Emission ripple = streak;
    ripple.isSlow = true;
    ripple.scale = {0.55, 0.2};
    ripple.turn = {level};
    ripple.tint = {1, 1, 1, 0.8};
    ripple.appear = ripple.fade = 0.5;
    ripple.rate = 3;
    ripple.life = {1800, 600};
    ripple.birthplace = {95, 40};
    ripple.speed = {0, 0.25};

    Emission brook = streak;
    brook.scale = {0.5, 0.1};
    brook.tint = {1, 1, 1, 0.9};
    brook.appear = brook.fade = 0.3;
    brook.rate = 4;
    brook.life = {1600, 100};
    brook.birthplace = {18, 20};
    brook.speed = {2.4, 0.2};
    brook.direction = {down};

    Emission fall = streak;
    fall.scale = {1, 0.2};
    fall.tint = {1, 1, 1, 0.9};
    fall.appear = fall.fade = 0.25;
    fall.rate = 12;
    fall.life = {650, 50};
    fall.birthplace = {26, 10};
    fall.speed = {7, 0.5};
    fall.direction = {down};
    fall.gravity = {0, 0.1};

    Emission spray{.picture = "drifting_cloud_", .first = 0, .last = 1, .layer = layer};
    spray.isSlow = true;
    spray.scale = {0.6, 0.2};
    spray.tint = {1, 1, 1, 0.7};
    spray.appear = 0.2;
    spray.fade = 0.8;
    spray.growth = 0.008;
    spray.rate = 3;
    spray.life = {2200, 500};
    spray.birthplace = {60, 15};
    spray.speed = {0.4, 0.3};
    // The minus turns down into up, so the spray rises from the foot of the fall.
    spray.direction = {-down, 1};

    // Picture, layer and isSlow come from the spray, and shade takes them on from here.
    Emission cloud = spray;
    cloud.scale = {3.2, 1.2};
    cloud.tint = {1, 1, 1, 0.75};
    cloud.appear = cloud.fade = 0.4;
    cloud.growth = 0;
    cloud.rate = 0.2;
    cloud.life = {26000, 6000};
    cloud.birthplace = {600, 200};
    cloud.speed = {0.6, 0.2};
    cloud.direction = {right, 0.1};

    // The shade of clouds that nobody sees, drifting over the lawn.
    Emission shade = cloud;
    shade.scale = {5, 1.5};
    shade.tint = shade.tintTo = {0.08, 0.32, 0.16, 0.16};
    shade.rate = 0.08;
    shade.birthplace = {1600, 600};

    // Places are those of the unmirrored ground. Water comes in pairs at -x and x, so mirroring
    // maps its places onto each other; clouds and shade do not, and change sides.
    static const std::vector<Life> all{
        {ripple, {{-1783, 655}, {1783, 655}, {-1725, -636}, {1725, -636}}},
        {brook, {{-1650, 730}, {1650, 730}}},
        {fall, {{-1658, 1030}, {1658, 1030}}},
        {spray, {{-1658, 1450}, {1658, 1450}}},
        {cloud, {{-2500, -1400}, {2100, -1450}, {-2500, 1400}, {-1000, 1900}, {700, 1900}, {1900, 1400}}},
        {shade, {{-200, 0}}},
    };
    return all;
}

}  // namespace

void Terrain::config() {
    // A second run would lay the tiles twice.
    if (initialized) return;
    Attribute::config();
    GameRoot& root = scene();
    const Rect& canvas = root.options.canvas;
    holder_ = CanvasSprites::addHolder(
        root, {.point = {canvas.x + canvas.width / 2, canvas.y + canvas.height / 2}});

    for (const TerrainTileVisualDIO& tile : terrain_.tiles) {
        const AtlasReference* picture = root.atlasReference(tile.id);
        // The reflected picture is asked for only if there is one at all.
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
        // The sprite is placed by its middle, while the data give the corner. With a corner at
        // 100, a middle of 64 and a scale of 2 it goes to 100 + 128 = 228. The offset is added
        // after the scaling, so it is not scaled itself.
        place.translate(corner.x + tile.scale * middle.x, corner.y + tile.scale * middle.y);
        sprite->matrix->setMatrix(place);
    }
    // The height decides for both axes, which keeps the proportions: a terrain 2000 high on a
    // canvas of 3000 grows by 1.5.
    const double scale = canvas.height / terrain_.height;
    holder_->matrix->scale(scale, scale);
}

void Terrain::changeYReflection(bool ownCity) {
    // Nothing to do if the ground already lies as wanted. The scaling by -1 below works on the
    // present matrix, so doing it twice would undo it. The holder must exist by then, so config()
    // comes first.
    if (mirrored_ != ownCity) return;
    mirrored_ = !ownCity;
    holder_->matrix->scale(-1, 1);
}

void Terrain::enliven() {
    ParticleEmitterSystem& particles = *scene().emitter;
    // The list is static, so the looks handed to the emitter outlive this call. In a mirrored city
    // the cloud at 2100 starts at -2100.
    for (const Life& life : terrainLife())
        for (const Point place : life.places)
            particles.emit(life.look, {mirrored_ ? -place.x : place.x, place.y});
}

void Terrain::destroy() {
    // There is no holder before config() or after an earlier destroy().
    if (holder_) holder_->destroy();
    holder_ = nullptr;
    Attribute::destroy();
}
