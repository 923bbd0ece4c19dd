#!/usr/bin/python3
"""Makes the game's sounds and music as listed in sounds.csv: assets/sounds/<id>.ogg.

    art/sounds.py                   all of them
    art/sounds.py s_city s_hit      those whose id begins like this

Needs FluidSynth with fluid-soundfont-gm, mido and vorbis-tools from Debian.
"""
import csv
import os
import subprocess
import sys
import zlib
from concurrent.futures import ProcessPoolExecutor
from dataclasses import dataclass
from pathlib import Path

sys.path.insert(0, str(Path(__file__).resolve().parent / "sound"))

import numpy as np

import effects
import music
import synth
from picture_list import ART, ASSETS

# Decibels to which each group is set. Music lies under everything that wants to tell the player something.
GROUP_LOUDNESS = {"music": -23.0, "sfx interface": -20.0, "sfx scene": -22.0}
MUSIC_QUALITY, EFFECT_QUALITY = 4, 5


@dataclass
class Entry:
    name: str
    group: str
    seconds: float
    loops: bool


def all_sounds():
    with open(ART / "sounds.csv", newline="", encoding="utf-8") as file:
        return [
            Entry(row["id"], row["group"], float(row["seconds"]), row["play"] == "loop") for row in csv.DictReader(file)
        ]


def main(beginnings):
    wanted = [entry for entry in all_sounds() if not beginnings or entry.name.startswith(tuple(beginnings))]
    (ASSETS / "sounds").mkdir(parents=True, exist_ok=True)
    with ProcessPoolExecutor(max_workers=2) as workers:
        for report in workers.map(make, wanted):
            print(report)


def make(entry):
    synth.restart_chance(zlib.crc32(entry.name.encode()))
    if entry.name in music.PIECES:
        sound, louder, quality = music.PIECES[entry.name](), 0, MUSIC_QUALITY
    else:
        draw, louder = effects.EFFECTS[entry.name]
        sound, quality = draw(entry.seconds), EFFECT_QUALITY
    sound = fitted(sound, entry)
    sound = synth.set_to(sound, GROUP_LOUDNESS[entry.group] + louder)
    encode(sound, ASSETS / "sounds" / f"{entry.name}.ogg", quality)
    if entry.name == "s_intro":  # heard before any file is loaded, so the program carries a small copy
        encode(sound, ASSETS / "builtin" / "s_intro.ogg", 1)
    return (
        f"{entry.name}: {len(sound) / synth.RATE:.2f} s, {synth.loudness(sound):.1f} dB, peak {np.abs(sound).max():.2f}"
    )


def fitted(sound, entry):
    """Exactly as long as listed. A loop keeps its edges, anything else starts and ends in silence."""
    count = round(entry.seconds * synth.RATE)
    missing = max(0, count - len(sound))
    sound = np.pad(sound, ((0, missing), (0, 0)) if sound.ndim == 2 else (0, missing))[:count]
    return sound if entry.loops else synth.edges(sound, 0.001, min(0.04, entry.seconds / 5))


def encode(sound, path, quality):
    path.parent.mkdir(parents=True, exist_ok=True)
    new = path.with_name(f".{path.name}.new")
    channels = sound.shape[1] if sound.ndim == 2 else 1
    samples = (np.clip(sound, -1, 1) * 32767).astype("<i2").tobytes()
    subprocess.run(
        [
            "oggenc",
            "-Q",
            "-r",
            "-B",
            "16",
            "-C",
            str(channels),
            "-R",
            str(synth.RATE),
            "-q",
            str(quality),
            "--serial",
            str(zlib.crc32(path.name.encode()) & 0x7FFFFFFF),
            "-o",
            new,
            "-",
        ],
        input=samples,
        check=True,
    )
    os.replace(new, path)


if __name__ == "__main__":
    main(sys.argv[1:])
