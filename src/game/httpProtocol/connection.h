#pragma once

#include <cstdint>
#include <vector>

#include "platform/app/timers.h"
#include "platform/facade/facade.h"

namespace platform {
class UrlLoader;
struct UrlAnswer;
}  // namespace platform
namespace tarvex {
class Progress;
}

namespace game {

/// Knows whether the game is online, which means that its server answers. Each result is also sent as
/// "ConnectionLost", with "Connection exists" or "Connection lost". Without a server nothing is ever asked.
class ConnectionObserver final : public platform::Proxy {
public:
    /// Once, at the start of the program.
    static void init();
    /// The result of the last probe; false until the first has one.
    static bool isOnline();
    /// Ends the handle when there is a first result, and after a second at the latest.
    static void waitForFirstProbe(const platform::Ref<tarvex::Progress>& progress);
    /// There is reason to ask again, such as a lost request.
    static void networkChanged();

    ConnectionObserver();
    ~ConnectionObserver() override;
    void dispose() override;

private:
    void probe();
    void ask();
    void onAnswer(const platform::UrlAnswer& answer);
    void report(bool online);
    void probeSoon();
    void releaseWaiting();

    bool online_ = false;
    bool hasResult_ = false;
    int tries_ = 0;
    std::int64_t probedAtMs_ = 0;
    platform::Timers::Id nextProbe_ = 0;
    platform::Ref<platform::UrlLoader> loader_;
    std::vector<platform::Ref<tarvex::Progress>> waiting_;
};

/// The player is logged in to his social network, and our server answers.
bool canReachFriends();

}  // namespace game
