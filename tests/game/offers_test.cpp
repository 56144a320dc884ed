/*
 * Tests the offers from their data to their windows: which one is active and for how long, when
 * one comes unasked, and what a purchase gives. The early cases feed data or set the clock and ask
 * OffersProxy or the offline login. The later ones play levels and watch the order of windows,
 * where OffersContentMediator counts wins and losses and takeParting tells whether an offer is
 * due. Several cases count wins in advance, so that the next win played is the one that brings the
 * offer.
 */
#include "game/dataBase/offers/offers.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/requests/auth.h"

#include <doctest/doctest.h>

#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/discount/discount.h"
#include "game/dataBase/offers/offer_view_data.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/mechanics/game_room.h"
#include "game/mechanics/names.h"
#include "game/screens.h"
#include "game/views/map/map_screen.h"
#include "game/views/windows/action/offer_window.h"
#include "game/views/windows/discount/discount_window.h"
#include "game/views/windows/level/lost_windows.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/moon/moon_treasure_window.h"
#include "game/views/windows/moon/unlock_moon_window.h"
#include "game/views/windows/shop/purchase_result_windows.h"
#include "support/levels.h"
#include "support/moon.h"

using namespace game;
using platform::parseJson;
using platform::Value;

namespace {

// Asks at once and does not wait, so it also serves to check that no offer has come.
bool offered(Player& player) { return player.facade.view.has<OfferWindowMediator>(); }

}  // namespace

// Aliases arrive without the prefix zq_ that the proxy's own names carry. The list also holds a
// null, which must not stop the entries after it from being read.
TEST_CASE("a rotation names the offers of both worlds and sets their time") {
    Player player;
    const auto& offers = player.proxy<OffersProxy>();
    transferData(parseJson(R"({"rotationOffers": [{"offer": "offer_moon_group_2", "seconds": 3725}, null,
        {"offer": "offer_group_1", "seconds": 5}, {"offer": "offer_group_2", "seconds": 90000}]})"));
    CHECK(offers.activeOfferPlanet() == "zq_offer_group_2");
    // 90000 seconds are 25 hours. The dial lets the hours run past 24, while getDays gives the one
    // full day, padded to two digits. The 3725 seconds of the moon's offer are 1 hour, 2 minutes
    // and 5 seconds.
    CHECK(offers.getOfferByAlias(offers.activeOfferPlanet())->time.dial() == "25:00:00");
    CHECK(offers.getOfferByAlias(offers.activeOfferPlanet())->time.getDays(2) == "01");
    CHECK(offers.getOfferByAlias(offers.activeOfferMoon())->time.dial() == "01:02:05");

    transferData(parseJson(R"({"offers": [{"alias": "zq_offer_group_1"}]})"));
    // Data without a time leaves the offer known and titled, but not running.
    CHECK_FALSE(offers.getOfferByAlias("zq_offer_group_1")->isRunning());
    CHECK(offers.getOfferByAlias("zq_offer_group_1")->title == "offer_title_bpack");

    const int count = offers.offersCount();
    player.facade.send(GameNotifications::OFFERS_REMOVE, "lifeoffer");
    // Removing lifeoffer leaves the number as it was. Removing a moon offer from the rotation
    // takes its partner on the planet along, hence two fewer, and looking up the partner then
    // gives nothing.
    CHECK(offers.offersCount() == count);
    player.facade.send(GameNotifications::OFFERS_REMOVE, "zq_offer_moon_group_2");
    CHECK(offers.offersCount() == count - 2);
    CHECK_FALSE(offers.getOfferByAlias("zq_offer_group_2"));
}

// Two conditions have to meet: the cooldown in the state has passed, and more than a minute has
// gone by since noteQuery.
TEST_CASE("the server is asked for the next turn when it begins, and not again for a minute") {
    Player player({.level = 24});
    OffersProxy& offers = player.proxy<OffersProxy>();
    const std::int64_t begin = platform::Clock::epochMs();
    CHECK(offers.wantsRotation());
    offers.noteQuery();
    // Sets the clock to an absolute offset from begin, so the calls may jump backwards, as from 61
    // to 30 in the first round.
    const auto wantsAt = [&](int seconds) {
        platform::Clock::setEpochMs(begin + seconds * 1000);
        return offers.wantsRotation();
    };
    for (const int turn : {30, 300}) {
        CAPTURE(turn);
        player.state().smartOffersLogic = Value::object(
            {{"Pool", Value::object({{"cooldown", static_cast<double>(begin / 1000 + turn)}})}});
        CHECK_FALSE(wantsAt(59));
        // With the turn at 30 the minute is what held the question back, so 61 is late enough.
        // With the turn at 300 the minute is over, but the turn has not begun.
        CHECK(wantsAt(61) == (turn == 30));
        CHECK_FALSE(wantsAt(turn));
        // The later of the two limits decides: 61 for the turn at 30, and 301 for the turn at 300.
        // The exact second of the turn is still too early.
        CHECK(wantsAt(std::max(turn, 60) + 1));
    }
}

