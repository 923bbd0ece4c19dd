/*
 * Runs the client's connections against a real socket on the loopback address, with the server's
 * end in the same thread. Line records what a connection tells, Server sends and receives raw
 * bytes, and turning the loop carries them across. Since both ends share the thread, the loop has
 * to be turned before anything can be expected of the client. Tests that wait for minutes move a
 * driven clock instead.
 */
#include "net/ServerConnection.h"

#include <gmock/gmock.h>

#include "net/FrameCodecs.h"
#include "net/Server.h"
#include "net/XORCipherProcessor.h"
#include "platform/DeadPort.h"
#include "services/Constants.h"
#include "wire/Codec.h"
#include "wire/Envelope.h"
#include "wire/MessageTypes.h"

using asio::ip::tcp;
using testing::ElementsAre;

namespace {

// Has room for one caller. The next one gets no answer, not even a refusal.
class BusyServer {
public:
    // The shortest queue is filled by its own caller, whom nobody accepts. Port 0 lets the system
    // choose, so the caller can ask for the address only after bind().
    BusyServer() : acceptor_(context_), caller_(context_) {
        const tcp::endpoint anywhere(asio::ip::address_v4::loopback(), 0);
        acceptor_.open(tcp::v4());
        acceptor_.bind(anywhere);
        acceptor_.listen(0);
        caller_.connect(acceptor_.local_endpoint());
    }
    int port() const { return acceptor_.local_endpoint().port(); }

private:
    asio::io_context context_;
    tcp::acceptor acceptor_;
    tcp::socket caller_;
};

// A client's connection and all that it tells.
template <class Connection>
struct Line {
    // The listeners hold this, so a Line must stay where it was made. Envelopes are copied and
    // outlast the call that brings them.
    Line() {
        connection.established.add([this] { told.push_back("established"); });
        connection.lost.add([this] { told.push_back("lost"); });
        connection.received.add(
            [this](auto envelope) { envelopes.emplace_back(envelope.begin(), envelope.end()); });
    }
    // The system completes the connection in the acceptor's queue, so the client hears of it
    // before accept() is called, and accept() need not wait. Called again, it begins a new line on
    // the same connection object.
    void connectTo(Server& server) {
        told.clear();
        connection.connect("127.0.0.1", server.port());
        ASSERT_TRUE(turnUntil([this] { return !told.empty(); }));
        ASSERT_THAT(told, ElementsAre("established"));
        server.accept();
    }
    // The system takes its time for what was sent, even within one machine.
    void awaitEnvelopes(std::size_t count) {
        // A timeout is not reported here; the caller's comparison shows what is missing.
        turnUntil([&] { return envelopes.size() >= count; });
        takeIn();  // nor more than these
    }

    Connection connection;
    std::vector<std::string> told;
    std::vector<Bytes> envelopes;
};

Bytes envelopeOf(std::size_t size) {
    wire::GenericMessage envelope;
    envelope.type = wire::MessageTypes::TYPE_CHAT_NOTIFICATION;  // its number takes two bytes
    envelope.data = Bytes(size, 8);                              // as if each byte began another envelope
    return wire::encode(envelope);
}

// Some envelopes one after the other, sent in every possible division into two reads.
template <class Connection, class Codec>
void deliversHoweverTheStreamIsCut() {
    // From an envelope without data to one whose data needs a length of two bytes, as 300 is more
    // than 127.
    const std::vector<Bytes> envelopes = {envelopeOf(0), envelopeOf(3), envelopeOf(121), envelopeOf(300),
                                          envelopeOf(1)};
    Bytes stream;
    // Used only to frame what the server sends, so it has nobody to deliver to.
    Codec codec([](auto) {});
    for (const Bytes& envelope : envelopes) {
        const Bytes frame = codec.handleDownstream(envelope);
        stream.insert(stream.end(), frame.begin(), frame.end());
    }

    Server server;
    Line<Connection> line;
    line.connectTo(server);
    // Cut 0 sends everything in one piece. The line stays the same throughout, so a byte left over
    // from one cut would spoil the next.
    for (std::size_t cut = 0; cut < stream.size(); ++cut) {
        line.envelopes.clear();
        server.send(std::span(stream).first(cut));
        takeIn();
        server.send(std::span(stream).subspan(cut));
        line.awaitEnvelopes(envelopes.size());
        ASSERT_EQ(line.envelopes, envelopes) << "cut after " << cut << " bytes";
    }
    line.envelopes.clear();
    for (const std::uint8_t& byte : stream) {
        server.send({&byte, 1});
        takeIn();
    }
    line.awaitEnvelopes(envelopes.size());
    EXPECT_EQ(line.envelopes, envelopes) << "byte by byte";
    EXPECT_THAT(line.told, ElementsAre("established"));
}

}  // namespace

