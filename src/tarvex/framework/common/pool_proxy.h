#pragma once

#include <map>

#include "platform/facade/facade.h"
#include "tarvex/utils/pool.h"

namespace tarvex {

/// One pool a class for code that shares it without owning it, and objects made ahead as the settings say.
class PoolProxy final : public platform::Proxy {
public:
    void onRegister() override;

    /// Makes the instances that the value "pool" asks for ("package.path::Class" to a count), once.
    void fillPools();
    /// The class's pool in this registry; it is made, with `count` instances, at the first call.
    Pool& getPool(const platform::Class& type, int count = 0);
    /// As `getPool`, and says so in the log when the pool is there already.
    Pool& registerPool(const platform::Class& type, int count = 0);

private:
    std::map<const platform::Class*, Pool> pools_;
    platform::Value filling_;
};

}  // namespace tarvex
