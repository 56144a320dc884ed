#pragma once

#include <string>
#include <string_view>

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// The body of "UnlockMoonEpisode". The type is one of `MoonUnlockProxy`'s.
struct MoonUnlockVO final : platform::Object {
    explicit MoonUnlockVO(std::string_view type, platform::Ref<tarvex::Progress> handle = {})
        : unlockType(type), progress(std::move(handle)) {}

    const std::string unlockType;
    const platform::Ref<tarvex::Progress> progress;
};

/// Does the second task of the moon's lock.
class UnlockMoonEpisodeCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onAnswer(const platform::Value& state);
    void finish();

    platform::Ref<tarvex::Progress> progress_;
};

}  // namespace game
