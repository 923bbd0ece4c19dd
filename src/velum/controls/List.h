#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "velum/controls/ListLayout.h"
#include "velum/controls/Scroller.h"

namespace velum {

// What a row shows. It holds the state of the row, too, since rows themselves are reused while scrolling.
struct ListItem {
    virtual ~ListItem() = default;
};

// The items of a list. A list that shows them follows every change.
class ListCollection {
public:
    using Item = std::shared_ptr<ListItem>;  // may be none: an empty place
    ListCollection() = default;
    explicit ListCollection(std::vector<Item> items) : items_(std::move(items)) {}

    int count() const { return static_cast<int>(items_.size()); }
    const Item& at(int index) const { return items_.at(static_cast<std::size_t>(index)); }
    int indexOf(const ListItem* item) const;  // −1: none

    void add(Item item) { insert(std::move(item), count()); }
    void insert(Item item, int index);
    void remove(int index);
    void replace(Item item, int index);
    void update(int index) { itemUpdated.dispatch(index); }  // the item has changed inside

    Signal<int> itemAdded, itemRemoved, itemUpdated;  // by index

private:
    std::vector<Item> items_;
};

class List;

// One row or cell. Derived classes show data().
class ItemRenderer : public Control {
public:
    using Item = ListCollection::Item;

    const Item& data() const { return data_; }
    template <class T>
    std::shared_ptr<T> dataAs() const {
        return std::dynamic_pointer_cast<T>(data_);
    }
    virtual void setData(Item data);
    List* owner() const { return owner_; }

    bool isSelected() const { return selected_; }
    virtual void setSelected(bool selected);

    Signal<> triggered;  // tapped

    // Hit over its whole rectangle.
    DisplayObject* hitTest(Point local, bool forTouch) override;

protected:
    Size layOut() override { return {}; }
    void onTouch(const TouchEvent& event) override;
    void onRemovedFromStage() override { heldBy_ = -1; }
    bool isHeld() const { return heldBy_ >= 0; }

private:
    friend class List;
    Item data_;
    List* owner_ = nullptr;
    int heldBy_ = -1;
    bool selected_ = false;
};

// Shows a collection of any length with just as many rows as are seen. A row stays with its item, and what is
// looked at stays where it is, whatever comes and goes around it.
class List : public Scroller {
public:
    List() = default;
    ~List() override;

    using Factory = std::function<std::shared_ptr<ItemRenderer>()>;
    template <class Row>
    void setRenderer() {
        setRendererFactory([] { return std::make_shared<Row>(); });
    }
    void setRendererFactory(Factory factory);
    void setLayout(const ListLayout& layout);
    const ListLayout& layout() const { return layout_; }

    // After validate() the visible rows exist.
    void setDataProvider(std::shared_ptr<ListCollection> items);
    const std::shared_ptr<ListCollection>& dataProvider() const { return items_; }

    // A row was made or thrown away. Reused ones are not told of.
    Signal<ItemRenderer&> rendererAdded, rendererRemoved;
    std::vector<std::shared_ptr<ItemRenderer>> renderers() const;
    ItemRenderer* rendererOf(int index) const;
    // Scrolls there and gives the row that shows the item.
    ItemRenderer* scrollToItem(int index, double seconds = 0);
    // Then what comes before the first item is seen, too.
    bool isAtStart() const;

    static constexpr int none = -1;
    void setSelectable(bool selectable);
    int selectedIndex() const { return selected_; }
    ListItem* selectedItem() const;
    void setSelectedIndex(int index);
    Signal<> selectionChanged;  // also by code, and by new data

    void dispose() override;

protected:
    Size layOutContent(Size room) override;
    void onStageResized(Size before) override;
    void scrolled() override { showVisible(); }

private:
    friend class ItemRenderer;
    std::shared_ptr<ItemRenderer> makeRenderer();
    void throwAway(std::shared_ptr<ItemRenderer> row);
    void bind(ItemRenderer& row, int index);
    void followWhatIsSeen();
    void measure();
    void putAside(std::shared_ptr<ItemRenderer>& row);
    void showVisible();
    void rowTapped(const ItemRenderer& row);
    void itemCame(int index);
    void itemWent(int index);

    Factory factory_;
    ListLayout layout_;
    std::shared_ptr<ListCollection> items_;
    Connections listening_;
    // One for each item. They come and go with it.
    std::vector<std::shared_ptr<ItemRenderer>> rows_;  // none where nothing is shown
    std::vector<Rect> places_;                         // `unset` where it has not been measured
    std::vector<Size> sizes_;
    std::vector<std::shared_ptr<ItemRenderer>> spare_;  // ready to be used again
    int selected_ = none;
    bool selectable_ = true, showing_ = false;
};

}  // namespace velum