// The start belongs to the span and the end does not: an offer from now on is there, one that ends
// now is gone. The last row lies within its dates and is left out because it is disabled.
TEST_CASE("an offer is there between its two dates") {
    Player player({.level = 24});
    const double now = static_cast<double>(platform::Clock::epochMs() / 1000);
    for (const auto& [start, end, disabled, there] :
         {std::tuple{0, 1, 0, true}, {1, 2, 0, false}, {-1, 0, 0, false}, {-1, 1, 1, false}}) {
        CAPTURE(start);
        CAPTURE(end);
        Value offer = Value::object({{"alias", "a"}, {"disabled", disabled}});
        offer.set("time_start", now + start).set("time_end", now + end);
        player.state().cms.set("offers", Value::object({{"offers", Value::list({offer})}}));
        // The offline login builds its list of offers from the cms in the player's state, so no
        // server takes part.
        const Value login = platform::make<RequestAuthOffline>()->loadData(Value::object());
        CHECK((login["offers"].size() == 1) == there);
    }
}

// The time runs in rounds of 100 seconds from time_start. After 30 seconds 70 are left, after
// exactly 100 a full round begins again, and after 230 the third round has 70 left.
TEST_CASE("an offer's time runs on while the game is closed") {
    Player player({.level = 24});
    const double now = static_cast<double>(platform::Clock::epochMs() / 1000);
    for (const auto& [since, left] : {std::pair{0, 100}, {30, 70}, {99, 1}, {100, 100}, {230, 70}}) {
        CAPTURE(since);
        Value offer = Value::object({{"alias", "a"}, {"seconds", 100}});
        // The end is only one second away, which must not shorten the seconds left in the round.
        offer.set("time_start", now - since).set("time_end", now + 1);
        player.state().cms.set("offers", Value::object({{"offers", Value::list({offer})}}));
        const Value login = platform::make<RequestAuthOffline>()->loadData(Value::object());
        CHECK(login["offers"].at(0).integer("seconds") == left);
    }
}

TEST_CASE("offers come unasked after some losses and the second win, each for the players that it suits") {
    // The strings list the rounds in which an offer was due: "13567" means after the losses of
    // rounds 1, 3, 5, 6 and 7, and "2" after the win of round 2.
    struct Case {
        int level;
        const char* afterLosses;
        const char* afterWins;
        bool lives;
    };
    for (const Case& one :
         {Case{15, "", "", true}, Case{16, "13567", "2", true}, Case{40, "13567", "2", false}}) {
        CAPTURE(one.level);
        Player player({.level = one.level});
        std::string afterLosses, afterWins;
        for (int round = 1; round <= 7; ++round) {
            player.facade.send(InGameNotifications::GAME_QUIT);
            // takeParting uses up its answer. The offer due after the loss of round 1 is therefore
            // not found again after the win of the same round.
            if (OffersContentMediator::get().takeParting()) afterLosses += std::to_string(round);
            OffersContentMediator::get().countWin();
            if (OffersContentMediator::get().takeParting()) afterWins += std::to_string(round);
        }
        CHECK(afterLosses == one.afterLosses);
        CHECK(afterWins == one.afterWins);
        // The offer of lives follows a rule of its own: level 15 gets it although it has no other
        // offer, and level 40 does not.
        openLifeOffer(false);
        CHECK(offered(player) == one.lives);
    }
}

// Both ways out are tried: leaving through btnExit and its question, and closing the window of a
// lost level.
TEST_CASE("the offer after a level that was left or lost is never seen over that level") {
    for (const bool lost : {false, true}) {
        CAPTURE(lost);
        Player player({.level = 24});
        startLevel(player, "level_24");
        if (lost) loseLevel(player);
        player.tap(lost ? "btnClose" : "btnExit");
        if (!lost) player.tap("btnEndGame");
        player.waitUntil([&] {
            // The check sits inside the condition, so it runs each time waitUntil asks, and an
            // offer that showed only briefly over the level is caught too. An offer that exists
            // while the level is covered is allowed.
            CHECK_FALSE((offered(player) && screens::levelIsOnScreen() && !screens::isCovered()));
            return player.facade.view.has<MapMediator>();
        });
        player.waitFor<OfferWindowMediator>();
    }
}

