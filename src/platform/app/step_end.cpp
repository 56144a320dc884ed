/*
 * Collects callbacks during a step and runs them through guarded, in the order they came, when
 * reach is called.
 */
#include "platform/app/step_end.h"

#include <utility>
#include <vector>

#include "platform/core/errors.h"

namespace platform {

namespace {

std::vector<Callback<>>& waiting() {
    // Never deleted, so it can still be used while other statics are being destroyed.
    static auto* const calls = new std::vector<Callback<>>;
    return *calls;
}

}  // namespace

void StepEnd::call(Callback<> f) { waiting().push_back(std::move(f)); }

void StepEnd::reach() {
    // The list is emptied first: a callback that adds another leaves it for the next reach.
    for (const Callback<>& f : std::exchange(waiting(), {})) guarded("the end of a step", f);
}

}  // namespace platform
