#pragma once

#include <string_view>
#include <vector>

#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// The caged chicks of an episode. One whose level has been won since the player was last here breaks out and
/// flies home.
class MapChicks final : public platform::Object {
public:
    MapChicks(tarvex::Composition2D& map, std::string_view episodeAlias);

    void writeTexts();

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
