/*
 * Holds a JSON object in memory, read from disk in the constructor and written back by flush;
 * changes to the data stay in memory until then.
 */
#include "platform/app/local_store.h"

namespace platform {

LocalStore::LocalStore(std::string_view name)
    : data(Value::object()), file_(Files::privateFolder() / (std::string(name) + ".options.json")) {
    file_.read([this](ByteView bytes) {
        Value found = parseJson(textOf(bytes));
        // Refusing makes SavedFile set this version aside and offer the previous one; if both
        // fail, the data stays an empty object.
        if (!found.isObject()) return false;
        data = std::move(found);
        return true;
    });
}

bool LocalStore::flush() { return file_.write(bytesOf(toJson(data, 2))); }

void LocalStore::clear() {
    data = Value::object();
    file_.remove();
}

}  // namespace platform
