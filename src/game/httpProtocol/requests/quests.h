#pragma once

#include "game/httpProtocol/request.h"

namespace game {

/// Tells the server what has happened to a character's task: {"level", "types", "completed", "event",
/// "quest_id"}. The answer to "done" pays the task's reward on the device; an error is no answer.
struct RequestQuestsGetInfoCache final : HTTPRequestBase {
    static constexpr std::string_view NAME = "questsGetInfoCache";
    RequestQuestsGetInfoCache() : HTTPRequestBase(NAME) {}
    platform::Value packing(const platform::Value& data) const override { return data; }
    platform::Value response(const platform::Value& answer) override;
};

/// Has the server shorten a pause: {"id"}, and perhaps "sec".
struct RequestDQuestReduceTime final : KeyedRequest {
    static constexpr std::string_view NAME = "dailyquestreducetime";
    RequestDQuestReduceTime() : KeyedRequest(NAME, {"id", "sec"}) {}
    platform::Value response(const platform::Value& answer) override;
};

/// Reports the progress of a day quest: {"task", "progress"}.
struct RequestSendQuestProgress final : KeyedRequest {
    static constexpr std::string_view NAME = "dailyquest";
    RequestSendQuestProgress() : KeyedRequest(NAME, {"task", "progress"}) {}
    platform::Value response(const platform::Value&) override { return platform::Value::object(); }
};

/// Claims the prize of the day quests.
struct RequestDailyQuestDone final : KeyedRequest {
    static constexpr std::string_view NAME = "dailyquestdone";
    RequestDailyQuestDone() : KeyedRequest(NAME) {}
    platform::Value response(const platform::Value& answer) override;
};

/// Claims the prize of a continent: {"key", "alias"}.
struct RequestGlobalQuestDone final : HTTPRequestBase {
    static constexpr std::string_view NAME = "globalquestdone";
    RequestGlobalQuestDone() : HTTPRequestBase(NAME) {}
    platform::Value packing(const platform::Value& data) const override { return data; }
    platform::Value response(const platform::Value& answer) override;
};

/// Pays it once. For an unknown continent the answer is empty.
class RequestGlobalQuestDoneOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
