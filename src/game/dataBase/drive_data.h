#pragma once

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// A client state, or the link of a file that holds one, and a handle that ends when the game has taken it.
struct DriveDataVO final : platform::Object {
    explicit DriveDataVO(platform::Value stateOrLink, platform::Ref<tarvex::Progress> handle = {})
        : data(std::move(stateOrLink)), progress(std::move(handle)) {}
    const platform::Value data;
    const platform::Ref<tarvex::Progress> progress;
};

/// Feeds data to the game as if a server had answered it. The body is a DriveDataVO, or its data alone.
class DriveDataCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
    void dispose() override;

private:
    void onFile(const tarvex::Result& result);

    platform::Ref<tarvex::Progress> progress_;
    platform::Body loaded_;
};

}  // namespace game
