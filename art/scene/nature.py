"""What grows and lies on the rim of the meadow, the waterfall and the landing stage.

blender -b -P art/scene/nature.py [-- terrain_tree]
"""
import math
import os
import random
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from kit import *  # noqa: E402,F403
import paint as art  # noqa: E402
from PIL import Image, ImageDraw  # noqa: E402

ATLAS = "canvas/Terrain"


def planted(width, height, foot=14, size=1.0):
    """The foot stands at the bottom middle. The ground is mirrored, so the light is straight."""
    def look():
        new_scene(samples=20, mirrored=True)
        camera(width, height, (width / 2, height - foot), mirrored=True, scale=PIXELS_PER_CELL * size)
    return look


# --- Trees --------------------------------------------------------------------------------------

FOLIAGE = {"fresh": ("6DB936", "8BD044", "A9E25A"), "deep": ("3F8F3C", "58AC42", "7AC94F"),
           "warm": ("7FAF2E", "A3CB3C", "C8E25C")}


def crown(lobes, tint):
    """Balls of leaves: the higher, the lighter."""
    shades = [paint_of(code, vary=.04, grain=.05) for code in FOLIAGE[tint]]
    low, high = min(z for _, _, z, _ in lobes), max(z for _, _, z, _ in lobes)
    for i, (x, y, z, r) in enumerate(lobes):
        level = int(2.99 * (z - low) / max(high - low, .01))
        leaves(x, y, z, r, shades[level], i * .37 + .1)


def trunk(tall, thick, bark, fork=True):
    lathe(0, 0, 0, [(thick * 1.7, 0), (thick * 1.1, .12), (thick, tall * .6), (thick * .8, tall)], bark, 14)
    if fork:
        for side in (-1, 1):
            round_beam((0, 0, tall * .68), (side * .34, -.05, tall * 1.12), thick * .55, bark)


def tree(shape):
    if shape == 1:      # a young birch
        trunk(.95, .065, paint_of("F1ECDD", vary=0), fork=False)
        for z in (.2, .42, .66):
            box(.03, -.065, z, .07, .03, .035, P.dark, .005)
        crown([(0, 0, .95, .36), (-.12, -.05, 1.28, .33), (.14, .0, 1.42, .30), (0, 0, 1.72, .25), (.02, 0, 1.95, .15)], "fresh")
    elif shape == 2:    # a round apple tree
        trunk(.8, .10, P.timber)
        crown([(-.32, 0, 1.05, .36), (.34, 0, 1.08, .36), (0, -.20, 1.05, .40), (0, .15, 1.35, .44), (-.17, -.08, 1.50, .33),
               (.18, -.05, 1.60, .30)], "warm")
        for x, z in ((-.27, .98), (.08, .90), (.30, 1.06), (-.14, 1.30), (.17, 1.42)):
            ball(x, -.50, z, .06, P.red, detail=12)
    elif shape == 3:    # a slim poplar
        trunk(.7, .085, P.timber_dark, fork=False)
        crown([(0, 0, .80, .34), (.06, 0, 1.14, .35), (-.05, 0, 1.46, .32), (.03, 0, 1.76, .26), (0, 0, 2.02, .17)], "deep")
    else:               # an old oak
        trunk(.85, .15, P.timber_dark)
        crown([(-.44, .05, 1.10, .34), (.46, .05, 1.12, .33), (-.20, -.25, 1.08, .36), (.24, -.24, 1.06, .36), (-.25, .1, 1.52, .40),
               (.27, .1, 1.50, .38), (0, -.1, 1.58, .42), (.02, .05, 1.86, .28)], "deep")


# --- Rocks and bushes ---------------------------------------------------------------------------

