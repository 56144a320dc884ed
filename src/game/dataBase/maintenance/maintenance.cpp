/*
 * Takes the announced time until maintenance and counts it down with a ticker that lives as long
 * as the countdown runs.
 */
#include "game/dataBase/maintenance/maintenance.h"

namespace game {

namespace {

/// There while the time runs.
struct TehWorksTicker final : SecondTicker {
    using SecondTicker::SecondTicker;
};

struct UpdateTehWorksDataCommand final : UpdateCommand<TehWorksProxy> {};

}  // namespace

void TehWorksProxy::onRegister() { onTransfer<UpdateTehWorksDataCommand>(); }

void TehWorksProxy::updateData(const platform::Value& data) {
    int seconds = 0;
    // Data without the key leaves a running countdown untouched; a new value replaces the old one.
    if (!readKey(data, "shutdown_time", seconds)) return;
    left_.set(seconds);
    startTicker<TehWorksTicker>({this, &TehWorksProxy::tick});
}

void TehWorksProxy::tick() {
    // Counts before it looks, so the ticker goes in the same step in which the time runs out.
    left_.tick();
    if (!left_.running()) view().del<TehWorksTicker>();
}

std::string TehWorksProxy::formatTime(int seconds) { return dialText(seconds); }

}  // namespace game
