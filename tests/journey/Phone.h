/*
 * Stands in for a phone's sign-in, store, push and rating services, and lets a test choose how and
 * whether they answer. Requests change the maps and lists here and then go through one reply
 * function, which delivers the result at once, later, twice or not at all. Purchases stay in a
 * list from paying until they are consumed, so a test can break off in between, start the game
 * again and see what it finds. The fixture at the end installs such a phone for a city test and
 * can swap the device's files.
 */
#pragma once

#include <map>

#include "base/Json.h"
#include "journey/HomeCity.h"
#include "platform/Device.h"
#include "platform/Files.h"
#include "server/Folder.h"
#include "server/TestSignature.h"
#include "services/StartUpEvents.h"
#include "state/UserInfo.h"

// What a phone brings along, in the hand of a test.
class Phone : public platform::device::Services {
public:
    using Platform = platform::device::Service;
    using Account = platform::device::Account;
    using Session = platform::device::Session;
    using Purchase = platform::device::Purchase;
    template <class T>
    using Answer = platform::device::Answer<T>;

    // With atOnce the answer comes before the request returns, with later from the event loop, and
    // with twice both ways, so the game must bear a repeated answer.
    enum class Manner { atOnce, later, twice, never };
    Manner manner = Manner::atOnce;

    std::map<Platform, Account> signedIn;
    std::map<Platform, Account> mayBeSignedIn;  // if the game asks for it

    bool isSupported(Platform) const override { return true; }
    void checkSession(Platform which, Answer<Session> answer) override { reply(answer, sessionOf(which)); }
    void signIn(Platform which, Answer<Session> answer) override {
        // Without an entry there the player stays signed out, and the answer is an empty session.
        if (mayBeSignedIn.contains(which)) signedIn[which] = mayBeSignedIn[which];
        reply(answer, sessionOf(which));
    }
    void signOut(Platform which, Answer<Session> answer) override {
        // mayBeSignedIn is left alone, so the same account can sign in again.
        signedIn.erase(which);
        reply(answer, Session{});
    }

    // The store. `breaksOff` is the moment after which nothing is heard of a purchase.
    enum class Moment { none, beforePaying, afterPaying, beforeConsuming, afterConsuming };
    Moment breaksOff = Moment::none;
    std::vector<platform::device::Purchase> paid;  // and not consumed

    void setUpStore(const std::string&, Answer<bool> answer) override { reply(answer, true); }
    void loadProducts(const std::vector<std::string>& ids,
                      Answer<std::vector<platform::device::Product>> answer) override {
        std::vector<platform::device::Product> found;
        // Ids with another beginning are left out of the answer without an error.
        for (const std::string& id : ids)
            if (id.starts_with("keldrawyn"))
                found.push_back({id, id == "keldrawyn_tiny_pack" ? "A bag of gems" : "A chest of gems",
                                 id == "keldrawyn_tiny_pack" ? "$ 0.99" : "$ 1.99"});
        reply(answer, found);
    }
    void buy(const Purchase& wish, Answer<std::optional<Purchase>> answer) override {
        if (breaksOff == Moment::beforePaying) return;
        Purchase purchase = wish;
        // The first purchase has the receipt "order 1" and the transaction id "transaction order
        // 1".
        purchase.receipt = "order " + std::to_string(++orders_);
        purchase.transactionId = "transaction " + purchase.receipt;
        purchase.message = Json{{"orderId", purchase.receipt},
                                {"productId", wish.productId},
                                {"developerPayload", wish.developerPayload}}
                               .dump();
        // Signs the exact text of the message, so the message must be complete by now and stay
        // unchanged afterwards.
        purchase.signature = testSignature(key, purchase.message);
        // Kept before the answer goes out: with atOnce the game may consume the purchase within
        // that answer. With afterPaying it stays here for findUnconsumed().
        paid.push_back(purchase);
        if (breaksOff != Moment::afterPaying) reply(answer, std::optional(purchase));
    }
    void findUnconsumed(Answer<std::vector<Purchase>> answer) override { reply(answer, paid); }
    void consume(const Purchase& purchase, Answer<bool> answer) override {
        if (breaksOff == Moment::beforeConsuming) return;
        // Purchases are told apart by their developerPayload alone; those that share one would go
        // together. With afterConsuming the purchase is gone though the game does not hear of it.
        std::erase_if(paid,
                      [&](const Purchase& one) { return one.developerPayload == purchase.developerPayload; });
        if (breaksOff != Moment::afterConsuming) reply(answer, true);
    }

    // What the game wants of the rest.
    std::string pushToken = "where Anna's phone is";
    void registerForPush(const std::string&, Answer<std::string> answer) override {
        reply(answer, pushToken);
    }
    int ratingPages = 0;
    void openRatingPage(const std::string&) override { ++ratingPages; }

    static constexpr char testKey[] = "only here";
    std::string key = testKey;  // with which the store signs

private:
    Session sessionOf(Platform which) const {
        const auto found = signedIn.find(which);
        return found == signedIn.end() ? Session{} : found->second;
    }
    template <class T>
    void reply(const Answer<T>& answer, const T& value) {
        if (manner == Manner::never) return;
        if (manner != Manner::later) answer(value);
        // Copies are captured, as the references may be dead when the loop gets here.
        if (manner != Manner::atOnce) platform::theLoop().post([answer, value] { answer(value); });
    }

    int orders_ = 0;
};

// Phones that come to a developer's server, one after the other in the same hand.
class WithAPhone : public HomeCity {
protected:
    // HomeCity's constructor has run before the phone is put in place, so a test that needs the
    // phone from the very start calls startAgain() or take() first.
    WithAPhone() : HomeCity({.testKey = Phone::testKey}) { platform::device::useServices(phone); }
    ~WithAPhone() override { platform::device::useServices(nullptr); }

    // Another one, as it was when it was laid down.
    void take(const Folder& device) {
        // The folder is set before the restart, so that the game starts with that device's files.
        platform::keepFilesIn(device.path);
        startAgain();
    }
    std::string city() {
        pilot->waitFor([&] { return seesCity(); }, 60);
        return get<UserInfo>().gameProfile.gameId;
    }

    std::shared_ptr<Phone> phone = std::make_shared<Phone>();
};
