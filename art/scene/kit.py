"""The model maker's kit: paints, shapes, roofs, walls, plants, the camera and the light.

One cell of the city's grid is one metre in Blender. x runs right and down on the screen, y right and
up; the viewer sees the faces towards +x and -y.

All shapes are called alike: first the place, where `z` is the height they stand on, then the size, then
the paint. They return their object, so that a caller can turn or move it. With a `parent`, a joint made by
`group`, the place counts from there. Houses grow in stages, from a first camp (1) to brass and gold (3 or 4).
"""
import math
import os
import random
import sys
import tempfile

import bmesh
import bpy
import numpy as np
from mathutils import Matrix, Vector, noise

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
import paint  # noqa: E402  (Blender does not look beside the script)
from paint import colour  # noqa: E402

PIXELS_PER_CELL = 130 / math.sqrt(2)
HALF_CELL = 39                        # pixels from a cell's middle down to its corner
TILT = math.radians(53.13)            # the camera looks down at 36.87 degrees
FINE = 2                              # renders are this much larger than the finished picture


# --- A new scene --------------------------------------------------------------------------------

def new_scene(samples=20, mirrored=False):
    """An empty stage with the one light of the colony.

    What the program mirrors must be lit straight from behind the viewer, or its light would jump
    from side to side when it turns round.
    """
    bpy.ops.wm.read_factory_settings(use_empty=True)
    _paints.clear()
    scene = bpy.context.scene
    scene.render.engine = "CYCLES"
    scene.cycles.samples = samples
    scene.cycles.use_adaptive_sampling = False
    scene.cycles.use_denoising = False
    scene.cycles.max_bounces = 3
    scene.cycles.diffuse_bounces = 1
    scene.cycles.glossy_bounces = 1
    scene.cycles.transparent_max_bounces = 4
    scene.cycles.caustics_reflective = scene.cycles.caustics_refractive = False
    scene.cycles.pixel_filter_type = "BOX"
    scene.render.use_persistent_data = True
    scene.render.film_transparent = True
    scene.render.threads_mode = "FIXED"
    scene.render.threads = int(os.environ.get("ART_THREADS", 4))
    _sky(scene)
    azimuth = 0 if mirrored else -30
    view = 0 if mirrored else 45
    sun(math.radians(40), math.radians(view + azimuth), 3.0, (1, .93, .80), softness=0.5)
    _passes(scene)


def _sky(scene):
    """Bluish light from above, warm light from the ground; it also makes the contact shade."""
    world = bpy.data.worlds.new("sky")
    scene.world = world
    world.use_nodes = True
    nodes, links = world.node_tree.nodes, world.node_tree.links
    where, split = nodes.new("ShaderNodeTexCoord"), nodes.new("ShaderNodeSeparateXYZ")
    ramp = nodes.new("ShaderNodeValToRGB")
    stops = ramp.color_ramp.elements
    stops[0].position, stops[0].color = 0.30, (.52, .43, .36, 1)
    stops[1].position, stops[1].color = 0.62, (.74, .86, 1.0, 1)
    lift = nodes.new("ShaderNodeMath")
    lift.operation = "MULTIPLY_ADD"
    lift.inputs[1].default_value = lift.inputs[2].default_value = 0.5
    links.new(where.outputs["Generated"], split.inputs[0])
    links.new(split.outputs["Z"], lift.inputs[0])
    links.new(lift.outputs[0], ramp.inputs[0])
    links.new(ramp.outputs[0], nodes["Background"].inputs[0])
    nodes["Background"].inputs[1].default_value = 0.52


def sun(height, turn, energy, tint, softness):
    light = bpy.data.lights.new("sun", "SUN")
    light.energy, light.color, light.angle = energy, tint, softness
    lamp = bpy.data.objects.new("sun", light)
    lamp.rotation_euler = (height, 0, turn)
    bpy.context.scene.collection.objects.link(lamp)


_passes_folder = tempfile.TemporaryDirectory(prefix="art", dir="/dev/shm" if os.path.isdir("/dev/shm") else None)


def _passes(scene):
    """Besides the picture we need normals, depth and the mask of what the program tints."""
    layer = bpy.context.view_layer
    layer.use_pass_normal = layer.use_pass_z = True
    layer.use_pass_diffuse_color = layer.use_pass_glossy_color = True
    mask = layer.aovs.add()
    mask.name, mask.type = "marked", "VALUE"
    scene.use_nodes = True
    tree = scene.node_tree
    tree.nodes.clear()
    render = tree.nodes.new("CompositorNodeRLayers")
    split = tree.nodes.new("CompositorNodeSepRGBA")
    join = tree.nodes.new("CompositorNodeCombRGBA")
    tree.links.new(render.outputs["Normal"], split.inputs[0])
    tree.links.new(split.outputs[0], join.inputs[0])
    tree.links.new(split.outputs[1], join.inputs[1])
    tree.links.new(split.outputs[2], join.inputs[2])
    surface = tree.nodes.new("CompositorNodeCombRGBA")
    tree.links.new(render.outputs["Depth"], surface.inputs[0])
    tree.links.new(render.outputs["marked"], surface.inputs[1])
    albedo = tree.nodes.new("CompositorNodeMixRGB")
    albedo.blend_type = "ADD"
    tree.links.new(render.outputs["DiffCol"], albedo.inputs[1])
    tree.links.new(render.outputs["GlossCol"], albedo.inputs[2])
    folder = _passes_folder.name
    for name, socket in (("beauty", render.outputs["Image"]), ("normal", join.outputs[0]),
                         ("surface", surface.outputs[0]),
                         ("albedo", albedo.outputs[0])):
        out = tree.nodes.new("CompositorNodeOutputFile")
        out.base_path = folder
        out.format.file_format, out.format.color_depth = "OPEN_EXR", "32"
        out.format.exr_codec = "NONE"
        out.format.color_mode = "RGBA"
        out.file_slots[0].path = name
        tree.links.new(socket, out.inputs[0])
    scene["passes"] = folder


# --- The camera ---------------------------------------------------------------------------------

