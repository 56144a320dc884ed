#pragma once

#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// Those who live on an episode's map beside its levels: the caged chicks, the toucan and the things to
/// repair.
class MapActors final : public platform::Object {
public:
    explicit MapActors(tarvex::Composition2D& map);

    /// After a change of the language.
    void writeTexts();

private:
    /// The children whose names begin so.
    std::vector<tarvex::Composition2D*> named(std::string_view prefix) const;

    platform::Ref<tarvex::Composition2D> map_;
};

}  // namespace game
