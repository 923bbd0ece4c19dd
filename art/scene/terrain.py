"""The ground: a bright meadow on a plateau above a sea of clouds.

The rock and the clouds are modelled, the meadow is painted on top. Only the right half exists; the
program shows its mirror image on the left, so the light comes straight from behind the viewer.

blender -b -P art/scene/terrain.py
"""
import math
import os
import random
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from kit import *  # noqa: E402,F403
import paint as art  # noqa: E402
from PIL import Image, ImageDraw  # noqa: E402
from scipy import ndimage  # noqa: E402

ATLAS = "canvas/Terrain"
PIECE = (683, 680)
HALF = (2 * PIECE[0], 3 * PIECE[1])
CENTRE = (0, 893)                      # the middle of the city
CITY = (1168, 701)                     # half the width and half the height of its diamond
CELLS = 37                             # along each side of the city
SCALE = 1168 / (CELLS / math.sqrt(2))  # pixels for one cell: the whole ground is drawn enlarged
# Middle from the city's, half the width and the height. content/pictures.py keeps the trees away from them.
POOLS = ((866, 296, 84, 42), (838, -330, 80, 38))

MEADOW, TURF, CLOUD = 1.0, 0.75, 0.5   # marks in the mask


# --- The rock -----------------------------------------------------------------------------------

def rim(angle):
    """The edge of the plateau, a softened diamond with coves, in cells from the centre."""
    across, along = abs(math.cos(angle)), math.sin(angle)
    wide, deep = 1283 / SCALE, (795 if along > 0 else 775) / SCALE / .6
    size = ((across / wide) ** 1.45 + (abs(along) / deep) ** 1.45) ** (-1 / 1.45)
    coves = .35 * math.sin(11 * along + 1.3) + .22 * math.sin(23 * along) + .12 * math.sin(47 * along + 2)
    return size + coves * min(1, across * 4) - .3


def on_rim(angle, inwards=0.0):
    reach = rim(angle) - inwards
    return reach * math.cos(angle), reach * math.sin(angle)


def plateau():
    """The flat top, the turf that hangs over its edge, and the dark core behind the rocks."""
    angles = np.linspace(0, 2 * math.pi, 1500, endpoint=False)
    slab([on_rim(a) for a in angles], -.3, .3, paint_of("8CC63F", vary=0, marked=MEADOW), bevel=0)
    turf = bmesh.new()
    rings = []
    for a in angles:
        drop = .50 + .42 * abs(math.sin(34 * math.sin(a))) + .20 * math.sin(83 * math.sin(a))
        rings.append([turf.verts.new((*on_rim(a, back), z))
                      for back, z in ((.5, -.02), (.06, .0), (-.18, -.14), (-.24, -drop), (.3, -drop - .1))])
    span(turf, rings + rings[:1])
    bmesh.ops.recalc_face_normals(turf, faces=turf.faces)
    thing(turf, paint_of("6DB83A", vary=0, grain=.10, marked=TURF))
    slab([on_rim(a, 1.3) for a in angles[::10]], -14, 13.9, paint_of("7E6A66", vary=0), bevel=0)


def cliffs():
    """Chiselled columns under the front edge, in three tiers that draw back towards the depths."""
    dice = random.Random(11)
    shades = [paint_of(code, vary=.08, grain=.05) for code in ("D2B592", "C6A688", "CDB08E", "DCC19A")]
    for top, back, wide, tall in ((-.42, 1.2, 1.7, 3.3), (-2.5, 1.35, 2.2, 4.0), (-5.2, 2.1, 2.6, 5.0)):
        a = -math.pi / 2
        while a < math.pi * .12:
            size = wide * dice.uniform(.65, 1.35)
            x, y = on_rim(a, back + dice.uniform(-.25, .35))
            high = tall * dice.uniform(.65, 1.2)
            for side in ((1, -1) if a > -math.pi / 2 + .03 else (1,)):
                column(x * side, y, top + dice.uniform(-.1, .1), size * .62, high, dice.choice(shades), dice.random())
            a += size * .80 / math.hypot(x, y)
    for _ in range(34):
        middle = dice.uniform(-math.pi / 2, math.pi / 2)
        for size in (dice.uniform(.6, 1.0), dice.uniform(.35, .5), dice.uniform(.2, .4))[:dice.choice((1, 2, 3))]:
            x, y = on_rim(middle, dice.uniform(.1, .7))
            middle += .035
            for side in (1, -1):
                boulder(x * side, y, -.25, size, dice.choice(shades), seed=dice.random())