def camera(width, height, ground, mirrored=False, scale=PIXELS_PER_CELL):
    """Looks at the stage so that the scene's origin falls on the pixel `ground` of the canvas.
    `scale` is the number of pixels for one cell."""
    scene = bpy.context.scene
    scene.render.resolution_x, scene.render.resolution_y = width * FINE, height * FINE
    lens = bpy.data.cameras.new("camera")
    lens.type, lens.sensor_fit, lens.ortho_scale = "ORTHO", "HORIZONTAL", width / scale
    eye = bpy.data.objects.new("camera", lens)
    eye.rotation_euler = (TILT, 0, 0 if mirrored else math.radians(45))
    turn = eye.rotation_euler.to_matrix()
    right, up, back = (turn @ Vector(axis) for axis in ((1, 0, 0), (0, 1, 0), (0, 0, 1)))
    eye.location = back * 40 - right * (ground[0] - width / 2) / scale \
        - up * (height / 2 - ground[1]) / scale
    scene.collection.objects.link(eye)
    scene.camera = eye


def footprint_camera(cells, width, height):
    """For buildings: the footprint's bottom corner stands at the bottom middle of the canvas."""
    camera(width, height, (width / 2, height - cells * HALF_CELL))
    bpy.context.scene["stands"] = True


# --- Rendering ----------------------------------------------------------------------------------

def shoot():
    """Renders once: premultiplied colour, normals as the camera sees them, depth, marked mask.

    Few samples are enough, since the grain is smoothed away before any line is drawn."""
    scene = bpy.context.scene
    scene.frame_set(1)
    bpy.ops.render.render()
    folder = scene["passes"]
    beauty = _read(f"{folder}/beauty0001.exr")
    normal = _read(f"{folder}/normal0001.exr")[..., :3]
    surface = _read(f"{folder}/surface0001.exr")
    albedo = _read(f"{folder}/albedo0001.exr")[..., :3]
    to_view = np.array(scene.camera.rotation_euler.to_matrix(), np.float32)
    normal, depth = normal @ to_view, surface[..., 0]
    return paint.without_grain(beauty, albedo, normal, depth), normal, depth, surface[..., 1]


def _read(path):
    image = bpy.data.images.load(path)
    image.colorspace_settings.name = "Non-Color"
    columns, rows = image.size
    pixels = np.empty(rows * columns * 4, np.float32)
    image.pixels.foreach_get(pixels)
    bpy.data.images.remove(image)
    return pixels.reshape(rows, columns, 4)[::-1].copy()


def render(name, **finish):
    """Renders the stage and saves it as the picture `name` (atlas path and name)."""
    paint.save(finished(**finish), name)
    print("made", name, flush=True)


def finished(**finish):
    beauty, normal, depth, _ = shoot()
    picture = paint.finish(beauty, normal, depth, FINE, **finish)
    if bpy.context.scene.get("stands"):
        foot = (beauty[..., 3] > .5) & (_height(depth) < .2)
        picture = paint.grounded(picture, paint.shrink(foot[..., None].astype(np.float32), FINE)[..., 0])
    return picture


def _height(depth):
    """How far above the ground lies what each pixel shows, in cells."""
    scene = bpy.context.scene
    eye, rows = scene.camera, depth.shape[0]
    turn = eye.rotation_euler.to_matrix()
    up, back = turn @ Vector((0, 1, 0)), turn @ Vector((0, 0, 1))
    cells = (rows / 2 - np.arange(rows)) * eye.data.ortho_scale / depth.shape[1]
    return eye.location.z + up.z * cells[:, None] - back.z * depth


# --- Paints -------------------------------------------------------------------------------------

_paints = {}


def paint_of(code, rough=0.75, metal=0.0, glow=0.0, vary=0.10, grain=0.0, marked=0.0,
             shaded=False):
    """A painted surface. `vary` lets planks, slates and stones differ from one another a little,
    `grain` adds soft blotches, `marked` (0 to 1) puts it into the mask that `shoot` returns,
    `shaded` takes the shades that the shape itself carries, as slates do."""
    key = (code, rough, metal, glow, vary, grain, marked, shaded)
    if key in _paints:
        return _paints[key]
    surface = bpy.data.materials.new(code)
    surface.use_nodes = True
    nodes, links = surface.node_tree.nodes, surface.node_tree.links
    body = nodes["Principled BSDF"]
    body.inputs["Roughness"].default_value = rough
    body.inputs["Metallic"].default_value = metal
    body.inputs["Specular"].default_value = 0.25
    tone = nodes.new("ShaderNodeHueSaturation")
    tone.inputs["Color"].default_value = (*colour(code), 1)
    links.new(tone.outputs[0], body.inputs["Base Color"])
    value = _random_tone(nodes, links, vary)
    if grain:
        value = _blotches(nodes, links, value, grain)
    if shaded:
        value = _own_shades(nodes, links, value)
    links.new(value, tone.inputs["Value"])
    if glow:
        links.new(tone.outputs[0], body.inputs["Emission"])
        body.inputs["Emission Strength"].default_value = glow
    if marked:
        mask = nodes.new("ShaderNodeOutputAOV")
        mask.name = "marked"
        mask.inputs["Value"].default_value = marked
    _paints[key] = surface
    return surface


def _random_tone(nodes, links, vary):
    """One lightness for each separate piece of a shape."""
    geometry = nodes.new("ShaderNodeNewGeometry")
    spread = nodes.new("ShaderNodeMath")
    spread.operation = "MULTIPLY_ADD"
    spread.inputs[1].default_value = 2 * vary
    spread.inputs[2].default_value = 1 - vary
    links.new(geometry.outputs["Random Per Island"], spread.inputs[0])
    return spread.outputs[0]


def _blotches(nodes, links, value, grain):
    where = nodes.new("ShaderNodeTexCoord")
    blotch = nodes.new("ShaderNodeTexNoise")
    blotch.inputs["Scale"].default_value = 2.6
    blotch.inputs["Detail"].default_value = 1.5
    links.new(where.outputs["Object"], blotch.inputs["Vector"])
    add = nodes.new("ShaderNodeMath")
    add.operation = "MULTIPLY_ADD"
    add.inputs[1].default_value = 2.4 * grain
    shifted = nodes.new("ShaderNodeMath")
    shifted.inputs[1].default_value = -1.2 * grain
    links.new(value, shifted.inputs[0])
    links.new(blotch.outputs["Fac"], add.inputs[0])
    links.new(shifted.outputs[0], add.inputs[2])
    return add.outputs[0]


