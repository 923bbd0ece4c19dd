"""Contact sheets: finished pictures on grass, at the size a player sees.

/usr/bin/python3 art/scene/sheet.py SHEET [--scale 0.5] [--wide 1400] PATTERN…
Patterns stand for pictures below build/art/pictures, e.g. "canvas/buildings/*/headquarters_*".
"""
import argparse
import re

from PIL import Image, ImageDraw

import paint


def by_number(path):
    return [int(part) if part.isdigit() else part for part in re.split(r"(\d+)", str(path))]


def main():
    ask = argparse.ArgumentParser()
    ask.add_argument("sheet")
    ask.add_argument("patterns", nargs="+")
    ask.add_argument("--scale", type=float, default=0.5)
    ask.add_argument("--wide", type=int, default=1400)
    ask.add_argument("--ground", default="7FB53F")
    ask.add_argument("--names", action="store_true")
    wish = ask.parse_args()

    paths = [path for pattern in wish.patterns for path in sorted(paint.PICTURES.glob(pattern + ".png"), key=by_number)]
    sheet = Image.new("RGBA", (wish.wide, 12000), "#" + wish.ground)
    x = y = row = 0
    for path in paths:
        picture = Image.open(path).convert("RGBa")
        size = [max(1, round(side * wish.scale)) for side in picture.size]
        picture = picture.resize(size, Image.LANCZOS).convert("RGBA")
        if x + size[0] > wish.wide:
            x, y, row = 0, y + row, 0
        sheet.alpha_composite(picture, (x, y))
        if wish.names:
            ImageDraw.Draw(sheet).text((x + 2, y + 2), path.stem, "black")
        x, row = x + size[0], max(row, size[1])
    target = paint.HERE.parent.parent / "build" / "art" / "sheets" / f"{wish.sheet}.png"
    target.parent.mkdir(parents=True, exist_ok=True)
    sheet.crop((0, 0, wish.wide, y + row)).convert("RGB").save(target)
    print(target)


if __name__ == "__main__":
    main()
