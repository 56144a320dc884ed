/*
 * Feeds one block of data to the game, given directly or as a link to a file. Text is taken for a
 * link and loaded first; both ways lead to complete(), also when there is nothing to transfer.
 * dispose() announces the update and ends the caller's handle.
 */
#include "game/dataBase/drive_data.h"

#include "game/callers.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/sample.h"

namespace game {

void DriveDataCommand::execute(const platform::Notification& notification) {
    const auto* body = notification.body<DriveDataVO>();
    const platform::Value data = body ? body->data : notification.value();
    if (body) progress_ = body->progress;
    if (data.isText()) {
        tarvex::Sample::requestContent(data.asText(), {this, &DriveDataCommand::onFile});
        return;
    }
    if (data.isSet()) send(GameNotifications::DATA_TRANSFER, platform::make<UpdateDataVO>(data));
    complete();
}

void DriveDataCommand::onFile(const tarvex::Result& result) {
    const auto* file = result.data().object<tarvex::DataJSON>();
    if (!file) {
        complete();
        return;
    }
    // Held so that dispose() can pass it to endHandle together with the progress.
    loaded_ = result.data();
    transferData(file->data, {}, {this, &DriveDataCommand::complete});
}

void DriveDataCommand::dispose() {
    send(GameNotifications::DATA_UPDATED);
    endHandle(progress_, loaded_);
    Command::dispose();
}

}  // namespace game