def _own_shades(nodes, links, value):
    shade, times = nodes.new("ShaderNodeAttribute"), nodes.new("ShaderNodeMath")
    shade.attribute_name, times.operation = "shade", "MULTIPLY"
    links.new(value, times.inputs[0])
    links.new(shade.outputs["Fac"], times.inputs[1])
    return times.outputs[0]


class Palette:
    """The colony's colours. Reading one makes its paint, anew in each scene."""
    COLOURS = {
        "cream": ("F2DDB2", dict(grain=.06, vary=.03)),
        "stone": ("C9B593", dict(vary=.13, grain=.05)),
        "rock": ("A39A90", dict(vary=.14, grain=.06)),
        "slate": ("4A83C4", dict(vary=.16, rough=.7, shaded=True)),
        "slate_deep": ("3D62B4", dict(vary=.16, rough=.7, shaded=True)),
        "gilded": ("FFC233", dict(vary=.12, rough=.4, glow=.14, shaded=True)),
        "timber": ("A5683A", dict(vary=.12, grain=.05)),
        "timber_dark": ("6E4228", dict(vary=.10)),
        "timber_light": ("D49A5C", dict(vary=.12, grain=.05)),
        "timber_fresh": ("F0C583", dict(vary=.09, grain=.05)),
        "brass": ("F4B53F", dict(rough=.34, metal=.55, vary=.03)),
        "copper": ("DD7A43", dict(rough=.36, metal=.5, vary=.03)),
        "iron": ("59606E", dict(rough=.45, metal=.35, vary=.06)),
        "steel": ("B9C6D6", dict(rough=.35, metal=.4, vary=.04)),
        "dark": ("2C2733", dict(vary=.05)),
        "teal": ("17B3A6", dict(vary=.03)),
        "teal_deep": ("0C8088", dict(vary=.03)),
        "red": ("D9483B", dict(vary=.04)),
        "white": ("FBF6E8", dict(vary=.03)),
        "gold": ("FFC126", dict(rough=.25, vary=.17, glow=.10)),
        "violet": ("A04BE8", dict(rough=.2, vary=.14, glow=.35)),
        "lamp": ("FFC95A", dict(glow=1.6, vary=0)),
        "glass": ("8FE3F0", dict(rough=.12, vary=.04, glow=.25)),
        "leaf": ("6DB33A", dict(vary=.14, grain=.06)),
        "leaf_deep": ("3F8F3C", dict(vary=.12, grain=.06)),
        "grass": ("8CC63F", dict(vary=.12)),
        "straw": ("EBC765", dict(vary=.10)),
        "leather": ("8A5330", dict(vary=.04)),
        "rope": ("D9BC86", dict(vary=.05)),
    }

    def __getattr__(self, name):
        code, looks = self.COLOURS[name]
        return paint_of(code, **looks)


P = Palette()


# --- Shapes -------------------------------------------------------------------------------------

def thing(mesh, paint, bevel=0.0, segments=2, smooth=True, parent=None):
    """Makes an object of a bmesh, with rounded edges that catch the light."""
    data = bpy.data.meshes.new("shape")
    mesh.normal_update()
    mesh.to_mesh(data)
    mesh.free()
    made = bpy.data.objects.new("shape", data)
    bpy.context.scene.collection.objects.link(made)
    data.materials.append(paint)
    if smooth:
        data.polygons.foreach_set("use_smooth", [True] * len(data.polygons))
        data.use_auto_smooth = True
        data.auto_smooth_angle = math.radians(38)
    if bevel:
        rounding = made.modifiers.new("edges", "BEVEL")
        rounding.width, rounding.segments, rounding.limit_method = bevel, segments, "ANGLE"
        rounding.angle_limit = math.radians(35)
    made.parent = parent
    return made


def _at(made, x, y, z, turn=0.0, lean=(0, 0)):
    # Faces in exactly the same plane would turn black, so that each shape stands a hair apart.
    _at.count = (getattr(_at, "count", 0) + 7) % 23
    made.location = (x, y, z + _at.count * .0004)
    made.rotation_euler = (lean[0], lean[1], turn)
    return made


def group(x=0, y=0, z=0, parent=None, turn=0.0):
    """An invisible joint: whatever hangs on it moves and turns with it."""
    joint = bpy.data.objects.new("joint", None)
    bpy.context.scene.collection.objects.link(joint)
    joint.location, joint.parent, joint.rotation_euler = (x, y, z), parent, (0, 0, turn)
    return joint


def around(count, radius, x=0, y=0, start=0.0):
    """`count` places on a circle, each with the angle at which it lies. The first one lies `start` steps from +x."""
    for i in range(count):
        angle = 2 * math.pi * (i + start) / count
        yield x + radius * math.cos(angle), y + radius * math.sin(angle), angle


def span(mesh, rows, closed=False):
    """Faces between rows of corners; `closed` also joins the end of each row to its beginning."""
    count = len(rows[0])
    for one, other in zip(rows, rows[1:]):
        for k in range(count if closed else count - 1):
            after = (k + 1) % count
            mesh.faces.new((one[k], other[k], other[after], one[after]))


def box(x, y, z, sx, sy, sz, paint, bevel=0.05, turn=0.0, lean=(0, 0), top=1.0, parent=None):
    """A box standing on z; `top` below 1 makes it narrower upwards."""
    mesh = bmesh.new()
    bmesh.ops.create_cube(mesh, size=1)
    for corner in mesh.verts:
        taper = top if corner.co.z > 0 else 1
        corner.co = Vector((corner.co.x * sx * taper, corner.co.y * sy * taper, (corner.co.z + .5) * sz))
    return _at(thing(mesh, paint, bevel, parent=parent), x, y, z, turn, lean)


