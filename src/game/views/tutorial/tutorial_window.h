#pragma once

#include "game/dataBase/tutorial/tutorial.h"
#include "game/screens.h"
#include "game/views/windows/game_window.h"

namespace game {

struct Lesson;

/// "TryToShowTutorial": shows the step of the body, or without one the prepared step, if that is due. While
/// another step is on the screen it waits for its end.
class TryShowTutorialCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

/// One step of the tutorial, over whatever is on the screen: night with a hole round the thing that it is
/// about, a pointer, and the mother with one sentence and a picture. `lessons.cpp` says what each step points
/// at and where it leads.
///
/// Its button always goes on, so a step whose thing is missing blocks nobody.
class TutorialMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = screens::ScreenName::LESSON;

    explicit TutorialMediator(platform::Ref<TutorialOptions> options);

    const std::string& step() const { return options_->alias; }
    /// The label of its picture; with "tutorial_" before it, the key of its sentence.
    std::string page() const { return secondPage_ ? step() + "_2" : step(); }
    /// What it leaves uncovered; empty for nothing.
    const platform::Rect& hole() const { return hole_; }
    /// Turns the page, or closes and leads on.
    void goOn();

private:
    std::string compositionLinkage(const std::string& baseLinkage) override;
    void fill() override;
    void leaving() override;
    void onTouch(const platform::Event& event);
    void onCardTouch(const platform::Event& event);
    void showPage() const;
    void finish();

    platform::Rect findTarget() const;
    void followTarget();
    void viewTargetRegion(const platform::Rect& region);
    void placePointer(bool cardIsBelow);

    const platform::Ref<TutorialOptions> options_;
    const Lesson& lesson_;
    platform::Rect hole_;
    bool secondPage_ = false;
    bool thingTapped_ = false;
};

}  // namespace game
