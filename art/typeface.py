#!/usr/bin/python3
"""Makes the game's typeface, assets/builtin/fonts/: Baloo 2 in two weights, under the SIL Open Font License.

It comes from the npm package @fontsource/baloo-2, cut into subsets for web pages. We join the Latin ones
again and lower the line height, which leaves room for Devanagari that we do not use: with it, our labels
would hang below the middle of their buttons.
"""
import logging
import subprocess

from fontTools.merge import Merger
from fontTools.ttLib import TTFont

from picture_list import ASSETS, PROJECT

WEIGHTS = {"normal": 600, "bold": 800}
SUBSETS = ("latin", "latin-ext")
ASCENT, DESCENT = 930, 290  # of 1000 units; İ and Ş still fit between them
WORK = PROJECT / "build" / "art" / "typeface"


def main():
    WORK.mkdir(parents=True, exist_ok=True)
    subprocess.run(["npm", "install", "--silent", "--prefix", WORK, "@fontsource/baloo-2"], check=True)
    package = WORK / "node_modules" / "@fontsource" / "baloo-2"
    target = ASSETS / "builtin" / "fonts"
    target.mkdir(parents=True, exist_ok=True)
    for face, weight in WEIGHTS.items():
        font = join([package / "files" / f"baloo-2-{subset}-{weight}-normal.woff2" for subset in SUBSETS])
        set_line_height(font)
        font.save(target / f"{face}.ttf")
    (target / "LICENSE.txt").write_bytes((package / "LICENSE").read_bytes())


def join(subsets):
    unpacked = []
    for subset in subsets:
        font = TTFont(subset)
        font.flavor = None
        unpacked.append(str(WORK / f"{subset.stem}.ttf"))
        font.save(unpacked[-1])
    return Merger().merge(unpacked)


def set_line_height(font):
    font["hhea"].ascent, font["hhea"].descent, font["hhea"].lineGap = ASCENT, -DESCENT, 0
    metrics = font["OS/2"]
    metrics.sTypoAscender, metrics.sTypoDescender, metrics.sTypoLineGap = ASCENT, -DESCENT, 0
    metrics.usWinAscent, metrics.usWinDescent = ASCENT, DESCENT


if __name__ == "__main__":
    logging.disable(logging.WARNING)
    main()
