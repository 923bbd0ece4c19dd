"""The computer-run cities, from a camp with one tower to fortresses.

A city follows the rules of a player's: no more buildings, no higher levels and no other tower classes than its
headquarters allows, and a free cell between buildings. Its pattern says where the houses would like to stand; each
takes the nearest free place, and most have a twin on the other side, which makes a city look planned.

A hero may land anywhere, so a city whose towers look to the front is open from behind. Towers therefore stand around the
middle, every other pair further out; where there are few, the front comes first. Which distances leave a city least open
is found by trying: battle_balance shows it.
"""

import json
import math
import random
import zlib

import balance

EDGE = 18  # cells from the middle that still belong to the city
HQ, MINE, STOCKPILE, HALL, ACADEMY, FACTORY, TOWER, WORKSHOP, MEETING, VAULT, STUN, DRAIN = (
    0, 1, 2, 3, 5, 6, 7, 8, 9, 10, 11, 12)
TRAPS = (STUN, DRAIN)
TYPES = {building.id: building for building in balance.BUILDINGS}
SIZE = {id: building.size for id, building in TYPES.items()}

# Name, level of the headquarters, pattern, share of the buildings and towers that the level allows, distances of the
# towers from the middle.
CITIES = [
    ("Lazy Goat Camp", 1, "terraces", 0.3, (5, 5)),
    ("Old Ferry Landing", 1, "rings", 0.6, (5, 5)),
    ("Beehive Hill", 1, "terraces", 0.6, (5, 5)),
    ("Windy Corner", 1, "avenue", 1, (13, 5)),
    ("Copperpot", 2, "terraces", 0.75, (5, 5)),
    ("Three Chimneys", 2, "star", 0.85, (7, 7)),
    ("Mossy Steps", 2, "rings", 0.8, (13, 5)),
    ("Lantern Row", 2, "twins", 0.9, (3, 5)),
    ("Whistling Pines", 3, "twins", 0.75, (13, 5)),
    ("Sparrow's Rest", 3, "rings", 0.75, (12, 5)),
    ("Kettle Hill", 3, "terraces", 0.85, (13, 5)),
    ("Crossroads", 3, "star", 0.9, (9, 5)),
    ("Bell Harbour", 4, "avenue", 0.75, (9, 9)),
    ("Clockmaker's Yard", 4, "rampart", 0.85, (5, 15)),
    ("Honeycomb", 4, "rings", 0.9, (4, 9)),
    ("Twin Bridges", 4, "twins", 1, (6, 14)),
    ("Rusty Anchor", 5, "rings", 0.6, (5, 5)),
    ("Thistledown", 5, "star", 0.75, (7, 3)),
    ("Nine Lamps", 5, "rings", 0.9, (10, 6)),
    ("Hammerfold", 5, "rampart", 1, (11, 11)),
    ("Cloudbreak", 6, "twins", 0.65, (7, 9)),
    ("The Long Market", 6, "avenue", 0.8, (5, 15)),
    ("Amber Hollow", 6, "rings", 0.9, (11, 7)),
    ("Stormwatch", 6, "rampart", 1, (7, 13)),
    ("Gearwheel", 7, "star", 0.65, (6, 4)),
    ("Falcon's Perch", 7, "avenue", 0.8, (5, 13)),
    ("Violet Court", 7, "twins", 0.9, (5, 14)),
    ("Ironbrow", 7, "rampart", 1, (11, 3)),
    ("Marble Quay", 8, "avenue", 0.7, (7, 7)),
    ("The Quiet Garden", 8, "rings", 0.85, (6, 9)),
    ("Thunderhead", 8, "star", 0.95, (5, 15)),
    ("Greywall", 8, "twins", 1, (9, 6)),
    ("Mirror Lake", 9, "twins", 0.75, (4, 14)),
    ("Sunspire", 9, "star", 0.85, (7, 11)),
    ("The Brass Crown", 9, "rings", 0.95, (5, 5)),
    ("Ravenhold", 9, "avenue", 1, (5, 16)),
    ("High Observatory", 10, "star", 0.8, (5, 13)),
    ("Seven Gates", 10, "star", 0.9, (5, 11)),
    ("The Golden Stair", 10, "avenue", 0.95, (5, 13)),
    ("Skyfast", 10, "twins", 1, (5, 13)),
    ("Heart of the Storm", 10, "twins", 1, (15, 4)),
]
FIRST_ID = 1

