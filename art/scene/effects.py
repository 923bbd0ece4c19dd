"""Explosions, smoke, light and magic: painted frame by frame, without Blender.

The trick of the style is `cloud`: the same balls are painted several times, each time smaller,
lighter and a little higher, which gives chunky lobes with a dark rim.

/usr/bin/python3 art/scene/effects.py [beginning of a name…]
"""
import math
import random
import sys

import numpy as np
from scipy import ndimage

from paint import colour, mix, save, smooth

SMALL, SEEKER, KETHERAN = "canvas/Essentials1", "canvas/heroes/Seeker", "canvas/heroes/Ketheran"
WHITE = (1, 1, 1)

FIRE = ((1.00, "7A2418"), (.90, "D93A1A"), (.72, "FF7A1A"), (.50, "FFB52E"), (.30, "FFDD55"), (.13, "FFF6C4"))
EMBER = ((1.00, "3B2A2A"), (.88, "8A3A22"), (.66, "E2591E"), (.40, "FFA637"))
SMOKE = ((1.00, "6B6780"), (.90, "A3A3B8"), (.74, "D0D2DE"), (.48, "F3F4F7"))
BROWN = ((1.00, "7A5646"), (.90, "B98F70"), (.74, "E2C29E"), (.48, "FAE8CC"))
DUST = ((1.00, "B7AFAE"), (.88, "DEDAD8"), (.68, "F6F4F2"), (.40, "FFFFFF"))
STORM = ((1.00, "23233F"), (.90, "3C3F66"), (.72, "5D648F"), (.44, "8E97BF"))
VIOLET = ((1.00, "45127A"), (.90, "7D2FD0"), (.70, "B766FF"), (.44, "E6BEFF"), (.22, "FFFFFF"))


class Canvas:
    """A transparent picture. Positions count from its middle, y downwards, in pixels."""

    def __init__(self, width, height, middle=None):
        self.y, self.x = np.mgrid[0:height, 0:width].astype(np.float32)
        cx, cy = middle or ((width - 1) / 2, (height - 1) / 2)
        self.x, self.y = self.x - cx, self.y - cy
        self.picture = np.zeros((height, width, 4), np.float32)

    def lay(self, alpha, tint, tint_map=None):
        """Paints one colour, or a map of colours, through a mask."""
        alpha = np.clip(alpha, 0, 1)[..., None]
        tint = np.asarray(colour(tint) if isinstance(tint, str) else tint, np.float32)
        if tint_map is not None:
            tint = tint_map
        self.picture = np.concatenate([tint * alpha, alpha], axis=2) + self.picture * (1 - alpha)

    def ball(self, x, y, r, tint, alpha=1.0, soft=1.2, flat=1.0):
        if r > .2:
            self.lay(alpha * np.clip((r - np.hypot(self.x - x, (self.y - y) / flat)) / soft + .5, 0, 1), tint)

    def glow(self, x, y, r, tint, alpha=1.0, flat=1.0):
        """A soft light that has gone out at the radius r."""
        distance = np.hypot(self.x - x, (self.y - y) / flat) / max(r, .1)
        self.lay(alpha * smooth(1, 0, distance) ** 1.6, tint)

    def cloud(self, balls, bands, lift=.16, soft=1.4, alpha=1.0):
        """One billowing body of balls (x, y, radius), with a rim around all of it. `lift` is how much of its
        light comes from above; the rest glows where it is thickest. Bands name the colours from the rim inwards."""
        balls = [ball for ball in balls if ball[2] > .4]
        if not balls:
            return
        size = max(r for _, _, r in balls)
        inside = np.full(self.x.shape, -1e3, np.float32)
        height = np.zeros(self.x.shape, np.float32)
        for x, y, r in balls:
            away = np.hypot(self.x - x, self.y - y)
            inside = np.maximum(inside, r - away)
            height = np.maximum(height, np.sqrt(np.maximum(0, r * r - away * away)))
        from_edge = ndimage.distance_transform_edt(ndimage.binary_fill_holes(inside > 0))
        inside = np.where(from_edge > 4, np.maximum(inside, soft + 2), inside)    # no rim where three balls barely meet
        height = ndimage.gaussian_filter(height, .05 * size)
        slope_y, slope_x = np.gradient(height)
        light = (.8 * slope_y + .25 * slope_x + .62) / np.sqrt(1 + slope_x ** 2 + slope_y ** 2)
        top, bottom = min(y - r for _, y, r in balls), max(y + r for _, y, r in balls)
        light += .34 - .6 * (self.y - top) / (bottom - top)
        thick = np.clip(height / size, 0, 1) ** 1.5
        share = min(1, lift * 4)
        depth = 1 - np.clip(share * light + (1 - share) * thick, 0, 1)
        tint = colour(bands[1][1])
        for scale, code in bands[2:]:
            tint = mix(tint, colour(code), smooth(scale + .07, scale - .07, depth))
        edge = 1.2 * min(1, size / 9)
        rim = smooth(.5 * soft + .4 + edge, .5 * soft + .4, inside) * min(1, 2 / soft)
        tint = mix(tint, colour(bands[0][1]), rim)
        self.lay(np.clip(inside / soft + .5, 0, 1) * alpha, WHITE, tint)

    def over(self, other, alpha=1.0):
        self.picture = other.picture * alpha + self.picture * (1 - other.picture[..., 3:4] * alpha)

    def stroke(self, points, width, tint, alpha=1.0, soft=1.2):
        """A line through points whose width runs from the first to the second number."""
        first, last = width if isinstance(width, tuple) else (width, width)
        covered = np.zeros(self.x.shape, np.float32)
        pieces = len(points) - 1
        for i, ((x0, y0), (x1, y1)) in enumerate(zip(points, points[1:])):
            dx, dy = x1 - x0, y1 - y0
            t = np.clip(((self.x - x0) * dx + (self.y - y0) * dy) / max(dx * dx + dy * dy, 1e-6), 0, 1)
            away = np.hypot(self.x - x0 - t * dx, self.y - y0 - t * dy)
            wide = first + (last - first) * (i + t) / pieces
            covered = np.maximum(covered, np.clip((wide / 2 - away) / soft + .5, 0, 1) * (wide > .15))
        self.lay(covered * alpha, tint)

    def ring(self, r, width, tint, alpha=1.0, flat=1.0, soft=1.2, x=0, y=0):
        away = np.hypot(self.x - x, (self.y - y) / flat)
        self.lay(alpha * np.clip((width / 2 - np.abs(away - r)) / soft + .5, 0, 1), tint)

    def fade(self, alpha):
        self.picture = self.picture * (alpha[..., None] if isinstance(alpha, np.ndarray) else alpha)


