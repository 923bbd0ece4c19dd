/*
 * Tries files, stores and the home folder on the real disk, with a new root folder for each test
 * of the fixture. FullDisk makes writes fail where a test wants it. A store object built after
 * another has written plays the next run of the program: it shows what has reached the disk, while
 * the first object may answer from memory.
 */
#include "platform/Files.h"

#include <gmock/gmock.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <csignal>
#include <set>

#include "base/Error.h"
#include "platform/Driven.h"
#include "platform/LocalStore.h"
#include "platform/Process.h"

using namespace platform;

namespace {

// No file can grow beyond this many bytes: the disk is as good as full.
class FullDisk {
public:
    explicit FullDisk(rlim_t bytes) {
        // Writing beyond the limit raises SIGXFSZ, which by default ends the process. Once it is
        // ignored, the write fails with an error instead.
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before_);
        // Only the soft limit goes down, because a lowered hard limit could not be raised again
        // without privileges. It holds for the whole process, other threads included.
        const rlimit small{bytes, before_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before_); }

private:
    rlimit before_{};
};

class Files : public testing::Test {
protected:
    void SetUp() override {
        char name[] = "/tmp/varn-files-XXXXXX";
        root_ = mkdtemp(name);
        keepFilesIn(root_);
    }
    void TearDown() override {
        keepFilesIn({});
        std::filesystem::remove_all(root_);
    }
    // Asks a new ProtectedStore, so the value does not come from the memory of the one under test.
    // The answer has to come within get(), or the text stays "no answer".
    static std::string protectedValue(const std::string& key) {
        std::string text = "no answer";
        Connections mine;
        ProtectedStore().get(key, mine, [&](const auto& answer) {
            text = answer.trouble != ProtectedStore::Trouble::none ? "in trouble" : answer.text;
        });
        return text;
    }
    std::filesystem::path root_;
};

}  // namespace

