/*
 * Holds the names under which features send and hear notifications, so that sender and receiver
 * meet at a constant and need not know each other. The first struct covers the features, the
 * second the scene events that come without a body. Nothing here runs or keeps state; what counts
 * is the text, since two constants with equal texts are the same name. Each constant is a view of
 * a string literal, which lives as long as the program, and as a static constexpr member it needs
 * no definition in a source file.
 */
#pragma once

#include <string_view>

namespace game {

/// The names by which the game's features talk to each other, by topic.
struct GameNotifications {
    // Start-up and screens
    static constexpr std::string_view AUTH = "auth";
    // Texts compare exactly, down to the case of a letter, and the styles are mixed: "OpenMap",
    // "onMoonLight", "Viewport_resize". Code that goes through the constant is spared this; a name
    // typed by hand that is one letter off still compiles and matches nothing.
    static constexpr std::string_view OPEN_MAP = "OpenMap";
    // The constant says planet and the text says lobby, so a search for "OpenPlanet" in a log or
    // in settings finds nothing.
    static constexpr std::string_view OPEN_PLANET = "OpenLobby";
    static constexpr std::string_view OPEN_MOON = "OpenMoon";
    static constexpr std::string_view NAVIGATION = "Navigation";
    static constexpr std::string_view VIEWPORT_RESIZE = "Viewport_resize";
    static constexpr std::string_view RELOAD_GAME = "ReloadGame";
    static constexpr std::string_view WINDOW_CLOSE_RELOAD = "WindowCloseReload";  // nobody here sends it
    static constexpr std::string_view FILL_LOBBY_GUI_ELEMENTS = "FillLobbyGuiElements";
    static constexpr std::string_view GET_LOBBY_EXEMPLAR_LOCATION = "GetLobbyExemplarLocation";
    static constexpr std::string_view GO_PLANET_ANIM = "GoPlanetAnim";
    // On and off are two names, not one name with a flag: whoever follows the light has to listen
    // for both.
    static constexpr std::string_view ON_MOON_LIGHT = "onMoonLight";
    static constexpr std::string_view OFF_MOON_LIGHT = "offMoonLight";

    // Levels
    static constexpr std::string_view REQUEST_LEVEL_DEFINITION =
        "RequestLevelDefinition";  // nobody here sends it
    static constexpr std::string_view PREPARE_LEVEL = "PrepareLevel";
    // This text and the next differ only in form, "StartLevel" and "LevelStarted". Both constants
    // have the same type, so the compiler does not notice when one stands in the other's place.
    static constexpr std::string_view START_LEVEL = "StartLevel";
    static constexpr std::string_view LEVEL_STARTED = "LevelStarted";
    static constexpr std::string_view LEVEL_COMPLETE = "LevelComplete";
    // The text is "ResetRoom", without the "Game" that "GameRoomComplete" has.
    static constexpr std::string_view RESET_GAME_ROOM = "ResetRoom";
    static constexpr std::string_view GAME_ROOM_COMPLETE = "GameRoomComplete";
    static constexpr std::string_view PAUSE_IN_GAME = "PauseInGame";
    static constexpr std::string_view RESUME_IN_GAME = "ResumeInGame";
    static constexpr std::string_view POPUP_CLOSED = "PopUpHasBeenClosed";
    static constexpr std::string_view POPUP_OPENED = "PopUpHasBeenOpened";

    // Data
    static constexpr std::string_view DATA_TRANSFER = "DataTransfer";
    // Also the ending of "GlobalQuestDataUpdated" further down, which is a name of its own: a
    // search for part of a text finds both.
    static constexpr std::string_view DATA_UPDATED = "DataUpdated";
    static constexpr std::string_view UPDATE_DATA_NOTIFY_TEST =
        "UpdateDataNotifyTest";  // nobody here sends it
    static constexpr std::string_view PROGRESS_CONFIGURATION_COMPLETE =
        "ProgressConfigurationComplete";  // nobody here sends it
    static constexpr std::string_view PROGRESS_UPDATE = "ProgressUpdate";
    static constexpr std::string_view NEW_USER = "AddedNewUser";  // nobody here sends it
    static constexpr std::string_view DRIVE_DATA = "DriveDataCommand";
    static constexpr std::string_view MERGE_PROGRESS = "mergeProgress";
    static constexpr std::string_view SEND_OFFLINE_PROGRESS = "sendOfflineProgress";
    static constexpr std::string_view CONNECT_TYPE_COMMAND = "connectTypeCommand";  // nobody here sends it
    static constexpr std::string_view CONNECTION_EXISTS = "connectionExists";

