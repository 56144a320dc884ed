#include "game/httpProtocol/requests/tutorial.h"

#include <algorithm>

#include "game/httpProtocol/offline_proxy.h"

namespace game {

using platform::Value;

namespace {

Value translate(const Value& answer) {
    return Value::object({{"tutorialSettings", tutorialSettingsOf(answer["tutorials"])}});
}

}  // namespace

Value RequestSaveTutorialStep::packing(const Value& data) const {
    return Value::object({{"key", sessionKey()}, {ALIAS, data[ALIAS]}});
}

Value RequestSaveTutorialStep::response(const Value& answer) { return translate(answer); }

Value RequestSaveManyTutorialsSteps::packing(const Value& data) const {
    return Value::object({{"key", sessionKey()}, {TUTORIALS, data[TUTORIALS]}});
}

Value RequestSaveManyTutorialsSteps::response(const Value& answer) { return translate(answer); }

Value RequestTutorialStepOffline::answer(const Value& data, OfflineProxy& state) {
    const Value& many = data[RequestSaveManyTutorialsSteps::TUTORIALS];
    keepTutorials(many.isList() ? many : Value::list({data[RequestSaveTutorialStep::ALIAS]}), state);
    return Value::object({{"tutorials", toValue(state.tutorials)}});
}

void keepTutorials(const Value& done, LocalState& state) {
    for (const Value& step : done.items()) {
        if (step.isText() && std::ranges::count(state.tutorials, step.asText()) == 0)
            state.tutorials.push_back(step.asText());
    }
}

Value tutorialSettingsOf(const Value& done) {
    Value steps = Value::object();
    for (const Value& step : done.items()) steps.set(step.asText(), Value::object({{"active", false}}));
    return steps;
}

}  // namespace game
