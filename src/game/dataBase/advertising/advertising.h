#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"

namespace game {

/// What a video may be watched for.
struct AdvType {
    static constexpr std::string_view FORTUNE = "fortune";
    static constexpr std::string_view CONTINUE_LEVEL = "continueLevel";
    static constexpr std::string_view EPISODE_UNLOCK = "episodeUnlock";
    static constexpr std::string_view SWITCH_QUEST = "switchQuest";
    static constexpr std::string_view COOLDOWN_QUEST = "cooldownQuest";
};

struct AdvDataVO {
    /// One of `AdvType`.
    std::string alias;
    /// So many views within `timeReloading` seconds from the first.
    int count = 0;
    int timeReloading = 0;
    /// The shots that a level gets.
    int balls = 0;
    /// The seconds that are taken off a wait.
    double reduceTime = 0;
};

/// The rewarded videos. The views that are left are counted in the saved state.
class AdvertisingProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads the placements in "game_config".
    void updateData(const platform::Value& data);

    /// Shows a video for one of the placements of `AdvertisingManager`. When it was watched to its end, a
    /// view is spent, the analytics are told, and `onReward` grants the reward. Otherwise nothing happens, so
    /// the caller locks nothing meanwhile. Offline the player is told so.
    void startShowVideo(std::string_view placementName, platform::Callback<> onReward);
    /// From the wish for a video until it has ended or failed.
    bool isShowing() const { return video_.showing; }

    const std::vector<AdvDataVO>& defaultAdv() const { return defaultAdv_; }
    /// Null when the settings name none.
    const AdvDataVO* getEventByAlias(std::string_view alias) const;
    /// Whether the settings allow any view. Whether one is left, the `OfflineProxy` knows.
    bool checkActiveByAlias(std::string_view alias) const;

private:
    void onFailed();
    void onRewarded();

    std::vector<AdvDataVO> defaultAdv_;
    /// The one that was asked for last.
    struct {
        std::string placement;
        platform::Callback<> onReward;
        bool showing = false;
    } video_;
};

}  // namespace game
