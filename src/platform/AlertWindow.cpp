/*
 * Lays out, paints and operates the alert window without the game's own interface. draw() computes
 * the layout for the screen size, paints the whole window into one picture and then reuses that
 * picture from frame to frame. A new size, a change in a button's look or forgetPictures() drops
 * it, and the next draw() paints it again. touched() tests against the rectangles of the last
 * layout, so no button can be hit before the first draw().
 */
#include "platform/AlertWindow.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/Font.h"

namespace platform {

namespace {

struct Color {
    double red, green, blue, alpha = 1;
};
// Splits 0xRRGGBB into parts from 0 to 1: 0xD99A5B gives 217, 154 and 91, each divided by 255.
constexpr Color color(unsigned rgb, double alpha = 1) {
    return {(rgb >> 16 & 255) / 255.0, (rgb >> 8 & 255) / 255.0, (rgb & 255) / 255.0, alpha};
}
Color between(Color a, Color b, double t) {
    const auto mix = [t](double x, double y) { return x + (y - x) * t; };
    return {mix(a.red, b.red), mix(a.green, b.green), mix(a.blue, b.blue), mix(a.alpha, b.alpha)};
}

// Lays a colour over a pixel whose colour parts are already multiplied by alpha, in the order
// blue, green, red, alpha. White at half coverage over opaque black gives 128 for each colour and
// keeps alpha at 255; the 0.5 rounds to the nearest value.
void blend(std::uint8_t* pixel, Color c, double coverage) {
    const double alpha = c.alpha * coverage;
    const double parts[] = {c.blue * alpha, c.green * alpha, c.red * alpha, alpha};
    for (int i = 0; i < 4; ++i)
        pixel[i] = static_cast<std::uint8_t>(parts[i] * 255 + pixel[i] * (1 - alpha) + 0.5);
}

// A box with round corners, shaded from top to bottom. `softness` blurs its edge, for a shadow.
void fillBox(Picture& onto, const Rect& box, double radius, Color top, Color bottom, double softness = 1) {
    // The loops cover the box and its soft edge, cut to the picture, so at() is not asked for a
    // pixel outside it.
    const int firstX = std::max(0, static_cast<int>(box.x - softness)),
              firstY = std::max(0, static_cast<int>(box.y - softness));
    const int endX = std::min(onto.width, static_cast<int>(box.right() + softness) + 1);
    const int endY = std::min(onto.height, static_cast<int>(box.bottom() + softness) + 1);
    const Point centre{box.x + box.width / 2, box.y + box.height / 2};
    for (int y = firstY; y < endY; ++y) {
        const Color shade = between(top, bottom, std::clamp((y - box.y) / box.height, 0.0, 1.0));
        for (int x = firstX; x < endX; ++x) {
            // Measures from the pixel's centre to an inner box that lies `radius` inside the real
            // one. A positive value is beyond that inner edge, a negative one within it.
            const double dx = std::abs(x + 0.5 - centre.x) - box.width / 2 + radius;
            const double dy = std::abs(y + 0.5 - centre.y) - box.height / 2 + radius;
            // The signed distance to the rounded edge, negative inside. In a box 100 wide with
            // radius 10, a pixel centre at x = 99.5, halfway down, has dx = 9.5 and a negative dy,
            // which gives 9.5 - 10 = -0.5.
            const double outside =
                std::hypot(std::max(dx, 0.0), std::max(dy, 0.0)) + std::min(std::max(dx, dy), 0.0) - radius;
            // The edge itself gets half coverage, and the fade runs half of `softness` to each
            // side. With softness 1, the distance -0.5 gives full coverage and 0.5 gives none.
            const double coverage = std::clamp(0.5 - outside / softness, 0.0, 1.0);
            if (coverage > 0) blend(onto.at(x, y), shade, coverage);
        }
    }
}

void writeCentred(Picture& onto, const Font& font, std::string_view text, Point middle, Color ink) {
    const ShapedText shaped = font.shape(text);
    // The 4 spare pixels leave 2 on each side, for strokes that reach beyond the measured size;
    // the text is drawn 2 pixels in to match.
    Coverage coverage(static_cast<int>(shaped.width) + 4, static_cast<int>(font.ascent + font.descent) + 4);
    font.draw(shaped, coverage, 2, font.ascent + 2);
    const int left = static_cast<int>(std::lround(middle.x - coverage.width / 2.0));
    const int top = static_cast<int>(std::lround(middle.y - coverage.height / 2.0));
    // Where the text sticks out at the top or left, `top` or `left` is negative and the loop skips
    // that many rows or columns.
    for (int y = std::max(0, -top); y < std::min(coverage.height, onto.height - top); ++y)
        for (int x = std::max(0, -left); x < std::min(coverage.width, onto.width - left); ++x)
            if (const int alpha = coverage.alpha[static_cast<std::size_t>(y) * coverage.width + x])
                blend(onto.at(left + x, top + y), ink, alpha / 255.0);
}

// White letters with a dark edge.
void writeOutlined(Picture& onto, const Font& font, std::string_view text, Point middle, double edge) {
    // Eight dark copies, 45 degrees apart, make the edge. The white copy has to come last, or they
    // would cover it.
    for (int corner = 0; corner < 8; ++corner) {
        const double angle = corner * std::numbers::pi / 4;
        writeCentred(onto, font, text, middle + Point{edge * std::cos(angle), edge * std::sin(angle)},
                     color(0x14100C));
    }
    writeCentred(onto, font, text, middle, color(0xFFFFFF));
}

// The shape and the colours of the game's own windows. All lengths are for a screen 640 px high.
constexpr double panelWidth = 600, rim = 5, titleMargin = 8, padding = 34, footer = 14, gap = 20,
                 buttonHeight = 60, buttonWidth = 200, titleSize = 34, messageSize = 24, buttonSize = 30;

}  // namespace

void AlertWindow::layOut(Size screen) {
    // The text is broken into lines only when the size changes. The alert's texts do not change
    // while the window lives, so the size alone decides.
    if (laidOutFor_ == screen) return;
    laidOutFor_ = screen;
    picture_.reset();
    // The tighter direction wins. A 1280 x 720 screen gives min(1.125, 1.92) = 1.125, while 360 x
    // 640 gives 360 / 668 = 0.54, so that the panel's width still fits.
    scale_ = std::min(screen.height / 640, screen.width / (panelWidth + 2 * padding));
    const Font& titleFont = font(FontFace::bold, titleSize * scale_);
    const Font& messageFont = font(FontFace::normal, messageSize * scale_);
    const double textWidth = (panelWidth - 2 * padding) * scale_;
    titleLines_ = linesOf(titleFont, alert_.title, textWidth);
    messageLines_ = linesOf(messageFont, alert_.message, textWidth);

    titleHeight_ = static_cast<double>(titleLines_.size()) * titleFont.lineHeight + 2 * titleMargin * scale_;
    // Only half a button's height is added, because the buttons sit astride the panel's lower
    // edge.
    const double height = titleHeight_ + static_cast<double>(messageLines_.size()) * messageFont.lineHeight +
                          (2 * padding + buttonHeight / 2) * scale_;
    panel_ = {std::round((screen.width - panelWidth * scale_) / 2), std::round((screen.height - height) / 2),
              panelWidth * scale_, height};
    const auto count = static_cast<double>(alert_.buttons.size());
    const double width = buttonWidth * scale_;
    // Centres the row of buttons. At scale 1, two of them take 2 * 200 + 20 = 420 of the panel's
    // 600, which leaves 90 on each side.
    double x = panel_.x + (panel_.width - count * width - (count - 1) * gap * scale_) / 2;
    buttons_.clear();
    for (std::size_t i = 0; i < alert_.buttons.size(); ++i, x += width + gap * scale_)
        buttons_.push_back({x, panel_.bottom() - buttonHeight / 2 * scale_, width, buttonHeight * scale_});
    // Half a button is what hangs below the panel, 30 at scale 1. The shadow needs less: it is
    // moved down by 8 and fades out 14 beyond its edge. Rounding up keeps the picture's corner on
    // whole pixels, as the panel's corner is.
    const double margin = std::ceil(buttonHeight / 2 * scale_);
    place_ = {panel_.x - margin, panel_.y - margin, std::ceil(panel_.width + 2 * margin),
              std::ceil(panel_.height + 2 * margin)};
}

// Paints from back to front, since each box covers what lies beneath it. The rectangles are in
// screen coordinates and are first moved to the picture's own.
Picture AlertWindow::paint() const {
    Picture picture(static_cast<int>(place_.width), static_cast<int>(place_.height), Picture::Order::bgra);
    picture.premultiplied = true;

    const auto grown = [](Rect r, double by) {
        return Rect{r.x - by, r.y - by, r.width + 2 * by, r.height + 2 * by};
    };
    const auto inPicture = [this](Rect r) { return Rect{r.x - place_.x, r.y - place_.y, r.width, r.height}; };
    const double s = scale_;
    const Rect panel = inPicture(panel_);
    fillBox(picture, {panel.x, panel.y + 8 * s, panel.width, panel.height}, 12 * s, color(0, 0.5),
            color(0, 0.5), 28 * s);
    fillBox(picture, panel, 10 * s, color(0xD99A5B), color(0x8A5A2E));
    // A negative growth shrinks the box, so a rim of the lighter box beneath stays visible around
    // it.
    fillBox(picture, grown(panel, -2 * s), 8 * s, color(0x66768F), color(0x27344C));
    // The field ends 14 above the panel's bottom while the buttons begin 30 above it, so they
    // overlap it by 16 and have to be painted later.
    const Rect field{panel.x + rim * s, panel.y + titleHeight_, panel.width - 2 * rim * s,
                     panel.height - titleHeight_ - footer * s};
    fillBox(picture, field, 7 * s, color(0xD99A5B), color(0xB07A45));
    fillBox(picture, grown(field, -2 * s), 6 * s, color(0xF8E9CA), color(0xF8E9CA));

    Point middle{panel.x + panel.width / 2, panel.y + titleMargin * s};
    const Font& titleFont = font(FontFace::bold, titleSize * s);
    for (std::string_view line : titleLines_) {
        writeOutlined(picture, titleFont, line, {middle.x, middle.y + titleFont.lineHeight / 2}, 2 * s);
        middle.y += titleFont.lineHeight;
    }
    middle.y = field.y + padding * s;
    const Font& messageFont = font(FontFace::normal, messageSize * s);
    for (std::string_view line : messageLines_) {
        writeCentred(picture, messageFont, line, {middle.x, middle.y + messageFont.lineHeight / 2},
                     color(0x444444));
        middle.y += messageFont.lineHeight;
    }

    const Font& buttonFont = font(FontFace::bold, buttonSize * s);
    for (std::size_t i = 0; i < buttons_.size(); ++i) {
        // A button looks pressed only while the finger that holds it is over it; then it is
        // smaller by 3 on every side and darker.
        const bool down = heldIsUnderFinger_ && held_ == static_cast<int>(i);
        const Rect box = grown(inPicture(buttons_[i]), down ? -3 * s : 0);
        fillBox(picture, box, 9 * s, color(0x2B3210), color(0x2B3210));
        fillBox(picture, grown(box, -2 * s), 7 * s, color(down ? 0x9CC222 : 0xBAE42A),
                color(down ? 0x7B9A1A : 0x8FB41F));
        writeOutlined(picture, buttonFont, alert_.buttons[i], {box.x + box.width / 2, box.y + box.height / 2},
                      2 * s);
    }
    return picture;
}

void AlertWindow::draw(Size screen) {
    // The layout comes first, because it may drop the picture and paint() needs its rectangles.
    layOut(screen);
    // A single pixel stretched over the whole screen does for the dimming, so this picture need
    // not change with the size.
    if (!dim_) {
        Picture texel(1, 1, Picture::Order::bgra);
        texel.pixels[3] = 38;  // 15 %
        dim_ = std::make_unique<ScreenPicture>(texel);
    }
    if (!picture_) picture_ = std::make_unique<ScreenPicture>(paint());
    dim_->draw({0, 0, screen.width, screen.height}, screen);
    picture_->draw(place_, screen);
}

void AlertWindow::forgetPictures() {
    dim_.reset();
    picture_.reset();
}

int AlertWindow::buttonAt(Point position) const {
    for (std::size_t i = 0; i < buttons_.size(); ++i)
        if (buttons_[i].contains(position)) return static_cast<int>(i);
    return -1;
}

// A touch that begins on a button takes hold of it, and a later one takes over from an earlier.
// The press counts when that finger lifts over the same button. Sliding off and lifting elsewhere
// gives -1, but sliding back first makes it count again.
int AlertWindow::touched(const Touch& touch) {
    const int under = buttonAt(touch.position);
    if (touch.phase == Touch::Phase::began && under >= 0) held_ = under, finger_ = touch.id;
    if (touch.id != finger_) return -1;  // it only rests beside
    // At the end of a touch this is false even over the button, so that the button is drawn
    // released again.
    const bool ends = touch.phase == Touch::Phase::ended, isUnder = under == held_ && !ends;
    // Only a change of look costs a new painting; mere movement within the button does not.
    if (isUnder != heldIsUnderFinger_) picture_.reset();
    heldIsUnderFinger_ = isUnder;
    if (ends) finger_ = -1;
    return ends && under == held_ ? held_ : -1;
}

}  // namespace platform
