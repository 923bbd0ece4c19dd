#include "game/windows/Explain.h"

#include <algorithm>

#include "base/i18n.h"
#include "ui/layers/Tooltip.h"
#include "velum/Velum.h"

void explain(EventBus& bus, const velum::DisplayObject& part, const std::string& header,
             const std::string& text, PointAt pointAt) {
    constexpr double margin = 8, nearLeftEnd = 30;
    const auto boxWithArrowAt = [&](double arrowX) {
        auto box = std::make_shared<BaseTooltip>(BaseTooltip::Look{
            .width = 300, .height = 110, .arrow = BaseTooltip::Arrow::bottom, .arrowX = arrowX});
        box->setText(header, text);
        return box;
    };
    const Rect place = part.bounds(nullptr);
    if (pointAt == PointAt::leftEnd) {
        const auto box = boxWithArrowAt(nearLeftEnd);
        return bus.dispatch(TooltipEvent::SHOW_TOOLTIP, {box, place.x, place.y - box->height()});
    }
    const double middle = place.x + place.width / 2;
    auto box = boxWithArrowAt(0);
    // Near the edge of the screen the box stays inside, and only its arrow points at the part.
    const double stageWidth = velum::theVelum().stage().stageWidth(), centred = middle - box->width() / 2;
    const double x = std::clamp(centred, margin, std::max(margin, stageWidth - margin - box->width()));
    if (x != centred) box = boxWithArrowAt(middle - x);
    bus.dispatch(TooltipEvent::SHOW_TOOLTIP, {box, x, place.y - box->height()});
}

Connection explainOnTap(EventBus& bus, velum::DisplayObject& row, const std::string& key) {
    return row.touched().add([&bus, &row, key](const velum::TouchEvent& event) {
        if (event.isTapOn(row) && !event.first().target->nearest<velum::Button>())
            explain(bus, row, i18n(key + ".header"), i18n(key + ".desc"), PointAt::leftEnd);
    });
}