def balls(seed, count, spread, size, grow=1.0, rise=0.0):
    """Balls strewn around the middle: the outer ones are smaller."""
    dice = random.Random(seed)
    made = []
    for i in range(count):
        way, out = 2 * math.pi * (i + dice.uniform(-.3, .3)) / count, dice.uniform(.55, 1)
        made.append((spread * out * math.cos(way), spread * out * math.sin(way) - rise * dice.uniform(.6, 1.2),
                     size * dice.uniform(.7, 1.15) * (1.18, .8, 1)[i % 3] * grow))
    return made + [(0, -rise * .9, size * 1.25 * grow)]


def polar(angle, away, flat=1.0):
    """The point at this angle and distance from the middle; `flat` lays its circle on the ground."""
    return away * math.cos(angle), away * math.sin(angle) * flat


def ease(t):
    return 1 - (1 - t) ** 2.2


def debris(canvas, seed, count, t, reach, drop, tints, size):
    """Broken planks on flat arcs: a dark edge and a light face."""
    dice = random.Random(seed)
    for _ in range(count):
        way, speed = dice.uniform(-math.pi, 0), dice.uniform(.65, 1)
        out = reach * speed * ease(min(1, t * 1.5))
        x, y = out * math.cos(way), out * math.sin(way) + drop * t * t
        turn, long = dice.uniform(0, 3) + 5 * t, size * dice.uniform(.6, 1.2)
        across, down = long * math.cos(turn), long * math.sin(turn)
        for tint, wide, lift in zip(tints, (.95, .42), (0, .14)):
            canvas.stroke([(x - across, y - down - lift * size), (x + across, y + down - lift * size)], size * wide, tint,
                          alpha=float(smooth(1, .7, t)), soft=.8)


def star(canvas, x, y, r, tint=WHITE, alpha=1.0, thin=.22, turn=0.0):
    """A four-pointed sparkle."""
    for a in (turn, turn + math.pi / 2):
        dx, dy = math.cos(a) * r, math.sin(a) * r
        canvas.stroke([(x, y), (x + dx, y + dy)], (r * thin * 1.6, .2), tint, alpha)
        canvas.stroke([(x, y), (x - dx, y - dy)], (r * thin * 1.6, .2), tint, alpha)


# --- Blasts -------------------------------------------------------------------------------------

def building_explosion(i, n):
    c, t = Canvas(130, 130), i / (n - 1)
    debris(c, 5, 13, min(1, t * 1.25), 60, 40, ("5A3520", "D39A5E"), 4.4)
    if t < .62:
        s = ease(min(1, t / .5))
        hot = smooth(.62, .34, t)
        c.cloud(balls(3, 9, 27 * s, 14, .55 + .6 * s, 9 * s), BROWN, alpha=float(smooth(.05, .3, t)))
        c.cloud(balls(4, 8, 24 * s, 14, float((.5 + .7 * s) * (.7 + .3 * hot)), 10 * s), FIRE, alpha=float(hot) ** .7, soft=1.4 + 7 * float(1 - hot))
    else:
        s = (t - .62) / .38
        c.cloud(balls(3, 9, 27 + 6 * s, 14, 1.15 * (1 - .08 * s), 9 + 10 * s), BROWN, alpha=.97 * (1 - s ** 1.3), soft=1.4 + 9 * s)
    if i < 3:
        c.glow(0, 0, (62, 58, 46)[i], WHITE, (1, .9, .5)[i])
        c.ball(0, 0, (34, 26, 14)[i], WHITE, (1, .9, .7)[i], soft=12)
    return c


