#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"

namespace game {

/// A banner that tells of another game.
struct RemarketingData {
    static constexpr int none = -1;
    /// From a record of the hosting page.
    static RemarketingData read(const platform::Value& record);

    int bannerId = none;
    int bannerZone = none;
    /// The moments at which it may come.
    std::vector<std::string> bannerEvents;
    /// Seconds of rest after each show.
    int bannerDelay = 0;
    /// The shows that are left.
    int bannerPeak = none;
    /// The highest wins.
    int bannerPriority = none;
    /// For players above the one level and up to the other. Either both are set, or neither.
    int bannerLevelStart = none;
    int bannerLevelEnd = none;
    std::string bannerImage;
    std::string bannerLink;

    /// Seconds of rest that are left.
    int banner_time = 0;
    bool timeBlock = false;
};

/// The banners that a hosting page has handed in. "OpenRemarketingWindow" with one of the moments shows one
/// that fits. Without a page there are none.
class RemarketingProxy final : public DataProxy {
public:
    static constexpr std::string_view EVENT_START = "1";
    static constexpr std::string_view EVENT_WIN = "2";
    static constexpr std::string_view EVENT_FAIL = "3";
    static constexpr std::string_view EVENT_LIFE_END = "4";

    void onRegister() override;
    /// The page calls this by its name, with a list of records.
    void callBackRemarketing(const platform::Value& records);

    std::vector<RemarketingData> vectorRemarketingData;
};

}  // namespace game
