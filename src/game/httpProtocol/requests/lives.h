#pragma once

#include "game/httpProtocol/request.h"

namespace game {

/// The requests about the earth's lives: they send only the session key, and are answered alike.
class LivesRequest : public KeyedRequest {
public:
    platform::Value response(const platform::Value& answer) override;

protected:
    using KeyedRequest::KeyedRequest;
    /// Writes what the answer says of the lives into the client state.
    virtual void translate(const platform::Value& answer, platform::Value& state) const;
};

/// The same for the moon's balloons.
class BalloonsRequest : public LivesRequest {
protected:
    using LivesRequest::LivesRequest;
    void translate(const platform::Value& answer, platform::Value& state) const override;
};

/// The dial has run out: a life is due.
struct RequestLifeReg final : LivesRequest {
    static constexpr std::string_view NAME = "lifeReg";
    RequestLifeReg() : LivesRequest(NAME) {}
};
class RequestLifeRegOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

/// A full set for coins; "NoMoney" when they do not suffice.
struct RequestLifeRefill final : LivesRequest {
    static constexpr std::string_view NAME = "lifeRefill";
    RequestLifeRefill() : LivesRequest(NAME) {}
};
class RequestLifeRefillOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

struct RequestBalloonReg final : BalloonsRequest {
    static constexpr std::string_view NAME = "balloonReg";
    RequestBalloonReg() : BalloonsRequest(NAME) {}
};
class RequestBalloonRegOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

struct RequestBalloonRefill final : BalloonsRequest {
    static constexpr std::string_view NAME = "balloonRefill";
    RequestBalloonRefill() : BalloonsRequest(NAME) {}
};
class RequestBalloonRefillOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
