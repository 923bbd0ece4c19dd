"""Every sound effect, built from what it would be made of: wood, metal, glass, air, fire, electricity.

A function stands for one sound or for a family of variations; then it is given the variation's number,
from 0. How long each one lasts is in sounds.csv.
"""
import numpy as np

from midi import Score
from synth import (
    bell,
    boom,
    clock,
    crackle,
    driven,
    edges,
    fall,
    glass,
    in_room,
    metal,
    mixed,
    moved,
    muffled,
    noise,
    normal,
    rise,
    seamless,
    struck,
    swell,
    tone,
    wood,
)

EFFECTS = {}  # id -> (function, variation, decibels above or below its group)


def sound(*ids, loud=0.0):
    """Enters a function under its ids; with several it is called with 0, 1, 2 …"""

    def remember(function):
        for number, name in enumerate(ids):
            EFFECTS[name] = (function if len(ids) == 1 else (lambda seconds, n=number: function(seconds, n)), loud)
        return function

    return remember


def family(name, count):
    return [f"{name}_{number}" for number in range(1, count + 1)]


def music(seconds, beats_a_minute, parts, notes, gain=0.9):
    """A few notes on real instruments: (part, beat, pitch, beats, force)."""
    score = Score(beats_a_minute)
    for name, instrument in parts.items():
        score.part(name, instrument, 110)
    for note in notes:
        score.note(*note)
    return score.play(seconds, gain)


def crack(seconds, bright):
    """The part of a blow that small loudspeakers can play, too."""
    return driven(fall(noise(seconds, 280, bright, -2), 0.16), 1.6)


# ---- Interface ------------------------------------------------------------------------------------------


@sound("s_tap", loud=-8)
def tap(seconds):
    return wood(620, seconds, 0.7) + 0.4 * boom(190, seconds)


@sound("s_error")
def two_buzzes(seconds):
    """Low, with its overtones two octaves higher, which small loudspeakers can play."""
    buzz = muffled(tone(128, 0.085, "square") + 0.6 * tone(96, 0.085, "square"), 1500)
    buzz += 0.4 * muffled(tone(512, 0.085, "square") + 0.6 * tone(384, 0.085, "square"), 2500)
    return mixed(seconds, (0, edges(buzz, 0.004, 0.02), 1), (0.1, edges(buzz, 0.004, 0.02), 0.9))


@sound("s_crystal_spent")
def gems_poured(seconds):
    stones = [
        (
            0.02 + 0.3 * i / 13 + 0.02 * np.sin(i * 7),
            glass(1700 + 260 * ((i * 5) % 9), 0.22),
            0.35 + 0.3 * ((i * 3) % 4) / 3,
        )
        for i in range(14)
    ]
    table = [(at + 0.004, wood(380 + 40 * (i % 3), 0.08, 0.4), 0.22) for i, (at, _, _) in enumerate(stones)]
    return mixed(seconds, *stones, *table)


@sound("s_counter_increase", loud=-6)
def coin_tick(seconds):
    return struck(seconds, [(3150, 1, 0.07), (4720, 0.6, 0.05), (7900, 0.3, 0.03)], snap=0.15)


@sound("s_victory", loud=4)
def fanfare(seconds):
    notes = []
    for beat, beats, chord in (
        (0, 0.3, (62, 66, 69)),
        (0.34, 0.3, (62, 66, 69)),
        (0.67, 0.3, (62, 66, 69)),
        (1, 0.9, (66, 69, 74)),
        (2, 0.6, (67, 71, 76)),
        (2.67, 0.3, (69, 73, 76)),
        (3, 3.2, (66, 69, 74, 78)),
    ):
        notes += [("trumpets", beat, pitch, beats, 112) for pitch in chord]
        notes += [("horns", beat, pitch - 12, beats, 106) for pitch in chord[:3]]
    notes += [("timpani", beat, 38 if beat != 2.67 else 45, 0.4, 112) for beat in (0, 1, 2.67, 3)]
    notes += [("drums", i / 8, 38, 0.1, 34 + 2.4 * i) for i in range(24)] + [
        ("drums", 3, 49, 3, 110),
        ("drums", 3, 36, 1, 118),
    ]
    notes += [("bells", 3 + i / 6, pitch, 2, 84) for i, pitch in enumerate((74, 78, 81, 86))]
    return music(
        seconds,
        126,
        {"trumpets": "trumpet", "horns": "brass", "timpani": "timpani", "bells": "glockenspiel", "drums": "drums"},
        notes,
    )


@sound("s_victory_splash", loud=1)
def big_drum(seconds):
    shimmer = fall(noise(seconds, 5000, 14000), 0.35) * 0.25
    return (
        0.7 * driven(boom(78, seconds, 3.2) + 0.3 * fall(noise(seconds, 60, 900), 0.1), 1.6)
        + 0.45 * crack(seconds, 1500)
        + shimmer
        + 0.12 * bell(2349, seconds)
        + 0.1 * bell(3520, seconds)
    )


