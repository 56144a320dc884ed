#pragma once

#include <string_view>

namespace game {

/// The game's way to the rewarded videos. How a video ends is told only by the notifications "advVideo…".
class AdvertisingManager {
public:
    // The placements, as the service knows them.
    static constexpr std::string_view FORTUNE = "Wheel_of_fortune";
    static constexpr std::string_view CONTINUE_LEVEL = "extra_turn";
    static constexpr std::string_view EPISODE_UNLOCK = "new_episode";
    static constexpr std::string_view SWITCH_QUEST = "skip_quest";
    static constexpr std::string_view COOLDOWN_QUEST = "reset_quest";
    static constexpr std::string_view DEFAULT = "DefaultRewardedVideo";

    static void init();
    static void setConsent(bool given);
    static void onPause();
    static void onResume();
    /// Where there is no video, "advVideoFail" follows.
    static void showRewardedVideo(std::string_view placementName);
};

}  // namespace game
