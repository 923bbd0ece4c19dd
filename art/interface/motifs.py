"""Things that occur in more than one picture, each about 100 across around its own middle.

None has an outer line: the finished icon gets one, always of the same width.
"""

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
    SHADE,
    STEEL,
    STONE,
    TEAL,
    TIMBER,
    VIOLET,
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
    ring_points,
    rounded,
    round_light,
    slanting,
    star_points,
)


def star(tones=GOLD, roundness=7):
    """Five bevelled points, lit from the upper left."""
    corners = star_points(5, 50, 25)
    shape = rounded(corners, roundness)
    facets = ""
    for i, tip in enumerate(corners):
        if i % 2:
            continue
        facets += polygon([(0, 0), corners[i - 1], tip], tones[1] if i in (0, 8, 6) else tones[2])
        facets += polygon(
            [(0, 0), tip, corners[i + 1]], tones[0] if i == 8 else tones[2] if i in (0, 2, 4) else tones[1]
        )
    return (
        path(shape, tones[2])
        + inside(path(shape), facets)
        + path(shape, down((0, "#ffffff", 0.45), (0.45, "#ffffff", 0), (1, SHADE, 0.12)))
    )


def flat_star(paint, size=50, roundness=6):
    return path(rounded(star_points(5, size, size * 0.5), roundness), paint)


def gem(tones=VIOLET):
    """A cut stone seen from the side: crown, girdle, pavilion."""
    top, girdle, low = -34, -10, 42
    outline = [(-30, top), (30, top), (48, girdle), (0, low), (-48, girdle)]
    return (
        polygon(outline, tones[1])
        + polygon([(-30, top), (-16, girdle), (-48, girdle)], tones[1])
        + polygon([(-30, top), (0, top), (-16, girdle)], tones[0])
        + polygon([(0, top), (16, girdle), (-16, girdle)], "#ffffff", opacity=0.75)
        + polygon([(0, top), (30, top), (16, girdle)], tones[0])
        + polygon([(30, top), (48, girdle), (16, girdle)], tones[2])
        + polygon([(-48, girdle), (-16, girdle), (0, low)], tones[1])
        + polygon([(-16, girdle), (16, girdle), (0, low)], tones[0], opacity=0.8)
        + polygon([(16, girdle), (48, girdle), (0, low)], tones[2])
    )


def crystal(length=70, width=26, tones=GOLD):
    """One upright ore crystal, standing on the origin."""
    half, shoulder = width / 2, -length + width * 0.7
    return (
        polygon([(-half, 0), (-half, shoulder), (-half * 0.2, -length), (-half * 0.15, 0)], tones[0])
        + polygon(
            [(-half * 0.15, 0), (-half * 0.2, -length), (half * 0.45, shoulder * 0.98), (half * 0.45, 0)], tones[1]
        )
        + polygon(
            [(half * 0.45, 0), (half * 0.45, shoulder * 0.98), (-half * 0.2, -length), (half, shoulder), (half, 0)],
            tones[2],
        )
        + line(f"M{-half * 0.2},{-length + 2}L{-half * 0.15},-3", "#ffffff", 1.6, opacity=0.7)
    )


def ore(tones=("#ffef9e", *GOLD[1:])):
    """A tall crystal and smaller ones round it, all leaning their own way: even points would be a crown."""
    rock = path(rounded([(-34, 42), (-30, 26), (-12, 20), (14, 20), (32, 28), (36, 42)], 8), down("#a08470", "#5f4a44"))
    return (
        put(crystal(58, 34, tones), -12, 30, 1, -34)
        + put(crystal(46, 30, tones), 12, 32, 1, 62)
        + put(crystal(84, 38, tones), 2, 32, 1, 13)
        + rock
        + put(crystal(34, 28, tones), 14, 42, 1, 24)
        + put(crystal(28, 26, tones), -14, 42, 1, -22)
    )