TEST_CASE("after the second win the offer waits for the hero, and the next level for the offer") {
    for (const char* level : {"level_24", "moon_2"}) {
        CAPTURE(std::string(level));
        // The comparison counts as 0 or 1, so the player is at level 24 for the planet and 24 + 17
        // = 41 for the moon.
        Player player({.level = 24 + 17 * (*level == 'm'), .moonLevel = 2});
        // One win is counted in advance, which makes the win below the second.
        OffersContentMediator::get().countWin();
        if (*level == 'm') flyToMoon(player);
        startLevel(player, level);
        winLevel(player);
        player.tap("btnContinue");
        player.waitUntil([&] {
            // Until the player has control and no ceremony is on, an offer must not exist at all.
            // From then on the wait is for the offer itself.
            if (CommonProxy::userControlEnable() && !ceremonies().on()) return offered(player);
            CHECK_FALSE(offered(player));
            return false;
        });
        // The next level's window is held back while the offer is up, and opens by itself once
        // that is closed.
        CHECK_FALSE(player.sees<StartLevelMediator>());
        player.waitFor<OfferWindowMediator>();
        player.tap("btnClose");
        player.waitFor<StartLevelMediator>();
    }
}

// With the second win on an episode's last level three windows are due at once. They must come one
// by one: treasure, lock, offer.
TEST_CASE("the treasure of the moon comes before an offer") {
    Player player({.level = 50, .moonLevel = 5});
    OffersContentMediator::get().countWin();
    flyToMoon(player);
    startLevel(player, "moon_5");
    winLevel(player);
    player.tap("btnContinue");
    player.waitFor<MoonTreasureMediator>();
    CHECK_FALSE(offered(player));
    player.tap("btnTake");
    player.waitFor<UnlockMoonLevelMediator>();
    player.tap("btnClose");
    player.waitFor<OfferWindowMediator>();
}

TEST_CASE("who taps the next level at once finds the offer and a discount before it, not over it") {
    Player player({.level = 20});
    OffersContentMediator::get().countWin();
    startLevel(player, "level_20");
    winLevel(player);
    player.tap("btnContinue");
    // Control is back but the offer is not up yet. The tap on level 21 falls into this gap, and
    // must lead through both windows before the level's own.
    player.waitUntil([&] { return player.sees<MapMediator>() && CommonProxy::userControlEnable(); });
    player.tap(*player.visible("launcher_21"));
    player.waitFor<OfferWindowMediator>();
    player.tap("btnClose");
    player.waitFor<DiscountWindowMediator>();
    player.tap("btnClose");
    player.waitFor<StartLevelMediator>();

    // A discount that turns up this late must not open over the level that btnPlay starts.
    player.proxy<DiscountProxy>().needToShow = true;  // it has come while that window is open
    player.tap("btnPlay");
    player.waitUntil([&] { return screens::levelIsOnScreen() && !screens::isCovered(); });
    CHECK(player.windows().empty());
}

TEST_CASE("who looks at the offer himself is not shown it once more") {
    Player player({.level = 24});
    player.wait(0.5);
    // Two wins make an offer due. Opening it from the icon settles that turn, so takeParting has
    // nothing left to give.
    for (int win = 0; win < 2; ++win) OffersContentMediator::get().countWin();
    player.tap("offerIcon");
    player.waitFor<OfferWindowMediator>();
    CHECK(!OffersContentMediator::get().takeParting());
}

