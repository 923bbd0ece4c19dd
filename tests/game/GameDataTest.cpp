#include <gtest/gtest.h>

#include <limits>

#include "data/GameContent.h"
#include "game/session/WebLogin.h"
#include "platform/Files.h"
#include "services/ConfigurationFileService.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "services/Kept.h"

using namespace ConfigFileNameUtil;

TEST(GameData, isOnlyReplacedByWhatCanBePlayed) {
    const Kept kept;
    const GameDataFiles files = gameContent();
    wire::ClientConfiguration all;
    for (const auto& [name, file] : {std::pair{KEY_CONFIG_FILE_NAME_DOMAIN, &files.domain},
                                     {KEY_CONFIG_FILE_NAME_CLIENT, &files.client},
                                     {KEY_CONFIG_FILE_NAME_VISUAL, &files.visual},
                                     {KEY_CONFIG_FILE_NAME_ACHIEVEMENT, &files.achievement}}) {
        wire::ClientConfigFile& sent = all.configFiles.emplace_back();
        sent.name = std::string(name);
        sent.value = file->dump();
        sent.version = 7;
    }
    Context first;
    ASSERT_TRUE(adoptGameData(first, all));
    awaitDisk();

    Json domain = files.domain;
    domain["buildings"][0]["baseSize"] = std::numeric_limits<int>::max();
    for (const std::string& broken : {domain.dump(), std::string("{")}) {
        wire::ClientConfiguration news;
        news.configFiles = {all.configFiles[0]};
        news.configFiles[0].value = broken;
        news.configFiles[0].version = 8;
        Context next;
        EXPECT_FALSE(adoptGameData(next, news));
        EXPECT_EQ(platform::storageFolder().read(KEY_CONFIG_FILE_NAME_DOMAIN), files.domain.dump());
        Context afterwards;
        EXPECT_EQ(afterwards.get<ConfigurationFileService>().versionOf(KEY_CONFIG_FILE_NAME_DOMAIN), 0)
            << "the next login asks for it again";
        EXPECT_TRUE(adoptGameData(afterwards, {})) << "and until then it is played with the old one";
    }
}
