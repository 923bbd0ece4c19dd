"""Where the colony meets: hall of heroes with its airship, troop academy, alliance hall, vault.

blender -b -P art/scene/halls.py [-- hall_of_heroes]
"""
import math
import os
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from kit import *  # noqa: E402,F403


# --- Hall of heroes -----------------------------------------------------------------------------

HALL_MIDDLE = (-.12, .12)
HALL_FLOOR = .28


def hall_of_heroes(stage):
    """A round temple: steps, a ring of columns, a ribbed dome and the mast where the airship moors."""
    x, y = HALL_MIDDLE
    trim = P.copper if stage == 1 else P.brass
    roofing = P.teal_deep if stage == 1 else P.teal
    wide = .80 if stage == 1 else 1                      # the first hall is a smaller one of the same shape
    wall = {1: .95, 2: 1.25, 3: 1.45}[stage]
    # The round hall stands on a square, as its shadow is that of a house.
    box(0, 0, 0, 3.75, 3.75, .06, paint_of("DDBD86" if stage == 1 else "D9C9A6", grain=.09, vary=0), .05)
    if stage > 1:
        post(0, 0, 0, 1.80, .16, P.stone, sides=40, bevel=.05)
    post(0, 0, .14 if stage > 1 else 0, 1.72, .16 if stage > 1 else .30, P.stone, sides=40, bevel=.04)
    post(x, y, HALL_FLOOR, 1.22 * wide, wall, P.cream, sides=40)
    columns(stage, 1.40 * wide, wall)
    top = wall + .23
    post(x, y, top, 1.56 * wide, .2, P.stone, sides=40)
    post(x, y, top + .2, 1.50 * wide, .1, trim, sides=40)
    door("y", x, y - 1.24 * wide, HALL_FLOOR, .62, .62 if stage > 1 else .42, paint=P.teal_deep)
    window("x", x + 1.22 * wide, y, .62, .34, .42 if stage > 1 else .28, arch=True)

    ribbed_dome(x, y, top + .28, 1.38 * wide, .72 if stage == 1 else 1.12, roofing, trim, 8 if stage == 1 else 12)
    mooring_mast(x, y, top + (.96 if stage == 1 else 1.47), roofing, trim)

    heroes = [(1.28, -1.28), (-1.45, -1.55), (1.55, 1.45)][:stage]
    for number, (px, py) in enumerate(heroes):
        statue(px, py, 1.25 if number == 0 else 1.0, P.stone if stage == 1 else P.brass)
    if stage == 1:
        bush(-1.5, -1.4, .05, .24, seed=4)
        bush(1.5, 1.4, .05, .26, seed=5)
    if stage == 3:
        for px, py, _ in around(6, 1.5, x, y):
            post(px, py, top + .28, .09, .42, P.brass, .01, 8)


def columns(stage, radius, tall):
    for x, y, turn in around(8 if stage == 1 else 12, radius, *HALL_MIDDLE, .5):
        post(x, y, HALL_FLOOR, .115, tall - .05, P.timber if stage == 1 else P.white, .10, 14)
        box(x, y, tall + .13, .26, .26, .12, P.stone, .02, turn)
        box(x, y, .26, .28, .28, .12, P.stone, .02, turn)


def mooring_mast(x, y, z, paint, trim):
    post(x, y, z - .12, .30, .28, P.cream, sides=16)
    post(x, y, z + .14, .34, .09, trim, sides=16)
    lathe(x, y, z + .2, [(.30, 0), (.24, .2), (.08, .34)], paint, sides=16)
    post(x, y, z + .5, .055, .72, trim, sides=10)
    ring(x, y, z + 1.16, .15, .035, trim)
    ball(x, y, z + 1.25, .08, P.lamp)


def ribbed_dome(x, y, z, radius, height, paint, trim, ribs):
    lathe(x, y, z, [(radius * math.cos(a), height * math.sin(a)) for a in np.linspace(0, 1.52, 14)], paint, 48)
    dome_ribs(x, y, z, radius, height, ribs, 12, .045, trim)