@sound("s_victory_star_splash", loud=2)
def star_lands(seconds):
    sparkle = [
        (0.08 + 0.05 * i, bell(2349 * 2 ** (step / 12), 0.35), 0.22 * 0.86**i)
        for i, step in enumerate((0, 4, 7, 12, 16, 19, 24))
    ]
    return mixed(
        seconds, (0, metal(880, seconds), 0.55), (0, bell(1175, seconds), 0.8), (0, boom(110, 0.25), 0.7), *sparkle
    )


@sound("s_notification_1", "s_notification_2", loud=-1)
def two_bells(seconds, falling):
    first, second = (1175, 880) if falling else (880, 1175)  # A and D, at home in all of the music
    return in_room(mixed(seconds, (0, bell(first, 0.55, 0.6), 0.9), (0.14, bell(second, 0.56, 0.6), 1)), 0.4, 0.12)


@sound("s_star_gain")
def glockenspiel_run(seconds):
    scale = (62, 65, 67, 69, 72, 74, 77, 79, 81, 86)  # of the battle's music
    return music(
        seconds,
        60,
        {"run": "glockenspiel", "harp": "harp"},
        [("run", 0.035 * i, pitch, 0.6, 80 + 4 * i) for i, pitch in enumerate(scale)]
        + [("harp", 0.035 * i, pitch, 0.5, 70) for i, pitch in enumerate(scale)],
    )


@sound("s_star_gain_achievement", loud=-1)
def chime(seconds):
    return bell(1760, seconds, 0.7) + 0.4 * bell(3520, seconds, 0.5) + 0.1 * fall(noise(seconds, 7000, 14000), 0.06)


@sound("s_reward_swoosh", loud=-3)
def swoosh(seconds):
    air = noise(seconds, lambda at: 300 + 900 * np.sin(np.pi * at), lambda at: 900 + 5200 * np.sin(np.pi * at) ** 2)
    return moved(swell(air, 0.45, 1.6), -0.9, 0.9)


@sound("s_job_start")
def hammer_and_ratchet(seconds):
    clicks = [(0.24 + 0.024 * i, metal(2300 + 60 * i, 0.04) + wood(1300, 0.04), 0.32) for i in range(6)]
    return mixed(
        seconds,
        (0, metal(690, 0.22), 0.9),
        (0.12, metal(740, 0.22), 1),
        (0, wood(240, 0.1), 0.5),
        (0.12, wood(260, 0.1), 0.5),
        *clicks,
    )


@sound("s_chat_send", loud=-3)
def paper_flick(seconds):
    paper = swell(noise(0.11, lambda at: 1200 + 2500 * at, 9000), 0.35, 1.5)
    pop = tone(lambda t: 420 + 3400 * t, 0.06) * np.exp(-clock(0.06) / 0.016)
    return mixed(seconds, (0, paper, 0.6), (0.09, edges(pop), 0.8))


@sound("s_fireworks_1", loud=1)
def firework(seconds):
    bang = driven(boom(95, 0.5, 3.5) + fall(noise(0.5, 80, 5000, -3), 0.22), 2.2)
    tail = fall(crackle(0.95, lambda at: 190 * (1 - at) + 25, 1800, 12000), 0.75)
    return in_room(mixed(seconds, (0, bang, 1), (0.2, tail, 0.42)), 0.8, 0.22)


@sound("s_hero_select")
def sword_and_horn(seconds):
    blade = swell(noise(0.24, lambda at: 2200 + 3800 * at, 13000), 0.7, 1.4) * 0.5
    ring = fall(struck(0.45, [(2950, 1, 0.4), (4310, 0.7, 0.3), (6120, 0.5, 0.22)]), 0.4) * 0.4
    horn = music(seconds, 60, {"horn": "brass"}, [("horn", 0.2, pitch, 0.3, 112) for pitch in (57, 62, 66, 69)])
    return mixed(seconds, (0, blade, 1), (0.15, ring, 0.5), (0, normal(horn), 0.9))