def cannon_blast(i, n):
    c, t = Canvas(140, 140), i / (n - 1)
    debris(c, 8, 12, min(1, t * 1.3), 64, 60, ("3E2A1E", "9A7350"), 4.2)
    if t < .5:
        s = ease(t / .5)
        c.cloud(balls(6, 8, 30 * s, 15, .5 + .6 * s, 4 * s), SMOKE, alpha=float(smooth(.1, .45, t)))
        c.cloud(balls(7, 8, 26 * s, 15, (.55 + .6 * s) * float(smooth(.9, .2, t)), 2), FIRE, alpha=float(smooth(.56, .3, t)), soft=1.4 + 7 * float(smooth(.3, .56, t)))
    else:
        s = (t - .5) * 2
        c.cloud(balls(6, 8, 30 + 6 * s, 15, 1.1, 4 + 12 * s), SMOKE, alpha=.97 * (1 - s ** 1.3), soft=1.4 + 9 * s)
    if i < 2:
        c.glow(0, 0, 60, "FFF6C0", .9 - .3 * i)
    return c


def muzzle_smoke(i, n):
    c, t = Canvas(90, 90), i / (n - 1)
    s = ease(t)
    c.cloud(balls(9, 6, 6 + 16 * s, 10, .65 + .6 * s - .75 * max(0, t - .5) * 2 * .6, 14 * s), SMOKE,
            alpha=float(smooth(1.02, .45, t)))
    if i < 3:
        c.glow(0, 0, 34 - 7 * i, "FFE27A", .9 - .25 * i)
        star(c, 0, 0, 34 - 9 * i, "FFF8D8", 1 - .25 * i, .4, .4)
    return c


def puff(i, n):
    c, t = Canvas(96, 96), i / (n - 1)
    s = ease(t)
    if i == n - 1:
        return c
    c.cloud(balls(10, 8, 8 + 26 * s, 11, .75 + .35 * s - .3 * max(0, t - .35)), DUST, alpha=float(smooth(1, .4, t)))
    if i < 3:
        star(c, 0, 0, 40 - 8 * i, WHITE, 1 - .25 * i, .3, .3)
    return c


def shock_ring(i, n):
    c, t = Canvas(160, 96), i / (n - 1)
    r = 22 + 52 * ease(t)
    away = np.hypot(c.x, c.y / .6)
    c.lay(smooth(r * .25, r, away) * smooth(r + 2, r - 3, away) * .55 * (1 - .8 * t), "D9C49C")
    c.ring(r, 11 - 7 * t, WHITE, 1 - .72 * t, .6, 2)
    dice = random.Random(4)
    for _ in range(12):
        a = dice.uniform(0, 6.28)
        x, y = polar(a, r * .86, .6)
        c.ball(x, y - 3, (7 - 4 * t) * dice.uniform(.6, 1), "EADCC0", .7 * (1 - t), 3)
    return c


def mushroom(i, n):
    c, t = Canvas(100, 110, (49.5, 73)), i / (n - 1)
    s = ease(min(1, t / .6))
    gone = max(0, (t - .6) / .4)
    alpha = 1 - .9 * gone
    up = 44 * s
    bands = FIRE if t < .45 else EMBER if t < .7 else BROWN
    stem = [((2.2, -2, .5)[k % 3], -up * k / 7, (7, 6, 7.5)[k % 3] * (1 - .6 * gone)) for k in range(8)]
    skirt = [(x * 1.3, y * .35 + 2, r) for x, y, r in balls(12, 12, 13 + 14 * s, 8.5, 1 - .3 * gone)]
    c.cloud(skirt, BROWN if t > .3 else FIRE, alpha=alpha * .9)
    c.cloud(stem, EMBER if t > .3 else FIRE, alpha=alpha)
    wide, thick = 9 + 15 * s, .75 + .4 * s
    cap = [(x * wide, y * thick - up, r * thick) for x, y, r in
           ((-1, 2, 9), (-.55, -5, 11), (.1, -9, 13), (.65, -4, 11), (1.05, 3, 8.5), (.35, 4, 10), (-.4, 5, 9))]
    c.cloud(cap, bands, alpha=alpha)
    if t < .7:
        c.glow(0, -up + 9, 20, "FFC23A", .55 * (1 - t))
    if i == 0:
        c.glow(0, 0, 34, WHITE, .9)
    return c


