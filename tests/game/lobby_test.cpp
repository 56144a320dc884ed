/*
 * Checks the lobby from outside: the texts on its counters, the windows its buttons lead to, and
 * its answers to notifications. New data reaches it as from the server, through transferData with
 * a piece of JSON, after which the texts are read again. Other parts of the game talk to it
 * through the facade, with notifications that ask for places, fill lists or switch the arrows of
 * the moon. The last test follows the chain of windows at the start of the game.
 */
#include <doctest/doctest.h>

#include "game/dataBase/maintenance/maintenance.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/start/first_screen.h"
#include "game/views/content_names.h"
#include "game/views/lobby/lobby_gui.h"
#include "game/views/lobby/travel_buttons.h"
#include "game/views/windows/action/offer_window.h"
#include "game/views/windows/dailyBonus/daily_bonus_window.h"
#include "game/views/windows/discount/discount_window.h"
#include "game/views/windows/events/events_window.h"
#include "game/views/windows/lives/lives_windows.h"
#include "game/views/windows/maintenance/maintenance_window.h"
#include "game/views/windows/messages/messages_window.h"
#include "game/views/windows/shop/shop_window.h"
#include "platform/scene/filter.h"
#include "support/player.h"
#include "tarvex/framework/render/render.h"

using namespace game;
using platform::make;
using platform::parseJson;

TEST_CASE("the lobby shows lives and coins as they change, and leads to where more are had") {
    Player player({.level = 12, .lives = 4, .coins = 1250});
    player.wait(2);
    player.picture("lobby-map-early");
    CHECK(player.text("txtLife") == "4");
    // The countdown of the half hour has been running for some seconds, so the last digit is left
    // open.
    CHECK(player.text("txtTime").starts_with("29:5"));
    CHECK(player.text("txtMoney") == groupedNumber(1250));
    CHECK_FALSE(player.visible("btnWorld"));

    player.tap("lifeCmp");
    player.waitFor<ExtraLivesMediator>();
    player.tap("btnClose");
    // Leaving the stall with four lives at level 12 brings an offer, which has to be closed before
    // the lobby can be tapped again.
    player.waitFor<OfferWindowMediator>();
    player.tap("btnClose");
    player.tap("btnAddMoney");
    player.waitFor<ShopMediator>();
    player.tap("btnClose");

    player.sleep(1800);
    CHECK(player.text("txtLife") == "5");
    CHECK(player.text("txtTime") == "Full");
    player.state().unlimitLivesCount = 3700;
    // 3700 seconds are 1 hour, 1 minute and 40 seconds, so the text keeps the beginning 01:01: for
    // some 40 seconds.
    transferData(parseJson(R"({"lives": {"unlimit_life": 3700}, "playerData": {"coins": 7}})"));
    player.wait(1);
    CHECK(player.text("txtLife") == "∞");
    CHECK(player.text("txtTime").starts_with("01:01:"));
    CHECK(player.text("txtMoney") == "7");
}

TEST_CASE("the lobby's buttons wait while the player's input is off") {
    Player player;
    InputLock lock;
    lock.take(player.proxy<CommonProxy>());
    player.tap(platform::Point{420, 40});
    CHECK_FALSE(player.facade.view.has<ShopMediator>());
    // The shop does open after the release, which shows that the lock held the first tap back.
    lock.release();
    player.wait(0.5);  // two quick taps would be one
    player.tap("moneyCmp");
    player.waitFor<ShopMediator>();
}

TEST_CASE("a discount has its badge for as long as it runs, and is announced when the last window closes") {
    Player player({.level = 22, .online = true});
    const auto grant = [&](int seconds) {
        transferData(parseJson(R"({"DiscountData": {"flag_show": true, "discount_bank": )" +
                               std::to_string(seconds) + "}}"));
        player.wait(1);
    };
    // The last 30 seconds are spare: until they have run out, the badge goes on reading 05min.
    grant(86400 + 2 * 3600 + 5 * 60 + 30);
    CHECK(player.text("discount") == "1d 02h 05min");
    player.picture("lobby-map-offers");
    player.tap("discount");
    player.waitFor<ShopMediator>();
    player.tap("btnClose");
    player.waitFor<DiscountWindowMediator>();

    grant(10);
    // With less than a day left the badge shows hours, minutes and seconds. After the second spent
    // in grant fewer than ten remain, so the seconds begin with 0.
    CHECK(player.text("discount").starts_with("00h 00min 0"));
    player.idle(11);
    CHECK_FALSE(player.visible("discount"));
}