@sound("s_ambient", loud=-10)
def day_on_the_plateau(seconds):
    """Wind, birds, a smith at work and a far airship."""
    t = clock(seconds)
    gusts = 0.65 + 0.25 * np.sin(2 * np.pi * t / 6.3) + 0.1 * np.sin(2 * np.pi * t / 2.1 + 1)
    left, right = (noise(seconds, 160, lambda at: 700 + 500 * np.sin(7 * at + side), -3) * gusts for side in (0, 1.3))
    parts = [(0, np.stack([left, right], axis=1), 0.32)]
    for start, pitch, side in (
        (0.9, 3300, -0.7),
        (2.7, 4100, 0.6),
        (3.1, 4000, 0.6),
        (5.6, 3400, -0.5),
        (7.2, 4500, 0.2),
        (7.5, 4300, 0.2),
    ):
        for i in range(3):
            chirp = tone(lambda t, p=pitch: p + 9000 * t * np.cos(40 * t), 0.09)
            parts.append((start + 0.12 * i, moved(swell(chirp, 0.4), side, side), 0.055))
    for i in range(7):
        blow = muffled(metal(1180, 0.35), 3200)
        parts.append((3.6 + 0.52 * i, moved(in_room(blow, 0.3, 0.6), 0.45, 0.45), 0.08))
    horn = swell(muffled(tone(146.8, 1.9, "saw") + 0.7 * tone(220, 1.9, "saw"), 520), 0.35, 1.2)
    parts.append((6.1, moved(in_room(horn, 1.2, 0.8), -0.4, -0.2), 0.09))
    return edges(mixed(seconds, *parts), 1.5, 2.2)


# ---- In the city ----------------------------------------------------------------------------------------


@sound("s_city_building_selectmove", loud=-1)
def block_set_down(seconds):
    return mixed(
        seconds,
        (0, wood(165, 0.2, 0.8), 1),
        (0, wood(520, 0.12, 0.9), 1.2),  # all that a small loudspeaker can play of it
        (0, boom(85, 0.2), 0.8),
        (0.005, fall(noise(0.2, 150, 2200, -3), 0.09), 0.4),
    )


@sound("s_city_construction_started", loud=3)
def building_begins(seconds):
    teeth = noise(0.3, 900, 6500) * (0.55 + 0.45 * np.sign(np.sin(2 * np.pi * 62 * clock(0.3))))
    blows = [(0.36 + 0.13 * i, wood(430 + 25 * i, 0.12) + 0.5 * metal(1500, 0.12), 0.9) for i in range(3)]
    shout = swell(muffled(tone(lambda t: 300 + 160 * np.sin(14 * t), 0.2, "saw"), 1100), 0.3)
    return mixed(seconds, (0, swell(teeth, 0.4, 0.5), 0.9), *blows, (0.56, in_room(shout, 0.2, 0.7), 0.1))


@sound("s_city_harvest_resources")
def shovel_into_crystals(seconds):
    scoop = swell(noise(0.2, 700, lambda at: 3000 + 5000 * at), 0.5) * 0.6
    clinks = [
        (0.1 + 0.5 * (i / 22) ** 1.2, glass(1500 + 310 * ((i * 7) % 10), 0.2), 0.15 + 0.35 * ((i * 5) % 7) / 7)
        for i in range(22)
    ]
    return mixed(seconds, (0, scoop, 0.8), (0, metal(1100, 0.15), 0.25), *clinks)


@sound("s_city_job_finished", loud=4)
def bell_peal(seconds):
    """Without a third, because it rings over the city's major and over the battle's minor."""
    notes = [("bells", 0.12 * i, pitch, 1.2, 104) for i, pitch in enumerate((81, 76, 74, 81, 86))]
    notes += [("light", 0.36 + 0.045 * i, pitch, 0.5, 72) for i, pitch in enumerate((86, 88, 93, 98, 100))]
    return mixed(
        seconds,
        (0, normal(music(seconds, 60, {"bells": "bells", "light": "celesta"}, notes)), 1),
        (0.48, bell(1175, 0.52), 0.2),
    )


@sound("s_harvest_complete", loud=-10)
def one_clink(seconds):
    return glass(2637, seconds) + 0.4 * glass(3951, seconds)


# ---- Bows, blades, fists --------------------------------------------------------------------------------


@sound(*family("s_arrow_launch", 3), loud=-6)
def arrow(seconds, n):
    pitch = (1.0, 0.86, 0.95)[n]
    snap = fall(tone(lambda t: 210 * pitch * (1 + 0.5 * np.exp(-t / 0.01)), 0.16, "saw"), 0.09)
    hiss = swell(
        noise(seconds - 0.02, lambda at: (1900 - 800 * at) * pitch, lambda at: (8500 - 4500 * at) * pitch),
        (0.12, 0.12, 0.25)[n],
        1.3,
    )
    return mixed(seconds, (0, wood(520 * pitch, 0.1, 1.2), 0.7), (0, snap, 0.5), (0.02, hiss, 0.42))


@sound(*family("s_hit_normal", 6), loud=-5)
def blow(seconds, n):
    pitch = (150, 118, 190, 160, 165, 175)[n]
    length = 0.09 if n == 5 else 0.16
    parts = [(0, boom(pitch, seconds), 1), (0, fall(noise(seconds, 120, 2600, -3), length * 0.5), 0.7)]
    if n == 3:
        parts.append((0, wood(340, 0.15), 1))
    if n == 4:
        parts.append((0, metal(900, 0.18), 0.35))
    return driven(mixed(seconds, *parts), 1.5)


