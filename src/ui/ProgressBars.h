#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "ui/ColorFilter.h"
#include "ui/MPSprite.h"
#include "ui/TextFields.h"
#include "velum/controls/ProgressBar.h"

// How the kinds of bars differ.
struct ProgressBarStyle {
    enum class Picture { plain, scale3, scale9 };
    bool vertical = false;
    std::string_view background;
    Picture backgroundKind = Picture::scale3;
    std::string_view fill, fillLight;  // the light lies above the fill and keeps its colours
    Picture fillKind = Picture::scale3;
    double padding = 0;
    Point labelNudge;                        // of a label that is not centred
    std::uint32_t color = 0, backColor = 0;  // where the owner gives none; 0: as the pictures are
};
namespace ProgressBarStyles {
using enum ProgressBarStyle::Picture;
inline constexpr ProgressBarStyle plainBar{
    false, "ProgressbarBg", scale3,  "ProgressbarFill", "ProgressbarFillLight", scale3, 1,
    {},    0x50478A,        0xA194FF};
inline constexpr ProgressBarStyle mainframe{
    false,   "MFProgressBarBg", scale3,  "MFProgressBarFill", "MFProgressBarFillLight", scale3, 3,
    {47, 0}, 0xF0B429,          0xFFE08A};
inline constexpr ProgressBarStyle interactable{
    true, "MFBigEmptyButtonBg", plain, "MFBigBlueButtonBg", "", scale3, 0, {}, 0, 0};
inline constexpr ProgressBarStyle overlay{
    false, "OverlayProgressBg", scale9, "OverlayProgressFg", "", scale9, 2, {}, 0xBAE42A, 0xBAE42A};
inline constexpr ProgressBarStyle energy{false,
                                         "LargeProgressBarBg",
                                         scale3,
                                         "LargeProgressBarFill",
                                         "LargeProgressBarFillLight",
                                         scale3,
                                         1,
                                         {49, 2},
                                         0x96CA37,
                                         0x00A600};
inline constexpr ProgressBarStyle heroLife{
    true, "SeekerPortrait", plain, "BattleProgressBarFg", "", scale3, 0, {}, 0, 0};
}  // namespace ProgressBarStyles

// Shows its fill only. The two bars of a pair have one background between them.
class NoBgProgressBar : public velum::ProgressBar {
public:
    using ProgressBar::ProgressBar;

protected:
    void backgroundRefreshed(velum::DisplayObject* background) override;
};

// From the top down, it shows what is left below the value.
class BattleHealthProgressBar : public NoBgProgressBar {
public:
    BattleHealthProgressBar() : NoBgProgressBar(VerticalFill::fromTop) {}
    velum::DisplayObject& bottomFill() const { return *fillSkin(); }

protected:
    void laidOut(velum::DisplayObject* fill, const Rect& inner) override;
};

// What a bar is filled with: a picture that can be tinted, perhaps under a light.
class ProgressBarFillSkin : public MPSprite {
public:
    ProgressBarFillSkin(const ProgressBarStyle& style, double height);
    void setWidth(double width) override;
    void setColor(std::uint32_t color);

private:
    std::shared_ptr<velum::DisplayObject> fill_, light_;
};

// Two bars over each other and a label on top. When the value changes, the front one flashes, and between the
// two one sees what was gained or lost.
class MPProgressBarWithLabel : public MPSprite {
public:
    explicit MPProgressBarWithLabel(const ProgressBarStyle& style = ProgressBarStyles::plainBar)
        : style_(style) {}

    // Makes the bars and the label; the factory calls it.
    void initLayout();
    // Skins need the height of their bar.
    virtual void createSkins(double height);

    velum::ProgressBar& progressBar() const { return *front_; }
    velum::ProgressBar& backProgressBar() const { return *back_; }
    AutoSizingTextField& label() const { return *label_; }
    const ProgressBarStyle& style() const { return style_; }
    ColorFilter& flashFilter() const { return *filter_; }

