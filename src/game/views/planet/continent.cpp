/*
 * Runs one continent of the planet. The constructor gathers the clips that play by themselves,
 * makes a place for each episode and strikes out the clips that belong to a place; activate() and
 * deactivate() then start and stop the remaining ones together with the clouds.
 */
#include "game/views/planet/continent.h"

#include <algorithm>
#include <utility>

#include "game/dataBase/progress/world.h"
#include "game/views/planet/episode_place.h"
#include "game/views/stage.h"
#include "platform/scene/calm.h"
#include "tarvex/utils/components/button_component.h"

namespace game {

using platform::DisplayObject;
using platform::Ref;
using tarvex::IClip;

namespace {

/// In radians a frame.
constexpr double CLOUDS_SPEED = 0.001;

/// The frames of a button are its states.
bool playsByItself(DisplayObject& element) {
    // activate() and deactivate() cast what passes here to IClip without a test, so nothing but
    // clips may pass.
    auto* const layout = dynamic_cast<tarvex::Composition2D*>(&element);
    return layout ? !layout->hasComponent<tarvex::ButtonComponent>() : !!dynamic_cast<IClip*>(&element);
}

}  // namespace

// An ID below 1 is raised to 1. `order_` reads `alias_`, so the alias must stay declared before
// it.
PlanetManager::PlanetManager(tarvex::Composition2D& composition, std::string alias)
    : view_(&composition),
      alias_(std::move(alias)),
      order_(std::max(1, world().getPlanetIDByAlias(alias_))),
      clouds_(&composition.child("clouds")) {
    view_->setName(alias_);
    view_->forEachExemplar([this](DisplayObject& element) {
        if (playsByItself(element)) decorations_.push_back(&element);
    });
    int number = 0;
    for (EpisodeData* const episode : world().fillEpisodesOnPlanet(alias_)) {
        // A null stands for an episode still to come and takes the next number: after episode 7,
        // two nulls become 8 and 9.
        number = episode ? episode->order() : number + 1;
        places_.push_back(platform::make<EpisodePlace>(*view_, episode, number));
        places_.back()->removeInteractiveFromList(decorations_);
    }
}

PlanetManager::~PlanetManager() = default;

void PlanetManager::activate() {
    everyFrame({this, &PlanetManager::turnClouds});
    for (const Ref<DisplayObject>& clip : decorations_) dynamic_cast<IClip&>(*clip).play();
}

void PlanetManager::deactivate() {
    stopEveryFrame({this, &PlanetManager::turnClouds});
    for (const Ref<DisplayObject>& clip : decorations_) dynamic_cast<IClip&>(*clip).stop();
}

void PlanetManager::turnClouds() {
    if (clouds_->isStill()) return;
    const platform::Calm calm;
    // At 60 frames a second this makes 0.06 radians, a full turn in about 105 seconds.
    clouds_->setRotation(clouds_->rotation() + CLOUDS_SPEED);
}

void PlanetManager::updateContent() {
    for (const Ref<EpisodePlace>& place : places_) place->updateContent();
}

void PlanetManager::dispose() {
    // The list is emptied before the first place ends, so a refresh meanwhile would find none.
    for (const Ref<EpisodePlace>& place : std::exchange(places_, {})) place->dispose();
    decorations_.clear();
    // One that is not in front hangs nowhere, so no layer would end it.
    view_->dispose();
    Object::dispose();
}

}  // namespace game
