#pragma once

#include "game/httpProtocol/request.h"

namespace game {

struct LocalState;

/// What has opened a gate.
struct EpisodeUnlockType {
    static constexpr std::string_view UNLOCK_BY_FRIEND = "friend";
    static constexpr std::string_view UNLOCK_BY_COINS = "coins";
    static constexpr std::string_view UNLOCK_BY_TIME = "time";
    /// The map has no gate there any more.
    static constexpr std::string_view UNLOCK_BY_UNLOCK = "removed";
};

/// The gate in an answer and in the client state. An empty block means that there is none.
struct SrvEpisodeUnlock {
    static constexpr std::string_view BLOCK = "ep_unlock";
    static constexpr std::string_view TIME_END = "time_end";
    static constexpr std::string_view ALIAS = "alias";
    static constexpr std::string_view HELPERS = "helpers";
};

/// Opens the gate before the next episode.
class RequestEpisodeUnlock final : public HTTPRequestBase {
public:
    static constexpr std::string_view NAME = "unlock";
    /// A type that is none of `EpisodeUnlockType` goes out as null.
    static platform::Value prepareRequestData(std::string_view authKey, std::string_view unlockType);

    RequestEpisodeUnlock() : HTTPRequestBase(NAME) {}
    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;
};

/// Opens the level behind the gate; only "coins" costs anything. A gate that has opened by itself meanwhile
/// is not opened, nor paid for, a second time.
class RequestEpisodeUnlockOffline final : public OfflineRequestBase {
public:
    /// What the closed gate costs now: each helping friend makes it cheaper. 0: it is not for sale.
    static int price(const LocalState& state);

private:
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