def ore_veins():
    """Golden crystals break out of the cliff here and there: the colony lives on them."""
    for angle, height, size in ((-1.33, -1.7, 1.0), (-1.02, -2.9, 1.3), (-.70, -1.6, .9), (-.42, -2.4, 1.15), (-.16, -1.5, .8)):
        x, y = on_rim(angle, -.05)
        for side in (1, -1):
            crystals(x * side, y, height, .45 * size, size, 6, P.gold, seed=int(-angle * 50))


def islets():
    """Small crumbs of the plateau, far out over the clouds."""
    for x, y, z, size in ((24.6, 27.5, -2.0, 1.5), (27.6, 23.5, -3.0, .8), (25.2, -27.0, -3.2, 1.5)):
        rock = paint_of("CDB08E", vary=.08, grain=.05)
        column(x, y, z - .1, size, 2.0 * size, rock, x)
        for i in range(6):
            a = math.pi * i / 3 + x
            column(x + .62 * size * math.cos(a), y + .62 * size * math.sin(a), z - .1, .48 * size,
                   (1.0 + .22 * (i % 3)) * size, rock, i + x)
        rim_of = [(size * (1.06 + .10 * math.sin(3 * a + x) + .05 * math.sin(7 * a)), a) for a in np.linspace(0, 2 * math.pi, 41)[:-1]]
        slab([(x + r * math.cos(a), y + r * math.sin(a)) for r, a in rim_of], z - .28 * size, .42 * size, P.leaf, .12 * size)
        leaves(x - .2 * size, y, z + .98 * size, .50 * size, P.leaf_deep, x)
        post(x - .2 * size, y, z + .1, .09 * size, .6 * size, P.timber)
        leaves(x + .45 * size, y - .35 * size, z + .28 * size, .22 * size, P.leaf, x)


def column(x, y, top, radius, tall, paint, seed):
    """A chiselled pillar that hangs down from its top and grows thin towards the depths."""
    dice = random.Random(seed)
    mesh = bmesh.new()
    sides = dice.choice((5, 6, 7))
    for level, wide in ((0, .86), (-.12, 1.0), (-.62, .95), (-1, .55)):
        for i in range(sides):
            a = 2 * math.pi * (i + dice.uniform(-.25, .25)) / sides
            r = radius * wide * dice.uniform(.86, 1.1)
            mesh.verts.new((r * math.cos(a), r * math.sin(a), level * tall + dice.uniform(-.12, .12)))
    chisel(mesh, 16)
    made = thing(mesh, paint, .07, 2)
    made.location = (x, y, top)


def clouds():
    """A sea of soft balls; all of them share one mesh."""
    dice = random.Random(4)
    mesh = bmesh.new()
    bmesh.ops.create_icosphere(mesh, subdivisions=4, radius=1)
    first = thing(mesh, paint_of("F4FAFF", vary=0, rough=1, glow=.10, marked=CLOUD))
    first.location = (0, 0, -40)
    for _ in range(2600):
        x, y = dice.uniform(-5, 36), dice.uniform(-62, 84)
        reach = math.hypot(x, y) - rim(math.atan2(y, x))
        if reach < -3.5:
            continue
        puff = bpy.data.objects.new("cloud", first.data)
        size = dice.uniform(.9, 3.4) * (.55 + .45 * min(1, max(0, reach + 3) / 8))
        heap = 1.4 * math.sin(x * .32 + 1) * math.sin(y * .21)
        puff.location = (x, y, -9.6 + heap + dice.uniform(-.6, .6) - size * .45)
        puff.scale = (size * 1.35, size * 1.2, size)
        bpy.context.scene.collection.objects.link(puff)


