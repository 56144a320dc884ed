/*
 * Sends a part of the client state to the commands that listen for DATA_TRANSFER, along with a
 * progress handle. The two public forms differ only in how the end is told: by a callback, or by
 * DATA_UPDATED.
 */
#include "game/dataBase/update_data_vo.h"

#include "game/game_notifications.h"
#include "game/proxies.h"
#include "platform/facade/facade.h"

namespace game {

using tarvex::Progress;

namespace {

void transfer(const platform::Value& data, std::string_view type, const platform::Ref<Progress>& all) {
    all->setFinishWithChildren(false);
    const auto sending = all->concat();  // so that it also ends where nobody needs time
    send(GameNotifications::DATA_TRANSFER, platform::make<UpdateDataVO>(data, type, all));
    sending->finishProcess();
    // A handle that is back in its pool may be given to someone else, so its setting is then left
    // alone.
    if (!all->inPool()) all->setFinishWithChildren(true);
}

}  // namespace

void transferData(const platform::Value& data, std::string_view type, const platform::Callback<>& onUpdated) {
    transfer(data, type, Progress::get(onUpdated));
}

void transferData(const platform::Value& data, std::string_view type) {
    const auto all = Progress::get();
    all->addCompleteNotification(GameNotifications::DATA_UPDATED);
    transfer(data, type, all);
}

}  // namespace game
