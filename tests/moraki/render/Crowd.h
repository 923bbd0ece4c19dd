/*
 * Loads the atlases found below a folder and fills a scene with 5,000 sprites made from them. Art
 * turns the description and picture of each atlas into references by name, and Crowd hands these
 * to its root and builds the ground, the city, its people and the woods in its constructor. After
 * that run() moves the clock and updates the root, and Stroll and the leg animations do the rest.
 * Crowd keeps a reference to Art, so Art has to be made first and live longer.
 */
#pragma once

#include <cmath>
#include <deque>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Clock.h"
#include "base/RandomLooks.h"
#include "moraki/Animation.h"
#include "moraki/ComponentProvider.h"
#include "moraki/FpsSync.h"
#include "moraki/GameRoot.h"
#include "moraki/Viewport.h"
#include "platform/Files.h"
#include "platform/Gl.h"
#include "velum/TextureAtlas.h"

// The game's own art, as references for the scene.
class Art {
public:
    explicit Art(const std::filesystem::path& folder) {
        // The order of a directory is not specified, so the ids of the atlases may differ between
        // machines.
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
            if (file.path().extension() == ".xml") load(file.path());
    }
    // Null for an unknown name. A map does not move its entries, so the pointer is good as long as
    // the Art is.
    const AtlasReference* find(const std::string& name) const {
        const auto found = references_.find(name);
        return found == references_.end() ? nullptr : &found->second;
    }
    const std::deque<std::pair<MorakiAtlas, platform::Picture>>& atlases() const { return atlases_; }

private:
    // The path is a copy because replace_extension() changes it in place. The description must
    // therefore be read before the picture.
    void load(std::filesystem::path file) {
        const auto description = velum::TextureAtlas::readDescription(read(file));
        const Bytes image = bytes(file.replace_extension(".webp"));
        auto& [atlas, picture] = atlases_.emplace_back();
        picture = platform::decodePicture(image, platform::Picture::Order::bgra).value();
        atlas.id = static_cast<int>(atlases_.size()) - 1;
        atlas.texture = platform::makeTexture(picture);
        atlas.loaded = true;
        for (const velum::TextureAtlas::Part& part : description->parts) {
            // If a name occurs in two atlases, the one loaded last wins.
            AtlasReference& r = references_[part.name];
            // A part without a frame was not trimmed; its frame is the region itself, and all four
            // margins become 0.
            const Rect region = part.region,
                       frame = part.frame.value_or(Rect{0, 0, region.width, region.height});
            r.name = part.name;
            r.atlas = &atlas;
            r.uMin = region.x / picture.width, r.uMax = region.right() / picture.width;
            r.vMin = region.y / picture.height, r.vMax = region.bottom() / picture.height;
            // The frame is given from the corner of the region, so a trimmed part has it at
            // negative places. A region of 70 by 20 in a frame of 100 by 40 at (-10, -5) gives 10
            // and 5, then 70 - 90 = -20 and 20 - 35 = -15.
            r.frameX = -frame.x, r.frameY = -frame.y;
            r.frameXR = region.width - frame.right(), r.frameYR = region.height - frame.bottom();
            r.width = frame.width, r.height = frame.height;
        }
    }
    // A file that cannot be opened gives no bytes rather than an error.
    static Bytes bytes(const std::filesystem::path& file) {
        std::ifstream in(file, std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    static std::string read(const std::filesystem::path& file) {
        const Bytes all = bytes(file);
        return {all.begin(), all.end()};
    }

    // A deque, because the references point to its atlases and emplace_back() leaves those where
    // they are. A vector would move them as it grows.
    std::deque<std::pair<MorakiAtlas, platform::Picture>> atlases_;
    std::map<std::string, AtlasReference> references_;
};

// 5,000 sprites in all six layers. A tenth of them are people who walk about with their legs moving.
class Crowd {
public:
    static constexpr int count = 5000, walkers = 500;

    Crowd(const Art& art, SceneOptions options) : art_(art) {
        // Set before the root is made; the destructor takes it back.
        useClock(&clock);
        options.atlasReference = [&art](const std::string& name) { return art.find(name); };
        root = std::make_shared<GameRoot>(std::move(options));
        root->init();
        root->update();

        layTerrain();
        // From -18 to 18 both ways, 37 * 37 = 1369 tiles. The 1.0 makes a double of x, as braces
        // do not turn an int variable into one.
        for (int x = -18; x < 19; ++x)
            for (int y = -18; y < 19; ++y) put(2, "tile_frame", {1.0 * x, 1.0 * y}, {65, 0});
        put(3, "headquarters_3", {0, 0}, {292, 500});
        // Seven by seven places without the middle, where the headquarters stand: 48 buildings.
        for (int x = -15; x <= 15; x += 5)
            for (int y = -15; y <= 15; y += 5)
                if (x != 0 || y != 0)
                    put(3, one({"gold_mine_1", "gold_mine_3", "spell_factory_1"}), {1.0 * x, 1.0 * y},
                        {250, 300});
        for (int i = 0; i < walkers; ++i) walk();
        for (int i = 0; i < 300; ++i) put(1, "terrain_bush_" + one({"1", "2", "3"}), inCity(), {50, 50});
        for (int i = 0; i < 200; ++i) put(4, "crystal_rotation_" + one({"1", "3", "5"}), inCity(), {20, 200});
        for (int i = 0; i < 100; ++i) put(5, "xp_rotation_" + one({"1", "3", "5"}), inCity(), {20, 260});
        // Fills up to the full count whatever was made before. So far there are 12 + 1369 + 1 + 48
        // + 500 + 600 = 2530, which leaves 2470. Naming the tree twice makes trees twice as likely
        // as rocks.
        while (made_ < count)
            put(3, one({"terrain_tree_", "terrain_tree_", "terrain_rock_"}) + one({"1", "2", "3"}), inWoods(),
                {75, 180});
    }
    ~Crowd() {
        // The root goes while its clock is still in use; afterwards nobody may keep a pointer to
        // the clock, which ends with this object.
        root->destroy();
        useClock(nullptr);
    }

    void run(int passes = 1) {
        for (int i = 0; i < passes; ++i) {
            // 16, 17 and 17 make 50 ms, exactly three logical frames. The count starts anew with
            // each call, so single passes are 16 ms each.
            clock.advance(i % 3 ? 17 : 16);
            root->update();
        }
    }

    DrivenClock clock{5000};
    std::shared_ptr<GameRoot> root;

private:
    // Strolls from one place to the next.
    struct Stroll : Behavior {
        static constexpr ComponentKey<Stroll> key{"Stroll"};
        explicit Stroll(Crowd& c) : crowd(c) {}
        void update() override {
            // The cast needs an owner that is a GameSprite, which walk() provides.
            Position& position = *static_cast<GameSprite*>(owner())->position;
            const Point way = target - *position.point;
            const double distance = std::hypot(way.x, way.y);
            const double step = 0.03 * owner()->root()->sync().precise;
            // Choosing a new place here also keeps the division below away from a distance of 0.
            // With about one frame a pass a step is 0.03, too short to jump over this circle of
            // 0.1.
            if (distance < 0.1)
                target = crowd.inCity();
            else
                position.move(position.point->x + way.x / distance * step,
                              position.point->y + way.y / distance * step);
        }
        Crowd& crowd;
        // Must stay behind crowd, since members are set in the order of their declaration and this
        // one already uses it.
        Point target = crowd.inCity();
    };

    void walk() {
        const std::string direction = "Grunt-d" + one({"0", "1", "2"}) + "-f";
        // Made without init(), so that the legs and the stroll can be added first. The sprite
        // begins with picture 0 of the same series that the animation goes through up to 7.
        auto sprite = make(3, direction + "0", inCity(), {60, 150});
        auto& legs = sprite->add<LoopAnimation>();
        legs.assetRootName = direction;
        legs.lastIndex = 7;
        legs.frameDuration = 5;
        sprite->add<Stroll>(*this);
        sprite->init();
    }
    // Six pictures make the right half of the ground, and mirrored the left one.
    void layTerrain() {
        const double scale = 4200 / 2040.0;
        for (int i = 0; i < 12; ++i) {
            // Each row reads 2, 1, 1, 2 and adds 2 for every row above it: the second is 4, 3, 3,
            // 4 and the third 6, 5, 5, 6. Columns 0 and 1 are the mirrored ones.
            const int column = i % 4, picture = i / 4 * 2 + (column < 2 ? 1 - column : column - 2) + 1;
            // The six pictures must be in the art, as the result is used without a check for null.
            const AtlasReference* ground = art_.find("TerrainBg-p1-" + std::to_string(picture));
            // A texel less than its size: each covers the soft edge of its neighbour.
            const Point middle{(column - 1.5) * (ground->width - 1) * scale,
                               (i / 4 - 1) * (ground->height - 1) * scale};
            auto sprite =
                ComponentProvider::createGameSprite(*root, 0,
                                                    {.point = {middle.x, middle.y},
                                                     .reference = column < 2 ? ground->yReflect() : ground,
                                                     .offset = {ground->width / 2, ground->height / 2}});
            sprite->init();
            sprite->matrix->scale(scale, scale);
            // Counted by hand, because these sprites do not come from make().
            ++made_;
        }
    }
    std::shared_ptr<GameSprite> make(int layer, const std::string& picture, const Point3& at,
                                     const Point3& anchor) {
        ++made_;
        return ComponentProvider::createGameSprite(*root, layer,
                                                   {.point = at,
                                                    .projection = ComponentProvider::PROJECTION_ISO,
                                                    .assetId = picture,
                                                    .offset = anchor});
    }
    void put(int layer, const std::string& picture, const Point3& at, const Point3& anchor) {
        make(layer, picture, at, anchor)->init();
    }
    // Spreads a number between 0 and 1 evenly over both sides of zero: 0.75 with a reach of 18
    // gives 9.
    double upTo(double reach) { return (random_.next() * 2 - 1) * reach; }
    Point3 inCity() { return {upTo(18), upTo(18)}; }
    // Draws until a place fits: outside the city, and not too far to the left or right on the
    // screen, where x - y decides. (25, -10) is taken, and (25, -20) is refused for its 45.
    Point3 inWoods() {
        for (;;) {
            const Point3 place(upTo(32), upTo(32));
            if (std::max(std::abs(place.x), std::abs(place.y)) > 19 && std::abs(place.x - place.y) < 42)
                return place;
        }
    }
    std::string one(std::vector<std::string> names) {
        // Cuts down to an index: 0.7 of three names is 2.1, the third name. The list must not be
        // empty, and the number has to be below 1.
        return names[static_cast<std::size_t>(random_.next() * static_cast<double>(names.size()))];
    }

    const Art& art_;
    RandomLooks random_{7};
    int made_ = 0;
};
