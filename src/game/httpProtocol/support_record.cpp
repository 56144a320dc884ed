/*
 * Builds the record that is logged for the support. The state is read once, while the record is
 * constructed, and its pointer is not kept.
 */
#include "game/httpProtocol/support_record.h"

#include "game/httpProtocol/request.h"
#include "game/httpProtocol/state_fields.h"

namespace game {

using platform::Value;

namespace {

Value snapshotOf(const LocalState& state) {
    Value snapshot = Value::object();
    forEachField(state, [&](const auto& field, const auto& value) {
        if (field.isInRecord) snapshot.set(field.name, toValue(value));
    });
    return snapshot;
}

Value masked(Value data) {
    for (const std::string_view secret : SECRET_FIELDS) {
        // Overwrites a key only where the request has it, so the mask adds no field that was not
        // sent. Only the top level is looked through.
        if (data.has(secret)) data.set(secret, "***");
    }
    return data;
}

}  // namespace

SupportObjectLog::SupportObjectLog(std::string_view author, Value request, const LocalState* state,
                                   platform::Ref<tarvex::Progress> handle)
    : type(author),
      requestData(masked(std::move(request))),
      offlineData(state ? snapshotOf(*state) : Value::object()),
      progress(std::move(handle)) {}

}  // namespace game
