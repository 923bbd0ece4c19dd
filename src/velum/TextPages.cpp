/*
 * Packs small pictures side by side into shared square textures and frees each place when nobody
 * holds it any more. textureOnPage asks the known pages of the same scale for a place, opens a new
 * page if none has one, writes the picture there and returns a region of the page's texture.
 * Behind that region stands a PlaceOnPage, whose destructor hands the place back to the page, so
 * rows and gaps follow the lifetime of the textures.
 */
#include "velum/TextPages.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace velum {

namespace {

constexpr int pageSize = 1024;

// A texture with rows of pictures, like a shelf of books.
class Page {
public:
    explicit Page(double scale) {
        platform::Picture empty(pageSize, pageSize, platform::Picture::Order::bgra);
        // Quads of one colour share the page's draw call.
        for (int y : {0, 1})
            for (int x : {0, 1}) std::fill_n(empty.at(x, y), 4, std::uint8_t{255});
        texture = Texture::fromPicture(empty, scale);
        // The first four px rows are kept for the white texels, so no picture overwrites them.
        end_ = 4;
    }

    struct Place {
        int x, y;
    };
    std::optional<Place> take(int width, int height) {
        Row* best = nullptr;
        for (Row& row : rows_) {
            // A row may be about a quarter too high, so that low texts don't use up high rows: for
            // 20 px, up to 29. An empty row takes whatever fits.
            const bool fits =
                row.height >= height && (row.height <= height + height / 4 + 4 || row.isEmpty());
            if (fits && row.gapFor(width) && (!best || row.height < best->height)) best = &row;
        }
        if (!best) {
            const int rounded = (height + 3) / 4 * 4;
            if (end_ + rounded > pageSize) return {};
            rows_.push_back({end_, rounded, {{0, pageSize}}});
            best = &rows_.back();
            end_ += rounded;
        }
        Gap& gap = *best->gapFor(width);
        const Place place{gap.x, best->y};
        gap.x += width;
        gap.width -= width;
        std::erase_if(best->gaps, [](const Gap& g) { return g.width == 0; });
        return place;
    }

    void giveBack(Place place, int width) {
        const auto row =
            std::find_if(rows_.begin(), rows_.end(), [&](const Row& r) { return r.y == place.y; });
        auto& gaps = row->gaps;
        const auto next = std::find_if(gaps.begin(), gaps.end(), [&](const Gap& g) { return g.x > place.x; });
        // Merging with both neighbours is what lets isEmpty recognise a free row, as it looks for
        // one gap over the whole width.
        auto gap = gaps.insert(next, {place.x, width});
        if (gap + 1 != gaps.end() && gap->x + gap->width == (gap + 1)->x) {
            gap->width += (gap + 1)->width;
            gaps.erase(gap + 1);
        }
        if (gap != gaps.begin() && (gap - 1)->x + (gap - 1)->width == gap->x) {
            (gap - 1)->width += gap->width;
            gaps.erase(gap);
        }
        // Only rows at the end can go, since the places of the others are fixed; an empty one in
        // between waits for reuse at its height.
        while (!rows_.empty() && rows_.back().isEmpty()) {
            end_ = rows_.back().y;
            rows_.pop_back();
        }
    }

    std::shared_ptr<Texture> texture;

private:
    struct Gap {
        int x, width;
    };
    struct Row {
        int y, height;
        std::vector<Gap> gaps;  // from left to right, none touching the next
        bool isEmpty() const { return gaps.size() == 1 && gaps[0].width == pageSize; }
        Gap* gapFor(int width) {
            const auto gap =
                std::find_if(gaps.begin(), gaps.end(), [&](const Gap& g) { return g.width >= width; });
            return gap == gaps.end() ? nullptr : &*gap;
        }
    };
    std::vector<Row> rows_;
    int end_;
};

struct PlaceOnPage {
    std::shared_ptr<Page> page;
    Page::Place place;
    int width;

    PlaceOnPage(std::shared_ptr<Page> p, Page::Place at, int w) : page(std::move(p)), place(at), width(w) {}
    // A copy would give the same place back twice.
    PlaceOnPage(const PlaceOnPage&) = delete;
    PlaceOnPage& operator=(const PlaceOnPage&) = delete;
    ~PlaceOnPage() { page->giveBack(place, width); }
};

std::vector<std::shared_ptr<Page>>& pages() {
    static auto& all = *new std::vector<std::shared_ptr<Page>>;
    return all;
}

}  // namespace

std::shared_ptr<const Texture> textureOnPage(const platform::Picture& picture, double scale) {
    // A fresh page has 1020 px rows left, so whatever passes here finds room on it and `place` is
    // set below.
    if (picture.width > pageSize || picture.height > pageSize / 2)
        return Texture::fromPicture(picture, scale);

    std::shared_ptr<Page> page;
    std::optional<Page::Place> place;
    for (auto& known : pages())
        if (!place && known->texture->scale() == scale &&
            (place = known->take(picture.width, picture.height)))
            page = known;
    if (!place) {
        page = pages().emplace_back(std::make_shared<Page>(scale));
        place = page->take(picture.width, picture.height);
    }
    page->texture->write(picture, place->x, place->y);

    // Whoever holds the texture holds its place.
    auto held = std::make_shared<PlaceOnPage>(page, *place, picture.width);
    // Points at the page's texture but owns `held`; the region keeps this pointer, and with it the
    // place.
    const std::shared_ptr<const Texture> whole(held, page->texture.get());
    return Texture::region(
        whole, {place->x / scale, place->y / scale, picture.width / scale, picture.height / scale});
}

void forgetTextPages() {
    pages().clear();
}

}  // namespace velum