def statue(x, y, size, metal):
    """A hero with a raised sword on a pedestal, simple enough to read from afar."""
    box(x, y, .12, .52 * size, .52 * size, .42, P.stone, .04)
    box(x, y, .52, .42 * size, .42 * size, .08, P.cream, .02)
    figure = group(x, y, .58, turn=math.pi / 4)
    for side in (-.08, .08):
        post(side * size, 0, 0, .065 * size, .32 * size, metal, sides=10, parent=figure)
    lathe(0, 0, .26 * size, [(.17 * size, 0), (.13 * size, .16 * size), (.19 * size, .36 * size), (.08 * size, .44 * size)],
          metal, 16, parent=figure)
    ball(0, 0, .86 * size, .15 * size, metal, parent=figure)
    beam((.17 * size, 0, .6 * size), (.30 * size, -.08, .95 * size), .09 * size, metal, figure)
    beam((.30 * size, -.08, .92 * size), (.30 * size, -.08, 1.45 * size), .055 * size, metal, figure)
    disc(-.22 * size, -.08, .44 * size, .16 * size, .06, metal, parent=figure)


def hall_level(stage, step):
    if step == 3:
        ribbed_dome(*HALL_MIDDLE, 1.97, 1.41, 1.14, P.gold, P.copper, 12)
    else:
        standard(*((.95, 1.75), (-1.75, -.95))[step - 1], .05, 3.0, P.red)


def airship():
    """Floats above the mast; the program lets it bob, so nothing ties it to the hall."""
    ship = group(*HALL_MIDDLE, 5.12, turn=math.pi / 4)
    balloon(ship)
    gondola(ship)


def balloon(ship, reach=1.18, radius=.58, stripes=10):
    """Striped from end to end; `reach` is half its length."""
    mesh = bmesh.new()
    bmesh.ops.create_uvsphere(mesh, u_segments=40, v_segments=24, radius=1,
                              matrix=Matrix.Diagonal((reach, radius, radius, 1)) @ Matrix.Rotation(math.pi / 2, 4, "Y"))
    hull = thing(mesh, P.teal, parent=ship)
    hull.data.materials.append(P.white)
    for face in hull.data.polygons:
        way = math.atan2(face.center.z, face.center.y)
        face.material_index = int((way / (2 * math.pi) + 1) * stripes) % 2
    for x in (-.62, 0, .62):
        ring(x, 0, 0, radius * math.sqrt(1 - (x / reach) ** 2) + .012, .028, P.brass, lean=(0, math.pi / 2), parent=ship)
    ball(-1.17, 0, 0, .09, P.brass, parent=ship)
    for turn in (0, math.pi / 2, math.pi, -math.pi / 2):
        box(.98, 0, 0, .42, .05, .46, P.teal_deep, .02, lean=(turn, 0), top=.6, parent=ship)


def gondola(ship):
    stretched = (2.0, 1, 1)
    lathe(0, 0, -1.02, [(.10, 0), (.22, .08), (.27, .24), (.28, .28)], P.timber, 20, parent=ship).scale = stretched
    ring(0, 0, -.75, .28, .035, P.brass, parent=ship).scale = stretched
    for x in (-.42, .42):
        for y in (-.2, .2):
            beam((x, y, -.76), (x * .9, y * 1.4, -.42), .025, P.rope, ship)
    for x in (-.25, 0, .25):
        disc(x, -.285, -.87, .06, .06, P.lamp, parent=ship)
    for turn in (.5, .5 + math.pi / 2):  # the propeller
        box(.66, 0, -.88, .04, .09, .44, P.brass, .01, lean=(turn, 0), parent=ship)


# --- Troop academy ------------------------------------------------------------------------------

def troop_academy(stage):
    if stage == 1:
        training_camp()
        return
    box(0, 0, 0, 3.7, 3.7, .1, paint_of("DDBD86", grain=.09, vary=0), .05)

    # Barracks along the two rear sides, a corner tower between them.
    barracks(.35, 1.25, 2.5, 1.05, "x", stage)
    for x in ((-.1, .95) if stage < 3 else (-.25, .4, 1.05)):
        window("y", x, .72, .5, .34, .42)
    if stage == 3:
        barracks(-1.25, -.10, 1.05, 1.9, "y", stage)
        door("x", -.72, -.1, .1, .5, .55, paint=P.red)
    else:
        target(-1.2, -.55)
    corner_tower(-1.2, 1.2, stage)

    palisade(stage)
    dummy(.45, -.35, 0)
    dummy(1.15, .10, .5)
    weapon_rack(1.45, -.75, stage)
    if stage == 3:
        target(-.25, -1.25)
        dummy(.35, -1.2, -.4)


