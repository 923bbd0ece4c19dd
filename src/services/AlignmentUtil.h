/*
 * Each function reads a reference's position, and its size where needed, and writes the x, the y
 * or both of another object. Nothing is remembered, so a call has to be repeated after either of
 * the two moves or changes size. An object placed to the left, above or in the middle needs its
 * final size first, because that size goes into the result. The shorter functions hand over to the
 * more general ones with a margin of 0 on the other axis.
 */
#pragma once

#include "base/Numbers.h"
#include "velum/DisplayObject.h"

// Places one thing beside another; both have the same parent. A margin is always added to the coordinate:
// below and to the right it leaves a gap, above and to the left the two overlap by it.
namespace AlignmentUtil {

using velum::DisplayObject;

// Lines up the left edges and leaves y as it was: a reference at x 100 gives 104 with the default
// margin.
inline void alignWidthAccordingToPositionOf(DisplayObject& object, const DisplayObject& reference,
                                            double xMargin = 4) {
    object.setX(reference.x() + xMargin);
}
inline void alignHeightAccordingToPositionOf(DisplayObject& object, const DisplayObject& reference,
                                             double yMargin = 4) {
    object.setY(reference.y() + yMargin);
}
inline void alignAccordingToPositionOf(DisplayObject& object, const DisplayObject& reference,
                                       double xMargin = 4, double yMargin = 4) {
    object.setPosition(reference.x() + xMargin, reference.y() + yMargin);
}

// The object starts at the reference's right edge: x 100, width 50 and margin 4 give 154. The
// vertical margin comes first here and has no default.
inline void alignRightWithYMarginOf(DisplayObject& object, const DisplayObject& reference, double yMargin,
                                    double xMargin = 4) {
    object.setPosition(reference.x() + reference.width() + xMargin, reference.y() + yMargin);
}
inline void alignRightOf(DisplayObject& object, const DisplayObject& reference, double xMargin = 4) {
    alignRightWithYMarginOf(object, reference, 0, xMargin);
}
// The object's own width is taken off, so its right edge lands xMargin past the reference's left
// one: 100 - 30 + 4 = 74, ending at 104. A gap needs a negative margin.
inline void alignLeftWithYMarginOf(DisplayObject& object, const DisplayObject& reference, double yMargin,
                                   double xMargin = 4) {
    object.setPosition(reference.x() - object.width() + xMargin, reference.y() + yMargin);
}
inline void alignLeftOf(DisplayObject& object, const DisplayObject& reference, double xMargin = 4) {
    alignLeftWithYMarginOf(object, reference, 0, xMargin);
}

inline void alignBelowWithXMarginOf(DisplayObject& object, const DisplayObject& reference, double xMargin,
                                    double yMargin = 4) {
    object.setPosition(reference.x() + xMargin, reference.y() + reference.height() + yMargin);
}
inline void alignBelowOf(DisplayObject& object, const DisplayObject& reference, double yMargin = 4) {
    alignBelowWithXMarginOf(object, reference, 0, yMargin);
}
// Called without margins this also shifts the object 4 to the right, while alignAboveOf passes 0
// and keeps the left edges level.
inline void alignAboveWithXMarginOf(DisplayObject& object, const DisplayObject& reference, double xMargin = 4,
                                    double yMargin = 4) {
    object.setPosition(reference.x() + xMargin, reference.y() - object.height() + yMargin);
}
inline void alignAboveOf(DisplayObject& object, const DisplayObject& reference, double yMargin = 4) {
    alignAboveWithXMarginOf(object, reference, 0, yMargin);
}

// An object wider than the reference gets a negative offset and sticks out equally on both sides:
// 80 over 50 at x 100 starts at 85.
inline void alignMiddleXAxisOf(DisplayObject& object, const DisplayObject& reference) {
    object.setX(reference.x() + half(reference.width() - object.width()));
}
inline void alignMiddleYAxisOf(DisplayObject& object, const DisplayObject& reference) {
    object.setY(reference.y() + half(reference.height() - object.height()));
}
inline void alignMiddleOf(DisplayObject& object, const DisplayObject& reference) {
    alignMiddleYAxisOf(object, reference);
    alignMiddleXAxisOf(object, reference);
}
// Centred across, but its top is measured from the reference's top, not from its bottom edge.
inline void alignMiddleXAxisAndHeightAccordingToPositionOf(DisplayObject& object,
                                                           const DisplayObject& reference,
                                                           double yMargin = 4) {
    alignMiddleXAxisOf(object, reference);
    alignHeightAccordingToPositionOf(object, reference, yMargin);
}
inline void alignMiddleYAxisAndWidthAccordingToPositionOf(DisplayObject& object,
                                                          const DisplayObject& reference,
                                                          double xMargin = 4) {
    alignMiddleYAxisOf(object, reference);
    alignWidthAccordingToPositionOf(object, reference, xMargin);
}

}  // namespace AlignmentUtil
