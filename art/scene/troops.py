"""The six troops. Each has a build function, a table of poses, and a row in the list at the end.

blender -b -P art/scene/troops.py [-- Ranger]
"""
import os
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from people import *  # noqa: E402,F403

FAIR = "F9C49E"


# --- Ranger: hooded archer ----------------------------------------------------------------------

def ranger():
    body = Figure(1.7, skin=FAIR, coat="5C9E3A", legs="7A5634", boots="5A3A28", gloves="8A5A34", ears=False, stern=False)
    chest, mark = body.chest, level_paint()
    red, deep = plain("DE4440"), plain("C2333B")  # seen from above he is all hood and cloak, and must not be green on grass
    hood(body.head, red, mark)
    lathe(0, .01, .30, [(.28, 0), (.23, .10), (.15, .17)], red, 24, chest).scale = (1, .9, 1)

    cloak = body.joint("cloak", chest, 0, .14, .38)
    lathe(0, .02, -.74, [(.30, 0), (.25, .36), (.17, .74)], deep, 20, cloak).scale = (1, .42, 1)
    ring(0, 0, -.03, .205, .035, P.leather, parent=chest).scale = (1, .86, 1)
    lathe(0, 0, -.17, [(.245, 0), (.20, .16)], plain("4C8F34"), 20, body.hips).scale = (1, .88, 1)

    quiver = group(.10, .25, .14, chest)
    quiver.rotation_euler = (-.2, .42, 0)
    post(0, 0, -.06, .085, .40, P.leather, .10, 14, parent=quiver)
    for i, vane in enumerate(("F4F4EA", "E2533F", "F4F4EA")):
        box(-.04 + .04 * i, .02 * (i % 2), .36, .045, .045, .14, plain(vane), .01, parent=quiver)
    ring(0, -.01, .17, .245, .032, mark, lean=(0, .70), parent=chest).scale = (1.05, .93, 1)
    for side, _ in SIDES:
        lathe(0, 0, -.19, [(.090, 0), (.106, .13)], mark, 16, body.joints["elbow_" + side])
    bow(body)
    return body


def hood(head, red, mark):
    """Pointed at the back, with a light edge round the face."""
    ball(0, .055, .30, .335, red, (1.02, .96, 1.02), 28, head)
    lathe(0, .16, .50, [(.20, 0), (.12, .12), (.02, .26)], red, 18, head, lean=(-.9, 0))
    ring(0, -.165, .30, .275, .045, mark, lean=(math.pi / 2 + .08, 0), parent=head).scale = (1.0, 1.08, 1)
    ball(0, -.075, .27, .27, plain(FAIR), (.96, .86, .94), 28, head)
    for s in (-1, 1):
        ball(s * .10, -.245, .43, .075, plain("D9823A"), (1.7, .6, .8), 14, head, lean=(0, s * .5))


def bow(body):
    """Lies across the hand; a drawn and a loose string take turns."""
    held = group(0, 0, -.04, body.joints["hand_l"])
    pipe([(0, .56, .17), (0, .40, .02), (0, .14, -.03), (0, -.14, -.03), (0, -.40, .02), (0, -.56, .17)], .032,
         plain("B8702F"), held)
    string = plain("FFFBEA", glow=.3)
    loose, drawn = group(parent=held), group(parent=held)
    round_beam((0, .56, .17), (0, -.56, .17), .010, string, loose)
    body.extra("loose", loose)
    for end in (.56, -.56):
        round_beam((0, end, .17), (0, 0, .46), .010, string, drawn)
    round_beam((0, 0, .46), (0, 0, -.16), .016, P.timber_light, drawn)
    crystal(0, 0, -.15, .045, .12, P.steel, lean=(math.pi, 0), parent=drawn)
    body.extra("drawn", drawn)


AIM = dict(hips=(0, 0, -24), chest=(0, 0, -42), head=(0, 0, 58), arm_l=(90, 0, -62), elbow_l=2,
           arm_r=(92, 0, -62), elbow_r=(0, 142, 0), leg_r=(-14, 14, 0), leg_l=(14, 14, 0), knee_r=8, knee_l=8,
           show=("drawn",))
