"""How the scene draws everything: which picture at which level, where it hangs, and how it moves.

The places are those at which the pictures were made, see the scripts in `art/`.
"""

import math
import random

LEVELS = 10
THREE_STAGES = [[0, 1, 2, 3], [4, 5, 6], [7, 8, 9, 10]]
ALL = [list(range(LEVELS + 1))]


def point(x, y):
    return {"x": x, "y": y}


def stages(root, levels):
    return [{"name": f"{root}_{stage}", "level": list(shown), "z_order": 1} for stage, shown in enumerate(levels, 1)]


def growing(root, levels):
    """The stages, and over them what each level adds to its stage, so that no level looks like the one before."""
    added = [{"name": f"{root}_level_{level}", "level": [later for later in shown if later >= level], "z_order": 2}
             for shown in levels for level in shown[1:] if level > 1]
    return stages(root, levels) + added


def coloured(root):
    """One picture for all levels, with a part that wears the colour of the level as troops do."""
    part = {"name": f"{root}_colours", "level": list(range(1, LEVELS + 1)), "z_order": 2, "filter_set": "Ranks"}
    return [*stages(root, ALL), part]


def loop(root, ticks):
    """Eight pictures that move over all stages of a building."""
    return [{"name": root + "0", "level": ALL[0], "z_order": 3, "animation": {
        "root_name": root, "start_index": 0, "last_index": 7, "default_frame_durations": [ticks] * 8}}]


# The overlay is where signs and bars over a building stand: low on its own roof, so that they do not seem to
# belong to the building behind it.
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


def tower_base(id):  # its bars lie on the stones: whoever stands above shall not have one before his eyes
    return small(id, growing("tower_base", THREE_STAGES), (195, 66), (0, 150), floor="floor_tower")


