#pragma once

#include "tarvex/ecengine/process.h"

namespace tarvex {

class AimAndShoot;

/// The bubble shooter in which the process runs.
AimAndShoot* shooterOf(const Process& process);

/// A process of the bubble shooter that handles components of the class C.
template <class C>
class ShooterProcess : public ComponentProcess<C> {
protected:
    AimAndShoot* engine() const { return shooterOf(*this); }
};

}  // namespace tarvex
