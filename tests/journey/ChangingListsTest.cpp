#include <cmath>

#include "base/i18n.h"
#include "game/attack/BattleRequests.h"
#include "game/chat/ChatPanel.h"
#include "game/news/BattleReportManager.h"
#include "game/news/BattleReportsPanel.h"
#include "journey/HomeCity.h"
#include "net/ServerConnection.h"
#include "platform/NativeStage.h"
#include "wire/Envelope.h"
#include "wire/ForeignCity.h"

namespace {

// Lists that get something new while the player looks at them.
class ChangingLists : public HomeCity {
protected:
    ChangingLists() {
        pilot->waitFor([&] { return seesCity(); });
        pilot->play(3);
    }
    template <class T>
    T& part() {
        return dynamic_cast<T&>(
            *velum::theVelum().stage().find([](auto& one) { return dynamic_cast<T*>(&one); }));
    }
    static Rect placeOf(const velum::DisplayObject& part) { return part.bounds(nullptr); }
    static Point middleOf(const velum::DisplayObject& part) {
        const Rect place = placeOf(part);
        return {place.x + place.width / 2, place.y + place.height / 2};
    }
};

class Inbox : public ChangingLists {
protected:
    Inbox() {
        report(12);
        pilot->tap("inbox");
        pilot->tap("Battle reports");
        pilot->play(1);
    }
    // Of as many raids, the last one first.
    void report(int raids) {
        std::vector<wire::BattleReport> reports;
        for (int id = raids; id > 0; --id) {
            wire::BattleReport& report = reports.emplace_back();
            report.id = report.battleDetailId = id;
            report.attackerId = 1000 + id;
            report.battleConfigVersion = get<BattleRequests>().ownVersion();
        }
        get<BattleReportManager>().setBattleReports(reports);
    }
    MPList& list() { return part<BattleReportsPanel>().battleReportList(); }
    static int idOf(const velum::ListItem& item) {
        return static_cast<int>(
            *dynamic_cast<const BattleReportEntry&>(item).battleReportViewDTO.battleReport.id);
    }
    // 0: none
    int askedFor() {
        for (int i = 0; i < list().dataProvider()->count(); ++i)
            if (const auto& item = list().dataProvider()->at(i);
                static_cast<const BattleReportEntry&>(*item).isAskedFor)
                return idOf(*item);
        return 0;
    }
};

class Talk : public ChangingLists {
protected:
    Talk() {
        openDrawer();
        pilot->waitFor([&] { return chat().connected(); });
        for (int i = 0; i < ChatManager::MAX_CHAT_MESSAGES; ++i) hear();
        pilot->play(1);
    }
    void openDrawer() {
        pilot->tap("chat");
        pilot->play(0.5);
    }
    // The next line of somebody. Some are longer than others.
    void hear() {
        std::string text = "Line " + std::to_string(++said);
        for (int i = 0; i < said % 7; ++i) text += " and some more about the weather";
        wire::GenericMessage envelope;
        envelope.type = wire::ChatMessageNotification::messageType;
        envelope.data = wire::encode(
            wire::ChatMessageNotification{.userId = "7", .userName = "Bert", .chatMessage = text});
        get<ChatServerConnection>().deliver(wire::encode(envelope));
    }
    ChatManager& chat() { return get<ChatManager>(); }
    MPList& list() { return part<GlobalChatPanel>().messagesList(); }
    bool seesNewest() {
        const velum::DisplayObject* row = list().rendererOf(0);
        return row && row->isVisible() && placeOf(*row).y >= placeOf(list()).y - 1;
    }
    // Where a line stands on the screen.
    double topOf(const velum::ListItem& line) {
        for (const auto& row : list().renderers())
            if (row->data().get() == &line) return placeOf(*row).y;
        return std::nan("");
    }
    int said = 0;
};

}  // namespace

