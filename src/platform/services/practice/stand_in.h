#pragma once

#include <string>
#include <string_view>

#include "platform/app/files.h"
#include "platform/core/callback.h"
#include "platform/core/value.h"

namespace platform {

/// Forty hexadecimal digits that nobody else has. The game's chances are not touched.
std::string randomId();

/// What the stand-ins for the outside services have in common: a small file of their own among the player's
/// data, and answers that come in a later step.
class StandIn {
protected:
    explicit StandIn(std::string_view name);

    const Value& kept() const { return kept_; }
    /// False when it could not be written; nothing has changed then.
    bool keep(std::string_view key, Value value);
    /// Made at the first call, and the same ever after.
    std::string keptId();
    /// Adds a line to a second file; its older half goes when it has grown large.
    void record(std::string_view what, const Value& details = {});

    /// Callbacks that it owns fall silent with the stand-in.
    Object* life() const { return life_.get(); }
    void later(Callback<> f);
    template <class Answer>
    void answer(Callback<const Answer&> reply, Answer with) {
        later({life(), [reply, with] { reply(with); }});
    }

private:
    struct Lifetime final : Object {};

    Path file_;
    Value kept_;
    Ref<Object> life_ = make<Lifetime>();
};

}  // namespace platform