def post(x, y, z, radius, height, paint, top=None, sides=24, bevel=0.03, lean=(0, 0), turn=0.0,
         parent=None):
    """A round post or, with `top` as the upper radius, a cone or a barrel half."""
    mesh = bmesh.new()
    bmesh.ops.create_cone(mesh, cap_ends=True, segments=sides, radius1=radius,
                          radius2=radius if top is None else max(top, .001), depth=height,
                          matrix=Matrix.Translation((0, 0, height / 2)))
    return _at(thing(mesh, paint, bevel, parent=parent), x, y, z, turn, lean)


def ball(x, y, z, radius, paint, squash=(1, 1, 1), detail=24, parent=None, turn=0.0, lean=(0, 0)):
    """A ball around its middle; `squash` stretches it along each axis."""
    mesh = bmesh.new()
    bmesh.ops.create_uvsphere(mesh, u_segments=detail, v_segments=detail * 2 // 3, radius=radius,
                              matrix=Matrix.Diagonal((*squash, 1)))
    return _at(thing(mesh, paint, parent=parent), x, y, z, turn, lean)


def lathe(x, y, z, outline, paint, sides=32, parent=None, lean=(0, 0), turn=0.0, bevel=0.0):
    """Turns an outline of (radius, height) points round the upright axis: domes, pots, bells."""
    mesh = bmesh.new()
    rings = []
    for radius, height in outline:
        rings.append([mesh.verts.new((max(radius, .001) * math.cos(a), max(radius, .001) * math.sin(a), height))
                      for a in np.linspace(0, 2 * math.pi, sides, endpoint=False)])
    for lower, upper in zip(rings, rings[1:]):
        for i in range(sides):
            j = (i + 1) % sides
            mesh.faces.new((lower[i], lower[j], upper[j], upper[i]))
    mesh.faces.new(list(reversed(rings[0])))
    mesh.faces.new(rings[-1])
    return _at(thing(mesh, paint, bevel, parent=parent), x, y, z, turn, lean)


def ring(x, y, z, radius, thickness, paint, lean=(0, 0), turn=0.0, parent=None, sides=32):
    """A torus lying flat unless it is leant."""
    mesh = bmesh.new()
    rounds = []
    for a in np.linspace(0, 2 * math.pi, sides, endpoint=False):
        rounds.append([mesh.verts.new(((radius + thickness * math.cos(b)) * math.cos(a),
                                       (radius + thickness * math.cos(b)) * math.sin(a),
                                       thickness * math.sin(b)))
                       for b in np.linspace(0, 2 * math.pi, 10, endpoint=False)])
    span(mesh, rounds + rounds[:1], closed=True)
    return _at(thing(mesh, paint, parent=parent), x, y, z, turn, lean)


def pipe(points, radius, paint, parent=None):
    """A bent pipe through the points, with round elbows."""
    curve = bpy.data.curves.new("pipe", "CURVE")
    curve.dimensions, curve.bevel_depth, curve.bevel_resolution = "3D", radius, 4
    curve.use_fill_caps = True
    line = curve.splines.new("POLY")
    rounded = _elbows([Vector(p) for p in points], radius * 2.2)
    line.points.add(len(rounded) - 1)
    for place, point in zip(line.points, rounded):
        place.co = (*point, 1)
    made = bpy.data.objects.new("pipe", curve)
    bpy.context.scene.collection.objects.link(made)
    curve.materials.append(paint)
    made.parent = parent
    return made


def _elbows(points, size):
    rounded = [points[0]]
    for before, corner, after in zip(points, points[1:], points[2:]):
        a = corner + (before - corner).normalized() * min(size, (before - corner).length * .45)
        b = corner + (after - corner).normalized() * min(size, (after - corner).length * .45)
        rounded += [a.lerp(corner, t).lerp(corner.lerp(b, t), t) for t in np.linspace(0, 1, 7)]
    return rounded + [points[-1]]


def slab(outline, z, height, paint, bevel=0.04, parent=None):
    """A flat plate with the given outline of (x, y) points, anticlockwise."""
    mesh = bmesh.new()
    lower = [mesh.verts.new((x, y, z)) for x, y in outline]
    upper = [mesh.verts.new((x, y, z + height)) for x, y in outline]
    mesh.faces.new(list(reversed(lower)))
    mesh.faces.new(upper)
    for i in range(len(outline)):
        j = (i + 1) % len(outline)
        mesh.faces.new((lower[i], lower[j], upper[j], upper[i]))
    return thing(mesh, paint, bevel, parent=parent)


def chisel(mesh, flatness):
    """Wraps a heap of points in large faces; those that differ by less than `flatness` degrees become one."""
    bmesh.ops.convex_hull(mesh, input=mesh.verts)
    bmesh.ops.delete(mesh, geom=[v for v in mesh.verts if not v.link_faces], context="VERTS")
    bmesh.ops.dissolve_limit(mesh, angle_limit=math.radians(flatness), verts=mesh.verts, edges=mesh.edges)


def boulder(x, y, z, size, paint, flat=0.8, seed=1, bevel=0.05):
    """A chiselled stone of a few large faces, standing on z."""
    dice = random.Random(seed)
    mesh = bmesh.new()
    for _ in range(16):
        way = Vector((dice.gauss(0, 1), dice.gauss(0, 1), dice.gauss(0, 1))).normalized()
        mesh.verts.new((way.x * size, way.y * size, (way.z + .75) * size * flat))
    chisel(mesh, 14)
    return _at(thing(mesh, paint, bevel * size * 2), x, y, z, dice.uniform(0, 6))


def crystal(x, y, z, radius, height, paint, lean=(0, 0), turn=0.0, parent=None):
    """A six-sided crystal with a pointed top."""
    mesh = bmesh.new()
    rings = [[mesh.verts.new((r * radius * math.cos(a), r * radius * math.sin(a), h * height))
              for a in np.linspace(0, 2 * math.pi, 6, endpoint=False)] for r, h in ((.72, 0), (1, .62))]
    tip = mesh.verts.new((radius * .1, 0, height))
    for i in range(6):
        j = (i + 1) % 6
        mesh.faces.new((rings[0][i], rings[0][j], rings[1][j], rings[1][i]))
        mesh.faces.new((rings[1][i], rings[1][j], tip))
    mesh.faces.new(list(reversed(rings[0])))
    return _at(thing(mesh, paint, radius * .08, 1, smooth=False, parent=parent), x, y, z, turn, lean)


