#pragma once

#include <string_view>

#include "game/views/prizes.h"
#include "game/views/windows/game_window.h"

namespace game {

class ListView;

/// The running rating event: what counts, who leads, and the way to its prizes where it has a progress panel.
class EventsWindowMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "EventsWindowMediator";

    EventsWindowMediator();
    void takePrize();

private:
    void fill() override;
    void opened() override;
    void fillTabs(bool withProgress);
    void showPage(std::string_view page);
    void fillRow(tarvex::Composition2D& row, int index);
    void fillProgress();
    ListView& list() const;
};

/// The player's place at the end of an event. It pays his prize.
class EventsFinishWindowMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "EventsFinishWindowMediator";

    EventsFinishWindowMediator();

private:
    void fill() override;
    void opened() override { takeReward(); }
    void leaving() override;
    void takeReward();

    platform::Ref<Prizes> prizes_;
};

/// Turns a clip of the birds who hold events to the one who holds this.
void showEventHost(tarvex::Composition2D& hosts, std::string_view character);

}  // namespace game
