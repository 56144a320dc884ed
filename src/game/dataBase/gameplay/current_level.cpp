#include "game/dataBase/gameplay/current_level.h"

#include <cstdlib>

namespace game {

void CurrentLevelProxy::prepareNewLevel(std::string key, platform::Ref<tarvex::HexLevelDefinition> design) {
    alias_ = std::move(key);
    definition_ = std::move(design);
}

int CurrentLevelProxy::order() const {
    if (alias_.empty()) return -1;
    const std::size_t number = alias_.rfind('_');
    return number == std::string::npos ? 0 : std::atoi(alias_.c_str() + number + 1);
}

}  // namespace game
