/*
 * Combines the effects laid on a sprite into one shader type and one tint and passes them to its
 * picture. An effect is shared: managers own it by shared pointer, and it keeps plain pointers
 * back to them, so a change of its factors can reach them all. Adding goes down the sprite tree,
 * removing concerns one manager or all members. Both ends of a link must change together, and
 * updateFilter() then works out the result afresh.
 */
#include "moraki/SpriteFilter.h"

#include <algorithm>

#include "base/Numbers.h"
#include "moraki/GameSprite.h"

// Splits 0xRRGGBBAA into factors: 0xFF8000FF gives r = 1, g = 128 / 255, b = 0 and a = 1.
SpriteFilter::SpriteFilter(int shaderType, std::uint32_t rgba)
    : type(shaderType),
      color(rgba),
      r((rgba >> 24) / 255.0),
      g((rgba >> 16 & 0xFF) / 255.0),
      b((rgba >> 8 & 0xFF) / 255.0),
      a((rgba & 0xFF) / 255.0) {}

void SpriteFilter::updateFilterAllMembers() {
    for (FilterManager* member : members_) member->updateFilter();
}

void SpriteFilter::removeFilterFromAllMembers() {
    // The list is emptied first, since removeFilter() erases from it by way of leave().
    for (FilterManager* member : std::exchange(members_, {})) member->removeFilter(*this);
}

FilterManager::Filter FilterManager::applyFilterAlpha(double alpha) {
    auto filter = std::make_shared<SpriteFilter>();
    filter->a = alpha;
    addFilterNested(filter);
    return filter;
}

FilterManager::Filter FilterManager::applyFilter(int type, std::uint32_t rgba) {
    auto filter = std::make_shared<SpriteFilter>(type, rgba);
    addFilterNested(filter);
    return filter;
}

void FilterManager::addFilterNested(const Filter& filter) {
    if (!isBeingDestroyed()) {
        filters_.push_back(filter);
        filter->members_.push_back(this);
        updateFilter();
    }
    // A manager that is being destroyed takes no filter itself but still hands it on.
    if (!sprite_) return;
    for (GameSprite* child : sprite_->gameSpriteChildren())
        if (child->filter) child->filter->addFilterNested(filter);
}

void FilterManager::removeFilter(const SpriteFilter& filter) {
    const auto found =
        std::find_if(filters_.begin(), filters_.end(), [&](auto& f) { return f.get() == &filter; });
    if (found != filters_.end()) {
        // Before the erase, which may drop the last reference to the filter.
        leave(**found);
        filters_.erase(found);
    }
    updateFilter();
}

void FilterManager::reset() {
    for (const Filter& filter : filters_) leave(*filter);
    filters_.clear();
    updateFilter();
}

void FilterManager::leave(SpriteFilter& filter) {
    const auto member = std::find(filter.members_.begin(), filter.members_.end(), this);
    if (member != filter.members_.end()) filter.members_.erase(member);
}

void FilterManager::updateFilter() {
    int type = STANDART;
    double r = 1, g = 1, b = 1, a = 1;
    for (const Filter& filter : filters_) {
        // A mere colour filter added after GRAY_SCALE leaves GRAY_SCALE in force.
        if (filter->type != NO_EFFECT) type = filter->type;
        r *= filter->r;
        g *= filter->g;
        b *= filter->b;
        a *= filter->a;
    }
    const auto byte = [](double factor) {
        // Without the clamp a factor of 2 would give 510 and spill into the next channel's bits.
        return static_cast<std::uint32_t>(toInt32(std::clamp(factor, 0.0, 1.0) * 255));
    };
    const std::uint32_t tint = byte(r) << 24 | byte(g) << 16 | byte(b) << 8 | byte(a);

    if (type != currentType_) {
        currentType_ = type;
        if (image_) image_->updateShaderType(type);
    }
    if (tint != currentTint_) {
        currentTint_ = tint;
        if (image_) image_->updateRGBAFilter(tint);
    }
}

void FilterManager::bind() {
    sprite_ = &GameSprite::of(*this);
    image_ = owner()->get<GpuImage>();
}

void FilterManager::config() {
    Attribute::config();
    // A filter may be there before the picture is.
    if (!image_) return;
    if (currentType_ != STANDART) image_->updateShaderType(currentType_);
    if (currentTint_ != 0xFFFFFFFF) image_->updateRGBAFilter(currentTint_);
}

void FilterManager::destroy() {
    // A filter may live on in other hands and must not keep a pointer to this manager.
    for (const Filter& filter : filters_) leave(*filter);
    Attribute::destroy();
    sprite_ = nullptr;
    image_ = nullptr;
}
