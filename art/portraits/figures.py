"""Makes people for portraits: a body between joints, a face that looks at you, and clothes.

A figure faces -y and stands on the origin, about two metres tall. "left" and "right" are the viewer's.
Runs inside Blender, with the model maker's kit of the scene art.
"""
import math
import os
import sys

import bmesh
from mathutils import Matrix, Vector

sys.path.insert(0, os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "scene"))
import kit  # noqa: E402
from kit import P, beam, box, crystal, group, paint_of, pipe, post, ring, round_beam, slab, thing  # noqa: E402,F401

HEAD = 0.36

# Where the joints are when someone just stands there. A pose names only those that differ.
STANDING = {
    "hips": (0, 0, 0.82),
    "chest": (0, 0, 1.18),
    "left shoulder": (-0.27, 0, 1.27),
    "left elbow": (-0.41, -0.02, 1.03),
    "left hand": (-0.42, -0.14, 0.80),
    "right shoulder": (0.27, 0, 1.27),
    "right elbow": (0.41, -0.02, 1.03),
    "right hand": (0.42, -0.14, 0.80),
    "left knee": (-0.17, -0.06, 0.46),
    "left foot": (-0.21, 0, 0.10),
    "right knee": (0.17, -0.06, 0.46),
    "right foot": (0.21, 0, 0.10),
    "head": (0, -0.02, 1.66),
}


def cloth(code, **looks):
    return paint_of(code, **{"vary": 0, "rough": 0.8, **looks})


def living(skin):
    """Light comes back out of skin with the colour of blood: its shades are warm, never grey."""
    body = skin.node_tree.nodes["Principled BSDF"]
    body.inputs["Emission"].default_value = (1, 0.3, 0.13, 1)
    body.inputs["Emission Strength"].default_value = 0.16
    return skin


def flushed(skin, spots, fade=(0.03, 0.105), most=0.65):
    """The same skin with a soft blush round some points of what it covers."""
    face = skin.copy()
    nodes, links = face.node_tree.nodes, face.node_tree.links
    where = nodes.new("ShaderNodeTexCoord")
    colour = nodes["Hue Saturation Value"].outputs[0]
    for spot in spots:
        away, share, blush = (nodes.new(f"ShaderNode{kind}") for kind in ("VectorMath", "MapRange", "MixRGB"))
        away.operation, away.inputs[1].default_value = "DISTANCE", spot
        share.interpolation_type = "SMOOTHSTEP"
        for i, limit in enumerate((*fade, most, 0), 1):
            share.inputs[i].default_value = limit
        blush.inputs[2].default_value = (*kit.colour("F2805F"), 1)
        links.new(where.outputs["Object"], away.inputs[0])
        links.new(away.outputs["Value"], share.inputs[0])
        links.new(share.outputs[0], blush.inputs[0])
        links.new(colour, blush.inputs[1])
        colour = blush.outputs[0]
    links.new(colour, nodes["Principled BSDF"].inputs["Base Color"])
    return face


# Portraits are seen from close by, so their curves need more faces than a building's.


def ball(x, y, z, radius, paint, squash=(1, 1, 1), detail=40, **more):
    return kit.ball(x, y, z, radius, paint, squash, detail, **more)


def lathe(x, y, z, outline, paint, sides=56, **more):
    """The kit's lathe with a smooth line through the outline's points."""
    return kit.lathe(x, y, z, [(max(0.001, point.x), point.y) for point in smooth_line(outline)], paint, sides, **more)


def smooth_line(points, steps=4):
    points = [Vector(point) for point in points]
    smooth = [points[0]]
    for i, (a, b) in enumerate(zip(points, points[1:])):
        before, after = points[max(0, i - 1)], points[min(len(points) - 1, i + 2)]
        for t in (step / steps for step in range(1, steps + 1)):
            bend = (b - before) * (t - 2 * t**2 + t**3) * 0.5 + (after - a) * (t**3 - t**2) * 0.5
            smooth.append(a * (1 + 2 * t) * (1 - t) ** 2 + b * t**2 * (3 - 2 * t) + bend)
    return smooth


