#pragma once

#include <string>

#include "platform/app/timers.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// The raven's speech bubble. It grows out of his beak, and fades for as long as it would cover the aim line
/// or a ball.
class TooltipEnemy final : public platform::Object {
public:
    explicit TooltipEnemy(tarvex::Composition2D& bubble);

    /// New words take the place of those that are shown, and have their own time.
    void show(const std::string& words, double milliseconds, const platform::Callback<>& then);

private:
    void hide();
    void giveWay();

    platform::Ref<tarvex::Composition2D> bubble_;
    const platform::Rect area_;  // on the stage
    platform::Timers::Id timer_ = 0;
    bool faded_ = false;
};

}  // namespace game