TEST_F(Files, aFileIsReplacedWholeOrNotAtAll) {
    const Folder folder = storageFolder();
    EXPECT_FALSE(folder.read("Domain"));
    folder.write("Domain", "old");
    {
        const FullDisk full(100);
        EXPECT_THROW(folder.write("Domain", std::string(1000, 'x')), Error);
    }
    EXPECT_EQ(folder.read("Domain"), "old");
    folder.write("Domain", std::string(100'000, 'x'));
    EXPECT_EQ(folder.read("Domain")->size(), 100'000u);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 1)
        << "nothing is left lying about";
}

TEST_F(Files, namesArePlain) {
    for (std::string_view name :
         {"", ".", "..", "../settings/VarnSharedObjects", "/etc/passwd", "a/b", "a\\b"}) {
        EXPECT_THROW(storageFolder().write(name, "x"), Error) << name;
        EXPECT_THROW((void)storageFolder().read(name), Error) << name;
    }
}

TEST_F(Files, theStoreGivesTexts) {
    LocalStore store;
    store.set("Music", false);
    store.set("Version", 7);
    store.set("Empty", "");
    store.set("Name", "Ærø \"x\"\n");
    store.set("Gone", "value");
    store.remove("Gone");
    const LocalStore next;  // the next run
    EXPECT_EQ(next.get("Music"), "false");
    EXPECT_EQ(next.get("Version"), "7");
    EXPECT_EQ(next.get("Name"), "Ærø \"x\"\n");
    // An empty text reads back like a key that was never set.
    for (const char* none : {"Empty", "Gone", "Never"}) EXPECT_FALSE(next.get(none)) << none;
}

TEST_F(Files, aFullDiskLosesNothingOfTheStore) {
    LocalStore store;
    store.set("Id", "12");
    {
        const FullDisk full(40);
        EXPECT_THROW(store.set("Id", std::string(200, '9')), Error);
    }
    // The failed set() must leave the value in memory alone, too, or this run and the next would
    // disagree.
    EXPECT_EQ(store.get("Id"), "12");
    EXPECT_EQ(LocalStore().get("Id"), "12");
}

TEST_F(Files, whatIsWrittenSoonArrivesInItsOrder) {
    const auto areDone = [] { return theLoop().awaited() == 0; };
    LocalStore store;
    store.setSoon({{"Music", "first"}, {"Seen", 7}});
    EXPECT_EQ(store.get("Music"), "first") << "known at once";
    // Must win over the "first" from setSoon(), though that may still be on its way to the disk.
    // In the same way the last of the 21 values for "Toggled" is the one that stays.
    store.set("Music", "second");
    for (int i = 0; i <= 20; ++i) store.setSoon({{"Toggled", i}});
    ASSERT_TRUE(turnUntil(areDone));
    EXPECT_EQ(LocalStore().get("Music"), "second");
    EXPECT_EQ(LocalStore().get("Seen"), "7");
    EXPECT_EQ(LocalStore().get("Toggled"), "20");
    {
        const FullDisk full(10);
        store.setSoon({{"Seen", 8}});
        // A failure in the background does not throw and is no longer awaited. The disk keeps 7
        // until finishWriting() tries again with room enough.
        ASSERT_TRUE(turnUntil(areDone));
    }
    EXPECT_EQ(LocalStore().get("Seen"), "7");
    store.finishWriting();
    EXPECT_EQ(LocalStore().get("Seen"), "8") << "tried again";
}

TEST_F(Files, aDamagedStoreIsKeptAsideAndStartsAnew) {
    settingsFolder().write("VarnSharedObjects", "{\"Id\": \"1");
    LocalStore store;
    EXPECT_FALSE(store.get("Id"));
    store.set("Id", "2");
    EXPECT_EQ(LocalStore().get("Id"), "2");
    EXPECT_EQ(settingsFolder().read("VarnSharedObjects.damaged"), "{\"Id\": \"1");
}

TEST_F(Files, protectedValuesAreForTheirOwnerOnly) {
    ProtectedStore store;
    const auto value = [] { return protectedValue("Profile"); };
    EXPECT_EQ(value(), "");
    EXPECT_TRUE(store.set("Profile", "secret"));
    EXPECT_EQ(value(), "secret");
    for (const auto& file : std::filesystem::recursive_directory_iterator(root_)) {
        struct stat facts {};
        stat(file.path().c_str(), &facts);
        // 0077 masks the rights of group and others: 0600 gives 0, but 0644 would give 044. The
        // walk meets folders as well as files.
        EXPECT_EQ(facts.st_mode & 0077, 0u) << file.path();
    }
    {
        const FullDisk full(5);
        EXPECT_FALSE(store.set("Profile", "another"));
    }
    EXPECT_EQ(value(), "secret");
    store.remove("Profile");
    EXPECT_EQ(value(), "");
}

// Settings are deleted, stay behind on another machine, or rot.
TEST_F(Files, protectedValuesOutliveTheirFile) {
    ProtectedStore store;
    ASSERT_TRUE(store.set("Profile", "secret"));
    for (const auto& [folder, name] :
         {std::pair(settingsFolder(), "VarnProtected"), std::pair(storageFolder(), "VarnProtectedSpare")}) {
        const std::string whole = folder.read(name).value();
        for (std::size_t at = 0; at < whole.size(); ++at) {
            std::string wrong = whole;
            // Flips one bit, a different one from byte to byte: at 10 it is bit 2, as 10 % 8 = 2.
            // The other damage cuts the text off before this byte, so at 0 the file is empty. One
            // copy is damaged at a time, and reading must answer from the other and mend this one.
            wrong[at] ^= static_cast<char>(1 << at % 8);
            for (const std::string& text : {wrong, whole.substr(0, at)}) {
                folder.write(name, text);
                EXPECT_EQ(protectedValue("Profile"), "secret") << name << " is\n" << text;
                EXPECT_EQ(folder.read(name), whole) << "both are good again";
            }
        }
    }
    std::filesystem::remove_all(settingsFolder().path());
    ASSERT_TRUE(store.set("Profile-2", "another"));
    EXPECT_EQ(protectedValue("Profile"), "secret") << "it was deleted while the game ran";
    // Has to reach the spare as well, for that is what answers once the settings folder is gone.
    store.remove("Profile");
    std::filesystem::remove_all(settingsFolder().path());
    EXPECT_EQ(protectedValue("Profile"), "") << "what was removed stays so";
    EXPECT_EQ(protectedValue("Profile-2"), "another");
}

// Many systems empty the folder for temporary files, and a city that follows the working folder is soon lost.
TEST(Process, knowsTheHomeFolderWithoutItsVariable) {
    const char* const before = std::getenv("HOME");
    // A copy, because setenv() may overwrite or move the text that getenv() points to.
    const std::string home = before ? before : "";
    std::set<std::filesystem::path> found;
    for (const char* value : {"", ".", "home/anna"}) {
        setenv("HOME", value, 1);
        found.insert(homeFolder());
    }
    unsetenv("HOME");
    found.insert(homeFolder());
    // Put back before the checks, since a failed ASSERT leaves the test at once. A variable that
    // was not set before stays unset.
    if (before) setenv("HOME", home.c_str(), 1);
    ASSERT_EQ(found.size(), 1u);
    EXPECT_TRUE(std::filesystem::is_directory(*found.begin()) && found.begin()->is_absolute())
        << *found.begin();
    EXPECT_NE(*found.begin(), std::filesystem::temp_directory_path());
}