def ice_burst(i, n):
    c, t = Canvas(96, 96, (47.5, 53)), i / (n - 1)
    s, dice = ease(t), random.Random(15)
    c.ring(12 + 30 * s, 9 * (1 - t) + 2, "C9D6E8", .75 * (1 - t * .8), .62, 6, y=3)
    for k in range(13):
        a = -math.pi * (k + dice.uniform(-.3, .3)) / 12
        long, out = dice.uniform(13, 24) * (1 - .45 * t), 6 + 26 * s * dice.uniform(.6, 1)
        shard = [polar(a, out, .95), polar(a, out + long, .95)]
        fade = 1 - max(0, t - .45) * 1.7
        c.stroke(shard, (9 * (1 - .4 * t), .3), "3E4A66", fade)
        c.stroke(shard, (5.5 * (1 - .4 * t), .2), "F2F7FF", fade)
    if i < 3:
        c.glow(0, 0, 30 - 7 * i, WHITE, 1 - .3 * i)
    return c


def trap_burst(i, n):
    """It hangs a cell above the trap, so it lies low in its picture."""
    c, t = Canvas(84, 84, (41.5, 52)), i / (n - 1)
    dice = random.Random(17)
    out = 10 + 31 * ease(t)
    fade = 1 - t * .82
    for k in range(9):
        a = 2 * math.pi * (k + dice.uniform(-.25, .25)) / 9
        points, inner = [], out * .35 * t + 1
        for step in range(5):
            r, b = inner + (out - inner) * step / 4, a + dice.uniform(-.28, .28) * (step > 0)
            points.append(polar(b, r))
        c.stroke(points, (5.5 * (1 - .5 * t), .6), "B9DDFF", .55 * fade, 3)
        c.stroke(points, (3.2 * (1 - .6 * t), .4), WHITE, fade)
        bx, by = points[2]
        c.stroke([(bx, by), (bx + 8 * math.cos(a + .9), by + 8 * math.sin(a + .9))], (2 * (1 - t), .3), WHITE, fade)
    c.glow(0, 0, 26 * (1 - .7 * t), WHITE, 1 - t)
    return c


# --- Arriving, stunned, possessed ---------------------------------------------------------------

def arrival(i, n):
    """Swirling dust closes into a column of light, which opens and is gone."""
    c, t = Canvas(90, 90), i / (n - 1)
    closed = float(smooth(0, .5, t) * smooth(1, .62, t))
    for k in range(10):
        a = 2 * math.pi * k / 10 + 5.5 * t
        r = 33 * (1 - .78 * closed)
        x, y = polar(a, r, .5)
        y += 3 - 14 * closed * ((k * 37 % 10) / 10)
        c.ball(x, y, 7.5 * math.sin(math.pi * min(1, t * .9 + .1)), "FFFFFF", .55 * min(1, 4 * (1 - t) + .0) * min(1, .4 + 3 * t), 5)
    if closed > .05:
        wide = 4 + 13 * closed
        column = np.exp(-(c.x / wide) ** 4) * smooth(-44, -18, c.y) * smooth(17, 6, c.y)
        c.lay(column * closed * .95, "E9FBFF")
        c.lay(np.exp(-(c.x / (wide * .5)) ** 4) * smooth(-40, -10, c.y) * smooth(13, 4, c.y) * closed, WHITE)
        c.glow(0, 6, 32, "CFF4FF", .75 * closed, .55)
    c.ring(10 + 28 * t, 3.5 * (1 - t) + .5, WHITE, .8 * (1 - t) * min(1, 5 * t + .2), .55, 2, y=5)
    return c


def stunned(i, n):
    c = Canvas(120, 60)
    for k in sorted(range(5), key=lambda k: math.sin(2 * math.pi * (k + i / n) / 5)):
        a = 2 * math.pi * (k + i / n) / 5
        x, y, near = 43 * math.cos(a), 13 * math.sin(a), .78 + .22 * math.sin(a)
        for size, tint in ((17, "2E3A5E"), (12, WHITE)):
            points = [(x + size * near * r * math.sin(math.pi * p / 5), y - size * near * r * math.cos(math.pi * p / 5))
                      for p, r in ((p, 1 if p % 2 == 0 else .48) for p in range(11))]
            c.lay(polygon(c, points), tint)
    return c


def polygon(c, points):
    """A smooth mask of a star-shaped polygon around the mean of its points."""
    mx, my = np.mean([p[0] for p in points[:-1]]), np.mean([p[1] for p in points[:-1]])
    inside = np.full(c.x.shape, -1e3, np.float32)
    for (x0, y0), (x1, y1) in zip(points, points[1:]):
        nx, ny = y1 - y0, x0 - x1
        length = math.hypot(nx, ny)
        if (mx - x0) * nx + (my - y0) * ny < 0:
            nx, ny = -nx, -ny
        edge = ((c.x - x0) * nx + (c.y - y0) * ny) / length
        a = np.cross((x0 - mx, y0 - my), (x1 - mx, y1 - my))
        one = ((x0 - mx) * (c.y - my) - (y0 - my) * (c.x - mx)) * np.sign(a)
        two = ((c.x - mx) * (y1 - my) - (c.y - my) * (x1 - mx)) * np.sign(a)
        inside = np.where((one >= 0) & (two >= 0), edge, inside)
    return np.clip(inside / 1.1 + .5, 0, 1)