# --- The meadow ---------------------------------------------------------------------------------

def meadow():
    """Painted grass for the whole half: light and dark patches, dabs, worn paths and flowers."""
    shape = (HALF[1], HALF[0])
    rows, columns = np.mgrid[0:shape[0], 0:shape[1]].astype(np.float32)
    across, down = (columns - CENTRE[0]) / CITY[0], (rows - CENTRE[1]) / CITY[1]
    from_city = np.abs(across) + np.abs(down)             # 1 on the city's border

    # Towards the mirror axis the patches grow faint, or they would make twin blots there.
    calm = art.smooth(-60, 260, columns)
    broad = .5 + (art.noise(shape, 520, 1, 2, .6) - .5) * calm
    patch = .5 + (art.noise(shape, 150, 2, 2, .6) - .5) * calm
    fine = art.noise(shape, 26, 3, 2, .6)
    wild = art.smooth(.996, 1.006, from_city + .022 * (fine - .5) + .016 * (patch - .5))
    clover = art.smooth(.58, .66, .5 + (art.noise(shape, 210, 15, 3, .6) - .5) * calm)
    green = art.mix(colour("7CBA40"), colour("A0D255"), art.smooth(.15, .85, broad))
    green = art.mix(green, colour("BBE070"), .36 * art.smooth(.55, .85, patch))
    green = art.mix(green, colour("69AE45"), .42 * clover)
    # Mown here and there only, or the whole lawn looks like a chessboard.
    green *= (1 + .050 * mown(across, down) * art.smooth(.35, .75, broad) * (1 - clover))[..., None]
    rough = art.mix(colour("559F3C"), colour("6BB345"), art.smooth(.46, .66, patch))
    green = art.mix(green, rough, wild)
    # The sun lies on the middle of the lawn.
    green = art.mix(green, colour("CDEB78"), .22 * art.smooth(.95, .1, np.hypot(across, down + .1)))
    # The tall grass outside throws a little shade on the lawn.
    green *= (1 - .20 * ndimage.gaussian_filter(wild, 7) * (1 - wild))[..., None]
    green *= (1 + .05 * (fine - .5))[..., None]

    light, dark = dabs(shape, 15000, 7), dabs(shape, 15000, 8)
    green = art.mix(green, colour("C8EE7C"), .34 * light)
    green = art.mix(green, colour("4A9232"), .30 * dark)

    worn = paths(shape, fine, patch, from_city)
    green, wet = water(laid_over(cobbles(worn), trodden(green, worn, patch, fine)), fine)
    taken = np.maximum(worn, wet)
    return flowers(laid_over(tufts(from_city, taken), green), from_city, taken, clover)


def trodden(green, worn, patch, fine):
    """Sand where the grass is worn away, a little lower than the lawn."""
    sand = art.mix(colour("EFD79C"), colour("E0C07F"), art.smooth(.45, .60, patch))
    sand *= (1 + .08 * (fine - .5))[..., None]
    bank = art.smooth(.10, .45, ndimage.gaussian_filter(worn, 3.2))
    sunk = worn * (1 - ndimage.shift(worn, (5, 0), order=1, mode="nearest"))    # the far edge lies in shade
    green = art.mix(green, colour("5C9A35"), .75 * bank)
    return art.mix(green, art.mix(sand, colour("B58A50"), .85 * sunk), worn)


