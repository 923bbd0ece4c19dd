"""Everybody who has a portrait. Each function dresses one person and returns the figure."""
import math

import bmesh
from mathutils import Vector

from figures import (
    crystal,
    P,
    Person,
    ball,
    beam,
    box,
    cape,
    cloth,
    coat_skirt,
    group,
    held,
    lathe,
    limb,
    pauldron,
    pipe,
    post,
    ring,
    round_beam,
    scarf,
    slab,
    smooth_line,
    thing,
    wrap,
)

LIGHT, TAN, BROWN, ROSY = "FFD2AC", "EDB083", "B97850", "FFC3A0"


def belt(person, paint, low=0.1, high=0.22, buckle=True):
    wrap(person, paint, -270, 90, low, high, puff=0.035, thick=0.03)
    if buckle:
        box(0, -0.205 * person.wide, 0.02, 0.11, 0.04, 0.1, P.brass, 0.015, parent=person.trunk)


# ---- Heroes ---------------------------------------------------------------------------------------------


def explorer(pose=None, wind=1):
    """Hero 1: goggles, a teal coat, light in the palm."""
    p = Person(
        {
            "hips": (0.05, 0, 0.83),
            "chest": (-0.02, -0.03, 1.19),
            "head": (-0.03, -0.05, 1.67),
            "left shoulder": (-0.28, 0, 1.24),
            "left elbow": (-0.46, -0.10, 1.09),
            "left hand": (-0.50, -0.30, 1.36),
            "right shoulder": (0.24, 0, 1.31),
            "right elbow": (0.55, 0.04, 1.10),
            "right hand": (0.30, -0.14, 0.93),
            "left knee": (-0.15, -0.10, 0.47),
            "left foot": (-0.21, -0.12, 0.1),
            "right knee": (0.15, -0.05, 0.47),
            "right foot": (0.12, 0.02, 0.1),
            **(pose or {}),
        },
        LIGHT,
    )
    coat, shirt, dark = cloth("17ADA1"), cloth("FFF0D0"), cloth("0D7F80")
    p.legs(cloth("C79A63"), cloth("7A4A2E"), cuff=P.brass)
    p.torso(coat)
    wrap(p, shirt, -120, -60, 0.0, 0.97, puff=0.012)
    for start, end in ((-137, -114), (-66, -43)):
        wrap(p, dark, start, end, 0.2, 0.97, puff=0.026)
    belt(p, P.leather)
    p.arms(coat, cloth("8A5330"), cuff=P.brass)
    coat_skirt(p, coat, 0.46, trim=P.brass)
    p.face(turn=10, tilt=-4, eyes="3C86C8", brows="5B3520", mood="laugh", lashes=True, jaw=0.92)
    windswept(p, cloth("8C4F2A"), wind)
    p.goggles()
    scarf(p, cloth("EE5B40"))
    return p


def windswept(p, paint, wind):
    """Short locks round the face, a wild crown, and a tail that the wind has taken."""
    p.hair(paint, [], back=0.05)
    p.parted(paint, 0.03)
    for x, turn, long in (
        (-0.21, -0.9, 0.5),
        (0.22, 0.8, 0.55),
        (-0.1, -0.55, 0.75),
        (0.12, 0.7, 0.8),
        (0.0, -0.1, 0.95),
    ):
        p.lock(
            [
                (x, -0.24, 0.24),
                (x + 0.06 * turn, -0.22, 0.3 + 0.06 * long),
                (x + 0.22 * turn, -0.08, 0.34 + 0.1 * long),
                (x + 0.40 * turn, 0.0, 0.34 + 0.26 * long),
            ],
            0.1,
            paint,
        )
    tail = [(0.06, 0.24, 0.02), (0.16, 0.42, 0.0), (0.26, 0.58, -0.12), (0.32, 0.7, -0.3), (0.44, 0.84, -0.42)]
    p.lock([(wind * x, y, z) for x, y, z in tail], 0.12, paint)
    ring(wind * 0.12, 0.35, 0.01, 0.08, 0.032, cloth("EE5B40"), parent=p.head, lean=(0, math.radians(80 * wind)))


def queen():
    """Hero 2: silver armour, violet cloak, crystal staff."""
    p = Person(
        {
            "left elbow": (-0.45, -0.06, 1.03),
            "left hand": (-0.52, -0.2, 1.14),
            "right elbow": (0.44, 0.0, 1.03),
            "right hand": (0.24, -0.16, 0.93),
            "left foot": (-0.14, 0, 0.1),
            "right foot": (0.16, 0, 0.1),
            "left knee": (-0.13, -0.05, 0.46),
            "right knee": (0.13, -0.05, 0.46),
        },
        LIGHT,
    )
    silver, gown = cloth("DCE6F2", rough=0.3, metal=0.35), cloth("7C47C4")
    p.legs(silver, silver)
    p.torso(silver, waist=0.155, chest=0.24)
    coat_skirt(p, gown, 0.66, flare=0.36, gap=16, trim=P.brass, waist=0.17)
    wrap(p, P.brass, -270, 90, 0.1, 0.2, waist=0.155, chest=0.24, puff=0.03)
    wrap(p, P.brass, -105, -75, 0.3, 0.9, waist=0.155, chest=0.24, puff=0.02)
    p.arms(silver, silver, radius=0.07, cuff=silver)
    for side in ("left", "right"):
        pauldron(p, side, silver, 0.13, P.brass)
    cape(p, cloth("8E4FD6"), 1.08, 0.5, P.brass)
    p.face(turn=-8, nod=-4, eyes="7A4CC0", brows="A87838", mood="calm", lashes=True, jaw=0.9)
    gold = cloth("F5C765")
    p.hair(gold, [], back=0.75)
    p.parted(gold)
    for way in (-1, 1):
        pipe(
            [(way * 0.31, -0.08, 0.05), (way * 0.37, -0.1, -0.18), (way * 0.32, -0.13, -0.42)],
            0.06,
            gold,
            parent=p.head,
        )
    crown = lathe(0, 0.03, 0.27, [(0.22, 0), (0.235, 0.05), (0.225, 0.07)], P.brass, parent=p.head)
    for i in range(9):
        a = math.radians(i * 40 - 90)
        post(
            0.225 * math.cos(a), 0.225 * math.sin(a), 0.05, 0.045, 0.13 if i else 0.2, P.brass, top=0.004, parent=crown
        )
    ball(0, -0.25, 0.055, 0.04, P.violet, parent=crown)
    staff = held(p, "left", (-0.05, -0.05, 1))
    post(0, 0, -1.12, 0.028, 1.78, P.steel, parent=staff)
    for z in (0.3, 0.62):
        ball(0, 0, z, 0.05, P.brass, (1, 1, 0.7), parent=staff)
    crystal(0, 0, 0.66, 0.1, 0.34, P.violet, parent=staff)
    for a in (0, 120, 240):
        pipe(
            [
                (0, 0, 0.62),
                (0.12 * math.cos(math.radians(a)), 0.12 * math.sin(math.radians(a)), 0.7),
                (0.1 * math.cos(math.radians(a)), 0.1 * math.sin(math.radians(a)), 0.86),
            ],
            0.017,
            P.brass,
            parent=staff,
        )
    return p


