#include "SourceFolder.h"
#include "net/MessageMap.h"

#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <regex>

// The schema says beside each message which number it travels under.
TEST(MessageMap, followsTheSchema) {
    std::map<std::string_view, const wire::MessageClass*> classes;
    for (const wire::MessageClass* type : wire::allMessageClasses()) classes[type->name()] = type;

    std::ifstream schema(sourceFolder() + "/src/wire/varn.proto");
    const std::regex numbered(R"(message (\w+) \{  // type (\d+).*)");
    std::smatch found;
    int count = 0;
    for (std::string line; std::getline(schema, line);) {
        if (!std::regex_match(line, found, numbered)) continue;
        ++count;
        const wire::MessageClass* type = classes.at(found.str(1));
        const auto number = static_cast<wire::MessageTypes>(std::stoi(found[2]));
        const bool isForWeb = number >= wire::MessageTypes::TYPE_WEB_AUTH_MSG &&
                              number <= wire::MessageTypes::TYPE_LIKE_US_RESPONSE_MSG;
        const MessageMap& map = isForWeb ? webMessageMap : serverMessageMap;
        const IncomingRoute* route = map.routeFor(number);
        EXPECT_TRUE(map.typeOf(*type) == number || (route && route->message == type)) << line;
    }
    EXPECT_GT(count, 100);
}
