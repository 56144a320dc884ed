/*
 * Describes where a touch on a task leads, as a target with a type and a value that refine it.
 * `read` takes the three from a task's "help" record, and the constants are the names that a
 * target can have.
 */
#pragma once

#include <string>
#include <string_view>

#include "platform/core/value.h"

namespace game {

/// Where a touch on a task leads.
struct QuestHelpOption {
    static constexpr std::string_view LEVEL_WITH = "levelWith";
    static constexpr std::string_view LAST_LEVEL = "lastLevel";
    static constexpr std::string_view LAST_LEVEL_MOON = "lastLevel_moon";
    static constexpr std::string_view LAST_LEVEL_BONUS = "lastLevelBonus";
    static constexpr std::string_view ASK_WINDOW = "askWindow";
    static constexpr std::string_view INVITE_WINDOW = "inviteWindow";
    static constexpr std::string_view GROUP_PAGE = "groupPage";
    static constexpr std::string_view POST_TO_WALL = "postToWall";
    static constexpr std::string_view SEND_HEARTS = "sendHearts";
    static constexpr std::string_view FORTUNA_WINDOW = "fortunaWindow";
    // What a task is about. These lead nowhere.
    static constexpr std::string_view TOOLTIP = "tooltip";
    static constexpr std::string_view BUBBLE_COLOR = "bubbleColor";
    static constexpr std::string_view BUBBLE_TYPE = "bubbleType";
    static constexpr std::string_view BUBBLE_MODIFIER = "bubbleModifier";
    static constexpr std::string_view LEVEL_MODE = "levelMode";

    // Checks nothing: an unknown target is stored as it stands. The braces fill the fields by
    // position, so their order below must stay target, type, value.
    static QuestHelpOption read(const platform::Value& help) {
        return {help.text("target"), help.text("type"), help["value"]};
    }

    /// One of the above.
    std::string target;
    std::string type;
    // Kept as read, so whoever uses the option has to interpret it.
    platform::Value value;
};

}  // namespace game
