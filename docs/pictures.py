#!/usr/bin/python3
"""Takes the pictures of docs/pictures anew: plays the tests that show the game, and lays their screens side by side.

    docs/pictures.py               builds, plays and composes
    docs/pictures.py --composed    only composes, from the screens of last time

Needs ImageMagick. What shows the art by itself comes from art/sheet.py; the portraits, for instance, from
art/sheet.py hd/UiExtras1 --width 1500 --dark --scale 0.45
"""
import argparse
import os
import shutil
import subprocess
import sys
from pathlib import Path

PROJECT = Path(__file__).resolve().parent.parent
BUILD = PROJECT / "build-test"
SCREENS = BUILD / "pictures"
PICTURES = PROJECT / "docs" / "pictures"
FONTS = PROJECT / "assets" / "builtin" / "fonts"

# All at the same time.
PLAYED = [
    ("journey_tests", "Screens/BattleGallery.*/1136"),
    ("journey_tests", "HomeCity.*"),
    ("journey_tests", "Screens/WindowGallery.*/1136:Screens/AttackPrompt.*"),
    ("journey_tests", "DeveloperAtTheStart.*:WithAPhone.*:GemStore.*"),
    ("journey_tests", "FirstEvening.isLearnedByFollowingTheArrow"),
    ("ui_tests", "Screens/Gallery.*"),
    ("moraki_render_tests", "GpuVelumRender.showsACrowd"),
]
LOOKS = ["battle_look", "city_look"]  # programs that take the name of the folder

# One screen each: its name, and the quality of the picture.
SINGLE = {
    "battle": ("battle-fight-1136", 88),
    "city": ("grand", 88),
    "placing": ("placing", 86),
    "selected": ("selected", 86),
    "store": ("store", 86),
    "taken": ("taken", 86),
    "upgrade": ("upgrade", 86),
    "art/city-far": ("1-far", 84),
    "art/city-near": ("13-highest-level", 84),
    "art/first-day": ("city", 84),
    "art/waterfall": ("1-waterfall", 84),
    "scene/crowd-far": ("scene-3-far", 88),
    "scene/crowd-near": ("scene-2-near", 88),
    "ui/developer": ("developer", 85),
}

# The same on a tablet and on a phone, side by side.
BOTH = {
    90: ("bars", "buttons", "long-texts", "rows", "tooltips", "windows"),
    85: ("arrow", "attack-prompt", "curtain", "fireworks", "loading", "notices", "prompt", "prompt-gems", "tutorial"),
}


def caption(text, size=20, color="black"):
    return ["-label", text, "-font", FONTS / "normal.ttf", "-pointsize", size, "-fill", color]


CLOSE_UP = [*caption("%t"), "-crop", "640x420+248+110", "+repage", "-geometry", "480x+3+3"]
WINDOWS = ["-background", "#3C465A", "-geometry", "562x+3+3", "-tile", "3x"]

# Many screens: how montage lays them out, which, and the quality.
SHEETS = {
    "battle/army": ([*CLOSE_UP, "-tile", "5x"], "troop-* hero-*", 86),
    "battle/defences": ([*CLOSE_UP, "-tile", "4x"], "tower-* trap-*", 86),
    "battle/spells": ([*CLOSE_UP, "-tile", "3x"], "spell-* ability-*", 86),
    "battle/fall": (["-geometry", "760x+3+3", "-tile", "3x"], "battle-fall-*", 84),
    "battle/moments": (["-geometry", "700x+3+3", "-tile", "2x"], "battle-moment-*", 84),
    "ui/phone": (
        ["-background", "#202020", "-crop", "720x480+208+80", "+repage", "-geometry", "530x+3+3", "-tile", "3x"],
        "merge-choice merge-done rate-us signed-out debug-panel payments",
        86,
    ),
    "ui/windows-army": (
        WINDOWS,
        "ui-heroes-1136 ui-hero-1-1136 ui-hero-6-1136 ui-setup-1136 ui-headquarters-1136 ui-spells-1136"
        " ui-troops-1136 ui-troop-104-1136 ui-spell-203-1136",
        84,
    ),
    "ui/windows-buildings": (
        WINDOWS,
        "ui-store-1136 ui-info-1-1136 ui-upgrade-0-1136 ui-upgrade-2-1136 ui-classes-1136 ui-class-6-1136",
        84,
    ),
    "ui/windows-player": (
        WINDOWS,
        "ui-inbox-reports-1136 ui-inbox-news-1136 ui-leaderboard-1136 ui-achievements-1136"
        " ui-settings-1136 ui-support-1136 ui-name-1136",
        84,
    ),
}


def main():
    parser = argparse.ArgumentParser(description="Takes the pictures of docs/pictures anew.")
    parser.add_argument("--composed", action="store_true", help="from the screens of last time")
    if not parser.parse_args().composed:
        play()
    for name, (screen, quality) in SINGLE.items():
        save(name, quality, "convert", shown(screen))
    for quality, names in BOTH.items():
        for name in names:
            save(f"ui/{name}", quality, "convert", [*shown(f"{name}-852 {name}-1136"), "+smush", "12"])
    for name, (layout, screens, quality) in SHEETS.items():
        save(name, quality, "montage", [*layout, *shown(screens)])
    save("tutorial", 86, "montage", lessons())


def play():
    subprocess.run(["cmake", "--preset", "test"], cwd=PROJECT, check=True)
    subprocess.run(["ninja", "-C", BUILD, *{program for program, _ in PLAYED}, *LOOKS], check=True)
    shutil.rmtree(SCREENS, ignore_errors=True)
    runs = [[BUILD / program, f"--gtest_filter={tests}", "--gtest_brief=1"] for program, tests in PLAYED]
    runs += [[BUILD / "bench" / program, SCREENS] for program in LOOKS]
    screens = {**os.environ, "VARN_SCREENS": str(SCREENS)}
    running = [subprocess.Popen(run, cwd=BUILD, env=screens, stdout=subprocess.DEVNULL) for run in runs]
    failed = [process.args for process in running if process.wait() != 0]
    if failed:
        sys.exit(f"failed: {failed}")


def shown(screens):
    return [path for pattern in screens.split() for path in sorted(SCREENS.glob(pattern + ".png"))]


def lessons():
    """Each step, with the numbers of those before it that go by too quickly to be seen."""
    steps = sorted(int(path.stem.split("-")[1]) for path in shown("tutorial-[1-9] tutorial-[1-9][0-9]"))
    sheet = ["-background", "#2A2440", "-geometry", "360x+4+4", "-tile", "6x"]
    for before, step in zip([0, *steps], steps):
        name = str(step) if step == before + 1 else f"{before + 1}–{step}"
        sheet += [*caption(name, 17, "white"), SCREENS / f"tutorial-{step}.png"]
    return sheet


def save(name, quality, program, wishes):
    picture = PICTURES / f"{name}.jpg"
    subprocess.run([program, *map(str, wishes), "-quality", str(quality), picture], check=True)
    print(picture.relative_to(PROJECT))


if __name__ == "__main__":
    main()
