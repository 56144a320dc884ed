/*
 * Brings levels to the point where the balls run out or the goal is reached, and checks what the
 * game announces then. LastBall sets up the first situation, and its tests step in at different
 * moments: before the offer of more balls, during a flight, under an open window or after giving
 * up. They act mostly through notifications on the facade, and listeners that add to the fixture's
 * counters show what came back. The last test instead wins with shots to spare and follows the
 * payments.
 */
#include <doctest/doctest.h>

#include <numbers>

#include "game/dataBase/gameplay/level_vo.h"
#include "game/game_notifications.h"
#include "game/mechanics/aim_line.h"
#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/scoring.h"
#include "support/game_room.h"

using namespace game;
using tarvex::Entity;
using Names = InGameNotifications;

namespace {

// Angles are in radians and y grows downwards, so up is negative.
constexpr double up = -std::numbers::pi / 2;

/// A level whose only ball has just been shot, and changed nothing.
struct LastBall : GameRoom {
    // The listeners are in place before the level starts, so no announcement is missed. After 12
    // frames the cannon is empty, but a test still has time to act before more balls are offered.
    LastBall() {
        facade.addListener(Names::GAME_FAIL, heard(offers));
        facade.addListener(Names::BLOCK_CONTROL, heard(blocks));
        LevelPicture level{"0 1 2 0 1 2 0 1 2 0 1\n 1 2 0 1 2 0 1 2 0 1"};
        level.shots = 1;
        play(level);
        tap(towards(up));
        run(12);
        REQUIRE(cannon()->ammo == 0);
    }
    // The callback keeps a reference to the counter and ignores the notification itself, so the
    // counter has to live as long as announcements can arrive.
    static platform::Callback<const platform::Notification&> heard(int& count) {
        return platform::Callback<const platform::Notification&>::unowned([&count] { ++count; });
    }
    void add(int type, bool fromStock = false) {
        facade.send(Names::ADD_BUBBLE, platform::make<AddBubbleVO>(type, "undefined", fromStock));
    }

    int offers = 0;  // of more balls
    // Control is blocked before more balls are offered, so tests wait for this count to rise when
    // they want the moment just before the offer.
    int blocks = 0;
    int texts = 0;
};

}  // namespace

TEST_CASE_FIXTURE(LastBall, "a booster that is taken back leaves an empty cannon, which is noticed") {
    add(BubbleType::TURTLE, true);
    run(200);
    CHECK(offers == 0);
    // The test runs once for each subcase, each time with a new fixture. This one is empty so that
    // the removal is also tried without a tap.
    SUBCASE("at rest") {}
    SUBCASE("while it is drawn back") { tap(towards(up)); }
    facade.send(Names::REMOVE_BUBBLE);
    CHECK(counters().ballsInCannon().current() == 0);
    run(200);
    CHECK(offers == 1);

    // What the player gets now is his to shoot.
    add(BubbleType::SIMPLE_RANDOM);
    facade.send(Names::SESSION_CONTINUE);
    run(200);
    // The ball must still be there after 200 frames, and the cannon ready to fire it.
    CHECK(cannon()->ammo == 1);
    CHECK(ready());
}

TEST_CASE_FIXTURE(LastBall, "a last shot that flies for long is waited for") {
    add(BubbleType::SIMPLE_RANDOM);
    stepUntil([this] { return ready(); });
    // Almost level: the ball goes about ten times as far sideways as it rises, which makes the
    // flight long.
    cannon()->direction = {0.995, -0.1};  // from wall to wall
    cannon()->fire = true;
    const auto flies = [this] { return game()->bulletsProcess()->bulletsCount() > 0; };
    // The ball has to be in flight before flies() is first asked, or the loop below would end at
    // once. Blocks that came before this shot are then forgotten.
    run(2);
    blocks = 0;
    int frames = 0;
    for (; flies(); ++frames) run(1);
    // Without a truly long flight the two zeros below would prove nothing.
    REQUIRE(frames > 180);
    CHECK(blocks == 0);
    CHECK(offers == 0);
    run(200);
    CHECK(offers == 1);
}

