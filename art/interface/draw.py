#!/usr/bin/python3
"""Draws the interface pictures into build/art/pictures, for both scales.

    art/interface/draw.py                 all of them
    art/interface/draw.py MFWar Star      only those whose name begins like this
"""
import sys
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

from PIL import ImageChops

sys.path.insert(0, str(Path(__file__).resolve().parent.parent))

import buttons  # noqa: F401  (each file enters its drawings into the gallery)
import icons  # noqa: F401
import panels  # noqa: F401
import spells  # noqa: F401
from gallery import DRAWINGS
from kit import outlined, rasterise
from picture_list import all_pictures


def main(beginnings):
    wanted = [
        picture
        for picture in all_pictures()
        if picture.name in DRAWINGS and (not beginnings or picture.name.startswith(tuple(beginnings)))
    ]
    with ThreadPoolExecutor(max_workers=2) as workers:
        list(workers.map(save, wanted))
    print(f"{len(wanted)} interface pictures drawn")


def save(picture):
    drawing = DRAWINGS[picture.name]
    width, height = picture.width // picture.scale, picture.height // picture.scale
    image = rasterise(drawing.draw(width, height), width, height, picture.scale)
    if drawing.outline:
        image = outlined(image, drawing.outline * picture.scale, shadow=drawing.shadow * picture.scale)
    if drawing.ground:
        ground = rasterise(drawing.ground(width, height), width, height, picture.scale)
        edge = ground.getchannel("A")
        ground.alpha_composite(image)
        ground.putalpha(ImageChops.multiply(ground.getchannel("A"), edge))  # nothing reaches beyond the ground
        image = ground
    picture.raw.parent.mkdir(parents=True, exist_ok=True)
    image.save(picture.raw)


if __name__ == "__main__":
    main(sys.argv[1:])
