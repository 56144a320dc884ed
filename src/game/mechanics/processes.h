#pragma once

#include <string_view>
#include <vector>

#include "platform/core/class.h"

namespace game {

/// What plays in a level beside the engine's own processes. Whoever writes a process adds its row to the
/// tables in processes.cpp; the class is made without arguments.
struct GameProcesses {
    struct Row {
        const platform::Class& its;
        int order = 0;               // in a frame; processes of one order run as they were added
        std::string_view mode = {};  // of the levels in which it plays; empty: in all
    };
    using Classes = std::vector<const platform::Class*>;

    /// From the making of the game on.
    static const Classes& always();
    /// Every ball is offered to these in this order.
    static const Classes& ballTypes();
    /// From the building of a level to its reset: those that watch the grid being built, and the others.
    static const std::vector<Row>& beforeGrid();
    static const std::vector<Row>& afterGrid();
    /// The processes of boosters, by the notification that starts them.
    struct Booster {
        std::string_view notification;
        const platform::Class& its;
    };
    static const std::vector<Booster>& boosters();
    /// What else may have been added during a level. A reset removes it, and the boosters.
    static const Classes& onDemand();
};

}  // namespace game
