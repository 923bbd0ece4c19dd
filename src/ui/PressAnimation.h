#pragma once

#include <memory>

#include "velum/Velum.h"

// How things give way under the finger and spring back, about their centre. `rest` is where they stand.
template <class T>
void squeeze(T& object, Point rest, Size size) {
    velum::theJuggler()
        .tween(object, 0.03)
        .scale(0.9)
        .x(rest.x + 0.05 * size.width)
        .y(rest.y + 0.05 * size.height);
}

template <class T>
void settle(T& object, Point rest) {
    velum::theJuggler().tween(object, 0.05).scale(1).x(rest.x).y(rest.y);
}

template <class T>
void springBack(T& object, Point rest, Size size) {
    velum::theJuggler()
        .tween(object, 0.07)
        .scale(1.1)
        .x(rest.x - 0.05 * size.width)
        .y(rest.y - 0.05 * size.height)
        .onEnd([&object, rest] { settle(object, rest); });
}