def rocks(shape):
    stone = paint_of("DCC6A0", vary=.07, grain=.06)
    spots = {1: ((0, 0, .50, 3), (.46, -.10, .24, 5)), 2: ((-.20, .08, .42, 12), (.28, 0, .36, 8), (.02, -.28, .18, 4)),
             3: ((-.28, .05, .40, 7), (.30, .08, .42, 10)), 4: ((0, .10, .52, 15), (-.46, -.08, .22, 2), (.44, -.14, .20, 6))}[shape]
    for x, y, size, seed in spots:
        boulder(x, y + .1, -.08, size, stone, .95, seed)
    if shape >= 3:      # split by a vein of ore
        crystals(.02 if shape == 3 else .12, -.12 if shape == 3 else -.38, .12, .13, .42, 6, P.gold, seed=shape)
    dice = random.Random(shape)
    for x in (-.46, -.05, .40):     # few and broad, or the outline would swallow them
        x += dice.uniform(-.08, .08)
        for lean in (-.5, .5, 0):
            post(x + .09 * lean, -.36 + .2 * abs(x), 0, .065, dice.uniform(.17, .24), P.grass, .01, 8, 0, lean=(.15, lean))


def flowering_bush(shape):
    blossom = {1: P.white, 2: paint_of("FFDE3C", vary=0), 3: paint_of("B873F5", vary=0)}[shape]
    lobes = {1: ((-.20, .05, .22), (.20, .05, .24), (0, -.04, .26)), 2: ((-.26, 0, .18), (0, .02, .25), (.26, 0, .19)),
             3: ((-.16, 0, .26), (.18, .02, .20), (.34, -.02, .13))}[shape]
    dice = random.Random(shape + 4)
    for i, (x, y, r) in enumerate(lobes):
        leaves(x, y, r * .72, r, paint_of(FOLIAGE["fresh"][i % 2], vary=0, grain=.05), i * .3 + shape)
        for _ in range(6):
            a, up = dice.uniform(-2.9, -.2), dice.uniform(.15, 1.3)
            ball(x + r * math.cos(up) * math.cos(a), y + r * math.cos(up) * math.sin(a), r * .72 + r * math.sin(up), .036, blossom,
                 detail=10)


# --- On the cliff -------------------------------------------------------------------------------

def landing_stage():
    """Juts out over the clouds towards the lower right; its root is the left edge of the picture."""
    stage = group(turn=-math.pi / 4)
    for i in range(11):
        box(-.70 + .235 * i, 0, 0, .22, 1.15, .09, P.timber_light, .02, parent=stage)
    for y in (-.52, .52):
        beam((-.9, y, -.08), (1.78, y, -.08), .15, P.timber, stage)
        for x in (.35, 1.65):
            box(x, y, -.75, .16, .16, 1.15, P.timber_dark, .03, parent=stage)
            ball(x, y, .46, .10, P.brass, parent=stage)
        beam((-.75, y, -.95), (.30, y, -.15), .12, P.timber_dark, stage)
        round_beam((.35, y, .33), (1.65, y, .33), .035, P.rope, stage)
    crane = group(-.35, .32, .08, stage, .5)
    post(0, 0, 0, .15, .16, P.iron, parent=crane)
    post(0, 0, .1, .08, 1.25, P.brass, parent=crane)
    beam((-.25, 0, 1.30), (.95, 0, 1.52), .11, P.brass, crane)
    beam((0, 0, .80), (.45, 0, 1.38), .07, P.copper, crane)
    post(.88, 0, .72, .018, .78, P.rope, sides=6, parent=crane)
    crate(.88, 0, .42, .32, .3, crane)
    for x, y in ((1.55, -.40), (-.62, -.42)):
        lantern(x, y, .09, .55, stage)
    crate(.55, .28, .09, .30, .2, stage)
    barrel(.98, .30, .09, .13, .30, stage)


