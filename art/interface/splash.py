#!/usr/bin/python3
"""Paints the start screen: the colony on its plateau above the clouds, under the game's name.

Buildings, trees and people are the game's own scene pictures, so the painting grows finer with them.
What is not rendered yet is left out.
"""
import random
import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).resolve().parent.parent))

import numpy
from fontTools.pens.svgPathPen import SVGPathPen
from fontTools.pens.transformPen import TransformPen
from fontTools.ttLib import TTFont
from PIL import Image, ImageEnhance, ImageFilter

from kit import (BLUE, BRASS, GOLD, INK, VIOLET, box, disc, down, line, oval, path, polygon, put, rasterise, round_light,
                 rounded, soft)
from motifs import gem
from pack import EarlierAtlas
from picture_list import ASSETS, all_pictures

WIDTH, HEIGHT = 2048, 1366
SCENE = {picture.name: picture for picture in all_pictures() if picture.scale == 1}
_atlases = {}


def main():
    painting = rasterise(sky(), WIDTH, HEIGHT, 1)
    painting.alpha_composite(rasterise(plateau(), WIDTH, HEIGHT, 1))
    settle(painting)
    painting.alpha_composite(rasterise(near_clouds(), WIDTH, HEIGHT, 1))
    painting.alpha_composite(rasterise(put(logo(), WIDTH / 2, 262, 1), WIDTH, HEIGHT, 1))
    (ASSETS / "builtin").mkdir(parents=True, exist_ok=True)
    painting.convert("RGB").save(ASSETS / "builtin" / "LoadingBackground.jpg", quality=90, optimize=True)


# ---- Scenery --------------------------------------------------------------------------------------------

def sky():
    light = random.Random(4)
    rays = "".join(polygon([(1024, 640), (1024 + 1500 * (i - 5.5) / 3, -400), (1024 + 1500 * (i - 5.1) / 3, -400)], "#fff6d8",
                           opacity=0.10) for i in range(12))
    far = "".join(cloud_bank(light, y, colour, size, 0.9) for y, colour, size in
                  ((700, "#bfe0f4", 46), (790, "#d6ecf8", 62), (900, "#e9f5fb", 84)))
    islands = put(far_island(), 270, 640, 0.9) + put(far_island(), 1800, 590, 0.7, flip=True)
    return (box(0, 0, WIDTH, HEIGHT, 0, down((0, "#2e86d6"), (0.3, "#6bbcf0"), (0.55, "#c5e9f7"), (0.7, "#fdeecb"), (1, "#cfe6f3")))
            + disc(1024, 640, 900, round_light((0, "#fff8dc", 0.95), (0.35, "#ffeeb5", 0.5), (1, "#ffeeb5", 0))) + soft(rays, 8)
            + soft(islands, 1.5) + far)


def cloud_bank(chance, y, colour, size, opacity):
    lobes = "".join(disc(x + chance.uniform(-30, 30), y + chance.uniform(-0.3, 0.35) * size, size * chance.uniform(0.6, 1.25), colour)
                    for x in range(-60, WIDTH + 100, int(size * 1.1)))
    return soft(lobes + box(-50, y + size * 0.2, WIDTH + 100, HEIGHT, 0, colour), 3)


def far_island():
    return (path("M-190,0Q-100,-26 0,-24Q110,-26 190,2Q150,60 90,90Q40,170 0,210Q-50,150 -90,90Q-150,50 -190,0Z", down("#9cc4d4", "#b9d9e6"))
            + path("M-190,0Q-100,-26 0,-24Q110,-26 190,2Q90,26 0,24Q-100,24 -190,0Z", "#a9d3a8")
            + polygon([(-50, -16), (-50, -60), (-20, -88), (10, -60), (10, -14)], "#d8dfe0") + polygon([(-58, -58), (-20, -98), (18, -58)], "#86aed0"))


GROUND_TOP, GROUND_MIDDLE = 560, 800


