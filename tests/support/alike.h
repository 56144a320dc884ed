#pragma once

#include <algorithm>
#include <cmath>
#include <string>

#include "platform/core/value.h"

namespace test {

/// The same, but for moments, and for seconds that are left of something: those may lie a little apart.
inline bool isAlike(const platform::Value& one, const platform::Value& other) {
    constexpr double secondsApart = 90;
    if (one.isNumber() && other.isNumber()) {
        const double least = std::min(one.asNumber(), other.asNumber());
        const double tolerance = least > 1e12 ? secondsApart * 1000 : least > 600 ? secondsApart : 0;
        return std::abs(one.asNumber() - other.asNumber()) <= tolerance;
    }
    if (one.isObject() && other.isObject()) {
        return one.fields().size() == other.fields().size() &&
               std::ranges::all_of(one.fields(), [&](const auto& field) {
                   return isAlike(field.second, other[field.first]);
               });
    }
    if (one.isList() && other.isList()) return std::ranges::equal(one.items(), other.items(), isAlike);
    return one == other;
}

/// "coins 100 / 70, items.Frog_Bubble.count 5 / 4": where two objects differ. The records of a list go by
/// their aliases, or else by their places.
inline std::string difference(const platform::Value& one, const platform::Value& other,
                              const std::string& path = {}) {
    using platform::Value;
    const auto named = [](const Value& list) {
        Value records = Value::object();
        for (const Value& item : list.items())
            records.set(item.text("alias", std::to_string(records.size())), item);
        return records;
    };
    if (one.isList() && other.isList()) return difference(named(one), named(other), path);
    if (!one.isObject() || !other.isObject()) return path + ' ' + toJson(one) + " / " + toJson(other);
    std::string all;
    const auto compare = [&](const std::string& name) {
        if (isAlike(one[name], other[name])) return;
        all += (all.empty() ? "" : ", ") +
               difference(one[name], other[name], path.empty() ? name : path + '.' + name);
    };
    for (const auto& [name, value] : one.fields()) compare(name);
    for (const auto& [name, value] : other.fields()) {
        if (!one.has(name)) compare(name);
    }
    return all;
}

}  // namespace test
