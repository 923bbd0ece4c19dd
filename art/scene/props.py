"""Small things of the scene: signs, scaffolding, coins and crystals, shots, spell tablets, rubble,
and the floors under the buildings.

blender -b -P art/scene/props.py [-- crystal_rotation floor]
"""
import math
import os
import random
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from kit import *  # noqa: E402,F403
import paint as art  # noqa: E402
from scipy import ndimage  # noqa: E402

SMALL, THIRD = "canvas/Essentials1", "canvas/buildings/Buildings3"
GRID = -math.pi / 4                  # turns a group so that its x and y run along the city's grid


def close_up(width, height, pixels, middle=None):
    """Looks at a thing around the origin, `pixels` for one unit, lit straight from the viewer."""
    def look():
        new_scene(samples=24, mirrored=True)
        camera(width, height, middle or (width / 2, height / 2), mirrored=True, scale=pixels)
    return look


# --- Beside and around buildings ----------------------------------------------------------------

def upgrade_sign():
    post(0, 0, 0, .055, .86, P.timber, sides=12)
    boulder(.05, -.05, -.03, .10, P.stone, seed=2)
    box(.03, -.02, .42, .60, .09, .54, P.timber_light, .04)
    box(.03, -.06, .47, .50, .06, .44, P.timber_dark, .02)
    arrow = [(-.09, 0), (.09, 0), (.09, .17), (.2, .17), (0, .38), (-.2, .17), (-.09, .17)]
    plate = slab(arrow, 0, .07, paint_of("6BE02E", vary=0, glow=.45), .015)
    plate.rotation_euler[0] = math.pi / 2
    plate.location = (.03, -.07, .50)
    post(0, 0, .96, .075, .10, P.lamp, .09, 10)
    post(0, 0, 1.05, .12, .09, P.brass, .01, 10)


def scaffold_front():
    """One bay; the next one begins where it ends, so that only the left pole belongs to it."""
    bay = group(turn=GRID)
    box(0, .07, 0, .09, .09, 1.30, P.timber_light, .02, parent=bay)
    box(-.2, .07, 0, .07, .07, 1.2, P.timber, .02, parent=bay)
    for z in (.40, .88):
        box(-.10, .52, z, .30, 1.0, .06, P.timber_light, .015, parent=bay)
        box(.05, .5, z + .20, .05, 1.0, .05, P.timber, .01, parent=bay)
    beam((.05, .1, .05), (.05, .98, .40), .05, P.timber, bay)
    for z in (.38, .86):
        ring(0, .07, z, .07, .025, P.rope, parent=bay, sides=14)
    post(.06, .62, .10, .012, .30, P.rope, sides=6, parent=bay)
    lathe(.06, .62, .0, [(.07, 0), (.09, .13)], P.copper, 14, bay)


def scaffold_rear():
    bay = group(turn=GRID)
    shade, deep = paint_of("B98A58", vary=.08), paint_of("8E623C", vary=.08)
    for x in (.07, .95):
        box(x, 0, 0, .08, .08, 1.08, shade, .02, parent=bay)
    beam((.08, 0, .1), (.95, 0, .95), .055, deep, bay)
    beam((.08, 0, .95), (.95, 0, .1), .055, deep, bay)
    box(.5, 0, .95, 1.0, .07, .07, shade, .015, parent=bay)


def ground_arrow():
    """Lies on the grass and points down and left, along the grid."""
    lying = group(turn=GRID)
    outline = [(-.10, .30), (-.10, .02), (-.30, .02), (0, -.34), (.30, .02), (.10, .02), (.10, .30)]
    slab(outline, 0, .09, paint_of("FFD02E", vary=0, glow=.25, rough=.5), .035, parent=lying)


# --- Coins, crystals, shots ---------------------------------------------------------------------

