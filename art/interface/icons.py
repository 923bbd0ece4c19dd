"""The small pictures: what a button does, what a number counts. They have to read at 24 pixels."""
import math

import motifs as m
from gallery import picture
from kit import (
    BLUE,
    BRASS,
    GOLD,
    GREEN,
    INK,
    ORANGE,
    PARCHMENT,
    RED,
    SHADE,
    STEEL,
    STONE,
    TEAL,
    TIMBER,
    WHITE,
    across,
    box,
    disc,
    down,
    inside,
    line,
    lit,
    oval,
    path,
    polygon,
    put,
    rounded,
    round_light,
    soft,
    star_points,
)

LINE, DROP = 2.0, 1.0  # the outline of every icon, and its shadow, in sd pixels


def fit(drawing, width, height, size=0.92, dx=0, dy=0, turn=0):
    """Puts a motif (100 across) into the middle, as large as its canvas allows beside the outline."""
    room = min(width, height) - 2 * LINE - DROP
    return put(drawing, width / 2 + dx, height / 2 - DROP / 2 + dy, room * size / 92, turn)


def simple(name, drawing, size=0.92, dx=0, dy=0, turn=0, outline=LINE, shadow=DROP):
    picture(name, outline=outline, shadow=shadow)(lambda width, height: fit(drawing, width, height, size, dx, dy, turn))


# ---- Counters and values --------------------------------------------------------------------------------

simple("MFDiamond", m.gem() + put(m.spark(WHITE), 32, -32, 0.4), 0.95, dy=0.5)
simple("Ore", m.ore(), 0.88)
simple("MFFame", m.cup(), 0.92)
simple("Time", m.clock(), 0.98)
simple("Supply", m.crate(), 0.86)
simple("Health", m.heart(), 1.0)
simple("HealthRegen", m.heart() + put(m.green_plus(), 30, 26, 0.58), 0.92, dx=-1, dy=-1)
simple(
    "Damage",
    put(m.spark(RED), 25, -26, 0.7) + put(f'<g transform="scale(1.5,1)">{m.sword(118)}</g>', -2, 2, turn=43),
    0.84,
)
simple("Energy", m.bolt(), 1.22)
simple("EnergyRegen", put(m.bolt(), -8, 0, 1.0) + put(m.green_plus(), 24, 24, 0.58), 1.04, dx=-1)
simple("Taunt", m.shield(ORANGE, BRASS) + put(m.eye(), 0, -2, 0.66), 0.9)
simple("Speed", put(m.boot(), 8, 0, 0.95) + line("M-50,14H-26M-46,30H-22", WHITE[1], 7), 0.96)
simple(
    "SpecialAbility", put(m.spark(), -6, 5, 0.92) + put(m.spark(), 33, -31, 0.42) + put(m.spark(), 34, 33, 0.3), 0.92
)
simple("ResourceCapacity", m.barrel(), 0.82, dy=2)
simple("ResourceProtection", m.shield() + put(m.crystal(54, 28), 0, 28, 1, 6), 0.9)
simple(
    "MFProtection",
    m.shield()
    + put(m.house(), 0, 6, 0.56)
    + path("M-27,12Q-27,-26 0,-26Q27,-26 27,12", WHITE[0], opacity=0.3)
    + line("M-27,12Q-27,-26 0,-26Q27,-26 27,12", WHITE[0], 3.4),
    0.98,
)


@picture("Range", outline=LINE, shadow=DROP)
def reach(width, height):
    rings = (
        disc(-5, 5, 38, "none", stroke=WHITE[1], stroke_width=9)
        + disc(-5, 5, 19, "none", stroke=WHITE[1], stroke_width=8)
        + disc(-5, 5, 6, GOLD[1])
    )
    arrow = line("M8,-8L30,-30", GOLD[1], 9) + polygon([(42, -42), (40, -14), (14, -40)], GOLD[1])
    return fit(
        rings + put(line("M8,-8L30,-30", INK, 20) + polygon([(48, -48), (46, -4), (4, -46)], INK)) + arrow,
        width,
        height,
        0.88,
    )


