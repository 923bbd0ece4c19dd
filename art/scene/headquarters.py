"""The colony hall: a clock tower, a round lookout for the archer, and more of everything each stage.

blender -b -P art/scene/headquarters.py [-- headquarters_3 headquarters_flag]
"""
import math
import os
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from kit import *  # noqa: E402,F403

ATLAS = "canvas/buildings/Buildings1"
LOOKOUT = (.74, -.16, 3.06)       # puts the archer's feet on the pixel (363, 295)
CLOCK = (-1.55, -.05)
POLE_TOP = 5.62                   # the same at each stage, since one banner serves all


def headquarters(stage):
    if stage == 1:
        camp()
        return
    foundation(stage)
    hall(stage)
    clock_tower(stage)
    lookout(stage)
    if stage >= 3:
        east_wing(stage)
        boiler(stage)
    if stage == 4:
        turret(1.72, 1.92, 2.6)
        turret(-1.98, 1.75, 2.7)
    garden(stage)


def camp():
    """The first evening: a hut, a tent, a lookout on bare posts, and the banner on a ship's mast."""
    box(0, 0, 0, 4.6, 4.6, .06, paint_of("DDBD86", grain=.09, vary=0), .05)  # hides the house's shadow
    x, y = -.85, .95
    box(x, y, 0, 2.75, 2.3, .14, P.stone, .05)
    storey(x, y, .1, 2.3, 1.85, 1.12, P.timber, .2, wall=P.timber_fresh)
    gable(x, y, 1.22, 2.3, 1.85, 1.2, P.slate, "y", 5, trim=P.timber, wall=P.timber_fresh)
    door("y", x - .35, y - .93, .16, .6, .56)
    window("y", x + .6, y - .93, .5, .4, .42)
    disc(x, y - .97, 1.72, .2, .1, P.timber)
    disc(x, y - 1.02, 1.72, .14, .1, P.lamp)
    tent(1.45, 1.45, 0, 1.6, 1.2, 1.1, (P.cream, P.teal), turn=.66)

    x, y = CLOCK
    post(x, y, .05, .085, POLE_TOP - .05, P.timber, .05, 12)
    ball(x, y, POLE_TOP, .08, P.brass)
    boulder(x, y, 0, .3, P.stone, .7, 4)
    for foot in ((x - .5, y - .95), (x - .65, y + .7)):
        round_beam((x, y, 3.3), (*foot, .05), .018, P.rope)
        post(*foot, .04, .06, .2, P.timber_dark, sides=8)

    bare_lookout()
    campfire(-.5, -1.35)
    crate(1.55, -1.45, .06, .5, .3)
    crate(1.95, -1.05, .06, .38, .9)
    barrel(1.15, -1.85, .06, .22, .5)
    bush(-2.0, -1.75, .05, .28, seed=1)
    bush(2.1, .45, .05, .22, seed=3)


def bare_lookout():
    """Four legs, a ladder, and the same floor under the archer's feet as the towers that follow."""
    x, y, floor = LOOKOUT
    legs = [(dx, dy) for dx, dy in ((-1, -1), (1, -1), (1, 1), (-1, 1))]
    for dx, dy in legs:
        beam((x + .68 * dx, y + .68 * dy, .03), (x + .48 * dx, y + .48 * dy, floor - .12), .16, P.timber)
    for (ax, ay), (bx, by) in zip(legs, legs[1:] + legs[:1]):
        for low, high in ((.35, 1.55), (1.55, floor - .3)):
            spread, top = .68 - .2 * low / floor, .68 - .2 * high / floor
            beam((x + spread * ax, y + spread * ay, low), (x + top * bx, y + top * by, high), .075, P.timber_light)
        spread = .68 - .2 * 1.55 / floor
        beam((x + spread * ax, y + spread * ay, 1.55), (x + spread * bx, y + spread * by, 1.55), .11, P.timber)
    for side in (-.17, .17):
        beam((x + 1.02, y + side, .03), (x + .80, y + side, floor), .06, P.timber_light)
    for i in range(9):
        t = (i + .7) / 9.4
        box(x + 1.02 - .22 * t, y, floor * t, .05, .36, .05, P.timber_light, .01)
    platform(1)


def campfire(x, y):
    for seed, (px, py, _) in enumerate(around(8, .3, x, y)):
        boulder(px, py, .03, .1, P.stone, .8, seed)
    for a in (.3, 1.4, 2.5):
        round_beam((x - .2 * math.cos(a), y - .2 * math.sin(a), .08), (x + .2 * math.cos(a), y + .2 * math.sin(a), .16), .045,
                   P.timber_dark)
    for dx, dy, tall in ((0, 0, .42), (-.09, .05, .28), (.09, -.04, .3)):
        lathe(x + dx, y + dy, .1, [(.05, 0), (.1, .3 * tall), (.06, .65 * tall), (.005, tall)],
              paint_of("FFA52A", vary=0, glow=1.2), 12)


