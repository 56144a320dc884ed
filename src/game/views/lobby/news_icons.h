#pragma once

#include <map>

#include "game/views/kits.h"
#include "game/views/lobby/lobby_piece.h"

namespace game {

struct NewsData;

/// An icon for each news item, which opens it again. The planet has no room for them.
class NewsIcons final : public LobbyPiece {
public:
    explicit NewsIcons(LobbyGUI& gui);
    void refresh() override;

private:
    void place(const NewsData& item, const platform::Ref<platform::DisplayObject>& icon);

    Kits kits_;
    std::map<std::string, platform::Ref<platform::DisplayObject>> icons_;
};

}  // namespace game