TEST_CASE("the offer whose turn it is is bought from its icon, and stays away until the next turn") {
    Player player({.level = 24, .online = true});
    player.wait(0.5);
    const auto& offers = player.proxy<OffersProxy>();
    const auto offer = offers.getOfferByAlias(offers.activeOfferPlanet());
    player.wait(1);
    player.picture("offer-icons");
    CHECK(player.text("offerIcon") == "SALE " + offer->time.dial());

    player.tap("offerIcon");
    player.waitFor<OfferWindowMediator>();
    player.picture("offer");
    CHECK(player.text("txtDial") == offer->time.dial());
    player.tap("btnBuy");
    player.tap("practiceSheet.btnYes");
    player.waitFor<PurchaseSuccessMediator>();
    player.picture("offer-bought");
    // The first reward of this pack is coins, added to the 100 from the start.
    CHECK(player.proxy<PlayerProxy>().coins() == 100 + offer->shopItem.rewards.at(0)->count());
    CHECK_FALSE(player.visible("offerIcon"));
    CHECK(player.visible("dynamicOffer"));

    // Fetches the proxy anew on each call instead of using the reference taken before the
    // restarts, and gives the game half a second first.
    const auto due = [&] {
        player.wait(0.5);
        return packDue(player.proxy<OffersProxy>().activeOfferPlanet());
    };
    // Read before the restart, while the bought offer's time is still running; it is needed below
    // to jump just past its end.
    const int left = offer->time.timeLeft();
    player.restart();
    CHECK_FALSE(due());

    // Nor does a start without the server bring it back for sale.
    player.expectError("request: ");
    // The server is away only while the game starts and is back right after. The 35 seconds give
    // the game time to reach it again, and the bought pack must stay away all the same.
    player.outside.setDown(true);
    player.restart();
    player.outside.setDown(false);
    player.idle(35);
    CHECK_FALSE(due());
    CHECK_FALSE(player.visible("offerIcon"));

    // A minute past the end of the bought offer's time the next turn has begun. REQUIRE protects
    // the access below, as due() may give nothing.
    player.restart(left + 60);
    REQUIRE(due());
    CHECK(due()->alias != offer->alias);
}

TEST_CASE("the next offer comes when the last has had its turn, though the machine slept over it") {
    Player player({.level = 30, .online = true});
    player.wait(2);
    const OffersProxy& offers = player.proxy<OffersProxy>();
    // A copy, since the active alias is expected to change while this one is compared with it.
    const std::string first = offers.activeOfferPlanet();
    // Four sleeps of twelve hours make two days.
    for (int night = 0; night < 4; ++night) player.sleep(12 * 3600);
    player.waitUntil([&] { return offers.activeOfferPlanet() != first; });
    CHECK(offers.getOfferByAlias(offers.activeOfferPlanet())->isRunning());
}

// The world of the lost level decides the pack: bpack for the planet and bpack_moon for the moon,
// though the same player at level 45 plays both.
TEST_CASE("the pack of the world comes after a lost level, and keeps nobody from the next try") {
    for (const bool moon : {false, true}) {
        CAPTURE(moon);
        Player player({.level = 45});
        startLevel(player, moon ? "moon_1" : "level_45");
        loseLevel(player);
        player.tap(moon ? "btnClose" : "btnRetry");
        CHECK(player.waitFor<OfferWindowMediator>().offerAlias() == (moon ? "bpack_moon" : "bpack"));
        player.wait(2);
        player.picture(moon ? "offer-after-moon" : "offer-after-loss");
        player.tap("btnClose");
        player.waitUntilGone<OfferWindowMediator>();
        // After btnRetry, closing the offer must lead straight on to the new try without another
        // tap. The moon round left by btnClose, so there is no try to wait for.
        if (!moon) waitForFirstShot(player);
    }
}

// Goes through the refusals first: a cancelled purchase and a declined video must each bring the
// player back to the same window with the other choice still open.
TEST_CASE("who is out of shots may buy the pack or watch a video; giving up on either leaves him the other") {
    Player player({.level = 17, .online = true});
    startLevel(player, "level_17");
    runOutOfShots(player);
    player.picture("offer-in-level");
    player.tap("offer.btnBuy");
    player.tap("practiceSheet.btnNo");
    player.waitFor<PurchaseFailMediator>();
    player.tap("btnContinue");
    player.outside.agrees = false;
    player.tap("panelAd");
    player.wait(0.5);
    REQUIRE(player.sees<OutOfBubblesMediator>());

    player.outside.agrees = true;
    player.tap("panelAd");
    player.waitUntilGone<OutOfBubblesMediator>();
    runOutOfShots(player);
    // Holds back the server's answer, so that the second tap on btnBuy comes while the first
    // purchase is still under way.
    player.outside.fault("serverTest", "delay", 1, 1);
    for (int taps = 0; taps < 2; ++taps) player.tap("offer.btnBuy");
    const auto& game = *player.facade.view.get<GameRoomMediator>()->game();
    // The shots arrive before the success window is dealt with, and the window for being out of
    // shots is still closing at that time.
    player.waitUntil([&] { return game.ammo() > 0; });
    // One more tap while the window goes.
    player.facade.view.get<OutOfBubblesMediator>()->buyWithCoins();
    player.waitFor<PurchaseSuccessMediator>();
    player.tap("btnContinue");
    player.waitUntilGone<OutOfBubblesMediator>();
    // 100 coins from the start and 80 from one pack. A second purchase from the double tap would
    // give more, and a payment by the late buyWithCoins would leave less.
    CHECK(player.proxy<PlayerProxy>().coins() == 180);

    runOutOfShots(player);
    // The pack is bought, so the next time the shots run out the window comes without it.
    CHECK_FALSE(player.visible("offer"));
}

