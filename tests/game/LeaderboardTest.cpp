#include "game/progress/LeaderboardWindow.h"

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
