"""Buttons, switches, slots and bars: everything one can press or fill."""
from gallery import picture
from kit import (
    BLUE,
    BRASS,
    CREAM,
    GREEN,
    INK,
    ORANGE,
    PARCHMENT,
    SHADE,
    SLATE,
    VIOLET,
    box,
    disc,
    down,
    inside,
    line,
    lit,
    path,
    polygon,
    put,
)


def frame(x, y, width, height, radius, thickness, paint, **more):
    """A hollow rounded box, its outer edge as given."""
    inner = max(0, radius - thickness)

    def outline(x, y, width, height, r):
        return (
            f"M{x + r},{y}H{x + width - r}A{r},{r} 0 0 1 {x + width},{y + r}V{y + height - r}"
            f"A{r},{r} 0 0 1 {x + width - r},{y + height}H{x + r}A{r},{r} 0 0 1 {x},{y + height - r}"
            f"V{y + r}A{r},{r} 0 0 1 {x + r},{y}Z"
        )

    t = thickness
    return path(
        outline(x, y, width, height, radius) + outline(x + t, y + t, width - 2 * t, height - 2 * t, inner),
        paint,
        fill_rule="evenodd",
        **more,
    )


def nested(x, y, width, height, radius, *rings):
    """Rounded boxes one in the other: each paint with the width that stays visible of it."""
    drawing, inset = "", 0
    for thickness, paint in rings:
        drawing += box(x + inset, y + inset, width - 2 * inset, height - 2 * inset, max(0, radius - inset), paint)
        inset += thickness
    return drawing


# ---- Text buttons: a tinted body, and a rim laid over it ------------------------------------------------


def button_body(width, height, radius, lip):
    """White, so that the theme can tint it. The darker lip below makes it look thick enough to press."""
    return box(0, 0, width, height, radius, "#b9b9b9") + box(
        0, 0, width, height - lip, radius, down("#ffffff", (0.5, "#ececec"), (0.52, "#dcdcdc"), "#d2d2d2")
    )


def button_rim(width, height, radius, shine):
    return (
        frame(0, 0, width, height, radius, 2, INK)
        + frame(
            2,
            2,
            width - 4,
            height - 4,
            radius - 2,
            1.5,
            down((0, "#ffffff", 0.85), (0.5, "#ffffff", 0.3), (1, "#ffffff", 0.08)),
        )
        + box(radius - 3, 5, width - 2 * radius + 6, shine, shine / 2, "#ffffff", opacity=0.5)
    )


@picture("LargeButtonBg")
def large_button_body(width, height):
    return button_body(width, height, 13, 6)


@picture("LargeButtonFg")
def large_button_rim(width, height):
    return button_rim(width, height, 14, 4)


@picture("MediumButtonBg")
def medium_button_body(width, height):
    return button_body(width, height, 10, 4)


@picture("MediumButtonFg")
def medium_button_rim(width, height):
    return button_rim(width, height, 11, 3)


# ---- Slots of the battle bar ----------------------------------------------------------------------------


@picture("AbilityButtonBg")
def slot_frame(width, height):
    rivets = "".join(
        disc(x, y, 1.8, "#c2c2c2") + disc(x, y - 0.5, 1.1, "#ffffff") for x in (6, width - 6) for y in (6, height - 6)
    )
    return (
        frame(0, 0, width, height, 10, 7, "#b4b4b4")
        + frame(1, 1, width - 2, height - 2, 9, 5, down("#ffffff", "#dadada"))
        + frame(2, 2, width - 4, height - 4, 8, 1, "#ffffff")
        + rivets
    )


@picture("AbilityButtonFg")
def slot_plate(width, height):
    return box(0, 0, width, height, 5, SLATE[3]) + box(
        1, 1, width - 2, height - 2, 4, down("#344056", (0.5, "#46556e"), "#344056")
    )