def heart(tones=RED):
    shape = "M0,42C-26,22 -48,4 -48,-16C-48,-32 -36,-42 -23,-42C-12,-42 -4,-36 0,-27C4,-36 12,-42 23,-42C36,-42 48,-32 48,-16C48,4 26,22 0,42Z"
    return (
        path(shape, down(tones[1], tones[1], tones[2]))
        + inside(
            path(shape), path("M0,48C-26,28 -48,10 -52,-16L-52,60H60V-20C48,14 24,30 0,36Z", tones[3], opacity=0.35)
        )
        + oval(-24, -24, 13, 9, "#ffffff", opacity=0.75, transform="rotate(-35,-24,-24)")
    )


def bolt(tones=BLUE):
    shape = rounded([(12, -50), (-28, 6), (-4, 6), (-14, 50), (30, -12), (5, -12), (24, -50)], 4)
    return path(shape, down(tones[0], tones[1], tones[2])) + inside(
        path(shape), polygon([(12, -50), (-28, 6), (-18, 6), (20, -50)], "#ffffff", opacity=0.8)
    )


SHIELD = "M0,-48Q22,-38 42,-38V2Q42,32 0,50Q-42,32 -42,2V-38Q-22,-38 0,-48Z"


def shield(tones=BLUE, metal=STEEL):
    inner = "M0,-38Q18,-30 33,-29V1Q33,25 0,39Q-33,25 -33,1V-29Q-18,-30 0,-38Z"
    return (
        path(SHIELD, down(metal[0], metal[1], metal[2]))
        + path(inner, tones[3])
        + path("M0,-35Q17,-28 31,-27V1Q31,24 0,37Q-31,24 -31,1V-27Q-17,-28 0,-35Z", down(tones[1], tones[2]))
        + path("M0,-35V37Q-31,24 -31,1V-27Q-17,-28 0,-35Z", "#ffffff", opacity=0.2)
    )


def sword(length=100):
    """Upright, its point at the top."""
    top, guard = -length / 2, length / 2 - 30
    return (
        polygon([(0, top), (9, top + 14), (8, guard), (0, guard)], STEEL[2])
        + polygon([(0, top), (-9, top + 14), (-8, guard), (0, guard)], STEEL[0])
        + box(-2.5, guard + 4, 5.5, 22, 2, lit(TIMBER, 1, 3))
        + box(-4, guard + 4, 8, 19, 3, lit(TIMBER, 1, 3))
        + box(-19, guard - 4, 38, 9, 4, lit(BRASS, 0, 2))
        + disc(0, guard + 25, 6.5, lit(BRASS, 0, 2))
    )


def hammer():
    """Upright, head at the top."""
    return (
        box(-5, -24, 10, 72, 4, across(TIMBER[0], TIMBER[1], TIMBER[2]))
        + box(-6, 26, 12, 22, 4, TIMBER[3], opacity=0.6)
        + path(
            rounded([(-32, -46), (30, -46), (34, -42), (34, -22), (30, -18), (-32, -18)], 5),
            down(STEEL[1], STEEL[2], STEEL[3]),
        )
        + box(-30, -43, 60, 6, 3, "#ffffff", opacity=0.7)
        + box(-12, -48, 24, 32, 4, lit(BRASS, 0, 2))
    )


def cogwheel(teeth=8, tones=BRASS, hole=16):
    body = "".join(
        put(path(rounded([(-10, -50), (10, -50), (14, -30), (-14, -30)], 4), tones[1]), 0, 0, 1, i * 360 / teeth)
        for i in range(teeth)
    )
    return (
        body
        + disc(0, 0, 38, down(tones[0], tones[1], tones[2]))
        + disc(0, 0, 27, tones[3])
        + disc(0, 1, 25.5, down(tones[2], tones[1]))
        + disc(0, 0, hole, tones[3])
        + disc(0, 1.5, hole - 2, INK)
    )


def clock(face=CREAM, rim=BRASS, hour=(0, -16), minute=(15, 6)):
    ticks = "".join(
        line(f"M{x * 0.84:.1f},{y * 0.84:.1f}L{x:.1f},{y:.1f}", TIMBER[2], 4) for x, y in ring_points(4, 31)
    )
    return (
        disc(0, 0, 46, lit(rim, 0, 2))
        + disc(0, 0, 37, rim[3])
        + disc(0, 1, 35.5, down("#ffffff", face[1]))
        + ticks
        + line(f"M0,0L{hour[0]},{hour[1]}", INK, 7)
        + line(f"M0,0L{minute[0]},{minute[1]}", RED[2], 6)
        + disc(0, 0, 5, INK)
    )


