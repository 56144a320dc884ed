#include "game/dataBase/maintenance/maintenance.h"

namespace game {

namespace {
struct UpdateTehWorksDataCommand final : UpdateCommand<TehWorksProxy> {};
}  // namespace

void TehWorksProxy::onRegister() { onTransfer<UpdateTehWorksDataCommand>(); }

void TehWorksProxy::updateData(const platform::Value& data) { readKey(data, "shutdown_time", tehWorksTime_); }

}  // namespace game
