#pragma once

#include <string>
#include <string_view>

#include "platform/app/timers.h"
#include "platform/app/url_loader.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {

/// Answers whether the internet can be reached, by reading one address a few times.
class CheckConnectionCommand final : public platform::Command {
public:
    /// The address that is read when the settings name none: the game's server, once it is known. No other is
    /// ever asked.
    static inline std::string defaultService;

    void execute(const platform::Notification& notification) override;
    void dispose() override;
    bool survivesReload() const override { return true; }

private:
    void probe();
    void onAnswer(platform::UrlAnswer& answer);
    void countDown();
    void finish(std::string_view result);

    platform::Ref<Progress> progress_;
    platform::Ref<platform::UrlLoader> loader_;
    std::string service_;
    int attempts_ = 0;
    int pause_ = 0;
    int secondsLeft_ = 0;
    platform::Timers::Id timer_ = 0;
};

}  // namespace tarvex