TEST_CASE("every offer shows its ware, its goods and its price, and gives what it shows") {
    Player player({.level = 30, .language = "de"});
    for (const auto& offer : player.proxy<OffersProxy>().generateOffersList()) {
        CAPTURE(offer->alias);
        const Products given = readRewards(player.state().storeEntry(offer->alias)["rewards"]);
        // Compares what the store entry gives with what the offer shows, by type, alias and count
        // in the same order. A missing or extra item fails as well, since ranges of different
        // length are not equal.
        CHECK(std::ranges::equal(given, offer->shopItem.rewards, [](const auto& one, const auto& other) {
            return one->type() == other->type() && one->alias() == other->alias() &&
                   one->count() == other->count();
        }));
        if (player.proxy<OffersProxy>().activeOfferMoon() == offer->alias) continue;  // only on the moon
        OfferWindowMediator::open("high", offer->alias);
        CHECK(player.waitFor<OfferWindowMediator>().part("ware.back").exemplarsCount() == 1);
        player.picture("offer-" + offer->alias);
        // The price has to match to the character, including the no-break space before the
        // currency sign.
        CHECK(player.text("btnBuy") == decimalNumber(offer->shopItem.hard) + "\u00a0¤");
        player.tap("btnClose");
        player.waitUntilGone<OfferWindowMediator>();
    }
}

TEST_CASE("an offer that has run out closes, and one that cannot be bought never opens") {
    Player player({.level = 24});
    // The first offer has four seconds left, enough to open its window and see it close. The ghost
    // has plenty of time but no entry in the catalogue, and "nobody" below is not in the data at
    // all.
    transferData(parseJson(R"({"offers": [{"alias": "dynamic", "time_left": 4},
                                          {"alias": "ghost", "clientAlias": "smart", "time_left": 500}]})"));
    for (const char* label : {"ghost", "nobody"}) {
        OfferWindowMediator::open("high", label);
        CHECK_FALSE(offered(player));
    }
    CHECK(player.logged("The offer ghost is not in the catalogue"));

    OfferWindowMediator::open("high", OfferAlias::DYNAMIC);
    player.waitFor<OfferWindowMediator>();
    // No button is tapped: the window has to go by itself when the time is up.
    player.waitUntilGone<OfferWindowMediator>();
    // One that was queued in time.
    player.facade.view.reg<OfferWindowMediator>("normal", OfferAlias::DYNAMIC);
    player.wait(0.5);
    CHECK_FALSE(offered(player));

    // openWin must turn down the same expired offer, and the running one right after shows that it
    // does open windows otherwise.
    OffersContentMediator::get().openWin(OfferAlias::DYNAMIC);
    CHECK_FALSE(offered(player));
    OffersContentMediator::get().openWin(player.proxy<OffersProxy>().activeOfferPlanet());
    player.waitFor<OfferWindowMediator>();
}

TEST_CASE("an offer's own view is read with the texts inside its buttons") {
    const auto view = platform::make<OfferViewData>(nullptr);
    // The number under "odd" is neither a button nor a text and must be passed over without harm.
    view->parseContent(parseJson(R"({"odd": 5, "buy": {"type": "button", "press": "pay",
                                                       "price": {"type": "text", "text": "1"}}})"));
    // The second reading is laid over the first: the text changes from 1 to 2, while the action
    // "pay", which it does not mention, stays.
    view->parseContent(parseJson(R"({"buy": {"type": "button", "price": {"type": "text", "text": "2"}}})"));
    std::string found;
    view->forEachButton([&](const std::string& name, const OfferButtonData& button) {
        button.forEachText([&](const std::string&, const OfferTextData& text) {
            found += name + button.action + text.text;
        });
    });
    // Name, action and text in one string: "buy", "pay" and "2". As the string holds them once,
    // the second reading has added no second button.
    CHECK(found == "buypay2");
}
