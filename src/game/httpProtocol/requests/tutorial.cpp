/*
 * Stores finished steps of the tutorial and turns the stored list into settings. Saving one step
 * and saving many share the offline rule and the translation.
 */
#include "game/httpProtocol/requests/tutorial.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/lookup.h"

namespace game {

using platform::Value;

namespace {

Value translate(const Value& answer) {
    return Value::object({{"tutorialSettings", tutorialSettingsOf(answer["tutorials"])}});
}

}  // namespace

Value RequestSaveTutorialStep::response(const Value& answer) { return translate(answer); }

Value RequestSaveManyTutorialsSteps::response(const Value& answer) { return translate(answer); }

Value RequestTutorialStepOffline::answer(const Value& data, OfflineProxy& state) {
    const Value& many = data[RequestSaveManyTutorialsSteps::TUTORIALS];
    // A list of steps goes first. Otherwise the single alias becomes a list of one, so both
    // requests take the same path.
    keepTutorials(many.isList() ? many : Value::list({data[RequestSaveTutorialStep::ALIAS]}), state);
    return Value::object({{"tutorials", toValue(state.tutorials)}});
}

void keepTutorials(const Value& done, LocalState& state) {
    for (const Value& step : done.items()) {
        // Entries that are no text are passed over. With "a" stored, the list "a", "b" adds only
        // "b".
        if (step.isText() && !contains(state.tutorials, step.asText()))
            state.tutorials.push_back(step.asText());
    }
}

Value tutorialSettingsOf(const Value& done) {
    Value steps = Value::object();
    // A step that is done is written as inactive: "a" becomes {"a": {"active": false}}.
    for (const Value& step : done.items()) steps.set(step.asText(), Value::object({{"active", false}}));
    return steps;
}

}  // namespace game
