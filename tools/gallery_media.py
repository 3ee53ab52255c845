#!/usr/bin/env python3
"""Paints the pictures and covers of the gallery and plays its albums: writes the PNG and MP3 files
of assets/spaces/Gallery/media."""
import ctypes
import math
import pathlib
import struct
import zlib

FOLDER = pathlib.Path(__file__).parent.parent / "assets/spaces/Gallery/media"
RATE = 22050
CREAM, AMBER, CORAL, TEAL, INK = (bytes.fromhex(color) for color in
                                  ("f4ead5", "f2b544", "e8694f", "2f9e96", "24304a"))


def paint(name, width, height, color_at):
    """`color_at` takes a place in heights of the picture, from its middle, y upwards."""
    def chunk(kind, data):
        return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))

    rows = b"".join(
        b"\0" + b"".join(color_at((x - width / 2) / height, 0.5 - y / height) for x in range(width))
        for y in range(height))
    head = struct.pack(">IIBBBBB", width, height, 8, 2, 0, 0, 0)
    (FOLDER / f"{name}.png").write_bytes(b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", head) +
                                         chunk(b"IDAT", zlib.compress(rows, 9)) + chunk(b"IEND", b""))


def hills(x, y):
    if y < -0.25 + 0.08 * math.sin(5 * x):
        return INK
    if y < -0.05 + 0.1 * math.sin(3 * x + 2):
        return TEAL
    return CORAL if math.hypot(x - 0.3, y - 0.15) < 0.18 else AMBER


def arches(x, y):
    ring = int(12 * math.hypot(x, max(y + 0.05, 0)))
    return (INK, CORAL, AMBER, TEAL)[ring] if ring < 4 else CREAM


def record(sleeve):
    def color_at(x, y):
        radius = math.hypot(x, y)
        return sleeve if radius > 0.4 else INK if radius > 0.13 or radius < 0.02 else CREAM
    return color_at


def play(name, notes, seconds_each):
    """Plucked notes, in semitones above the middle C. The end rings on into the beginning."""
    samples = [0.0] * int(len(notes) * seconds_each * RATE)
    for i, note in enumerate(notes):
        step = 2 * math.pi * 261.63 * 2 ** (note / 12) / RATE
        for t in range(2 * RATE):
            loudness = 0.2 * min(t / 100, 1) * math.exp(-3 * t / RATE)
            at = (int(i * seconds_each * RATE) + t) % len(samples)
            samples[at] += loudness * (math.sin(step * t) + 0.3 * math.sin(2 * step * t))

    sndfile = ctypes.CDLL("libsndfile.so.1")
    sndfile.sf_open.restype = ctypes.c_void_p
    mp3, for_writing = 0x230082, 0x20
    info = ctypes.create_string_buffer(struct.pack("q5i4x", 0, RATE, 1, mp3, 0, 0))
    file = ctypes.c_void_p(sndfile.sf_open(bytes(FOLDER / f"{name}.mp3"), for_writing, info))
    sndfile.sf_write_float(file, (ctypes.c_float * len(samples))(*samples), ctypes.c_int64(len(samples)))
    sndfile.sf_close(file)


paint("Hills", 600, 400, hills)
paint("Arches", 300, 400, arches)
for name, sleeve, notes, seconds_each in (
        ("Morning", AMBER, (0, 4, 7, 12, -3, 4, 9, 12, -7, 0, 5, 9, -5, 2, 7, 11), 0.35),
        ("Rain", TEAL, (9, 4, 0, 4, 7, 2, -1, 2, 5, 0, -3, 0, 4, -1, -4, -1), 0.25),
        ("Embers", CORAL, (-10, -3, 2, 5, -14, -7, -2, 2, -12, -5, 0, 4), 0.55)):
    paint(name, 192, 192, record(sleeve))
    play(name, notes, seconds_each)