def pistol(joint, paint=None):
    post(0, 0, 0.02, 0.038, 0.3, P.brass, top=0.045, parent=joint)
    ring(0, 0, 0.31, 0.043, 0.016, P.brass, parent=joint)
    box(0, 0.01, -0.08, 0.075, 0.1, 0.17, paint or P.timber, 0.025, parent=joint)
    ball(0, 0.05, 0.04, 0.035, P.steel, parent=joint)


def smuggler():
    """Hero 3: feathered hat, long coat, two pistols, a grin."""
    p = Person(
        {
            "left elbow": (-0.47, -0.04, 1.05),
            "left hand": (-0.44, -0.2, 1.32),
            "right elbow": (0.46, -0.02, 1.04),
            "right hand": (0.4, -0.3, 1.0),
            "right foot": (0.25, -0.08, 0.1),
            "right knee": (0.22, -0.05, 0.46),
        },
        TAN,
    )
    coat = cloth("A43B3B")
    p.legs(cloth("4B4658"), cloth("5A3626"), cuff=cloth("8A5330"), tall=0.3)
    p.torso(coat)
    wrap(p, cloth("FFF3DA"), -122, -58, 0, 0.97, puff=0.012)
    for start, end in ((-140, -114), (-66, -40)):
        wrap(p, P.brass, start, end, 0.15, 0.97, puff=0.026)
    belt(p, cloth("5A3626"))
    p.arms(coat, cuff=P.brass)
    coat_skirt(p, coat, 0.6, flare=0.34, trim=P.brass)
    p.face(turn=-12, tilt=5, eyes="3E8F5A", brows="2E2320", mood="grin")
    dark = cloth("35262A")
    p.hair(dark, [(-0.25, -0.05, 0.0, 0.09, -20, 160, 0.22), (0.25, -0.05, 0.0, 0.09, 20, 160, 0.22)], back=0.35)
    lathe(0, -0.32, -0.36, [(0.01, 0), (0.045, 0.05), (0.03, 0.1)], dark, parent=p.head, sides=12)
    for way in (-1, 1):
        pipe(
            [(way * 0.02, -0.345, -0.125), (way * 0.09, -0.34, -0.14), (way * 0.15, -0.31, -0.1)],
            0.018,
            dark,
            parent=p.head,
        )
    brim = lathe(
        0,
        0.02,
        0.2,
        [(0.36, 0.0), (0.53, 0.045), (0.55, 0.075), (0.36, 0.06)],
        cloth("4A3040"),
        parent=p.head,
        lean=(math.radians(-6), math.radians(5)),
    )
    lathe(0, 0, 0.03, [(0.365, 0), (0.35, 0.1), (0.29, 0.23), (0.12, 0.27)], cloth("4A3040"), parent=brim)
    lathe(0, 0, 0.05, [(0.374, 0), (0.372, 0.07)], P.brass, parent=brim)
    for i in range(7):  # the feather
        ball(
            0.33 + 0.045 * i,
            0.02,
            0.17 + 0.07 * i - 0.006 * i * i,
            0.085 - 0.007 * i,
            cloth("35C4B5"),
            (1.1, 0.35, 0.75),
            parent=brim,
        )
    pistol(held(p, "left", (-0.15, -0.1, 1)))
    pistol(held(p, "right", (0.3, -0.55, 0.75)))
    return p


def smith():
    """Hero 4: huge, bearded, a steam hammer over his shoulder."""
    p = Person(
        {
            "chest": (0, 0, 1.2),
            "left shoulder": (-0.4, 0, 1.29),
            "right shoulder": (0.4, 0, 1.29),
            "left elbow": (-0.62, -0.1, 1.02),
            "left hand": (-0.5, -0.32, 1.2),
            "right elbow": (0.62, -0.02, 1.02),
            "right hand": (0.56, -0.22, 0.84),
            "left foot": (-0.3, 0, 0.1),
            "right foot": (0.3, 0, 0.1),
            "left knee": (-0.24, -0.06, 0.44),
            "right knee": (0.24, -0.06, 0.44),
            "head": (0, -0.08, 1.66),
        },
        ROSY,
        wide=1.5,
    )
    p.legs(cloth("55607A"), cloth("4A3428"), cuff=P.iron)
    p.torso(cloth("F1E3C4"), waist=0.215)
    apron = cloth("9A5C34")
    wrap(p, apron, -150, -30, 0.0, 0.78, waist=0.215, puff=0.02)
    box(0, -0.3, 0.46, 0.5, 0.05, 0.42, apron, 0.04, parent=p.root)
    for way in (-1, 1):
        beam((way * 0.2, -0.3, 1.12), (way * 0.26, -0.18, 1.42), 0.055, apron, parent=p.root)
    belt(p, cloth("5A3626"))
    p.arms(p.skin, cloth("7A4A2E"), radius=0.1, cuff=P.iron)
    p.face(eyes="5D8C4A", brows="8E3B18", mood="smile", jaw=1.08, size=0.84)
    red = cloth("D0602A")
    p.hair(red, [(0, -0.05, 0.33, 0.1, 0, 10, 0.1)])
    p.beard(red, 0.26, 1.15)
    hammer = held(p, "left", (-0.12, 0.35, 0.9), 0.06)
    post(0, 0, -0.35, 0.04, 0.95, P.timber, parent=hammer)
    head = group(0, 0, 0.62, hammer, turn=math.radians(38))
    box(0, 0, -0.14, 0.62, 0.3, 0.3, P.steel, 0.04, parent=head)
    for way in (-1, 1):
        box(way * 0.29, 0, -0.17, 0.1, 0.36, 0.36, P.iron, 0.03, parent=head)
    post(0, 0, 0.14, 0.07, 0.13, P.brass, parent=head)
    box(0, 0, -0.17, 0.14, 0.34, 0.36, P.brass, 0.03, parent=head)
    return p


