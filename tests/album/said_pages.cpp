// All that is said: lessons, jokes, tips, and the big words over a level.

#include "album/steps.h"

namespace album {

Pages saidPages() { return {}; }

}  // namespace album
