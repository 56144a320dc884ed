#include "game/dataBase/hearts/hearts.h"

#include "game/dataBase/ask.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/lives.h"

namespace game {

using platform::Value;

namespace {

class HeartsTickerMediator final : public LivesTicker {
public:
    explicit HeartsTickerMediator(LivesProxy& lives) : LivesTicker(lives, GameNotifications::HEART_TICK) {}

private:
    void askForLife() override { ask<RequestLifeReg>(); }
};

struct UpdateHeartsDataCommand final : UpdateCommand<HeartsProxy> {};

}  // namespace

void HeartsProxy::onRegister() { onTransfer<UpdateHeartsDataCommand>(); }

LocalState::Stock HeartsProxy::stock() const { return OfflineProxy::get().earth(); }

void HeartsProxy::updateData(const Value& data) {
    read(data["lives"], {"HeartsParser", "lives", "life_time", "unlimit_life"});
    keepTicker<HeartsTickerMediator>();
}

}  // namespace game
