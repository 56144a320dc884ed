#pragma once

#include <cstdint>
#include <string_view>

#include "platform/app/native_stage.h"

namespace game {

/// The game's first object: it covers the window with a picture, starts the services and the framework, and
/// with it the game.
class ZoveduReduzu final : public platform::Object {
public:
    explicit ZoveduReduzu(const platform::Ref<platform::NativeStage>& stage);

    /// When the game, or the last level, began to load; in milliseconds of the game's clock.
    static inline std::int64_t startDate = 0;
    static inline std::string_view loadingType = "first";

    /// The first picture still hides whatever is drawn.
    static bool isCovered();
    /// Takes the first picture away; whatever is drawn shows.
    static void removeBar();
    /// Brings the preloader over the game, unless it is there, and calls back.
    static void addPreloader(const platform::Callback<>& callBack = {});
};

}  // namespace game
