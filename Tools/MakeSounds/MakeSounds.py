#!/usr/bin/env python3
"""Makes the sounds in Content/Sound. They are kept there, so the build doesn't need this.

Run it from the root of the source tree after a change. It needs the program lame.
"""
import math
import random
import struct
import subprocess
import wave

RATE = 44100
# The player starts its clock before the device takes anything, and leaves out what is late by then. On a busy machine
# that was the loudest part of a click.
SILENCE_SECONDS = 0.04


def click(tones, noise, seconds):
    """A knock on plastic: tones that die away, and a breath of noise at the start.

    A tone is (hertz at the start, hertz at the end, loudness, seconds until it has almost gone).
    """
    random.seed(1)
    samples = []
    phases = [0.0] * len(tones)
    for i in range(int(seconds * RATE)):
        t = i / RATE
        value = noise * random.uniform(-1, 1) * math.exp(-t * 900)
        for n, (start, end, loudness, length) in enumerate(tones):
            phases[n] += 2 * math.pi * (end + (start - end) * math.exp(-t * 60)) / RATE
            value += loudness * math.sin(phases[n]) * math.exp(-t * 5 / length)
        samples.append(value * min(t * 4000, 1) * min((seconds - t) * 200, 1))
    loudest = max(abs(value) for value in samples)
    return [value * 0.7 / loudest for value in samples]


def save_sound(name, samples):
    samples = [0.0] * int(SILENCE_SECONDS * RATE) + samples
    with wave.open("/tmp/sound.wav", "wb") as sound:
        sound.setnchannels(1)
        sound.setsampwidth(2)
        sound.setframerate(RATE)
        sound.writeframes(b"".join(struct.pack("<h", int(value * 32767)) for value in samples))
    subprocess.run(["lame", "--quiet", "-t", "-b", "64", "/tmp/sound.wav", f"Content/Sound/{name}"], check=True)


save_sound("IA_drop.mp3", click([(2300, 1900, 1, 0.05), (3700, 3500, 0.5, 0.025), (420, 240, 0.9, 0.08)], 0.8, 0.16))
save_sound("IA_pick-up.mp3", click([(1500, 2600, 1, 0.045), (4300, 4500, 0.35, 0.02)], 0.4, 0.12))
save_sound("Click.mp3", click([(1800, 1300, 1, 0.02), (700, 600, 0.4, 0.03)], 0.3, 0.08))
