/*
 * Keeps the rating event on show: the list of player and bots, the prize panel, the time and the
 * result. updateData() takes the server's blocks into the saved EventState, and showCounted() and
 * showPanel() rebuild the list and the panel from it. addProgress() counts points while the event
 * runs and leaves their reporting to EventReporter. tick() asks for the result after the time is
 * up. A result not yet taken, or an ended event still without one, holds a newer event in waiting_
 * until clearDatas() lets it in.
 */
#include "game/dataBase/events/events_data.h"

#include <algorithm>
#include <utility>

#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/events/event_reporter.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/lookup.h"
#include "platform/core/clock.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Clock;
using platform::Value;
using tarvex::log;
using Stage = EventState::Stage;

namespace {

/// Registered while the event's time runs, and for one tick more.
struct EventsDataTicker final : SecondTicker {
    using SecondTicker::SecondTicker;
};

struct UpdateEventsDataCommand final : UpdateCommand<EventsDataProxy> {
    std::string wrongBodyMessage() const override {
        return "В теле оповещения для UpdateEventsDataCommand ожидался объект UpdateDataVO.";
    }
};

EventState event() { return OfflineProxy::get().event(); }

}  // namespace

EventsDataProxy::EventsDataProxy() = default;
EventsDataProxy::~EventsDataProxy() = default;

void EventsDataProxy::onRegister() {
    reporter_ = platform::make<EventReporter>(*this);
    onTransfer<UpdateEventsDataCommand>();
    on<SendEventDataProgressCommand>(SEND_EVENT_DATA_PROGRESS);
    on<SendEventFinishCommand>(SEND_EVENT_FINISH);
    on<CacheGetEventInfoCommand>(CACHE_GET_EVENT_INFO);
    on<SendEventUpdateBotsCommand>(SEND_EVENT_UPDATE_BOTS_INFO);
    EventDataInfo::iProxy = {this, &EventsDataProxy::addProgress};
}

void EventsDataProxy::dispose() {
    if (reporter_) reporter_->dispose();
    DataProxy::dispose();
}

std::string EventsDataProxy::eventType() const { return result_ ? result_->type : event().type(); }
std::string EventsDataProxy::character() const { return result_ ? result_->character : event().character(); }
int EventsDataProxy::activeTime() const { return event().seconds(Clock::epochMs()); }

bool EventsDataProxy::isUnlocked() const {
    return reachedLevelOrder() > model().get<DailyQuestsProxy>()->activationLevel();
}

// ---- What the server says ----

void EventsDataProxy::updateData(const Value& data) {
    if (data.has("UpdateCollected")) {
        event().setCollected(data["UpdateCollected"]);
        showPanel();
    }
    for (const char* key : {"UpdateSnowflakeData", "UpdateEventsData"}) {
        int score = 0;
        if (!readCount(data, key, score) || !isShown()) continue;
        event().confirm(score);
        showCounted();
    }
    // The result is read before the event: a new event in the same data then finds result_ set and
    // waits, instead of taking the old one's place.
    if (data["EventRatingReward"].isObject()) readResult(data["EventRatingReward"]);
    if (data["EventsData"].isObject()) offerEvent(data["EventsData"]);
    if (data["EventsDataCache"].isObject()) offerCachedEvent(data["EventsDataCache"]);
    if (data["ProgressSnowflakeData"].isObject()) {
        event().setPanel(data["ProgressSnowflakeData"]);
        showPanel();
        OfflineProxy::get().save();
    }
    if (data.has("UpdateBots") && isShown()) {
        event().updateRivals(data["UpdateBots"]);
        showCounted();
    }
}

