"""Spells, abilities and news. Each spell is one drawing: on a dark ground for the small slots, with a
dark line around it for the windows."""
import random

import motifs as m
from gallery import picture
from kit import (
    BLUE,
    BRASS,
    CREAM,
    GOLD,
    GREEN,
    INK,
    ORANGE,
    PARCHMENT,
    RED,
    SKIN,
    STONE,
    TEAL,
    TIMBER,
    VIOLET,
    across,
    box,
    disc,
    down,
    inlaid,
    inside,
    line,
    lit,
    oval,
    path,
    polygon,
    put,
    ring_points,
    rounded,
    round_light,
    slanting,
)
from portraits import portrait

NIGHT = {
    "green": ("#3f9d6a", "#123c3a"),
    "red": ("#a8433a", "#35172c"),
    "blue": ("#3f7fc0", "#142550"),
    "ice": ("#5fb4dc", "#173a66"),
    "violet": ("#8b4fc4", "#2a1450"),
    "gold": ("#b8702e", "#3a1d26"),
}


def spell(number, ground, light, drawing):
    """Enters both pictures. The light shines behind the drawing in the slot; the window has its own."""
    bright, dark = NIGHT[ground]

    def ground(width, height):
        glow = disc(
            width / 2, height / 2, width * 0.62, round_light((0, light, 0.9), (0.5, light, 0.35), (1, light, 0))
        )
        card = box(0, 0, width, height, 9, round_light(bright, dark, reach=0.75))  # the slot's frame is round, too
        return card + inside(box(0, 0, width, height, 9), glow)

    picture(f"{number}Portrait", outline=1.8, shadow=1, ground=ground)(
        lambda width, height: put(drawing(), width / 2, height / 2, width / 112)
    )
    picture(f"{number}Avatar", outline=2, shadow=1)(
        lambda width, height: put(drawing(), width / 2, height / 2, height / 119)
    )


def sparks(seed, count, colour="#ffffff", reach=46):
    chance = random.Random(seed)
    return "".join(
        put(
            m.spark((colour,) * 4),
            chance.uniform(-reach, reach),
            chance.uniform(-reach, reach),
            chance.uniform(0.05, 0.15),
        )
        for _ in range(count)
    )


def ribbon(tones, flip=False):
    """A stream of light curling upwards."""
    one = (
        line("M-34,46Q-52,20 -30,2Q-8,-14 -22,-40", tones[2], 13)
        + line("M-34,46Q-52,20 -30,2Q-8,-14 -22,-40", tones[1], 8)
        + line("M-34,46Q-52,20 -30,2Q-8,-14 -22,-40", "#ffffff", 3)
    )
    return f'<g transform="scale(-1,1)">{one}</g>' if flip else one


def heart_in_light():
    return (
        ribbon(TEAL)
        + ribbon(TEAL, True)
        + put(line("M0,0", INK, 1) + m.heart(GREEN), 0, -1, 0.74)
        + sparks(2, 7, "#eaffd0")
    )


def billow(x, y, radius, light, dark):
    """A ball of smoke whose light fades downwards."""
    crest = round_light((0, light, 1), (0.45, light, 0.85), (1, dark, 0), x=0.42, y=0.22, reach=0.62)
    return disc(x, y, radius, dark) + disc(x, y, radius, crest)


def storm_cloud(paint="#4c4560", light="#7d7396"):
    lobes = ((-12, -6, 20), (22, -4, 18), (4, -10, 27), (-27, 8, 21), (33, 10, 18), (-6, 13, 17), (15, 13, 16))
    return m.cloud(paint) + "".join(billow(*lobe, light, paint) for lobe in lobes)


def fireball():
    tail = path(
        "M44,-52Q10,-38 -6,-22L20,8Q40,-10 52,-34Q40,-30 38,-24Q46,-40 44,-52Z", down(GOLD[1], ORANGE[1], RED[1])
    ) + path("M34,-40Q10,-28 -2,-14L14,4Q30,-12 40,-28Q30,-24 26,-20Q36,-32 34,-40Z", down(GOLD[0], GOLD[1]))
    ball = (
        disc(-10, 14, 31, slanting(GOLD[1], ORANGE[1], RED[2]))
        + disc(-13, 17, 23, slanting(GOLD[0], GOLD[1], ORANGE[1]))
        + disc(-17, 21, 12, "#fffbe0")
    )
    return (
        put(storm_cloud(), 24, -34, 0.5)
        + put(storm_cloud(), -34, -28, 0.42)
        + tail
        + ball
        + put(storm_cloud("#5b4f68", "#8b7b98"), 34, 34, 0.4)
        + sparks(5, 6, GOLD[0])
    )


