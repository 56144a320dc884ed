/*
 * Collects the invitation's coins and the ids of the invited, and matches those ids with the known
 * friends when a list is asked for.
 */
#include "game/dataBase/invited/invited.h"

#include "game/httpProtocol/translation.h"

namespace game {

namespace {

struct UpdateInvitedCommand final : UpdateCommand<InvitedProxy> {
    std::string wrongBodyMessage() const override {
        return "В теле оповещения для UpdateInvitedCommand ожидался объект UpdateDataVO.";
    }
};

}  // namespace

void InvitedProxy::onRegister() { onTransfer<UpdateInvitedCommand>(); }

void InvitedProxy::updateData(const platform::Value& data) {
    readCount(data["invited"], "coins", coins_);
    // Adds to the ids already held, so data without users takes nobody away.
    for (std::string& id : readIds(data["invited"]["users"])) users_.push_back(std::move(id));
}

FriendList InvitedProxy::generateInvitedFriendDataList(
    const std::function<bool(const std::string& id)>& filter) const {
    FriendList list;
    for (const std::string& id : users_) {
        FriendData* one = model().get<FriendsProxy>()->getFriendByID(id);
        // Ids without a friend record, or whose friend has not installed the game, are left out.
        // An empty filter lets the rest through; it is tested first because calling an empty
        // std::function throws.
        if (one && one->installed() && (!filter || filter(id))) list.emplace_back(one);
    }
    return list;
}

}  // namespace game
