#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/countdown.h"
#include "game/dataBase/data_proxy.h"
#include "game/dataBase/products/products.h"
#include "game/dataBase/quests/quest_help_option.h"

namespace game {

struct DQuestTaskAlias {
    // What the server is told has happened to a task
    static constexpr std::string_view TYPE_CREATE = "create";
    static constexpr std::string_view TYPE_DONE = "done";
    static constexpr std::string_view TYPE_ROLL = "roll";
    static constexpr std::string_view TYPE_TIMER_OUT = "timeout";

    // Who gives tasks
    static constexpr std::string_view CHA_TUCAN = "tucan";
    static constexpr std::string_view CHA_FATHER = "father";
    static constexpr std::string_view CHA_MOTHER = "mother";
    static constexpr std::string_view CHA_CHICKS = "chicks";
    static constexpr std::array CHARACTERS{CHA_TUCAN, CHA_FATHER, CHA_MOTHER, CHA_CHICKS};

    /// The condition of a character who has no task.
    static constexpr std::string_view NONE = "none";
};

/// The task of one character, or his pause before the next. The next one takes over the same record, so
/// whoever waits for something remembers the `id`.
class DQTaskVO final : public platform::Object {
public:
    int id = 0;
    std::string character;
    /// The condition: one of `QuestTaskAlias`.
    std::string alias{DQuestTaskAlias::NONE};
    /// During the pause: the condition that he had before.
    std::string saveAlias{DQuestTaskAlias::NONE};
    int goal = 0;
    /// As the server wrote them; only the first is paid.
    platform::Value rewards;

    Countdown timer;
    Countdown cooldown;
    bool isTimerOn = false;
    bool isCooldown = false;
    /// The player has not seen it yet.
    bool isNew = false;
    bool cantSkip = false;
    /// A video has paid for an exchange or a shorter pause.
    bool isAdv = false;
    /// Its time has run out, and the server has not answered that yet.
    bool needToChange = false;

    int progress() const { return progress_; }
    /// Never beyond the goal. 0 completes nothing.
    void setProgress(std::int64_t count);
    bool isCompleted() const { return isCompleted_; }
    bool isPause() const { return alias == DQuestTaskAlias::NONE; }
    /// Null when it is nothing that has a picture.
    platform::Ref<IProduct> prize() const;

private:
    int progress_ = 0;
    bool isCompleted_ = false;
};

/// How the window shows the tasks of one condition ("settings/daily_quests.json").
struct DQStaticData {
    std::string icon;
    /// The key of a text; "{0}" is the goal.
    std::string description;
    QuestHelpOption help;
    /// Where it can be done.
    std::vector<std::string> levels;
};

/// The characters' tasks. The server chooses them; the device counts, runs their timers, and keeps a copy in
/// the saved state.
class DailyQuestsProxy final : public DataProxy {
public:
    using Tasks = std::vector<platform::Ref<DQTaskVO>>;

    static constexpr std::string_view LOAD_INFO_CACHE = "loadInfoCache";  // UpdateDataVO
    static constexpr std::string_view GET_INFO_CACHE = "getInfoCache";
    static constexpr std::string_view SEND_CHECK = "sendCheck";  // {character: "none"}
    // These carry a task.
    static constexpr std::string_view SEND_UPDATE = "sendDQuestsRemove";
    static constexpr std::string_view SEND_TIMER_OUT = "sendTimerOut";
    static constexpr std::string_view QUEST_REROLL = "questReroll";
    static constexpr std::string_view QUEST_DONE = "questDone";
    static constexpr std::string_view REDUCE_TIME = "reduceTime";
    static constexpr std::string_view SEND_PROGRESS = "sendDQuestsProgress";
    /// The type of that: save it even during a level.
    static constexpr std::string_view FORCE = "force";
    // What it tells
    static constexpr std::string_view TASKS_UPDATED = "tasksUpdated";
    static constexpr std::string_view TIMER_UPDATE = "timerTasckUpdate";

    void onRegister() override;
    void dispose() override;
    /// Reads "questReroll", "questCooldown", "dQuestUpdateData", "game_config" and "quest_levels".
    void updateData(const platform::Value& data);
    /// After the login: takes up the saved tasks, or asks for the first ones.
    void resume();

    const Tasks& actualTascks() const { return tasks_; }
    /// In the order of `DQuestTaskAlias::CHARACTERS`.
    Tasks sortedActualTascks() const;
    // What is not found is null.
    DQTaskVO* getActualTask(int id) const;
    DQTaskVO* getActualTaskByCharacter(std::string_view character) const;
    DQTaskVO* getActualTasckByCond(std::string_view condition) const;
    const DQStaticData* getStaticData(std::string_view condition) const;
    void removeActualTask(const DQTaskVO& task);

    /// Asks for the characters who have no task.
    void checkActualTascks();
    /// Reports the time limits that ran out unheard.
    void checkNeedToChange();
    /// A level has ended: completes the tasks that name a level, and saves what was counted in it.
    void closeLevel();

    /// Seconds until the next free exchange.
    int reroll() const { return reroll_.seconds(); }
    /// Until then tasks are kept, but nothing counts and their time stands still.
    bool isActive() const { return isActive_; }
    void setActive(bool active);
    /// Switches them on when the player is beyond `activationLevel`.
    void activateByLevel();
    int activationLevel() const { return activationLevel_; }
    /// At the login the player was beyond the server's start level, and had tasks.
    bool isEnabled() const { return isEnabled_; }

    /// Whether the server is being asked about this character.
    bool isAsking(std::string_view character) const { return asking_.contains(character); }

private:
    friend class DailyTaskCommand;
    friend class AfterUpdateDataCommand;

    void addProgress(std::string_view questName, double value, bool force);
    void startCooldown(const platform::Value& block);
    bool isUsable(const platform::Value& entry) const;
    void readTask(const platform::Value& entry);
    void rewriteOfflineQuestsData() const;
    void tickTasks();
    void tickReroll();
    void onAskingOver(const platform::Value& types);
    bool mayCheck() const;

    Tasks tasks_;
    std::map<std::string, DQStaticData, std::less<>> staticData_;
    Countdown reroll_;
    std::string questStartLevelAlias_;
    int activationLevel_ = 10;
    bool isActive_ = false;
    bool isEnabled_ = false;
    std::set<std::string, std::less<>> asking_;
    std::int64_t quietUntilMs_ = 0;
};

}  // namespace game
