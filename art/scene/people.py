"""Jointed figures with big heads: their bones, their poses, and how all frames are rendered.

A figure looks towards -y and stands 1.7 cells tall. Poses are plain dictionaries of angles in
degrees, so that two of them can be mixed. The figure's right hand is on the side of -x.

    trunk joints   hips chest head           (bend forwards, lean to its left, turn to its left)
    limbs          arm_r arm_l leg_r leg_l   (swing forwards, spread outwards, swing inwards)
    hinges         elbow_r elbow_l hand_r hand_l   (bend, fold inwards, roll)   or just the bend
                   knee_r knee_l                    the bend
    rise, ahead    moves the hips up and forwards, in cells
    show           names of extras that are visible in this pose
"""
import math
import os
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from kit import *  # noqa: E402,F403
import paint as art  # noqa: E402

FIVE, THREE = (0, 45, 90, 135, 180), (35, 90, 145)      # turned to the viewer's right
CANVAS, GROUND = (340, 300), (170, 210)                 # a picture's size, and where in it the feet stand
SIDES = ("r", -1), ("l", 1)
HIPS = .50
HANGING = ("cloak", "scarf", "pony", "sash", "tails")  # below 0 the wind of the run takes them backwards
LOOK_UP = 13                         # heads are raised a little, or hats and hair would hide the faces
STAND = dict(arm_r=(4, 14, 0), arm_l=(4, 14, 0), elbow_r=14, elbow_l=14)


def plain(code, **looks):
    """Clothes and skin: the same tone all over."""
    return paint_of(code, vary=0, **looks)


def level_paint():
    """Parts that show a troop's level: light grey here, tinted by the program."""
    return plain("E4E8F0", rough=.5, marked=1.0)


def flame():
    return plain("FF9A1F", glow=.55)


def muzzle_flash(parent, size):
    """A burst of fire with a bright heart, and the smoke behind it, looking towards -y."""
    fire, heart = flame(), plain("FFE98A", glow=.8)
    smoke = plain("CFCBC8", rough=1)
    for x, z, r in ((-.9, .2, .75), (.85, .45, .8), (.1, 1.0, .9)):
        ball(x * size, size * 1.1, z * size, r * size, smoke, detail=14, parent=parent)
    for i in range(5):
        way = 2 * math.pi * i / 5
        ball(.55 * size * math.cos(way), -.1 * size, .55 * size * math.sin(way), .62 * size, fire, (1, 1.5, 1), 14, parent)
    ball(0, -.75 * size, 0, .62 * size, heart, (1, 1.6, 1), 14, parent)


def ribbon(parent, x, long, wide, paint):
    """A band of cloth that hangs from its joint in a wave and ends in a swallow's tail."""
    mesh, rows = bmesh.new(), []
    for i in range(10):
        t = i / 9
        away, half = .03 + .10 * t + .05 * math.sin(5.5 * t + 25 * x), wide * (.36 + .20 * t)
        rows.append([mesh.verts.new((x + side * half, away, -long * (t if side or i < 9 else .84))) for side in (-1, 0, 1)])
    span(mesh, rows)
    thing(mesh, paint, parent=parent).modifiers.new("cloth", "SOLIDIFY").thickness = .045


def eyeglass(parent, x, y, z, tilt, radius, thick):
    """One half of a pair of goggles, pushed up to the forehead."""
    lens = group(x, y, z, parent)
    lens.rotation_euler[0] = tilt
    disc(0, 0, 0, radius, thick, P.brass, parent=lens)
    disc(0, -.03, 0, .056, thick - .02, plain("9CF0F5", rough=.1, glow=.5), parent=lens)