void EventsDataProxy::readResult(const Value& block) {
    EventResult result{eventType(), character(), block.integer("place"), readRewards(block["reward"])};
    if (result.place <= 0) return;  // there is none
    readKey(block, "type", result.type);
    readKey(block, "cha", result.character);
    if (!EventsDataAliases::isType(result.type))
        return log::warning("The result of an event of the unknown type \"", result.type, "\" is not shown.");
    if (!event().awaitsResultOf(result.type, Clock::epochMs()))
        return log::info("The result of the event \"", result.type, "\" has come before.");
    result_ = std::move(result);
    event().win(block["reward"]);
    OfflineProxy::get().save();
}

void EventsDataProxy::onNoResult() {
    hasNoResult_ = true;
    if (waiting_.isObject()) return clearDatas();  // it has won nothing: the server has gone on
    reporter_->fetchEvent();
}

/// Who asked for this block has not said who he is: its score is not his.
void EventsDataProxy::offerCachedEvent(Value block) {
    if (event().isSame(block)) block.erase("score");
    offerEvent(block);
}

void EventsDataProxy::offerEvent(const Value& block) {
    if (!block.has("type")) return;  // there is none
    const std::string type = block.text("type");
    if (!EventsDataAliases::isType(type))
        return log::warning("An event of the unknown type \"", type, "\" is not shown.");
    const std::int64_t now = Clock::epochMs();
    // Also without points here: the prize may be for another device's, and its answer have got lost.
    const bool formerMayHaveWon =
        !event().isSame(block) && event().stage(now) == Stage::over && !hasNoResult_;
    // With no result on show, a block of the same event is taken at once, and so is another event
    // while the old one is not over.
    if (!result_ && !formerMayHaveWon) return takeEvent(block);

    waiting_ = block;
    waitingSinceMs_ = now;
    // If the list is still empty, showing the old event starts its ticker, which asks for the
    // result that is due.
    if (!result_ && !isShown()) showEvent();
}

void EventsDataProxy::takeEvent(const Value& block) {
    const bool isAnother = !event().isSame(block);
    event().take(block, Clock::epochMs());
    // A new event, or the same one running again, may be asked for its result once more.
    if (isAnother || activeTime() > 0) hasNoResult_ = false;
    showEvent();
}

void EventsDataProxy::clearDatas() {
    // Read before result_ is cleared, since eventType() prefers the result's type to the event's.
    const std::string type = eventType();
    event().close(type);
    OfflineProxy::get().save();
    view().del<EventsDataTicker>();
    top_.clear();
    panel_.reset();
    result_.reset();
    hasNoResult_ = false;
    oldUserPlace_ = -1;

    Value next = std::exchange(waiting_, {});
    if (!next.isObject() || event().isTaken(next)) return reporter_->fetchEvent();
    // "end" holds the seconds that were left when the block came. If it said 600 and has waited
    // for 90 seconds, 510 are passed on.
    next.set("end", next.number("end") - static_cast<double>((Clock::epochMs() - waitingSinceMs_) / 1000));
    takeEvent(next);
}

// ---- The list ----

void EventsDataProxy::showEvent() {
    showCounted();
    showPanel();
    // If the event is already over, this is 0, and the first tick goes straight to the end branch.
    secondsAtLastTick_ = activeTime();
    startTicker<EventsDataTicker>({this, &EventsDataProxy::tick});
}

/// To pass a bot the player must have more than it.
void EventsDataProxy::showCounted() {
    const Value& config = model().get<tarvex::AppProxy>()->getTypeConfig("bots");
    const std::string host = event().character();
    const auto& names = config[config.has(host) ? host : EventsDataAliases::CHA_SPECIAL].items();
    top_.clear();
    for (const Value& entry : event().rivals().items()) {
        EventBotVO bot{entry.integer("i"), entry.number("s"), 0, {}};
        // Id 0 marks the player's own row, so no bot may carry it.
        if (bot.botId < 1) continue;
        // Ids count from 1, so bot 1 has names[0]. A bot beyond the end of the list keeps an empty
        // name.
        if (bot.botId <= std::ssize(names))
            bot.botName = names[static_cast<std::size_t>(bot.botId - 1)].asText();
        top_.push_back(std::move(bot));
    }
    top_.push_back({0, static_cast<double>(event().score()), 0, model().get<PlayerProxy>()->firstName()});
    // Scores are negated for a descending order, and false sorts before true: with a bot and the
    // player both at 120, the bot stands ahead. Bots with equal scores keep the order of rivals().
    std::ranges::stable_sort(top_, {},
                             [](const EventBotVO& row) { return std::pair(-row.botScore, row.isPlayer()); });
    int place = 0;
    for (EventBotVO& row : top_) row.botPlace = ++place;
    OfflineProxy::get().save();
}

