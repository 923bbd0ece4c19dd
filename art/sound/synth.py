"""The sound bench: noise, tones, struck things, and what bends them. A sound is a numpy array, mono or
two columns, of 44100 values a second."""
import numpy as np

RATE = 44100
chance = np.random.default_rng(1)


def restart_chance(seed):
    """Each sound starts from its own seed, so that it comes out the same whatever was made before it."""
    global chance
    chance = np.random.default_rng(seed)


def clock(seconds):
    return np.arange(round(seconds * RATE)) / RATE


# ---- Sources --------------------------------------------------------------------------------------------


def noise(seconds, low=20, high=16000, slope=0.0):
    """Noise between two frequencies, which may be functions of time (0 to 1 over the sound's length).
    A slope of -3 decibels an octave is wind, -6 a rumble."""
    size, step = 1024, 256
    count = round(seconds * RATE)
    frames = count // step + 6
    window = np.hanning(size + 1)[:-1]
    frequencies = np.fft.rfftfreq(size, 1 / RATE)[None, :]
    at = np.linspace(0, 1, frames)[:, None]
    lows = (low(at) if callable(low) else low) * np.ones_like(at)
    highs = (high(at) if callable(high) else high) * np.ones_like(at)
    f = np.maximum(frequencies, 10)
    gain = 1 / (1 + (lows / f) ** 6) / (1 + (f / highs) ** 6) * (f / 1000) ** (slope / 6)
    raw = chance.standard_normal((frames - 1) * step + size)
    pieces = np.lib.stride_tricks.sliding_window_view(raw, size)[::step][:frames] * window
    shaped = np.fft.irfft(np.fft.rfft(pieces) * gain) * window
    result = np.zeros((frames - 1) * step + size)
    for i, piece in enumerate(shaped):
        result[i * step : i * step + size] += piece
    return normal(result[size : size + count])


def tone(frequency, seconds, shape="sine", wobble=0, wobble_rate=5):
    """The frequency may be a function of time in seconds."""
    t = clock(seconds)
    f = frequency(t) if callable(frequency) else frequency * np.ones_like(t)
    if wobble:
        f = f * (1 + wobble * np.sin(2 * np.pi * wobble_rate * t))
    phase = np.cumsum(f) / RATE
    if shape == "sine":
        return np.sin(2 * np.pi * phase)
    if shape == "triangle":
        return 2 * np.abs(2 * (phase % 1) - 1) - 1
    # A saw or square from as many harmonics as fit below half the rate: no whistling aliases.
    harmonics = range(1, min(40, max(2, int(16000 / f.max()))), 2 if shape == "square" else 1)
    return sum(np.sin(2 * np.pi * phase * n) / n for n in harmonics) * 0.6


def struck(seconds, partials, snap=0.0):
    """Something solid that rings: (frequency, level, time in which it loses most of its force) each."""
    t = clock(seconds)
    result = sum(
        level * np.sin(2 * np.pi * frequency * t + chance.uniform(0, 0.3)) * np.exp(-3 * t / fall)
        for frequency, level, fall in partials
        if frequency < 18000
    )
    if snap:
        result = result + snap * noise(seconds, 1500, 12000) * np.exp(-t / 0.004)
    return result


def bell(pitch, seconds, brightness=1.0):
    ratios = ((1, 1, 1), (2.0, 0.5, 0.7), (2.76, 0.45, 0.5), (5.4, 0.3, 0.25), (8.9, 0.15, 0.12))
    return struck(seconds, [(pitch * r, l * (brightness if r > 1 else 1), seconds * f) for r, l, f in ratios])


def glass(pitch, seconds):
    ratios = ((1, 1, 0.8), (2.32, 0.7, 0.5), (4.25, 0.5, 0.35), (6.63, 0.35, 0.2))
    return struck(seconds, [(pitch * r, l, seconds * f) for r, l, f in ratios], snap=0.25)


def wood(pitch, seconds=0.2, hardness=1.0):
    ratios = ((1, 1, 0.1), (2.57, 0.6, 0.05), (4.9, 0.35, 0.03), (7.2, 0.2, 0.02))
    return struck(seconds, [(pitch * r, l, f) for r, l, f in ratios], snap=0.5 * hardness)


def metal(pitch, seconds, dullness=1.0):
    ratios = ((1, 0.8), (1.47, 0.7), (2.09, 0.8), (2.56, 0.6), (3.39, 0.5), (4.08, 0.5), (5.71, 0.35), (7.3, 0.25))
    return struck(seconds, [(pitch * r, l, seconds * 0.9 / r ** (0.5 * dullness)) for r, l in ratios], snap=0.4)


def boom(pitch, seconds, drop=2.5):
    """A drum or an explosion's body: a tone that falls fast and dies slowly."""
    t = clock(seconds)
    return tone(lambda t: pitch * (1 + (drop - 1) * np.exp(-t / 0.03)), seconds) * np.exp(-4 * t / seconds)


def crackle(seconds, rate, low=800, high=9000, shortest=0.001, longest=0.006):
    """Many tiny snaps at random moments. The rate (per second) may be a function of 0 to 1."""
    result = np.zeros(round(seconds * RATE))
    at = 0.0
    while True:
        now = at / seconds
        at += chance.exponential(1 / max(1.0, rate(now) if callable(rate) else rate))
        if at >= seconds:
            return normal(result)
        length = chance.uniform(shortest, longest)
        snap = noise(length * 5, low, high) * np.exp(-clock(length * 5) / length) * chance.uniform(0.2, 1) ** 2
        start = int(at * RATE)
        snap = snap[: len(result) - start]
        result[start : start + len(snap)] += snap


