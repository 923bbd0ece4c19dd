#!/usr/bin/python3
"""Packs raw pictures into the atlases that the game loads.

    art/pack.py                    every atlas
    art/pack.py canvas/Terrain …   only these

Raw pictures lie in build/art/pictures/<atlas>/<name>.png, as large as the list says. One that is not
there is taken over from the atlas in assets/, so that nobody needs to render the whole world to change
a roof. What was never made is drawn as a labelled stand-in, marked standIn="1" in the description.
"""
import fcntl
import os
import sys
import time
import xml.etree.ElementTree as ElementTree
from concurrent.futures import ProcessPoolExecutor
from xml.sax.saxutils import quoteattr

import numpy
from PIL import Image, ImageDraw

import skyline
from picture_list import ASSETS, RAW_PICTURES, largest_side, pictures_by_atlas

FAINTEST = 3  # edges less opaque than this (of 255) are cut off as empty


def main(wanted):
    atlases = pictures_by_atlas()
    unknown = [atlas for atlas in wanted if atlas not in atlases]
    if unknown:
        sys.exit(f"No such atlas: {', '.join(unknown)}. There are: {', '.join(atlases)}")
    RAW_PICTURES.mkdir(parents=True, exist_ok=True)
    with open(RAW_PICTURES / ".packing", "w") as lock:  # two packers at once would undo each other's work
        fcntl.flock(lock, fcntl.LOCK_EX)
        chosen = [(atlas, atlases[atlas]) for atlas in wanted or atlases]
        with ProcessPoolExecutor(max_workers=2) as workers:
            reports = list(workers.map(pack_atlas, *zip(*chosen)))
    print("\n".join(reports))
    total = sum(file.stat().st_size for file in ASSETS.rglob("*") if file.is_file())
    print(f"assets: {total / 1e6:.1f} MB")


def pack_atlas(atlas, pictures):
    started = time.monotonic()
    earlier = EarlierAtlas(atlas)
    sprites, problems = [], []
    for picture in pictures:
        image, is_stand_in = find_image(picture, earlier, problems)
        sprites.append(Sprite(picture, image, is_stand_in))

    shared = share_equal_images(sprites)
    width, height, places = skyline.pack([sprite.image.size for sprite in shared], largest_side(atlas))
    sheet = Image.new("RGBA", (width, height))
    for sprite, place in zip(shared, places):
        sprite.place = place
        sheet.paste(sprite.image, place)
    write(atlas, sheet, sprites)

    waiting = sum(sprite.is_stand_in for sprite in sprites)
    report = f"{atlas}: {len(sprites)} pictures on {width} x {height}, {time.monotonic() - started:.1f} s"
    if waiting:
        report += f", {waiting} stand-ins"
    return "\n  ".join([report] + problems)


def find_image(picture, earlier, problems):
    if picture.raw.exists():
        image = Image.open(picture.raw).convert("RGBA")
        if image.size == (picture.width, picture.height):
            return image, False
        problems.append(
            f"{picture.name} is {image.width} x {image.height}, " f"not {picture.width} x {picture.height}: not used"
        )
    image = earlier.picture(picture)
    if image:
        return image, False
    return stand_in(picture), True


def stand_in(picture):
    image = Image.new("RGBA", (picture.width, picture.height), (168, 100, 170, 255))
    ImageDraw.Draw(image).text((3, 3), picture.name, fill="white")
    return image


class Sprite:
    """A picture on its way into the atlas: what is left of it after trimming, and where that was."""

    def __init__(self, picture, image, is_stand_in):
        self.name = picture.name
        self.is_stand_in = is_stand_in
        self.full_size = image.size
        self.left, self.top = 0, 0
        self.twin = None
        self.place = None
        pixels = numpy.array(image)
        pixels[pixels[..., 3] == 0] = 0
        image = Image.fromarray(pixels)
        if picture.may_be_trimmed:
            box = Image.fromarray((pixels[..., 3] >= FAINTEST).astype("uint8")).getbbox() or (0, 0, 1, 1)
            self.left, self.top = box[:2]
            image = image.crop(box)
        self.image = image


def share_equal_images(sprites):
    """A pose that stands in several frames needs its pixels only once."""
    first_of = {}
    for sprite in sprites:
        key = (sprite.image.size, sprite.image.tobytes())
        sprite.twin = first_of.setdefault(key, sprite)
    return list(first_of.values())


def write(atlas, sheet, sprites):
    path = ASSETS / atlas
    path.parent.mkdir(parents=True, exist_ok=True)
    lines = ['<?xml version="1.0" encoding="UTF-8"?>', f'<TextureAtlas imagePath="{path.name}.webp">']
    for sprite in sprites:
        (x, y), (width, height) = sprite.twin.place, sprite.image.size
        line = f'  <SubTexture name={quoteattr(sprite.name)} x="{x}" y="{y}" width="{width}" height="{height}"'
        if sprite.image.size != sprite.full_size:
            full_width, full_height = sprite.full_size
            line += (
                f' frameX="{-sprite.left}" frameY="{-sprite.top}"'
                f' frameWidth="{full_width}" frameHeight="{full_height}"'
            )
        lines.append(line + (' standIn="1"' if sprite.is_stand_in else "") + "/>")
    lines.append("</TextureAtlas>\n")

    # Image and description change places with the old ones at nearly the same moment: a game that is
    # started while we pack must not find the one without the other.
    new_image = path.with_name(f".{path.name}.webp.new")
    new_description = path.with_name(f".{path.name}.xml.new")
    # Without loss, since later packings take over what is not rendered anew. It loads faster than PNG.
    sheet.save(new_image, "WEBP", lossless=True, quality=70, method=4)
    new_description.write_text("\n".join(lines), encoding="utf-8")
    os.replace(new_image, f"{path}.webp")
    os.replace(new_description, f"{path}.xml")


class EarlierAtlas:
    """The atlas as it lies in assets/ now; gives back the finished pictures in it."""

    def __init__(self, atlas):
        self.sheet, self.entries = None, {}
        image, description = ASSETS / f"{atlas}.webp", ASSETS / f"{atlas}.xml"
        if image.exists() and description.exists():
            self.sheet = Image.open(image).convert("RGBA")
            for entry in ElementTree.parse(description).getroot():
                if not entry.get("standIn"):
                    self.entries[entry.get("name")] = entry

    def picture(self, picture):
        entry = self.entries.get(picture.name)
        if entry is None:
            return None
        image = untrimmed(self.sheet, entry)
        return image if image.size == (picture.width, picture.height) else None


def untrimmed(sheet, entry):
    """The picture that the atlas describes with this entry, on its whole canvas."""
    x, y, width, height = (int(entry.get(key)) for key in ("x", "y", "width", "height"))
    image = Image.new("RGBA", (int(entry.get("frameWidth", width)), int(entry.get("frameHeight", height))))
    place = -int(entry.get("frameX", 0)), -int(entry.get("frameY", 0))
    image.paste(sheet.crop((x, y, x + width, y + height)), place)
    return image


if __name__ == "__main__":
    main(sys.argv[1:])
