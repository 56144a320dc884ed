// The panels over a level, and the raven beside it.

#include <doctest/doctest.h>

#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "game/mechanics/aim_line.h"
#include "game/mechanics/balls/ball_ids.h"
#include "game/mechanics/scoring.h"
#include "game/views/gui/fon.h"
#include "game/views/stage.h"
#include "game/views/windows/boosters/buy_booster_windows.h"
#include "game/views/windows/level/lost_windows.h"
#include "game/views/windows/shop/shop_window.h"
#include "support/game_room.h"
#include "support/levels.h"
#include "support/locks.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/image.h"

using namespace game;
using platform::TouchPhase;
using Names = InGameNotifications;

namespace {

// Being a constant, it can hold nothing of a running level. The game, the cannon and the counters
// are looked up at each call, so it serves one level after another, also in lambdas without a
// capture.
constexpr RoomInsides room;

int stock(Player& player, std::string_view alias) {
    return player.proxy<BoostersProxy>().getItemByAlias(alias)->count();
}

int ballInSling() { return room.cannon()->target()->get<tarvex::BubbleVarsComponent>()->type; }

// Only what is sent while during() runs is counted, so the waiting for late notifications belongs
// inside it.
int count(Player& player, std::string_view name, const std::function<void()>& during) {
    int times = 0;
    const auto ear = platform::make<platform::Object>();
    player.facade.addListener(name, {ear.get(), [&times] { ++times; }});
    during();
    return times;
}

bool aimLineCrosses(const platform::Rect& area) {
    // The area is in the coordinates of the stage, so each dot of the line is brought there first.
    // Hidden dots don't count, and an area that fits between two dots is not noticed.
    return std::ranges::any_of(
        room.game()->cannon()->get<TravelersLineComponent>()->travelers, [&](const auto& leaf) {
            const auto* place = leaf.entity->template get<tarvex::TransformComponent>();
            return place->visible && area.contains(room.game()->graphics()->localToGlobal(place->getPoint()));
        });
}

platform::Image& ground(Player& player) {
    auto* picture = dynamic_cast<tarvex::Image2D*>(player.visible("levelGround"));
    // Ends the test if the ground is missing or is another kind of view, so the reference below is
    // never taken from null.
    REQUIRE(picture);
    return picture->innerImage();
}

}  // namespace

TEST_CASE("shot boosters are armed, exchanged and taken back, and paid for only when they fly") {
    Player player({.level = 12, .also = [](LocalState& state) {
                       state.items = {{"Turtle_Bubble", 1}, {"Frog_Bubble", 2}, {"Panda_bubble", 2}};
                   }});
    startLevel(player, "level_12");
    const int shots = room.game()->ammo();
    player.picture("hud-level");

    const platform::Point first = *Player::placeToTap("booster1");
    player.touch(TouchPhase::began, first);
    player.touch(TouchPhase::moved, first + platform::Point{3, 2});  // no finger holds quite still
    // Half a second of holding brings up the hint. Letting go afterwards must still arm the
    // booster, as the check of the sling shows.
    player.wait(0.5);
    CHECK(player.reads(localized("Turtle_Bubble_description")));
    player.picture("hud-hint");
    player.touch(TouchPhase::ended, first);
    CHECK(ballInSling() == BubbleType::TURTLE);
    player.tap("booster2");
    CHECK(ballInSling() == BubbleType::FROG);
    CHECK(player.visible("booster2.used"));
    CHECK_FALSE(player.visible("booster1.used"));
    // A second tap on the armed booster takes it back: the shots are as many as before, and
    // nothing has been paid.
    player.tap("booster2");
    CHECK(room.game()->ammo() == shots);
    CHECK(player.text("booster2.count") == "2");

    player.tap("booster1");
    player.tap("booster3");
    // The panda is paid for at the first tap, and the second tap costs nothing more: one of two is
    // left. The turtle stays unpaid until its ball flies.
    player.tap("booster3");
    CHECK(stock(player, BoosterAlias::PANDA) == 1);
    CHECK(player.visible("booster1.used"));
    CHECK(stock(player, BoosterAlias::TURTLE) == 1);
    player.wait(1);
    shoot(player);
    CHECK(stock(player, BoosterAlias::TURTLE) == 0);
    CHECK(player.visible("booster1.plus"));
    CHECK(player.visible("booster3.used"));

    // A frog that is a gift looks just like the booster's own. Arming and taking back the booster
    // must remove the booster's ball alone, so the number of shots stays the same.
    player.facade.send(Names::ADD_BUBBLE, platform::make<AddBubbleVO>(BubbleType::FROG, "", false));
    const int withGift = room.game()->ammo();
    player.tap("booster2");
    player.tap("booster2");
    CHECK(room.game()->ammo() == withGift);

    player.facade.send(Names::BLOCK_CONTROL);
    // Both notifications arrive while control is blocked, and neither may bring the buttons back
    // before UNBLOCK_CONTROL does.
    player.facade.send(GameNotifications::DATA_UPDATED);
    player.facade.send(GameNotifications::POPUP_CLOSED);
    CHECK_FALSE(player.canTap("booster2"));
    CHECK_FALSE(player.canTap("btnExit"));
    player.facade.send(Names::UNBLOCK_CONTROL);
    // The last turtle has flown, so the tap offers to buy one.
    player.tap("booster1");
    player.waitFor<BuyBoosterInGameMediator>();
}

