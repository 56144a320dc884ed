/*
 * Keeps returned objects in a list and hands out the most recently returned one that nobody else
 * holds, making a new one when there is none. Arguments queued beforehand go to the object at the
 * next take.
 */
#include "tarvex/utils/pool.h"

#include <algorithm>
#include <map>
#include <utility>

#include "platform/core/errors.h"

namespace tarvex {

using platform::Object;
using platform::Ref;

Pool::Pool(const platform::Class* type) : type_(type) {
    if (!type) throw platform::ThrowError("Прототип экземпляров кешируемых объектов не может быть NULL.");
}

Pool& Pool::getGlobal(const platform::Class& type) {
    // References to map elements stay valid as the map grows, so callers may hold on to the pool
    // they get.
    static std::map<const platform::Class*, Pool> pools;
    return pools.try_emplace(&type, &type).first->second;
}

// A null object, or one that comes when the pool is full, is ignored and hears neither `endLife`
// nor `onSave`.
void Pool::put(const Ref<Object>& object) {
    if (!object || inPool() >= limit) return;
    object->endLife();
    kept_.push_back(object);
    if (auto* immortal = dynamic_cast<IImmortal*>(object.get())) immortal->onSave();
}

Pool& Pool::a(platform::Body argument) {
    arguments_.push_back(std::move(argument));
    return *this;
}

bool Pool::hasFree() const {
    // One holder means the pool's own reference is the only one left.
    return std::any_of(kept_.rbegin(), kept_.rend(), [](const auto& one) { return one->holders() == 1; });
}

Ref<Object> Pool::get() {
    Ref<Object> object;
    const auto free =
        std::find_if(kept_.rbegin(), kept_.rend(), [](const auto& one) { return one->holders() == 1; });
    if (free != kept_.rend()) {
        object = std::move(*free);
        // A reverse iterator's `base()` points one element further on, hence the step before it:
        // with three kept and the last one free, this erases index 2.
        kept_.erase(std::next(free).base());
        object->beginLife();
    } else {
        if (!type_->create)
            throw platform::ThrowError(std::string(type_->name) + " cannot be made without arguments.");
        object = type_->create();
    }
    // The queue is emptied before `onUse`, so a nested take from this pool does not receive the
    // same arguments. An object that is no IImmortal simply loses them.
    const std::vector<platform::Body> arguments = std::exchange(arguments_, {});
    if (auto* immortal = dynamic_cast<IImmortal*>(object.get())) immortal->onUse(arguments);
    return object;
}

void Pool::dispose() {
    limit = std::numeric_limits<std::int32_t>::max();
    kept_.clear();
}

}  // namespace tarvex