def waterfall():
    """Painted: streaks of water that thin out into mist."""
    wide, tall = 160, 260
    y, x = np.mgrid[0:tall, 0:wide].astype(np.float32)
    down = y / tall
    bend = 4 * np.sin(y / 31) * down
    away = np.abs(x - wide / 2 - bend) / (21 + 11 * down ** 1.5)
    streaks = art.noise((tall, wide), 9, 5, 2, 9.0)
    body = art.smooth(1.0, .72, away + .22 * (streaks - .5)) * art.smooth(0, .02, down + .004)
    fall = body * art.smooth(.98, .74, down + .12 * (streaks - .5))
    tint = art.mix(colour("6CC4EE"), colour("E9FBFF"), art.smooth(.35, .75, streaks + .25 * down))
    tint = art.mix(tint, colour("FFFFFF"), art.smooth(.045, .0, down) * .7)
    picture = np.dstack([tint * fall[..., None], fall])
    dice = random.Random(2)
    for _ in range(75):
        px, py, r = wide / 2 + dice.gauss(0, 28), dice.uniform(186, 238), dice.uniform(12, 28)
        r = min(r, px - 3, wide - 3 - px, tall - 3 - py)
        if r > 4:
            soft = .34 * art.smooth(r, r * .1, np.hypot(x - px, y - py))[..., None]
            picture = np.concatenate([soft * np.ones(3), soft], axis=2) + picture * (1 - soft)
    art.save(picture, f"{ATLAS}/terrain_waterfall")


# --- On the lawn --------------------------------------------------------------------------------
# The ground is half its own mirror image. What lies on it here and there makes one forget that.

def lawn(number):
    """A dark or a light patch of grass with a few drifts of flowers."""
    wide, tall = 300, 160
    dice = np.random.default_rng(number)
    y, x = np.mgrid[0:tall, 0:wide].astype(np.float32)
    away = np.hypot((x - wide / 2) / wide, (y - tall / 2) / tall) * 2
    patch = art.smooth(.95, .45, away + .5 * (art.noise((tall, wide), 90, number, 3, .6) - .5)) * art.smooth(1, .85, away)
    patch *= .30 if number % 2 else .24
    picture = np.dstack([np.array(colour("5FA83E" if number % 2 else "C9EE7E")) * patch[..., None], patch])
    image = Image.new("RGBA", (2 * wide, 2 * tall))
    blossoms = (("#FFFFFF", "#FFE14D"), ("#FF9FB0",), ("#FFFFFF", "#C98BF2"), ("#FFE14D",))[number - 1]
    for i, blossom in enumerate(blossoms):
        at = (.40 + .24 * i if len(blossoms) > 1 else .5, .42 + .16 * i)
        art.drift(ImageDraw.Draw(image), dice, at[0] * 2 * wide, at[1] * 2 * tall, 66 - 14 * i, .2 - .4 * i, blossom, 2)
    small = np.asarray(image.convert("RGBa").resize((wide, tall), Image.BOX), np.float32) / 255
    flowers = np.dstack([art.linear(small[..., :3] / np.maximum(small[..., 3:], .004)) * small[..., 3:], small[..., 3]])
    art.save(art.over(flowers, picture), f"{ATLAS}/terrain_lawn_{number}")


PICTURES = [(f"{ATLAS}/terrain_tree_{n}", planted(150, 200, 17, .92), lambda n=n: tree(n)) for n in (1, 2, 3, 4)]
PICTURES += [(f"{ATLAS}/terrain_rock_{n}", planted(150, 110, 30), lambda n=n: rocks(n)) for n in (1, 2, 3, 4)]
PICTURES += [(f"{ATLAS}/terrain_bush_{n}", planted(100, 70, 20), lambda n=n: flowering_bush(n)) for n in (1, 2, 3)]
PICTURES.append((f"{ATLAS}/terrain_dock", planted(300, 260, 118, .72), landing_stage))

if __name__ == "__main__":
    make(PICTURES)
    if is_wanted("terrain_waterfall"):
        waterfall()
    for number in (1, 2, 3, 4):
        if is_wanted(f"terrain_lawn_{number}"):
            lawn(number)
