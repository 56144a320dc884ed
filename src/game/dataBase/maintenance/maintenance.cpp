#include "game/dataBase/maintenance/maintenance.h"

#include <algorithm>
#include <cstdio>

namespace game {

namespace {
struct UpdateTehWorksDataCommand final : UpdateCommand<TehWorksProxy> {};
}  // namespace

void TehWorksProxy::onRegister() { onTransfer<UpdateTehWorksDataCommand>(); }

void TehWorksProxy::updateData(const platform::Value& data) { readKey(data, "shutdown_time", tehWorksTime_); }

std::string TehWorksProxy::formatTime(int seconds) {
    seconds = std::max(seconds, 0);
    char text[32];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
    return text;
}

}  // namespace game
