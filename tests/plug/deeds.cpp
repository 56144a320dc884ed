/*
 * Plays single deeds of a player, such as winning, buying or claiming, and tells plug_ what each
 * may change in the player's goods. A deed is announced with begins before the tap or message that
 * sets it off, and confirmed with shows once its result can be seen; what is due earlier is
 * reported with owes. perform chooses a deed, and tryTo runs it and then clears the way back to
 * the map, where the goods held become the starting point for the next one. Bonuses and prizes
 * that turn up on the way are taken and announced like deeds.
 */
#include "plug/deeds.h"
#include "game/game_notifications.h"

#include <algorithm>
#include <stdexcept>

#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/common/user_control.h"
#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/events/events_data.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/messages/messages.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/dataBase/quests/quest.h"
#include "game/httpProtocol/requests/messages.h"
#include "game/paymentValidation/payment_validation.h"
#include "game/screens.h"
#include "game/views/map/map_screen.h"
#include "game/views/planet/planet_screen.h"
#include "game/views/splash_screen.h"
#include "game/views/windows/boosters/buy_booster_windows.h"
#include "game/views/windows/chests/chest_reward_window.h"
#include "game/views/windows/dailyBonus/daily_bonus_window.h"
#include "game/views/windows/events/events_window.h"
#include "game/views/windows/fortune/fortune_wheel.h"
#include "game/views/windows/fortune/fortune_window.h"
#include "game/views/windows/level/lost_windows.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/level/won_windows.h"
#include "game/views/windows/metaGame/meta_game_window.h"
#include "game/views/windows/rewards/reward_windows.h"
#include "game/views/windows/shop/purchase_result_windows.h"
#include "game/views/windows/tucan/tucan_reward_window.h"
#include "platform/app/timers.h"
#include "support/game_room.h"
#include "support/levels.h"
#include "support/wanderer.h"

using namespace game;
using platform::make;
using platform::Random;
using platform::Value;
using test::Goods;

namespace {

constexpr RoomInsides room;
constexpr int lastLevelBeforeTheGate = 39;
constexpr int enoughCoins = 50;
constexpr const char* finishedEpisodes[] = {"episode_1", "episode_2"};

// Counts whole days since the epoch in UTC. It goes into the names of things that are to be had
// once a day, so they differ from one day to the next.
std::string today() { return "day " + std::to_string(platform::Clock::epochMs() / 86'400'000); }

/// Looks where a picture would be drawn: right after a step, before what has arrived meanwhile is delivered.
void waitForPicture(Player& player, const std::function<bool()>& shows) {
    for (int steps = 0; steps < 20 * 60; ++steps) {
        player.application.step();
        if (shows()) return;
        platform::Background::finish();
    }
    // After 1200 steps without the picture the outcome is left to waitUntil, with no further time
    // to wait.
    player.waitUntil(shows, 0);
}

/// As in a real level, the end comes late in a step.
void endLevel(std::string_view type, int score) {
    // The callback runs after this function has returned, so it holds copies. The copied type is
    // still only a view: the text behind it has to outlive the call, as the constants passed here
    // do.
    platform::Timers::after(0, platform::Callback<>::unowned([=] {
                                platform::Facade::instance().send(GameNotifications::LEVEL_COMPLETE,
                                                                  make<LevelCompleteVO>(type, score));
                            }));
}

}  // namespace

Saved Deeds::firstState() {
    const auto also = [](LocalState& state) {
        state.isFBRewardRecived = true;
        // A first purchase is saved for the analytics' sake as well, which would hide a missing save.
        state.isFirstBuyMade = true;
    };
    return {
        .level = 27, .stars = 2, .lives = 3, .coins = 200, .feathers = 40, .also = also, .connected = true};
}

void Deeds::arrive() {
    // Purchases that are paid but not yet credited are counted in before the walk to the map,
    // because they may be handed out on the way. The walk ends by reporting what is really held.
    plug_.holds(held() + paidFor());
    returnToTheMap();
}

