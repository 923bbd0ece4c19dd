/*
 * Builds a whole city for a test and moves its time by hand. The City constructor installs its own
 * clock, random seed and pictures and then makes the scene; record fills the player's data, show
 * turns those data into sprites, and run or play let time pass. Touches go through the scene's
 * pointer calls, after onScreen has turned a point of the ground into one of the screen. A record
 * added after show has to be handed to the core, or show called again.
 */
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <string>

#include "base/Clock.h"
#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "city/BattleParts.h"
#include "city/BuildingData.h"
#include "city/BuildingInteractive.h"
#include "city/CanvasGameRoot.h"
#include "city/CityCanvasInteraction.h"
#include "city/CityComponent.h"
#include "city/CityEvents.h"
#include "city/CoreManager.h"
#include "city/FieldManager.h"
#include "context/EventBus.h"
#include "data/GameContent.h"
#include "data/TypeIds.h"
#include "moraki/BaseInteract.h"
#include "moraki/FpsSync.h"
#include "moraki/Viewport.h"
#include "state/UserInfo.h"

// On the ground and above it. Behind, water flows and clouds drift.
inline std::size_t spritesSeenIn(const CanvasGameRoot& root) {
    std::size_t all = 0;
    for (const Layer* layer : root.layers)
        if (layer != root.layers[CanvasGameRoot::LAYER_BACKGROUND]) all += layer->allChildren().size();
    return all;
}

// The player's city as the real game data have it, on a scene without a window. Time stands until it is told
// to go on.
class City {
public:
    City() : City(SceneOptions{}) {}
    explicit City(SceneOptions machine, std::shared_ptr<BattleParts> battle = {}) {
        // The battle parts, the clock and the seed have to be in place before holder.init() below,
        // which makes the scene.
        if (battle) context.provide<BattleParts>(std::move(battle));
        domain.init(gameContent());
        useClock(&clock);
        randomLooks() = RandomLooks(1);
        atlas_.loaded = true;
        auto& holder = context.get<GameRootHolder>();
        if (!machine.atlasReference)
            machine.atlasReference = [this](const std::string& name) { return picture(name); };
        holder.machine = std::move(machine);
        holder.init();
        root = holder.gameRoot();
        root->update();  // the first step is the time before the scene
    }
    ~City() {
        // The ending is announced while the clock and the other members are still alive; then the
        // global clock lets go of the one that dies with this object.
        context.ending.dispatch();
        useClock(nullptr);
    }

    // A record of the city, which does not show it yet.
    std::shared_ptr<BuildingInfo> record(int typeId, int x, int y, int level = 1) {
        auto info = std::make_shared<BuildingInfo>();
        info->buildingTypeId = typeId;
        // Numbers count from 1 in the order of recording. They follow the list's size, so a record
        // made after an erase can repeat a number.
        info->instanceId = static_cast<int>(state.basic.buildings.size()) + 1;
        info->level = level;
        info->position = {static_cast<double>(x), static_cast<double>(y)};
        if (typeId == BuildingTypeInfo::TOWER) info->towerType = domain.getTowerType(TowerTypeInfo::LONG_BOW);
        state.basic.buildings.push_back(info);
        return info;
    }
    void show(CanvasMode mode = CanvasMode::NORMAL) {
        core.createCity(mode);
        core.addBuildings(state.basic.buildings);
        run(2);
    }
    // One of everything, as a player has it after some days.
    void buildTown() {
        record(BuildingTypeInfo::CITY_CENTER, -2, -2);
        record(BuildingTypeInfo::RESOURCE_PRODUCER, 5, -2);
        record(BuildingTypeInfo::RESOURCE_PRODUCER, 5, 3);
        record(BuildingTypeInfo::STOCKPILE, -7, -2);
        record(BuildingTypeInfo::HALL_OF_HEROES, -8, 4);
        record(BuildingTypeInfo::TROOP_ACADEMY, -2, -8);
        record(BuildingTypeInfo::SPELL_FACTORY, -9, -9);
        record(BuildingTypeInfo::WORKSHOP, 4, -8);
        // Six towers at x = -12, -7, -2, 3, 8 and 13 with the tower types 1 to 6. They take the
        // places 8 to 13 of the list, by which tests pick them.
        for (int i = 0; i < 6; ++i)
            record(BuildingTypeInfo::TOWER, -12 + 5 * i, 11)->towerType = domain.getTowerType(i + 1);
        record(BuildingTypeInfo::STUN_TRAP, 10, 0);
        record(BuildingTypeInfo::ENERGY_TRAP, 11, 2);
        state.home.heroes = {
            std::make_shared<HeroInfo>(HeroInfo{.heroId = UnitType::SEEKER, .active = true})};
        state.home.activeHero = state.home.heroes.front();
        for (const SpellTypeDIO* spell : domain.getSpells())
            state.home.spells.push_back(
                std::make_shared<SpellInfo>(SpellInfo{.level = 1, .spellTypeId = spell->id}));
        user().resourceAmounts[0] = 1500;
    }
    GameSprite& building(const std::shared_ptr<BuildingInfo>& info) {
        return *core.getBuilding(info->instanceId);
    }
    static IntPoint cell(const GameSprite& sprite) {
        return {toInt32(sprite.position->point->x), toInt32(sprite.position->point->y)};
    }