# ---- Shapes ---------------------------------------------------------------------------------------------


def fall(sound, seconds):
    """Dies away: after the given time little is left."""
    return sound * np.exp(-3 * clock(len(sound) / RATE) / seconds)


def swell(sound, peak=0.5, sharpness=2.0):
    """Rises to its peak (a share of the length) and falls again."""
    at = np.linspace(0, 1, len(sound))
    up, down = np.clip(at / max(peak, 1e-3), 0, 1), np.clip((1 - at) / max(1 - peak, 1e-3), 0, 1)
    return sound * np.minimum(up, down) ** sharpness


def rise(sound, sharpness=2.0):
    return sound * np.linspace(0, 1, len(sound)) ** sharpness


def edges(sound, start=0.002, end=0.01):
    """Soft first and last milliseconds, against clicks."""
    sound = sound.copy()
    a, b = min(len(sound) // 2, int(start * RATE)), min(len(sound) // 2, int(end * RATE))
    shape = (lambda ramp: ramp[:, None]) if sound.ndim == 2 else (lambda ramp: ramp)
    if a:
        sound[:a] *= shape(np.linspace(0, 1, a))
    if b:
        sound[-b:] *= shape(np.linspace(1, 0, b))
    return sound


def normal(sound):
    peak = np.abs(sound).max()
    return sound / peak if peak > 0 else sound


def driven(sound, force=2.0):
    """Pressed into its limits: fatter and louder."""
    return np.tanh(normal(sound) * force) / np.tanh(force)


def muffled(sound, above):
    """Without the frequencies above."""
    spectrum = np.fft.rfft(sound, axis=0)
    frequencies = np.fft.rfftfreq(len(sound), 1 / RATE)
    gain = 1 / (1 + (frequencies / above) ** 4)
    return np.fft.irfft(spectrum * (gain[:, None] if sound.ndim == 2 else gain), len(sound), axis=0)


def in_room(sound, seconds=0.5, wet=0.25, bright=5000):
    """A short reverberation, cut off with the sound."""
    tail = noise(seconds, 200, bright) * np.exp(-5 * clock(seconds) / seconds)
    size = len(sound) + len(tail)
    echo = np.fft.irfft(np.fft.rfft(sound, size) * np.fft.rfft(tail, size), size)[: len(sound)]
    return normal(sound) + wet * normal(echo)


def moved(sound, start, end):
    """From one side to the other: -1 is left, 1 is right."""
    place = np.linspace(start, end, len(sound))
    angle = (place + 1) * np.pi / 4
    return np.stack([sound * np.cos(angle), sound * np.sin(angle)], axis=1)


def mixed(seconds, *parts):
    """Parts are (start in seconds, sound, level)."""
    count = round(seconds * RATE)
    stereo = any(sound.ndim == 2 for _, sound, _ in parts)
    result = np.zeros((count, 2) if stereo else count)
    for start, sound, level in parts:
        first = int(start * RATE)
        sound = sound[: max(0, count - first)]
        if stereo and sound.ndim == 1:
            sound = np.stack([sound, sound], axis=1)
        result[first : first + len(sound)] += sound * level
    return result


def seamless(sound, seconds):
    """A loop: what is too long at the end is blended into the beginning."""
    count = round(seconds * RATE)
    extra = len(sound) - count
    ramp = np.linspace(0, np.pi / 2, extra)
    if sound.ndim == 2:
        ramp = ramp[:, None]
    loop = sound[:count].copy()
    loop[:extra] = sound[:extra] * np.sin(ramp) + sound[count:] * np.cos(ramp)
    return loop


# ---- Loudness -------------------------------------------------------------------------------------------


def loudness(sound):
    """Decibels as the ear takes them: low rumble counts less, and a short sound by its loudest moment."""
    channels = sound if sound.ndim == 2 else np.stack([sound, sound], axis=1)
    frequencies = np.fft.rfftfreq(len(channels), 1 / RATE)
    weight = (frequencies**2 / (frequencies**2 + 60**2)) * (
        1 + 0.58 * frequencies**2 / (frequencies**2 + 1700**2)
    )
    heard = np.fft.irfft(np.fft.rfft(channels, axis=0) * weight[:, None], len(channels), axis=0)
    power = (heard**2).mean(axis=1)
    window = min(len(power), int(0.4 * RATE))
    sums = np.cumsum(np.concatenate([[0], power]))
    moments = (sums[window:] - sums[:-window]) / window
    # Short sounds are averaged over the same 0.4 s, as the ear does.
    moments = moments * min(1, len(power) / (0.4 * RATE))
    if len(power) > 5 * RATE:
        return 10 * np.log10(np.mean(moments[moments > moments.max() / 100]) + 1e-12)
    return 10 * np.log10(moments.max() + 1e-12)


def set_to(sound, decibels, ceiling=0.89):
    """As loud as wished; peaks that would clip are rounded off."""
    sound = sound * 10 ** ((decibels - loudness(sound)) / 20)
    knee = 0.6 * ceiling
    over = np.abs(sound) > knee
    rounded = np.sign(sound) * (knee + (ceiling - knee) * np.tanh((np.abs(sound) - knee) / (ceiling - knee)))
    return np.where(over, rounded, sound)
