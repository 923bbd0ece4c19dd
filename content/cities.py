"""The computer-run cities, from a camp with one tower to fortresses.

A city follows the rules of a player's: no more buildings, no higher levels and no other tower classes than its
headquarters allows, and a free cell between buildings. Its pattern says where towers and houses would like to
stand; each takes the nearest free place, and most have a twin on the other side, which makes a city look planned.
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

# Name, level of the headquarters, pattern, share of the buildings and towers that the level allows.
CITIES = [
    ("Lazy Goat Camp", 1, "terraces", 0.3),
    ("Old Ferry Landing", 1, "rings", 0.6),
    ("Windy Corner", 1, "avenue", 1),
    ("Copperpot", 2, "terraces", 0.5),
    ("Three Chimneys", 2, "star", 0.7),
    ("Mossy Steps", 2, "rings", 0.9),
    ("Lantern Row", 2, "avenue", 1),
    ("Whistling Pines", 3, "twins", 0.6),
    ("Sparrow's Rest", 3, "rings", 0.8),
    ("Kettle Hill", 3, "terraces", 0.9),
    ("Crossroads", 3, "star", 1),
    ("Bell Harbour", 4, "avenue", 0.6),
    ("Clockmaker's Yard", 4, "rampart", 0.75),
    ("Honeycomb", 4, "rings", 0.9),
    ("Twin Bridges", 4, "twins", 1),
    ("Rusty Anchor", 5, "terraces", 0.6),
    ("Thistledown", 5, "star", 0.75),
    ("Nine Lamps", 5, "rings", 0.9),
    ("Hammerfold", 5, "rampart", 1),
    ("Cloudbreak", 6, "twins", 0.65),
    ("The Long Market", 6, "avenue", 0.8),
    ("Amber Hollow", 6, "rings", 0.9),
    ("Stormwatch", 6, "rampart", 1),
    ("Gearwheel", 7, "star", 0.65),
    ("Falcon's Perch", 7, "terraces", 0.8),
    ("Violet Court", 7, "twins", 0.9),
    ("Ironbrow", 7, "rampart", 1),
    ("Marble Quay", 8, "avenue", 0.7),
    ("The Quiet Garden", 8, "rings", 0.85),
    ("Thunderhead", 8, "star", 0.95),
    ("Greywall", 8, "rampart", 1),
    ("Mirror Lake", 9, "twins", 0.75),
    ("Sunspire", 9, "star", 0.85),
    ("The Brass Crown", 9, "rings", 0.95),
    ("Ravenhold", 9, "rampart", 1),
    ("High Observatory", 10, "terraces", 0.8),
    ("Seven Gates", 10, "star", 0.9),
    ("The Golden Stair", 10, "avenue", 0.95),
    ("Skyfast", 10, "twins", 1),
    ("Heart of the Storm", 10, "rampart", 1),
]
FIRST_ID = 1

# Gold to win, by the level of the headquarters.
LOOT = [0, 350, 700, 1500, 3200, 6000, 11000, 18000, 28000, 42000, 60000]


# --- Patterns: where the i-th of n pairs would like to have its middle. x + y grows towards the viewer, and
# the twin stands at (y, x), so that a city is alike on the left and on the right of the screen.

def around(i, n, radius, start, end):
    """On an arc of one half of the city, in degrees from the front."""
    angle = math.radians(45 - (start + (end - start) * (i + 0.5) / n))
    return radius * math.cos(angle), radius * math.sin(angle)


PATTERNS = {
    # Towers close around the headquarters, houses in a circle outside.
    "rings": (lambda i, n: around(i, n, 7.5, 0, 180), lambda i, n: around(i, n, 13, 0, 180)),
    # Houses in the middle, towers on the wall.
    "rampart": (lambda i, n: around(i, n, 15.5, 0, 180), lambda i, n: around(i, n, 8.5, 10, 180)),
    # A broad road from the headquarters to the front, towers along it, houses behind.
    "avenue": (lambda i, n: (5 + 2.6 * i, 1.5 + 2.2 * i), lambda i, n: (2 + 3.2 * (i % 4), -8 - 4.2 * (i // 4))),
    # Rows one behind the other, the towers in front.
    "terraces": (lambda i, n: (9 + 3 * (i % 3), 8 - 4 * (i % 3) - 5 * (i // 3)),
                 lambda i, n: (4 + 3 * (i % 4), -5 - 4 * (i % 4) - 4 * (i // 4))),
    # Four arms of towers, houses between them.
    "star": (lambda i, n: (6 + 4 * (i // 2), 0) if i % 2 == 0 else (0, -6 - 4 * (i // 2)),
             lambda i, n: around(i, n, 12, 20, 170)),
    # Two quarters left and right, each with its own ring of towers.
    "twins": (lambda i, n: (11 + 5.5 * math.cos(2 * math.pi * i / n), -9 + 5.5 * math.sin(2 * math.pi * i / n)),
              lambda i, n: (10 - 4.2 * (i % 3), -9 + 4.2 * (i // 3))),
}


class City:
    def __init__(self, level):
        self.level = level
        self.buildings = []  # type, x, y
        self.place(HQ, 0, 0, paired=False)

    def is_free(self, type, x, y, beside=()):
        size = SIZE[type]
        if min(x, y) < -EDGE or max(x, y) + size - 1 > EDGE:
            return False
        for other, ox, oy in (*self.buildings, *beside):
            gap = 0 if type in TRAPS or other in TRAPS else 1
            if (x < ox + SIZE[other] + gap and ox < x + size + gap
                    and y < oy + SIZE[other] + gap and oy < y + size + gap):
                return False
        return True

    def place(self, type, middle_x, middle_y, paired):
        """At the free place nearest to the wish. A pair takes two places that mirror each other."""
        half = SIZE[type] / 2
        best = None
        for x in range(-EDGE, EDGE + 1):
            for y in range(-EDGE, EDGE + 1):
                distance = (x + half - 0.5 - middle_x) ** 2 + (y + half - 0.5 - middle_y) ** 2
                if not paired and x != y:
                    distance += 0.3  # what stands alone likes the middle line
                if best and distance >= best[0]:
                    continue
                if self.is_free(type, x, y) and (not paired or self.is_free(type, y, x, [(type, x, y)])):
                    best = distance, x, y
        if not best:
            return 0
        _, x, y = best
        self.buildings.append((type, x, y))
        if paired:
            self.buildings.append((type, y, x))
        return 1 + paired


def allowed(type, level):
    """How many buildings of the type a headquarters of this level permits."""
    if type in (MEETING, VAULT):
        return int(level >= 4)
    return sum(needed <= level for needed in TYPES[type].instances)


def build(level, pattern, share):
    towers_at, houses_at = PATTERNS[pattern]
    city = City(level)

    def count(type):
        return max(round(allowed(type, level) * share), min(1, allowed(type, level)))

    # The large ones first, as long as there is room to be choosy.
    houses = []
    for type in (FACTORY, HALL, ACADEMY, WORKSHOP, MEETING, VAULT, STOCKPILE, MINE):
        number = count(type) if share >= 0.5 or type in (MINE, STOCKPILE) else 0
        houses += [(type, True)] * (number // 2) + [(type, False)] * (number % 2)
    houses.sort(key=lambda house: -SIZE[house[0]])
    towers = count(TOWER)
    for i in range(towers // 2):
        city.place(TOWER, *towers_at(i, max(towers // 2, 1)), True)
    if towers % 2:
        front = 6.5 if pattern != "rampart" else 10
        city.place(TOWER, front, front, False)
    for i, (type, paired) in enumerate(houses):
        x, y = houses_at(i, len(houses))
        if not paired and i % 2:
            x, y = y, x
        city.place(type, x, y, paired)
    # Traps lie where attackers come from: at the front, and beside the towers.
    spots = [(x + 1.5, y + 3) for type, x, y in city.buildings if type == TOWER]
    for type in TRAPS:
        for i in range(count(type)):
            if spots:
                city.place(type, *spots[(2 * i + (type == DRAIN)) % len(spots)], False)
    return city


def tower_classes(level):
    """Those that a workshop of this level has opened, the oldest first."""
    return [id for id, needed, _ in balance.TOWER_CLASSES if needed <= level]


def entry(id, name, level, pattern, share):
    dice = random.Random(name)
    city = build(level, pattern, share)
    classes = tower_classes(level if level > 1 else 0) or [1]
    lists = {MINE: "resourceProducers", STOCKPILE: "resourceStorages", TOWER: "towers", STUN: "traps", DRAIN: "traps"}
    buildings = {}
    towers = 0
    for instance, (type, x, y) in enumerate(city.buildings, 1):
        # A weaker city of a level has not finished everything yet.
        own = level if type == HQ else max(1, level - (dice.random() > share) - (dice.random() > share))
        building = {"instanceId": instance, "typeId": type, "level": own, "position": {"x": x, "y": y}}
        if type == HQ:
            buildings["mainBuilding"] = building
            continue
        if type == MINE:
            building["stock"] = balance.MINED_PER_HOUR[own]
        if type == TOWER:
            building["towerType"] = classes[towers // 2 % len(classes)]  # twins are alike
            towers += 1
        if type in TRAPS:
            building["rearmed"] = True
        buildings.setdefault(lists.get(type, "utilityBuildings"), []).append(building)

    properties = {"totalAvailableLoot": balance.rounded(LOOT[level] * (0.7 + 0.3 * share))}
    if level >= 3:
        properties |= {"defendingHeroLevel": level, "defendingHeroId": dice.choice([1, 6]) if level >= 5 else 1}
    city = {"buildings": buildings, "cityProperties": json.dumps(properties)}
    # Clients keep their cities and ask for those whose version has changed.
    version = zlib.crc32(json.dumps(city, sort_keys=True).encode()) & 0x7FFFFFFF
    return {"id": id, "version": version, **city}


def names():
    return {FIRST_ID + i: city[0] for i, city in enumerate(CITIES)}


def cities():
    return [entry(FIRST_ID + i, *city) for i, city in enumerate(CITIES)]
