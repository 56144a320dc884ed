// Repairs on the maps, the feathers that pay for them, the quest of a continent, and the caged chicks.

#include "game/dataBase/metaGame/meta_game.h"
#include "game/game_notifications.h"

#include <doctest/doctest.h>

#include "game/controller/open_screen_vo.h"
#include "game/controller/quest_claims.h"
#include "game/dataBase/chicks/chicks.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/views/map/map_screen.h"
#include "game/views/splash_screen.h"
#include "game/views/windows/metaGame/buy_feathers_window.h"
#include "game/views/windows/metaGame/meta_game_window.h"
#include "game/views/windows/metaGame/meta_news_window.h"
#include "game/views/windows/quests/quests_window.h"
#include "game/views/windows/rewards/reward_windows.h"
#include "support/player.h"

using namespace game;
using platform::make;

namespace {

// Brings the map up on the wanted episode. The target has to be set before OPEN_MAP is sent,
// because the notification itself carries no episode number.
void goToEpisode(Player& player, int number) {
    player.proxy<ProgressProxy>().world().targetEpisode = EpisodeAlias::of(number);
    player.facade.send(GameNotifications::OPEN_MAP, make<OpenMapVO>());
    // The pause gives the splash time to appear. Without it the next wait could find no splash yet
    // and return before the map has been changed.
    player.wait(0.5);
    player.waitUntilGone<SplashScreenMediator>();
}

/// Wherever on the map it stands.
tarvex::Composition2D& onMap(Player& player, const std::string& name) {
    // The search starts at the stage, so the name is found at any depth. A missing name ends the
    // test here, and a thing of another type makes the cast throw.
    auto* const found = player.find(platform::Renderer::current()->stage(), name);
    REQUIRE(found);
    return dynamic_cast<tarvex::Composition2D&>(*found);
}

// Moves the map to the named thing so that a following tap can reach it. The map must be open,
// since its mediator is asked to do the moving.
void lookAt(Player& player, const std::string& name) {
    player.facade.view.get<MapMediator>()->onMetaMove(onMap(player, name).x(), onMap(player, name).y());
}

// Repairs the four places of an episode in order, as a player would, and takes the reward that
// follows the last one. It needs four broken places and feathers enough for all of them, and it
// leaves the map open with no reward window on it.
void repairEpisode(Player& player, int episode) {
    goToEpisode(player, episode);
    for (int row = 0; row < 4; ++row) {
        // Places are numbered through all the episodes, four to each, beginning with meta_3.
        // Episode 2 gives 4 * 2 - 1 = 7 for row 0, so its places are meta_7 to meta_10.
        const std::string thing = "meta_" + std::to_string(4 * episode - 1 + row);
        CAPTURE(thing);
        CHECK(onMap(player, thing).currentLabel() == "broken");
        lookAt(player, thing);
        player.picture("repair-" + thing + "-before");
        // Two ways lead to the same window, and the rows take turns with them: rows 0 and 2 go
        // through the icon, rows 1 and 3 through the sign on the place itself. The sign has to be
        // in view, which is why lookAt comes first.
        player.tap(row % 2 == 0 ? "metaGameIcon" : thing + ".sign");
        player.waitFor<MetaGameMediator>();
        if (row == 1) player.picture("quests-repairs-" + std::to_string(episode));
        player.tap("row_" + std::to_string(row) + ".btn");
        player.waitUntilGone<MetaGameMediator>();
        player.wait(1.3);
        if (thing == "meta_7") player.picture("quests-mending");
        // The label turns to "repaired" some time after the window has closed, so it is waited for
        // and not checked at once.
        player.waitUntil([&] { return onMap(player, thing).currentLabel() == "repaired"; });
        player.picture("repair-" + thing + "-done");
    }
    // The fourth repair completes the episode and brings up a reward. It has to be closed here, or
    // it would cover the buttons the caller taps next.
    player.waitFor<GameRewardMediator>();
    player.tap("btnGet");
    player.waitUntilGone<GameRewardMediator>();
    // With nothing left to repair in the episode the icon goes away.
    CHECK_FALSE(player.visible("metaGameIcon"));
}

}  // namespace

