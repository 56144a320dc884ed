#pragma once

#include "game/httpProtocol/request.h"

namespace game {

/// Tells the server what has happened to a character's task. The answer to "done" pays the task's reward on
/// the device; an error is no answer.
struct RequestQuestsGetInfoCache final : HTTPRequestBase {
    static constexpr std::string_view NAME = "questsGetInfoCache";
    // What it tells, and what it may hear
    static constexpr const char* LEVEL = "level";
    static constexpr const char* TYPES = "types";
    static constexpr const char* COMPLETED = "completed";
    static constexpr const char* EVENT = "event";
    static constexpr const char* QUEST_ID = "quest_id";
    static constexpr const char* QUESTS = "quests";
    static constexpr const char* REROLL = "questReroll";
    static constexpr const char* COOLDOWN = "cooldown";

    RequestQuestsGetInfoCache() : HTTPRequestBase(NAME) {}
    platform::Value packing(const platform::Value& data) const override { return data; }
    platform::Value response(const platform::Value& answer) override;
};

/// Has the server shorten a task's pause, perhaps by so many seconds.
struct RequestDQuestReduceTime final : KeyedRequest {
    static constexpr std::string_view NAME = "dailyquestreducetime";
    static constexpr const char* TASK_ID = "id";
    static constexpr const char* SEC = "sec";
    RequestDQuestReduceTime() : KeyedRequest(NAME, {TASK_ID, SEC}) {}
    platform::Value response(const platform::Value& answer) override;
};

/// Reports the progress of a day quest.
struct RequestSendQuestProgress final : KeyedRequest {
    static constexpr std::string_view NAME = "dailyquest";
    static constexpr const char* TASK = "task";
    static constexpr const char* PROGRESS = "progress";
    RequestSendQuestProgress() : KeyedRequest(NAME, {TASK, PROGRESS}) {}
    platform::Value response(const platform::Value&) override { return platform::Value::object(); }
};

/// Claims the prize of the day quests.
struct RequestDailyQuestDone final : KeyedRequest {
    static constexpr std::string_view NAME = "dailyquestdone";
    RequestDailyQuestDone() : KeyedRequest(NAME) {}
    platform::Value response(const platform::Value& answer) override;
};

/// Claims the prize of a continent.
struct RequestGlobalQuestDone final : HTTPRequestBase {
    static constexpr std::string_view NAME = "globalquestdone";
    static constexpr const char* ALIAS = "alias";
    static constexpr const char* GLOBQ = "globq";  // in the answer: the continent that is done
    RequestGlobalQuestDone() : HTTPRequestBase(NAME) {}
    platform::Value packing(const platform::Value& data) const override { return data; }
    platform::Value response(const platform::Value& answer) override;
};

/// Pays it once. For an unknown continent the answer is empty.
class RequestGlobalQuestDoneOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
