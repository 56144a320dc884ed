/*
 * Decides after the login where the player goes on, and queues the windows that greet him.
 * `openFirstScreen` brings the data up to date and then takes one of four ways: an author's level,
 * the first level, the planet or the map. The last two end in `screens::greet`, which puts itself
 * off while a level is starting or on the screen. The first level queues a shorter set of windows,
 * and an author's level none from here.
 */
#include "game/start/first_screen.h"

#include "game/analytics/attribution.h"
#include "game/controller/level/direct_start.h"
#include "game/controller/open_screen_vo.h"
#include "game/dataBase/chicks/chicks.h"
#include "game/dataBase/events/events_data.h"
#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/invited/invited.h"
#include "game/dataBase/offers/offers.h"
#include "game/dataBase/planet/planet_proxy.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/dataBase/quests/quest.h"
#include "game/dataBase/quests/quest_task_alias.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/event_state.h"
#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/translation.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/views/prizes.h"
#include "game/views/tutorial/free_stage.h"
#include "game/views/widgets/product_icon.h"
#include "game/views/windows/connection/connection_windows.h"
#include "game/views/windows/dailyBonus/daily_bonus_window.h"
#include "game/views/windows/events/events_window.h"
#include "game/views/windows/inviteFriends/invite_window.h"
#include "game/views/windows/messages/messages_window.h"
#include "game/views/windows/rewards/reward_windows.h"
#include "game/views/windows/settings/consent_window.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::make;
using platform::Value;

namespace {

PlanetProxy& planet() { return proxy<PlanetProxy>(); }

/// Where the world has grown behind the last level that he has won, the player goes on, and sees the new land
/// wake up. It also helps whoever was left on the threshold of an episode as its gate opened.
void goOnBehindLastWin(WorldProxy& world) {
    // `openFirstScreen` has thrown already if there is no unlocked level, so the pointer may be
    // followed without a test.
    const LevelData& last = *world.lastUnlockedLevel();
    const LevelData* const next = last.next();
    // Nothing opens when there is no level behind, when the last one is not won yet, or while a
    // gate is locked. If level 40 is the last unlocked and is won, and level 41 now exists, 41 is
    // opened.
    if (!next || !last.isPassed() || proxy<EpisodesProxy>().isLock()) return;

    tarvex::log::warning("Special place for unlock!");
    OfflineProxy& state = OfflineProxy::get();
    state.openLevel(next->order());
    state.save();
    // Read after `openLevel`, so that it is the episode as it stands with the new level open. The
    // translated data then carries the same change to the proxies.
    world.targetEpisode = state.curentWorldEpisode;
    Value opened;
    translateOpenLevel(next->alias(), opened);
    transferData(opened);
}

void askForEvent() {
    // The connection is tested first: offline, `markTold` is not called at all, so the event is
    // not marked as told without a request.
    if (ConnectionObserver::isOnline() && OfflineProxy::get().event().markTold())
        send(EventsDataProxy::CACHE_GET_EVENT_INFO);
}

/// He finds himself at the very beginning, and is to know why.
void tellOfLostState() {
    using Window = NotSavedMediator;
    if (proxy<tarvex::LocalDataProxy>().takeLoss()) openWindow<Window>(Window::Trouble::reading);
}

void askForConsent() {
    // The window depends on the saved flag, but the privacy request below goes out either way.
    if (!OfflineProxy::get().privacyConsentShowed) openWindow<InfoWindowMediator>();
    AttributionManager::sendPrivacyRequest();
}

/// The login has paid the coins; a letter tells for whom.
void announceInvitedFriends() {
    const auto& ids = proxy<InvitedProxy>().invUsers();
    if (ids.empty()) return;
    // The quest grows by the number of friends in one step, while each friend gets a letter of his
    // own: two ids add 2 to the quest and two entries to the list.
    Quest::add(QuestTaskAlias::INVITE_FRIEND, static_cast<int>(ids.size()));
    Value letters;
    for (const std::string& id : ids) {
        letters.edit("messagesData")
            .edit("list")
            .push(Value::object({{"type", SrvAcceptMessageType::ACCEPT_REWARD}, {"friendID", id}}));
    }
    send(GameNotifications::DATA_TRANSFER, make<UpdateDataVO>(letters));
}

void thankForConnecting() {
    if (!proxy<PlayerProxy>().isFBRewardRecived()) return;
    const int count = coinsForConnecting(OfflineProxy::get());
    // Only the picture comes from these five coins. The text and the prize use `count`, so the
    // icon stays the same whatever the sum.
    const auto fewCoins = make<CoinsProduct>(5);
    openWindow<GoodJobMediator>(
        ProductIcon::getIconLink(fewCoins.get()), localized("product_fb_reward", {count}),
        localized("start_bonus_level_window_high_score"), make<Prizes>(Products{make<CoinsProduct>(count)}));
    send(Prizes::COUNTED);  // after a late login the lobby has them already
}

void greetOnBirthday() {
    if (proxy<PlayerProxy>().isBirthdayToday()) openWindow<HappyBirthdayMediator>();
}

}  // namespace

/// The windows manager shows them one at a time. After a late login, a level that he has chosen comes first.
void screens::greet() {
    // Nothing is queued yet in this case. When the stage rests, `greet` starts again from the top
    // and repeats the test, so another level opened meanwhile puts it off once more.
    if (levelStartIsOpen() || levelIsOnScreen()) return whenStageRests({&planet(), greet});
    askForConsent();
    announceInvitedFriends();
    thankForConnecting();
    send(GameNotifications::CHECK_SUPPORT_REWARD);
    DailyBonusMediator::openIfOffered();
    greetOnBirthday();
    if (!proxy<FriendsProxy>().generateFriendsListOutApp().empty()) openWindow<InviteFriendMediator>();
    MessagesMediator::openIfDue();
    if (proxy<EventsDataProxy>().finishEvent()) openWindow<EventsFinishWindowMediator>();
    screens::announceMaintenance();
    send(GameNotifications::VALIDATION_PAYMENT_INFO);
    // Set last, when the windows above have been asked for. While the greeting is put off, this
    // line has not been reached.
    planet().windowsReadyFlag = true;
}

void openFirstScreen(const platform::Ref<tarvex::Progress>& shown) {
    WorldProxy& world = proxy<ProgressProxy>().world();
    if (!world.lastUnlockedLevel()) throw platform::ThrowError("The login has brought no levels.");
    proxy<ChicksProxy>().checkOpenedChick();
    // This way leaves before the offers, the event, the quests and the greeting.
    if (!authorsLevel().empty()) return startAuthorsLevel(shown);
    send(OffersProxy::GET_SMART_OFFERS);
    askForEvent();
    proxy<DailyQuestsProxy>().resume();
    goOnBehindLastWin(world);
    // Both conditions count: a player at level 1 without a heart cannot be sent into the level,
    // and goes on to the planet or the map like the others.
    if (reachedLevelOrder() == 1 && proxy<HeartsProxy>().count() > 0) {
        startFirstLevel(shown);
        planet().windowsReadyFlag = true;
        tellOfLostState();
        askForConsent();
        greetOnBirthday();
        send(GameNotifications::VALIDATION_PAYMENT_INFO);
        return;
    }
    if (PlanetProxy::isKnown()) {
        // Set before the notification, so that whoever handles it finds the continent chosen.
        planet().targetContinent = planet().heroEpisode()->continent();
        send(GameNotifications::OPEN_PLANET, make<OpenPlanetVO>(shown));
    } else {
        send(GameNotifications::OPEN_MAP, make<OpenMapVO>(shown));
    }
    screens::greet();
}

}  // namespace game