def turning_crystal(step):
    top = group()
    top.rotation_euler = (.28, .12, 0)
    spin = group(parent=top)
    spin.rotation_euler[2] = 2 * math.pi * step / 12
    double_crystal(((-.58, .001), (-.24, .25), (.20, .25), (.58, .001)), paint_of("FFBE1E", rough=.2, vary=0, glow=.22), .02, spin)
    spark = paint_of("FFFDE8", vary=0, glow=3)
    shine = group(0, -.23, .03, spin)
    for turn in (0, math.pi / 2):
        ray = ball(0, 0, 0, .05, spark, (.35, .5, 2.6), parent=shine)
        ray.rotation_euler[1] = turn


def turning_coin(step):
    leaning = group()
    leaning.rotation_euler[0] = -.35
    coin = group(parent=leaning, turn=2 * math.pi * step / 12)
    disc(0, 0, 0, .46, .13, P.steel, parent=coin, bevel=.03)
    for side in (-1, 1):
        disc(0, side * .05, 0, .37, .07, paint_of("2F7BF0", vary=0, rough=.35), parent=coin)
        star = [(r * math.sin(math.pi * i / 5), r * math.cos(math.pi * i / 5))
                for i, r in ((i, .27 if i % 2 == 0 else .125) for i in range(10))]
        plate = slab(list(reversed(star)), 0, .06, paint_of("F4F8FF", vary=0, glow=.3), .01, parent=coin)
        plate.rotation_euler = (math.pi / 2, 0, 0 if side < 0 else math.pi)
        plate.location.y = side * .07


def flying(build):
    """Shots are modelled along x; the camera looks down on them from the side."""
    def built():
        shot = group()
        shot.rotation_euler[0] = .3
        build(shot)
    return built


def lying_lathe(outline, paint, parent):
    """A turned shape along x: (radius, distance to the right)."""
    return lathe(0, 0, 0, outline, paint, 20, parent, lean=(0, math.pi / 2))


def arrow_shot(shot):
    lying_lathe([(.035, -.52), (.035, .34)], P.timber, shot)
    lying_lathe([(.08, .30), (.085, .34), (.002, .60)], P.steel, shot)
    for turn in (0, 2.1, 4.2):
        vane = box(0, 0, 0, .24, .02, .09, paint_of("58C447", vary=0), .005, parent=shot, top=.7)
        vane.location.x = -.42
        vane.rotation_euler[0] = turn + .4


def iron_ball(_):
    ball(0, 0, 0, .42, paint_of("454B5E", rough=.4, metal=.2, vary=0), detail=32)
    ring(0, 0, 0, .40, .045, paint_of("FF8A1E", vary=0, glow=2.2), lean=(.35, .2))


def brass_ball(shot):
    ball(0, 0, -.04, .34, P.brass, detail=28, parent=shot)
    ring(0, 0, -.04, .34, .035, P.copper, parent=shot)
    post(0, -.1, .24, .05, .12, P.dark, sides=10, parent=shot)
    ball(0, -.12, .40, .09, paint_of("FFF0A0", vary=0, glow=3), parent=shot, detail=12)


def rocket(shot):
    lying_lathe([(.07, -.36), (.12, -.30), (.13, .22), (.11, .28)], P.brass, shot)
    lying_lathe([(.125, .22), (.10, .36), (.04, .46), (.001, .49)], P.red, shot)
    lying_lathe([(.135, -.12), (.135, -.05)], P.copper, shot)
    for turn in (.3, .3 + 2 * math.pi / 3, .3 + 4 * math.pi / 3):
        fin = box(0, 0, .08, .17, .025, .13, P.red, .01, parent=shot, top=.7)
        fin.location.x = -.28
        fin.rotation_euler[0] = turn
    lying_lathe([(.001, -.60), (.05, -.46), (.06, -.36)], paint_of("FFC23A", vary=0, glow=3), shot)


