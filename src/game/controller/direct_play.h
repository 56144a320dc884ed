#pragma once

#include <set>
#include <string>
#include <string_view>

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// The way into the levels and through them while there is no map: the Play button opens the level last
/// reached, and each finished one offers the next. It shows the ground, the panels and the few windows that
/// this takes.
class DirectPlay final : public platform::Mediator {
public:
    /// Whether the game was started with a level of its own.
    static bool wanted();
    /// Opens the first screen of the game; the handle ends when it is there.
    static void open(const platform::Ref<tarvex::Progress>& shown);
    /// By its number, or the file that holds it.
    static void openLevel(const std::string& level, const platform::Ref<tarvex::Progress>& shown = {});

    // What the player may want at any moment.
    void retry() { openLevel(level_); }
    void next();
    void openMenu();
    void leave();

    /// The level, as titles name it.
    std::string title() const;

    void onRegister() override;
    void dispose() override;

private:
    using Result = tarvex::Result;

    void begin(const std::string& level, const platform::Ref<tarvex::Progress>& shown);
    /// A listener that falls silent when another level is opened.
    tarvex::Progress::ReadyListener step(void (DirectPlay::*then)(const Result&));
    void onLevel(const Result& result);
    void onPictures(const Result& result);
    void onViews(const Result& result);
    void showGround(const Result& result);
    void onStarted(const Result& result);
    void shown();
    /// Says why there is no such level.
    void refuse(std::string_view textKey);
    void clear();

    void onBallsSpent();
    void onWin();
    void onComplete(const platform::Notification& notification);
    int number() const;

    std::string level_;
    std::string ground_;             // the library of the picture behind the level
    std::set<std::string> grounds_;  // that are loaded: the last one stays until the next one shows
    platform::Ref<tarvex::Progress> shown_;
    int turn_ = 0;
    bool presentGiven_ = false;  // more balls, once in a level
};

}  // namespace game
