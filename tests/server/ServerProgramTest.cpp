/*
 * Starts the real server program as a child process and checks what only a whole program can show:
 * what it keeps when it is killed, when files run out or the disk is full, how it takes signals,
 * and which host names its command line accepts. Program forks, starts the server and reads the
 * port from its first line of output; from then on the tests talk to that port as any client
 * would, and reach the process itself by signals and limits. The content must be written into the
 * folder before a Program is made, because the server is pointed to it there.
 */
#include <fcntl.h>
#include <gmock/gmock.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "SourceFolder.h"
#include "base/Json.h"
#include "platform/Process.h"
#include "server/Caller.h"
#include "server/Folder.h"
#include "wire/BuildingMessages.h"
#include "wire/ResultCodes.h"

using namespace wire;
namespace fs = std::filesystem;

namespace {

// The server runs by itself in another process, so waiting for it is a short sleep and does not
// drive it.
const Wait awhile = [] { std::this_thread::sleep_for(std::chrono::microseconds(100)); };

// The game's own rules, but everything is built in a second, in any order.
void writeQuickContent(const fs::path& folder) {
    // The copy makes the target folder itself, but its parent must be there already.
    fs::copy(sourceFolder() + "/content", folder, fs::copy_options::recursive);
    // The reading stream is a temporary and closed when this statement ends, so the same file can
    // be written anew below.
    Json domain = Json::parse(std::ifstream(folder / "Domain.json"));
    for (Json& building : domain["buildings"]) {
        for (Json& seconds : building["upgradeDurationsPerLevelInSecs"]) seconds = 1;
        building["buildingPrerequisitesPerLevel"] = Json::array();
    }
    std::ofstream(folder / "Domain.json") << domain;
}

// The server as a program of its own.
class Program {
public:
    // Blocks until the child has written a line or closed its output. If the fork fails or the
    // child dies early, the line stays empty and the constructor throws.
    explicit Program(const fs::path& folder, rlim_t mostFiles = 1024, bool belongsToAGame = false) {
        int output[2];
        if (pipe(output) != 0) throw Error("there is no pipe");
        process_ = fork();
        if (process_ == 0) {
            // The kernel kills the server when the test goes, so a crashed test leaves none
            // behind.
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            dup2(output[1], STDOUT_FILENO);
            // Appends, because a second server in the same folder goes on with the same log.
            dup2(open((folder / "log").c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600), STDERR_FILENO);
            const rlimit files{mostFiles, mostFiles};
            // Limits survive the exec. Soft and hard limit are the same, so the server cannot
            // simply raise its own.
            setrlimit(RLIMIT_NOFILE, &files);
            // The descriptor is opened without close-on-exec, so its number still means something
            // to the server.
            const std::string content = folder / "content", data = folder / "data",
                              ear = std::to_string(open("/dev/null", O_WRONLY));
            // The list of arguments ends at the first null pointer. Without a game that stands in
            // the place of "--tell", and the number after it is never seen.
            execl(VARN_SERVER, VARN_SERVER, "--port", "0", "--content", content.c_str(), "--data-dir",
                  data.c_str(), belongsToAGame ? "--tell" : nullptr, ear.c_str(), nullptr);
            // Reached only if the exec failed. Unlike exit, it does not flush buffers or run
            // handlers that were copied from the test process.
            _exit(1);
        }
        // As long as the parent held its own writing end, reading from a dead child would never
        // come to an end.
        close(output[1]);
        // "Varn is open on port 12345."
        std::string line;
        for (char c; read(output[0], &c, 1) == 1 && c != '\n';) line += c;
        close(output[0]);
        // The first digit in the line has to belong to the port. From "12345." stoi takes 12345
        // and stops at the full stop.
        const std::size_t number = line.find_first_of("0123456789");
        if (number == std::string::npos) throw Error("the server does not start: " + line);
        port = std::stoi(line.substr(number));
    }
    ~Program() { kill(); }
    // May be called again, as the destructor does: the number is set to 0 at once, so no later
    // signal can reach a stranger who has got the same one.
    void kill() {
        if (process_ <= 0) return;
        ::kill(process_, SIGKILL);
        // Waits until the process is really gone, so that nobody writes to the data folder when
        // the next server opens it.
        waitpid(std::exchange(process_, 0), nullptr, 0);
    }
    int port = 0;

    // As if the disk were full, or had room again.
    void setLongestFile(rlim_t bytes) {
        // Only the soft limit is lowered. The hard one stays infinite, so a later call can lift
        // the soft one again.
        const rlimit size{bytes, RLIM_INFINITY};
        if (prlimit(process_, RLIMIT_FSIZE, &size, nullptr) != 0) throw Error("the limit cannot be set");
    }
    void ask(int signal) { ::kill(process_, signal); }
    // When it has ended by itself, also if it is asked all the time. 0 if all went well.
    int status(int signal = 0) {
        // With a signal this asks over and over without a pause; without one it blocks. The result
        // is the raw wait status, so 0 means an exit code of 0 and no death by a signal.
        int status = -1;
        while (waitpid(process_, &status, signal ? WNOHANG : 0) == 0) ask(signal);
        // The process has been reaped, and the destructor must not kill that number any more.
        process_ = 0;
        return status;
    }

