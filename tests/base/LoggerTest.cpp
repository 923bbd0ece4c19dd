/*
 * Checks the log from the call to the finished line, and how errors and stack lines are taken
 * apart. A log() call passes the filter of enabled contexts in theLogger(), which hands the line
 * to its targets; here a target keeps the text for comparison. The logger and the clock outlive a
 * single test, so the fixture sets both up and clears them again. The tests on errors and stack
 * lines at the end do without the fixture.
 */
#include "base/Logger.h"

#include <gmock/gmock.h>

#include "base/Clock.h"
#include "base/ErrorDetails.h"
#include "base/Json.h"
#include "base/StackText.h"

using testing::ElementsAre;
using testing::EndsWith;
using testing::MatchesRegex;

namespace {

// Keeps the complete lines in all, and in messages what follows the first "] ". That is the end of
// the label as long as showsCaller is off; with it on, the caller stands in brackets before the
// label, so such tests compare all.
class Lines : public LoggerTarget {
public:
    void write(std::string_view line, const Json* related, bool) override {
        const std::string text = buildOutput(line, related);
        all.push_back(text);
        messages.push_back(text.substr(text.find("] ") + 2));
    }
    std::vector<std::string> all, messages;
};

class LoggerTest : public testing::Test {
protected:
    // The clock comes first so that whatever is logged from here on carries its fixed time. The
    // reset drops targets and contexts of earlier tests; without the context enabled afterwards,
    // lines for GAME would be dropped.
    LoggerTest() {
        useClock(&clock);
        theLogger().reset();
        theLogger().showsCaller = false;
        theLogger().addTarget(lines);
        theLogger().enableContext(LoggerContexts::GAME);
    }
    // The clock is a member and dies with the fixture, so it must no longer be in use by then.
    ~LoggerTest() override {
        theLogger().reset();
        useClock(nullptr);
    }

    // The last second of 2014 in UTC, with milliseconds that show their padding and place.
    DrivenClock clock{1, 1'420'070'399'123};
    std::shared_ptr<Lines> lines = std::make_shared<Lines>();
};

// Logs from within a class, so that the caller of the line has a class name to show.
struct RoadBuilder {
    void build() { log(LoggerContexts::GAME, "A road"); }
};

}  // namespace

// The label takes 13 characters: GAME is filled up with nine spaces, and of a longer label the
// last 13 remain, which here begin with a space.
TEST_F(LoggerTest, writesLinesOfFixedLayout) {
    log(LoggerContexts::GAME, "Parameters");
    log({1, "A LABEL THAT IS LONG"}, "x");
    EXPECT_THAT(lines->all, ElementsAre("311214 23:59:59.123 [GAME         ] Parameters",
                                        "311214 23:59:59.123 [ THAT IS LONG] x"));
}

// Text follows the message as it is, Json in its compact form. A byte that is no UTF-8 must not
// make the logger throw; it comes out as the replacement character U+FFFD, written EF BF BD.
TEST_F(LoggerTest, putsWhatIsRelatedBehindTheMessage) {
    log(LoggerContexts::GAME, "a", "text");
    log(LoggerContexts::GAME, "a", Json{{"id", 7}});
    log(LoggerContexts::GAME, "a", Json(nullptr));
    log(LoggerContexts::GAME, "a", Json{"no UTF-8: \xFF"});
    EXPECT_THAT(lines->messages,
                ElementsAre("a text", "a {\"id\":7}", "a null", "a [\"no UTF-8: \xEF\xBF\xBD\"]"));
}

TEST_F(LoggerTest, dropsLinesOfOtherContexts) {
    log(LoggerContexts::NETWORK, "dropped");
    // Contexts are compared by bits. 1 | 4 shares bit 1 with GAME, so the line passes although bit
    // 4 was not enabled.
    log({1 | 4, "BOTH"}, "one of its bits is enough");
    theLogger().disableContext(LoggerContexts::GAME);
    log(LoggerContexts::GAME, "dropped");
    EXPECT_THAT(lines->messages, ElementsAre("one of its bits is enough"));
}