def plateau():
    """The colony's meadow: a broad flat rock whose cliffs vanish in the clouds."""
    rim = ("M170,800Q220,700 470,640Q740,570 1024,566Q1310,570 1580,640Q1830,700 1880,800"
           "Q1850,900 1560,980Q1300,1040 1024,1044Q750,1040 490,980Q200,900 170,800Z")
    cliff = ("M170,800Q200,900 490,980Q750,1040 1024,1044Q1300,1040 1560,980Q1850,900 1880,800L1850,900L1790,1010L1700,1080"
             "L1610,1240L1500,1200L1400,1340L1250,1280L1100,1400L960,1300L820,1380L690,1250L560,1290L450,1120L330,1080L250,940Z")
    chance = random.Random(9)
    cracks = "".join(line(f"M{x},{1010 - abs(x - 1024) * 0.16:.0f}l{chance.randint(-24, 24)},{chance.randint(60, 110)}"
                          f"l{chance.randint(-20, 20)},{chance.randint(50, 120)}", "#7d6149", 5, opacity=0.55) for x in range(300, 1800, 74))
    ledges = "".join(line(f"M{x},{1060 - abs(x - 1024) * 0.16 + chance.randint(0, 90):.0f}l{chance.randint(40, 90)},{chance.randint(-8, 10)}", "#f3dcae", 6, opacity=0.5)
                     for x in range(320, 1760, 90))
    blades = "".join(oval(chance.randint(330, 1720), chance.randint(640, 960), chance.randint(30, 120), chance.randint(8, 22),
                          chance.choice(("#a9d86a", "#8cc654", "#b8e078")), opacity=0.35) for _ in range(60))
    paths = line("M1024,1030Q1010,930 1024,860Q1040,800 1300,780Q1480,770 1620,800M1024,860Q900,800 700,800Q540,800 420,830", "#ecd7a4", 40, opacity=0.9)
    return (path(cliff, down((0, "#c39a6c"), (0.4, "#9b7553"), (1, "#71635f"))) + cracks + ledges
            + path(rim, "#5f8f3c", transform="translate(0,16)") + path(rim, down("#a6d76a", "#86c24e", "#74b045"))
            + soft(blades, 4) + soft(paths, 2))


def near_clouds():
    chance = random.Random(21)
    return cloud_bank(chance, 1250, "#e4f1f9", 62, 1) + cloud_bank(chance, 1330, "#f8fcff", 70, 1)


# ---- What stands on it ----------------------------------------------------------------------------------

def scene_picture(name):
    """The finished picture of that name, or nothing."""
    picture = SCENE[name]
    if picture.raw.exists():
        return Image.open(picture.raw).convert("RGBA")
    if picture.atlas not in _atlases:
        _atlases[picture.atlas] = EarlierAtlas(picture.atlas)
    return _atlases[picture.atlas].picture(picture)


# name, where its foot stands, size; from the back to the front
COLONY = ()


def settle(painting):
    for name, x, y, size in COLONY:
        image = scene_picture(name)
        if image is None:
            continue
        image = image.crop(image.getbbox())
        image = image.resize((round(image.width * size), round(image.height * size)), Image.LANCZOS)
        painting.alpha_composite(image, (round(x - image.width / 2), round(y - image.height)))


# ---- The name -------------------------------------------------------------------------------------------

def letter(character, font, x, size):
    glyphs = font.getGlyphSet()
    name = font.getBestCmap()[ord(character)]
    unit = size / font["head"].unitsPerEm
    pen = SVGPathPen(glyphs, lambda number: f"{number:.1f}")
    glyphs[name].draw(TransformPen(pen, (unit, 0, 0, -unit, x, 0)))
    return pen.getCommands(), glyphs[name].width * unit


def logo(name="Varn", size=400):
    """Golden letters with a violet gem in the notch of the V."""
    font = TTFont(ASSETS / "builtin" / "fonts" / "bold.ttf")
    letters, x = [], 0
    for character in name:
        shape, width = letter(character, font, x, size)
        letters.append(shape)
        x += width * 0.97
    word = "".join(letters)
    middle = f"translate({-x / 2:.1f},{size * 0.3:.1f})"

    def layer(paint, width, colour, dy=0):
        return f'<g transform="translate(0,{dy})">' + path(word, paint, stroke=colour, stroke_width=width, stroke_linejoin="round") + "</g>"
    depth = "".join(layer("#6b3a17", 30, "#6b3a17", dy) for dy in range(22, 6, -2))
    return (f'<g transform="{middle}">' + soft(layer("#12324f", 60, "#12324f", 26), 12).replace("<g ", '<g opacity="0.45" ', 1)
            + layer(INK, 58, INK, 22) + layer(INK, 58, INK, 4) + depth + layer("#fff2b8", 30, "#fff2b8", 4) + layer("#d98a25", 24, "#d98a25", 6)
            + layer(down((0, "#fff7c4"), (0.45, "#ffd84d"), (0.5, "#fbb92e"), (1, "#f08a1c")), 0, "none") + "</g>")


if __name__ == "__main__":
    main()
