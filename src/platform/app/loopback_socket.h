#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/app/timers.h"

namespace platform {

/// A TCP connection to another program on this machine, which only listens. It never blocks; what happens is
/// told between two steps, never inside `connect`.
class LoopbackSocket final : public Object {
public:
    ~LoopbackSocket() override;
    void dispose() override;

    /// A connection that is there is given up without a word.
    void connect(std::uint16_t port);

    Callback<> onConnected;
    /// The bytes, cut as the network likes.
    Callback<std::string_view> onData;
    // Either of these is the end.
    Callback<> onClosed;
    Callback<const std::string&> onError;

private:
    void poll();
    bool finishConnecting();
    void receive();
    void fail(int cause);
    void close();

    int descriptor_ = -1;
    int refusal_ = 0;  // the error that `connect` met
    bool connected_ = false;
    Timers::Id polling_ = 0;
};

}  // namespace platform
