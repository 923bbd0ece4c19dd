/*
 * Lays out requirements as rows in one or two columns, met buildings with a tick and open
 * requirements on a red-flag style band. show() throws away the old rows, filters the list and
 * places what is left through addRow().
 */
#include "game/buildings/RequirementsView.h"

#include <algorithm>

#include "game/buildings/BuildingTexts.h"
#include "services/AssetRepository.h"
#include "ui/UIComponentFactory.h"

using namespace UIComponentFactory;

namespace {
constexpr double rowHeight = 34, gap = 5;  // six of them fit into a window
}

void RequirementsView::show(const CityRules::Requirements& requirements) {
    removeChildren(true);
    CityRules::Requirements told;
    // Of what is done only buildings are worth a word.
    std::ranges::copy_if(requirements, std::back_inserter(told), [](const auto& one) {
        return one.isMet ? one.need == CityRules::Need::building : !requirementText(one).empty();
    });
    const int columns = told.size() == 1 ? 1 : 2;
    // A single row takes the full width. With a width of 405 and two columns each gets (405 - 5) /
    // 2 = 200, and the fourth entry lands in column 1, row 1, at x 205 and y 39.
    const double width = (width_ - gap * (columns - 1)) / columns;
    for (int i = 0; i < static_cast<int>(told.size()); ++i) {
        const int column = i % columns, row = i / columns;
        addRow(told[static_cast<std::size_t>(i)], {column * (width + gap), row * (rowHeight + gap)}, width);
    }
}

void RequirementsView::addRow(const CityRules::Requirement& requirement, Point at, double width) {
    constexpr double iconRoom = 44;
    auto row = add<velum::Container>();
    row->setPosition(at.x, at.y);
    if (requirement.isMet) {
        auto tick = row->addChild(getDisplayObject("overlayCheck"));
        // Scales the tick to a height of 28, which leaves 3 above and below it in the row.
        tick->setScale((rowHeight - 6) / tick->height());
        tick->setPosition(6, 3);
    } else {
        auto band = row->addChild(getScale3DisplayObject("ErrorBg"));
        band->setWidth(width);
        band->setHeight(rowHeight);
    }
    const MPTextFormat& format =
        requirement.isMet ? getPaperTextFormat(18, velum::TextAlign::left, TextFormats::COLOR_DARK_GREY)
                          : getTextFormat(18, velum::TextAlign::center);
    const double left = requirement.isMet ? iconRoom : 14;
    auto text = createAndAddAutoSizingTextField(
        *row, width - left - 14, format, requirementText(requirement, "ui.window.upgrade.prerequisite"));
    // Centering needs the measured size of the text, so the position is set only after the field
    // is made.
    text->setPosition(requirement.isMet ? left : (width - text->width()) / 2,
                      (rowHeight - text->height()) / 2);
}
