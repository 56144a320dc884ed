#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/callback.h"
#include "platform/core/errors.h"

namespace tarvex {

/// What listeners are filed under: a text, a whole number or an object. A number and its decimal text are one
/// key.
class DispatcherKey {
public:
    DispatcherKey(std::string_view text);
    DispatcherKey(const char* text) : DispatcherKey(std::string_view(text)) {}
    DispatcherKey(const std::string& text) : DispatcherKey(std::string_view(text)) {}
    DispatcherKey(std::integral auto number)
        : kind_(Kind::number), number_(static_cast<std::int64_t>(number)) {}
    DispatcherKey(const platform::Object* object) : kind_(Kind::object), object_(object) {}

    auto operator<=>(const DispatcherKey&) const = default;

private:
    enum class Kind { text, number, object };
    Kind kind_ = Kind::text;
    std::string text_;
    std::int64_t number_ = 0;
    const platform::Object* object_ = nullptr;
};

/// Sets of listeners under keys. A listener takes as many of the arguments as it wants; one that is removed
/// during a dispatch is not called any more.
template <class... Args>
class Dispatcher {
public:
    using Listener = platform::Callback<Args...>;
    static constexpr std::string_view DEFAULT = "default";

    /// Asked before each listener; true ends the dispatch.
    std::function<bool(Args...)> breaker;

    void addListener(const Listener& listener, const DispatcherKey& key = DEFAULT) {
        if (listener) sets_[key].add(listener);
    }

    /// Removes the listener under every key.
    void removeListener(const Listener& listener) {
        if (!listener.isSet()) {
            throw platform::ThrowError("Хотя бы один из параметров должен быть определен не null.");
        }
        for (auto& [key, set] : sets_) set.remove(listener);
        forgetEmpty();
    }
    void removeListener(const Listener& listener, const DispatcherKey& key) {
        const auto found = sets_.find(key);
        if (found == sets_.end()) return;
        found->second.remove(listener);
        if (found->second.empty()) sets_.erase(found);
    }
    void removeKey(const DispatcherKey& key) {
        const auto found = sets_.find(key);
        if (found == sets_.end()) return;
        found->second.clear();
        sets_.erase(found);
    }

    void dispatch(const DispatcherKey& key, Args... args) const {
        const auto found = sets_.find(key);
        if (found == sets_.end()) return;
        const platform::ListenerList<Args...> set = found->second;  // the key may go while it is walked
        bool broken = false;
        set.walk([&](const Listener& listener) {
            broken = broken || (breaker && breaker(args...));
            if (!broken) listener(args...);
        });
    }

    std::vector<Listener> getListeners(const DispatcherKey& key = DEFAULT) const {
        std::vector<Listener> listeners;
        const auto found = sets_.find(key);
        if (found != sets_.end()) found->second.walk([&](const Listener& one) { listeners.push_back(one); });
        return listeners;
    }
    void concat(const Dispatcher& other) {
        for (const auto& [key, set] : other.sets_) {
            set.walk([&, &under = key](const Listener& listener) { addListener(listener, under); });
        }
    }
    void clear() {
        for (auto& [key, set] : sets_) set.clear();
        sets_.clear();
    }
    bool hasListeners() const {
        for (const auto& [key, set] : sets_) {
            if (!set.empty()) return true;
        }
        return false;
    }

private:
    void forgetEmpty() {
        std::erase_if(sets_, [](const auto& entry) { return entry.second.empty(); });
    }

    std::map<DispatcherKey, platform::ListenerList<Args...>> sets_;
};

}  // namespace tarvex
