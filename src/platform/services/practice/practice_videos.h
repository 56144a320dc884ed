#pragma once

#include "platform/services/practice/sheets.h"
#include "platform/services/practice/stand_in.h"
#include "platform/services/rewarded_videos.h"

namespace platform {

/// No advertisement, only a short wait. Who closes it early gets no reward.
class PracticeVideos final : public RewardedVideos, private StandIn {
public:
    explicit PracticeVideos(Ref<PracticeSheets> sheets) : StandIn("videos"), sheets_(std::move(sheets)) {}

    std::string version() const override { return "practice"; }
    void start(const Setup&, Listener listener) override { listener_ = std::move(listener); }
    void setConsent(bool given) override { hasConsent_ = given; }
    bool hasConsent() const { return hasConsent_; }
    bool isAvailable() const override { return !isShowing_; }
    void show(std::string_view placement) override;
    // The sheet's countdown stands still with the game.
    void onPause() override {}
    void onResume() override {}

private:
    void tellLater(Event event);
    void onSheetClosed(const std::string& placement, bool seenToTheEnd);

    Ref<PracticeSheets> sheets_;
    Listener listener_;
    bool isShowing_ = false;
    bool hasConsent_ = false;
};

}  // namespace platform
