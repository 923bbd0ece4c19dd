#include "game/hud/SceneOverlay.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/i18n.h"
#include "ui/UIComponentFactory.h"

namespace {

// Its lower middle stands at the point.
void standAt(velum::DisplayObject& sign, Point at) {
    sign.setPosition(at.x - half(sign.width()), at.y - sign.height());
}

}  // namespace

// --- CanvasOptionsPanel

CanvasOptionsPanel::CanvasOptionsPanel()
    : cancelButton(add<MPRigidButton>("overlayCancel", "overlayCancel")),
      okButton(add<MPRigidButton>("overlayCheck", "overlayCheck")),
      arrow_(add<TutorialArrow>()),
      hint_(UIComponentFactory::createAndAddTextField(*this, velum::unset, signTextFormat(),
                                                      i18n("ui.common.warning.badplace"))) {
    hint_->setTouchable(false);
    allowOk(true);
    validateLayout();
}
void CanvasOptionsPanel::drawLayout() {
    constexpr double gap = 45;
    okButton->setX(cancelButton->width() + gap);
    hint_->setPosition(half(okButton->x() + okButton->width() - hint_->width()), -hint_->height() - 10);
    placeOver(building_);  // buttons get their size on the stage only
}
void CanvasOptionsPanel::pointAtOk(bool points) {
    constexpr double above = 100;
    arrow_->pointAt(points ? std::optional(Point{okButton->x() + half(okButton->width()), -above})
                           : std::nullopt);
}
void CanvasOptionsPanel::allowOk(bool isFree) {
    okButton->setEnabled(isFree);
    hint_->setVisible(!isFree);
    if (!isFree) pointAtOk(false);
}
void CanvasOptionsPanel::sayWhatIsMissing(bool onlyAGap) {
    const std::string words = i18n(onlyAGap ? "ui.common.warning.nogap" : "ui.common.warning.badplace");
    if (hint_->text() == words) return;
    hint_->setText(words);
    validateLayout();
}
void CanvasOptionsPanel::placeOver(Point building) {
    constexpr double above = 50;
    building_ = building;
    setPosition(building.x - scaleX() * (okButton->x() + okButton->width()) / 2,
                building.y - scaleX() * okButton->height() - above);
}
void CanvasOptionsPanel::updateSceneScale(double scale) {
    constexpr double smallestButton = 58;  // on the stage
    setScale(std::max(1.0, smallestButton / (okButton->height() * scale)));
    placeOver(building_);
}

// --- SceneOverlay

void SceneOverlay::follow(Point at, double scale) {
    setPosition(at.x, at.y);
    setScale(scale);
    if (panel_) panel_->updateSceneScale(scale);
}

void SceneOverlay::showSign(std::shared_ptr<BuildingSignView> sign, Point at) {
    removeSign(sign->instanceId);
    signs_[sign->instanceId] = sign;
    signLayer_->addChild(sign);
    standAt(*sign, at);
}
void SceneOverlay::moveSign(int instanceId, Point at) {
    if (const auto found = signs_.find(instanceId); found != signs_.end()) standAt(*found->second, at);
}
void SceneOverlay::removeSign(int instanceId) {
    if (const auto sign = signs_.extract(instanceId)) sign.mapped()->removeFromParent(true);
}
void SceneOverlay::removeAllSigns() {
    while (!signs_.empty()) removeSign(signs_.begin()->first);
}

CanvasOptionsPanel& SceneOverlay::showPanel() {
    closePanel();
    panel_ = add<CanvasOptionsPanel>();
    panel_->updateSceneScale(scaleX());
    return *panel_;
}
void SceneOverlay::closePanel() {
    if (const auto panel = std::exchange(panel_, nullptr)) removeChild(*panel, true);
}
