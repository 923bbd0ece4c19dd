#pragma once

#include <cstdint>

// Every size and distance of the kit, in units of the stage. Views that are made of its parts bring their
// own.
namespace Layout {

namespace Button {
inline constexpr double padding = 10;  // between the edge and what stands on it, and between label and icon
inline constexpr double largeText = 40, mediumText = 20;
inline constexpr double touchPadding = 10;  // around a button that is only a picture
inline constexpr double pressedDepth = 3;
inline constexpr double tabPadding = 5;
}  // namespace Button

namespace Input {
inline constexpr double height = 61;
}
namespace Toggle {
inline constexpr double width = 75;
}

namespace Window {
inline constexpr double rim = 4;                                     // left and right of the field
inline constexpr double fieldY = 60;                                 // below the title
inline constexpr double footer = 18;                                 // below the field
inline constexpr double resourcesFooter = 63, resourcesBottom = 46;  // with gold and gems in it
inline constexpr double headerText = 36, headerMiddle = 32, headerGap = 10;
inline constexpr double closeRight = 13, closeY = 11;
inline constexpr double slide = 60;                        // how far it moves while it comes and goes
inline constexpr double frameText = 18, frameOverlap = 8;  // the title of a frame, on its line
inline constexpr double frameCorner = 20;                  // which the title leaves free
inline constexpr double tabWidth = 150;
}  // namespace Window

// Gold and gems below a full-screen window.
namespace Resources {
inline constexpr double text = 30, goldIcon = 40, gemIcon = 37, gap = 6, between = 30;
}

namespace Prompt {
inline constexpr double width = 600, height = 180;
inline constexpr double fieldY = 12, footer = 14;
inline constexpr double margin = 20, textY = 50, text = 26, leastText = 16;
inline constexpr double buttonWidth = 200, buttonGap = 20;
}  // namespace Prompt

namespace Bar {
inline constexpr double text = 20, labelX = 5;
}

// The player's level.
namespace Badge {
inline constexpr double radius = 44;   // of the circle that fills
inline constexpr double ribbonY = 81;  // below, with the number on it
inline constexpr double text = 36, textX = 0, textY = 67;
inline constexpr double portraitX = 10, portraitY = 2;
}  // namespace Badge

namespace Row {
inline constexpr double iconX = 7, iconColumn = 45;
inline constexpr double barHeight = 30, bandHeight = 37, gap = 5;
inline constexpr double text = 20, nameWidth = 140, nameX = 11, valueRight = 9, valueGap = 8;
inline constexpr double greatestNameShare = 0.55;     // of the bar
inline constexpr double barIcon = 37, bandIcon = 31;  // the greatest height of an icon
inline constexpr double bandNameX = 57, bandText = 24, bandRight = 14, bandGap = 36;
}  // namespace Row

namespace Slot {
inline constexpr double pictureMargin = 3;
inline constexpr double markerWidth = 27, markerHeight = 28, markerText = 20, markerPadding = 12;
}  // namespace Slot

namespace Tooltip {
inline constexpr double left = 13, top = 16, gap = 7;
inline constexpr double textInset = 20,
                        sides = 32;  // of the texts in the box, as it is asked for and as it becomes
inline constexpr double heights = 36, lineGap = 11;  // what the box is higher than its texts
inline constexpr double headerText = 20, text = 16;
inline constexpr double arrowOverlap = 3;  // the arrow reaches so far over the edge of the box
inline constexpr double fromEdge = 4;      // of the stage
}  // namespace Tooltip

// Sentences for the player, in large letters.
namespace Notice {
inline constexpr double text = 32, sides = 130;  // which the HUD has left and right
inline constexpr int halo = 8;
inline constexpr double warningY = 150, infoBottom = 175, rise = 35;
}  // namespace Notice

namespace Tutorial {
inline constexpr double text = 34, speechX = 255, speechRight = 125, speechBottom = 60;
inline constexpr double goesOnScale = 0.5, goesOnX = 20,
                        goesOnSwing = 8;  // of the arrow that waits for a tap
inline constexpr double portraitScale = 1.4, portraitX = -160;
inline constexpr double arrowSwing = 20;
inline constexpr double sceneArrowScale = 3.2, sceneArrowSwing = 60;
}  // namespace Tutorial

namespace Curtain {
inline constexpr double text = 40, textY = 185;  // below a notice
inline constexpr double advice = 26, adviceAboveFoot = 90;
inline constexpr double heroLeft = 50;  // of the middle
}  // namespace Curtain

}  // namespace Layout
