#include "game/dataBase/invited/invited.h"

#include "game/httpProtocol/translation.h"

namespace game {

namespace {

struct UpdateInvitedCommand final : UpdateCommand<InvitedProxy> {};

}  // namespace

void InvitedProxy::onRegister() { onTransfer<UpdateInvitedCommand>(); }

void InvitedProxy::updateData(const platform::Value& data) {
    for (std::string& id : readIds(data["invited"]["users"])) users_.push_back(std::move(id));
}

}  // namespace game