def mown(across, down):
    """The grid of the city, as if someone had mown each second cell the other way: -1 to 1."""
    along_x, along_y = (math.pi * CELLS / 2 * way for way in (down + across, down - across))
    return np.clip(9 * np.cos(along_x) * np.cos(along_y), -1, 1)


def water(ground, fine):
    """Two pools outside the city, and the brook that feeds the waterfall. Also returns where it is wet."""
    shape = fine.shape
    image, pen = drawing(shape, "L", 1)

    def spot(x, y, wide, high):
        x, y = CENTRE[0] + x, CENTRE[1] + y
        pen.ellipse((x - wide, y - high, x + wide, y + high), 255)

    for x, y, wide, high in POOLS:
        spot(x, y, wide, high)
        spot(x - .70 * wide, y + .40 * high, .50 * wide, .50 * high)
        spot(x + .66 * wide, y - .10 * high, .60 * wide, .60 * high)
    x, y, _, high = POOLS[0]
    for down in range(0, 200, 2):         # the brook leaves the front pool and falls over the edge
        spot(x - 66 + 12 * math.sin(down / 22), y + .5 * high + down, 17 + 3 * math.sin(down / 13), 9)
    lake = ndimage.gaussian_filter(np.asarray(image, np.float32) / 255, 5) + .16 * (fine - .5)
    wet, shore = art.smooth(.46, .54, lake), art.smooth(.16, .26, lake)

    # Seen at an angle, the far bank shows its earth and the near one hides the water's edge.
    far_bank = wet * (1 - art.smooth(.46, .54, ndimage.shift(lake, (7, 0), order=1, mode="nearest")))
    deep = art.smooth(.60, 1.0, ndimage.gaussian_filter(lake, 7))
    blue = art.mix(colour("8FE0EA"), colour("3FA8DA"), deep)
    ripples = art.noise(shape, 60, 31, 2, .22)
    blue = art.mix(blue, colour("D9F8FC"), .55 * art.smooth(.80, .84, ripples) * (1 - art.smooth(.86, .90, ripples)))
    foam = wet * (1 - art.smooth(.54, .66, lake))
    blue = art.mix(blue, colour("F2FEFF"), .65 * foam)
    blue = art.mix(blue, colour("A57B4C"), .92 * far_bank)

    ground = art.mix(ground, colour("D9C489"), .80 * shore * art.smooth(.2, .6, fine + shore - .5))
    return pebbles(art.mix(ground, blue, wet), lake), ndimage.gaussian_filter(shore, 9)


def pebbles(ground, lake):
    """Stones along the shore, and leaves of water lilies."""
    dice = np.random.default_rng(9)
    image, pen = drawing(lake.shape)

    def scatter(where, count, sizes, tints):
        rows, columns = np.nonzero(where)
        for i in sorted(dice.choice(len(rows), count, replace=False)):
            x, y, r = 2 * columns[i], 2 * rows[i], dice.uniform(*sizes)
            pen.ellipse((x - r, y - r * .45, x + r, y + r * .8), "#3A5A4A99")
            pen.ellipse((x - r, y - r * .6, x + r, y + r * .6), tints[0])
            pen.ellipse((x - r * .75, y - r * .55, x + r * .6, y + r * .2), tints[1])

    scatter((lake > .20) & (lake < .42), 90, (5, 13), ("#BFAE96", "#DDCFB6"))
    scatter(ndimage.gaussian_filter(lake, 16) > .72, 14, (7, 13), ("#4E9B3C", "#79C14C"))
    return laid_over(image, ground)


def drawing(shape, mode="RGBA", scale=2):
    """An empty picture for the ground, and a pen for it. It is larger than the ground, so that edges get smooth."""
    image = Image.new(mode, (shape[1] * scale, shape[0] * scale))
    return image, ImageDraw.Draw(image)


def laid_over(image, ground):
    """Shrinks a drawing and lays it over the ground."""
    small = np.asarray(image.convert("RGBa").resize(ground.shape[1::-1], Image.BOX), np.float32) / 255
    return ground * (1 - small[..., 3:4]) + art.linear(small[..., :3])