def limb(a, b, radius, end_radius, paint, parent=None):
    """A rounded, tapering piece between two joints."""
    round_beam(a, b, radius, paint, parent=parent, top=end_radius)
    ball(*a, radius, paint, parent=parent)
    ball(*b, end_radius, paint, parent=parent)


def upright_to(way):
    """The shortest turn that leads the z axis there: what was in front stays in front."""
    return Vector((0, 0, 1)).rotation_difference(Vector(way))


def between(a, b, share):
    return tuple(Vector(a).lerp(Vector(b), share))


def skull(paint, jaw, parent):
    """One smooth shape: round above, narrower towards the chin, which comes forward a little."""
    mesh = bmesh.new()
    bmesh.ops.create_uvsphere(mesh, u_segments=72, v_segments=54, radius=HEAD)
    for corner in mesh.verts:
        x, y, z = corner.co / HEAD
        low = max(0.0, -z - 0.05) / 0.95
        narrow = 1 - (0.30 - 0.3 * (jaw - 1)) * low**1.3
        corner.co = (
            Vector(
                (x * 0.94 * narrow, (y * 0.9 - 0.16 * low * (1 - low)) * (1 - 0.1 * low), z * (0.98 if z > 0 else 1.06))
            )
            * HEAD
        )
    return thing(mesh, paint, parent=parent)


