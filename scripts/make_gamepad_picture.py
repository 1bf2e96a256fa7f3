#!/usr/bin/python3
"""Makes content/ui/GamepadPicture.png, on which the settings show what each button does.

It needs the package librsvg2-bin. The settings lay the signs of the gamepad in use over it, so their places are those of
content/templates/screens/options/Gamepad.json, from its middle.
"""

import subprocess
from pathlib import Path

WIDTH, HEIGHT, SCALE = 440, 320, 2
BODY = "#3b567b"
EDGE = "#6f93bf"
HOLLOW = "#1a2432"


def disc(x, y, radius, face=HOLLOW):
    return f'<circle cx="{x}" cy="{y}" r="{radius}" fill="{face}" stroke="{EDGE}" stroke-width="2"/>'


def shape(path, face):
    return f'<path d="{path}" fill="{face}" stroke="{EDGE}" stroke-width="3" stroke-linejoin="round"/>'


def half(way):
    """The shoulder and the grip of one side."""
    return f'<g transform="scale({way} 1)">' + shape("M62 -84 C72 -104 150 -108 176 -70 L150 -58 H62 Z", BODY) + "</g>"


GRIPS = (
    "M-150 -76 C-176 -72 -190 -40 -200 10 C-212 66 -212 128 -178 132 C-150 135 -136 96 -112 82 C-96 73 -80 72 -60 72"
    " H60 C80 72 96 73 112 82 C136 96 150 135 178 132 C212 128 212 66 200 10 C190 -40 176 -72 150 -76"
    " C120 -82 90 -78 70 -70 H-70 C-90 -78 -120 -82 -150 -76 Z"
)
CROSS = "M-59 12 H-41 V25 H-28 V43 H-41 V56 H-59 V43 H-72 V25 H-59 Z"
DRAWING = (
    half(1)
    + half(-1)
    + shape(GRIPS, BODY)
    + disc(-115, -30, 30)
    + disc(50, 34, 30)
    + disc(115, -30, 54, "#2c4260")
    + shape(CROSS, HOLLOW)
    + disc(-28, -34, 10)
    + disc(28, -34, 10)
)

picture = (
    f'<svg xmlns="http://www.w3.org/2000/svg" width="{WIDTH * SCALE}" height="{HEIGHT * SCALE}"'
    f' viewBox="{-WIDTH // 2} {-HEIGHT // 2} {WIDTH} {HEIGHT}">{DRAWING}</svg>'
)
target = Path(__file__).resolve().parent.parent / "content" / "ui" / "GamepadPicture.png"
subprocess.run(["rsvg-convert", "--output", target], input=picture.encode(), check=True)
