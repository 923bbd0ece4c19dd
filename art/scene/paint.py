"""Everything that happens to a picture after the camera: ink, light on the edges, colour, saving.

It also holds the brushes for pictures that are painted flat, without a model. Pictures are numpy
arrays of floats, [row, column, channel]; colours are linear light and alpha is premultiplied until
`save` writes them. Needs no Blender.
"""
import os
import pathlib

import numpy as np
from PIL import Image
from scipy import ndimage

HERE = pathlib.Path(__file__).resolve().parent
PICTURES = HERE.parent.parent / "build" / "art" / "pictures"

INK = (0.030, 0.016, 0.030)       # the dark plum of every outline, linear


def srgb(linear):
    linear = np.clip(linear, 0, 1)
    return np.where(linear <= 0.0031308, linear * 12.92, 1.055 * linear ** (1 / 2.4) - 0.055)


def linear(srgb_value):
    value = np.asarray(srgb_value, dtype=np.float32)
    return np.where(value <= 0.04045, value / 12.92, ((value + 0.055) / 1.055) ** 2.4)


def colour(code):
    """The linear colour of a six-digit code, as in style guides: colour("3FB8AF")."""
    return tuple(float(linear(int(code[i:i + 2], 16) / 255)) for i in (0, 2, 4))


def save(picture, name):
    """Writes premultiplied linear RGBA as a PNG. `name` is the atlas path and the picture's name."""
    alpha = np.clip(picture[..., 3:4], 0, 1)
    straight = picture[..., :3] / np.maximum(alpha, 1e-4)
    rgba = np.concatenate([srgb(straight), alpha], axis=2)
    rgba[alpha[..., 0] < 1 / 255] = 0
    save_image(Image.fromarray((rgba * 255 + 0.5).astype(np.uint8), "RGBA"), name)


def save_image(image, name):
    """Writes to a neighbouring file first, so that the packer never reads half a picture."""
    path = PICTURES / f"{name}.png"
    path.parent.mkdir(parents=True, exist_ok=True)
    unfinished = path.with_suffix(f".{os.getpid()}.tmp")
    image.save(unfinished, "PNG", compress_level=4)
    os.replace(unfinished, path)


def shrink(picture, factor):
    """Averages squares of `factor` pixels: the smooth edges come from here."""
    rows, columns = picture.shape[0] // factor, picture.shape[1] // factor
    cut = picture[:rows * factor, :columns * factor]
    return cut.reshape(rows, factor, columns, factor, -1).mean(axis=(1, 3))


# --- The finish of a rendered picture ---------------------------------------------------------

def finish(beauty, normal, depth, factor, outline=2.6, edge_light=0.38, crease=0.45, ink=0.62):
    """Turns a raw render into painted art and shrinks it to its size.

    beauty: premultiplied RGBA, normal: view space (right, up, to the viewer), depth: in cells.
    Convex edges catch light, creases darken, and a thin dark line parts what stands before what.
    `outline` is the width of the outer rim in pixels of the finished picture; `ink` may be a map.
    """
    solid = beauty[..., 3] > 0.5
    picture = beauty.copy()

    bend = curvature(normal, solid, factor)
    light = 1 + edge_light * np.clip(bend, 0, 1) - crease * np.clip(-bend, 0, 1)
    picture[..., :3] *= light[..., None]

    line = ink * depth_lines(depth, solid, factor)
    picture[..., :3] = picture[..., :3] * (1 - line[..., None]) \
        + line[..., None] * picture[..., 3:4] * (0.25 * picture[..., :3] + np.array(INK) * 0.75)

    if outline:
        picture = with_outline(picture, outline * factor)
    return shrink(picture, factor)


def without_grain(beauty, albedo, normal, depth):
    """Smooths the light on each surface and leaves its colours and its edges alone."""
    colours = albedo + 0.008
    light = np.dstack([beauty[..., :3] / colours, beauty[..., 3]]).astype(np.float32)
    where = np.where(beauty[..., 3] > 0.5, depth, 1e3).astype(np.float32)
    paint = albedo.sum(axis=2)                # an eye must not take light from the skin around it
    for step in (1, 2, 4, 8):
        total, weights = light * 1.0, np.ones(where.shape, np.float32)
        for down, right in ((0, 1), (1, 0), (1, 1), (1, -1)):
            here, there = _neighbours(where.shape, down * step, right * step)
            alike = np.einsum("ijk,ijk->ij", normal[here], normal[there])
            weight = np.clip(alike, 0, 1) ** 24 * (np.abs(where[here] - where[there]) < 0.012 + 0.012 * step)
            weight *= np.abs(paint[here] - paint[there]) < 0.12
            weight = weight * (0.5 if down and right else 0.8)
            total[here] += light[there] * weight[..., None]
            total[there] += light[here] * weight[..., None]
            weights[here] += weight
            weights[there] += weight
        light = total / weights[..., None]
    return np.dstack([light[..., :3] * colours, beauty[..., 3]])


def _neighbours(shape, down, right):
    """Two views of a picture, the second shifted against the first."""
    rows, columns = shape
    here = (slice(0, rows - down), slice(max(0, -right), columns - max(0, right)))
    there = (slice(down, rows), slice(max(0, right), columns + min(0, right)))
    return here, there


