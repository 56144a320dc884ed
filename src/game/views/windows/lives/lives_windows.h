#pragma once

#include <string_view>

#include "game/views/windows/game_window.h"

namespace game {

/// A stall with three ways to play on: a refill for coins, friends, and two times without limit for money.
/// Opened by `screens::openLivesWindow`.
class LivesWindow : public GameWindow {
public:
    /// What differs between the earth's stall and the moon's.
    struct Stall;
    const Stall& stall() const { return stall_; }

protected:
    LivesWindow(std::string_view name, Commands its, const Stall& stall);

private:
    void fill() override;
    void backdropTouched() override;

    const Stall& stall_;
};

class ExtraLivesMediator final : public LivesWindow {
public:
    static constexpr std::string_view NAME = "ExtraLivesMediator";
    ExtraLivesMediator();
};

class GetBalloonsMediator final : public LivesWindow {
public:
    static constexpr std::string_view NAME = "GetBalloonsMediator";
    GetBalloonsMediator();
};

}  // namespace game
