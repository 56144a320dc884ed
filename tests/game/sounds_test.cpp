#include <doctest/doctest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <set>

#include "game/mechanics/balls/ball_ids.h"
#include "game/mechanics/room_sounds.h"
#include "game/sounds/sounds.h"
#include "game/views/map/map_screen.h"
#include "game/views/moon/moon_screen.h"
#include "support/game_field.h"
#include "support/game_room.h"
#include "support/levels.h"
#include "support/scripted_player.h"
#include "tarvex/framework/audio/audio.h"

using game::BubbleType;

namespace {

/// Hears which sounds are asked for, whether or not they are loaded.
class Ears : public platform::Object {
public:
    Ears() {
        platform::Facade::instance().addListener(tarvex::AudioNotifications::INIT_SOUND,
                                                 {this, [this](const platform::Notification& asked) {
                                                      note(asked.body<tarvex::InitSoundVO>()->soundURN);
                                                  }});
    }
    /// Their names since the last question, each where it was heard first. Pops and falls are drawn by
    /// chance.
    std::string heard() {
        std::string all;
        for (const std::string& name : std::exchange(names_, {})) all += (all.empty() ? "" : " ") + name;
        return all;
    }

private:
    void note(const std::string& link) {
        std::string name = link.substr(link.find('/', link.find(".kit")) + 1);
        if (name.starts_with("sound_")) name.erase(0, 6);
        if (name.starts_with("ball_devour") || name.starts_with("ball_fall")) name.pop_back();
        if (std::ranges::find(names_, name) == names_.end()) names_.push_back(name);
    }
    std::vector<std::string> names_;
};

struct Shot {
    int line, order, color, type = BubbleType::SIMPLE;  // where it lands
};

}  // namespace

TEST_CASE("every sound that the game names has a recipe") {
    const auto read = [](const std::filesystem::path& path) {
        std::ifstream stream(path);
        return std::string(std::istreambuf_iterator<char>(stream), {});
    };
    const auto namesIn = [](const std::string& text, const std::regex& pattern) {
        std::set<std::string> names;
        for (std::sregex_iterator match(text.begin(), text.end(), pattern), end; match != end; ++match) {
            names.insert((*match)[1]);
        }
        return names;
    };
    std::set<std::string> made;
    for (const auto& file : std::filesystem::directory_iterator("content/sounds")) {
        made.merge(namesIn(read(file.path()), std::regex("(?:^|\n)(?:sound|music) +(\\w+)")));
    }
    const auto asked = namesIn(read("src/game/sounds/sounds.h"), std::regex("\\.kit/(\\w+)\""));
    CHECK(asked.size() == 85);
    for (const std::string& name : asked) CHECK_MESSAGE(made.contains(name), name);
}

