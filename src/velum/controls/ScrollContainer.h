#pragma once

#include "velum/controls/ListLayout.h"
#include "velum/controls/Scroller.h"

namespace velum {

// Shows whatever is put into it, one behind the other, and scrolls where there is not room for all.
class ScrollContainer : public Scroller {
public:
    void setLayout(const ListLayout& layout);

    template <class T>
    std::shared_ptr<T> addItem(std::shared_ptr<T> item) {
        content().addChild(item);
        invalidate();
        return item;
    }
    void removeItems(bool dispose = false);
    const std::vector<std::shared_ptr<DisplayObject>>& items() const { return content().children(); }

protected:
    Size layOutContent(Size room) override;

private:
    ListLayout layout_;
    std::vector<Size> sizes_;
    std::vector<Rect> places_;
};

}  // namespace velum
