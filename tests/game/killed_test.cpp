// What the game has shown the player is his, even if its process is killed in that very frame.

#include <doctest/doctest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <cstdio>

#include "game/controller/level/level_vo.h"
#include "game/controller/shop/store_purchase.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/shop/shop.h"
#include "game/views/windows/level/won_windows.h"
#include "game/views/windows/shop/purchase_result_windows.h"
#include "support/levels.h"

using namespace game;

namespace {

namespace fs = std::filesystem;

struct Run {
    std::string what;
    Saved saved;
    /// Returns in the first frame that shows the outcome.
    void (*play)(Player&);
    std::string kept;
};

void win(Player& player) {
    startLevel(player, "level_3");
    player.facade.send(GameNotifications::LEVEL_COMPLETE,
                       platform::make<LevelCompleteVO>(LevelCompleteType::WIN, 100'000));
    player.waitUntil([&] { return player.sees<LevelCompleteMediator>(); });
}

void refillLives(Player& player) {
    player.tap("btnAddLife");
    player.tap("btnBuyFull");
    player.waitUntil([&] { return player.proxy<HeartsProxy>().count() == 5; });
}

void buyCoins(Player& player) {
    player.outside.agrees = true;
    buyInStore(player.proxy<ShopProxy>().bankDefault().getItemByAlias("bank;zq_bank_group_2"), TagPlace::BANK,
               TagCurrency::PACK, {});
    player.waitUntil([&] { return player.sees<PurchaseSuccessMediator>(); });
}

void takeToucansGift(Player& player) {
    player.tap("tucan");
    player.tap("btnGet");
    player.waitUntil([&] { return player.proxy<PlayerProxy>().coins() > 100; });
}

/// Plays in a process of its own, whose files lie below `disk`. It kills itself, so no clock decides when.
bool playUntilKilled(const Run& run, const fs::path& disk) {
    fs::create_directory(disk);
    const pid_t child = fork();
    if (child == 0) {
        try {
            setenv("TMPDIR", disk.c_str(), 1);
            Player player(run.saved);
            run.play(player);
            std::raise(SIGKILL);
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s\n", error.what());
        }
        std::_Exit(1);
    }
    int status = 0;
    return child > 0 && waitpid(child, &status, 0) == child && WIFSIGNALED(status) &&
           WTERMSIG(status) == SIGKILL;
}

/// What the next start finds, with no server to help it.
std::string keptOn(const fs::path& disk) {
    const auto putBack = [&](test::Outside&) {
        fs::copy(fs::directory_iterator(disk)->path() / "player", platform::Files::privateFolder(),
                 fs::copy_options::recursive);
    };
    const Player player({.level = 0, .around = putBack});
    const LocalState& state = player.state();
    return state.curentOpenLevelAlias + ", " + std::to_string(state.lives) + " lives, " +
           std::to_string(state.coins) + " coins";
}

}  // namespace

TEST_CASE("a process that is killed as it shows a result, a purchase or a reward has kept it") {
    // A first purchase is saved for the analytics' sake as well, which would hide a missing save.
    const auto hasPaidBefore = [](LocalState& state) { state.isFirstBuyMade = true; };
    const std::array runs{
        Run{"result", {.level = 3}, win, "level_4, 5 lives, 100 coins"},
        Run{"refill", {.level = 5, .lives = 1}, refillLives, "level_5, 5 lives, 88 coins"},
        Run{"purchase",
            {.level = 5, .also = hasPaidBefore, .online = true},
            buyCoins,
            "level_5, 5 lives, 200 coins"},
        Run{"reward", {.level = 10}, takeToucansGift, "level_10, 5 lives, 110 coins"},
    };
    const test::Folder disks;
    // All of them fork before this process has a game, and threads, of its own.
    for (const Run& run : runs) REQUIRE_MESSAGE(playUntilKilled(run, disks / run.what), run.what);
    for (const Run& run : runs) CHECK_MESSAGE(keptOn(disks / run.what) == run.kept, run.what);
}
