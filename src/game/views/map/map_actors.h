#pragma once

#include "tarvex/framework/render/compositions/composition.h"

namespace game {

class MapChicks;
class MapRepairs;

/// Those who live on an episode's map beside its levels: the caged chicks and the things to
/// repair.
class MapActors final : public platform::Object {
public:
    explicit MapActors(tarvex::Composition2D& map);
    ~MapActors() override;

    /// After a change of the language.
    void writeTexts();

private:
    platform::Ref<MapChicks> chicks_;
    platform::Ref<MapRepairs> repairs_;
};

}  // namespace game