TEST(GameServerConnection, deliversHoweverTheStreamIsCut) {
    deliversHoweverTheStreamIsCut<GameServerConnection, VarIntLengthFieldBasedFrameCodec>();
}
// Here no length goes in front, so the end of an envelope has to be found from its own fields.
TEST(ChatServerConnection, deliversHoweverTheStreamIsCut) {
    deliversHoweverTheStreamIsCut<ChatServerConnection, DefaultFrameCodec>();
}

TEST(ChatServerConnection, waitsForTheEndOfAThirdField) {
    Server server;
    Line<ChatServerConnection> line;
    line.connectTo(server);
    // 8, 1 is the first field, 18, 1, 42 the second with one byte of data, and 24 the key of a
    // third whose value is still on its way. Delivering after 42 would tear the envelope apart.
    server.send(Bytes{8, 1, 18, 1, 42, 24});
    takeIn();
    EXPECT_TRUE(line.envelopes.empty());
    server.send(Bytes{1});
    line.awaitEnvelopes(1);
    EXPECT_THAT(line.envelopes, ElementsAre(Bytes{8, 1, 18, 1, 42, 24, 1}));
}

// Other servers, other stages.
TEST(ServerConnection, passesItsStagesInOrder) {
    struct ScrambledLines : ServerConnection {
        ScrambledLines() : ServerConnection("TEST") {
            // The stage added first lies next to the socket. What is written passes them the other
            // way round: first the delimiter is added, then all of it is scrambled.
            addProcessor(std::make_shared<XORCipherProcessor>("ours", "yours"));
            addProcessor(
                std::make_shared<DelimiterBasedFrameCodec>([this](auto frame) { deliver(frame); }, '|'));
        }
    };
    Server server;
    Line<ScrambledLines> line;
    for (const char* run : {"the first", "the keys begin anew"}) {
        SCOPED_TRACE(run);
        // The server's end has the keys swapped. It is made anew for each run, as the connection's
        // keys must begin again with each line.
        XORCipherProcessor serversEnd("yours", "ours");
        line.connectTo(server);
        line.connection.write(Bytes{'a', 'b', 'c'});
        const Bytes scrambled = server.receive(4);
        // Each byte is combined with the key and with the scrambled byte before it: 0x61 ^ 0x6F is
        // 0x0E, then 0x62 ^ 0x75 ^ 0x0E is 0x19. So both ends must see every byte once and in
        // order.
        EXPECT_EQ(scrambled, (Bytes{0x0E, 0x19, 0x08, 0x07}));
        EXPECT_EQ(serversEnd.handleUpstream(scrambled), (Bytes{'a', 'b', 'c', '|'}));

        line.envelopes.clear();
        // The pieces make d|, e| and a rest, fghij, that never gets its delimiter. If it outlived
        // the line, the second run would begin with it.
        for (const Bytes& piece : {Bytes{'d'}, Bytes{'|', 'e', '|', 'f'}, Bytes{'g', 'h', 'i', 'j'}}) {
            server.send(serversEnd.handleDownstream(piece));
            takeIn();
        }
        line.awaitEnvelopes(2);
        EXPECT_THAT(line.envelopes, ElementsAre(Bytes{'d', '|'}, Bytes{'e', '|'}));
    }
}

