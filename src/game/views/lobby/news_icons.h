#pragma once

#include <map>

#include "game/views/kits.h"
#include "game/views/lobby/lobby_piece.h"

namespace game {

struct NewsData;

/// An icon for each news item, which opens it again.
class NewsIcons final : public LobbyPiece {
public:
    explicit NewsIcons(LobbyGUI& gui);
    void refresh() override;

private:
    struct Icon {
        platform::Ref<platform::DisplayObject> view;  // null until it has come
        platform::Point overMaps;
    };
    void place(const NewsData& item, const platform::Ref<platform::DisplayObject>& icon);
    void arrange() const;

    Kits kits_;
    std::map<std::string, Icon> icons_;
};

}  // namespace game
