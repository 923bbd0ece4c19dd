#include "ui/layers/RootScreen.h"

// Whether a part is visible is its HUD's own affair, so it becomes transparent.
void UILayer::showParts(unsigned parts) {
    for (const auto& child : children())
        child->setAlpha(parts == everything || partOf(*child) & parts ? 1 : 0);
    validateLayout();
}

// What is transparent leaves the tap to whatever lies below the HUD.
velum::DisplayObject* UILayer::hitTest(Point local, bool forTouch) {
    velum::DisplayObject* const hit = MPSprite::hitTest(local, forTouch);
    const velum::DisplayObject* part = hit;
    while (part && part->parent() != this) part = part->parent();
    return part && part->alpha() == 0 ? nullptr : hit;
}

RootScreen::RootScreen() {
    hud_ = add<UILayer>();
    hud_->setVisible(false);
    windows_ = add<WindowLayer>();
    tooltips_ = add<TooltipLayer>();
    loading_ = add<LoadingLayer>();
    transition_ = add<BattleTransitionLayer>();
    notices_ = add<FloatingTextLayer>();
    notices_->setTouchable(false);
    notices_->takenBelow = [this] { return hud_->takenBelow(); };
    tutorial_ = add<TutorialLayer>();
}

void RootScreen::changeScreen(std::shared_ptr<BaseScreen> screen, bool showHud) {
    hud_->setVisible(showHud);
    if (screen_) removeChild(*screen_, true);
    screen_ = std::move(screen);
    addChildAt(screen_, 0);
}

void RootScreen::changeHud(std::shared_ptr<UILayer> hud) {
    const int place = childIndex(*hud_);
    removeChild(*hud_, true);
    hud_ = std::move(hud);
    addChildAt(hud_, place);
}

void RootScreen::celebrate(Celebration kind, std::shared_ptr<MPSprite> layer) {
    endCelebration(kind);
    addChildAt(layer, childIndex(*windows_));
    celebrations_[kind] = std::move(layer);
}
void RootScreen::endCelebration(Celebration kind) {
    if (const auto ended = celebrations_.extract(kind)) removeChild(*ended.mapped());
}
bool RootScreen::isAtRest() const {
    return !windows_->hasWindows() && celebrations_.empty() && !hud_->isBusy() &&
           !(screen_ && screen_->isBusy());
}
MPSprite* RootScreen::topCelebration() const {
    const auto layer = [](const auto& entry) { return entry.second.get(); };
    const auto place = [&](const MPSprite* one) { return childIndex(*one); };
    const auto top =
        std::ranges::max_element(celebrations_, {}, [&](const auto& e) { return place(layer(e)); });
    return top == celebrations_.end() ? nullptr : layer(*top);
}
MPSprite* RootScreen::celebration(Celebration kind) const {
    const auto found = celebrations_.find(kind);
    return found == celebrations_.end() ? nullptr : found->second.get();
}
