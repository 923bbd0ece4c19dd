/*
 * Turns a tree of objects into quads in screen px and gathers them in batches that can be drawn
 * together. begin() sets the first State; child() adds an object's matrix, alpha, filter and clip
 * to it, lets the object draw and puts the old State back. Each quad goes through add(), which
 * rounds, clips and masks it, to place(), which turns it, records it or finds a batch for it.
 * end() must come before the quads are shown, as it sorts them by batch.
 */
#include "velum/Painter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "base/Numbers.h"
#include "velum/Container.h"

namespace velum {

namespace {

// Looking back costs time, so it ends after so many quads.
constexpr int quadsToLookBack = 256;

// Red moves from the top to the lowest byte and alpha comes on top, with the colour already
// multiplied: 0xFF8000 at alpha 0.5 becomes 0x80004080. An alpha over 1 would spill into the next
// channel.
std::uint32_t multiplied(std::uint32_t rgb, double alpha) {
    const auto channel = [&](int shift) {
        return static_cast<std::uint32_t>(static_cast<double>(rgb >> shift & 255) * alpha + 0.5);
    };
    return channel(16) | channel(8) << 8 | channel(0) << 16 |
           static_cast<std::uint32_t>(255 * alpha + 0.5) << 24;
}

std::uint32_t faded(std::uint32_t color, double alpha) {
    if (alpha >= 1) return color;
    std::uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8)
        result |= static_cast<std::uint32_t>(static_cast<double>(color >> shift & 255) * alpha + 0.5)
                  << shift;
    return result;
}

bool isUpright(const Matrix& m) {
    return m.b == 0 && m.c == 0;
}

bool isShrunk(const DrawnQuad& quad, const Texture& whole) {
    const Corner &first = quad.corners[0], &last = quad.corners[3];
    const double texels =
        std::hypot((last.u - first.u) * whole.width(), (last.v - first.v) * whole.height()) * whole.scale();
    return texels > 2 * std::hypot(last.x - first.x, last.y - first.y);
}

Corner between(const Corner& a, const Corner& b, float t) {
    return {a.x + (b.x - a.x) * t, a.y + (b.y - a.y) * t, a.u + (b.u - a.u) * t, a.v + (b.v - a.v) * t,
            a.color};
}

}  // namespace

// A convex shape, its corners in turn.
struct Painter::Polygon {
    // A cut along one line adds at most one corner. Four become eight at the clip box and each
    // mask adds up to three, so 32 hold eight nested masks; push() leaves out what goes beyond.
    std::array<Corner, 32> corners;
    int count = 0;

    void push(const Corner& corner) {
        if (count < static_cast<int>(corners.size())) corners[static_cast<std::size_t>(count++)] = corner;
    }
    // What lies on the inner side, where `depth` is not negative.
    template <class Depth>
    Polygon inside(Depth depth) const {
        // Goes round the edges, keeps each inner corner and adds one where an edge crosses the
        // line. With depths of 3 and -1 that is at 3/4 of the way from a to b. A corner right on
        // the line counts as inside.
        Polygon kept;
        for (int i = 0; i < count; ++i) {
            const Corner& a = corners[static_cast<std::size_t>(i)];
            const Corner& b = corners[static_cast<std::size_t>((i + 1) % count)];
            const double da = depth(a), db = depth(b);
            if (da >= 0) kept.push(a);
            // Always from the same side, so that neighbours get the very same corner.
            if (da >= 0 && db < 0) kept.push(between(a, b, static_cast<float>(da / (da - db))));
            if (da < 0 && db >= 0) kept.push(between(b, a, static_cast<float>(db / (db - da))));
        }
        return kept;
    }
};

void Painter::begin(double pxOfUnit, const Size& screen) {
    batches_.clear();
    quads_.clear();
    filters_.clear();
    masks_.clear();
    maskPoints_.clear();
    turns_.clear();
    arrivals_.clear();
    extents_.clear();
    inOrder_ = true;
    pxOfUnit_ = pxOfUnit;
    state_ = {};
    state_.matrix.scale(pxOfUnit, pxOfUnit);
    state_.clip = {0, 0, static_cast<float>(screen.width), static_cast<float>(screen.height)};
}

