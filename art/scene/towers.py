"""Defence: the tower stump, the six heads that stand on it, and the two traps.

The heads' canvases are larger than they look: their middle is the tower's middle on the ground, so
that the program can put head and stump together without further numbers.

blender -b -P art/scene/towers.py [-- tower_mortar]
"""
import math
import os
import random
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from kit import *  # noqa: E402,F403

UP = 73.54                          # pixels that one cell of height takes
TOP = 85 / UP                       # the stump's flat top
TO_VIEWER = -math.pi / 4            # the angle at which the viewer stands


# --- The stump ----------------------------------------------------------------------------------

def tower_base(stage):
    if stage == 1:
        stakes()
    else:
        courses(stage)
    floor(1.10 if stage == 1 else 1.08, P.timber_light if stage < 3 else P.stone)
    if stage >= 2:
        ring(0, 0, TOP - .05, 1.16, .10, P.stone if stage == 2 else P.brass, sides=40)
    if stage == 3:
        ring(0, 0, .40, 1.33, .07, P.brass, sides=40)
        for x, y, turn in around(8, 1.28, start=.5):
            box(x, y, 0, .26, .30, .92, P.stone, .04, turn, top=.8)
            ball(1.26 * math.cos(turn), 1.26 * math.sin(turn), 1.0, .10, P.brass)


def stakes():
    """A ring of logs round a core, held by two ropes."""
    for i, (x, y, _) in enumerate(around(18, 1.12)):
        post(x, y, 0, .215, TOP - .1 + .05 * (i % 2), (P.timber, P.timber_light)[i % 2], .19, 12)
    post(0, 0, 0, 1.08, TOP - .06, P.timber_dark, sides=28)
    ring(0, 0, .32, 1.30, .06, P.rope, sides=40)
    ring(0, 0, .82, 1.28, .06, P.rope, sides=40)


def courses(stage, rows=4, count=15):
    """Rings of thick blocks, each a little narrower than the one below."""
    dice = random.Random(stage)
    post(0, 0, 0, 1.18, TOP - .06, P.timber_dark, 1.0, 28)
    tall = (TOP - .06) / rows
    for row in range(rows):
        radius = 1.27 - .16 * row / rows
        wide = 2 * math.pi * radius / count * .95
        paint = P.cream if stage == 3 or row else P.stone
        for i in range(count):
            a = 2 * math.pi * (i + .5 * (row % 2) + dice.uniform(-.06, .06)) / count
            box(radius * .93 * math.cos(a), radius * .93 * math.sin(a), row * tall, .24, wide, tall * .96, paint, .04, a)


def floor(radius, paint):
    for i in range(9):
        across = (i - 4) * radius * 2 / 9
        half = math.sqrt(max(.04, radius ** 2 - (abs(across) + radius / 9 * .6) ** 2))
        box(across, 0, TOP - .08, radius * 2 / 9 * .96, 2 * half, .08, paint, .012)


def tower_level(stage, step):
    """A cloth on either side of the front, and at last a crown around the top."""
    if step == 3:
        for x, y, _ in around(20, 1.17):
            crystal(x, y, TOP - .06, .15, .36, P.gold)
        return
    a = math.radians(-45 + (-25, 25)[step - 1])   # the sign of a better level hides the right one
    reach = {1: 1.34, 2: 1.22, 3: 1.44}[stage]
    hung = group(reach * math.cos(a), reach * math.sin(a), TOP - .1, turn=a + math.pi / 2)
    hung.rotation_euler[0] = -.12 if stage == 2 else 0   # along the sloping courses
    round_beam((-.38, -.04, 0), (.38, -.04, 0), .05, P.brass, hung)
    hanging(P.teal, .62, .88, hung)


# --- Archer's lookout ---------------------------------------------------------------------------

LOOKOUT = (-.023, -.023, 137 / UP)


