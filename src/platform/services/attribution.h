#pragma once

#include <string>
#include <string_view>

namespace platform {

/// Finds out where the player has heard of the game.
class Attribution {
public:
    virtual ~Attribution() = default;

    virtual void setDebug(bool on) = 0;
    /// Also asks for the conversion data and tracks the launch.
    virtual void start(std::string_view developerKey) = 0;
    virtual void event(std::string_view name, std::string_view value) = 0;
    /// Empty, or "-1", where the service has none.
    virtual std::string deviceUid() const = 0;
};

}  // namespace platform
