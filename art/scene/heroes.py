"""The two heroes: the explorer who throws light, and the engineer on the flying disc.

blender -b -P art/scene/heroes.py [-- Seeker]
"""
import os
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from people import *  # noqa: E402,F403

HERO = 2.0


def windswept(body, paint):
    """A wild crown, locks beside the face and a tail that flies behind her."""
    head = body.head
    ball(0, .06, .33, .315, paint, (1.02, .95, .92), 28, head)
    for s in (-1, 1):
        ball(s * .265, -.13, .25, .085, paint, (.8, .8, 2.0), 14, head, lean=(0, s * .16))
        ball(s * .14, -.235, .455, .085, paint, (1.5, .6, .8), 14, head, lean=(0, s * .45))
    tufts = ((-.20, -.05, -1.0, -.40, .38), (.20, -.05, 1.05, -.45, .34), (-.11, -.13, -.50, -.45, .38),
             (.13, -.13, .62, -.50, .42), (.01, -.10, .14, -.58, .45), (-.17, .10, -.85, -.95, .40), (.17, .10, .80, -1.0, .42),
             (.02, .12, -.05, -1.1, .46))
    for x, y, sideways, backwards, long in tufts:
        lathe(x, y, .48, [(.09, -.07), (.13, .04), (.10, .5 * long), (.004, long)], paint, 14, head, lean=(backwards, sideways))
    tail = body.joint("pony", head, 0, .33, .46)
    ball(0, .03, 0, .08, plain("EE5B40"), detail=14, parent=tail)
    lathe(0, .10, -.56, [(.01, 0), (.09, .16), (.135, .36), (.06, .55)], paint, 16, tail)


# --- Seeker -------------------------------------------------------------------------------------

def seeker():
    body = Figure(HERO, skin="F8C29A", coat="12A79C", legs="B98A58", boots="8A5230", gloves="8A5330", stern=False)
    mark = level_paint()
    open_coat(body, mark)
    ring(0, -.01, .42, .155, .075, mark, parent=body.chest).scale = (1.1, .95, 1)
    scarf = body.joint("scarf", body.chest, .08, .15, .42)    # its ends fly behind her
    ribbon(scarf, -.06, .50, .14, mark)
    ribbon(scarf, .07, .38, .14, mark)
    ball(0, 0, 0, .07, mark, parent=scarf, detail=12)

    windswept(body, plain("8C4F2A"))
    ring(0, .02, .47, .312, .026, P.leather, lean=(-.30, 0), parent=body.head)
    for s in (-1, 1):  # pushed up into the hair, or they would be a second pair of eyes
        eyeglass(body.head, s * .098, -.235, .575, -.75, .084, .08)

    for side, _ in SIDES:
        lathe(0, 0, -.20, [(.098, 0), (.125, .13), (.120, .16)], mark, 16, body.joints["elbow_" + side])
    glow = plain("4FCFE8", rough=.2, glow=.12)
    palm = group(0, -.02, -.11, body.joints["hand_r"])
    ball(0, 0, 0, .055, glow, parent=palm)
    body.extra("spark", ball(0, 0, -.05, .085, glow, parent=palm))
    body.extra("light", ball(0, 0, -.09, .15, glow, parent=palm))
    return body


def open_coat(body, hem):
    """Open in front over a pale shirt, with a belt, a pouch and a strap across the chest."""
    chest, coat = body.chest, plain("12A79C")
    tails = body.joint("tails", body.hips, z=-.02)
    lathe(0, .02, -.30, [(.29, .07), (.255, .16), (.205, .30)], coat, 24, tails).scale = (1, .92, 1)
    lathe(0, .02, -.26, [(.302, 0), (.295, .055)], hem, 24, tails).scale = (1, .92, 1)
    box(-.16, -.18, -.02, .13, .10, .13, P.leather, .03, parent=tails)
    ring(0, 0, -.02, .205, .035, P.leather, parent=chest).scale = (1, .86, 1)
    box(0, -.19, -.06, .10, .05, .09, P.brass, .02, parent=chest)
    ring(0, -.01, .17, .240, .026, P.leather, lean=(0, .70), parent=chest).scale = (1.05, .93, 1)
    box(0, -.175, .02, .15, .07, .34, plain("FFF0D0"), .03, parent=chest)


