#pragma once

#include <string>

#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// The balloon of an episode's bonus level. It counts the episode's stars, and takes the player to its level
/// once he has enough; when that is won, it has left.
class BonusLevelSpot final : public platform::Object {
public:
    BonusLevelSpot(tarvex::Composition2D& view, std::string episodeAlias, int stars);

    /// After a change of the language.
    void writeHint();

private:
    void activate();
    void makePlayable();

    platform::Ref<tarvex::Composition2D> view_;
    std::string episodeAlias_;
    std::string levelAlias_;
    int starsNeed_ = 0;
    bool reached_ = false;
};

}  // namespace game