class Person:
    """A body. Clothes and things are put on by the functions below or by whoever calls."""

    def __init__(self, pose=None, skin="F6BE95", wide=1.0, turn=0.0):
        self.at = {**STANDING, **(pose or {})}
        self.skin = living(cloth(skin, rough=0.6))
        self.wide = wide
        self.root = group(turn=math.radians(turn))
        self.head = None
        self.fists = {}

    # ---- Body -------------------------------------------------------------------------------------------

    def torso(self, paint, waist=0.19, chest=0.27, belt=None, depth=0.78):
        low, high = Vector(self.at["hips"]), Vector(self.at["chest"])
        trunk = group(*low, parent=self.root)
        trunk.rotation_mode = "QUATERNION"
        trunk.rotation_quaternion = upright_to(high - low)
        length, w = (high - low).length, self.wide
        body = lathe(
            0,
            0,
            -0.08,
            [
                (waist * 0.95 * w, 0),
                (waist * 1.05 * w, 0.06),
                (waist * w, 0.16),
                (chest * 0.93 * w, length * 0.8),
                (chest * w, length + 0.04),
                (chest * 0.88 * w, length + 0.15),
                (chest * 0.5 * w, length + 0.22),
                (0.1, length + 0.25),
            ],
            paint,
            parent=trunk,
        )
        body.scale.y = depth
        if belt:
            strap = lathe(
                0,
                0,
                0,
                [(waist * 1.09 * w, 0), (waist * 1.11 * w, 0.035), (waist * 1.09 * w, 0.07)],
                belt,
                parent=trunk,
            )
            strap.scale.y = depth
            box(0, -waist * 1.11 * w * depth, -0.005, 0.1, 0.03, 0.08, P.brass, 0.012, parent=trunk)
        self.trunk = trunk
        return trunk

    def legs(self, paint, boots, radius=0.105, cuff=None, tall=0.24):
        r = radius * (0.5 + 0.5 * self.wide)
        hips = self.at["hips"]
        for side, way in (("left", -1), ("right", 1)):
            top = (hips[0] + way * 0.1 * self.wide, hips[1], hips[2] - 0.05)
            knee, foot = self.at[f"{side} knee"], self.at[f"{side} foot"]
            limb(top, knee, r * 1.12, r * 0.95, paint, self.root)
            limb(knee, foot, r * 0.95, r * 0.85, paint, self.root)
            self.boot(knee, foot, r, boots, cuff, tall)

    def boot(self, knee, foot, r, paint, cuff, tall):
        shaft = Vector(knee) - Vector(foot)
        top = Vector(foot) + shaft.normalized() * tall
        limb(foot, tuple(top), r * 1.05, r * 1.12, paint, self.root)
        if cuff:
            round_beam(
                tuple(top - shaft.normalized() * 0.03),
                tuple(top + shaft.normalized() * 0.05),
                r * 1.28,
                cuff,
                parent=self.root,
                top=r * 1.34,
            )
        ankle = group(*foot, parent=self.root)
        if shaft.normalized().z < 0.85:  # in mid stride the sole follows the shin
            ankle.rotation_mode = "QUATERNION"
            ankle.rotation_quaternion = upright_to(shaft)
        ball(0, -0.08, -0.01, 0.12, paint, (0.85 * r / 0.105, 1.45, 0.72), parent=ankle)
        ball(0, -0.08, -0.065, 0.12, P.dark, (0.9 * r / 0.105, 1.5, 0.32), parent=ankle)

    def arms(self, sleeve, glove=None, radius=0.085, cuff=None, lower=None):
        for side in ("left", "right"):
            self.arm(side, sleeve, glove, radius, cuff, lower)

    def arm(self, side, sleeve, glove=None, radius=0.085, cuff=None, lower=None, waves=False):
        r = radius * (0.4 + 0.6 * self.wide)
        shoulder, elbow, hand = (self.at[f"{side} {joint}"] for joint in ("shoulder", "elbow", "hand"))
        limb(shoulder, elbow, r * 1.18, r, sleeve, self.root)
        limb(elbow, hand, r, r * 0.82, lower or sleeve, self.root)
        if cuff:
            round_beam(
                between(elbow, hand, 0.62), between(elbow, hand, 0.93), r * 1.08, cuff, parent=self.root, top=r * 1.3
            )
        (self.open_hand if waves else self.hand)(side, glove or self.skin, r)

    def hand(self, side, paint, r):
        """A fist: four fingers lie across the palm, the thumb over them. `held` turns it round what it holds."""
        elbow, hand = Vector(self.at[f"{side} elbow"]), Vector(self.at[f"{side} hand"])
        inwards = 1 if side == "left" else -1
        fist = self.fists[side] = group(*(hand + (hand - elbow).normalized() * 0.05), parent=self.root)
        fist.rotation_mode = "QUATERNION"
        across = (hand - elbow).cross(Vector((0, -1, 0)))
        if across.length < 0.04:  # the forearm points at the viewer
            across = Vector((0, 0, 1))
        self.turn_fist(side, across if across.x * inwards > 0 else -across)
        ball(0, 0, 0, r * 1.12, paint, (0.95, 0.85, 1.08), parent=fist)
        for i in range(4):
            z, long = (i - 1.5) * r * 0.5, r * (0.62 if i in (0, 3) else 0.72)
            limb((-long, -r * 0.5, z), (long, -r * 0.5, z), r * 0.36, r * 0.36, paint, fist)
        thumb = (inwards * r * 0.85, -r * 0.4, r * 0.7), (-inwards * r * 0.1, -r * 0.85, r * 0.95)
        limb(*thumb, r * 0.36, r * 0.31, paint, fist)

    def turn_fist(self, side, along):
        """Lays the fingers round something that runs along that line; their backs look at the viewer."""
        up = Vector(along).normalized()
        back = (Vector((0, 1, 0)) - up * up.y).normalized()
        self.fists[side].rotation_quaternion = Matrix((back.cross(up), back, up)).transposed().to_quaternion()

    def open_hand(self, side, paint, r):
        """Waves at the viewer, fingers up."""
        inwards = 1 if side == "left" else -1
        palm = group(*self.at[f"{side} hand"], parent=self.root)
        palm.rotation_euler = (math.radians(8), math.radians(-14 * inwards), 0)
        ball(0, 0, r * 0.7, r * 1.1, paint, (1.0, 0.55, 1.1), parent=palm)
        for i, long in enumerate((1.0, 1.25, 1.3, 1.1)):
            lean = (i - 1.5) * -0.17 * inwards
            root = Vector(((1.5 - i) * -0.55 * r * inwards, 0, r * 1.45))
            limb(
                root,
                root + Vector((-math.sin(lean), -0.12, math.cos(lean))) * r * long,
                r * 0.34,
                r * 0.29,
                paint,
                palm,
            )
        limb((inwards * r * 0.6, 0, r * 0.45), (inwards * r * 1.6, -r * 0.2, r * 1.15), r * 0.38, r * 0.3, paint, palm)

    # ---- Head -------------------------------------------------------------------------------------------

    def face(
        self, turn=0.0, nod=0.0, tilt=0.0, eyes="4A7FB5", brows="5B3520", mood="smile", lashes=False, jaw=1.0, size=0.88
    ):
        """Everything up to the hair. Moods: smile, laugh, grin, calm, stern, shout."""
        x, y, z = self.at["head"]
        chest = self.at["chest"]
        limb(
            (chest[0], chest[1], chest[2] + 0.12),
            (x, y + 0.03, z - 0.22),
            0.1 * self.wide**0.5,
            0.09,
            self.skin,
            self.root,
        )
        head = self.head = group(x, y, z, self.root)
        head.rotation_euler = (math.radians(nod), math.radians(tilt), math.radians(turn))
        head.scale = (size,) * 3
        skull(flushed(self.skin, [(way * 0.205, -0.26, -0.115) for way in (-1, 1)]), jaw, head)
        for way in (-1, 1):
            ball(way * 0.345, 0.02, -0.02, 0.075, self.skin, (0.55, 0.8, 1.15), parent=head)
            self.eye(head, way, eyes, lashes, mood)
            self.brow(head, way, cloth(brows), mood)
        nose = flushed(self.skin, [(0, 0, 0)], fade=(9, 10), most=0.3)  # in full light, it would be the palest spot of all
        ball(0, -0.343, -0.055, 0.047, nose, (0.95, 1.0, 0.85), parent=head)
        self.mouth(head, mood, lashes)
        return head

    def eye(self, head, way, colour, lashes, mood):
        white, iris, black = (
            cloth("FFFFFF", rough=0.2, glow=0.25),
            cloth(colour, rough=0.2, glow=0.15),
            cloth("1B1420", rough=0.1),
        )
        x, y, z = way * 0.135, -0.305, 0.015
        ball(x, y, z, 0.078, white, (0.9, 0.34, 1.14 if mood != "calm" else 0.95), parent=head, turn=way * 0.3)
        # The lid rests on the iris: white above it would make everybody stare.
        x_iris, z_iris = x - way * 0.010, z + 0.010
        ball(x_iris, y - 0.02, z_iris, 0.061, iris, (0.95, 0.3, 1.14), parent=head, turn=way * 0.25)
        ball(x_iris, y - 0.031, z_iris, 0.038, black, (0.95, 0.3, 1.16), parent=head, turn=way * 0.25)
        for across, up, size in ((-0.02, 0.027, 0.019), (0.02, -0.026, 0.0095)):
            ball(x_iris + across, y - 0.043, z_iris + up, size, cloth("FFFFFF", glow=1.5), (1, 0.5, 1), parent=head)
        lid = [
            (x + dx, y - 0.012 - 0.012 * (1 - abs(dx) / 0.08), z + dz)
            for dx, dz in ((-0.076, 0.03), (-0.04, 0.076), (0.0, 0.09), (0.04, 0.076), (0.076, 0.03))
        ]
        pipe(lid, 0.0175 if lashes else 0.0145, black, parent=head)
        if lashes:
            pipe(
                [(x + way * 0.07, y - 0.005, z + 0.04), (x + way * 0.115, y + 0.005, z + 0.075)],
                0.011,
                black,
                parent=head,
            )

    def brow(self, head, way, paint, mood):
        inner, outer = {
            "stern": (0.095, 0.17),
            "shout": (0.1, 0.175),
            "grin": (0.125, 0.175),
            "calm": (0.145, 0.14),
        }.get(mood, (0.15, 0.15))
        points = [
            (way * 0.065, -0.335, inner),
            (way * 0.14, -0.325, (inner + outer) / 2 + 0.022),
            (way * 0.215, -0.275, outer - 0.01),
        ]
        pipe(points, 0.025, paint, parent=head)

    def mouth(self, head, mood, lips):
        dark, teeth, red = cloth("5A1F22"), cloth("FFFFFF", glow=0.2), cloth("C9514B")
        y, z = -0.302, -0.175
        if mood == "shout":
            ball(0, y + 0.02, z, 0.085, dark, (1.1, 0.45, 0.8), parent=head)
            ball(0, y + 0.012, z + 0.026, 0.07, teeth, (1.02, 0.45, 0.26), parent=head)
        elif mood in ("grin", "laugh"):
            self.smiling(head, dark, 0.105, (0.0, -0.075), y - 0.016, z)
            self.smiling(head, cloth("E8756A"), 0.06, (-0.044, -0.071), y - 0.019, z)
            self.smiling(head, teeth, 0.092, (-0.004, -0.026), y - 0.021, z)
        else:
            bow = {"smile": 0.042, "calm": 0.018, "stern": -0.014}[mood]
            pipe(
                [(-0.09, y + 0.026, z + bow), (-0.035, y, z), (0.035, y, z), (0.09, y + 0.026, z + bow)],
                0.0155 if lips else 0.013,
                red if lips else dark,
                parent=head,
            )

    def smiling(self, head, paint, wide, edges, y, z):
        """What lies between two curves of a laughing mouth, bent round the face."""
        top, bottom = edges
        there = [i / 8 for i in range(-8, 9)]
        points = [
            (t * wide, z + middle * (1 - t * t) + 2.7 * (t * wide) ** 2 + lip)
            for way, middle, lip in ((there, bottom, 0), (there[::-1], top, 0.001))
            for t in way
        ]
        plate = slab(points, 0, 0.04, paint, bevel=0, parent=head)
        for corner in plate.data.vertices:
            across, up, back = corner.co
            corner.co = (across, y + 0.04 - back + 2.2 * across * across, up)

    # ---- Hair -------------------------------------------------------------------------------------------

    def hair(self, paint, tufts, cap=True, back=0.0):
        """A cap of hair and tufts on it: (x, y, z, radius, lean to the side, lean to the back, length)."""
        if cap:
            ball(0, 0.07, 0.10, HEAD * 1.03, paint, (0.99, 0.96, 0.94), detail=72, parent=self.head)
        if back:
            ball(0, 0.16, -0.1 - back * 0.3, 0.3, paint, (1.02, 0.62, 1 + back), detail=28, parent=self.head)
        for x, y, z, radius, side, behind, length in tufts:
            tuft = lathe(
                x,
                y,
                z,
                [
                    (radius * 0.75, -radius * 0.5),
                    (radius, 0),
                    (radius * 0.93, length * 0.3),
                    (radius * 0.6, length * 0.7),
                    (radius * 0.05, length),
                ],
                paint,
                sides=16,
                parent=self.head,
            )
            tuft.rotation_euler = (math.radians(behind), math.radians(side), 0)

    def lock(self, points, thick, paint, root=0.6):
        """A strand of hair that swells after its root and ends in a tip."""
        strand = pipe(smooth_line(points, 6), thick, paint, parent=self.head)
        line = strand.data.splines[0].points
        gone = [0.0]
        for one, other in zip(line, list(line)[1:]):
            gone.append(gone[-1] + (other.co - one.co).length)
        for point, way in zip(line, gone):
            t = way / gone[-1]
            point.radius = min(1, root + 2 * t) * min(1, 0.05 + 2.4 * (1 - t))
        return strand

    def parted(self, paint, parting=0.0):
        """Two strands frame the face, from the parting above the brow down to the cheeks."""
        for way in (-1, 1):
            line = [
                (parting, -0.33, 0.25),
                (0.4 * parting + way * 0.13, -0.345, 0.225),
                (way * 0.27, -0.27, 0.12),
                (way * 0.34, -0.17, -0.05),
                (way * 0.315, -0.16, -0.22),
            ]
            self.lock(line, 0.06, paint)

    def beard(self, paint, length=0.2, wide=1.0, moustache=True):
        ball(0, -0.1, -0.2, 0.27, paint, (1.0 * wide, 0.85, 0.62), parent=self.head)
        for x, size, low in ((-0.14, 0.13, 0.02), (0.14, 0.13, 0.02), (0, 0.16, 0.08)):
            lock = lathe(
                x * wide,
                -0.2,
                -0.2,
                [(size * 0.9, 0), (size, -0.06), (size * 0.62, -length - low), (0.01, -length * 1.5 - low)][::-1],
                paint,
                sides=18,
                parent=self.head,
            )
            lock.rotation_euler = (math.radians(-6), math.radians(-x * 70), 0)
        if moustache:
            for way in (-1, 1):
                wing = lathe(
                    0, 0, 0, [(0.02, 0), (0.05, 0.05), (0.045, 0.12), (0.005, 0.22)], paint, sides=14, parent=self.head
                )
                wing.location, wing.rotation_euler = (way * 0.015, -0.345, -0.115), (
                    math.radians(-8),
                    math.radians(way * 106),
                    0,
                )

    def goggles(self, up=0.2, glass="6FD6F2"):
        """Brass goggles pushed up to the forehead."""
        strap = ring(0, 0.02, up - 0.01, 0.345, 0.028, P.leather, parent=self.head, lean=(math.radians(-12), 0))
        strap.scale.z = 1.5
        for way in (-1, 1):
            rim = group(way * 0.115, -0.315, up + 0.055, self.head)
            rim.rotation_euler = (math.radians(68), 0, math.radians(way * 18))
            post(0, 0, -0.02, 0.1, 0.09, P.brass, top=0.094, parent=rim, bevel=0.016)
            ball(0, 0, 0.07, 0.074, cloth(glass, rough=0.08, glow=0.3), (1, 1, 0.35), parent=rim)


