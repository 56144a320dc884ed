#pragma once

#include <array>

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/views/windows/game_window.h"

namespace game {

/// The tasks of the four characters ("task_1" to "task_4"), and below them the quest of the continent
/// ("globalQuest").
class QuestsWindowMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "QuestsWindowMediator";
    QuestsWindowMediator();

    /// For the tutorial: as a touch on that panel.
    void goToTutorTask(std::string_view panelName);
    void writeTexts();
    /// Not while a reward is flying.
    void closeIfFree();

private:
    /// Panels are filled anew all the time; whatever takes longer remembers the task's id instead.
    struct Panel {
        tarvex::Composition2D* view = nullptr;
        platform::Weak<DQTaskVO> task;
    };

    void fill() override;
    void opened() override;
    void backdropTouched() override { closeIfFree(); }

    void wire(Panel& panel);
    void showTasks();
    void showTask(tarvex::Composition2D& view, DQTaskVO& task);
    void showTimeAndButtons(tarvex::Composition2D& view, const DQTaskVO& task);
    void onTasksUpdated();
    void onTick();
    /// Otherwise the window makes way for the notice.
    bool isStillOnline();

    void touch(const Panel& panel);
    void reroll(const Panel& panel);
    void watchVideo(const Panel& panel, std::string_view placement, std::string_view reward);
    void claim(const Panel& panel);
    void onRewardLanded(int taskId);

    void showGlobalQuest();
    void claimGlobalQuest();
    void openPuzzle();

    std::array<Panel, DQuestTaskAlias::CHARACTERS.size()> panels_;
    bool showsTasks_ = false;
    /// The tasks that were new when this window first showed them.
    std::vector<int> newTasks_;
    InputLock flight_;
};

}  // namespace game
