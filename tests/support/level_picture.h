#pragma once

#include <cctype>
#include <sstream>
#include <string>

#include "platform/core/value.h"

/// A level as a small picture of its grid: a row of text for each line, its cells parted by blanks.
///     0…4    a plain ball of this colour
///     .      an empty cell
///     t15    a ball of type 15; t21c2 with a colour
///     0+3    a plain ball with modifier 3
///     *      the hub of a wheel
struct LevelPicture {
    std::string rows;
    std::string mode = "classic";
    int shots = 20;
    int colors = 5;
    int gaps = 6;  // in the top line, to win a classic level
    std::string_view sort = "default";
    platform::Value attributes{};  // of every ball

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
                Value ball = ballOf(cell);
                ball.set("x", order).set("y", line);
                if (attributes.isSet()) ball.set("attributes", attributes);
                graph.push(ball);
                if (cell == "*") pivot = Value::object({{"x", order}, {"y", line}});
            }
            if (order > 0) ++line;
        }
        Value data = Value::object({{"graph", graph},
                                    {"gaps", gaps},
                                    {"mode", mode},
                                    {"queue", shots},
                                    {"sort", sort},
                                    {"starlevel", Value::list({100, 200, 300})},
                                    {"randomColors", colors}});
        if (pivot.isObject()) data.set("graphPivot", pivot);
        return Value::object({{"level", data}});
    }

private:
    static platform::Value ballOf(const std::string& cell) {
        using platform::Value;
        int type = 1, color = -1;
        std::istringstream text(cell);
        if (text.peek() == 't') {
            text.get();
            text >> type;
            if (text.peek() == 'c') text.get();
        }
        if (std::isdigit(text.peek())) text >> color;
        text.clear();
        Value modifiers = Value::list();
        for (char sign = 0; text.get(sign) && sign == '+';) {
            text.get(sign);
            modifiers.push(std::string(1, sign));
        }
        return Value::object({{"type", type}, {"color", color}, {"modifiers", modifiers}});
    }
};
