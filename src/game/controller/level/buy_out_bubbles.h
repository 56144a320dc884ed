#pragma once

#include "game/dataBase/shop/shop_items.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// The body of "BuyOutBubbles". The handle ends when the shots are paid and in the slingshot; it fails when
/// the player has too few coins.
struct OutBubblesVO final : platform::Object {
    explicit OutBubblesVO(platform::Ref<FailEndShopItem> bought, platform::Ref<tarvex::Progress> handle = {})
        : item(std::move(bought)), progress(std::move(handle)) {}

    const platform::Ref<FailEndShopItem> item;
    const platform::Ref<tarvex::Progress> progress;
};

class BuyOutBubblesCommand final : public platform::Command {
public:
    /// The mode of the cheap shots that a player is offered until he has bought some.
    static constexpr std::string_view FIRST_BUY = "first_buy";

    void execute(const platform::Notification& notification) override;

private:
    void onAnswer(const platform::Value& state);
    void report() const;
    void loadSlingshot() const;

    platform::Ref<OutBubblesVO> order_;
};

/// Puts so many plain balls into the slingshot.
void addShots(int count);

}  // namespace game