def possessed(i, n):
    """A whirl turns inside a circle of lights, and violet flames lick up from its rim."""
    c = Canvas(140, 84)
    turn, pulse = 2 * math.pi * i / n, .5 + .5 * math.cos(2 * math.pi * i / n)
    away = np.hypot(c.x, c.y / .6)
    c.lay(smooth(64, 56, away) * .62, "5A169E")
    c.lay(np.exp(-((away - 58) / 6) ** 2) * .8 * smooth(69, 62, away), "A34BFF")
    c.ring(58, 3.4, "E7C6FF", 1, .6, 1.5)
    c.ring(42, 1.8, "CF97FF", .9, .6, 1.5)
    for arm in range(3):
        whirl = [polar((2 * math.pi * arm + turn) / 3 + 4.2 * (1 - t), 41 * t, .6) for t in np.linspace(.08, 1, 14)]
        c.stroke(whirl, (4, 12), "A34BFF", .75, 4)
        c.stroke(whirl, (1.5, 5), "E7C6FF", .95)
    for k in range(12):
        x, y = polar((math.pi * k - turn) / 6, 50, .6)
        c.ball(x, y, 3 if k % 2 else 1.8, "FFFFFF", .95, flat=.7)
    c.glow(0, 0, 17, "E7C6FF", .45 + .4 * pulse, .6)
    for k in range(9):
        t = (i / n + k * .37) % 1
        x, y = polar(2 * math.pi * k / 9 + .4, 58, .6)
        c.ball(x + 2 * math.sin(6 * t), y - 8 * t, 5 * (1 - .7 * t), "C07BFF", .8 * math.sin(math.pi * t), 4)
    return c


# --- Lightning, rays, beams ---------------------------------------------------------------------

def powerup(i, n):
    c, t = Canvas(72, 72), (i + 1) / n
    dice = random.Random(21)
    for k in range(12):
        a = 2 * math.pi * (k + dice.uniform(-.2, .2)) / 12
        near, far = 34 * (1 - t) * dice.uniform(.6, 1) + 3, min(35, 20 * (1 - t) + 15 + 10 * t)
        c.stroke([polar(a, near), polar(a, far)], (3.4 * t + .8, .2), WHITE, .35 + .55 * t)
    c.glow(0, 0, 8 + 27 * t, WHITE, .5 + .5 * t)
    c.ball(0, 0, 13 * t, WHITE, 1, 6)
    return c


def zigzag(seed, length, height, steps):
    """From (0, 0) to (length, 0); both ends stay where they are."""
    dice = random.Random(seed)
    return [(length * k / steps + (dice.uniform(-.3, .3) * length / steps if 0 < k < steps else 0),
             dice.uniform(-height, height) * math.sin(math.pi * k / steps) ** .6 if 0 < k < steps else 0)
            for k in range(steps + 1)]


def lightning(i, n):
    c = Canvas(200, 50, (0, 24.5))
    power = (.55, .8, 1, 1, .8, .55, .3)[i]
    main = zigzag(30 + i, 199, 14, 11)
    c.stroke(main, 15, "3E8CFF", .34 * power, 9)
    c.stroke(main, 6 * power + 1.5, "8FD0FF", .9 * power, 2)
    c.stroke(main, 3 * power + .6, WHITE, min(1, power + .2))
    dice = random.Random(60 + i)
    for _ in range(3):
        x, y = main[dice.randrange(2, 9)]
        twig = [(x, y), (x + dice.uniform(8, 14), y + dice.uniform(-10, 10)), (x + dice.uniform(18, 28), y + dice.uniform(-9, 9))]
        c.stroke(twig, (2.6 * power, .3), "DDF2FF", power)
    return c


def beam(i, n):
    """Nothing changes along it, so that segments join."""
    c = Canvas(130, 44)
    power = (1, .84, .95, .76)[i]
    away = np.abs(c.y)
    c.lay(np.exp(-(away / (11 * power)) ** 2) * .85 * power, "FF9A2E")
    c.lay(np.exp(-(away / (6.5 * power)) ** 2), "FFE28A")
    c.lay(np.clip((4.6 * power - away) / 2 + .5, 0, 1), WHITE)
    c.fade(smooth(21.5, 16, away))
    return c


def thundercloud(i, n):
    c, t = Canvas(150, 90), (i + 1) / n
    lobes = [(x * 1.5, y * .52 - 2, r) for x, y, r in balls(23, 9, 10 + 30 * t, 17, .35 + .65 * t)]
    c.cloud(lobes, STORM, alpha=.35 + .65 * t)
    if i in (5, 7):
        c.glow(-12 if i == 5 else 14, 4, 34, "BFD4FF", .75, .7)
        x = -12 if i == 5 else 14
        c.stroke([(x, 6), (x - 6, 18), (x + 3, 20), (x - 5, 36)], (5, .8), "E8F2FF")
    return c


