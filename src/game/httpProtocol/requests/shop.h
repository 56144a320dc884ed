#pragma once

#include "game/httpProtocol/request.h"

namespace game {

// ---- For coins ----

/// Buys the boosters of the shop item {"alias"}. "NoMoney" when the coins do not suffice; the client state
/// has "boosters" only when something was bought.
class BoosterPurchaseRequest : public KeyedRequest {
public:
    platform::Value response(const platform::Value& answer) override;

protected:
    explicit BoosterPurchaseRequest(std::string_view name) : KeyedRequest(name, {"alias"}) {}
};

struct RequestBuyInStartLevel final : BoosterPurchaseRequest {
    static constexpr std::string_view NAME = "shopBuyInStartLevel";
    RequestBuyInStartLevel() : BoosterPurchaseRequest(NAME) {}
};
class RequestBuyInStartLevelOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

struct RequestBuyInGame final : BoosterPurchaseRequest {
    static constexpr std::string_view NAME = "shopBuyInGame";
    RequestBuyInGame() : BoosterPurchaseRequest(NAME) {}
};
class RequestBuyInGameOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

/// Its name is the type of the data that either purchase brings. Sent itself, with {"shopItem", "booster"},
/// it only tells how many the player would have: no server knows it.
struct RequestBuyBooster final : HTTPRequestBase {
    static constexpr std::string_view NAME = "RequestBuyBooster";
    RequestBuyBooster() : HTTPRequestBase(NAME) {}
    platform::Value alternativeRequest() override;
};

// ---- For money ----

/// Has the game server check a purchase of the store: {"store_id", "social_id", "order_id", "token"}. Its yes
/// credits the goods, and the answer is their client state. A refusal stays {"error"}.
struct RequestPaymentMobile final : HTTPRequestBase {
    static constexpr std::string_view NAME = "paymentMobile";
    RequestPaymentMobile() : HTTPRequestBase(NAME) {}
    platform::Value packing(const platform::Value& data) const override { return data; }
    platform::Value response(const platform::Value& answer) override;
};

/// Credits what "bank_mobile" lists for the item, once for each order. It stands in no table of rules:
/// without the server nothing is given.
class RequestPaymentMobileOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

/// What the player has after a purchase on a hosting page. An answer credits the goods of {"store_id",
/// "order_id"}, which stay on the device, and whatever else the server has given.
struct RequestStatus final : KeyedRequest {
    static constexpr std::string_view NAME = "myStatus";
    RequestStatus() : KeyedRequest(NAME, {"paymentId"}) {}
    static platform::Value prepareRequestData(std::string_view authKey, std::string_view paymentId);
    platform::Value response(const platform::Value& answer) override;
};

/// Which offers have their turn: {"logic", "payments"}. Only the game server knows.
struct RequestSmartOffersCache final : HTTPRequestBase {
    static constexpr std::string_view NAME = "smartOffersInfo";
    RequestSmartOffersCache() : HTTPRequestBase(NAME) {}
    platform::Value packing(const platform::Value& data) const override { return data; }
    platform::Value response(const platform::Value& answer) override;
};

}  // namespace game
