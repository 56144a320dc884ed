#pragma once

#include <limits>
#include <string>

#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// A new view of what `Render::getView` has brought. Null when that could not be had, or is of another kind.
template <class View = platform::DisplayObject>
platform::Ref<View> viewFrom(const tarvex::Result& loaded) {
    auto* const blueprint = loaded.data().object<tarvex::ViewDefinition>();
    return blueprint ? blueprint->getNew<View>() : nullptr;
}

/// Puts a picture that `Render::getView` has brought into the middle of a clip, in the place of whatever was
/// there, and shrinks it to the room that it has. False, and the clip stays as it is, when it is no picture.
bool showPicture(tarvex::Composition2D& place, const tarvex::Result& loaded,
                 double width = std::numeric_limits<double>::max(),
                 double height = std::numeric_limits<double>::max());

/// Asks for the picture, and shows it so when it has come.
void loadPicture(tarvex::Composition2D& place, const std::string& link,
                 double width = std::numeric_limits<double>::max(),
                 double height = std::numeric_limits<double>::max());

/// Takes the colours from what is spent or shut.
void makeGrey(platform::DisplayObject& view);
/// Drains what is not yet to be had to a pale sage. `setFilter(nullptr)` wakes it.
void fallAsleep(platform::DisplayObject& view);

}  // namespace game
