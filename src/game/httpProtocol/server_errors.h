#pragma once

#include <string_view>

#include "platform/core/value.h"

namespace game {

/// The "error" of an answer. Their texts for the log stand in "settings/errorCodes.json".
enum class ServerErrorCode {
    NONE = 0,
    POST_DATA_REQUIRED = 1,
    CONSISTENCY_ERROR = 2,
    USER_NOT_FOUND = 3,
    NO_COIN = 4,
    NO_MONEY = NO_COIN,
    NO_LIFE = 5,
    NO_LIVES = NO_LIFE,
    NO_TEMPLATE = 6,
    NO_ITEM = 7,
    LEVEL_TARGET_MISSMATCH = 8,
    LIFE_MAX = 9,
    NO_ACTIVE_UNLOCK = 10,
    LOW_SCORE = 11,
    EPISODE_UNLOCK_MISDATA = 12,
    LOCKED_LEVEL = 13,
    NOT_ENOUGHT_FRIENDS = 14,
    UNLOCK_IS_NOT_READY_YET = 15,
    UNLOCK_VIA_TIME_IS_NOT_AVAIL = 16,
    OFFER_IS_DISABLED = 17,
    OFFER_PART_WAS_NOT_FOUND = 18,
    DAILY_NOT_AVAIL = 19,
    QUEST_COMPLETED = 20,
    QUEST_VIRAL_NOT_DONE = 21,
    ALREADY_RECEIVED = 22,
    OPEN_MOON_FIRST = 23,
    NO_CHEST = 24,
    NO_CHICKS = 25,
    NO_BALLOON = 26,
    NO_FEATHER = 27,
    META_LOW_LEVEL = 28,
    PREV_META_NOT_DONE = 29,
    GLOBALQ_LOW_LEVEL = 30,
    QUEST_TASKS_NOT_DONE = 31,
    MOBILE_VERSION_MISSMATCH = 32,
    QUEST_ROLL_IS_NOT_READY_YET = 33,
    NO_CHANGES = 1000,
};

/// What a translation gives in place of a client state when the player lacks something.
struct ServerErrorType {
    static constexpr std::string_view NO_MONEY = "NoMoney";
    static constexpr std::string_view NO_LIVES = "NoLives";
};

/// The code may come as a number or as its text.
ServerErrorCode errorCodeOf(const platform::Value& answer);
/// How a local rule refuses: {"error": code}.
platform::Value errorAnswer(ServerErrorCode code);

}  // namespace game