def valkyrie_bolt(*_):
    c = Canvas(60, 24)
    points = [(-27, 2), (-16, -5), (-10, 3), (2, -5), (6, 2), (20, 0)]
    c.stroke(points, (3, 11), "3E8CFF", .45, 6)
    c.stroke(points, (2, 7), "9BD8FF", 1, 1.5)
    c.stroke(points, (1, 3.6), WHITE)
    c.glow(19, 0, 10, "CFEFFF", .9)
    c.ball(20, 0, 4.6, WHITE, soft=2)
    return c


# --- Flying fire, ice and light -----------------------------------------------------------------

def tail_of(seed, length, size, count):
    """Balls that trail to the left of a head and flicker."""
    dice = random.Random(seed)
    made = []
    for k in range(count):
        t = (k + dice.uniform(0, .8)) / count
        made.append((-length * t, dice.uniform(-1, 1) * size * .55 * (.3 + t), size * (1 - t) ** .7 * dice.uniform(.55, .95)))
    return made


def pyro_fireball(i, n):
    c = Canvas(80, 60, (59, 29.5))
    c.glow(0, 0, 20, "FF9A2E", .6)
    c.cloud(tail_of(70 + i, 50, 15, 15) + [(0, 0, 16)], FIRE, lift=0)
    c.ball(3, 0, 7.5, "FFFDF0", 1, 4)
    return c


def ice_ball(i, n):
    c = Canvas(72, 72)
    dice = random.Random(80 + i)
    for _ in range(9):
        y, long = dice.uniform(-13, 13), dice.uniform(9, 22)
        x = -4 - dice.uniform(0, 8)
        c.stroke([(x, y), (x - long, y * 1.25)], (6, .3), "39435E")
        c.stroke([(x, y), (x - long, y * 1.25)], (3.4, .2), "E6ECF8")
    shape = [polar(a + .1 * i, 15 if k % 2 else 12.9) for k, a in enumerate(np.linspace(0, 2 * math.pi, 9))]
    shape[-1] = shape[0]
    c.lay(polygon(c, [(x * 1.16, y * 1.16) for x, y in shape]), "2C3550")
    c.lay(polygon(c, shape), "B4C0D6")
    for k in range(0, 8, 2):
        c.lay(polygon(c, [(0, 0), shape[k], shape[k + 1], (0, 0)][:3] + [(0, 0)]) * (.9 if k in (4, 6) else .35), WHITE)
    star(c, 4, -4, 11, WHITE, 1, .3, .3 + .2 * i)
    return c


def magic_sphere(i, n):
    c = Canvas(160, 160)
    c.glow(0, 0, 74, "9BE8FF", .70)
    for k in range(2):
        turn = math.pi / 2 * i / n * 2 + k * math.pi / 2
        u, v = c.x * math.cos(turn) + c.y * math.sin(turn), -c.x * math.sin(turn) + c.y * math.cos(turn)
        away = np.hypot(u, v / .36)
        thick = 3.5 + 3 * (np.cos(np.arctan2(v / .36, u)) * .5 + .5)
        c.lay(np.clip((thick - np.abs(away - 60) * .55) / 2 + .5, 0, 1) * .95, "D8FAFF" if k else "7FDFFF")
    c.ball(0, 0, 36, "BDF3FF", 1, 10)
    c.ball(-3, -4, 25, WHITE, 1, 16)
    return c


def grenade(i, n):
    """Two frames pulse in flight, the rest burst."""
    c = Canvas(110, 110)
    if i < 2:
        c.glow(0, 0, 30 + 6 * i, "B766FF", .7)
        gem = [(0, -21), (14, -9), (14, 9), (0, 21), (-14, 9), (-14, -9), (0, -21)]
        c.lay(polygon(c, [(x * 1.2, y * 1.16) for x, y in gem]), "3A0F66")
        c.lay(polygon(c, gem), "9A45EE" if i == 0 else "B766FF")
        c.lay(polygon(c, [(0, -21), (14, -9), (0, -3), (-14, -9), (0, -21)]), "E2BFFF")
        c.lay(polygon(c, [(0, -3), (14, -9), (14, 9), (0, 21), (0, -3)]), "7B2BD0")
        c.ball(-5, -8, 3.5, WHITE, 1, 2)
        return c
    t = (i - 2) / (n - 3)
    s = ease(t)
    c.cloud(balls(25, 8, 10 + 18 * s, 13, .9 + .2 * t), VIOLET, alpha=.95 * (1 - t ** 1.5), soft=1.4 + 7 * t)
    for k in range(8):
        a = 2 * math.pi * k / 8 + .2
        near, far = 10 + 30 * s, 26 + 27 * s
        c.stroke([polar(a, near), polar(a, far)], (7 * (1 - t) + 1, .3), "E6BEFF", 1 - t * .8)
    c.glow(0, 0, 40 * (1 - t) + 4, WHITE, 1 - t)
    return c


