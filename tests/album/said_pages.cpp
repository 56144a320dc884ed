// What is said to him on his way: lessons, jokes, tips, talk and hints, and the rarer words of a level's
// windows.

#include "album/steps.h"
#include "game/dataBase/dialogs/dialogs.h"
#include "game/dataBase/texts/localized.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/mechanics/names.h"
#include "game/screens.h"
#include "game/social/reach_friends.h"
#include "game/views/tutorial/lessons.h"
#include "game/views/tutorial/tutorial_window.h"
#include "game/views/windows/level/won_windows.h"
#include "support/game_room.h"
#include "support/levels.h"
#include "support/locks.h"
#include "tarvex/framework/data/texts/localization_proxy.h"

namespace album {

using namespace game;
using platform::Value;

namespace {

constexpr RoomInsides room;

// ---- Lessons ----

/// Until this one can be read.
Step lesson(std::string step) {
    // Waits for three things at once: the window exists, it shows this very step and not the one
    // before, and its button can be tapped. Without the last, a tap that follows could come too
    // early.
    return [=](Player& player) {
        player.waitUntil([&] {
            const auto* shown = player.facade.view.get<TutorialMediator>();
            return shown && shown->step() == step && player.canTap("card.btnContinue");
        });
    };
}

/// What each level of the earth brings that is new. The first lesson has a page among those that all see.
void addLessonsInLevels(Pages& all) {
    const Value rules = contentFile("offline/cms.json");
    for (const Value& step : rules["tutorial"]["steps"].items()) {
        const std::string alias = step.text("alias"), level = step["event"].text("level");
        // Lessons that some other event sets off are left out here.
        if (step["event"].text("type") != TutorialType::TYPE_START_LEVEL) continue;
        if (alias == TutorialStep::MATCH_BUBBLES) continue;
        Page page{"teaches-" + alias,
                  "TutorialMediator",
                  lacking(aliasNumber(level), {alias}),
                  {startWindow(level), "btnPlay"}};
        // The list gets a copy, so the page can be changed below to become the second one. That
        // one takes the same way as the first, waits until the card can be read and then turns it.
        all.push_back(page);
        if (!lessonOf(alias).twoPages) continue;
        page.name += "-2";
        page.way.push_back(lesson(alias));
        page.way.push_back("card.btnContinue");
        all.push_back(page);
    }
}

/// One may lead to the next.
void addLessonsOnMaps(Pages& all) {
    // Each chain has its lessons in the order in which they follow each other, the level to save,
    // and the steps that lead to the first lesson. The way may be left out where no step is
    // needed.
    const struct {
        std::vector<std::string> steps;
        int level;
        std::vector<Step> way{};
    } chains[]{
        {{"bonusLevel"}, 9},
        {{"tucan_in_lobby"}, 10},
        {{"btn_quest", "global_quest", "click_quest"}, 13},
        {{"meta_game_1", "meta_game_2", "meta_game_3"}, 15},
        {{"puzzle_in_level_complete", "puzzle_in_lobby_gui", "show_puzzle_window"},
         15,
         {play("level_15"), win()}},
        {{"go_to_world_map", "go_to_episode"}, 25, {play("level_25"), win(), "btnContinue"}},
        {{"open_moon_1", "open_moon_2", "open_moon_3"}, 41},
    };
    // One page grows along the chain, and a copy is kept at each lesson. With "btn_quest",
    // "global_quest" and "click_quest" the ways have 1, 3 and 5 steps: each page goes through all
    // former lessons again, from a fresh start.
    for (const auto& [steps, level, way] : chains) {
        // All lessons of the chain are named as lacking, not just the first, since the later pages
        // need the others to follow. The name is filled in for each lesson below.
        Page page{"", "TutorialMediator", lacking(level, steps), way};
        page.saved.online = true;
        for (const std::string& step : steps) {
            page.name = "teaches-" + step;
            page.way.push_back(lesson(step));
            all.push_back(page);
            // Added only after the page is stored, so that each page ends with its own lesson
            // still on the screen.
            page.way.push_back("card.btnContinue");
        }
    }
}

// ---- In a level ----

/// At the shot that leaves so many he says one of several things, so he may have to be provoked again.
Step joke(std::string words, int shotsLeft) {
    // Each try provokes the raven, gives the words 0.7 to appear and then reads the screen. The
    // text is looked up anew each time, in the language that is set then and not in that of the
    // moment when the pages are built.
    return [=](Player& player) {
        const auto hear = [&] {
            provokeRaven(player, shotsLeft);
            player.wait(0.7);
            return player.reads(localized(words));
        };
        player.waitUntil(hear, 1);
    };
}

/// In a bonus level, as one of them comes in no other.
void addJokes(Pages& all) {
    // The settings give both the words and the number of shots left at which they may come, so a
    // joke added there gets its page by itself. The key of the words serves as the page's name.
    const Value raven = contentFile("settings/data/animations.json");
    for (const Value& his : raven["idlesTooltips"].items()) {
        const std::string words = his.text("tooltipKey");
        all.push_back({words,
                       "InGameGUI",
                       {.level = 10, .also = openBonusLevel},
                       {play("bonus_level_1"), joke(words, his["conditions"].integer("leftShots"))},
                       0});
    }
}

void addMoments(Pages& all) {
    for (const std::string_view moment :
         {BigText::GREAT, BigText::INCREDIBLE, BigText::RIOT_OF_COLORS, BigText::YOU_DID_IT,
          BigText::LEVEL_COMPLETE, BigText::OUT_OF_BUBBLES}) {
        // Sends the notice directly, so that the big text comes without playing up to it. The step
        // keeps a view of the words, not a copy, so their characters must outlive the pages.
        const auto show = [=](Player& player) {
            player.facade.send(InGameNotifications::SHOW_BIG_TEXT, moment);
        };
        all.push_back(
            {"moment-" + std::string(moment), "InGameGUI", {.level = 13}, {play("level_12"), show}, 0.5});
    }
}

// ---- On the way ----

/// Each loading draws one, and so does a new language.
void addTips(Pages& all) {
    // The English file only supplies the keys. What the page waits for is the tip in the language
    // that is set at that time.
    const Value texts = contentFile("localization/en.json");
    for (const auto& [key, words] : texts["preloader"].fields()) {
        if (!key.starts_with("preloader_text_help_")) continue;
        // The step needs its own copy of the key, as it runs after the texts read here are gone.
        const auto load = [tip = key](Player& player) {
            screens::cover({});
            // Tries until chance brings the wanted tip. The notice of a changed language names
            // none; it is sent only to have another tip drawn, and the next turn reads the result.
            player.waitUntil([&] {
                screens::showLoading(0.7);
                if (player.reads(localized(tip))) return true;
                player.facade.send(tarvex::TextCommands::LANGUAGE_CHANGED);
                return false;
            });
        };
        all.push_back({key, "SplashScreenMediator", {.level = 30}, {load}, 0});
    }
}

/// Until the birds on this map have only so many lines left of the conversation that follows another one:
/// they take turns.
std::vector<Step> hear(int map, std::string former, std::size_t linesLeft) {
    // The three steps depend on their order: first the map, then the conversations that are not
    // wanted, then the wait for the line.
    const auto skipOthers = [=](Player& player) {
        // Draws conversations up to and including the former one, so that the next to be drawn is
        // the one wanted. They are told apart by their first line, so the former must be the first
        // line of a conversation that does come up, or the loop would not end.
        auto& dialogs = player.proxy<DialogsProxy>();
        while (dialogs.getNextMiniDialog().front().textAlias != former);
    };
    const auto listen = [=](Player& player) {
        // The clouds are counted from the end: "cloud_0" is the last line of a conversation,
        // "cloud_1" the one before it.
        player.waitUntil([&] { return player.visible("cloud_" + std::to_string(linesLeft)); });
    };
    return {toMap(map), skipOthers, listen};
}

/// On one map after the other, each line beside the one that it answers. The hero talks alone when all levels
/// are won.
void addSmallTalk(Pages& all) {
    // The levels go with the maps by position: 5 and 9 belong to map 1, 18 and 24 to map 2, 33 and
    // 38 to map 3, 50 and 57 to map 4. The number of levels must stay a multiple of the number of
    // maps, or the pairs shift.
    constexpr int levels[]{5, 18, 33, 50, 9, 24, 38, 57};
    constexpr int maps = 4;
    const Value conversations = contentFile("settings/miniDialogs.json");
    const auto opening = [&](std::size_t number) {
        return conversations.at(number)["conversation"].at(0).text("text");
    };
    for (std::size_t number = 0; number < conversations.size(); ++number) {
        const Value& lines = conversations.at(number)["conversation"];
        const bool alone = lines.size() == 1;
        // One more than the last level stands for a game that is won. A conversation with a single
        // line needs this, and is sought on the last map.
        const int level = alone ? lastLevel() + 1 : levels[number % std::size(levels)];
        const int map = alone ? maps : static_cast<int>(number) % maps + 1;
        // The first conversation follows the last, as if the list were a ring: of five, number 0
        // has number 4 before it, and number 3 has number 2.
        const std::string former = opening((number == 0 ? conversations.size() : number) - 1);
        // The opening line gets no page of its own, since it is seen beside its answer. Four lines
        // give three pages, with 2, 1 and 0 lines left; a single line gives one page, with 0 left.
        for (std::size_t i = alone ? 0 : 1; i < lines.size(); ++i) {
            all.push_back({lines.at(i).text("text"),
                           "MapMediator",
                           {.level = level},
                           hear(map, former, lines.size() - 1 - i),
                           0.4});
        }
    }
}

// ---- Hints ----

/// When the thing has come to rest, a finger lies on it. The proofreader tries the buttons with another.
Step hold(std::string thing) {
    return [=](Player& player) {
        constexpr int thumb = 2;
        player.wait(2);
        // Measured only after the wait, because the touch goes to a fixed point, the middle of the
        // thing, and would miss it if it still moved.
        const platform::Rect its = player.shown(thing)->getBounds(nullptr);
        // The touch begins and is not ended here, so the finger stays down while the page is
        // looked at. Its number keeps it apart from the finger that tries the buttons.
        player.touch(platform::TouchPhase::began, {its.x + its.width / 2, its.y + its.height / 2}, thumb);
    };
}

// The toucan has two pages: on one he is tapped, on the other the view only goes to him and he is
// left alone.
void addHints(Pages& all) {
    all.push_back({"hint-toucan", "MapMediator", {.level = 8}, {after(10), lookAt("tucan"), "tucan"}, 0.6});
    all.push_back({"hint-toucan-calls", "MapMediator", {.level = 10}, {lookAt("tucan")}, 1});
    all.push_back(
        {"hint-moon-treasure", "MoonMediator", {.level = 45, .moonLevel = 2}, {toMoon(), "treasure"}, 0.6});
    for (const std::string star : {"primitiveForStar_0", "primitiveForStar_1", "primitiveForStar_2"})
        all.push_back({"hint-" + star, "InGameGUI", {.level = 14}, {play("level_13"), hold(star)}, 0.9});
    for (const std::string box : {"box1", "box2", "box3"}) {
        for (const int level : {14, 24}) {  // two of them are still locked; all are his
            const std::string alias = levelAlias(level);
            all.push_back({"hint-" + box + "-" + alias,
                           "StartLevelMediator",
                           {.level = level},
                           {startWindow(alias), hold(box)},
                           0.6});
        }
    }
}

// ---- The windows of a level ----

void almostReachGoal(Player&) { room.counters().goalProgress().set(room.counters().goal - 1); }
// Opens the window itself instead of losing by play, so the level behind it is still as it began.
void missStars(Player&) { screens::openLevelLost(true); }

void addLevelWindows(Pages& all) {
    const Saved bonus{.level = 10, .also = openBonusLevel}, moon{.level = 45, .moonLevel = 2},
        any{.level = 36};
    // In each way the level comes before the steps that change it. For the close loss the goal is
    // first set to one short, and only then is the level lost, so that the window finds the count
    // that it speaks of.
    const Pages windows{
        {"says-start-moon", "StartLevelMediator", moon, {startWindow("moon_2")}},
        {"says-quit-moon", "LevelQuitMediator", moon, {play("moon_2"), "btnExit"}},
        {"says-quit-free", "LevelQuitMediator", {.also = endlessLives}, {play("level_2"), "btnExit"}},
        {"says-no-shots-moon", "OutOfBubblesMediator", moon, {play("moon_2"), runOutOfShots}},
        {"says-lost-bonus", "LevelFailedMediator", bonus, {play("bonus_level_1"), loseLevel}},
        {"says-lost-closely", "LevelFailedMediator", any, {play("level_12"), almostReachGoal, loseLevel}},
        {"says-lost-by-score", "LevelFailedMediator", any, {play("level_12"), missStars}},
    };
    std::ranges::copy(windows, std::back_inserter(all));
    // The same number serves as the saved moon level and as the level played, so that the win is
    // that of the moon's last level and leads to the end of the game.
    const int last = lastLevel(true);
    for (const bool online : {false, true}) {
        all.push_back({std::string("says-moon-done") + (online ? "-online" : ""),
                       "GameEndMediator",
                       {.level = lastLevel(), .moonLevel = last, .online = online},
                       {play("moon_" + std::to_string(last)), win(), "btnContinue"}});
    }
    for (const std::string goal : {"level_2", "level_8", "level_11", "level_25"}) {  // one of each kind
        // Each goal is put in words in three places: when the level begins, in the window before
        // it and when it is lost. Hence three pages for each.
        all.push_back(
            {"says-goal-" + goal, "PopupStartLevelMediator", any, {startWindow(goal), "btnPlay"}, 1});
        all.push_back({"says-start-" + goal, "StartLevelMediator", any, {startWindow(goal)}});
        all.push_back({"says-lost-" + goal, "LevelFailedMediator", any, {play(goal), loseLevel}});
    }
}

/// Each win draws one.
void addPraise(Pages& all) {
    // The second of each pair goes into the key of the praise: "level_4" leads to keys that end in
    // "say_0" to "say_2", "moon_2" to those that end in "say_moon_0" to "say_moon_2".
    const std::pair<std::string, std::string> wins[]{{"level_4", ""}, {"moon_2", "moon_"}};
    for (const auto& [level, where] : wins) {
        for (const std::string number : {"0", "1", "2"}) {
            const std::string saying = "level_complete_window_kessu_say_" + where + number;
            // Reads first, as the win itself may already have brought the right words. If not, the
            // window is removed and opened again to draw others, without winning the level anew,
            // and gets 1.5 to show them before the next reading.
            const auto winAnew = [=](Player& player) {
                player.waitUntil([&] {
                    if (player.reads(localized(saying))) return true;
                    player.facade.view.del<LevelCompleteMediator>();
                    openWindow<LevelCompleteMediator>();
                    player.wait(1.5);
                    return false;
                });
            };
            all.push_back({"says-won-" + level + "-" + number,
                           "LevelCompleteMediator",
                           {.level = 45, .moonLevel = 2},
                           {play(level), win(), winAnew}});
        }
    }
}

void addPosts(Pages& all) {
    for (const std::string key : {"level_complete_window_moon_post", "puzzle_03_window_post",
                                  "viral_quest_post", "window_daily_bonus_post"}) {
        // The text is looked up when the step runs, so it comes in the language set then. All four
        // get the same 7 to fill in and the same reason, as only their words matter here.
        const auto share = [=](Player&) { sharePost(localized(key, {7}), PostReason::DAILY_BONUS); };
        all.push_back({key, "PracticeSheetMediator", connected(9), {share}});
    }
}

}  // namespace

// The groups keep this order, and one that is not listed adds nothing. They start from the same
// empty list and only append to it, so none depends on another.
Pages saidPages() {
    Pages all;
    for (const auto add : {addLessonsInLevels, addLessonsOnMaps, addJokes, addMoments, addTips, addSmallTalk,
                           addHints, addLevelWindows, addPraise, addPosts})
        add(all);
    return all;
}

}  // namespace album
