#pragma once

#include "tarvex/framework/common/callers.h"

namespace game {

using tarvex::bodyOf;
using tarvex::endHandle;

}  // namespace game
