"""Renders all portraits into build/art/pictures, for both scales.

blender -b -P art/portraits/draw.py -- [Hero1 Troop104 …]
"""
import math
import os
import sys

from mathutils import Vector

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
import cast  # noqa: E402
import stage  # noqa: E402
from figures import ball, cloth  # noqa: E402

ATLAS = "UiExtras1"
PALM_LIGHT = "7FE9FF"


def draw_person(name):
    is_hero = name.startswith("Hero")
    stage.light_up()
    person = cast.CAST[name]()
    lights = light_in_palm(person) if name == "Hero1" else []

    stage.look_at_all(*((235, 346) if is_hero else (200, 236)))
    stage.save(with_lights(stage.shoot(), lights), ATLAS, f"{name}Avatar")

    if is_hero and name not in ("Hero1", "Hero6"):
        return
    x, _, z = person.at["head"]
    width, height = (127, 125) if is_hero else (107, 110)
    stage.look(width, height, (x, z - 0.07), 0.95)
    bust = stage.before(with_lights(stage.shoot(), lights), stage.blue_ground(width, height))
    bust = stage.with_round_corners(bust, 3 if is_hero else 9)
    stage.save(bust, ATLAS, f"{name}Portrait")
    if is_hero:
        if name == "Hero1":
            stage.save(bust, ATLAS, "SeekerPortrait")
        stage.look(80, 84, (x, z + 0.02), 0.98)
        stage.save(stage.cut_round(stage.before(stage.shoot(), stage.blue_ground(80, 84)), 70), ATLAS, f"{name}Profile")


def light_in_palm(person, side="left"):
    x, y, z = person.at[f"{side} hand"]
    place = (x, y - 0.06, z + 0.2)
    ball(*place, 0.075, cloth("D8FAFF", glow=2.0), parent=person.root)
    return [(place, person)]


def with_lights(picture, lights):
    for place, person in lights:
        spot = person.root.matrix_world @ Vector(place)
        picture = stage.glow(picture, spot, 0.27, PALM_LIGHT, 0.8)
    return picture


def running_explorer():
    """In full stride to the right, light ahead of him."""
    stage.light_up()
    person = cast.explorer(
        {
            "hips": (0, 0, 0.9),
            "chest": (0, -0.14, 1.23),
            "head": (0, -0.3, 1.68),
            "left shoulder": (-0.27, -0.1, 1.32),
            "left elbow": (-0.36, -0.42, 1.26),
            "left hand": (-0.3, -0.74, 1.2),
            "right shoulder": (0.27, -0.16, 1.32),
            "right elbow": (0.42, 0.14, 1.16),
            "right hand": (0.42, 0.02, 0.9),
            "left knee": (-0.14, 0.16, 0.54),
            "left foot": (-0.15, 0.56, 0.58),
            "right knee": (0.14, -0.34, 0.72),
            "right foot": (0.15, -0.52, 0.3),
        },
        wind=-1,
    )
    person.root.rotation_euler.z = math.radians(46)
    lights = light_in_palm(person)
    stage.look_at_all(400, 500, margin=8)
    stage.save(with_lights(stage.shoot(), lights), ATLAS, "SeekerTransition")


def guide():
    """The winged lancer leans in from the left and waves."""
    stage.light_up()
    person = cast.lancer(
        {
            "left elbow": (-0.46, -0.04, 1.04),
            "left hand": (-0.30, -0.26, 0.92),
            "right elbow": (0.37, -0.22, 1.01),
            "right hand": (0.25, -0.47, 1.2),
        },
        lance_in=None,
        folded=(30, 25),
        lift=30,
        waves="right",
        mood="laugh",
        turn=-2,
    )
    person.root.rotation_euler = (0, math.radians(4), math.radians(16))
    stage.look(300, 430, (-0.15, 1.64), 2.22)
    stage.save(stage.shoot(), ATLAS, "ValkyrieAvatar")


def main(wanted):
    for name in cast.CAST:
        if not wanted or name in wanted:
            draw_person(name)
    if not wanted or "Seeker" in wanted:
        running_explorer()
    if not wanted or "Valkyrie" in wanted:
        guide()


if __name__ == "__main__":
    main(sys.argv[sys.argv.index("--") + 1 :] if "--" in sys.argv else [])