@sound(*family("s_sword_swing", 3), loud=-5)
def sword_swing(seconds, n):
    pitch, ring = (1.0, 0.8, 1.05)[n], (0.16, 0.14, 0.3)[n]
    air = swell(
        noise(
            seconds,
            lambda at: (500 + 1500 * np.sin(np.pi * at)) * pitch,
            lambda at: (1500 + 6500 * np.sin(np.pi * at) ** 2) * pitch,
        ),
        0.4,
        2,
    )
    steel = fall(struck(seconds, [(3200 * pitch, 1, 0.25), (4730 * pitch, 0.7, 0.2), (6900 * pitch, 0.4, 0.15)]), 0.25)
    return mixed(seconds, (0, air, 1), (seconds * 0.3, steel, ring))


@sound(*family("s_punch", 2), loud=-4)
def steam_punch(seconds, n):
    pitch = (92, 74)[n]
    steam = fall(rise(noise(seconds - 0.05, 2500, 11000), 0.3), 0.3)
    return mixed(
        seconds,
        (0, driven(boom(pitch, 0.3, 3) + fall(noise(0.3, 60, 1800, -3), 0.08), 2), 0.7),
        (0, crack(0.2, 2200), 0.5),
        (0, metal(310, 0.16), 0.5),
        (0.05, steam, 0.28),
    )


@sound("s_troop_death", loud=-4)
def puff(seconds):
    return mixed(
        seconds,
        (0, boom(110, 0.2), 0.5),
        (0, fall(noise(0.3, 200, 1800), 0.16), 0.6),
        (0.1, swell(noise(0.5, lambda at: 500 - 200 * at, lambda at: 2200 - 1400 * at), 0.3), 0.5),
    )


@sound("s_troop_deploy", loud=-3)
def landing(seconds):
    """The unit stands there at once, so the air has no time to announce it."""
    whoosh = rise(noise(0.14, lambda at: 300 + 700 * at, lambda at: 900 + 5000 * at), 0.4)
    return mixed(
        seconds,
        (0, edges(whoosh, 0.004, 0.03), 0.9),
        (0.12, boom(95, 0.35, 2.6), 1),
        (0.12, fall(noise(0.35, 250, 3800, -3), 0.13), 0.6),
    )


# ---- Guns and explosions --------------------------------------------------------------------------------


@sound(*family("s_heavy_artillery", 3), loud=1)
def heavy_mortar(seconds, n):
    pitch, ring = (1, 0.84, 0.93)[n], (0.5, 0.45, 0.7)[n]
    thump = driven(boom(72 * pitch, 0.6, 4) + fall(noise(0.6, 50, 2400, -4), 0.13), 2.6)
    return mixed(
        seconds,
        (0, thump, 0.6),
        (0, crack(0.6, 3000 * pitch), 0.7),
        (0, metal(235 * pitch, ring), 0.3),
        (0.01, fall(noise(seconds - 0.02, 60, 500, -3), ring), 0.25),
    )


@sound(*family("s_light_artillery", 4), loud=-2)
def light_mortar(seconds, n):
    pitch, dry = (1, 0.88, 1.12, 1.04)[n], (1, 1, 1, 0.55)[n]
    pop = driven(boom(165 * pitch, 0.22 * dry, 3) + fall(noise(0.22 * dry, 150, 4200, -3), 0.05), 2)
    return mixed(
        seconds,
        (0, pop, 1),
        (0.07, metal(1350 * pitch, 0.14), 0.22),
        (0.005, fall(noise(seconds - 0.02, 200, 1500), 0.16 * dry), 0.2),
    )


@sound(*family("s_hit_explosive", 5), loud=1)
def shell_lands(seconds, n):
    pitch, bright, length = (
        (1, 0.8, 1.1, 1, 0.92)[n],
        (3200, 2400, 6200, 3400, 2800)[n],
        (0.45, 0.5, 0.45, 0.26, 0.75)[n],
    )
    blast = driven(
        boom(66 * pitch, seconds, 3) + fall(noise(seconds, 45, lambda at: bright * (1 - 0.8 * at), -3), length * 0.7),
        2.4,
    )
    soil = fall(crackle(seconds - 0.14, lambda at: 150 * (1 - at) + 10, 300, 3200, 0.003, 0.014), 0.5)
    return mixed(seconds, (0, blast, 0.6), (0, crack(seconds, bright), 0.7), (0.14, soil, 0.3))


