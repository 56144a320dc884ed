#pragma once

#include <optional>
#include <vector>

#include "platform/facade/facade.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// The camera of the moon. The land follows a finger with a little delay and coasts when it is let go; only
/// the episodes near the stage are drawn. It comes and goes with the moon's screen.
class MoonControlMediator final : public platform::Mediator {
public:
    static constexpr double EPISODE_WIDTH = 1434;
    static constexpr double EPISODE_HEIGHT = 944;
    static constexpr double OFFSET_BOT = 148;
    static constexpr double OFFSET_TOP = 150;

    /// What is drawn of one episode; either may be missing.
    struct Storey {
        platform::Ref<tarvex::Composition2D> land, clouds;
    };

    /// Moves `land` within its parent. The storeys come from the bottom up.
    MoonControlMediator(tarvex::Composition2D& land, std::vector<Storey> storeys);
    void onRegister() override;

    /// Brings a point of the land as near the middle of the stage as the edges allow.
    void focus(platform::Point point, double seconds = 0);

private:
    /// A finger on the land.
    struct Drag {
        platform::Point grip;  // from the land's corner to the finger
        platform::Point finger;
    };

    /// As soon as there is a stage, and a moon to show on it.
    void start();
    void onTouch(const platform::Event& event);
    void onNavigation(const platform::Notification& navigation);
    void step();
    void glideTo(platform::Point place, double seconds);
    void stopGliding();
    bool isGliding() const { return glide_ && glide_->running(); }
    void moveTo(platform::Point place);

    platform::Ref<tarvex::Composition2D> land_;
    std::vector<Storey> storeys_;
    std::optional<Drag> drag_;
    platform::Point velocity_;  // points a step
    platform::Point target_;    // moved by the glide
    platform::Ref<platform::Tween> glide_;
    /// The storey that the scroll buttons have last aimed at.
    int aimedAt_ = 0;
};

}  // namespace game