def dabs(shape, count, seed):
    """Short upright strokes of the brush in tufts, as a mask."""
    dice = np.random.default_rng(seed)
    image, pen = drawing(shape, "L")
    crowd = art.noise(shape, 90, seed + 20, 2, .6)
    for x, y, lean, tall in zip(dice.integers(0, shape[1], count), dice.integers(0, shape[0], count),
                                dice.normal(0, 3, count), dice.uniform(6, 13, count)):
        if crowd[y, x] < .45:
            continue
        for blade in (-5, 0, 5):
            pen.line((2 * x + blade, 2 * y, 2 * x + blade * 1.7 + lean, 2 * y - tall + abs(blade) * .6), 255, 3)
    return np.asarray(image.resize((shape[1], shape[0]), Image.BOX), np.float32) / 255


def paths(shape, fine, patch, from_city):
    """Worn tracks: a ring round the middle and ways out to the corners of the city."""
    image, pen = drawing(shape, "L", 1)

    def track(points, wide):
        spots = [(CENTRE[0] + x * CITY[0], CENTRE[1] + y * CITY[1]) for x, y in points]
        for (x0, y0), (x1, y1) in zip(spots, spots[1:]):
            steps = int(math.hypot(x1 - x0, y1 - y0) / 3) + 1
            for i in range(steps):
                t = i / steps
                x, y = x0 + (x1 - x0) * t, y0 + (y1 - y0) * t
                r = wide * (1 + .12 * math.sin(x / 37) + .12 * math.sin(y / 29))
                pen.ellipse((x - r, y - r * .6, x + r, y + r * .6), 255)

    # Two avenues along the grid cross on a round place. They stay straight: the mirror image turns
    # every bend into half a face.
    for down in (1, -1):
        track([(.5 * t, down * .5 * t) for t in np.linspace(0, 1.16, 60)], 21)
    track([(t, 0) for t in np.linspace(0, .02, 6)], 108)
    soft = ndimage.gaussian_filter(np.asarray(image, np.float32) / 255, 6)
    soft *= 1 - art.smooth(.95, 1.05, from_city)             # they thin out towards the tall grass
    return art.smooth(.47, .55, soft + .20 * (fine - .5) + .10 * (patch - .5))


def cobbles(worn):
    """Flat stones that lie in the tracks, and some that rolled into the grass beside them."""
    dice = np.random.default_rng(12)
    image, pen = drawing(worn.shape)
    near = ndimage.gaussian_filter(worn, 9)
    for where, count, sizes in ((worn > .98, 170, (4, 12)), ((near > .06) & (near < .3), 70, (4, 9))):
        rows, columns = np.nonzero(where)
        for i in sorted(dice.choice(len(rows), count, replace=False)):
            stone(pen, 2 * columns[i], 2 * rows[i], dice.uniform(*sizes), dice.uniform(1, 1.5))
    return image


def stone(pen, x, y, r, wide):
    pen.ellipse((x - r * wide, y - r * .45, x + r * wide, y + r * .85), "#6B5B3CAA")
    pen.ellipse((x - r * wide, y - r * .6, x + r * wide, y + r * .6), "#C9B592")
    pen.ellipse((x - r * wide * .8, y - r * .55, x + r * wide * .7, y + r * .25), "#F3E6C8")


