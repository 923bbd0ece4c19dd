#!/usr/bin/python3
"""Makes the pictures that are compiled into the program, since the start screen shows them before any
atlas is loaded: the gauge in both sizes. The splash painting is made by splash.py."""
import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).resolve().parent.parent))

from buttons import filling, frame, gloss, nested
from kit import BRASS, INK, down, rasterise
from picture_list import ASSETS, BUILT_IN, all_pictures


def gauge_filling(width, height):
    return filling(width, height, 5)


def gauge_rim(width, height):
    return (
        frame(0, 0, width, height, 6, 3, INK)
        + frame(1, 1, width - 2, height - 2, 5, 1.5, down(BRASS[0], BRASS[1], BRASS[2]))
        + gloss(width, height, 2.5, 5, 5, 5)
    )


def gauge_tray(width, height):
    return nested(
        0, 0, width, height, 6, (2, INK), (1.5, down(BRASS[0], BRASS[2])), (1, INK), (0, down("#46556e", "#28334a"))
    )


GAUGE = {"MFProgressBarFill": gauge_filling, "MFProgressBarBg": gauge_rim, "SplashProgressBg": gauge_tray}


def main():
    (ASSETS / "builtin").mkdir(parents=True, exist_ok=True)
    for picture in all_pictures():
        part, _, size = picture.name.partition("_")
        if picture.atlas == BUILT_IN and part in GAUGE:
            scale = {"sd": 1, "hd": 2}[size]
            width, height = picture.width // scale, picture.height // scale
            image = rasterise(GAUGE[part](width, height), width, height, scale)
            image.save(ASSETS / "builtin" / f"{picture.name}.png", optimize=True)


if __name__ == "__main__":
    main()