def wrap(
    person, paint, start, end, low=0.0, high=1.0, puff=0.02, thick=0.025, waist=0.19, chest=0.27, depth=0.78, flare=0.0
):
    """A piece of cloth round the trunk, between two angles (-90 is the front) and two heights (0 to 1)."""
    mesh, rows = bmesh.new(), []
    length = (Vector(person.at["chest"]) - Vector(person.at["hips"])).length + 0.1
    for i in range(13):
        t = low + (high - low) * i / 12
        radius = (
            waist + (chest - waist) * min(1, max(0, (t - 0.2) / 0.62)) ** 0.9
            if t < 0.9
            else chest * (1 - 2.2 * (t - 0.9) ** 1.2)
        )
        radius = (radius + puff + flare * (1 - i / 12)) * person.wide
        rows.append(
            [
                mesh.verts.new(
                    (
                        radius * math.cos(math.radians(start + (end - start) * k / 24)),
                        radius * math.sin(math.radians(start + (end - start) * k / 24)) * depth,
                        t * length - 0.06,
                    )
                )
                for k in range(25)
            ]
        )
    for lower, upper in zip(rows, rows[1:]):
        for k in range(24):
            mesh.faces.new((lower[k], lower[k + 1], upper[k + 1], upper[k]))
    piece = thing(mesh, paint, parent=person.trunk)
    sheet = piece.modifiers.new("thick", "SOLIDIFY")
    sheet.thickness, sheet.offset = thick, 0
    return piece