TEST_CASE("what happens to a ball is heard") {
    constexpr int inFlight = -1;
    constexpr const char* raven = ". t3 t3 . 1 2 3\n t3 t3 t3 1 .\n . t3 t3 . .";
    struct Case {
        std::string what;
        const char* rows;
        std::vector<Shot> shots;
        int frames;
        std::string heard;
        std::string_view mode = "classic";
    };
    const Case cases[]{
        {"a ball comes to rest", "1 2", {{1, 0, 0}}, 30, "ball_stick"},
        {"a match bursts", "0 0 1", {{1, 0, 0}}, 60, "ball_stick ball_match ball_devour"},
        {"balls fall", "0 0 1\n 2", {{1, 1, 0}}, 300, "ball_stick ball_match ball_devour ball_fall"},
        {"wood cracks",
         "1 t17 t6 0\n 3",
         {{1, 1, 0}},
         60,
         "ball_stick booster_fishurchin cleancocos ball_devour"},
        {"feathers fly off", "1 t9", {{0, 2, 1}}, 5, "ball_stick booster_cleanhackle"},
        {"a web lands", "1+3 0", {{1, 1, 1}}, 60, "ball_stick booster_web_infection"},
        {"a web tears", "0 0 1+3", {{1, 0, 0}}, 60, "ball_stick ball_match ball_devour booster_web_delete"},
        {"a fish urchin bursts",
         "1 t17 2 0\n 3",
         {{1, 1, 0}},
         60,
         "ball_stick booster_fishurchin ball_devour"},
        {"a line blast runs",
         "1 0 1 0 1\n t15 1 1 1",
         {{2, 0, 0}},
         60,
         "ball_stick booster_ballplasma ball_fall"},
        {"a mill turns", "1 t18", {{0, 2, 0}}, 60, "ball_stick booster_superball"},
        {"a hole swallows a shot", "1 t10 1", {{1, 1, 0}}, 30, "booster_takeportal"},
        {"a hole closes",
         "1 t10 1",
         {{1, 1, 0}, {1, 1, 0}, {1, 1, 0}},
         130,
         "booster_takeportal ball_devour booster_destructionportal"},
        {"a mask opens an eye", "t14 1 0", {{0, 3, 1}}, 10, "ball_stick booster_shamanmaskeye1"},
        {"the second",
         "t14 1 0",
         {{0, 3, 1}, {0, 4, 0}},
         10,
         "ball_stick booster_shamanmaskeye1 booster_shamanmaskeye2"},
        {"the third",
         "t14 1 0",
         {{0, 3, 1}, {0, 4, 0}, {0, 5, 1}},
         10,
         "ball_stick booster_shamanmaskeye1 booster_shamanmaskeye2 booster_shamanmaskeye3"},
        {"a dragon takes off",
         "0 0 1 1 1\n 1+1 . 1 1 1",
         {{1, 1, 0}},
         600,
         "ball_stick ball_match ball_devour booster_dragon"},
        {"a crystal shatters",
         "0 0+2 1",
         {{1, 0, 0}},
         90,  // its pieces have reached the floor
         "ball_stick ball_match booster_crystal_hit ball_devour booster_crystal_fall1"},
        {"poison spreads", "t19 1", {{1, 0, 0}}, 60, "ball_stick booster_poison_infection"},
        {"poison dries up",
         "t19 t19 t19 1",
         {{1, 0, 0}},
         120,
         "ball_stick booster_poison_infection booster_poison_delete"},
        {"a flask goes off",
         "t26 0 1 t6",
         {{0, 4, 0}, {1, 3, 1}},
         60,
         "ball_stick booster_flask_explosion booster_flask_glass"},
        {"a mouse turns its wheel",
         "9 1 2 9\n 6 t21 3 9\n . 5 4",
         {{0, 4, 8}},
         80,
         "ball_stick booster_rat_around"},
        {"a snake swallows a shot",
         "1 t30+4 2",
         {{inFlight, 1, 3}},
         60,
         "ball_reloading booster_boa_hit ball_stick"},
        {"a snake bursts",
         "0+4 0+5 1\n . 1",
         {{1, 0, 0}, {2, 0, 0}},
         60,
         "ball_stick ball_match booster_boa_expl ball_devour"},
        {"a queen wakes", "1 2 1 2\n 2 t23 1 2", {{2, 1, 3}}, 10, "ball_stick booster_bee_true"},
        {"her bees fly, and she sleeps",
         "1 2 1 2 1 2 1 2\n t23 . 1 2 1 2 1",
         {{1, 1, 3}},
         400,
         "ball_stick booster_bee_true booster_bee_fly booster_bee_swarm booster_bee_false"},
        {"five matches in a row make a riot",
         "0 0 1 1 2 2 3 3 4 4",
         {{1, 0, 0}, {1, 2, 1}, {1, 4, 2}, {1, 6, 3}, {1, 8, 4}},
         10,
         "ball_stick ball_match ball_devour ingame_riotinclusion"},
        {"ice freezes",
         "1 1 1 1\n 1 1 1",
         {{2, 1, -1, BubbleType::SNOWBALL}},
         300,
         "ball_stick booster_hedgehog ball_fall"},
        {"a chick is free",
         "0 0 . 1\n t0",
         {{0, 2, 0}},
         60,
         "ball_stick ball_match ball_devour ingame_hostagerelease",
         "save"},
        {"the key comes free",
         ". . .\n . t17 *\n . .",
         {{1, 0, 0}},
         200,
         "ball_stick booster_fishurchin ball_devour ingame_keyapp",
         "wheel"},
        {"the raven changes his colour", raven, {{3, 1, 1}}, 60, "ingame_bosscolor ball_stick", "hit"},
        {"he is hit",
         raven,
         {{3, 1, 1}, {3, 0, 0}},
         200,
         "ingame_bosscolor ball_stick ingame_bosshit ball_fall ball_devour",
         "hit"},
    };
    platform::Facade::instance().view.reg<tarvex::AudioMediator>();
    for (const Case& each : cases) {
        INFO(each.what);
        GameField field({.rows = each.rows,
                         .mode = std::string(each.mode),
                         .colors = 1,
                         .attributes = platform::Value::object({{"bombTimer", 2}, {"direction", "1.0"}})});
        field.game->addProcess<game::AudioProcess>();
        const auto ears = platform::make<Ears>();
        field.run(200);
        for (const Shot& shot : each.shots) {
            if (shot.line == inFlight)
                field.shootUp(shot.order, shot.color, shot.type);
            else
                field.shoot(shot.line, shot.order, shot.color, shot.type);
            field.run(1);
        }
        field.run(each.frames);
        CHECK(ears->heard() == each.heard);
    }
    platform::Facade::instance().reset();
}

