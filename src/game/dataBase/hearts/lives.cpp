#include "game/dataBase/hearts/lives.h"

#include "tarvex/framework/base_notifications.h"
#include "tarvex/utils/log.h"

namespace game {

void LivesProxy::read(const platform::Value& block, const Keys& keys) {
    int seconds = 0;
    for (const auto& [key, value] : block.fields()) {
        if (key == keys.count) {
            readCount(block, key, count_);
        } else if (key == keys.restoreTimeout) {
            if (readKey(block, key, seconds)) restore_.set(seconds);
        } else if (key == keys.unLimitTime) {
            if (readKey(block, key, seconds)) unlimited_.set(seconds);
        } else {
            tarvex::log::warning("[" + std::string(keys.parser) + "] Field [" + key +
                                 "] not found or not updated");
        }
    }
}

void LivesTicker::onRegister() {
    addNotificationListener(tarvex::BaseNotifications::TICKER_STEP_SECOND, {this, &LivesTicker::onSecond});
}

void LivesTicker::onSecond() {
    if (lives_->isUnLimit()) {
        countUnlimited();
    } else if (!lives_->isFull() && lives_->restore_.running()) {
        countRestoring();
    } else {
        lives_->stopRestoring();
        show({});
        view().del(*this);
    }
}

void LivesTicker::countUnlimited() {
    lives_->unlimited_.tick();
    if (!lives_->isUnLimit()) return askForLife();
    show(dialText(lives_->unLimitTime()));
}

void LivesTicker::countRestoring() {
    lives_->restore_.tick();
    if (lives_->restore_.running())
        return show(tarvex::StringUtility::convertSeconds(lives_->restoreTimeout()));
    lives_->dial_.clear();
    askForLife();
}

void LivesTicker::show(std::string dial) {
    lives_->dial_ = std::move(dial);
    send(tickNotification_);
}

}  // namespace game