TEST_CASE("a booster that has just been won is unveiled and used") {
    Player player({.level = 4});
    startLevel(player, "level_4");
    CHECK_FALSE(player.canTap("booster3"));
    winLevel(player);
    player.tap("btnContinue");
    player.waitUntil([&] { return player.canTap("btnPlay"); }, 30);
    // Read after the prize has been handed over and before the level starts, so the difference
    // below is what the unveiling itself uses.
    const int given = stock(player, BoosterAlias::PANDA);
    player.tap("btnPlay");
    CHECK(count(player, Names::BOOSTER_SHOW_COMPLETE, [&] {
              player.waitUntil([&] { return player.visible("booster3.used"); });
              // Goes on listening for a second after the booster is used, so that a second
              // completion would be counted too.
              player.wait(1);
          }) == 1);
    CHECK(stock(player, BoosterAlias::PANDA) == given - 1);
    player.picture("hud-unveiled");
}

TEST_CASE("score, stars and goal follow the level, and a star tells its points") {
    Player player({.level = 26});
    startLevel(player, "level_25");
    const GameRoomProxy& level = room.counters();
    CHECK(player.text("goalsPanel") == "0/" + std::to_string(level.goal));
    // Two more than the goal asks for must still be shown as the goal itself, not as a number
    // above it.
    level.goalProgress().set(level.goal + 2);
    CHECK(player.text("goalsPanel") == std::to_string(level.goal) + '/' + std::to_string(level.goal));

    level.score().set(level.silverScoreGoal);
    CHECK(player.text("scoreTxt") == groupedNumber(level.silverScoreGoal));
    // The score comes to the panel by two ways, from the counter above and from the game's own
    // event here. One point more tells the second way from the first.
    const auto record = room.game()->spawn();
    record->add<ScoreComponent>(0, level.silverScoreGoal + 1);
    room.game()->dispatch(tarvex::EngineEvents::SCORE_CHANGED, record);
    CHECK(player.text("scoreTxt") == groupedNumber(level.silverScoreGoal + 1));
    player.wait(1);
    CHECK(player.visible("star2"));
    CHECK_FALSE(player.visible("star3"));

    const int shots = room.game()->ammo();
    const platform::Point third{387, 92};
    player.touch(TouchPhase::began, third);
    player.touch(TouchPhase::moved, third + platform::Point{3, 2});
    player.wait(0.7);
    CHECK(player.reads(groupedNumber(level.goldScoreGoal)));
    player.picture("hud-star");
    // Letting go hides the points again, and the whole touch must not count as a shot.
    player.touch(TouchPhase::ended, third);
    player.wait(0.5);
    CHECK_FALSE(player.reads(groupedNumber(level.goldScoreGoal)));
    CHECK(room.game()->ammo() == shots);

    CHECK(count(player, Names::EXCLAMATION_COMPLETE, [&] {
              player.facade.send(Names::SHOW_BIG_TEXT, BigText::GREAT);
              player.wait(0.5);
              // Sent while the first exclamation is still on the screen; the two together may
              // report their end only once.
              player.facade.send(Names::SHOW_BIG_TEXT, BigText::INCREDIBLE);
              player.wait(3);
          }) == 1);
}

