#include "ui/layers/TransitionLayers.h"

#include <iterator>

#include "base/Numbers.h"
#include "services/AssetRepository.h"
#include "services/AtlasManager.h"
#include "ui/Layout.h"
#include "ui/StageCover.h"
#include "ui/UIComponentFactory.h"
#include "velum/Velum.h"

using velum::theJuggler;

namespace {

// A coordinate: parts of the stage's and of the cloud's length, and some units more.
struct Place {
    double ofStage, ofCloud, units = 0;
    double in(double stage, double cloud) const { return ofStage * stage + ofCloud * cloud + units; }
};
struct CloudPath {
    std::uint32_t color;
    double scale;
    Place startX, startY, restX, endX;
    bool fades = false;
};
// Two behind the hero, the others before him.
constexpr int cloudsBehindHero = 2;
constexpr CloudPath paths[] = {
    {0x4C3E69, 15, {0, -0.5}, {0, 0.28}, {1, -0.43 / 3}, {1, 0.5}},
    {0x9D8BB5, -10, {0, -0.5}, {0, 0.5, -10}, {0, 0.2}, {0, -1}, true},
    {0xCFABE8, 5, {0, -0.5}, {1, -0.2}, {1, -0.43}, {0, -1}},
    {0x8E85EF, 6, {0, -0.5}, {1, -1 / 3.0}, {0, 1 / 3.0}, {0, -1}, true},
    {0x695E9A, -6, {0, -0.5}, {1, -1 / 3.0}, {0.5, 0}, {0, -1}},
    {0xD6B4F5, -5, {1, 1, 20}, {1, -0.2}, {0, 1}, {1, 1}},
};

}  // namespace

void BattleTransitionLayer::build(double darkness) {
    const auto [W, H] = stageSize();
    content_ = add<MPSprite>();
    backdrop_ = content_->add<StageCover>(0x31193F);
    backdrop_->setAlpha(darkness);
    for (std::size_t i = 0; i < std::size(paths); ++i) {
        const CloudPath& path = paths[i];
        if (i == cloudsBehindHero) {
            hero_ = content_->addChild(getDisplayObject("SeekerTransition"));
            hero_->setPosition(-hero_->width(), H - hero_->height());
        }
        auto cloud = content_->addChild(getDisplayObject("WhiteCloud"));
        cloud->setPivotX(cloud->width() / 2);
        cloud->setPivotY(cloud->height() / 2);
        cloud->setScale(path.scale);  // below 0 it stands on its head
        auto color = std::make_shared<ColorFilter>();
        color->setColor(path.color);
        cloud->setFilter(color);
        cloud->setPosition(path.startX.in(W, cloud->width()), path.startY.in(H, cloud->height()));
        clouds_.push_back(cloud);
    }
    header_ = UIComponentFactory::createAndAddTextField(
        *content_, W,
        getTextFormat(Layout::Curtain::text, velum::TextAlign::center, 0x692570, TextFormats::WHITE_FILTERS));
    advice_ = UIComponentFactory::createAndAddTextField(
        *content_, W, getTextFormat(Layout::Curtain::advice, velum::TextAlign::center));
    for (const auto& words : {header_, advice_}) {
        words->setWordWrap(true);
        words->setAlpha(0);
    }
    header_->setPosition(0, Layout::Curtain::textY);
    advice_->setPosition(0, H - Layout::Curtain::adviceAboveFoot);
}

void BattleTransitionLayer::drawLayout() {
    for (const auto& words : {header_, advice_})
        if (words) words->setWidth(stageSize().width);
}