void Painter::end() {
    if (inOrder_) return;
    // First holds where each batch begins, then its next free place. Quads that arrived for
    // batches 0, 1, 0 have starts 0 and 2, and go to 0, 2, 1. arrivals_ is not sorted along, so
    // this works once after each begin().
    places_.clear();
    int place = 0;
    for (const Batch& batch : batches_) {
        places_.push_back(place);
        place += batch.quadCount;
    }
    sorted_.resize(quads_.size());
    for (std::size_t i = 0; i < quads_.size(); ++i) {
        int& next = places_[static_cast<std::size_t>(arrivals_[i].batch)];
        sorted_[static_cast<std::size_t>(next++)] = quads_[i];
    }
    quads_.swap(sorted_);
}

// Takes only the children; the container's own matrix, alpha and filter are left to replay().
// Clips and masks of the children are cut into the quads here, and place() fills the recording
// instead of batches.
std::unique_ptr<Recording> Painter::record(const Container& container) {
    auto recording = std::make_unique<Recording>();
    Painter painter;
    constexpr float everywhere = std::numeric_limits<float>::max();
    painter.pxOfUnit_ = 0;  // nothing is brought to whole px yet
    painter.state_.clip = {-everywhere, -everywhere, everywhere, everywhere};
    painter.recording_ = recording.get();
    for (auto& child : container.children()) painter.child(*child);
    recording->filters = painter.filters_;
    return recording;
}

// Equal filters share a number, even from different objects, so that batchFor() can compare
// numbers and join their quads.
int Painter::indexOf(const ColorMatrix& filter) {
    const auto known = std::find(filters_.begin(), filters_.end(), filter);
    if (known != filters_.end()) return static_cast<int>(known - filters_.begin());
    filters_.push_back(filter);
    return static_cast<int>(filters_.size()) - 1;
}

void Painter::child(const DisplayObject& object) {
    if (!object.visible_ || object.alpha_ <= 0 || object.scaleX_ == 0 || object.scaleY_ == 0) return;
    // Put back at the end, which also undoes any mask() or turn() that the object called. Their
    // entries in masks_ and turns_ stay, as states know them by number.
    const State outer = state_;

    state_.matrix = object.matrix();
    state_.matrix.concat(outer.matrix);
    state_.alpha *= object.alpha_;
    if (object.filter_) {
        const ColorMatrix& own = object.filter_->matrix();
        state_.filter = indexOf(outer.filter < 0 ? own : after(own, filter(outer.filter)));
    }
    if (object.clipRect_) {
        const Rect& clip = *object.clipRect_;
        // An upright clip only narrows the box, at whole px, so clips that share an edge meet
        // without a gap. A turned one becomes a mask, and the box stays in force beside it.
        if (isUpright(state_.matrix)) {
            const Rect px = state_.matrix.bounds(clip);
            Box& box = state_.clip;
            const auto whole = [](double edge) { return static_cast<float>(roundHalfUp(edge)); };
            box = {std::max(box.left, whole(px.x)), std::max(box.top, whole(px.y)),
                   std::min(box.right, whole(px.right())), std::min(box.bottom, whole(px.bottom()))};
        } else {
            const Point corners[] = {{clip.x, clip.y},
                                     {clip.right(), clip.y},
                                     {clip.right(), clip.bottom()},
                                     {clip.x, clip.bottom()}};
            mask(corners);
        }
    }
    if (state_.clip.left < state_.clip.right && state_.clip.top < state_.clip.bottom) object.draw(*this);
    state_ = outer;
}

// The points are brought to px at once, so a later change of the matrix doesn't move them. cut()
// splits the polygon into triangles from its first point, so it must be convex: where triangles
// overlapped, quads would be drawn twice.
void Painter::mask(std::span<const Point> polygon) {
    masks_.push_back({static_cast<int>(maskPoints_.size()), static_cast<int>(polygon.size()), state_.mask});
    state_.mask = static_cast<int>(masks_.size()) - 1;
    for (Point point : polygon) maskPoints_.push_back(state_.matrix.apply(point));
}

// The axis goes upright through the pivot. The eye's distance grows with the scale, 1000 px at a
// scale of 2, so the view looks the same at any size.
void Painter::turn(Point pivot, double radians) {
    constexpr double eye = 500;  // units before the object
    const Matrix& m = state_.matrix;
    turns_.push_back(
        {m.apply(pivot), std::sin(radians), std::cos(radians), eye * std::hypot(m.a, m.b), state_.turn});
    state_.turn = static_cast<int>(turns_.size()) - 1;
}

void Painter::texture(const Texture& texture, std::uint32_t color) {
    const Rect all{0, 0, texture.width(), texture.height()};
    this->texture(texture, all, all, color);
}

