#pragma once

#include <array>
#include <limits>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/dataBase/products/products.h"
#include "game/dataBase/quests/quest_help_option.h"

// The day quests: three tasks a day, and a prize for each of five days. They are older than the characters'
// tasks, and sleep until the rules' data has a list of tasks in "dynamic".

namespace game {

struct QuestsNotifications {
    static constexpr std::string_view TASK_COMPLETE = "questTaskComplete";  // QuestTaskInProgress
    static constexpr std::string_view QUESTS_UPDATED = "questsDataHaveBeenChanged";
    static constexpr std::string_view TIMER_UPDATE = "questTimerStep";
    static constexpr std::string_view TASK_PROGRESS =
        "saveQuestProgress";  // the key; perhaps of type "force"
};

struct TaskDifficult {
    static constexpr std::string_view EASY = "easy";
    static constexpr std::string_view NORMAL = "normal";
    static constexpr std::string_view HARD = "hard";
    static constexpr std::string_view VERY_HARD = "very_hard";  // has no place among the day's tasks
    static constexpr std::array ALL{EASY, NORMAL, HARD};
};

/// A kind of task ("settings/quests.json").
struct QuestTask {
    /// One of `QuestTaskAlias`.
    std::string name;
    std::string descriptionKey;
    std::string difficult;
    std::string icon;
    QuestHelpOption help;
    std::vector<std::string> possibleLevels;
};

/// A task of today.
struct QuestTaskInProgress final : platform::Object {
    explicit QuestTaskInProgress(QuestTask its) : kind(std::move(its)) {}
    const std::string& name() const { return kind.name; }

    const QuestTask kind;
    double goal = 0;
    double progress = 0;
    bool complete = false;
    bool savedOnServer = true;
    /// It asks for the last level that there is.
    bool isLastLevel = false;
};

/// One place for each difficulty; null where there is no task.
struct ActualQuests {
    std::array<platform::Ref<QuestTaskInProgress>, TaskDifficult::ALL.size()> slots;

    QuestTaskInProgress* getByAlias(std::string_view alias) const;
    /// Null for a difficulty that has no place.
    platform::Ref<QuestTaskInProgress>* slotOf(std::string_view difficult);
};

struct QuestDayPrize {
    int dayNumber = 0;
    Products products;

    /// The same good again only changes its count.
    void addProduct(std::string_view type, const std::string& alias, int count);
};

class QuestProxy final : public DataProxy {
public:
    static constexpr int DAYS = 5;

    void onRegister() override;
    /// Reads "timeToMidnight", "dynamic", "static", "quest_levels" and "game_config".
    void updateData(const platform::Value& data);

    /// Counts for a player who was beyond the start level when he logged in.
    void add(std::string_view questAlias, double value);
    void activateQuest() { questEnable_ = true; }

    // What is not there is null. A difficulty or a day that does not exist is an error of use.
    const QuestTask* getQuestByAlias(std::string_view key) const;
    QuestTaskInProgress* getQuestByDifficult(std::string_view difficult);
    const QuestDayPrize* getDayPrize(int dayNumber) const;

    const ActualQuests& actual() const { return actual_; }
    int completeTasksCount() const;
    int currentDay() const { return currentDay_; }
    bool isTodayComplete() const { return complete_; }
    /// Today's prize has been taken.
    bool dayDone() const { return dayDone_; }
    /// Seconds until the day ends.
    int timeLeft() const { return timeLeft_; }
    const std::string& questStartLevel() const { return questStartLevelAlias_; }

private:
    friend class AfterUpdateQuestDataCommand;

    void readDay(const platform::Value& day);
    void readRunningTask(const platform::Value& entry);
    void readKind(const std::string& key, const platform::Value& record);
    void innerAdd(std::string_view key, double value);
    void tick();

    std::map<std::string, QuestTask, std::less<>> kinds_;
    ActualQuests actual_;
    std::array<std::optional<QuestDayPrize>, DAYS> prizes_;
    int currentDay_ = 0;
    int timeLeft_ = std::numeric_limits<int>::max();
    bool complete_ = false;
    bool dayDone_ = false;
    std::string questStartLevelAlias_;
    bool questEnable_ = false;
};

/// What the windows of the day quests have shown already.
class QuestWindowProxy final : public DataProxy {
public:
    bool takedReward = false;

    void onRegister() override;
    /// What is complete now counts as shown.
    void refresh();
    bool isTweenUsed(std::string_view difficult) const;
    void tweenUsed(std::string_view difficult) { shown_[std::string(difficult)] = true; }

private:
    std::map<std::string, bool, std::less<>> shown_;
};

}  // namespace game