def double_crystal(levels, paint, bevel, parent=None):
    """A six-sided crystal with a point at either end, from its (height, radius) levels."""
    mesh = bmesh.new()
    rings = [[mesh.verts.new((r * math.cos(a), r * math.sin(a), h)) for a in np.linspace(0, 2 * math.pi, 6, endpoint=False)]
             for h, r in levels]
    for lower, upper in zip(rings, rings[1:]):
        for i in range(6):
            mesh.faces.new((lower[i], lower[(i + 1) % 6], upper[(i + 1) % 6], upper[i]))
    bmesh.ops.remove_doubles(mesh, verts=mesh.verts, dist=.01)
    return thing(mesh, paint, bevel, smooth=False, parent=parent)


def crystals(x, y, z, spread, size, count, paint, seed=1, parent=None):
    """A cluster of crystals: tall ones in the middle, leaning outwards at the rim."""
    dice = random.Random(seed)
    for _ in range(round(count * 1.5)):
        away, way = spread * math.sqrt(dice.random()), dice.uniform(0, 2 * math.pi)
        dx, dy = away * math.cos(way), away * math.sin(way)
        tall = size * (1.35 - .75 * away / max(spread, .01)) * dice.uniform(.8, 1.2)
        tip = .55 * away / max(spread, .01) + .08
        crystal(x + dx, y + dy, z - .05 * size, size * .21 * dice.uniform(.8, 1.25), tall, paint,
                lean=(-math.sin(way) * tip, math.cos(way) * tip), turn=0, parent=parent)


# --- Parts of buildings -------------------------------------------------------------------------

def house_paints(stage):
    """Beams, slates and trim of a house: it begins in plain timber and is richer from its third stage on."""
    return (P.timber, P.slate, P.timber) if stage < 3 else (P.timber_dark, P.slate_deep, P.brass)


def roof(x, y, z, sx, sy, height, paint, ridge=0.0, rows=5, trim=None):
    """A hipped roof of thick, staggered slates. `ridge` is the length of the ridge along x,
    or along y if it is negative."""
    top = group(x, y, z)
    along_x, along_y = (ridge, 0) if ridge >= 0 else (0, -ridge)
    eaves = [(-sx / 2, -sy / 2), (sx / 2, -sy / 2), (sx / 2, sy / 2), (-sx / 2, sy / 2)]
    crest = [(-along_x / 2, -along_y / 2), (along_x / 2, -along_y / 2),
             (along_x / 2, along_y / 2), (-along_x / 2, along_y / 2)]
    for i in range(4):
        j = (i + 1) % 4
        slates([Vector((*eaves[i], 0)), Vector((*eaves[j], 0)),
                Vector((*crest[j], height)), Vector((*crest[i], height))], paint, rows, parent=top)
    under = bmesh.new()
    low = [under.verts.new((ex, ey, -.015)) for ex, ey in eaves]
    high = [under.verts.new((cx * .98, cy * .98, height - .05)) for cx, cy in crest]
    for i in range(4):
        j = (i + 1) % 4
        under.faces.new((low[i], low[j], high[j], high[i]))
    under.faces.new(list(reversed(low)))
    bmesh.ops.remove_doubles(under, verts=under.verts, dist=.001)
    thing(under, P.timber_dark, parent=top)
    if trim:
        for (ex, ey), (cx, cy) in zip(eaves, crest):
            beam((ex, ey, .07), (cx, cy, height + .09), .11, trim, parent=top)
        if ridge:
            beam((-along_x / 2, -along_y / 2, height + .09), (along_x / 2, along_y / 2, height + .09), .11,
                 trim, parent=top)
    return top


def gable(x, y, z, sx, sy, height, paint, along="y", rows=4, trim=None, wall=None):
    """A saddle roof over a block of sx by sy, its ridge running along the given axis, with walled
    ends and barge boards."""
    top = group(x, y, z, turn=0 if along == "y" else -math.pi / 2)
    overhang = .14
    wide, long = (sx, sy) if along == "y" else (sy, sx)
    reach = height * (1 + overhang / (wide / 2))
    low = height - reach
    a, b = wide / 2 + overhang, long / 2 + overhang
    ridge_front, ridge_back = Vector((0, -b, height)), Vector((0, b, height))
    for side in (1, -1):
        front, back = Vector((side * a, -b, low)), Vector((side * a, b, low))
        corners = [front, back, ridge_back, ridge_front] if side > 0 else [back, front, ridge_front, ridge_back]
        slates(corners, paint, rows, parent=top)
    end = bmesh.new()
    rim = [[end.verts.new((px, py, pz)) for px, pz in ((-wide / 2, 0), (wide / 2, 0), (0, height))]
           for py in (-long / 2, long / 2)]
    end.faces.new(rim[0])
    end.faces.new(list(reversed(rim[1])))
    end.faces.new((rim[0][1], rim[1][1], rim[1][2], rim[0][2]))
    end.faces.new((rim[0][2], rim[1][2], rim[1][0], rim[0][0]))
    thing(end, wall or P.cream, parent=top)
    for py in (-b, b):
        for side in (-1, 1):
            beam((side * a, py, low - .02), (0, py, height + .02), .12, trim or P.timber, parent=top)
    beam((0, -b - .04, height + .05), (0, b + .04, height + .05), .1, trim or P.timber, parent=top)
    return top


def slates(corners, paint, rows, parent=None):
    """Covers a four-sided slope (eaves left, eaves right, top right, top left) with slates."""
    low_left, low_right, top_right, top_left = corners
    out = (low_right - low_left).cross(top_left - low_left)
    if out.length < 1e-5:
        out = (low_right - low_left).cross(top_right - low_left)
    out.normalize()
    slope = ((top_left + top_right) / 2 - (low_left + low_right) / 2).length
    wide = slope / rows * 1.15
    mesh = bmesh.new()
    for row in range(rows):
        a, b = row / rows, min(1, (row + 1.12) / rows)
        left, right = low_left.lerp(top_left, a), low_right.lerp(top_right, a)
        left_up, right_up = low_left.lerp(top_left, b), low_right.lerp(top_right, b)
        length = (right - left).length
        count = max(1, round(length / wide))
        cuts = [0] + [(i + (.5 if row % 2 else 0)) / count for i in range(0 if row % 2 else 1, count)] + [1]
        for start, end in zip(cuts, cuts[1:]):
            if end - start < 1e-4:
                continue
            _slate(mesh, left.lerp(right, start), left.lerp(right, end),
                   left_up.lerp(right_up, end), left_up.lerp(right_up, start), out)
    return thing(mesh, paint, .014, 1, parent=parent)