@picture("AbilityButtonCorner")
def slot_corners(width, height):
    arm = "M2,30V12Q2,2 12,2H30L26,8H14Q8,8 8,14V26Z"
    corner = (
        path(arm, INK, stroke=INK, stroke_width=3, stroke_linejoin="round")
        + path(arm, lit(BRASS, 0, 1))
        + line("M4.5,25V13Q4.5,4.5 13,4.5H25", "#ffffff", 1.2, opacity=0.8)
    )
    return (
        corner
        + f'<g transform="translate({width},0) scale(-1,1)">{corner}</g>'
        + f'<g transform="translate(0,{height}) scale(1,-1)">{corner}</g>'
        + f'<g transform="translate({width},{height}) scale(-1,-1)">{corner}</g>'
    )


@picture("ButtonBlackLight")
def charging_plate(width, height):
    return box(0, 0, width, height, 8, SHADE, opacity=0.62)


@picture("EnergyCostBg")
def energy_badge(width, height):
    return nested(0, 0, width, height, 5, (1, "#16223c"), (1, "#8fc0ee"), (0, down("#2f5b9a", "#1d3768")))


# ---- Square buttons of the HUD --------------------------------------------------------------------------


def square_frame(x, y, width, height, radius, metal):
    """A thick bevelled frame; what it holds is laid inside its 9 pixels."""
    return box(x, y + 3, width, height - 3, radius, SHADE, opacity=0.4) + nested(
        x,
        y,
        width,
        height - 3,
        radius,
        (2, INK),
        (1.5, metal[0]),
        (4, down(metal[1], metal[2])),
        (1.5, metal[3]),
        (0, INK),
    )


@picture("MFBigEmptyButtonBg")
def big_button_frame(width, height):
    well = nested(9, 9, width - 18, height - 21, 12, (0, down("#141b2b", "#2a3750")))
    bolts = "".join(put(bolt(2.6), x, y) for x in (7, width - 7) for y in (7, height - 10))
    return square_frame(0, 0, width, height, 20, BRASS) + well + bolts


def bolt(radius):
    return disc(0, 0.6, radius, BRASS[3]) + disc(0, 0, radius * 0.8, BRASS[0])


@picture("MFBigBlueButtonBg")
def big_button_liquid(width, height):
    well = box(9, 9, width - 18, height - 21, 12, down(BLUE[1], (0.5, "#2f97e2"), BLUE[2]))
    return (
        well
        + box(12, 11, width - 24, 34, 10, down((0, "#ffffff", 0.5), (1, "#ffffff", 0.08)))
        + box(14, height - 19, width - 28, 4, 2, "#ffffff", opacity=0.18)
    )


def stone_button(width, height, radius):
    inset = 7
    return (
        box(0, 3, width, height - 3, radius, SHADE, opacity=0.4)
        + nested(
            0,
            0,
            width,
            height - 3,
            radius,
            (2, INK),
            (1.5, BRASS[0]),
            (2, down(BRASS[1], BRASS[2])),
            (1, INK),
            (0, down("#7d8ba1", (0.5, "#5f6d84"), "#4a566b")),
        )
        + box(
            inset + 1,
            inset + 1,
            width - 2 * inset - 2,
            (height - 10) * 0.42,
            radius - inset,
            down((0, "#ffffff", 0.34), (1, "#ffffff", 0.08)),
        )
        + box(inset + 3, height - inset - 8, width - 2 * inset - 6, 3, 1.5, "#ffffff", opacity=0.12)
    )


@picture("MFBigGrayButtonBg")
def big_stone_button(width, height):
    return stone_button(width, height, 19)


@picture("MFSmallGrayButtonBg")
def small_stone_button(width, height):
    return stone_button(width, height, 16)


@picture("ButtonTimeBg")
def time_ribbon(width, height):
    tail = polygon(
        [(2, 12), (20, 12), (20, 38), (2, 38), (9, 25)],
        lit(("#3a5c70", "#284659", "#1c3444")),
        stroke=INK,
        stroke_width=2,
        stroke_linejoin="round",
    )
    fold = polygon([(14, 33), (22, 33), (22, 38)], INK)
    half = tail + fold
    return (
        half
        + f'<g transform="translate({width},0) scale(-1,1)">{half}</g>'
        + nested(12, 2, width - 24, 32, 6, (2, INK), (1, "#86c9cf"), (0, down("#2f7f88", "#1d5864")))
    )


# ---- Tabs and switches ----------------------------------------------------------------------------------


