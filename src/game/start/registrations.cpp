#include "game/start/registrations.h"

#include "game/analytics/analytics_proxy.h"
#include "game/controller/app_lifecycle.h"
#include "game/controller/buy_lives.h"
#include "game/controller/episode_unlock.h"
#include "game/controller/friends/leaderboards.h"
#include "game/controller/friends/message_commands.h"
#include "game/controller/level/buy_out_bubbles.h"
#include "game/controller/level/leave_level.h"
#include "game/controller/level/level_complete.h"
#include "game/controller/level/prepare_level.h"
#include "game/controller/level/start_level.h"
#include "game/controller/level/tool_link.h"
#include "game/controller/quest_claims.h"
#include "game/controller/server_sync.h"
#include "game/controller/session.h"
#include "game/controller/shop/buy_booster.h"
#include "game/controller/shop/page_purchase.h"
#include "game/controller/shop/store_purchase.h"
#include "game/controller/support_reward.h"
#include "game/controller/unlock_moon.h"
#include "game/dataBase/advertising/advertising.h"
#include "game/dataBase/balloons/balloons.h"
#include "game/dataBase/bonusLevel/bonus_level.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/boosters/use_booster.h"
#include "game/dataBase/chests/chests.h"
#include "game/dataBase/chicks/chicks.h"
#include "game/dataBase/common/common_configs.h"
#include "game/dataBase/common/user_control.h"
#include "game/dataBase/dailyBonus/daily_bonus.h"
#include "game/dataBase/dialogs/dialogs.h"
#include "game/dataBase/discount/discount.h"
#include "game/dataBase/drive_data.h"
#include "game/dataBase/events/events_data.h"
#include "game/dataBase/fortune/fortune.h"
#include "game/dataBase/friends/friends.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/gates/puzzle_data.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/invited/invited.h"
#include "game/dataBase/maintenance/maintenance.h"
#include "game/dataBase/map/map_proxy.h"
#include "game/dataBase/metaGame/meta_game.h"
#include "game/dataBase/moon/moon_proxy.h"
#include "game/dataBase/moon/moon_unlock.h"
#include "game/dataBase/offers/offers.h"
#include "game/dataBase/options/local_options_proxy.h"
#include "game/dataBase/planet/planet_proxy.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/dataBase/quests/day_quests.h"
#include "game/dataBase/quests/global_quest.h"
#include "game/dataBase/rewards/rewards.h"
#include "game/dataBase/shop/shop.h"
#include "game/dataBase/tucan/tucan.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/dataBase/viralQuest/viral_quest.h"
#include "game/filelog/file_logs.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/http_proxy.h"
#include "game/httpProtocol/request.h"
#include "game/mechanics/colors_monitor.h"
#include "game/notifications/planing_notif_command.h"
#include "game/paymentValidation/payment_validation.h"
#include "game/remarketing/remarketing.h"
#include "game/shutdown/shutdown_timer_proxy.h"
#include "game/social/mobile/social_login.h"
#include "game/social/social_commands.h"
#include "game/social/web/web_start.h"
#include "game/start/reload_game.h"
#include "game/views/dialogs/story_dialog.h"
#include "game/views/escape_key.h"
#include "game/views/full_screen.h"
#include "game/views/hurry.h"
#include "game/views/lobby/lobby_gui.h"
#include "game/views/map/map_screen.h"
#include "game/views/map/open_map_command.h"
#include "game/views/moon/moon_screen.h"
#include "game/views/offers/offers_content.h"
#include "game/views/planet/planet_screen.h"
#include "game/views/splash_screen.h"
#include "game/views/tutorial/comics_screen.h"
#include "game/views/tutorial/tutorial_window.h"
#include "game/views/unions.h"
#include "game/views/windows/connection/connection_windows.h"
#include "game/views/windows/gates/piece_flight.h"
#include "game/views/windows/gates/puzzle_picture.h"
#include "game/views/windows/news/news_window.h"
#include "platform/services/services.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/render/stage_render_mediator.h"
#include "tarvex/framework/windows/windows_manager.h"