def lookout_ring(front):
    """Half of the railing with its shields: the archer stands between the halves."""
    x, y, z = LOOKOUT
    rail = z + (.38 if front else .62)
    angles = [TO_VIEWER + 2 * math.pi * (i + .5) / 12 for i in range(13)]

    def on_ring(angle, up, radius=.98):
        return x + radius * math.cos(angle), y + radius * math.sin(angle), up

    for i, (here, there) in enumerate(zip(angles, angles[1:])):
        if before_axis(here) != front:
            continue
        post(*on_ring(here, z - .12), .075, rail - z + .14, P.timber, sides=10)
        ball(*on_ring(here, rail + .05), .085, P.brass, detail=14)
        if front:
            post(*on_ring(here, TOP + .16), .09, z - TOP - .16, P.timber_dark, sides=10)
        if before_axis(there) != front:
            continue
        round_beam(on_ring(here, rail - .04), on_ring(there, rail - .04), .055, P.timber_light)
        if front:
            middle = (here + there) / 2
            shield = group(*on_ring(middle, z + .12, 1.02), turn=middle + math.pi / 2)
            disc(0, -.03, 0, .20, .07, P.brass, parent=shield)
            disc(0, -.06, 0, .155, .07, P.teal if i % 2 else P.white, parent=shield)
        else:
            round_beam(on_ring(here, z + .22), on_ring(there, z + .22), .04, P.timber_light)


def before_axis(angle):
    """Whether what stands at this angle lies between the tower's axis and the viewer."""
    return math.cos(angle - TO_VIEWER) > .01


def archer_back():
    x, y, z = LOOKOUT
    for a in np.linspace(math.pi / 4, math.pi * 5 / 4, 7):      # the rear half; the front has its own
        post(x + .8 * math.cos(a), y + .8 * math.sin(a), TOP, .09, z - TOP, P.timber_dark, sides=10)
    post(x, y, z - .17, 1.02, .12, P.timber, sides=32)
    for i in range(9):
        across = (i - 4) * .215
        half = math.sqrt(1 - (abs(across) + .05) ** 2)
        box(x + across * .7071, y + across * .7071, z - .06, .205, 2 * half, .06, P.timber_light, .012, math.pi / 4)
    lookout_ring(front=False)
    flag_pole(x - .95, y + .25, z)
    quiver(x + .10, y + .80, z)


def flag_pole(x, y, z):
    post(x, y, z, .05, 1.25, P.timber_dark, sides=10)
    ball(x, y, z + 1.3, .08, P.brass)
    box(x + .21, y + .21, z + .72, .56, .04, .48, P.teal, .015, math.pi / 4)


def quiver(x, y, z):
    post(x, y, z, .11, .38, P.leather, .14, 14)
    for i in range(4):
        a = i * 1.7
        px, py = x + .06 * math.cos(a), y + .06 * math.sin(a)
        post(px, py, z + .3, .014, .32, P.timber_light, sides=6)
        box(px, py, z + .52, .07, .02, .13, P.leaf, 0, turn=a)


# --- Coil ---------------------------------------------------------------------------------------

def coil():
    """Copper windings on white insulators, and sparks that leave the steel ball on top."""
    post(0, 0, TOP, .62, .14, P.iron, sides=28)
    for i in range(3):
        post(0, 0, TOP + .14 + .16 * i, .34 - .03 * i, .10, paint_of("CFF4F7", rough=.15, vary=0), .40 - .03 * i, 24)
    post(0, 0, TOP + .1, .17, 1.55, P.copper, .13, 20)
    for i in range(7):
        ring(0, 0, TOP + .66 + .125 * i, .27 - .016 * i, .055, P.copper)
    post(0, 0, 2.72, .2, .10, P.brass, .26, 20)
    middle, radius = Vector((0, 0, 3.155)), .36
    ball(*middle, radius, P.steel, detail=32)
    ring(*middle, radius + .005, .035, P.brass)

    blue = paint_of("9FE6FF", vary=0, glow=2.2)
    dice = random.Random(3)
    for i in range(5):
        a = 2 * math.pi * i / 5 + .4
        way = Vector((math.cos(a), math.sin(a), .35 * math.sin(3 * a))).normalized()
        points = [middle + way * radius]
        for _ in range(3):
            points.append(points[-1] + way * .10 + Vector([dice.uniform(-.07, .07) for _ in range(3)]))
        for start, end in zip(points, points[1:]):
            round_beam(start, end, .018, blue)


