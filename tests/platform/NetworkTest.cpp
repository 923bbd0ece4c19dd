/*
 * Checks sockets and HTTP requests over real connections on this machine. A small server runs with
 * blocking calls on a thread of its own, while the client's side lives on the loop, so a test
 * turns the loop until its notices or its answer have come. What a test reads from the server's
 * thread is handed over by an atomic flag or by joining the thread. The patience with a silent
 * line is one setting shared between tests, so whoever changes it puts it back to 60.
 */
#include <gmock/gmock.h>

#define ASIO_STANDALONE
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/read_until.hpp>
#include <asio/streambuf.hpp>
#include <asio/write.hpp>

#include <atomic>

#include "base/Error.h"
#include "platform/DeadPort.h"
#include "platform/Driven.h"
#include "platform/Http.h"
#include "platform/Socket.h"

using namespace platform;
using asio::ip::tcp;
using testing::ElementsAre;

namespace {

// Takes some connections in a thread of its own, one after the other, and does with each what it is told to.
class Peer {
public:
    // Port 0 lets the system choose a free one, which port() then tells. The acceptor listens
    // before the thread starts, so a client may connect at once.
    explicit Peer(std::function<void(tcp::socket&)> talk, int connections = 1)
        : acceptor_(context_, tcp::endpoint(asio::ip::address_v4::loopback(), 0)),
          thread_([this, talk = std::move(talk), connections] {
              asio::error_code noMore;
              for (int i = 0; i < connections; ++i) {
                  acceptor_.accept(line_, noMore);
                  if (noMore) return;
                  talk(line_);
                  line_.close(noMore);
              }
          }) {}
    // A test that fails leaves it in the middle of its talk, or waiting for a caller.
    ~Peer() {
        // Wakes the thread from a blocking accept or read, without which the join would hang. It
        // does not wake a talk that sleeps; such a talk needs a flag from its test.
        for (const int mine : {acceptor_.native_handle(), line_.native_handle()}) ::shutdown(mine, SHUT_RDWR);
        wait();
    }
    void wait() {
        if (thread_.joinable()) thread_.join();
    }
    int port() const { return acceptor_.local_endpoint().port(); }
    std::string url() const { return "http://127.0.0.1:" + std::to_string(port()) + "/api"; }

private:
    asio::io_context context_;
    tcp::acceptor acceptor_;
    tcp::socket line_{context_};
    // Must stay last: the thread starts at once and uses the members above, which are built before
    // it.
    std::thread thread_;
};

void send(tcp::socket& socket, std::string_view text) {
    // The client may be gone already; without the error code the write would throw on the server's
    // thread and end the program.
    asio::error_code ignored;
    asio::write(socket, asio::buffer(text), ignored);
}

struct Ear {
    std::vector<std::string> heard;
    std::string data;
    void listenTo(Socket& socket) {
        socket.connected.add([this] { heard.push_back("connected"); });
        socket.closed.add([this] { heard.push_back("closed"); });
        socket.lost.add([this](const std::string&) { heard.push_back("lost"); });
        socket.dataAvailable.add([this, &socket] {
            const Bytes bytes = socket.read();
            data.append(bytes.begin(), bytes.end());
            // How many pieces the data comes in is up to the network, so those in a row are noted
            // once. The list must not be empty here, which holds because connected is told first.
            if (heard.back() != "data") heard.push_back("data");
        });
    }
    bool isOver() const { return !heard.empty() && (heard.back() == "closed" || heard.back() == "lost"); }
};

std::span<const std::uint8_t> bytesOf(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

void turnAFewTimes() {
    for (int i = 0; i < 50; ++i) {
        theLoop().turn();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

}  // namespace

TEST(Socket, tellsOfDataBeforeTheEnd) {
    const std::string much(3'000'000, 'x');
    Peer peer([&](tcp::socket& socket) {
        std::string question(4, ' ');
        socket.receive(asio::buffer(question));
        send(socket, question + much);
    });
    Socket socket;
    Ear ear;
    ear.listenTo(socket);
    socket.connected.add([&] { socket.write(bytesOf("city")); });
    EXPECT_THROW(socket.write(bytesOf("too early")), Error);
    socket.connect("localhost", peer.port());
    ASSERT_TRUE(turnUntil([&] { return ear.isOver(); }));
    turnAFewTimes();
    EXPECT_THAT(ear.heard, ElementsAre("connected", "data", "closed"));
    EXPECT_EQ(ear.data, "city" + much);
    EXPECT_FALSE(socket.isConnected());
}

// The other side reads, so there is room again before the loop has sent the rest of the first message.
TEST(Socket, sendsOneMessageAfterTheOther) {
    // The first message should be more than the system's buffers take, as the other side does not
    // read before hasWritten. The rest then waits in the socket.
    constexpr std::size_t much = 8'000'000, aPart = 2'000'000;
    std::atomic<bool> hasWritten = false, hasReadAPart = false, hasReadAll = false;
    std::string heard(much + 3, ' ');
    Peer peer([&](tcp::socket& socket) {
        while (!hasWritten) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        asio::error_code ignored;
        asio::read(socket, asio::buffer(heard, aPart), ignored);
        hasReadAPart = true;
        asio::read(socket, asio::buffer(heard) + aPart, ignored);
        hasReadAll = true;
    });
    Socket socket;
    socket.connect("127.0.0.1", peer.port());
    ASSERT_TRUE(turnUntil([&] { return socket.isConnected(); }));
    // The string dies at the end of this line, so the socket must keep a copy of what it has not
    // sent.
    socket.write(bytesOf(std::string(much, 'x')));
    hasWritten = true;
    while (!hasReadAPart) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    // The loop has not turned since, so the rest of the first message still waits although the
    // system has room again. Sent straight away, these bytes would land in the middle; they belong
    // at 8,000,000, after all the x.
    socket.write(bytesOf("end"));
    ASSERT_TRUE(turnUntil([&] { return hasReadAll.load(); }));
    EXPECT_EQ(heard.find("end"), much);
}

TEST(Socket, losesAConnectionOnce) {
    struct Case {
        const char* what;
        const char* host;
        int port;
    };
    const DeadPort dead;
    // A name that is none, so that no other machine is asked for it.
    for (const Case& c :
         {Case{"refused", "127.0.0.1", dead.number()}, Case{"no such host", "no..host", 80}}) {
        Socket socket;
        Ear ear;
        ear.listenTo(socket);
        socket.connect(c.host, c.port);
        // Even a failure that could be known at once is told in a later turn and not from within
        // connect().
        EXPECT_TRUE(ear.heard.empty()) << c.what;
        ASSERT_TRUE(turnUntil([&] { return ear.isOver(); })) << c.what;
        turnAFewTimes();
        EXPECT_THAT(ear.heard, ElementsAre("lost")) << c.what;
    }
    EXPECT_EQ(theLoop().awaited(), 0);
}

// Who has no room for more callers lets them ring.
struct BusyServer {
    explicit BusyServer(const tcp::endpoint& door) : acceptor(context, door) {
        // The smallest queue, filled by a caller who is not accepted. On Linux the next ones then
        // get no answer at all, neither yes nor no.
        acceptor.listen(0);
        caller.connect(acceptor.local_endpoint());
    }
    asio::io_context context;
    tcp::acceptor acceptor;
    tcp::socket caller{context};
};

TEST(Socket, doesNotCallForEver) {
    const BusyServer busy({asio::ip::address_v4::loopback(), 0});
    useLinePatience(1);
    Socket socket;
    Ear ear;
    ear.listenTo(socket);
    socket.connect("127.0.0.1", busy.acceptor.local_endpoint().port());
    // Does not leave the test on failure, as the patience must be put back below.
    EXPECT_TRUE(turnUntil([&] { return ear.isOver(); }));
    turnAFewTimes();
    EXPECT_THAT(ear.heard, ElementsAre("lost"));
    useLinePatience(60);
}

TEST(Socket, callsTheNextAddressIfOneIsSilent) {
    Peer peer([](tcp::socket& socket) { send(socket, "hello"); });
    const auto port = static_cast<unsigned short>(peer.port());
    const std::string here;  // without a name, both addresses of this machine
    asio::io_context context;
    const auto places = tcp::resolver(context).resolve(here, std::to_string(port));
    if (places.size() < 2) GTEST_SKIP() << "a machine without IPv6";
    // Sits silently on the first address found, with the peer's own port. So the greeting can only
    // come if the socket goes on to the address after it, where the peer listens.
    const BusyServer busy(places.begin()->endpoint());
    useLinePatience(10);
    Socket socket;
    Ear ear;
    ear.listenTo(socket);
    socket.connect(here, port);
    EXPECT_TRUE(turnUntil([&] { return ear.isOver(); }));
    EXPECT_EQ(ear.data, "hello");
    useLinePatience(60);
}

TEST(Socket, isSilentOnceItIsClosedFromThisSide) {
    Peer peer([](tcp::socket& socket) { send(socket, "hello"); }, 2);
    Socket socket;
    Ear ear;
    ear.listenTo(socket);
    socket.connect("127.0.0.1", peer.port());
    // Closing from this side brings neither closed nor lost, whether the socket still connects, as
    // here, or has just connected, as below.
    socket.close();  // while it connects
    socket.connect("127.0.0.1", peer.port());
    socket.connected.addOnce([&] { socket.close(); });
    ASSERT_TRUE(turnUntil([&] { return !ear.heard.empty(); }));
    socket.connect("127.0.0.1", peer.port());
    socket.close();
    turnAFewTimes();
    EXPECT_THAT(ear.heard, ElementsAre("connected"));
    // The peer still waits for those that never came.
    asio::io_context context;
    // It is open which of the attempts reached the peer, so two more callers make sure that its
    // thread gets to the end.
    for (int i = 0; i < 2; ++i) {
        tcp::socket last(context);
        asio::error_code ignored;
        last.connect({asio::ip::address_v4::loopback(), static_cast<unsigned short>(peer.port())}, ignored);
    }
}

TEST(Socket, mayReconnectAndVanishInItsOwnNotices) {
    Peer peer([](tcp::socket& socket) { send(socket, "x"); }, 2);
    auto socket = std::make_unique<Socket>();
    int connects = 0;
    socket->connected.add([&] { ++connects; });
    // The first end connects the same socket anew from inside its own signal, and the second
    // destroys it there, so after telling this the socket must not touch itself.
    socket->closed.add([&] {
        if (connects == 1)
            socket->connect("127.0.0.1", peer.port());
        else
            socket.reset();
    });
    socket->connect("127.0.0.1", peer.port());
    EXPECT_TRUE(turnUntil([&] { return !socket; }));
    EXPECT_EQ(connects, 2);
}

TEST(Http, everyRequestGetsItsOneAnswer) {
    const std::string fiftyMegabytes(50 << 20, 'x');
    struct Case {
        const char* what;
        std::string reply;
        HttpAnswer::Outcome outcome;
        std::size_t bytes;
    };
    // The body is kept even with an error: in the third case 4 of the 9 promised bytes arrive and
    // are handed over.
    const Case cases[] = {
        {"an answer", "HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nabcd", HttpAnswer::Outcome::completed, 4},
        {"an error status", "HTTP/1.1 503 Busy\r\nContent-Length: 4\r\n\r\nabcd",
         HttpAnswer::Outcome::ioError, 4},
        {"the server closes half way", "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nabcd",
         HttpAnswer::Outcome::ioError, 4},
        {"the server says nothing", "", HttpAnswer::Outcome::ioError, 0},
        {"50 MB", "HTTP/1.1 200 OK\r\nContent-Length: 52428800\r\n\r\n" + fiftyMegabytes,
         HttpAnswer::Outcome::completed, 50u << 20},
    };
    for (const Case& c : cases) {
        std::string question;
        Peer peer([&](tcp::socket& socket) {
            asio::streambuf buffer;
            const std::size_t head = asio::read_until(socket, buffer, "\r\n\r\n");
            // The first read may have brought part of the body already. With one of its three
            // bytes in the buffer, two are left to read.
            if (buffer.size() < head + 3)
                asio::read(socket, buffer, asio::transfer_exactly(head + 3 - buffer.size()));
            question.assign(asio::buffers_begin(buffer.data()), asio::buffers_end(buffer.data()));
            send(socket, c.reply);
        });
        // Naming the peer itself as proxy makes the use of a proxy visible: the first line would
        // then hold the whole address instead of just /api.
        setenv("http_proxy", peer.url().c_str(), 1);  // a company's, which knows nothing of this machine
        std::vector<HttpAnswer> answers;
        const std::uint8_t body[] = {0, 'q', 0};
        Connections mine;
        httpPost(peer.url(), body, mine, [&](HttpAnswer&& answer) { answers.push_back(std::move(answer)); });
        ASSERT_TRUE(turnUntil([&] { return !answers.empty(); })) << c.what;
        turnAFewTimes();
        // The question is written on the peer's thread, so it may be read only after the join.
        peer.wait();
        ASSERT_EQ(answers.size(), 1u) << c.what;
        EXPECT_EQ(answers[0].outcome, c.outcome) << c.what;
        EXPECT_EQ(answers[0].bytes.size(), c.bytes) << c.what;
        EXPECT_TRUE(question.starts_with("POST /api ")) << c.what << ", asked as a proxy: " << question;
        // The count of seven must be given, as the text holds zeros. These also show that the body
        // goes out whole and not just up to its first zero.
        EXPECT_TRUE(question.ends_with(std::string("\r\n\r\n\0q\0", 7))) << c.what;
        EXPECT_EQ(question.find("Cookie"), question.npos);
    }
}

TEST(Http, aRefusedConnectionIsAnIoError) {
    const DeadPort dead;
    std::optional<HttpAnswer> answer;
    Connections mine;
    httpPost("http://127.0.0.1:" + std::to_string(dead.number()), {}, mine,
             [&](HttpAnswer&& a) { answer = std::move(a); });
    ASSERT_TRUE(turnUntil([&] { return answer.has_value(); }));
    EXPECT_EQ(answer->outcome, HttpAnswer::Outcome::ioError);
    EXPECT_FALSE(answer->error.empty());
}

// A machine that sleeps, or a server that hangs, looks just like that.
TEST(Http, aLineWithoutASignOfLifeIsLost) {
    useLinePatience(1);
    std::atomic<bool> isOver = false;
    Peer peer([&](tcp::socket&) {
        while (!isOver) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    });
    std::optional<HttpAnswer> answer;
    Connections mine;
    httpPost(peer.url(), {}, mine, [&](HttpAnswer&& a) { answer = std::move(a); });
    EXPECT_TRUE(turnUntil([&] { return answer.has_value(); }));
    // Lets the talk end; the peer's destructor would otherwise wait for it for ever.
    isOver = true;
    useLinePatience(60);
    EXPECT_EQ(answer->outcome, HttpAnswer::Outcome::ioError);
}

// After a change of network the old line leads nowhere.
TEST(Http, everyRequestHasALineOfItsOwn) {
    useLinePatience(2);
    Peer peer(
        [](tcp::socket& socket) {
            // Each line gets one answer and is then read without a reply until the client hangs
            // up. A second request on the same line would get none, and the patience of 2 would
            // run out.
            asio::streambuf buffer;
            asio::error_code end;
            asio::read_until(socket, buffer, "\r\n\r\n", end);
            send(socket, "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok");
            while (!end) asio::read(socket, buffer, end);  // and says no more
        },
        2);
    for (int i = 0; i < 2; ++i) {
        std::optional<HttpAnswer> answer;
        Connections mine;
        httpPost(peer.url(), {}, mine, [&](HttpAnswer&& a) { answer = std::move(a); });
        ASSERT_TRUE(turnUntil([&] { return answer.has_value(); }));
        EXPECT_TRUE(answer->isCompleted()) << answer->error;
    }
    useLinePatience(60);
}

TEST(Http, escapesFields) {
    // A blank becomes %20 and not +, é its two UTF-8 bytes, and an empty value keeps its name.
    EXPECT_EQ(formEncoded({{"s", "a b&c=d"}, {"n", "é"}, {"e", ""}}), "s=a%20b%26c%3Dd&n=%C3%A9&e=");
    std::atomic<bool> done = false;
    std::string line;
    Peer peer([&](tcp::socket& socket) {
        asio::streambuf buffer;
        asio::read_until(socket, buffer, "\r\n\r\n");
        std::istream stream(&buffer);
        std::getline(stream, line);
        done = true;
    });
    // The address has a query already, so the fields follow with & and not with a second question
    // mark.
    httpGet(peer.url() + "?v=1", {{"q", "x/y"}});
    EXPECT_TRUE(turnUntil([&] { return done.load(); }));
    EXPECT_EQ(line, "GET /api?v=1&q=x%2Fy HTTP/1.1\r");
}
