/*
 * Loads the memory from state.json, writes it back when it differs from the last saved copy, and
 * caches content files. Callers change the memory freely, then call save, or forgetChanges to give
 * the changes up.
 */
#include "server/state.h"

#include "platform/services/practice/stand_in.h"

namespace practice {

using platform::Value;

namespace {

Value objectOrEmpty(const Value& value) { return value.isObject() ? value : Value::object(); }

Value written(const Memory& memory) {
    return Value::object({{"key", memory.key},
                          {"seed", memory.seed},
                          {"hasLoggedIn", memory.hasLoggedIn},
                          {"snapshot", memory.snapshot},
                          {"owed", memory.owed},
                          {"told", memory.told},
                          {"features", memory.features}});
}

// Filled by position, so the order must be that of Memory's members. A new member must also go
// into written, or it is lost at the next start.
Memory read(const Value& file) {
    return {file.text("key"),
            file.text("seed"),
            file.flag("hasLoggedIn"),
            objectOrEmpty(file["snapshot"]),
            objectOrEmpty(file["owed"]),
            objectOrEmpty(file["told"]),
            objectOrEmpty(file["features"])};
}

}  // namespace

State::State(platform::Path folder, bool fixedChances)
    : folder_(std::move(folder)), file_(folder_ / "state.json") {
    isOnDisk_ = file_.read([this](platform::ByteView bytes) {
        memory = read(platform::parseJson(platform::textOf(bytes)));
        return !memory.key.empty();
    });
    // A file without a key does not count: everything starts anew, with a new key.
    if (!isOnDisk_)
        memory = {.key = platform::randomId(), .seed = fixedChances ? "fixed" : platform::randomId()};
    saved_ = memory;
}

bool State::save() {
    // A new memory equals saved_ too, so isOnDisk_ is what makes the first save write.
    if (isOnDisk_ && memory == saved_) return true;
    if (!file_.write(platform::bytesOf(platform::toJson(written(memory), 2)))) {
        forgetChanges();
        return false;
    }
    saved_ = memory;
    return isOnDisk_ = true;
}

const Value& State::content(std::string_view file) {
    auto known = content_.find(file);
    if (known == content_.end()) {
        const auto bytes = platform::Files::read(platform::Files::contentFolder() / file);
        // A file that cannot be read is remembered as an empty value and not tried again.
        known = content_.emplace(file, bytes ? platform::parseJson(platform::textOf(*bytes)) : Value()).first;
    }
    return known->second;
}

}  // namespace practice
