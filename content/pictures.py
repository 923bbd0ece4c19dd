"""How the scene draws everything: which picture at which level, where it hangs, and how it moves.

The places are those at which the pictures were made, see the scripts in `art/`.
"""

import random

LEVELS = 10
THREE_STAGES = [[0, 1, 2, 3], [4, 5, 6], [7, 8, 9, 10]]
ALL = [list(range(LEVELS + 1))]


def point(x, y):
    return {"x": x, "y": y}


def stages(root, levels):
    return [{"name": f"{root}_{stage}", "level": list(shown), "z_order": 1} for stage, shown in enumerate(levels, 1)]


def loop(root, ticks):
    """Eight pictures that move over all stages of a building."""
    return [{"name": root + "0", "level": ALL[0], "z_order": 2, "animation": {
        "root_name": root, "start_index": 0, "last_index": 7, "default_frame_durations": [ticks] * 8}}]


def building(id, layers, offset, overlay, floor="floor_paving", shadow=None, shadow_at=(0, 0)):
    entry = {
        "id": id, "assets": layers, "offsets": [{**point(*offset), "levels": ALL[0]}],
        "overlay": {"offset": point(*overlay)},
    }
    if floor:
        entry["floor"] = {"type": floor}
    if shadow:
        entry["shadow"] = {"type": shadow, "offset": point(*shadow_at)}
    return entry


def large(id, layers, offset, overlay):  # 5 x 5 cells
    return building(id, layers, offset, overlay, shadow="shadow_large", shadow_at=(310, 15))


def medium(id, layers, offset, overlay):  # 4 x 4
    return building(id, layers, offset, overlay, shadow="shadow_large", shadow_at=(313, 51))


def small(id, layers, offset, overlay, floor="floor_paving"):  # 3 x 3
    return building(id, layers, offset, overlay, floor, shadow="shadow_small", shadow_at=(186, 9))


def tower_base(id):
    return small(id, stages("tower_base", THREE_STAGES), (195, 66), (0, -190), floor="floor_tower")


BUILDINGS = [
    large(0, stages("headquarters", [[0, 1, 2], [3, 4, 5], [6, 7, 8], [9, 10]]) + loop("headquarters_flag_", 6),
          (325, 290), (0, -250)),
    small(1, stages("gold_mine", THREE_STAGES) + loop("gold_mine_wheel_", 5), (195, 146), (0, -120)),
    small(2, stages("stockpile", THREE_STAGES), (195, 126), (0, -110)),
    medium(3, stages("hall_of_heroes", THREE_STAGES)
           + [{"name": "WarRoom_ship1", "level": ALL[0], "z_order": 2}], (260, 308), (0, -210)),
    medium(5, stages("troop_academy", THREE_STAGES), (260, 188), (0, -160)),
    large(6, stages("spell_factory", THREE_STAGES), (325, 210), (0, -190)),
    tower_base(7),  # without a class; each class brings its own base
    medium(8, stages("workshop", THREE_STAGES) + loop("workshop_gear_", 6), (260, 208), (0, -170)),
    medium(9, stages("alliance_hall", ALL), (260, 188), (0, -160)),
    small(10, stages("vault", ALL), (195, 126), (0, -110)),
    building(11, stages("stun_trap", ALL), (65, 40), (0, -40), floor=None),
    building(12, stages("energy_trap", ALL), (65, 40), (0, -40), floor=None),
]


def head(root, z_order, offset):
    return {"root_name": root, "z_order": z_order, "offset": point(*offset)}


# The turning heads have eight pictures; the other half of the circle is their mirror image.
TOWERS = [
    (1, 1, [head("tower_archer_back", 10, (150, 200)), head("tower_archer_front", 20, (150, 200))]),
    (2, 8, [head("tower_mortar_", 5, (180, 200))]),
    (3, 1, [head("tower_coil", 5, (80, 170))]),
    (4, 8, [head("tower_flame_", 5, (200, 100))]),
    (5, 8, [head("tower_beam_", 5, (110, 130))]),
    (6, 1, [head("tower_curse_back", 4, (100, 311)), head("tower_curse_crystal", 5, (100, 311)),
            head("tower_curse_front", 6, (100, 311))]),
]

# From the linen of a recruit to the gold of a legend: the cloth that troops and heroes wear over their clothes.
RANK_COLORS = [
    ("Linen", "0xE6DCC4FF"), ("Moss", "0x9CC27AFF"), ("Teal", "0x57C4B8FF"), ("Sky", "0x6FB2F0FF"),
    ("Indigo", "0x7F86E8FF"), ("Plum", "0xB478DCFF"), ("Rose", "0xEE7FA6FF"), ("Copper", "0xEE9A5CFF"),
    ("Silver", "0xF4F8FFFF"), ("Gold", "0xFFD54AFF"),
]


