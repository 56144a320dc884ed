#include "game/dataBase/events/events_data.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/events/event_reporter.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/events.h"
#include "game/lookup.h"
#include "platform/core/clock.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Clock;
using platform::Value;
using tarvex::log;

namespace {

/// Registered while the event's time runs, and for one tick more.
struct EventsDataTicker final : SecondTicker {
    using SecondTicker::SecondTicker;
};

/// In the copy of the event: the part of its "score" that the server knows of.
constexpr std::string_view confirmedKey = "confirmed";
constexpr std::string_view doubtKey = "inDoubt";
constexpr std::string_view noType = "empty";
constexpr std::string_view panelKey = RequestTakeSnowflakeOffline::PANEL;

struct UpdateEventsDataCommand final : UpdateCommand<EventsDataProxy> {};

OfflineProxy& saved() { return OfflineProxy::get(); }

bool isKnownType(std::string_view type) { return contains(EventsDataAliases::TYPES, type); }

/// The stored event is over, and may have earned a prize that the player has not got.
bool storedEventAwaitsResult() {
    OfflineProxy& state = saved();
    const std::string type = state.offlineEventData.text("type");
    if (!state.eventEnable || !isKnownType(type) || state.gotEventReward == type) return false;
    state.catchUp(Clock::epochMs());
    return state.eventTimeEndCount < 1 && state.offlineEventData.number("score") > 0;
}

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

// What the server says

void EventsDataProxy::updateData(const Value& data) {
    if (data.has("UpdateCollected")) markCollected(data["UpdateCollected"]);
    for (const char* key : {"UpdateSnowflakeData", "UpdateEventsData"}) {
        if (int score = 0; readCount(data, key, score)) confirm(score);
    }
    if (data["EventRatingReward"].isObject()) readResult(data["EventRatingReward"]);
    if (data["EventsData"].isObject()) offerEvent(data["EventsData"]);
    if (data["EventsDataCache"].isObject()) offerCachedEvent(data["EventsDataCache"]);
    if (data["ProgressSnowflakeData"].isObject()) readPanel(data["ProgressSnowflakeData"]);
    if (data.has("UpdateBots")) updateBots(data["UpdateBots"]);
}

void EventsDataProxy::readResult(const Value& block) {
    EventResult result{block.integer("place"), readRewards(block["reward"])};
    const std::string type = block.has("type") ? block.text("type") : type_;
    if (!isKnownType(type))
        return log::warning("The result of an event of the unknown type \"", type, "\" is not shown.");
    type_ = type;
    readKey(block, "cha", character_);
    result_ = std::move(result);
    saved().offlineEventReward = block["reward"].isList() ? block["reward"] : Value::list();
}

/// The server does not know the score of a player who is not connected: that of the device stays.
void EventsDataProxy::offerCachedEvent(Value block) {
    const Value& copy = saved().offlineEventData;
    if (saved().eventEnable && copy.has("score") && block["type"] == copy["type"]) {
        block.set(confirmedKey, block.integer("score"));
        block.set("score", copy["score"]);
    }
    offerEvent(block);
}

void EventsDataProxy::offerEvent(const Value& block) {
    if (!block.has("type")) return;  // the emptied copy of one that is done with
    if (!isKnownType(block.text("type")))
        return log::warning("An event of the unknown type \"", block.text("type"), "\" is not shown.");
    const bool isAnother = block["type"] != saved().offlineEventData["type"];
    if (!result_ && !(isAnother && storedEventAwaitsResult())) return takeEvent(block);

    waiting_ = block;
    waitingSinceMs_ = Clock::epochMs();
    if (type_.empty()) {
        Value former = saved().offlineEventData;
        former.set("end", 0);
        takeEvent(former);
    }
}

void EventsDataProxy::takeEvent(const Value& block) {
    const bool goesOn = type_ == block.text("type");
    type_ = block.text("type");
    readKey(block, "cha", character_);
    left_.set(block.integer("end"));
    const int score = std::max(block.integer("score"), 0);
    dirtyProgress_ = goesOn ? std::max(dirtyProgress_, score) : score;
    confirmed_ = std::max(block.integer(confirmedKey, score), 0);

    OfflineProxy& state = saved();
    const Value former = std::exchange(state.offlineEventData, block);
    state.eventEnable = true;
    state.eventTimeEndCount = left_.seconds();
    state.eventTimeStamp = Clock::epochMs();
    if (state.gotEventReward != type_) state.gotEventReward = noType;

    fillBots(block["top"]);
    if (const Value& panel = former[panelKey]; panel.isObject() && former["type"] == block["type"])
        readPanel(panel);
    showCounted();
    startTicker<EventsDataTicker>({this, &EventsDataProxy::tick});
}

void EventsDataProxy::clearDatas() {
    OfflineProxy& state = saved();
    state.gotEventReward = std::exchange(type_, {});
    state.eventTimeEndCount = 0;
    state.eventTimeStamp = 0;
    state.gotEventInfo = false;
    state.offlineEventData = Value::object();
    state.offlineEventReward = Value::list();
    state.save();

    view().del<EventsDataTicker>();
    character_.clear();
    left_.set(0);
    top_.assign(1, {});
    panel_.reset();
    result_.reset();
    dirtyProgress_ = confirmed_ = 0;
    oldUserPlace_ = -1;

    Value next = std::exchange(waiting_, {});
    if (!next.isObject() || next.text("type") == state.gotEventReward) return;
    next.set("end", next.number("end") - static_cast<double>((Clock::epochMs() - waitingSinceMs_) / 1000));
    takeEvent(next);
}

// The list

void EventsDataProxy::fillBots(const Value& top) {
    const Value& config = model().get<tarvex::AppProxy>()->getTypeConfig("bots");
    const auto& names = config[config.has(character_) ? character_ : EventsDataAliases::CHA_SPECIAL].items();
    top_.clear();
    for (const Value& entry : top.items()) {
        EventBotVO bot{entry.integer("i"), entry.number("s"), 0, {}};
        if (bot.botId < 1) continue;
        if (bot.botId <= std::ssize(names))
            bot.botName = names[static_cast<std::size_t>(bot.botId - 1)].asText();
        top_.push_back(std::move(bot));
    }
    top_.push_back({0, 0, 0, model().get<PlayerProxy>()->firstName()});
}

void EventsDataProxy::updateBots(const Value& scores) {
    for (const Value& entry : scores.items()) {
        const auto bot = std::ranges::find(top_, entry.integer("i"), &EventBotVO::botId);
        if (bot != top_.end() && !bot->isPlayer()) bot->botScore = entry.number("s");
    }
    sortBots();
    if (type_.empty()) return;
    Value top = Value::list();
    for (const EventBotVO& bot : top_) {
        if (!bot.isPlayer()) top.push(Value::object({{"i", bot.botId}, {"s", bot.botScore}}));
    }
    saved().offlineEventData.set("top", top);
}

/// To pass a bot the player must have more than it.
void EventsDataProxy::sortBots() {
    std::ranges::stable_sort(top_, {},
                             [](const EventBotVO& row) { return std::pair(-row.botScore, row.isPlayer()); });
    int place = 0;
    for (EventBotVO& row : top_) row.botPlace = ++place;
}

const EventBotVO& EventsDataProxy::userData() const {
    return *std::ranges::find(top_, 0, &EventBotVO::botId);
}

bool EventsDataProxy::placeBigger() {
    const int place = userData().botPlace;
    const bool better = oldUserPlace_ > place;
    if (better || oldUserPlace_ < 0) oldUserPlace_ = place;
    return better;
}

// Points

bool EventsDataProxy::isUnlocked() const {
    return reachedLevelOrder() > model().get<DailyQuestsProxy>()->activationLevel();
}

void EventsDataProxy::addProgress(std::string_view typeAlias, int value) {
    if (typeAlias != type_ || !isActive()) return;
    count(value);
    send(SEND_EVENT_DATA_PROGRESS);
}

void EventsDataProxy::checkProgress() {
    if (isActive() && unreported() > 0) send(SEND_EVENT_DATA_PROGRESS, {}, FORCE);
}

void EventsDataProxy::count(int points) {
    dirtyProgress_ += std::clamp(points, 0, std::numeric_limits<int>::max() - dirtyProgress_);
    saved().offlineEventData.set("score", dirtyProgress_);
}

void EventsDataProxy::confirm(int serverScore) {
    if (type_.empty()) return;
    confirmed_ = serverScore;
    dirtyProgress_ = std::max(dirtyProgress_, serverScore);
    showCounted();
}

void EventsDataProxy::showCounted() {
    std::ranges::find(top_, 0, &EventBotVO::botId)->botScore = dirtyProgress_;
    sortBots();
    saved().offlineEventData.set("score", dirtyProgress_);
    saved().offlineEventData.set(confirmedKey, confirmed_);
    saved().save();
}

int EventsDataProxy::unreported() const { return std::max(dirtyProgress_ - confirmed_, 0); }

bool EventsDataProxy::isInDoubt() const { return saved().offlineEventData.flag(doubtKey); }

void EventsDataProxy::setInDoubt(bool inDoubt) {
    saved().offlineEventData.set(doubtKey, inDoubt);
    saved().saveNow();
}

// The progress panel

/// The prizes are paid here, so the server may not know that one was taken.
void EventsDataProxy::readPanel(const Value& block) {
    Value collected = saved().offlineEventData[panelKey]["collected"];
    if (!collected.isList()) collected = Value::list();
    for (const Value& count : block["collected"].items()) {
        if (!contains(collected.items(), count)) collected.push(count);
    }
    saved().offlineEventData.set(panelKey, block);
    saved().offlineEventData.edit(panelKey).set("collected", collected);
    saved().save();

    panel_.emplace();
    for (const Value& section : block["template"]["sections"].items())
        panel_->sections.push_back({section.integer("count"), false, readRewards(section["rewards"])});
    markCollected(collected);
}

void EventsDataProxy::markCollected(const Value& thresholds) {
    if (!panel_) return;
    for (AddonEventVO& section : panel_->sections)
        section.taked = contains(thresholds.items(), Value(section.count));
}

const AddonEventVO* EventsDataProxy::prizeToTake() const {
    if (!panel_) return nullptr;
    for (const AddonEventVO& section : panel_->sections) {
        if (!section.taked && section.count <= userData().botScore) return &section;
    }
    return nullptr;
}

// Time

bool EventsDataProxy::canGetReward() const { return !type_.empty() && saved().gotEventReward != type_; }

void EventsDataProxy::tick() {
    if (!left_.running()) {
        view().del<EventsDataTicker>();
        if (canGetReward() && !result_) send(SEND_EVENT_FINISH);
        return;
    }
    left_.tick();
    if (activeTime() <= EVENT_UPDATE_BOTS_INFO_TRY_TIME || activeTime() >= EVENT_UPDATE_BOTS_INFO_ALL_TIME)
        return;
    if (++botsInfoCounter_ < EVENT_UPDATE_BOTS_INFO_TRY_TIME) return;
    botsInfoCounter_ = 0;
    send(SEND_EVENT_UPDATE_BOTS_INFO);
}

}  // namespace game
