/*
 * Checks that saved data is really on disk by playing several runs of the game in one process. A
 * run ends when the facade is reset, and the next one opens the same store again, so that what is
 * read afterwards can only come from the files. Two stores are in play, each with its own calls:
 * options (getData, flush) and the player's state (getFileData, writeData).
 */
#include <doctest/doctest.h>

#include <filesystem>
#include <fstream>

#include "platform/app/files.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"

using namespace tarvex;
using platform::Value;

namespace {

struct Fixture {
    // The folder is initialised before this body runs, although it is declared below. It is
    // emptied and made the private folder before start() opens the store in it.
    Fixture() {
        std::filesystem::remove_all(folder);
        platform::Files::setPrivateFolder(folder);
        start();
    }
    ~Fixture() {
        // The proxy goes before its files do, so nothing is left that could write into the removed
        // folder.
        facade.reset();
        std::filesystem::remove_all(folder);
    }
    void start() {
        facade.reset();
        facade.model.reg<LocalDataProxy>()->open("Birds");
    }
    // Looked up at each call because start() replaces the proxy; a reference kept across it would
    // dangle.
    LocalDataProxy& local() { return *facade.model.get<LocalDataProxy>(); }

    platform::Facade& facade = platform::Facade::instance();
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("local_test" + std::to_string(getpid()));
};

}  // namespace

TEST_CASE_FIXTURE(Fixture, "options and the player's state outlive the run") {
    facade.send(BaseNotifications::FLUSH_LOCAL_DATA, Value::object({{"musicVolume", 0.5}}));
    facade.send(BaseNotifications::WRITE_LOCAL_FILE_DATA, Value::object({{"coins", 7}}));
    // The second write adds to the state: coins must still be there beside lives.
    facade.send(BaseNotifications::WRITE_LOCAL_FILE_DATA, Value::object({{"lives", 5}}));
    start();
    CHECK(local().getData("musicVolume").asNumber() == 0.5);
    CHECK(local().getFileData("coins").asInt() == 7);
    CHECK(local().getFileData("lives").asInt() == 5);

    // Each store is changed and then written by its own call; coins shows that removing one key
    // leaves its neighbour.
    local().removeFileData("lives");
    local().writeData();
    local().removeData("musicVolume");
    local().flush();
    start();
    CHECK_FALSE(local().hasFileData("lives"));
    CHECK(local().hasFileData("coins"));
    CHECK_FALSE(local().hasData("musicVolume"));

    // The value comes before the key. No flush follows, so clearing has to drop this option along
    // with the state that is already written.
    local().setData(0.5, "musicVolume");
    facade.send(BaseNotifications::CLEAR_LOCAL_DATA);
    start();
    CHECK_FALSE(local().hasData("musicVolume"));
    CHECK_FALSE(local().hasFileData("coins"));
}

TEST_CASE_FIXTURE(Fixture, "a damaged state gives way to the one before it, and is not overwritten") {
    facade.send(BaseNotifications::WRITE_LOCAL_FILE_DATA, Value::object({{"coins", 7}}));
    facade.send(BaseNotifications::WRITE_LOCAL_FILE_DATA, Value::object({{"coins", 8}}));
    // The temporary stream closes at the end of the statement, so the damaged text is on disk
    // before the next run reads it. The state then falls back from 8 to 7, the write before.
    std::ofstream(folder / "Birds") << "half a file";
    start();
    CHECK(local().getFileData("coins").asInt() == 7);
    bool kept = false;
    // The damaged text must survive under some name. Looking into each entry of the folder keeps
    // the test independent of what that name is.
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        std::ifstream file(entry.path());
        kept = kept || std::string(std::istreambuf_iterator<char>(file), {}) == "half a file";
    }
    CHECK(kept);
}

TEST_CASE_FIXTURE(Fixture, "an option that waits to be written is not lost when the game leaves") {
    const auto stage = platform::make<platform::NativeStage>();
    facade.view.reg<RootStageMediator>(stage);
    // Only set and not flushed: the leaving itself has to write it.
    local().setData(3, "step");
    // The case runs once for each subcase, with a new fixture and an empty folder, so neither way
    // of leaving can profit from the other.
    SUBCASE("for the background") { facade.send(BaseNotifications::APP_DEACTIVATED); }
    SUBCASE("for good") { stage->ended.dispatch(); }
    start();
    CHECK(local().getData("step").asInt() == 3);
}