TEST_CASE("the meadow is repaired by touches, and its great quest pays once") {
    Player player({.level = 27, .feathers = 100, .also = [](LocalState& state) {
                       state.bonusLevels = {{"episode_1", 1}, {"episode_2", 1}};
                   }});
    repairEpisode(player, 1);
    player.tap("btnQuest");
    player.waitFor<QuestsWindowMediator>();
    CHECK(player.text("globalQuest.txt_panel1.txtCount") == "25/25");
    // Four of the eight places are done after one episode, so the great quest can't be claimed yet
    // and its button stays hidden.
    CHECK(player.text("globalQuest.txt_panel3.txtCount") == "4/8");
    CHECK_FALSE(player.visible("btn_accept"));
    player.picture("quests-offline");
    player.tap("btnClose");
    repairEpisode(player, 2);
    // The repairs of the two episodes cost 33 and 36 feathers, and each finished episode gives
    // back 5: 100 - 69 + 10 = 41. The coins grow by 25 an episode, from 100 to 150.
    CHECK(player.proxy<PlayerProxy>().feathers() == 100 - 33 - 36 + 2 * 5);
    CHECK(player.state().coins == 100 + 2 * 25);

    player.tap("btnQuest");
    player.waitFor<QuestsWindowMediator>();
    player.picture("quests-due");
    player.tap("btn_accept");
    player.waitFor<GameRewardMediator>();
    // The quest has just been claimed, so this claim is a repeat, as is the one for meta_10, and
    // meta_99 is no place repaired here. None of the three may change the balance.
    player.facade.send(GameNotifications::SEND_GLOBAL_QUEST_DONE, make<SendGlobalQVO>("meadow"));
    player.facade.send(GameNotifications::SEND_META_QUEST_DONE, make<SendMetaVO>("meta_10"));
    player.facade.send(GameNotifications::SEND_META_QUEST_DONE, make<SendMetaVO>("meta_99"));
    player.wait(0.1);
    // The game is killed while the reward window is still open and btnGet untouched. The 60 coins
    // must have been saved by then, and once: 150 + 60 = 210.
    player.killAndRestart();
    CHECK(player.proxy<PlayerProxy>().coins() == 150 + 60);
    CHECK(player.proxy<PlayerProxy>().feathers() == 41);

    goToEpisode(player, 2);
    CHECK(onMap(player, "meta_10").currentLabel() == "repaired");
    player.tap("btnQuest");
    player.waitFor<QuestsWindowMediator>();
    CHECK(player.visible("global_complete"));
    player.picture("quests-complete");
}

TEST_CASE("the lagoon is repaired by touches, and its great quest pays though a place is only announced") {
    // This player is past the last level, so no repair here waits for a level to be won.
    Player player({.level = lastLevel() + 1, .feathers = 84, .language = "ru", .also = [](LocalState& state) {
                       state.bonusLevels = {{"episode_3", 1}, {"episode_4", 1}};
                   }});
    repairEpisode(player, 3);
    player.tap("btnQuest");
    player.waitFor<QuestsWindowMediator>();
    player.picture("quests-lagoon");
    CHECK(player.text("globalQuest.txt_panel1.txtCount") == "35/35");
    CHECK(player.text("globalQuest.txt_panel2.txtCount") == "2/2");
    CHECK(player.text("globalQuest.txt_panel3.txtCount") == "4/8");
    player.tap("btnClose");
    repairEpisode(player, 4);
    CHECK(player.state().metaQuests.size() == 8);
    // Of 84 feathers 10 are left, which makes 74 spent on the eight places after the episode
    // rewards are counted in.
    CHECK(player.state().feather == 10);
    player.tap("btnQuest");
    player.waitFor<QuestsWindowMediator>();
    player.picture("quests-lagoon-due");
    // The balance is read just before the claim, so the check sees the 90 coins of the great quest
    // and nothing earned earlier. They are there before btnGet is tapped.
    const int before = player.proxy<PlayerProxy>().coins();
    player.tap("btn_accept");
    player.waitFor<GameRewardMediator>();
    CHECK(player.proxy<PlayerProxy>().coins() == before + 90);
    player.picture("quests-lagoon-paid");
    player.tap("btnGet");
    player.waitUntilGone<GameRewardMediator>();

    openWindow<MetaGameMediator>("episode_4");  // nothing is left to do there
    player.waitFor<MetaGameMediator>();
    // Nobody taps here: with all four places repaired the window has to close by itself.
    player.waitUntilGone<MetaGameMediator>();
}

