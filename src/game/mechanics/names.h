#pragma once

#include <string_view>

namespace game {

/// What the game room, the panels of a level, its windows and the boosters tell one another through the
/// facade. Without a body where none is named.
struct InGameNotifications {
    static constexpr std::string_view SHOW_CONTENT = "ShowAllContent";
    static constexpr std::string_view SHOW_NEW_BOOSTERS = "ShowNewBoosters";
    static constexpr std::string_view BOOSTER_SHOW_COMPLETE = "BoosterShowComplete";
    static constexpr std::string_view BLOCK_CONTROL = "inGameBlockControl";
    static constexpr std::string_view UNBLOCK_CONTROL = "inGameUnblockControl";
    static constexpr std::string_view ADD_BUBBLE = "InGameAddBubbleInCannon";  // AddBubbleVO
    static constexpr std::string_view REMOVE_BUBBLE = "InGameRemoveBubbleInCannon";
    static constexpr std::string_view ACTIVATED_BULLET_BOOSTER = "UsedBulletBoostet";
    static constexpr std::string_view USE_PANDA_BOOSTER = "UsePandaBooster";
    static constexpr std::string_view DEACTIVATE_PANDA = "DeactivatePandaBooster";
    static constexpr std::string_view PANDA_BOOSTER_USED = "PandaBoosterUsed";
    static constexpr std::string_view USE_PENGUIN_BOOSTER = "UsePenguinBooster";
    static constexpr std::string_view USE_FAIRY_BOOSTER = "UseFairyBooster";
    static constexpr std::string_view USE_HEDGEHOG_BOOSTER = "UseHedgehogBooster";
    static constexpr std::string_view GOAL_REACHED = "GoalReached";  // before the feast
    static constexpr std::string_view START_FOUNTAIN = "StartFountain";
    static constexpr std::string_view GAME_WIN = "GameWin";
    static constexpr std::string_view GAME_FAIL = "GameFail";
    static constexpr std::string_view GAME_QUIT = "GameQuit";
    static constexpr std::string_view SHOW_BIG_TEXT = "ShowBigText";  // the text's name, see BigText
    static constexpr std::string_view HAPPY_ENEMY = "HappyEnemy";     // type: see BigText
    static constexpr std::string_view SESSION_CONTINUE = "InGameSessionContinue";
    static constexpr std::string_view SESSION_COMPLETE = "InGameSessionComplete";
    static constexpr std::string_view EXCLAMATION_COMPLETE = "ExclamationComplete";
    static constexpr std::string_view ANIM_BOOSTER_COMPLETE = "AnimBoosterComplete";  // nobody here sends it
};

/// The great moments that are written across a level.
struct BigText {
    static constexpr std::string_view GREAT = "great";
    static constexpr std::string_view INCREDIBLE = "incredible";
    static constexpr std::string_view RIOT_OF_COLORS = "riotOfColors";
    static constexpr std::string_view YOU_DID_IT = "youDidIt";
    static constexpr std::string_view LEVEL_COMPLETE = "levelComplete";
    static constexpr std::string_view OUT_OF_BUBBLES = "outOfBubbles";
    /// As the type of "HappyEnemy": none of them.
    static constexpr std::string_view DONT_SHOW_EXCLAMATION = "dontShowExclamation";
};

/// What the processes of a level tell one another on the engine's bus, beside `tarvex::EngineEvents`. The
/// comment names the entity that goes along.
struct MechanicsEvents {
    static constexpr std::string_view APPEARANCE_COMPLETE = "AppearanceComplete";
    static constexpr std::string_view PREVIEW_COMPLETE = "PreviewComplete";
    static constexpr std::string_view DROP_ALL_BUBBLES = "DropAllBubbles";
    static constexpr std::string_view REPLACED_FROM_SLINGSHOT = "ReplacedFromSlingshot";  // the fired ball
    static constexpr std::string_view FIRE_START = "FireStartInSlingshot";                // the cannon
    static constexpr std::string_view BALL_REQUEST = "BallRequest";                       // the cannon
    static constexpr std::string_view ALARM_AMMO_START = "AlarmAmmoStart";
    static constexpr std::string_view ALARM_AMMO_FINISH = "AlarmAmmoFinish";
    static constexpr std::string_view COLOR_REMOVED = "ColorRemoved";
    static constexpr std::string_view EMPTY_COLOR = "EmptyColor";  // nobody here sends it

