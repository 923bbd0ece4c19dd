#include "game/windows/Explain.h"

#include <algorithm>

#include "base/i18n.h"
#include "ui/layers/Tooltip.h"
#include "velum/Velum.h"

void explain(EventBus& bus, const velum::DisplayObject& part, const std::string& header,
             const std::string& text) {
    constexpr double arrow = 16, margin = 8;
    const auto boxWithArrowAt = [&](double arrowX) {
        auto box = std::make_shared<BaseTooltip>(BaseTooltip::Look{
            .width = 300, .height = 110, .arrow = BaseTooltip::Arrow::bottom, .arrowX = arrowX});
        box->setText(header, text);
        return box;
    };
    const Rect place = part.bounds(nullptr);
    const double middle = place.x + place.width / 2;
    auto box = boxWithArrowAt(0);
    // Near the edge of the screen the box stays inside, and only its arrow points at the part.
    const double stageWidth = velum::theVelum().stage().stageWidth(), centred = middle - box->width() / 2;
    const double x = std::clamp(centred, margin, std::max(margin, stageWidth - margin - box->width()));
    if (x != centred) box = boxWithArrowAt(middle - x);
    bus.dispatch(TooltipEvent::SHOW_TOOLTIP, {box, x, place.y - box->height() - arrow});
}

Connection explainOnTap(EventBus& bus, velum::DisplayObject& part, const std::string& key) {
    return part.touched().add([&bus, &part, key](const velum::TouchEvent& event) {
        if (event.isTapOn(part) && !event.first().target->nearest<velum::Button>())
            explain(bus, part, i18n(key + ".header"), i18n(key + ".desc"));
    });
}
