#pragma once

#include "platform/facade/facade.h"

namespace game {

/// Once after each start: takes what the support has granted to this device, and shows it.
class SupportRewardCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
    /// The gifts are paid when the answer comes; the proxies must hear of it.
    bool survivesReload() const override { return true; }

private:
    void onAnswer(const platform::Value& answer);
};

}  // namespace game