class Figure:
    """The skeleton and a plain body. Outfits hang their pieces on its joints: `chest` stands at the waist,
    `head` at the neck. In loops over both sides `s` is -1 for the figure's right and 1 for its left."""

    def __init__(self, tall=1.7, skin="F3B28A", coat="17B3A6", legs="6B4A38", boots="3E2C33", gloves=None,
                 broad=1.0, stern=True, ears=True):
        self.root = group()
        self.root.scale = [tall / 1.7] * 3
        self.extras = {}
        self.joints = {}
        skin, coat, legs, boots = (plain(code) for code in (skin, coat, legs, boots))
        gloves = plain(gloves) if gloves else skin
        self._trunk(coat, skin, broad)
        self._face(skin if ears else None, stern)
        for side, s in SIDES:
            self._arm(side, s, coat, gloves, broad)
            self._leg(side, s, legs, boots, broad)

    def joint(self, name, parent, x=0, y=0, z=0):
        """A joint that poses can turn."""
        self.joints[name] = group(x, y, z, parent)
        return self.joints[name]

    def _trunk(self, coat, skin, broad):
        self.hips = self.joint("hips", self.root, z=HIPS)
        ball(0, 0, .04, .20, coat, (broad, .85, .8), parent=self.hips)
        self.chest = self.joint("chest", self.hips, z=.12)
        lathe(0, 0, -.10, [(.20, 0), (.215, .10), (.235, .30), (.19, .44), (.08, .50)], coat, 24, self.chest
              ).scale = (broad, .82, 1)
        self.head = self.joint("head", self.chest, z=.44)
        ball(0, 0, .28, .305, skin, (1, .95, .96), 32, self.head)
        ball(0, -.29, .225, .040, skin, parent=self.head, detail=12)

    def _face(self, ears, stern):
        """Large eyes that still show at half size, brows for the mood, and a mouth."""
        head = self.head
        dark, white, blush = plain("1E1220", rough=1), plain("FFFFFF", glow=.8), plain("F08C78")
        for s in (-1, 1):
            ball(s * .112, -.260, .285, .060, dark, (.85, .26, 1.25), 18, head)
            ball(s * .112 - .016, -.272, .318, .019, white, (1, .5, 1), 10, head)
            ball(s * .192, -.222, .185, .045, blush, (1, .4, .7), 12, head)
            brow = box(0, 0, 0, .11, .03, .03, dark, .01, parent=head)
            brow.location = (s * .115, -.246, .385 if stern else .402)
            brow.rotation_euler = (0, -.20 * s if stern else 0, s * .3)
            if ears:
                ball(s * .30, 0, .24, .06, ears, (.6, 1, 1), 12, head)
        if stern:
            line, lips = [(-.055, -.243, .135), (-.022, -.252, .128), (.022, -.252, .128), (.055, -.243, .135)], dark
        else:  # red and well below the nose: a dark one right under it would be a moustache from afar
            line, lips = [(-.058, -.236, .135), (-.024, -.248, .102), (.024, -.248, .102), (.058, -.236, .135)], plain("A8423A")
        pipe(line, .012, lips, head)

    def _arm(self, side, s, coat, gloves, broad):
        arm = self.joint("arm_" + side, self.chest, s * .225 * broad, 0, .30)
        ball(0, 0, 0, .105, coat, detail=16, parent=arm)
        post(0, 0, -.20, .075, .20, coat, .092, 16, parent=arm)
        elbow = self.joint("elbow_" + side, arm, z=-.20)
        ball(0, 0, 0, .078, coat, detail=14, parent=elbow)
        post(0, 0, -.17, .080, .17, coat, .075, 16, parent=elbow)
        hand = self.joint("hand_" + side, elbow, z=-.22)
        ball(0, 0, 0, .098, gloves, detail=16, parent=hand)
        ball(-s * .06, -.05, .02, .042, gloves, detail=10, parent=hand)

    def _leg(self, side, s, legs, boots, broad):
        leg = self.joint("leg_" + side, self.hips, s * .105 * broad)
        post(0, 0, -.22, .085, .24, legs, .105, 16, parent=leg)
        knee = self.joint("knee_" + side, leg, z=-.22)
        ball(0, 0, 0, .087, legs, detail=14, parent=knee)
        post(0, 0, -.20, .095, .20, boots, .098, 16, parent=knee)
        ball(0, -.055, -.215, .115, boots, (.92, 1.45, .68), 18, knee)

    def extra(self, name, thing):
        """Something that is only seen in poses that show it."""
        self.extras[name] = thing
        return thing

    def take(self, pose):
        """Moves all joints into the pose; what it does not mention hangs straight."""
        for name, joint in self.joints.items():
            kind, _, side = name.partition("_")
            s = -1 if side == "r" else 1
            first, second, third = three(pose.get(name, 0))
            if kind == "knee":
                turn = (first, 0, 0)
            elif kind in ("elbow", "hand"):
                turn = (-first, s * second, -s * third)
            elif side:
                turn = (-first, -s * second, -s * third)
            elif name in HANGING:
                turn = (-first, second, third)
            else:
                turn = (first - (LOOK_UP if name == "head" else 0), second, third)
            joint.rotation_euler = [math.radians(a) for a in turn]
        self.joints["hips"].location = (0, -pose.get("ahead", 0), HIPS + pose.get("rise", 0))
        shown = pose.get("show", ())
        for name, thing_ in self.extras.items():
            for part in (thing_, *thing_.children_recursive):
                part.hide_render = name not in shown


