/*
 * Tracks which episodes the planet has already shown awake, where the hero stands and which
 * continent opens first. Registration loads the settings and hooks a command to the data
 * transfers; once progress is initialized, that command takes the starting state and removes
 * itself.
 */
#include "game/dataBase/planet/planet_proxy.h"

#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "tarvex/framework/common/app_proxy.h"

namespace game {

namespace {

/// Runs once, as soon as the login has brought the world.
struct AfterUpdateLobbyProxyCommand final : platform::Command {
    void execute(const platform::Notification&) override {
        if (const auto& progress = *model().get<ProgressProxy>(); progress.isInitialized()) {
            PlanetProxy& planet = *model().get<PlanetProxy>();
            planet.prepareMarkersStates();
            control().del<AfterUpdateLobbyProxyCommand>();
            // A target that was set before the login is kept.
            if (planet.targetContinent.empty())
                planet.targetContinent = progress.world().lastUnlockedContinent();
        }
        complete();
    }
};

}  // namespace

void PlanetProxy::onRegister() {
    settings_ = model().get<tarvex::AppProxy>()->getTypeConfig("lobby");
    afterTransfer<AfterUpdateLobbyProxyCommand>();
}

bool PlanetProxy::isShown(std::string_view episodeAlias) const {
    const auto found = episodes.find(episodeAlias);
    // An episode that is not in the map counts as not shown.
    return found != episodes.end() && found->second;
}

bool PlanetProxy::isKnown() {
    const auto endsAtGate = [](const EpisodeData& episode) {
        return episode.lock() && episode.lastLevel() && episode.lastLevel()->isPassed();
    };
    const int taught = TutorialProxy::levelOrderOf(TutorialStep::GO_TO_WORLD_MAP);
    // The check for above 0 matters: with 0, any player would pass the comparison. Otherwise one
    // passed last level before a gate is enough.
    return (taught > 0 && reachedLevelOrder() >= taught) || !world().fillEpisodesList(endsAtGate).empty();
}

EpisodeData* PlanetProxy::heroEpisode() const {
    EpisodeData* const last = world().lastUnlockedEpisode();
    const bool gateIsClosed = model().get<EpisodesProxy>()->isShut();
    // With episode 3 unlocked last and its gate shut, this gives 4; with no next episode it stays
    // at 3.
    return last && gateIsClosed && last->next() ? last->next() : last;
}

void PlanetProxy::prepareMarkersStates() {
    // The qualifier is needed, since the local name hides the function.
    const WorldProxy& world = game::world();
    const EpisodeData* const reached = world.lastUnlockedEpisode();
    episodes.clear();
    // If episode 3 is reached, orders up to 3 are marked true and 4 false; with none reached, all
    // are false.
    for (const EpisodeData* episode : world.fillEpisodesList())
        episodes[episode->alias()] = reached && episode->order() <= reached->order();
}

}  // namespace game
