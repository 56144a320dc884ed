#include "game/mechanics/settings.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>
#include <string_view>

#include "platform/core/log.h"

namespace game {

using platform::Value;

namespace {

constexpr double any = std::numeric_limits<double>::infinity();

/// What a level cannot do without, and between which limits. An absent value counts as `absent`.
struct Limit {
    std::string_view path;
    double least, most, absent;
};

constexpr Limit limits[]{
    {"roomBox.left", -any, any, 6},
    {"roomBox.top", -any, any, 131},
    {"roomBox.right", 100, any, 644},
    {"roomBox.bottom", 100, any, 1060},
    {"bubble.radius", 4, 200, 28},
    {"bubble.gap", 0, 100, 1},
    {"grid.maxLineLength", 2, 12, 11},
    {"bullet.radius", 1, 200, 23},
    {"bullet.elasticity", 0, 1, 1},
    {"bullet.friction", 0, 1, 0},
    {"aimLine.maxLength", 0, any, 1100},
    {"aimLine.travelers.speed", 0, 100, 1.6},
    {"aimLine.travelers.distance", 1, any, 34},  // an aim line of endless leaves never ends
    {"cannon.fountainDelay", 0, 600, 0},
    {"cannon.fountainPower", 100, 5000, 900},
    {"cannon.timeLimit", 0, 5000, 0},
    {"cannon.emptyTimeout", 0, 10000, 0},
    {"preview.startTimeout", 0, 10000, 0},
    {"preview.scrollSpeed", 1, 1000, 14},      // a preview that stands never ends,
    {"preview.notifyPosition", -100, any, 0},  // nor does one that goes on beyond what a touch brings
    {"surprise.tintEnterTime", 1, 1000, 20},
    {"surprise.tintOutTime", 1, 1000, 24},
    {"surprise.raysTime", 1, 1000, 70},
    {"surprise.raysCount", 1, 100, 12},
    {"penguin.bubbles", 1, 100, 5},    // the sling would wait for balls that never come
    {"hedgehog.recharge", 2, 100, 6},  // each closing shot would bring the next one
};

Value& field(Value& config, std::string_view path) {
    const std::size_t dot = path.find('.');
    Value& part = config.edit(path.substr(0, dot));
    return dot == path.npos ? part : field(part, path.substr(dot + 1));
}

}  // namespace

Value checkedMechanics(Value config) {
    for (const Limit& limit : limits) {
        Value& value = field(config, limit.path);
        const double given = value.asNumber(std::numeric_limits<double>::quiet_NaN());
        const double sound = std::isnan(given) ? limit.absent : std::clamp(given, limit.least, limit.most);
        if (given == sound) continue;
        platform::Log::warning("mechanics.json: " + std::string(limit.path) + " is " +
                               platform::toJson(value) + ", taken as " + platform::numberText(sound));
        value = sound;
    }
    return config;
}

}  // namespace game
