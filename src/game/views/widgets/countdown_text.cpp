/*
 * Attaches a component to a text that asks for the remaining time on each frame, and rewrites the
 * text only when the whole second changes.
 */
#include "game/views/widgets/countdown_text.h"

#include <cmath>

#include "game/dataBase/countdown.h"
#include "game/views/widgets/texts.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

namespace {

class CountdownText final : public tarvex::ComponentBase {
public:
    CountdownText(std::function<double()> secondsLeft, platform::Callback<> onZero)
        : secondsLeft_(std::move(secondsLeft)), onZero_(std::move(onZero)) {}

private:
    void init() override {
        view()->addEventListener(platform::Event::enterFrame, {this, &CountdownText::onStep});
        write(std::ceil(secondsLeft_()));
    }
    void onStep() {
        // Rounded up, so 4.2 seconds show as 5, and zero appears only when no time is left.
        const double left = std::ceil(secondsLeft_());
        if (left != shown_) write(left);
        // The field is emptied before the call, so later frames at zero do not repeat it, even if
        // the callback itself takes long to have an effect.
        if (left <= 0) std::exchange(onZero_, {})();
    }
    void write(double left) {
        shown_ = left;
        showTime(*view<tarvex::Text2D>(), dialText(static_cast<int>(left)));
    }

    std::function<double()> secondsLeft_;
    platform::Callback<> onZero_;
    double shown_ = 0;
};

}  // namespace

void showCountdown(tarvex::Text2D& text, std::function<double()> secondsLeft, platform::Callback<> onZero) {
    // The former countdown goes first, or two components would write different times to the same
    // text.
    text.removeComponent<CountdownText>();
    text.addComponent<CountdownText>(std::move(secondsLeft), std::move(onZero));
}

}  // namespace game