RANGER_STAND = with_(STAND, arm_l=(12, 20, 0), elbow_l=18, hips=(0, 0, -8), head=(0, 0, 8), cloak=(-4, 0, 0), show=("loose",))
RANGER = {
    0: RANGER_STAND,
    9: with_(AIM, arm_r=(84, 0, 4), elbow_r=(4, 22, 0), arm_l=(78, 0, -56), chest=(3, 0, -30), head=(0, 0, 46),
             show=("loose",)),
    10: AIM,
    11: with_(AIM, arm_r=(92, 0, -86), elbow_r=(0, 96, 0), chest=(-4, 0, -46), cloak=(-16, 0, 0), show=("loose",)),
    12: with_(AIM, arm_r=(86, 0, -98), elbow_r=(0, 62, 0), chest=(-5, 0, -48), cloak=(-20, 0, 0), show=("loose",)),
    14: with_(AIM, arm_r=(50, 20, -40), elbow_r=(20, 40, 0), arm_l=(70, 4, -44), chest=(0, 0, -30), head=(0, 0, 40),
              cloak=(-8, 0, 0), show=("loose",)),
    16: with_(RANGER_STAND, arm_l=(30, 18, 0), elbow_l=24, chest=(0, 0, -8)),
}


def ranger_pose(frame):
    if 1 <= frame <= 8:
        walk = stride(frame - 1, swing=40, lean=10, lift=.06)
        return with_(walk, arm_l=(14 + .3 * walk["arm_l"][0], 18, 0), elbow_l=24,
                     cloak=(-26 + 9 * math.cos(math.pi * frame / 2), 0, 0), show=("loose",))
    return between(frame, RANGER)


# --- Grunt: brawler with steam gauntlets --------------------------------------------------------

def grunt():
    body = Figure(1.72, coat="F0A87C", skin="F0A87C", legs="4D5C8A", boots="4A3038", gloves="E0A13A", broad=1.42)
    chest, head, mark = body.chest, body.head, level_paint()
    head.scale = (.92, .92, .92)
    for side, s in SIDES:
        beam((s * .22, -.185, .36), (-s * .10, -.205, .0), .07, P.leather, chest)
        beam((s * .22, .17, .36), (-s * .10, .18, .0), .07, P.leather, chest)
        ball(0, 0, .04, .16, P.leather, parent=body.joints["arm_" + side])
    disc(0, -.225, .17, .07, .05, P.brass, parent=chest)
    ring(0, 0, -.04, .285, .05, P.leather, parent=chest).scale = (1.05, .78, 1)
    disc(0, -.235, -.04, .10, .07, mark, parent=chest)
    beard = plain("7A3B22")
    ball(0, -.16, .08, .20, beard, (1.15, .75, .8), 18, head)
    ball(0, -.285, .15, .065, beard, (1.9, .5, .6), 14, head)
    for side, s in SIDES:
        gauntlet(body, side, s, mark)
        ball(0, -.07, .0, .105, mark, (1, .7, 1), 14, body.joints["knee_" + side])
    return body


def gauntlet(body, side, s, mark):
    """A fist of metal, driven by steam that leaves it behind the elbow."""
    elbow, fist = body.joints["elbow_" + side], body.joints["hand_" + side]
    lathe(0, 0, -.22, [(.20, 0), (.21, .10), (.155, .25)], P.brass, 20, elbow)
    ring(0, 0, -.10, .205, .03, P.copper, parent=elbow)
    box(0, -.01, -.26, .37, .40, .32, mark, .09, parent=fist)
    for i in range(4):
        ball(-.125 + .083 * i, -.02, -.27, .055, P.brass, (1, 1.8, 1), 12, fist)
    pipe([(s * .14, .05, -.02), (s * .26, .12, .04), (s * .16, .16, .14)], .042, P.copper, elbow)
    steam = group(s * .14, .20, .16, elbow)
    for x, y, z, r in ((0, 0, 0, .10), (s * .05, .12, .07, .14), (s * .12, .27, .12, .17)):
        ball(x, y, z, r, plain("C4D2DE", rough=1), detail=14, parent=steam)
    body.extra("steam_" + side, steam)


FISTS = dict(arm_r=(16, 24, 6), arm_l=(16, 24, 6), elbow_r=38, elbow_l=38, leg_r=(0, 10, 0), leg_l=(0, 10, 0),
             knee_r=6, knee_l=6, chest=(5, 0, 0), head=(-15, 0, 0))
