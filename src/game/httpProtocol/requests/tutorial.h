#pragma once

#include "game/httpProtocol/request.h"

// Steps of the tutorial are stored as done. Both answers name all that are.

namespace game {

struct LocalState;

class RequestSaveTutorialStep final : public KeyedRequest {
public:
    static constexpr std::string_view NAME = "tutorialDone";
    static constexpr const char* ALIAS = "alias";

    RequestSaveTutorialStep() : KeyedRequest(NAME, {ALIAS}) {}
    platform::Value response(const platform::Value& answer) override;
};

class RequestSaveManyTutorialsSteps final : public KeyedRequest {
public:
    static constexpr std::string_view NAME = "manyTutorialsDone";
    static constexpr const char* TUTORIALS = "tutorials";

    RequestSaveManyTutorialsSteps() : KeyedRequest(NAME, {TUTORIALS}) {}
    platform::Value response(const platform::Value& answer) override;
};

class RequestTutorialStepOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

/// Adds a list of steps to those that are done, each once.
void keepTutorials(const platform::Value& done, LocalState& state);
/// From a list of steps that are done, the block "tutorialSettings".
platform::Value tutorialSettingsOf(const platform::Value& done);

}  // namespace game
