/*
 * Reads the earth's lives and their settings from the client state, and ties the shared handling
 * of lives to the earth's own stock, tick notification and request for a grown life.
 */
#include "game/dataBase/hearts/hearts.h"

#include "game/dataBase/ask.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/lives.h"

namespace game {

using platform::Value;

struct HeartsParser {
    static void parse(HeartsProxy& hearts, const Value& data) {
        // Settings arrive apart from the lives, so data without them keeps the former ones. One
        // number, "regen", serves all three options: with 5, each has a lifeCount of 5.
        if (const Value& options = data["game_config"]["lives"]; options.isObject()) {
            const int lives = options.integer("regen");
            hearts.config_ = {{options.number("buyCost"), lives},
                              {options.integer("seconds"), lives},
                              {options.integer("friendGiftBonus"), lives}};
        }
        const Value& block = data["lives"];
        hearts.read(block, {"HeartsParser", "lives", "life_time", "unlimit_life"});
    }
};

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
    // Must come before the ticker is chosen, since keepTicker() compares the count just read with
    // the local stock.
    HeartsParser::parse(*this, data);
    keepTicker<HeartsTickerMediator>();
}

}  // namespace game
