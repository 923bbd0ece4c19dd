#include "city/WarRoomViewManager.h"

#include "moraki/AnimationEffects.h"

void WarRoomViewManager::addParts() {
    for (GameSprite* part : mainSpriteHolder->gameSpriteChildren())
        if (part->view && part->view->assetId == "WarRoom_ship1") part->install<CosVerticalAnimation>();
}
