#include "game/views/map/map_actors.h"

#include "game/views/widgets/texts.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using tarvex::Composition2D;

MapActors::MapActors(Composition2D& map) : map_(&map) {
    for (Composition2D* ruin : named("meta_")) ruin->child("sign").setVisible(false);
    writeTexts();
}

void MapActors::writeTexts() {
    for (Composition2D* cage : named("chick_"))
        cage->child<tarvex::Text2D>("chick_cage_idle.cloud.text").setText(localized("map_chick_idle"));
}

std::vector<Composition2D*> MapActors::named(std::string_view prefix) const {
    std::vector<Composition2D*> found;
    map_->forEachExemplar([&](platform::DisplayObject& child) {
        auto* clip = dynamic_cast<Composition2D*>(&child);
        if (clip && child.name().starts_with(prefix)) found.push_back(clip);
    });
    return found;
}

}  // namespace game
