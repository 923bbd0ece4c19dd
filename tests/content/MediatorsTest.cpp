/*
 * Searches the sources under src as text, collects the mediator classes declared there and those
 * named in a map call, and expects no class to be left once the mapped ones are struck out.
 */
#include <gmock/gmock.h>

#include <regex>
#include <set>

#include "GameFiles.h"

using namespace game_files;
using testing::IsEmpty;

// A window whose mediator nobody has named opens all the same, and stays empty.
TEST(Mediators, haveALineInGameOrInMediators) {
    // Group 1 catches a template line just above the class, by which class templates are passed
    // over below.
    const std::regex declared("(template <[^\n]*\n)?class (\\w+Mediator) : "),
        named("\\.map<(\\w+Mediator)\\b");
    std::set<std::string> classes, mapped;
    for (const auto& file : std::filesystem::recursive_directory_iterator(project / "src")) {
        if (file.path().extension() != ".cpp" && file.path().extension() != ".h") continue;
        const std::string text = textOf(file.path());
        const std::sregex_iterator end;
        for (std::sregex_iterator found(text.begin(), text.end(), declared); found != end; ++found)
            if (!(*found)[1].matched) classes.insert((*found)[2]);
        for (std::sregex_iterator found(text.begin(), text.end(), named); found != end; ++found)
            mapped.insert((*found)[1]);
    }
    // A wrong folder or pattern would find nothing and pass, hence the lower bound.
    EXPECT_GT(classes.size(), 30u);
    std::erase_if(classes, [&](const std::string& mediator) { return mapped.contains(mediator); });
    EXPECT_THAT(classes, IsEmpty());
}
