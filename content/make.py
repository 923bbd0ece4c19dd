#!/usr/bin/env python3
"""Writes the game's data files beside this script. Run it after a change of the tables.

    balance.py   prices, times, strengths: the curves of the whole game stand at its top
    pictures.py  what everything looks like in the scene
    texts.py     every text
    cities.py    the computer-run cities
"""

import json
import pathlib

import balance
import cities
import pictures
import texts


def compact(value):
    return json.dumps(value, ensure_ascii=False, separators=(",", ":"))


def readable(value, depth=1):
    """One entry a line, so that a change shows where it belongs."""
    if depth < 0 or not value or not isinstance(value, (dict, list)):
        return compact(value)
    if isinstance(value, list):
        return "[\n" + ",\n".join(map(compact, value)) + "\n]"
    return "{\n" + ",\n".join(compact(key) + ": " + readable(entry, depth - 1) for key, entry in value.items()) + "\n}"


def files():
    """The text of each file, by name."""
    family_of = {name: family for family, name, _ in balance.ACHIEVEMENTS}
    achievement = balance.achievement()
    steps = [(step["id"], family_of[step["family"]], step["maxValue"])
             for step in achievement["achievementDefinitions"]]
    contents = {
        "Domain": balance.domain(),
        "Client": balance.client(),
        "Visual": pictures.visual(),
        "Achievement": achievement,
        "Language": texts.language(cities.names(), steps),
        "NPC-Cities": cities.cities(),
        "GemPacks": balance.GEM_PACKS,
        "News": [{"id": id, "assetId": f"Announcement{id}", "color": "0xFFFFFF", "scale": 0.9} for id in texts.NEWS],
    }
    return {name + ".json": readable(content, depth=9 if name == "Language" else 1) + "\n"
            for name, content in contents.items()}


if __name__ == "__main__":
    for name, text in files().items():
        pathlib.Path(__file__).with_name(name).write_text(text, encoding="utf-8")
