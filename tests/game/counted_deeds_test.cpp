/*
 * Checks that a deed of the player is reported to the daily quests under the right task and with
 * the right count. For each row it loads a saved game, walks to the place of the deed, and only
 * then puts its own listener in place of Quest::iDQProxy. What happens on the way is therefore not
 * counted.
 */
#include <doctest/doctest.h>

#include <map>

#include "album/steps.h"
#include "game/dataBase/quests/quest.h"
#include "support/levels.h"

using namespace game;
using album::lookAt;
using album::play;
using album::win;

namespace {

// Clearing a line has to come from shots that are really played, so this row does not use win()
// like the other levels.
void byRealShots(Player& player) { playToWin(player); }

}  // namespace

TEST_CASE("what the player does counts for the task that asks for it") {
    struct Deed {
        std::string_view task;
        double count;
        Saved saved;
        std::vector<album::Step> way, deed;
    };
    const Deed deeds[]{
        {QuestTaskAlias::SPENT_COINS, 20, {.level = 24}, {"metaGameIcon", "feathersPanel"}, {"btnBuy"}},
        {QuestTaskAlias::OPEN_CHEST, 1, {.level = 6}, {lookAt("chest"), "chest"}, {"btnGet"}},
        {QuestTaskAlias::COLLECT_FEATHER, 3, {.level = 24}, {play("level_24")}, {win(3)}},
        {QuestTaskAlias::CLEAR_BALL_LINE, 1, {.level = 2}, {play("level_2")}, {byRealShots}},
        {QuestTaskAlias::COMPLETE_PLANET, 1, {.level = 25}, {play("level_25")}, {win()}},
        {QuestTaskAlias::PASS_LEVELS_MOON, 1, {.level = 45, .moonLevel = 2}, {play("moon_2")}, {win()}},
    };
    for (const Deed& each : deeds) {
        CAPTURE(each.task);
        Player player(each.saved);
        for (const album::Step& step : each.way) step.take(player);
        std::map<std::string_view, double> counted;
        const auto ear = platform::make<platform::Object>();
        Quest::iDQProxy = {ear.get(), [&](std::string_view task, double count) { counted[task] += count; }};
        for (const album::Step& step : each.deed) step.take(player);
        player.wait(1);
        // Other tasks may be counted along the way and are ignored. One that was never reported
        // reads as 0 and fails.
        CHECK(counted[each.task] == each.count);
    }
}