# --- Poses --------------------------------------------------------------------------------------

def three(angles):
    """A joint's angles; one number alone is its bend."""
    return (*angles, 0, 0)[:3] if isinstance(angles, tuple) else (angles, 0, 0)


def blend(a, b, t):
    """Between two poses; what one of them lacks counts as hanging straight."""
    mixed = {}
    for name in set(a) | set(b):
        if name == "show":
            mixed[name] = (a if t < .5 else b).get(name, ())
        elif name in ("rise", "ahead"):
            mixed[name] = a.get(name, 0) * (1 - t) + b.get(name, 0) * t
        else:
            mixed[name] = tuple(p + (q - p) * t for p, q in zip(three(a.get(name, 0)), three(b.get(name, 0))))
    return mixed


def between(frame, keys):
    """The pose at a frame, from a few drawn ones: {frame: pose}."""
    before = max((k for k in keys if k <= frame), default=min(keys))
    after = min((k for k in keys if k >= frame), default=max(keys))
    if before == after:
        return keys[before]
    return blend(keys[before], keys[after], (frame - before) / (after - before))


def with_(pose, **changes):
    return {**pose, **changes}


def stride(step, swing=34, arms=30, lean=6, lift=.045, elbows=38):
    """A walk that loops after eight steps: legs and arms swing against each other, the trunk bobs twice a round."""
    phase = 2 * math.pi * step / 8
    s, c = math.sin(phase), math.cos(phase)
    return dict(
        hips=(lean, 3 * c, 7 * s), chest=(lean * .4, 0, -12 * s), head=(-lean, 0, 5 * s),
        leg_r=(swing * s, 2, 0), leg_l=(-swing * s, 2, 0),
        knee_r=max(0, 52 * c) + 6, knee_l=max(0, -52 * c) + 6,
        arm_r=(-arms * s, 12, 0), arm_l=(arms * s, 12, 0), elbow_r=elbows, elbow_l=elbows,
        rise=lift * abs(c) - lift * .4)


# --- Rendering all frames -----------------------------------------------------------------------

def make_unit(atlas, name, angles, frames, build, pose, canvas=CANVAS, ground=GROUND, marks=True,
              samples=5):
    """Renders `name-d{0..}-f{0..}` and, from the same picture, the layer that the program tints."""
    if not is_wanted(name):
        return
    new_scene(samples, mirrored=True)
    camera(*canvas, ground, mirrored=True)
    figure = build()
    only = [int(f) for f in os.environ.get("ART_FRAMES", "").split(",") if f]
    for frame in (only or range(frames)):
        figure.take(pose(frame))
        for d, angle in enumerate(angles):
            figure.root.rotation_euler[2] = math.radians(angle)
            beauty, normal, depth, mask = shoot()
            picture = art.finish(beauty, normal, depth, FINE, outline=2.4)
            art.save(picture, f"{atlas}/{name}-d{d}-f{frame}")
            if marks:
                share = art.shrink(mask[..., None], FINE)
                art.save(picture * np.clip(share, 0, 1), f"{atlas}/{name}-p0-d{d}-f{frame}")
        print("made", name, frame, flush=True)