def tab(width, height, radius):
    """Open below, where it runs into its page."""

    def shape(inset):
        r = radius - inset
        return (
            f"M{inset},{height}V{inset + r}A{r},{r} 0 0 1 {inset + r},{inset}H{width - inset - r}"
            f"A{r},{r} 0 0 1 {width - inset},{inset + r}V{height}Z"
        )

    return path(shape(0), "#7a5534") + path(shape(2), "#ffffff") + path(shape(3), down(CREAM[1], PARCHMENT[1]))


@picture("TabButtonBg")
def large_tab(width, height):
    return tab(width, height, 12)


@picture("SubTabButtonBg")
def small_tab(width, height):
    return tab(width, height, 5)


def switch_track(width, height, tones):
    radius = height / 2
    return nested(0, 0, width, height, radius, (2, INK), (2, tones[3]), (0, down(tones[2], tones[1]))) + box(
        8, height - 8, width - 16, 2, 1, "#ffffff", opacity=0.35
    )


@picture("ToggleSwitchOnSkin")
def switch_on(width, height):
    return switch_track(width, height, GREEN)


@picture("ToggleSwitchOffSkin")
def switch_off(width, height):
    return switch_track(width, height, ("#d6d0c8", "#b9b1a8", "#948a82", "#6b625d"))


@picture("ToggleSwitchThumbSkin")
def switch_knob(width, height):
    x, y = width / 2, height / 2 - 1
    return (
        disc(x, y + 2, 17, SHADE, opacity=0.35)
        + disc(x, y, 17, INK)
        + disc(x, y, 15, lit(BRASS, 0, 2))
        + disc(x, y, 12, down("#ffffff", "#f3e4c4"))
        + disc(x, y, 7, down("#ead6ae", "#ffffff"))
    )


# ---- Round buttons --------------------------------------------------------------------------------------


def round_button(size, tones, symbol):
    """The symbol is drawn on a field 20 wide around its origin."""
    middle, unit = size / 2, size / 46
    radius = middle - unit * 1.5
    y = middle - unit
    rim, face = radius - 1.6 * unit, radius - 4.6 * unit
    return (
        disc(middle, y + 2 * unit, radius, SHADE, opacity=0.45)
        + disc(middle, y, radius, INK)
        + disc(middle, y, rim, lit(BRASS, 0, 2))
        + disc(middle, y, face + 0.8 * unit, tones[3])
        + disc(middle, y, face, lit(tones, 1, 2))
        + inside(
            disc(middle, y, face),
            f'<ellipse cx="{middle}" cy="{y - face * 0.62}" rx="{face * 0.85}" '
            f'ry="{face * 0.5}" fill="#ffffff" opacity="0.32"/>',
        )
        + put(symbol, middle, y, unit)
    )


def chunky_line(points, colour=CREAM[1], width=5.2):
    return (
        line(points, INK, width + 3.2) + line(points, CREAM[3], width) + put(line(points, colour, width - 0.4), 0, -0.7)
    )


CROSS = chunky_line("M-6,-6L6,6M6,-6L-6,6")
TICK = chunky_line("M-7.5,0.5L-2,6L7.5,-5.5")


@picture("WindowCloseButton")
def close_button(width, height):
    return round_button(width, ORANGE, CROSS)


@picture("InfoButton")
def info_button(width, height):
    return round_button(width, BLUE, chunky_line("M0,-1V7", width=5) + chunky_line("M0,-8V-7.9", width=5))


@picture("overlayCheck")
def confirm_place(width, height):
    return round_button(width, GREEN, TICK)


@picture("overlayCancel")
def give_up_place(width, height):
    return round_button(width, ORANGE, CROSS)


# ---- Side tab and sign-in -------------------------------------------------------------------------------


@picture("ChatButton")
def chat_handle(width, height):
    def shape(inset):
        r = 16 - inset
        return (
            f"M0,{inset}H{width - inset - r}A{r},{r} 0 0 1 {width - inset},{inset + r}V{height - inset - r}"
            f"A{r},{r} 0 0 1 {width - inset - r},{height - inset}H0Z"
        )

    return (
        path(shape(0), INK)
        + path(shape(2), lit(BRASS, 0, 2))
        + path(shape(5), VIOLET[3])
        + path(shape(6), down("#9a5fd6", "#6a35ab"))
        + path(f"M0,8H{width - 18}Q{width - 9},8 {width - 9},18V34H0Z", "#ffffff", opacity=0.16)
    )