void Painter::texture(const Texture& texture, const Rect& source, const Rect& target, std::uint32_t color) {
    // Only the part that was not trimmed away has texels.
    const Rect content = texture.content();
    const Rect seen = source.intersection(content);
    if (seen.isEmpty()) return;
    // A source 100 wide, with texels from 20 to 80, on a target 50 wide at 0: the stretch is 0.5
    // and the quad goes from 10 to 40.
    const double stretchX = target.width / source.width, stretchY = target.height / source.height;
    const double left = target.x + (seen.x - source.x) * stretchX,
                 top = target.y + (seen.y - source.y) * stretchY;
    const double right = left + seen.width * stretchX, bottom = top + seen.height * stretchY;

    const Rect& whole = texture.whole().region();
    const double toRegionX = texture.region().x - content.x, toRegionY = texture.region().y - content.y;
    const auto u0 = static_cast<float>((toRegionX + seen.x) / whole.width);
    const auto v0 = static_cast<float>((toRegionY + seen.y) / whole.height);
    const auto u1 = static_cast<float>((toRegionX + seen.right()) / whole.width);
    const auto v1 = static_cast<float>((toRegionY + seen.bottom()) / whole.height);
    std::uint32_t tint = multiplied(color, state_.alpha);
    if (state_.lights) tint &= 0xFFFFFF;  // without an alpha nothing below is covered
    const auto corner = [&](double x, double y, float u, float v) {
        const Point px = state_.matrix.apply({x, y});
        return Corner{static_cast<float>(px.x), static_cast<float>(px.y), u, v, tint};
    };
    // Row by row, not round: corners 0 and 3 lie opposite each other, on which isShrunk(), trim()
    // and bringToWholePixels() rely.
    add(&texture, {{corner(left, top, u0, v0), corner(right, top, u1, v0), corner(left, bottom, u0, v1),
                    corner(right, bottom, u1, v1)}});
}

void Painter::quad(const Rect& target, std::uint32_t color, double alpha) {
    const std::uint32_t tint = multiplied(color, state_.alpha * alpha);
    const auto corner = [&](double x, double y) {
        const Point px = state_.matrix.apply({x, y});
        // The mark tells the vertex shader to take the first texel, so the quad can join a batch
        // with a texture that starts white.
        return Corner{static_cast<float>(px.x), static_cast<float>(px.y), Corner::white, Corner::white, tint};
    };
    add(nullptr, {{corner(target.x, target.y), corner(target.right(), target.y),
                   corner(target.x, target.bottom()), corner(target.right(), target.bottom())}});
}

void Painter::placed(const Texture& texture, const Matrix& place, std::uint32_t color, double alpha,
                     bool lights) {
    const State outer = state_;
    // Brings the texture to a square of 1 by 1, which `place` then sets down: in one of 64 by 32
    // the corner (64, 32) becomes (1, 1).
    state_.matrix = {1 / texture.width(), 0, 0, 1 / texture.height(), 0, 0};
    state_.matrix.concat(place);
    state_.matrix.concat(outer.matrix);
    state_.alpha *= alpha;
    state_.lights = lights;
    this->texture(texture, color);
    state_ = outer;
}

void Painter::replay(const Recording& recording) {
    const State outer = state_;
    for (const Recording::Part& part : recording.parts) {
        DrawnQuad quad = part.quad;
        for (Corner& corner : quad.corners) {
            const Point px = state_.matrix.apply({corner.x, corner.y});
            corner.x = static_cast<float>(px.x);
            corner.y = static_cast<float>(px.y);
            corner.color = faded(corner.color, state_.alpha);
        }
        if (part.filter >= 0) {
            const ColorMatrix& own = recording.filters[static_cast<std::size_t>(part.filter)];
            state_.filter = indexOf(outer.filter < 0 ? own : after(own, filter(outer.filter)));
        }
        add(part.texture.get(), quad);
        state_.filter = outer.filter;
    }
}

