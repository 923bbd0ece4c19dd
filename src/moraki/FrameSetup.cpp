/*
 * Prepares a drawn frame in three stages linked by flags on the layer: boxes are brought up to
 * date, the visible sprites of changed layers are listed, and those lists are sorted by depth. The
 * stages share one priority, so they run in the order in which they were switched on. The
 * validator therefore has to be enabled before the layers' components, and a layer's cull before
 * its sort.
 */
#include "moraki/FrameSetup.h"

#include "moraki/GameRoot.h"
#include "moraki/GameSprite.h"
#include "moraki/Layer.h"
#include "moraki/Viewport.h"

void Validator::bind() {
    root_ = &GameRoot::of(*owner());
}

void Validator::update() {
    if (root_->viewport->isInvalidated()) root_->viewport->arrangeCanvasAndViewport();
    if (allInvalidated)
        for (Layer* layer : root_->layers) {
            // Sprites listed in a layer must have bounds; the pointer is not tested here or in the
            // cull.
            for (GameSprite* sprite : layer->allChildren()) sprite->bounds->update();
            layer->changed();
        }
    while (GameSprite* sprite = head_) {
        // The sprite leaves the list before its update, so the list is whole if that update adds
        // sprites again.
        head_ = sprite->nextInvalidated_;
        sprite->invalidated_ = false;
        // After a full update the list just has to be emptied.
        if (allInvalidated) continue;
        sprite->bounds->update();
        if (sprite->layer_) sprite->layer_->changed();
    }
    allInvalidated = false;
}

void Validator::add(GameSprite& sprite) {
    // Linking a sprite twice would make the list a ring: with A at the head, A would become its
    // own successor.
    if (sprite.invalidated_) return;
    sprite.invalidated_ = true;
    sprite.nextInvalidated_ = head_;
    head_ = &sprite;
}

void Validator::removeInvalidated(GameSprite& sprite) {
    if (!sprite.invalidated_) return;
    sprite.invalidated_ = false;
    // Walking over the links instead of the sprites treats the head like any other place.
    for (GameSprite** link = &head_; *link; link = &(*link)->nextInvalidated_)
        if (*link == &sprite) {
            *link = sprite.nextInvalidated_;
            return;
        }
}

void ViewingFrustumCull::bind() {
    layer_ = static_cast<Layer*>(owner());
    viewport_ = GameRoot::of(*owner()).viewport;
}

void ViewingFrustumCull::update() {
    // An unchanged layer keeps the list and order of the frame before.
    if (!layer_->changed_) return;
    const double width = viewport_->rect().width, height = viewport_->rect().height;
    layer_->render_.clear();
    for (GameSprite* sprite : layer_->all_) {
        sprite->culled_ = sprite->bounds->isOutside(width, height);
        if (!sprite->culled_) layer_->render_.push_back(sprite);
    }
    layer_->toBeSorted_ = true;
    layer_->changed_ = false;
}

void ZSort::bind() {
    layer_ = static_cast<Layer*>(owner());
}

void ZSort::update() {
    // If this behaviour is switched off, the flag stays set and render_ keeps the order of all_.
    if (std::exchange(layer_->toBeSorted_, false)) sort(layer_->render_);
}

namespace {

// Its order of equal depths is part of what a scene looks like, so this sort is written out.
struct Sorted {
    double depth;
    GameSprite* sprite;
};

void sortByInsertion(Sorted* list, int lower, int upper) {
    for (int i = lower + 1; i <= upper; ++i) {
        const Sorted moved = list[i];
        int place = i;
        // The strict comparison leaves equal depths in their order.
        for (; place > lower && list[place - 1].depth > moved.depth; --place) list[place] = list[place - 1];
        list[place] = moved;
    }
}

void quickSort(Sorted* list, int lower, int upper) {
    const int last = upper;
    while (lower < upper) {
        const int first = lower;
        const double pivot = list[(lower + upper) / 2].depth;
        // Nine sprites or fewer are sorted by insertion; ten or more are split.
        if (upper - lower < 9) {
            sortByInsertion(list, lower, upper);
            return;
        }
        while (lower < upper) {
            while (list[upper].depth > pivot) --upper;
            while (list[lower].depth < pivot) ++lower;
            // Elements equal to the pivot are swapped too, which is where equal depths can change
            // places.
            if (lower < upper) std::swap(list[lower++], list[upper--]);
        }
        if (upper != 0) {
            // Both ends met on one element, which goes to the side its depth calls for; one equal
            // to the pivot stays in both.
            if (lower == upper) {
                if (list[lower].depth < pivot)
                    ++lower;
                else if (list[upper].depth > pivot)
                    --upper;
            }
            if (first < upper) quickSort(list, first, upper);
        } else if (lower == 0) {
            lower = 1;
        }
        // The left part was sorted by the recursion; the loop goes on with the right one, up to
        // the old end.
        upper = last;
    }
}

}  // namespace

void ZSort::sort(std::vector<GameSprite*>& sprites) {
    thread_local std::vector<Sorted> list;
    list.clear();
    for (GameSprite* sprite : sprites) list.push_back({sprite->position->projected->z, sprite});
    // For an empty list upper is -1 and nothing happens.
    quickSort(list.data(), 0, static_cast<int>(list.size()) - 1);
    for (std::size_t i = 0; i < list.size(); ++i) sprites[i] = list[i].sprite;
}
