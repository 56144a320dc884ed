#pragma once

#include <string>
#include <string_view>

#include "platform/core/value.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// The body of "DataTransfer": a part of the client state, the name of what produced it, and a handle. Every
/// feature's update command takes its own keys; one that needs time hangs a child on the handle.
struct UpdateDataVO final : platform::Object {
    explicit UpdateDataVO(platform::Value state, std::string_view source = {},
                          platform::Ref<tarvex::Progress> handle = {})
        : data(std::move(state)), type(source), progress(std::move(handle)) {}

    const platform::Value data;
    const std::string type;
    const platform::Ref<tarvex::Progress> progress;
};

/// Sends "DataTransfer", and calls `onUpdated` when every update command has done its part.
void transferData(const platform::Value& data, std::string_view type, const platform::Callback<>& onUpdated);
/// Sends "DataUpdated" then.
void transferData(const platform::Value& data, std::string_view type = {});

}  // namespace game
