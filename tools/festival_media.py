#!/usr/bin/env python3
"""Draws the pages and films of the festival, what falls into its net and what it gives away, and
plays its music. Needs the Debian packages librsvg2-bin and ffmpeg."""
import array
import math
import pathlib
import subprocess
import tempfile

ASSETS = pathlib.Path(__file__).parent.parent / "assets"
SPACE = ASSETS / "spaces/Festival"
RATE = 22050
CREAM, AMBER, CORAL, TEAL, INK, NIGHT = "#f6ead2", "#f2b134", "#e4584c", "#2a9d8f", "#2c3440", "#232a4d"


def svg(width, height, inside):
    return (f'<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {width} {height}" '
            f'font-family="DejaVu Sans" width="{width}" height="{height}">{inside}</svg>')


def draw(file, picture):
    file.parent.mkdir(exist_ok=True)
    subprocess.run(["rsvg-convert", "-o", file], input=picture.encode(), check=True)


def convert(*arguments):
    subprocess.run(["ffmpeg", "-v", "error", "-y", *map(str, arguments)], check=True)


def box(x, y, width, height, color, round=0):
    return f'<rect x="{x}" y="{y}" width="{width}" height="{height}" rx="{round}" fill="{color}"/>'


def ball(x, y, radius, color):
    return f'<circle cx="{x}" cy="{y}" r="{radius}" fill="{color}"/>'


def shape(path, color):
    return f'<path d="{path}" fill="{color}"/>'


def write(x, y, size, text, color=INK, more=""):
    return f'<text x="{x}" y="{y}" font-size="{size}" fill="{color}" {more}>{text}</text>'


# What people can present

def page(number, title, lines, inside=""):
    text = "".join(write(80, 270 + 62 * i, 34, line) for i, line in enumerate(lines))
    return svg(1280, 720, box(0, 0, 1280, 720, CREAM) + box(0, 0, 1280, 16, CORAL) +
               write(80, 150, 64, title, INK, 'font-weight="bold"') + text + inside +
               write(1180, 670, 26, f"{number} / 4", CORAL))


CODE = 'font-family="DejaVu Sans Mono" xml:space="preserve"'
PAGES = [
    page(1, "How to make a space", ["Four steps, no code, and your friends can come."],
         ball(980, 470, 120, AMBER) + shape("M640 720 Q900 500 1280 640 V720Z", TEAL)),
    page(2, "1. A folder", ["Whatever lies there is a space at the next start."],
         box(80, 330, 1120, 250, INK, 18) +
         write(120, 400, 32, "assets/spaces/Hall/", CREAM, CODE) +
         write(120, 460, 32, "  space.json", AMBER, CODE) +
         write(120, 520, 32, "  scenes/Hall.json", AMBER, CODE)),
    page(3, "2. A floor, and somebody on it", [],
         box(80, 220, 1120, 330, INK, 18) + "".join(
             write(110, 290 + 56 * i, 27, line, CREAM, CODE) for i, line in enumerate((
                 '{"objects": [', '  {"template": "templates/Player"},',
                 '  {"template": "templates/Block",', '   "position": [0, -0.2, 0], "scale": [20, 0.4, 20]}', ']}')))),
    page(4, "3. Look, and 4. invite", ["./run --space Hall", "In the menu, under Meetup, you get a link for your friends."],
         ball(1000, 540, 70, CORAL) + ball(1120, 560, 50, TEAL) + ball(890, 570, 40, AMBER)),
]


# The films, as pictures at a time from 0 to 1

def sea(t, level, color, step, height):
    points = " ".join(f"L{x} {level + height * math.sin(x / step + t * 40):.1f}" for x in range(0, 481, 12))
    return shape(f"M0 270 L0 {level} {points} L480 270Z", color)


