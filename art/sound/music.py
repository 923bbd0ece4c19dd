"""The three pieces of music. All are made of one theme: the colony's song in major, its battle in minor."""
import random

import numpy as np

from midi import BEAT, Score
from synth import RATE

MAJOR = (0, 2, 4, 5, 7, 9, 11)
MINOR = (0, 2, 3, 5, 7, 8, 10)
D = 62
BAR = 4

# (step of the scale, beats); step 8 is the octave, -2 the fifth below, None a rest.
THEME = [
    (1, 1.5),
    (2, 0.5),
    (3, 1),
    (5, 1),
    (6, 1.5),
    (5, 0.5),
    (3, 2),
    (4, 1.5),
    (3, 0.5),
    (2, 1),
    (1, 1),
    (2, 3),
    (-2, 1),
    (1, 1.5),
    (2, 0.5),
    (3, 1),
    (5, 1),
    (8, 1.5),
    (7, 0.5),
    (6, 1),
    (5, 1),
    (4, 1),
    (6, 1),
    (5, 1),
    (2, 1),
    (1, 3),
    (None, 1),
]
THEME_CHORDS = [(1,), (6,), (4,), (5,), (1,), (6,), (4, 5), (1,)]

ANSWER = [
    (6, 2),
    (8, 1),
    (7, 1),
    (5, 3),
    (3, 1),
    (4, 1.5),
    (5, 0.5),
    (6, 1),
    (8, 1),
    (5, 3),
    (None, 1),
    (6, 2),
    (9, 1),
    (8, 1),
    (7, 1.5),
    (6, 0.5),
    (5, 2),
    (4, 1),
    (3, 1),
    (4, 1),
    (6, 1),
    (5, 3),
    (None, 1),
]
ANSWER_CHORDS = [(6,), (3,), (4,), (1,), (2,), (5,), (4,), (5,)]
BATTLE_ANSWER_CHORDS = [
    (6,),
    (3,),
    (4,),
    (1,),
    (4,),
    (3,),
    (4,),
    (5,),
]  # in minor the song's 7th rubs against a fifth chord


class Band:
    """A score in one key whose players are people: nobody is quite on the beat or plays two notes alike."""

    def __init__(self, beats_a_minute, scale, seed):
        self.score = Score(beats_a_minute)
        self.scale = scale
        self.chance = random.Random(seed)

    def pitch(self, step, octave=0):
        octaves, index = divmod(step - 1, 7)
        return D + self.scale[index] + 12 * (octaves + octave)

    def chord(self, root, octave=0):
        """Root, third and fifth. The fifth step always gets its major third, which leads home."""
        notes = [self.pitch(root, octave), self.pitch(root + 2, octave), self.pitch(root + 4, octave)]
        if (root - 1) % 7 == 4 and self.scale is MINOR:
            notes[1] += 1
        return notes

    def play(self, part, beat, pitch, beats, force):
        late = self.chance.gauss(0, 0.008)
        self.score.note(part, max(0, beat + late), pitch, beats, force * self.chance.uniform(0.92, 1.06))

    def tune(self, part, bar, melody, octave=0, force=80, shift=0, length=0.95):
        """Sings a melody. Shifted by 2 steps it becomes a second voice a third above."""
        beat = bar * BAR
        for step, beats in melody:
            if step is not None:
                strong = 1.08 if beat % 4 == 0 else 1.0
                self.play(part, beat, self.pitch(step + shift, octave), beats * length, force * strong)
            beat += beats

    def every_chord(self, bar, chords):
        """(beat, root, beats) of each chord of a passage."""
        for i, roots in enumerate(chords):
            for j, root in enumerate(roots):
                yield (bar + i) * BAR + j * BAR / len(roots), root, BAR / len(roots)

    def pad(self, part, bar, chords, octave=0, force=55):
        for beat, root, beats in self.every_chord(bar, chords):
            for pitch in self.close_voicing(root, octave):
                self.play(part, beat, pitch, beats * 1.02, force)

    def close_voicing(self, root, octave):
        """The chord's notes within one octave, so that the hands hardly move between chords."""
        low = D + 12 * octave - 5
        return sorted(low + (pitch - low) % 12 for pitch in self.chord(root))

    def hits(self, part, bar, bars, pattern, force=80):
        """A drum pattern over one bar: {drum: beats}, or (beat, how strong) for accents."""
        for i in range(bars):
            for drum, beats in pattern.items():
                for beat in beats:
                    beat, strength = beat if isinstance(beat, tuple) else (beat, 1.0)
                    self.play(part, (bar + i) * BAR + beat, drum, 0.2, force * strength)


