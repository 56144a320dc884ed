#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/tutorial_steps.h"
#include "platform/core/geometry.h"

namespace game {

/// What calls for a step.
struct TutorialType {
    static constexpr std::string_view TYPE_START_LEVEL = "startLevel";
    static constexpr std::string_view TYPE_DIALOG = "dialog";
    static constexpr std::string_view TYPE_COMICS = "comics";
    // These two are never shown. They mark how far the player has come.
    static constexpr std::string_view TYPE_PRE_START_LEVEL = "preStartLevel";
    static constexpr std::string_view TYPE_FINISH_LEVEL = "finishLevel";
    // These only tell readers of the data where a step comes: the screens ask for it by its alias.
    static constexpr std::string_view TYPE_IN_GAME = "inGame";
    static constexpr std::string_view TYPE_RECEIVE_PUZZLE = "receivePuzzle";
    static constexpr std::string_view TYPE_ENTER_LOBBY_GUI = "enterLobbyGUI";
    static constexpr std::string_view TYPE_PLELOADER = "pleloader";
    static constexpr std::string_view TYPE_POLICY = "policy";
};

struct TutorialStepData {
    std::string alias;
    /// Its place in the tutorial, from 1.
    int order = 0;
    std::string levelAlias;
    std::string type;
    std::string dateStart;
    /// It is still to be done.
    bool active = false;
};

/// How one step is to be shown: the body of "PrepareTutorial" and "TryToShowTutorial".
class TutorialOptions final : public platform::Object {
public:
    /// Where the pointer's tip is on the stage, and where it points, in radians.
    struct ArrowOptions {
        platform::Point position;
        double angle = 0;
    };
    /// A button that is pressed for the player when the step closes.
    struct PressSimulation {
        const platform::Class* window;
        std::string button;
    };

    explicit TutorialOptions(std::string_view step) : alias(step) {}
    void addTargetRegion(const platform::Rect& region) { targetRectangle = region; }
    void addArrowOptions(double x, double y, double angle) { arrowOptions = {{x, y}, angle}; }
    void addPressSimulation(const platform::Class& window, std::string button) {
        pressSimulation = {&window, std::move(button)};
    }
    void addWinPriority(std::string_view priority) { winPriority = priority; }

    const std::string alias;
    std::optional<platform::Rect> targetRectangle;
    std::optional<ArrowOptions> arrowOptions;
    std::optional<PressSimulation> pressSimulation;
    std::string winPriority = "normal";
};

/// The steps of the tutorial, and which of them are done.
///
/// A step is closed ("TutorialHasBeenOpened") the moment it is shown, so it comes once in a run. It is stored
/// as done by "TutorialHasBeenClosed" with its alias, or else with the next level that is won.
class TutorialProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "tutorial", the steps, and "tutorialSettings", which of them are done.
    void updateData(const platform::Value& data);

    // For screens, which must open whatever the rules hold: a step that is missing is never due.
    static bool isDue(std::string_view alias);
    /// The order of the earth's level that a step belongs to; 0 when there is none.
    static int levelOrderOf(std::string_view alias);
    /// Stores a step as done and closes it, without the overlay.
    static void pass(std::string_view alias);
    /// The same for all steps of a type that are due.
    static void passAll(std::string_view type);

    // An alias that names no step is an error in these three.
    bool isActive(std::string_view alias) const { return require(alias).active; }
    /// Active, and the player stands at its level or it does not mind which.
    bool isTutorialEnable(std::string_view alias) const;
    const std::string& getLevelByAlias(std::string_view alias) const { return require(alias).levelAlias; }

    /// Null when there is none.
    const TutorialStepData* getStepData(std::string_view alias) const;
    std::vector<TutorialStepData> getTutorsByType(std::string_view type) const;
    /// The step that opens a level; empty when there is none.
    std::string onLevelStartTutorial(std::string_view levelAlias) const;

    /// What the next overlay is to show; may be null.
    const platform::Ref<TutorialOptions>& options() const { return options_; }
    void prepare(platform::Ref<TutorialOptions> options) { options_ = std::move(options); }
    void closeStep(std::string_view alias);
    /// The steps closed since it was last taken, as a list.
    platform::Value takeCompleteStack();

private:
    const TutorialStepData& require(std::string_view alias) const;
    void readSteps(const platform::Value& entries);

    std::map<std::string, TutorialStepData, std::less<>> steps_;
    std::map<std::string, std::string, std::less<>> startOnLevels_;
    platform::Ref<TutorialOptions> options_;
    std::vector<std::string> completeStack_;
};

}  // namespace game
