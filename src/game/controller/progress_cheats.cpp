/*
 * Changes the player's progress from typed text, which numberIn or taskByLetter reads first; text
 * that they cannot use changes nothing. Coins, feathers and levels are written straight into the
 * state of OfflineProxy and saved. The two functions for levels also put their results into
 * ProgressBuffer and end with a reload. Event points and tasks are handed on as notifications.
 */
#include "game/controller/progress_cheats.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "game/dataBase/events/events_data.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/state_fields.h"
#include "game/proxies.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/utils/log.h"

namespace game::cheats {

using platform::Value;

namespace {

constexpr int bestScore = 1'000'000;
// Also bounds what numberIn returns. It fits an int, so the casts after the clamps lose nothing.
constexpr long long mostInWallet = 1'000'000'000;

/// The first word as a whole number; with a `stem`, also that of an alias: "level_30".
std::optional<int> numberIn(const std::string& argument, std::string_view stem = {}) {
    const char* const first = argument.c_str() + (argument.starts_with(stem) ? stem.size() : 0);
    char* end = nullptr;
    // Reading stops at the first character that is no digit, so "30 x" gives 30. Without a digit
    // end stays at first, which tells "no number" from a typed 0.
    const long long number = std::strtoll(first, &end, 10);
    if (end == first) return std::nullopt;
    return static_cast<int>(std::clamp(number, -mostInWallet, mostInWallet));
}

// The key is the name of the same total in the data that is sent on, and can differ from the
// field's: feather goes out as "feathers".
void add(int& total, std::string_view key, const std::string& argument) {
    const std::optional<int> count = numberIn(argument);
    if (!count) return;
    // 0LL makes the sum in 64 bits, so it cannot overflow before the clamp. A negative count takes
    // away: 300 with "-500" ends at 0.
    total = static_cast<int>(std::clamp(0LL + total + *count, 0LL, mostInWallet));
    OfflineProxy::get().save();
    transferData(Value::object({{"playerData", Value::object({{std::string(key), total}})}}), "metadone");
}

ProgressBuffer& unconfirmed() { return proxy<ProgressBuffer>(); }

void saveAndReload(OfflineProxy& state) {
    state.save();
    state.send(GameNotifications::RELOAD_GAME);
}

// The whole text is compared with the first letter, so a full name finds nothing. An unknown text
// gets a hint in the log, an empty one does not.
platform::Ref<DQTaskVO> taskByLetter(const std::string& letter) {
    for (const std::string_view character : DQuestTaskAlias::CHARACTERS) {
        if (character.substr(0, 1) == letter)
            return proxy<DailyQuestsProxy>().getActualTaskByCharacter(character);
    }
    if (!letter.empty())
        tarvex::log::warning("Валидные названия персов:\ntucan - t\nchick - c\nfather - f\nmother - m");
    return {};
}

void logField(std::string_view name, const Value& value) {
    constexpr std::size_t tab = 8, column = 5 * tab;
    const std::string label = "offlineProxy." + std::string(name);
    // Rounds up to whole tabs, so that the values line up at column 40: a label of 18 characters
    // gets (40 - 18 + 7) / 8 = 3 tabs.
    tarvex::log::warning(label, std::string((column - label.size() + tab - 1) / tab, '\t'), "=  ", value);
}

void logState(const LocalState& state) {
    tarvex::log::warning("LOG DATA: ");
    forEachField(state, [](const auto& field, const auto& value) {
        if (!field.file.empty()) logField(field.name, toValue(value));
    });
}

}  // namespace

void clearProgress() {
    OfflineProxy& state = OfflineProxy::get();
    logState(state);
    state.send(tarvex::BaseNotifications::CLEAR_LOCAL_DATA);
    saveAndReload(state);
}

void addEventPoints(const std::string& count) {
    if (const std::optional<int> points = numberIn(count))
        send(EventsDataProxy::SEND_EVENT_DATA_PROGRESS, Value(*points), EventsDataProxy::CHEAT);
}

void completeTask(const std::string& letter) {
    const auto task = taskByLetter(letter);
    if (!task || task->isPause()) return;
    task->setProgress(task->goal);
    send(DailyQuestsProxy::SEND_PROGRESS, task, DailyQuestsProxy::FORCE);
}

void rerollTask(const std::string& letter) {
    if (const auto task = taskByLetter(letter))
        send(DailyQuestsProxy::QUEST_REROLL, task, DailyQuestsProxy::FORCE);
}

void addCoins(const std::string& count) { add(OfflineProxy::get().coins, "coins", count); }
void addFeathers(const std::string& count) { add(OfflineProxy::get().feather, "feathers", count); }

void openLevel(const std::string& number) {
    const std::optional<int> wanted = numberIn(number, "level_");
    if (!wanted) return;
    OfflineProxy& state = OfflineProxy::get();
    // The lower limit is applied last, so the result is at least 1 even for a typed 0.
    const int open = std::max(std::min(*wanted, state.worldLevelCount()), 1);
    // Begins at the open level, so that those before it keep their results. With level 5 open,
    // "level_8" wins 5, 6 and 7. A number below the open level wins nothing, but is still passed
    // to openLevel.
    for (int level = std::max(aliasNumber(state.curentOpenLevelAlias), 1); level < open; ++level) {
        const std::string alias = levelAlias(level);
        state.setLevelScore(alias, bestScore);
        state.setStars(alias, LocalState::ALL_STARS);
        // The push to the server builds its "lvlResults" from this buffer; without the entry the
        // win would be missing there.
        ProgressBuffer::add(unconfirmed().levelsProgress, {alias, bestScore, LocalState::ALL_STARS});
    }
    state.clearGate();  // at the end of its time it would open one level more
    state.openLevel(open);
    saveAndReload(state);
}

void openMoonLevel(const std::string& number) {
    const std::optional<int> wanted = numberIn(number, "moon_");
    if (!wanted) return;
    OfflineProxy& state = OfflineProxy::get();
    // Unlike openLevel, this counts the levels won, so 0 is allowed: "moon_0" wins none and opens
    // the first.
    const int won = std::max(std::min(*wanted, state.moonLevelCount()), 0);
    for (int level = aliasNumber(state.curentOpenMoonLevelAlias) + 1; level <= won; ++level) {
        const std::string alias = moonLevelAlias(level);
        state.moonResults[alias] = bestScore;
        state.moonStars.push_back({alias, LocalState::ALL_STARS});
        ProgressBuffer::add(unconfirmed().moonLevelsProgress, {alias, bestScore, LocalState::ALL_STARS});
    }
    // After the last level there is no next one, so the last itself stays open.
    state.openMoonLevel(std::min(won + 1, state.moonLevelCount()));
    saveAndReload(state);
}

}  // namespace game::cheats
