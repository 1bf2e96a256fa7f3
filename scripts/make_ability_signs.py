#!/usr/bin/python3
"""Makes content/ui/AbilitySigns.json and its texture: what the buttons of a battle show for each ability.

Run it after a change (it needs the package librsvg2-bin); both files are kept in the repository. Each sign is drawn in a square of 64
units, white on nothing.
"""

import json
import shutil
import subprocess
import sys
from pathlib import Path

UI = Path(__file__).resolve().parent.parent / "content" / "ui"
SIZE, COLUMNS = 64, 6


def line(path, width=5):
    return (
        f'<path d="{path}" fill="none" stroke="white" stroke-width="{width}" stroke-linecap="round"'
        ' stroke-linejoin="round"/>'
    )


def shape(path):
    return f'<path d="{path}" fill="white"/>'


def disc(x, y, radius):
    return f'<circle cx="{x}" cy="{y}" r="{radius}" fill="white"/>'


def at(x, y, drawing, turned=0, scale=1):
    return f'<g transform="translate({x} {y}) rotate({turned}) scale({scale})">{drawing}</g>'


CLOUD = disc(-14, 4, 10) + disc(0, -4, 13) + disc(14, 3, 11) + shape("M-14 2 H14 V14 H-14 Z")
ROCKET = shape("M0 -26 C8 -18 9 -8 9 2 V12 H-9 V2 C-9 -8 -8 -18 0 -26 Z M-11 4 V18 L-17 18 V12 Z M11 4 V18 L17 18 V12 Z")
FLAME = shape("M-6 15 H6 L0 27 Z")
BOMB = shape("M0 26 C10 18 11 6 8 -6 H-8 C-11 6 -10 18 0 26 Z M-12 -20 L-6 -10 H6 L12 -20 L4 -16 V-24 H-4 V-16 Z")
GRENADE = disc(0, 4, 10) + shape("M-4 -11 H4 V-4 H-4 Z") + line("M4 -9 L10 -4", 3)
MINE = disc(0, 0, 17) + line("M0 -24 V24 M-24 0 H24 M-17 -17 L17 17 M-17 17 L17 -17", 6)
CRATE = shape("M-13 -13 H13 V13 H-13 Z M-8 -8 V8 H8 V-8 Z") + line("M-9 -9 L9 9", 4)
SHIELD = "M32 6 L54 13 V30 C54 44 44 53 32 58 C20 53 10 44 10 30 V13 Z"

