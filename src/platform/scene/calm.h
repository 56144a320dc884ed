#pragma once

namespace platform {

/// While one exists, whatever changes on the stage is in no hurry to be seen: it may wait for the next step.
/// So a scene in which only such things move is drawn 30 times a second, and is as smooth.
class Calm {
public:
    explicit Calm(bool isCalm = true) : isCalm_(isCalm) { holders_ += isCalm_; }
    ~Calm() { holders_ -= isCalm_; }
    Calm(const Calm&) = delete;
    Calm& operator=(const Calm&) = delete;

    /// Clips of this rate, or a slower one, are calm.
    static constexpr double fps = 31;

    static bool reigns() { return holders_ > 0; }

private:
    static inline int holders_ = 0;
    bool isCalm_;
};

}  // namespace platform