@picture("GooglePlusSignIn")
def sign_in_plate(width, height):
    shield = (
        path(
            "M0,-15Q7,-11 13,-11V1Q13,11 0,16Q-13,11 -13,1V-11Q-7,-11 0,-15Z",
            lit(BLUE, 1, 2),
            stroke=INK,
            stroke_width=2,
        )
        + disc(0, -3, 4, "#ffffff")
        + path("M-7,8Q-6,2 0,2Q6,2 7,8Q3,11 0,12Q-3,11 -7,8Z", "#ffffff")
    )
    return (
        nested(0, 0, width, height, 8, (2, "#8d939d"), (0, down("#ffffff", "#eceff3")))
        + put(shield, 30, 28)
        + box(58, 18, 122, 8, 4, "#c9ced6")
        + box(58, 32, 76, 7, 3.5, "#dde1e7")
    )


# ---- Bars -----------------------------------------------------------------------------------------------


def trough(width, height, radius, rim=None):
    """A dark channel, deeper at its top. A metal rim makes it stand out from the landscape."""
    rings = (
        [(2, INK)]
        + ([(1.5, down(rim[0], rim[2]))] if rim else [])
        + [(0, down("#120f18", (0.35, "#2b2734"), "#393544"))]
    )
    return nested(0, 0, width, height, radius, *rings)


def filling(width, height, radius):
    return box(0, 0, width, height, radius, "#bdbdbd") + box(
        0, 0, width, height - 2, radius, down("#ffffff", "#dddddd")
    )


def gloss(width, height, radius, x, y, thickness, strong=0.6):
    return box(x, y, width - 2 * x, thickness, radius, down((0, "#ffffff", strong), (1, "#ffffff", strong * 0.35)))


@picture("ProgressbarBg")
def bar_trough(width, height):
    return trough(width, height, 9)


@picture("ProgressbarFill")
def bar_filling(width, height):
    return filling(width, height, 8)


@picture("ProgressbarFillLight")
def bar_gloss(width, height):
    return gloss(width, height, 5, 3, 3, 10)


@picture("MFProgressBarBg")
def hud_trough(width, height):
    return trough(width, height, 6, BRASS)


@picture("MFProgressBarFill")
def hud_filling(width, height):
    return filling(width, height, 5)


@picture("MFProgressBarFillLight")
def hud_gloss(width, height):
    return gloss(width, height, 2.5, 3, 4, 7)


@picture("LargeProgressBarBg")
def tall_trough(width, height):
    return trough(width, height, 6)


@picture("LargeProgressBarFill")
def tall_filling(width, height):
    # The middle 6 pixels are stretched, so streaks may only lean in the ends.
    return (
        filling(width, height, 5)
        + line(f"M1.5,{height - 6}L5,8", "#ffffff", 1.5, opacity=0.5)
        + line(f"M{width - 5},{height - 6}L{width - 1.5},8", "#ffffff", 1.5, opacity=0.5)
    )


@picture("LargeProgressBarFillLight")
def tall_gloss(width, height):
    return gloss(width, height, 2, 1, 3, 12)


@picture("EnergyProgressFrame")
def pipe_frame(width, height):
    ends = "".join(put(bolt(2.4), x, y) for x in (5, width - 5) for y in (height * 0.3, height * 0.7))
    return (
        nested(
            0,
            0,
            width,
            height,
            10,
            (2, INK),
            (1, BRASS[0]),
            (4, down(BRASS[1], (0.4, "#e2ab42"), BRASS[3])),
            (1, INK),
            (0, down("#17131c", "#2d2936")),
        )
        + ends
    )


@picture("BattleProgressBarFg")
def life_veil(width, height):
    # Ragged only near both ends: a wave in the middle would be drawn out to a flat line.
    edge = f"M0,0H{width}V{height - 6}Q{width - 4},{height} {width - 8},{height - 3}H8Q4,{height - 7} 0,{height - 2}Z"
    return path(edge, down((0, "#6d0f1c", 0.82), (0.9, "#9b1622", 0.74), (1, "#e0303a", 0.85)))


