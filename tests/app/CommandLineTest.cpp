#include "app/CommandLine.h"

#include <gmock/gmock.h>

#include "services/Constants.h"

using testing::HasSubstr;

namespace {

CommandLine read(std::vector<const char*> arguments) {
    return readCommandLine(arguments);
}

}  // namespace

TEST(CommandLine, changesSettings) {
    const CommandLine result = read({"--set", "tolm_api_url= http://x/?a=b ", "--data-dir", "/games"});
    EXPECT_FALSE(result.answer);
    EXPECT_EQ(result.dataDir, "/games");
    theConstants().load();
    EXPECT_EQ(theConstants().TOLM_API_URL, "http://x/?a=b");
    unsetenv("VARN_TOLM_API_URL");
    theConstants().load();
}

TEST(CommandLine, answersInsteadOfStarting) {
    EXPECT_THAT(*read({"--version"}).answer, HasSubstr("Varn "));
    EXPECT_THAT(*read({"--help"}).answer, HasSubstr("WEB_API_END_POINT_URL"));
    EXPECT_FALSE(read({"--help"}).isMistake);
    for (const std::vector<const char*>& mistake : {std::vector{"--fast"},
                                                    {"--data-dir"},
                                                    {"--data-dir", ""},
                                                    {"--set", "nothing"},
                                                    {"--set", "=value"},
                                                    {"--set", "WEB_API=http://my-pc"}}) {
        EXPECT_TRUE(read(mistake).isMistake) << mistake[0];
        EXPECT_TRUE(read(mistake).answer) << mistake[0];
    }
}
