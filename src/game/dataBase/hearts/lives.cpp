#include "game/dataBase/hearts/lives.h"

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

}  // namespace game
