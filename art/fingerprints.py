"""Prints a fingerprint of each picture that a scene script makes, without rendering any.

It tells whether a tidied script still makes the same pictures, so that `art/make --trust` is no lie:

    blender -b -P art/fingerprints.py -- halls > before     (and after the change once more, for diff)
"""
import hashlib
import runpy
import sys
from pathlib import Path

import bpy
import numpy as np

SCENE = Path(__file__).resolve().parent / "scene"
sys.path.insert(0, str(SCENE))
import kit  # noqa: E402
import paint  # noqa: E402


def plain(value):
    """A setting of Blender as text, without the noise in its last digits."""
    if isinstance(value, float):
        return f"{value:.4f}".replace("-0.0000", "0.0000")
    return str(value) if isinstance(value, (str, int)) or not hasattr(value, "__iter__") else str([plain(v) for v in value])


def settings(thing):
    return [(p.identifier, plain(getattr(thing, p.identifier))) for p in thing.bl_rna.properties
            if p.type in ("BOOLEAN", "INT", "FLOAT", "ENUM") and not p.is_readonly]


def surface(material):
    tree = material.node_tree
    links = sorted((link.from_node.name, link.from_socket.name, link.to_node.name, link.to_socket.name) for link in tree.links)
    return links, [(node.name, [plain(plug.default_value) for plug in node.inputs if hasattr(plug, "default_value")])
                   for node in tree.nodes]


def shape(data):
    if isinstance(data, bpy.types.Mesh):  # Blender begins the faces of a ball anywhere, and in any order
        return [plain(corner.co) for corner in data.vertices], sorted(
            [face.material_index, *sorted(face.vertices)] for face in data.polygons)
    if isinstance(data, bpy.types.Curve):
        return data.bevel_depth, [plain(point.co) for line in data.splines for point in line.points]
    return settings(data)  # the lamp and the camera


def fingerprint(scene):
    bpy.context.view_layer.update()
    shown = [thing for thing in scene.objects if thing.data and not thing.hide_render]
    shapes = {data: repr(shape(data)) for data in {thing.data for thing in shown}}
    paints = {material: repr(surface(material)) for material in {slot.material for thing in shown for slot in thing.material_slots}}
    things = [repr((shapes[thing.data], [plain(row) for row in thing.matrix_world], [settings(edge) for edge in thing.modifiers],
                    [paints[slot.material] for slot in thing.material_slots])) for thing in shown]
    return hashlib.sha256("".join(sorted(things)).encode()).digest()


def shoot():
    """In place of a render: noise that is the same for the same scene."""
    scene = bpy.context.scene
    size = (scene.render.resolution_y, scene.render.resolution_x) if script == "terrain" else (64, 64)  # the meadow fits no other
    noise = np.random.default_rng(list(fingerprint(scene))).random((*size, 4), np.float32)
    return noise, noise[..., :3], noise[..., 0], np.ones(noise.shape[:2], np.float32)


def save_image(image, name):
    print(hashlib.sha256(image.tobytes()).hexdigest()[:16], name, flush=True)


script, *names = sys.argv[sys.argv.index("--") + 1:]
sys.argv = [script, "--", *names] if names else [script]
kit.shoot, paint.save_image = shoot, save_image
runpy.run_path(str(SCENE / f"{script}.py"), run_name="__main__")