# ---- The start screen -----------------------------------------------------------------------------------


def intro():
    """Twenty seconds: strings open the sky, horns begin the song and never quite end it."""
    band = Band(72, MAJOR, 3)
    score = band.score
    score.part("strings", "slow strings", 96, 64, 80)
    score.part("cellos", "strings", 104, 74, 70)
    score.part("horns", "horn", 104, 50, 80)
    score.part("brass", "brass", 88, 60, 80)
    score.part("harp", "harp", 104, 40, 80)
    score.part("flute", "flute", 74, 80, 80)
    score.part("timpani", "timpani", 80, 64, 80)
    chords = [(1,), *THEME_CHORDS[:5]]
    band.pad("strings", 0, chords, 0, 66)
    band.pad("strings", 2, chords[2:], 1, 50)
    for beat, root, beats in band.every_chord(0, chords):
        band.play("cellos", beat, band.pitch(root, -2), beats, 70)
        band.play("cellos", beat, band.pitch(root, -1), beats, 60)
    for beat, root, beats in band.every_chord(0, chords):
        notes = band.chord(root, 0) + band.chord(root, 1)
        for i in range(int(beats * 2)):
            band.play("harp", beat + i / 2, notes[i % 6], 1.2, 44 + beat)
    for step, beat in ((1, 0), (3, 0.75), (5, 1)):  # a call, for the login may end before the strings have risen
        for octave in (-1, 0):
            band.play("horns", beat, band.pitch(step, octave), 3 - beat if step == 5 else 0.7, 88)
        band.play("harp", beat, band.pitch(step, 1), 2, 92)
    band.tune("horns", 1, THEME[:13], -1, 78)
    band.tune("flute", 3, [(8, 2), (6, 2), (7, 2), (9, 2), (8, 4)], 0, 64)
    band.tune("brass", 5, THEME[13:17], -1, 80)
    band.tune("horns", 5, [(1, 2), (3, 2)], -1, 76)
    for part, start, end in (("strings", 78, 118), ("cellos", 78, 118), ("horns", 92, 122), ("brass", 78, 118)):
        score.swell(part, 0, 23, start, end)
    for i in range(12):  # a soft roll into the last bars
        band.play("timpani", 19 + i / 12, 45, 0.2, 26 + 3 * i)
    band.play("timpani", 20, 50, 2, 74)
    return score.play(20, gain=0.5)


# ---- The home city --------------------------------------------------------------------------------------