TEST_CASE("each mode has its music, the sling its sounds, and each end its jingle") {
    struct Case {
        std::string level, begins;
        void (*ends)(Player&);
        std::string end;
    };
    const Case cases[]{
        {"level_1", "music_level_flower", [](Player& player) { winLevel(player); },
         "map_windowopen ingame_appbronze ingame_appsilver ingame_appgold"},
        {"level_8", "music_level_key", [](Player& player) { runOutOfShots(player); }, "ingame_failurelose"},
        {"level_11", "music_level_hostage",
         [](Player& player) {
             runOutOfShots(player);
             player.tap("btnClose");
         },
         "ingame_full_failurelose"},
        {"level_12", "music_level_flower",
         [](Player& player) {
             player.facade.send(game::InGameNotifications::USE_PENGUIN_BOOSTER);
             player.wait(6);
             player.facade.send(game::InGameNotifications::USE_FAIRY_BOOSTER);
             player.wait(2);
         },
         "booster_clickactive booster_spirit"},
        {"level_25", "music_level_boss",
         [](Player& player) {
             player.facade.send(game::InGameNotifications::ADD_BUBBLE,
                                platform::make<game::AddBubbleVO>(BubbleType::TURTLE, "undefined"));
             player.wait(1);
             player.tap({325, 300});
         },
         "booster_shot"},
    };
    for (const Case& each : cases) {
        CAPTURE(each.level);
        Player player({.level = 60});
        const auto ears = platform::make<Ears>();
        startLevel(player, each.level);
        CHECK(ears->heard() ==
              "map_windowopen map_click_button map_windowclose " + each.begins + " ingame_startlevel");
        each.ends(player);
        player.wait(1);
        const std::string heard = ears->heard();
        CHECK_MESSAGE(heard.find(each.end) != heard.npos, heard);
    }
}

TEST_CASE("from the planet to a map the music goes on, and the moon has its own") {
    Player player({.level = 60, .moonLevel = 10});
    const auto ears = platform::make<Ears>();
    player.tap("episode_4");
    player.waitFor<game::MapMediator>();
    player.wait(1);
    CHECK(ears->heard().find("music") == std::string::npos);
    player.tap("btnWorld");
    player.tap("btnMoon");
    player.waitFor<game::MoonMediator>();
    player.wait(1);
    CHECK(ears->heard().find("moon_lobby") != std::string::npos);
}

TEST_CASE("each match in a row sounds a step higher") {
    std::string steps;
    platform::SoundOutput::listenIn([&](const platform::SoundOutput::Start& start) {
        constexpr std::string_view match = "sound_ball_match";
        if (start.name.starts_with(match)) steps += start.name == match ? '1' : start.name.back();
    });
    {
        Player player;
        startLevel(player, "level_1");
        ScriptedPlayer(player).play();
    }
    platform::SoundOutput::close();
    CHECK_MESSAGE(steps.find("123") != steps.npos, steps);
}
