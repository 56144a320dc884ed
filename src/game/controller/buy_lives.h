#pragma once

#include <string>

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// What is bought, and a handle that ends when the proxies have the new values. The sender has checked that
/// the coins suffice.
struct RefillVO : platform::Object {
    explicit RefillVO(std::string good = {}, platform::Ref<tarvex::Progress> handle = {})
        : key(std::move(good)), progress(std::move(handle)) {}

    const std::string key;
    const platform::Ref<tarvex::Progress> progress;
};

/// The body of "BuyLife".
struct BuyLifeVO final : RefillVO {
    using RefillVO::RefillVO;
};

/// The body of "BuyBalloons".
struct BuyBalloonVO final : RefillVO {
    using RefillVO::RefillVO;
};

/// Buys a full set of lives for coins.
class BuyLifeCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

/// The same for the moon's balloons.
class BuyBalloonCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace game
