#pragma once

#include <memory>
#include <optional>
#include <string>

#include "ui/Layout.h"
#include "ui/MPSprite.h"
#include "ui/ProgressBars.h"

// A property now, at the next level and at the highest.
struct Comparison {
    double current = 0, next = 0, most = 0;
    // What the bars show, where it differs from the numbers.
    std::optional<double> barCurrent = {}, barNext = {}, barMost = {};
};

// One property of a building, a tower, a troop or a spell: an icon, a name and the value.
class BaseSpecificInfoView : public MPSprite {
public:
    virtual void updateWithComparisonInfo(const Comparison&) {}
    virtual double visibleHeight() const { return height(); }
    virtual double visibleWidth() const { return width(); }

    static std::string roundIfNeeded(double value);  // two decimals at the most

protected:
    std::shared_ptr<velum::DisplayObject> addIcon(const std::string& assetId, double greatestHeight);
    void placeIcon(double bandHeight);
    std::shared_ptr<velum::DisplayObject> icon_;
};

// The value as a bar, with what the next level adds behind it.
class ProgressSpecificInfoView : public BaseSpecificInfoView {
public:
    static constexpr std::uint32_t CURRENT_LEVEL_PROGRESS_COLOR = 0x50478A;
    static constexpr std::uint32_t NEXT_LEVEL_PROGRESS_COLOR = 0xA194FF;
    static constexpr std::uint32_t UPGRADE_PROGRESS_COLOR = 0xAB217E;

    struct Look {
        std::string name, iconAssetId = {};
        std::string unitTextKey = {};  // a text with a place for the number
        double nameWidth = Layout::Row::nameWidth, barWidth = 360,
               nameOffsetY = 0;  // from the middle of the bar
    };
    explicit ProgressSpecificInfoView(const Look& look, const Comparison& values = {0, 0, 100, {}, {}, {}});

    void updateWithComparisonInfo(const Comparison& values) override;
    MPProgressBarWithLabel& nextLevelProgressBar() const { return *bar_; }
    void setNameOffsetY(double y);
    double visibleHeight() const override;
    double visibleWidth() const override;

protected:
    void drawLayout() override;

private:
    std::string amountText(double amount) const;

    Look look_;
    std::shared_ptr<MPProgressBarWithLabel> bar_;
    std::shared_ptr<AutoSizingTextField> name_;
};

// "Name: value" in one line.
class ShortLabelSpecificInfoView : public BaseSpecificInfoView {
public:
    ShortLabelSpecificInfoView(std::string name, const std::string& iconAssetId, double value = 0,
                               double labelWidth = Layout::Row::nameWidth, double labelMargin = 10);
    void updateWithComparisonInfo(const Comparison& values) override;

protected:
    void drawLayout() override;

private:
    std::string name_;
    double margin_;
    std::shared_ptr<AutoSizingTextField> label_;
};

// Name at the left, value at the right, on a dark band if wished.
class LabelSpecificInfoView : public BaseSpecificInfoView {
public:
    LabelSpecificInfoView(const std::string& name, const std::string& iconAssetId, double rowWidth,
                          double value = 0, bool withBand = false, double nameWidth = Layout::Row::nameWidth,
                          double iconMargin = 10);
    void updateWithComparisonInfo(const Comparison& values) override;

protected:
    void drawLayout() override;

private:
    double rowWidth_;
    std::shared_ptr<AutoSizingTextField> name_, value_;
};
