#pragma once

#include <algorithm>
#include <cmath>

struct Point {
    double x = 0;
    double y = 0;

    friend Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
    friend Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
    friend Point operator*(Point a, double factor) { return {a.x * factor, a.y * factor}; }
    bool operator==(const Point&) const = default;
};

struct Size {
    double width = 0;
    double height = 0;
    bool operator==(const Size&) const = default;
};

// Left and top edges belong to a rectangle, right and bottom edges do not.
struct Rect {
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;

    double right() const { return x + width; }
    double bottom() const { return y + height; }
    bool isEmpty() const { return width <= 0 || height <= 0; }
    bool contains(Point p) const { return p.x >= x && p.y >= y && p.x < right() && p.y < bottom(); }
    bool intersects(const Rect& o) const {
        return x < o.right() && o.x < right() && y < o.bottom() && o.y < bottom();
    }
    Rect intersection(const Rect& o) const {
        const double left = std::max(x, o.x), top = std::max(y, o.y);
        return {left, top, std::max(0.0, std::min(right(), o.right()) - left),
                std::max(0.0, std::min(bottom(), o.bottom()) - top)};
    }
    Rect unionWith(const Rect& o) const {
        const double left = std::min(x, o.x), top = std::min(y, o.y);
        return {left, top, std::max(right(), o.right()) - left, std::max(bottom(), o.bottom()) - top};
    }
    bool operator==(const Rect&) const = default;
};

// x' = a·x + c·y + tx, y' = b·x + d·y + ty. Each operation applies after what the matrix already does. Angles
// are radians, clockwise on a screen whose y points down.
struct Matrix {
    double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    Point apply(Point p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    Rect bounds(const Rect& r) const {
        const Point corners[] = {apply({r.x, r.y}), apply({r.right(), r.y}), apply({r.x, r.bottom()}),
                                 apply({r.right(), r.bottom()})};
        Point least = corners[0], most = corners[0];
        for (Point p : corners) {
            least = {std::min(least.x, p.x), std::min(least.y, p.y)};
            most = {std::max(most.x, p.x), std::max(most.y, p.y)};
        }
        return {least.x, least.y, most.x - least.x, most.y - least.y};
    }

    void concat(const Matrix& o) {
        *this = {a * o.a + b * o.c, a * o.b + b * o.d,          c * o.a + d * o.c,
                 c * o.b + d * o.d, tx * o.a + ty * o.c + o.tx, tx * o.b + ty * o.d + o.ty};
    }
    void translate(double dx, double dy) {
        tx += dx;
        ty += dy;
    }
    void scale(double sx, double sy) {
        a *= sx, c *= sx, tx *= sx;
        b *= sy, d *= sy, ty *= sy;
    }
    void rotate(double angle) { rotate(std::cos(angle), std::sin(angle)); }
    // For the simulation, which brings a cosine and a sine of its own.
    void rotate(double cosine, double sine) { concat({cosine, sine, -sine, cosine, 0, 0}); }

    // The way back. A matrix that flattens everything has none: every point then comes from the origin.
    Matrix inverse() const {
        const double determinant = a * d - b * c;
        if (determinant == 0) return {0, 0, 0, 0, 0, 0};
        const double f = 1 / determinant;
        return {d * f, -b * f, -c * f, a * f, (c * ty - d * tx) * f, (b * tx - a * ty) * f};
    }
    bool operator==(const Matrix&) const = default;
};