// Adds up the rewards of purchases that are known to the game or to the store but not yet
// credited. The same purchase can stand in both places; keyed by its order it counts once.
Goods Deeds::paidFor() const {
    std::map<std::string, std::string> items;  // by order
    for (const PendingPurchase& purchase : player_.proxy<PaymentValidationProxy>().directoryContent())
        items[purchase.record.orderId] = purchase.record.itemId;
    const Value store = platform::parseJson(player_.outside.file("store.json"));
    for (const auto& [item, record] : store["owned"].fields())
        items[platform::PurchaseRecord::from(record).orderId] = item;
    Goods goods;
    for (const auto& [order, item] : items) {
        // A credited order is already part of held() and would be counted twice.
        if (!player_.state().isCredited(order))
            goods = goods + Goods::promisedBy(player_.state().storeEntry(item)["rewards"]);
    }
    return goods;
}

// Names and the methods behind them. A method answers false if its deed is not to be had in the
// present state, and true after it has been announced, done and shown.
const std::vector<Deeds::Kind> Deeds::kinds{{"win", &Deeds::win},
                                            {"loss", &Deeds::lose},
                                            {"refill", &Deeds::refillLives},
                                            {"booster", &Deeds::buyBooster},
                                            {"store", &Deeds::buyInStore},
                                            {"wheel", &Deeds::spinTheWheel},
                                            {"chest", &Deeds::openChest},
                                            {"toucan", &Deeds::meetToucan},
                                            {"repair", &Deeds::repair},
                                            {"task", &Deeds::claimTask},
                                            {"gift", &Deeds::acceptGift}};

void Deeds::perform(std::string_view name) {
    if (name.empty()) {
        const int count = static_cast<int>(kinds.size());
        // Draws again until a deed succeeds. The loop comes to an end because buyInStore has no
        // condition and never answers false.
        while (!tryTo(kinds[static_cast<std::size_t>(Random::below(count))].first)) {
        }
    } else if (!tryTo(name)) {
        throw std::runtime_error("there is no " + std::string(name) + " to be had");
    }
}

bool Deeds::tryTo(std::string_view name) {
    const auto kind = std::ranges::find(kinds, name, &Kind::first);
    // An unknown name and a deed that cannot be had now give the same answer, which perform turns
    // into an exception if the name was asked for.
    if (kind == kinds.end() || !(this->*kind->second)()) return false;
    returnToTheMap();
    return true;
}

// Closes whatever lies over the map until it has stayed bare for three looks in a row. One look is
// not enough, since a window may open a moment later: bare, bare, window starts the count at 0
// again.
void Deeds::returnToTheMap() {
    const auto isBare = [&] {
        return player_.windows().empty() && player_.sees<MapMediator>() &&
               !player_.sees<SplashScreenMediator>() && CommonProxy::userControlEnable() &&
               !ceremonies().on();  // behind them more may come
    };
    // The window alone is not enough: the reward must still be unpaid. Once it is paid this turns
    // false, and the window is closed like others.
    const auto prizeComes = [&] {
        return player_.sees<EventsFinishWindowMediator>() && player_.state().offlineEventReward.size() > 0;
    };
    for (int calm = 0, tries = 0; calm < 3;) {
        // Single steps, so that an event's prize is noticed before its window has paid it out.
        // Otherwise up to thirty steps pass between two looks.
        for (int step = 0; step < 30 && !prizeComes(); ++step) player_.run(1);
        // The way out if the map never becomes bare: after 200 rounds waitUntil gets a last, short
        // chance to see it.
        if (++tries == 200) player_.waitUntil(isBare, 1);
        calm = isBare() ? calm + 1 : 0;
        // Asked before the general buttons, so that the bonus is announced with its worth and not
        // merely tapped away.
        if (player_.sees<DailyBonusMediator>() && player_.canTap("btnTake")) {
            takeDailyBonus();
        } else if (prizeComes()) {
            takeEventPrize();
        } else if (!player_.windows().empty()) {
            tapFirstOf(player_, {"btnContinue", "btnGet", "btnMC", "btnClose", "btnOk"});
        } else if (player_.sees<PlanetMediator>()) {
            tapFirstOf(player_, {"episode_3"});
        }
    }
    plug_.holds(held());
}