GRUNT = {
    0: FISTS,
    9: with_(FISTS, chest=(-8, -4, -22), head=(4, 0, 16), arm_r=(118, -8, 0), elbow_r=50, arm_l=(30, 30, 0), rise=-.02),
    10: with_(FISTS, hips=(-8, 0, -6), chest=(-16, -6, -26), head=(10, 0, 22), arm_r=(164, -20, 0), elbow_r=34,
              arm_l=(52, 26, 0), leg_l=(16, 10, 0), leg_r=(-12, 10, 0), rise=.03, show=("steam_r",)),
    11: with_(FISTS, hips=(10, 0, 0), chest=(10, 0, -4), arm_r=(142, -10, 0), elbow_r=20, arm_l=(10, 34, 0),
              leg_l=(30, 10, 0), leg_r=(-20, 10, 0), ahead=.05, show=("steam_r",)),
    12: with_(FISTS, hips=(28, 0, 4), chest=(22, 6, 10), head=(-22, 0, -6), arm_r=(92, 10, 0), elbow_r=8,
              arm_l=(-26, 36, 0), leg_l=(56, 12, 0), leg_r=(2, 12, 0), knee_l=54, knee_r=30, rise=-.08, ahead=.20,
              show=("steam_r",)),
    13: with_(FISTS, hips=(44, 0, 4), chest=(36, 8, 14), head=(-40, 0, -8), arm_r=(62, 8, 0), elbow_r=4,
              arm_l=(-40, 38, 0), leg_l=(88, 14, 0), leg_r=(16, 14, 0), knee_l=88, knee_r=52, rise=-.17, ahead=.34,
              show=("steam_r",)),
    14: with_(FISTS, hips=(42, 0, 4), chest=(34, 8, 13), head=(-34, 0, -8), arm_r=(60, 8, 0), elbow_r=8,
              arm_l=(-26, 36, 0), leg_l=(86, 14, 0), leg_r=(14, 14, 0), knee_l=86, knee_r=52, rise=-.17, ahead=.32),
    16: with_(FISTS, hips=(8, 0, 0), chest=(10, 0, 4), arm_r=(26, 22, 6), leg_l=(18, 10, 0), knee_l=16, ahead=.05,
              rise=-.02),
}


def grunt_pose(frame):
    if 1 <= frame <= 8:
        walk = stride(frame - 1, swing=32, arms=26, lean=12, lift=.05, elbows=32)
        roll = 7 * math.cos(2 * math.pi * (frame - 1) / 8)
        return with_(walk, chest=(8, roll, walk["chest"][2] * 1.3), head=(-22, 0, walk["head"][2]),
                     arm_r=(walk["arm_r"][0] + 8, 24, 6), arm_l=(walk["arm_l"][0] + 8, 24, 6))
    return between(frame, GRUNT)


# --- Blade: swordswoman -------------------------------------------------------------------------

def blade():
    body = Figure(1.68, coat="2F74D0", legs="EAD9B8", boots="34457F", gloves="8A5330", broad=.92, stern=False)
    mark = level_paint()
    for z, wide, tint in ((-.15, .285, "234A9E"), (-.09, .255, "2F74D0")):
        lathe(0, 0, z, [(wide, 0), (.20, .15)], plain(tint), 20, body.hips).scale = (1, .88, 1)
    ring(0, 0, -.02, .195, .055, mark, parent=body.chest).scale = (1, .88, 1)
    sash = body.joint("sash", body.chest, .08, .20, -.02)
    ribbon(sash, -.05, .50, .13, mark)
    ribbon(sash, .06, .38, .13, mark)
    red_hair(body)
    ball(.02, 0, .02, .145, mark, (1.05, 1.05, .85), 20, body.joints["arm_l"])
    ring(0, 0, -.04, .125, .02, P.brass, parent=body.joints["arm_l"])

    sword = group(0, -.02, -.01, body.joints["hand_r"])
    post(0, .10, 0, .03, .24, P.leather, sides=10, lean=(math.pi / 2, 0), parent=sword)
    disc(0, -.15, 0, .105, .05, mark, parent=sword)
    curved_blade(sword)
    body.extra("trail", blade_trail(body.root))
    return body


def red_hair(body):
    """Held by a brass band, with a tail that swings."""
    head, hair = body.head, plain("A63A24")
    ball(0, .06, .33, .318, hair, (1.02, .95, .95), 28, head)
    for s, across in ((-1, .17), (1, .10)):
        ball(s * across, -.225, .45, .10, hair, (1.5, .65, .85), 14, head, lean=(0, s * .55))
        ball(s * .270, -.125, .27, .080, hair, (.8, .8, 1.9), 14, head, lean=(0, s * .14))
    ring(0, .02, .42, .312, .026, P.brass, lean=(-.12, 0), parent=head)
    tail = body.joint("pony", head, 0, .30, .46)
    ball(0, .02, 0, .085, P.brass, parent=tail, detail=14)
    lathe(0, .06, -.52, [(.02, 0), (.10, .20), (.12, .38), (.05, .52)], hair, 16, tail)


