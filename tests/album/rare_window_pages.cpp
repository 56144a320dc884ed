// The windows that he meets only now and then: whatever the settings list, each of its kind.

#include "album/steps.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/boosters/buy_booster_windows.h"
#include "game/views/windows/boosters/new_booster_window.h"
#include "game/views/windows/metaGame/meta_game_window.h"

namespace album {

using namespace game;
using platform::Value;

namespace {

// The number goes on without padding, so names sorted as plain text put "letters-10" before
// "letters-2".
std::string numbered(const char* name, int number) { return name + std::to_string(number); }

/// Pages with four of these each, which `page` makes from a list and its number.
void addInFours(Pages& all, const Value::List& entries, const std::function<Page(Value, int)>& page) {
    // Ten entries make pages 1, 2 and 3 with four, four and two of them; an empty list makes no
    // page. The entries keep their order.
    for (std::size_t first = 0; first < entries.size(); first += 4) {
        Value four = Value::list();
        // The smaller bound keeps a short last page inside the list: with 10 entries and a start
        // of 8 it stops at 10, not at 12.
        for (std::size_t i = first; i < std::min(first + 4, entries.size()); ++i) four.push(entries[i]);
        all.push_back(page(four, static_cast<int>(first / 4) + 1));
    }
}

// One letter is made for each kind in the settings, so a kind added there gets its place on a page
// without a change here.
void addLetters(Pages& all) {
    const Value kinds = contentFile("settings/data/messages.json")["messages"];
    Value::List letters;
    for (const Value& kind : kinds.items()) {
        // The size is read before the letter is added, so the senders run 1001, 1002, 1003, 1004
        // and then 1001 again. As a page takes four letters too, no two on it share a sender.
        const int sender = 1001 + static_cast<int>(letters.size() % 4);
        letters.push_back(Value::object({{"type", kind.text("type")}, {"friendID", sender}}));
    }
    addInFours(all, letters, [](const Value& list, int number) -> Page {
        const Value data = Value::object({{"messagesData", Value::object({{"list", list}})}});
        return {numbered("letters-", number),
                "MessagesMediator",
                connectedAtGate(),
                {"btnClose", told(toJson(data)), "letter"}};
    });
}

// Counts through the constants as plain numbers, so whatever lies between the two ends gets a
// page, and the two must stay the first and the last of the kinds. The number is part of the
// page's name: renumbering the constants renames pages.
void addQuestionsToFriends(Pages& all) {
    for (int kind = ConfigWindows::ASK_HELP; kind <= ConfigWindows::SEND_BALLOON; ++kind)
        all.push_back({numbered("ask-", kind), "AskMediator", connected(9), {open<AskMediator>(kind)}});
}

void addDailyTasks(Pages& all) {
    const Value kinds = contentFile("settings/daily_quests.json")["static"];
    const Value given = contentFile("settings/practice_tasks.json")["kinds"];
    constexpr std::array hosts{"tucan", "father", "mother", "chicks"};
    Value::List tasks;
    for (const auto& [kind, settings] : kinds.fields()) {
        // Stands for a kind of task that the practice settings do not mention.
        Value goal = 5;
        for (const Value& one : given.items()) {
            // The search does not stop at a match, so of several entries with the same condition
            // the last one counts. Its list of goals must not be empty, since the last goal is
            // taken from it.
            if (one.text("cond") == kind) goal = one["goals"].items().back();
        }
        // Number and host both come from the count before this task is added: the first is 101
        // with "tucan", the fifth 105 with "tucan" again. A full page of four therefore shows each
        // host once.
        tasks.push_back(
            Value::object({{"id", 101 + tasks.size()},
                           {"cha", hosts[tasks.size() % hosts.size()]},
                           {"cond", kind},
                           {"cond_op", goal},
                           {"progress", 0},
                           {"reward", Value::list({Value::object({{"type", "coins"}, {"count", 15}})})}}));
    }
    addInFours(all, tasks, [](const Value& list, int number) -> Page {
        // The list is captured by value because the page is used after this call has returned,
        // when the reference to it would no longer hold.
        const auto withTasks = [list](LocalState& state) { state.dailyQuestsArray = list; };
        return {numbered("tasks-", number),
                "QuestsWindowMediator",
                {.level = 18, .also = withTasks, .online = true},
                {"btnQuest"}};
    });
}

void addEvents(Pages& all) {
    const Value events = contentFile("settings/practice_events.json")["kinds"];
    for (const Value& event : events.items()) {
        // The part that both messages below have in common, without braces, so that it can be set
        // into either object. The two values go in unescaped and must hold no quote or backslash.
        const std::string type = event.text("type"),
                          itself = R"("type": ")" + type + R"(", "cha": ")" + event.text("cha") + '"';
        // The event has to be told before the button is pressed, since the window shows what the
        // message brought.
        all.push_back(
            {"event-" + type,
             "EventsWindowMediator",
             {.level = 30},
             {told(R"({"EventsData": {)" + itself + R"(, "end": 50000, "score": 20}})"), "btnEvents"}});
        // No button follows here: the message alone has to bring up the window.
        all.push_back({"event-" + type + "-won",
                       "EventsFinishWindowMediator",
                       {.level = 30},
                       {told(R"({"EventRatingReward": {)" + itself +
                             R"(, "place": 2, "reward": [{"type": "coins", "count": 30}]}})")}});
    }
}

void addBoosters(Pages& all) {
    const Value boosters = contentFile("settings/data/boosters.json")["boosters"];
    for (const auto& [name, booster] : boosters.fields()) {
        all.push_back({"new-" + name, "NewBoosterMediator", {.level = 24}, {open<NewBoosterMediator>(name)}});
        // The type decides which of the two stalls sells the booster. The one for use in a level
        // needs a running level behind it, hence the step that plays one before the window opens.
        if (booster.text("type") == BoosterItem::IN_GAME) {
            all.push_back({"stall-" + name,
                           "BuyBoosterInGameMediator",
                           {.level = 24},
                           {play("level_24"), open<BuyBoosterInGameMediator>(name)}});
        } else {
            all.push_back({"stall-" + name,
                           "BuyBoosterStartLevelMediator",
                           {.level = 24},
                           {open<BuyBoosterStartLevelMediator>(name)}});
        }
    }
}

/// The list of each map before each of its repairs, and after the last.
void addRepairs(Pages& all) {
    const Value maps = contentFile("settings/metaGame.json")["episodes"];
    for (const auto& [episode, map] : maps.fields()) {
        std::vector<std::string> done;
        // Runs one past the number of repairs, to get the page on which all are done: three
        // repairs give four pages, numbered 0 to 3.
        for (std::size_t count = 0; count <= map["quests"].size(); ++count) {
            // Takes a copy of the list as it is now. The list grows after each page, and with a
            // reference all pages of a map would end up with the same repairs.
            const auto repaired = [done](LocalState& state) { state.metaQuests = done; };
            all.push_back({numbered("repairs-", static_cast<int>(count)) + "-" + episode,
                           "MetaGameMediator",
                           {.level = lastLevel(), .feathers = 8, .also = repaired},
                           {open<MetaGameMediator>(episode)}});
            done.push_back(numbered("meta_", map["quests"].at(count).asInt()));
        }
    }
}

/// The quest of a continent: the second one's, all done, its prize taken, and none on the moon.
void addContinents(Pages& all) {
    // Reads the repairs from the player's own settings when the page is visited, not from the file
    // while the pages are built. The bonus levels are replaced, whereas the repairs are added to
    // those already there.
    const auto allDone = [](LocalState& state) {
        state.bonusLevels = {{"episode_1", 3}, {"episode_2", 3}};
        for (const Value& repair : state.cms["meta"]["metas"].items())
            state.metaQuests.push_back(repair.text("alias"));
    };
    const auto prizeTaken = [](LocalState& state) { state.globalQuests = {"meadow"}; };
    // The place comes first and the button second, so that the quest opened is that of the map or
    // moon just reached.
    const auto add = [&](const char* name, const Saved& saved, const Step& there) {
        all.push_back({name, "QuestsWindowMediator", saved, {there, "btnQuest"}});
    };
    add("continent", {.level = 30}, toMap(3));
    add("continent-done", {.level = 30, .also = allDone}, toMap(1));
    add("continent-prize-taken", {.level = 30, .also = prizeTaken}, toMap(1));
    add("continent-moon", {.level = 45, .moonLevel = 2}, toMoon());
}

void addPrizesOfTheWheel(Pages& all) {
    const int slots = static_cast<int>(contentFile("offline/cms.json")["fortuna"]["slots"].size());
    for (int won = 0; won < slots; ++won) {
        // Gives one slot a rate of 100 and all others 0, in the player's own settings. It has to
        // come before the wheel is opened and rolled, and it writes every slot so that no former
        // rate remains.
        const auto rig = [=](Player& player) {
            Value& wheel = player.state().cms.edit("fortuna").edit("slots");
            for (int i = 0; i < slots; ++i)
                wheel.edit(static_cast<std::size_t>(i)).set("rate", i == won ? 100 : 0);
        };
        // Names count from 1 but slots from 0: "wheel-prize-3" is the slot with index 2.
        all.push_back({numbered("wheel-prize-", won + 1),
                       "GoodJobMediator",
                       {.level = 11, .online = true},
                       {rig, "btnFortune", "btnRoll"}});
    }
}

}  // namespace

// Pages come in the order of this list. A new group has to be named here, or its pages are not
// made; it must have the same signature as the others, or the list has no common type.
Pages rareWindowPages() {
    Pages all;
    for (const auto add : {addLetters, addQuestionsToFriends, addDailyTasks, addEvents, addBoosters,
                           addRepairs, addContinents, addPrizesOfTheWheel})
        add(all);
    return all;
}

}  // namespace album