    // Processor time of the whole child process, not time on the wall: a server that sleeps adds
    // next to nothing.
    double secondsWorked() const {
        clockid_t clock;
        timespec time{};
        clock_getcpuclockid(process_, &clock);
        clock_gettime(clock, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
    }

private:
    pid_t process_ = 0;
};

// A walk over eighty free places.
constexpr int places = 80, left = 6, top = 8, width = 10;
// Number 23 is at x = 6 + 3 = 9 and y = 8 + 2 = 10.
ParcelPosition placeNumber(int i) {
    return {left + i % width, top + i / width, {}};
}
// The way back: x = 9, y = 10 gives (10 - 8) * 10 + 9 - 6 = 23.
int numberOf(const ParcelPosition& place) {
    return (place.y - top) * width + place.x - left;
}

}  // namespace

// Each move goes to a place with a higher number than the one before, so the place found after the
// restart tells how far the stored moves got.
TEST(ServerProgram, losesNothingThatWasConfirmedWhenItIsKilled) {
    const Folder folder;
    writeQuickContent(folder.path / "content");
    Account annas, berts;
    std::int64_t goldLeft = 0;
    // 80 / 4 = 20 answers are awaited out of the 79 moves that are sent.
    constexpr int confirmed = places / 4;
    {
        Program server(folder.path);
        // The accounts are assigned outside this block, because both players need their keys again
        // after the restart.
        Citizen anna(annas = logIn(server.port, awhile), awhile),
            bert(berts = logIn(server.port, awhile), awhile);
        anna.say(UpgradeBuildingMessage{.instanceId = 2});
        goldLeft = *anna.hear<ResourceAmountsChangedEventNotification>().resources->resources[0].amount;
        // Bert's mine is still on its way.
        for (int i = 1; i < places; ++i)
            bert.say(MoveBuildingMessage{.instanceId = 2, .targetPosition = placeNumber(i)});
        // The other moves may be anywhere between the line and the disk when the server is killed.
        for (int i = 1; i <= confirmed; ++i) bert.hear<MoveBuildingResponseMessage>();
        server.kill();
    }
    // The mask covers all rights of the group and of others.
    for (const auto& file : fs::directory_iterator(folder.path / "data"))
        EXPECT_EQ(file.status().permissions() & fs::perms(0077), fs::perms::none)
            << "keys in " << file.path();
    // Longer than the one second that an upgrade takes here, so it is due when the next server
    // starts.
    std::this_thread::sleep_for(std::chrono::milliseconds(1100));

    Program server(folder.path);
    Citizen anna(logIn(server.port, awhile, annas), awhile), bert(logIn(server.port, awhile, berts), awhile);
    EXPECT_EQ(*anna.city.constructions->resourceProducers[0].level, 2)
        << "what was begun has ended meanwhile";
    EXPECT_THAT(anna.city.jobs->constructionJobs, testing::IsEmpty());
    EXPECT_EQ(*anna.city.resources->resources[0].amount, goldLeft);
    EXPECT_GT(*anna.city.scores->cumulativeXP, 0);
    // More than the confirmed moves may have been stored, but not fewer.
    EXPECT_GE(numberOf(*bert.city.constructions->resourceProducers[0].position), confirmed);
}

// The system gives it no more connections.
TEST(ServerProgram, servesThoseWhoAreInWhenItIsFull) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "Sanitizers open a pipe to look at an object, and take it for broken if they cannot.";
#endif
    const Folder folder;
    writeQuickContent(folder.path / "content");
    // Far fewer files than the 200 lines below would need.
    Program server(folder.path, 64);
    Citizen anna(logIn(server.port, awhile), awhile);
    std::vector<std::unique_ptr<Line>> silent;
    for (int i = 0; i < 200; ++i) silent.push_back(std::make_unique<Line>(server.port, awhile));

    // Trying in vain to accept the next line again and again would use up nearly all of the 0.3
    // seconds.
    const double before = server.secondsWorked();
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    EXPECT_LT(server.secondsWorked() - before, 0.1) << "it waits until somebody goes";
    anna.say(ChangeNameMessage{.name = "Anna"});
    EXPECT_EQ(anna.hear<ChangeNameResponseMessage>().resultCode, ResultCodes::RESULT_SUCCESS);

    // Closing these lines gives the server its descriptors back, and Bert can come in.
    silent.clear();
    Citizen bert(logIn(server.port, awhile), awhile);
    EXPECT_NE(bert.id, anna.id);
}

