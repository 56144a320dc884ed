#pragma once

#include <string>
#include <string_view>

#include "platform/core/callback.h"

namespace platform {
class DisplayObject;
}
namespace tarvex {
class Composition2D;
}

namespace game {

struct OfferData;

/// Sells the pack whose turn it is from within another window. Make it only when there is an `offer()`.
class BoosterPackOfferModule final : public platform::Object {
public:
    /// The pack of the world that the player is in; null when none is due.
    static platform::Ref<OfferData> offer();

    /// Both prices have a "txtCost"; the goods are a row of `prizes`.
    BoosterPackOfferModule(tarvex::Composition2D& oldPrice, tarvex::Composition2D& btnBuy,
                           tarvex::Composition2D& goods, platform::DisplayObject& cross,
                           std::string_view tagPlace, std::string_view tagCurrency = {});
    ~BoosterPackOfferModule() override;

    /// From the tap until it has failed; a pack that is paid for stays so.
    bool isPaying() const { return paying_; }

    platform::Callback<> onBuySuccessCallback;
    platform::Callback<> onBuyFailCallback;

private:
    void buy();
    void onPaid(bool paid);

    platform::Ref<OfferData> offer_;
    std::string tagPlace_;
    std::string tagCurrency_;
    bool paying_ = false;
};

}  // namespace game
