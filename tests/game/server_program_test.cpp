#include <doctest/doctest.h>

#include <fstream>
#include <memory>

#include "platform/core/value.h"
#include "support/folder.h"
#include "support/server_process.h"

using platform::parseJson;
using platform::Value;
using test::comesTrue;
namespace fs = std::filesystem;

namespace {

/// Whether a process has these words in its command line.
bool runs(const std::string& words) {
    for (const auto& process : fs::directory_iterator("/proc")) {
        std::string line;
        std::getline(std::ifstream(process.path() / "cmdline"), line);
        if (line.find(words) != std::string::npos) return true;
    }
    return false;
}

}  // namespace

TEST_CASE("bad bodies get an error answer, and the server lives on") {
    const test::Folder folder;
    const test::ServerProcess server(folder / "practice", {});
    const std::string longPush =
        R"({"social_id": "1", "curentLvl": "level_1", "a": ")" + std::string(50'000, 'a') + "\"}";
    const struct {
        std::string target, body;
        int status;
    } cases[] = {
        {"/api/auth", "", 400},
        {"/api/auth", "no JSON", 400},
        {"/api/auth", "[1]", 400},
        {"/api/auth", R"({"id": 5, "friends": "all"})", 400},
        {"/api/auth", std::string(100'000, '['), 400},
        {"/api/mergeProgress", std::string(2 << 20, ' ') + "{}", 413},
        {"/api/mergeProgress", std::string(17 << 20, ' '), 413},
        {"/api/dailyquest", "{}", 404},
        {"/logs/upload.php", "file=1", 400},
        {"/%2e%2e/state.json", "", 404},
        {"/gdpr/opengdpr_requests?api_token=", "{}", 200},
        {"/logs/install?p=zq&s=0", "{}", 200},
        {"/pages/privacy", "", 200},
        {"/api/mergeProgress", longPush, 200},
    };
    for (const auto& sent : cases) {
        CAPTURE(sent.target);
        CAPTURE(sent.body.substr(0, 40));
        const practice::Response response = server.respond({sent.target, sent.body});
        CHECK(response.status == sent.status);
        if (sent.status == 400 || sent.status == 413) CHECK(parseJson(response.body).integer("error") == 1);
    }
}

TEST_CASE("two players on one machine do not meet") {
    const test::Folder folder;
    const test::ServerProcess one(folder / "one", {}), other(folder / "other", {});
    const practice::Message login{"/api/auth", R"({"id": "1000", "friends": []})"};
    const Value key = parseJson(one.respond(login).body)["key"];
    one.respond(
        {"/api/mergeProgress", R"({"social_id": "1000", "curentLvl": "", "dailyBonus": {"day": 1}})"});
    CHECK_FALSE(parseJson(one.respond(login).body).has("daily"));
    CHECK(parseJson(other.respond(login).body).has("daily"));
    CHECK(other.respond({"/api/serverTest", toJson(Value::object({{"key", key}}))}).body == R"({"error":3})");
    CHECK_THROWS(test::ServerProcess(folder / "one"));
}

TEST_CASE("the server starts with the game, and ends with it however that ends") {
    const test::Folder folder;
    const fs::path data = folder / "zovedu-reduzu";
    const auto start = [&](std::vector<std::string> words) {
        fs::remove(data / "stand-ins/device.json");
        words.insert(words.begin(), {"tools/server/start", test::buildFolder()});
        // A proxy that is not there must not come between the game and its server.
        auto game = std::make_unique<test::Process>(
            words, std::vector<std::string>{"XDG_DATA_HOME=" + data.parent_path().string(),
                                            "SDL_VIDEODRIVER=offscreen", "SDL_AUDIODRIVER=dummy",
                                            "http_proxy=http://127.0.0.1:1", "no_proxy=", "NO_PROXY="});
        REQUIRE(comesTrue([&] { return fs::exists(data / "stand-ins/device.json"); }));
        return game;
    };

    start({"--offline"});
    CHECK_FALSE(fs::exists(data / "practice"));

    auto game = start({});
    const std::string itsServer = std::string("--parent") + '\0' + std::to_string(game->id()) + '\0';
    CHECK(runs(itsServer));
    CHECK(comesTrue([&] { return fs::exists(data / "practice/state.json"); }));  // it has been asked
    game->kill();
    CHECK(comesTrue([&] { return !runs(itsServer); }));

    const test::ServerProcess inTheWay(data / "practice");
    game = start({});
    CHECK(game->readLine() ==
          "The practice server did not start (it is running already): the game goes on offline.");
}