def _slate(mesh, a, b, c, d, out):
    """One slate: thick and light at its lower edge, thin and dark where the next row lies on it."""
    shade = mesh.loops.layers.float.get("shade") or mesh.loops.layers.float.new("shade")
    low = [mesh.verts.new(p) for p in (a, b, c, d)]
    high = [mesh.verts.new(p) for p in (a + out * .10, b + out * .10,
                                        c + out * .012, d + out * .012)]
    for loop, light in zip(mesh.faces.new(high).loops, (1.12, 1.12, .66, .66)):
        loop[shade] = light
    sides = [mesh.faces.new((low[i], low[(i + 1) % 4], high[(i + 1) % 4], high[i])) for i in range(4)]
    for side in sides:
        for loop in side.loops:
            loop[shade] = .5


def cone_roof(x, y, z, radius, height, paint, rows=5, sides=12):
    """A pointed round roof of slates."""
    top = group(x, y, z)
    rings = [(radius * (1 - t), height * t) for t in np.linspace(0, 1, rows + 1)]
    for row, ((r0, z0), (r1, z1)) in enumerate(zip(rings, rings[1:])):
        mesh = bmesh.new()
        count = max(6, round(sides * (1 - row / rows * .55)))
        for i in range(count):
            a0 = 2 * math.pi * (i + .5 * (row % 2)) / count
            a1 = a0 + 2 * math.pi / count
            a, b = (Vector((r0 * math.cos(a), r0 * math.sin(a), z0)) for a in (a0, a1))
            grow = max(r1 - (r0 - r1) * .1, .004)
            c, d = (Vector((grow * math.cos(a), grow * math.sin(a), z1 + (z1 - z0) * .1)) for a in (a1, a0))
            out = (b - a).cross(d - a).normalized()
            _slate(mesh, a, b, c, d, out)
        thing(mesh, paint, .014, 1, parent=top)
    lathe(0, 0, -.02, [(r * .985, h) for r, h in rings], P.timber_dark, sides=24, parent=top)
    return top


def dome_ribs(x, y, z, radius, height, count, bends, thick, paint):
    """Pipes that run over a dome from its foot almost to its top."""
    for i in range(count):
        a = 2 * math.pi * (i + .5) / count
        pipe([(x + radius * math.cos(t) * math.cos(a), y + radius * math.cos(t) * math.sin(a), z + height * math.sin(t))
              for t in np.linspace(0, 1.45, bends)], thick, paint)


def beam(start, end, thick, paint, parent=None, bevel=0.02):
    """A square beam between two points."""
    start, end = Vector(start), Vector(end)
    length = (end - start).length
    made = box(0, 0, 0, thick, thick, length, paint, bevel, parent=parent)
    made.rotation_mode = "QUATERNION"
    made.rotation_quaternion = (end - start).to_track_quat("Z", "Y")
    made.location = start
    return made


def round_beam(start, end, radius, paint, parent=None, top=None):
    start, end = Vector(start), Vector(end)
    made = post(0, 0, 0, radius, (end - start).length, paint, top, 14, .015, parent=parent)
    made.rotation_mode = "QUATERNION"
    made.rotation_quaternion = (end - start).to_track_quat("Z", "Y")
    made.location = start
    return made


def frame(x, y, z, sx, sy, sz, paint, thick=0.2, rails=True, parent=None):
    """Corner posts and the rails between them, a hand's breadth before the wall."""
    for px in (-sx / 2, sx / 2):
        for py in (-sy / 2, sy / 2):
            box(x + px, y + py, z, thick, thick, sz, paint, .03, parent=parent)
    if rails:
        for height in (z, z + sz - thick * .8):
            box(x, y, height, sx + thick * .3, sy + thick * .3, thick * .8, paint, .03, parent=parent)


def storey(x, y, z, sx, sy, sz, beams, thick, rails=True, wall=None):
    """A plastered block in a frame of timber."""
    box(x, y, z, sx, sy, sz, wall or P.cream, .04)
    frame(x, y, z, sx, sy, sz, beams, thick, rails)


def quoins(x, y, z, sx, sy, sz, paint, size=0.3):
    """Corner stones, long and short in turn."""
    rows = max(2, round(sz / (size * .8)))
    tall = sz / rows
    for px in (-1, 1):
        for py in (-1, 1):
            for row in range(rows):
                long, short = size * 1.5, size * .85
                wx, wy = (long, short) if row % 2 else (short, long)
                box(x + px * (sx / 2 - wx / 2 + .045), y + py * (sy / 2 - wy / 2 + .045), z + row * tall,
                    wx, wy, tall * .94, paint, .03)


def stones(x, y, z, sx, sy, height, paint, size=0.42):
    """A low wall of thick, uneven blocks round a rectangle: plinths and yards."""
    dice = random.Random(3)
    for side in range(4):
        length = sx if side % 2 == 0 else sy
        count = max(2, round(length / size))
        cuts = [0] + sorted((i + dice.uniform(-.18, .18)) / count for i in range(1, count)) + [1]
        for a, b in zip(cuts, cuts[1:]):
            middle, wide = ((a + b) / 2 - .5) * length, (b - a) * length * .97
            if side % 2 == 0:
                place, span = (x + middle, y + (sy / 2 if side else -sy / 2)), (wide, size * .62)
            else:
                place, span = (x + (sx / 2 if side == 1 else -sx / 2), y + middle), (size * .62, wide)
            box(*place, z, *span, height * dice.uniform(.92, 1.06), paint, .05)