@picture("BattleBarBg")
def battle_tray(width, height):
    return (
        nested(0, 0, width, height, 11, (2, INK), (0, down("#4c5b73", (0.2, "#36435a"), "#222c3f")))
        + path(f"M2,12V11A9,9 0 0 1 11,2H{width - 11}A9,9 0 0 1 {width - 2},11V12Z", down(BRASS[0], BRASS[1], BRASS[2]))
        + box(2, 11, width - 4, 2, 0, BRASS[3])
        + box(2, 13, width - 4, 2, 0, SHADE, opacity=0.4)
    )


@picture("OverlayProgressBg")
def overlay_trough(width, height):
    """Drawn over the city at less than half its size: only broad lines remain."""
    return nested(0, 0, width, height, 7, (2.5, INK), (2.5, BRASS[1]), (0, "#2c2735"))


@picture("OverlayProgressFg")
def overlay_filling(width, height):
    """Leaves the trough's rim free."""
    return box(5, 5, width - 10, height - 10, 2, "#d2d2d2") + box(5, 5, width - 10, 4, 2, "#ffffff")


@picture("LevelProgressBarBg")
def level_badge(width, height):
    banner = path(
        "M26,80H74L82,88L74,97H26L18,88Z",
        lit(("#ff9d6a", "#e0552f", "#a9341f")),
        stroke=INK,
        stroke_width=2.5,
        stroke_linejoin="round",
    ) + box(27, 82.5, 46, 3, 1.5, "#ffffff", opacity=0.35)
    return (
        disc(50, 51.5, 48, SHADE, opacity=0.4)
        + disc(50, 49, 49, INK)
        + disc(50, 49, 47, lit(BRASS, 0, 2))
        + disc(50, 50, 44.5, INK)
        + disc(50, 50, 44, "#2a2433")
        + disc(50, 50, 35, INK)
        + disc(50, 50, 34, lit(BRASS, 0, 2))
        + disc(50, 50, 31.5, BRASS[3])
        + disc(50, 50, 30.5, down("#3d6d9d", "#27466f"))
        + banner
    )


@picture("LevelProgressBarFill")
def level_ring(width, height):
    middle = width / 2

    def ring(outer, inner, paint, **more):
        return path(
            f"M{middle - outer},{middle}a{outer},{outer} 0 1 0 {2 * outer},0a{outer},{outer} 0 1 0 {-2 * outer},0"
            f"M{middle - inner},{middle}a{inner},{inner} 0 1 0 {2 * inner},0a{inner},{inner} 0 1 0 {-2 * inner},0",
            paint,
            fill_rule="evenodd",
            **more,
        )

    return ring(43, 36, down(BLUE[0], (0.4, BLUE[1]), BLUE[2])) + ring(43, 41, "#ffffff", opacity=0.55)


@picture("MarkerBg")
def count_badge(width, height):
    return nested(0, 0, width, height, 5, (1, INK), (1, "#ffffff"), (0, "#e23a32"))


@picture("TimeBg")
def time_plate(width, height):
    return nested(0, 0, width, height, 9, (1, INK), (1.5, BRASS[1]), (0, down("#22202e", "#3b3a4c")))


@picture("Plus", outline=2)
def small_plus(width, height):
    return plus(width / 2, height / 2, 9, 6)


@picture("TroopPlus", outline=0)
def large_plus(width, height):
    x, y = width / 2, height / 2
    shape = f"M{x},{y - 18}V{y + 18}M{x - 18},{y}H{x + 18}"
    return (
        line(shape, SHADE, 11, opacity=0.35, transform="translate(0,2)")
        + line(shape, "#b9c8d8", 11)
        + line(shape, "#e8f0f7", 9, transform="translate(0,-0.8)")
    )


def plus(x, y, reach, thickness, tones=CREAM):
    shape = f"M{x},{y - reach + thickness / 2}V{y + reach - thickness / 2}M{x - reach + thickness / 2},{y}H{x + reach - thickness / 2}"
    return line(shape, tones[2], thickness) + line(shape, tones[1], thickness - 1, transform="translate(0,-0.5)")