def arrow_up(tones=GREEN):
    shape = rounded([(0, -48), (44, -2), (20, -2), (20, 46), (-20, 46), (-20, -2), (-44, -2)], 8)
    return (
        path(shape, down(tones[0], tones[1], tones[2]))
        + line("M-31,-9L0,-41L31,-9", "#ffffff", 5, opacity=0.6)
        + line("M-14,4V40", "#ffffff", 4, opacity=0.35)
    )


def green_plus():
    return (
        line("M0,-24V24M-24,0H24", INK, 32)
        + line("M0,-24V24M-24,0H24", GREEN[2], 20)
        + line("M0,-25V21M-24,-2H24", GREEN[1], 15)
    )


def cross(tones=RED, width=26):
    shape = "M-32,-32L32,32M32,-32L-32,32"
    return (
        line(shape, tones[2], width)
        + put(line(shape, tones[1], width - 6), 0, -3)
        + line("M-34,-37L-22,-25M34,-37L22,-25", "#ffffff", 5, opacity=0.6)
    )


def tick(tones=GREEN, width=24):
    shape = "M-34,2L-10,28L36,-26"
    return line(shape, tones[2], width) + put(line(shape, tones[1], width - 6), 0, -3)


def target():
    return (
        disc(0, 0, 46, down(WHITE[1], STONE[0]))
        + disc(0, 0, 36, RED[1])
        + disc(0, 0, 24, "#ffffff")
        + disc(0, 0, 12, RED[1])
    )


def flask(liquid=VIOLET):
    bulb = disc(0, 14, 32, down("#f2fbff", "#b9dbe8"))
    return (
        box(-10, -46, 20, 40, 4, across("#ffffff", "#bcdbe6"))
        + bulb
        + inside(
            disc(0, 14, 27),
            path("M-40,8Q-14,0 0,8T40,8V60H-40Z", down(liquid[0], liquid[1], liquid[2]))
            + disc(-9, 22, 4, "#ffffff", opacity=0.7)
            + disc(7, 28, 5.5, "#ffffff", opacity=0.45)
            + disc(10, 13, 3, "#ffffff", opacity=0.7),
        )
        + box(-14, -50, 28, 10, 4, lit(BRASS, 0, 2))
        + line("M-22,6Q-20,-6 -11,-11", "#ffffff", 5, opacity=0.9)
    )


def roof(width, height, tones=("#8db7e4", "#5b8cc6", "#3f689e", "#294a78")):
    half = width / 2
    return (
        polygon([(-half, 0), (0, -height), (half, 0)], tones[1])
        + polygon([(0, -height), (half, 0), (half * 0.1, 0)], tones[2])
        + line(
            f"M{-half * 0.62},{-height * 0.33}H{half * 0.62}M{-half * 0.3},{-height * 0.66}H{half * 0.3}",
            tones[3],
            2,
            opacity=0.5,
        )
    )


def house(roof_tones=("#8db7e4", "#5b8cc6", "#3f689e", "#294a78")):
    return (
        box(-30, -4, 60, 44, 2, down(PARCHMENT[0], PARCHMENT[2]))
        + box(8, -4, 22, 44, 2, TIMBER[2], opacity=0.2)
        + box(-9, 12, 18, 28, 3, TIMBER[2])
        + box(-24, 8, 10, 11, 1, GOLD[1])
        + box(14, 8, 10, 11, 1, GOLD[1])
        + put(roof(88, 44, roof_tones), 0, 0)
    )