TEST_CASE("when the shots run low the raven has a word, and more are offered once") {
    Player player({.level = 36, .language = "de"});
    startLevel(player, "level_33");
    // Six shots left are not yet few. The next one leaves five, and with that the offer comes.
    throwShotsAway(player, 6);
    CHECK_FALSE(player.visible("outOfBubblesPopUp"));
    shoot(player);
    player.waitUntil([&] { return player.visible("outOfBubblesPopUp.btnContinue"); });
    player.wait(0.1);
    CHECK_FALSE(player.canTap("outOfBubblesPopUp.btnContinue"));  // the finger may be on its way to the sling
    player.wait(2);
    CHECK(player.visible("enemyTooltip"));
    player.touch(TouchPhase::began, {420, 600});
    player.wait(0.3);
    player.picture("hud-offer");
    player.touch(TouchPhase::ended, {420, 600});
    player.wait(1);

    // Where a finger below the sling aims straight up at most.
    CHECK(player.visible("outOfBubblesPopUp.btnContinue")->getBounds(nullptr).y > 990);
    // The price is read from the button, so the test holds whatever the offer costs; the player
    // starts with 100 coins.
    const int price = std::stoi(player.text("btnContinue.price")), shots = room.game()->ammo();
    player.tap("outOfBubblesPopUp.btnContinue");
    CHECK(player.proxy<PlayerProxy>().coins() == 100 - price);
    CHECK(room.game()->ammo() == shots + 5);
    CHECK_FALSE(player.canTap("outOfBubblesPopUp.btnContinue"));
    // Fewer shots than at the first offer, and still neither a second offer nor a word from the
    // raven.
    throwShotsAway(player, 2);
    player.wait(4);
    CHECK_FALSE(player.visible("outOfBubblesPopUp"));
    CHECK_FALSE(player.visible("enemyTooltip"));

    runOutOfShots(player);
    player.tap("btnClose");
    player.wait(1.9);
    CHECK(player.visible("raven.happy"));
    player.waitFor<LevelFailedMediator>();
}

TEST_CASE("points that are won at a wall stand whole beside it") {
    Player player({.level = 5});
    startLevel(player, "level_4");
    Game& game = *room.game();
    const auto* grid = game.grid()->get<tarvex::GridComponent>();
    // The jumps go in turn to orders 0 and 10, the two ends of the top line, sixty to each. So
    // each side gathers one long number right at its wall.
    for (int i = 0; i < 2 * 60; ++i)
        game.dispatch(tarvex::EngineEvents::BUBBLE_JUMP, grid->getItem(0, i % 2 * 10)->owner());
    player.wait(0.3);
    int numbers = 0;
    game.getProcess<ViewScoreProcess>()->forEach([&](tarvex::Entity* entity, const ScoreTextComponent*) {
        const platform::Rect figures =
            entity->get<tarvex::ViewComponent>()->views()[0].view->getBounds(nullptr);
        // A number that has hardly grown yet would fit beside the wall in any case, so its width
        // is checked as well.
        CHECK(figures.width > 20);
        CHECK(figures.x >= 0);
        CHECK(figures.right() <= stageSize.x);
        ++numbers;
    });
    CHECK(numbers == 2);
}

TEST_CASE("the ground dims to half, and the room brightens it again") {
    Player player({.level = 3});
    startLevel(player, "level_3");
    player.facade.view.get<FonMediator>()->blurIn();
    player.run(26);
    // Each channel stands at 127 of 255, which is half the brightness; 0xFFFFFF leaves the picture
    // as it is.
    CHECK(ground(player).color() == 0x7F7F7F);
    player.picture("hud-dimmed");
    room.game()->dispatch(MechanicsEvents::PANDA_BOOSTER_USE);
    player.run(26);
    CHECK(ground(player).color() == 0xFFFFFF);
}