SEEKER_STANCE = dict(hips=(0, 0, -8), chest=(2, 0, 6), arm_r=(22, 16, 10), elbow_r=62, arm_l=(-6, 18, 0), elbow_l=24,
                     leg_r=(-10, 8, 0), leg_l=(12, 8, 0), knee_r=6, knee_l=6, tails=(-4, 0, 0), scarf=(-14, 0, 0), pony=(4, 0, 0))
SEEKER_ATTACK = {
    16: SEEKER_STANCE,
    15: with_(SEEKER_STANCE, chest=(4, 0, 6), head=(-3, 0, 4), arm_r=(25, 18, 10), rise=-.012, scarf=(-22, 0, 0)),
    14: with_(SEEKER_STANCE, chest=(-4, 0, -16), arm_r=(70, 12, 0), elbow_r=88, arm_l=(18, 26, 0), show=("spark",)),
    13: with_(SEEKER_STANCE, chest=(-9, 0, -30), head=(5, 0, 26), arm_r=(62, 40, -20), elbow_r=112, arm_l=(52, 22, 0),
              elbow_l=22, rise=-.03, scarf=(-4, 0, 0), show=("light",)),
    12: with_(SEEKER_STANCE, chest=(-12, 0, -38), head=(6, 0, 32), arm_r=(50, 52, -26), elbow_r=118, arm_l=(64, 16, 0),
              elbow_l=14, rise=-.05, ahead=-.05, show=("light",)),
    11: with_(SEEKER_STANCE, chest=(10, 0, 10), arm_r=(84, 6, 4), elbow_r=42, arm_l=(6, 26, 0), ahead=.06,
              leg_l=(30, 6, 0), leg_r=(-16, 6, 0), scarf=(-38, 0, 0), show=("light",)),
    10: with_(SEEKER_STANCE, chest=(14, 0, 20), head=(-10, 0, -15), arm_r=(126, 2, -2), elbow_r=2, arm_l=(-34, 26, 0),
              ahead=.13, rise=-.05, leg_l=(34, 6, 0), leg_r=(-18, 6, 0), knee_l=26, tails=(-14, 0, 0),
              scarf=(-55, 0, 0), show=("spark",)),
    9: with_(SEEKER_STANCE, chest=(12, 0, 20), head=(-8, 0, -14), arm_r=(92, 4, 10), elbow_r=14, arm_l=(-26, 24, 0),
             ahead=.10, rise=-.03, leg_l=(30, 6, 0), leg_r=(-16, 6, 0), knee_l=18, scarf=(-34, 0, 0)),
    8: with_(SEEKER_STANCE, chest=(6, 0, 10), arm_r=(52, 10, 8), elbow_r=44, ahead=.03, scarf=(-8, 0, 0)),
}


def seeker_pose(frame):
    """The walk is played backwards, so its first frame here is the last step."""
    if frame >= 8:
        return SEEKER_ATTACK[frame]
    walk = stride(7 - frame, swing=38, arms=30, lean=7, lift=.06)
    wave = 10 * math.sin(math.pi * frame / 2)
    return with_(walk, arm_r=(20 + .35 * walk["arm_r"][0], 14, 6), elbow_r=66, tails=(-8 + wave * .4, 0, 0), pony=(-16 + wave, 0, wave),
                 scarf=(-42 + wave, 0, wave))


# --- Ketheran -----------------------------------------------------------------------------------

