#pragma once

#include <array>

#include "game/mechanics/game.h"

namespace game {

/// Night falls over the room, and two fans of light sweep through it.
class Floodlights {
public:
    void connect(tarvex::Composition2D& room);
    void disconnect() { *this = {}; }
    /// Every frame: how dark it is to get, from 0 for day to 1.
    void update(double night);

private:
    struct Fan {
        tarvex::Ref<platform::DisplayObject> view;
        double speed = 0;  // radians a frame
    };
    std::array<Fan, 2> fans_;
    tarvex::Ref<platform::DisplayObject> darkness_;
};

/// The riot of colours: enough matches in a row double all points, and the lights go on, until the first
/// miss.
class RiotOfColorsProcess final : public tarvex::Process {
protected:
    void start() override;
    void end() override;
    void updateBefore() override;

private:
    void onHit();
    void onMiss();

    int hitsGoal_ = 0;
    int hitsInARow_ = 0;
    bool playing_ = false;
    Floodlights lights_;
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

/// The feast from the win to the end of the level: lights, and petals that rain over the room.
class LevelWinEffectProcess final : public tarvex::Process {
protected:
    void start() override;
    void end() override;
    void updateBefore() override;

private:
    Floodlights lights_;
    tarvex::Weak<tarvex::Entity> confetti_;
};

}  // namespace game
