#include "game/windows/VictoryMeterStarView.h"

#include "services/AssetRepository.h"

VictoryMeterStarView::VictoryMeterStarView(bool filled, bool attacker, double scale)
    : filled_(filled), attacker_(attacker), scale_(scale) {
    show();
}

bool VictoryMeterStarView::updateView(bool filled, bool attacker) {
    if (filled == filled_ && attacker == attacker_) return false;
    filled_ = filled;
    attacker_ = attacker;
    show();
    return true;
}

void VictoryMeterStarView::show() {
    removeChildren();
    addChild(getDisplayObject(!filled_    ? "StarEmpty"
                              : attacker_ ? "StarYellow"
                                          : "StarRed"))
        ->setScale(scale_);
}
