#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/httpProtocol/requests/gates.h"

namespace game {

/// The body of "BuyEpisodeUnlock". The handle ends when the proxies know the opened episode.
struct EpisodeUnlockVO final : platform::Object {
    explicit EpisodeUnlockVO(std::string_view type, platform::Ref<tarvex::Progress> handle = {})
        : unlockType(type), progress(std::move(handle)) {}

    /// One of `EpisodeUnlockType`.
    const std::string unlockType;
    const platform::Ref<tarvex::Progress> progress;
};

/// The gate behind the last unlocked episode. It opens by time, for coins, or with the help of three friends.
class EpisodesProxy final : public DataProxy {
public:
    static constexpr std::size_t NEED_COUNT_PUZZLES = 3;

    void onRegister() override;
    /// Reads "ep_unlock".
    void updateData(const platform::Value& data);

    /// There is a gate. One that has opened counts until the player has seen the episode completed.
    bool isLock() const { return locked_; }
    /// The gate still bars the way.
    bool isShut() const;
    /// The episode that ends in the gate.
    const std::string& lockedEpisodeAlias() const { return alias_; }
    /// The ids of the friends whose help was accepted, in order of arrival.
    const std::vector<std::string>& helpers() const { return helpers_; }
    /// In coins; 0: it is not for sale.
    int price() const;
    bool opensForFriends() const;
    bool opensByTime() const;

    /// Until it opens by itself, by the wall clock; 0 when it does not.
    int dialSeconds() const;
    /// "03:59:12"
    std::string dial() const;

    /// It has opened, and the player has yet to see it.
    bool isToBeCelebrated() const { return isLock() && !isShut(); }

    /// The gate is gone.
    void setUnlock();
    /// The player has seen it open: the next start does not tell him again.
    void celebrated();
    /// The reward of a video. It also counts in the saved state.
    void shortenWait(double seconds);

private:
    friend struct EpisodeAfterUpdateCommand;
    friend struct EpisodesTickerCommand;
    void recall();
    bool hasWay(std::string_view type, int order = -1) const;
    void readHelpers(const platform::Value& ids);
    void setCountdown(double seconds);
    void mendCountdown();

    bool locked_ = false;
    std::string alias_;
    std::vector<std::string> helpers_;
    std::int64_t goalTime_ = 0;  // seconds since 1970; 0 = no countdown
};

}  // namespace game