def grenade_summon(i, n):
    c, t = Canvas(90, 90), i / (n - 1)
    if i == n - 1:
        return c
    for k in range(9):
        a, r = 2 * math.pi * k / 9 + 2.4 * t, 30 * (1 - t) + 5
        c.stroke([polar(a, r), polar(a - .5, r + 8)], (4.5, .3), "C98BFF", 1 - .3 * t)
    c.glow(0, 0, 16 + 18 * math.sin(math.pi * min(1, t + .2)), "A04BE8", .85)
    star(c, 0, 0, 10 + 22 * t, WHITE, 1 - .4 * t, .35)
    return c


def greek_fire(i, n):
    c = Canvas(80, 80, (40, 55))
    for k in sorted(range(12), key=lambda k: math.sin(2 * math.pi * k / 12)):
        a = 2 * math.pi * k / 12
        x, y = polar(a, 28, .6)
        tall = (6, 13, 24, 30, 18, 8)[i] * (.75 + .25 * math.sin(k * 2.4 + i * 2))
        flame = [(x + 1.5 * math.sin(s * 5 + i), y - tall * s, (6.5 - 5 * s) * (1, 1, 1, 1, .75, .5)[i]) for s in np.linspace(0, .95, 7)]
        c.cloud(flame, FIRE if i < 5 else SMOKE, alpha=(.8, 1, 1, 1, .8, .4)[i], soft=1)
    return c


def flame_cloud(*_):
    """Fills its picture to the edge: the flames of a jet fly so far apart that smaller ones would not touch."""
    c = Canvas(96, 96)
    lobes = [(*polar(a, 26), r) for a, r in zip(np.arange(8) * math.pi / 4, (21, 18, 20, 17, 21, 19, 17, 20))]
    c.cloud([*lobes, (0, 0, 32)], ((1.0, "F0641A"), (.92, "F4701C"), (.74, "FF9A2A"), (.52, "FFC844"), (.26, "FFF3B0")), lift=0, soft=8)
    return c


# --- Trails and particles -----------------------------------------------------------------------

def smoke_trail(width, bands, seed):
    def draw(i, n):
        c, t = Canvas(width, width), i / (n - 1)
        c.cloud(balls(seed, 5, width * (.08 + .16 * t), width * .17, .8 + .5 * t), bands, soft=1.5 + 4 * t, alpha=.95 - .78 * t)
        return c
    return draw


def arrow_tracer(i, n):
    c, t = Canvas(44, 10), i / (n - 1)
    c.stroke([(20, 0), (20 - 40 * (1 - .72 * t), 0)], (3.6 * (1 - .4 * t), .2), WHITE, .85 - .65 * t)
    return c


def magic_tracer(i, n):
    c, t = Canvas(32, 32), i / (n - 1)
    c.glow(0, 0, 15 * (1 - .7 * t), "7FDFFF", .8 - .4 * t)
    star(c, 0, 0, 14 * (1 - .75 * t), WHITE, 1 - .3 * t, .3, .3 * i)
    c.ball(0, 0, 2.4, WHITE, 1 - .4 * t)
    return c


def violet_tracer(i, n):
    c, t = Canvas(28, 28), i / (n - 1)
    bead = [(3 * math.sin(3 * t + s * 2.5), 4 - 12 * s * (.3 + t), 6 * (1 - .55 * t) * (1 - .7 * s)) for s in (0, .4, .8)]
    c.glow(0, 1, 13 * (1 - .4 * t), "9A45EE", .6 * (1 - t))
    c.cloud(bead, VIOLET, alpha=1 - .75 * t, soft=1)
    return c


def heal_spray(i, n):
    """Stretched to four times its height by the program: a ribbon from the nozzle at x 17 to the patient
    at x 117, with a dark edge, so that it can be followed over the grass, and light that runs along it."""
    c = Canvas(217, 20, (17, 9.5))
    along, turn = c.x / 100, 2 * math.pi * i / n
    sway = 1.3 * np.sin(along * 9 - turn) * smooth(0, .3, along)
    wide = (1.5 + 1.6 * smooth(0, .9, along)) * (1 + .22 * np.sin(along * 16 - 2 * turn))
    there = smooth(-.05, .03, along) * smooth(1.12, .96, along)
    for scale, tint, alpha in ((1.75, "0B7A4B", .75), (1.25, "3FE884", 1), (.55, "F4FFF0", 1)):
        c.lay(np.clip((wide * scale - np.abs(c.y - sway)) / .8 + .5, 0, 1) * there * alpha, tint)
    dice = random.Random(31)
    for _ in range(14):
        x, y = (dice.random() + i / n) % 1, dice.uniform(-1, 1)
        c.ball(x * 112, y * 7.5, 3.4, "C9FFDA", min(1, 4 * x, 4 * (1 - x)), 1.2, .3)
    c.glow(0, 0, 11, "F4FFF0", .95, .5)
    c.glow(100, 0, 26, "9DFFBE", .7, .35)
    return c


