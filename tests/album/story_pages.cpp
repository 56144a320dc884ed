// The story, the news, and the tutorial's lessons.

#include "album/steps.h"

namespace album {

namespace {

/// A step of the tutorial, and the level at which it comes.
struct Due {
    const char* step;
    int level;
};

constexpr Due scenes[]{{"garden", 2},  {"asleep", 6}, {"chicks", 11}, {"twigs", 25}, {"lagoon", 28},
                       {"lonely", 38}, {"nest", 47},  {"idea", 55},   {"home", 60}};

/// One of each make: with a hole or without, of one page or two, about a ball or a booster.
constexpr Due levelLessons[]{{"clear_the_top", 2},  {"use_walls", 3},       {"use_swapping", 4},
                             {"turtle_booster", 7}, {"portal_blocker", 21}, {"poison_blocker", 39}};

constexpr Due lobbyLessons[]{{"tucan_in_lobby", 10},
                             {"meta_game_1", 15},
                             {"bonusLevel", 20},
                             {"go_to_episode", 26},
                             {"open_moon_1", 41}};

int episodeOf(int level) { return 1 + (level > 10) + (level > 25) + (level > 40); }

}  // namespace

Pages storyPages() {
    Pages all{
        {"news", "NewsMediator", lacking(12, {"news_bonus_level"})},
        {"news-stars", "NewsMediator", lacking(lastLevel() + 1, {"news_stars"})},
        {"comic",
         "TutorialComicsMediator",
         lacking(7, {"comics_2"}),
         {play("level_7"), win(), "btnContinue"},
         9},
        {"lesson-first", "TutorialMediator", {.level = 0}},
    };
    for (const auto& [step, level] : levelLessons) {
        all.push_back({std::string("lesson-") + step,
                       "TutorialMediator",
                       lacking(level, {step}),
                       {startWindow("level_" + std::to_string(level)), "btnPlay"}});
    }
    for (const auto& [step, level] : lobbyLessons)
        all.push_back({std::string("lesson-") + step, "TutorialMediator", lacking(level, {step})});
    for (const auto& [step, level] : scenes) {
        Page page{std::string("scene-") + step, "DialogMediator", lacking(level, {step}), {}, 6};
        if (episodeOf(level) > 2) page.way = {toMap(episodeOf(level))};  // he starts on the planet
        all.push_back(std::move(page));
    }
    return all;
}

}  // namespace album