def fire_bomb(shot):
    ball(0, 0, -.03, .36, paint_of("B5613A", vary=0, grain=.1), detail=28, parent=shot)
    for lean in ((0, 0), (math.pi / 2, 0), (0, math.pi / 2)):
        ring(0, 0, -.03, .365, .028, P.rope, lean=lean, parent=shot)
    amber = paint_of("FFAE2A", vary=0, glow=2.6)
    for points in (((-.15, .05), (-.05, -.06), (.05, .02)), ((.12, -.16), (.2, -.06))):
        where = [(x, -math.sqrt(.365 ** 2 - x * x - z * z), z - .03) for x, z in points]
        for start, end in zip(where, where[1:]):
            round_beam(start, end, .022, amber, shot)
    post(0, 0, .30, .08, .10, P.rope, sides=12, parent=shot)
    ball(.03, 0, .48, .085, paint_of("FFF3A8", vary=0, glow=3), parent=shot, detail=12)


# --- Spell tablets ------------------------------------------------------------------------------

def heart():
    turn = np.linspace(0, 2 * math.pi, 40, endpoint=False)
    return [[(.0182 * 16 * math.sin(t) ** 3,
              .0182 * (13 * math.cos(t) - 5 * math.cos(2 * t) - 2 * math.cos(3 * t) - math.cos(4 * t)) + .03)
             for t in reversed(turn)]]


def flame():
    return [[(-.02, -.30), (.17, -.22), (.23, -.04), (.17, .12), (.10, .02), (.09, .20), (-.04, .36), (-.03, .18),
             (-.14, .08), (-.18, .16), (-.24, -.05), (-.18, -.22)]]


def bolt():
    return [[(-.10, -.34), (.22, .06), (.04, .06), (.14, .34), (-.12, .34), (-.22, -.05), (-.02, -.05)]]


def snowflake():
    parts = []
    for i in range(6):
        a = math.pi * i / 3
        def spot(along, aside):
            return (along * math.cos(a) - aside * math.sin(a), along * math.sin(a) + aside * math.cos(a))
        parts.append([spot(.02, -.035), spot(.33, -.035), spot(.33, .035), spot(.02, .035)])
        parts.append([spot(.16, 0), spot(.27, -.13), spot(.32, -.08), spot(.23, 0), spot(.32, .08), spot(.27, .13)])
    return parts


def eye():
    lids = [(x, -.20 * math.cos(x / .32 * math.pi / 2)) for x in np.linspace(-.32, .32, 14)]
    return [lids + [(x, -y) for x, y in reversed(lids[1:-1])]]


TABLETS = {201: (heart, "4BEB5A"), 202: (flame, "FF8A1E"), 203: (bolt, "FFFFFF"),
           204: (snowflake, "5FC8FF"), 205: (eye, "B455FF")}


def tablet(spell):
    symbol, tint = TABLETS[spell]
    plate = group()
    plate.rotation_euler[0] = math.radians(24)
    post(0, 0, -.08, .53, .16, P.brass, .51, 40, .03, parent=plate)
    ring(0, 0, .08, .475, .045, P.copper, parent=plate, sides=40)
    post(0, 0, .05, .43, .04, paint_of("5A3A2C", vary=0), sides=40, parent=plate)
    for outline in symbol():
        slab(outline, .08, .05, paint_of(tint, vary=0, glow=.8), .012, parent=plate)
    if symbol is eye:
        post(0, 0, .12, .13, .03, P.white, sides=20, parent=plate)
        post(0, 0, .14, .07, .03, P.dark, sides=16, parent=plate)
    for x, y, _ in around(8, .475, start=.5):
        ball(x, y, .11, .03, P.brass, parent=plate, detail=8)


# --- Rubble -------------------------------------------------------------------------------------

def broken_plank(long, paint=None):
    """A plank with jagged ends."""
    outline = [(-long / 2, -.09), (long / 2 - .06, -.09), (long / 2, -.03), (long / 2 - .09, .02), (long / 2 - .01, .09),
               (-long / 2 + .05, .09), (-long / 2 - .03, .03), (-long / 2 + .04, -.02)]
    return slab(outline, -.04, .08, paint or P.timber, .015)


def slate_piece():
    return slab([(-.24, -.2), (.2, -.24), (.26, .1), (.06, .24), (-.22, .16)], -.04, .08, paint_of("4A83C4", vary=0), .02)