TEST_CASE("the raven speaks of a bonus only in a bonus level") {
    for (const std::string alias : {"level_10", "bonus_level_1"}) {
        CAPTURE(alias);
        Player player({.level = 10, .also = openBonusLevel});
        startLevel(player, alias);
        provokeRaven(player, 8);
        player.wait(0.5);
        // Compares two truths, so the tip has to be heard in the bonus level and has to be missing
        // in the ordinary one.
        CHECK(player.reads(localized("raven_tip5")) == alias.starts_with("bonus"));
    }
}

TEST_CASE("the raven's words fade under the aim line, and come back") {
    Player player({.level = 36, .language = "ru"});
    startLevel(player, "level_33");
    const platform::Point sling{325, 996};
    provokeRaven(player);
    player.waitUntil([&] { return player.visible("enemyTooltip"); });
    player.touch(TouchPhase::hover, {325, 500});
    player.wait(0.4);
    player.picture("hud-speech");
    // Measured while the words can still be seen; later the view may be hidden and there would be
    // nothing to ask for its bounds.
    const platform::Rect words = player.visible("enemyTooltip.bubble")->getBounds(nullptr);
    int faded = 0;
    for (int degrees = 0; degrees <= 45; degrees += 5) {
        CAPTURE(degrees);
        const double angle = degrees * std::numbers::pi / 180;
        // The angle is counted from straight up, to the right. At 30 degrees the pointer is 75 to
        // the right of the sling and about 130 above it, since y grows downwards.
        player.touch(TouchPhase::hover, sling + platform::Point{std::sin(angle), -std::cos(angle)} * 150);
        player.wait(0.2);
        const bool seen = player.visible("enemyTooltip") != nullptr;
        // Asks for one direction only: where a dot lies on the words they must be gone. If no dot
        // does, either is allowed.
        if (aimLineCrosses(words)) CHECK_FALSE(seen);
        faded += !seen;
    }
    // Without this the test would also pass if the line never came near the words.
    CHECK(faded > 0);
    player.touch(TouchPhase::hover, {325, 500});
    player.wait(0.2);
    CHECK(player.visible("enemyTooltip"));
}

TEST_CASE("a mood of the raven that comes while he speaks follows at once") {
    Player player({.level = 36});
    startLevel(player, "level_33");
    provokeRaven(player);
    player.waitUntil([&] { return player.visible("raven.help"); });
    // Sent while the raven is still busy with his help, so the mood must be remembered and shown
    // when that ends.
    player.facade.send(InGameNotifications::GAME_WIN);
    player.wait(2.5);
    CHECK(player.visible("raven.sorrow"));
}

TEST_CASE("a shot is aimed at the raven's branch as at the air around it") {
    Player player({.level = 36});
    startLevel(player, "level_33");
    player.waitUntil([] { return room.ready(); });
    const int before = room.game()->ammo();
    const platform::Rect branch = player.visible("raven_lianas.perch")->getBounds(nullptr);
    // The tap goes to the middle of the branch, and one shot less shows that the branch did not
    // swallow it.
    player.tap(platform::Point{branch.x + branch.width / 2, branch.y + branch.height / 2});
    player.wait(1);
    CHECK(room.game()->ammo() == before - 1);
}

TEST_CASE("the raven's words never lie on balls that hang low") {
    Player player({.level = 10, .language = "de"});
    std::string wheel;
    // Thirteen lines with the hub in the middle of the seventh, so the wheel hangs down as far
    // below its hub as it rises above.
    for (int line = 0; line < 13; ++line)
        wheel += line == 6 ? ". 0 1 2 3 * 0 1 2 3 .\n" : ". . 1 2 3 4 0 1 2 .\n";
    // Keeps the alias of level_8 but brings its own field, so the test does not depend on how that
    // level is drawn.
    player.facade.send(GameNotifications::PREPARE_LEVEL,
                       platform::make<PrepareLevelVO>("level_8", PrepareLevelVO::Window::start, nullptr,
                                                      LevelPicture{wheel, "wheel"}.level()));
    player.tap("btnPlay");
    waitForFirstShot(player);
    provokeRaven(player);
    // Looks ten times within two seconds, because words that came and went would escape a single
    // look at the end.
    for (int i = 0; i < 10; ++i) {
        player.wait(0.2);
        CHECK_FALSE(player.visible("enemyTooltip"));
    }
}

