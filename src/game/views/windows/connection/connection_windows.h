#pragma once

#include <cstdint>
#include <optional>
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

/// The session, the game's build or the shop cannot go on as they are. Opened by `screens::openSessionLost`.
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

/// Whoever gets that window for his session or for a newer build leaves the game by it, and would lose a
/// level with its life: it waits until he is on a map.
class SessionWatchMediator final : public platform::Mediator {
public:
    void onRegister() override;
    void tell(std::string_view key);
    bool waits() const { return waiting_.has_value(); }
    /// He goes on here. A server that ends this session as well, and names no other device, is not listened
    /// to for a while, since it would keep him from his game.
    void leaveInPeace();

private:
    void look();

    std::optional<std::string> waiting_;
    std::int64_t peaceUntilMs_ = 0;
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
