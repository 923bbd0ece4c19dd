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
from PIL import Image
from scipy import ndimage

from kit import INK, box, disc, down, path, polygon, put, rasterise, round_light, soft
from pack import EarlierAtlas
from picture_list import ASSETS, all_pictures
from portraits import portrait

WIDTH, HEIGHT = 2048, 1366
SCENE = {picture.name: picture for picture in all_pictures() if picture.scale == 1}
_atlases = {}


def main():
    painting = painted(sky())
    land = plateau()
    for x, y, width, building in ((250, 600, 330, "hall_of_heroes_3"), (1830, 720, 250, "headquarters_3")):
        painting.alpha_composite(far_city(land, width, building), (x - width // 2, y - width // 2))
    painting.alpha_composite(land, (round(LEFT), TOP))
    settle(painting)
    ship = scene_picture("WarRoom_ship1")
    if ship:
        stand(painting, ship.crop(ship.getbbox()), 1640, 560, 1.5)
    painting.alpha_composite(painted(near_clouds()))
    painting.alpha_composite(painted(dusk()))
    heroes(painting)
    painting.alpha_composite(painted(clouds_at_their_feet()))
    painting.alpha_composite(painted(put(logo(), WIDTH / 2, 330, 0.92)))
    (ASSETS / "builtin").mkdir(parents=True, exist_ok=True)
    painting.convert("RGB").save(ASSETS / "builtin" / "LoadingBackground.jpg", quality=90, optimize=True)
    icon().save(ASSETS / "builtin" / "Icon.png", optimize=True)


def icon():
    """What the task bar shows: the first letter of the name."""
    return rasterise(put(logo("V"), 64, 56, 0.34), 128, 128, 1)


def painted(drawing, margin=40):
    """Drawn a little larger and cut, because soft shapes fade at the edge of their canvas."""
    image = rasterise(put(drawing, margin, margin), WIDTH + 2 * margin, HEIGHT + 2 * margin, 1)
    return image.crop((margin, margin, margin + WIDTH, margin + HEIGHT))


# ---- Scenery --------------------------------------------------------------------------------------------


def sky():
    light = random.Random(4)
    rays = "".join(
        polygon(
            [(1024, 640), (1024 + 1500 * (i - 5.5) / 3, -400), (1024 + 1500 * (i - 5.1) / 3, -400)],
            "#fff6d8",
            opacity=0.10,
        )
        for i in range(12)
    )
    far = "".join(
        cloud_bank(light, y, colour, size, 0.9)
        for y, colour, size in ((700, "#bfe0f4", 46), (790, "#d6ecf8", 62), (900, "#e9f5fb", 84))
    )
    return (
        box(
            -40,
            -40,
            WIDTH + 80,
            HEIGHT + 80,
            0,
            down((0, "#2e86d6"), (0.3, "#6bbcf0"), (0.55, "#c5e9f7"), (0.7, "#fdeecb"), (1, "#cfe6f3")),
        )
        + disc(1024, 640, 900, round_light((0, "#fff8dc", 0.95), (0.35, "#ffeeb5", 0.5), (1, "#ffeeb5", 0)))
        + soft(rays, 8)
        + far
    )


def cloud_bank(chance, y, colour, size, opacity):
    lobes = "".join(
        disc(
            x + chance.uniform(-30, 30), y + chance.uniform(-0.3, 0.35) * size, size * chance.uniform(0.6, 1.25), colour
        )
        for x in range(-100, WIDTH + 140, int(size * 1.1))
    )
    return soft(lobes + box(-90, y + size * 0.2, WIDTH + 180, HEIGHT, 0, colour), 3)


def far_city(land, width, building):
    """Another colony, small and pale in the haze."""
    city = Image.new("RGBA", (width, width))
    ground = land.resize((width, round(land.height * width / land.width)), Image.LANCZOS)
    city.alpha_composite(ground, (0, width // 2 - ground.height // 3))
    hall = scene_picture(building)
    if hall:
        stand(city, hall, width / 2, width * 0.62, 0.34 * width / hall.width)
    haze = Image.new("RGBA", city.size, "#b4ddf3")
    pale = Image.blend(city, haze, 0.45)
    pale.putalpha(city.getchannel("A").point(lambda alpha: round(alpha * 0.9)))
    return pale


def clouds_at_their_feet():
    """The heroes stand on clouds, in both lower corners."""
    chance = random.Random(3)
    lobes = ""
    for side in (-1, 1):
        for tint, lift in (("#a9cdea", 0), ("#dcedf8", 26), ("#ffffff", 52)):
            for i in range(9):
                x = 1024 + side * (1110 - 88 * i + chance.uniform(-20, 20))
                size = (104 - 8 * i) * chance.uniform(0.85, 1.15)
                lobes += disc(x, 1222 + lift + 13 * i, size, tint)
    return soft(lobes, 2)


def near_clouds():
    chance = random.Random(21)
    return cloud_bank(chance, 1250, "#e4f1f9", 62, 1) + cloud_bank(chance, 1330, "#f8fcff", 70, 1)


def dusk():
    """A blue shade from below, on which the white hints can be read."""
    return box(
        -40, 960, WIDTH + 80, HEIGHT - 920, 0, down((0, "#0d4c96", 0), (0.4, "#0d4c96", 0.46), (1, "#0a3470", 0.68))
    )


# ---- The colony -----------------------------------------------------------------------------------------

GROUND_WIDTH = 2732  # of the whole meadow picture, whose right half is in the atlas
ACROSS, DOWN = 0.64, 0.50  # the ground is drawn flatter than in the game, to leave room for the sky
LEFT, TOP = WIDTH / 2 - GROUND_WIDTH / 2 * ACROSS, 395

# What stands on the meadow: name, place on the city's two axes (0 to 1), cells along a side, size.
COLONY = (
    ("headquarters_4", 0.46, 0.46, 5, 0.66),
    ("hall_of_heroes_3", 0.14, 0.52, 4, 0.58),
    ("spell_factory_3", 0.55, 0.13, 5, 0.56),
    ("workshop_3", 0.25, 0.22, 4, 0.52),
    ("gold_mine_3", 0.86, 0.20, 3, 0.66),
    ("troop_academy_3", 0.20, 0.84, 4, 0.58),
    ("stockpile_3", 0.80, 0.46, 3, 0.62),
    ("warehouse_ore_left", 0.80, 0.46, 3, 0.62),
    ("warehouse_ore_middle", 0.80, 0.46, 3, 0.62),
    ("warehouse_ore_right", 0.80, 0.46, 3, 0.62),
    ("warehouse_ore_top1", 0.80, 0.46, 3, 0.62),
)
TREES = (
    ("terrain_tree_1", 0.06, 0.20),
    ("terrain_tree_2", 0.02, 0.34),
    ("terrain_tree_3", 0.20, 0.04),
    ("terrain_tree_4", 0.38, 0.02),
    ("terrain_tree_2", 0.72, 0.00),
    ("terrain_tree_1", 0.00, 0.66),
    ("terrain_tree_3", 0.02, 0.96),
    ("terrain_tree_4", 0.97, 0.05),
    ("terrain_bush_1", 0.60, 0.62),
    ("terrain_bush_2", 0.34, 0.66),
    ("terrain_bush_3", 0.66, 0.30),
    ("terrain_rock_1", 0.98, 0.34),
    ("terrain_rock_2", 0.36, 0.98),
    ("terrain_tree_1", 0.62, 0.98),
    ("terrain_tree_2", 0.99, 0.62),
)


def scene_picture(name):
    """The finished picture of that name, or nothing."""
    picture = SCENE[name]
    if picture.raw.exists():
        return Image.open(picture.raw).convert("RGBA")
    if picture.atlas not in _atlases:
        _atlases[picture.atlas] = EarlierAtlas(picture.atlas)
    return _atlases[picture.atlas].picture(picture)


def plateau():
    """The game's own meadow, cut out of its sea of clouds."""
    pieces = [scene_picture(f"TerrainBg-p1-{number}") for number in range(1, 7)]
    if None in pieces:
        return Image.new("RGBA", (4, 4))
    width, height = pieces[0].size
    half = Image.new("RGB", (2 * width, 3 * height))
    for i, piece in enumerate(pieces):
        half.paste(piece.convert("RGB"), (i % 2 * width, i // 2 * height))
    whole = Image.new("RGB", (4 * width, 3 * height))
    whole.paste(half, (2 * width, 0))
    whole.paste(half.transpose(Image.FLIP_LEFT_RIGHT), (0, 0))
    whole = whole.resize((round(whole.width * ACROSS), round(whole.height * DOWN)), Image.LANCZOS)

    pixels = numpy.asarray(whole, dtype=float)
    warmth = ndimage.gaussian_filter(pixels[..., 0] - pixels[..., 2], 1.5)  # clouds are bluish, rock and grass are not
    land, _ = ndimage.label(ndimage.binary_closing(warmth > 6, iterations=6))
    middle = land[land.shape[0] // 2, land.shape[1] // 2]
    mask = ndimage.gaussian_filter(ndimage.binary_fill_holes(land == middle).astype(float), 1.2)
    fade = numpy.clip((0.93 * whole.height - numpy.arange(whole.height)) / 110, 0, 1)[:, None]
    whole.putalpha(Image.fromarray((mask * fade * 255).astype("uint8")))
    return whole


def on_meadow(along, across):
    """Where a point of the city's grid lies in the painting."""
    x, y = 1366 + (along - across) * 1168, 893 + (along + across - 1) * 701
    return LEFT + x * ACROSS, TOP + y * DOWN


def settle(painting):
    """Puts up the colony from the back to the front."""
    things = [(along + across, name, along, across, cells * 39, size) for name, along, across, cells, size in COLONY]
    things += [(along + across, name, along, across, 4, 0.62) for name, along, across in TREES]
    for _, name, along, across, below, size in sorted(things):
        image = scene_picture(name)
        if image is not None:
            x, y = on_meadow(along, across)
            stand(painting, image, x, y + below * size, size)


def stand(painting, image, x, y, size=1.0, flip=False):
    """Places a picture with its lower middle on a point; what leaves the canvas is cut off."""
    image = image.resize((round(image.width * size), round(image.height * size)), Image.LANCZOS)
    if flip:
        image = image.transpose(Image.FLIP_LEFT_RIGHT)
    layer = Image.new("RGBA", painting.size)
    layer.paste(image, (round(x - image.width / 2), round(y - image.height)))
    painting.alpha_composite(layer)


def heroes(painting):
    """The people of the colony, large, before everything else."""
    for name, x, y, height, flip in (
        ("Troop104Avatar", 330, 560, 330, False),  # she flies
        ("Troop101Avatar", 154, 1210, 480, False),
        ("Hero6Avatar", 1722, 1250, 600, False),
        ("Hero1Avatar", 404, 1290, 580, False),  # clear of the hint below the gauge
    ):
        image = portrait(name)
        if image is not None:
            stand(painting, image, x, y, height / image.height, flip)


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
        return (
            f'<g transform="translate(0,{dy})">'
            + path(word, paint, stroke=colour, stroke_width=width, stroke_linejoin="round")
            + "</g>"
        )

    depth = "".join(layer("#6b3a17", 30, "#6b3a17", dy) for dy in range(22, 6, -2))
    return (
        f'<g transform="{middle}">'
        + soft(layer("#12324f", 60, "#12324f", 26), 12).replace("<g ", '<g opacity="0.45" ', 1)
        + layer(INK, 58, INK, 22)
        + layer(INK, 58, INK, 4)
        + depth
        + layer("#fff2b8", 30, "#fff2b8", 4)
        + layer("#d98a25", 24, "#d98a25", 6)
        + layer(down((0, "#fff7c4"), (0.45, "#ffd84d"), (0.5, "#fbb92e"), (1, "#f08a1c")), 0, "none")
        + "</g>"
    )


if __name__ == "__main__":
    main()