def ketheran():
    """Stands on a brass disc; his rotor is a series of its own, drawn behind him."""
    body = Figure(HERO * .94, coat="2F5FA8", legs="4A3A48", boots="D09A3C", gloves="D09A3C", broad=1.12)
    body.root.location.z = .12
    mark = level_paint()
    post(0, 0, -.06, .52, .07, P.brass, .56, 40, parent=body.root)
    ring(0, 0, .0, .55, .035, P.copper, parent=body.root, sides=40)
    post(0, 0, .0, .40, .02, P.dark, sides=40, bevel=.01, parent=body.root)
    post(0, 0, .01, .34, .025, P.steel, sides=40, bevel=.01, parent=body.root)

    armour(body, mark)
    for side, s in SIDES:
        ball(0, 0, .03, .155, mark, (1.05, 1.05, .85), 20, body.joints["arm_" + side])
        lathe(0, 0, -.20, [(.100, 0), (.125, .13), (.118, .16)], P.steel, 16, body.joints["elbow_" + side])
        rocket_tubes(group(s * .37, .10, .47, body.chest))
    engineers_head(body.head)
    for side, s in SIDES:
        fire = group(s * .33, -.36, .52, body.chest)
        muzzle_flash(fire, .12)
        body.extra("fire_" + side, fire)

    bomb = group(0, -.03, -.17, body.joints["hand_r"])
    ball(0, 0, 0, .15, plain("B5613A"), parent=bomb)
    ring(0, 0, 0, .152, .02, P.rope, lean=(.5, .3), parent=bomb)
    ball(0, -.06, -.17, .075, flame(), (1, 1, 1.3), parent=bomb, detail=12)
    body.extra("bomb", bomb)
    return body


def armour(body, mark):
    """A breastplate with a lamp, a sash, and the tails of his coat."""
    chest = body.chest
    lathe(0, -.02, -.02, [(.22, 0), (.255, .12), (.25, .28), (.17, .40)], P.steel, 24, chest).scale = (1.12, .86, 1)
    disc(0, -.225, .19, .075, .05, plain("7BE6FF", glow=1.6), parent=chest)
    ring(0, 0, -.03, .235, .045, mark, parent=chest).scale = (1.1, .88, 1)
    box(.10, -.20, -.30, .12, .05, .28, mark, .02, lean=(0, .12), parent=chest)
    tails = body.joint("tails", body.hips, 0, .05, .02)
    for s in (-1, 1):
        box(s * .13, .14, -.44, .22, .05, .46, plain("2F5FA8"), .02, s * -.25, (.22, 0), .75, tails)


def rocket_tubes(rack):
    """Three tubes with a rocket in each; they sit on the trunk, above the shoulders."""
    for x, z in ((-.06, 0), (.06, 0), (0, .105)):
        lathe(x, .20, z, [(.064, 0), (.064, .40), (.07, .42), (.07, .47)], P.iron, 14, rack, lean=(math.pi / 2, 0))
        for y in (.17, -.24):
            ring(x, y, z, .062, .018, P.brass, lean=(math.pi / 2, 0), parent=rack, sides=18)
        ball(x, -.265, z, .05, P.red, (1, 1.3, 1), 12, rack)
    box(0, .0, -.09, .26, .26, .09, P.brass, .02, parent=rack)


def engineers_head(head):
    """A round helmet with a crest and goggles, a beard and a proud moustache."""
    lathe(0, .03, .37, [(.325, 0), (.32, .05), (.26, .18), (.12, .27), (.01, .29)], P.steel, 28, head)
    ring(0, .03, .39, .325, .03, P.brass, parent=head)
    box(0, .04, .56, .07, .40, .19, P.red, .04, lean=(-.05, 0), top=.75, parent=head)
    hair = plain("E4622A")
    for s in (-1, 1):
        ball(s * .085, -.295, .135, .055, hair, (1.5, .6, .65), 14, head, lean=(0, s * .35))
        ball(s * .12, -.20, .06, .12, hair, (.9, .7, 1), 16, head)
        eyeglass(head, s * .10, -.265, .53, -.5, .082, .07)
    ball(0, -.21, -.01, .15, hair, (1.0, .7, 1), 16, head)