def paper_boat(t):
    x, y = -60 + 600 * t, 178 + 5 * math.sin((-60 + 600 * t) / 40 + t * 40)
    stars = "".join(ball(37 * i % 480, 23 * i % 120, 1 + i % 2, CREAM) for i in range(28))
    boat = (f'<g transform="translate({x:.1f} {y:.1f}) rotate({4 * math.sin(t * 50):.1f})">' +
            shape("M-44 0 L44 0 L28 20 L-28 20Z", CREAM) + shape("M-20 0 L0 -36 L20 0Z", "#ffffff") +
            shape("M0 -36 L0 -52 L16 -46Z", CORAL) + "</g>")
    return svg(480, 270, box(0, 0, 480, 270, NIGHT) + stars + ball(390 - 90 * t, 60, 26, AMBER) +
               sea(t, 185, "#31568a", 30, 5) + boat + sea(t + 0.3, 205, TEAL, 40, 6))


def seed(t):
    grown = min(t * 1.5, 1)
    top = 225 - 130 * grown
    leaves = "".join(
        ball(240 + side * 46 * size, top + 22 * i, 30 * size, TEAL if i % 2 else "#7fa257")
        for i in range(4) for side in (-1, 0, 1) for size in [max(0, grown * 1.4 - 0.25 * i - 0.2)])
    lights = "".join(
        ball(200 + 27 * i, top + 46 + 14 * (i % 2), 7, AMBER) for i in range(4) if t > 0.7 + 0.06 * i)
    sun = ball(80 + 320 * t, 90 - 50 * math.sin(math.pi * t), 24, AMBER if t < 0.65 else CREAM)
    sky = "#8fc3e6" if t < 0.65 else NIGHT
    return svg(480, 270, box(0, 0, 480, 270, sky) + sun + shape("M0 232 Q240 208 480 232 V270 H0Z", "#93966f") +
               box(236 - 4 * grown, top, 8 + 8 * grown, 225 - top, "#8a5a3c") + leaves + lights)


def films(name, parts):
    """In one file, so that all in the cinema are at the same place in the same one."""
    with tempfile.TemporaryDirectory() as folder:
        frames, melody = 12 * 14, []
        for part, (picture, notes) in enumerate(parts):
            for i in range(frames):
                draw(pathlib.Path(folder) / f"{part * frames + i:03}.png", picture(i / frames))
            melody += (notes * 4)[:28]
        tune(pathlib.Path(folder) / "tune.wav", melody, 0.5, 14 * len(parts))
        convert("-framerate", 12, "-i", f"{folder}/%03d.png", "-i", f"{folder}/tune.wav", "-c:v", "libx264", "-crf", 27,
                "-pix_fmt", "yuv420p", "-c:a", "aac", "-b:a", "48k", "-movflags", "+faststart", SPACE / f"media/{name}.mp4")


# Sounds

def save(file, samples):
    with tempfile.NamedTemporaryFile(suffix=".raw") as raw:
        raw.write(array.array("h", (int(32000 * max(-1, min(1, x))) for x in samples)).tobytes())
        raw.flush()
        convert("-f", "s16le", "-ar", RATE, "-ac", 1, "-i", raw.name, *(["-b:a", "40k"] if file.suffix == ".mp3" else []), file)


def pluck(samples, at, note, loudness, length=1.6):
    step = 2 * math.pi * 261.63 * 2 ** (note / 12) / RATE
    for i in range(int(length * RATE)):
        fade = loudness * min(i / 80, 1) * math.exp(-3.2 * i / RATE)
        samples[(int(at * RATE) + i) % len(samples)] += fade * (math.sin(step * i) + 0.3 * math.sin(2 * step * i))


def tune(file, notes, seconds_each, seconds):
    samples = [0.0] * int(seconds * RATE)
    for i in range(int(seconds / seconds_each)):
        pluck(samples, i * seconds_each, notes[i % len(notes)], 0.22)
    save(file, samples)