# --- Curse crystal ------------------------------------------------------------------------------

def curse_crystal():
    """Floats in its cradle, with a rune on either face that the viewer sees."""
    stone = group(0, 0, 3.37)
    green = paint_of("38D46A", rough=.2, vary=.05, glow=.16)
    double_crystal(((-1.12, .001), (-.42, .44), (.42, .44), (1.12, .001)), green, .035, stone)
    rune = paint_of("D8FF9A", vary=0, glow=1.0)
    strokes = (((-.09, .26), (.09, .26)), ((0, .26), (0, -.24)), ((0, .05), (.11, -.07)), ((0, -.24), (-.1, -.12)))
    for a in (-math.pi / 2, -math.pi / 6):
        face = group(.385 * math.cos(a), .385 * math.sin(a), 0, stone, a + math.pi / 2)
        for (x0, z0), (x1, z1) in strokes:
            beam((x0, -.005, z0), (x1, -.005, z1), .035, rune, face, 0)


def cradle(front):
    """Claws of dark iron round the floating crystal; the front ones carry chains."""
    iron = paint_of("4A4458", rough=.4, metal=.3, vary=.05)
    if not front:
        post(0, 0, TOP, .80, .10, iron, sides=28)
        post(0, 0, TOP + .06, .58, .07, paint_of("4CF07E", vary=0, glow=1.3), sides=28)
        ring(0, 0, TOP + .12, .68, .06, P.iron)
    for i in range(6):
        a = TO_VIEWER + 2 * math.pi * (i + .5) / 6
        if before_axis(a) != front:
            continue
        tall = .80 if front else 1.35
        points = [(r * math.cos(a), r * math.sin(a), TOP + h * tall) for r, h in ((.70, 0), (.93, .45), (.80, .95))]
        pipe(points, .085, iron)
        tip = Vector(points[-1])
        round_beam(tip, tip + Vector((-.20 * math.cos(a), -.20 * math.sin(a), .24)), .085, iron, top=.005)
        ball(*points[1], .115, P.brass, detail=14)
    if front:
        for side in (-1, 1):
            a = TO_VIEWER + side * math.pi / 6
            start = Vector((.93 * math.cos(a), .93 * math.sin(a), TOP + .30))
            for link in range(4):
                ring(start.x, start.y, start.z - .11 * link, .055, .02, P.steel,
                     lean=(math.pi / 2, 0), turn=link * math.pi / 2 + .6, sides=14)


# --- Turning heads ------------------------------------------------------------------------------
# Each looks towards -y and is turned k and a half steps to the viewer's left.

def turned(k):
    return group(turn=-math.radians((k + .5) * 22.5))


def turntable(head, radius, metal):
    post(0, 0, TOP, radius, .10, P.iron, sides=32, parent=head)
    ring(0, 0, TOP + .11, radius * .86, .05, metal, parent=head)


def beam_cannon(k):
    head = turned(k)
    turntable(head, .62, P.brass)
    level = TOP + .38
    for side in (-.40, .40):
        box(side, 0, TOP + .08, .13, .44, .42, P.copper, .04, parent=head, top=.9)
        disc(0, 0, 0, .14, .1, P.brass, parent=group(side * 1.18, 0, level, head, math.pi / 2))
    tube = group(0, 0, level, head)
    tube.rotation_euler[0] = .14
    barrel_of(tube, [(.20, -.55), (.27, -.52), (.27, -.05), (.33, -.02), (.33, .38), (.43, .44), (.43, .66), (.36, .68)],
              P.brass)
    for at, r in ((.12, .345), (-.28, .285)):
        barrel_of(tube, [(r, at - .04), (r, at + .04)], P.copper)
    lens = paint_of("FFF0A8", vary=0, glow=1.1)
    barrel_of(tube, [(.44, .50), (.455, .56), (.44, .62)], P.copper)
    barrel_of(tube, [(.36, .62), (.33, .71), (.2, .76), (.02, .78)], lens)
    ball(0, .60, 0, .13, P.violet, parent=tube)
    post(0, .15, .25, .05, .16, P.copper, sides=10, parent=tube)
    ball(0, .15, .45, .085, P.violet, parent=tube)