def curved_blade(parent):
    """A broad sabre along -y that curves upwards."""
    mesh = bmesh.new()
    rows = []
    for t in np.linspace(0, 1, 12):
        along, lift = -.16 - .78 * t, .16 * t ** 2
        wide = .055 * (1 + .55 * t) * (1 if t < .86 else max(.05, (1 - t) / .14))
        rows.append([mesh.verts.new((0, along, lift - wide)), mesh.verts.new((.022, along, lift)),
                     mesh.verts.new((0, along, lift + wide)), mesh.verts.new((-.022, along, lift))])
    span(mesh, rows, closed=True)
    mesh.faces.new(rows[0])
    mesh.faces.new(list(reversed(rows[-1])))
    bmesh.ops.recalc_face_normals(mesh, faces=mesh.faces)
    return thing(mesh, plain("AFC4DE", rough=.3, metal=.2), parent=parent)


def blade_trail(parent):
    """The bright half circle of a cut, thinning towards its beginning."""
    mesh = bmesh.new()
    rows = []
    for t in np.linspace(0, 1, 26):
        a = math.radians(-205 + 190 * t)
        outer, inner = 1.12, 1.12 - .30 * t ** 1.3 - .01
        rise = .66 + .12 * math.sin(t * 2)
        rows.append([mesh.verts.new((r * math.cos(a), r * math.sin(a) * .95, rise)) for r in (inner, outer)])
    for one, other in zip(rows, rows[1:]):
        mesh.faces.new((one[0], one[1], other[1], other[0]))
    return thing(mesh, plain("9FE2FF", glow=.45), parent=parent)


READY = dict(arm_r=(0, 34, 0), elbow_r=66, hand_r=(0, 64, -46), arm_l=(0, 26, 0), elbow_l=58, hips=(0, 3, -6), head=(0, 3, 8),
             leg_r=(-4, 8, 0), leg_l=(8, 10, 0), knee_l=10, sash=(-6, 0, 0), pony=(-6, 0, 0))
BLADE = {
    0: READY,
    9: with_(READY, chest=(4, 0, -24), head=(0, 0, 20), arm_r=(70, 40, -20), elbow_r=70, rise=-.03),
    11: with_(READY, hips=(4, 0, -20), chest=(6, 0, -48), head=(-4, 0, 54), arm_r=(72, 0, -86), elbow_r=40, hand_r=-40,
              arm_l=(72, 0, 20), elbow_l=40, leg_l=(28, 10, 0), leg_r=(-24, 10, 0), knee_l=34, knee_r=14, rise=-.07,
              pony=(-14, 0, 0)),
    12: with_(READY, hips=(6, 0, -22), chest=(8, 0, -54), head=(-6, 0, 60), arm_r=(76, 0, -96), elbow_r=34, hand_r=-50,
              arm_l=(76, 0, 24), elbow_l=36, leg_l=(34, 10, 0), leg_r=(-28, 10, 0), knee_l=42, knee_r=16, rise=-.09,
              pony=(-10, 0, 0)),
    13: with_(READY, hips=(8, 0, 0), chest=(10, 0, -4), head=(-8, 0, 6), arm_r=(80, 0, -20), elbow_r=4, hand_r=-76,
              arm_l=(10, 40, 0), leg_l=(40, 10, 0), leg_r=(-32, 10, 0), knee_l=46, rise=-.09, ahead=.12,
              pony=(-40, 0, 20), sash=(-40, 0, 0), show=("trail",)),
    14: with_(READY, hips=(10, 0, 16), chest=(14, 0, 40), head=(-10, 0, -36), arm_r=(82, 0, 30), elbow_r=2, hand_r=-78,
              arm_l=(-20, 44, 0), leg_l=(46, 10, 0), leg_r=(-34, 10, 0), knee_l=52, rise=-.10, ahead=.16,
              pony=(-30, 0, 50), sash=(-50, 0, 20), show=("trail",)),
    15: with_(READY, hips=(8, 0, 18), chest=(12, 0, 46), head=(-8, 0, -44), arm_r=(64, 0, 44), elbow_r=18, hand_r=-50,
              arm_l=(-14, 40, 0), leg_l=(40, 10, 0), leg_r=(-30, 10, 0), knee_l=44, rise=-.08, ahead=.12,
              pony=(-12, 0, 20), sash=(-18, 0, 8)),
    16: with_(READY, chest=(3, 0, 4), head=(-2, 3, 3), rise=-.012, arm_l=(3, 28, 0)),
}


def blade_pose(frame):
    if 1 <= frame <= 8:
        walk = stride(frame - 1, swing=48, arms=34, lean=22, lift=.07, elbows=50)
        wave = 12 * math.cos(math.pi * frame / 2)
        level = with_(walk, arm_r=(-18 + .2 * walk["arm_r"][0], 30, 0), elbow_r=44, hand_r=(0, 0, 180))  # the sabre, behind her
        return with_(level, head=(-18, 0, 4),
                     sash=(-56 + wave, 0, wave), pony=(-48 + wave, 0, 0), rise=walk["rise"] - .05)
    return between(frame, BLADE)