@picture("PlayerLevel")
def level_disc(width, height):
    middle = width / 2
    return (
        disc(middle, middle + 1, 30, SHADE, opacity=0.4)
        + disc(middle, middle - 0.5, 30, INK)
        + disc(middle, middle - 0.5, 28, lit(BRASS, 0, 2))
        + disc(middle, middle - 0.5, 23.5, BLUE[3])
        + disc(middle, middle, 22, down("#58a9e8", "#2b69b4"))
        + inside(disc(middle, middle, 22), oval(middle, middle - 15, 20, 12, "#ffffff", opacity=0.25))
    )


# ---- Stars ----------------------------------------------------------------------------------------------

EMPTY = ("#6d6a78", "#57545f", "#46434f", "#2f2c37")

simple("StarYellow", m.star(), 0.92, dy=1.5)
simple("StarRed", m.star(RED), 0.92, dy=1.5)


@picture("StarEmpty", outline=LINE, shadow=DROP)
def star_socket(width, height):
    """The pale edge keeps it from sinking into dark trees."""
    return fit(
        m.flat_star(down("#d9d5e6", "#a5a0b8"), 50, 7) + m.flat_star(down("#36323f", "#55515f"), 39, 5),
        width,
        height,
        0.92,
        dy=1.5,
    )


@picture("VictoryStar", outline=3, shadow=3)
def victory_star(width, height):
    gem = disc(0, 0, 13, GOLD[3]) + disc(0, 0, 11, down(BLUE[0], BLUE[1], BLUE[2])) + oval(-3, -5, 4.5, 3, "#ffffff")
    inner = path(rounded(star_points(5, 38, 19), 4), "none", stroke="#ffffff", stroke_width=1.6, opacity=0.65)
    return fit(m.star(roundness=6) + inner + gem, width, height, 0.93, dy=5)


@picture("VictoryRays")
def victory_rays(width, height):
    """Rays of two widths round a soft glow; the program turns them slowly."""
    middle = width / 2
    rays = ""
    for i in range(16):
        turn, half = math.tau * i / 16, 0.11 if i % 2 else 0.065
        rays += f"M{middle},{middle}" + "".join(
            f"L{middle + middle * math.cos(turn + side):.1f},{middle + middle * math.sin(turn + side):.1f}"
            for side in (-half, half)
        )
    fade = round_light((0, "#fff6c8", 0.95), (0.45, "#ffdb6b", 0.5), (1, "#ffc93f", 0))
    return soft(path(rays + "Z", fade), 1) + disc(middle, middle, middle * 0.6, fade)


@picture("VictoryStarEmpty", outline=3, shadow=3)
def victory_socket(width, height):
    rim = m.flat_star(down(BRASS[1], BRASS[2], BRASS[3]), 50, 6) + m.flat_star("#1b1722", 45.5, 5.4)
    return fit(rim + m.flat_star(down("#211d2b", "#494456"), 44, 5), width, height, 0.93, dy=5)


@picture("TitleStar", outline=LINE, shadow=DROP)
def title_star(width, height):
    leaf = "".join(
        put(path("M0,0Q9,-9 0,-20Q-9,-9 0,0Z", lit(GREEN, 1, 2)), x, y, 1, turn)
        for x, y, turn in ((-20, 44, -75), (-34, 36, -45), (-43, 22, -18))
    )
    return fit(
        leaf
        + f'<g transform="scale(-1,1)">{leaf}</g>'
        + m.star(STEEL, 6)
        + put(m.flat_star(BLUE[3], 31, 4))
        + put(m.star(BLUE, 4), 0, 0, 0.56),
        width,
        height,
        0.9,
        dy=1,
    )


# ---- HUD buttons ----------------------------------------------------------------------------------------

