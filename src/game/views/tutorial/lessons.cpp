/*
 * Holds what the tutorial overlay needs to know of each step: which card shows it, what it points
 * at, and what happens when the player goes on. The overlay fetches a row through lessonOf() and
 * calls the row's functions as it closes. saveAfter() decides which steps are stored at that
 * moment; some of the functions in the table pass their step themselves.
 */
#include "game/views/tutorial/lessons.h"

#include "game/controller/open_screen_vo.h"
#include "game/controller/quest_claims.h"
#include "game/dataBase/bonusLevel/bonus_level.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/lookup.h"
#include "game/mechanics/game_room.h"
#include "game/mechanics/slingshot.h"
#include "game/views/mediators.h"
#include "game/views/windows/gates/puzzle_window.h"
#include "game/views/windows/metaGame/meta_game_window.h"
#include "game/views/windows/quests/quests_window.h"
#include "game/views/windows/tucan/tucan_reward_window.h"

namespace game {

using platform::make;
using platform::Value;
using Card = Lesson::Card;
using Names = GameNotifications;
using Step = TutorialStep;

namespace {

// False means that no active level room was there to swap in.
bool swapBalls() {
    const auto* const room = mediator<GameRoomMediator>();
    if (!room || !room->active()) return false;
    room->game()->getProcess<SlingshotProcess>()->swapByTap();
    return true;
}

void flyToPlanet() { send(Names::OPEN_PLANET); }

void enterNewEpisode() {
    // The map message carries no episode, so the target is set before it is sent.
    world().targetEpisode = world().lastUnlockedEpisode()->alias();
    TutorialProxy::pass(Step::GO_TO_EPISODE);
    send(Names::OPEN_MAP, make<OpenMapVO>());
}

void flyToMoon() {
    send(Names::OFF_MOON_LIGHT);
    send(Names::OPEN_MOON, make<OpenMoonVO>());
}

void openQuests() { openWindow<QuestsWindowMediator>(); }
void goOnToTasks() { send(Names::SHOW_TUTOR_QUEST); }

void followFirstTask() {
    // With the quests window closed this does nothing.
    if (auto* quests = mediator<QuestsWindowMediator>()) quests->goToTutorTask("task_1");
}

void goToPuzzleButton() {
    // saveAfter() has no branch for this step, so it is passed here.
    TutorialProxy::pass(Step::PUZZLE_IN_LOBBY_GUI);
    openQuests();
}

void openPuzzle() {
    // The quests window may be gone already; the puzzle opens either way, and the step is stored
    // from here because saveAfter() leaves it out.
    if (auto* quests = mediator<QuestsWindowMediator>()) quests->close();
    openWindow<Puzzle1Mediator>(world().lastUnlockedEpisode()->alias(), true);
    send(Names::SAVE_TUTORIAL_STEP, Step::SHOW_PUZZLE_WINDOW);
}

void openRepairs() { openWindow<MetaGameMediator>(world().targetEpisode); }

/// The map shows the repair when the list has gone.
void repairForFree() {
    // It captures nothing, so it can still run when the list's mediator is closing.
    const auto repair = [] {
        send(Names::SEND_META_QUEST_DONE, make<SendMetaVO>(std::string(TUTORIAL_META_ALIAS)));
    };
    auto* const list = mediator<MetaGameMediator>();
    // With no list open there is no closing to wait for, and the repair is sent at once.
    if (!list) return repair();
    list->closeThen({list, repair});
}

void visitToucan() {
    if (const LevelData* level = world().getLevelByOrder(TutorialProxy::levelOrderOf(Step::TUCAN_IN_LOBBY)))
        openWindow<TucanRewardMediator>(level->episode()->alias());
    // The step is passed even if no level has that order, so a missing level does not bring the
    // step back.
    TutorialProxy::pass(Step::TUCAN_IN_LOBBY);
}

int starsForBonusLevel() {
    const BonusLevelData* const level = proxy<BonusLevelProxy>().getBonusLevel(world().targetEpisode);
    // The words always get a number: an episode without a bonus level gives 0.
    return level ? level->starsNeed : 0;
}

bool openBonusLevel() {
    const auto& levels = proxy<BonusLevelProxy>();
    const BonusLevelData* const level = levels.getBonusLevel(world().targetEpisode);
    // False for an episode without a bonus level and for one that is not active yet. The overlay
    // then falls back to the row's lead, returnToHero().
    if (!level || !levels.checkActive(world().targetEpisode)) return false;
    send(Names::PREPARE_LEVEL, make<PrepareLevelVO>(level->aliasLvl, PrepareLevelVO::Window::bonus));
    return true;
}

void returnToHero() { send(Names::UPDATE_POS_MOVE_TUTORIAL); }

// The columns follow the fields of Lesson: alias, card, target, lead, twoPages, leadsByThingOnly,
// number, open. An empty target points at nothing, and without a lead a tap beside the thing goes
// on too. In the row of CLICK_QUEST the pair "false, true" means one page, and a button that only
// closes the card while a tap on "task_1" runs followFirstTask().
constexpr Lesson lessons[]{
    {Step::MATCH_BUBBLES, Card::first},
    {Step::CLEAR_THE_TOP, Card::level, "goalsPanel"},
    {Step::USE_SWAPPING, Card::level, "actor_girl", nullptr, false, false, nullptr, swapBalls},
    {Step::LIMITED_SHOOTS, Card::level, "txtBubblesLeft"},
    {Step::PANDA_BOOSTER, Card::level, "booster3"},
    {Step::TURTLE_BOOSTER, Card::level, "booster1", nullptr, true},
    {Step::USE_FROG_BOOSTER, Card::level, "booster2", nullptr, true},
    {Step::POISON_BLOCKER, Card::level, {}, nullptr, true},

    {Step::TUCAN_IN_LOBBY, Card::lobby, "map.tucan", visitToucan},
    {Step::BONUS_LEVEL, Card::lobby, "map.bonusLevel", returnToHero, false, false, starsForBonusLevel,
     openBonusLevel},
    {Step::BTN_QUEST, Card::lobby, "btnQuest", openQuests},
    {Step::GLOBAL_QUEST, Card::lobby, "globalQuest", goOnToTasks},
    {Step::CLICK_QUEST, Card::lobby, "task_1", followFirstTask, false, true},
    {Step::META_GAME_1, Card::lobby, "metaGameIcon", openRepairs},
    {Step::META_GAME_2, Card::lobby, "row_0.btn", repairForFree},
    {Step::META_GAME_3, Card::lobby, "metaGameIcon"},
    {Step::PUZZLE_IN_LEVEL_COMPLETE, Card::lobby, "puzzleBoard"},
    {Step::PUZZLE_IN_LOBBY_GUI, Card::lobby, "btnQuest", goToPuzzleButton},
    {Step::SHOW_PUZZLE_WINDOW, Card::lobby, "btnPuzzle", openPuzzle},
    {Step::GO_TO_WORLD_MAP, Card::lobby, "btnWorld", flyToPlanet},
    {Step::GO_TO_EPISODE, Card::lobby, {}, enterNewEpisode},
    {Step::OPEN_MOON_1, Card::lobby, "btnMoon.moon"},
    {Step::OPEN_MOON_2, Card::lobby, "btnMoon.moon"},
    {Step::OPEN_MOON_3, Card::lobby, "btnMoon.moon", flyToMoon},
};

}  // namespace

const Lesson& lessonOf(std::string_view alias) {
    // Both this and the table have static storage, so a returned reference stays valid. The alias
    // here is empty: a caller who needs the step's name must keep its own.
    static constexpr Lesson plain{};
    const Lesson* const found = findBy(lessons, &Lesson::alias, alias);
    return found ? *found : plain;
}

// Closing OPEN_MOON_1 or OPEN_MOON_2 stores nothing here; closing OPEN_MOON_3 stores all three. A
// player who leaves in the middle of that chain therefore has none of it stored by this function.
// A step without a branch is ignored, so a new step must get one or be passed elsewhere, as
// visitToucan() does.
void saveAfter(std::string_view alias) {
    if (alias == Step::OPEN_MOON_3) {
        send(Names::SAVE_MANY_TUTORIALS_STEPS, Value::list({Step::OPEN_MOON_1, Step::OPEN_MOON_2, alias}));
    } else if (alias == Step::META_GAME_3) {
        send(Names::SAVE_MANY_TUTORIALS_STEPS, Value::list({Step::META_GAME_2, alias}));
    } else if (alias == Step::GLOBAL_QUEST) {
        send(Names::SAVE_MANY_TUTORIALS_STEPS, Value::list({Step::BTN_QUEST, alias}));
    } else if (alias == Step::META_GAME_1 || alias == Step::CLICK_QUEST || alias == Step::BONUS_LEVEL ||
               alias == Step::PUZZLE_IN_LEVEL_COMPLETE) {
        send(Names::SAVE_TUTORIAL_STEP, alias);
    }
}

}  // namespace game
