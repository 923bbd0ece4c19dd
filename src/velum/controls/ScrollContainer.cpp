#include "velum/controls/ScrollContainer.h"

namespace velum {

void ScrollContainer::setLayout(const ListLayout& layout) {
    layout_ = layout;
    setScrolls(layout.kind == ListLayout::Kind::row || layout.kind == ListLayout::Kind::tiledColumns,
               layout.kind == ListLayout::Kind::column || layout.kind == ListLayout::Kind::tiledRows);
}
void ScrollContainer::removeItems(bool dispose) {
    content().removeChildren(dispose);
    invalidate();
}

Size ScrollContainer::layOutContent(Size room) {
    sizes_.clear();
    for (const auto& item : items()) sizes_.push_back({item->width(), item->height()});
    const Size size = layout_.place(sizes_, room, places_);
    for (std::size_t i = 0; i < places_.size(); ++i) items()[i]->setPosition(places_[i].x, places_[i].y);
    return size;
}

}  // namespace velum