def scientist():
    """Hero 5: copper coils on her back, sparks between her hands."""
    p = Person(
        {
            "left elbow": (-0.42, -0.1, 1.02),
            "left hand": (-0.24, -0.36, 1.06),
            "right elbow": (0.42, -0.1, 1.02),
            "right hand": (0.24, -0.36, 1.06),
            "left foot": (-0.15, 0, 0.1),
            "right foot": (0.15, 0, 0.1),
        },
        BROWN,
    )
    white, blue = cloth("F7F5EE"), cloth("3B6FB8")
    p.legs(cloth("3E4660"), cloth("6A432C"), cuff=P.copper)
    p.torso(white, waist=0.165, chest=0.235)
    wrap(p, blue, -118, -62, 0, 0.97, waist=0.165, chest=0.235, puff=0.01)
    wrap(p, P.copper, -270, 90, 0.1, 0.2, waist=0.165, chest=0.235, puff=0.03)
    p.arms(white, cloth("E07A42"), radius=0.072, cuff=P.copper)
    coat_skirt(p, white, 0.56, flare=0.35, waist=0.18)
    p.face(nod=4, eyes="2F9FB0", brows="2A1D22", mood="calm", lashes=True, jaw=0.9)
    hair = cloth("3B2633")
    p.hair(hair, [(-0.16, -0.2, 0.26, 0.12, -65, 45, 0.2), (0.14, -0.22, 0.27, 0.12, 65, 45, 0.2)], back=0.1)
    ball(0, 0.1, 0.46, 0.16, hair, parent=p.head)
    ring(0, 0.08, 0.36, 0.1, 0.03, P.copper, parent=p.head)
    for way in (-1, 1):  # spectacles
        ring(way * 0.135, -0.35, 0.015, 0.098, 0.013, P.brass, parent=p.head, lean=(math.radians(90), 0))
        coil = group(way * 0.3, 0.26, 1.05, p.root)
        coil.rotation_euler = (0, math.radians(way * 14), 0)
        post(0, 0, 0, 0.06, 0.62, P.dark, parent=coil)
        for i in range(7):
            ring(0, 0, 0.08 + 0.075 * i, 0.1 - 0.006 * i, 0.03, P.copper, parent=coil)
        ball(0, 0, 0.68, 0.1, P.brass, parent=coil)
    spark = cloth("9BE8FF", glow=2.5)
    for lift in (0.0, 0.05, -0.04):
        pipe(
            [
                (-0.19, -0.46, 1.1),
                (-0.09, -0.48, 1.14 + lift),
                (-0.02, -0.46, 1.08 - lift),
                (0.07, -0.48, 1.15 + lift),
                (0.19, -0.46, 1.1),
            ],
            0.011,
            spark,
            parent=p.root,
        )
    return p


def engineer(disc=True):
    """Hero 6: bearded, a rocket tube on each shoulder, standing on his flying disc."""
    up = 0.24 if disc else 0
    pose = {
        joint: (x, y, z + up)
        for joint, (x, y, z) in {
            **Person().at,
            "hips": (-0.05, 0.03, 0.79),
            "chest": (0.02, -0.04, 1.15),
            "head": (0.05, -0.08, 1.63),
            "left shoulder": (-0.29, 0, 1.28),
            "left elbow": (-0.6, 0.02, 1.08),
            "left hand": (-0.34, -0.2, 0.9),
            "right shoulder": (0.34, 0, 1.19),
            "right elbow": (0.6, -0.14, 1.04),
            "right hand": (0.68, -0.38, 1.26),
            "left knee": (-0.2, -0.12, 0.45),
            "left foot": (-0.2, 0.02, 0.1),
            "right knee": (0.2, -0.03, 0.47),
            "right foot": (0.32, -0.05, 0.1),
        }.items()
    }
    p = Person(pose, ROSY, wide=1.2)
    coat, plate = cloth("3A6FBE"), cloth("C3CFDE", rough=0.35, metal=0.3)
    p.legs(cloth("5A4858"), cloth("D09A3C"), cuff=P.brass)
    p.torso(coat)
    wrap(p, plate, -150, -30, 0.22, 0.92, puff=0.03)
    ball(0, -0.34, 1.4, 0.06, cloth("7BE6FF", glow=1.2), (1, 0.4, 1), parent=p.root)
    belt(p, cloth("5A3626"))
    coat_skirt(p, coat, 0.4, trim=P.brass)
    p.arms(coat, cloth("D09A3C"), cuff=plate)
    p.face(turn=8, eyes="3C86C8", brows="8E3B18", mood="smile", jaw=1.05)
    beard = cloth("D0602A")
    p.hair(beard, [], cap=True)
    p.beard(beard, 0.2, 1.05)
    helmet = lathe(
        0, 0.02, 0.13, [(0.355, 0), (0.365, 0.05), (0.33, 0.16), (0.2, 0.265), (0.02, 0.29)], plate, parent=p.head
    )
    lathe(0, 0, -0.01, [(0.378, 0), (0.385, 0.05), (0.372, 0.075)], P.brass, parent=helmet)
    for i in range(5):
        ball(0, -0.2 + 0.1 * i, 0.27 + 0.035 * (2 - abs(i - 2)), 0.075, P.red, (0.55, 1, 1), parent=helmet)
    p.goggles(up=0.2, glass="FFC35A")
    for side, way in (("left", -1), ("right", 1)):
        x, y, z = p.at[f"{side} shoulder"]
        ball(x + way * 0.03, y, z + 0.03, 0.16, plate, (1, 1, 0.8), parent=p.root)
        tube = group(x + way * 0.07, 0.1, z + 0.24, p.root)
        tube.rotation_euler = (math.radians(78), 0, math.radians(way * 12))
        post(0, 0, -0.22, 0.125, 0.5, P.brass, parent=tube)
        ring(0, 0, 0.28, 0.125, 0.03, P.copper, parent=tube)
        post(0, 0, 0.2, 0.1, 0.085, P.dark, parent=tube)
        lathe(0, 0, 0.24, [(0.08, 0), (0.07, 0.07), (0.01, 0.17)], P.red, parent=tube)
    if disc:
        plate_under = group(0, 0, 0.0, p.root)
        lathe(
            0,
            0,
            0.0,
            [(0.3, 0), (0.52, 0.06), (0.6, 0.15), (0.58, 0.22), (0.5, 0.25)],
            P.brass,
            parent=plate_under,
            sides=48,
        )
        lathe(0, 0, 0.24, [(0.5, 0), (0.47, 0.015)], P.timber, parent=plate_under, sides=48)
        ring(0, 0, 0.14, 0.6, 0.04, P.copper, parent=plate_under, sides=48)
        for i in range(10):
            a = math.radians(36 * i + 18)
            ball(0.585 * math.cos(a), 0.585 * math.sin(a), 0.2, 0.035, cloth("7FE6FF", glow=1.5), parent=plate_under)
    return p