def tufts(from_city, taken):
    """Clumps of long grass: some on the lawn, many in the wild, and a hem along the city's border."""
    dice = np.random.default_rng(13)
    image, pen = drawing(taken.shape)
    free = taken < .05
    lawn, hem, wild = free & (from_city < .97), free & (np.abs(from_city - 1.004) < .005), free & (from_city > 1.02)
    spots = []
    for where, count, tall in ((lawn, 150, 15), (hem, 620, 17), (wild, 900, 20)):
        rows, columns = np.nonzero(where)
        spots += [(rows[i], columns[i], tall) for i in dice.choice(len(rows), count, replace=False)]
    for row, column, tall in sorted(spots):
        x, y, size = 2 * column, 2 * row, tall * dice.uniform(.75, 1.25)
        pen.ellipse((x - size * .75, y - size * .18, x + size * .75, y + size * .26), "#3F842C88")
        for lean, tone in ((-.8, "#4C9A31"), (.8, "#4C9A31"), (-.42, "#6DB93C"), (.45, "#6DB93C"), (.03, "#A5DB57")):
            tip = x + lean * size * .95, y - size * (1.15 - .55 * abs(lean))
            pen.polygon([(x + lean * size * .45 - size * .15, y), tip, (x + lean * size * .45 + size * .15, y)], tone)
    return image


def flowers(ground, from_city, worn, clover):
    """Small cushions of blossom, mostly outside the city where nothing is built, and daisies in the clover."""
    dice = np.random.default_rng(5)
    rows, columns = from_city.shape
    image, pen = drawing(from_city.shape)
    kinds = ("#FFFFFF", "#FFE14D", "#FFFFFF", "#C98BF2", "#FF9FB0")
    for _ in range(560):
        x, y = dice.integers(90, columns - 20), dice.integers(20, rows - 20)    # no twins along the mirror axis
        if worn[y, x] > .1 or (from_city[y, x] < 1.03 and dice.random() < .70):
            continue
        kind = kinds[dice.integers(len(kinds))]
        for _ in range(dice.integers(4, 9)):
            fx, fy = 2 * x + dice.normal(0, 15), 2 * y + dice.normal(0, 8)
            r = dice.uniform(4.2, 6.8)
            pen.ellipse((fx - r, fy - r * .4 + 3, fx + r, fy + r + 3), "#3F8A2EAA")
            pen.ellipse((fx - r, fy - r * .8, fx + r, fy + r * .8), kind)
            pen.ellipse((fx - 1.7, fy - 1.4, fx + 1.7, fy + 1.4), "#FFB52E")
    meadows(pen, dice, kinds, from_city, worn)
    spots = np.argwhere((clover > .7) & (from_city < .98) & (worn < .1))
    for y, x in spots[dice.choice(len(spots), 300, replace=False)]:
        r = dice.uniform(2.6, 4.0)
        pen.ellipse((2 * x - r, 2 * y - r * .5 + 2, 2 * x + r, 2 * y + r + 2), "#3F8A2E88")
        pen.ellipse((2 * x - r, 2 * y - r * .75, 2 * x + r, 2 * y + r * .75), "#FFFDF2")
    return laid_over(image, ground)


def meadows(pen, dice, kinds, from_city, worn):
    """Drifts of one flower each on the lawn, or a young city would stand on an empty green."""
    free = ndimage.minimum_filter((worn < .05) & (from_city < .93), 45)
    free[:, :120] = False
    for n in range(24):
        places = np.argwhere(free)
        row, column = places[dice.integers(len(places))]
        free[max(0, row - 65):row + 65, max(0, column - 130):column + 130] = False    # room for each
        wide, slant = dice.uniform(50, 105), dice.uniform(-.35, .35)
        art.drift(pen, dice, 2 * column, 2 * row, wide, slant, kinds[n % len(kinds)])


# --- Together -----------------------------------------------------------------------------------

def heights(depth, shape):
    """How high above the meadow each pixel of the render lies, in cells."""
    eye = bpy.context.scene.camera
    up, back = (eye.rotation_euler.to_matrix() @ Vector(axis) for axis in ((0, 1, 0), (0, 0, 1)))
    above_middle = (shape[0] / 2 - np.arange(shape[0]) - .5) / (SCALE * FINE)
    return eye.location.z + up.z * above_middle[:, None] - back.z * depth