void Painter::add(const Texture* texture, DrawnQuad quad) {
    // The matrix alone doesn't tell: a recorded quad may have been turned or cut already.
    const bool isRect = isUpright(state_.matrix) && quad.isRect();
    if (isRect && state_.matrix.a == pxOfUnit_ && state_.matrix.d == pxOfUnit_) bringToWholePixels(quad);

    const Box box = boxAround(quad);
    if (!box.meets(state_.clip)) return;
    const bool isWhole = state_.clip.holds(box);
    // Without a mask a rectangle stays one after clipping, so trimming its two corners is enough;
    // other shapes must be cut as polygons.
    if (state_.mask < 0 && (isWhole || isRect)) {
        if (!isWhole) trim(quad, state_.clip);
        place(texture, quad);
        return;
    }

    const auto& [topLeft, topRight, bottomLeft, bottomRight] = quad.corners;
    Polygon polygon;
    for (const Corner& c : {topLeft, topRight, bottomRight, bottomLeft}) polygon.push(c);
    if (!isWhole) {
        const Box& clip = state_.clip;
        polygon = polygon.inside([&](const Corner& c) { return double{c.x} - clip.left; })
                      .inside([&](const Corner& c) { return double{clip.right} - c.x; })
                      .inside([&](const Corner& c) { return double{c.y} - clip.top; })
                      .inside([&](const Corner& c) { return double{clip.bottom} - c.y; });
    }
    cut(texture, polygon, state_.mask);
}

Painter::Box Painter::boxAround(const DrawnQuad& quad) {
    const Corner* c = quad.corners;
    return {std::min({c[0].x, c[1].x, c[2].x, c[3].x}), std::min({c[0].y, c[1].y, c[2].y, c[3].y}),
            std::max({c[0].x, c[1].x, c[2].x, c[3].x}), std::max({c[0].y, c[1].y, c[2].y, c[3].y})};
}

void Painter::bringToWholePixels(DrawnQuad& quad) {
    const auto round = [](float& from, float& to) {
        const bool wasThere = from != to;
        from = std::floor(from + 0.5f);
        to = std::floor(to + 0.5f);
        if (wasThere && from == to) to += 1;  // a hairline stays to be seen
    };
    round(quad.corners[0].x, quad.corners[3].x);
    round(quad.corners[0].y, quad.corners[3].y);
    quad.completeRect();
}

void Painter::trim(DrawnQuad& quad, const Box& clip) {
    const auto along = [&](float Corner::*place, float Corner::*texel, float least, float most) {
        Corner &first = quad.corners[0], &last = quad.corners[3];
        // Kept before the loop changes the first corner, as the last one is measured from here
        // too. With u going from 0 to 0.5 over 100 px, a cut at 20 px sets u to 0.1.
        const float from = first.*place, texelFrom = first.*texel;
        const float texelsPerPx = (last.*texel - texelFrom) / (last.*place - from);
        for (Corner* corner : {&first, &last}) {
            const float kept = std::clamp(corner->*place, least, most);
            if (kept != corner->*place) corner->*texel = texelFrom + (kept - from) * texelsPerPx;
            corner->*place = kept;
        }
    };
    along(&Corner::x, &Corner::u, clip.left, clip.right);
    along(&Corner::y, &Corner::v, clip.top, clip.bottom);
    quad.completeRect();
}

// Takes what each triangle of the mask covers, and so on through the outer masks.
void Painter::cut(const Texture* texture, const Polygon& polygon, int mask) {
    if (polygon.count < 3) return;
    if (mask < 0) {
        const auto& c = polygon.corners;
        // Each quad takes two triangles of the fan around corner 0. Five corners give 0 1 3 2 and
        // 0 3 4 4, the second with an empty half.
        for (std::size_t i = 1; i + 1 < static_cast<std::size_t>(polygon.count); i += 2) {
            const Corner& last = i + 2 < static_cast<std::size_t>(polygon.count) ? c[i + 2] : c[i + 1];
            place(texture, {{c[0], c[i], last, c[i + 1]}});
        }
        return;
    }
    const Mask& shape = masks_[static_cast<std::size_t>(mask)];
    const Point* points = &maskPoints_[static_cast<std::size_t>(shape.firstPoint)];
    for (int i = 1; i + 1 < shape.pointCount; ++i) {
        const Point corners[] = {points[0], points[i], points[i + 1]};
        const auto side = [](Point a, Point b, Point p) {
            return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x);
        };
        // Its sign tells which way round the triangle goes, as a mirroring matrix reverses it; the
        // sides are multiplied with it to be positive inside. Zero means no area.
        const double turn = side(corners[0], corners[1], corners[2]);
        if (turn == 0) continue;
        Polygon kept = polygon;
        for (int edge = 0; edge < 3; ++edge) {
            const Point a = corners[edge], b = corners[(edge + 1) % 3];
            kept = kept.inside([&](const Corner& c) { return side(a, b, {c.x, c.y}) * (turn > 0 ? 1 : -1); });
        }
        cut(texture, kept, shape.outer);
    }
}