def general():
    """Hero 7: red coat, medals, telescope, an arm of metal."""
    p = Person(
        {
            "left elbow": (-0.45, 0, 1.02),
            "left hand": (-0.4, -0.2, 0.9),
            "right elbow": (0.46, -0.08, 1.05),
            "right hand": (0.5, -0.3, 1.18),
        },
        TAN,
        wide=1.08,
    )
    coat = cloth("CF3434")
    p.legs(cloth("F1EBDD"), cloth("33303C"), cuff=P.brass, tall=0.32)
    p.torso(coat)
    for i in range(4):
        box(0, -0.2 - 0.012 * i, 0.1 + 0.085 * i, 0.2, 0.03, 0.022, P.brass, 0.008, parent=p.trunk)
    pipe(
        [(0.27, -0.12, 1.42), (0.16, -0.245, 1.26), (-0.05, -0.25, 1.1), (-0.21, -0.17, 0.94)],
        0.045,
        cloth("2F62A8"),
        parent=p.root,
    )
    belt(p, cloth("F1EBDD"))
    coat_skirt(p, coat, 0.5, trim=P.brass)
    p.arm("right", coat, cloth("F1EBDD"), cuff=P.brass)
    p.arm("left", P.steel, P.brass, cuff=P.brass)
    ring(-0.45, 0, 1.02, 0.09, 0.03, P.brass, parent=p.root)
    for side in ("left", "right"):
        pauldron(p, side, P.brass, 0.13)
        x, y, z = p.at[f"{side} shoulder"]
        for i in range(7):
            a = math.radians(180 + 30 * i)
            post(x + 0.14 * math.cos(a) * 0.9, y + 0.13 * math.sin(a), z - 0.15, 0.02, 0.1, P.brass, parent=p.root)
    for i, colour in enumerate(("35C4B5", "FFC22E", "8E4FD6")):
        x = 0.08 + 0.075 * i
        box(x, -0.23 + 0.02 * i, 1.19, 0.05, 0.03, 0.06, cloth(colour), 0.008, parent=p.root)
        ball(x, -0.25 + 0.02 * i, 1.165, 0.032, P.gold, (1, 0.5, 1), parent=p.root)
    p.face(turn=-6, eyes="5A6B80", brows="D9D6D0", mood="stern", jaw=1.06)
    grey = cloth("E4E0D8")
    p.hair(grey, [(-0.28, -0.08, -0.02, 0.08, -10, 165, 0.14), (0.28, -0.08, -0.02, 0.08, 10, 165, 0.14)])
    for way in (-1, 1):
        wing = lathe(0, 0, 0, [(0.02, 0), (0.055, 0.05), (0.05, 0.14), (0.005, 0.26)], grey, sides=14, parent=p.head)
        wing.location, wing.rotation_euler = (way * 0.01, -0.345, -0.115), (math.radians(-8), math.radians(way * 98), 0)
    hat = group(0, 0.03, 0.2, p.head)
    lathe(0, 0, 0, [(0.355, 0), (0.36, 0.08), (0.4, 0.2), (0.36, 0.25), (0.05, 0.27)], coat, parent=hat)
    lathe(0, 0, 0.0, [(0.37, 0), (0.372, 0.06)], P.brass, parent=hat)
    ball(0, -0.25, 0.01, 0.2, cloth("33303C"), (1.15, 0.9, 0.14), parent=hat)
    ball(0, -0.38, 0.14, 0.055, P.gold, (1, 0.5, 1), parent=hat)
    glass = held(p, "right", (0.25, -0.55, 0.6))
    for z, radius, paint in ((-0.1, 0.042, P.brass), (0.1, 0.052, P.leather), (0.28, 0.062, P.brass)):
        post(0, 0, z, radius, 0.2, paint, parent=glass)
    return p


# ---- Troops ---------------------------------------------------------------------------------------------


