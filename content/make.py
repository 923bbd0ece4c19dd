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


def main():
    family_of = {name: family for family, name, _ in balance.ACHIEVEMENTS}
    achievement = balance.achievement()
    steps = [(step["id"], family_of[step["family"]], step["maxValue"])
             for step in achievement["achievementDefinitions"]]
    files = {
        "Domain": balance.domain(),
        "Client": balance.client(),
        "Visual": pictures.visual(),
        "Achievement": achievement,
        "Language": texts.language(cities.names(), steps),
        "NPC-Cities": cities.cities(),
        "GemPacks": balance.GEM_PACKS,
        "News": [{"id": id, "assetId": f"Announcement{id}", "color": "0xFFFFFF", "scale": 1} for id in texts.NEWS],
    }
    for name, content in files.items():
        path = pathlib.Path(__file__).with_name(name + ".json")
        path.write_text(readable(content, depth=9 if name == "Language" else 1) + "\n", encoding="utf-8")


if __name__ == "__main__":
    main()