// Some servers speak in cipher. Its keys are settings, and without both of them all stays plain.
template <class Connection>
Bytes heardFrom(Server& server, std::size_t size) {
    Line<Connection> line;
    line.connectTo(server);
    line.connection.write(Bytes{1, 2, 3});
    return server.receive(size);
}
TEST(ServerConnection, isEncipheredNextToTheSocket) {
    Server server;
    // One key alone changes nothing: the length 3 and the three bytes arrive in plain.
    theConstants().CIPHER_ENCODING_KEY = "ours";
    EXPECT_EQ(heardFrom<GameServerConnection>(server, 4), (Bytes{3, 1, 2, 3}));
    theConstants().CIPHER_DECODING_KEY = "yours";
    XORCipherProcessor forGame("yours", "ours"), forChat("yours", "ours");
    // The length is scrambled too, so the cipher lies below the framing. The chat sends three
    // bytes only, having no length to add.
    EXPECT_EQ(forGame.handleUpstream(heardFrom<GameServerConnection>(server, 4)), (Bytes{3, 1, 2, 3}));
    EXPECT_EQ(forChat.handleUpstream(heardFrom<ChatServerConnection>(server, 3)), (Bytes{1, 2, 3}));

    Line<GameServerConnection> line;
    line.connectTo(server);
    // This end has already deciphered another line, and the new one starts with fresh keys.
    forGame.reset();
    server.send(forGame.handleDownstream(Bytes{1, 42}));
    line.awaitEnvelopes(1);
    EXPECT_THAT(line.envelopes, ElementsAre(Bytes{42}));
    theConstants().load();
}

