#pragma once

#include <vector>

#include "moraki/Entity.h"

class GameSprite;

// A band of the scene. All its sprites stand in `allChildren`; those to be drawn this frame, back to front,
// in `renderChildren`.
class Layer : public Entity {
public:
    using Entity::add;
    using Entity::remove;

    // One sprite more, unless it is there already.
    void add(GameSprite& sprite);
    bool remove(GameSprite& sprite);
    void destroy() override;

    const std::vector<GameSprite*>& allChildren() const { return all_; }
    const std::vector<GameSprite*>& renderChildren() const { return render_; }

    // Something in it has moved, come or gone: the frame set-up has to look at it again.
    void changed() { changed_ = true; }
    // Sorts all its sprites by depth, once. For a layer that is not sorted in each frame.
    void sortAll();

private:
    friend class ViewingFrustumCull;
    friend class ZSort;

    std::vector<GameSprite*> all_, render_;
    bool changed_ = true;
    bool toBeSorted_ = false;
};
