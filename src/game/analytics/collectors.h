#pragma once

#include "platform/core/value.h"

// Five events are reported with a payload that is drawn from the whole game. Each collector adds its keys to
// one, as things stand at that moment.

namespace game {

class AnalyticsProxy;

struct CollectorPreload {
    static void collect(AnalyticsProxy& hub, platform::Value& data);
};

struct CollectorSession {
    static void collect(AnalyticsProxy& hub, platform::Value& data);
};

/// From here until the level's finish, purchases carry the level's "GameGuid".
struct CollectorLevelStart {
    static void collect(AnalyticsProxy& hub, platform::Value& data);
};

struct CollectorLevelFinish {
    static void collect(AnalyticsProxy& hub, platform::Value& data);
};

/// Tells of the hub's latest purchase.
struct CollectorBuy {
    static void collect(AnalyticsProxy& hub, platform::Value& data);
};

}  // namespace game
