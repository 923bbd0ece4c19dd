#!/usr/bin/python3
"""Holds the finished pictures and sounds in assets/ against the lists in art/.

Uses nothing but the standard library, so it runs wherever the game is built.
"""
import csv
import ctypes
import struct
import sys
import unittest
import xml.etree.ElementTree as ElementTree
from pathlib import Path

PROJECT = Path(__file__).resolve().parents[2]
ASSETS = PROJECT / "assets"
sys.path.insert(0, str(PROJECT / "art"))

from picture_list import ART, BUILT_IN, all_pictures, largest_side, pictures_by_atlas  # noqa: E402

MOST_BYTES = 60_000_000


def png_size(path):
    with open(path, "rb") as file:
        head = file.read(24)
    assert head[:8] == b"\x89PNG\r\n\x1a\n", f"{path} is no PNG"
    return struct.unpack(">II", head[16:24])


def jpeg_size(path):
    data, at = path.read_bytes(), 2
    while data[at + 1] not in (0xC0, 0xC1, 0xC2):
        at += 2 + struct.unpack(">H", data[at + 2 : at + 4])[0]
    height, width = struct.unpack(">HH", data[at + 5 : at + 9])
    return width, height


def webp_size(path):
    head = path.read_bytes()[:25]
    assert head[:4] == b"RIFF" and head[12:16] == b"VP8L", f"{path} is no lossless WebP"
    bits = struct.unpack("<I", head[21:25])[0]
    return (bits & 0x3FFF) + 1, (bits >> 14 & 0x3FFF) + 1


def webp_pixels(path):
    """All pixels in rows, four bytes each, read with the library that the game reads them with."""
    library = ctypes.CDLL("libwebp.so.7")
    library.WebPDecodeRGBA.restype = ctypes.c_void_p
    data, width, height = path.read_bytes(), ctypes.c_int(), ctypes.c_int()
    pixels = library.WebPDecodeRGBA(data, ctypes.c_size_t(len(data)), ctypes.byref(width), ctypes.byref(height))
    return ctypes.string_at(pixels, width.value * height.value * 4)


def ogg_length(path):
    """Sampling rate and number of samples, as the file's first and last page give them."""
    data = path.read_bytes()
    rate = struct.unpack("<I", data[data.index(b"\x01vorbis") + 12 :][:4])[0]
    return rate, struct.unpack("<q", data[data.rindex(b"OggS") + 6 :][:8])[0]


class Entry:
    def __init__(self, element):
        number = lambda key, default=0: int(element.get(key, default))
        self.name = element.get("name")
        self.place = number("x"), number("y"), number("width"), number("height")
        self.full_size = number("frameWidth", self.place[2]), number("frameHeight", self.place[3])
        self.trimmed = element.get("frameWidth") is not None
        self.is_stand_in = element.get("standIn") is not None


def entries(atlas):
    return {entry.name: entry for entry in map(Entry, ElementTree.parse(ASSETS / f"{atlas}.xml").getroot())}


class Pictures(unittest.TestCase):
    def test_every_picture_is_in_its_atlas_with_its_size(self):
        for atlas, pictures in pictures_by_atlas().items():
            found = entries(atlas)
            self.assertEqual(set(found), {picture.name for picture in pictures}, atlas)
            for picture in pictures:
                entry = found[picture.name]
                self.assertEqual(entry.full_size, (picture.width, picture.height), picture.name)
                self.assertFalse(entry.trimmed and not picture.may_be_trimmed, f"{picture.name} must keep its edges")

    def test_a_name_stands_only_once(self):
        names = [picture.name for picture in all_pictures() if picture.scale == 1]
        self.assertEqual(len(names), len(set(names)))

    def test_atlases_keep_to_their_largest_side_and_pictures_to_their_place(self):
        for atlas in pictures_by_atlas():
            width, height = webp_size(ASSETS / f"{atlas}.webp")
            self.assertLessEqual(max(width, height), largest_side(atlas), atlas)
            places = sorted({entry.place for entry in entries(atlas).values()}, key=lambda place: place[1])
            for i, (x, y, w, h) in enumerate(places):
                self.assertTrue(x >= 0 and y >= 0 and x + w <= width and y + h <= height, f"{atlas} {x} {y}")
                for other_x, other_y, other_w, _ in places[i + 1 :]:
                    if other_y >= y + h + 2:
                        break
                    apart = other_x >= x + w + 2 or x >= other_x + other_w + 2
                    self.assertTrue(apart, f"{atlas}: pictures at {x},{y} and {other_x},{other_y} touch")

    def test_tinted_skins_are_white_to_light_grey(self):
        """A colour of their own, or a dark one, would spoil every colour that the game gives them."""
        image, found = ASSETS / "sd/Ui.webp", entries("sd/Ui")
        sheet, (sheet_width, _) = webp_pixels(image), webp_size(image)
        for picture in pictures_by_atlas()["sd/Ui"]:
            if "white to light grey" not in picture.anchor:
                continue
            x, y, width, height = found[picture.name].place
            starts = (4 * ((y + j) * sheet_width + x + i) for j in range(height) for i in range(width))
            pixels = [sheet[start : start + 4] for start in starts]
            solid = [pixel for pixel in pixels if pixel[3] > 200]
            self.assertTrue(solid or picture.name == "FireworkParticle", picture.name)
            for red, green, blue, _ in solid:
                self.assertTrue(
                    min(red, green, blue) >= 170 and max(red, green, blue) - min(red, green, blue) <= 4,
                    f"{picture.name} has {red} {green} {blue}",
                )

    def test_built_in_pictures(self):
        for picture in (picture for picture in all_pictures() if picture.atlas == BUILT_IN):
            painting = ASSETS / "builtin" / f"{picture.name}.jpg"
            size = jpeg_size(painting) if painting.exists() else png_size(ASSETS / "builtin" / f"{picture.name}.png")
            self.assertEqual(size, (picture.width, picture.height), picture.name)

    def test_no_stand_in_is_left(self):
        left = [
            f"{atlas}/{entry.name}"
            for atlas in pictures_by_atlas()
            for entry in entries(atlas).values()
            if entry.is_stand_in
        ]
        self.assertEqual(left, [])


class Sounds(unittest.TestCase):
    def test_every_sound_is_there_and_as_long_as_listed(self):
        with open(ART / "sounds.csv", newline="", encoding="utf-8") as file:
            listed = {row["id"]: float(row["seconds"]) for row in csv.DictReader(file)}
        files = {path.stem: path for path in (ASSETS / "sounds").iterdir() if not path.name.startswith(".")}
        self.assertEqual(set(files), set(listed))  # the game loads the whole folder, so nothing else may lie in it
        for name, path in files.items():
            rate, samples = ogg_length(path)
            self.assertEqual(samples, round(listed[name] * rate), f"{name}: a loop of another length loses the beat")


class Everything(unittest.TestCase):
    def test_assets_stay_small(self):
        self.assertLess(sum(path.stat().st_size for path in ASSETS.rglob("*") if path.is_file()), MOST_BYTES)


if __name__ == "__main__":
    result = unittest.TextTestRunner(verbosity=1).run(
        unittest.defaultTestLoader.loadTestsFromModule(sys.modules[__name__])
    )
    failed = len(result.failures) + len(result.errors)
    print(f"{result.testsRun - failed} passed, {failed} failed")
    sys.exit(1 if failed else 0)