def thundercloud():
    strike = rounded([(6, -6), (-18, 22), (-3, 22), (-12, 52), (22, 12), (6, 12), (20, -6)], 2)
    small = rounded([(0, 0), (-8, 10), (-2, 10), (-6, 22), (8, 6), (2, 6), (7, 0)], 1)
    return (
        put(path(small, "#e8f6ff"), -30, 6, 1.1, 14)
        + put(path(small, "#e8f6ff"), 32, 6, 1.1, -14)
        + path(strike, INK, stroke=INK, stroke_width=6, stroke_linejoin="round")
        + path(strike, down("#ffffff", "#e4f4ff", BLUE[0]))
        + put(storm_cloud("#4b5576", "#8290b8"), 0, -16, 0.9)
    )


def ice_comet():
    tail = "".join(
        polygon([(x, y), (x + 34 + length, y - 34 - length), (x + 9, y + 9)], colour)
        for x, y, length, colour in (
            (-22, -12, 8, BLUE[0]),
            (-6, 0, 26, "#ffffff"),
            (6, 14, 12, BLUE[0]),
            (-14, -4, 16, BLUE[1]),
        )
    )
    stone = rounded([(-42, 8), (-26, -12), (0, -14), (14, 4), (12, 28), (-8, 44), (-32, 38)], 3)
    facets = (
        polygon([(-42, 8), (-26, -12), (-14, 12)], "#ffffff")
        + polygon([(-26, -12), (0, -14), (-14, 12)], "#e2f6ff")
        + polygon([(0, -14), (14, 4), (-14, 12)], BLUE[0])
        + polygon([(14, 4), (12, 28), (-14, 12)], "#7fc9f2")
        + polygon([(12, 28), (-8, 44), (-14, 12)], BLUE[1])
        + polygon([(-8, 44), (-32, 38), (-14, 12)], "#8fd4f6")
        + polygon([(-32, 38), (-42, 8), (-14, 12)], "#d4f1ff")
    )
    splinters = "".join(
        put(polygon([(0, -9), (3.5, 0), (0, 9), (-3.5, 0)], "#ffffff"), x, y, 1, turn)
        for x, y, turn in ((-44, -20, 30), (-12, -34, 50), (28, 34, 20), (38, 12, 70), (-42, 46, -30))
    )
    return tail + path(stone, BLUE[1]) + inside(path(stone), facets) + splinters


def hypnotic_eye():
    whirl = disc(0, 0, 50, round_light((0, VIOLET[0]), (0.75, VIOLET[2]), (1, VIOLET[3])))
    for arm in range(5):
        course = "M" + "L".join(f"{x:.1f},{y:.1f}" for x, y in (ring_points(1, 8 + 2.8 * t, turn=72 * arm + 9 * t)[0] for t in range(13)))
        whirl += line(course, VIOLET[3], 9) + line(course, VIOLET[1], 4)
    whirl += disc(0, 0, 48.5, stroke=VIOLET[0], stroke_width=3)
    rings = "".join(
        disc(0, 0, radius, colour)
        for radius, colour in ((19, VIOLET[3]), (15.5, VIOLET[0]), (12, VIOLET[2]), (8.5, "#ffffff"), (5.5, INK))
    )
    return (
        whirl
        + path("M-37,0Q0,-36 37,0Q0,36 -37,0Z", INK)
        + path("M-33,0Q0,-31 33,0Q0,31 -33,0Z", "#fdf6ff")
        + rings
        + disc(-6, -7, 3.6, "#ffffff")
    )


def fingers(lines, tones=TIMBER, width=10):
    """Each finger parted from the next by a dark line."""
    return "".join(
        line(one, INK, width + 4) + line(one, tones[1], width) + put(line(one, tones[0], width * 0.4), -0.5, -1.5)
        for one in lines
    )