# Gold to win, by the level of the headquarters. A usual battle brings half of it, so that two battles a day are a quarter
# of what a player earns, and six a day as much as the mines.
LOOT = [0, 900, 1800, 3800, 9000, 17000, 32000, 50000, 72000, 100000, 130000]


# --- Patterns: where the i-th of n pairs would like to have its middle. Two roads cross at the headquarters, along
# x = 0 and y = 0, and stay free. x + y grows towards the viewer, and the twin stands at (y, x), so that a city is
# alike on the left and on the right of the screen. So a pattern only speaks of the right half, where x > y.

def around(i, n, radius):
    """On a half circle from the front over the right to the back."""
    angle = math.radians(45 - 180 * (i + 0.5) / n)
    return radius * math.cos(angle), radius * math.sin(angle)


def each(places):
    """One after the other; who finds no place left starts again, and stands nearby."""
    return lambda i, n: places[i % len(places)]


PATTERNS = {
    # A circle around the headquarters.
    "rings": lambda i, n: around(i, n, max(10.5, 1.8 * n)),
    # Closer together.
    "rampart": lambda i, n: around(i, n, max(7, 1.1 * n)),
    # On both sides of the roads.
    "avenue": each([(9, -4), (4, -9), (9, 4), (-4, -9), (14, -4), (4, -14), (14, 4), (-4, -14)]),
    # Rows one behind the other.
    "terraces": each([(5, -5), (-4, -9), (1.5, -10), (9, -9), (-8, -13), (-2.5, -15), (3.5, -15), (9, -15)]),
    # Between four arms.
    "star": each([(9, -8), (8, -13), (13, -8), (8, 3.5), (-3.5, -11), (13, -13), (13, 4), (-7, -13)]),
    # Two quarters left and right.
    "twins": each([(7, -7), (12, -7), (7, -12), (12, -12), (7, 3), (-3, -7), (12, 3), (-3, -12)]),
}


class City:
    def __init__(self):
        self.buildings = []  # type, x, y, number of the pair

    def is_free(self, type, x, y, beside=()):
        end_x, end_y = x + SIZE[type], y + SIZE[type]
        if min(x, y) < -EDGE or max(end_x, end_y) > EDGE + 1:
            return False
        if type not in (HQ, *TRAPS) and (x <= 0 < end_x or y <= 0 < end_y):
            return False  # on a road
        for other, ox, oy, *_ in (*self.buildings, *beside):
            gap = 0 if type in TRAPS or other in TRAPS else 1
            if x < ox + SIZE[other] + gap and ox < end_x + gap and y < oy + SIZE[other] + gap and oy < end_y + gap:
                return False
        return True

    def place(self, types, wish):
        """At the free places nearest to the wish: one building, or a pair, the second where the first is mirrored."""
        size = SIZE[types[0]]
        shift = (size - SIZE[types[-1]]) // 2

        def places(x, y):
            return [(type, *at) for type, at in zip(types, ((x, y), (y + shift, x + shift)))]

        def distance(at):
            return (at[0] + (size - 1) / 2 - wish[0]) ** 2 + (at[1] + (size - 1) / 2 - wish[1]) ** 2

        cells = range(-EDGE, EDGE + 1)
        for x, y in sorted(((x, y) for x in cells for y in cells), key=distance):
            first, *twin = places(x, y)
            if self.is_free(*first) and all(self.is_free(*second, [first]) for second in twin):
                pair = 1 + max((building[3] for building in self.buildings), default=-1)
                self.buildings += [(*place, pair) for place in (first, *twin)]
                return


def allowed(type, level):
    """How many buildings of the type a headquarters of this level permits."""
    if type in (MEETING, VAULT):
        return int(level >= 4)
    return sum(needed <= level for needed in TYPES[type].instances)