SIGNS = {
    "Smoke": at(32, 32, CLOUD, scale=1.15) + line("M14 56 H50", 4),
    "Gas": at(32, 24, CLOUD) + line("M18 46 V52 M32 46 V58 M46 46 V52", 5),
    "Flash": disc(32, 32, 11)
    + line("M32 5 V13 M32 51 V59 M5 32 H13 M51 32 H59 M13 13 L18 18 M46 46 L51 51 M13 51 L18 46 M46 18 L51 13"),
    "Cluster": at(32, 16, GRENADE) + at(16, 44, GRENADE) + at(48, 44, GRENADE),
    "Mine": at(32, 32, MINE),
    "ScatterMines": at(32, 17, MINE, scale=0.5) + at(16, 45, MINE, scale=0.5) + at(48, 45, MINE, scale=0.5),
    "Rocket": at(32, 32, ROCKET + FLAME, turned=45),
    "Rockets": "".join(at(x, y, ROCKET + FLAME, scale=0.62) for x, y in ((12, 38), (32, 26), (52, 38))),
    "Hornets": at(20, 26, ROCKET + FLAME, turned=-30, scale=0.65) + at(44, 38, ROCKET + FLAME, turned=60, scale=0.65),
    "Bombs": "".join(at(x, y, BOMB, scale=0.66) for x, y in ((12, 24), (32, 42), (52, 24))),
    "QuickDraw": shape("M22 18 H58 V30 H42 C42 36 38 38 34 38 L30 52 H18 L24 30 H22 Z") + line("M4 20 H14 M8 30 H16", 4),
    "Blink": line("M14 12 V16 M14 24 V28 M14 36 V40 M14 48 V52", 5) + line("M24 32 H50 M40 20 L52 32 L40 44", 6),
    "Leap": line("M8 44 C14 8 42 8 48 36", 6) + shape("M36 34 H60 L48 50 Z") + line("M6 57 H58", 4),
    "Jetpack": shape("M14 14 A7 7 0 0 1 28 14 V38 H14 Z M36 14 A7 7 0 0 1 50 14 V38 H36 Z M28 20 H36 V28 H28 Z")
    + shape("M15 42 H27 L21 60 Z M37 42 H49 L43 60 Z"),
    "JumpPad": line("M18 32 L32 18 L46 32 M18 18 L32 4 L46 18", 6) + shape("M8 44 H56 L52 54 H12 Z"),
    "Hook": line("M32 6 V36 A12 12 0 1 1 12 40", 6) + shape("M4 42 L12 30 L20 42 Z") + line("M24 12 H40", 5),
    "JetSlide": line("M22 16 L38 32 L22 48 M38 16 L54 32 L38 48", 6) + line("M6 24 H14 M4 32 H16 M6 40 H14", 4),
    "Adrenaline": at(32, 30, shape("M-7 -14 H7 V14 H-7 Z M-11 -18 H11 V-14 H-11 Z M-3 -26 H3 V-18 H-3 Z M-9 -29 H9 V-25 H-9 Z"), turned=45)
    + line("M20 42 L9 53", 4),
    "Wall": shape(
        "M6 14 H26 V25 H6 Z M30 14 H58 V25 H30 Z M6 29 H38 V40 H6 Z M42 29 H58 V40 H42 Z M6 44 H22 V55 H6 Z M26 44 H58 V55 H26 Z"
    ),
    "Deflector": line(SHIELD, 5) + line("M20 40 L30 30 L44 44", 5) + line("M44 34 V44 H34", 5),
    "ShieldLamp": line(SHIELD, 5) + disc(32, 30, 7) + line("M32 15 V18 M32 42 V45 M17 30 H20 M44 30 H47", 4),
    "StaticField": line("M32 5 A27 27 0 1 1 31.900 5", 4) + shape("M37 12 L19 36 H30 L26 53 L46 28 H34 Z"),
    "Lifter": line("M16 40 V16 M8 24 L16 14 L24 24 M48 40 V16 M40 24 L48 14 L56 24", 5)
    + line("M32 34 V8 M24 16 L32 6 L40 16", 5)
    + line("M8 52 H14 M22 52 H28 M36 52 H42 M50 52 H56", 5),
    "Wave": line("M10 20 C18 26 18 38 10 44 M24 13 C36 24 36 40 24 51 M39 6 C56 22 56 42 39 58", 6),
    "Chimney": shape("M22 34 H42 L46 58 H18 Z M18 28 H46 V33 H18 Z") + disc(34, 20, 6) + disc(44, 12, 7) + disc(30, 8, 5),
    "Vanish": line("M5 32 C18 14 46 14 59 32 C46 50 18 50 5 32 Z", 5) + disc(32, 32, 8) + line("M12 54 L52 10", 6),
    "Roll": line("M50 22 A22 22 0 1 0 54 36", 6) + shape("M58 8 V28 H38 Z") + disc(32, 33, 7),
    "Vortex": line("M32 32 C32 25 43 26 43 35 C43 47 24 48 21 35 C18 19 38 10 50 22 C62 36 52 58 32 59", 6)
    + line("M6 22 C9 14 14 9 21 6", 5),
    "Radar": line("M32 5 A27 27 0 1 1 31.900 5 M32 19 A13 13 0 1 1 31.900 19", 4)
    + shape("M32 32 L50 11 A27 27 0 0 1 59 30 Z")
    + disc(19, 42, 5),
    "EyeAbove": line("M8 20 C18 4 46 4 56 20 C46 34 18 34 8 20 Z", 5) + disc(32, 19, 6) + line("M22 42 L12 58 M42 42 L52 58 M32 43 V50", 5),
    "Ball": line("M36 9 A23 23 0 1 1 35.900 9 M20 18 C34 24 44 38 44 53 M14 38 C26 30 44 20 52 18", 5) + line("M4 14 H12 M2 24 H8", 4),
    "Shockwave": disc(32, 32, 7)
    + "".join(at(32, 32, line("M-12 -15 L0 -25 L12 -15", 6), turned=side) for side in (0, 90, 180, 270)),
    "Charge": shape("M6 22 H18 V56 H6 Z M21 22 H43 V56 H21 Z M46 22 H58 V56 H46 Z") + line("M32 20 C32 10 40 8 48 10", 4) + disc(52, 9, 5),
    "Grab": at(32, 17, CRATE) + line("M12 36 C14 54 50 54 52 36 M32 50 V59", 6) + line("M6 20 V10 M58 20 V10", 5),
    "Interceptor": line("M8 54 A24 22 0 0 1 56 54", 5) + at(32, 15, ROCKET, turned=180, scale=0.52) + line("M14 58 H50", 4),
    "LastWord": line("M8 8 H56 V43 H36 L22 57 V43 H8 Z", 5)
    + disc(32, 25.500, 6)
    + line("M32 14 V16 M32 35 V37 M20.500 25.500 H22.500 M41.500 25.500 H43.500", 4),
    "Launcher": at(
        32,
        32,
        shape("M-32 -3 L-18 -6 V2 L-30 10 Z M-19 -6 H-7 V2 H-19 Z M3 -8 H31 V2 H4 Z M-14 0 H-6 L-9 17 H-16 Z M15 0 H20 V14 H15 Z")
        + shape("M-8 -11 H1 V8 H-8 Z")
        + line("M-14 -10 V-7", 3),
        turned=-35,
    ),
}


def main():
    if not shutil.which("rsvg-convert"):
        sys.exit("error: install the package librsvg2-bin first")
    rows = -(-len(SIGNS) // COLUMNS)
    drawn, sprites = "", []
    for number, (name, drawing) in enumerate(SIGNS.items()):
        x, y = number % COLUMNS * SIZE, number // COLUMNS * SIZE
        drawn += at(x, y, drawing)
        sprites.append({"name": name, "texture": "ui/AbilitySignsTexture", "corner": [x, y], "size": [SIZE, SIZE]})
    width, height = COLUMNS * SIZE, rows * SIZE
    svg = f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}">{drawn}</svg>'
    subprocess.run(["rsvg-convert", "-o", UI / "AbilitySignsTexture.png"], input=svg.encode(), check=True)
    rows = ",\n        ".join(json.dumps(sprite).replace("{", "{ ").replace("}", " }") for sprite in sprites)
    text = '{\n    "class": "Engine::SpriteAtlas",\n    "sprites": [\n        ' + rows + "\n    ]\n}\n"
    (UI / "AbilitySigns.json").write_text(text)


if __name__ == "__main__":
    main()