def gripped(thing):
    """A gloved fist that holds something up."""
    arm = box(-15, 26, 30, 30, 4, across(TIMBER[0], TIMBER[1], TIMBER[2]), stroke=INK, stroke_width=3) + disc(
        0, 20, 21, TIMBER[2], stroke=INK, stroke_width=3
    )
    cuff = box(-19, 38, 38, 12, 4, lit(BRASS, 0, 2), stroke=INK, stroke_width=2.5)
    return arm + cuff + thing + fingers([f"M-27,{y}L-13,{y + 3}" for y in (2, 12, 22)] + ["M25,20L13,8"])


def open_hand():
    """A gloved palm held towards the viewer."""
    return (
        fingers(["M-14,4L-20,-24", "M-4,2L-6,-31", "M6,2L8,-29", "M15,5L21,-21", "M-14,18L-31,2"], width=8.5)
        + box(-19, -4, 38, 34, 12, down(TIMBER[0], TIMBER[1]), stroke=INK, stroke_width=2.5)
        + box(-17, -2, 34, 20, 10, TIMBER[1])
        + box(-17, 28, 34, 22, 4, across(TIMBER[0], TIMBER[2]), stroke=INK, stroke_width=2.5)
        + box(-20, 30, 40, 11, 4, lit(BRASS, 0, 2), stroke=INK, stroke_width=2.5)
    )


def crystal_bomb():
    spikes = "".join(
        put(m.crystal(38 if i % 2 else 31, 17, VIOLET), 0, -8, 1, turn)
        for i, turn in enumerate((-118, -80, -42, 42, 80, 118, -14, 16))
    )
    bomb = spikes + disc(0, -8, 19, round_light("#ffffff", VIOLET[0], VIOLET[1], VIOLET[2]))
    return gripped(put(bomb, 0, -6, 1.02)) + sparks(8, 6, VIOLET[0])


def drawn_energy():
    ruin = put(
        box(-22, -16, 44, 34, 0, down(PARCHMENT[0], PARCHMENT[2]))
        + polygon([(-30, -14), (0, -40), (14, -28), (8, -14)], "#5b8cc6")
        + polygon([(12, -22), (30, -12), (14, -8)], "#3f689e")
        + line("M-6,-16L4,-2L-4,8L6,18", INK, 3.5),
        16,
        -18,
        0.92,
        9,
    ) + "".join(
        put(box(-5, -4, 10, 8, 1, PARCHMENT[2]), x, y, 1, turn)
        for x, y, turn in ((44, 8, 30), (36, -44, 60), (-10, -46, 15))
    )
    stream = "M22,-16Q14,10 -12,14"
    return (
        ruin
        + put(open_hand(), -18, 10, 0.86)
        + line(stream, BLUE[2], 15)
        + line(stream, BLUE[1], 10)
        + line(stream, "#ffffff", 4)
        + disc(-18, 14, 13, round_light("#ffffff", "#ffffff", BLUE[0], BLUE[1]))
        + sparks(4, 6, BLUE[0])
    )


def fire_bomb():
    rope = "M16,-24Q34,-44 46,-30Q54,-16 42,-8"
    cracks = "M-26,6L-12,2L-6,14L6,8M-10,30L0,20L14,26L20,14M-2,-14L8,-6L22,-8"
    return (
        line(rope, INK, 10)
        + line(rope, PARCHMENT[2], 6)
        + line(rope, TIMBER[1], 6, stroke_dasharray="1.5 7")
        + disc(-2, 12, 34, round_light("#d98a5a", "#a85a38", "#6b3424", x=0.36, y=0.3, reach=0.75))
        + line(cracks, ORANGE[1], 5)
        + line(cracks, GOLD[0], 2)
        + line("M-34,4Q-2,-16 30,4M-30,28Q-2,10 28,28M-18,-16Q-6,12 -16,42M14,-16Q6,12 16,42", PARCHMENT[3], 3)
        + box(2, -30, 16, 14, 3, TIMBER[2], transform="rotate(24,10,-23)")
        + put(m.flame(), 40, -20, 0.4, 14)
        + sparks(3, 4, GOLD[0])
    )