const EventBotVO& EventsDataProxy::userData() const {
    static const EventBotVO nobody;
    const EventBotVO* const player = findBy(top_, &EventBotVO::botId, 0);
    return player ? *player : nobody;
}

// The first call only stores the place. After a 7, a 5 returns true and is kept; a later 6 returns
// false and leaves the 5, so coming back to 5 is no news.
bool EventsDataProxy::placeBigger() {
    const int place = userData().botPlace;
    const bool better = oldUserPlace_ > place;
    if (better || oldUserPlace_ < 0) oldUserPlace_ = place;
    return better;
}

// ---- Points ----

void EventsDataProxy::addProgress(std::string_view typeAlias, int value) {
    if (typeAlias != eventType() || !isActive()) return;
    // Counted at once, so the points are there even if the command puts off the report during a
    // level.
    event().count(value);
    send(SEND_EVENT_DATA_PROGRESS);
}

void EventsDataProxy::checkProgress() {
    if (isActive() && event().unreported() > 0) send(SEND_EVENT_DATA_PROGRESS, {}, FORCE);
}

// ---- The progress panel ----

void EventsDataProxy::showPanel() {
    panel_.reset();
    const Value& block = event().panel();
    if (!block.isObject()) return;
    panel_.emplace();
    for (const Value& section : block["template"]["sections"].items()) {
        // A section is taken when "collected" holds its count: with 10 and 50 in it, the section
        // of 100 is still open.
        panel_->sections.push_back({section.integer("count"),
                                    contains(block["collected"].items(), Value(section.integer("count"))),
                                    readRewards(section["rewards"])});
    }
}

const AddonEventVO* EventsDataProxy::prizeToTake() const {
    if (!panel_) return nullptr;
    for (const AddonEventVO& section : panel_->sections) {
        // With the section of 10 taken and those of 50 and 100 open, a score of 60 gives the one
        // of 50.
        if (!section.taked && section.count <= userData().botScore) return &section;
    }
    return nullptr;
}

// ---- Time ----

bool EventsDataProxy::canGetReward() const {
    return !result_ && event().stage(Clock::epochMs()) == Stage::over;
}

void EventsDataProxy::tick() {
    event().catchUp(Clock::epochMs());
    // The exchange returns the seconds of the tick before, so the end comes one tick after 0 is
    // first seen: going from 1 to 0 only stores the 0, and the next tick finishes.
    if (std::exchange(secondsAtLastTick_, activeTime()) == 0) {
        view().del<EventsDataTicker>();
        // Also when its prize was taken before: the server tells of it until it is asked.
        if (!result_ && !hasNoResult_) send(SEND_EVENT_FINISH);
        return;
    }
    // With a tick each second and the counter at 0, counting starts at 3659 seconds left: the bots
    // are asked for at 3060, 2460, 1860, 1260 and 660, and not in the last 600.
    if (activeTime() <= EVENT_UPDATE_BOTS_INFO_TRY_TIME || activeTime() >= EVENT_UPDATE_BOTS_INFO_ALL_TIME)
        return;
    if (++botsInfoCounter_ < EVENT_UPDATE_BOTS_INFO_TRY_TIME) return;
    botsInfoCounter_ = 0;
    send(SEND_EVENT_UPDATE_BOTS_INFO);
}

}  // namespace game