def clock_tower():
    return (
        box(-20, -14, 40, 60, 2, down(PARCHMENT[0], PARCHMENT[2]))
        + box(6, -14, 14, 60, 0, TIMBER[2], opacity=0.22)
        + box(-23, -14, 7, 60, 1, TIMBER[2])
        + box(16, -14, 7, 60, 1, TIMBER[2])
        + disc(0, 2, 14, BRASS[2])
        + disc(0, 2, 11, "#ffffff")
        + line("M0,2V-5M0,2L5,5", INK, 3)
        + box(-7, 26, 14, 20, 3, TIMBER[3])
        + put(roof(66, 40), 0, -12)
        + line("M0,-52V-60", BRASS[2], 3)
    )


def helmet(tones=STEEL):
    return (
        path(
            "M-34,34V-6Q-34,-42 0,-42Q34,-42 34,-6V34Q26,40 14,40V12Q14,6 8,6H-8Q-14,6 -14,12V40Q-26,40 -34,34Z",
            down(tones[0], tones[1], tones[2]),
        )
        + box(-22, -8, 44, 8, 3, INK)
        + line("M0,-42V-12", BRASS[2], 8)
        + path("M-4,-40Q-2,-62 24,-58Q12,-50 14,-36Q6,-44 -4,-40Z", lit(RED, 1, 2))
    )


def crate():
    return (
        path(rounded([(-42, -24), (42, -24), (42, 42), (-42, 42)], 5), lit(TIMBER, 0, 2))
        + line("M-42,-2H42M-42,20H42", TIMBER[3], 3)
        + line("M-33,-20V38M33,-20V38", TIMBER[0], 7)
        + path(rounded([(-48, -42), (48, -42), (48, -20), (-48, -20)], 6), lit(TEAL, 0, 2))
        + line("M-40,-36H38", "#ffffff", 4, opacity=0.6)
        + line("M-44,6Q-56,12 -44,22M44,6Q56,12 44,22", PARCHMENT[2], 5)
        + box(-9, -30, 18, 18, 4, lit(BRASS, 0, 2))
    )


def barrel():
    return (
        path("M-32,-26Q-42,8 -32,40Q0,50 32,40Q42,8 32,-26Z", across(TIMBER[1], TIMBER[0], TIMBER[2]))
        + line("M-37,-6Q0,4 37,-6M-36,24Q0,34 36,24", BRASS[2], 7)
        + line("M-37,-8Q0,2 37,-8", BRASS[0], 2)
        + line("M-13,-20V42M13,-20V42", TIMBER[3], 2, opacity=0.6)
        + put(crystal(40, 20), -17, -20, 1, -18)
        + put(crystal(46, 22), 2, -20, 1, 3)
        + put(crystal(36, 20), 20, -20, 1, 24)
        + oval(0, -22, 33, 9, down(GOLD[1], GOLD[2]))
        + oval(-8, -23, 10, 3, GOLD[0])
    )


def cup(tones=GOLD):
    handles = line("M-26,-28Q-50,-30 -44,-8Q-40,6 -20,8M26,-28Q50,-30 44,-8Q40,6 20,8", tones[2], 9)
    return (
        handles
        + path("M-30,-42H30Q30,8 6,16V28H-6V16Q-30,8 -30,-42Z", across(tones[0], tones[1], tones[2]))
        + path(rounded([(-22, 44), (-16, 26), (16, 26), (22, 44)], 5), across(tones[1], tones[2]))
        + box(-33, -47, 66, 10, 5, tones[0])
        + put(flat_star("#ffffff", 15, 3), 0, -15)
    )


def medal():
    return (
        polygon([(-24, -50), (2, -50), (12, -8), (-8, -4)], TEAL[1])
        + polygon([(24, -50), (0, -50), (-12, -8), (8, -4)], TEAL[2])
        + disc(0, 18, 31, lit(GOLD, 0, 2))
        + disc(0, 18, 24, GOLD[3])
        + disc(0, 19, 22.5, down(GOLD[2], GOLD[1]))
        + put(flat_star(GOLD[0], 18, 4), 0, 18)
    )


