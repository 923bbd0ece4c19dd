"""Where the colony earns and makes things: gold mine, stockpile, workshop and spell factory.

blender -b -P art/scene/works.py [-- gold_mine workshop_gear]
"""
import math
import os
import random
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from kit import *  # noqa: E402,F403


# --- Gold mine ----------------------------------------------------------------------------------

WHEEL = (.12, -.42, 2.22)


def gold_mine(stage):
    rock = paint_of("B79C82", vary=.10, grain=.06)
    timber, _, _ = house_paints(stage)
    metal = P.iron if stage == 1 else P.brass
    hill = ((-.55, .65, 1.0, 1), (.45, .75, .92, 2), (-.15, .95, 1.12, 3), (-1.05, .15, .58, 4), (1.02, .35, .55, 5))
    for x, y, size, seed in hill[:2] if stage == 1 else hill:
        boulder(x, y, -.15, size, rock, .95 if stage > 1 else .78, seed)
    boulder(-1.15, -.55, -.1, .32, rock, .8, 6)
    boulder(1.2, -.2, -.1, .28, rock, .8, 7)

    entrance(stage, timber, metal)
    headframe(stage, timber, metal)
    cart(.12, -1.02, metal, full=True)
    if stage >= 2:
        cart(-.98, -1.08, metal, full=stage == 3, turn=.35)
        lantern(.78, -.62, 0, .8)
    ore = {1: ((1.05, -.25, 0, .2, .5, 4), (-.95, -.12, .35, .16, .42, 4)),
           2: ((1.08, -.15, .1, .28, .8, 7), (-.95, -.10, .3, .24, .7, 6), (.35, .65, 1.35, .25, .6, 5)),
           3: ((1.05, -.10, .1, .36, 1.15, 10), (-1.0, -.05, .25, .32, 1.0, 9), (.40, .60, 1.3, .34, .9, 8),
               (-.55, .55, 1.45, .25, .7, 6))}[stage]
    for i, (x, y, z, spread, size, count) in enumerate(ore):
        crystals(x, y, z, spread, size, count, P.gold, seed=i + 2)


def entrance(stage, timber, metal):
    """Looks down and left; rails lead out of it."""
    x, y, props = .12, -.30, timber if stage < 3 else P.stone
    box(x, -.02, 0, .86, .5, 1.02, P.dark, .02)
    for side in (-.48, .48):
        box(x + side, y, 0, .2, .24, 1.1, props, .04)
    box(x, y, 1.05, 1.36, .3, .2, props, .04)
    rails(x, -.32, -1.42, metal)


def rails(x, back, front, metal):
    for i in range(6):
        box(x, back + (front - back) * (i + .5) / 6, 0, .74, .12, .06, P.timber_dark, .015)
    for side in (-.23, .23):
        box(x + side, (back + front) / 2, .05, .06, back - front, .07, metal, .01)


def headframe(stage, timber, metal):
    """Two leaning trestles that carry the wheel; the wheel itself is a layer of its own."""
    x, y, z = WHEEL
    for side in (-1, 1):
        foot = x + side * .72
        beam((foot, y - .05, {1: .1, 2: 1.1, 3: 1.2}[stage]), (x + side * .30, y + .18, z + .12), .17, timber)
        beam((foot, y + 1.2, 1.2 if stage > 1 else .9), (x + side * .30, y + .30, z + .12), .15, timber)
    box(x, y + .2, z + .05, 1.0, .3, .17, timber, .03)
    box(x, y + .02, 1.72, 1.08, .14, .14, timber, .03)
    box(x, y + .12, z - .1, .13, .4, .13, metal, .02)
    if stage >= 2:
        _, slate, trim = house_paints(stage)
        gable(x, y + .32, z + .60, .95, .72, .40, slate, rows=2, trim=trim, wall=timber)
        for side in (-.38, .38):
            box(x + side, y + .42, z + .1, .12, .12, .54, timber, .02)