TEST_CASE_FIXTURE(LastBall, "who has called the penguin is not out of balls") {
    run(50);
    facade.send(Names::USE_PENGUIN_BOOSTER);
    run(600);
    CHECK(offers == 0);
    CHECK(cannon()->ammo > 0);
    CHECK(ready());
}

TEST_CASE_FIXTURE(LastBall, "nobody is asked for more balls while he reads a window") {
    stepUntil([this] { return blocks > 0; });
    // The window opens after control is blocked and before the offer, which must then wait until
    // the window is closed.
    facade.send(GameNotifications::POPUP_OPENED);
    run(200);
    CHECK(offers == 0);
    facade.send(GameNotifications::POPUP_CLOSED);
    run(200);
    CHECK(offers == 1);
}

TEST_CASE_FIXTURE(LastBall, "a goal that is reached late wins") {
    std::vector<std::string> ends;
    facade.addListener(GameNotifications::LEVEL_COMPLETE,
                       platform::Callback<const platform::Notification&>::unowned(
                           [&ends](const platform::Notification& told) {
                               ends.emplace_back(told.body<LevelCompleteVO>()->iCompleteType);
                           }));
    // The texts of the panels, which are read in a moment.
    facade.addListener(Names::SHOW_BIG_TEXT,
                       platform::Callback<const platform::Notification&>::unowned([this] { ++texts; }));
    SUBCASE("who is about to be asked for more") {
        stepUntil([this] { return blocks > 0; });
    }
    SUBCASE("who has given up") {
        stepUntil([this] { return offers > 0; });
        facade.send(Names::SESSION_COMPLETE);
    }
    // Depends on the subcase, so the check at the end is for no further offer, not for none at
    // all.
    const int asked = offers;
    // The second line hangs from the top one, so this clears the whole field.
    for (int order = 0; order < 11; ++order) {
        if (const auto* item = grid()->getItem(0, order)) item->owner()->destroy();
    }
    for (int i = 0; i < 1500; ++i) {
        run(1);
        // Each text is answered one frame after it is shown. At frame 60 the answer is sent in any
        // case, and since the counter is not reset then, a text from that frame is answered again
        // in the next.
        if (i == 60 || std::exchange(texts, 0) > 0) facade.send(Names::EXCLAMATION_COMPLETE);
    }
    // The whole list is compared, so a second end, or a fail before the win, would be noticed.
    CHECK(ends == std::vector<std::string>{"win"});
    CHECK(offers == asked);
}

TEST_CASE_FIXTURE(GameRoom,
                  "at the feast each ball that is left pays more than the one before, and no line aims") {
    LevelPicture level{"0 1 2 0 1 2 0 1 2 0 1"};
    level.shots = 3;
    play(level);
    std::string points;
    int paid = 0;
    game()->addListener(MechanicsEvents::SCORE_COLLECTED,
                        tarvex::EventBus::Listener::unowned([&](const Entity* record) {
                            const int score = record->get<ScoreComponent>()->score;
                            // The comma keeps both steps under the condition, so paid counts just
                            // the payments that are written down.
                            if (score >= 100)
                                points += std::to_string(score) + " ", ++paid;  // less is for balls that fall
                        }));
    for (int order = 0; order < 11; ++order) grid()->getItem(0, order)->owner()->destroy();
    for (int frame = 0; frame < 1500 && paid < 3; ++frame) {
        run(1);
        if (frame % 60 == 0) facade.send(Names::EXCLAMATION_COMPLETE);
        // Looked at in every frame, since the aim line has to rest for as long as the fountain
        // lasts.
        if (game()->getProcess<SlingshotProcess>()->fountain())
            REQUIRE_FALSE(game()->getProcess<TravelersProcess>()->working());
    }
    CHECK(points == "100 200 300 ");
}