// The common course of deeds that one button completes: wait for the button, announce, tap, wait
// until the goods have changed, confirm. The worth holds gains as positive and costs as negative
// numbers, and once names something that may be had a single time.
void Deeds::take(const std::string& deed, std::string_view button, const Goods& worth,
                 const std::string& once) {
    player_.waitUntil([&] { return player_.canTap(button); });
    player_.wait(1);
    const Goods before = held();
    // Has to come before the tap, which may already change and save the goods.
    plug_.begins(deed, {worth}, once);
    player_.tap(button);
    // Waits only if there is a change to come: a worth of nothing would never show, and a tap may
    // have paid at once.
    if (worth != Goods() && held() == before) waitForPicture(player_, [&] { return held() != before; });
    plug_.shows(worth);
}

// ---- Playing ----

Goods Deeds::playAWhile(const std::string& level) {
    // Starting costs a life, or nothing while lives are unlimited. The stake is returned because a
    // win gives it back.
    const Goods stake{{"life", player_.state().unlimitLivesCount > 0 ? 0 : -1}};
    player_.facade.send(GameNotifications::PREPARE_LEVEL, make<PrepareLevelVO>(level));
    player_.waitFor<StartLevelMediator>();
    plug_.begins("level", {stake});
    player_.tap("btnPlay");
    waitForFirstShot(player_);
    // From the first shot on the life counts as spent, whatever becomes of the level.
    plug_.owes(stake);
    for (int shots = Random::below(3); shots > 0; --shots) {
        player_.tap(platform::Point{Random::between(100, 550), 500});
        player_.wait(1);
    }
    return stake;
}

bool Deeds::win() {
    const Goods before = held();
    if (before["life"] == 0) return false;
    const int open = before["open level"];
    // Two times out of three the open level is played, as long as it lies before the gate;
    // otherwise one of the ten before it. With 27 open that is 27 or one of 17 to 26.
    const bool leadsOn = open < lastLevelBeforeTheGate && Random::below(3) > 0;
    const std::string level = levelAlias(leadsOn ? open : open - 1 - Random::below(10));
    const Goods stake = playAWhile(level);

    // Read after the level has started, because the goals are those of the level in play.
    const GameRoomProxy& goals = room.counters();
    const int stars = 1 + Random::below(3);
    const int score = stars == 3   ? goals.goldScoreGoal
                      : stars == 2 ? goals.silverScoreGoal
                                   : goals.bronzeScoreGoal;
    // Only stars beyond the former best count, and each brings a feather: 3 after 2 gives one, 1
    // after 3 gives none.
    const int newStars = std::max(stars - before["stars of " + level], 0);
    // Subtracting the stake turns its -1 life into +1, the life that comes back with a win.
    // leadsOn counts as 1 and so moves the open level on by one.
    const Goods won = Goods{{"stars of " + level, newStars},
                            {"score of " + level, std::max(score - before["score of " + level], 0)},
                            {"feather", newStars},
                            {"open level", leadsOn}} -
                      stake;
    if (const auto& event = player_.proxy<EventsDataProxy>(); event.isActive())
        EventDataInfo::add(event.eventType(), 200);  // for a place that pays
    plug_.begins("win", {won});
    endLevel(LevelCompleteType::WIN, score);
    waitForPicture(player_, [&] { return player_.sees<LevelCompleteMediator>(); });
    plug_.shows(won);
    return true;
}

bool Deeds::lose() {
    if (player_.state().lives == 0) return false;
    playAWhile(player_.state().curentOpenLevelAlias);
    // Nothing more is to change: the life was already taken as the stake in playAWhile.
    plug_.begins("loss", {});
    endLevel(LevelCompleteType::FAIL, 0);
    waitForPicture(player_, [&] { return player_.sees<LevelFailedMediator>(); });
    plug_.shows({});
    return true;
}