def boot(tones=GREEN):
    wing = "".join(
        path(
            f"M{-8 - 2 * i},{-14 + 9 * i}Q{-32},{-40 + 14 * i} {-50 + 7 * i},{-36 + 15 * i}Q{-40},{-16 + 10 * i} {-8},{-4 + 9 * i}Z",
            ("#ffffff", "#e8f1f6", "#cfdfe8")[i],
        )
        for i in range(3)
    )
    return (
        path("M-10,-44H20V4Q44,8 48,28V38H-12Q-16,10 -10,-44Z", down(tones[1], tones[2]))
        + box(-14, 34, 64, 10, 4, tones[3])
        + box(-14, -48, 38, 12, 5, lit(BRASS, 0, 2))
        + line("M28,12Q38,16 40,26", "#ffffff", 4, opacity=0.6)
        + wing
    )


def spark(tones=GOLD):
    shape = "M0,-50Q6,-8 50,0Q6,8 0,50Q-6,8 -50,0Q-6,-8 0,-50Z"
    return path(shape, round_light("#ffffff", tones[1], tones[2]))


def envelope():
    return (
        path(rounded([(-46, -30), (46, -30), (46, 34), (-46, 34)], 6), down(CREAM[0], PARCHMENT[2]))
        + line("M-42,30L-10,2M42,30L10,2", PARCHMENT[3], 3)
        + path("M-45,-28L0,12L45,-28Q40,-32 0,-31Q-40,-32 -45,-28Z", PARCHMENT[1])
        + line("M-43,-26L0,12L43,-26", PARCHMENT[3], 3.5)
        + disc(0, 12, 17, lit(RED, 1, 3))
        + put(line("M0,-11V3M0,3V10", "#ffe3d6", 3) + line("M-5,4H5", "#ffe3d6", 3), 0, 12, 1.1, 35)
    )


def plan():
    """A rolled building plan, lying from the lower left to the upper right."""
    return (
        box(-48, -15, 96, 30, 10, down(CREAM[0], BLUE[0], "#8cc4e6"))
        + oval(46, 0, 7, 15, PARCHMENT[2])
        + oval(46, 0, 3.5, 8, BLUE[2])
        + box(-10, -16, 14, 32, 2, lit(RED, 1, 2))
    )


def flame(tones=(GOLD[0], GOLD[1], ORANGE[1], RED[1])):
    return (
        path(
            "M0,-50Q10,-26 26,-14Q40,2 34,24Q26,46 0,46Q-26,46 -34,24Q-38,6 -24,-10Q-20,2 -12,4Q-14,-26 0,-50Z",
            down(tones[2], tones[3]),
        )
        + path(
            "M2,-22Q6,-6 18,4Q26,18 20,30Q14,42 0,42Q-16,42 -20,28Q-20,14 -10,8Q-8,14 -3,14Q-6,-6 2,-22Z",
            down(tones[1], tones[2]),
        )
        + path("M2,8Q12,20 10,30Q8,40 0,40Q-10,38 -9,28Q-4,24 2,8Z", tones[0])
    )


def speech_bubble():
    return path(
        "M-30,-38H30Q46,-38 46,-22V4Q46,20 30,20H6L-16,42V20H-30Q-46,20 -46,4V-22Q-46,-38 -30,-38Z",
        down("#ffffff", CREAM[1], CREAM[2]),
    )


def tower():
    return (
        path("M-24,-8H24L29,46H-29Z", across(PARCHMENT[0], PARCHMENT[1], PARCHMENT[3]))
        + box(-7, 22, 14, 24, 6, TIMBER[3])
        + line("M-25,6H-8M4,6H25M-27,20H-14M14,20H27", TIMBER[1], 2.5, opacity=0.5)
        + path("M-32,-30H-18V-22H-7V-30H7V-22H18V-30H32V-4H-32Z", down(PARCHMENT[0], PARCHMENT[1], PARCHMENT[3]))
        + box(-32, -8, 64, 5, 0, BRASS[2])
    )