    // Lives, balloons, episodes and the moon
    static constexpr std::string_view HEART_TICK = "TimeHeartTick";
    static constexpr std::string_view BALLOONS_TICK = "TimeBalloonsTick";
    static constexpr std::string_view EPISODE_UNLOCK_TICK = "EpisodeUnlockTick";
    // Close to the tick above in words only: "BuyEpisodeUnlock" against "EpisodeUnlockTick". Here
    // the constant speaks of unlocking and the text of buying.
    static constexpr std::string_view UNLOCK_EPISODE = "BuyEpisodeUnlock";
    static constexpr std::string_view PUZZLE_ANIM_COMPLETE = "PuzzleAnimComplete";
    // The text speaks of an episode where the constant speaks of a way, so it shares no stem with
    // "MoonWayUnlocked" below.
    static constexpr std::string_view UNLOCK_MOON_WAY = "UnlockMoonEpisode";
    static constexpr std::string_view MOON_WAY_UNLOCKED = "MoonWayUnlocked";  // nobody here sends it
    static constexpr std::string_view UPDATE_CHICKS_MONEY = "UpdateChicksMoney";

    // Purchases and boosters
    static constexpr std::string_view BUY_ITEM = "BuyItem";
    static constexpr std::string_view BUY_BOOSTER = "BuyBooster";
    static constexpr std::string_view BUY_BANK_ITEM = "BuyBankItem";
    static constexpr std::string_view USE_BOOSTER = "UseBooster";
    static constexpr std::string_view BUY_LIFE = "BuyLife";
    static constexpr std::string_view BUY_BALLOONS = "BuyBalloons";
    static constexpr std::string_view BUY_OUT_BUBBLES = "BuyOutBubbles";
    static constexpr std::string_view VALIDATION_PAYMENT_INFO = "ValidationPaymentInfo";
    static constexpr std::string_view SAVE_PAYMENT_INFO_IN_LOG = "SavePaymentInfoInLog";

    // Offers, discounts, cross-promotion and ads
    static constexpr std::string_view OFFERS_REMOVE = "OffersSwichOff";
    // The constants for lives, balloons and episodes have "Tick" in their texts too; this one has
    // "DiscountTimeUpdate", so a filter on "Tick" passes it by.
    static constexpr std::string_view DISCOUNT_TICK = "DiscountTimeUpdate";
    static constexpr std::string_view DISCOUNT_ON = "DiscountOn";  // nobody here sends it
    static constexpr std::string_view DISCOUNT_OFF = "DiscountOff";
    static constexpr std::string_view SEND_REMARKETING_READY_COMMAND = "SendRemarketingReadyCommand";
    // The constant says get, the text says send. Only the word "Ready" keeps it apart from the
    // text above, so take care which of the two is meant when reading a log.
    static constexpr std::string_view GET_REMARKETING_DATA_COMMAND = "SendRemarketingCommand";
    static constexpr std::string_view OPEN_REMARKETING_WINDOW = "OpenRemarketingWindow";
    // Each outcome of a video has its own name, so a listener that must notice the end of one in
    // whatever way has to take failure as well as closing. The text here ends in "Fail", not
    // "Failed".
    static constexpr std::string_view ADV_VIDEO_FAILED = "advVideoFail";
    static constexpr std::string_view ADV_VIDEO_REWARDED = "advVideoRewarded";
    static constexpr std::string_view ADV_VIDEO_OPENED = "advVideoOpened";
    static constexpr std::string_view ADV_VIDEO_CLOSED = "advVideoClosed";
    static constexpr std::string_view ADV_VIDEO_CLICKED = "advVideoClicked";

    // Tutorial and dialogs
    static constexpr std::string_view PREPARE_TUTORIAL = "PrepareTutorial";
    static constexpr std::string_view TRY_SHOW_TUTORIAL = "TryToShowTutorial";
    static constexpr std::string_view TUTORIAL_CLOSED = "TutorialHasBeenClosed";
    // The same text as TUTORIAL_CLOSED, so by name the two are one notification: a listener for
    // either hears what is sent as the other. Giving one of them a new text parts them, and then
    // both senders and listeners have to be gone through.
    static constexpr std::string_view SAVE_TUTORIAL_STEP = "TutorialHasBeenClosed";
    static constexpr std::string_view TUTORIAL_OPENED = "TutorialHasBeenOpened";
    // Unlike the name for a single step, this text is shared with no other constant, so its
    // listeners are not reached by the closing of one tutorial.
    static constexpr std::string_view SAVE_MANY_TUTORIALS_STEPS = "ManyTutorialsHasBeenClosed";
    static constexpr std::string_view MANUAL_SHUTDOWN_TUTORIAL_STEP = "manualShutdownTutorialStep";
    static constexpr std::string_view SHOW_TUTOR_QUEST = "ShowTutorQuest";
    static constexpr std::string_view SHOW_TUTOR_BONUS_LEVEL = "ShowTutorBonusLevel";
    static constexpr std::string_view SHOW_TUTOR_TUCAN = "ShowTutorTucan";
    static constexpr std::string_view SHOW_TUTOR_GLOBAL = "ShowTutorGlobal";
    static constexpr std::string_view UPDATE_POS_MOVE_TUTORIAL = "UpdatePosMoveTutorial";
    static constexpr std::string_view DIALOG_COMPLETE = "BigDialogComplete";

