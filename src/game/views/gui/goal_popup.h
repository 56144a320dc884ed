#pragma once

#include <string_view>

#include "game/screens.h"
#include "platform/core/guard.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// Tells the goal before the first shot; a tap anywhere takes it away. The level waits from its registration
/// until its removal, whoever removes it.
class PopupStartLevelMediator final : public platform::Mediator {
public:
    static constexpr std::string_view NAME = screens::ScreenName::GOAL;
    void onRegister() override;
    void dispose() override;

private:
    void load();
    void show(const tarvex::Result& result);
    void onTouch(const platform::Event& event);
    void close();
    void end() { view().del(*this); }

    platform::Ref<tarvex::Composition2D> banner_;
    bool holdsLevel_ = false;
    platform::Switch::Guard ceremony_, reading_;
};

}  // namespace game
