#pragma once

#include <string_view>

#include "platform/facade/facade.h"

// What happens to a character's task. `DailyQuestsProxy` registers these, and names their notifications.

namespace game {

class DailyQuestsProxy;
class DQTaskVO;

class DailyTaskCommand : public platform::Command {
public:
    void execute(const platform::Notification& notification) final;

protected:
    virtual void act(const platform::Notification& notification) = 0;

    DailyQuestsProxy& quests() const;
    /// The body; anything else is an error of use.
    DQTaskVO& taskOf(const platform::Notification& notification) const;
    /// Tells the server, whose answer brings the next task, a wait or a pause. Nothing is sent offline, or
    /// while he is being asked about one of these characters.
    void tell(std::string_view event, const platform::Value& types, int taskId = 0) const;
    void tell(std::string_view event, const DQTaskVO& task) const;
};

/// The first tasks of all four.
class GetQuestsInfoCacheCommand final : public DailyTaskCommand {
    void act(const platform::Notification& notification) override;
};
/// Tasks for those who have none.
class SendCheckTaskCommand final : public DailyTaskCommand {
    void act(const platform::Notification& notification) override;
};
/// The next task, after a pause.
class SendUpdateTaskCommand final : public DailyTaskCommand {
    void act(const platform::Notification& notification) override;
};
class SendRerollTaskCommand final : public DailyTaskCommand {
    void act(const platform::Notification& notification) override;
};
/// Claims the reward of a completed task.
class SendTaskDoneCommand final : public DailyTaskCommand {
    void act(const platform::Notification& notification) override;
};
class SendTimerOutTaskCommand final : public DailyTaskCommand {
    void act(const platform::Notification& notification) override;
};
/// A video has shortened a pause. Only on the device.
class SendReduceTimeCommand final : public DailyTaskCommand {
    void act(const platform::Notification& notification) override;
};
/// Saves a task's progress; that of a level waits for its end. Only on the device.
class SendDQuestProgressCommand final : public DailyTaskCommand {
    void act(const platform::Notification& notification) override;
};

}  // namespace game