simple(
    "MFStore", put(m.plan(), 0, 4, 1.05, -40) + put(line("M0,-20V48", INK, 17) + m.hammer(), -2, 2, 1.0, -42), 0.9, dy=1
)
simple(
    "MFWar",
    put(m.sword(118), 0, 0, 0.92, 45)
    + put(m.sword(118), 0, 0, 0.92, -45)
    + put(
        disc(0, 0, 31, INK)
        + disc(0, 0, 28, lit(BRASS, 0, 2))
        + disc(0, 0, 21.5, RED[3])
        + disc(0, 0, 20, lit(RED, 1, 2))
        + put(m.flame(), 0, -1, 0.36),
        0,
        6,
    ),
    0.92,
)
simple(
    "MFSettings",
    m.cogwheel()
    + put(
        box(-5, -50, 10, 34, 5, lit(RED, 1, 2))
        + box(-2.5, -18, 5, 50, 1, STEEL[1])
        + path("M-5,30H5L3,42H-3Z", STEEL[2]),
        3,
        4,
        0.9,
        45,
    ),
    0.87,
)
simple("MFAchievement", m.medal(), 0.87, dy=0.5)
simple("MFBattleReport", m.envelope(), 0.95)


@picture("MFLeaderboard", outline=LINE, shadow=DROP)
def podium(width, height):
    steps = (
        box(-48, 12, 32, 34, 3, down(STEEL[1], STEEL[2]))
        + box(16, 20, 32, 26, 3, down("#f0b27a", "#b4693a"))
        + box(-17, -6, 34, 52, 3, down(GOLD[0], GOLD[1], GOLD[2]))
    )
    numbers = line("M0,10V32M-5,13L0,9", TIMBER[3], 6)
    return fit(steps + numbers + put(m.star(), 0, -28, 0.48), width, height, 0.87, dy=1)


@picture("TutorialArrow", outline=2.5, shadow=2)
def tutorial_arrow(width, height):
    shape = rounded([(-13, -30), (13, -30), (13, -2), (25, -2), (0, 28), (-25, -2), (-13, -2)], 6)
    return put(
        path(shape, across(GOLD[0], GOLD[1], GOLD[2]))
        + line("M-7.5,-23V0", "#ffffff", 4, opacity=0.8)
        + line("M10,1.5H17.5L2,20", GOLD[3], 2, opacity=0.35),
        width / 2,
        height / 2,
    )


# ---- Buttons around the selected building ----------------------------------------------------------------

simple("Info", m.notebook() + put(line("M0,-6V14", BLUE[2], 12) + disc(0, -21, 7.5, BLUE[2]), 24, 2, 0.95), 1.02)
simple(
    "Up",
    put(m.arrow_up(), 0, -10, 0.86)
    + box(-42, 32, 84, 16, 3, lit(STONE, 0, 2))
    + line("M-14,33V47M14,33V47", STONE[3], 3),
    0.95,
)
simple("Enter", m.door(), 0.86, dy=-1)
simple(
    "finish",
    put(
        "".join(
            path(
                "M0,0Q-10,-22 -34,-24Q-30,-12 -22,-8Q-34,-8 -30,2Q-24,10 0,10Z",
                down("#ffffff", "#cfe0ea"),
                transform=f"translate({x},-10) scale({s},1)",
            )
            for x, s in ((-28, 1), (28, -1))
        )
    )
    + box(-6, -52, 12, 14, 3, lit(BRASS, 0, 2))
    + put(m.clock(hour=(0, -18), minute=(12, 10)), 0, 4, 0.92)
    + put(line("M-34,2L-10,28L36,-26", INK, 38) + m.tick(), 30, 30, 0.46),
    0.79,
    dy=2,
)
simple(
    "Cancel",
    put(m.hammer(), 0, 0, 0.95, -50) + line("M-28,-28L28,28M28,-28L-28,28", INK, 34) + put(m.cross(), 0, 0, 0.88),
    0.92,
)
simple(
    "HeadquartersEnter",
    put(m.clock_tower(), -10, 4, 0.92)
    + put(
        path("M-38,-12H38L48,10H-48Z", INK)
        + path("M-34,-9H34L42,7H-42Z", lit(PARCHMENT, 0, 2))
        + line("M-24,2L-6,-4L8,2L26,-5", RED[1], 3.6)
        + box(-46, 8, 92, 8, 2, TIMBER[1])
        + line("M-36,16V32M36,16V32", TIMBER[2], 8),
        14,
        26,
        0.74,
    ),
    0.84,
    dy=0.5,
)
simple(
    "HallOfHeroesEnter",
    put(m.dome(), -10, 2, 0.92)
    + put(path("M-39,39V-6Q-39,-47 0,-47Q39,-47 39,-6V39Z", INK) + m.helmet(), 28, 22, 0.68),
    0.92,
)
simple(
    "TroopAcademyEnter",
    put(m.target(), 20, -10, 0.72) + put(m.dummy(), -8, 4, 0.94) + put(m.sword(), 32, 18, 0.62, 30),
    0.87,
    dy=-1.5,
)
simple(
    "VarnLabEnter",
    put(m.flask(), 0, -4, 0.96) + path("M-40,46Q-40,28 -30,26L-24,36H24L30,26Q40,28 40,46Z", lit(BRASS, 0, 2)),
    0.87,
    dy=1,
)
simple(
    "ChangeTowerEnter", put(m.tower(), 0, 8, 0.88) + put(line("M0,0", INK, 1) + m.curved_arrows(), 0, -22, 1.04), 0.94
)