TEST_F(Talk, staysWhereItIsRead) {
    const Point finger = middleOf(list());
    struct Case {
        const char* what;
        std::function<void()> before, after;
        double slip;  // what it moves by itself in a frame
    };
    const Case cases[] = {
        {"at rest", [] {}, [] {}, 0.5},
        {"under a finger", [&] { pilot->hold(finger, finger, 0.1); }, [&] { pilot->release(); }, 0.5},
        {"while it is dragged",
         [&] {
             pilot->hold(finger, finger + Point{0, 80}, 0.1);
         },
         [&] { pilot->release(); }, 0.5},
        {"while it coasts",
         [&] {
             pilot->drag(finger, finger + Point{0, 40}, 0.1);
         },
         [] {}, 10},
        {"while the wheel turns it", [&] { pilot->wheel(finger, 1); }, [] {}, 30},
    };
    for (const Case& c : cases) {
        list().scrollTo({0, 9000});
        pilot->play(0.1);
        c.before();
        for (int i = 0; i < 7; ++i) {
            const velum::ListItem& read = *list().renderers()[1]->data();
            const double before = topOf(read);
            hear();
            pilot->play(0.016);
            EXPECT_NEAR(topOf(read), before, c.slip) << c.what;
        }
        c.after();
        pilot->play(1);
    }

    const velum::ListItem& read = *list().renderers()[0]->data();
    const double before = topOf(read);
    pilot->resizeWindow(1300, 700);
    pilot->play(0.1);
    EXPECT_NEAR(topOf(read), before, 0.5) << "in a larger window";
}

TEST_F(Talk, countsALineAsReadOnceItIsSeen) {
    const auto hearOne = [&] {
        hear();
        pilot->play(0.1);
    };
    hearOne();
    EXPECT_TRUE(seesNewest());
    EXPECT_EQ(chat().unreadCount(), 0);

    list().scrollTo({0, 3000});
    hearOne();
    EXPECT_FALSE(seesNewest());
    EXPECT_EQ(chat().unreadCount(), 1) << "who reads older lines is told of it";
    list().scrollTo({});
    pilot->play(1.1);
    EXPECT_EQ(chat().unreadCount(), 0);

    list().scrollTo({0, 3000});
    openDrawer();  // closes it
    hearOne();
    EXPECT_EQ(chat().unreadCount(), 1);
    openDrawer();
    EXPECT_TRUE(seesNewest());
    EXPECT_EQ(chat().unreadCount(), 0);

    list().scrollTo({0, 3000});
    pilot->tap("Say something nice");
    pilot->type("Nice weather!");
    pilot->tap("send");
    pilot->waitFor([&] { return pilot->sees("Nice weather!") && seesNewest(); }, 2);
}

TEST_F(Talk, losesNoLineOfWhoWritesFast) {
    pilot->tap("Say something nice");
    constexpr int lines = 12;
    std::string written;
    for (int i = 0; i < lines; ++i) {
        const std::string line = "Fast " + std::to_string(i);
        written += line;
        pilot->type(line);
        pilot->press(platform::Key::enter);
        pilot->play(0.6);
        while (part<GlobalChatPanel>().messageTextInput().text() == line) {
            EXPECT_TRUE(pilot->sees(i18n("ui.chat.toofast"))) << "it waits in the line, and one sees why";
            pilot->save("chat-too-fast");
            pilot->press(platform::Key::enter);
            pilot->play(0.6);
        }
    }
    pilot->waitFor(
        [&] {
            std::string heard;
            for (int i = lines; i-- > 0;)
                heard += static_cast<const ChatMessage&>(*chat().messages()->at(i)).text;
            return heard == written;
        },
        5);
}

TEST_F(Inbox, showsNoOtherBattleThanTheOneThatWasPressed) {
    serverListens = false;
    int raids = 12;
    for (const double scrolledTo : {0.0, 243.0, 1000.0}) {
        list().scrollTo({0, scrolledTo});
        pilot->play(0.1);
        auto& row = dynamic_cast<BattleReportRenderer&>(*list().renderers()[1]);
        const int pressed = idOf(*row.data());
        const Point finger = middleOf(row.replayButton());
        pilot->hold(finger, finger, 0.1);
        report(++raids);
        pilot->play(0.1);
        pilot->release();
        EXPECT_EQ(askedFor(), scrolledTo == 0 ? 0 : pressed) << "scrolled to " << scrolledTo;
        get<EventBus>().dispatch(RefusalEvent::REFUSED,
                                 {&wire::GetBattleDetailResponseMessage::messageClass});
        if (scrolledTo == 0) {
            EXPECT_EQ(idOf(*list().renderers()[0]->data()), raids) << "the new one is seen";
        }
    }
}
