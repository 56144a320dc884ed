// The windows that he meets only now and then, by the lists of the game's settings.

#include "album/steps.h"
#include "game/views/windows/boosters/new_booster_window.h"

namespace album {

using namespace game;

Pages rareWindowPages() {
    Pages all;
    const platform::Value boosters = contentFile("settings/data/boosters.json")["boosters"];
    for (const auto& [booster, entry] : boosters.fields()) {
        all.push_back(
            {"new-" + booster, "NewBoosterMediator", {.level = 24}, {open<NewBoosterMediator>(booster)}});
    }
    return all;
}

}  // namespace album