def tent(x, y, z, wide, long, height, cloths, turn=0.0, stripes=7):
    """A ridge tent of striped cloth, open towards -y, on three poles."""
    top = group(x, y, z, turn=turn)
    for side in (-1, 1):
        for i in range(stripes):
            a, b = ((i + end) / stripes * long - long / 2 for end in (0, 1))
            mesh = bmesh.new()
            sag = [(side * wide / 2 * t, height * (1 - t) - .08 * height * math.sin(math.pi * t)) for t in (0, .25, .5, .75, 1)]
            rows = [[mesh.verts.new((across, along, up)) for across, up in sag] for along in (a, b)]
            for k in range(4):
                mesh.faces.new((rows[0][k], rows[0][k + 1], rows[1][k + 1], rows[1][k])[::side])
            thing(mesh, cloths[i % len(cloths)], parent=top).modifiers.new("cloth", "SOLIDIFY").thickness = .05
    end = bmesh.new()
    end.faces.new([end.verts.new(corner) for corner in ((wide * .4, 0, 0), (-wide * .4, 0, 0), (0, 0, height * .85))])
    thing(end, P.dark, parent=top)
    round_beam((0, -long / 2 - .1, height), (0, long / 2 + .1, height), .05, P.timber, top)
    for along in (-long / 2 - .03, long / 2 + .03):
        round_beam((0, along, 0), (0, along, height + .12), .045, P.timber, top)
    return top


def seen_walls(x, y, out):
    """The middles of a tower's two walls that the viewer sees, `out` from its axis: (side, x, y)."""
    return ("x", x + out, y), ("y", x, y - out)


def on_wall(side, x, y, z):
    """A joint on a wall, turned so that -y looks out of it. Sides: "x" and "y" are the two the
    viewer sees."""
    return group(x, y, z, turn=math.pi / 2 if side == "x" else 0)


def window(side, x, y, z, wide=0.42, tall=0.6, arch=False):
    """A glowing window with a thick frame and a sill; z is its lower edge."""
    wall, wood = on_wall(side, x, y, z), P.timber_dark
    box(0, 0, -.06, wide + .2, .12, tall + .16, wood, .03, parent=wall)
    box(0, -.04, 0, wide, .1, tall, P.lamp, .01, parent=wall)
    if arch:
        disc(0, -.01, tall, wide / 2 + .1, .12, wood, parent=wall)
        disc(0, -.04, tall, wide / 2, .11, P.lamp, parent=wall)
    box(0, -.075, 0, .05, .06, tall + (wide / 2 if arch else 0), wood, .01, parent=wall)
    box(0, -.075, tall * .5, wide, .06, .05, wood, .01, parent=wall)
    box(0, -.1, -.12, wide + .3, .2, .09, P.stone, .025, parent=wall)
    return wall


def disc(x, y, z, radius, thick, paint, parent=None, sides=32, bevel=.015):
    """A round plate standing upright and looking towards -y."""
    mesh = bmesh.new()
    bmesh.ops.create_cone(mesh, cap_ends=True, segments=sides, radius1=radius, radius2=radius, depth=thick,
                          matrix=Matrix.Rotation(math.pi / 2, 4, "X"))
    return _at(thing(mesh, paint, bevel, parent=parent), x, y, z)


def door(side, x, y, z, wide=0.7, tall=1.0, paint=None):
    """A planked door in a stone arch, with brass bands and a step."""
    wall, paint = on_wall(side, x, y, z), paint or P.timber
    disc(0, -.02, tall, wide / 2 + .14, .16, P.stone, parent=wall)
    disc(0, -.07, tall, wide / 2, .14, paint, parent=wall)
    box(0, -.02, 0, wide + .28, .16, tall, P.stone, .03, parent=wall)
    for i in range(4):
        box((i - 1.5) * wide / 4, -.07, 0, wide / 4 * .97, .14, tall + .1, paint, .015, parent=wall)
    for height in (tall * .22, tall * .75):
        box(0, -.15, height, wide * .96, .04, .07, P.brass, .01, parent=wall)
    ball(wide * .3, -.18, tall * .5, .05, P.brass, parent=wall)
    box(0, -.26, -.1, wide + .4, .4, .137, P.stone, .03, parent=wall)
    return wall


def gear(x, y, z, radius, thick, paint, teeth=10, hub=None):
    """An upright cogwheel looking towards -y, with a bore and spokes. Returns its joint: turn it
    about its y axis."""
    axle = group(x, y, z)
    rim = bmesh.new()
    outline = []
    for tooth in range(teeth):
        for part, r in ((-.27, .86), (-.17, 1.04), (.17, 1.04), (.27, .86)):
            angle = 2 * math.pi * (tooth + part) / teeth
            outline.append((r * radius, angle))
    hole = radius * .58
    faces = []
    for depth in (-thick / 2, thick / 2):
        outer = [rim.verts.new((r * math.cos(a), depth, r * math.sin(a))) for r, a in outline]
        inner = [rim.verts.new((hole * math.cos(a), depth, hole * math.sin(a))) for _, a in outline]
        faces.append((outer, inner))
    count = len(outline)
    for i in range(count):
        j = (i + 1) % count
        (fo, fi), (bo, bi) = faces
        rim.faces.new((fi[i], fi[j], fo[j], fo[i]))
        rim.faces.new((bo[i], bo[j], bi[j], bi[i]))
        rim.faces.new((fo[i], fo[j], bo[j], bo[i]))
        rim.faces.new((bi[i], bi[j], fi[j], fi[i]))
    bmesh.ops.recalc_face_normals(rim, faces=rim.faces)
    thing(rim, paint, .025, parent=axle)
    for i in range(5):
        box(0, 0, 0, radius * .14, thick * .7, radius * .62, paint, .02, lean=(0, 2 * math.pi * i / 5), parent=axle)
    disc(0, -thick * .1, 0, radius * .24, thick * 1.5, hub or paint, parent=axle)
    return axle