Corner Painter::Turn::seen(Corner corner) const {
    const double across = corner.x - pivot.x, down = corner.y - pivot.y;
    // With 100 px across, a sine of 0.5 and a distance of 1000 it is 1000 / 1050, about 0.95, so
    // what turns away shrinks. The least divisor of 1 holds for points at or behind the eye.
    const double nearness = distance / std::max(distance + across * sine, 1.0);
    corner.x = static_cast<float>(pivot.x + across * cosine * nearness);
    corner.y = static_cast<float>(pivot.y + down * nearness);
    return corner;
}

// In upright strips. Within a quad texels lie evenly, as they don't in perspective.
void Painter::placeTurned(const Texture* texture, const DrawnQuad& quad) {
    const int index = state_.turn;
    const Turn turn = turns_[static_cast<std::size_t>(index)];
    // place() is called for each strip and would come back here for ever with the same turn; with
    // the outer one it applies the turns one after another, the inner first.
    state_.turn = turn.outer;
    const Corner* c = quad.corners;
    constexpr int strips = 8;
    DrawnQuad strip;
    Corner& top = strip.corners[1];
    Corner& bottom = strip.corners[3];
    top = turn.seen(c[0]), bottom = turn.seen(c[2]);
    for (int i = 1; i <= strips; ++i) {
        const float share = static_cast<float>(i) / strips;
        strip.corners[0] = top, strip.corners[2] = bottom;
        top = turn.seen(between(c[0], c[1], share)), bottom = turn.seen(between(c[2], c[3], share));
        place(texture, strip);
    }
    state_.turn = index;
}

void Painter::place(const Texture* texture, const DrawnQuad& quad) {
    if (state_.turn >= 0) return placeTurned(texture, quad);
    if (recording_) {
        // Holds the texture too, so that it lives as long as the recording.
        recording_->parts.push_back({texture ? texture->shared_from_this() : nullptr, state_.filter, quad});
        return;
    }
    const Box box = boxAround(quad);
    const Texture* whole = texture ? &texture->whole() : nullptr;
    const int index = batchFor(whole, box, whole && isShrunk(quad, *whole));
    Batch& batch = batches_[static_cast<std::size_t>(index)];
    Extent& extent = extents_[static_cast<std::size_t>(index)];
    ++batch.quadCount;
    batch.tinted |= quad.corners[0].color != 0xFFFFFFFF;
    extent.box = {std::min(extent.box.left, box.left), std::min(extent.box.top, box.top),
                  std::max(extent.box.right, box.right), std::max(extent.box.bottom, box.bottom)};
    // Quads and arrivals are added together and share their numbers. The last value links those of
    // one batch, from the newest back to the first, for batchFor().
    arrivals_.push_back({box, index, extent.lastQuad});
    extent.lastQuad = static_cast<int>(quads_.size());
    quads_.push_back(quad);
}

// Looks from the newest batch back for one with the same texture, filter and shrinking. It may
// pass a batch only if the quad touches nothing in it, or the quad would get under what was drawn
// before. Quads of A, B and A that lie apart make two batches.
int Painter::batchFor(const Texture* whole, const Box& box, bool isShrunk) {
    int looked = 0;
    for (int i = static_cast<int>(batches_.size()) - 1; i >= 0; --i) {
        Batch& batch = batches_[static_cast<std::size_t>(i)];
        if (batch.filter == state_.filter && batch.shrunk == isShrunk) {
            // A quad of one colour fits every texture whose first texel is white.
            const bool fits = batch.texture == whole || (!whole && batch.texture->startsWhite()) ||
                              (!batch.texture && whole->startsWhite());
            if (fits) {
                if (whole) batch.texture = whole;
                // The quad comes after those of later batches, so end() has to sort.
                if (i + 1 < static_cast<int>(batches_.size())) inOrder_ = false;
                return i;
            }
        }
        if (++looked > quadsToLookBack) break;
        const Extent& extent = extents_[static_cast<std::size_t>(i)];
        if (!box.meets(extent.box)) continue;
        // Runs to -1 if the new quad touches none of them. If it meets one, or the limit is
        // reached, `quad` stays at 0 or more and the search ends with a new batch.
        int quad = extent.lastQuad;
        while (quad >= 0 && ++looked <= quadsToLookBack &&
               !box.meets(arrivals_[static_cast<std::size_t>(quad)].box))
            quad = arrivals_[static_cast<std::size_t>(quad)].previous;
        if (quad >= 0) break;
    }
    batches_.push_back({whole, state_.filter, 0, false, isShrunk});
    extents_.push_back({box, -1});
    return static_cast<int>(batches_.size()) - 1;
}

}  // namespace velum
