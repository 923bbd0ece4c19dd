#pragma once

#include "ui/ColorFilter.h"
#include "ui/ProgressBars.h"

// A large button that is a gauge, too: it fills up while something has to be waited for. The ribbon on its
// upper edge says how long, or that the waiting is over.
class GaugeButton : public MPSprite {
public:
    explicit GaugeButton(const std::string& iconAssetId);

    void showWaiting(double fraction, const std::string& timeLeft);  // 0 to 1
    void showReady(const std::string& text);
    // What a tap costs, in gold. It stands on the lower edge.
    void showPrice(int gold, bool isAffordable);
    // Asks to be looked at, with a bell.
    void shine();

    double fraction() const { return gauge_->progressBar().value(); }
    std::string text() const { return text_->text(); }

protected:
    void drawLayout() override;

private:
    void fill(double fraction);

    std::shared_ptr<InteractableMainframeProgressBar> gauge_;
    std::shared_ptr<MPSprite> icon_;  // grows and shrinks around its middle
    std::shared_ptr<velum::DisplayObject> ribbon_, clock_;
    std::shared_ptr<AutoSizingTextField> text_;
    std::shared_ptr<MPSprite> price_;
    std::pair<int, bool> shownPrice_{-1, false};  // and whether it is affordable
    std::shared_ptr<ColorFilter> light_ = std::make_shared<ColorFilter>();
};
