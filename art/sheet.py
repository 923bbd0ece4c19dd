#!/usr/bin/python3
"""Draws contact sheets of atlases, to look at what the game will show.

    art/sheet.py sd/Ui [part of a name] [--width 1800] [--scale 0.5] [--dark]
    art/sheet.py sd/Ui --stretched          the skins as they look at the size of a window or a button
    art/sheet.py canvas/troops/Blade --figure [--tint 57C4B8]
                                            all frames on the ground, a row for each direction

The sheet lands in build/art/sheets/. Series are shortened to their first pictures unless a part of
their name is given.
"""
import argparse
import re
import xml.etree.ElementTree as ElementTree

from PIL import Image, ImageChops, ImageDraw, ImageFont

from pack import untrimmed
from picture_list import ASSETS, PROJECT, all_pictures

LABEL = 14
FONT = ImageFont.truetype(str(ASSETS / "builtin" / "fonts" / "normal.ttf"), 12)


def main():
    parser = argparse.ArgumentParser(description="Draws the contact sheet of an atlas.")
    parser.add_argument("atlas")
    parser.add_argument("part", nargs="?", default="")
    parser.add_argument("--width", type=int, default=1800)
    parser.add_argument("--dark", action="store_true", help="on slate instead of meadow green")
    parser.add_argument("--scale", type=float, default=1, help="the game usually shows the scene at 0.45")
    parser.add_argument("--stretched", action="store_true", help="only skins, stretched as the game does it")
    parser.add_argument("--figure", action="store_true", help="a unit in all its frames")
    parser.add_argument("--tint", default="E6DCC4", help="colour of the layer that shows a unit's level")
    wishes = parser.parse_args()

    ground = (58, 66, 82) if wishes.dark else (134, 168, 84)
    if wishes.figure:
        return save(wishes, figure(wishes.atlas, "#" + wishes.tint, ground))
    pictures = [(name, image) for name, image in pictures_of(wishes.atlas) if wishes.part in name]
    if not wishes.part:
        pictures = [(name, image) for name, image in pictures if not re.search(r"-d[1-9]|-f([1-9]|1\d)$|(flag|wheel|gear)_[1-9]$", name)]
    if wishes.stretched:
        skins = {
            picture.name: picture for picture in all_pictures() if picture.atlas == wishes.atlas and picture.slices
        }
        pictures = [(name, stretched(image, skins[name])) for name, image in pictures if name in skins]
    if wishes.scale != 1:
        pictures = [(name, scaled(trimmed(image), wishes.scale)) for name, image in pictures]
    save(wishes, lay_out(pictures, wishes.width, ground))


def save(wishes, sheet):
    path = PROJECT / "build" / "art" / "sheets" / f"{wishes.atlas.replace('/', '-')}{wishes.part}.png"
    path.parent.mkdir(parents=True, exist_ok=True)
    sheet.save(path)
    print(f"{path.relative_to(PROJECT)}: {sheet.width} x {sheet.height}")


def trimmed(image):
    return image.crop(image.getbbox() or (0, 0, 1, 1))


def scaled(image, scale):
    size = [max(1, round(side * scale)) for side in image.size]
    return image.convert("RGBa").resize(size, Image.LANCZOS).convert("RGBA")


def figure(atlas, tint, ground):
    """Every frame as the game puts it together: shadow, body and the tinted layer."""
    pictures = dict(pictures_of(atlas))
    shadow = next(image for name, image in pictures_of("canvas/Essentials1") if name == "UnitShadow")
    frames = {}
    for name, body in pictures.items():
        place = re.fullmatch(r"(\w+)-d(\d+)-f(\d+)", name)
        if not place:
            continue
        root, direction, frame = place.group(1), int(place.group(2)), int(place.group(3))
        layer = pictures.get(f"{root}-p0-d{direction}-f{frame}", Image.new("RGBA", body.size))
        whole = Image.new("RGBA", body.size)
        whole.alpha_composite(shadow, ((body.width - shadow.width) // 2, 210 - shadow.height // 2))
        whole.alpha_composite(body)
        whole.alpha_composite(ImageChops.multiply(layer, Image.new("RGBA", body.size, tint)))
        frames[direction, frame] = whole
    boxes = [image.getbbox() for image in frames.values()]
    room = [min(box[0] for box in boxes), min(box[1] for box in boxes), max(box[2] for box in boxes), max(box[3] for box in boxes)]
    width, height = room[2] - room[0], room[3] - room[1]
    columns, rows = (max(key[i] for key in frames) + 1 for i in (1, 0))
    sheet = Image.new("RGB", (columns * width, rows * height), ground)
    for (direction, frame), image in frames.items():
        image = image.crop(room)
        sheet.paste(image, (frame * width, direction * height), image)
    return sheet


def pictures_of(atlas):
    """Name and untrimmed image of every picture in the atlas."""
    packed = Image.open(ASSETS / f"{atlas}.webp").convert("RGBA")
    for entry in ElementTree.parse(ASSETS / f"{atlas}.xml").getroot():
        yield entry.get("name"), untrimmed(packed, entry)


def stretched(image, skin):
    """The skin with its middle drawn out, tinted green if the game tints it."""
    middle_width, middle_height = 150 * skin.scale, 90 * skin.scale
    if skin.kind == "slice9":
        left, top, width, height = skin.slices
        columns, rows = (left, width, middle_width), (top, height, middle_height)
    elif skin.kind == "slice3-h":
        columns, rows = (*skin.slices, middle_width), (0, image.height, image.height)
    else:
        columns, rows = (0, image.width, image.width), (*skin.slices, middle_height)
    result = Image.new("RGBA", (image.width - columns[1] + columns[2], image.height - rows[1] + rows[2]))
    for x0, x1, to_x0, to_x1 in _cuts(columns, image.width):
        for y0, y1, to_y0, to_y1 in _cuts(rows, image.height):
            if x1 > x0 and y1 > y0:
                piece = image.crop((x0, y0, x1, y1)).resize((to_x1 - to_x0, to_y1 - to_y0), Image.BILINEAR)
                result.paste(piece, (to_x0, to_y0))
    if "tinted" in skin.anchor:
        result = ImageChops.multiply(result, Image.new("RGBA", result.size, (108, 190, 66, 255)))
    return result


def _cuts(cut, whole):
    first, middle, wide = cut
    return (
        (0, first, 0, first),
        (first, first + middle, first, first + wide),
        (first + middle, whole, first + wide, whole - middle + wide),
    )


def lay_out(pictures, sheet_width, ground):
    x = y = row_height = 8
    places = []
    for name, image in pictures:
        width = max(image.width, int(FONT.getlength(name)) + 4)
        if x + width > sheet_width and x > 8:
            x, y, row_height = 8, y + row_height + LABEL + 8, 8
        places.append((x, y))
        x, row_height = x + width + 10, max(row_height, image.height)
    sheet = Image.new("RGB", (sheet_width, y + row_height + LABEL + 8), ground)
    brush = ImageDraw.Draw(sheet)
    for (name, image), (x, y) in zip(pictures, places):
        sheet.paste(image, (x, y), image)
        brush.text((x, y + image.height + 1), name, font=FONT, fill="white")
    return sheet


if __name__ == "__main__":
    main()
