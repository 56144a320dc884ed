#pragma once

#include <string_view>
#include <vector>

#include "game/views/world/traveller.h"

namespace game {

/// The caged chicks of an episode. One whose level has been won since the player was last here breaks out and
/// flies home.
class MapChicks final : public platform::Object {
public:
    MapChicks(tarvex::Composition2D& map, std::string_view episodeAlias);

    void writeTexts();
    /// Where those that are still caged call for help.
    Sights calls() const;

private:
    struct Cage {
        platform::Ref<tarvex::Composition2D> view;
        int level = 0;
    };
    void breakOut(tarvex::Composition2D& cage);
    void flyHome(tarvex::Composition2D& cage);

    std::vector<Cage> cages_;
};

}  // namespace game
