#pragma once

#include "platform/facade/facade.h"

namespace tarvex {

/// Fills the pools of classes ahead, as the settings say.
class PoolProxy final : public platform::Proxy {
public:
    void onRegister() override;

    /// Makes the instances that the value "pool" asks for ("package.path::Class" to a count), once.
    void fillPools();

private:
    platform::Value filling_;
};

}  // namespace tarvex