def notebook():
    return (
        path(
            "M0,-28Q-24,-40 -48,-32V30Q-24,24 0,34Q24,24 48,30V-32Q24,-40 0,-28Z", "#8a5a38", transform="translate(0,5)"
        )
        + path("M0,-28Q-24,-40 -46,-32V28Q-24,22 0,32Z", slanting("#ffffff", PARCHMENT[1]))
        + path("M0,-28Q24,-40 46,-32V28Q24,22 0,32Z", slanting(PARCHMENT[0], PARCHMENT[2]))
        + line("M0,-27V32", PARCHMENT[3], 3)
        + line("M-37,-18Q-22,-22 -10,-16M-37,-4Q-22,-8 -10,-2M-37,10Q-22,6 -10,12", PARCHMENT[3], 4)
    )


def door():
    return (
        path("M-34,46V-16Q-34,-48 0,-48Q34,-48 34,-16V46Z", lit(STONE, 0, 2))
        + path(
            "M-25,46V-14Q-25,-39 0,-39Q25,-39 25,-14V46Z",
            round_light("#ffffff", GOLD[0], GOLD[1], ORANGE[1], y=0.6, reach=0.7),
        )
        + polygon([(-25, 46), (-25, -14), (-24, -23), (-6, -16), (-6, 46)], TIMBER[2])
        + polygon([(-25, 46), (-25, -14), (-24, -23), (-18, -20), (-18, 46)], TIMBER[1])
        + disc(-10, 18, 3, BRASS[1])
        + path("M-25,46L-44,54H36L25,46Z", GOLD[1], opacity=0.8)
    )


def dummy():
    """A straw dummy on its pole."""
    return (
        line("M0,10V48M-16,48H16", TIMBER[2], 7)
        + line("M-34,-8H34", TIMBER[1], 8)
        + path(rounded([(-17, -14), (17, -14), (14, 26), (-14, 26)], 7), down(GOLD[1], "#dba43a"))
        + line("M-15,4H15", TIMBER[2], 5)
        + line("M-8,-10V0M2,-10V0M9,-10V0M-8,10V22M2,10V22M9,10V22", GOLD[3], 2, opacity=0.6)
        + disc(0, -30, 17, down(GOLD[0], "#e4b24a"))
        + line("M-9,-34L-3,-28M-3,-34L-9,-28M3,-34L9,-28M9,-34L3,-28", TIMBER[3], 3)
        + line("M-34,-8L-42,-14M-34,-8L-43,-6M34,-8L42,-14M34,-8L43,-6", GOLD[1], 3.5)
    )


def dome():
    return (
        box(-40, 8, 80, 36, 2, down(PARCHMENT[0], PARCHMENT[2]))
        + path("M-40,10Q-40,-36 0,-36Q40,-36 40,10Z", down(TEAL[0], TEAL[1], TEAL[2]))
        + line("M-20,8Q-20,-26 0,-35M20,8Q20,-26 0,-35M0,8V-35", BRASS[1], 3)
        + box(-44, 4, 88, 8, 3, lit(BRASS, 0, 2))
        + "".join(box(x, 14, 7, 28, 2, WHITE[2]) for x in (-36, -20, 13, 29))
        + box(-8, 18, 16, 26, 7, TIMBER[3])
        + box(-46, 42, 92, 7, 2, STONE[1])
        + line("M0,-36V-48", BRASS[2], 4)
        + disc(0, -49, 5, BRASS[1])
    )


def curved_arrows(tones=TEAL):
    """Two arrows chasing each other around the middle, seen from slightly above."""
    one = path(
        "M-44,2Q-42,-20 0,-22Q22,-22 34,-13L40,-22L46,4L20,2L27,-5Q16,-12 0,-12Q-32,-11 -33,4Z",
        down(tones[0], tones[1], tones[2]),
    )
    return one + put(one, 0, 6, 1, 180)


def eye(tones=BLUE):
    return (
        path("M-44,0Q0,-46 44,0Q0,42 -44,0Z", "#ffffff")
        + disc(0, -2, 18, tones[2])
        + disc(0, -2, 9, INK)
        + disc(-6, -9, 5, "#ffffff")
    )


def cloud(paint="#ffffff"):
    return disc(-26, 8, 22, paint) + disc(4, -8, 29, paint) + disc(32, 10, 19, paint) + box(-44, 6, 92, 24, 12, paint)
