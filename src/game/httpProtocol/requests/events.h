#pragma once

#include "game/httpProtocol/request.h"

// The requests of the rating event. The server keeps the score of a connected player; anybody else counts on
// his device, and names his score at the end.

namespace game {

/// The running event, for a player who is not connected.
struct RequestEventInfoCache final : HTTPRequestBase {
    static constexpr std::string_view NAME = "cacheEventInfo";
    static constexpr const char* ERATING = "erating";
    RequestEventInfoCache() : HTTPRequestBase(NAME) {}
    platform::Value packing(const platform::Value&) const override { return platform::Value::object(); }
    platform::Value response(const platform::Value& answer) override;
};

/// His result, for his score. A refusal keeps its "error": it is not the same as having won nothing.
struct RequestEventRewardCache final : HTTPRequestBase {
    static constexpr std::string_view NAME = "cacheEventReward";
    static constexpr const char* SCORE = "score";
    static constexpr const char* ERATING_REWARD = "erating_reward";
    RequestEventRewardCache() : HTTPRequestBase(NAME) {}
    platform::Value packing(const platform::Value& data) const override { return data; }
    platform::Value response(const platform::Value& answer) override;
};

/// The same for a connected player. It names the device, as only one of his gets the prize, and the contest:
/// one that has lain idle may know only an older one than the server.
struct RequestEventTimeEnd final : KeyedRequest {
    static constexpr std::string_view NAME = "eventTimeEnd";
    RequestEventTimeEnd() : KeyedRequest(NAME) {}
    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;
};

/// Adds so many points to the contest of a type, and learns the sum. The next may have begun there.
struct RequestEventGainedRating final : KeyedRequest {
    static constexpr std::string_view NAME = "gainedRating";
    static constexpr const char* COUNT = "count";
    static constexpr const char* TYPE = "type";
    static constexpr const char* SCORE = "score";
    RequestEventGainedRating() : KeyedRequest(NAME, {COUNT, TYPE}) {}
    platform::Value response(const platform::Value& answer) override;
};

struct RequestEventShowBotRating final : KeyedRequest {
    static constexpr std::string_view NAME = "showBotRating";
    RequestEventShowBotRating() : KeyedRequest(NAME) {}
    platform::Value response(const platform::Value& answer) override;
};

/// The prize of the section of the progress panel that ends at so many points.
struct RequestEventTakeSnowflake final : KeyedRequest {
    static constexpr std::string_view NAME = "takeSnowflake";
    static constexpr const char* COUNT = "count";
    static constexpr const char* COLLECTED = "collected";
    RequestEventTakeSnowflake() : KeyedRequest(NAME, {COUNT}) {}
    platform::Value response(const platform::Value& answer) override;
};

struct RequestEventTakeRatingReward final : KeyedRequest {
    static constexpr std::string_view NAME = "takeRatingReward";
    RequestEventTakeRatingReward() : KeyedRequest(NAME) {}
    platform::Value response(const platform::Value& answer) override;
};

/// Pays the prize of a section that the event's score has reached, once.
class RequestTakeSnowflakeOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

/// Pays what the result has named, once.
class RequestTakeRatingRewardOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
