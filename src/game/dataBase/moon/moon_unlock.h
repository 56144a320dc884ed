#pragma once

#include <map>
#include <string>
#include <string_view>

#include "game/dataBase/data_proxy.h"

namespace game {

struct LockEpisodeMoonData {
    std::string episodeAlias;
    /// In coins; 0 for an episode without a lock.
    int unlockCost = 0;
    /// The friend who has helped.
    std::string helper = "none";
};

/// The locks of the moon's episodes. One opens when two tasks are done: a level on the earth, which
/// `MoonProxy` knows about, and a friend's help or a payment.
class MoonUnlockProxy final : public DataProxy {
public:
    static constexpr std::string_view UNLOCK_BY_FRIEND = "friend";
    static constexpr std::string_view UNLOCK_BY_COINS = "coin";

    void onRegister() override;
    /// Reads "moon_data", "progress" and "moon_helper".
    void updateData(const platform::Value& data);

    /// The last lock that the player has come to in this run, also when it has opened since; else null.
    const LockEpisodeMoonData* currentLock() const { return getLockDataByEpisodeAlias(current_); }
    /// Also while there is no lock.
    bool isSecondTaskComplete() const { return secondTaskComplete_; }
    const LockEpisodeMoonData* getLockDataByEpisodeAlias(std::string_view moonEpisodeAlias) const;

private:
    friend class UnlockMoonEpisodeCommand;

    std::map<std::string, LockEpisodeMoonData, std::less<>> locks_;
    std::string current_;
    bool secondTaskComplete_ = false;
};

}  // namespace game
