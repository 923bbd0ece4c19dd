#include "ui/ButtonSkins.h"

#include "services/AssetRepository.h"
#include "ui/Tint.h"

std::shared_ptr<MPSprite> makeButtonSkin(const ButtonSkinStyle& style, double width, std::uint32_t color) {
    auto skin = std::make_shared<MPSprite>();
    auto body = skin->addChild(getScale3DisplayObject(std::string(style.body)));
    body->setWidth(width - 2 * style.bodyInset);
    // A body that is inset lies as far below the top edge of its rim.
    body->setPosition(style.bodyInset, style.bodyInset);
    tint(*body, color);
    if (style.rim.empty()) return skin;
    auto rim = skin->addChild(getScale3DisplayObject(std::string(style.rim)));
    rim->setWidth(width - 2 * style.rimInset);
    rim->setPosition(style.rimInset, style.rimY);
    return skin;
}
