#include "base/i18n.h"
#include "game/phone/PaymentsWindow.h"
#include "journey/Phone.h"

namespace {

class GemStore : public WithAPhone {
protected:
    std::int64_t gems() {
        city();
        pilot->play(1);
        return get<UserInfo>().gemAmount;
    }
    void buy() {
        get<EventBus>().dispatch(WindowEvent::SHOW, {notEnoughHardCurrencyPrompt()});
        pilot->play(1);
        pilot->save("not-enough-gems");
        pilot->tap("Get gems");
        pilot->play(1);
        pilot->save("payments");
        pilot->tap("A bag of gems - $ 0.99");
        pilot->play(1);
        get<EventBus>().dispatch(WindowCloseEvent::CLOSE_ALL);
        pilot->play(0.5);
    }
    static constexpr int aBag = 500;
};

}  // namespace

TEST_F(GemStore, givesEveryBagOnceHoweverAPurchaseBreaksOff) {
    startAgain();
    std::int64_t expected = gems();
    phone->key = "somebody else's";
    buy();
    EXPECT_TRUE(pilot->sees(i18n("ui.error.1200"))) << "the player hears of a refusal";
    phone->paid.clear();
    phone->key = Phone::testKey;

    using enum Phone::Moment;
    const struct {
        const char* what;
        Phone::Moment moment;
        Phone::Manner manner;
        int gain;
    } cases[] = {{"not at all", none, Phone::Manner::atOnce, aBag},
                 {"not at all, and slowly", none, Phone::Manner::twice, aBag},
                 {"before the player has paid", beforePaying, Phone::Manner::atOnce, 0},
                 {"before the server knows", afterPaying, Phone::Manner::atOnce, aBag},
                 {"before the store lets it go", beforeConsuming, Phone::Manner::atOnce, aBag},
                 {"before the server closes it", afterConsuming, Phone::Manner::later, aBag}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        phone->manner = c.manner;
        phone->breaksOff = c.moment;
        buy();
        phone->breaksOff = none;
        expected += c.gain;
        startAgain();
        EXPECT_EQ(gems(), expected);
        EXPECT_TRUE(phone->paid.empty());
    }
}