    void setLabelOffsetX(double x);
    void setLabelOffsetY(double y);
    void setLabelWidth(double width);
    // A colour of 0 changes nothing.
    void updateFillSkinColor(std::uint32_t color, std::uint32_t backColor);

    virtual void updateValue(double value, double barDuration = 0.5, double brightnessDuration = 0.2);
    void updateMinMax(double minimum, double maximum);
    // Smaller changes, as a part of the maximum, neither flash nor glide.
    double animationThresholdRatio = 0;

    virtual void flash(double brightnessDuration);

protected:
    // The one behind and the one in front. A kind may have bars of its own.
    virtual std::shared_ptr<velum::ProgressBar> makeBackBar() const;
    virtual std::shared_ptr<velum::ProgressBar> makeFrontBar() const;
    void drawLayout() override;
    void moveBar(velum::ProgressBar& bar, double value, double seconds);  // 0: at once
    std::shared_ptr<velum::ProgressBar> front_, back_;

private:
    ProgressBarStyle style_;
    std::shared_ptr<AutoSizingTextField> label_;
    std::shared_ptr<ColorFilter> filter_;
    double labelOffsetX_ = velum::unset, labelOffsetY_ = velum::unset;
    double storedValue_ = 0;
};

class MainframeProgressBar : public MPProgressBarWithLabel {
public:
    MainframeProgressBar() : MPProgressBarWithLabel(ProgressBarStyles::mainframe) {}
};
class InteractableMainframeProgressBar : public MPProgressBarWithLabel {
public:
    InteractableMainframeProgressBar() : MPProgressBarWithLabel(ProgressBarStyles::interactable) {}
};
class OverlayProgressBar : public MPProgressBarWithLabel {
public:
    OverlayProgressBar() : MPProgressBarWithLabel(ProgressBarStyles::overlay) {}
};

class BattleEnergyProgressBarWithLabel : public MPProgressBarWithLabel {
public:
    BattleEnergyProgressBarWithLabel() : MPProgressBarWithLabel(ProgressBarStyles::energy) {}
};

// The hero in battle: a veil comes down over the portrait as far as life is lost, and what is left flashes.
class BattleHealthProgressBarWithLabel : public MPProgressBarWithLabel {
public:
    BattleHealthProgressBarWithLabel() : MPProgressBarWithLabel(ProgressBarStyles::heroLife) {}
    void setHeroAssetId(const std::string& portrait);
    void createSkins(double height) override;
    void flash(double brightnessDuration) override;

protected:
    std::shared_ptr<velum::ProgressBar> makeBackBar() const override;
    std::shared_ptr<velum::ProgressBar> makeFrontBar() const override;
};

// Its label counts up to a new amount.
class ResourceProgressBar : public MainframeProgressBar {
public:
    void animateText(int amount, double duration = 2.5, bool shouldPlaySFX = true);
    void updateWithoutAnimation(int amount);

private:
    int counted() const { return counted_; }
    void setCounted(int amount) { counted_ = amount; }

    int counted_ = -1;
};

// It turns by itself: whoever makes the badge pulse does not stop it.
class LevelRing : public velum::Container {
public:
    LevelRing();
    double fraction() const { return fraction_; }
    void setFraction(double fraction);

private:
    double fraction_ = 0;
};

// The player's level, in a circle that fills with experience. A gain of levels fills it once for each.
class LevelProgressBar : public MPSprite {
public:
    LevelProgressBar();
    void updateWithLevel(int level) { targetLevel_ = level; }
    void updateWithXp(double fraction);  // 0 to 1, of the level; starts the movement
    void updateWithHero(const std::string& portraitAssetId);

    double piePercentage() const { return ring_->fraction(); }
    void setPiePercentage(double fraction) { ring_->setFraction(fraction); }
    int shownLevel() const { return shownLevel_; }

protected:
    void drawLayout() override;

private:
    void step();

    std::shared_ptr<velum::DisplayObject> background_, portrait_;
    std::shared_ptr<LevelRing> ring_;
    std::shared_ptr<MPTextField> label_;
    int shownLevel_ = 0, targetLevel_ = 0;
    double targetPie_ = 0;
};