HOVER = dict(arm_r=(8, 26, 0), arm_l=(8, 26, 0), elbow_r=40, elbow_l=40, leg_r=(8, 12, 0), leg_l=(-8, 12, 0), knee_r=14,
             knee_l=10, tails=(-22, 0, 0))
KETHERAN = {
    8: with_(HOVER, hips=(-8, 0, 0), chest=(-14, 0, 10), head=(12, 0, -6), arm_r=(30, 40, 0), arm_l=(30, 40, 0),
             elbow_r=70, elbow_l=70, rise=-.05, ahead=-.05, tails=(10, 0, 0), show=("fire_r",)),
    9: with_(HOVER, hips=(-5, 0, 0), chest=(-9, 0, -8), head=(8, 0, 6), arm_r=(24, 36, 0), arm_l=(24, 36, 0),
             elbow_r=60, elbow_l=60, rise=-.03, ahead=-.03, tails=(2, 0, 0), show=("fire_l",)),
    10: with_(HOVER, hips=(2, 0, 0), chest=(3, 0, 0), rise=-.01, tails=(-16, 0, 0)),
    11: with_(HOVER, chest=(-12, 0, -24), head=(8, 0, 18), arm_r=(160, -24, 0), elbow_r=10, arm_l=(46, 20, 0), rise=.01,
              show=("bomb",)),
    12: with_(HOVER, hips=(8, 0, 0), chest=(16, 0, 22), head=(-10, 0, -16), arm_r=(112, 4, 6), elbow_r=6,
              arm_l=(-30, 30, 0), ahead=.05, tails=(-44, 0, 0)),
    13: with_(HOVER, hips=(10, 0, 0), chest=(20, 0, 28), head=(-12, 0, -20), arm_r=(54, 2, 18), elbow_r=10,
              arm_l=(-34, 30, 0), ahead=.05, rise=-.03, tails=(-36, 0, 0)),
    14: with_(HOVER, hips=(4, 0, 0), chest=(8, 0, 12), arm_r=(28, 14, 6), elbow_r=30, tails=(-14, 0, 0)),
}


def ketheran_pose(frame):
    if frame >= 8:
        return KETHERAN[frame]
    wave = math.sin(2 * math.pi * frame / 8)
    late = math.sin(2 * math.pi * frame / 8 - 1)
    return with_(HOVER, hips=(3 + 2 * wave, 2 * late, 0), chest=(2 * late, 0, 0), arm_r=(8 + 5 * late, 26 + 4 * wave, 0),
                 arm_l=(8 + 5 * late, 26 + 4 * wave, 0), rise=.018 * wave, tails=(-24 + 12 * late, 6 * wave, 0))


def rotor(step):
    """Under the disc, seen from above in all directions: blades, blur and a blue glow."""
    hub = group(0, 0, -.06)
    glow = plain("7ADCFF", glow=1.8)
    ring(0, 0, 0, .80, .035, P.brass, parent=hub, sides=48)
    ring(0, 0, -.03, .72, .022, glow, parent=hub, sides=48)
    for i in range(5):
        blade = box(0, 0, 0, .16, .66, .02, P.copper if i else P.brass, .01, parent=hub, top=.9)
        for corner in blade.data.vertices:
            corner.co.y -= .42
        blade.rotation_euler = (0, .25, 2 * math.pi * (i + step / 7) / 5)
    post(0, 0, -.05, .30, .06, P.iron, sides=24, parent=hub)


if __name__ == "__main__":
    make_unit("canvas/heroes/Seeker", "Seeker", FIVE, 17, seeker, seeker_pose)
    make_unit("canvas/heroes/Ketheran", "Ketheran", FIVE, 15, ketheran, ketheran_pose)
    make([(f"canvas/heroes/Ketheran/Ketheran-Skate-{step}", turning(340, 300, 170, 205 - 3 * HALF_CELL),
           lambda step=step: rotor(step)) for step in range(7)])