namespace game {

using platform::classOf;
using tarvex::BaseNotifications;
using tarvex::RenderNotifications;
using Names = GameNotifications;

/// Data: `anew` with each reload, or `once` in a run. They read every client state in this order, so the
/// later ones may ask the earlier ones.
const std::vector<Registrations::ProxyRow>& Registrations::proxies() {
    static const std::vector<ProxyRow> rows{
        once<CommonConfigsProxy>(),         // server and social settings
        anew<PlayerProxy>(),                // profile, wallet and session key
        anew<ProgressProxy>(),              // worlds, episodes and levels
        anew<FriendsProxy>(),               // friends and their results
        anew<BoostersProxy>(),              // the boosters and their stock
        anew<MessagesProxy>(),              // their gifts and requests
        anew<ShopProxy>(),                  // every price list
        anew<RewardsProxy>(),               // the catalogue of rewards
        anew<HeartsProxy>(),                // lives
        anew<EpisodesProxy>(),              // the gate before the next episode
        anew<CurrentLevelProxy>(),          // the level being prepared or played
        anew<OffersProxy>(),                // bundles for a limited time
        once<HTTPProxy>(),                  // the road to the game's server
        anew<tarvex::LocalizationProxy>(),  // the texts
        anew<MapProxy>(),                   // the maps, and where the hero stands
        anew<PuzzleProxy>(),                // the gates' pictures
        anew<TutorialProxy>(),              // the lessons, and which are done
        anew<PuzzleDataProxy>(),            // the pieces of the gates' pictures
        anew<LocalOptionsProxy>(),          // saved language and volumes
        anew<PlanetProxy>(),                // the continent in front, and the lands that have woken up
        anew<CommonProxy>(),                // the switch of the player's input
        anew<AnalyticsProxy>(),             // reports of how the game is played
        anew<DailyBonusProxy>(),            // a gift a day
        anew<QuestProxy>(),                 // the day quests
        anew<MetaGameProxy>(),              // the repairs
        anew<InvitedProxy>(),               // those who have followed an invitation
        anew<ViralQuestProxy>(),            // the quest that spreads the word
        anew<ChestProxy>(),                 // the chests of the episodes
        anew<TucanProxy>(),                 // the toucans' gifts
        anew<DialogsProxy>(),               // the story, and the small talk on the map
        anew<FortuneProxy>(),               // the wheel of fortune
        anew<ChicksProxy>(),                // caged chicks, and the pack of feathers
        anew<BonusLevelProxy>(),            // the levels beside the way
        anew<MoonMediatorProxy>(),          // the moon, and where the hero stands there
        anew<MoonUnlockProxy>(),            // the locks of its episodes
        anew<NewsProxy>(),                  // what is announced
        anew<TehWorksProxy>(),              // announced maintenance
        anew<BalloonsProxy>(),              // the lives of the moon
        anew<GlobalQuestProxy>(),           // the quests of the continents
        anew<RemarketingProxy>(),           // banners of other games
        anew<DiscountProxy>(),              // the bank's discount
        anew<GameScenarioProxy>(),          // the server's colour scenario
        anew<DailyQuestsProxy>(),           // the characters' tasks
        anew<AdvertisingProxy>(),           // rewarded videos
        anew<EventsDataProxy>(),            // the rating event
        once<MergeTimerProxy>(),            // until the next push
        once<ShutdownTimerProxy>(),         // time in the background
        once<FullLocalLogProxy>(),          // the log of this run
        once<FullSupportLogProxy>(),        // the records for the support
        once<PaymentValidationProxy>(),     // purchases that wait for the server
    };
    return rows;
}

/// Services that listen from the start on.
const Registrations::Classes& Registrations::mediators() {
    static const Classes rows{
        &classOf<tarvex::WindowsManager>(),  &classOf<UnitedGroupsMediator>(),
        &classOf<LocalConnectionMediator>(), &classOf<OffersContentMediator>(),
        &classOf<HurryMediator>(),           &classOf<EscapeKeyMediator>(),
        &classOf<SavingWatchMediator>(),     &classOf<SessionWatchMediator>(),
    };
    return rows;
}

const std::vector<Registrations::CommandRow>& Registrations::commands() {
    static const std::vector<CommandRow> rows{
        on<RequestRouterCommand>(HTTPNotifications::REQUEST),
        on<OpenMapCommand>(Names::OPEN_MAP),
        on<OpenMoonCommand>(Names::OPEN_MOON),
        on<PrepareLevelCommand>(Names::PREPARE_LEVEL),
        on<UseBoosterInfoCommand>(Names::START_LEVEL),
        on<StartLevelCommand>(Names::START_LEVEL),
        on<LevelCompleteCommand>(Names::LEVEL_COMPLETE),
        on<ResetGameRoomCommand>(Names::RESET_GAME_ROOM),
        on<OpenPlanetCommand>(Names::OPEN_PLANET),
        on<BuyItemCommand>(Names::BUY_ITEM),
        on<UseBoosterInfoCommand>(Names::USE_BOOSTER),
        on<UseBoosterCommand>(Names::USE_BOOSTER),
        on<BuyLifeCommand>(Names::BUY_LIFE),
        on<BuyBalloonCommand>(Names::BUY_BALLOONS),
        on<BuyOutBubblesCommand>(Names::BUY_OUT_BUBBLES),
        on<SendMetaQuestDoneCommand>(Names::SEND_META_QUEST_DONE),
        on<SendGlobalQuestDoneCommand>(Names::SEND_GLOBAL_QUEST_DONE),
        on<RequestEpisodeFriendsCommand>(Names::REQUEST_EPISODE_FRIENDS),
        on<RequestMoonFriendsCommand>(Names::REQUEST_MOON_FRIENDS),
        on<EpisodeUnlockCommand>(Names::UNLOCK_EPISODE),
        on<DriveDataCommand>(Names::DRIVE_DATA),
        on<OnSceneResizeCommand>(RenderNotifications::VIEW_PORT_RESIZED),
        on<UnlockMoonEpisodeCommand>(Names::UNLOCK_MOON_WAY),
        on<PlaningNotifCommand>(Names::CREATE_GAME_NOTIFICATIONS),
        on<AppActivationCommand>(BaseNotifications::APP_ACTIVATED),
        on<AppDeactivationCommand>(BaseNotifications::APP_DEACTIVATED),
        on<tarvex::ContextRestoreCommand>(BaseNotifications::CONTEXT3D_CREATE),
        on<ReloadGameCommand>(Names::RELOAD_GAME),
        on<LoginFBCommand>(Names::LOGIN_FB_AND_RELOAD),
        on<LogoutFBCommand>(Names::LOGOUT_FB_AND_RELOAD),
        on<AuthMobileCommand>(Names::AUTH),
        on<SendOfflineDataCommand>(Names::SEND_OFFLINE_PROGRESS),
        on<MergeProgressCommand>(Names::MERGE_PROGRESS),
        on<SupportRewardCommand>(Names::CHECK_SUPPORT_REWARD),
        on<BuyBoosterCommand>(Names::BUY_BOOSTER),
        on<BindNewFbidCommand>(BaseNotifications::BIND_FB_ID),
        on<AcceptMessageCommand>(Names::ACCEPT_MESSAGE),
        on<RemoveMessageCommand>(Names::REMOVE_MESSAGE),
        on<SendMessageCommand>(Names::SEND_MESSAGE),
        on<TryShowTutorialCommand>(Names::TRY_SHOW_TUTORIAL),
    };
    return rows;
}

/// Money and friends come through the device's store and network …
const std::vector<Registrations::CommandRow>& Registrations::deviceCommands() {
    static const std::vector<CommandRow> rows{
        on<BuyBankItemMobileCommand>(Names::BUY_BANK_ITEM),
        on<MobilePaymentCommand>(PaymentParams::SEND_PAYMENT),
        on<InitFBUserDataCommand>(SocialCommands::INIT_SOCIAL_MOB_API),
    };
    return rows;
}

/// … or through the page that hosts the game, whose start brings the handler of "SEND_PAYMENT".
const std::vector<Registrations::CommandRow>& Registrations::pageCommands() {
    static const std::vector<CommandRow> rows{
        on<BuyBankItemCommand>(Names::BUY_BANK_ITEM),
        on<InitSocialAPICommand>(SocialCommands::INIT_SOCIAL_API),
    };
    return rows;
}

/// Screens, in the order in which a reload ends them. The news go first, since they watch the screens; all
/// windows go with their manager, the panels of a level with its room, and the tickers with their proxies.
const Registrations::Classes& Registrations::endedByReload() {
    // clang-format off
    static const Classes rows{
        &classOf<NewsManager>(),
        &classOf<PlanetMediator>(),
        &classOf<MapMediator>(),
        &classOf<LobbyGUI>(),
        &classOf<MoonMediator>(),
        &classOf<FullScreenMediator>(),
        &classOf<PuzzleRelocationMediator>(),
        &classOf<DialogMediator>(),
        &classOf<TutorialComicsMediator>(),
        &classOf<SplashScreenMediator>(),
        &classOf<OffersContentMediator>(),
        &classOf<tarvex::WindowsManager>(),
    };
    // clang-format on
    return rows;
}

/// One part that fails (on damaged settings) leaves the others their start.
void Registrations::fill() {
    auto& facade = platform::Facade::instance();
    const auto add = [](auto& registry, const platform::Class& type) {
        using Part = std::remove_reference_t<decltype(*registry.get(type))>;
        if (registry.get(type)) return;
        platform::guarded(type.name, [&] { registry.reg(platform::refCast<Part>(type.create())); });
    };
    for (const ProxyRow& row : proxies()) add(facade.model, row.type);
    for (const platform::Class* type : mediators()) add(facade.view, *type);
    for (const CommandRow& row : commands()) facade.control.reg(row.notification, row.type);
    for (const CommandRow& row : platform::Services::instance().page ? pageCommands() : deviceCommands())
        facade.control.reg(row.notification, row.type);
}

void Registrations::clearForReload() {
    auto& facade = platform::Facade::instance();
    for (const platform::Class* type : endedByReload()) facade.view.del(*type);
    for (const ProxyRow& row : proxies()) {
        if (!row.survivesReload) facade.model.del(row.type);
    }
}

}  // namespace game
