/*
 * Exercises the loading of files through the content cache, from request to answer, on real files
 * in a temporary folder. The fixture points the application's directory at that folder; tests
 * write files, send requests and read the answers back from a log or from the last body received.
 * Loading goes on in the background, so an answer that needs a file is there only after
 * Background::finish(), while a cached one comes during the request itself. Several tests use that
 * difference as proof that the cache was hit.
 */
#include <doctest/doctest.h>

#include <filesystem>
#include <fstream>

#include "platform/app/background.h"
#include "platform/app/codec.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"

using namespace tarvex;
using platform::Ref;
using platform::Value;

namespace {

struct Fixture {
    Fixture() {
        facade.reset();
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        facade.model.reg<AppProxy>()->setDirectoryLocation("file://" + folder.string() + "/");
        facade.model.reg<ContentProxy>();
    }
    ~Fixture() {
        // The proxies go before the folder does, so that no loader is left with files that vanish
        // under it.
        facade.reset();
        std::filesystem::remove_all(folder);
    }

    // The temporary stream closes at the end of the statement, so the text is on disk before a
    // request can look for it.
    void write(const std::string& name, std::string_view text) { std::ofstream(folder / name) << text; }
    void write(const std::string& name, const platform::Bytes& bytes) {
        write(name, platform::textOf(bytes));
    }

    /// Asks for the file and notes the answer as "name:data".
    void ask(const std::string& name, const std::string& url) {
        const auto request = platform::make<ContentRequestVO>(
            url, Progress::get(Progress::ReadyListener::unowned([this, name](const Result& result) {
                last = result.data();
                // A failure arrives as plain text and is logged as it is; loaded data is turned
                // into JSON first.
                log += name + ":" +
                       (result.data().value().isText() ? result.data().value().asText()
                                                       : toJson(loadedData(last))) +
                       " ";
            })));
        facade.send(BaseNotifications::CONTENT_REQUEST, request);
    }
    ContentProxy& content() { return *facade.model.get<ContentProxy>(); }

    platform::Facade& facade = platform::Facade::instance();
    // The process id keeps test runs that go on at the same time out of each other's folder.
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("content_test" + std::to_string(getpid()));
    std::string log;
    platform::Body last;
};

}  // namespace

TEST_CASE_FIXTURE(Fixture, "a file is read once for all who ask") {
    write("a.json", R"({"x": 1})");
    int edits = 0;
    const auto count = platform::Callback<const platform::Notification&>::unowned([&] { ++edits; });
    facade.addListener(BaseNotifications::EDIT_LOADED_CONTENT, count);
    ask("first", "a.json");
    ask("second", "a.json");
    CHECK(log.empty());
    CHECK(content().isLoading());
    platform::Background::finish();
    // Those who wait for one file are answered in reverse order of asking, the latest first.
    CHECK(log == R"(second:{"x":1} first:{"x":1} )");
    CHECK(edits == 2);
    ask("third", "a.json");
    CHECK(log == R"(second:{"x":1} first:{"x":1} third:{"x":1} )");
    // The third request was served from the cache, so no further edit was announced.
    CHECK(edits == 2);
    CHECK_FALSE(content().isLoading());
}

TEST_CASE_FIXTURE(Fixture, "whatever is wrong with a file, the answer comes") {
    write("broken.json", "{");
    write("broken.amf", "no deflate");
    for (const char* url : {"missing.json", "broken.json", "broken.amf", "no type", "unknown.xyz"}) {
        CAPTURE(url);
        log.clear();
        ask("it", url);
        platform::Background::finish();
        CHECK(log == "it:File not found ");
        // A failure is not kept in the cache, so the address can be asked for again later.
        CHECK(content().getContent(url) == nullptr);
        CHECK_FALSE(content().isLoading());
    }
    log.clear();
    ask("removed", "missing.json");
    // Removing an address that is still loading answers its waiting request at once, without
    // Background::finish().
    content().removeContent("missing.json");
    CHECK(log == "removed:File not found ");
}

