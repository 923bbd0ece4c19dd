#pragma once

#include <array>

#include "context/EventBus.h"
#include "net/ServerMessages.h"
#include "ui/Lists.h"
#include "ui/MPButton.h"
#include "ui/windows/GenericWindow.h"
#include "wire/RankingMessages.h"

struct UserInfo;

// --- The ranking

// The best of all, and where the player stands if that is not among them.
struct LeaderboardEvent {
    wire::Optional<wire::RankingPage> generalRankingPage{}, aroundRankingPage{};
    wire::ScoreboardType scoreboardType = wire::ScoreboardType::FAME_SCOREBOARD;
    wire::ScoreboardFilterType filterType = wire::ScoreboardFilterType::GLOBAL;

    static const EventType<LeaderboardEvent> UPDATED;
};
inline constexpr EventType<LeaderboardEvent> LeaderboardEvent::UPDATED{"updated"};

struct RankingEntry : velum::ListItem {
    wire::RankingInfo rankingInfo;
    int rank = 0;
    bool isMe = false;
    bool isGap = false;  // between the best and the player's neighbourhood
};

class LeaderboardUserRenderer : public MPItemRenderer {
public:
    static constexpr double rowHeight = 82;
    explicit LeaderboardUserRenderer(double width);
    void setData(Item item) override;

protected:
    void drawLayout() override;

private:
    std::shared_ptr<velum::Container> content_;
    std::shared_ptr<velum::DisplayObject> background_, ownBackground_, circle_, cup_;
    std::array<std::shared_ptr<velum::DisplayObject>, 4> lines_;  // between the columns
    std::shared_ptr<MPTextField> rank_, country_, level_;
    std::shared_ptr<AutoSizingTextField> name_, title_, score_;
};

// Everybody, the neighbours, the friends: one list at a time.
class LeaderboardPanel : public MPSprite {
public:
    using Filter = wire::ScoreboardFilterType;
    LeaderboardPanel(wire::ScoreboardType type, double width);

    wire::ScoreboardType type() const { return type_; }
    void updateRankingData(const LeaderboardEvent& news, std::int64_t ownId);
    void updateListWithFilterType(Filter filter);
    bool hasTab(Filter filter) const { return index(filter) < tabs_.size(); }
    bool isShown(Filter filter) const { return tabs_[index(filter)]->isSelected(); }
    bool isLoaded(Filter filter) const { return !rows_[index(filter)].empty(); }
    Signal<Filter> filterChosen;

private:
    static std::size_t index(Filter filter) { return static_cast<std::size_t>(filter); }

    wire::ScoreboardType type_;
    std::array<std::vector<velum::ListCollection::Item>, 3> rows_;
    std::array<std::shared_ptr<MPButton>, 3> tabs_;
    std::shared_ptr<MPList> list_;
    std::shared_ptr<MPTextField> comingSoon_;
};

class LeaderboardPanelMediator : public Mediator<LeaderboardPanel> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void request(LeaderboardPanel::Filter filter);

    LeaderboardPanel::Filter chosen_ = LeaderboardPanel::Filter::GLOBAL;  // may still be on its way
    Needs<ServerMessages> server{this};
    Needs<UserInfo> user{this};
};

// --- The window around it

class LeaderboardWindow;
struct LeaderboardWindowParams : FullScreenWindowParamsOf<LeaderboardWindow, LeaderboardWindowParams> {};

// Who has the most fame, and how long there is still to win some in this season.
class LeaderboardWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

    MPButton& seasonEndInfoButton() const { return *info_; }
    void updateSeasonRelatedText(double remainingMilliseconds, bool inSeason);

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::shared_ptr<LeaderboardPanel> panel_;
    std::shared_ptr<MPTextField> season_, time_;
    std::shared_ptr<velum::DisplayObject> frame_, clock_;
    std::shared_ptr<MPButton> info_;
    std::optional<bool> shownSeason_;
};

class LeaderboardWindowMediator : public GenericWindowMediator<LeaderboardWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    void countDown();

    Needs<UserInfo> user{this};
};

void bindLeaderboard(ServerMessages& messages);