# --- Valkyrie: winged lancer --------------------------------------------------------------------

def valkyrie():
    body = Figure(1.7, skin=FAIR, coat="F4EBDD", legs="D8E0EC", boots="C98A2E", gloves="1FA8A0", broad=.94, stern=False)
    chest, mark, hair = body.chest, level_paint(), plain("FFD35A")
    lathe(0, -.01, -.02, [(.20, 0), (.235, .14), (.225, .30), (.14, .42)], P.brass, 24, chest).scale = (1, .86, 1)
    disc(0, -.215, .20, .065, .05, plain("7BE6FF", glow=1.5), parent=chest)
    for i in range(7):  # the plates of her skirt
        a = 2 * math.pi * i / 7 + math.pi / 2
        box(.19 * math.cos(a), .17 * math.sin(a), -.25, .175, .05, .28, mark, .025, a + math.pi / 2, top=.8, parent=body.hips)
    plumed_helmet(body, hair, mark)
    for side, s in SIDES:
        helmet_wing(body.head, s)
        ball(s * .13, -.235, .43, .085, hair, (1.6, .6, .8), 14, body.head, lean=(0, s * .5))
        for i in range(5):  # the braids
            ball(s * (.20 + .012 * (i % 2)), -.17 - .02 * min(i, 3), .40 - .085 * i, .062, hair, (1.15, 1, .9), 12, chest)
        ball(s * .205, -.225, -.02, .040, plain("1FA8A0"), detail=12, parent=chest)
        wing(body, side, s, mark)
    lightning_lance(body)
    return body


def plumed_helmet(body, hair, mark):
    head = body.head
    ball(0, .07, .31, .315, hair, (1.02, .95, 1), 28, head)
    lathe(0, .14, -.16, [(.10, 0), (.20, .20), (.24, .44)], hair, 18, head).scale = (1, .7, 1)
    lathe(0, .04, .43, [(.322, 0), (.29, .10), (.17, .20), (.01, .24)], P.brass, 28, head)
    ring(0, .04, .44, .322, .028, P.copper, parent=head)
    plume = body.joint("plume", head, 0, .07, .63)
    for i in range(5):
        ball(0, .07 * i - .08, .09 - .011 * i * i, .085, mark, (.55, 1, 1.5), 14, plume)


def helmet_wing(head, s):
    for i, long in enumerate((.17, .14, .10)):
        joint = group(s * .325, .04 + .02 * i, .47, head)
        joint.rotation_euler = (-.25 - .5 * i, s * .28, 0)
        ball(0, 0, long * .8, long, P.white, (.22, .34, 1.1), 14, joint)


def lightning_lance(body):
    lance, along = group(0, 0, 0, body.joints["hand_r"]), (math.pi / 2, 0)
    post(0, .55, 0, .035, 1.35, P.timber_dark, sides=12, lean=along, parent=lance)
    lathe(0, -.30, 0, [(.13, 0), (.09, .10), (.04, .16)], P.brass, 18, lance, along)
    lathe(0, -.78, 0, [(.06, 0), (.10, .08), (.001, .36)], plain("7FE3FF", glow=.35), 10, lance, along)
    sparks, blue = group(0, -1.05, 0, lance), plain("8FEAFF", glow=.9)
    for i in range(5):
        way = 2 * math.pi * i / 5
        bend = Vector((.15 * math.cos(way), .05, .15 * math.sin(way)))
        round_beam((0, 0, 0), bend, .018, blue, sparks)
        round_beam(bend, bend + Vector((.10 * math.cos(way + 1), -.05, .10 * math.sin(way + 1))), .014, blue, sparks)
    ball(0, 0, 0, .075, plain("F2FEFF", glow=1), parent=sparks, detail=12)
    body.extra("sparks", sparks)


def wing(body, side, s, mark):
    """Two rows of feathers on a joint: long ones whose tips carry the level's colour, and pale ones that cover them."""
    root = body.joint("wing_" + side, body.chest, s * .09, .19, .33)
    ball(0, 0, 0, .09, P.copper, parent=root)
    round_beam((0, 0, 0), (s * .48, .10, .22), .05, P.copper, root)
    for i in range(6):
        t = i / 5
        joint = group(s * (.10 + .40 * t), .03 + .09 * t, .05 + .17 * t, root)
        joint.rotation_euler = (0, math.atan2(s * (.30 + .75 * t), -.75 + .62 * t), 0)
        long = .54 + .28 * t
        feather(joint, long, .10, .03, P.brass)
        feather(joint, long, .105, .045, mark, first=.70)
        feather(joint, .52 * long, .095, .06, plain("FFE9B4"))