def rocket(tones=RED):
    return (
        path("M-9,26L-18,36L-8,32ZM9,26L18,36L8,32Z", tones[2])
        + path("M-9,-14H9V28H-9Z", across(BRASS[0], BRASS[1], BRASS[2]))
        + path("M-9,-12Q-8,-30 0,-38Q8,-30 9,-12Z", across(tones[1], tones[2]))
        + box(-9, 6, 18, 5, 0, tones[2])
        + path("M-7,29Q0,64 7,29Z", GOLD[1])
        + path("M-4,29Q0,48 4,29Z", "#fffbe0")
    )


def rocket_fan():
    tube = put(
        box(-24, -10, 48, 30, 8, lit(BRASS, 0, 3))
        + oval(0, -10, 24, 8, BRASS[3])
        + oval(0, -10, 18, 5.5, INK)
        + box(-27, 6, 54, 7, 3, lit(RED, 1, 3)),
        0,
        36,
        0.9,
    )
    return (
        "".join(
            put(rocket(), x, y, 0.72, turn)
            for x, y, turn in ((-36, -6, -44), (-13, -20, -15), (13, -20, 15), (36, -6, 44))
        )
        + tube
    )


def healing_hero():
    beams = "".join(
        box(x - 4, y, 8, 96 - 2 * abs(x), 4, down((0, GREEN[0], 0), (0.4, GREEN[0], 0.95), (1, GREEN[1], 0.2)))
        for x, y in ((-38, -34), (-25, -46), (25, -46), (38, -34), (-12, -52), (12, -52))
    )
    hero = portrait("Hero1Avatar")
    body = inlaid(hero, 0, 45, 90) if hero else put(m.helmet(), 0, 0, 0.7)
    front = "".join(
        put(m.green_plus(), x, y, size)
        for x, y, size in ((-31, 4, 0.24), (32, -10, 0.28), (26, 26, 0.2), (-27, -28, 0.18))
    )
    return oval(0, 42, 42, 10, GREEN[1]) + oval(0, 42, 30, 6, GREEN[0]) + beams + body + front


spell("Spell201", "green", "#c9ff9c", heart_in_light)
spell("Spell202", "red", "#ffb24d", fireball)
spell("Spell203", "blue", "#cfe8ff", thundercloud)
spell("Spell204", "ice", "#e6fbff", ice_comet)
spell("Spell205", "violet", "#e6b8ff", hypnotic_eye)
spell("Ability301", "violet", "#e2a8ff", crystal_bomb)
spell("Ability302", "blue", "#9fe0ff", drawn_energy)
spell("Ability311", "gold", "#ffc46b", fire_bomb)
spell("Ability312", "red", "#ffc98a", rocket_fan)
spell("Ability315", "green", "#d0ffa8", healing_hero)


# ---- News -----------------------------------------------------------------------------------------------


def news(drawing, width, height, sky=("#5fb4ee", "#c9ecfb")):
    """A small painting with a thin frame."""
    frame = box(1.5, 1.5, width - 3, height - 3, 8, "none", stroke=INK, stroke_width=3) + box(
        3.5, 3.5, width - 7, height - 7, 6, "none", stroke=BRASS[1], stroke_width=1.5
    )
    ground = box(0, 0, width, height, 9, down(*sky))
    return inside(box(0, 0, width, height, 9), ground + drawing) + frame


def somebody(name, x, y, height, spare=TEAL):
    image = portrait(f"{name}Avatar")
    return (
        inlaid(image, x, y, height)
        if image
        else put(disc(0, -30, 9, SKIN[1]) + box(-9, -22, 18, 22, 6, spare[1]), x, y)
    )


def airship():
    stripes = "".join(path(f"M{x},-30Q{x * 1.5},0 {x},30", stroke=TEAL[2], stroke_width=9) for x in (-34, -12, 12, 34))
    hull = oval(0, 0, 58, 30, down(CREAM[0], CREAM[2]))
    return (
        line("M-24,26L-16,46M24,26L16,46M0,30V46", TIMBER[3], 2.4)
        + path("M52,-4L74,-18V18L52,6Z", TEAL[2], stroke=INK, stroke_width=2.5)
        + oval(0, 0, 60.5, 32.5, INK)
        + hull
        + inside(oval(0, 0, 58, 30), stripes + oval(-14, -16, 34, 8, "#ffffff", opacity=0.45))
        + path("M-24,44H24L18,58H-18Z", lit(TIMBER, 0, 2), stroke=INK, stroke_width=2.5, stroke_linejoin="round")
        + line("M-21,48H21", BRASS[1], 3)
    )


