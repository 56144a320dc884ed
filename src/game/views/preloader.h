#pragma once

#include <string_view>

#include "platform/app/timers.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace tarvex {
class ButtonComponent;
}

namespace game {

/// The screen over the start and over each reload: a short comic that ends at Play and Connect, then a bar
/// that follows the first screen's loading. It closes itself when that is ready.
class PreloaderRenderMediator final : public platform::Mediator {
public:
    static constexpr std::string_view NAME = "PreloaderRenderMediator";

    void onRegister() override;
    void dispose() override;

    /// How far the first screen is, from 0 to 1; 1 closes the preloader.
    void setPercent(double time);
    /// Ends when the preloader closes.
    const platform::Ref<tarvex::Progress>& progress() const { return progress_; }
    /// Called once when the player goes on; at once when he has already.
    void setOnPlayBtnPush(const platform::Callback<>& callback);

private:
    void onGraphics();
    void onComic(const tarvex::Result& result);
    void buildScreen();
    void onFirstStep();
    void prepareButton(std::string_view name, const platform::Callback<>& onPush);
    void refillTexts();
    void connect();
    void goOn();
    void onSecond();
    void showTip();
    void fill();

    platform::Callback<> onPlayBtnPush_;
    bool goesOn_ = false;
    platform::Ref<tarvex::Progress> progress_ = tarvex::Progress::get();
    platform::Ref<tarvex::Sprite2D> container_;
    platform::Ref<tarvex::Composition2D> comic_;
    double shown_ = 0;
    bool fillArmed_ = false;  // everything was ready at once: the bar runs to the end all the same
    int fillCount_ = 0;
    int seconds_ = -1;
    int lastTip_ = -1;
    platform::Timers::Id fillTimer_ = 0;
};

}  // namespace game
