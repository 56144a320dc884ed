/*
 * Opens the reward windows through a simulated Player and reads back what they show: amounts,
 * plural forms, tiles, prize pictures and closing. Windows opened by the tests come first; after
 * them come some that follow from the player's own state or from the login. A window is looked at
 * only once its mediator has appeared, so waits stand between the steps.
 */
#include "game/views/windows/rewards/reward_windows.h"

#include <doctest/doctest.h>

#include "game/httpProtocol/requests/auth.h"
#include "game/screens.h"
#include "game/views/widgets/product_icon.h"
#include "game/views/widgets/reward_row.h"
#include "support/player.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"

using namespace game;
using platform::make;

TEST_CASE("the reward windows show what was won") {
    // Doctest runs the case anew for each subcase, so each starts with a Player of its own.
    Player player;

    SUBCASE("amounts and times are written as a player would say them") {
        // Life and balloons count in minutes, discounts in seconds and rounded down: 59 s is 0
        // min, 5400 s is 1 h, 200000 s is 2 d. The -123 makes sure the sign is not taken for a
        // digit when groups are split.
        const std::pair<std::string, std::string> rows[] = {
            {amountText(*make<ItemProduct>(3, "Frog_Bubble")), "x3"},
            {amountText(*make<InfinityLifeProduct>(30)), "30\u00a0min"},
            {amountText(*make<InfinityLifeProduct>(90)), "1.5\u00a0h"},
            {amountText(*make<InfinityBalloonsProduct>(120)), "2\u00a0h"},
            {amountText(*make<DiscountProduct>(59)), "0\u00a0min"},
            {amountText(*make<DiscountProduct>(5400)), "1\u00a0h"},
            {amountText(*make<DiscountProduct>(200000)), "2\u00a0d"},
            {decimalNumber(4.99), "4.99"},
            {groupedNumber(-123), "-123"},
            {groupedNumber(1234567), "1\u00a0234\u00a0567"},
        };
        for (const auto& [written, expected] : rows) CHECK(written == expected);
    }
    SUBCASE("Russian counts in three forms, the other languages in two") {
        // Russian takes form 0 for 1, 21 and 101, form 1 for 2 and 24, and form 2 for the rest; 11
        // and 112 end in a teen and so do not follow their last digit.
        constexpr struct {
            int count;
            std::size_t english, russian;
        } rows[]{{1, 0, 0},  {2, 1, 1},  {5, 1, 2},   {11, 1, 2}, {20, 1, 2},
                 {21, 1, 0}, {24, 1, 1}, {101, 1, 0}, {112, 1, 2}};
        for (const auto& row : rows) CHECK(pluralForm(row.count) == row.english);
        player.proxy<tarvex::LocalizationProxy>().setLanguage("ru");
        player.wait(1);
        for (const auto& row : rows) CHECK(pluralForm(row.count) == row.russian);
        CHECK(minutesText(90) == "1,5\u00a0ч");
    }
    SUBCASE("a list has a tile for each reward, and only its button closes it") {
        screens::openRewardList(
            {make<CoinsProduct>(50), make<ItemProduct>(2, "Turtle_Bubble"), make<InfinityLifeProduct>(60)});
        player.waitFor<GameRewardMediator>();
        CHECK(player.text("panel_3") == "x50 x2 1\u00a0h");
        CHECK(player.visible("container_2.icon"));
        player.picture("reward-list");

        // A tap beside the window must leave it open, or btnGet would have gone before the next
        // tap.
        player.tap({20, 1100});
        player.wait(1);
        player.tap("btnGet");
        player.waitUntilGone<GameRewardMediator>();
    }
    SUBCASE("an empty list is not shown, and of a long one as much as fits") {
        // Has to be announced before the long list raises it.
        player.expectError("не предусмотрено более чем на 4 награды");
        screens::openSupportGift({});
        CHECK_FALSE(player.facade.view.has<FiveRewardsMediator>());

        Products many;
        for (const int coins : {1, 2, 5, 10, 50, 51, 99}) many.push_back(make<CoinsProduct>(coins));
        screens::openSupportGift(many);
        player.waitFor<FiveRewardsMediator>();
        // Seven go in and six are shown: the 99 is dropped.
        CHECK(player.text("container") == "x1 x2 x5 x10 x50 x51");
        player.picture("support-gift");
    }
    SUBCASE("a single prize is shown great, or enlarged where it has no great picture") {
        const auto frog = make<ItemProduct>(1, "Frog_Bubble");
        openWindow<GoodJobMediator>(ProductIcon::getIconLink(frog.get()), "A frog for you");
        player.waitFor<GoodJobMediator>();
        CHECK(player.visible("prizeBox.Frog_Bubble"));
        CHECK(player.text("txtTitle") == "HOORAY!");
        CHECK(player.reads("A frog for you"));
        player.picture("good-job");
        player.tap("btnGet");
        // Both windows have the same type, so the first must be gone or the next wait could find
        // it.
        player.waitUntilGone<GoodJobMediator>();

        openWindow<GoodJobMediator>("kits/ui_back_common.kit/kit$lobby$trophy", "", "WELL DONE");
        auto& window = player.waitFor<GoodJobMediator>();
        CHECK(player.text("txtTitle") == "WELL DONE");
        const auto prize = window.part("prizeBox.booster").getBounds(window.display());
        // Approx is relative: about 4 either way for the height, about 3 for the middle.
        CHECK(prize.height == doctest::Approx(200).epsilon(0.02));
        CHECK(prize.x + prize.width / 2 == doctest::Approx(325).epsilon(0.01));
    }
}

TEST_CASE("the first login with the birds is thanked for") {
    Player player({.level = 5, .connected = true, .thanks = true});
    player.waitFor<GoodJobMediator>();
    CHECK(player.reads("30 coins for connecting"));
    CHECK(player.visible("prizeBox.coins_3"));
    player.picture("connected");
}

TEST_CASE("a birthday and a maintenance in the login come up over the map, one after the other") {
    // Held at the start screen, so that the login template can be changed before play goes on to
    // use it.
    Player player({.level = 5, .plays = false});
    player.waitUntil([&] { return player.canTap("btnPlay"); });
    const auto login =
        player.proxy<tarvex::ContentProxy>().getContent<tarvex::DataJSON>(RequestAuthOffline::TEMPLATE);
    REQUIRE(login);
    login->data.set("birthday", true);
    login->data.set("shutdown", 600);
    player.play();

    player.waitFor<HappyBirthdayMediator>();
    player.picture("birthday");
    player.tap("btnOk");
    player.waitForText("GARDEN WORK");
}
