"""The portrait painter's stage: a camera at eye height, light from the upper left, ink around everything."""
import math
import os
import sys

import bpy
import numpy as np
from bpy_extras.object_utils import world_to_camera_view
from mathutils import Euler, Vector

sys.path.insert(0, os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "scene"))
import kit  # noqa: E402
import paint  # noqa: E402

FINE = 4  # renders are this much larger than the sd picture, twice as large as the hd one


def light_up(samples=24):
    kit.new_scene(samples=samples, mirrored=True)
    scene = bpy.context.scene
    scene.render.threads = int(os.environ.get("ART_THREADS", 2))
    scene.world.node_tree.nodes["Background"].inputs[1].default_value = 0.78  # faces must not lie in shade
    for thing in list(scene.objects):
        if thing.type == "LIGHT":
            thing.rotation_euler = (math.radians(56), 0, math.radians(-32))
            thing.data.energy = 3.7
    # A cool light from behind parts hair and shoulders from a dark ground.
    kit.sun(math.radians(-62), math.radians(28), 1.6, (0.62, 0.82, 1), softness=0.3)


def look_at_all(width, height, margin=4, down=7):
    """Moves in until everything just fits, standing on the lower edge."""
    bpy.context.view_layer.update()
    turn = Euler((math.radians(90 - down), 0, 0)).to_matrix()
    right, up = turn @ Vector((1, 0, 0)), turn @ Vector((0, 1, 0))
    across, upwards = [], []
    for thing in bpy.context.scene.objects:
        if thing.type == "MESH":
            corners = [thing.matrix_world @ corner.co for corner in thing.data.vertices]
        elif thing.type == "CURVE":
            corners = [thing.matrix_world @ Vector(corner) for corner in thing.bound_box]
        else:
            continue
        across += [corner @ right for corner in corners]
        upwards += [corner @ up for corner in corners]
    wide, tall = 2 * max(max(across), -min(across)), max(upwards) - min(upwards)  # the feet stay in the middle
    pixel = max(wide / (width - 2 * margin), tall / (height - 2 * margin))
    middle = min(upwards) - margin * pixel + height * pixel / 2
    look(width, height, (0, middle / up.z), height * pixel, down)


def look(width, height, middle, tall, down=7):
    """Points the camera at `middle` (x, z), with `tall` metres filling the picture's height."""
    scene = bpy.context.scene
    scene.render.resolution_x, scene.render.resolution_y = width * FINE, height * FINE
    lens = bpy.data.cameras.new("camera")
    lens.type, lens.sensor_fit, lens.ortho_scale = "ORTHO", "VERTICAL", tall
    eye = bpy.data.objects.new("camera", lens)
    eye.rotation_euler = (math.radians(90 - down), 0, 0)
    back = eye.rotation_euler.to_matrix() @ Vector((0, 0, 1))
    eye.location = Vector((middle[0], 0, middle[1])) + back * 20
    scene.collection.objects.link(eye)
    scene.camera = eye


def shoot(outline=2.0, edge_light=0.3, crease=0.5):
    """The painted picture, FINE times as large as in the sd set, with straight alpha and in screen colours."""
    beauty, normal, depth, _ = kit.shoot()
    solid = beauty[..., 3] > 0.5
    picture = beauty.copy()
    bend = paint.curvature(normal, solid, FINE)
    picture[..., :3] *= (1 + edge_light * np.clip(bend, 0, 1) - crease * np.clip(-bend, 0, 1))[..., None]
    line = 0.8 * paint.depth_lines(depth, solid, FINE - 1, gap=0.07)
    picture[..., :3] = picture[..., :3] * (1 - line[..., None]) + line[..., None] * picture[..., 3:4] * (
        0.2 * picture[..., :3] + np.array(paint.INK) * 0.8
    )
    if outline:
        picture = paint.with_outline(picture, outline * FINE)
    return picture


def glow(picture, point, radius, colour, strength=1.0):
    """Soft light around a point of the scene, in metres."""
    camera = bpy.context.scene.camera
    rows, columns = picture.shape[:2]
    x, y, _ = world_to_camera_view(bpy.context.scene, camera, Vector(point))
    pixels = radius * rows / camera.data.ortho_scale
    down, right = np.mgrid[0:rows, 0:columns]
    near = np.clip(1 - np.hypot(right - x * columns, down - (1 - y) * rows) / pixels, 0, 1) ** 1.8 * strength
    light = np.dstack([near[..., None] * np.array(paint.colour(colour)), near])
    return paint.over(light, picture)


def before(picture, ground):
    """The figure on a painted ground (premultiplied, same size)."""
    return paint.over(picture, ground)


def blue_ground(width, height, light="5C86B4", dark="17274A"):
    """Dark blue, lighter behind the head, with faint rays."""
    down, right = np.mgrid[0 : height * FINE, 0 : width * FINE] / (height * FINE)
    x, y = right - width / height / 2, down - 0.42
    rays = 0.06 * (np.sin(np.arctan2(y, x) * 12) > 0.2)
    share = 1 - paint.smooth(0.05, 0.78, np.hypot(x, y))
    colour = paint.mix(paint.colour(dark), paint.colour(light), np.clip(share + rays * share, 0, 1))
    return np.dstack([colour, np.ones(share.shape, np.float32)])


def with_round_corners(picture, radius):
    """So that nothing looks out behind the rounded frame of a slot."""
    rows, columns = picture.shape[:2]
    r = radius * FINE
    down, right = np.mgrid[0:rows, 0:columns] + 0.5
    outside_x = np.maximum(0, np.maximum(r - right, right - columns + r))
    outside_y = np.maximum(0, np.maximum(r - down, down - rows + r))
    return picture * np.clip(r - np.hypot(outside_x, outside_y) + 0.5, 0, 1)[..., None]


def cut_round(picture, across, rim="F5C95C"):
    """Only what lies in a circle in the middle, with a thin brass rim."""
    rows, columns = picture.shape[:2]
    down, right = np.mgrid[0:rows, 0:columns]
    radius = across * FINE / 2
    distance = np.hypot(right - columns / 2 + 0.5, down - rows / 2 + 0.5)
    inside = np.clip(radius - distance + 0.5, 0, 1)[..., None]
    edge = np.clip(distance - radius + 2 * FINE + 0.5, 0, 1)[..., None]
    colour = picture * (1 - edge) + edge * np.array([*paint.colour(rim), 1])
    return colour * inside


def save(picture, atlas, name):
    """Writes both sizes."""
    paint.save(paint.shrink(picture, FINE // 2), f"hd/{atlas}/{name}")
    paint.save(paint.shrink(picture, FINE), f"sd/{atlas}/{name}")
    print("made", name, flush=True)
