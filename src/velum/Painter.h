#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "velum/ColorMatrixFilter.h"
#include "velum/DisplayObject.h"
#include "velum/Texture.h"

namespace velum {

struct Corner {
    static constexpr float white = -1;  // as u and v of one colour: the first texel, whichever texture it is

    float x, y;  // px of the screen, y down
    float u, v;
    std::uint32_t color;  // red, green, blue, alpha from the lowest byte up, multiplied with the alpha
};

// Top left, top right, bottom left, bottom right, for a picture that stands upright.
struct DrawnQuad {
    Corner corners[4];

    bool isRect() const { return corners[0].y == corners[1].y && corners[0].x == corners[2].x; }
    // Puts the other two corners between the first and the last.
    void completeRect() {
        const Corner &first = corners[0], &last = corners[3];
        corners[1] = {last.x, first.y, last.u, first.v, first.color};
        corners[2] = {first.x, last.y, first.u, last.v, first.color};
    }
};

// Quads that are drawn together.
struct Batch {
    const Texture* texture;  // the whole one; none: all are of one colour
    int filter;              // an index for Painter::filter(), or −1
    int quadCount;
    bool tinted;  // some corner is not plain white
    bool shrunk;  // to less than half of its texels, so that one sample for a px would miss some
};

// What a flattened container looks like.
struct Recording {
    struct Part {
        std::shared_ptr<const Texture> texture;
        int filter;
        DrawnQuad quad;  // in the container's coordinates
    };
    std::vector<Part> parts;
    std::vector<ColorMatrix> filters;
};

// Collects what a frame shows, in as few batches of quads as the order allows. Clip rectangles and masks cut
// the quads themselves and so break no batch, and a quad joins an earlier batch of its texture if it covers
// nothing that was drawn in between.
//
// What stands upright and is not scaled begins and ends on whole px. That keeps texts and edges sharp, and a
// software renderer draws it several times as fast.
class Painter {
public:
    // --- For draw() of display objects. All is in the coordinates of the object that draws.
    // A whole texture at the origin, or its part `source` (units of the untrimmed picture) stretched to
    // `target`.
    void texture(const Texture& texture, std::uint32_t color = 0xFFFFFF);
    void texture(const Texture& texture, const Rect& source, const Rect& target,
                 std::uint32_t color = 0xFFFFFF);
    void quad(const Rect& target, std::uint32_t color, double alpha = 1);
    // A texture whose untrimmed picture fills the square from 0 to 1 in front of `place`. `lights` adds it to
    // what is below.
    void placed(const Texture& texture, const Matrix& place, std::uint32_t color, double alpha, bool lights);
    // An object in the coordinates of its parent, with its alpha, filter, clip rectangle and all.
    void child(const DisplayObject& object);
    void replay(const Recording& recording);
    // Cuts all that the object draws from now on. Every point of the polygon is seen from its first.
    void mask(std::span<const Point> polygon);
    // Turns all that the object draws from now on about the upright line through a point.
    void turn(Point pivot, double radians);

    // --- For who shows the frame. Between begin() and end() somebody calls child().
    void begin(double pxOfUnit, const Size& screenPx);
    void end();
    static std::unique_ptr<Recording> record(const class Container& container);

    const std::vector<Batch>& batches() const { return batches_; }
    const std::vector<DrawnQuad>& quads() const { return quads_; }  // in the order of the batches
    const ColorMatrix& filter(int index) const { return filters_[static_cast<std::size_t>(index)]; }

private:
    struct Box {
        float left, top, right, bottom;
        bool meets(const Box& o) const {
            return left < o.right && o.left < right && top < o.bottom && o.top < bottom;
        }
        bool holds(const Box& o) const {
            return left <= o.left && top <= o.top && o.right <= right && o.bottom <= bottom;
        }
    };
    struct State {
        Matrix matrix;  // to px
        double alpha = 1;
        bool lights = false;
        int filter = -1;
        Box clip{};
        int mask = -1;
        int turn = -1;
    };
    struct Mask {  // a fan of triangles around its first point
        int firstPoint, pointCount;
        int outer;
    };
    struct Turn {
        Point pivot;  // px
        double sine, cosine;
        double distance;  // px, from the eye
        int outer;

        Corner seen(Corner corner) const;
    };
    struct Polygon;

    int indexOf(const ColorMatrix& filter);
    void add(const Texture* texture, DrawnQuad quad);
    static Box boxAround(const DrawnQuad& quad);
    static void bringToWholePixels(DrawnQuad& quad);
    static void trim(DrawnQuad& quad, const Box& clip);
    void cut(const Texture* texture, const Polygon& polygon, int mask);
    void place(const Texture* texture, const DrawnQuad& quad);
    void placeTurned(const Texture* texture, const DrawnQuad& quad);
    int batchFor(const Texture* whole, const Box& box, bool isShrunk);

    State state_;
    double pxOfUnit_ = 1;
    Recording* recording_ = nullptr;
    std::vector<Mask> masks_;
    std::vector<Point> maskPoints_;
    std::vector<Turn> turns_;

    std::vector<Batch> batches_;
    std::vector<DrawnQuad> quads_;
    std::vector<ColorMatrix> filters_;

    // How the quads came, until end() brings them into order.
    struct Arrival {
        Box box;
        int batch;
        int previous;  // of the same batch
    };
    struct Extent {
        Box box;
        int lastQuad;
    };
    std::vector<Arrival> arrivals_;
    std::vector<Extent> extents_;  // of the batches
    std::vector<DrawnQuad> sorted_;
    std::vector<int> places_;
    bool inOrder_ = true;
};

}  // namespace velum