def barrel_of(parent, outline, paint):
    """A turned shape that lies along -y: (radius, distance towards the muzzle)."""
    return lathe(0, 0, 0, outline, paint, 32, parent, lean=(math.pi / 2, 0))


def mortar(k):
    head = turned(k)
    turntable(head, .88, P.brass)
    for side in (-.58, .58):
        box(side, 0, TOP + .08, .18, .95, .58, P.timber, .05, parent=head, top=.8)
        disc(0, 0, 0, .19, .16, P.brass, parent=group(side * 1.08, 0, TOP + .52, head, math.pi / 2))
    gun = group(0, 0, TOP + .50, head)
    gun.rotation_euler[0] = -math.radians(30)
    iron = paint_of("515A70", rough=.42, metal=.3, vary=0)
    barrel_of(gun, [(.05, -.62), (.28, -.56), (.43, -.34), (.46, 0), (.40, .7), (.41, 1.2), (.50, 1.5), (.54, 1.70),
                    (.52, 1.80), (.40, 1.80), (.37, 1.6)], iron)
    barrel_of(gun, [(.39, 1.72), (.38, 1.74)], P.dark)
    for at, r in ((-.10, .475), (.62, .425), (1.67, .565)):
        barrel_of(gun, [(r, at - .06), (r + .02, at), (r, at + .06)], P.brass)
    for side in (-.42, .42):
        ball(side, .55, TOP + .22, .15, P.dark, parent=head, detail=16)


def flame_head(k):
    head = turned(k)
    turntable(head, .66, P.copper)
    drum = group(0, .28, TOP + .48, head, math.pi / 2)
    barrel_of(drum, [(.18, -.52), (.34, -.46), (.34, .46), (.18, .52)], P.red)
    for at in (-.26, .26):
        barrel_of(drum, [(.36, at - .04), (.36, at + .04)], P.brass)
    neck = [(0, .1, TOP + .55), (0, -.5, TOP + .80), (0, -1.15, TOP + .52), (0, -1.5, TOP + .22)]
    pipe(neck, .13, P.copper, head)
    for t in (.25, .5, .75):
        where = Vector(neck[1]).lerp(Vector(neck[2]), t)
        crystal(where.x, where.y, where.z + .08, .075, .22, P.red, parent=head)
    dragon(group(0, -1.52, TOP + .20, head))


def dragon(face):
    """The nozzle: a brass dragon's head with an open mouth; the flame leaves two cells from the axis."""
    face.rotation_euler[0] = .12
    ball(0, -.05, .03, .23, P.brass, (.95, 1.25, .9), parent=face)
    box(0, -.30, .02, .27, .36, .13, P.brass, .05, parent=face, top=.85)
    box(0, -.27, -.16, .23, .30, .08, P.brass, .03, parent=face)
    box(0, -.26, -.08, .17, .34, .10, paint_of("FF8A2A", vary=0, glow=2.0), .02, parent=face)
    for side in (-1, 1):
        ball(side * .14, -.16, .17, .065, P.white, parent=face, detail=14)
        ball(side * .15, -.21, .18, .035, P.dark, parent=face, detail=10)
        crystal(side * .15, .10, .14, .07, .36, P.red, lean=(-.9, side * .3), parent=face)
        crystal(side * .10, -.44, .0, .03, .09, P.white, lean=(math.pi, 0), parent=face)


# --- Traps --------------------------------------------------------------------------------------

def tufts(count, seed, inner=.34, outer=.46):
    """Grass that half hides a trap."""
    dice = random.Random(seed)
    for _ in range(count):
        a, r = dice.uniform(0, 6.28), dice.uniform(inner, outer)
        for _ in range(3):
            x, y = r * math.cos(a) + dice.uniform(-.04, .04), r * math.sin(a) + dice.uniform(-.04, .04)
            post(x, y, 0, .035, dice.uniform(.14, .28), P.leaf if dice.random() < .6 else P.grass, .002, 6, 0,
                 lean=(dice.uniform(-.4, .4), dice.uniform(-.4, .4)))