def barracks(x, y, sx, sy, along, stage):
    beams, slate, trim = house_paints(stage)
    tall = 1.0 + .12 * stage
    storey(x, y, .08, sx, sy, tall, beams, .18)
    gable(x, y, .08 + tall, sx, sy, .78, slate, along, 3, trim=trim)


def training_camp():
    """Before there is a barracks: two tents behind a palisade, and the straw men."""
    box(0, 0, 0, 3.7, 3.7, .08, paint_of("DDBD86", grain=.09, vary=0), .05)
    tent(-.85, .95, .06, 1.9, 1.5, 1.35, (P.cream, P.red), turn=.66)
    tent(.95, 1.25, .06, 1.4, 1.1, 1.0, (P.cream, P.red), turn=.66, stripes=5)
    post(-1.65, -.35, .05, .06, 2.2, P.timber, .04, 10)
    ball(-1.65, -.35, 2.3, .08, P.brass)
    sign = on_wall("y", -1.33, -.35, 1.35)
    box(0, 0, 0, .58, .05, .8, P.red, .015, parent=sign)
    box(-.02, 0, .78, .72, .08, .07, P.timber, .015, parent=sign)
    crossed_swords(sign, 0, -.05, .38, .5)
    palisade(1)
    dummy(.35, -.45, 0)
    dummy(1.15, -.05, .5)
    weapon_rack(1.45, -.85, 1)


def academy_level(stage, step):
    if step == 3:
        roof(-1.2, 1.2, 2.04, 1.68, 1.68, .85, P.gilded, rows=4, trim=P.brass)
    else:
        standard(*((1.83, 1.28), (-1.62, -1.58))[step - 1], .05, 2.9, P.red)


def corner_tower(x, y, stage):
    beams, slate, trim = house_paints(stage)
    high, peak = 1.55 + .12 * stage, .70 + .05 * stage
    box(x, y, .08, 1.15, 1.15, high, P.cream, .04)
    frame(x, y, .08, 1.17, 1.17, high, beams, .2)
    roof(x, y, high + .1, 1.65, 1.65, peak, slate, rows=4, trim=trim)
    post(x, y, high + peak, .04, .42, P.brass, sides=8)
    for side, px, py in seen_walls(x, y, .62):
        banner = on_wall(side, px, py, high - .98)
        box(0, -.02, .0, .5, .05, .86, P.red, .015, parent=banner)
        box(0, -.04, .82, .62, .09, .08, P.brass, .015, parent=banner)
        crossed_swords(banner, 0, -.07, .42, .52)


def crossed_swords(parent, x, y, z, size):
    for side in (-1, 1):
        blade = group(x, y, z, parent)
        box(0, 0, -size * .38, size * .13, .03, size * .85, P.white, .008, parent=blade)
        box(0, -.01, -size * .22, size * .36, .04, size * .1, P.brass, .008, parent=blade)
        blade.rotation_euler[1] = side * math.pi / 4


def palisade(stage):
    """The front of the yard: a row of stakes, later a wall, open in the middle."""
    spans = (((-1.72, -1.72), (-.55, -1.72)), ((.55, -1.72), (1.72, -1.72)), ((1.72, -1.72), (1.72, 1.65)))
    for (x0, y0), (x1, y1) in spans:
        length = math.hypot(x1 - x0, y1 - y0)
        if stage < 3:
            count = round(length / .23)
            for i in range(count + 1):
                t = i / count
                tall = .42 + .05 * (i % 2)
                px, py = x0 + (x1 - x0) * t, y0 + (y1 - y0) * t
                post(px, py, .05, .10, tall, P.timber, sides=10)
                post(px, py, .05 + tall, .10, .13, P.timber_light, .01, 10, .01)
            if stage == 2:
                beam((x0, y0 - .02, .3), (x1, y1 - .02, .3), .07, P.iron)
        else:
            box((x0 + x1) / 2, (y0 + y1) / 2, .05, abs(x1 - x0) + .22, abs(y1 - y0) + .22, .36, P.cream, .03)
            box((x0 + x1) / 2, (y0 + y1) / 2, .40, abs(x1 - x0) + .28, abs(y1 - y0) + .28, .09, P.stone, .03)
    for x in (-.55, .55):
        box(x, -1.72, .05, .27, .27, .72, P.stone if stage > 1 else P.timber, .04)
        ball(x, -1.72, .88, .13, P.brass if stage > 1 else P.timber_light)


