#pragma once

#include <string>
#include <string_view>

#include "game/dataBase/products/products.h"
#include "game/views/windows/game_window.h"

namespace game {

class FortuneWheel;
class Prizes;

/// The wheel of fortune. A spin is free while the player has free ones; then it costs a video while he has
/// views left, and then coins.
class FortuneMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "FortuneMediator";

    FortuneMediator();
    ~FortuneMediator() override;

    /// The wheel turns, or the video for it runs: nothing can be pressed, and the window stays.
    bool iProcessing() const;
    const FortuneWheel& wheel() const { return *wheel_; }

    void spinForCoins();
    void spinForVideo();
    void dispose() override;

private:
    void fill() override;
    void opened() override;
    void backdropTouched() override;
    /// Shows the way to spin that is the player's now.
    void updateContent();
    /// False when the spin was refused.
    bool twistTheWheel(bool paidByVideo);
    void spinToPrize();
    void showPrize();
    void setBirdCheering(bool cheering);

    platform::Ref<FortuneWheel> wheel_;
    bool videoFailed_ = false;
    /// It is paid before the wheel turns.
    platform::Ref<Prizes> prizes_;
};

/// "20 coins, a frog and 30 min of endless lives".
std::string rewardsInWords(const Products& rewards);

}  // namespace game