def archer():
    """Red hood, green leather, longbow."""
    p = Person(
        {
            "hips": (0.05, 0, 0.82),
            "chest": (-0.02, -0.03, 1.18),
            "head": (-0.03, -0.05, 1.66),
            "left shoulder": (-0.28, 0, 1.22),
            "left elbow": (-0.52, -0.1, 1.08),
            "left hand": (-0.68, -0.26, 1.2),
            "right shoulder": (0.24, 0, 1.31),
            "right elbow": (0.54, -0.08, 1.46),
            "right hand": (0.46, 0.14, 1.68),
            "left knee": (-0.2, -0.07, 0.47),
            "left foot": (-0.29, -0.1, 0.1),
            "right knee": (0.14, -0.05, 0.46),
            "right foot": (0.11, 0.03, 0.1),
        },
        LIGHT,
    )
    green, deep, hide = cloth("5DAE3C"), cloth("3A7F33"), cloth("8A5330")
    p.legs(cloth("7A6A4A"), hide, cuff=deep, tall=0.28)
    p.torso(green, waist=0.175, chest=0.25)
    coat_skirt(p, green, 0.3, flare=0.28, gap=14, trim=deep, waist=0.19)
    belt(p, hide)
    beam((0.24, -0.17, 1.38), (-0.2, -0.2, 0.95), 0.06, hide, parent=p.root)
    p.arms(cloth("F0E0BC"), hide, radius=0.078, cuff=hide)
    p.face(turn=-14, eyes="6A9A38", brows="9A5A22", mood="smile", lashes=False, jaw=0.95)
    hair = cloth("D9823A")
    p.hair(hair, [])
    p.parted(hair, 0.12)
    hood(p, cloth("DE4440"), cloth("B02F3C"))
    quiver = group(0.2, 0.24, 1.05, p.root)
    quiver.rotation_euler = (math.radians(10), math.radians(24), 0)
    post(0, 0, -0.12, 0.09, 0.5, hide, top=0.1, parent=quiver)
    for x, y in ((-0.04, 0), (0.04, 0.03), (0.0, -0.04)):
        post(x, y, 0.36, 0.012, 0.2, P.timber, parent=quiver)
        box(x, y, 0.5, 0.07, 0.015, 0.13, cloth("F6F1E0"), 0.01, parent=quiver)
    bow = held(p, "left", (0.1, 0, 1))
    pipe(
        [
            (0.18, 0, -0.68),
            (0.05, 0, -0.6),
            (-0.1, 0, -0.35),
            (-0.05, 0, -0.08),
            (-0.05, 0, 0.08),
            (-0.1, 0, 0.35),
            (0.05, 0, 0.6),
            (0.18, 0, 0.68),
        ],
        0.028,
        P.timber,
        parent=bow,
    )
    pipe([(0.17, 0, -0.67), (0.17, 0, 0.67)], 0.007, cloth("FFFFFF"), parent=bow)
    post(-0.05, 0, -0.1, 0.036, 0.2, hide, parent=bow)
    return p


def hood(p, outer, trim):
    """An open hood with a pointed tip, and the cape round the shoulders."""
    mesh, rows = bmesh.new(), []
    for i in range(15):
        up = math.radians(-62 + 152 * i / 14)
        rows.append([])
        for k in range(33):
            opening = 47 - 12 * math.sin(up) ** 2
            a = math.radians(-90 + opening + (360 - 2 * opening) * k / 32)
            size = 0.43
            tip = max(0, math.sin(up)) ** 3
            rows[-1].append(
                mesh.verts.new(
                    (
                        size * math.cos(up) * math.cos(a) * 0.96,
                        size * math.cos(up) * math.sin(a) * 0.98 + 0.1 * tip + 0.02,
                        size * math.sin(up) * 1.0 + 0.02 + 0.07 * tip,
                    )
                )
            )
    for lower, upper in zip(rows, rows[1:]):
        for k in range(32):
            mesh.faces.new((lower[k], lower[k + 1], upper[k + 1], upper[k]))
    rims = [[tuple(row[0].co) for row in rows], [tuple(row[-1].co) for row in rows]]
    shell = thing(mesh, outer, parent=p.head)
    shell.modifiers.new("thick", "SOLIDIFY").thickness = 0.03
    pipe(rims[0] + rims[1][::-1], 0.026, trim, parent=p.head)
    x, y, z = p.at["chest"]
    collar = lathe(x, y, z - 0.03, [(0.38, 0), (0.36, 0.06), (0.28, 0.17), (0.16, 0.24)], outer, parent=p.root)
    collar.scale.y = 0.86
    hem = ring(x, y, z - 0.02, 0.375, 0.02, trim, parent=p.root)
    hem.scale.y = 0.86


def brawler():
    """Shaved head, leather harness, steam gauntlets as large as himself."""
    p = Person(
        {
            "chest": (0, 0, 1.16),
            "left shoulder": (-0.4, 0, 1.25),
            "right shoulder": (0.4, 0, 1.25),
            "left elbow": (-0.66, -0.06, 1.06),
            "left hand": (-0.6, -0.3, 1.2),
            "right elbow": (0.66, -0.06, 0.98),
            "right hand": (0.68, -0.26, 0.76),
            "left foot": (-0.28, 0, 0.1),
            "right foot": (0.28, 0, 0.1),
            "left knee": (-0.23, -0.08, 0.42),
            "right knee": (0.23, -0.08, 0.42),
            "head": (0, -0.09, 1.6),
        },
        TAN,
        wide=1.5,
    )
    hide = cloth("7A4A2E")
    p.legs(cloth("4F6F8E"), cloth("4A3428"), cuff=P.iron)
    p.torso(p.skin, waist=0.2)
    for way in (-1, 1):
        beam((way * 0.3, -0.2, 1.38), (-way * 0.2, -0.31, 0.94), 0.08, hide, parent=p.root)
    ball(0, -0.33, 1.14, 0.085, P.brass, (1, 0.45, 1), parent=p.root)
    belt(p, hide)
    p.arms(p.skin, P.iron, radius=0.1)
    for side, way in (("left", -1), ("right", 1)):
        elbow, hand = Vector(p.at[f"{side} elbow"]), Vector(p.at[f"{side} hand"])
        along = (hand - elbow).normalized()
        limb(tuple(elbow + along * 0.08), tuple(hand), 0.155, 0.19, P.steel, p.root)
        fist = hand + along * 0.16
        ball(*fist, 0.23, P.steel, (1.05, 1, 0.95), parent=p.root)
        for i in range(4):
            ball(fist.x + (i - 1.5) * 0.105, fist.y - 0.18, fist.z + 0.02, 0.072, P.brass, (1, 1, 1.3), parent=p.root)
        round_beam(tuple(elbow + along * 0.1), tuple(elbow + along * 0.16), 0.185, P.brass, parent=p.root)
        for dx in (-0.08, 0.08):
            pipe(
                [
                    tuple(elbow + Vector((dx, 0.12, 0.02))),
                    tuple(elbow + Vector((dx, 0.2, 0.14))),
                    tuple(elbow + Vector((dx, 0.18, 0.26))),
                ],
                0.035,
                P.copper,
                parent=p.root,
            )
    p.face(eyes="5D6F80", brows="6A321E", mood="grin", jaw=1.12, size=0.82)
    for way in (-1, 1):
        ball(way * 0.36, 0.0, -0.1, 0.03, P.gold, parent=p.head)
    beard = cloth("7A3B22")
    ball(0, -0.14, -0.25, 0.2, beard, (1.15, 0.8, 0.62), parent=p.head)
    for way in (-1, 1):
        pipe(
            [(way * 0.015, -0.35, -0.115), (way * 0.09, -0.34, -0.135), (way * 0.15, -0.3, -0.2)],
            0.032,
            beard,
            parent=p.head,
        )
    return p