def cart(x, y, metal, full, turn=0.0):
    top = group(x, y, 0, turn=turn)
    for dx in (-.23, .23):
        for dy in (-.17, .17):
            disc(0, 0, 0, .11, .07, P.dark, parent=group(dx, dy, .15, top, math.pi / 2))
    tub = lathe(0, 0, .18, [(.34, 0), (.46, .36), (.47, .40)], metal, sides=4, parent=top, turn=math.pi / 4)
    tub.modifiers.new("edges", "BEVEL").width = .03
    if full:
        crystals(0, 0, .50, .22, .3, 8, P.gold, seed=9, parent=top)


def mine_wheel(step):
    """Six spokes; eight frames turn the wheel by one of them."""
    x, y, z = WHEEL
    wheel = group(x, y - .16, z + .14)
    ring(0, 0, 0, .52, .075, P.copper, lean=(math.pi / 2, 0), parent=wheel)
    ring(0, 0, 0, .43, .03, P.timber_dark, lean=(math.pi / 2, 0), parent=wheel)
    for i in range(6):
        spoke = box(0, 0, 0, .075, .07, .5, P.brass, .015, parent=wheel)
        spoke.rotation_euler[1] = math.pi * i / 3
    disc(0, 0, 0, .14, .16, P.brass, parent=wheel)
    wheel.rotation_euler[1] = math.pi / 3 * step / 8


def mine_level(stage, step):
    if step == 3:
        x, y, z = WHEEL
        gable(x, y + .32, z + .63, .95, .72, .40, P.gilded, rows=2, trim=P.brass, wall=P.timber_dark)
        hanging(P.gold, .62, 1.0, group(1.36, .92, 2.29, turn=math.pi / 4))   # a sign often hides the roof
    else:
        standard(*((1.28, 1.0), (-1.38, -.45))[step - 1], 0, 2.4, P.teal)


# --- Stockpile ----------------------------------------------------------------------------------

WALL = 1.27                         # how far from the middle the yard's walls stand
TURRET = 1.22                       # farther out, their roofs would leave the picture


def stockpile(stage):
    """Low walls round an empty floor. Heaps are laid over it, so the front stays low."""
    if stage == 1:
        fenced_yard()
        return
    cap = P.timber_dark if stage == 2 else P.brass
    box(0, 0, 0, 2.75, 2.75, .1, P.stone, .04)
    for i in range(7):
        box((i - 3) * .34, 0, .08, .325, 2.4, .05, P.stone, .015)
    rear, front, gate = .72 if stage == 2 else .95, .26, .38
    for x, y, sx, sy, tall in ((0, WALL, 2.7, .2, rear), (-WALL, 0, .2, 2.7, rear),
                               (WALL, 0, .2, 2.7, front), (-.85, -WALL, .95, .2, front), (.85, -WALL, .95, .2, front)):
        box(x, y, .08, sx, sy, tall, P.cream, .03)
        box(x, y, .08 + tall, sx + .05, sy + .07, .09, cap, .03)
    for x, y, tall in ((WALL, WALL, rear + .28), (-WALL, -WALL, rear + .28), (WALL, -WALL, .55),
                       (gate, -WALL, .5), (-gate, -WALL, .5)):
        box(x, y, 0, .34, .34, tall, P.stone, .05)
        box(x, y, tall, .42, .42, .09, cap, .03)
        if stage == 3:
            ball(x, y, tall + .2, .14, P.brass)
    if stage == 3:
        for x, y in ((TURRET, TURRET), (-TURRET, -TURRET)):
            post(x, y, rear + .35, .21, .38, P.cream, .19, 16)
            cone_roof(x, y, rear + .72, .26, .55, P.slate_deep, 3, 9)
            ball(x, y, rear + 1.3, .07, P.brass)
    ore_crane(stage)


def fenced_yard():
    """Planks on the grass and a rail round them: nobody expects much gold yet."""
    for i in range(7):
        box((i - 3) * .34, .02 * (i % 2), 0, .325, 2.35 + .07 * (i % 3), .12, P.timber_light, .02)
    spots = [(x, y) for x in (-WALL, 0, WALL) for y in (-WALL, WALL)] + [(-WALL, 0), (WALL, 0)]
    for x, y in spots:
        if (x, y) != (0, -WALL):         # the way in
            box(x, y, 0, .17, .17, .62 if x < 1 and y > -1 else .42, P.timber, .03)
    for start, end, high in (((-WALL, WALL), (WALL, WALL), .42), ((-WALL, -WALL), (-WALL, WALL), .42),
                             ((WALL, -WALL), (WALL, WALL), .27)):
        beam((*start, high), (*end, high), .09, P.timber_light)
    crate(-1.0, 1.02, .12, .46, .2)
    crate(-.52, 1.08, .12, .36, .7)
    shovel = group(1.0, 1.1, .1)
    shovel.rotation_euler = (-.12, .1, 0)
    post(0, 0, .18, .035, .85, P.timber, sides=8, parent=shovel)
    box(0, 0, -.05, .24, .05, .30, P.steel, .02, parent=shovel)


