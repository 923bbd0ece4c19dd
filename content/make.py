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
    opening, closing = ("[", "]") if isinstance(value, list) else ("{", "}")
    if isinstance(value, list):
        lines = [compact(entry) for entry in value]
    else:
        lines = [compact(key) + ": " + (readable(entry, depth - 1) if depth and isinstance(entry, (dict, list)) and entry
                                        else compact(entry)) for key, entry in value.items()]
    return opening + "\n" + ",\n".join(lines) + "\n" + closing


def main():
    family_of = {name: family for family, name, _ in balance.ACHIEVEMENTS}
    achievement = balance.achievement()
    steps = [(step["id"], family_of[step["family"]], step["maxValue"]) for step in achievement["achievementDefinitions"]]
    files = {
        "Domain": balance.domain(),
        "Client": balance.client(),
        "Visual": pictures.visual(),
        "Achievement": achievement,
        "Language": texts.language(cities.names(), steps),
        "NPC-Cities": cities.cities(),
    }
    for name, content in files.items():
        path = pathlib.Path(__file__).with_name(name + ".json")
        path.write_text(readable(content) + "\n", encoding="utf-8")


if __name__ == "__main__":
    main()
