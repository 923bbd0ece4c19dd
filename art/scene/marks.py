"""Flat marks of the scene: tiles, ranges, targets, life bars and soft shadows. Drawn without Blender.

/usr/bin/python3 art/scene/marks.py
"""
import math

import numpy as np

from paint import colour, mix, save, smooth

SMALL = "canvas/Essentials1"
GROUND = 0.6                           # a circle on the ground is this much lower than wide


def canvas(width, height):
    """The middles of all pixels, counted from the middle of the canvas."""
    y, x = np.mgrid[0:height, 0:width].astype(np.float32)
    return x - (width - 1) / 2, y - (height - 1) / 2


def flat(tint, alpha):
    """One colour with the given transparency; the colour may be a map."""
    tint = np.broadcast_to(np.asarray(tint, np.float32), (*alpha.shape, 3))
    return np.dstack([tint * alpha[..., None], alpha])


def line(distance, width, soft=1.0):
    """Opaque within half the width, smooth over `soft` pixels."""
    return np.clip((width / 2 - np.abs(distance)) / soft + .5, 0, 1)


WHITE, RED, GOLD, PLUM = (1, 1, 1), colour("FF4A3A"), colour("F4B53F"), colour("2A1C30")


# --- The ground grid ----------------------------------------------------------------------------

def tile():
    """Opaque to its very edge: tiles lie side by side, and one is blown up to a curtain."""
    x, y = canvas(130, 78)
    inside = (1 - np.abs(x) / 65 - np.abs(y) / 39) * 33.4
    return flat(WHITE, np.clip(inside + 1.0, 0, 1))


def tile_frame():
    x, y = canvas(130, 78)
    inside = (1 - np.abs(x) / 65 - np.abs(y) / 39) * 33.4
    corners = smooth(.80, 1, np.maximum(np.abs(x) / 65, np.abs(y) / 39))
    glow = smooth(7, 0, inside) * (inside > -.6) * .28
    return flat(WHITE, np.clip(line(inside - 1.6, 2.2) * (.62 + .38 * corners) + glow, 0, 1) * (inside > -.8))


def border():
    """A quarter of the red border; the program shows it much enlarged, so it stays soft and plain."""
    x, y = canvas(260, 156)
    along, across = x / 260 + .5, (y - x * 156 / 260) * .857
    dash = smooth(.16, .30, np.abs((along * 9) % 1 - .5) * -1 + .5)
    core, glow = line(across, 2.6, 1.2) * dash, np.exp(-(across / 5.0) ** 2) * (.35 + .30 * dash)
    alpha = np.clip(core + glow, 0, 1)
    return flat(mix(RED, colour("FFD0B0"), core * .55), alpha)


# --- Rings on the ground ------------------------------------------------------------------------

def on_ground(width, height):
    """Distance from the middle measured on the ground, and the angle."""
    x, y = canvas(width, height)
    return np.hypot(x, y / GROUND), np.arctan2(y / GROUND, x)


def tower_range():
    radius, _ = on_ground(480, 288)
    inner = smooth(150, 239, radius) ** 3 * (radius < 237) * .20
    return flat(WHITE, np.clip(line(radius - 236, 5, 1.6) + inner, 0, 1))


def dead_zone():
    radius, angle = on_ground(330, 198)
    ticks = line((angle * 36 / (2 * math.pi) % 1 - .5) * 2 * math.pi / 36 * radius, 4) * (radius > 115) * (radius < 129)
    return flat(RED, np.clip(line(radius - 128, 4.5, 1.6) + ticks, 0, 1))


def target():
    radius, angle = on_ground(120, 72)
    notch = np.abs(np.sin(angle * 2)) * radius / 2
    notches = line(notch, 5) * (radius > 24) * (radius < 44)
    light = .30 * smooth(14, 54, radius) ** 2 * (radius < 54)
    return flat(WHITE, np.clip(line(radius - 55, 4.5, 1.4) + .8 * line(radius - 33, 2.5, 1.4) + notches + light, 0, 1))


# --- Life bars ----------------------------------------------------------------------------------

