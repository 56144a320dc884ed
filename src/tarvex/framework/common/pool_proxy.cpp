/*
 * Keeps a map of pools by class and, apart from it, fills the global pools from a table of names
 * and counts in the settings. The table is read at registration, so `AppProxy` has to be
 * registered before. An entry is struck out once its pool is filled, so a later `fillPools` takes
 * up only what failed.
 */
#include "tarvex/framework/common/pool_proxy.h"

#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/pool.h"

namespace tarvex {

namespace {

void fill(Pool& pool, int count) {
    for (int i = 0; i < count; ++i) pool.put(pool.type().create());
}

}  // namespace

void PoolProxy::onRegister() { filling_ = model().get<AppProxy>()->getValue("pool"); }

void PoolProxy::fillPools() {
    // The loop runs over a value of its own, since entries are erased from `filling_` on the way.
    const platform::Value wanted = filling_;
    for (const auto& [name, count] : wanted.fields()) {
        const auto colons = name.rfind("::");
        // "a.b::Cell" is looked up as "Cell", a name without "::" as a whole.
        const platform::Class* type =
            platform::findClass(colons == name.npos ? name : name.substr(colons + 2));
        if (!type || !type->create) {
            log::warning("Не удалось заполнить пулл для класса \"", name,
                         "\", такого класса не существует в пространстве имен");
            continue;
        }
        try {
            fill(Pool::getGlobal(*type), count.asInt());
            filling_.erase(name);
        } catch (const std::exception& error) {
            log::warning("Экземпляры \"", name,
                         "\" для заполнения пулла не могут быть созданны по следующей причине:\n",
                         error.what());
        }
    }
}

Pool& PoolProxy::getPool(const platform::Class& type, int count) {
    const auto [place, isNew] = pools_.try_emplace(&type, &type);
    if (isNew) fill(place->second, count);
    return place->second;
}

Pool& PoolProxy::registerPool(const platform::Class& type, int count) {
    if (pools_.contains(&type)) log::info("Pool with ", type.name, " type already registered.");
    return getPool(type, count);
}

}  // namespace tarvex