def swordswoman():
    """Lean, layered blue cloth, one steel pauldron, a curved sword."""
    p = Person(
        {
            "left elbow": (-0.46, -0.04, 1.08),
            "left hand": (-0.5, -0.24, 1.28),
            "right elbow": (0.45, -0.02, 1.05),
            "right hand": (0.3, -0.2, 0.93),
            "left foot": (-0.28, -0.06, 0.1),
            "left knee": (-0.22, -0.14, 0.48),
            "right foot": (0.22, 0.05, 0.1),
        },
        TAN,
    )
    blue, deep, white = cloth("3F86DA"), cloth("2856A4"), cloth("F4EEDF")
    p.legs(cloth("EAD9B8"), cloth("2E3F78"), radius=0.092, cuff=white, tall=0.28)
    p.torso(blue, waist=0.15, chest=0.225)
    wrap(p, white, -112, -68, 0.3, 0.97, waist=0.15, chest=0.225, puff=0.012)
    coat_skirt(p, deep, 0.4, flare=0.3, gap=26, trim=white, waist=0.165)
    coat_skirt(p, blue, 0.27, flare=0.27, gap=30, trim=P.brass, waist=0.175)
    wrap(p, cloth("F0A53A"), -270, 90, 0.06, 0.22, waist=0.15, chest=0.225, puff=0.035)
    beam((0.12, -0.2, 0.84), (0.24, -0.26, 0.42), 0.075, cloth("F0A53A"), parent=p.root)
    p.arms(blue, cloth("8A5330"), radius=0.07, cuff=P.steel)
    pauldron(p, "left", P.steel, 0.15, P.brass)
    p.face(turn=10, eyes="2F74C0", brows="6E2618", mood="calm", lashes=True, jaw=0.9)
    hair = cloth("A63A24")
    p.hair(hair, [], back=0.05)
    p.parted(hair, -0.1)
    pipe([(0, 0.26, 0.3), (0.16, 0.42, 0.34), (0.34, 0.42, 0.08), (0.4, 0.36, -0.24)], 0.08, hair, parent=p.head)
    ring(0, 0.02, 0.15, 0.352, 0.022, P.brass, parent=p.head, lean=(math.radians(-10), 0))
    ring(0.05, 0.33, 0.33, 0.075, 0.03, cloth("F0A53A"), parent=p.head, lean=(0, math.radians(60)))
    sabre(held(p, "left", (-0.3, 0.1, 1)))
    return p


def sabre(joint):
    post(0, 0, -0.1, 0.03, 0.2, P.leather, parent=joint)
    ball(0, 0, -0.12, 0.045, P.brass, parent=joint)
    ring(0, 0, 0.1, 0.075, 0.02, P.brass, parent=joint)
    outline = [(0.045, 0.1), (0.06, 0.4), (0.035, 0.68), (-0.06, 0.98), (-0.03, 0.66), (-0.025, 0.4), (-0.04, 0.1)]
    blade = slab(outline, -0.012, 0.024, P.steel, 0.008, parent=joint)
    blade.rotation_euler = (math.radians(90), 0, 0)


def lancer(pose=None, lance_in="right", folded=(0, 0), lift=0, waves=None, mood="smile", turn=8):
    """Brass wings, a helmet with wings of white feathers, two braids, a crackling lance."""
    p = Person(
        {
            "left elbow": (-0.45, -0.02, 1.04),
            "left hand": (-0.3, -0.22, 0.96),
            "right elbow": (0.46, -0.06, 1.06),
            "right hand": (0.52, -0.26, 1.16),
            "left foot": (-0.1, 0.1, 0.14),
            "left knee": (-0.13, -0.06, 0.48),
            "right foot": (0.1, 0.2, 0.26),
            "right knee": (0.14, -0.08, 0.5),
            **(pose or {}),
        },
        LIGHT,
    )
    teal, white, plate = cloth("1FA8A0"), cloth("FBF3E0"), cloth("F5A62E", rough=0.3, metal=0.25)
    p.legs(white, plate, radius=0.09, tall=0.3)
    p.torso(white, waist=0.15, chest=0.235)
    wrap(p, plate, -270, 90, 0.0, 0.74, waist=0.15, chest=0.235, puff=0.02)
    wrap(p, P.copper, -270, 90, 0.72, 0.78, waist=0.15, chest=0.235, puff=0.03)
    ball(0, -0.235, 1.17, 0.055, cloth("7BE6FF", glow=1.2), (1, 0.4, 1), parent=p.root)
    ring(0, -0.225, 1.17, 0.06, 0.016, P.copper, parent=p.root, lean=(math.radians(90), 0))
    coat_skirt(p, teal, 0.34, flare=0.3, gap=10, trim=P.brass, waist=0.17)
    wrap(p, P.copper, -270, 90, 0.06, 0.2, waist=0.15, chest=0.235, puff=0.035)
    for side in ("left", "right"):
        p.arm(side, white, teal, radius=0.07, cuff=plate, waves=side == waves)
        pauldron(p, side, plate, 0.125, P.copper)
    p.face(turn=turn, eyes="2E9AA0", brows="B97A30", mood=mood, lashes=True, jaw=0.9)
    hair = cloth("FFDC78")
    p.hair(hair, [], back=0.2)
    p.parted(hair)
    for way in (-1, 1):
        braid(p, way, hair, teal)
    winged_helmet(p, plate, white)
    wings(p, folded, lift)
    if lance_in:
        lance = held(p, lance_in, (0.12 if lance_in == "right" else -0.12, -0.1, 1))
        post(0, 0, -0.85, 0.03, 1.5, P.timber, parent=lance)
        lathe(0, 0, 0.1, [(0.03, 0), (0.11, 0.04), (0.045, 0.13)], P.brass, parent=lance)
        lathe(0, 0, 0.6, [(0.05, 0), (0.065, 0.06), (0.012, 0.34)], cloth("9BE8FF", glow=0.9), parent=lance, sides=8)
    return p