def dummy(x, y, turn):
    """A straw man with a painted bull's-eye."""
    man = group(x, y, .08, turn=math.pi / 4 + turn * .5)
    post(0, 0, 0, .05, .5, P.timber, sides=8, parent=man)
    lathe(0, 0, .30, [(.15, 0), (.21, .14), (.21, .34), (.12, .44)], P.straw, 14, parent=man)
    ball(0, 0, .90, .16, P.straw, parent=man)
    round_beam((-.42, 0, .64), (.42, 0, .64), .065, P.straw, man)
    disc(0, -.20, .53, .13, .05, P.white, parent=man)
    disc(0, -.22, .53, .075, .05, P.red, parent=man)
    post(0, 0, .37, .215, .05, P.rope, sides=14, parent=man)


def target(x, y):
    stand = group(x, y, .08, turn=math.pi / 4 + .5)
    for side in (-.2, .2):
        beam((side, .15, 0), (side * .4, 0, .8), .06, P.timber, stand)
    for radius, back, colours in ((.34, 0, P.white), (.25, -.03, P.red), (.16, -.06, P.white), (.08, -.09, P.red)):
        disc(0, back - .05, .48, radius, .07, colours, parent=stand)


def weapon_rack(x, y, stage):
    rack = group(x, y, .08, turn=math.pi / 2)
    for side in (-.48, .48):
        box(side, 0, 0, .1, .3, .62, P.timber_dark, .02, parent=rack)
    box(0, 0, .42, 1.1, .1, .09, P.timber, .02, parent=rack)
    for i in range(3 + stage // 2):
        px = -.34 + .23 * i
        beam((px, -.14, .05), (px, .04, .78), .05, P.timber_light, rack)
        crystal(px, .04, .76, .085, .26, P.steel, parent=rack)


# --- Alliance hall ------------------------------------------------------------------------------

def alliance_hall():
    box(0, 0, 0, 3.65, 3.3, .14, P.stone, .05)
    stones(0, 0, 0, 3.5, 3.15, .22, P.stone, .55)
    storey(-.1, .45, .12, 3.1, 1.6, 1.25, P.timber_dark, .2)
    gable(-.1, .45, 1.36, 3.1, 1.6, 1.15, P.slate, "x", 5, trim=P.brass)
    for x in (-1.25, 1.05):
        window("y", x, -.36, .52, .42, .5, arch=True)
    door("y", -.1, -.36, .16, .7, .72, paint=P.teal_deep)
    disc(0, 0, 0, .3, .12, P.brass, parent=on_wall("x", 1.56, .45, 1.85))
    disc(0, -.04, 0, .22, .12, P.lamp, parent=on_wall("x", 1.56, .45, 1.85))

    benched_porch()
    linked_banners()
    bush(1.55, -1.35, .1, .22, seed=2, flowers=P.white)


def benched_porch():
    for x in (-1.55, -.55, .35, 1.35):
        box(x, -1.35, .12, .17, .17, .95, P.timber, .03)
    box(-.1, -1.35, 1.03, 3.2, .2, .14, P.timber_dark, .03)
    slates([Vector((-1.75, -1.55, 1.08)), Vector((1.55, -1.55, 1.08)), Vector((1.55, -.4, 1.45)),
            Vector((-1.75, -.4, 1.45))], P.slate, 3)
    for x in (-1.05, .85):
        box(x, -.95, .38, .72, .28, .08, P.timber_light, .02)
        for side in (-.26, .26):
            box(x + side, -.95, .12, .09, .24, .28, P.timber, .02)


def linked_banners():
    """Two colours, one chain. The game paints the right one in the colour of the level."""
    for x, cloth in ((-1.35, P.teal), (1.15, P.violet)):
        post(x, -1.62, .1, .05, 2.55, P.timber_dark, sides=10)
        ball(x, -1.62, 2.72, .1, P.brass)
        box(x, -1.70, 1.45, .66, .05, 1.05, cloth, .015, lean=(-.04, 0))
        box(x, -1.70, 2.47, .8, .1, .09, P.brass, .015)
        ring(x, -1.76, 2.0, .17, .045, P.white, lean=(math.pi / 2, 0))
    pipe([(-1.3, -1.68, 2.5), (-.7, -1.68, 2.25), (-.1, -1.68, 2.16), (.5, -1.68, 2.25), (1.1, -1.68, 2.5)], .04, P.brass)


# --- Vault --------------------------------------------------------------------------------------

def vault():
    """A strongroom in a green mound."""
    rock = paint_of("B79C82", vary=.10, grain=.06)
    lathe(0, .1, -.25, [(1.50, 0), (1.40, .26), (1.22, .40)], P.leaf, 36)
    lathe(-.1, .25, 0, [(1.22, 0), (1.20, .45), (1.06, .95), (.72, 1.32), (.2, 1.5)], P.stone, 28)
    for ring_at, radius in ((.40, 1.21), (.95, 1.07)):
        ring(-.1, .25, ring_at, radius, .06, P.iron)
    lathe(-.1, .25, 1.14, [(.92, 0), (.66, .24), (.2, .42), (.02, .44)], P.leaf, 24)
    bush(-.2, .4, 1.42, .22, seed=2, flowers=P.white)
    for x, y, size, seed in ((-1.1, -.35, .32, 2), (1.05, .75, .3, 3), (-.95, 1.0, .34, 4)):
        boulder(x, y, -.05, size, rock, .8, seed)

    vault_door(vault_front())


def vault_front():
    """The door faces the viewer, so that both sides of the yard see it."""
    return group(.42, -.52, .72, turn=math.pi / 4)


def vault_door(front):
    disc(0, .12, 0, .80, .5, P.stone, parent=front)
    disc(0, -.12, 0, .70, .16, P.iron, parent=front)
    disc(0, -.20, 0, .60, .16, P.brass, parent=front)
    disc(0, -.27, 0, .40, .08, P.copper, parent=front)
    for across, up, _ in around(8, .5, start=.5):
        ball(across, -.29, up, .055, P.copper, parent=front)
    for i in range(6):
        box(0, -.38, 0, .085, .08, .31, P.steel, .02, lean=(0, math.pi * i / 3), parent=front)
    disc(0, -.38, 0, .13, .14, P.brass, parent=front)
    for side in (-1, 1):
        box(side * .92, -.05, -.72, .3, .34, 1.15, P.stone, .05, parent=front)
        ball(side * .92, -.05, .52, .13, P.violet, parent=front)
    box(0, -.42, -.74, 1.3, .5, .1, P.stone, .03, parent=front)


SECOND, THIRD = "canvas/buildings/Buildings2", "canvas/buildings/Buildings3"
HALL, ACADEMY = building(4, 520, 620), building(4, 520, 500)
PICTURES = [(f"{SECOND}/WarRoom_ship1", HALL, airship)]
for stage in (1, 2, 3):
    PICTURES += [(f"{SECOND}/hall_of_heroes_{stage}", HALL, lambda stage=stage: hall_of_heroes(stage)),
                 (f"{SECOND}/troop_academy_{stage}", ACADEMY, lambda stage=stage: troop_academy(stage))]
PICTURES += [(f"{THIRD}/alliance_hall_1", building(4, 520, 500), alliance_hall),
             (f"{THIRD}/vault_1", building(3, 390, 360), vault)]

if __name__ == "__main__":
    make(PICTURES)
    make_levels(f"{SECOND}/hall_of_heroes", HALL, hall_of_heroes, hall_level)
    make_levels(f"{SECOND}/troop_academy", ACADEMY, troop_academy, academy_level)
    make_colours(f"{THIRD}/alliance_hall", building(4, 520, 500), alliance_hall,
                 lambda white: box(1.15, -1.73, 1.42, .70, .05, 1.08, white, .015, lean=(-.04, 0)))
    make_colours(f"{THIRD}/vault", building(3, 390, 360), vault,
                 lambda white: ring(0, -.14, 0, .70, .085, white, (math.pi / 2, 0), parent=vault_front()))