def window_piece():
    pane = group()
    for x, y, sx, sy in ((0, -.26, .56, .1), (-.24, 0, .1, .5), (.24, -.08, .1, .34), (0, .24, .4, .09), (0, 0, .06, .46)):
        box(x, y, 0, sx, sy, .08, P.timber_dark, .015, parent=pane)
    box(-.11, -.1, .02, .17, .24, .03, P.lamp, 0, parent=pane)
    return pane


def cog_piece():
    return gear(0, 0, 0, .30, .11, P.brass, 8)


PIECES = (
    lambda: broken_plank(.78), lambda: broken_plank(.62, P.timber_light), slate_piece, cog_piece,
    lambda: pipe([(-.28, -.2, 0), (.08, -.2, 0), (.08, .26, 0)], .095, P.copper),
    lambda: boulder(0, 0, -.18, .26, P.cream, .8, 4), lambda: boulder(0, 0, -.16, .22, P.stone, 1, 9), window_piece,
    lambda: slab([(-.26, -.14), (.1, -.2), (.24, .02), (.02, .2), (-.2, .12)], -.04, .08, paint_of("3D62B4", vary=0), .02),
    lambda: box(0, 0, -.14, .40, .26, .28, P.cream, .05), lambda: broken_plank(.52, P.timber_dark),
)


def rubble_piece(number):
    made = PIECES[number]()
    tumble = group()
    made.parent = tumble
    tumble.rotation_euler = (.75 + .25 * math.sin(number * 2.1), .3 * math.sin(number * 1.3), number * .8)


# What is left on a footprint of four by four cells. Units fight on it: it lies flat, in few large pieces, and
# paler than all that still stands.
ASH_WOOD, ASH_DEEP, ASH_SLATE, ASH_STONE, ASH_ROCK = "CBAA82", "A98A6A", "8FA6C4", "E8D8B6", "BDB3A6"


def ash(code):
    return paint_of(code, vary=.05, grain=.04)


def wall_stump(along_x, where, spots, heights):
    """One broken course of stones along a side of the footprint."""
    for spot, height in zip(spots, heights):
        x, y = (spot, where) if along_x else (where, spot)
        box(x, y, -.04, .44, .44, .04 + height, ash(ASH_STONE), .05, turn=.04 * math.sin(9 * spot))


def fallen_beam(x, y, long, way, z=.10):
    dx, dy = long / 2 * math.cos(way), long / 2 * math.sin(way)
    beam((x - dx, y - dy, z), (x + dx, y + dy, z + .05), .20, ash(ASH_WOOD), bevel=.03)


def fallen_house():
    """Two corners of its walls, the beams of its floor, a piece of its roof."""
    wall_stump(True, 1.42, (-1.42, -.96, -.50, -.04, .80), (.42, .34, .20, .10, .12))
    wall_stump(False, -1.42, (.96, .50, .04, -.80), (.34, .26, .12, .10))
    wall_stump(True, -1.42, (1.42, .96), (.16, .08))
    for x, y, long, way in ((-.55, .30, 1.7, .15), (-.35, -.35, 1.5, .05), (.75, .55, 1.2, 1.35), (.30, -1.0, 1.0, .45)):
        fallen_beam(x, y, long, way)
    sheet = group(.62, -.28, .16)
    sheet.rotation_euler = (.05, -.07, .22)
    for row in range(3):
        for column in range(3 - (row == 2)):
            box(-.36 + .36 * column + .09 * (row % 2), -.34 + .33 * row, .02 * row, .34, .36, .07, ash(ASH_SLATE), .03, parent=sheet)
    for x, y, size in ((1.25, .95, .17), (-1.0, -1.0, .15), (1.1, -.95, .13), (-.9, .95, .14)):
        boulder(x, y, -.04, size, ash(ASH_STONE), .7, x)


