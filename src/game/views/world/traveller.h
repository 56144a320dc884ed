#pragma once

#include "platform/tween/tween.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// The hero or the raven, who go from marker to marker. The layout has the labels "idle" and "move", each
/// with a clip of that name.
class Traveller {
public:
    /// The way that the bird looks in its drawing.
    enum class Drawn { right, left };

    Traveller() = default;
    Traveller(platform::Ref<tarvex::Composition2D> view, Drawn drawn, double fps, bool withHelmet);

    /// Null for a traveller who has no picture yet.
    const platform::Ref<tarvex::Composition2D>& view() const { return view_; }
    /// Hops for joy until he flies on, if his layout has the label "cheer".
    void cheer();
    /// Flies there in a bow, looking ahead, and stands again before `then` is called.
    platform::Ref<platform::Tween> flyTo(platform::Point target, double seconds,
                                         const platform::Callback<>& then);

    /// The same bow for something that he takes along.
    static platform::Ref<platform::Tween> carry(platform::DisplayObject& thing, platform::Point target,
                                                double seconds);

private:
    platform::Ref<tarvex::Composition2D> view_;
    Drawn drawn_ = Drawn::right;
};

}  // namespace game