def curvature(normal, solid, factor):
    """How much the surface bends at each pixel: 1 at a sharp outer edge, -1 in a sharp crease."""
    step = max(1, factor // 2)
    across, up = normal[..., 0], normal[..., 1]
    bend = np.zeros(across.shape, np.float32)
    bend[:, step:-step] += across[:, 2 * step:] - across[:, :-2 * step]
    bend[step:-step, :] += up[:-2 * step, :] - up[2 * step:, :]
    inside = ndimage.minimum_filter(solid, size=2 * step + 1)
    return ndimage.gaussian_filter(np.where(inside, np.clip(bend, -1.2, 1.2), 0), 0.45 * factor)


def depth_lines(depth, solid, factor, gap=0.10):
    """Where something stands clearly before something else; the line falls on the far side."""
    far = np.where(solid, depth, 0)
    nearest = ndimage.minimum_filter(np.where(solid, depth, 1e3), size=factor + 1)
    # A steep surface also gets nearer quickly, but evenly to both sides: compare with the farthest.
    farthest = ndimage.maximum_filter(far, size=factor + 1)
    jump = (far - nearest) - np.maximum(farthest - far, 0)
    return np.clip((jump - gap) / gap, 0, 1) * solid


def with_outline(picture, width):
    """Puts a dark rim of `width` pixels behind the picture."""
    alpha = picture[..., 3]
    if alpha.max() < 0.5:                     # a crate hidden behind its carrier
        return picture
    distance = ndimage.distance_transform_edt(alpha < 0.5)
    rim = np.clip(width + 0.5 - distance, 0, 1) * np.clip(distance + 1, 0, 1)
    rim = np.maximum(rim, alpha)
    behind = (rim - alpha)[..., None]
    return np.concatenate([picture[..., :3] + behind * np.array(INK), rim[..., None]], axis=2)


def grounded(picture, foot):
    """Darkens the ground in front of whatever touches it, or buildings would lie on the grass like stickers.
    `foot` is 1 where the picture shows something that stands there."""
    before = ndimage.gaussian_filter(ndimage.shift(foot, (9, 0), order=1), 5)
    shade = .72 * smooth(.03, .62, before)
    return over(picture, np.dstack([np.array(INK) * shade[..., None], shade]))


def difference(before, after):
    """What has to be laid over the one picture to get the other, and nothing where they look the same."""
    change = np.abs(srgb(after) - srgb(before)).max(axis=2)
    spots, count = ndimage.label(ndimage.binary_dilation(ndimage.binary_opening(change > .06), iterations=3))
    # Light that falls a little differently far away would need a much larger canvas.
    clear = ndimage.sum(change > .2, spots, range(1, count + 1)) > 20
    kept = np.isin(spots, 1 + np.flatnonzero(clear))
    share = np.clip(ndimage.gaussian_filter(kept.astype(np.float32), 1) * 2 - .9, 0, 1)[..., None]
    old, new = before[..., 3:4], after[..., 3:4]
    cover = np.where(old > .98, 1, 1 - (1 - new) / np.maximum(1 - old, .02)).clip(0, 1)
    return share * np.concatenate([after[..., :3] - (1 - cover) * before[..., :3], cover], axis=2)


# --- Brushes ------------------------------------------------------------------------------------

def noise(shape, size, seed, octaves=4, stretch=1.0):
    """Soft clouds between 0 and 1; `size` is the width of the largest patch in pixels.

    With `stretch` below 1 patches are flattened, as on ground that is seen at an angle.
    """
    random = np.random.default_rng(seed)
    total = np.zeros(shape, np.float32)
    weight = 1.0
    for _ in range(octaves):
        cells = (max(2, int(shape[0] / (size * stretch)) + 3), max(2, int(shape[1] / size) + 3))
        grid = random.random(cells).astype(np.float32)
        rows = (np.arange(shape[0]) / (size * stretch) + 0.5)[:, None]
        columns = (np.arange(shape[1]) / size + 0.5)[None, :]
        at = np.broadcast_arrays(rows, columns)
        total += weight * ndimage.map_coordinates(grid, at, order=3, mode="nearest")
        weight *= 0.5
        size = max(2.0, size / 2)
    low, high = np.percentile(total, (1, 99))
    return np.clip((total - low) / (high - low), 0, 1)


def smooth(low, high, value):
    """0 below `low`, 1 above `high`, a soft step between."""
    t = np.clip((value - low) / (high - low), 0, 1)
    return t * t * (3 - 2 * t)


def mix(a, b, share):
    """From `a` to `b`, each of them one colour or a map of colours."""
    a = np.float32(a) if isinstance(a, tuple) else a
    return a + (np.asarray(b, np.float32) - a) * share[..., None]


def over(top, bottom):
    """Premultiplied `top` laid over `bottom`."""
    return top + bottom * (1 - top[..., 3:4])


def drift(pen, dice, x, y, wide, slant, colour, size=1):
    """Blossoms of one colour that grow together in the grass, drawn with a pen of Pillow."""
    blossoms = []
    for _ in range(int(wide * .42)):
        along, across = dice.normal(0, .5, 2) * (wide, wide * .42)
        blossoms.append((y + size * (across + slant * along), x + size * along, size * dice.uniform(5, 8.5)))
    for y, x, r in blossoms:
        pen.ellipse((x - r * 1.7, y - r * .3, x + r * 1.7, y + r * 1.4), "#4F9A3466")
    for y, x, r in sorted(blossoms):
        pen.line((x, y + r * 1.3, x, y), "#3F8A2E", 3 * size)
        pen.ellipse((x - r, y - r * .55, x + r, y + r * .85), "#3F7A4466")
        pen.ellipse((x - r, y - r * .75, x + r, y + r * .65), colour)
        pen.ellipse((x - r * .35, y - r * .35, x + r * .35, y + r * .2), "#FFB52E")