def ore_crane(stage):
    """Stands in the rear corner and gives the yard its outline."""
    x, y = -1.1, 1.1
    mast = 1.68 + .04 * stage
    if stage == 2:
        post(x, y, .1, .13, mast, P.timber)
    else:
        box(x, y, .1, .72, .72, 1.05, P.cream, .04)
        frame(x, y, .1, .74, .74, 1.05, P.timber_dark, .15)
        roof(x, y, 1.16, 1.12, 1.12, .55, P.slate_deep, rows=3, trim=P.brass)
        window("x", x + .38, y, .42, .26, .38)
        post(x, y, 1.5, .1, mast - 1.5, P.brass)
    beam((x - .25, y - .25, mast), (x + .95, y + .95, mast + .08), .14, P.brass if stage == 3 else P.timber)
    beam((x, y, mast - .3), (x + .45, y + .45, mast), .08, P.timber)
    post(x + .85, y + .85, mast - .62, .02, .65, P.rope, sides=6)
    lathe(x + .85, y + .85, mast - .95, [(.17, 0), (.25, .30), (.26, .34)], P.copper, sides=16)
    crystals(x + .85, y + .85, mast - .68, .12, .22, 5, P.gold, seed=3)


def stockpile_level(stage, step):
    if step == 3:
        roof(-1.1, 1.1, 1.19, 1.14, 1.14, .55, P.gilded, rows=3, trim=P.brass)
    elif stage == 3:
        corner = (TURRET, -TURRET)[step - 1]
        standard(corner, corner, 2.2, .84, P.teal, .42, .72)  # on the turrets
    else:
        standard(*((1.05, WALL), (-WALL, -1.05))[step - 1], .4 * stage, 1.6, P.teal)


HEAPS = {"left": (-.66, -.66), "middle": (.02, -.02), "right": (.66, .66)}


def heap(x, y, z, wide, tall, count, seed):
    """A mound of ore: a lumpy core so that no floor shows through, and crystals all over it."""
    dice = random.Random(seed)
    lathe(x, y, z, [(wide, 0), (wide * .8, tall * .4), (wide * .35, tall * .8), (.02, tall * .9)],
          paint_of("E39A14", vary=0, glow=.1), sides=9)
    for _ in range(count):
        t, way = math.sqrt(dice.random()), dice.uniform(0, 2 * math.pi)
        up = tall * (1 - t) * .85
        size = dice.uniform(.20, .36) * (.8 + .5 * (1 - t))
        crystal(x + wide * .92 * t * math.cos(way), y + wide * .92 * t * math.sin(way), z + up - .05,
                size * .42, size * 1.15, P.gold, lean=(-math.sin(way) * t * .8, math.cos(way) * t * .8),
                turn=dice.uniform(0, .4))


def ore(part):
    if part in HEAPS:
        heap(*HEAPS[part], .12, .52, .42, 34, list(HEAPS).index(part))
        return
    lift, wide, tall = ((.42, .50, .42), (.80, .50, .72))[part == "top2"]
    for i, (x, y) in enumerate(HEAPS.values()):
        heap(x, y, lift, wide, tall, 32, 7 + i)
    for i, (x, y) in enumerate(((-.33, -.33), (.34, .34))):
        heap(x, y, lift - .1, wide * .8, tall * .7, 18, 17 + i)


# --- Workshop -----------------------------------------------------------------------------------

GEAR = (-.52, -.90, 1.02)


