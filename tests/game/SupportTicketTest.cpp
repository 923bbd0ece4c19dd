/*
 * Runs support tickets through fault(), which returns the text key of the first thing wrong, or
 * nothing if the ticket may go out.
 */
#include <gtest/gtest.h>

#include "game/session/Support.h"

TEST(SupportTicket, tellsWhatIsNotRightYet) {
    // These two lie on either side of the limit: 999 letters are accepted as content and 1000 are
    // not.
    const std::string good = "anna@varn.example", tooLong(1000, 'x'), justRight(999, 'x');
    struct Case {
        const char* what;
        SupportTicket ticket;
        std::string_view fault;
    };
    // The emoji is one character but two UTF-16 units. With 58 letters it counts 60, as long as
    // the subject refused in the case before it.
    const Case cases[] = {
        {"all is well", {"Help", good, justRight}, ""},
        {"an address among other words", {"Help", "Anna <a_n-1@b.co>, please", "Hi"}, ""},
        {"the address comes first", {"", "", ""}, "email"},
        {"no place", {"Help", "anna@", "Hi"}, "email"},
        {"no country", {"Help", "anna@varn", "Hi"}, "email"},
        {"no name", {"Help", "@varn.example", "Hi"}, "email"},
        {"a country of one letter", {"Help", "anna@varn.e", "Hi"}, "email"},
        {"capitals", {"Help", "ANNA@VARN.EXAMPLE", "Hi"}, "email"},
        {"only blanks", {"Help", good, " \n\t"}, "content"},
        {"a letter too much", {"Help", good, tooLong}, "content"},
        {"a long subject", {std::string(60, 'x'), good, "Hi"}, "subject"},
        {"letters that count twice", {"\U0001F600" + std::string(58, 'x'), good, "Hi"}, "subject"},
    };
    // The expected key is put together from the field's name, so "email" becomes
    // "ui.window.contactus.error.emailnotvalid".
    for (const Case& c : cases)
        EXPECT_EQ(c.ticket.fault(),
                  c.fault.empty() ? "" : "ui.window.contactus.error." + std::string(c.fault) + "notvalid")
            << c.what;
}