    // Goals.
    static constexpr std::string_view TOP_LINE_INIT = "TopLineInitialize";            // the grid
    static constexpr std::string_view TOP_CELL_REACHED = "TopCellCleared";            // the grid
    static constexpr std::string_view TOP_LINE_FILLED = "TopLineFilled";              // the grid
    static constexpr std::string_view ALL_TOP_CELLS_IN_PANEL = "AllTopCellsInPanel";  // the grid
    static constexpr std::string_view ERASE_TOP_LINE_GOAL_READY = "EraseTopLineGoalReady";
    static constexpr std::string_view KEY_GOAL_INIT = "KeyGoalInitialize";
    static constexpr std::string_view KEY_UNLOCKED = "KeyUnlocked";
    static constexpr std::string_view CHICK_ADDED_TO_GOAL = "ReleaseChicksGoalInit";   // the goal
    static constexpr std::string_view ONE_OF_CHICKS_RELEASED = "OneOfChicksReleased";  // the goal
    static constexpr std::string_view CHICKS_GROUP_RELEASED = "ChicksGroupReleased";   // the group
    static constexpr std::string_view RELEASE_CHICKS_GOAL_COMPLETE = "ReleaseChicksGoalComplete";  // the goal
    static constexpr std::string_view BOSS_GOAL_INIT = "RavenGoalInit";                            // the boss
    static constexpr std::string_view BOSS_BUBBLE_DESTROYED = "BossBubbleDestroyed";               // the boss
    static constexpr std::string_view BOSS_DEFEATED = "BossDefeated";
    static constexpr std::string_view BUBBLES_OVER_GOAL = "BubbleOverGoal";
    static constexpr std::string_view REVOKE_FAIL = "RevokeFail";

    // Great moments and the score.
    static constexpr std::string_view SHOW_GREAT = "ShowGreat";
    static constexpr std::string_view SHOW_INCREDIBLE = "ShowIncredible";
    static constexpr std::string_view SHOW_RIOT_OF_COLORS = "ShowRiotOfColors";
    static constexpr std::string_view SHOW_YOU_DID_IT = "ShowYouDidIt";           // nobody here sends it
    static constexpr std::string_view SHOW_LEVEL_COMPLETE = "ShowLevelComplete";  // nobody here sends it
    static constexpr std::string_view SHOW_OUT_OF_BUBBLES = "ShowOutOfBubbles";   // nobody here sends it
    static constexpr std::string_view START_RIOT_OF_COLORS = "StartRiotOfColors";
    static constexpr std::string_view FINISH_RIOT_OF_COLORS = "FinishRiotOfColors";
    static constexpr std::string_view SCORE_COLLECTED = "ScoreCollected";  // with a ScoreComponent
    static constexpr std::string_view ADD_VIEW_TO_GUI = "AddViewToGUI";    // with an AddToGUIComponent
    static constexpr std::string_view PANDA_BOOSTER_USE = "PandaBoosterUse";

    // Balls that take their time.
    static constexpr std::string_view BEE_WORK_COMPLETE = "BeeQueenWorkComplete";
    static constexpr std::string_view BLAST_WORK_COMPLETE = "BlastBubbleWorkComplete";
    static constexpr std::string_view MOUSES_ROTATION_COMPLETE = "MousesRotationComplete";
    static constexpr std::string_view POISON_BURST_COMPLETE = "PoisonBurstComplete";
};

}  // namespace game
