#pragma once

#include <string>
#include <string_view>

#include "game/views/windows/game_window.h"

namespace game {

/// Says that something needs the network. Opened by `screens::openNoInternet`.
class NoInternetMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "NoInternetMediator";
    NoInternetMediator();
};

/// The game cannot go on as it is, and the one button is the way out. Opened by `screens::openSessionLost`.
class SessionUndefinedMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "SessionUndefinedMediator";
    /// One of `screens::SessionKey`.
    explicit SessionUndefinedMediator(std::string_view key = {});
    const std::string& key() const { return key_; }

private:
    void fill() override;

    std::string key_;
};

/// The player's state does not reach the disk, or could not be read from there.
class NotSavedMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "NotSavedMediator";
    enum class Trouble { saving, reading };
    explicit NotSavedMediator(Trouble trouble = Trouble::saving);

private:
    void fill() override;

    const Trouble trouble_;
};

/// Tells him so once, on a map and when nothing else is going on there.
class SavingWatchMediator final : public platform::Mediator {
public:
    void onRegister() override;

private:
    void look();
    bool told_ = false;
};

}  // namespace game