def band():
    """Drum, bass, chords and a melody; its end rings on into its beginning."""
    beat, samples = 0.28, [0.0] * int(64 * 0.28 * RATE)
    chords = [(0, 4, 7), (-3, 0, 4), (5, 9, 12), (7, 11, 14)]
    melody = [12, 16, 14, 12, 9, 12, 16, 19, 17, 16, 14, 12, 11, 14, 19, 14]
    for i in range(64):
        chord = chords[i // 8 % 4]
        if i % 2 == 0:
            pluck(samples, i * beat, chord[0] - 24, 0.3, 0.8)
        else:
            for note in chord:
                pluck(samples, i * beat, note, 0.07, 0.6)
        if i % 4 != 3:
            pluck(samples, i * beat, melody[(i * 3 + i // 16) % 16], 0.13)
        for k in range(int(0.09 * RATE)):  # the drum
            fall = math.exp(-50 * k / RATE)
            samples[int(i * beat * RATE) + k] += (0.3 if i % 4 == 0 else 0.08) * fall * math.sin(
                2 * math.pi * (90 if i % 4 == 0 else 400 + 900 * (k * 7919 % 13)) * k / RATE)
    return samples


def rocket():
    """A bang that rolls away."""
    noise, last, samples = 12345, 0.0, []
    for i in range(int(1.1 * RATE)):
        noise = (1103515245 * noise + 12345) % 2 ** 31
        last += 0.12 * (noise / 2 ** 30 - 1 - last)
        samples.append(1.6 * last * math.exp(-5 * i / RATE))
    return samples


# What falls into the net of the catching game, and what people take home

PIECES = {
    "Can": box(20, 10, 24, 44, "#c9d2da", 5) + box(20, 22, 24, 18, CORAL),
    "Bag": shape("M14 22 Q32 14 50 22 L54 58 Q32 62 10 58Z", CREAM) + shape("M20 22 Q20 6 28 8 L28 22Z M36 22 Q36 8 44 6 L44 22Z", "#ddcfae"),
    "Bottle": box(26, 4, 12, 14, TEAL, 2) + box(20, 16, 24, 44, "#7fd0c4", 8),
    "Perch": shape("M6 32 Q26 8 48 32 Q26 56 6 32Z", AMBER) + shape("M44 32 L60 18 L60 46Z", AMBER) + ball(18, 28, 3, INK),
    "Carp": shape("M6 32 Q26 12 48 32 Q26 52 6 32Z", CORAL) + shape("M44 32 L60 20 L60 44Z", CORAL) + ball(18, 28, 3, INK),
    "Net": shape("M2 6 H126 L104 44 Q64 56 24 44Z", "#ffffff66") + box(0, 2, 128, 6, CREAM, 3),
}
GIFTS = {
    "Lantern": box(0, 0, 640, 360, NIGHT) + ball(320, 180, 150, "#4a3f5f") + ball(320, 180, 92, AMBER) + box(282, 84, 76, 14, INK, 4) +
               box(282, 262, 76, 14, INK, 4) + "".join(f'<ellipse cx="320" cy="180" rx="{r}" ry="90" fill="none" stroke="{CORAL}" stroke-width="3"/>' for r in (30, 62)),
    "Feather": box(0, 0, 640, 360, "#3a2f55") + '<g transform="rotate(35 320 180)">' +
               shape("M320 40 Q380 140 332 280 L320 330 L308 280 Q260 140 320 40Z", AMBER) + box(317, 60, 6, 280, "#a8741a", 3) + "</g>",
}

for number, picture in enumerate(PAGES, 1):
    draw(SPACE / f"pages/{number}.png", picture)
for name, inside in PIECES.items():
    draw(SPACE / f"pictures/{name}.png", svg(128 if name == "Net" else 64, 56 if name == "Net" else 64, inside))
with tempfile.NamedTemporaryFile(suffix=".png") as drawn:
    for name, inside in GIFTS.items():
        draw(pathlib.Path(drawn.name), svg(640, 360, inside))
        convert("-i", drawn.name, "-q:v", 5, ASSETS / f"pictures/{name}.jpg")
films("Films", [(paper_boat, (0, 7, 4, 12, 9, 7, 4, 2)), (seed, (-5, 0, 4, 7, 12, 7, 4, 0))])
save(SPACE / "media/Band.mp3", band())
save(SPACE / "media/Rocket.mp3", rocket())
string = [0.0] * int(1.4 * RATE)
pluck(string, 0, 0, 0.5, 1.4)
save(SPACE / "media/String.mp3", string)