    std::size_t spritesSeen() const { return spritesSeenIn(*root); }

    // Passes of a sixtieth of a second.
    void run(int passes = 1) {
        for (int i = 0; i < passes; ++i) {
            // Two steps of 17 ms and one of 16 make 50 ms, so 60 passes are exactly 1000 ms.
            clock.advance(++passes_ % 3 == 0 ? 16 : 17);
            root->update();
        }
    }
    void play(double seconds) { run(toInt32(seconds * 60)); }

    // --- The player's finger, on points of the ground.
    void press(Point ground) {
        // The pointer has to be there before it goes down, or the press would land where it was
        // last.
        root->userInteract->pointerMoved(onScreen(ground));
        root->userInteract->pointerDown();
    }
    void drag(Point ground) {
        // The first moves only tell that it is a drag.
        for (double detour : {100, 50, 0})
            root->userInteract->pointerMoved(onScreen(ground) + Point{detour, detour});
        run();
    }
    void release() {
        root->userInteract->pointerUp();
        run();
    }
    void tap(Point ground) {
        press(ground);
        release();
    }

    // Counts an event, or keeps what came last.
    template <class Payload>
    int& count(const EventType<Payload>& type) {
        // A map's elements stay where they are when others are added, so listener and caller may
        // both keep the reference. Ask once for an event type: a second call adds a second
        // listener to the same number.
        int& n = counts_[std::string(type.name)];
        context.get<EventBus>().listen(type, [&n] { ++n; });
        return n;
    }

    // Declared before the context, so it outlives it. The references below need the context to
    // exist first.
    DrivenClock clock{5000};
    Context context;
    CityInfo& state = context.get<CityInfo>();
    DomainInfo& domain = context.get<DomainInfo>();
    CoreManager& core = context.get<CoreManager>();
    CanvasGameRoot* root = nullptr;
    UserInfo& user() { return context.get<UserInfo>(); }

private:
    Point onScreen(Point ground) const {
        const Point canvas = root->projectionCalculator->transform(Point3(ground));
        const Viewport& camera = *root->viewport;
        // For example, a canvas x of 300 under a camera at 100 with scale 2 is 100 on the screen.
        return {(canvas.x - camera.rect().x) / camera.scale(), (canvas.y - camera.rect().y) / camera.scale()};
    }

    const AtlasReference* picture(const std::string& name) {
        // Any name gets a picture of 100 by 100, made on first asking; the map keeps its address
        // fixed.
        AtlasReference& reference = references_[name];
        reference.name = name;
        reference.uMax = reference.vMax = 1;
        reference.width = reference.height = 100;
        reference.atlas = &atlas_;
        return &reference;
    }

    MorakiAtlas atlas_;
    std::map<std::string, AtlasReference> references_;
    std::map<std::string, int> counts_;
    int passes_ = 0;
};