def cloud_colours(picture, normal):
    """Clouds are lit from the sky above them: white crowns, sky blue hollows."""
    facing = art.shrink(.62 * normal[..., 1:2] + .38 * normal[..., 2:3], FINE)[..., 0]
    shade = .8 * ndimage.gaussian_filter(facing, 2.5) + .5 * np.clip(picture[..., 1], 0, 1)
    low, high = np.percentile(shade[:, -60:], (3, 90))
    crown = art.smooth(0, 1, (shade - low) / (high - low))[..., None]
    blue, white = np.array(colour("9ACFF0")), np.array(colour("FFFFFF"))
    return blue + (white - blue) * crown


def ground():
    new_scene(samples=4, mirrored=True)
    camera(*HALF, CENTRE, mirrored=True, scale=SCALE)
    plateau()
    cliffs()
    ore_veins()
    islets()
    clouds()
    beauty, normal, depth, mask = shoot()
    height = heights(depth, depth.shape)
    picture = painted(beauty, normal, depth, mask, height)
    lawn, height = (art.shrink(layer[..., None].astype(np.float32), FINE)[..., 0] for layer in (np.where(mask > .9, 1, 0), height))

    rows = np.arange(HALF[1])[:, None] * np.ones((1, HALF[0]))
    open_sky = art.mix(colour("BFE4FA"), colour("E4F5FE"), art.smooth(0, HALF[1], rows))
    land = picture[..., :3] + open_sky * (1 - picture[..., 3:4])
    land = art.mix(land, colour("D5EEFB"), .80 * art.smooth(-3.2, -9.5, height) * (lawn < .5))     # haze in the depths
    lit = picture[..., 1] / np.median(picture[..., 1][lawn > .99])
    land = art.mix(land, meadow() * np.clip(lit, 0, 1.1)[..., None], lawn)
    save_pieces(Image.fromarray((art.srgb(land) * 255 + .5).astype(np.uint8), "RGB"))


def painted(beauty, normal, depth, mask, height):
    """The finish of the render: rock has edges and ink, clouds have neither and colours of their own."""
    steep = (normal[..., 2] < .45) & (beauty[..., 3] > .5)     # where the kit's smoothing finds no neighbours
    for channel in range(3):
        beauty[..., channel] = np.where(steep, ndimage.median_filter(beauty[..., channel], 7), beauty[..., channel])
    # Opening the masks drops the half-covered pixels along edges, whose marks mean nothing.
    cloud, turf = (ndimage.binary_opening(np.abs(mask - mark) < .1, iterations=2) for mark in (CLOUD, TURF))
    beauty[..., :3] *= np.where(turf, 1.08 - .50 * art.smooth(-.10, -1.05, height), 1)[..., None]
    picture = art.finish(beauty, normal, depth, FINE, outline=0, edge_light=np.where(cloud, .05, .34),
                         crease=np.where(cloud, .05, .42), ink=np.where(cloud, 0, .55))
    picture[..., :3] = np.where(art.shrink(cloud[..., None], FINE) > .5, cloud_colours(picture, normal), picture[..., :3])
    return picture


def save_pieces(half):
    """The program shows each piece without its outermost pixels, stretched to its full size. So each
    takes in one more pixel of its neighbours; otherwise slanting lines would jump at the seams."""
    edge = 4
    wide = Image.fromarray(np.pad(np.asarray(half), ((edge, edge), (edge, edge), (0, 0)), "symmetric"))
    more = [side / (side - 2) for side in PIECE]
    for number in range(6):
        left, top = edge + number % 2 * PIECE[0], edge + number // 2 * PIECE[1]
        box_ = (left - more[0], top - more[1], left + PIECE[0] + more[0], top + PIECE[1] + more[1])
        art.save_image(wide.resize(PIECE, Image.BICUBIC, box_), f"{ATLAS}/TerrainBg-p1-{number + 1}")


if __name__ == "__main__":
    ground()