TEST_CASE("other screens learn from the lobby where its parts are, also the hidden ones") {
    Player player;
    // One object serves for all the questions: the lobby writes the place it was asked for into
    // point.
    const auto place = make<StagePointVO>();
    player.facade.send(GameNotifications::GET_LOBBY_EXEMPLAR_LOCATION, place, "lifeCmp.lifes");
    CHECK(place->point == platform::Point{44, 40});
    player.facade.send(GameNotifications::GET_LOBBY_EXEMPLAR_LOCATION, place, "btnQuest");
    CHECK(place->point == player.waitFor<LobbyGUI>().getPuzzleButtonGlobalPoint());
    // An unknown path is logged as an error, so the error is announced before the question is
    // sent.
    player.expectError("не найден экземпляр");
    player.facade.send(GameNotifications::GET_LOBBY_EXEMPLAR_LOCATION, place, "no such");
    CHECK(player.logged("с путем \"no such\"!"));

    // Asked before the interface is built.
    player.facade.view.del<LobbyGUI>();
    // The interface is cleared and LobbyGUI registered anew, so the request comes before there are
    // elements to hand out. It must be kept until they are built, and then be answered through the
    // handle.
    tarvex::Render::clearUnion(Unions::LOBBY_UI_UG);
    player.facade.view.reg<LobbyGUI>();
    const auto elements = std::make_shared<FillLobbyGUIElementsVO::Elements>();
    bool filled = false;
    const auto handle = tarvex::Progress::get(platform::Callback<>::unowned([&] { filled = true; }));
    player.facade.send(GameNotifications::FILL_LOBBY_GUI_ELEMENTS,
                       make<FillLobbyGUIElementsVO>(elements, handle));
    player.waitUntil([&] { return filled; });
    // The arrow btnMoonUp must be in the list although it is hidden, and no more than once.
    CHECK(std::ranges::count(*elements, "btnMoonUp", [](const auto& each) { return each->name(); }) == 1);
}

TEST_CASE("over the moon the lobby counts balloons, and its arrows do as they are told") {
    Player player({.level = 24, .lives = 0, .balloons = 2});
    std::string heard;
    // Keeps the last word sent as NAVIGATION, the test's own words included. A tap on a disabled
    // arrow sends nothing, so DISABLE_MOON_UP is still the last word heard after it.
    const auto note = platform::Callback<const platform::Notification&>::unowned(
        [&](const platform::Notification& word) { heard = word.value().asText(); });
    player.facade.addListener(GameNotifications::NAVIGATION, note);
    const auto say = [&](std::string_view word) { player.facade.send(GameNotifications::NAVIGATION, word); };

    player.waitFor<LobbyGUI>().moonGUIMode();
    CHECK(player.text("txtLife") == "2");
    CHECK(player.visible("lifes.balloon"));
    CHECK(player.visible("btnWorld"));
    CHECK_FALSE(player.visible("btnMoonDown"));
    say(LobbyNavigation::ENABLE_MOON_DOWN);
    player.tap("btnMoonDown");
    CHECK(heard == LobbyNavigation::SCROLL_MOON_DOWN);

    // The arrow is shown by hand, since a hidden one could not be tapped.
    dynamic_cast<tarvex::Composition2D&>(*player.visible("lobby")).child("btnMoonUp").setVisible(true);
    // Said twice on purpose: a single ENABLE_MOON_UP further down must be enough to undo both.
    say(LobbyNavigation::DISABLE_MOON_UP);
    say(LobbyNavigation::DISABLE_MOON_UP);
    player.tap("btnMoonUp");
    player.wait(0.3);
    CHECK(heard == LobbyNavigation::DISABLE_MOON_UP);
    CHECK(player.reads("Finish this part first"));
    say(LobbyNavigation::ENABLE_MOON_UP);
    player.tap("btnMoonUp");
    CHECK(heard == LobbyNavigation::SCROLL_MOON_UP);

    // The button that leads to the lives stall elsewhere leads to the balloons here.
    player.tap("btnAddLife");
    player.waitFor<GetBalloonsMediator>();
}

TEST_CASE(
    "the moon opens when its level is won, not when that is reached, and glows until it is told to stop") {
    Player player({.level = 40, .language = "ru"});
    CHECK(player.visible("btnMoon.lock"));
    // With level_41 as the open level, level 40 counts as won.
    transferData(parseJson(R"({"progress": {"world_progress": {"levelAlias": "level_41"}}})"));
    CHECK_FALSE(player.visible("btnMoon.lock"));

    player.facade.send(GameNotifications::ON_MOON_LIGHT);
    player.wait(5);
    player.picture("lobby-moon-glows");
    // The reference is weak, so the last check shows that the filter has been released and not
    // merely switched off.
    const platform::Weak<platform::Filter> glow = player.visible("btnMoon.moon")->filter();
    CHECK(dynamic_cast<platform::GlowFilter&>(*glow.get()).blur() > 12);
    player.facade.send(GameNotifications::OFF_MOON_LIGHT);
    CHECK_FALSE(glow);
}

TEST_CASE("at the start the letters come first, then an event's result, then the notice of maintenance") {
    Player player(
        {.level = 14, .also = [](LocalState& state) { state.isFBRewardRecived = true; }, .connected = true});
    player.wait(1);
    InputLock lock;  // or the lobby shows the result by itself
    lock.take(player.proxy<CommonProxy>());
    transferData(parseJson(R"({"messagesData": {"list": [{"type": "accept_life", "friendID": 1001}]},
        "EventRatingReward": {"type": "flowers", "cha": "mother", "place": 51, "reward": []}})"));
    player.proxy<TehWorksProxy>().updateData(parseJson(R"({"shutdown_time": 3600})"));
    // The lock is still held while the chain of windows is started, and is released before the
    // first of them is waited for.
    openFirstScreen(tarvex::Progress::get());
    lock.release();

    // The daily bonus comes before the letters and has to be closed first. After that, closing one
    // window brings the next.
    player.waitFor<DailyBonusMediator>().close();
    player.waitFor<MessagesMediator>();
    player.tap("btnClose");
    player.waitFor<EventsFinishWindowMediator>();
    player.tap("btnMC");
    player.waitFor<TehWorksMediator>();
}