    // Messages and the social network
    static constexpr std::string_view REMOVE_MESSAGE = "removeMessage";
    static constexpr std::string_view ACCEPT_MESSAGE = "acceptMessage";
    static constexpr std::string_view SEND_MESSAGE = "sendMessage";
    static constexpr std::string_view REQUEST_EPISODE_FRIENDS = "RequestEpisodeFriendsProgress";
    static constexpr std::string_view REQUEST_MOON_FRIENDS = "RequestMoonFriendsProgress";
    static constexpr std::string_view LOGIN_FB_AND_RELOAD = "loginFBAndReload";
    static constexpr std::string_view LOGOUT_FB_AND_RELOAD = "logoutFBAndReload";

    // Quests, meta game and rewards
    static constexpr std::string_view SEND_META_QUEST_DONE = "SendMetaQuestDone";
    // This text is the beginning of the next one. Names must therefore be compared whole: a match
    // by prefix would take "MetaQuesRestoreEffectComplete" for the effect itself.
    static constexpr std::string_view META_QUEST_RESTORE_EFFECT = "MetaQuesRestoreEffect";
    static constexpr std::string_view META_QUEST_RESTORE_EFFECT_COMPLETE = "MetaQuesRestoreEffectComplete";
    static constexpr std::string_view OPEN_META_WINDOW = "OpenMetaWindow";
    static constexpr std::string_view SEND_GLOBAL_QUEST_DONE = "SendGlobalQuestDone";
    static constexpr std::string_view GLOBAL_QUEST_DATA_UPDATED = "GlobalQuestDataUpdated";
    static constexpr std::string_view TUCAN_REWARD_GOT = "TucanRewardGot";
    static constexpr std::string_view FORTUNE_SPIN = "RequestFortuneSpin";

    // Analytics, logs, device notifications and support
    static constexpr std::string_view SEND_ANALYTICS = "SendAnalytics";
    static constexpr std::string_view ATTRIBUTION_VALIDATION = "attributionValidation";
    static constexpr std::string_view SAVE_ITEMS_INFO_IN_LOG = "SaveItemsInfoInLog";
    // Means notifications of the device, not the names in this struct.
    static constexpr std::string_view CREATE_GAME_NOTIFICATIONS = "createGameNotifications";
    static constexpr std::string_view CHECK_SUPPORT_REWARD = "checkSupportCommand";
};

/// Scene events without a body; story dialogs are bound to them by name in their settings.
struct EventNotifications {
    // The texts below are also written in the settings of the story dialogs. A constant can be
    // renamed freely, but a changed text has to change there as well, or the dialog bound to it no
    // longer matches, and no compiler tells.
    static constexpr std::string_view SESSION_START = "sessionStartEvent";
    static constexpr std::string_view LOBBY_START = "lobbyStartEvent";
    // Lobby and planet are two events here, while OPEN_PLANET above has "OpenLobby" as its text;
    // do not carry that equality over.
    static constexpr std::string_view PLANET_START = "planetStartEvent";
    static constexpr std::string_view MAP_START = "mapStartEvent";
    static constexpr std::string_view RAVEN_FLY_START = "ravenFlyStartEvent";
    static constexpr std::string_view RAVEN_FLY_FINISH = "ravenFlyFinishEvent";
    static constexpr std::string_view KESSU_FLY_START = "kessuFlyStartEvent";
    static constexpr std::string_view KESSU_FLY_FINISH = "kessuFlyFinishEvent";
    static constexpr std::string_view IN_GAME_START = "ingameStartEvent";
    // Not the same as TUCAN_REWARD_GOT: that one has the text "TucanRewardGot", so sending either
    // does not stand for the other.
    static constexpr std::string_view TUCAN_REWARD_RECEIVED = "tucanRewardReceivedEvent";
};

}  // namespace game
