#pragma once

#include <algorithm>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/class.h"

namespace test {

/// The objects that live now, so that a test can tell later what has stayed behind.
class Living {
public:
    /// `kept`: classes whose used objects wait for the next time.
    explicit Living(std::initializer_list<std::string_view> kept = {}) : kept_(kept) {}

    /// "game::Quest 3 for 1": the classes of which more objects live than at first.
    std::string grown() const {
        std::string grown;
        for (const auto& [name, now] : platform::livingObjects()) {
            const auto before = std::ranges::find(first_, name, &platform::LivingCount::name);
            const auto then = before == first_.end() ? 0 : before->count;
            if (now <= then || std::ranges::find(kept_, name) != kept_.end()) continue;
            grown += (grown.empty() ? "" : ", ") + std::string(name) + " " + std::to_string(now) + " for " +
                     std::to_string(then);
        }
        return grown;
    }

private:
    std::vector<platform::LivingCount> first_ = platform::livingObjects();
    std::vector<std::string_view> kept_;
};

}  // namespace test