def build(level, pattern, share, distances, dice):
    houses_at = PATTERNS[pattern]
    city = City()
    city.place([HQ], (0, 0))

    def count(type):
        return max(round(allowed(type, level) * share), min(1, allowed(type, level)))

    def in_pairs(types):
        return [types[i:i + 2] for i in range(0, len(types), 2)]

    towers = in_pairs([TOWER] * count(TOWER))
    halls = [type for type in (FACTORY, HALL, ACADEMY, WORKSHOP, MEETING, VAULT) if allowed(type, level)]
    if share < 0.5:
        halls = []
    houses = in_pairs(halls + [STOCKPILE] * count(STOCKPILE) + [MINE] * count(MINE))
    # Each city has its halls in another order. They come first, as long as there is room to be choosy.
    places = [houses_at(i, len(houses)) for i in range(len(houses))]
    best = places[:len(halls) // 2]
    dice.shuffle(best)
    for pair, wish in zip(houses, best + places[len(best):]):
        dice.shuffle(pair)
        city.place(pair, wish if len(pair) == 2 else (-7, -7))
    for i, pair in enumerate(towers):
        city.place(pair, around(i, len(towers), distances[i % 2]) if len(pair) == 2 else (6, 6))
    # Traps lie where attackers come from: at the front, and beside the towers.
    spots = [(x + 1.5, y + 3) for type, x, y, _ in city.buildings if type == TOWER]
    for type in TRAPS:
        for i in range(count(type)):
            if spots:
                city.place([type], spots[(2 * i + (type == DRAIN)) % len(spots)])
    return city


def least_level(type, headquarters):
    """What the headquarters asked for on its way up."""
    return max((need["level"] for level in range(2, headquarters + 1) for need in balance.HEADQUARTERS_NEEDS[level]
                if need["building"] == TYPES[type].name), default=1)


def tower_classes(workshop):
    """Those that a workshop of this level has opened, the oldest first."""
    return [id for id, needed, _ in balance.TOWER_CLASSES if needed <= workshop]


def entry(id, name, level, pattern, share, distances):
    dice = random.Random(name)
    city = build(level, pattern, share, distances, dice)
    # A weaker city of a level has not finished everything yet. Twins are alike.
    levels = [level - (dice.random() > share) - (dice.random() > share) for _ in city.buildings]
    for type, _, _, pair in city.buildings:
        levels[pair] = level if type == HQ else max(levels[pair], least_level(type, level))
    classes = tower_classes(next((levels[pair] for type, _, _, pair in city.buildings if type == WORKSHOP), 0))
    lists = {MINE: "resourceProducers", STOCKPILE: "resourceStorages", TOWER: "towers", STUN: "traps", DRAIN: "traps"}
    first_tower = next(pair for type, _, _, pair in city.buildings if type == TOWER)
    buildings = {}
    for instance, (type, x, y, pair) in enumerate(city.buildings, 1):
        building = {"instanceId": instance, "typeId": type, "level": levels[pair], "position": {"x": x, "y": y}}
        if type == HQ:
            buildings["mainBuilding"] = building
            continue
        if type == MINE:
            building["stock"] = balance.MINED_PER_HOUR[levels[pair]]
        if type == TOWER:
            building["towerType"] = classes[(pair - first_tower) % len(classes)]
        if type in TRAPS:
            building["rearmed"] = True
        buildings.setdefault(lists.get(type, "utilityBuildings"), []).append(building)

    properties = {"totalAvailableLoot": balance.rounded(LOOT[level] * (0.7 + 0.3 * share))}
    if level >= 4:
        properties |= {"defendingHeroLevel": level, "defendingHeroId": dice.choice([1, 6]) if level >= 5 else 1}
    city = {"buildings": buildings, "cityProperties": json.dumps(properties)}
    # Clients keep their cities and ask for those whose version has changed.
    version = zlib.crc32(json.dumps(city, sort_keys=True).encode()) & 0x7FFFFFFF
    return {"id": id, "version": version, **city}


def names():
    return {FIRST_ID + i: city[0] for i, city in enumerate(CITIES)}


def cities():
    return [entry(FIRST_ID + i, *city) for i, city in enumerate(CITIES)]
