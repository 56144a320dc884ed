#pragma once

#include "support/folder.h"

using LogCapture = test::QuietLog;
