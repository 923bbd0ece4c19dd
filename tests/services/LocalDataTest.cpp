/*
 * Checks what the game keeps on disk: settings, the protected profile, and configuration files
 * with their versions. Each test works in a Kept folder of its own. A newly made
 * ConfigurationFileService stands for the next run of the game, as it knows only what the disk
 * tells it; files are written beside the loop, so awaitDisk() comes before such a look.
 */
#include <gmock/gmock.h>

#include "platform/LocalStore.h"
#include "services/ConfigurationFileService.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "services/Kept.h"

using namespace ConfigFileNameUtil;
using namespace EncryptedLocalStoreUtil;
using testing::UnorderedElementsAre;

TEST(EncryptedLocalStoreUtil, answersInTexts) {
    const Kept kept;
    setLocalData(KEY_MUSIC_ENABLED, false);
    // A stored false comes back as text, which keeps it apart from a setting that is absent.
    EXPECT_EQ(getLocalData(KEY_MUSIC_ENABLED), "false");
    removeLocalData(KEY_MUSIC_ENABLED);
    EXPECT_EQ(getLocalData(KEY_MUSIC_ENABLED), std::nullopt);
}

TEST(EncryptedLocalStoreUtil, movesTheProfileToWhereNobodyElseReadsIt) {
    const Kept kept;
    // Returns right after asking, so it relies on the answer coming before getProtectedData() is
    // done.
    const auto profile = [] {
        std::string text;
        getProtectedData(KEY_USER_PROFILE, Connections(),
                         [&](const Protected& answer) { text = answer.text; });
        return text;
    };
    // Put into the ordinary store, where the first question finds it and takes it away. The second
    // must then be answered from the protected place.
    platform::theLocalStore().set(KEY_USER_PROFILE, "the key to the account");
    EXPECT_EQ(profile(), "the key to the account");
    EXPECT_EQ(platform::theLocalStore().get(KEY_USER_PROFILE), std::nullopt);
    EXPECT_EQ(profile(), "the key to the account");
    removeLocalData(KEY_USER_PROFILE);
    EXPECT_EQ(profile(), "");
}

TEST(ConfigurationFileService, keepsFilesWithTheirVersions) {
    const Kept kept;
    ConfigurationFileService service;
    service.saveConfigFiles({{std::string(KEY_CONFIG_FILE_NAME_DOMAIN), R"({"gold": 1})", 7},
                             {std::string(KEY_CONFIG_FILE_NAME_LANGUAGE), "{}", 3},
                             {"../../elsewhere", "{}", 1}});
    awaitDisk();

    EXPECT_EQ(readJSONFromFile(KEY_CONFIG_FILE_NAME_DOMAIN), Json({{"gold", 1}}));
    std::vector<std::pair<std::string, int>> versions;
    // Names four files, with 0 for those not saved. The language file is not among them though it
    // was saved, and neither is the name that leads out of the folder.
    for (const auto& file : service.getConfigFileVersions(true))
        versions.emplace_back(file.name, file.version);
    EXPECT_THAT(versions, UnorderedElementsAre(std::pair("dom", 7), std::pair("cli", 0), std::pair("vis", 0),
                                               std::pair("ach", 0)));
    EXPECT_EQ(ConfigurationFileService().versionOf(KEY_CONFIG_FILE_NAME_LANGUAGE), 3);
}

TEST(ConfigurationFileService, asksAgainForADamagedFile) {
    const Kept kept;
    const std::string name(KEY_CONFIG_FILE_NAME_VISUAL);
    const std::filesystem::path file = platform::storageFolder().path() / name;
    // Cut short, well formed but no object, and empty. Saving again at the start of each round
    // makes sure that the 0 comes from this damage and not from the last.
    for (const char* damaged : {R"({"towers": [1, 2)", "[]", ""}) {
        ConfigurationFileService().saveConfigFiles({{name, R"({"towers": [1, 2]})", 5}});
        awaitDisk();
        EXPECT_EQ(ConfigurationFileService().versionOf(name), 5);
        std::ofstream(file) << damaged;
        EXPECT_EQ(ConfigurationFileService().versionOf(name), 0) << damaged;
    }
    std::filesystem::remove(file);
    EXPECT_EQ(ConfigurationFileService().versionOf(name), 0);
}

// The game goes on with the new one, and the next login brings it again.
TEST(ConfigurationFileService, remembersNoVersionOfAFileThatCannotBeWritten) {
    const Kept kept;
    ConfigurationFileService service;
    const std::string name(KEY_CONFIG_FILE_NAME_CLIENT), other(KEY_CONFIG_FILE_NAME_VISUAL);
    // A folder in its place is what even root cannot write over.
    std::filesystem::create_directories(platform::storageFolder().path() / name / "in the way");
    service.saveConfigFiles({{name, "{}", 9}, {other, "{}", 9}});
    awaitDisk();
    // The running service goes by what it was handed; a new one finds nothing on the disk. The
    // other file of the same call is kept all the same.
    EXPECT_EQ(service.versionOf(name), 9);
    EXPECT_EQ(ConfigurationFileService().versionOf(name), 0);
    EXPECT_EQ(ConfigurationFileService().versionOf(other), 9);
}

TEST(readJSONFromFile, makesAMissingFile) {
    const Kept kept;
    EXPECT_EQ(readJSONFromFile("Cities"), Json::array());
    // No awaitDisk() is needed here: the new file can be read at once.
    EXPECT_EQ(platform::storageFolder().read("Cities"), "[]");
}