TEST(ServerProgram, confirmsNothingThatItCannotKeep) {
    const Folder folder;
    writeQuickContent(folder.path / "content");
    Program server(folder.path);
    const Account account = logIn(server.port, awhile);
    const auto changeName = [](Citizen& citizen, const char* name) {
        citizen.say(ChangeNameMessage{.name = name});
    };
    {
        Citizen anna(account, awhile);
        changeName(anna, "Anna");
        anna.hear<ChangeNameResponseMessage>();
        // No file can be written past its first byte now, as on a full disk.
        server.setLongestFile(1);
        changeName(anna, "Berta");
        // A change that cannot be stored gets no answer; the line is cut instead.
        EXPECT_TRUE(anna.line.isCutOff());
    }
    const AuthenticationMessage again{.gameId = account.id, .gameToken = account.token};
    EXPECT_TRUE(*ask(server.port, awhile, inEnvelope(again))->underMaintenance) << "this is why";
    server.setLongestFile(RLIM_INFINITY);
    // The same process goes on once there is room, with the last name that was confirmed and not
    // with "Berta".
    EXPECT_EQ(*Citizen(account, awhile).city.basics->name, "Anna");
    server.ask(SIGTERM);
    EXPECT_EQ(server.status(), 0);
}

// Whose next start says why it cannot go on.
TEST(ServerProgram, endsWithAFullDiskIfItBelongsToAGame) {
    const Folder folder;
    writeQuickContent(folder.path / "content");
    Program server(folder.path, 1024, true);
    Citizen anna(logIn(server.port, awhile), awhile);
    server.setLongestFile(1);
    anna.say(ChangeNameMessage{.name = "Anna"});
    // No signal is sent here: the server has to end by itself, where the one in the test before
    // stayed and waited for room.
    EXPECT_EQ(server.status(), 0);
}

TEST(ServerProgram, saysLittleOfMuchNonsense) {
    const Folder folder;
    writeQuickContent(folder.path / "content");
    Program server(folder.path);
    Citizen anna(logIn(server.port, awhile), awhile);
    // The outer message is whole; only the data inside is nonsense.
    const Bytes nonsense = framed(
        wire::encode(GenericMessage{.type = MoveBuildingMessage::messageType, .data = Bytes{0xFF, 0xFF}}));
    for (int i = 0; i < 20'000; ++i) anna.line.say(nonsense);
    anna.say(ChangeNameMessage{.name = "Anna"});
    // This answer comes on the same line after all the nonsense, so the log is not measured too
    // early.
    EXPECT_EQ(anna.hear<ChangeNameResponseMessage>().resultCode, ResultCodes::RESULT_SUCCESS);
    const auto written = fs::file_size(folder.path / "log");
    EXPECT_GT(written, 0u);
    // 100,000 bytes for 20,000 messages are 5 for each, too few for a log line every time.
    EXPECT_LT(written, 100'000u);
}

TEST(ServerProgram, staysForOthersWhenWhoeverStartedItGoes) {
    const Folder folder;
    writeQuickContent(folder.path / "content");
    Program server(folder.path);
    const auto port = [&] { return platform::DoorPlate::portIn(folder.path / "data"); };
    EXPECT_EQ(port(), std::to_string(server.port));
    {
        Citizen anna(logIn(server.port, awhile), awhile);
        // Anna is still in, so the server must stay and even take a newcomer.
        server.ask(SIGHUP);
        std::this_thread::sleep_for(std::chrono::milliseconds(500));
        Citizen bert(logIn(server.port, awhile), awhile);
        EXPECT_NE(anna.id, bert.id);
    }
    // Both lines are closed by now, but the server may notice that a little later. A signal that
    // comes too early does not end it, so it is repeated.
    EXPECT_EQ(server.status(SIGHUP), 0);
    EXPECT_EQ(port(), "") << "somebody else may open theirs there now";
}

// Clients add the scheme and the ports themselves, and would look for this machine in vain.
TEST(ServerProgram, takesOnlyNamesThatLeadToIt) {
    const struct {
        std::string host;
        bool isTaken;
    } cases[] = {{"my-pc", true},          {"My_PC.local", true}, {"192.168.1.20", true},
                 {"fd00::20", true},       {"[fd00::20]", true},  {"http://my-pc", false},
                 {"my-pc:7420", false},    {"my-pc/", false},     {"[fd00::20]:7420", false},
                 {" my-pc", false},        {"my pc", false},      {"", false},
                 {"0.0.0.0", false},       {"::", false},         {"192.168.1.300", false},
                 {"m\u00FCller-pc", false}};
    for (const auto& c : cases) {
        // The single quotes keep blanks and brackets from the shell. With "--version" the program
        // ends by itself, and its exit code tells whether the host was taken.
        const std::string call = VARN_SERVER " --host '" + c.host + "' --version >/dev/null 2>&1";
        EXPECT_EQ(std::system(call.c_str()) == 0, c.isTaken) << c.host;
    }
}
