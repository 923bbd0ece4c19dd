"""The drawing kit of the interface: one palette, a few shapes, one way of finishing.

A picture is a function that gives SVG for a canvas of the size in the picture list. `draw.py` rasterises
it once for each scale, so whole numbers stay on whole pixels in both sets.
"""
import base64
import math
import re
import subprocess
from io import BytesIO

import numpy
from PIL import Image

# ---- Palette ------------------------------------------------------------------------------------------

INK = "#33242b"  # every outline
SHADE = "#1d1620"  # inner shadows and drop shadows

SLATE = ("#5d6f86", "#43526a", "#2f3a4e", "#222b3b")  # light to dark
PARCHMENT = ("#fff8e6", "#f8e9c8", "#ecd4a4", "#cfae78")
BRASS = ("#fff0b0", "#f5c95c", "#cf9433", "#865319")
TIMBER = ("#c98f58", "#a46c3c", "#7b4b28", "#51301b")
STONE = ("#e3e4e6", "#bcc0c6", "#8c929c", "#5b616d")
STEEL = ("#ffffff", "#dbe6ee", "#a3b4c4", "#64778b")

TEAL = ("#a4f3e6", "#3fcabd", "#1c9795", "#11636c")
GREEN = ("#d3f78a", "#86d344", "#4a9e2c", "#286a22")
RED = ("#ffb29c", "#ee5a42", "#bd2f2c", "#7d1c27")
ORANGE = ("#ffdf95", "#fb9f3a", "#d9681f", "#8f3a18")
BLUE = ("#c3efff", "#4db6f2", "#2478c4", "#174b8a")
VIOLET = ("#f1ceff", "#b571ee", "#7d3cc0", "#4d2287")
GOLD = ("#fffbd0", "#ffd648", "#f0a21f", "#a6600f")
SKIN = ("#ffe0bd", "#f6bf92", "#d99468", "#9f5f43")
WHITE = ("#ffffff", "#ffffff", "#e9edf2", "#c5ccd6")
CREAM = ("#ffffff", "#fff3d6", "#f0d7a2", "#b88e56")

# ---- Paints -------------------------------------------------------------------------------------------

_definitions = {}


def _define(kind, attributes, stops):
    body = "".join(
        f'<stop offset="{offset}" stop-color="{colour}" stop-opacity="{opacity}"/>'
        for offset, colour, opacity in map(_stop, _spread(stops))
    )
    key = f"{kind}{attributes}{body}"
    if key not in _definitions:
        name = f"p{len(_definitions)}"
        _definitions[key] = (name, f'<{kind} id="{name}" {attributes}>{body}</{kind}>')
    return f"url(#{_definitions[key][0]})"


def _spread(stops):
    """Plain colours are spread evenly; (offset, colour[, opacity]) stands where it says."""
    last = max(1, len(stops) - 1)
    return [(i / last, stop) if isinstance(stop, str) else stop for i, stop in enumerate(stops)]


def _stop(stop):
    return stop if len(stop) == 3 else (*stop, 1)


def down(*stops):
    """A paint that runs from the top of a shape to its bottom."""
    return _define("linearGradient", 'x1="0" y1="0" x2="0" y2="1"', stops)


def across(*stops):
    return _define("linearGradient", 'x1="0" y1="0" x2="1" y2="0"', stops)


def slanting(*stops):
    """From the top left to the bottom right."""
    return _define("linearGradient", 'x1="0" y1="0" x2="1" y2="1"', stops)


def round_light(*stops, x=0.5, y=0.5, reach=0.5):
    """From a point of a shape outwards."""
    return _define("radialGradient", f'cx="{x}" cy="{y}" r="{reach}" fx="{x}" fy="{y}"', stops)


def lit(tones, from_light=0, to_dark=2):
    """The usual body paint: a tone row seen under the light from above."""
    return down(*tones[from_light : to_dark + 1])


# ---- Shapes -------------------------------------------------------------------------------------------