@sound("s_pyroblast_hit", loud=3)
def fire_explosion(seconds):
    t = clock(seconds)
    flames = noise(seconds, 60, lambda at: 2600 - 1900 * at, -2) * (
        0.7 + 0.3 * np.sin(2 * np.pi * 7 * t + 2 * np.sin(9 * t))
    )
    return driven(
        mixed(
            seconds,
            (0, boom(46, seconds, 4), 0.9),
            (0, crack(seconds, 4000), 0.7),
            (0, fall(noise(seconds, 40, 5000, -3), 0.5), 0.9),
            (0.05, fall(flames[:-4000], 1.4), 0.7),
            (0.2, fall(crackle(seconds - 0.3, 60, 500, 6000), 1.1), 0.2),
        ),
        2.2,
    )


@sound(*family("s_building_explosion", 4), loud=2)
def building_falls(seconds, n):
    pitch, timber, stone = (1, 0.82, 0.96, 0.9)[n], (14, 12, 24, 8)[n], (12, 14, 8, 30)[n]
    parts = [
        (0, driven(boom(58 * pitch, 0.8, 3.5) + fall(noise(0.8, 45, 3500, -3), 0.4), 2.4), 1),
        (0.1, fall(noise(seconds - 0.1, 60, lambda at: 1300 - 900 * at, -3), 1.1), 0.45),
    ]
    for i in range(timber):
        at = 0.12 + (seconds - 0.5) * ((i * 0.618 + 0.1 * n) % 1) ** 1.3
        parts.append((at, wood(210 + 330 * ((i * 0.37) % 1), 0.16, 1.4), 0.5 * (1 - at / seconds)))
        parts.append((at, crackle(0.07, 380, 900, 6500), 0.3 * (1 - at / seconds)))
    for i in range(stone):
        at = 0.25 + (seconds - 0.55) * ((i * 0.414 + 0.2 * n) % 1)
        parts.append(
            (
                at,
                struck(
                    0.12, [(900 + 1500 * ((i * 0.71) % 1), 1, 0.05), (2600 + 900 * ((i * 0.3) % 1), 0.5, 0.03)], 0.6
                ),
                0.3 * (1.1 - at / seconds),
            )
        )
    return mixed(seconds, *parts)


@sound("s_traps_explode")
def trap(seconds):
    spring = fall(tone(lambda t: 240 + 500 * t + 60 * np.sin(2 * np.pi * 34 * t), 0.24, "triangle"), 0.18)
    return mixed(
        seconds,
        (0, metal(640, 0.15), 0.5),
        (0, spring, 0.6),
        (0.12, arcs(0.6, 70, 1.0), 0.9),
        (0.12, boom(120, 0.3, 3), 0.8),
    )


@sound(*family("s_rocket", 4), loud=-1)
def rocket(seconds, n):
    pitch, length = (1, 1.2, 0.84, 1)[n], (0.4, 0.42, 0.45, 0.62)[n]
    fizz = noise(seconds, lambda at: (500 + 1400 * at) * pitch, lambda at: (3000 + 5500 * np.exp(-3 * at)) * pitch)
    whistle = tone(lambda t: (700 + 900 * t) * pitch, seconds, wobble=0.03, wobble_rate=31) * 0.12
    return mixed(
        seconds,
        (0, boom(130 * pitch, 0.2, 3), 0.9),
        (0, fall(fizz + whistle, length), 0.7),
        (0, metal(520 * pitch, 0.12), 0.2),
    )


# ---- Fire -----------------------------------------------------------------------------------------------


def roar(seconds, low, high, flutter):
    t = clock(seconds)
    wave = sum(np.sin(2 * np.pi * rate * t + rate) for rate in flutter) / len(flutter)
    return noise(seconds, low, high, -2) * (1 + 0.3 * wave)


@sound("s_flame", loud=-4)
def flame_jet(seconds):
    return seamless(
        normal(
            roar(seconds + 0.5, 90, 3600, (6.5, 11, 17))
            + 0.35 * noise(seconds + 0.5, 2500, 9000)
            + 0.3 * crackle(seconds + 0.5, 45, 900, 7000)
        ),
        seconds,
    )


@sound("s_ketheran_burning", loud=-6)
def burning(seconds):
    return seamless(
        normal(
            0.45 * roar(seconds + 0.5, 120, 1300, (3.5, 8))
            + 0.9 * crackle(seconds + 0.5, 55, 700, 9000)
            + 0.4 * crackle(seconds + 0.5, 9, 300, 3000, 0.004, 0.012)
        ),
        seconds,
    )


@sound("s_ketheran_ignite", loud=-2)
def match(seconds):
    scratch = swell(noise(0.17, 2400, 11000), 0.8, 0.8) * (0.75 + 0.25 * np.sign(np.sin(2 * np.pi * 85 * clock(0.17))))
    flare = fall(rise(roar(0.4, 300, 6000, (13, 22)), 0.2), 0.26)
    fuse = crackle(0.42, 150, 3500, 13000, 0.0006, 0.002)
    return mixed(seconds, (0, scratch, 0.7), (0.15, flare, 0.9), (0.18, fuse, 0.3))


