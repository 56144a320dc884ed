#pragma once

#include "game/views/windows/game_window.h"

namespace game {

struct MetaQuestDataVO;

/// The repairs of one episode, with their prices. The one that is bought is mended when the window has gone.
class MetaGameMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "MetaGameMediator";
    explicit MetaGameMediator(std::string episodeAlias);

    void writeTexts();
    void dispose() override;

private:
    void fill() override;
    void opened() override;
    void fillRow(tarvex::Composition2D& row, int index);
    void showLater(const std::string& link, tarvex::Composition2D& place);
    void buy(const MetaQuestDataVO& quest);
    void sellFeathers();

    std::string episodeAlias_;
    Kits pictures_;
};

}  // namespace game
