#include "game/progress/LeaderboardWindow.h"

#include "state/UserInfo.h"
#include "ui/Interface.h"
#include "wire/Codec.h"
#include "wire/WireForm.h"

namespace {

std::string textsOf(const wire::RankingInfo& player) {
    const auto entry = std::make_shared<RankingEntry>();
    entry->rankingInfo = player;
    entry->rank = 1;
    LeaderboardUserRenderer row(800);
    row.setData(entry);
    std::string texts;
    row.find([&](velum::DisplayObject& part) {
        texts.append(part.shownText()) += '|';
        return false;
    });
    return texts;
}

}  // namespace

// A value that the server tells of a player is there to be read.
TEST(RankingRow, showsAllThatIsKnownOfAPlayer) {
    const Interface interface;
    const std::string before = textsOf({});
    for (const wire::FieldInfo& field : wire::RankingInfo::messageClass.fields()) {
        if (field.name == "entityId") continue;
        wire::RankingInfo player;
        wire::member<bool>(&player, field.presenceOffset) = true;
        void* value = &wire::member<std::byte>(&player, field.offset);
        if (field.kind == wire::Kind::string_)
            *static_cast<std::string*>(value) = "Ada";
        else
            *static_cast<std::int32_t*>(value) = 5;
        EXPECT_NE(textsOf(player), before) << field.name << " is not shown";
    }
}

// Three tabs are tapped one after the other, and their answers come whenever they like.
class Ranking : public testing::Test, protected Interface {
protected:
    using Filter = LeaderboardPanel::Filter;
    Ranking() {
        mediators().map<LeaderboardPanelMediator>();
        context.get<UserInfo>().gameProfile.gameId = "1";
    }

    void answer(Filter filter) {
        wire::RankingPage page;
        page.rankingInfos = {{.entityName = nameOf(filter)}};
        bus().dispatch(LeaderboardEvent::UPDATED, {.generalRankingPage = page, .filterType = filter});
    }
    static std::string nameOf(Filter filter) { return "Best of " + std::to_string(static_cast<int>(filter)); }
    static std::string shownIn(const LeaderboardPanel& panel) {
        const auto isList = [](velum::DisplayObject& part) {
            return dynamic_cast<MPList*>(&part) != nullptr;
        };
        const auto rows = dynamic_cast<MPList&>(*panel.find(isList)).renderers();
        return rows.empty() ? "nothing" : *rows[0]->dataAs<RankingEntry>()->rankingInfo.entityName;
    }
};

TEST_F(Ranking, showsTheTabThatWasChosenLast) {
    const Filter tabs[] = {Filter::GLOBAL, Filter::LOCAL, Filter::FRIENDS};
    for (const Filter first : tabs)
        for (const Filter second : tabs)
            for (const Filter last : tabs) {
                // The window has asked for the first one by itself.
                std::vector<Filter> answers{Filter::GLOBAL, first, second, last};
                std::ranges::sort(answers);
                do {
                    const auto panel =
                        stage().add<LeaderboardPanel>(wire::ScoreboardType::FAME_SCOREBOARD, 800.0);
                    for (const Filter tapped : {first, second, last}) panel->filterChosen.dispatch(tapped);
                    for (const Filter filter : answers) answer(filter);
                    EXPECT_EQ(shownIn(*panel), nameOf(last));
                    panel->removeFromParent(true);
                } while (std::ranges::next_permutation(answers).found);
            }
}