def health_cross(*_):
    c = Canvas(40, 40)
    def cross(long, wide):
        one = np.minimum(long - np.abs(c.x), wide - np.abs(c.y))
        return np.clip(np.maximum(one, np.minimum(wide - np.abs(c.x), long - np.abs(c.y))) + .5, 0, 1)
    c.lay(ndimage.gaussian_filter(cross(13, 5), 3.5) * .8, "3FE05A")
    c.lay(cross(13, 5), "35C94A")
    c.lay(cross(10.5, 2.6), "E9FFE9")
    return c


def damage_puff(i, n):
    c = Canvas(84, 84)
    c.cloud(balls(33 + i, 7 + i, 17, 15 - i), ((1.0, "C9C7CA"), (.86, "DEDDDF"), (.66, "F0F0F1"), (.40, "FFFFFF")), soft=6)
    return c


def drifting_cloud(i, n):
    """Of the same soft balls as the sea of clouds below the ground, and without any edge."""
    dice = random.Random(61 + i)
    c = Canvas(260, 130, (130, 78))
    heap = []
    for k in range(11):
        x = -88 + 17.6 * k + dice.uniform(-6, 6)
        crown = 1 - (x / 105) ** 2
        heap.append((x, -26 * crown * dice.uniform(.3, 1), 13 + 21 * crown * dice.uniform(.75, 1.1)))
    c.cloud(heap, ((1.0, "DCEBFA"), (.88, "EAF4FD"), (.70, "F7FBFF"), (.45, "FFFFFF")), lift=.2, soft=13)
    c.fade(smooth(34, 4, c.y) * smooth(128, 84, np.abs(c.x)))
    return c


# --- The list -----------------------------------------------------------------------------------
# atlas, name with the frame's number in it, first number, frames, brush

SERIES = (
    (SMALL, "building_explosion_{}", 1, 14, building_explosion), (SMALL, "cannon_blast_{}", 1, 11, cannon_blast),
    (SMALL, "hammer_puff_{}", 1, 11, muzzle_smoke), (SMALL, "puff{}", 1, 7, puff), (SMALL, "blast{}", 1, 5, shock_ring),
    (SMALL, "pyro_mushroom_{}", 1, 9, mushroom), (SMALL, "explode{}", 0, 6, ice_burst), (SMALL, "gethit_{}", 1, 7, trap_burst),
    (SMALL, "summon_death_{}", 1, 11, arrival), (SMALL, "unitdeploy{}", 1, 6, stunned), (SMALL, "possess_{}", 1, 8, possessed),
    (SMALL, "powerup{}", 0, 5, powerup), (SMALL, "lightning_{}", 0, 7, lightning), (SMALL, "beam{}", 0, 4, beam),
    (SMALL, "blitz_cloud_{}", 1, 8, thundercloud), (SMALL, "pyro_fireball_{}", 1, 4, pyro_fireball),
    (SMALL, "fireball_{}", 0, 5, ice_ball), (SMALL, "cannon_tracer_{}", 1, 5, smoke_trail(36, SMOKE, 41)),
    (SMALL, "rocket_smoke_{}", 1, 5, smoke_trail(40, DUST, 42)), (SMALL, "arrow_tracer_{}", 1, 5, arrow_tracer),
    (SMALL, "magic_tracer_{}", 1, 5, magic_tracer), (SMALL, "varn_blast_tracer_{}", 1, 5, violet_tracer),
    (SMALL, "health_particle", 0, 1, health_cross), (SMALL, "damage_puff_{}", 0, 2, damage_puff),
    (SMALL, "flame_cloud", 0, 1, flame_cloud), ("canvas/Terrain", "drifting_cloud_{}", 0, 2, drifting_cloud),
    (SEEKER, "Magic_Sphere000{}", 1, 4, magic_sphere), (SEEKER, "grenade_{}", 1, 7, grenade),
    (SEEKER, "grenade_summon_{}", 1, 5, grenade_summon), (KETHERAN, "greek_fire_prepare_{}", 1, 6, greek_fire),
    ("canvas/troops/Valkyrie", "valkyrie_bullet", 0, 1, valkyrie_bolt), ("canvas/troops/Doc", "heal_spray{}", 0, 10, heal_spray),
)

if __name__ == "__main__":
    chosen = sys.argv[1:] or [""]
    for atlas, name, first, frames, brush in SERIES:
        if any(name.startswith(start) for start in chosen):
            for frame in range(frames):
                save(brush(frame, frames).picture, f"{atlas}/{name.format(first + frame)}")