def bush(x, y, z, size, paint=None, seed=1, flowers=None):
    """A bush of a few soft balls, lighter towards the top."""
    dice = random.Random(seed)
    for _ in range(5):
        way, away = dice.uniform(0, 6.28), size * dice.uniform(.3, .6)
        leaves(x + away * math.cos(way), y + away * math.sin(way), z + size * dice.uniform(.3, .5),
               size * dice.uniform(.45, .62), paint or P.leaf, dice.random())
    leaves(x, y, z + size * .65, size * .62, paint or P.leaf, dice.random())
    if flowers:
        for _ in range(9):
            way, up = dice.uniform(0, 6.28), dice.uniform(.2, 1.2)
            ball(x + size * .95 * math.cos(way) * math.cos(up), y + size * .95 * math.sin(way) * math.cos(up),
                 z + size * (.35 + .85 * math.sin(up)), size * .13, flowers, detail=10)


def leaves(x, y, z, size, paint, seed=0.0):
    """One ball of foliage with a lumpy, leafy surface."""
    mesh = bmesh.new()
    bmesh.ops.create_icosphere(mesh, subdivisions=4, radius=size)
    shift = Vector((seed * 40, seed * 17, 0))
    for corner in mesh.verts:
        way = corner.co.normalized()
        bumps = noise.noise(way * 2.3 + shift) * .16 - abs(noise.noise(way * 4.2 + shift)) * .20
        corner.co *= 1 + bumps
    return _at(thing(mesh, paint), x, y, z)


def lantern(x, y, z, height=0.9, parent=None):
    post(x, y, z, .05, height, P.iron, sides=10, parent=parent)
    post(x, y, z, .11, .08, P.iron, sides=10, parent=parent)
    post(x, y, z + height, .10, .22, P.lamp, .14, 8, .02, parent=parent)
    post(x, y, z + height + .22, .19, .14, P.brass, .02, 8, .01, parent=parent)


def crate(x, y, z, size, turn=0.0, parent=None):
    """A supply crate with brass corners."""
    top = group(x, y, z, parent, turn)
    box(0, 0, 0, size * .94, size * .94, size * .94, P.timber_light, .02, parent=top)
    frame(0, 0, 0, size * .88, size * .88, size, P.timber, size * .16, parent=top)
    return top


def barrel(x, y, z, radius, height, parent=None):
    shape = [(radius * .82, 0), (radius, height * .35), (radius, height * .65), (radius * .82, height)]
    made = lathe(x, y, z, shape, P.timber, sides=16, parent=parent)
    for h in (.2, .8):
        post(x, y, z + height * h - .03, radius * .95, .07, P.iron, sides=16, bevel=.01, parent=parent)
    return made


def standard(x, y, z, height, cloth, wide=.62, tall=1.0):
    """A banner with a crystal on it that hangs from a tall pole and faces the viewer."""
    post(x, y, z, .055, height, P.timber_dark, sides=10)
    ball(x, y, z + height + .05, .11, P.brass, detail=16)
    hung = group(x + .04, y - .04, z + height - .16, turn=math.pi / 4)
    round_beam((-wide / 2 - .05, 0, 0), (wide / 2 + .05, 0, 0), .045, P.brass, hung)
    hanging(cloth, wide, tall, hung)


def hanging(cloth, wide, tall, parent):
    """The cloth alone, from its upper edge down to two tips."""
    outline = ((-.5, 0), (-.5, -1), (0, -.8), (.5, -1), (.5, 0))
    mesh = bmesh.new()
    front, back = ([mesh.verts.new((px * wide, py, pz * tall)) for px, pz in outline] for py in (-.06, -.01))
    mesh.faces.new(front)
    mesh.faces.new(list(reversed(back)))
    for i in range(5):
        j = (i + 1) % 5
        mesh.faces.new((front[i], back[i], back[j], front[j]))
    bmesh.ops.recalc_face_normals(mesh, faces=mesh.faces)
    thing(mesh, cloth, smooth=False, parent=parent)
    disc(0, -.07, -.42 * tall, wide * .26, .04, P.white, parent, sides=4).scale = (1, 1, 1.5)


# --- Lists of pictures --------------------------------------------------------------------------

def building(cells, width, height):
    """How to look at a building: its still layers, moving layers and stages all share this."""
    def look():
        new_scene(samples=14)
        footprint_camera(cells, width, height)
    return look


def turning(width, height, offset_x, offset_y):
    """How to look at a tower's head. It is mirrored by the program, and its canvas lies offset_x
    left of and offset_y above the top corner of the tower's footprint."""
    def look():
        new_scene(samples=14, mirrored=True)
        camera(width, height, (offset_x, offset_y + 3 * HALF_CELL), mirrored=True)
    return look


def is_wanted(name):
    """Whether the command line asks for this picture: by its name, by its beginning, or for all."""
    chosen = sys.argv[sys.argv.index("--") + 1:] if "--" in sys.argv else []
    return any(name.rsplit("/", 1)[-1].startswith(start) for start in chosen or [""])


# The levels that bring a little more to each stage of a building. Its first level has the stage alone.
THREE_STAGES = ((2, 3), (5, 6), (8, 9, 10))


def make_levels(path, look, build, add, stages=THREE_STAGES):
    """Pictures of only what each level adds, to be laid over its stage and what the levels before it added.

    `build(stage)` makes the house, `add(stage, step)` what is new on and around it at its next level."""
    for stage, levels in enumerate(stages, 1):
        names = [f"{path}_level_{level}" for level in levels]
        if not any(map(is_wanted, names)):
            continue
        look()
        build(stage)
        before = finished()
        for step, name in enumerate(names, 1):
            before = _render_added(name, before, lambda: add(stage, step))


def make_colours(path, look, build, add):
    """The part of a building that the game paints in the colour of its level: `add` makes it, in white."""
    if is_wanted(f"{path}_colours"):
        look()
        build()
        _render_added(f"{path}_colours", finished(), lambda: add(paint_of("FFFFFF", vary=0)))


def _render_added(name, before, add):
    """Saves a picture of only what `add` brings to the stage, and returns one of everything."""
    house = set(bpy.data.objects)
    add()
    for made in set(bpy.data.objects) - house:
        made.visible_shadow = False                           # or half the house would be new
    after = finished()
    paint.save(paint.difference(before, after), name)
    print("made", name, flush=True)
    return after


def make(pictures):
    """Renders the wanted ones of a list of (name, look, build)."""
    for name, look, build in pictures:
        if is_wanted(name):
            look()
            build()
            render(name)