TEST_CASE("who lacks feathers is offered a pack, and who lacks coins for it the bank") {
    Player player({.level = 18, .coins = 20, .feathers = 8, .language = "de", .also = [](LocalState& state) {
                       state.metaQuests = {"meta_7"};
                   }});
    player.tap("metaGameIcon");
    player.waitFor<MetaGameMediator>();
    player.picture("quests-repairs-de");
    CHECK(player.text("row_2.task_description") == doctest::Contains("21"));
    // The tap on row 2, whose text names 21 while the player is at level 18, must do nothing. Had
    // it opened a window, row 1 could not be tapped next.
    player.tap("row_2.btn");
    player.tap("row_1.btn");
    player.waitFor<BuyMoreChicksMediator>();
    player.picture("quests-feathers");
    // Asking for a repair without the feathers for it leads to the offer and repairs nothing:
    // meta_7 is still the one place done.
    CHECK(player.state().metaQuests.size() == 1);
    player.tap("btnBuy");
    player.waitUntilGone<BuyMoreChicksMediator>();
    // A pack turns 20 coins into 10 feathers: 8 + 10 = 18, and the coins drop to 0. That leaves
    // nothing for the second pack below, which must open the bank and leave the feathers at 18.
    CHECK(player.text("metaGameIcon.txtFeathers") == "18");
    CHECK(player.state().coins == 0);

    player.tap("metaGameIcon");
    player.tap("feathersPanel");
    player.tap("btnBuy");
    player.wait(1);
    CHECK(player.windows() == doctest::Contains("ShopMediator"));
    CHECK(player.state().feather == 18);
}

TEST_CASE("an impatient finger buys one pack, and one repair for exactly its price") {
    Player player({.level = 27, .feathers = 2, .also = [](LocalState& state) {
                       state.metaQuests = {"meta_7", "meta_8"};
                   }});
    // The place is looked up once, before the first tap. The second tap then lands on the same
    // spot even if the button has gone by that time. The button must be tappable at the start,
    // since the result is dereferenced unchecked.
    const auto tapTwice = [&](std::string_view button) {
        const platform::Point place = *Player::placeToTap(button);
        player.tap(place);
        player.tap(place);
    };
    goToEpisode(player, 2);
    // Of the two places still broken, the next in order has a sign and the one after it has none.
    CHECK(onMap(player, "meta_9").child("sign").visible());
    CHECK_FALSE(onMap(player, "meta_10").child("sign").visible());
    player.tap("metaGameIcon");
    player.tap("feathersPanel");
    player.waitFor<BuyMoreChicksMediator>();
    tapTwice("btnBuy");
    player.waitUntilGone<BuyMoreChicksMediator>();
    // One pack costs 20 of the 100 coins. A second one would have left 60.
    CHECK(player.state().coins == 80);

    player.tap("metaGameIcon");
    player.waitFor<MetaGameMediator>();
    tapTwice("row_2.btn");
    player.waitUntil([&] { return onMap(player, "meta_9").currentLabel() == "repaired"; });
    // 2 feathers and a pack of 10 make 12, which is exactly the price of meta_9. The second tap
    // must neither charge again nor leave a window behind.
    CHECK(player.state().feather == 0);
    CHECK(player.windows().empty());
}

TEST_CASE("the news of the repairs leads to the mill") {
    Player player({.level = 27});
    openWindow<MetaGameNewsMediator>();
    player.waitFor<MetaGameNewsMediator>();
    player.picture("quests-news");
    player.tap("btnOk");
    player.waitFor<MapMediator>();
    player.waitUntilGone<SplashScreenMediator>();
    // Finding meta_7 at all shows that the button led to episode 2, because onMap fails the test
    // when the name is not on the stage.
    CHECK(onMap(player, "meta_7").currentLabel() == "broken");
}

TEST_CASE("a chick calls from its cage until its level is won, and then flies home once") {
    Player player({.level = 7});
    // At level 7 the first chick is already out, while chick_1 still sits in its cage.
    CHECK_FALSE(onMap(player, "chick_0").visible());
    lookAt(player, "chick_1");
    player.tap("chick_1");
    CHECK(player.reads("Comes out after level 7"));

    // The win arrives as transferred progress and not by playing. The map is then opened anew, and
    // the flight is expected on it.
    transferData(platform::parseJson(R"({"progress": {"world_progress": {"levelAlias": "level_8"}}})"));
    goToEpisode(player, 1);
    player.waitUntil([&] { return onMap(player, "chick_1").currentLabel() == "move"; });
    // The chick counts as saved while it is still flying, together with chick_0.
    CHECK(player.proxy<ChicksProxy>().countSavedChicks() == 2);
    player.waitUntil([&] { return !onMap(player, "chick_1").visible(); });
    // A second visit must not bring the chick back or repeat its flight.
    goToEpisode(player, 1);
    CHECK_FALSE(onMap(player, "chick_1").visible());
}
