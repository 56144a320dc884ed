/*
 * Plays small level pictures, steps on the screens and one scripted level, and compares the names
 * of the sounds that start with what is written down here. Most tests set the scene first and only
 * then make an Ears, so that what led up to the scene is not part of the compared text. Where a
 * sound's volume or its step in a row matters, a listener is hung on SoundOutput instead and
 * closed once the player has gone. The tables serve twice: they are played, and the first test
 * searches this source for the name of each sound that the game asks for.
 */
#include <doctest/doctest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <set>

#include "album/steps.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/options/local_options_proxy.h"
#include "game/mechanics/balls/ball_ids.h"
#include "game/mechanics/room_sounds.h"
#include "game/views/map/map_screen.h"
#include "game/views/moon/moon_screen.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/boosters/buy_booster_windows.h"
#include "game/views/windows/rewards/reward_windows.h"
#include "game/views/windows/tucan/tucan_reward_window.h"
#include "platform/sound/mixer.h"
#include "support/diary.h"
#include "support/ears.h"
#include "support/game_field.h"
#include "support/game_room.h"
#include "support/levels.h"
#include "support/living.h"
#include "support/locks.h"
#include "support/scripted_player.h"

using game::BubbleType;
using test::Ears, test::nameOf;

namespace {

/// Those of the words that were heard in this order, whatever else was.
std::string inOrder(const std::string& words, const std::string& heard) {
    // Both texts are read once from front to back, so words that come in another order are not all
    // found. From "a b c d" the words "b d" give "b d", but "d b" gives only "d", since looking
    // for d has used up the b. Callers compare the result with the words themselves, and a failure
    // then shows how far it got.
    std::istringstream wanted(words), all(heard);
    std::string found;
    for (std::string word, sound; wanted >> word;) {
        // Passes over the sounds in between; the empty body is meant, as all the work is in the
        // condition. A word that is not there runs this to the end of what was heard.
        while (all >> sound && sound != word) {
        }
        if (sound == word) found += (found.empty() ? "" : " ") + word;
    }
    return found;
}

// The tables fill it by position: line, order, color and, where it is no simple ball, the type.
// The snowball is given the color -1.
struct Shot {
    int line, order, color, type = BubbleType::SIMPLE;  // where it lands
};

// Stands in place of a line for a shot that is sent up with shootUp rather than put at a place.
// Its order is still used there. The test that lands its balls by hand has no place for such a
// shot and leaves it out.
constexpr int inFlight = -1;
constexpr const char* raven = ". t3 t3 . 1 2 3\n t3 t3 t3 1 .\n . t3 t3 . .";
// One level picture, the shots into it and the sounds expected. The text is compared as a whole,
// so the number of frames after the last shot belongs to the expectation: with more of them a
// later sound may slip in, with fewer one may be missing.
struct BallStory {
    std::string what;
    const char* rows;
    std::vector<Shot> shots;
    int frames;
    std::string heard;
    std::string_view mode = "classic";
};
// Two tests go through these rows: one listens to them to the end, the other breaks each off at
// four moments, so a new row lengthens both. A sound is written once however often it comes: five
// shots that each make a match have a single stick and a single match in their text.
const BallStory ballStories[]{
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
    {"a fish urchin bursts", "1 t17 2 0\n 3", {{1, 1, 0}}, 60, "ball_stick booster_fishurchin ball_devour"},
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

// The color count and the attributes are the same for each story, whether its picture needs them
// or not. A change here therefore reaches all rows of the table and both tests that play them.
LevelPicture levelOf(const BallStory& story) {
    return {.rows = story.rows,
            .mode = std::string(story.mode),
            .colors = 1,
            .attributes = platform::Value::object({{"bombTimer", 2}, {"direction", "1.0"}})};
}

}  // namespace

// Compares three sets of names: those with a recipe in content/sounds, those asked for in
// sounds.h, and those written in this source. The paths are relative, so the test has to run from
// the folder that holds content, src and tests.
TEST_CASE("every sound that the game names has a recipe, and a row in a table below") {
    // A file that cannot be opened gives an empty text and no error, which is why the names asked
    // for are required not to be empty further down.
    const auto read = [](const std::filesystem::path& path) {
        std::ifstream stream(path);
        return std::string(std::istreambuf_iterator<char>(stream), {});
    };
    // Collects the first group of each match; the set drops repeated names. The iterator only
    // points into the text and at the pattern, which may both be temporaries of the caller: they
    // live until the call has returned, and the names are copied out before that.
    const auto namesIn = [](const std::string& text, const std::regex& pattern) {
        std::set<std::string> names;
        for (std::sregex_iterator match(text.begin(), text.end(), pattern), end; match != end; ++match) {
            names.insert((*match)[1]);
        }
        return names;
    };
    std::set<std::string> made;
    for (const auto& file : std::filesystem::directory_iterator("content/sounds")) {
        // A recipe starts a line with the word sound or music, then blanks, then its name. The
        // line break stands beside the ^ so that recipes further down in a file are found as well
        // as one at its very beginning.
        made.merge(namesIn(read(file.path()), std::regex("(?:^|\n)(?:sound|music) +(\\w+)")));
    }
    // Takes what stands between ".kit/" and the closing quote, so a path that ends in
    // .kit/sound_x" gives sound_x.
    const auto asked = namesIn(read("src/game/sounds/sounds.h"), std::regex("\\.kit/(\\w+)\""));
    // Without any names the loop below would check nothing and pass.
    REQUIRE_FALSE(asked.empty());
    // Nothing plays these yet.
    const std::set<std::string> spare{"sound_booster_frog", "sound_booster_turtles",
                                      "sound_booster_rat_transform", "sound_booster_hoverpanda"};
    // The search covers this whole source, comments included, so do not write a sound's bare name
    // between blanks in a comment: it would count as a row.
    const std::string tables = read("tests/game/sounds_test.cpp");
    for (const std::string& name : asked) {
        CHECK_MESSAGE(made.contains(name), name);
        // A blank or a quote is asked for on both sides, so that a name is not taken as listed
        // because a longer one contains it: x_eye is not found in "x_eye1". Where a text is split
        // over two literals, the blank before the closing quote keeps the names apart when they
        // are joined.
        const bool listed = std::regex_search(tables, std::regex("[ \"]" + nameOf(name) + "[ \"]"));
        // The inner brackets are needed: doctest takes the condition apart to print its sides and
        // does not accept a bare || in it.
        CHECK_MESSAGE((listed || spare.contains(name)), name, " needs a row in one of the tables below");
    }
}

TEST_CASE("what happens to a ball is heard") {
    // There is no Player here to set the game up, so the mediator is registered by hand, and each
    // field below gets its AudioProcess by hand too.
    platform::Facade::instance().view.reg<tarvex::AudioMediator>();
    for (const BallStory& each : ballStories) {
        INFO(each.what);
        GameField field(levelOf(each));
        field.game->addProcess<game::AudioProcess>();
        // The ears are there before the first 200 frames, so a sound that the picture makes by
        // itself, before any shot, counts in the comparison.
        const auto ears = platform::make<Ears>();
        field.run(200);
        for (const Shot& shot : each.shots) {
            if (shot.line == inFlight)
                field.shootUp(shot.order, shot.color, shot.type);
            else
                field.shoot(shot.line, shot.order, shot.color, shot.type);
            // One frame only between shots, so the later ones come while the first is still at
            // work. The hole that closes gets three shots and 130 frames, which makes 133 frames
            // from the first shot to the check.
            field.run(1);
        }
        field.run(each.frames);
        CHECK(ears->heard() == each.heard);
    }
    // The facade is one shared instance; the mediator registered above would otherwise still be
    // there for the tests that follow.
    platform::Facade::instance().reset();
}

// Breaks levels off in the middle and looks for three kinds of remains: a sound that goes on, a
// next level that plays differently, and objects that stay alive. One player and one room serve
// throughout, so that whatever is left behind can show in the next level.
TEST_CASE("whatever a ball is about, nothing of it goes on when its level has gone") {
    Player player({.level = 60});
    startLevel(player, "level_24");
    RoomInsides room;
    const auto ears = platform::make<Ears>();
    const auto begin = [&](const LevelPicture& level) {
        // The same seed before each level makes its chances fall alike; without it two runs of the
        // next level could differ for no fault of the one before.
        platform::Random::seed(1);
        // As a late level, which may see a riot of colours.
        room.begin(platform::make<tarvex::HexLevelDefinition>("test", level.level()), "level_24");
        // Frames have to run until the room is ready, since the pictures of some balls may still
        // be loading; only then is there a game to land balls in.
        player.waitUntil([&] { return room.ready(); });
    };
    /// A match and a miss, as the next level brings them.
    const auto playNext = [&] {
        begin({.rows = "0 0 1 1 2 2 3 3 4 4"});
        Diary diary(*room.game());
        for (const Shot& shot : {Shot{1, 0, 0}, Shot{1, 5, 4}, Shot{1, 7, 3}}) {
            land(*room.game(), room.grid(), {shot.line, shot.order}, shot.color);
            player.run(90);
        }
        // The shots left are added to the diary, so a level that plays alike but counts its shots
        // differently is noticed too.
        diary.note(std::to_string(room.game()->ammo()) + " shots");
        // Read before the reset, while the game that the diary is about is still there.
        const std::string told = diary.read();
        player.facade.send(game::GameNotifications::RESET_GAME_ROOM);
        return told;
    };
    // Has to be taken before anything is cut short: it is the measure for each later playNext.
    const std::string next = playNext();
    // Lets the level run for a while, sends the game to the background and back, then ends the
    // level. Afterwards no endless sound may be left.
    const auto leave = [&](int frames) {
        CAPTURE(frames);
        player.run(frames);
        // Which sounds go on without end depends on the story and on how far it has come, so the
        // state before the background is compared with the state after it, not with a fixed text.
        const std::string endless = ears->endless();
        player.background(3);
        CHECK(ears->endless() == endless);
        player.facade.send(game::GameNotifications::RESET_GAME_ROOM);
        // The reset gets 20 frames to take effect before silence is demanded.
        player.run(20);
        CHECK(ears->endless() == "");
        ears->heard();
    };
    const auto cutAllShort = [&] {
        for (const BallStory& story : ballStories) {
            CAPTURE(story.what);
            // The same story is broken off right after its first frame, twice on the way and late.
            // The dragon, which takes 600 frames to be heard out, is cut in each of the four.
            for (const int frames : {1, 20, 90, 240}) {
                begin(levelOf(story));
                for (const auto& [line, order, color, type] : story.shots) {
                    // Here all balls of a story land with no frame between them, unlike in the
                    // test above. A story whose only shot is in flight is left with its bare
                    // picture.
                    if (line != inFlight) land(*room.game(), room.grid(), {line, order}, color, type);
                }
                leave(frames);
            }
            // Once for each story, after its four endings, so a difference points to the story but
            // not to the moment.
            CHECK(playNext() == next);
        }
        // The helpers do not come from a ball in the picture but are called by a notification, on
        // the same level that playNext uses.
        for (const std::string_view booster :
             {game::InGameNotifications::USE_PANDA_BOOSTER, game::InGameNotifications::USE_PENGUIN_BOOSTER,
              game::InGameNotifications::USE_FAIRY_BOOSTER}) {
            CAPTURE(booster);
            for (const int frames : {1, 20, 90, 240}) {
                begin({.rows = "0 0 1 1 2 2 3 3 4 4"});
                player.facade.send(booster);
                leave(frames);
            }
            CHECK(playNext() == next);
        }
    };
    cutAllShort();  // what is loaded once stays
    // This level has not loaded the pictures of every ball: some are waited for.
    const test::Living before{"tarvex::Entity", "tarvex::CreateDefinitionCommand", "tarvex::Progress"};
    // The second pass repeats the first exactly, so whatever has grown since the count was left
    // behind by a level, not loaded for the first time.
    cutAllShort();
    CHECK(before.grown() == "");
}

TEST_CASE("each mode has its music, the sling its sounds, and each end its jingle") {
    // The name in begins is put into a text that must match exactly, whereas those in end need
    // only come in their order, with other sounds between them. The ending is a plain function
    // pointer, which the lambdas below can become because they capture nothing.
    struct Case {
        std::string level, begins;
        void (*ends)(Player&);
        std::string end;
    };
    const Case cases[]{
        {"level_1", "music_level_flower", [](Player& player) { winLevel(player); },
         "map_windowopen ingame_starland"},
        {"level_8", "music_level_key", [](Player& player) { runOutOfShots(player); }, "ingame_failurelose"},
        {"level_11", "music_level_hostage",
         [](Player& player) {
             // In this mode the jingle is awaited only after the window that follows the last shot
             // has been closed.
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
        {"level_8", "music_level_key",
         [](Player& player) {
             // The event is dispatched straight to the game, so the ending is heard without
             // playing up to it. The boss below is beaten in the same way.
             RoomInsides().game()->dispatch(game::MechanicsEvents::KEY_UNLOCKED);
             player.wait(12);
         },
         "ingame_donetask hit_color ingame_levelcomplete map_windowopen"},
        {"level_25", "music_level_boss",
         [](Player& player) {
             RoomInsides().game()->dispatch(game::MechanicsEvents::BOSS_DEFEATED);
             player.wait(12);
         },
         "ingame_bosskill ingame_donetask ball_bouncewall ingame_levelcomplete map_windowopen"},
        {"level_25", "music_level_boss",
         [](Player& player) {
             player.facade.send(game::InGameNotifications::ADD_BUBBLE,
                                platform::make<game::AddBubbleVO>(BubbleType::TURTLE, "undefined"));
             // The added ball gets a second to arrive before the tap that shoots it.
             player.wait(1);
             player.tap({325, 300});
         },
         "booster_shot"},
    };
    for (const Case& each : cases) {
        CAPTURE(each.level);
        Player player({.level = 60});
        // Made after the player and before the level is opened, so the text begins with the
        // level's window and not with what sounded at the start.
        const auto ears = platform::make<Ears>();
        startLevel(player, each.level);
        CHECK(ears->heard() ==
              "map_windowopen map_click_button map_windowclose " + each.begins + " ingame_startlevel");
        each.ends(player);
        player.wait(1);
        CHECK(inOrder(each.end, ears->heard()) == each.end);
    }
}

TEST_CASE("what he does on the maps, in the windows and at the end of a level is heard") {
    using album::after, album::lookAt, album::open, album::play, album::startWindow;
    using Events = game::MechanicsEvents;
    // The steps of way lead to the scene unheard; those of deed are listened to. A step may be the
    // name of a button to tap, a pause, or a function that takes the player.
    struct Case {
        std::string what;
        Saved saved;
        std::vector<album::Step> way, deed;
        std::string heard;  // during the deed
    };
    // The room is looked up when the step is taken, since no level is open yet while the table is
    // built. Only the view of the event's name is kept, so hand in constants that outlast the
    // table.
    const auto happens = [](std::string_view event) -> album::Step {
        return [=](Player&) { RoomInsides().game()->dispatch(event); };
    };
    // Two rows share this: the first presses btnGet during its deed, the second has already
    // pressed it on the way and listens to what closing the window brings.
    const Saved atGate{.level = 40, .also = waitAtGate};
    const Saved rich{.level = 24, .coins = 200, .feathers = 20, .online = true};
    const Case cases[]{
        {"the planet turns", {.level = 30}, {}, {"btnNext", after(1)}, "map_click_button map_planetchange"},
        {"he flies to a place",
         {.level = 30},
         {},
         {"episode_3", after(0.2)},
         "map_click_button map_location"},
        {"a picture is whole",
         atGate,
         {after(4)},
         {"btnGet", after(5)},
         "map_click_button map_windowclose map_windowopen map_puzzlecollection"},
        {"a land wakes up",
         atGate,
         {"btnGet"},
         {"btnClose", after(6)},
         "map_click_button map_windowclose map_locationopen"},
        {"a level of the moon",
         {.level = 60},
         {album::toMoon(), after(3)},
         {"moon_1", after(2)},
         "map_buttonhover map_click_button map_windowopen"},
        {"a hint", {.level = 8, .stars = 2}, {lookAt("chest")}, {"chest", after(1)}, "map_buttonhover"},
        {"a chest opens",
         {.level = 6},
         {lookAt("chest")},
         {"chest", after(1)},
         "map_click_button map_chestknock map_chestopen"},
        {"a prize", {}, {}, {open<game::HappyBirthdayMediator>(), after(1)}, "ingame_apptitle"},
        {"coins and a helper fly home",
         {.level = 6},
         {lookAt("chest"), "chest"},
         {"btnGet", after(4)},
         "map_click_button map_windowclose ingame_boosterbuy ingame_boostertake"},
        {"the wheel",
         {.level = 11, .online = true},
         {"btnFortune"},
         {"btnRoll", after(12)},
         "map_click_button map_buttonhover booster_clickactive ingame_titlegreat"},
        {"the way leads on",
         {.level = 18},
         {play("level_18"), album::win()},
         {"btnContinue", after(8)},
         "map_click_button map_windowclose music_lobby map_puzzleadd map_levelopen map_windowopen"},
        {"a chick on the map is free",
         {.level = 7},
         {play("level_7"), album::win()},
         {"btnContinue", after(5)},
         "map_click_button map_windowclose music_lobby ingame_hostagerelease map_levelopen"},
        {"all letters at once",
         album::connected(9),
         {open<game::AskMediator>(game::ConfigWindows::ASK_LIFE), "selectAll", "btnSend", after(2),
          [](Player& player) { player.restart(10 * 60); }, after(2)},
         {"btnAccept", after(0.1)},
         "map_click_button ingame_boostertake"},
        {"star after star in a level",
         {.level = 3},
         {play("level_3")},
         {[](Player& player) {
             auto& level = player.proxy<game::GameRoomProxy>();
             // The goals are set in rising order with a pause after each, so that each star is
             // reached in a moment of its own rather than all with one jump to gold.
             for (const int score : {level.bronzeScoreGoal, level.silverScoreGoal, level.goldScoreGoal}) {
                 level.score().set(score);
                 player.wait(0.1);
             }
         }},
         "ingame_appbronze ingame_appsilver ingame_appgold"},
        {"a repair",
         rich,
         {"metaGameIcon"},
         {"row_0.btn", after(8)},
         "map_click_button map_windowclose map_blotsclean map_puzzlecollection"},
        {"feathers for coins",
         rich,
         {"metaGameIcon", "feathersPanel"},
         {"btnBuy", after(2)},
         "map_click_button ingame_boosterbuy map_windowclose"},
        {"a helper comes along", rich, {startWindow("level_22")}, {"box1", after(1)}, "booster_clickactive"},
        {"helpers for coins",
         rich,
         {play("level_24"), open<game::BuyBoosterInGameMediator>(game::BoosterAlias::TURTLE)},
         {"panel.btn_1", after(1)},
         "map_click_button ingame_boosterbuy map_windowclose"},
        {"another try",
         {.level = 8},
         {play("level_8"), loseLevel},
         {"btnRetry", after(4)},
         "map_click_button map_windowclose music_level_key ingame_startlevel"},
        {"a fireball in a level",
         rich,
         {play("level_24")},
         {"booster1", after(1)},
         "map_click_button ingame_boostertake ball_reloading"},
        {"the basket in a level",
         rich,
         {play("level_24")},
         {"booster3", after(1)},
         "map_click_button ingame_boostertake booster_activepanda"},
        {"a life for a friend",
         album::connected(9),
         {},
         {"frame_2.btnHeart", after(2)},
         "map_click_button ingame_boostertake"},
        {"a scene", album::lacking(6, {"asleep"}), {}, {after(6)}, "map_windowopen"},
        {"the comic",
         album::lacking(7, {"comics_2"}),
         {play("level_7"), album::win()},
         {"btnContinue", after(13)},
         "map_click_button map_windowclose music_lobby ingame_hostagerelease map_levelopen map_windowopen "
         "booster_dragon ingame_bosscolor ball_stick booster_rat_around ingame_startlevel"},
        {"the practice store",
         rich,
         {"btnAddMoney"},
         {"lot_1.btnBuy", after(1), "btnNo", after(2)},
         "map_click_button map_windowopen map_windowclose"},
        {"the penguin",
         rich,
         {startWindow("level_22"), "box1"},
         {"btnPlay", after(14)},
         "map_click_button map_windowclose music_level_key ingame_startlevel booster_penguin "
         "booster_clickactive"},
        {"a riot, and a miss",
         rich,
         {play("level_24")},
         {happens(Events::SHOW_RIOT_OF_COLORS), after(1), happens(tarvex::EngineEvents::MISSED)},
         "ingame_riotmode"},
        {"a great match",
         {.level = 3},
         {play("level_3")},
         {happens(Events::SHOW_GREAT)},
         "ingame_titlegreat"},
        {"he leaves while bees fly",
         {.level = 60},
         {play("level_1"),
          [](Player& player) {
              // The picture and the shot of the story in which the bees fly and the queen sleeps
              // again. Here the room is reset 1.5 seconds after the ball has landed, so the last
              // sound of that story is not in the expected text.
              const LevelPicture bees{.rows = "1 2 1 2 1 2 1 2\n t23 . 1 2 1 2 1"};
              RoomInsides().begin(platform::make<tarvex::HexLevelDefinition>("test", bees.level()));
              player.wait(2);
          }},
         {[](Player& player) {
             land(*RoomInsides().game(), RoomInsides().grid(), {1, 1}, 3);
             player.wait(1.5);
             RoomInsides().room()->resetRoom();
         }},
         "ball_stick booster_bee_true booster_bee_fly booster_bee_swarm ball_devour"},
    };
    for (const Case& each : cases) {
        CAPTURE(each.what);
        Player player(each.saved);
        for (const album::Step& step : each.way) step.take(player);
        // A second for the way's own sounds to start, so that they do not fall into the deed.
        player.wait(1);
        const auto ears = platform::make<Ears>();
        for (const album::Step& step : each.deed) step.take(player);
        CHECK(ears->heard() == each.heard);
    }
}

// Goes through the four settings of two switches and notes which kinds of sound start with a
// volume above nothing.
TEST_CASE("each switch silences its own, everywhere and after a restart") {
    struct Case {
        double music, sounds;
        std::string heard;
    };
    for (const Case& each : {Case{1, 1, "music sound"}, {0, 1, "sound"}, {1, 0, "music"}, {0, 0, ""}}) {
        // Being sorted, the set gives "music sound" in this order whichever was heard first.
        std::set<std::string> heard;
        {
            Player player({.level = 11});
            player.proxy<game::LocalOptionsProxy>().setMusicVolume(each.music);
            player.proxy<game::LocalOptionsProxy>().setSoundVolume(each.sounds);
            // The volumes are set before the restart and listened to after it, so they must have
            // been kept. Listening begins only now, so the first run does not count.
            player.restart();
            platform::SoundOutput::listenIn([&](const platform::SoundOutput::Start& start) {
                // A silenced voice may still start, hence the look at its volume. Both kinds have
                // five letters, so sound_x is noted as "sound" and music_x as "music".
                if (start.voice->volume() > 0) heard.insert(start.name.substr(0, 5));
            });
            startLevel(player, "level_11");
        }
        // The listener writes into the set of this round, so it is closed after the player has
        // gone and before the set does.
        platform::SoundOutput::close();
        std::string kinds;
        for (const std::string& kind : heard) kinds += (kinds.empty() ? "" : " ") + kind;
        CHECK(kinds == each.heard);
    }
}

TEST_CASE("from the planet to a map the music goes on, and the moon has its own") {
    Player player({.level = 60, .moonLevel = 10});
    const auto ears = platform::make<Ears>();
    player.tap("episode_4");
    player.waitFor<game::MapMediator>();
    player.wait(1);
    // The ears were made after the start, so the lobby's own beginning does not count: a music
    // heard here would have begun anew on the way to the map.
    CHECK(ears->heard() != doctest::Contains("music"));
    player.tap("btnWorld");
    player.tap("btnMoon");
    player.waitFor<game::MoonMediator>();
    player.wait(1);
    CHECK(ears->heard() == doctest::Contains("moon_lobby"));
}

TEST_CASE("each match in a row sounds a step higher, up to the flowers and the feast") {
    std::string steps, heard;
    // The tables write a match alike whatever its step, so the step is read here from the name at
    // the output. The bare name counts as 1, one that ends in 2 as 2, and so on.
    platform::SoundOutput::listenIn([&](const platform::SoundOutput::Start& start) {
        constexpr std::string_view match = "sound_ball_match";
        if (start.name.starts_with(match)) steps += start.name == match ? '1' : start.name.back();
    });
    {
        Player player;
        startLevel(player, "level_1");
        const auto ears = platform::make<Ears>();
        ScriptedPlayer(player).play();
        heard = ears->heard();
    }
    platform::SoundOutput::close();
    // Somewhere in the level three matches must follow each other with rising steps; what comes
    // before or after them is left open.
    CHECK_MESSAGE(steps.find("123") != steps.npos, steps);
    const std::string way =
        "ball_shot ball_stick ball_match ingame_apptitle ingame_donetask ingame_levelcomplete";
    CHECK_MESSAGE(inOrder(way, heard) == way, heard);
}

TEST_CASE("a parcel is heard when its lid hops off") {
    Player player({.level = 6});
    // Both parcels are opened by the same player, so the first must be closed with btnGet before
    // the second can be tried.
    for (const auto& opens : {album::open<game::FiveRewardsMediator>(game::Products()),
                              album::open<game::TucanRewardMediator>(std::string("episode_1"))}) {
        const auto ears = platform::make<Ears>();
        opens.take(player);
        player.waitUntil([&] { return player.visible("lid"); });
        // The lid is already to be seen but has not hopped yet: a sound at the opening of the
        // window would be too early.
        CHECK(ears->heard().empty());
        player.wait(0.3);
        CHECK(ears->heard() == "ingame_boostertake");
        player.tap("btnGet");
        player.wait(1);
    }
}

TEST_CASE("who taps along hears each star ring higher, and a chest when its lid springs open") {
    const platform::Point anywhere{325, 500};
    std::string stars;
    platform::SoundOutput::listenIn([&](const platform::SoundOutput::Start& start) {
        constexpr std::string_view star = "sound_ingame_starland";
        if (start.name.starts_with(star)) stars += start.name == star ? '1' : start.name.back();
    });
    {
        Player player({.level = 6});
        startLevel(player, "level_3");
        // With the score at the gold goal all three stars are due when the level is won.
        RoomInsides().counters().score().set(RoomInsides().counters().goldScoreGoal);
        reachGoal();
        // Taps go on until the third star has rung, at most 150 of them with 0.2 seconds after
        // each, about 30 seconds. If a star stays silent the loop still ends, and the check below
        // fails.
        for (int taps = 0; taps < 150 && stars.size() < 3; ++taps) {
            player.tap(anywhere);
            player.wait(0.2);
        }
    }
    platform::SoundOutput::close();
    CHECK(stars == "123");

    // The chest is opened twice, once left to itself frame by frame and once with a tap at each
    // step; the sounds must keep to the lid in both.
    for (const bool hurried : {false, true}) {
        CAPTURE(hurried);
        Player player({.level = 6});
        album::lookAt("chest").take(player);
        const auto ears = platform::make<Ears>();
        player.tap("chest");
        player.waitUntil([&] { return player.visible("closed_lid"); });
        std::string shut;
        while (true) {
            hurried ? player.tap(anywhere) : player.run(1);
            // Leaves before reading the ears, so what was heard in the very step that removed the
            // lid is not added to shut but is left for the last check. If the lid goes in the 40th
            // step, shut holds 39 readings.
            if (!player.visible("closed_lid")) break;
            shut += ears->heard() + " ";
        }
        CHECK(shut == doctest::Contains("map_chestknock"));
        CHECK(shut != doctest::Contains("map_chestopen"));
        CHECK(ears->heard() == doctest::Contains("map_chestopen"));
    }
}