def coat_skirt(person, paint, length=0.5, flare=0.33, gap=34, trim=None, waist=0.205):
    """The lower part of a coat, open in front."""
    w, hips = person.wide, person.at["hips"]
    mesh = bmesh.new()
    rows = []
    for i in range(7):
        t = i / 6
        radius = (waist + (flare - waist) * t**0.8) * w
        rows.append([])
        for k in range(29):
            angle = math.radians(-90 + gap * (0.4 + 0.6 * t) + (360 - 2 * gap * (0.4 + 0.6 * t)) * k / 28)
            wave = 1 + 0.05 * t * math.sin(k * 1.3)
            rows[-1].append(
                mesh.verts.new(
                    (radius * wave * math.cos(angle), radius * wave * math.sin(angle) * 1.02, 0.06 - length * t)
                )
            )
    for upper, lower in zip(rows, rows[1:]):
        for k in range(28):
            mesh.faces.new((upper[k], lower[k], lower[k + 1], upper[k + 1]))
    skirt = thing(mesh, paint, parent=person.root)
    skirt.location = hips
    thick = skirt.modifiers.new("thick", "SOLIDIFY")
    thick.thickness, thick.offset = 0.03, 0
    if trim:
        for row in (rows[-1],):
            points = []
            for k in range(29):
                t = 1
                angle = math.radians(-90 + gap + (360 - 2 * gap) * k / 28)
                wave = 1 + 0.05 * t * math.sin(k * 1.3)
                points.append(
                    (
                        hips[0] + flare * w * wave * math.cos(angle),
                        hips[1] + flare * w * wave * math.sin(angle) * 1.02,
                        hips[2] + 0.06 - length,
                    )
                )
            pipe(points, 0.022, trim, parent=person.root)
    return skirt