def fallen_tower():
    """The lowest course of its ring, open to the front, and some of its stones."""
    for i in range(15):
        turn = 2 * math.pi * i / 15
        front = math.cos(turn + math.pi / 4)
        if i in (0, 12, 13):
            continue
        height = .17 + .13 * max(0, -front) + .07 * (i * 7 % 3)
        box(1.22 * math.cos(turn), 1.22 * math.sin(turn), -.04, .36, .47, height, ash(ASH_STONE), .05, turn=turn)
    for x, y, size in ((.25, .30, .22), (-.35, -.10, .25), (.30, -.42, .19), (1.35, -.85, .20), (.95, -1.25, .16), (-.15, .60, .15)):
        boulder(x, y, -.05, size, ash(ASH_STONE), .7, x)
    fallen_beam(-.05, .05, 1.3, .5, .16)


def fallen_mine():
    """The shaft has caved in; only splinters of gold are left."""
    for x, y, size in ((-.45, .55, .62), (.40, .75, .48), (-.75, -.25, .45), (.15, .05, .40), (1.05, .25, .30), (-1.15, .75, .30),
                       (.75, -.65, .24), (-.25, -.95, .22)):
        boulder(x, y, -.10, size, ash(ASH_ROCK), .42, x, bevel=.07)
    fallen_beam(.45, -.35, 1.5, .25, .22)
    fallen_beam(-.55, -.75, 1.1, 1.2, .14)
    for x, y in ((1.15, -.35), (-1.05, -.75), (.05, -1.25)):
        crystals(x, y, 0, .10, .26, 3, paint_of("F0C860", vary=.08), seed=int(9 * x))


# --- Floors -------------------------------------------------------------------------------------

def paving():
    """Worn flagstones for a footprint of five by five cells."""
    dice = random.Random(8)
    shades = [paint_of(code, vary=.05, grain=.05) for code in ("E9D3A3", "E0C795", "D8BE8E")]
    cells = 11
    size = 4.92 / cells
    taken = set()
    for row in range(cells):
        for column in range(cells):
            if (row, column) in taken:
                continue
            wide = 2 if column + 1 < cells and (row, column + 1) not in taken and dice.random() < .38 else 1
            tall = 2 if wide == 1 and row + 1 < cells and dice.random() < .3 else 1
            taken |= {(row + r, column + c) for r in range(tall) for c in range(wide)}
            x = -2.46 + (column + wide / 2) * size
            y = -2.46 + (row + tall / 2) * size
            stone = box(x, y, -.06, wide * size * .93, tall * size * .93, .08 + dice.uniform(0, .012),
                        dice.choice(shades), .03)
            stone.rotation_euler[2] = dice.uniform(-.03, .03)


def trodden_earth():
    """A round patch with a ring of small stones; it lies 8 pixels left of the canvas's middle."""
    dice = random.Random(2)
    post(0, 0, -.1, 1.60, .1, paint_of("C49A62", vary=0, grain=.12), sides=48, bevel=0)
    for i in range(30):
        a = 2 * math.pi * (i + dice.uniform(-.3, .3)) / 30
        boulder(1.56 * math.cos(a), 1.56 * math.sin(a), -.05, dice.uniform(.09, .16), P.stone, .7, i, bevel=.03)
    for _ in range(70):
        a, r = dice.uniform(0, 6.28), 1.5 * math.sqrt(dice.random())
        boulder(r * math.cos(a), r * math.sin(a), -.03, dice.uniform(.03, .06), P.stone, .6, dice.random(), bevel=0)


def faded(name, look, build, edge, under=None, **finish):
    """Renders a floor and lets its rim dissolve into the grass. `edge` maps each pixel to 0..1."""
    look()
    build()
    beauty, normal, depth, _ = shoot()
    picture = art.finish(beauty, normal, depth, FINE, outline=0, **finish)
    if under is not None:
        picture = art.over(picture, under(picture))
    art.save(picture * edge(picture.shape[:2])[..., None], name)
    print("made", name, flush=True)


