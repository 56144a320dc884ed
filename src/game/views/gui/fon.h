#pragma once

#include <string_view>

#include "game/views/kits.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {
class Image2D;
}

namespace game {

/// The ground behind a level: that of its episode, and one for the whole moon.
class FonMediator final : public platform::Mediator {
public:
    static constexpr std::string_view NAME = "FonMediator";

    /// The handle ends when the picture is on the screen.
    explicit FonMediator(platform::Ref<tarvex::Progress> ready);
    ~FonMediator() override;
    void onRegister() override;
    void dispose() override;

    /// Dims it to half, and brightens it again.
    void blurIn() { tintTo(0.5); }
    void blurOut() { tintTo(1); }

private:
    void show(const tarvex::Result& result);
    void tintTo(double tint);
    void showTint();

    platform::Ref<tarvex::Progress> ready_;
    Kits kit_;
    platform::Ref<tarvex::Image2D> picture_;
    double tint_ = 1;
};

}  // namespace game