def _attributes(names):
    return " ".join(f'{name.replace("_", "-")}="{value}"' for name, value in names.items() if value is not None)


def path(points, fill="none", **more):
    return f'<path d="{points}" fill="{fill}" {_attributes(more)}/>'


def line(points, colour, width, **more):
    return path(
        points, stroke=colour, stroke_width=width, **{"stroke_linecap": "round", "stroke_linejoin": "round", **more}
    )


def polygon(points, fill, **more):
    return path("M" + "L".join(f"{x:.2f},{y:.2f}" for x, y in points) + "Z", fill, **more)


def box(x, y, width, height, radius=0, fill="none", **more):
    return (
        f'<rect x="{x}" y="{y}" width="{width}" height="{height}" rx="{radius}" ry="{radius}" '
        f'fill="{fill}" {_attributes(more)}/>'
    )


def disc(x, y, radius, fill="none", **more):
    return f'<circle cx="{x}" cy="{y}" r="{radius}" fill="{fill}" {_attributes(more)}/>'


def oval(x, y, rx, ry, fill="none", **more):
    return f'<ellipse cx="{x}" cy="{y}" rx="{rx}" ry="{ry}" fill="{fill}" {_attributes(more)}/>'


def text(words, x, y, size, fill, face="Baloo 2", weight=800, **more):
    return (
        f'<text x="{x}" y="{y}" font-family="{face}" font-weight="{weight}" font-size="{size}" '
        f'text-anchor="middle" fill="{fill}" {_attributes(more)}>{words}</text>'
    )


def put(drawing, x=0, y=0, size=1, turn=0, flip=False, opacity=None):
    """Moves a drawing, whose own origin is its middle, to (x, y)."""
    across_scale = -size if flip else size
    fade = "" if opacity is None else f' opacity="{opacity}"'
    return f'<g transform="translate({x},{y}) rotate({turn}) scale({across_scale},{size})"{fade}>{drawing}</g>'


def soft(drawing, radius):
    """Blurs a drawing."""
    key = f"blur{radius}"
    if key not in _definitions:
        name = f"p{len(_definitions)}"
        _definitions[key] = (
            name,
            f'<filter id="{name}" x="-50%" y="-50%" width="200%" height="200%">'
            f'<feGaussianBlur stdDeviation="{radius}"/></filter>',
        )
    return f'<g filter="url(#{_definitions[key][0]})">{drawing}</g>'


def inside(shape, drawing):
    """Shows a drawing only where the shape is."""
    key = f"clip{shape}"
    if key not in _definitions:
        name = f"p{len(_definitions)}"
        _definitions[key] = (name, f'<clipPath id="{name}">{shape}</clipPath>')
    return f'<g clip-path="url(#{_definitions[key][0]})">{drawing}</g>'


def without(hole, drawing, width, height):
    """Shows a drawing except where the hole is."""
    key = f"mask{hole}{width}{height}"
    if key not in _definitions:
        name = f"p{len(_definitions)}"
        _definitions[key] = (
            name,
            f'<mask id="{name}" maskUnits="userSpaceOnUse" x="0" y="0" width="{width}" '
            f'height="{height}"><rect width="{width}" height="{height}" fill="#fff"/>'
            f"{hole}</mask>",
        )
    return f'<g mask="url(#{_definitions[key][0]})">{drawing}</g>'


def star_points(points, outer, inner, x=0, y=0, turn=-90):
    return [
        (
            x + radius * math.cos(math.radians(turn + i * 180 / points)),
            y + radius * math.sin(math.radians(turn + i * 180 / points)),
        )
        for i, radius in enumerate([outer, inner] * points)
    ]


def ring_points(count, radius, x=0, y=0, turn=-90):
    return [
        (
            x + radius * math.cos(math.radians(turn + i * 360 / count)),
            y + radius * math.sin(math.radians(turn + i * 360 / count)),
        )
        for i in range(count)
    ]


