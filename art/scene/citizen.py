"""The citizen who strolls through the city and carries crates.

blender -b -P art/scene/citizen.py
"""
import os
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from people import *  # noqa: E402,F403

ATLAS = "canvas/units/Carrier"
HOLD = dict(arm_r=(46, 4, 6), arm_l=(46, 4, 6), elbow_r=48, elbow_l=48)


def citizen():
    """Apron, straw hat, and arms that hold a crate even when there is none."""
    body = Figure(1.3, coat="F4E7CC", legs="4F78B4", boots="7A4A2C", stern=False)
    chest, head, hips = (body.joints[name] for name in ("chest", "head", "hips"))
    apron = paint_of("17B3A6", vary=0)
    lathe(0, -.015, -.11, [(.21, 0), (.225, .10), (.238, .26)], apron, 24, chest).scale = (.98, .84, 1)
    box(0, -.185, .14, .25, .05, .22, apron, .02, parent=chest)
    lathe(0, 0, -.13, [(.25, 0), (.21, .18)], apron, 24, hips).scale = (1, .9, 1)
    for s in (-1, 1):
        beam((s * .10, -.19, .32), (s * .13, 0, .41), .04, apron, chest)
    straw, band = paint_of("F3CE62", vary=0), paint_of("E2533F", vary=0)
    hat = group(0, .07, .42, head)
    hat.rotation_euler[0] = -.30
    lathe(0, 0, 0, [(.42, -.03), (.43, 0), (.30, .045), (.27, .19), (.16, .25), (.01, .26)], straw, 32, hat)
    post(0, 0, .035, .302, .07, band, .288, 32, .01, parent=hat)
    hair = paint_of("8A4B26", vary=0)
    ball(0, .06, .27, .31, hair, (1, .92, .9), 24, head)
    body.extra("crate", crate(0, -.42, .02, .40, parent=chest))
    return body


def pose(frame):
    if frame == 0:
        return with_(STAND, **HOLD)
    walk = stride(frame - 1, swing=36)
    return with_(walk, **HOLD, hips=(3, *walk["hips"][1:]), chest=(0, 0, 0))


def carried(frame):
    return with_(pose(frame), show=("crate",))


def make_crates():
    """The crate alone, cut out where the body hides it."""
    new_scene(5, mirrored=True)
    unit_camera()
    body = citizen()
    box_paints = {paint for part in body.extras["crate"].children_recursive for paint in part.data.materials}
    for paint in box_paints:
        mask = paint.node_tree.nodes.new("ShaderNodeOutputAOV")
        mask.name = "marked"
        mask.inputs["Value"].default_value = 1
    for frame in range(9):
        body.take(carried(frame))
        for d, angle in enumerate(FIVE):
            body.root.rotation_euler[2] = math.radians(angle)
            beauty, normal, depth, mask = shoot()
            part = np.clip(mask, 0, 1)[..., None]
            art.save(art.finish(beauty * part, normal, depth, FINE, outline=1.5), f"{ATLAS}/Carrier-p0-d{d}-f{frame}")


if __name__ == "__main__":
    make_unit(ATLAS, "Carrier", FIVE, 9, citizen, pose, marks=False)
    if not os.environ.get("ART_FRAMES"):
        make_crates()
