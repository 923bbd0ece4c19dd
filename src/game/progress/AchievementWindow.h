#pragma once

#include <array>

#include "data/AchievementTypeDIO.h"
#include "game/windows/VictoryMeterStarView.h"
#include "state/UserInfo.h"
#include "ui/Lists.h"
#include "ui/windows/GenericWindow.h"

class AchievementManager;
class DomainInfo;

class AchievementWindow;
// A tap beside the banners closes it.
struct AchievementWindowParams : FullScreenWindowParamsOf<AchievementWindow, AchievementWindowParams> {
    AchievementWindowParams() { closeButtonEnabled = false; }
};

// The player's step in one family, and what the rules say of it.
struct AchievementEntry : velum::ListItem {
    AchievementInfo info;
    const AchievementTypeDIO* dio = nullptr;

    int earnedStars() const {
        return info.starLevel + (info.state == AchievementStateType::COMPLETED ? 1 : 0);
    }
};

// A banner with the stars of a family, its present task and the reward for it. A star that comes while one
// looks at the banner flies to its place.
class AchievementRenderer : public MPItemRenderer {
public:
    static constexpr double cardWidth = 270, cardHeight = 437;
    AchievementRenderer();

    void setData(Item item) override;
    MPButton& claimButton() const { return *claim_; }
    Signal<const velum::DisplayObject&> starGained;  // and the gems that come with it

protected:
    void drawLayout() override;

private:
    static constexpr std::array STAR_SCALES{0.73, 1.0, 1.34, 1.0, 0.73};

    void showStars(const AchievementEntry& entry);
    void gainStar(std::size_t index);

    std::array<std::shared_ptr<VictoryMeterStarView>, STAR_SCALES.size()> stars_;
    std::shared_ptr<velum::Container> flyingStars_;
    std::shared_ptr<velum::DisplayObject> banner_, rewardFrame_, gem_;
    std::shared_ptr<MPTextField> title_, progressCaption_, task_, rewardCaption_, reward_;
    std::shared_ptr<MPProgressBarWithLabel> progress_;
    std::shared_ptr<MPButton> claim_;
    int shownFamily_ = -1, shownStars_ = -1;
};

// All families of achievements, side by side before the darkened city.
class AchievementWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

    MPList& achievementList() const { return *list_; }
    void initialize(std::vector<velum::ListCollection::Item> entries);
    // Each banner stays where it is, and takes what is new of its family. What is not new is shown again: a
    // claim that was refused can be made once more.
    void update(const std::vector<std::shared_ptr<AchievementEntry>>& entries);

protected:
    std::shared_ptr<velum::DisplayObject> createBackground() override { return nullptr; }
    void initLayout() override;
    void drawLayout() override;

private:
    void payOut(const velum::DisplayObject& gem);

    std::shared_ptr<MPList> list_;
};

class AchievementWindowMediator : public GenericWindowMediator<AchievementWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    std::vector<std::shared_ptr<AchievementEntry>> entries() const;
    void showWaitingReward(double seconds);

    bool hasClaimed_ = false;
    Needs<AchievementManager> achievements{this};
    Needs<DomainInfo> domain{this};
};
