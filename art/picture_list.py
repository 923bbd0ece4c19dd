"""The list of every picture of the game, read from pictures.csv.

A row may stand for a whole series: `Seeker-d{0..4}-f{0..7}` is forty pictures, `stockpile_level_{2..3,5}` three.
"""
import csv
import itertools
import re
from dataclasses import dataclass
from pathlib import Path

ART = Path(__file__).resolve().parent
PROJECT = ART.parent
RAW_PICTURES = PROJECT / "build" / "art" / "pictures"
ASSETS = PROJECT / "assets"

BUILT_IN = "(built in)"


@dataclass(frozen=True)
class Picture:
    atlas: str  # "canvas/Terrain": the path of its atlas without an extension
    name: str  # what the game asks for
    kind: str  # "plain", "unit body", "frame series", "slice3-h", "slice3-v" or "slice9"
    width: int  # of the untrimmed canvas
    height: int
    slices: tuple  # where a skin is cut before it is stretched
    anchor: str  # how the game places it
    shows: str
    number: int  # position in its series
    scale: int = 1  # 2 in the hd set

    @property
    def raw(self):
        return RAW_PICTURES / self.atlas / f"{self.name}.png"

    @property
    def may_be_trimmed(self):
        # Skins are cut by fixed distances from their edges, ground pieces must meet without a gap.
        return not (
            self.kind.startswith("slice") or self.name.startswith("TerrainBg-") or "cut by the theme" in self.anchor
        )


def expand(pattern):
    """All names of a pattern, `{a..b,c}` standing for each whole number from a to b, and for c."""
    parts = re.split(r"\{([\d.,]+)\}", pattern)
    series = []
    for numbers in parts[1::2]:
        spans = [span.split("..") for span in numbers.split(",")]
        series.append([number for span in spans for number in range(int(span[0]), int(span[-1]) + 1)])
    for numbers in itertools.product(*series):
        yield parts[0] + "".join(f"{n}{text}" for n, text in zip(numbers, parts[2::2]))


def all_pictures():
    """Every picture in the order of the list; the hd set follows the sd set."""
    pictures = []
    with open(ART / "pictures.csv", newline="", encoding="utf-8") as file:
        for row in csv.DictReader(file):
            slices = tuple(int(cut) for cut in row["slices"].split(",") if cut)
            for number, name in enumerate(expand(row["name"])):
                pictures.append(
                    Picture(
                        row["atlas"],
                        name,
                        row["kind"],
                        int(row["width"]),
                        int(row["height"]),
                        slices,
                        row["anchor"],
                        row["shows"],
                        number,
                    )
                )
    doubled = [
        Picture(
            p.atlas.replace("sd/", "hd/", 1),
            p.name,
            p.kind,
            2 * p.width,
            2 * p.height,
            tuple(2 * cut for cut in p.slices),
            p.anchor,
            p.shows,
            p.number,
            scale=2,
        )
        for p in pictures
        if p.atlas.startswith("sd/")
    ]
    return pictures + doubled


def pictures_by_atlas():
    atlases = {}
    for picture in all_pictures():
        if picture.atlas != BUILT_IN:
            atlases.setdefault(picture.atlas, []).append(picture)
    return atlases


def largest_side(atlas):
    # The hd set is loaded on capable devices only.
    return 4096 if atlas.startswith("hd/") else 2048