def diamond(shape):
    """1 in the middle of a footprint that fills the canvas, 0 at its edge."""
    y, x = np.mgrid[0:shape[0], 0:shape[1]]
    return 1 - np.abs(x / shape[1] * 2 - 1) - np.abs(y / shape[0] * 2 - 1)


def worn_edge(shape):
    return art.smooth(.05, .21, diamond(shape) + .16 * (art.noise(shape, 46, 4, 2, .6) - .5))


def dusty(picture):
    """A thin layer of ash, which takes the colour out of the grass, and a soft shade round all that lies on it."""
    shape = picture.shape[:2]
    y, x = (np.abs(np.linspace(-1, 1, side)) for side in shape)
    corners = art.smooth(.55, 1, np.maximum(x[None, :], y[:, None]))     # ash lies in a heap, not in a diamond
    rim = diamond(shape) - .5 * corners + .2 * (art.noise(shape, 60, 6, 3, .6) - .5)
    thick = .62 * art.smooth(.02, .34, rim)
    burnt = .75 * art.smooth(.22, .75, rim + .3 * (art.noise(shape, 90, 11, 2, .6) - .5))
    tint = art.mix(colour("D8C7A2"), colour("8C775F"), burnt)
    dust = np.dstack([tint * thick[..., None], thick])
    shade = .42 * ndimage.gaussian_filter(ndimage.shift(picture[..., 3], (5, 3), order=1), 5)
    return art.over(np.dstack([colour("3A2E30") * shade[..., None], shade]), dust)


def ruin(name, build):
    return f"{SMALL}/{name}", building(4, 520, 312), build, lambda shape: art.smooth(0, .04, diamond(shape)), dusty


FLOORS = [
    (f"{THIRD}/floor_paving", building(5, 650, 390), paving, worn_edge, None),
    ruin("debris", fallen_house), ruin("debris_tower", fallen_tower), ruin("debris_mine", fallen_mine),
]

# --- The list -----------------------------------------------------------------------------------

PICTURES = [
    (f"{SMALL}/UpgradeSign", close_up(70, 116, PIXELS_PER_CELL * .98, (28, 88)), upgrade_sign),
    (f"{SMALL}/scaffold_fr", close_up(70, 150, PIXELS_PER_CELL, (0, 125)), scaffold_front),
    (f"{SMALL}/scaffold_bg", close_up(70, 130, PIXELS_PER_CELL, (0, 85)), scaffold_rear),
    (f"{SMALL}/arrow", close_up(64, 42, PIXELS_PER_CELL * .86, (31, 21)), ground_arrow),
    (f"{SMALL}/arrow_projectile", close_up(72, 14, 49), flying(arrow_shot)),
    (f"{SMALL}/cannon_ball", close_up(44, 44, 43), flying(iron_ball)),
    (f"{SMALL}/hammer_cannon_ball", close_up(30, 30, 31), flying(brass_ball)),
    ("canvas/heroes/Ketheran/ketheran_rocket", close_up(64, 22, 50, (34, 11)), flying(rocket)),
    ("canvas/heroes/Ketheran/ketheran_bomb", close_up(44, 44, 48), flying(fire_bomb)),
    (f"{THIRD}/floor_tower", close_up(340, 204, PIXELS_PER_CELL, (162, 102)), trodden_earth),
]
for step in range(12):
    PICTURES += [(f"{SMALL}/crystal_rotation_{step + 1}", close_up(48, 48, 44), lambda step=step: turning_crystal(step)),
                 (f"{SMALL}/xp_rotation_{step + 1}", close_up(48, 48, 46), lambda step=step: turning_coin(step))]
for number in range(11):
    PICTURES.append((f"{SMALL}/destroyed_particle_{number + 1}", close_up(56, 56, 56),
                     lambda number=number: rubble_piece(number)))
for spell in TABLETS:
    PICTURES.append((f"{THIRD}/VarnLabDisk_{spell}", close_up(110, 96, 88), lambda spell=spell: tablet(spell)))

if __name__ == "__main__":
    make(PICTURES)
    for floor in FLOORS:
        if is_wanted(floor[0]):
            faded(*floor)