def unit(id, root, directions, frames):
    return {"id": id, "directions": directions, "frames": frames, "filter_set": "Ranks",
            "assets": [{"root_name": root, "z_order": 0}, {"root_name": root + "-p0", "z_order": 1}]}


TROOPS = [(101, "Ranger"), (102, "Grunt"), (103, "Blade"), (104, "Valkyrie"), (105, "Doc"), (106, "Rocketeer")]


# --- The ground. Tiles are placed in its own units; what stands on it is easier to think of in those of the
# scene, with the middle of the city at (0, 39) and the corners of its diamond 2405 to the sides and 1443 up and down.

GROUND = (2732, 2040)
TILE = (683, 680)
TILE_OVERLAP = 1.002  # a hair larger than its place, or the sky shines through the seams
SCENE_PER_GROUND = 4200 / GROUND[1]
SCENE_MIDDLE = (0, 300)
DECORATION_SCALE = 0.486  # one pixel of the picture is one unit of the scene

PLANTS = {  # picture: width, height
    "terrain_tree": (150, 200, 4), "terrain_rock": (150, 110, 4), "terrain_bush": (100, 70, 3),
}


def standing(name, size, foot):
    """A picture whose bottom middle stands at that point of the scene."""
    corner = (foot[0] - size[0] / 2, foot[1] - size[1])
    x, y = ((corner[i] - SCENE_MIDDLE[i]) / SCENE_PER_GROUND + GROUND[i] / 2 for i in (0, 1))
    return {"id": name, "offset": point(round(x), round(y)), "scale": DECORATION_SCALE}


def rim():
    """Trees behind the city, low things before it, where they would stand in the way of nothing."""
    dice = random.Random(7)
    left, right, top, bottom = (-2405, 39), (2405, 39), (0, -1404), (0, 1482)
    plants = []
    for start, end, out, kinds in ((left, top, (-0.55, -0.85), "tree"), (top, right, (0.55, -0.85), "tree"),
                                   (left, bottom, (-0.55, 0.85), "low"), (bottom, right, (0.55, 0.85), "low")):
        for i in range(14):
            along = (i + 0.2 + 0.6 * dice.random()) / 14
            away = dice.uniform(70, 230)
            kind = "terrain_bush"
            if kinds == "tree":
                kind = dice.choice(["terrain_tree", "terrain_tree", "terrain_bush"])
            elif dice.random() < 0.25:
                kind = "terrain_rock"
            width, height, count = PLANTS[kind]
            foot = [start[axis] + (end[axis] - start[axis]) * along + out[axis] * away for axis in (0, 1)]
            plants.append((foot, f"{kind}_{dice.randint(1, count)}", (width, height)))
    plants.sort(key=lambda plant: plant[0][1])  # the nearer over the farther
    return [standing(name, size, foot) for foot, name, size in plants]


def terrain():
    """The right half in two columns, the left half its mirror image, and what stands on the rim."""
    width, height = TILE
    tiles = []
    for row in range(3):
        for column in range(4):  # from the left: each tile covers the edge of the one before
            mirrored = column < 2
            piece = 2 - column if mirrored else column - 1
            tile = {"id": f"TerrainBg-p1-{row * 2 + piece}", "offset": point(column * width, row * height),
                    "scale": TILE_OVERLAP}
            tiles.append({**tile, "yreflect": True} if mirrored else tile)
    tiles.append(standing("terrain_waterfall", (160, 260), (1880, 1190)))
    tiles.append(standing("terrain_dock", (300, 260), (-2300, 727)))
    return {"height": GROUND[1], "tiles_offset": point(-GROUND[0] // 2, -GROUND[1] // 2), "tiles": tiles + rim()}


def visual():
    return {
        "player_name": {"min": 3, "max": 12},
        "filter_type": [{"id": 0, "name": "Standard"}],
        "floor_type": [],
        "filters": [{"id": i, "name": name, "type": "Standard", "color": color}
                    for i, (name, color) in enumerate(RANK_COLORS, 1)],
        "filter_set": [{"id": 1, "name": "Ranks", "filters": [name for name, _ in RANK_COLORS]}],
        "buildings": BUILDINGS,
        "towers": [{"id": id, "frames": frames, "base": tower_base(id), "head": heads}
                   for id, frames, heads in TOWERS],
        "troops": [unit(id, root, 3, 17) for id, root in TROOPS],
        "heroes": [unit(1, "Seeker", 5, 17), unit(6, "Ketheran", 5, 15)],
        "terrain": terrain(),
    }