def rounded(points, radius):
    """The path of a polygon whose corners are cut round."""
    parts = []
    for before, corner, after in zip(points[-1:] + points[:-1], points, points[1:] + points[:1]):
        ends = []
        for other in (before, after):
            distance = math.dist(corner, other) or 1
            share = min(radius / distance, 0.5)
            ends.append((corner[0] + (other[0] - corner[0]) * share, corner[1] + (other[1] - corner[1]) * share))
        (ax, ay), (bx, by) = ends
        parts.append(f"{'L' if parts else 'M'}{ax:.2f},{ay:.2f}Q{corner[0]:.2f},{corner[1]:.2f} {bx:.2f},{by:.2f}")
    return "".join(parts) + "Z"


# ---- Rasterising --------------------------------------------------------------------------------------


def rasterise(drawing, width, height, scale):
    wanted, known = set(re.findall(r"#(p\d+)\)", drawing)), dict(_definitions.values())
    while True:  # a clip or a mask may itself use paints
        more = {name for one in wanted for name in re.findall(r"#(p\d+)\)", known[one])} - wanted
        if not more:
            break
        wanted |= more
    used = "".join(known[name] for name in sorted(wanted))
    svg = (
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{width * scale}" height="{height * scale}" '
        f'viewBox="0 0 {width} {height}"><defs>{used}</defs>{drawing}</svg>'
    )
    done = subprocess.run(["rsvg-convert", "--format", "png"], input=svg.encode(), capture_output=True, check=False)
    if done.returncode:
        raise ValueError(done.stderr.decode() + svg[:2000])
    return Image.open(BytesIO(done.stdout)).convert("RGBA")


def grown(alpha, radius):
    """An opacity map (0 to 1) spread by a radius in all directions, with smooth round corners."""
    reach = math.ceil(radius)
    height, width = alpha.shape
    padded = numpy.pad(alpha, reach)
    result = alpha.copy()
    for dy in range(-reach, reach + 1):
        for dx in range(-reach, reach + 1):
            share = min(1.0, radius + 0.5 - math.hypot(dx, dy))
            if share > 0:
                moved = padded[reach + dy : reach + dy + height, reach + dx : reach + dx + width]
                numpy.maximum(result, moved * share, out=result)
    return result


def over(upper, lower):
    """Lays one straight-alpha picture (arrays, 0 to 1) over another."""
    a, b = upper[..., 3:], lower[..., 3:]
    alpha = a + b * (1 - a)
    colour = (upper[..., :3] * a + lower[..., :3] * b * (1 - a)) / numpy.maximum(alpha, 1e-6)
    return numpy.concatenate([colour, alpha], axis=2)


def filled(colour, alpha):
    channels = [int(colour[i : i + 2], 16) / 255 for i in (1, 3, 5)]
    return numpy.dstack([numpy.full_like(alpha, channel) for channel in channels] + [alpha])


def outlined(image, width, colour=INK, shadow=0.0):
    """Puts a dark line around a picture, the same for all icons, and a little shadow below it."""
    pixels = numpy.asarray(image, dtype=float) / 255
    rim = grown(pixels[..., 3], width)
    result = over(pixels, filled(colour, rim))
    if shadow:
        drop = numpy.zeros_like(rim)
        step = max(1, round(shadow))
        drop[step:] = rim[:-step]
        result = over(result, filled(SHADE, drop * 0.35))
    return Image.fromarray((result * 255 + 0.5).astype("uint8"))


# ---- Finished pictures inside others ------------------------------------------------------------------


def inlaid(image, x, y, height):
    """A picture standing on (x, y), its middle above the point."""
    packed = BytesIO()
    image.save(packed, "PNG")
    width = height * image.width / image.height
    return (
        f'<image x="{x - width / 2:.2f}" y="{y - height:.2f}" width="{width:.2f}" height="{height:.2f}" '
        f'href="data:image/png;base64,{base64.b64encode(packed.getvalue()).decode()}"/>'
    )