BUILDINGS = [
    large(0, growing("headquarters", [[0, 1, 2], [3, 4, 5], [6, 7, 8], [9, 10]]) + loop("headquarters_flag_", 6),
          (325, 290), (0, -170)),
    small(1, growing("gold_mine", THREE_STAGES) + loop("gold_mine_wheel_", 5), (195, 146), (0, -40)),
    small(2, growing("stockpile", THREE_STAGES), (195, 126), (0, -20)),
    medium(3, growing("hall_of_heroes", THREE_STAGES)
           + [{"name": "WarRoom_ship1", "level": ALL[0], "z_order": 3}], (260, 308), (0, -110)),
    medium(5, growing("troop_academy", THREE_STAGES), (260, 188), (0, -20)),
    large(6, growing("spell_factory", THREE_STAGES), (325, 210), (0, 60)),
    tower_base(7),  # without a class; each class brings its own base
    medium(8, growing("workshop", THREE_STAGES) + loop("workshop_gear_", 6), (260, 208), (0, -50)),
    medium(9, coloured("alliance_hall"), (260, 188), (0, -20)),
    small(10, coloured("vault"), (195, 126), (0, -20)),
    building(11, coloured("stun_trap"), (65, 40), (0, -40), floor=None),
    building(12, coloured("energy_trap"), (65, 40), (0, -40), floor=None),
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

# The cloth that troops and heroes wear over their clothes, from the first level to the last. No colour may be that of
# skin or grass, and each rank shows at a glance that it is not the one before.
COLORS = {
    "Linen": "E6DCC4", "Teal": "57C4B8", "Sky": "6FB2F0", "Lime": "C4E23C", "Rose": "EE7FA6", "Plum": "B478DC",
    "Magenta": "D94FB8", "Violet": "7C3FD0", "Silver": "F4F8FF", "Gold": "FFD54A",
    "Coral": "F05A3C", "Azure": "2E8BEA", "Orange": "FF8A1E", "Crimson": "C8304E", "Night": "3B4668",
}
RANKS = {
    "Ranks": ["Linen", "Teal", "Sky", "Lime", "Rose", "Plum", "Magenta", "Violet", "Silver", "Gold"],
    # Whoever wears white and brass already would lose linen, silver and gold.
    "Ranks on white": ["Coral", "Azure", "Lime", "Plum", "Orange", "Sky", "Magenta", "Violet", "Night", "Crimson"],
    # Their hoods are red: with a white edge, they would be Father Christmas.
    "Ranks on red": ["Teal", "Lime", "Azure", "Rose", "Sky", "Plum", "Night", "Magenta", "Violet", "Gold"],
    # The first is the Seeker's scarf as her portraits show it. A white one, right below her mouth, would be a beard.
    "Heroes": ["Coral", "Gold", "Rose", "Lime", "Plum", "Orange", "Magenta", "Night", "Violet", "Crimson"],
}


def unit(id, root, directions, frames, ranks="Ranks"):
    return {"id": id, "directions": directions, "frames": frames, "filter_set": ranks,
            "assets": [{"root_name": root, "z_order": 0}, {"root_name": root + "-p0", "z_order": 1}]}


TROOPS = [(101, "Ranger", "Ranks on red"), (102, "Grunt", "Ranks"), (103, "Blade", "Ranks"), (104, "Valkyrie", "Ranks on white"),
          (105, "Doc", "Ranks on white"), (106, "Rocketeer", "Ranks")]


# --- The ground. Tiles are placed in its own units; what stands on it is easier to think of in those of the
# scene, with the middle of the city at (0, 39) and the corners of its diamond 2405 to the sides and 1443 up and down.

GROUND = (2732, 2040)
TILE = (683, 680)
TILE_OVERLAP = 1.002  # a hair larger than its place, or the sky shines through the seams
SCENE_PER_GROUND = 4200 / GROUND[1]
SCENE_MIDDLE = (0, 300)
CITY_MIDDLE = 39
DECORATION_SCALE = 0.486  # one pixel of the picture is one unit of the scene

PLANTS = {  # picture: width, height
    "terrain_tree": (150, 200), "terrain_rock": (150, 110), "terrain_bush": (100, 70),
}


def standing(name, size, foot, scale=1):
    """A picture whose bottom middle stands at that point of the scene."""
    corner = (foot[0] - scale * size[0] / 2, foot[1] - scale * size[1])
    x, y = ((corner[i] - SCENE_MIDDLE[i]) / SCENE_PER_GROUND + GROUND[i] / 2 for i in (0, 1))
    return {"id": name, "offset": point(round(x), round(y)), "scale": round(scale * DECORATION_SCALE, 3)}


# The lie of the land as `art/scene/terrain.py` paints it, measured from the middle of the city. Sizes of the
# city's diamond and of the plateau, which ends in a softer diamond, are half widths and half heights.
CITY = (2405, 1443)
PLATEAU = (2560, 1560)
WATERS = ((1783, 609, 330, 190), (1650, 830, 150, 230), (1725, -679, 320, 180))  # middle, free space around it


def is_wild(x, y, height):
    """Whether something of that height can stand there: on the meadow, but outside the city, the water and the
    avenues, and not between the viewer and a building."""
    x, nearest = abs(x), max(y - height, 0) if y > 0 else y
    in_city = x / CITY[0] + abs(nearest) / CITY[1] < 1.04
    on_avenue = abs(x * 0.6 - abs(y)) < 110
    wet = any(math.hypot((x - at_x) / wide, (y - at_y) / high) < 1 for at_x, at_y, wide, high in WATERS)
    on_land = (x / PLATEAU[0]) ** 1.45 + (abs(y) / PLATEAU[1]) ** 1.45 < 0.92
    return on_land and not (in_city or on_avenue or wet)


def rim():
    """Groves around the city, mostly of one kind of tree each, with bushes and rocks at their feet."""
    dice = random.Random(12)
    plants = []
    while len(plants) < 120:
        grove = dice.uniform(-1, 1) * PLATEAU[0], dice.uniform(-1, 1) * PLATEAU[1]
        trees = [f"terrain_tree_{dice.randint(1, 4)}"] * 3 + [f"terrain_tree_{dice.randint(1, 4)}"]
        for _ in range(dice.randint(3, 8)):
            x, y = dice.gauss(grove[0], 150), dice.gauss(grove[1], 80)
            name = dice.choice(trees + [f"terrain_bush_{dice.randint(1, 3)}", f"terrain_rock_{dice.randint(1, 4)}"])
            width, height = PLANTS[name.rsplit("_", 1)[0]]
            crowded = any(math.hypot(x - at_x, 1.7 * (y - at_y)) < (width + other) * 0.42
                          for (at_x, at_y), _, (other, _) in plants)
            if is_wild(x, y, height) and not crowded:
                plants.append(((x, y), name, (width, height)))
    plants.sort(key=lambda plant: plant[0][1])  # the nearer over the farther
    return [standing(name, size, (x, y + CITY_MIDDLE)) for (x, y), name, size in plants]


def lawn():
    """Patches that lie here and there on the lawn, most of them along the bare strip between the two halves."""
    dice = random.Random(3)
    patches = []
    while len(patches) < 26:
        x, y = dice.gauss(0, 420), dice.uniform(-1, 1) * CITY[1]
        inside = abs(x) / CITY[0] + abs(y) / CITY[1] < 0.86
        on_avenue = abs(abs(x) * 0.6 - abs(y)) < 130 or math.hypot(x, 1.7 * y) < 380
        crowded = any(math.hypot(x - at_x, 1.7 * (y - at_y)) < 260 for at_x, at_y in patches)
        if inside and not (on_avenue or crowded):
            patches.append((x, y))
    return [standing(f"terrain_lawn_{1 + i % 4}", (300, 160), (x, y + 80 + CITY_MIDDLE), scale=dice.uniform(0.9, 1.3))
            for i, (x, y) in enumerate(patches)]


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
    tiles += lawn()
    for side in (-1, 1):  # below the two brooks
        tiles.append(standing("terrain_waterfall", (160, 260), (side * 1657, 1466), scale=1.9))
    tiles.append({**standing("terrain_dock", (300, 260), (-2228, 812), scale=1.5), "yreflect": True})
    return {"height": GROUND[1], "tiles_offset": point(-GROUND[0] // 2, -GROUND[1] // 2), "tiles": tiles + rim()}


def visual():
    return {
        "player_name": {"min": 3, "max": 12},
        "filter_type": [{"id": 0, "name": "Standard"}],
        "floor_type": [],
        "filters": [{"id": i, "name": name, "type": "Standard", "color": f"0x{color}FF"}
                    for i, (name, color) in enumerate(COLORS.items(), 1)],
        "filter_set": [{"id": i, "name": name, "filters": colors} for i, (name, colors) in enumerate(RANKS.items(), 1)],
        "buildings": BUILDINGS,
        "towers": [{"id": id, "frames": frames, "base": tower_base(id), "head": heads}
                   for id, frames, heads in TOWERS],
        "troops": [unit(id, root, 3, 17, ranks) for id, root, ranks in TROOPS],
        "heroes": [unit(1, "Seeker", 5, 17, "Heroes"), unit(6, "Ketheran", 5, 15, "Heroes")],
        "terrain": terrain(),
    }
