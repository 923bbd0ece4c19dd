"""Notes played by FluidSynth with Debian's free General MIDI sound font."""
import subprocess
import tempfile
from pathlib import Path

import mido
import numpy as np

from synth import RATE

SOUND_FONT = "/usr/share/sounds/sf2/FluidR3_GM.sf2"
BEAT = 480  # MIDI ticks
DRUMS = 9

INSTRUMENTS = {
    "celesta": 8,
    "glockenspiel": 9,
    "music box": 10,
    "vibraphone": 11,
    "bells": 14,
    "dulcimer": 15,
    "nylon guitar": 24,
    "steel guitar": 25,
    "bass": 32,
    "cello": 42,
    "contrabass": 43,
    "tremolo": 44,
    "pizzicato": 45,
    "harp": 46,
    "timpani": 47,
    "strings": 48,
    "slow strings": 49,
    "choir": 52,
    "trumpet": 56,
    "trombone": 57,
    "tuba": 58,
    "horn": 60,
    "brass": 61,
    "oboe": 68,
    "bassoon": 70,
    "clarinet": 71,
    "piccolo": 72,
    "flute": 73,
    "recorder": 74,
    "whistle": 78,
    "taiko": 116,
}


class Score:
    """Notes in beats. Each part has its own instrument, loudness (0 to 127) and place (0 left, 127 right)."""

    def __init__(self, beats_a_minute):
        self.beats_a_minute = beats_a_minute
        self.parts = {}
        self.events = []

    def part(self, name, instrument, loud=100, place=64, echo=50):
        free = [channel for channel in range(16) if channel != DRUMS]
        channel = DRUMS if instrument == "drums" else free[len([c for c in self.parts.values() if c != DRUMS])]
        self.parts[name] = channel
        if channel != DRUMS:
            self._at(0, mido.Message("program_change", channel=channel, program=INSTRUMENTS[instrument]), -2)
        for control, value in ((7, loud), (10, place), (91, echo)):
            self._at(0, mido.Message("control_change", channel=channel, control=control, value=value), -2)
        return name

    def note(self, part, beat, pitch, beats, force=80):
        channel = self.parts[part]
        force = int(min(127, max(1, force)))
        self._at(beat, mido.Message("note_on", channel=channel, note=pitch, velocity=force), 1)
        self._at(beat + beats, mido.Message("note_off", channel=channel, note=pitch), 0)

    def swell(self, part, beat, beats, start, end):
        """Makes a part grow or fade while its notes sound."""
        for i in range(17):
            value = int(start + (end - start) * i / 16)
            self._at(
                beat + beats * i / 16,
                mido.Message("control_change", channel=self.parts[part], control=11, value=value),
                -1,
            )

    def _at(self, beat, message, order):
        self.events.append((round(max(0, beat) * BEAT), order, len(self.events), message))

    def play(self, seconds, gain=0.5, reverb=True):
        """The sound as two columns, exactly as long as asked."""
        track = mido.MidiTrack([mido.MetaMessage("set_tempo", tempo=mido.bpm2tempo(self.beats_a_minute))])
        now = 0
        for tick, _, _, message in sorted(self.events, key=lambda event: event[:3]):
            track.append(message.copy(time=tick - now))
            now = tick
        track.append(mido.MetaMessage("end_of_track", time=BEAT * 8))
        with tempfile.TemporaryDirectory() as folder:
            score, sound = Path(folder) / "score.mid", Path(folder) / "sound.raw"
            mido.MidiFile(tracks=[track], ticks_per_beat=BEAT).save(score)
            subprocess.run(
                [
                    "fluidsynth",
                    "-niq",
                    "-g",
                    str(gain),
                    "-r",
                    str(RATE),
                    "-R",
                    str(int(reverb)),
                    "-C",
                    "0",
                    "-o",
                    "synth.reverb.room-size=0.55",
                    "-o",
                    "synth.reverb.level=0.7",
                    "-o",
                    "synth.reverb.damp=0.3",
                    "-O",
                    "float",
                    "-T",
                    "raw",
                    "-F",
                    sound,
                    SOUND_FONT,
                    score,
                ],
                check=True,
                capture_output=True,
            )
            result = np.fromfile(sound, dtype="<f4").reshape(-1, 2).astype(float)
        count = round(seconds * RATE)
        return np.pad(result, ((0, max(0, count - len(result))), (0, 0)))[:count]
