/*
 * Checks that saved data outlives damage, refused writes and a killed process, using real files in
 * a temporary folder. Child processes made with fork() play the game that is killed and the second
 * game that wants the same folder. The private folder is a setting of the whole process, so the
 * tests that change it set it back at their end.
 */
#include "platform/app/files.h"

#include <doctest/doctest.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "platform/app/local_store.h"
#include "platform/core/log.h"
#include "support/folder.h"

using namespace platform;

namespace {

std::string contents(const Path& path) {
    const auto bytes = Files::read(path);
    return bytes ? std::string(textOf(*bytes)) : "(missing)";
}

// Stands for a real check of the contents: "1 first 1" begins and ends alike and passes, the cut
// "2 sec" does not.
bool whole(ByteView bytes) { return bytes.size() > 1 && bytes.front() == bytes.back(); }

}  // namespace

TEST_CASE("a saved file survives damage") {
    const test::Folder folder;
    const test::QuietLog quiet;
    SavedFile file(folder / "state");
    CHECK_FALSE(file.read(whole));
    REQUIRE(file.write(bytesOf("1 first 1")));
    // The second write moves the first version to state.previous.
    REQUIRE(file.write(bytesOf("2 second 2")));

    SUBCASE("the newest version is read") {
        std::string read;
        CHECK(file.read([&](ByteView bytes) { return read = textOf(bytes), true; }));
        CHECK(read == "2 second 2");
    }
    SUBCASE("a damaged one is set aside, and the previous one read") {
        // Goes past SavedFile, so the damage hits the newest version and leaves the previous one
        // as it was.
        REQUIRE(Files::replace(folder / "state", bytesOf("2 sec")));
        CHECK(file.read(whole));
        CHECK(contents(folder / "state.unreadable") == "2 sec");
        REQUIRE(file.write(bytesOf("3 third 3")));
        // The damaged version was set aside by the read, so this write must not push it over the
        // last good one.
        CHECK(contents(folder / "state.previous") == "1 first 1");
    }
    SUBCASE("removed means gone with all versions") {
        file.remove();
        CHECK_FALSE(file.exists());
    }
}

TEST_CASE("whenever the game is killed, a whole file remains") {
    const test::Folder folder;
    SavedFile file(folder / "state");
    REQUIRE(file.write(bytesOf("0 start 0")));
    for (int round = 0; round < 25; ++round) {
        const pid_t child = fork();
        if (child == 0) {
            for (int i = 0;; i = (i + 1) % 10) {
                // Each version is made of a single digit and has its own length, so a file mixed
                // from two versions would begin and end differently.
                const Bytes bytes(static_cast<std::size_t>(20'000 + i), static_cast<std::uint8_t>('0' + i));
                file.write(bytes);
            }
        }
        // The delay grows from 0.5 ms to about 19 ms over the rounds, so the kill lands at
        // different points of a write.
        std::this_thread::sleep_for(std::chrono::microseconds(500 + 777 * round));
        kill(child, SIGKILL);
        // Waits until the child is really gone, so that nothing writes during the reading.
        waitpid(child, nullptr, 0);

        int tries = 0;
        REQUIRE(file.read([&](ByteView bytes) { return ++tries, whole(bytes); }));
        // One call of the check means that the newest file was whole and no older version was
        // needed.
        REQUIRE(tries == 1);
        const auto previous = Files::read(folder / "state.previous");
        REQUIRE((!previous || whole(*previous)));
    }
}

TEST_CASE("a write that is refused leaves nothing behind") {
    const test::Folder folder;
    const test::QuietLog quiet;
    // A folder stands where the file should go, so the last step of the replacement must fail and
    // the file state.new must be cleared away.
    std::filesystem::create_directories(folder / "state");
    CHECK_FALSE(Files::replace(folder / "state", bytesOf("1 first 1")));
    CHECK_FALSE(std::filesystem::exists(folder / "state.new"));
}

TEST_CASE("what is no file is refused at once: a pipe without a writer, and a device without an end") {
    const test::Folder folder;
    REQUIRE(mkfifo((folder / "pipe").c_str(), 0600) == 0);
    // Opening a pipe normally waits for a writer, and /dev/zero has no end, so read() has to look
    // at the kind of file first or this test would hang.
    for (const Path& path : {folder / "pipe", Path("/dev/zero"), Path("/")}) {
        CAPTURE(path);
        std::string reason;
        CHECK_FALSE(Files::read(path, &reason));
        CHECK(reason == "no ordinary file");
    }
}

TEST_CASE("one running game has the player's folder, and nobody else looks into it") {
    const test::Folder folder;
    Files::setPrivateFolder(folder / "player");
    const auto claimedByAnother = [] {
        const pid_t child = fork();
        // _exit() leaves the child without running destructors, which would otherwise remove the
        // folder the parent still uses.
        if (child == 0) _exit(Files::claimPrivateFolder() ? 1 : 0);
        int state = 0;
        waitpid(child, &state, 0);
        return WEXITSTATUS(state) == 1;
    };
    // The child's claim must end with its process, or the parent's claim below would fail.
    CHECK(claimedByAnother());  // which has ended since
    CHECK(Files::claimPrivateFolder());
    CHECK_FALSE(claimedByAnother());

    using std::filesystem::perms;
    SavedFile state(Files::privateFolder() / "state");
    CHECK(state.write(bytesOf("coins")));
    for (const Path& his : {Files::privateFolder(), state.path()})
        CHECK((std::filesystem::status(his).permissions() & (perms::group_all | perms::others_all)) ==
              perms::none);
    Files::setPrivateFolder({});
}

TEST_CASE("options are kept under their name") {
    const test::Folder folder;
    const test::QuietLog quiet;
    // Neither of the two folders exists yet, so flush() has to create the whole path.
    Files::setPrivateFolder(folder / "made" / "on the way");
    LocalStore store("Garden");
    store.data.set("musicVolume", 0.5);
    CHECK(store.flush());
    CHECK(LocalStore("Garden").data.number("musicVolume") == 0.5);
    CHECK(LocalStore("Other").data.size() == 0);
    store.clear();
    CHECK_FALSE(LocalStore("Garden").data.has("musicVolume"));
    // No folder can be made under /proc, even by root, so flush() must report the failure.
    Files::setPrivateFolder("/proc/nowhere");
    CHECK_FALSE(LocalStore("Garden").flush());
    Files::setPrivateFolder({});
}
