#pragma once

#include <string>
#include <vector>

#include "tarvex/framework/render/compositions/composition.h"

namespace game {

class EpisodePlace;

/// One continent of the planet: its picture, a place for each of its episodes, and the clouds that circle it.
class PlanetManager final : public platform::Object {
public:
    PlanetManager(tarvex::Composition2D& composition, std::string alias);
    ~PlanetManager() override;

    tarvex::Composition2D& view() const { return *view_; }
    const std::string& alias() const { return alias_; }
    /// Its number on the carousel, from 1.
    int order() const { return order_; }

    /// Its clouds and decorations move only while it is in front.
    void activate();
    void deactivate();
    void updateContent();
    void dispose() override;

private:
    void turnClouds();

    platform::Ref<tarvex::Composition2D> view_;
    std::string alias_;
    int order_;
    std::vector<platform::Ref<EpisodePlace>> places_;
    std::vector<platform::Ref<platform::DisplayObject>> decorations_;  // the clips among them
    platform::Ref<platform::DisplayObject> clouds_;
};

}  // namespace game
