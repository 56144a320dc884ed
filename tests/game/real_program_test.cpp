// The shipped program with its server, in a real window, played with the pointer. The test player rehearses
// each way first, to learn where things are and how they look.

#include "support/real_program.h"

#include <doctest/doctest.h>

#include <csignal>

#include "game/views/map/map_screen.h"
#include "support/game_room.h"
#include "support/ledger.h"
#include "support/levels.h"
#include "support/server_process.h"

using namespace game;
using platform::Files;
using platform::Point;
using test::Goods;
using test::RealProgram;
using test::Sight;
namespace fs = std::filesystem;

namespace {

constexpr RoomInsides room;
constexpr const char* playersFolder = "zovedu-reduzu";

using Way = std::vector<Sight>;

/// On the start screen. The real program gets a copy of his saved state.
std::unique_ptr<Player> rehearse(Saved saved, const test::Folder& data) {
    saved.plays = false;
    saved.around = [&](test::Outside& outside) {
        if (saved.level > 0) fs::copy(Files::privateFolder(), data / playersFolder);
        outside.useServer();
    };
    setenv("PICTURES", "1", 1);
    return std::make_unique<Player>(saved);
}

/// He taps all but the last.
Way walk(Player& player, std::initializer_list<std::string> things) {
    Way way;
    for (const std::string& name : things) {
        if (!way.empty()) player.tap(way.back().middle());
        way.push_back(Sight::of(player, name));
    }
    return way;
}

/// What the next start finds, with no server to help it.
Goods keptIn(const test::Folder& data) {
    const auto putBack = [&](test::Outside&) {
        fs::copy(data / playersFolder, Files::privateFolder(), fs::copy_options::recursive);
    };
    unsetenv("PICTURES");
    return Goods::heldIn(Player({.level = 0, .around = putBack}).state());
}

/// Level 1: each of its kites falls by a ball of its colour. The colours are drawn anew each time.
class FirstLevel {
public:
    /// He is about to shoot.
    explicit FirstLevel(Player& player)
        : running((waitForFirstShot(player), Sight::of(player, "btnExit"))),
          pivot_(room.game()->graphics()->child("slingshot.rope").localToGlobal({})),
          arm_(distance(pivot_, room.sling()->ballHolder()->localToGlobal({}))) {
        room.grid()->forEachItem([&](const tarvex::GridItemComponent* ball) {
            if (ball->line() != lineOfTheTips) return;
            tips_.push_back(
                ball->owner()->get<tarvex::ViewComponent>()->views().front().view->localToGlobal({}));
        });
    }

    /// Returns in the first picture that shows the result.
    void win(RealProgram& program, const Sight& result) const {
        program.clickUntil(
            "the result", [&] { return tipLikeTheBall(program); }, [&] { return program.shows(result); });
    }

    /// Seen while nothing covers the level.
    const Sight running;

private:
    static constexpr int lineOfTheTips = 3;
    static constexpr double sameColour = 25;

    std::optional<Point> tipLikeTheBall(const RealProgram& program) const {
        if (!program.shows(running)) return std::nullopt;
        const auto around = [&](Point middle) { return program.at({middle.x - 16, middle.y - 16, 32, 32}); };
        for (const Point tip : tips_) {
            const Sight ball = around(tip), sky = around(tip + Point{0, 60});
            if (ball.differenceTo(sky) < sameColour) continue;
            // The loaded ball swings with the slingshot.
            for (double turn = -0.6; turn <= 0.6; turn += 0.03) {
                const Point loaded = pivot_ + Point{std::sin(turn), -std::cos(turn)} * arm_;
                if (ball.differenceTo(around(loaded)) < sameColour) return tip;
            }
        }
        return std::nullopt;
    }

    Point pivot_;
    double arm_;
    std::vector<Point> tips_;
};

}  // namespace

TEST_CASE("a new player gets from the start screen through level 1 to the map") {
    const test::Folder data;
    auto player = rehearse({.level = 0}, data);
    Way toTheLevel = walk(*player, {"btnPlay", "btnAccept", "card.btnContinue"});
    const FirstLevel level(*player);
    toTheLevel.push_back(level.running);
    winLevel(*player);
    // The result, a scene of the story, the window of level 2.
    const Way toTheMap = walk(*player, {"btnContinue", "btnClose", "btnClose", "launcher_2"});
    REQUIRE(player->sees<MapMediator>());
    player.reset();

    RealProgram program(data / "");
    program.follow(toTheLevel);
    level.win(program, toTheMap.front());
    program.follow(toTheMap);
    CHECK(program.end(SIGTERM) == 0);
    CHECK(fs::exists(data / playersFolder / "practice/state.json"));  // its server has been asked
    CHECK(keptIn(data)["open level"] == 2);
}

TEST_CASE("the program that is killed as it shows a result has kept it") {
    const test::Folder data;
    auto player = rehearse({.level = 1}, data);
    Way toTheLevel = walk(*player, {"btnPlay"});
    player->play();
    const FirstLevel level(*player);
    toTheLevel.push_back(level.running);
    winLevel(*player);
    const Sight result = Sight::of(*player, "btnContinue");
    player.reset();

    RealProgram program(data / "");
    program.follow(toTheLevel);
    level.win(program, result);
    program.end(SIGKILL);
    const Goods kept = keptIn(data);
    CHECK(kept["open level"] == 2);
    CHECK(kept["stars of level_1"] > 0);
    CHECK(kept["life"] == 5);
}

TEST_CASE("the program that is killed as it shows a purchase or a reward has kept it") {
    const struct {
        std::string what;
        std::initializer_list<std::string> way;
        int coins;
    } cases[] = {
        {"purchase", {"btnPlay", "btnAddMoney", "lot_1.btnBuy", "practiceSheet.btnYes", "btnContinue"}, 130},
        {"reward", {"btnPlay", "tucan", "btnGet", "launcher_10"}, 110},
    };
    for (const auto& run : cases) {
        CAPTURE(run.what);
        const test::Folder data;
        // A first purchase is saved for the analytics' sake as well, which would hide a missing save.
        const Way way = walk(
            *rehearse({.level = 10, .also = [](LocalState& state) { state.isFirstBuyMade = true; }}, data),
            run.way);
        RealProgram program(data / "");
        program.follow(way);
        program.end(SIGKILL);
        CHECK(keptIn(data)["coins"] == run.coins);
    }
}

TEST_CASE("who interrupts the saving of a picture finds no copy of his folder left behind") {
    const test::Folder temporary;
    const fs::path home = temporary / "";
    test::Process program({test::buildFolder() / "src/zovedu-reduzu", "--picture", home / "garden.png"},
                          {"TMPDIR=" + home.string(), "XDG_DATA_HOME=" + home.string()});
    CHECK(test::comesTrue([&] { return !fs::is_empty(home); }));
    kill(program.id(), SIGINT);
    CHECK(program.exitCode() == 1);
    CHECK(fs::is_empty(home));
}
