#pragma once

#include <string>
#include <string_view>

#include "platform/core/errors.h"
#include "platform/core/log.h"
#include "tarvex/bbshot/aim_and_shoot.h"

/// Reads a level object from JSON, builds it, shoots once and takes it down again. Answers the reason of a
/// refusal; anything but a refusal or success is a fault.
inline std::string tryLevel(std::string_view json) {
    using namespace tarvex;
    static const Ref<AimAndShoot> engine = make<AimAndShoot>(make<BasePainter>());
    const auto former = platform::Log::redirect([](auto...) {});
    std::string refusal;
    try {
        const auto definition = make<HexLevelDefinition>("trial", platform::parseJson(json));
        engine->prepareRoom({0, 0, 650, 1000});
        engine->gridProcess()->setMaxLineLength(11);
        engine->buildLevel(*definition);
        Entity* cannon = engine->spawn();
        auto* gun = engine->addCannon(cannon);
        gun->start = {325, 900};
        gun->direction = {0.6, -0.8};
        gun->fire = true;
        for (int i = 0; i < 5; ++i) engine->update();
    } catch (const platform::ThrowError& error) {
        refusal = error.what();
    }
    engine->reset();
    platform::Log::redirect(former);
    return refusal;
}