def braid(person, way, paint, ribbon):
    """Falls from behind the ear over the breastplate."""
    line = smooth_line(
        [(way * 0.27, 0.0, -0.20), (way * 0.31, -0.12, -0.36), (way * 0.27, -0.25, -0.54), (way * 0.23, -0.29, -0.78)],
        4,
    )
    for i, (x, y, z) in enumerate(line[:-1]):
        side = (-1) ** i
        ball(
            x + 0.026 * side,
            y,
            z,
            0.076 - 0.002 * i,
            paint,
            (1.15, 0.85, 0.72),
            parent=person.head,
            lean=(0, 0.7 * side),
        )
    x, y, z = line[-1]
    post(x, y, z, 0.052, 0.05, ribbon, parent=person.head)
    ball(x, y, z - 0.045, 0.06, paint, (0.9, 0.8, 1.3), parent=person.head)


def winged_helmet(person, plate, white):
    cap = lathe(
        0,
        0.04,
        0.17,
        [(0.368, 0), (0.362, 0.07), (0.31, 0.18), (0.18, 0.26), (0.02, 0.285)],
        plate,
        parent=person.head,
        lean=(math.radians(-9), 0),
    )
    lathe(0, 0, -0.02, [(0.378, 0), (0.388, 0.035), (0.378, 0.07)], P.copper, parent=cap)
    ball(0, -0.385, 0.05, 0.056, cloth("7FE6FF", glow=0.8), (1, 0.5, 1.25), parent=cap)
    for way in (-1, 1):
        ball(way * 0.375, 0.0, 0.06, 0.075, P.copper, (0.5, 1, 1), parent=cap)
        for i, long in enumerate((0.23, 0.21, 0.17, 0.12)):
            feather = group(way * (0.385 + 0.008 * i), 0.02 + 0.015 * i, 0.07, cap)
            feather.rotation_euler = (math.radians(-10 - 26 * i), math.radians(way * (14 + 9 * i)), 0)
            ball(0, 0, long * 0.8, long, white, (0.16, 0.36, 1), parent=feather)
    coral = cloth("EE5B40")
    for x, size in ((0, 1), (-0.05, 0.8), (0.05, 0.8)):  # a plume that sweeps back
        plume = [
            (x, -0.10, 0.24),
            (1.6 * x, -0.13, 0.24 + 0.19 * size),
            (2 * x, 0.05, 0.26 + 0.27 * size),
            (2 * x, 0.3, 0.36 * size),
            (1.5 * x, 0.5 * size, 0.1),
        ]
        person.lock(plume, 0.085, coral, root=0.35).parent = cap


def wings(p, folded=(0, 0), lift=0):
    """Spread out, or folded backwards and lifted by some degrees."""
    for way, fold in zip((-1, 1), folded):
        root = group(way * 0.13, 0.22, 1.22, p.root)
        root.rotation_euler = (0, math.radians(-way * lift), math.radians(way * fold))
        ball(0, 0, 0, 0.1, P.copper, parent=root)
        pipe([(0, 0, 0), (way * 0.26, 0.06, 0.3), (way * 0.52, 0.08, 0.52)], 0.035, P.copper, parent=root)
        for i in range(7):
            t = i / 6
            length = 0.8 - 0.065 * i
            for row, long, wide in (("flight", length, 0.085), ("cover", 0.52 * length, 0.075)):
                joint = group(way * (0.49 - 0.36 * t), 0.07 + 0.012 * i - 0.035 * (row == "cover"), 0.5 - 0.42 * t**1.2, root)
                joint.rotation_euler = (0, math.radians(way * (24 + 80 * t + 5 * (row == "cover"))), 0)
                feather(joint, long, wide, WING[row])


WING = {"flight": ("FFBE3C", "EE5B40"), "cover": ("FFE9B4", None)}  # each feather's colour, and its tip's


def feather(joint, long, wide, colours):
    """Narrow at the root and round at its end, with a quill."""

    def part(first, thick, paint):
        there = [first + (1 - first) * math.sin(math.pi * i / 36) ** 0.8 for i in range(19)]  # closer at the end
        half = [wide * (0.5 + 0.5 * min(1, t / 0.6)) * max(0, 1 - max(0, (t - 0.66) / 0.34) ** 2.2) ** 0.5 for t in there]
        right = [(w, long * t) for w, t in zip(half, there)]
        blade = slab(right + [(-x, y) for x, y in reversed(right[:-1])], -thick / 2, thick, paint, 0.006, parent=joint)
        blade.rotation_euler = (math.radians(90), 0, 0)

    body, tip = colours
    part(0, 0.02, cloth(body, rough=0.45, metal=0.1))
    if tip:
        part(0.74, 0.026, cloth(tip, rough=0.5))
    pipe([(0, -0.012, 0), (0, -0.014, 0.5 * long), (0, -0.012, 0.8 * long)], 0.006, cloth("FFF6DC"), parent=joint)