def feather(joint, long, wide, thick, paint, first=0.0):
    """A blade with a round end; `first` leaves out as much of its root."""
    there = [first + (1 - first) * math.sin(math.pi * i / 20) for i in range(11)]
    half = [wide * min(1, .5 + t) * max(0, 1 - max(0, (t - .6) / .4) ** 2.2) ** .5 for t in there]
    right = [(w, long * t) for w, t in zip(half, there)]
    blade = slab(right + [(-x, y) for x, y in reversed(right[:-1])], -thick / 2, thick, paint, .008, parent=joint)
    blade.rotation_euler = (math.pi / 2, 0, 0)


def beat(phase):
    """The wings at a moment of the beat: positive angles lift them."""
    lift = 34 * math.sin(phase)
    return dict(wing_r=(10, lift, 14), wing_l=(10, lift, 14))


HOVERING = dict(arm_r=(16, 44, 0), elbow_r=58, arm_l=(6, 30, 0), elbow_l=34, leg_r=(-8, 5, 0), leg_l=(10, 5, 0), knee_r=26,
                knee_l=34, hand_r=(-34, 0, 0))
LEVEL = with_(HOVERING, chest=(8, 0, -16), head=(-4, 0, 14), arm_r=(40, 8, 0), elbow_r=50, hand_r=-80, arm_l=(70, 4, 20), elbow_l=40)
VALKYRIE = {
    9: with_(LEVEL, hips=(4, 0, 0), show=("sparks",)),
    10: with_(LEVEL, hips=(8, 0, -4), chest=(12, 0, -26), arm_r=(20, 12, 0), elbow_r=72, hand_r=-84, show=("sparks",)),
    11: with_(LEVEL, hips=(12, 0, 8), chest=(14, 0, 18), head=(-12, 0, -14), arm_r=(66, 2, 6), elbow_r=18, hand_r=-80, ahead=.10,
              show=("sparks",)),
    12: with_(LEVEL, hips=(-12, 0, 0), chest=(-10, 0, 6), head=(12, 0, 0), arm_r=(30, 40, 0), elbow_r=52, hand_r=-56, ahead=-.08,
              rise=-.03),
    14: with_(LEVEL, hips=(-5, 0, 0), chest=(-2, 0, -6), ahead=-.04),
    16: HOVERING,
}


def valkyrie_pose(frame):
    phase = 2 * math.pi * frame / 8
    if frame <= 8:
        fly = with_(HOVERING, hips=(0 if frame == 0 else 14, 0, 0), head=(0 if frame == 0 else -10, 0, 0),
                    rise=.04 * math.sin(phase - 2), leg_r=(-12 + 5 * math.sin(phase), 5, 0), plume=(-8 * math.sin(phase), 0, 0))
        return {**fly, **beat(phase)}
    return {**between(frame, VALKYRIE), **beat(2 * math.pi * (frame - 9) / 8)}


# --- Doc: field medic ---------------------------------------------------------------------------

def doc():
    body = Figure(1.62, coat="FBFAF4", legs="E3E0D6", boots="E4E8F0", gloves="5FC7B8", stern=False)
    chest, head, hips = body.chest, body.head, body.hips
    white, mint, green, mark = plain("FBFAF4"), plain("5FC7B8"), plain("3DBE63", glow=.15), level_paint()
    lathe(0, .02, -.32, [(.29, 0), (.25, .16), (.20, .34)], white, 24, hips).scale = (1, .92, 1)
    ring(0, 0, -.03, .205, .035, mint, parent=chest).scale = (1, .86, 1)
    green_cross(chest, -.20, .20, .17, .06)
    lathe(0, .02, -.33, [(.298, 0), (.290, .055)], mint, 24, hips).scale = (1, .92, 1)
    ball(0, .06, .31, .315, plain("C9C3B8"), (1.03, .95, .95), 28, head)
    lathe(0, .05, .49, [(.255, 0), (.275, .12), (.24, .20), (.02, .23)], white, 24, head)
    ring(0, .05, .50, .258, .03, mint, parent=head)
    green_cross(head, -.225, .61, .12, .045)
    for s in (-1, 1):
        ring(s * .115, -.295, .28, .075, .014, P.brass, lean=(math.pi / 2, 0), parent=head, sides=20)
    ball(0, -.285, .14, .06, plain("E9E5DC"), (1.9, .5, .6), 14, head)

    tank = group(0, .30, .14, chest)
    lathe(0, 0, -.20, [(.12, 0), (.155, .05), (.155, .42), (.10, .52), (.04, .56)], P.brass, 20, tank)
    for z in (-.10, .15):
        post(0, 0, z, .163, .06, mark, sides=20, parent=tank)
    ball(0, 0, .40, .05, green, parent=tank, detail=12)
    post(0, 0, -.12, .097, .09, mark, sides=16, parent=body.joints["arm_l"])
    for side, _ in SIDES:
        knee = body.joints["knee_" + side]
        post(0, 0, -.20, .100, .21, mark, .103, 16, parent=knee)
        ball(0, -.055, -.215, .118, mark, (.92, 1.45, .68), 18, knee)
    sprayer(body)
    return body


