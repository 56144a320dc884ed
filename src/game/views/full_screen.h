#pragma once

#include "platform/app/native_stage.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// While it is registered, a landscape fills the bars that a wide or a tall window leaves round the stage.
class FullScreenMediator final : public platform::Mediator {
public:
    void onRegister() override;
    void dispose() override;

private:
    void onPicture(const tarvex::Result& result);

    platform::Weak<platform::NativeStage> stage_;
};

}  // namespace game
