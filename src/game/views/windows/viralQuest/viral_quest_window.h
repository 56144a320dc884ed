#pragma once

#include <array>

#include "game/views/windows/game_window.h"

namespace game {

/// Four small deeds that spread the word, and their prize.
class ViralQuestMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "ViralQuestMediator";
    ViralQuestMediator();

    /// Whether the shop leads here.
    static bool isOffered();

    void take();
    void writeTexts() const;

private:
    void fill() override;
    std::array<bool, 4> tasksDone() const;
    void showTasks();
    /// Shows them, and tells the analysts which are done.
    void checkCompleted();
    void checkGroup();
    void invite();
    void visitGroup() const;
    void post();
    void onWallPostComplete(const platform::Notification& notification);

    bool inGroup_ = false;
};

}  // namespace game