def green_cross(parent, y, middle, long, thick):
    for wide, tall in ((thick, long), (long, thick)):
        box(0, y, middle - tall / 2, wide, .05, tall, plain("3DBE63", glow=.15), .01, parent=parent)


def sprayer(body):
    lance, along, remedy = group(0, 0, 0, body.joints["hand_r"]), (math.pi / 2, 0), plain("5BE884", glow=.5)
    post(0, .32, 0, .035, .88, P.copper, sides=12, lean=along, parent=lance)
    post(0, .16, 0, .055, .24, P.timber_dark, sides=12, lean=along, parent=lance)
    lathe(0, -.52, 0, [(.04, 0), (.085, .10), (.075, .12)], P.brass, 16, lance, along)
    body.extra("mist", ball(0, -.68, 0, .075, remedy, parent=lance, detail=14))
    body.extra("drop", ball(0, -.63, -.09, .035, remedy, parent=lance, detail=10))


CALM = with_(STAND, arm_r=(14, 40, 0), elbow_r=56, hand_r=-14, arm_l=(4, 18, 0))
SPRAY = dict(hips=(3, 0, 0), chest=(6, 0, -2), head=(-4, 0, 4), arm_r=(80, 6, 10), elbow_r=22, hand_r=-82, arm_l=(66, 0, 30),
             elbow_l=30, leg_r=(-16, 8, 0), leg_l=(16, 8, 0), knee_l=12)
DOC = {
    8: with_(CALM, arm_r=(48, 10, 6), elbow_r=48, hand_r=-30),
    10: with_(SPRAY, show=("mist",)),
    11: with_(SPRAY, chest=(4, 0, -2), arm_r=(78, 6, 10), elbow_r=26, rise=-.012, show=("mist",)),
    12: with_(SPRAY, chest=(3, 0, 0), arm_r=(52, 8, 8), elbow_r=20, hand_r=-84, show=("drop",)),
    13: with_(CALM, chest=(5, 0, 0), arm_r=(30, 10, 6), elbow_r=40, hand_r=-76, head=(6, 0, 0), show=("drop",)),
    14: with_(CALM, arm_r=(32, 12, 4), hand_r=-26, rise=-.015),
    15: CALM,
    16: with_(CALM, chest=(2, 0, 0), head=(-2, 0, 24), rise=-.012),
}


def doc_pose(frame):
    """The walk is played backwards, as for the explorer."""
    if frame <= 7:
        walk = stride(7 - frame, swing=42, arms=18, lean=9, lift=.05)
        return with_(walk, arm_r=(18, 34, 0), elbow_r=62, hand_r=-30)
    return between(frame, DOC)


# --- Rocketeer: gunner with a three-barrelled mortar --------------------------------------------

def rocketeer():
    body = Figure(1.55, coat="D8632E", legs="5A6478", boots="6A432C", gloves="7A4A2C", broad=1.22, stern=False)
    chest, head, mark = body.chest, body.head, level_paint()
    lathe(0, 0, -.14, [(.275, 0), (.24, .18)], plain("B54A22"), 20, body.hips).scale = (1.1, .9, 1)
    ring(0, 0, -.03, .245, .045, P.leather, parent=chest).scale = (1.05, .84, 1)
    beam((.20, -.16, .34), (-.17, -.19, .02), .07, P.leather, chest)
    for i in range(3):  # cartridges on the belt across his chest
        post(.13 - .11 * i, -.235 - .005 * i, .20 - .10 * i, .032, .09, P.brass, .02, 10, parent=chest)
    hair = plain("4A2B1E")
    ball(0, .06, .29, .312, hair, (1.02, .95, .98), 28, head)
    lathe(0, .05, .455, [(.365, -.02), (.375, .01), (.318, .03), (.30, .11), (.19, .21), (.01, .25)], P.iron, 28, head)
    ring(0, .05, .50, .315, .036, mark, parent=head)
    for s in (-1, 1):
        ball(s * .07, -.295, .155, .050, hair, (1.5, .6, .7), 14, head, lean=(0, s * .35))
    mortar(body, mark)
    return body