@sound("s_ketheran_launch")
def fire_throw(seconds):
    t = clock(seconds)
    flutter = 0.6 + 0.4 * np.sin(2 * np.pi * (10 + 14 * t) * t)
    return mixed(
        seconds,
        (
            0,
            swell(
                noise(seconds, lambda at: 200 + 500 * np.sin(np.pi * at), lambda at: 700 + 3600 * np.sin(np.pi * at))
                * flutter,
                0.35,
                1.4,
            ),
            1,
        ),
        (0, boom(100, 0.2), 0.4),
    )


@sound("s_hurling_air")
def rushing_down(seconds):
    lands = 1.04
    t = clock(seconds)
    rush = noise(seconds, lambda at: 700 - 400 * at, lambda at: 4600 - 2600 * at, -2) * (
        0.8 + 0.2 * np.sin(2 * np.pi * 23 * t)
    )
    howl = tone(lambda t: 780 - 330 * t / seconds, seconds, "triangle", 0.015, 9)
    lit = fall(noise(0.25, 500, 5000, -2), 0.2)  # the spell is heard before what it calls
    return mixed(seconds, (0, swell(rush + 0.22 * howl, lands / seconds, 1.8), 1), (0, lit, 0.6))


# ---- Electricity ----------------------------------------------------------------------------------------


def arcs(seconds, hum, brightness, rate=95):
    """Crackling arcs over a rough hum."""
    t = clock(seconds)
    buzz = driven(tone(hum, seconds, "saw") * (0.6 + 0.4 * np.sin(2 * np.pi * 2 * hum * t)), 3) * 0.35
    jumps = crackle(seconds, rate, 1100 * brightness, 13000, 0.001, 0.008)
    return normal(
        jumps
        + muffled(buzz, 2400 * brightness)
        + 0.25 * noise(seconds, 3000 * brightness, 12000) * (np.abs(jumps) > 0.03)
    )


@sound(*family("s_short_lightning", 3), loud=-4)
def zap(seconds, n):
    pitch = (1, 0.86, 1.15)[n]
    beam = tone(lambda t: (2300 * np.exp(-t / 0.09) + 190) * pitch, seconds, "saw", 0.05, 70)
    return fall(mixed(seconds, (0, beam, 0.5), (0, arcs(seconds, 110 * pitch, pitch, 190), 0.8)), 0.3)


@sound(*family("s_long_lightning", 3))
def lightning_tower(seconds, n):
    hum, brightness, jumps = (100, 74, 120)[n], (1, 0.85, 1.25)[n], (5, 5, 8)[n]
    parts = [(0, swell(arcs(seconds, hum, brightness), 0.12, 0.6), 0.5)]
    for i in range(jumps):
        at = 0.02 + i * (seconds - 0.25) / jumps
        parts.append((at, fall(arcs(0.22, hum * (1.5 + 0.2 * (i % 3)), brightness, 260), 0.13), 0.9))
    return mixed(seconds, *parts)


@sound("s_lightning", loud=2)
def thunder(seconds):
    crack = fall(noise(0.25, 300, 14000), 0.08) + 0.6 * fall(crackle(0.25, 260, 1500, 14000), 0.16)
    roll = noise(seconds - 0.04, 35, lambda at: 900 - 600 * at, -3) * (
        0.7 + 0.3 * np.sin(2 * np.pi * 8 * clock(seconds - 0.04))
    )
    return driven(mixed(seconds, (0, crack, 1), (0.03, fall(roll, 0.8), 1), (0.02, boom(55, 0.6, 3), 0.8)), 1.8)


@sound("s_beam_fire")
def beam(seconds):
    charge = tone(lambda t: 90 * 2 ** (3.2 * np.minimum(t / 0.5, 1)), 0.5, "saw", 0.01, 30)
    ray = muffled(
        tone(860, 0.58, "saw", 0.02, 47) + tone(867, 0.58, "saw") + 0.7 * tone(1290, 0.58, "saw", 0.03, 61), 6000
    )
    ray = fall(ray + 0.6 * noise(0.58, 2500, 9000), 0.6)
    return mixed(
        seconds,
        (0, rise(muffled(charge, 2600), 1.5), 0.6),
        (0.5, edges(ray, 0.004, 0.12), 0.85),
        (0.5, boom(110, 0.3, 3), 0.6),
    )


@sound("s_stun", loud=-12)
def dizzy(seconds):
    """Small bells in a circle; the last one runs on into the first."""
    notes = [2093, 2349, 2637, 3136, 2794, 2349, 2637, 3520]
    parts = [
        (seconds * i / 8, moved(bell(pitch, 0.45, 0.4), np.sin(i * np.pi / 4), np.sin(i * np.pi / 4)), 0.4)
        for i, pitch in enumerate(notes * 2)
    ]
    return mixed(2 * seconds, *parts)[round(seconds * 44100) :]