// ---- Buying ----

bool Deeds::refillLives() {
    const LocalState& state = player_.state();
    // Kept as a number before the purchase, since state is a reference and follows the refill.
    const int missing = LocalState::LIVE_MAX_COUNT - state.lives;
    if (missing <= 0 || state.unlimitLivesCount > 0 || state.coins < enoughCoins) return false;
    player_.tap("btnAddLife");
    take("refill", "btnBuyFull",
         {{"life", missing}, {"coins", -rules()["game_config"]["lives"].integer("buyCost")}});
    return true;
}

bool Deeds::buyBooster() {
    if (player_.state().coins < enoughCoins) return false;
    const std::string frog(BoosterAlias::FROG);
    openWindow<BuyBoosterInGameMediator>(frog);
    player_.waitFor<BuyBoosterInGameMediator>();
    // Amount and price are read from the window itself, the amount without the sign in front of
    // it, so \"x3\" gives 3. Both are read before take begins to wait, which is why the window
    // must be open by now.
    take("booster", "panel.btn_1",
         {{frog, std::stoi(player_.text("panel.txt_1").substr(1))},
          {"coins", -std::stoi(player_.text("panel.btn_1"))}});
    return true;
}

bool Deeds::buyInStore() {
    const Goods pack = Goods::promisedBy(player_.state().storeEntry("zq_bank_group_1")["rewards"]);
    screens::openBank();
    player_.wait(1.5);
    // Emptied before the tap, so that the wait below ends with the sheet of this purchase and not
    // with an older one.
    player_.outside.sheets.clear();
    plug_.begins("store", {pack});
    player_.tap("lot_1.btnBuy");
    player_.waitUntil([&] { return !player_.outside.sheets.empty(); });
    // The pack is owed as soon as the sheet has appeared, before the window of success. That
    // window therefore adds nothing of its own below.
    plug_.owes(pack);
    waitForPicture(player_, [&] { return player_.sees<PurchaseSuccessMediator>(); });
    plug_.shows({});
    return true;
}

bool Deeds::spinTheWheel() {
    if (player_.state().coins < enoughCoins) return false;
    player_.tap("btnFortune");
    const FortuneMediator& window = player_.waitFor<FortuneMediator>();
    const bool forAVideo = !player_.visible("btnRoll");
    // A spin in stock is used first; without one the price is in coins, or 0 if the video button
    // stands in the place of the usual one.
    const Goods price = player_.state().fortunaSpins > 0
                            ? Goods{{"fortuna_spins", 1}}
                            : Goods{{"coins", forAVideo ? 0 : rules()["fortuna"].integer("spin_cost")}};
    // Where the wheel will stop is not known beforehand, so all sectors are announced as possible
    // results, each less the price: 100 coins for a spin of 30 make 70. Afterwards the sector at
    // the pointer tells which one it was.
    std::vector<Goods> sectors;
    for (const Value& slot : rules()["fortuna"]["slots"].items())
        sectors.push_back(Goods::promisedBy(slot["rewards"]) - price);
    plug_.begins("wheel", sectors);
    player_.tap(forAVideo ? "btnAd" : "btnRoll");
    waitForPicture(player_, [&] { return player_.sees<GoodJobMediator>(); });
    plug_.shows(sectors.at(static_cast<std::size_t>(window.wheel().sectorAtPointer())));
    return true;
}

// ---- Claiming ----

bool Deeds::openChest() {
    for (const std::string episode : finishedEpisodes) {
        // The mark is part of the goods that opening brings, so a chest that has been opened is
        // passed over the next time.
        if (held()["chest of " + episode] > 0) continue;
        const Value& chest = findEntry(rules()["episode_chests"]["episodes"], episode);
        openWindow<ChestRewardMediator>(episode);
        take("chest", "btnGet", Goods::promisedBy(chest["rewards"]) + Goods{{"chest of " + episode, 1}});
        return true;
    }
    return false;
}

