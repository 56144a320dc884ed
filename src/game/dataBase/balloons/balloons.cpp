/*
 * Gives the shared lives logic of LivesProxy its moon variant. A transfer reads "balloons" and
 * then keeps a ticker that is bound to BALLOONS_TICK and asks for a life with RequestBalloonReg.
 */
#include "game/dataBase/balloons/balloons.h"

#include "game/dataBase/ask.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/lives.h"

namespace game {

using platform::Value;

namespace {

class BalloonsTickerMediator final : public LivesTicker {
public:
    explicit BalloonsTickerMediator(LivesProxy& lives)
        : LivesTicker(lives, GameNotifications::BALLOONS_TICK) {}

private:
    void askForLife() override { ask<RequestBalloonReg>(); }
};

struct BalloonsUpdateDataCommand final : UpdateCommand<BalloonsProxy> {
    std::string wrongBodyMessage() const override {
        return "Ожидается объект UpdateDataVO в качестве body оповещения.";
    }
};

}  // namespace

void BalloonsProxy::onRegister() { onTransfer<BalloonsUpdateDataCommand>(); }

// The stock belongs to OfflineProxy; this class holds no copy of its own.
LocalState::Stock BalloonsProxy::stock() const { return OfflineProxy::get().moon(); }

void BalloonsProxy::updateData(const Value& data) {
    read(data["balloons"], {"BalloonParser", "balloons_count", "balloons_time", "balloons_unlimit_time"});
    // Comes after the read, so that the ticker meets the new values.
    keepTicker<BalloonsTickerMediator>();
}

}  // namespace game
