"""Pictures that hold the place of those nobody has made yet: right size, plausible shape, a label."""
import math
import re

from PIL import Image, ImageDraw

CELL_WIDTH, CELL_HEIGHT = 130, 78
COLOURS = [
    (86, 142, 196),
    (196, 120, 72),
    (98, 168, 92),
    (168, 100, 170),
    (206, 166, 70),
    (84, 170, 170),
    (190, 92, 92),
    (130, 130, 190),
]
OUTLINE = (48, 38, 44, 255)


def draw(picture):
    image = Image.new("RGBA", (picture.width, picture.height))
    brush = ImageDraw.Draw(image)
    if picture.kind == "unit body":
        figure(brush, picture)
    elif picture.name.startswith("TerrainBg-"):
        ground(brush, picture)
    elif "footprint's bottom corner at bottom middle" in picture.anchor:
        building(brush, picture)
        label(brush, picture, picture.width // 2, picture.height // 2)
    elif "same canvas as" in picture.anchor:
        spot(brush, picture)
    elif picture.kind.startswith("slice"):
        skin(brush, picture)
    elif re.match("tile|floor_|shadow_|TowerRange|Tower_Range|target|debris", picture.name):
        flat(brush, picture)
    else:
        thing(brush, picture)
    return image


def colour_of(text, alpha=255):
    return COLOURS[sum(map(ord, text)) % len(COLOURS)] + (alpha,)


def label(brush, picture, x, y):
    text = picture.name
    width = brush.textlength(text)
    if width + 6 > picture.width or picture.height < 24:
        return
    brush.rectangle((x - width / 2 - 3, y - 7, x + width / 2 + 3, y + 7), fill=(255, 255, 255, 210))
    brush.text((x - width / 2, y - 6), text, fill=OUTLINE)


def figure(brush, picture):
    """A peg with a nose that shows where it looks, bobbing as it walks."""
    root, layer, direction, frame = re.match(r"(\w+?)(-p0)?-d(\d)-f(\d+)", picture.name).groups()
    direction, frame = int(direction), int(frame)
    x, ground = picture.width // 2, 210
    tall = {"Carrier": 95, "Seeker": 147, "Ketheran": 147}.get(root, 125)
    bob = int(4 * math.sin(frame * math.pi / 4))
    top, wide = ground - tall + bob, tall // 5
    if layer:
        brush.rectangle((x - wide, top + tall * 0.5, x + wide, top + tall * 0.6), fill=(225, 225, 225, 255))
        return
    degrees = direction * 45 if root in ("Carrier", "Seeker", "Ketheran") else 35 + direction * 55
    turn = math.radians(degrees)
    brush.rounded_rectangle((x - wide, top + tall * 0.35, x + wide, ground), wide // 2, colour_of(root), OUTLINE, 2)
    head = tall * 0.2
    brush.ellipse((x - head, top, x + head, top + 2 * head), (240, 200, 160, 255), OUTLINE, 2)
    nose_x, nose_y = x + head * math.sin(turn), top + head + head * 0.6 * math.cos(turn)
    brush.ellipse((nose_x - 4, nose_y - 4, nose_x + 4, nose_y + 4), OUTLINE)


def building(brush, picture):
    """A block on its footprint with a hipped roof, taller with each stage."""
    cells = int(re.search(r"base (\d)", picture.anchor).group(1))
    half, deep = CELL_WIDTH * cells / 2 * 0.9, CELL_HEIGHT * cells / 2 * 0.9
    x, y = picture.width / 2, picture.height - CELL_HEIGHT * cells / 2
    room = picture.height - CELL_HEIGHT * cells
    wall = room * (0.3 + 0.05 * picture.number)
    roof = room * (0.4 + 0.1 * picture.number)
    left, right, front, back = (x - half, y), (x + half, y), (x, y + deep), (x, y - deep)
    up = lambda point, height: (point[0], point[1] - height)
    brush.polygon([left, front, up(front, wall), up(left, wall)], (232, 214, 178, 255), OUTLINE)
    brush.polygon([front, right, up(right, wall), up(front, wall)], (206, 184, 148, 255), OUTLINE)
    red, green, blue, _ = colour_of(re.sub(r"_\d+$", "", picture.name))
    peak = up((x, y), wall + roof)
    brush.polygon([up(left, wall), up(back, wall), up(right, wall), peak], (red // 2, green // 2, blue // 2, 255))
    brush.polygon([up(left, wall), up(front, wall), peak], (red, green, blue, 255), OUTLINE)
    brush.polygon([up(front, wall), up(right, wall), peak], (red * 4 // 5, green * 4 // 5, blue * 4 // 5, 255), OUTLINE)


def spot(brush, picture):
    """Something small on a shared canvas: its own place in a ring, so that several can be told apart."""
    turn = sum(map(ord, re.sub(r"\d+$", "", picture.name))) + picture.number * 0.3
    x, y = picture.width / 2 + picture.width / 5 * math.sin(turn), picture.height * 0.6 + picture.height / 8 * math.cos(
        turn
    )
    size = picture.width / 14
    brush.ellipse((x - size, y - size, x + size, y + size), colour_of(picture.name), OUTLINE, 2)


def ground(brush, picture):
    """A third of the right half of the plateau: sky, rim and meadow."""
    column, row = picture.number % 2, picture.number // 2
    x, y = -column * picture.width, -row * picture.height
    brush.rectangle((0, 0, picture.width, picture.height), (150, 200, 232, 255))
    for reach, colour in ((1.14, (140, 118, 92, 255)), (1.1, (122, 172, 82, 255)), (1.0, (138, 188, 92, 255))):
        middle, half_width, half_height = y + 893, 1168 * reach, 701 * reach
        brush.polygon(
            [(x, middle - half_height), (x + half_width, middle), (x, middle + half_height), (x - half_width, middle)],
            colour,
        )


def flat(brush, picture):
    width, height = picture.width - 1, picture.height - 1
    if picture.name == "tile":
        brush.polygon([(width / 2, 0), (width, height / 2), (width / 2, height), (0, height / 2)], "white")
    elif picture.name == "tile_frame":
        brush.polygon([(width / 2, 0), (width, height / 2), (width / 2, height), (0, height / 2)], None, "white")
    elif "ange" in picture.name or "target" in picture.name:
        brush.ellipse((1, 1, width - 1, height - 1), None, (255, 255, 255, 230), 3)
    elif "shadow" in picture.name:
        brush.polygon([(width / 2, 0), (width, height / 2), (width / 2, height), (0, height / 2)], (0, 0, 0, 60))
    else:
        brush.polygon([(width / 2, 0), (width, height / 2), (width / 2, height), (0, height / 2)], (196, 180, 148, 255))


def skin(brush, picture):
    unit = picture.scale
    tinted = "tinted" in picture.anchor
    face = (235, 235, 235, 255) if tinted else (104, 92, 84, 255)
    if picture.name.endswith(("Fg", "Light", "Frame")) and not tinted:
        face = None
    if picture.name in ("WindowFg", "GenericListItemBg", "VerticalListItemBg", "TabButtonBg", "ChatPaper"):
        face = (240, 224, 190, 255)
    radius = min(picture.width, picture.height) // 5
    brush.rounded_rectangle(
        (0, 0, picture.width - 1, picture.height - 1), radius, face, None if tinted else (190, 150, 80, 255), 2 * unit
    )


def thing(brush, picture):
    inset = max(1, min(picture.width, picture.height) // 12)
    box = (inset, inset, picture.width - 1 - inset, picture.height - 1 - inset)
    if picture.kind == "frame series":
        size = 0.5 + 0.5 * math.sin((picture.number + 1) * 0.8)
        x, y = picture.width / 2, picture.height / 2
        wide, high = (x - inset) * (0.5 + size / 2), (y - inset) * (0.5 + size / 2)
        brush.ellipse((x - wide, y - high, x + wide, y + high), colour_of(re.sub(r"\d+$", "", picture.name), 200))
    else:
        brush.rounded_rectangle(
            box, min(picture.width, picture.height) // 6, colour_of(picture.name), OUTLINE, max(1, inset // 3)
        )
        label(brush, picture, picture.width // 2, picture.height // 2)