@picture("Announcement1")
def ship_arrives(width, height):
    clouds = "".join(
        put(m.cloud("#ffffff"), x, y, size, opacity=0.85)
        for x, y, size in ((22, 34, 0.34), (176, 22, 0.3), (150, 96, 0.5), (60, 110, 0.6), (190, 118, 0.6))
    )
    dock = (
        box(-4, 122, 128, 34, 2, lit(TIMBER, 0, 2))
        + line("M-4,123H124", TIMBER[0], 4)
        + "".join(line(f"M{x},126V150", TIMBER[3], 2) for x in range(10, 124, 18))
        + box(112, 92, 7, 34, 2, TIMBER[2])
        + disc(115.5, 90, 6, GOLD[1])
    )
    return news(
        clouds
        + put(airship(), 124, 50, 0.98)
        + dock
        + somebody("Troop105", 26, 128, 62)
        + somebody("Troop103", 62, 130, 66)
        + somebody("Troop106", 94, 130, 50),
        width,
        height,
    )


@picture("Announcement2")
def tower_unveiled(width, height):
    hill = oval(100, 152, 130, 42, down("#a6d76a", "#74b045"))
    cloth = "M70,40Q100,22 130,40L140,112Q130,106 122,114Q112,104 102,114Q92,104 82,114Q70,106 60,112Z"
    tower = (
        box(72, 100, 56, 26, 3, across(STONE[0], STONE[1], STONE[2]), stroke=INK, stroke_width=2.5)
        + path(cloth, INK, stroke=INK, stroke_width=5, stroke_linejoin="round")
        + path(cloth, across(TEAL[1], TEAL[2]))
        + line("M84,42Q78,76 82,108M102,36V108M118,42Q126,76 120,108", TEAL[3], 3, opacity=0.6)
        + line("M76,48Q72,76 68,104", TEAL[0], 4, opacity=0.7)
        + put(m.flat_star(GOLD[1], 50), 101, 72, 0.3)
    )
    rays = "".join(
        polygon([(101, 66), *pair], "#fff6cf", opacity=0.5)
        for pair in (
            [(x1, y1), (x2, y2)]
            for (x1, y1), (x2, y2) in zip(ring_points(12, 190, 101, 66, 0), ring_points(12, 190, 101, 66, 12))
        )
    )
    return news(
        rays
        + hill
        + tower
        + somebody("Hero4", 36, 134, 78)
        + somebody("Troop101", 168, 134, 66)
        + sparks_over(width, 9),
        width,
        height,
    )


@picture("Announcement3")
def winners_cup(width, height):
    curtain = path("M0,0H52Q46,70 8,112H0Z", across(RED[2], RED[1])) + line(
        "M16,0Q14,60 3,104M34,0Q32,60 6,110", RED[3], 3, opacity=0.5
    )
    stage = (
        box(0, 112, width, 40, 0, lit(TIMBER, 0, 2))
        + box(0, 112, width, 4, 0, TIMBER[0])
        + box(66, 96, 68, 24, 4, down(CREAM[0], PARCHMENT[2]), stroke=INK, stroke_width=2.5)
    )
    chance = random.Random(12)
    confetti = "".join(
        put(
            box(-2.5, -1.5, 5, 3, 0.5, chance.choice((GOLD[1], TEAL[1], RED[1], VIOLET[1], "#ffffff"))),
            chance.uniform(8, 192),
            chance.uniform(4, 108),
            1,
            chance.uniform(0, 180),
        )
        for _ in range(54)
    )
    cup = put(line("M0,0", INK, 1) + m.cup(), 100, 59, 0.76)
    return news(
        disc(100, 56, 74, round_light((0, "#fff3c0", 0.95), (1, "#fff3c0", 0)))
        + curtain
        + f'<g transform="translate({width},0) scale(-1,1)">{curtain}</g>'
        + stage
        + cup
        + somebody("Troop102", 34, 136, 66)
        + somebody("Troop104", 168, 136, 66)
        + confetti,
        width,
        height,
        ("#4b3a78", "#8f5fa8"),
    )


def sparks_over(width, seed):
    return put(sparks(seed, 12, "#fffbe0", 70), width / 2, 56)