def workshop(stage):
    if stage == 1:
        open_shed()
        return
    x, y, tall = -.45, .45, 1.75
    beams, slate, trim = house_paints(stage)
    box(0, 0, 0, 3.65, 3.65, .12, P.stone, .05)
    if stage == 3:
        stones(0, 0, 0, 3.5, 3.5, .2, P.stone, .55)

    storey(x, y, .1, 2.3, 2.35, tall, beams, .21)
    gable(x, y, .1 + tall, 2.3, 2.35, 1.15, slate, rows=5, trim=trim)
    gear_bearing(-.78)
    door("x", .72, .95, .12, .72, .72, paint=P.teal_deep)
    window("x", .72, .05, .72, .4, .5)
    disc(x, -.80, 2.35, .2, .1, beams)
    disc(x, -.85, 2.35, .14, .1, P.lamp)

    box(-1.1, 1.15, 1.8, .5, .5, 1.5, P.stone, .04)
    box(-1.1, 1.15, 3.2, .64, .64, .16, P.iron if stage < 3 else P.brass, .03)
    if stage == 3:
        steam_engine()
        loft(slate, trim)
    yard_crane(1.25, 1.35, stage)
    tower_parts(stage)


def gear_bearing(y):
    """Carries the large gear, which is a layer of its own."""
    disc(GEAR[0], y, GEAR[2], .30, .14, P.iron)


def steam_engine():
    """A boiler beside the house, and the copper flue on its roof."""
    post(-.35, 1.25, 2.5, .15, .95, P.copper, sides=16)
    post(-.35, 1.25, 3.40, .14, .16, P.iron, .22, 16)
    pipe([(.85, -.35, .3), (.85, -.35, 1.35), (.55, -.35, 1.35)], .10, P.copper)
    lathe(1.28, -.05, .12, [(.33, 0), (.33, .62), (.24, .82), (.04, .9)], P.brass)
    post(1.28, -.05, .40, .35, .08, P.copper)


def workshop_level(stage, step):
    if step == 3:
        gear(-.45, -.62, 3.52, .58, .18, P.gold, 10, hub=P.copper)
    else:
        standard(*((1.66, 1.66), (-1.66, -1.66))[step - 1], .05, 2.5, P.teal)


def open_shed():
    """A roof on posts over an anvil; the large gear hangs in the open gable."""
    box(0, 0, 0, 3.65, 3.65, .08, paint_of("DDBD86", grain=.09, vary=0), .05)
    for x in (-1.5, .6):
        for y in (-.65, .45, 1.55):
            box(x, y, .05, .2, .2, 1.62, P.timber, .03)
        beam((x, -.85, 1.64), (x, 1.75, 1.64), .17, P.timber)
    for y in (-.65, 1.55):
        beam((-1.6, y, 1.60), (.7, y, 1.60), .17, P.timber)
    gable(-.45, .45, 1.68, 2.2, 2.3, .95, P.slate, rows=4, trim=P.timber, wall=P.timber_fresh)
    for i in range(6):
        box(-1.3 + .34 * i, 1.6, .08, .32, .07, 1.5, P.timber_fresh, .015)
    box(GEAR[0], -.60, .05, .2, .2, 1.6, P.timber_dark, .03)
    gear_bearing(-.76)

    post(.1, .35, .08, .2, .34, P.timber_dark, sides=14)          # the anvil
    box(.1, .35, .42, .55, .26, .2, P.iron, .04)
    box(-.95, .9, .08, .8, .7, .62, P.rock, .06)                  # the forge
    box(-.95, .78, .62, .55, .5, .12, paint_of("FF8A2A", vary=0, glow=1.2), .03)

    log_pile(1.45, .75)
    tower_parts(1)


def log_pile(x, y):
    for row, count in enumerate((4, 3, 2)):
        for i in range(count):
            across, up = x - .45 + .25 * i + .125 * row, .14 + .21 * row
            round_beam((across, y - .65, up), (across, y + .65, up), .12, P.timber_light if (i + row) % 2 else P.timber)


def loft(slate, trim):
    """A second gable towards the yard, with the hoist's door."""
    box(.45, .35, 1.85, 1.0, 1.05, .45, P.cream, .03)
    gable(.45, .35, 2.3, 1.0, 1.05, .62, slate, "x", 3, trim=trim)
    window("x", .96, .35, 1.92, .42, .42, arch=True)