TEST_CASE_FIXTURE(Fixture, "pictures are always answered as pictures") {
    write("good.png", platform::encodePng(platform::Bitmap(3, 2)));
    write("bad.png", "no picture");
    // A picture that is broken or missing still yields a DataIMAGE, one pixel wide and with an
    // error reason, so the receiver needs no separate path for failures.
    for (const auto& [url, state, width] : {std::tuple("good.png", DataIMAGE::STATE_FULL, 3),
                                            std::tuple("bad.png", DataIMAGE::STATE_LOADING_ERROR, 1),
                                            std::tuple("missing.png", DataIMAGE::STATE_LOADING_ERROR, 1)}) {
        CAPTURE(url);
        ask("it", url);
        platform::Background::finish();
        auto* picture = last.object<DataIMAGE>();
        REQUIRE(picture);
        CHECK(picture->state() == state);
        CHECK(picture->width() == width);
        CHECK(picture->errorReason().empty() == (state == DataIMAGE::STATE_FULL));
    }
    const auto good = content().getContent<DataIMAGE>("good.png");
    good->clear();
    // A cleared picture keeps its object but not its pixels; asking for the width throws until
    // restore() has finished.
    CHECK_THROWS(good->width());
    int restored = 0;
    const auto count = Progress::ReadyListener::unowned([&] { ++restored; });
    good->restore(Progress::get(count));
    // The second call comes while the first restoration is still under way, and its listener must
    // be told as well.
    good->restore(Progress::get(count));
    platform::Background::finish();
    CHECK(restored == 2);
    CHECK(good->width() == 3);
}

TEST_CASE_FIXTURE(Fixture, "a bundle fills the cache") {
    const Value bundle = Value::object(
        {{"settings", Value::object({{"map", Value::object({{"common.json", Value::object({{"x", 5}})}})}})},
         {"top.json", Value::object({{"y", 6}})}});
    // The file holds AMF packed as a raw deflate stream, which is the form the loader unpacks for
    // this extension.
    write("configs.amf", platform::deflateRaw(platform::toAmf(bundle)));
    ask("bundle", "configs.amf");
    platform::Background::finish();
    content().setContentsFromAMF(*last.object<DataAMF>());
    log.clear();
    // Nested keys become one path joined by slashes. Neither file exists in the folder and nothing
    // is finished in the background, so both answers can only come from the cache.
    ask("a", "settings/map/common.json");
    ask("b", "top.json");
    CHECK(log == R"(a:{"x":5} b:{"y":6} )");
}

TEST_CASE_FIXTURE(Fixture, "an effect brings its picture, or one pixel") {
    std::filesystem::create_directories(folder / "smoke");
    write("smoke/particle.pex", "<particleEmitterConfig/>");
    ask("it", "smoke/particle.pex");
    platform::Background::finish();
    auto* effect = last.object<DataParticle>();
    REQUIRE(effect);
    // No picture was written beside the effect, so its texture falls back to a single pixel
    // instead of failing the request.
    CHECK(effect->texture->width == 1);
    CHECK(effect->config.name == "particleEmitterConfig");
}

TEST_CASE_FIXTURE(Fixture, "the settings are there when the last of them has answered") {
    write("lobby.json", R"({"l": 1})");
    auto& app = *facade.model.get<AppProxy>();
    int ready = 0;
    const auto config =
        platform::parseJson(R"({"appName": "Birds", "values": {"host": "a", "host": "b", "api": "mob"},
        "configs": {"lobby": "lobby.json", "planet": "lobby.json", "map": "missing.json"}})");
    // Two settings share one file and a third has none. The callback waits for the answers to all
    // three, and a failed one counts as an answer.
    app.setConfig(config, platform::Callback<>::unowned([&] { ++ready; }));
    CHECK(ready == 0);
    platform::Background::finish();
    CHECK(ready == 1);
    CHECK(app.getTypeConfig("planet").integer("l") == 1);
    CHECK(app.getTypeConfig("map").isAbsent());
    // Of two values under the same key the later one wins.
    CHECK(app.getText("host") == "b");
    CHECK(app.getText("missing") == "null");
    CHECK(app.localAppName() == "Birds");
    app.setPlatform(app.getText("api"));
    CHECK(app.isMob());
    // The platform can be set once; a second attempt throws, even though the first one succeeded
    // with a different name.
    CHECK_THROWS_WITH(app.setPlatform("FB"), "Попытка изменить ранее установленный идентификатор платформы.");
}
