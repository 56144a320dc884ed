#pragma once

#include <string>
#include <string_view>

#include "game/dataBase/boosters/boosters.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// The body of "PrepareLevel", which makes a level the current one and opens the window before it.
struct PrepareLevelVO final : platform::Object {
    enum class Window { start, bonus, none };

    explicit PrepareLevelVO(std::string_view alias, Window previewWindow = Window::start,
                            platform::Ref<tarvex::Progress> handle = {}, platform::Value test = {})
        : levelKey(alias),
          previewWinAsset(previewWindow),
          progress(std::move(handle)),
          substitute(std::move(test)) {}

    const std::string levelKey;
    const Window previewWinAsset;
    /// Ends with the `CurrentLevelProxy`; it fails when the level cannot be prepared.
    const platform::Ref<tarvex::Progress> progress;
    /// A design to play instead of the level's own.
    const platform::Value substitute;
};

/// The body of "StartLevel".
struct StartLevelVO final : platform::Object {
    explicit StartLevelVO(BoosterItems items = {}, platform::Ref<tarvex::Progress> progress = {})
        : iItems(std::move(items)), iProgress(std::move(progress)) {}
    const BoosterItems& generateItemsList() const { return iItems; }

    /// The boosters that the player takes along.
    const BoosterItems iItems;
    /// Ends when the level is on the screen, or refused.
    const platform::Ref<tarvex::Progress> iProgress;
    /// An author tries the level out: nothing is asked for and nothing is booked.
    bool testMode = false;
};

struct LevelCompleteType {
    static constexpr std::string_view WIN = "win";
    static constexpr std::string_view FAIL = "fail";
    static constexpr std::string_view EXIT = "exit";
};

/// The body of "LevelComplete".
struct LevelCompleteVO final : platform::Object {
    explicit LevelCompleteVO(std::string_view completeType, int resultScore,
                             platform::Ref<tarvex::Progress> progress = {})
        : iCompleteType(completeType), iResultScore(resultScore), iProgress(std::move(progress)) {}

    const std::string iCompleteType;
    const int iResultScore;
    /// Ends when the result is booked and shown.
    const platform::Ref<tarvex::Progress> iProgress;
};

}  // namespace game