TEST_CASE("the offer leads to the bank without coins, and goes when the level is won") {
    Player player({.level = 50, .coins = 0});
    startLevel(player, "level_48");
    throwShotsAway(player, 4);
    player.tap("outOfBubblesPopUp.btnContinue");
    player.waitFor<ShopMediator>();
    player.tap("btnClose");
    player.waitUntilGone<ShopMediator>();
    // The bank was closed without buying, so the offer has given no shots either.
    CHECK(room.game()->ammo() == 4);

    // Wins the level while the offer is still open; from then on its button must not take a tap.
    room.game()->dispatch(MechanicsEvents::KEY_UNLOCKED);
    CHECK_FALSE(player.canTap("outOfBubblesPopUp.btnContinue"));
    player.wait(0.55);
    CHECK(player.visible("raven.block"));
    CHECK(player.visible("throwingPaints.blue"));
    player.picture("hud-won");
}

TEST_CASE("who wins just after he has given up is not told that he has lost") {
    Player player({.level = 11, .language = "de"});
    startLevel(player, "level_11");
    runOutOfShots(player);
    player.tap("btnClose");
    player.wait(1);
    CHECK(count(player, Names::SHOW_BIG_TEXT, [&] {
              // The goal is reached a second after giving up, when the loss is already under way.
              // The one big text that is counted has to be that of the win.
              reachGoal();
              player.waitForText(localized("moment_levelComplete"));
              player.wait(0.4);
              player.picture("hud-complete");
          }) == 1);
}

TEST_CASE("the booster that a lesson gives is armed at once, and is free in that attempt") {
    // The lesson is struck from those already seen, so it is given when the next level starts.
    Player player(
        {.level = 6, .also = [](LocalState& state) { std::erase(state.tutorials, "turtle_booster"); }});
    startLevel(player, "level_6");
    winLevel(player);
    player.tap("btnContinue");
    player.waitUntil([&] { return player.canTap("btnPlay"); }, 30);
    const int given = stock(player, BoosterAlias::TURTLE);
    player.tap("btnPlay");
    player.tap("card.btnContinue");
    player.waitForText("it is free");
    player.wait(2);
    player.tap(*player.visible("booster1"));
    // Two shots, so that the second shows the booster can be armed again and still costs nothing.
    for (int shot = 0; shot < 2; ++shot) {
        player.waitUntil([] { return room.ready() && ballInSling() == BubbleType::TURTLE; });
        shoot(player);
        player.wait(1.5);
        CHECK(player.text("booster1.count") == "∞");
        CHECK(stock(player, BoosterAlias::TURTLE) == given);
        player.picture("hud-free");
        player.tap("booster1");
    }

    loseLevel(player);
    player.tap("btnRetry");
    waitForFirstShot(player);
    // The next attempt shows the real number again, and it is still what the player had before the
    // lesson.
    CHECK(player.text("booster1.count") == std::to_string(given));
}

TEST_CASE("each episode has its ground, the moon has one, and only there the raven wears a helmet") {
    const std::pair<std::string, std::string> grounds[]{
        {"level_5", "episode_1"},  {"level_25", "episode_2"},    {"level_35", "episode_3"},
        {"level_57", "episode_4"}, {"moon_1", "moon_episode_1"}, {"moon_7", "moon_episode_1"}};
    for (const auto& [alias, kit] : grounds) {
        CAPTURE(alias);
        Player player({.level = 60, .moonLevel = 8});
        startLevel(player, alias);
        CHECK(tarvex::Render::isGroupActive("kits/backgrounds/" + kit + ".kit"));
        CHECK(ground(player).width() >= 650);
        // Both sides must agree: a mask on the earth fails here just as a missing one on the moon
        // does.
        CHECK((player.visible("raven_lianas.air_mask") != nullptr) == alias.starts_with("moon"));
        player.picture("hud-" + alias);
    }
}
