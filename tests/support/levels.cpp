/*
 * Takes the running game through the start, the play and the end of a level, by sending the game's
 * own notifications and by tapping what is on the screen. startLevel hands over to
 * waitForFirstShot, and shots make sense only after that. winLevel and loseLevel announce a result
 * without playing, while playToWin has a ScriptedPlayer shoot; both ways finish in waitForResult.
 * The ammunition is read through `room`, so these helpers need a level that is open.
 */
#include "support/levels.h"
#include "game/game_notifications.h"

#include <stdexcept>

#include "game/controller/level/buy_out_bubbles.h"
#include "game/views/gui/goal_popup.h"
#include "game/views/tutorial/tutorial_window.h"
#include "game/views/windows/action/offer_window.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/level/won_windows.h"
#include "support/scripted_player.h"

using namespace game;

namespace {

constexpr RoomInsides room;
// Ten refills of ten balls make up the hundred shots that the error in playToWin speaks of.
constexpr int mostRefills = 10;

// Any of the three windows ends the wait, a lost level's too, so the return alone does not tell a
// win from a loss.
void waitForResult(Player& player) {
    player.waitUntil([&] {
        return player.sees<LevelCompleteMediator>() || player.sees<BonusLevelCompleteMediator>() ||
               player.sees<LevelFailedMediator>();
    });
    player.wait(1);
}

void endLevel(Player& player, std::string_view type, int score) {
    player.facade.send(GameNotifications::LEVEL_COMPLETE, platform::make<LevelCompleteVO>(type, score));
    waitForResult(player);
}

}  // namespace

void startLevel(Player& player, const std::string& alias) {
    player.facade.send(GameNotifications::PREPARE_LEVEL, platform::make<PrepareLevelVO>(alias));
    player.waitFor<StartLevelMediator>();
    player.tap("btnPlay");
    waitForFirstShot(player);
}

// The condition itself does the tapping: it is run again at each step and clears away whatever
// stands before the first shot, in whatever order it comes.
void waitForFirstShot(Player& player) {
    player.waitUntil([&] {
        if (player.sees<OfferWindowMediator>()) {  // it follows some losses
            player.tap("btnClose");
            // Without this wait the next run of the condition could find the same window, still
            // closing, and tap it again.
            player.waitUntilGone<OfferWindowMediator>();
        }
        const auto* lesson = player.facade.view.get<TutorialMediator>();
        if (lesson && !lesson->isClosing() && player.canTap("card.btnContinue"))
            player.tap("card.btnContinue");
        if (player.facade.view.has<PopupStartLevelMediator>() && player.visible("goal.txt"))
            player.tap(*player.visible("goal.txt"));
        return player.proxy<CurrentLevelProxy>().completeEnable && room.ready() && !room.room()->paused();
    });
}

void reachGoal() { room.game()->dispatch(MechanicsEvents::RELEASE_CHICKS_GOAL_COMPLETE); }

void winLevel(Player& player, int stars) {
    const GameRoomProxy& level = room.counters();
    // The score is exactly the goal for that many stars. Any count but 3 and 2 takes the bronze
    // goal.
    endLevel(player, LevelCompleteType::WIN,
             stars == 3   ? level.goldScoreGoal
             : stars == 2 ? level.silverScoreGoal
                          : level.bronzeScoreGoal);
}

void loseLevel(Player& player) { endLevel(player, LevelCompleteType::FAIL, 0); }

// The loop only takes balls away. When no more than `kept` are left it does nothing, so a caller
// who needs an exact number adds some first.
void throwShotsAway(Player& player, int kept) {
    player.facade.send(InGameNotifications::REMOVE_BUBBLE);
    while (room.game()->ammo() > kept) room.game()->removeFirstBubble();
}

void shoot(Player& player) {
    player.waitUntil([] { return room.ready(); });
    // Counted only when the room is ready, so that the fall in number awaited below comes from
    // this shot.
    const int before = room.game()->ammo();
    player.tap(platform::Point{120, 400});
    player.waitUntil([&] { return room.game()->ammo() < before; });
}

// Adding first makes sure that there are enough to cut down. For 5, at least 6 are there, the rest
// is thrown away down to 6, and the shot leaves 5.
void provokeRaven(Player& player, int shotsLeft) {
    addShots(shotsLeft + 1);
    throwShotsAway(player, shotsLeft + 1);
    shoot(player);
}

void runOutOfShots(Player& player) {
    // An offer still closing from the time before would satisfy the last wait at once.
    player.waitUntilGone<OutOfBubblesMediator>();
    throwShotsAway(player);
    player.waitFor<OutOfBubblesMediator>();
}

void playToWin(Player& player) { playToWin(player, {}); }
void playToWin(Player& player, const Manner& manner) {
    ScriptedPlayer hands(player);
    hands.manner = manner;
    for (int refills = 0; hands.play().ends == 0; ++refills) {
        // Checked before the refill: ten refills are given, and the eleventh round without an end
        // throws.
        if (refills == mostRefills) throw std::runtime_error("a hundred more shots have not won the level");
        // A steady hand repeats a near miss for ever, because a miss leaves the field as it was.
        hands.manner.tremor = 0.03;
        auto& offer = player.waitFor<OutOfBubblesMediator>();
        addShots(10);
        player.facade.send(InGameNotifications::SESSION_CONTINUE);
        offer.close();
        // The old offer must be gone before the next round, or waitFor would take it for a new
        // one.
        player.waitUntilGone<OutOfBubblesMediator>();
    }
    waitForResult(player);
}