def stun_trap():
    post(0, 0, 0, .37, .07, P.copper, .34, 24)
    ring(0, 0, .07, .31, .03, P.brass)
    for i in range(4):
        ring(0, 0, .10 + .065 * i, .17 - .015 * i, .03, P.steel, sides=24)
    post(0, 0, .34, .15, .05, P.copper, sides=20)
    blue = paint_of("8FE4FF", vary=0, glow=2.4)
    for a in (.3, 2.2, 3.6, 5.2):
        b = Vector((.22 * math.cos(a), .22 * math.sin(a), .38))
        c = b + Vector((.07 * math.cos(a + .8), .07 * math.sin(a + .8), .09))
        d = c + Vector((.08 * math.cos(a - .5), .08 * math.sin(a - .5), .05))
        round_beam(b, c, .018, blue)
        round_beam(c, d, .014, blue)
    tufts(11, 1)


def energy_trap():
    glyph = paint_of("B45CFF", vary=0, glow=1.6)
    for seed, (x, y, _) in enumerate(around(6, .33, start=.5)):
        boulder(x, y, -.03, .115, P.stone, .9, seed, bevel=.02)
        ball(x * 1.05, y * 1.05, .15, .035, glyph, detail=8)
    post(0, 0, 0, .24, .03, glyph, sides=20)
    black = paint_of("3A2F55", rough=.15, vary=.1, glow=.05)
    crystal(0, 0, 0, .14, .58, black)
    crystal(.10, -.03, 0, .075, .32, black, lean=(.1, .4))
    crystal(-.08, -.08, 0, .07, .28, black, lean=(.35, -.3))
    tufts(8, 2, .40, .47)


# --- The list -----------------------------------------------------------------------------------

FIRST, SECOND, THIRD = (f"canvas/buildings/Buildings{n}" for n in (1, 2, 3))


def standing(width, height, offset_x, offset_y):
    """How to look at a head that does not turn."""
    def look():
        new_scene(samples=14)
        camera(width, height, (offset_x, offset_y + 3 * HALF_CELL))
    return look


PICTURES = [(f"{FIRST}/tower_base_{stage}", building(3, 390, 300), lambda stage=stage: tower_base(stage))
            for stage in (1, 2, 3)]
PICTURES += [
    (f"{FIRST}/tower_archer_back", standing(300, 280, 150, 200), archer_back),
    (f"{FIRST}/tower_archer_front", standing(300, 280, 150, 200), lambda: lookout_ring(front=True)),
    (f"{FIRST}/tower_coil", standing(160, 260, 80, 170), coil),
    (f"{FIRST}/tower_curse_back", standing(200, 400, 100, 311), lambda: cradle(front=False)),
    (f"{FIRST}/tower_curse_crystal", standing(200, 400, 100, 311), curse_crystal),
    (f"{FIRST}/tower_curse_front", standing(200, 400, 100, 311), lambda: cradle(front=True)),
    (f"{THIRD}/stun_trap_1", building(1, 130, 118), stun_trap),
    (f"{THIRD}/energy_trap_1", building(1, 130, 118), energy_trap),
]
for k in range(8):
    PICTURES += [(f"{FIRST}/tower_beam_{k}", turning(220, 220, 110, 130), lambda k=k: beam_cannon(k)),
                 (f"{SECOND}/tower_mortar_{k}", turning(360, 300, 180, 200), lambda k=k: mortar(k)),
                 (f"{THIRD}/tower_flame_{k}", turning(400, 260, 200, 100), lambda k=k: flame_head(k))]

if __name__ == "__main__":
    make(PICTURES)
    make_levels(f"{FIRST}/tower_base", building(3, 390, 300), tower_base, tower_level)
    make_colours(f"{THIRD}/stun_trap", building(1, 130, 118), stun_trap, lambda white: ring(0, 0, .08, .33, .055, white))
    make_colours(f"{THIRD}/energy_trap", building(1, 130, 118), energy_trap, lambda white: ring(0, 0, .12, .33, .05, white))