def foundation(stage):
    box(0, 0, 0, 4.55, 4.55, .2, P.stone, .06)
    if stage >= 3:
        stones(0, 0, 0, 4.4, 4.4, .27, P.stone, .6)
    if stage == 4:
        for x, y in ((-2.15, -2.15), (2.15, -2.15), (2.15, 2.15)):
            box(x, y, 0, .5, .5, .62, P.stone, .05)
            ball(x, y, .78, .2, P.brass)


def hall(stage):
    x, y = -.1, .35
    beams, slate, trim = house_paints(stage)
    tall = {2: 1.3, 3: 1.5, 4: 1.55}[stage]
    storey(x, y, .15, 3.3, 3.0, tall, beams, .24)
    if stage >= 3:
        quoins(x, y, .15, 3.36, 3.06, tall, P.stone, .32)
    roof(x, y, .12 + tall, 4.0, 3.7, 1.18, slate, ridge=.9, rows=5, trim=trim)
    porch(-.3, -1.5, stage)
    for along in ((-.55, .35) if stage == 2 else (-.55,)):  # the east wing stands before the other one
        window("x", 1.58, along, .6, .4, .5)


def porch(x, y, stage):
    beams, slate, trim = house_paints(stage)
    storey(x, y, .15, 1.35, .9, 1.12, beams, .17, rails=False)
    gable(x, y, 1.25, 1.35, .9, .78, slate, rows=3, trim=trim)
    door("y", x, y - .45, .25, .66, .58, paint=P.teal_deep)
    for side in (-.95, .95):
        lantern(x + side, y - .5, .2, .75)


def clock_tower(stage):
    x, y = CLOCK
    beams, slate, trim = house_paints(stage)
    wide, top = 1.22, {2: 2.75, 3: 3.55, 4: 3.6}[stage]
    box(x, y, .15, wide, wide, top, P.cream, .04)
    frame(x, y, .15, wide + .04, wide + .04, top, beams, .2, rails=False)
    if stage >= 3:
        quoins(x, y, .15, wide + .1, wide + .1, 1.9, P.stone, .28)
    ledge = P.timber_dark if stage < 3 else P.brass
    box(x, y, top - .98, wide + .22, wide + .22, .13, ledge, .03)
    box(x, y, top + .08, wide + .3, wide + .3, .15, ledge, .03)
    for side, px, py in seen_walls(x, y, wide / 2 + .03):
        clock_face(on_wall(side, px, py, top - .38))
        if stage >= 3:
            window(side, px, py, 1.3, .3, .42)

    peak = top + (1.1 if stage == 2 else 1.3)
    roof(x, y, top + .2, 1.8, 1.8, peak - top, slate, rows=4 if stage < 3 else 5, trim=trim)
    post(x, y, peak, .045, POLE_TOP - peak, P.brass, sides=10)
    ball(x, y, POLE_TOP, .08, P.brass)
    if stage == 4:
        for dx in (-.72, .72):
            for dy in (-.72, .72):
                post(x + dx, y + dy, top + .12, .12, .24, P.stone, sides=8)
                post(x + dx, y + dy, top + .36, .13, .5, P.brass, .01, 8)


def clock_face(wall):
    disc(0, -.03, 0, .46, .12, P.brass, parent=wall)
    disc(0, -.08, 0, .37, .1, P.white, parent=wall)
    for turn, long in ((.5, .30), (2.2, .2)):
        box(0, -.15, 0, .06, .03, long, P.dark, 0, lean=(0, turn), parent=wall)
    ball(0, -.15, 0, .05, P.brass, parent=wall)


def lookout(stage):
    """A round tower with a flat top. The archer stands on it and is drawn later."""
    x, y, floor = LOOKOUT
    post(x, y, .2, .62, floor - .45, P.stone if stage == 2 else P.cream, .56, 20)
    for z in (1.9, 2.28):
        post(x, y, z, .62, .1, P.stone if stage < 4 else P.brass, sides=20)
    platform(stage)


def platform(stage):
    x, y, floor = LOOKOUT
    post(x, y, floor - .36, .56, .22, P.timber if stage < 3 else P.stone, .76, 20)
    post(x, y, floor - .16, .80, .13, P.timber, sides=24)
    for i in range(7):
        across = (i - 3) * .2
        box(x + across, y, floor - .05, .19, 2 * math.sqrt(.76 ** 2 - across ** 2), .05, P.timber_light, .012)
    battlement = {1: P.timber, 2: P.stone, 3: P.stone, 4: P.brass}[stage]
    for px, py, turn in around(12, .74, x, y, .5):
        box(px, py, floor - .03, .17, .24, .22, battlement, .03, turn)


