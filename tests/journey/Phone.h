#pragma once

#include <map>

#include "journey/HomeCity.h"
#include "platform/Device.h"
#include "platform/Files.h"
#include "server/Folder.h"
#include "services/StartUpEvents.h"

// What a phone brings along, in the hand of a test.
class Phone : public platform::device::Services {
public:
    using Platform = platform::device::Service;
    using Account = platform::device::Account;
    using Session = platform::device::Session;
    template <class T>
    using Answer = platform::device::Answer<T>;

    enum class Manner { atOnce, later, twice, never };
    Manner manner = Manner::atOnce;

    std::map<Platform, Account> signedIn;
    std::map<Platform, Account> mayBeSignedIn;  // if the game asks for it

    bool isSupported(Platform) const override { return true; }
    void checkSession(Platform which, Answer<Session> answer) override { reply(answer, sessionOf(which)); }
    void signIn(Platform which, Answer<Session> answer) override {
        if (mayBeSignedIn.contains(which)) signedIn[which] = mayBeSignedIn[which];
        reply(answer, sessionOf(which));
    }
    void signOut(Platform which, Answer<Session> answer) override {
        signedIn.erase(which);
        reply(answer, Session{});
    }

private:
    Session sessionOf(Platform which) const {
        const auto found = signedIn.find(which);
        return found == signedIn.end() ? Session{} : found->second;
    }
    template <class T>
    void reply(const Answer<T>& answer, const T& value) {
        if (manner == Manner::never) return;
        if (manner != Manner::later) answer(value);
        if (manner != Manner::atOnce) platform::theLoop().post([answer, value] { answer(value); });
    }
};

// Phones that come to a developer's server, one after the other in the same hand.
class WithAPhone : public HomeCity {
protected:
    WithAPhone() : HomeCity({.testKey = testKey}) { platform::device::useServices(phone); }
    ~WithAPhone() override { platform::device::useServices(nullptr); }

    void startAgain() {
        pilot->waitFor([&] { return client.context() != nullptr; });
        get<EventBus>().dispatch(ApplicationEvent::RESTART);
        pilot->waitFor([&] { return !seesCity(); });
    }
    // Another one, as it was when it was laid down.
    void take(const Folder& device) {
        platform::keepFilesIn(device.path);
        startAgain();
    }
    std::string city() {
        pilot->waitFor([&] { return seesCity(); }, 60);
        return get<UserInfo>().gameProfile.gameId;
    }

    static constexpr char testKey[] = "only here";
    std::shared_ptr<Phone> phone = std::make_shared<Phone>();
};