void BattleTransitionLayer::show(const std::string& header, bool withWords, const std::string& advice) {
    if (hiding_) hiding_->cancel();
    setVisible(true);
    // Half gone: hero and clouds come in anew, and what is dark stays dark.
    const double darkness = leaving_ ? backdrop_->alpha() : 0;
    if (std::exchange(leaving_, false)) removeContent();
    if (!content_) build(darkness);
    header_->setText(header);
    header_->setVisible(withWords);
    advice_->setText(advice);
    advice_->setVisible(withWords);

    using velum::easeOut;
    theJuggler().tween(backdrop_, 0.8).alpha(1).ease(easeOut);
    for (const auto& words : {header_, advice_})
        theJuggler().tween(words, 0.6).alpha(1).ease(easeOut).after(0.1);
    theJuggler()
        .tween(hero_, 0.5)
        .x(stageSize().width / 2 - Layout::Curtain::heroLeft)
        .ease(easeOut)
        .after(0.5);
    for (std::size_t i = 0; i < clouds_.size(); ++i)
        theJuggler()
            .tween(clouds_[i], 0.4)
            .x(paths[i].restX.in(stageSize().width, clouds_[i]->width()))
            .ease(easeOut)
            .after(0.8);
}

void BattleTransitionLayer::hide() {
    if (hiding_ && hiding_->isRunning()) return;
    constexpr double untilSettled = 0.8;
    hiding_ = theJuggler().call(untilSettled, *this, [this] { sweepOut(); });
}
void BattleTransitionLayer::sweepOut() {
    using velum::easeOut;
    if (!content_) return end();
    if (theAtlasManager().isReading()) return hiding_->start();
    leaving_ = true;
    for (const auto& part : content_->children()) theJuggler().removeTweens(*part);
    theJuggler().tween(backdrop_, 0.8).alpha(0).ease(easeOut);
    for (const auto& words : {header_, advice_}) theJuggler().tween(words, 0.5).alpha(0).ease(easeOut);
    theJuggler().tween(hero_, 0.6).alpha(0).x(stageSize().width).ease(easeOut);
    for (std::size_t i = 0; i < clouds_.size(); ++i) {
        const double endX = paths[i].endX.in(stageSize().width, clouds_[i]->width());
        auto tween = theJuggler().tween(clouds_[i], 0.4).x(endX).ease(easeOut);
        if (paths[i].fades) tween.alpha(0);
    }
    hiding_ = theJuggler().call(0.8, *this, [this] { end(); });
}
void BattleTransitionLayer::removeContent() {
    removeChildren(true);
    content_.reset();
    backdrop_.reset(), hero_.reset(), header_.reset(), advice_.reset();
    clouds_.clear();
}
void BattleTransitionLayer::end() {
    removeContent();
    leaving_ = false;
    setVisible(false);
    for (const auto& run : std::exchange(afterwards_, {})) run();
}

bool BattleTransitionLayer::checkBattleTransitionLayer(const Owner& owner, std::function<void()> afterwards) {
    if (!isVisible()) return true;
    afterwards_.emplace_back(owner, std::move(afterwards));
    return false;
}

LoadingLayer::LoadingLayer() {
    setVisible(false);
    curtain_ = add<StageCover>();
    caption_ = add<MPSprite>();
    label_ = UIComponentFactory::createAndAddTextField(
        *caption_, 202, getCaptionTextFormat(22, velum::TextAlign::center, 0xFFFFFF), "User data loading...");
    validateLayout();
}
void LoadingLayer::drawLayout() {
    caption_->setPivotX(half(label_->width()));
    caption_->setPivotY(half(label_->height()));
    caption_->setPosition(stageSize().width / 2, stageSize().height / 2);
}
void LoadingLayer::show(OwnedCall<> whenShown) {
    if (showing_) return;
    showing_ = true;
    setVisible(true);
    curtain_->setAlpha(0);
    caption_->setScale(0);
    theJuggler().tween(curtain_, 0.2).alpha(1);
    theJuggler()
        .tween(caption_, 0.4)
        .scale(1)
        .ease(velum::easeOutBounce)
        .onEnd(*this, [this, whenShown = std::move(whenShown)] {
            showing_ = false;
            whenShown();
        });
}
void LoadingLayer::hide() {
    theJuggler().tween(curtain_, 0.2).alpha(0).onEnd(*this, [this] { setVisible(false); });
    theJuggler().tween(caption_, 0.1).scale(0);
}