def yard_crane(x, y, stage):
    wood = P.timber if stage < 3 else P.brass
    high = 2.0 + .2 * stage
    post(x, y, .1, .12, high, P.timber if stage < 3 else P.timber_dark, sides=12)
    post(x, y, .1, .25, .2, P.stone, sides=12)
    beam((x - .25, y + .25, high - .1), (x + .55, y - .95, high + .35), .14, wood)
    beam((x, y, high - .75), (x + .3, y - .5, high + .1), .09, wood)
    post(x + .5, y - .86, high - .75, .022, 1.05, P.rope, sides=6)
    box(x + .5, y - .86, high - 1.1, .46, .46, .34, P.stone, .04)


def tower_parts(stage):
    """Half-built pieces of towers in the yard in front."""
    gear(.60, -1.45, .40, .34, .14, P.copper, 9).rotation_euler[0] = -.25
    box(-.35, -1.42, .1, .9, .5, .12, P.timber, .02)
    for i in range(3 if stage == 1 else 5):
        x, z = -.72 + .19 * (i % 3), .28 + .15 * (i // 3)
        beam((x, -1.7, z), (x, -1.15, z), .14, P.timber_light)
    if stage >= 2:
        crate(1.45, -1.3, .1, .48, .2)
        post(1.42, -.72, .1, .27, .5, P.iron, .22, 18)
    if stage == 3:
        crystals(1.45, -1.3, .55, .15, .32, 6, P.violet)
        ring(-1.45, -1.35, .36, .27, .075, P.brass, lean=(math.pi / 2 - .3, 0))


def workshop_gear(step):
    """Twelve teeth; eight frames turn the gear by one."""
    x, y, z = GEAR
    wheel = gear(x, y - .05, z, .66, .17, P.brass, 12, hub=P.copper)
    wheel.rotation_euler[1] = 2 * math.pi / 12 * step / 8


# --- Spell factory ------------------------------------------------------------------------------

SOCKETS = ((-1.02, -.40), (-.38, -1.11), (.61, -1.12), (1.25, -.43), (1.14, .53))
SPIRES = ((-2.05, -.55), (.55, 2.05))


def spell_factory(stage):
    """Two glass domes flank a court. Spells rise from its sockets, so the air above stays clear."""
    trim = P.copper if stage == 1 else P.brass
    box(0, 0, 0, 4.6, 4.6, .13, P.stone, .06)
    if stage > 1:
        stones(0, 0, 0, 4.42, 4.42, .2, P.stone, .6)
    court(trim)
    for x, y in SOCKETS:
        post(x, y, .1, .40, .10, P.stone, .36, 20)
        ring(x, y, .21, .30, .045, trim)
        post(x, y, .16, .25, .05, paint_of("5B4A78", vary=0), sides=20)

    glass_dome(1.50, 1.76, stage, trim)
    if stage == 1:
        retort(-1.80, -1.30, trim)
    else:
        glass_dome(-1.72, -1.42, stage, trim)
        colonnade(trim)
        retort(-2.0, .30, trim)
        retort(-.30, 2.0, trim)
    if stage == 3:
        for x, y in SPIRES:
            post(x, y, .1, .25, 2.1, P.cream, .22, 16)
            cone_roof(x, y, 2.18, .42, .85, P.slate_deep, 3, 9)
            ball(x, y, 3.08, .1, P.brass)
    box(2.0, -2.0, .1, .36, .36, .45, P.stone, .05)
    crystal(2.0, -2.0, .5, .16, .5 + .1 * stage, P.violet)


def spell_level(stage, step):
    if step == 3:
        for x, y in SPIRES:
            cone_roof(x, y, 2.2, .45, .86, P.gilded, 3, 9)
    else:
        corner = (2.2, -2.2)[step - 1]
        standard(corner, corner, .1, 2.8, P.violet)


def court(trim):
    """A round pool of glowing violet in the middle, with channels to the sockets."""
    x, y = .08, -.08
    glow = paint_of("B25CFF", vary=0, glow=.9)
    post(x, y, .1, 1.72, .045, P.cream, sides=48)
    post(x, y, .1, 1.62, .06, paint_of("C9B8E6", vary=0, grain=.05), sides=48)
    ring(x, y, .15, .86, .025, trim, sides=40)
    for px, py in SOCKETS:
        beam((x, y, .10), (px, py, .10), .10, glow)
    post(x, y, .12, .52, .13, P.stone, .48, 24)
    post(x, y, .20, .38, .07, glow, sides=24)
    ring(x, y, .25, .42, .05, trim)


def glass_dome(x, y, stage, trim):
    """A drum of stone, and a dome of pale glass between metal ribs."""
    drum, radius = .80 + .12 * stage, .666
    base = .2 + drum
    post(x, y, .1, .72, drum, P.cream, .684, 28)
    post(x, y, .1, .756, .2, P.stone, sides=28)
    post(x, y, .1 + drum, .747, .12, trim, sides=28)
    lathe(x, y, base, [(radius * math.cos(a), radius * 1.12 * math.sin(a)) for a in np.linspace(0, 1.5, 10)],
          P.glass, sides=32)
    dome_ribs(x, y, base, radius * 1.01, radius * 1.13, 8, 9, .04, trim)
    top = base + radius * 1.12
    lathe(x, y, top - .04, [(.2, 0), (.22, .08), (.1, .16), (.05, .42), (.01, .55)], trim, sides=16)
    window("y", x, y - .711, .38, .3, .34, arch=True)
    window("x", x + .711, y, .38, .3, .34, arch=True)
    if stage == 3:
        ring(x, y, base + .36, radius * .98, .05, trim)


def colonnade(trim):
    """Closes the court at the rear, low enough to leave the air above it clear."""
    spots = [(-2.05, y) for y in (.75, 1.25, 1.75)] + [(-1.75, 2.05), (-1.25, 2.05), (-.75, 2.05)]
    for x, y in spots:
        post(x, y, .1, .12, .42, P.cream, .10, 12)
        ball(x, y, .62, .10, trim, detail=14)
    for (x0, y0), (x1, y1) in zip(spots, spots[1:]):
        beam((x0, y0, .46), (x1, y1, .46), .12, P.stone)


def retort(x, y, trim):
    """A flask of violet brew in a metal stand."""
    post(x, y, .1, .34, .14, P.iron, sides=20)
    ball(x, y, .62, .36, paint_of("C77BFF", rough=.15, vary=0, glow=.35))
    post(x, y, .9, .11, .4, P.glass, .09, 14)
    post(x, y, 1.25, .15, .1, trim, sides=14)
    ring(x, y, .62, .37, .045, trim)


# --- The list -----------------------------------------------------------------------------------

SECOND, THIRD = "canvas/buildings/Buildings2", "canvas/buildings/Buildings3"
MINE, YARD, SHOP, LAB = building(3, 390, 380), building(3, 390, 360), building(4, 520, 520), building(5, 650, 600)
PICTURES = []
for stage in (1, 2, 3):
    PICTURES += [(f"{SECOND}/gold_mine_{stage}", MINE, lambda stage=stage: gold_mine(stage)),
                 (f"{SECOND}/stockpile_{stage}", YARD, lambda stage=stage: stockpile(stage)),
                 (f"{THIRD}/workshop_{stage}", SHOP, lambda stage=stage: workshop(stage)),
                 (f"{THIRD}/spell_factory_{stage}", LAB, lambda stage=stage: spell_factory(stage))]
for part in ("left", "middle", "right", "top1", "top2"):
    PICTURES.append((f"{SECOND}/warehouse_ore_{part}", YARD, lambda part=part: ore(part)))
for step in range(8):
    PICTURES += [(f"{SECOND}/gold_mine_wheel_{step}", MINE, lambda step=step: mine_wheel(step)),
                 (f"{THIRD}/workshop_gear_{step}", SHOP, lambda step=step: workshop_gear(step))]

if __name__ == "__main__":
    make(PICTURES)
    make_levels(f"{SECOND}/gold_mine", MINE, gold_mine, mine_level)
    make_levels(f"{SECOND}/stockpile", YARD, stockpile, stockpile_level)
    make_levels(f"{THIRD}/workshop", SHOP, workshop, workshop_level)
    make_levels(f"{THIRD}/spell_factory", LAB, spell_factory, spell_level)
