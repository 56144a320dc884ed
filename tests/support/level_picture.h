#pragma once

#include <sstream>
#include <string>

#include "platform/core/value.h"

/// A level as a small picture of its grid: a row of text for each line, its cells parted by blanks.
///     0…4   a plain ball of this colour
///     .     an empty cell
///     o     a ball without a colour
///     c     a cell of a chick cage
///     *     the hub of a wheel
struct LevelPicture {
    std::string rows;
    std::string mode = "classic";
    int shots = 20;
    int colors = 5;
    std::string_view sort = "default";

    platform::Value level() const {
        using platform::Value;
        Value graph = Value::list(), pivot;
        std::istringstream text(rows);
        std::string row;
        int line = 0;
        while (std::getline(text, row)) {
            std::istringstream cells(row);
            std::string cell;
            int order = 0;
            for (; cells >> cell; ++order) {
                if (cell == ".") continue;
                const bool colored = cell[0] >= '0' && cell[0] <= '9';
                graph.push(Value::object({{"x", order},
                                          {"y", line},
                                          {"type", cell == "c" ? 3 : 1},
                                          {"color", colored ? cell[0] - '0' : -1}}));
                if (cell == "*") pivot = Value::object({{"x", order}, {"y", line}});
            }
            if (order > 0) ++line;
        }
        Value data = Value::object({{"graph", graph},
                                    {"gaps", 6},
                                    {"mode", mode},
                                    {"queue", shots},
                                    {"sort", sort},
                                    {"starlevel", Value::list({100, 200, 300})},
                                    {"randomColors", colors}});
        if (pivot.isObject()) data.set("graphPivot", pivot);
        return Value::object({{"level", data}});
    }
};