def city():
    """Ninety seconds that come round again: guitar, flute, clarinet, horn, hand drums."""
    band = Band(96, MAJOR, 7)
    score = band.score
    score.part("guitar", "nylon guitar", 112, 44, 50)
    score.part("dulcimer", "dulcimer", 90, 88, 60)
    score.part("flute", "flute", 88, 72, 70)
    score.part("clarinet", "clarinet", 82, 54, 70)
    score.part("horn", "horn", 84, 50, 80)
    score.part("strings", "slow strings", 72, 64, 80)
    score.part("bass", "bass", 122, 64, 20)
    score.part("pizzicato", "pizzicato", 80, 84, 60)
    score.part("harp", "harp", 100, 36, 80)
    score.part("drums", "drums", 116, 64, 40)
    opening = [(1,), (4,), (1,), (5,)]
    plan = [(0, opening), (4, THEME_CHORDS), (12, THEME_CHORDS), (20, ANSWER_CHORDS), (28, THEME_CHORDS[:7] + [(1, 5)])]

    for bar, chords in plan:
        for beat, root, beats in band.every_chord(bar, chords):
            guitar(band, beat, root, beats)
            band.play("bass", beat, band.pitch(root, -2), 1.4, 72)
            if beats == 4:
                band.play("bass", beat + 2.5, band.pitch(root + 4, -2) - (12 if root > 4 else 0), 1.2, 58)

    band.tune("flute", 4, THEME, 1, 74)
    band.tune("clarinet", 16, THEME[13:], 0, 76)  # the song rests for four bars before it
    band.tune("flute", 16, THEME[13:], 1, 60, shift=2)
    band.tune("horn", 20, ANSWER, -1, 74)
    band.tune("flute", 24, ANSWER[11:21], 1, 58, shift=-2)
    band.tune("flute", 28, THEME, 1, 78)
    band.tune("clarinet", 28, THEME, 0, 62)
    band.tune("flute", 1, [(None, 2), (5, 0.5), (6, 0.5), (8, 1), (5, 4)], 0, 58)
    band.pad("strings", 0, opening, 0, 50)
    band.pad("strings", 12, THEME_CHORDS, 0, 46)
    band.pad("strings", 20, ANSWER_CHORDS, 0, 54)
    band.pad("strings", 28, THEME_CHORDS, 0, 50)

    # The harp takes over while the horn sings, and while nobody does.
    for bar, chords in ((12, THEME_CHORDS[:4]), plan[3]):
        for beat, root, beats in band.every_chord(bar, chords):
            for i, pitch in enumerate(band.chord(root, 0) + band.chord(root, 1)[:2]):
                band.play("harp", beat + i / 4, pitch, 2, 54 - 3 * i)
    for bar in (12, 28):  # off-beat plucks carry the second and last verse
        for beat, root, beats in band.every_chord(bar, THEME_CHORDS):
            for after in range(1, int(beats), 2):
                for pitch in band.close_voicing(root, 0)[1:]:
                    band.play("pizzicato", beat + after, pitch, 0.3, 58)
    for bar in (7, 11, 15, 19, 31):  # a little run at the end of a line
        for i, step in enumerate((5, 6, 7, 8)):
            band.play("dulcimer", bar * BAR + 2 + i / 2, band.pitch(step, 0), 0.5, 56 + 3 * i)

    shaker, low, open_, slap, tambourine = 70, 64, 63, 62, 54
    band.hits("drums", 2, 2, {shaker: [i / 2 for i in range(8)]}, 34)
    band.hits(
        "drums",
        4,
        16,
        {
            shaker: [(i / 2, 1.2 if i % 2 else 0.8) for i in range(8)],
            low: [0, (2.5, 0.8)],
            open_: [(1.5, 0.7), (3, 0.9)],
            slap: [(1, 0.6), (3.5, 0.6)],
        },
        48,
    )
    band.hits(
        "drums", 20, 8, {shaker: [(i / 2, 1.1 if i % 2 else 0.7) for i in range(8)], low: [0], open_: [(2, 0.6)]}, 42
    )
    band.hits(
        "drums",
        28,
        8,
        {
            shaker: [(i / 2, 1.2 if i % 2 else 0.8) for i in range(8)],
            low: [0, (2.5, 0.8)],
            open_: [(1.5, 0.7), (3, 0.9)],
            slap: [(1, 0.6), (3.5, 0.6)],
            tambourine: [(1, 0.7), (3, 0.8)],
        },
        50,
    )
    return looped(score, 90)


def guitar(band, beat, root, beats):
    low, third, fifth = band.chord(root, -1)
    if low > D - 4:  # keep the hand in one place
        low, third, fifth = low - 12, third - 12, fifth - 12
    strings = [low, fifth, low + 12, third + 12, fifth + 12, third + 12, low + 12, fifth]
    for i in range(int(beats * 2)):
        band.play("guitar", beat + i / 2, strings[i % 8], 1.3, 72 if i == 0 else 56 + (6 if i == 4 else 0))


# ---- Battle ---------------------------------------------------------------------------------------------