// Misuse is logged and changes nothing. The target that was added twice still gets each message
// once. Lines() is a new object and thus not the target that was added, so nothing is removed.
TEST_F(LoggerTest, reportsItsOwnMisuse) {
    theLogger().addTarget(lines);
    theLogger().enableContext(LoggerContexts::GAME);
    theLogger().disableContext(LoggerContexts::RENDER);
    theLogger().removeTarget(Lines());
    EXPECT_THAT(lines->messages,
                ElementsAre("Target already exists!", "Context already exists!",
                            "Context could not be found!", "Target function could not be found!"));
}

// The nested log() runs while the outer one is still handing out its line. The fixture's target
// was added first and has "call" before Echo answers. "echo" does not end in "call", which stops
// the recursion.
TEST_F(LoggerTest, letsATargetLogWhileItWrites) {
    struct Echo : LoggerTarget {
        void write(std::string_view line, const Json*, bool) override {
            if (line.ends_with("call")) log(LoggerContexts::GAME, "echo");
        }
    };
    theLogger().addTarget(std::make_shared<Echo>());
    log(LoggerContexts::GAME, "call");
    EXPECT_THAT(lines->messages, ElementsAre("call", "echo"));
}

TEST_F(LoggerTest, showsTheCallerToDevelopers) {
    // The 19 characters in front are date and time. The first word of the caller's name shrinks to
    // its initial: RoadBuilder becomes RBuilder, and LoggerTest becomes LTest.
    theLogger().showsCaller = true;
    RoadBuilder().build();
    // Clang tells no class, and the file's name stands for it.
    EXPECT_THAT(
        lines->all,
        ElementsAre(MatchesRegex(".{19} \\[ +(RBuilder|LTest)\\.build:[0-9]+\\] \\[GAME {9}\\] A road")));
}

TEST(ErrorDetails, takesAnErrorApart) {
    try {
        throw Error("No road", 7);
    } catch (const std::exception& error) {
        // The trace is made of the place where the error was thrown, which is this very test,
        // hence one entry. ASSERT_EQ ends the test if there is none, before the index is used.
        const ErrorDetails details(error.what(), stackText(error));
        EXPECT_EQ(details.message, "No road");
        EXPECT_EQ(details.className, "Error");
        ASSERT_EQ(details.stackTrace.size(), 1u);
        EXPECT_EQ(details.stackTrace[0].fileName, "LoggerTest.cpp");
        EXPECT_GT(details.stackTrace[0].lineNumber, 0);
        EXPECT_THAT(details.stackTrace[0].methodName, EndsWith("TestBody()"));
    }
}

TEST(StackLine, readsEveryForm) {
    // A slash parts class and method. Without one, the whole name counts as the class and its last
    // part as the method too. A missing place gives an empty file name and line -1. Text of
    // another form does not throw, but loses its first three characters.
    const struct {
        const char *line, *className, *simpleName, *methodName, *fileName;
        int lineNumber;
    } cases[] = {
        {"\tat net::Framing/read()[Framing.cpp:12]", "net::Framing", "Framing", "read()", "Framing.cpp", 12},
        {"\tat net::Framing/read()", "net::Framing", "Framing", "read()", "", -1},
        {"\tat net::connect()[Connect.h:3]", "net::connect", "connect", "connect()", "Connect.h", 3},
        {"look at this", "k at this", "k at this", "", "", -1},
    };
    for (const auto& c : cases) {
        const StackLine line(c.line);
        EXPECT_EQ(line.className, c.className);
        EXPECT_EQ(line.getSimpleClassName(), c.simpleName);
        EXPECT_EQ(line.methodName, c.methodName);
        EXPECT_EQ(line.fileName, c.fileName);
        EXPECT_EQ(line.lineNumber, c.lineNumber);
    }
}
