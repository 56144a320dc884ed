#pragma once

#include <string>
#include <string_view>

#include "platform/core/callback.h"

namespace platform {

/// Videos that the player watches for a reward. Events come in a later step. Every `show` ends in
/// `showFailed`, or in `opened` and then `closed`; `rewarded` may come before or after that.
class RewardedVideos {
public:
    enum class Event { availabilityChanged, opened, started, clicked, ended, rewarded, closed, showFailed };
    /// With whatever the service says about the event.
    using Listener = Callback<Event, const std::string&>;

    struct Setup {
        std::string appKey;
        std::string userId;  // may be empty
        bool adapterDebug = false;
        bool trackNetworkState = false;
    };

    virtual ~RewardedVideos() = default;

    virtual std::string version() const = 0;
    /// Checks that the service is built in as it should be, and starts it.
    virtual void start(const Setup& setup, Listener listener) = 0;
    /// Whether the player has agreed to the use of his data. Until it is told, he has not.
    virtual void setConsent(bool given) = 0;
    virtual bool isAvailable() const = 0;
    virtual void show(std::string_view placement) = 0;
    virtual void onPause() = 0;
    virtual void onResume() = 0;
};

}  // namespace platform