def combat():
    """Seventy-five seconds of drums, low strings and brass; the same song, marching."""
    band = Band(128, MINOR, 11)
    score = band.score
    score.part("cellos", "strings", 127, 80, 40)
    score.part("basses", "contrabass", 127, 70, 30)
    score.part("violins", "strings", 104, 40, 60)
    score.part("horns", "horn", 106, 48, 70)
    score.part("trombones", "trombone", 92, 78, 60)
    score.part("trumpets", "trumpet", 102, 56, 70)
    score.part("brass", "brass", 74, 64, 60)
    score.part("timpani", "timpani", 125, 64, 60)
    score.part("taiko", "taiko", 127, 64, 50)
    score.part("drums", "drums", 126, 64, 50)
    verse = THEME_CHORDS[:7] + [(1,)]
    plan = [
        (0, [(1,), (1,), (6,), (5,)]),
        (4, verse),
        (12, verse),
        (20, [(1,), (7,), (6,), (5,)]),
        (24, BATTLE_ANSWER_CHORDS),
        (32, verse),
    ]
    for bar, chords in plan:
        for beat, root, beats in band.every_chord(bar, chords):
            gallop(band, beat, root, beats)
            band.play(
                "timpani",
                beat,
                36 + (band.pitch(root) - 36) % 12 + (12 if (band.pitch(root) - 36) % 12 < 5 else 0),
                0.8,
                84,
            )

    band.tune("horns", 4, THEME, -1, 92, length=0.9)
    band.tune("horns", 12, THEME, -1, 92, length=0.9)
    band.tune("trombones", 12, THEME, -2, 84, length=0.9)
    band.tune("violins", 12, [(5, 4), (8, 4), (6, 4), (9, 2), (5, 2), (8, 4), (10, 4), (6, 2), (9, 2), (8, 4)], 1, 66)
    for bar in range(20, 24):  # brass calls over the drums
        root = (1, 7, 6, 5)[bar - 20]
        for beat, beats, force in ((0, 0.4, 96), (0.5, 0.4, 88), (1, 1.4, 104)):
            for pitch in band.close_voicing(root, 0):
                band.play("brass", bar * BAR + beat, pitch, beats, force)
        for i, pitch in enumerate(band.chord(root)):
            band.play("trumpets", bar * BAR + 2.5 + i / 2, pitch, 0.4, 86 + 6 * i)
    band.tune("trumpets", 24, ANSWER, 0, 84, length=0.9)
    band.tune("violins", 24, ANSWER, 0, 74)
    band.pad("horns", 24, BATTLE_ANSWER_CHORDS, -1, 70)
    band.tune("horns", 32, THEME, -1, 98, length=0.9)
    band.tune("trumpets", 32, THEME, 0, 84, length=0.88)
    band.tune("trombones", 32, THEME, -2, 86, length=0.9)
    band.pad("violins", 32, verse, 1, 62)

    march = {
        0: {"taiko": [0, (0.75, 0.6), 1.5, (2, 0.9), (3, 0.8), (3.5, 0.7)]},
        1: {"taiko": [0, 1.5, (2, 0.9), (2.75, 0.6), 3, (3.25, 0.7), (3.5, 0.9)]},
    }
    kick, snare, tom, low_tom, cymbal, hat = 36, 38, 45, 41, 49, 42
    for bar in range(40):
        for beat in march[bar % 2]["taiko"]:
            beat, strength = beat if isinstance(beat, tuple) else (beat, 1.0)
            band.play("taiko", bar * BAR + beat, 48 if beat in (0, 2) else 53, 0.5, 100 * strength)
        if bar >= 4:
            band.hits(
                "drums",
                bar,
                1,
                {
                    kick: [0, (1.5, 0.8), 2],
                    snare: [(1, 0.8), (3, 0.9), (3.75, 0.4), (1.75, 0.35), (2.75, 0.35)],
                    hat: [(i / 2, 0.6 if i % 2 else 0.8) for i in range(8)],
                },
                76,
            )
        if bar in (3, 11, 19, 23, 31, 39):  # a fill into the next part
            band.hits(
                "drums",
                bar,
                1,
                {
                    snare: [(2 + i / 4, 0.5 + i * 0.07) for i in range(4)],
                    tom: [(3, 0.9), (3.25, 0.9)],
                    low_tom: [3.5, 3.75],
                },
                96,
            )
        if bar in (4, 12, 24, 32):
            band.play("drums", bar * BAR, cymbal, 3, 88)
    return looped(score, 75)


def gallop(band, beat, root, beats):
    """Low strings on every half beat, leaping to the octave and the fifth."""
    low = band.pitch(root, -2)
    low = low - 12 if low > D - 17 else low
    for i in range(int(beats * 2)):
        pitch = low + (0, 0, 12, 0, 7, 0, 12, 7)[i % 8]
        band.play("cellos", beat + i / 2, pitch + 12, 0.34, 118 if i % 4 == 0 else 98)
        band.play("basses", beat + i / 2, pitch, 0.34, 116 if i % 4 == 0 else 96)


def looped(score, seconds):
    """Played twice, and only the second time kept: what still rings from the end is there at the beginning."""
    beats = score.beats_a_minute * seconds / 60
    first = list(score.events)
    score.events += [
        (tick + round(beats * BEAT), order, len(first) + i, message)
        for i, (tick, order, _, message) in enumerate(first)
    ]
    sound = score.play(2 * seconds)
    half = len(sound) // 2
    # The beginning follows on the first time's end, which the second one's does not quite equal.
    seam = round(0.02 * RATE)
    share = np.linspace(0, 1, seam)[:, None]
    sound[-seam:] = (1 - share) * sound[-seam:] + share * sound[half - seam : half]
    return sound[half:]


PIECES = {"s_intro": intro, "s_city": city, "s_combat": combat}
