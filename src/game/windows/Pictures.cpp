#include "game/windows/Pictures.h"

#include <algorithm>

#include "services/AssetRepository.h"
#include "ui/BuildingSilhouetteUtil.h"

void fitInto(velum::DisplayObject& picture, Point corner, Size room) {
    picture.setScale(1);
    if (picture.width() <= 0 || picture.height() <= 0) return;
    picture.setScale(std::min({room.width / picture.width(), room.height / picture.height(), 1.0}));
    const Rect bounds = picture.bounds();
    picture.setPosition(picture.x() + corner.x - bounds.x + (room.width - bounds.width) / 2,
                        picture.y() + corner.y - bounds.y + (room.height - bounds.height) / 2);
}

std::shared_ptr<GenericSlotView> addSquareSlot(velum::Container& parent, double side) {
    constexpr double frameHeight = 68;  // of its pictures
    auto slot = parent.add<GenericSlotView>(frameHeight);
    slot->setScale(side / frameHeight);
    return slot;
}

std::shared_ptr<velum::DisplayObject> pictureOf(const UnlockedItem& item) {
    auto holder = std::make_shared<velum::Container>();
    struct Draw {
        velum::Container& holder;
        void operator()(const BuildingTypeDIO* type) { BuildingSilhouetteUtil::getSilhouette(*type, holder); }
        void operator()(const TowerTypeDIO* type) {
            BuildingSilhouetteUtil::getTowerSilhouette(*type, holder);
        }
        void operator()(const SpellTypeDIO* type) { holder.addChild(getDisplayObject(type->portraitVisual)); }
        void operator()(const TroopTypeDIO* type) { holder.addChild(getDisplayObject(type->portraitVisual)); }
    };
    std::visit(Draw{*holder}, item.dio());
    return holder;
}