# ---- Plain signs ----------------------------------------------------------------------------------------

simple("Chat", m.speech_bubble() + "".join(disc(x, -8, 6.5, TEAL[2]) for x in (-22, 0, 22)), 1.02, dy=0.5)


@picture("UpgradeWhite", outline=1.5)
def white_arrow(width, height):
    return put(
        path(rounded([(0, -10), (10, 1), (4.5, 1), (4.5, 5), (-4.5, 5), (-4.5, 1), (-10, 1)], 1.5), "#ffffff")
        + box(-6, 7, 12, 3.4, 1.5, "#ffffff"),
        13,
        13,
    )


@picture("SpeedUp", outline=1.5)
def two_chevrons(width, height):
    return line("M6,7L12.5,14L6,21M14,7L20.5,14L14,21", "#ffffff", 4)


BROWN = down("#a8693a", "#6d3f22")


@picture("Music")
def notes(width, height):
    return (
        oval(10, 31, 6.5, 5, BROWN, transform="rotate(-20,10,31)")
        + oval(29, 27, 6.5, 5, BROWN, transform="rotate(-20,29,27)")
        + path("M13,30V9L35,4V26H32V13L16,16.6V30Z", BROWN)
    )


@picture("Sound")
def loudspeaker(width, height):
    return path(rounded([(4, 15), (11, 15), (21, 6), (21, 34), (11, 25), (4, 25)], 2.5), BROWN) + line(
        "M26,14Q30,20 26,26M31,9Q38,20 31,31", "#8a5430", 3.4
    )


@picture("FireworkParticle")
def soft_dot(width, height):
    return disc(
        8, 8, 8, round_light((0, "#ffffff", 1), (0.25, "#ffffff", 0.95), (0.6, "#ffffff", 0.35), (1, "#ffffff", 0))
    )


@picture("WhiteCloud")
def curtain_cloud(width, height):
    """Billows with a lit crest on their outer side, all around: the curtain shows some of them upside down. It is
    low on the lower left, where the hero's face looks over it."""
    middle = 80, 51
    outer = ((33, 51, 14), (50, 42, 20), (76, 34, 22), (106, 39, 21), (127, 53, 18), (52, 53, 16), (78, 60, 17), (106, 62, 18))
    inner = ((50, 51, 12), (66, 47, 17), (91, 46, 18), (109, 54, 14), (66, 56, 12), (90, 58, 13))
    cloud = "".join(disc(x, y, r, "#b2b2cc") for x, y, r in outer)
    for x, y, r in outer + inner:
        away = math.hypot(x - middle[0], y - middle[1])
        crest = {axis: 0.5 + 0.3 * (at - centre) / away for axis, at, centre in zip("xy", (x, y), middle)}
        cloud += disc(x, y, r, round_light((0, "#ffffff", 1), (0.35, "#ffffff", 0.9), (1, "#e4e4f0", 0), reach=0.78, **crest))
    calm = disc(*middle, 26, round_light((0, "#ffffff", 0.9), (0.5, "#ffffff", 0.6), (1, "#ffffff", 0)))
    return soft(cloud + calm, 0.7)
