#include "game/windows/Pictures.h"

#include <algorithm>

#include "services/AssetRepository.h"
#include "ui/BuildingSilhouetteUtil.h"

void placeIn(velum::DisplayObject& picture, Point corner, Size room, double scale) {
    picture.setScale(scale);
    const Rect bounds = picture.bounds();
    picture.setPosition(picture.x() + corner.x - bounds.x + (room.width - bounds.width) / 2,
                        picture.y() + corner.y - bounds.y + (room.height - bounds.height) / 2);
}

void fitInto(velum::DisplayObject& picture, Point corner, Size room) {
    picture.setScale(1);
    if (picture.width() <= 0 || picture.height() <= 0) return;
    placeIn(picture, corner, room,
            std::min({room.width / picture.width(), room.height / picture.height(), 1.0}));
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

UnlockedSlotView::UnlockedSlotView(const UnlockedItem& item) {
    constexpr double margin = 4, building = 0.9;
    const auto picture = addChild(pictureOf(item));
    const auto frame = addChild(getScale3DisplayObject("SkewedTroopBg"));
    frame->setWidth(side);
    picture->setScale(1);
    const double scale = (side - margin) / std::max(picture->width(), picture->height());
    const bool isBuilding = item.unlockedItemType() == UnlockedItemType::BUILDING ||
                            item.unlockedItemType() == UnlockedItemType::TOWER;
    placeIn(*picture, {}, {side, side}, isBuilding ? building * scale : scale);
}