def pill(width, height):
    """Distance inside a bar with round ends, in the 240 x 32 frame of all life bars."""
    x, y = canvas(240, 32)
    along = np.maximum(np.abs(x) - (width - height) / 2, 0)
    return height / 2 - np.hypot(along, y)


# No wider than a fighter and thin, since they hang over a crowd. Seen from afar one is four pixels high: nearly
# all of it is the colour that tells whose it is.
def trough():
    _, y = canvas(240, 32)
    well = np.clip(pill(144, 15) + .5, 0, 1)[..., None]
    dark = np.array(colour("4A3A55")) * (1 - .4 * smooth(2, -7, y))[..., None]
    return flat(PLUM * (1 - well) + dark * well, np.clip(pill(150, 21) + .5, 0, 1))


def filling(light, deep):
    _, y = canvas(240, 32)
    body = mix(colour(light), colour(deep), smooth(0, 8, y))
    streak = (line(y + 3.5, 3, 1.5) * np.clip(pill(134, 11), 0, 1) * .5)[..., None]
    return flat(body * (1 - streak) + streak, np.clip(pill(140, 14) + .5, 0, 1))


# --- Soft things --------------------------------------------------------------------------------

def unit_shadow():
    x, y = canvas(68, 30)
    return flat(colour("1B1430"), .52 * smooth(1, .18, np.hypot(x / 33, y / 14)))


def unit_light():
    x, y = canvas(170, 102)
    return flat(WHITE, smooth(1, .25, np.hypot(x / 84, y / 50)))


def hero_ring():
    """A bright band with a dark edge, so that its colour is read on grass as well as on stone."""
    radius, _ = on_ground(170, 102)
    band, edge = line(radius - 74, 7, 1.4), line(radius - 74, 12, 2)
    light = .30 * smooth(70, 15, radius) + .14 * (radius < 74)
    white = np.maximum(band, radius < 68)
    return flat(mix(PLUM, WHITE, white), np.maximum(np.maximum(band, edge * .7), light))


def building_shadow(width, height, round_corners=.24, edge=(.985, .86)):
    """Fills its canvas, which lies a little to the right of and above the footprint."""
    x, y = canvas(width, height)
    reach = np.abs(x) / (width / 2) + np.abs(y) / (height / 2)
    corner = (np.abs(x / (width / 2)) ** 4 + np.abs(y / (height / 2)) ** 4) * round_corners
    return flat(colour("1C2A22"), .50 * smooth(*edge, reach + corner))


def light_streak():
    x, y = canvas(24, 160)
    down = (y + 80) / 160
    tall = smooth(0, .45, down) * smooth(1, .85, down)
    return flat(WHITE, np.clip(tall * (np.exp(-(x / 5.0) ** 2) + .45 * np.exp(-(x / 8.0) ** 2)), 0, 1)
                * smooth(12, 8, np.abs(x)))


def missing():
    x, y = canvas(32, 32)
    square = ((x + 16) // 8 + (y + 16) // 8) % 2
    return flat(np.where(square[..., None] > 0, np.array((1, 0, 1)), 0), np.ones_like(x))


PICTURES = {
    "missing_texture": missing, "tile": tile, "tile_frame": tile_frame, "red_line_bound": border,
    "TowerRange": tower_range, "Tower_Range_Inner": dead_zone, "targetwhite": target,
    "hbar_bg": trough, "UnitShadow": unit_shadow, "UnitLight": unit_light, "HeroRing": hero_ring, "gradient_line": light_streak,
    "hbar_green_fg": lambda: filling("7BE83A", "2FA827"), "hbar_mor_fg": lambda: filling("B565F2", "7427C4"),
    "hbar_white_fg": lambda: filling("FFFFFF", "E6E6EA"),
}

if __name__ == "__main__":
    for name, draw in PICTURES.items():
        save(draw(), f"{SMALL}/{name}")
    save(building_shadow(650, 390, round_corners=.06, edge=(1, .93)), "canvas/buildings/Buildings3/shadow_large")
    # Also lies behind round towers, from which sharp corners would stick out.
    save(building_shadow(390, 234), "canvas/buildings/Buildings3/shadow_small")