TEST(ServerConnection, keepsALineAliveOnWhichNothingComesIn) {
    struct KeptAlive : GameServerConnection {
        KeptAlive() : GameServerConnection(true) {}
    };
    Driven driven;
    Server server;
    Line<KeptAlive> line;
    line.connectTo(server);
    // After 10 seconds a message comes in, and 14 more pass in silence. Had the message not
    // restarted the wait, something would have been sent within these 24 seconds. At 16 seconds
    // after it a single 0 goes out, an empty frame.
    driven.play(10'000);
    server.send(Bytes{1, 42});
    line.awaitEnvelopes(1);
    driven.play(14'000);
    EXPECT_EQ(server.waiting(), 0u);
    driven.play(2'000);
    EXPECT_EQ(server.receive(1), Bytes{0});
}

// A tunnel that has lost its other end answers the system's questions, and a server that hangs does so, too.
TEST(ServerConnection, isLostIfNothingFollowsAQuestion) {
    Driven driven;
    Server server;
    Line<GameServerConnection> line;
    // True once something has been told besides the connection itself.
    const auto play = [&](int seconds) {
        driven.play(1000 * seconds, 100);
        return line.told.size() > 1;
    };
    line.connectTo(server);
    EXPECT_FALSE(play(100)) << "nobody has asked";
    line.connection.awaitAnswer();
    EXPECT_FALSE(play(50));
    // Even half a message shows that the other end lives: 100 seconds after the first question the
    // line still stands.
    server.send(Bytes{2, 42});  // half of a message
    takeIn();
    line.connection.awaitAnswer();
    EXPECT_FALSE(play(50));
    server.send(Bytes{42});
    line.awaitEnvelopes(1);
    EXPECT_FALSE(play(100)) << "that was the answer";
    line.connection.awaitAnswer();
    // The clock leaps while the loop stands still. Such a leap must not count as waiting, so the
    // line is lost only after another minute has been played.
    driven.clock.advance(100'000);
    EXPECT_FALSE(play(1)) << "the program itself was stopped";
    EXPECT_TRUE(play(60));
    EXPECT_THAT(line.told, ElementsAre("established", "lost"));
}

TEST(GameServerConnection, writesTheLengthInFront) {
    Server server;
    Line<GameServerConnection> line;
    line.connection.write(Bytes{1, 2, 3});  // dropped: nobody is there yet
    line.connectTo(server);
    line.connection.write(Bytes(128, 7));
    Bytes expected(130, 7);
    // 128 does not fit into seven bits: the low ones are 0 with the mark that more follows, 0x80,
    // then comes 1. Had the first write been kept, its bytes would arrive ahead of these.
    expected[0] = 0x80;
    expected[1] = 0x01;
    EXPECT_EQ(server.receive(130), expected);
}

TEST(GameServerConnection, aBadMessageCostsOnlyItself) {
    Server server;
    Line<GameServerConnection> line;
    // Added after the listener of Line, which has noted the envelope before this one throws.
    line.connection.received.add([](auto envelope) {
        if (envelope[0] == 1) throw Error("no such message");
    });
    line.connectTo(server);
    server.send(Bytes{1, 1, 0 /* an empty frame, which nobody hears of */, 1, 2});
    line.awaitEnvelopes(2);
    EXPECT_THAT(line.envelopes, ElementsAre(Bytes{1}, Bytes{2}));
    EXPECT_TRUE(line.connection.isConnected());
}

TEST(GameServerConnection, isLostOnceAndBeginsAnewWithoutTheOldRest) {
    struct Case {
        const char* what;
        Bytes sent;
        void (Server::*then)();
    };
    // The first two announce 5 bytes and bring 2. The other two must be given up by the client
    // itself, as the server does nothing more: 0xFF four times and 0x0F make 4,294,967,295, and
    // twelve times 0xFF never shows the last byte of a length.
    const Case cases[] = {
        {"the server hangs up inside a message", {5, 1, 2}, &Server::hangUp},
        {"the server vanishes", {5, 1, 2}, &Server::vanish},
        {"a message of 4 GB is announced", {0xFF, 0xFF, 0xFF, 0xFF, 0x0F, 1, 2}, nullptr},
        {"a length has no end", Bytes(12, 0xFF), nullptr},
    };
    Server server;
    Line<GameServerConnection> line;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        line.connectTo(server);
        server.send(c.sent);
        takeIn();
        if (c.then) (server.*c.then)();
        ASSERT_TRUE(turnUntil([&] { return line.told.size() > 1; }));
        // Time for a second loss to be told, if there were one.
        takeIn();
        EXPECT_THAT(line.told, ElementsAre("established", "lost"));
        EXPECT_FALSE(line.connection.isConnected());
        EXPECT_TRUE(line.envelopes.empty());
    }
    // The same connection once more: any rest of the last case would be read in front of this
    // message.
    line.connectTo(server);
    server.send(Bytes{1, 42});
    line.awaitEnvelopes(1);
    EXPECT_THAT(line.envelopes, ElementsAre(Bytes{42}));
}

TEST(GameServerConnection, waitsInSilenceForAServerThatNeverAnswers) {
    BusyServer busy;
    Line<GameServerConnection> line;
    line.connection.connect("127.0.0.1", busy.port());
    const auto start = std::chrono::steady_clock::now();
    // Real time, not the driven clock, since the silence is that of the system's own attempt to
    // connect.
    turnUntil([&] { return std::chrono::steady_clock::now() - start > std::chrono::milliseconds(300); });
    EXPECT_TRUE(line.told.empty());
    line.connection.write(Bytes{1});  // dropped

    // The player does not have to wait for the end of it.
    line.connection.disconnect();
    takeIn();
    EXPECT_TRUE(line.told.empty());
    Server server;
    line.connectTo(server);
    server.send(Bytes{1, 42});
    line.awaitEnvelopes(1);
    EXPECT_THAT(line.envelopes, ElementsAre(Bytes{42}));
}

// The list is used from its end: two ports that refuse, then the server. The next attempt starts
// inside the listener of the loss, so the connection must be ready for connect() while it is still
// telling of the last one.
TEST(GameServerConnection, triesTheNextPortFromItsOwnLoss) {
    Server server;
    const DeadPort first, second;
    std::vector<int> ports = {server.port(), second.number(), first.number()};
    Line<GameServerConnection> line;
    const auto connectToNext = [&] {
        const int port = ports.back();
        ports.pop_back();
        line.connection.connect("127.0.0.1", port);
    };
    line.connection.lost.add(connectToNext);
    connectToNext();
    ASSERT_TRUE(turnUntil([&] { return line.connection.isConnected(); }));
    takeIn();
    EXPECT_THAT(line.told, ElementsAre("lost", "lost", "established"));
}
