/*
 * Builds the chicks and the repairs of the episode that the player's progress targets, and hands
 * text changes on to the chicks.
 */
#include "game/views/map/map_actors.h"

#include "game/dataBase/progress/progress_proxy.h"
#include "game/views/map/map_chicks.h"
#include "game/views/map/map_repairs.h"

namespace game {

MapActors::MapActors(tarvex::Composition2D& map) {
    const std::string& episode =
        platform::Facade::instance().model.get<ProgressProxy>()->world().targetEpisode;
    chicks_ = platform::make<MapChicks>(map, episode);
    repairs_ = platform::make<MapRepairs>(map, episode);
}

// Defined here, where both held types are complete; the header only declares them.
MapActors::~MapActors() = default;

void MapActors::writeTexts() { chicks_->writeTexts(); }

}  // namespace game