def held(person, side, way, along=0.05):
    """A joint in someone's hand whose z axis points the given way: build the thing upwards on it."""
    elbow, hand = Vector(person.at[f"{side} elbow"]), Vector(person.at[f"{side} hand"])
    place = hand + (hand - elbow).normalized() * along
    joint = group(place.x, place.y - 0.02, place.z, person.root)
    joint.rotation_mode = "QUATERNION"
    joint.rotation_quaternion = upright_to(way)
    if side in person.fists:
        person.turn_fist(side, way)
    return joint


def scarf(person, paint, tail=True):
    x, y, z = person.at["chest"]
    for i, size in enumerate((0.155, 0.135)):
        wrap = ring(
            x, y - 0.005, z + 0.155 + 0.06 * i, size, 0.062, paint, parent=person.root, lean=(math.radians(9), 0)
        )
        wrap.scale.y = 0.95
    if tail:
        beam(
            (x + 0.1, y - 0.2, z + 0.13), (x + 0.16, y - 0.24, z - 0.16), 0.09, paint, parent=person.root, bevel=0.03
        ).scale.x = 1.2


def pauldron(person, side, paint, size=0.16, trim=None):
    x, y, z = person.at[f"{side} shoulder"]
    way = -1 if side == "left" else 1
    ball(x + way * 0.02, y, z + 0.03, size, paint, (1.05, 1.05, 0.85), parent=person.root)
    ball(x + way * 0.05, y, z - 0.05, size * 0.93, paint, (1.05, 1.05, 0.7), parent=person.root)
    if trim:
        ring(x + way * 0.04, y, z - 0.04, size * 1.0, 0.018, trim, parent=person.root, lean=(0, math.radians(way * 22)))