def medic():
    """White coat and cap, spectacles, brass tank on the back, spray lance."""
    p = Person(
        {
            "left elbow": (-0.44, -0.06, 1.04),
            "left hand": (-0.3, -0.32, 1.0),
            "right elbow": (0.45, -0.06, 1.03),
            "right hand": (0.34, -0.34, 1.1),
        },
        ROSY,
    )
    white, green, mint = cloth("FBF8F0"), cloth("3DBE63"), cloth("5FC7B8")
    p.legs(cloth("6E86A8"), cloth("E4E8F0"), cuff=mint)
    p.torso(white)
    wrap(p, mint, -106, -74, 0, 0.97, puff=0.014)
    belt(p, P.leather)
    p.arms(white, mint, cuff=P.leather)
    coat_skirt(p, white, 0.5, trim=mint)
    cross(p.root, 0.155, -0.25, 1.24, green, 0.13)
    p.face(turn=-8, eyes="4A7FB5", brows="B9B4AC", mood="smile")
    grey = cloth("D4D0C8")
    p.hair(grey, [(-0.29, -0.08, -0.02, 0.08, -10, 165, 0.1), (0.29, -0.08, -0.02, 0.08, 10, 165, 0.1)])
    for way in (-1, 1):
        ring(way * 0.135, -0.35, 0.015, 0.098, 0.013, P.brass, parent=p.head, lean=(math.radians(90), 0))
        wing = lathe(0, 0, 0, [(0.02, 0), (0.055, 0.05), (0.05, 0.12), (0.005, 0.2)], grey, sides=14, parent=p.head)
        wing.location, wing.rotation_euler = (way * 0.01, -0.35, -0.11), (math.radians(-8), math.radians(way * 104), 0)
    cap = lathe(0, 0.02, 0.18, [(0.35, 0), (0.36, 0.1), (0.39, 0.2), (0.33, 0.26), (0.05, 0.28)], white, parent=p.head)
    lathe(0, 0, -0.01, [(0.362, 0), (0.364, 0.06)], mint, parent=cap)
    cross(cap, 0, -0.385, 0.15, green, 0.13)
    tank = group(0, 0.3, 0.98, p.root)
    for way in (-1, 1):
        lathe(
            way * 0.15,
            0,
            0,
            [(0.06, -0.06), (0.14, 0), (0.15, 0.06), (0.15, 0.42), (0.12, 0.52), (0.03, 0.57)],
            P.brass,
            parent=tank,
        )
        ring(way * 0.15, 0, 0.35, 0.15, 0.02, P.copper, parent=tank)
        beam((way * 0.2, -0.17, 1.36), (way * 0.21, -0.21, 0.98), 0.06, P.leather, parent=p.root)
    pipe([(0.2, 0.3, 1.5), (0.42, 0.18, 1.5), (0.5, -0.1, 1.2), (0.36, -0.32, 1.06)], 0.028, green, parent=p.root)
    lance = held(p, "left", (-0.5, -0.25, 0.8))
    post(0, 0, -0.42, 0.035, 1.0, P.copper, parent=lance)
    post(0, 0, -0.1, 0.055, 0.24, P.timber_dark, parent=lance)
    lathe(0, 0, 0.56, [(0.035, 0), (0.085, 0.12), (0.08, 0.15)], P.brass, parent=lance)
    ball(0, 0, 0.74, 0.06, cloth("8CFFA8", glow=1.2), parent=lance)
    return p


def cross(parent, x, y, z, paint, size):
    box(x, y, z - size / 2, size * 0.36, 0.035, size, paint, 0.008, parent=parent)
    box(x, y, z - size * 0.18, size, 0.035, size * 0.36, paint, 0.008, parent=parent)


def gunner():
    """Stocky, helmeted, leaning on a mortar with three barrels."""
    p = Person(
        {
            "hips": (0.16, 0, 0.72),
            "chest": (0.14, 0, 1.06),
            "left shoulder": (-0.18, 0, 1.15),
            "right shoulder": (0.46, 0, 1.15),
            "left elbow": (-0.4, -0.14, 1.06),
            "left hand": (-0.56, -0.24, 1.16),
            "right elbow": (0.66, -0.02, 0.94),
            "right hand": (0.5, -0.2, 0.8),
            "left foot": (0.0, 0, 0.1),
            "right foot": (0.42, 0, 0.1),
            "left knee": (0.02, -0.06, 0.4),
            "right knee": (0.36, -0.06, 0.4),
            "head": (0.14, -0.05, 1.5),
        },
        ROSY,
        wide=1.3,
    )
    coat, hide = cloth("E0702F"), cloth("6A432C")
    p.legs(cloth("5A6478"), hide, cuff=P.iron)
    p.torso(coat, waist=0.215)
    wrap(p, hide, -140, -40, 0.0, 0.75, waist=0.215, puff=0.02)
    belt(p, cloth("4A3428"))
    p.arms(coat, hide, cuff=P.iron)
    p.face(turn=-14, eyes="4A7FB5", brows="4A2B1E", mood="grin", jaw=1.1)
    p.hair(cloth("5A3524"), [])
    for way in (-1, 1):
        wing = lathe(
            0, 0, 0, [(0.02, 0), (0.06, 0.05), (0.055, 0.13), (0.005, 0.23)], cloth("5A3524"), sides=14, parent=p.head
        )
        wing.location, wing.rotation_euler = (way * 0.01, -0.35, -0.1), (math.radians(-8), math.radians(way * 102), 0)
    helmet = lathe(
        0,
        0.02,
        0.12,
        [(0.46, -0.02), (0.47, 0.01), (0.37, 0.05), (0.36, 0.13), (0.27, 0.25), (0.02, 0.31)],
        P.iron,
        parent=p.head,
    )
    lathe(0, 0, 0.045, [(0.378, 0), (0.374, 0.05)], P.brass, parent=helmet)
    mortar = group(-0.66, -0.05, 0, p.root)
    box(0, 0, 0.06, 0.56, 0.5, 0.16, P.timber, 0.03, parent=mortar)
    for way in (-1, 1):
        post(way * 0.31, 0, 0.2, 0.19, 0.07, P.iron, parent=mortar, lean=(0, math.radians(way * 90)))
        ball(way * 0.37, 0, 0.2, 0.06, P.brass, parent=mortar)
    cradle = group(0, 0.06, 0.28, mortar)
    cradle.rotation_euler = (math.radians(24), math.radians(-8), 0)
    for x, y in ((-0.14, 0), (0.14, 0), (0, 0.15)):
        lathe(
            x,
            y,
            0,
            [(0.08, -0.06), (0.13, 0), (0.125, 0.1), (0.11, 0.56), (0.135, 0.6), (0.135, 0.66), (0.1, 0.665)],
            P.iron,
            parent=cradle,
        )
        lathe(x, y, 0.6, [(0.095, 0.066), (0.09, 0.07)], P.dark, parent=cradle)
        ring(x, y, 0.2, 0.125, 0.018, P.brass, parent=cradle)
    box(0, -0.13, 0.12, 0.5, 0.035, 0.3, cloth("17ADA1"), 0.03, parent=cradle)
    ball(0, -0.155, 0.27, 0.07, P.brass, (1, 0.4, 1), parent=cradle)
    return p


CAST = {
    "Hero1": explorer,
    "Hero2": queen,
    "Hero3": smuggler,
    "Hero4": smith,
    "Hero5": scientist,
    "Hero6": engineer,
    "Hero7": general,
    "Troop101": archer,
    "Troop102": brawler,
    "Troop103": swordswoman,
    "Troop104": lancer,
    "Troop105": medic,
    "Troop106": gunner,
}
