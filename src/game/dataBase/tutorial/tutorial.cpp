/*
 * Holds the tutorial's steps, decides which of them are due, and turns notifications into changes
 * of that state or requests to the server. Transferred data fills steps_; screens ask isDue or
 * isTutorialEnable, which weigh a step's active mark against the last unlocked level. Preparing a
 * step only puts its options aside. Closing it clears the mark and puts the alias on
 * completeStack_, which takeCompleteStack later hands over in one go. isDue and levelOrderOf put
 * up with an absent proxy or step, whereas require throws.
 */
#include "game/dataBase/tutorial/tutorial.h"

#include <array>
#include <utility>

#include "game/callers.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/requests/tutorial.h"
#include "game/lookup.h"
#include "game/proxies.h"

namespace game {

using platform::Facade;
using platform::Notification;
using platform::ThrowError;
using platform::Value;
using Names = GameNotifications;
using Step = TutorialStep;

namespace {

// Once active, these are due wherever the player stands: isTutorialEnable lets them through before
// it asks the world for a level.
constexpr std::array stepsOfAnyLevel{Step::FIRST_BUY_FAILEND, Step::OPEN_MOON_1,       Step::OPEN_MOON_2,
                                     Step::OPEN_MOON_3,       Step::META_GAME_1,       Step::META_GAME_2,
                                     Step::META_GAME_3,       Step::BTN_QUEST,         Step::GLOBAL_QUEST,
                                     Step::CLICK_QUEST,       Step::SHOW_PUZZLE_WINDOW};
/// Who misses one of these at its level gets it at a later one.
constexpr std::array stepsThatWait{Step::PUZZLE_IN_LEVEL_COMPLETE, Step::PUZZLE_IN_LOBBY_GUI,
                                   Step::BONUS_LEVEL};

TutorialProxy* tutorial() { return Facade::instance().model.get<TutorialProxy>(); }

struct UpdateTutorialDataCommand final : UpdateCommand<TutorialProxy> {};

/// A step that is not due leaves what was prepared before.
struct PrepareTutorialCommand final : platform::Command {
    void execute(const Notification& notification) override {
        auto& options = bodyOf<TutorialOptions>(
            notification, "Тело оповещения ShowTutorialCommand должно быть объектом TutorialOptions.");
        if (tutorial()->isTutorialEnable(options.alias)) tutorial()->prepare(&options);
        complete();
    }
};

// The body is a list of aliases, closed one by one; closeStep passes over an alias that names no
// step.
struct EraseTutorialOptionsCommand final : platform::Command {
    void execute(const Notification& notification) override {
        for (const Value& alias : notification.value().items()) tutorial()->closeStep(alias.asText());
        complete();
    }
};

struct ManualShutdownTutorialStepCommand final : platform::Command {
    void execute(const Notification& notification) override {
        // An unset body closes nothing and is no error; a body of any other kind than text throws.
        if (notification.value().isText()) {
            tutorial()->closeStep(notification.value().asText());
        } else if (notification.value().isSet()) {
            throw ThrowError(
                "Тело оповещения ManualShutdownTutorialStepCommand должно быть объектом Alias tutorial step "
                "или NULL.");
        }
        complete();
    }
};

struct SaveTutorialStepCommand final : platform::Command {
    void execute(const Notification& notification) override {
        using Request = RequestSaveTutorialStep;
        // This only sends the request. The step's active mark is left as it is, since clearing it
        // is the work of closeStep.
        if (const Value& alias = notification.value(); alias.isText()) {
            sendRequest<Request>({.data = Value::object({{Request::ALIAS, alias}})});
        } else if (alias.isSet()) {
            throw ThrowError("A tutorial step is saved by its alias.");
        }
        complete();
    }
};

struct SaveManyTutorialsStepsCommand final : platform::Command {
    void execute(const Notification& notification) override {
        using Request = RequestSaveManyTutorialsSteps;
        const Value& aliases = notification.value();
        if (aliases.isSet() && !aliases.isList())
            throw ThrowError("Tutorial steps are saved by a list of aliases.");
        // An empty list has nothing to store, so no request goes out for it.
        if (aliases.size() > 0)
            sendRequest<Request>({.data = Value::object({{Request::TUTORIALS, aliases}})});
        complete();
    }
};

}  // namespace

void TutorialProxy::onRegister() {
    onTransfer<UpdateTutorialDataCommand>();
    on<PrepareTutorialCommand>(Names::PREPARE_TUTORIAL);
    on<EraseTutorialOptionsCommand>(Names::TUTORIAL_OPENED);
    on<SaveTutorialStepCommand>(Names::SAVE_TUTORIAL_STEP);
    on<SaveManyTutorialsStepsCommand>(Names::SAVE_MANY_TUTORIALS_STEPS);
    on<ManualShutdownTutorialStepCommand>(Names::MANUAL_SHUTDOWN_TUTORIAL_STEP);
}

void TutorialProxy::updateData(const Value& data) {
    // Without this check, a transfer that brings no steps would switch off all that are known. The
    // settings must come second, because readSteps marks each listed step active and the settings
    // then say which are done.
    if (data["tutorial"].isSet()) readSteps(data["tutorial"]["steps"]);
    const Value& settings = data["tutorialSettings"];
    if (!settings.isObject()) return;
    for (auto& [alias, step] : steps_) {
        // A step that the settings do not name keeps its mark.
        if (settings.has(alias)) step.active = settings[alias].flag("active");
    }
}

/// A step that is known keeps what it was first read with.
void TutorialProxy::readSteps(const Value& entries) {
    // All go off first, so a step that the new list no longer has stays known but inactive.
    for (auto& [alias, step] : steps_) step.active = false;
    int order = 0;
    // The order counts entries, not stored steps: for the aliases a, b, a, c the second a is not
    // stored again, and c gets 4.
    for (const Value& entry : entries.items()) {
        const Value& event = entry["event"];
        TutorialStepData read{entry.text("alias"), ++order, event.text("level"), event.text("type"),
                              event.text("date_start")};
        // Dialogs get this level whatever their event says. isTutorialEnable lets them through
        // before it would compare levels.
        if (read.type == TutorialType::TYPE_DIALOG) read.levelAlias = "level_0";
        const auto [step, isNew] = steps_.try_emplace(read.alias, read);
        // When several new steps start on one level, the last one read is what
        // onLevelStartTutorial finds.
        if (isNew && read.type == TutorialType::TYPE_START_LEVEL)
            startOnLevels_[read.levelAlias] = read.alias;
        step->second.active = true;
    }
}

// The step is looked up before it is judged, because isTutorialEnable throws for an alias it does
// not know.
bool TutorialProxy::isDue(std::string_view alias) {
    return tutorial() && tutorial()->getStepData(alias) && tutorial()->isTutorialEnable(alias);
}

int TutorialProxy::levelOrderOf(std::string_view alias) {
    const TutorialStepData* const step = tutorial() ? tutorial()->getStepData(alias) : nullptr;
    const LevelData* const level = step ? world().getLevelByAlias(step->levelAlias) : nullptr;
    return level ? level->order() : 0;
}

// The closing itself is done by the command behind TUTORIAL_OPENED. It walks through a list, hence
// the list around a single alias.
void TutorialProxy::pass(std::string_view alias) {
    const Value name{std::string(alias)};
    game::send(Names::TUTORIAL_CLOSED, name);
    game::send(Names::TUTORIAL_OPENED, Value::list({name}));
}

void TutorialProxy::passAll(std::string_view type) {
    if (!tutorial()) return;
    // The loop runs over copies, and each step is judged anew just before it is passed, since the
    // notifications for an earlier one may have changed it.
    for (const TutorialStepData& step : tutorial()->getTutorsByType(type)) {
        if (isDue(step.alias)) pass(step.alias);
    }
}

// The pointer stays good while more steps are read: a std::map does not move its entries, and this
// class erases none.
const TutorialStepData* TutorialProxy::getStepData(std::string_view alias) const {
    return findIn(steps_, alias);
}

const TutorialStepData& TutorialProxy::require(std::string_view alias) const {
    if (const TutorialStepData* step = getStepData(alias)) return *step;
    throw ThrowError("Псевдоним \"" + std::string(alias) + "\" не предусмотрен в базе.");
}

bool TutorialProxy::isTutorialEnable(std::string_view alias) const {
    const TutorialStepData& step = require(alias);
    if (!step.active) return false;
    if (step.type == TutorialType::TYPE_DIALOG || contains(stepsOfAnyLevel, alias)) return true;
    const LevelData* const reached = world().lastUnlockedLevel();
    if (!reached) return false;
    // For a step whose level has order 10, a player whose last unlocked level has order 12 still
    // gets it; the exact match below would refuse. A step whose level the world does not know
    // counts as order 0.
    if (contains(stepsThatWait, alias)) return reached->order() >= levelOrderOf(alias);
    return reached->alias() == step.levelAlias;
}

std::vector<TutorialStepData> TutorialProxy::getTutorsByType(std::string_view type) const {
    std::vector<TutorialStepData> found;
    for (const auto& [alias, step] : steps_) {
        if (step.type == type) found.push_back(step);
    }
    return found;
}

std::string TutorialProxy::onLevelStartTutorial(std::string_view levelAlias) const {
    const auto found = startOnLevels_.find(levelAlias);
    return found == startOnLevels_.end() ? std::string() : found->second;
}

/// What has been prepared for another step stays.
void TutorialProxy::closeStep(std::string_view alias) {
    const auto found = steps_.find(alias);
    if (found == steps_.end()) return;
    found->second.active = false;
    // A step that is closed twice is reported once, until the stack is taken.
    if (!contains(completeStack_, alias)) completeStack_.emplace_back(alias);
    if (options_ && options_->alias == alias) options_.reset();
}

Value TutorialProxy::takeCompleteStack() {
    Value aliases = Value::list();
    // The stack is emptied as it is read out, so a second call straight after gives an empty list.
    for (const std::string& alias : std::exchange(completeStack_, {})) aliases.push(alias);
    return aliases;
}

}  // namespace game