bool Deeds::meetToucan() {
    for (const std::string episode : finishedEpisodes) {
        const Value& toucan = findEntry(rules()["tucan"]["levels"], episode, "episodeAlias");
        // The window is opened by the episode, but the mark bears the toucan's own alias.
        const std::string mark = "toucan of " + toucan.text("alias");
        if (held()[mark] > 0) continue;
        openWindow<TucanRewardMediator>(episode);
        take("toucan", "btnGet", Goods::promisedBy(toucan["rewards"]) + Goods{{mark, 1}});
        return true;
    }
    return false;
}

bool Deeds::repair() {
    constexpr std::size_t ruinsAnEpisode = 4;
    // Ruins are repaired in order, so the number of finished ones is the index of the next. Index
    // 5 is row_1 of the second episode, and from 8 on the finished episodes have none left.
    const std::size_t next = player_.state().metaQuests.size();
    const Value& ruin = rules()["meta"]["metas"].at(next);
    if (next / ruinsAnEpisode >= std::size(finishedEpisodes) ||
        player_.state().feather < ruin.integer("feather"))
        return false;
    openWindow<MetaGameMediator>(finishedEpisodes[next / ruinsAnEpisode]);
    take("repair", "row_" + std::to_string(next % ruinsAnEpisode) + ".btn",
         Goods::promisedBy(ruin["rewards"]) +
             Goods{{"repair of " + ruin.text("alias"), 1}, {"feather", -ruin.integer("feather")}});
    return true;
}

bool Deeds::claimTask() {
    const auto tasks = player_.proxy<DailyQuestsProxy>().sortedActualTascks();
    for (std::size_t i = 0; i < tasks.size(); ++i) {
        const DQTaskVO& task = *tasks[i];
        if (task.isPause()) continue;
        // Fulfils the whole goal at once. A task that is still not complete after this is passed
        // over.
        Quest::add(task.alias, task.goal);
        if (!task.isCompleted()) continue;
        player_.tap("btnQuest");
        // The rows of the window count from 1 and follow the sorted list.
        take("task", "task_" + std::to_string(i + 1) + ".btnTake", Goods::promisedBy(task.rewards),
             "task " + std::to_string(task.id));
        return true;
    }
    return false;
}

bool Deeds::acceptGift() {
    const auto gifts = player_.proxy<MessagesProxy>().generateItemsList(
        [](const MessageItem& letter) { return letter.type == SrvAcceptMessageType::ACCEPT_LIFE; });
    const int lives = player_.state().lives;
    if (gifts.empty()) return false;
    // Announced before the message is sent. Sender and day make up the name, so a gift from
    // somebody else or on another day is a different one.
    plug_.begins("gift", {Goods{{"life", 1}}}, "the gift of " + gifts.front()->userID + " on " + today());
    player_.facade.send(GameNotifications::ACCEPT_MESSAGE, gifts.front());
    // Compares with the number copied before the message, as the life arrives some steps later.
    waitForPicture(player_, [&] { return player_.state().lives != lives; });
    plug_.shows({{"life", 1}});
    return true;
}

void Deeds::takeDailyBonus() {
    const auto day = static_cast<std::size_t>(player_.state().dailyGift.value().day);
    // Days count from 1 and the list from 0: day 3 is paid by entry 2.
    take("daily bonus", "btnTake", Goods::promisedBy(rules()["daily"]["days"].at(day - 1)["rewards"]),
         "the bonus of " + today());
    // returnToTheMap looks again right after this and would otherwise find the same window.
    player_.waitUntilGone<DailyBonusMediator>();
}

/// Its window pays by itself, once it is open.
void Deeds::takeEventPrize() {
    const Value& prize = player_.state().offlineEventReward;
    // Worked out before the wait, because prize refers to the player's state and is empty once it
    // has been paid.
    const Goods worth = Goods::promisedBy(prize);
    plug_.begins("event", {worth}, "the event's prize of " + today());
    waitForPicture(player_, [&] { return prize.size() == 0; });
    plug_.shows(worth);
}
