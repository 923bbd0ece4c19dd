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
    chest, head = body.chest, body.head
    apron = plain("17B3A6")
    ring(0, 0, .0, .225, .035, apron, parent=chest).scale = (1, .86, 1)
    box(0, -.205, .0, .27, .06, .30, apron, .02, top=.85, parent=chest)
    skirt = body.joint("apron", body.hips, 0, -.19, .12)
    box(0, -.02, -.27, .36, .06, .28, apron, .025, top=.8, parent=skirt)
    for s in (-1, 1):
        pipe([(s * .10, -.20, .28), (s * .13, -.10, .42), (s * .12, .10, .42), (-s * .10, .205, .02)], .026, apron, chest)
    straw, band = plain("F3CE62"), plain("E2533F")
    hat = group(0, .07, .42, head)
    hat.rotation_euler[0] = -.30
    lathe(0, 0, 0, [(.42, -.03), (.43, 0), (.30, .045), (.27, .19), (.16, .25), (.01, .26)], straw, 32, hat)
    post(0, 0, .035, .302, .07, band, .288, 32, .01, parent=hat)
    hair = plain("8A4B26")
    ball(0, .06, .27, .31, hair, (1, .92, .9), 24, head)
    body.extra("crate", supply_crate(chest))
    return body


def supply_crate(parent):
    """Light boards in a dark frame, with brass on the corners that reads at half size."""
    held, size = group(0, -.43, .02, parent), .42
    boards = plain("F0BE78")
    box(0, 0, .01, size * .92, size * .92, size * .94, boards, .01, parent=held)
    box(0, 0, size * .9, size * .80, size * .80, size * .13, boards, .015, parent=held)
    frame(0, 0, 0, size * .90, size * .90, size, plain("B97A42"), size * .11, parent=held)
    for x in (-1, 1):
        for y in (-1, 1):
            for z in (0, size * .78):
                box(x * size * .43, y * size * .43, z, size * .22, size * .22, size * .22, P.brass, .015, parent=held)
    return held


def pose(frame):
    if frame == 0:
        return with_(STAND, **HOLD)
    walk = stride(frame - 1, swing=46, lift=.06)
    bob = 4 * math.cos(math.pi * (frame - 1) / 2)
    arms = dict(arm_r=(46 + bob, 4, 6), arm_l=(46 + bob, 4, 6))
    return {**walk, **HOLD, **arms, "hips": (3, *walk["hips"][1:]), "chest": (0, 0, 0),
            "apron": (-10 - abs(walk["leg_r"][0]) * .45, 0, 0)}


def carried(frame):
    return with_(pose(frame), show=("crate",))


def make_crates():
    """The crate alone, cut out where the body hides it."""
    new_scene(5, mirrored=True)
    camera(*CANVAS, GROUND, mirrored=True)
    body = citizen()
    paints = {paint for part in body.extras["crate"].children_recursive for paint in part.data.materials}
    for paint in paints:
        mask = paint.node_tree.nodes.new("ShaderNodeOutputAOV")
        mask.name = "marked"
        mask.inputs["Value"].default_value = 1
    for frame in range(9):
        body.take(carried(frame))
        for d, angle in enumerate(FIVE):
            body.root.rotation_euler[2] = math.radians(angle)
            beauty, normal, depth, mask = shoot()
            part = np.clip(mask, 0, 1)[..., None]
            art.save(art.finish(beauty * part, normal, depth, FINE, outline=2.2), f"{ATLAS}/Carrier-p0-d{d}-f{frame}")


if __name__ == "__main__":
    make_unit(ATLAS, "Carrier", FIVE, 9, citizen, pose, marks=False)
    if not os.environ.get("ART_FRAMES"):
        make_crates()
