#pragma once

#include <array>

#include "game/mechanics/game.h"

namespace game {

/// The riot of colours: enough matches in a row double all points, darken the room and let two floodlights
/// sweep over it, until the first miss.
class RiotOfColorsProcess final : public tarvex::Process {
protected:
    void start() override;
    void end() override;
    void updateBefore() override;

private:
    struct Floodlight {
        tarvex::Ref<platform::DisplayObject> view;
        double speed = 0;  // radians a frame
    };

    void onHit();
    void onMiss();

    int hitsGoal_ = 0;
    int hitsInARow_ = 0;
    bool playing_ = false;
    std::array<Floodlight, 2> lights_;
    tarvex::Ref<platform::DisplayObject> darkness_;
};

/// Has the player cheered when many balls go at once. How many is drawn anew each time.
class ExclamationProcess final : public tarvex::Process {
protected:
    void start() override;

private:
    /// Whether so many balls reach the goal, which is then drawn anew.
    bool reaches(int balls, int& goal, std::string_view key) const;
    int drawGoal(std::string_view key) const;

    int greatGoal_ = 0;
    int incredibleGoal_ = 0;
};

}  // namespace game
