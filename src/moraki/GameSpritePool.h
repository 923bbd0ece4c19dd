#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "moraki/GameSprite.h"

// Short-lived sprites that are used again. What comes back keeps its filters, its matrix and its place; who
// takes it next resets what it needs.
class GameSpritePool {
public:
    using Make = std::function<std::shared_ptr<GameSprite>()>;
    explicit GameSpritePool(Make createNew, int most = 100) : limit(most), createNew_(std::move(createNew)) {}

    // The one given back last, or a new one; none once `limit` of them have been made.
    std::shared_ptr<GameSprite> newSprite();
    void destroyGameSprite(std::shared_ptr<GameSprite> sprite);
    void reset();

    const int limit;

private:
    const Make createNew_;
    std::vector<std::shared_ptr<GameSprite>> free_;
    int created_ = 0;
};