# ---- Magic ----------------------------------------------------------------------------------------------


def choir(seconds, chord, force=90, rising=True):
    score = Score(60)
    score.part("choir", "choir", 115)
    for i, pitch in enumerate(chord):
        score.note("choir", 0.06 * i if rising else 0, pitch, seconds, force)
    return normal(score.play(seconds, 0.9))


@sound(*family("s_magic_sphere", 3), loud=-6)
def energy_pulse(seconds, n):
    pitch = (1, 0.88, 1.13)[n]
    pulse = tone(lambda t: (340 + 560 * np.exp(-t / 0.06)) * pitch, seconds, "triangle", 0.04, 26)
    return mixed(
        seconds,
        (0, fall(pulse, 0.3), 0.9),
        (0, swell(noise(seconds, 500 * pitch, 3600 * pitch), 0.15), 0.4),
        (0.02, fall(bell(1320 * pitch, 0.35), 0.2), 0.2),
    )


@sound("s_varn_blast_prepare_1", loud=-1)
def energy_gathers(seconds):
    t = clock(seconds)
    tremble = 0.6 + 0.4 * np.sin(2 * np.pi * (8 + 11 * t) * t)
    swelling = tone(lambda t: 165 * 2 ** (1.5 * t / seconds), seconds, "triangle") + 0.6 * tone(
        lambda t: 248 * 2 ** (1.5 * t / seconds), seconds, "triangle"
    )
    gathering = rise(swelling * tremble + 0.4 * crackle(seconds, lambda at: 20 + 130 * at, 2000, 11000), 0.6)
    return mixed(seconds, (0, gathering, 1), (0, fall(tone(330, 0.3, "triangle", 0.03, 30), 0.25), 0.9))


@sound("s_blast_launch")
def blast_throw(seconds):
    leaves = 0.74
    swelling = rise(
        tone(lambda t: 70 + 190 * (t / leaves) ** 2, leaves, "triangle", 0.02, 13)
        + 0.5 * noise(leaves, 90, lambda at: 400 + 2500 * at),
        1.7,
    )
    throw = fall(noise(0.16, lambda at: 900 - 600 * at, lambda at: 7000 - 5500 * at), 0.16)
    return mixed(
        seconds, (0, edges(swelling, 0.01, 0.02), 0.9), (leaves, throw, 0.8), (leaves, boom(120, 0.16, 2.5), 0.9)
    )


@sound("s_curse_launch", loud=-1)
def whisper_away(seconds):
    hiss = noise(seconds, lambda at: 900 + 1500 * at, lambda at: 2600 + 4500 * at) * (
        0.7 + 0.3 * np.sin(2 * np.pi * 19 * clock(seconds))
    )
    hollow = tone(lambda t: 520 - 330 * t, seconds, wobble=0.03, wobble_rate=7)
    return mixed(seconds, (0, swell(hiss, 0.25, 1.3), 0.8), (0, swell(hollow, 0.2, 1.3), 0.4))


@sound("s_curse_impact")
def sour_thud(seconds):
    bubbles = [
        (0.08 + 0.07 * i, fall(tone(lambda t, p=210 + 90 * ((i * 3) % 5): p + 1900 * t, 0.07), 0.06), 0.5)
        for i in range(7)
    ]
    sour = fall(sum(tone(pitch, seconds, "triangle", 0.012, 6) for pitch in (196, 207.7, 277.2, 293.7)), 0.6)
    return mixed(seconds, (0, boom(82, 0.35), 1), *bubbles, (0, sour, 0.12))


@sound("s_freeze")
def freezing(seconds):
    ice = crackle(0.72, lambda at: 60 + 330 * at, 2600, 14000, 0.0008, 0.004)
    chimes = [(0.1 + 0.58 * (i / 12) ** 0.8, glass(2300 + 420 * ((i * 5) % 8), 0.25), 0.2) for i in range(12)]
    snap = glass(1650, 0.2) + 0.7 * glass(2890, 0.2) + 0.7 * fall(noise(0.2, 2500, 13000), 0.03)
    return mixed(
        seconds,
        (0, snap, 1),
        (0, driven(boom(95, 0.3, 3) + 0.5 * fall(noise(0.3, 200, 3000, -3), 0.08)), 0.9),
        (0.04, fall(ice, 0.8), 0.5),
        *chimes,
        (0.7, snap, 0.45),
    )


