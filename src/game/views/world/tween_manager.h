#pragma once

#include <vector>

#include "platform/core/object.h"
#include "platform/core/value.h"

namespace platform {
class DisplayObject;
}

namespace game {

/// Moves the decorations of the map, the planet and the moon by the scripts in their settings:
///
///     "cloud": {"start": {"x": -100},
///               "commands": [{"duration": [40, 60], "to": {"x": 1040}, "ease": "Linear.easeNone"},
///                            {"to": {"x": -100}}]}
///
/// The commands run one after the other, for ever, while the element is on the stage. One with a duration is
/// a tween, or a pause where it has no "to"; one without sets its values at once. A list as a value calls the
/// member of that name, and `"play": []` also waits for the end of the element's clip.
///
/// A faulty script is reported and stops; the others go on.
class TweenManager final : public platform::Object {
public:
    TweenManager();
    ~TweenManager() override;

    void applyConfig(platform::DisplayObject& target, const platform::Value& tweenConfig);
    /// Stops all scripts, and every other tween of their elements.
    void dispose() override;

private:
    class TweenInfo;
    std::vector<platform::Ref<TweenInfo>> scripts_;
};

}  // namespace game
