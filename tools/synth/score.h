#pragma once

#include <vector>

#include "synth/player.h"

namespace synth {

struct Event {
    static constexpr int noPitch = -100;
    const Part::Track* track;
    int number;
    Note note;
};

// All notes of a recipe, with the small unevenness of people who play together.
class Score {
public:
    Score(const Recipe& recipe, Random& random);

    const std::vector<Event>& events() const { return events_; }
    double seconds() const { return bars_ * recipe_.bar; }

private:
    void write(const Part::Track& track, const Part& part);
    double timeOf(std::size_t bar, double place) const;
    double swell(std::size_t bar, double place) const;
    double accent(double beat);

    const Recipe& recipe_;
    Random& random_;
    std::vector<Event> events_;
    double bars_ = 0;  // written so far
};

}  // namespace synth
