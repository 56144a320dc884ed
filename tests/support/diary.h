/*
 * Turns a level's events into short notes and keeps its own tally of balls beside them. The
 * listeners set up in the constructor write a note at once or sort a payment by its points, and
 * correct the tally by what they announced. `read` then compares the tally with the grid, adds
 * what no event explained, appends the payments and empties everything for the next look.
 */
#pragma once

#include <map>
#include <string>
#include <utility>

#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/scoring.h"

/// Writes down in a few words what happens in a running level, so that a test can show it to a reader:
/// "lands 2:5, 4 burst, 1 falls, 4×10 1×20". A level's end makes it fall silent.
class Diary {
public:
    // The first count is taken here, so the balls of a level that is already built are not news.
    explicit Diary(game::Game& game) : game_(&game), balls_(balls()) {
        using tarvex::EngineEvents;
        hear(EngineEvents::BUBBLE_JOIN_TO_GRID, [this](const tarvex::Entity* shot) {
            const auto* place = shot->get<tarvex::GridItemComponent>();
            if (place) note("lands " + std::to_string(place->line()) + ":" + std::to_string(place->order()));
            ++balls_;
        });
        hear(EngineEvents::HIT_TARGET, [this](const tarvex::Entity* match) {
            const int count = match->get<tarvex::SimilarDestrComponent>()->count();
            note(std::to_string(count) + (count == 1 ? " bursts" : " burst"));
            balls_ -= count;
        });
        hear(EngineEvents::UNCONNECTED_GROUP, [this](const tarvex::Entity* group) {
            const int count = group->get<tarvex::UnconnectedGroupComponent>()->count();
            note(std::to_string(count) + (count == 1 ? " falls" : " fall"));
            balls_ -= count;
        });
        hear(game::MechanicsEvents::SCORE_COLLECTED, [this](const tarvex::Entity* record) {
            ++payments_[record->get<game::ScoreComponent>()->score];
        });
        hear(game::MechanicsEvents::START_RIOT_OF_COLORS, [this](auto*) { note("a riot begins"); });
    }

    void note(const std::string& words) { text_ += (text_.empty() ? "" : ", ") + words; }

    /// What has happened since the last look.
    std::string read() {
        // Only what the events left unexplained: a tally of 30 and a grid of 33 give "3 more
        // come".
        const int now = balls(), changed = now - std::exchange(balls_, now);
        if (changed != 0) note(std::to_string(std::abs(changed)) + (changed > 0 ? " more come" : " more go"));
        std::string paid;
        for (const auto& [points, times] : std::exchange(payments_, {}))
            paid += (paid.empty() ? "" : " ") + std::to_string(times) + "×" + std::to_string(points);
        if (!paid.empty()) note(paid);
        return std::exchange(text_, {});
    }

private:
    template <class F>
    void hear(std::string_view event, F&& listener) {
        game_->addListener(event, tarvex::EventBus::Listener::unowned(std::forward<F>(listener)));
    }
    int balls() const {
        const auto* grid = game_->grid()->get<tarvex::GridComponent>();
        // What lies on line -1 is not counted: 40 items with 11 of them there are 29 balls.
        return grid->itemsCount() - grid->itemsOnLine(-1);
    }

    game::Game* game_;
    // Stays below `game_`: its first value comes from `balls()`, which reads that pointer.
    int balls_;
    std::string text_;
    std::map<int, int> payments_;
};