def mortar(body, mark):
    """Stands on the ground to his left and before him; only its cradle tilts."""
    mount = group(.53, -.16, 0, body.root)
    mount.scale = (1.2, 1.2, 1.2)
    for x, y in ((-.24, -.22), (.24, -.22), (0, .30)):
        beam((0, 0, .30), (x, y, 0), .08, P.timber, mount)
    post(0, 0, .24, .13, .13, P.brass, sides=18, parent=mount)
    cradle = body.joint("mortar", mount, z=.42)
    for i, x in enumerate((-.155, 0, .155)):
        tube = body.joint(f"barrel{i}", cradle, x)
        lathe(0, .10, 0, [(.055, -.22), (.088, -.16), (.082, .28), (.105, .36), (.105, .42), (.07, .42)], P.iron, 18, tube,
              lean=(math.pi / 2, 0))
        for y, r in ((-.12, .095), (-.30, .112)):
            ring(0, y, 0, r, .024, P.brass, lean=(math.pi / 2, 0), parent=tube)
        disc(0, -.315, 0, .068, .02, P.dark, parent=tube)
        flash = group(0, -.43, 0, tube)
        muzzle_flash(flash, .12)
        body.extra(f"flash{i}", flash)
    box(0, -.02, -.20, .62, .06, .34, mark, .03, lean=(-.1, 0), parent=cradle)
    lever = group(-.32, .08, .0, cradle)
    round_beam((0, 0, 0), (0, .24, .14), .025, P.timber_dark, lever)
    ball(0, .26, .16, .045, P.red, parent=lever, detail=12)


MANNING = dict(hips=(4, 0, -14), chest=(8, 0, -12), head=(-4, 0, 16), arm_l=(52, 18, -8), elbow_l=30, arm_r=(8, 20, 0),
               elbow_r=40, leg_r=(-14, 10, 0), leg_l=(16, 10, 0), knee_l=16, knee_r=8, mortar=(-42, 0, 0))
ROCKETEER = {
    0: MANNING,
    1: with_(MANNING, mortar=(-8, 0, 0), chest=(16, 0, -20), arm_l=(60, 12, -8)),
    3: with_(MANNING, mortar=(-20, 0, 0), chest=(22, 0, -20), arm_l=(40, 14, -8), arm_r=(50, 6, 24), elbow_r=60, rise=-.05),
    5: with_(MANNING, mortar=(-36, 0, 0), chest=(10, 0, -14), arm_l=(66, 12, -8), arm_r=(30, 10, 10), elbow_r=70),
    7: with_(MANNING, mortar=(-42, 0, 0), chest=(-2, 0, -26), head=(0, 0, 24), arm_r=(110, 10, 30), elbow_r=46, rise=.02),
    8: with_(MANNING, mortar=(-42, 0, 0), chest=(12, 0, 6), head=(4, 0, 0), arm_r=(84, 0, 40), elbow_r=26),
    10: with_(MANNING, chest=(14, 0, -10), arm_r=(120, 20, 30), elbow_r=110, rise=-.05),
    11: with_(MANNING, chest=(15, 0, -10), head=(8, 0, 10), arm_r=(124, 20, 34), elbow_r=112, rise=-.06),
    12: with_(MANNING, chest=(4, 0, -8), head=(-8, 0, 18), arm_r=(80, 26, 20), elbow_r=90),
    13: MANNING,
    14: with_(MANNING, hips=(-5, 0, -14), chest=(-3, 0, -12), head=(12, 0, 14), arm_r=(60, 30, 10), elbow_r=100, ahead=-.04,
              barrel1=(0, 0, 0), show=("flash1",)),
    15: with_(MANNING, mortar=(-48, 0, 0), chest=(6, 0, -12), arm_r=(100, 10, 30), elbow_r=118, head=(6, 0, 10)),
    16: with_(MANNING, mortar=(-40, 0, 0), chest=(4, 0, -8), arm_r=(112, 6, 36), elbow_r=112, head=(-2, 0, 20)),
}


def rocketeer_pose(frame):
    return between(frame, ROCKETEER)


# --- The list -----------------------------------------------------------------------------------

TROOPS = (
    ("Ranger", ranger, ranger_pose, {}),
    ("Grunt", grunt, grunt_pose, {}),
    ("Blade", blade, blade_pose, {}),
    ("Valkyrie", valkyrie, valkyrie_pose, {}),
    ("Doc", doc, doc_pose, dict(canvas=(276, 300), ground=(138, 210))),
    ("Rocketeer", rocketeer, rocketeer_pose, {}),
)

if __name__ == "__main__":
    for name, build, pose, looks in TROOPS:
        make_unit(f"canvas/troops/{name}", name, THREE, 17, build, pose, **looks)
