/*
 * Decides when a story dialog opens, and hands out mini dialogs in turn. The first client state
 * with a "dialog" block fills dialogs_ and registers a command on the event of each accepted
 * dialog. When such an event comes, checkEvent opens the first dialog of that event which isDue
 * approves, judging by the tutorial step and the player's levels. Mini dialogs are read from the
 * settings at registration, and the place in their round is kept in the local data from run to
 * run.
 */
#include "game/dataBase/dialogs/dialogs.h"

#include <algorithm>

#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/screens.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;
using tarvex::LocalDataProxy;

namespace {

constexpr std::string_view stepKey = "sharedMiniDialogStep";
constexpr double saveAfterMs = 1000;

struct FillDialogsDataCommand final : UpdateCommand<DialogsProxy> {};

struct CheckDialogInEventCommand final : platform::Command {
    void execute(const platform::Notification& event) override {
        model().get<DialogsProxy>()->checkEvent(event.name());
        complete();
    }
};

DialogData::Speaker readSpeaker(const Value& entry) {
    const Value& m = entry["transform"];
    return {
        entry.text("imageURN"),
        {m.number("a", 1), m.number("b"), m.number("c"), m.number("d", 1), m.number("tx"), m.number("ty")}};
}

DialogData readDialog(const Value& entry) {
    return {entry.text("topic"),
            entry.text("event"),
            entry.text("conditionType"),
            entry.text("condition"),
            readSpeaker(entry["leftSpeaker"]),
            readSpeaker(entry["rightSpeaker"]),
            readTexts(entry["kits"]),
            entry.text("windows")};
}

}  // namespace

void DialogsProxy::onRegister() {
    onTransfer<FillDialogsDataCommand>();
    for (const Value& entry : model().get<tarvex::AppProxy>()->getTypeConfig("miniDialogs").items()) {
        MiniDialogData& lines = miniDialogs_.emplace_back();
        for (const Value& line : entry["conversation"].items())
            lines.push_back({line.text("speaker"), line.text("text")});
    }
    step_ = model().get<LocalDataProxy>()->getData(stepKey).asInt();
    // The stored place may lie beyond the list if the settings now hold fewer dialogs: with 5 of
    // them, 4 is kept and 5 starts again from 0.
    if (step_ < 0 || step_ >= minDialogsCount()) step_ = 0;
}

void DialogsProxy::updateData(const Value& data) {
    // The flag is set only by a state that has the block, because the exchange is not reached
    // otherwise. Later blocks are ignored, which also keeps the shown marks.
    if (!data["dialog"].isObject() || std::exchange(blockRead_, true)) return;
    if (int seconds = 0; readCount(data["dialog"], "secondsToEnd", seconds)) secondsToEnd_ = seconds;
    for (const Value& entry : data["dialog"]["topics"].items()) {
        const DialogData dialog = readDialog(entry);
        if (dialog.topic.empty() || dialog.event.empty() || dialog.conditionType.empty()) {
            tarvex::log::warning("Для диалога \"", dialog.topic, "\" не указан тип условия вывода.");
            continue;
        }
        // A later entry of the same topic replaces the earlier one and moves to the end. The order
        // matters to both checkEvent and isLatest.
        std::erase_if(dialogs_, [&](const DialogData& earlier) { return earlier.topic == dialog.topic; });
        dialogs_.push_back(dialog);
        on<CheckDialogInEventCommand>(dialog.event);
    }
}

bool DialogsProxy::isDue(const DialogData& dialog) const {
    const TutorialStepData* const step = model().get<TutorialProxy>()->getStepData(dialog.topic);
    // A topic without a tutorial step is not held back by one; a topic with a step waits until
    // that step is active.
    if (dialog.shown || (step && !step->active)) return false;

    const ProgressProxy& progress = *model().get<ProgressProxy>();
    const LevelData* const level = progress.getLevelByAlias(dialog.condition);
    const LevelData* const reached = progress.world().lastUnlockedLevel();
    if (!level || !reached) {
        tarvex::log::warning("В игре не существует уровня с названием \"", dialog.condition,
                             "\". Исправьте название уровня для диалога \"", dialog.topic, "\".");
        return false;
    }
    if (dialog.conditionType == DialogConditionType::BEFORE_LEVEL)
        return level->isPassed() ? step && isLatest(dialog) : level == reached;
    // With level 8 as the last unlocked, a dialog after level 7 is due once 7 is passed, and one
    // after level 6 no longer is. An unknown condition type is never due.
    return dialog.conditionType == DialogConditionType::AFTER_LEVEL && level == reached->prev() &&
           level->isPassed();
}

/// A scene that was missed is told late, as long as the story has not moved on to the next.
bool DialogsProxy::isLatest(const DialogData& dialog) const {
    const DialogData* latest = nullptr;
    for (const DialogData& each : dialogs_) {
        const LevelData* const level = world().getLevelByAlias(each.condition);
        // The last match in list order wins; the order of the levels themselves is not compared.
        if (level && level->state() != LevelState::NOT_AVAILABLE) latest = &each;
    }
    return latest == &dialog;
}

void DialogsProxy::checkEvent(std::string_view event) {
    // Stops at the first match, so one event opens at most one dialog and others that are due wait
    // for another event.
    const auto due = std::ranges::find_if(
        dialogs_, [&](const DialogData& dialog) { return dialog.event == event && isDue(dialog); });
    // Takes the answer of openDialog: while it is false, the dialog can be tried again at a later
    // event.
    if (due != dialogs_.end()) due->shown = screens::openDialog(*due);
}

MiniDialogData DialogsProxy::getNextMiniDialog() {
    // Also keeps the remainder below from dividing by zero.
    if (miniDialogs_.empty()) return {};
    // Gives the present place and moves on, round the end: with 3 dialogs, 2 is taken and 0 comes
    // next.
    const int taken = std::exchange(step_, (step_ + 1) % minDialogsCount());
    // Each call starts the wait anew, so several calls less than a second apart end in a single
    // write.
    platform::Timers::cancel(pendingSave_);
    pendingSave_ = platform::Timers::after(saveAfterMs, {this, &DialogsProxy::saveStep});
    return miniDialogs_[static_cast<std::size_t>(taken)];
}

void DialogsProxy::saveStep() {
    LocalDataProxy& device = *model().get<LocalDataProxy>();
    // By now step_ is the dialog to give next, so another run goes on from there.
    device.setData(step_, stepKey);
    device.flush();
}

}  // namespace game