def east_wing(stage):
    x, y = 1.72, 1.0
    beams, slate, trim = house_paints(stage)
    tall = .95 if stage < 4 else 1.1
    storey(x, y, .15, 1.0, 1.7, tall, beams, .17)
    roof(x, y, .12 + tall, 1.5, 2.2, .8, slate, ridge=-.7, rows=3, trim=trim)
    for y in (.62, 1.38):
        window("x", 2.23, y, .42, .36, .45, arch=stage == 4)


def turret(x, y, tall):
    """A slim round tower at the end of the wing."""
    post(x, y, .2, .44, tall, P.cream, .40, 24)
    post(x, y, .2, .48, .22, P.stone, sides=24)
    post(x, y, .1 + tall, .47, .13, P.brass, sides=24)
    cone_roof(x, y, .2 + tall, .66, 1.35, P.slate_deep, 4, 11)
    ball(x, y, 1.58 + tall, .09, P.brass)
    for side, px, py in seen_walls(x, y, .42):
        window(side, px, py, tall - .45, .22, .36, arch=True)


def boiler(stage):
    """Brass boiler in the front corner with a chimney and a pipe into the hall."""
    x, y = 1.62, -1.35
    post(x, y, .2, .52, .16, P.iron, sides=24)
    lathe(x, y, .34, [(.46, 0), (.46, .78), (.40, .98), (.24, 1.12), (.05, 1.16)], P.brass)
    for z in (.42, .92):
        post(x, y, z, .485, .09, P.copper, sides=28)
    post(x, y, 1.42, .13, .55, P.copper, sides=16)
    post(x, y, 1.95, .13, .16, P.iron, .2, 16)
    pipe([(x - .2, y + .2, 1.0), (x - .2, y + .75, 1.0), (x - .2, y + .75, .5)], .09, P.copper)
    gauge = on_wall("x", x + .42, y, .95)
    disc(0, -.05, 0, .17, .1, P.copper, parent=gauge)
    disc(0, -.09, 0, .125, .08, P.white, parent=gauge)
    if stage == 4:
        ball(2.0, -.55, .52, .3, P.brass)
        post(2.0, -.55, .2, .33, .12, P.iron, sides=20)
        pipe([(1.95, -1.0, .5), (2.0, -.55, .5)], .09, P.copper)


def garden(stage):
    bush(-2.0, -1.95, .16, .30, seed=1, flowers=P.white)
    bush(-1.5, -2.08, .16, .22, P.leaf_deep, seed=2)
    if stage < 4:
        bush(2.05, 2.0, .16, .26, seed=3)
    if stage == 2:
        crate(1.75, -1.55, .2, .48, .3)
        crystals(1.75, -1.55, .6, .16, .32, 6, P.violet)
        barrel(1.2, -1.95, .2, .22, .5)
    else:
        bush(.75, -2.05, .2, .24, seed=6, flowers=P.violet if stage == 4 else P.white)


def next_level(stage, step):
    if stage == 4:
        x, y = CLOCK
        roof(x, y, 3.84, 1.82, 1.82, 1.3, P.gilded, rows=5, trim=P.brass)
    else:
        corner = (2.12, -2.12)[step - 1]
        standard(corner, corner, .1, 3.1, P.teal, .8, 1.35)


def flag(frame):
    """The banner only, eight steps of a wave that runs along the cloth."""
    x, y = CLOCK
    mesh = bmesh.new()
    columns, rows, long, tall = 16, 5, .95, .6
    grid = []
    for i in range(columns + 1):
        t = i / columns
        wave = .13 * t ** .7 * math.sin(2 * math.pi * (t * 1.1 - frame / 8))
        sag = .07 * t * math.sin(2 * math.pi * (t * .9 - frame / 8) + 1)
        grid.append([mesh.verts.new((-t * long * .72 + wave * .7, -t * long * .72 - wave * .7,
                                     POLE_TOP - .08 - tall * k / rows * (1 - .25 * t) + sag - .05 * t))
                     for k in range(rows + 1)])
    span(mesh, grid)
    cloth = thing(mesh, P.teal)
    cloth.location = (x, y, 0)
    cloth.modifiers.new("cloth", "SOLIDIFY").thickness = .03


LOOK = building(5, 650, 680)
PICTURES = [(f"{ATLAS}/headquarters_{stage}", LOOK, lambda stage=stage: headquarters(stage)) for stage in (1, 2, 3, 4)]
PICTURES += [(f"{ATLAS}/headquarters_flag_{step}", LOOK, lambda step=step: flag(step)) for step in range(8)]

if __name__ == "__main__":
    make(PICTURES)
    make_levels(f"{ATLAS}/headquarters", LOOK, headquarters, next_level, ((2,), (4, 5), (7, 8), (10,)))