def cape(person, paint, length=1.0, wide=0.42, trim=None):
    """Hangs from the shoulders behind the back."""
    x, y, z = person.at["chest"]
    mesh = bmesh.new()
    rows = []
    for i in range(9):
        t = i / 8
        half = (0.3 + (wide - 0.3) * t) * person.wide
        rows.append(
            [
                mesh.verts.new(
                    (
                        half * (2 * k / 16 - 1),
                        0.2 + 0.13 * t + 0.035 * math.sin(k * 1.5) * t - 0.15 * abs(2 * k / 16 - 1) ** 2 * (1 - t),
                        0.13 - length * t,
                    )
                )
                for k in range(17)
            ]
        )
    for upper, lower in zip(rows, rows[1:]):
        for k in range(16):
            mesh.faces.new((upper[k], lower[k], lower[k + 1], upper[k + 1]))
    cloak = thing(mesh, paint, parent=person.root)
    cloak.location = (x, y, z)
    cloak.modifiers.new("thick", "SOLIDIFY").thickness = 0.03
    if trim:
        pipe(
            [
                (x + v.x, y + v.y, z + v.z)
                for v in [
                    Vector((wide * person.wide * (2 * k / 16 - 1), 0.33 + 0.035 * math.sin(k * 1.5), 0.13 - length))
                    for k in range(17)
                ]
            ],
            0.02,
            trim,
            parent=person.root,
        )
