#include "game/dataBase/maintenance/maintenance.h"

#include "game/dataBase/countdown.h"

namespace game {

namespace {
struct UpdateTehWorksDataCommand final : UpdateCommand<TehWorksProxy> {};
}  // namespace

void TehWorksProxy::onRegister() { onTransfer<UpdateTehWorksDataCommand>(); }

void TehWorksProxy::updateData(const platform::Value& data) { readKey(data, "shutdown_time", tehWorksTime_); }

std::string TehWorksProxy::formatTime(int seconds) { return dialText(seconds); }

}  // namespace game
