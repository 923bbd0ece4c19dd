#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "moraki/Component.h"

class FilterManager;
class GameSprite;
class GpuImage;

// One effect on the looks of sprites: factors for their colours and, perhaps, a way of drawing. Keep it to
// change the effect or to end it. Colours are 0xRRGGBBAA.
class SpriteFilter {
public:
    explicit SpriteFilter(int shaderType = -1, std::uint32_t rgba = 0xFFFFFFFF);

    const int type;  // a shader type, or FilterManager::NO_EFFECT
    const std::uint32_t color;
    double r, g, b, a;  // 0 to 1; call updateFilterAllMembers() after a change

    void updateFilterAllMembers();
    void removeFilterFromAllMembers();
    const std::vector<FilterManager*>& members() const { return members_; }

private:
    friend class FilterManager;
    std::vector<FilterManager*> members_;
};

// All filters of a sprite together. Their colours multiply; of the ways of drawing the one added last counts.
class FilterManager : public Attribute {
public:
    static constexpr ComponentKey<FilterManager> key{"FilterManager"};
    enum ShaderType { NO_EFFECT = -1, STANDART, BLINK_WHITE, GRAY_SCALE, BLINK_BLACK };
    using Filter = std::shared_ptr<SpriteFilter>;

    // Each makes a filter for this sprite and all that hangs under it now.
    Filter applyFilterRGBA(std::uint32_t rgba = 0xFFFFFFFF) { return applyFilter(NO_EFFECT, rgba); }
    Filter applyFilterRGB(std::uint32_t rgb = 0xFFFFFF) { return applyFilter(NO_EFFECT, rgb << 8 | 0xFF); }
    Filter applyFilterAlpha(double alpha = 1);
    Filter applyFilterEffect(int type = NO_EFFECT) { return applyFilter(type); }
    Filter applyFilter(int type = NO_EFFECT, std::uint32_t rgba = 0xFFFFFFFF);

    void addFilterNested(const Filter& filter);
    void removeFilter(const SpriteFilter& filter);
    void updateFilter();
    void reset() override;

    void bind() override;
    void config() override;
    void destroy() override;

    int currentType() const { return currentType_; }
    std::uint32_t currentTint() const { return currentTint_; }

private:
    void leave(SpriteFilter& filter);

    GameSprite* sprite_ = nullptr;
    GpuImage* image_ = nullptr;  // none for a sprite that only holds others
    std::vector<Filter> filters_;
    int currentType_ = STANDART;
    std::uint32_t currentTint_ = 0xFFFFFFFF;
};
