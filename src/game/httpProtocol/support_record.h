#pragma once

#include <string>
#include <string_view>

#include "platform/core/value.h"
#include "tarvex/framework/common/progress.h"

namespace game {

struct LocalState;

/// The body of "SaveItemsInfoInLog": what has happened, and what the player had right after it. With these
/// the support can tell where his coins went.
struct SupportObjectLog final : platform::Object {
    explicit SupportObjectLog(std::string_view author = {}, platform::Value request = nullptr,
                              const LocalState* state = nullptr, platform::Ref<tarvex::Progress> handle = {});

    const std::string type;
    const platform::Value requestData;  // its session key masked
    const platform::Value offlineData;  // an empty object without a state
    const platform::Ref<tarvex::Progress> progress;
};

}  // namespace game