@sound("s_healing_beam", loud=-9)
def healing_mist(seconds):
    """All tones make whole waves in the loop's length, so it closes on itself."""
    t = clock(seconds)
    shimmer = sum(
        np.sin(2 * np.pi * f * t) * (0.6 + 0.4 * np.sin(2 * np.pi * k / seconds * t + k)) / (1 + i)
        for i, (f, k) in enumerate(((293.5, 1), (440, 2), (587, 3), (880, 5), (1174, 4)))
    )
    drops = [
        (0.13 + seconds * i / 7, fall(tone(lambda t, p=900 + 260 * ((i * 3) % 5): p + 5200 * t, 0.06), 0.04), 0.35)
        for i in range(7)
    ]
    mist = seamless(noise(seconds + 0.4, 2500, 8000), seconds) * 0.12
    return normal(shimmer) * 0.6 + mixed(seconds, *drops) + mist


@sound("s_heal_effect", loud=-1)
def healing_choir(seconds):
    bells = [(0.02 + 0.12 * i, bell(pitch, 0.6, 0.5), 0.3) for i, pitch in enumerate((1047, 1397, 1760, 2093, 2794))]
    return edges(
        mixed(seconds, (0, swell(choir(seconds, (65, 69, 72, 77)).mean(axis=1), 0.55, 0.7), 0.9), *bells), 0.01, 0.25
    )


@sound("s_recover_effect", loud=-2)
def recover(seconds):
    breath = swell(noise(0.6, 500, lambda at: 1500 + 2200 * np.sin(np.pi * at)), 0.2, 0.5)
    shimmer = [
        (0.25 + 0.05 * i, bell(1175 * 2 ** (step / 12), 0.5, 0.6), 0.28)
        for i, step in enumerate((0, 3, 7, 10, 12, 15, 19, 24))
    ]
    return mixed(seconds, (0, breath, 1.6), *shimmer)


@sound("s_possess_launch")
def possession(seconds):
    reversed_bell = (bell(622, 0.6) + 0.6 * bell(932, 0.6))[::-1]
    sharp = fall(tone(lambda t: 1500 * np.exp(-t / 0.12) + 230, 0.32, "saw", 0.08, 53), 0.25)
    return mixed(
        seconds,
        (0, bell(622, 0.3), 0.3),
        (0, reversed_bell, 0.8),
        (0.58, sharp, 0.7),
        (0.58, arcs(0.3, 130, 1.1, 160) * np.exp(-clock(0.3) / 0.1), 0.5),
    )


@sound("s_possess_effect", loud=-12)
def eerie_choir(seconds):
    voices = choir(seconds + 1.2, (57, 60, 63, 66), 70, rising=False)[round(0.6 * 44100) :]
    t = clock(len(voices) / 44100)
    whisper = noise(len(voices) / 44100, 1800, 6000) * (0.5 + 0.5 * np.sin(2 * np.pi * 2 * t / seconds))
    return seamless(
        voices * (0.8 + 0.2 * np.sin(2 * np.pi * 5 * t / seconds))[:, None] + 0.08 * whisper[:, None], seconds
    )


@sound("s_ketheran_blackout", loud=1)
def all_sound_drawn_away(seconds):
    return mixed(
        seconds,
        (0, swell(noise(0.3, 100, lambda at: 3000 - 2700 * at), 0.2), 0.4),
        (0.04, fall(tone(lambda t: 38 + 95 * np.exp(-t / 0.18), seconds - 0.04), 0.7), 0.8),
        (0.04, fall(tone(lambda t: 76 + 190 * np.exp(-t / 0.18), seconds - 0.04), 0.4), 0.35),
        (0.04, fall(tone(lambda t: 190 + 470 * np.exp(-t / 0.18), seconds - 0.04, "triangle"), 0.5), 0.5),
    )


@sound("s_teleport_effect", loud=-1)
def suck_and_pop(seconds):
    suck = rise(
        noise(0.55, lambda at: 300 + 1400 * at, lambda at: 1200 + 6000 * at)
        + 0.4 * tone(lambda t: 200 + 1500 * t * t, 0.55),
        2.2,
    )
    pop = fall(tone(lambda t: 700 * np.exp(-t / 0.03) + 110, 0.2), 0.12)
    return mixed(seconds, (0, edges(suck, 0.01, 0.005), 0.8), (0.55, pop, 1))


@sound("s_quorin_construct", loud=-1)
def mechanism(seconds):
    clicks = [
        (0.05 * i + 0.012 * (i % 3), metal(1400 + 130 * (i % 5), 0.06) + wood(800 + 50 * i, 0.06), 0.35 + 0.02 * i)
        for i in range(15)
    ]
    whirr = swell(muffled(tone(lambda t: 120 + 190 * t, 0.75, "saw"), 1500), 0.7)
    return mixed(seconds, (0, whirr, 0.25), *clicks, (0.8, metal(420, 0.2), 0.9), (0.8, wood(180, 0.15), 1))
