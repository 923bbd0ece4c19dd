/*
 * Throws seeded random messages at one server world through its game connection, its chat and its
 * web service, and checks that another player there stays as she was. speak() picks a message
 * type, disturbs its fields, signs and encodes it, then hands the bytes to the web service or to
 * game and chat alike. The test moves the world's clock between messages and counts the judged
 * battles, so that a run without any fails.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "server/ChatService.h"
#include "server/Visit.h"
#include "server/WebService.h"
#include "wire/Disturbance.h"

using namespace wire;
using enum MessageTypes;

namespace {

// Says whatever comes to its mind to all three doors of a server, mostly as somebody who may.
class WildClient {
public:
    explicit WildClient(unsigned seed) : random(seed) {}

    void speak() {
        constexpr const MessageClass* battle[] = {
            &NextTargetMessage::messageClass, &StartBattleMessage::messageClass,
            &AddBattleFragmentMessage::messageClass, &EndBattleMessage::messageClass};
        // These lead to something only if they come one after the other.
        const auto from = random.upTo(3) == 0 ? std::span(battle) : allMessageClasses();
        const MessageClass& type = *from[random.upTo(static_cast<unsigned>(from.size()))];
        // A class numbered zero cannot be named to any door, so this turn passes in silence.
        if (type.number() == MessageTypes{}) return;
        const bool isOfWeb = type.number() >= TYPE_WEB_AUTH_MSG && type.number() <= TYPE_LIKE_US_RESPONSE_MSG;
        const std::shared_ptr<void> message = type.make();
        random.disturb(type, message.get(), 2);
        // Signing comes after the disturbance, which could overwrite it. About one message in
        // eight keeps the ids and token it was left with.
        if (random.upTo(8) != 0) sign(type, message.get());
        if (type.number() == StartBattleMessage::messageType)
            static_cast<StartBattleMessage*>(message.get())->battleConfigVersion = ownVersion();
        Bytes data;
        try {
            data = encode({type, message.get()});
        } catch (const Error&) {
            return;  // it lacks what no message may lack
        }
        if (isOfWeb) return ask(type.number(), data);
        me.say(type.number(), data);
        if (type.number() == StartBattleMessage::messageType) landHero();
        chat.receive(talk, type.number(), data);
        // The exchange clears the flag while reading it, or the client that arrives anew would
        // count as closed again next turn. About once in fifty turns it goes without being thrown
        // out.
        if (std::exchange(me.client.isClosed, false) || random.upTo(50) == 0) {
            chat.left(talk);
            me.leave();
            me.arrive();
        }
        me.client.heard.clear();
        talk.heard.clear();
    }

    // Stands before the members that are built from it, so that it is made before them and
    // outlives them.
    World world;
    Visitor me{world, [](PlayerState& my) { my.gems = 1'000'000, my.registered = 0, my.attacks = 20; }};
    Disturbance random;

private:
    // Without one, nobody would judge what they do.
    void landHero() {
        BattleFragment hero;
        hero.deploys.push_back(encode(DeploymentMessage{.deployType = me.state().activeHero, .frameNum = 1}));
        me.say(AddBattleFragmentMessage{.fragment = hero});
    }
    // Finds fields by name and writes through their offsets. The kind decides the pointer's type,
    // as an id is a number in some messages and text in others.
    void sign(const MessageClass& type, void* message) {
        for (const FieldInfo& field : type.fields()) {
            void* value = &member<std::byte>(message, field.offset);
            const bool isId = field.name == "gameId" || field.name == "id" || field.name == "userId";
            if (isId && field.kind == Kind::int64_)
                *static_cast<std::int64_t*>(value) = me.id;
            else if (isId && field.kind == Kind::string_)
                *static_cast<std::string*>(value) = std::to_string(me.id);
            else if (field.name == "gameToken")
                *static_cast<std::string*>(value) = me.login.token;
            else
                continue;
            // A field with a presence flag beside its value counts as set only with that flag.
            if (field.presenceOffset) member<bool>(message, field.presenceOffset) = true;
        }
    }
    void ask(MessageTypes type, const Bytes& data) {
        web.answer({encode(GenericMessage{.type = type, .data = data})});
    }

    Listener talk;  // their line to the chat
    ChatService chat{*world.game};
    WebService web{content(), world.accounts, *world.game, {}, "a test key"};
};

}  // namespace

// VARN_WILD_ROUNDS asks for more clients, each with ideas of its own.
TEST(WildClients, disturbNobody) {
    // Text without a number is 0 to atoi(): no client runs, and the last check fails.
    const char* rounds = std::getenv("VARN_WILD_ROUNDS");
    std::size_t fought = 0;
    for (int seed = rounds ? std::atoi(rounds) : 3; seed > 0; --seed) {
        SCOPED_TRACE(seed);
        WildClient wild(static_cast<unsigned>(seed));
        Visitor anna(wild.world, [](PlayerState& my) { my.gold = 1'000; });
        const Json before = anna.stored();
        for (int i = 0; i < 3'000; ++i) {
            wild.speak();
            if (i % 10 == 0) {
                wild.world.clock.advance(wild.random.upTo(100'000));
                wild.world.passTime();
            }
        }
        EXPECT_FALSE(anna.client.isClosed);
        EXPECT_EQ(anna.stored(), before);
        // Unchanged data could also mean that nobody serves her any more, so she asks for
        // something.
        anna.say(ChangeNameMessage{.name = "Anna"});
        EXPECT_EQ(anna.state().name, "Anna");
        fought += wild.world.judged.size();
        const PlayerState after = wild.me.state();
        EXPECT_TRUE(after.gold >= 0 && after.gems >= 0);
    }
    EXPECT_GT(fought, 0u);
}
