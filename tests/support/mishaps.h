#pragma once

#include <doctest/doctest.h>

#include <filesystem>
#include <string>
#include <string_view>

#include "game/dataBase/gameplay/level_vo.h"
#include "game/game_notifications.h"
#include "support/player.h"

// What goes wrong with a player: a trembling finger, a reload, files that have suffered.

/// Taps the thing, and the same place again after so many seconds.
inline void tapTwice(Player& player, std::string_view name, double between = 0) {
    player.waitUntil([&] { return player.canTap(name); });
    player.wait(1);
    const platform::Point place = *Player::placeToTap(name);
    player.tap(place);
    player.wait(between);
    player.tap(place);
}

inline void startBonusLevel(Player& player) {
    player.facade.send(
        game::GameNotifications::PREPARE_LEVEL,
        platform::make<game::PrepareLevelVO>("bonus_level_1", game::PrepareLevelVO::Window::bonus));
    player.waitUntil([&] { return player.canTap("btnPlay"); });
    player.picture("level-bonus-start");
    tapTwice(player, "btnPlay");
}

inline void reloadGame(Player& player) {
    player.facade.send(game::GameNotifications::RELOAD_GAME);
    player.play();
}

/// What is wrong with one file of the content: a word is misspelt in it, or, without a word, it is missing.
struct Damage {
    const char* file;
    std::string word;
    const char* logLine;
};

/// The game's content with one damaged file, from `install` on.
class DamagedContent {
public:
    explicit DamagedContent(const Damage& damage) {
        namespace fs = std::filesystem;
        platform::Files::setContentFolder({});
        const fs::path sound = fs::absolute(platform::Files::contentFolder());
        // Only the folders on the way to the file are made anew.
        fs::path folder;
        for (const fs::path& step : fs::path(damage.file)) {
            fs::create_directories(root() / folder);
            for (const auto& entry : fs::directory_iterator(sound / folder)) {
                if (entry.path().filename() != step)
                    fs::create_symlink(entry, root() / folder / entry.path().filename());
            }
            folder /= step;
        }
        // Without their bundle the settings are read one by one.
        const std::string top = *folder.begin();
        if (top == "settings" || top == "offline") fs::remove(root() / "configs.amf");
        const auto bytes = platform::Files::read(sound / damage.file);
        REQUIRE(bytes);
        if (damage.word.empty()) return;
        std::string text(bytes->begin(), bytes->end());
        REQUIRE(text.find(damage.word) != std::string::npos);
        for (std::size_t at = 0; (at = text.find(damage.word, at)) != std::string::npos;) text[at + 1] = '~';
        platform::Files::replace(root() / damage.file, platform::Bytes(text.begin(), text.end()));
    }
    ~DamagedContent() { platform::Files::setContentFolder({}); }

    Saved forPlayerAt(int level, int moonLevel = 1) const {
        return {.level = level,
                .moonLevel = moonLevel,
                .around = [this](test::Outside&) { platform::Files::setContentFolder(root()); },
                .errors = {""}};
    }

private:
    std::filesystem::path root() const { return folder_ / "content"; }
    test::Folder folder_;
};
