// What sounds, moves or waits ends with its window, its lesson or its screen, at whatever moment he leaves,
// and goes on after the background. The test turns the pages of the album, so it meets a new window by
// itself. What the balls do is in sounds_test.cpp.

#include <doctest/doctest.h>

#include <map>
#include <regex>

#include "album/steps.h"
#include "game/controller/level/leave_level.h"
#include "game/controller/open_screen_vo.h"
#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/common/user_control.h"
#include "game/game_notifications.h"
#include "game/screens.h"
#include "platform/core/pace.h"
#include "platform/scene/text.h"
#include "platform/tween/tween.h"
#include "support/drawn.h"
#include "support/ears.h"
#include "support/what_if.h"

using namespace game;
using platform::Value;

namespace {

/// Moves all the time, as things on the screen do.
struct Walker : platform::Object {
    double place = 0;
    bool goesOn(Player& player) const {
        const double before = place;
        player.wait(0.2);
        return place > before;
    }
};

void closeWindows(Player& player) {
    const auto mediators = player.facade.view.all();
    for (const auto& mediator : mediators) {
        if (auto* window = dynamic_cast<tarvex::WindowBaseMediator*>(mediator.get())) window->close();
    }
}

/// Closes every window, and goes to the map.
void leave(Player& player) {
    closeWindows(player);
    if (screens::levelIsOnScreen()) {
        leaveLevel();
    } else {
        player.facade.send(GameNotifications::OPEN_MAP, platform::make<OpenMapVO>());
    }
}

/// "input is off, music_lobby": what goes on.
std::string goingOn(const test::Ears& ears) {
    std::string all = ears.endless(true);
    const auto tell = [&](bool is, const char* what) { all = is ? std::string(what) + ", " + all : all; };
    tell(!CommonProxy::userControlEnable(), "input is off");
    tell(ceremonies().on(), "a ceremony");
    tell(wordsToRead().on(), "words to read");
    tell(platform::Pace::steps > 1, "in a hurry");
    return all;
}

Value livingNow() {
    Value counts = Value::object();
    for (const auto& [name, count] : platform::livingObjects()) counts.set(name, count);
    return counts;
}

std::string grown(const Value& now, const Value& before) {
    std::string all;
    for (const auto& [name, count] : now.fields()) {
        if (count.asNumber() > before.number(name)) all += name + ' ' + toJson(count) + ", ";
    }
    return all;
}

/// The seconds on every dial that is to be seen.
std::map<std::string, int> dials() {
    static const std::regex dial(R"((?:(\d+):)?(\d?\d):(\d\d))");
    std::map<std::string, int> all;
    for (const auto* view : drawnIn(*platform::Renderer::current()->stage())) {
        const auto* field = dynamic_cast<const platform::TextField*>(view);
        std::smatch parts;
        const std::string text = field ? field->text() : "";
        if (!std::regex_match(text, parts, dial)) continue;
        const int hours = parts[1].matched ? std::stoi(parts[1]) : 0;
        all[pathOf(field)] = (hours * 60 + std::stoi(parts[2])) * 60 + std::stoi(parts[3]);
    }
    return all;
}

/// What has gone wrong in the background; empty when nothing has.
std::string faultsOfBackground(Player& player, bool hasServer, const test::Ears& ears) {
    constexpr int away = 45, atMost = away + 3;
    const std::string before = ears.endless(true);
    const auto dialsBefore = dials();
    const auto pushes = [&] { return player.outside.received("mergeProgress").size(); };
    const std::size_t pushesBefore = hasServer ? pushes() : 0;
    player.state().feather += 1;  // which the server should hear, but not now: he may play on another device
    player.background(away);
    player.wait(1);
    std::string faults;
    const auto add = [&](const std::string& fault) { faults += "\nin the background " + fault; };
    if (hasServer && pushes() > pushesBefore + 1) add("it has pushed");
    if (ears.endless(true) != before) add('"' + before + "\" has become \"" + ears.endless(true) + '"');
    auto now = dials();
    for (const auto& [path, seconds] : dialsBefore) {
        const int passed = seconds - now[path];
        if (passed < away || passed > atMost) add(path + " has gone on by " + std::to_string(passed));
    }
    return faults;
}

std::string faultsOf(const album::Page& page) {
    Player player(page.saved);
    const auto ears = platform::make<test::Ears>();
    const auto walker = platform::make<Walker>();
    platform::Tween::to(walker.get(), 10'000, {platform::Goal(walker->place, 10'000)},
                        platform::ease::linear);
    for (const album::Step& step : page.way) step.take(player);
    album::until(page.shows).take(player);
    player.expectError("");
    const auto leftAfter = [&](double seconds) {
        return platform::parseJson(test::whatIf([&] {
            player.wait(seconds);
            leave(player);
            player.wait(6);  // whatever is due comes, and the hero walks to his place and has his say
            for (int second = 0; second < 15; ++second) player.run(20), player.idle(1);
            return toJson(Value::object(
                {{"open", player.windows()}, {"going on", goingOn(*ears)}, {"living", livingNow()}}));
        }));
    };
    const Value atRest = leftAfter(4);
    std::string faults = atRest.isObject() ? "" : "it cannot be left";
    for (const double moment : {0.05, 0.8}) {
        const Value left = leftAfter(moment);
        const std::string when = "\nleft after " + platform::toJson(moment) + " s: ";
        if (left["going on"] != atRest["going on"]) faults += when + left.text("going on");
        // What was about to come may still open on the map.
        const std::string more =
            left["open"] == atRest["open"] ? grown(left["living"], atRest["living"]) : "";
        if (!more.empty()) faults += when + more;
    }
    player.wait(page.seconds);
    faults += test::whatIf([&] {
        for (int second = 0; second < 8; ++second) player.run(20), player.idle(1);  // some doze off
        ears->heard();
        closeWindows(player);
        player.wait(0.1);
        const std::string heard = ears->heard();
        std::string ends = heard.empty() || heard == "map_windowclose" ? "" : "\nit closes with " + heard;
        player.wait(1);
        if (!walker->goesOn(player))
            ends += "\nwhat has moved before stands still when the window has closed";
        return ends;
    });
    return faults + test::whatIf([&] {
               return faultsOfBackground(player, page.saved.online || page.saved.connected, *ears);
           });
}

void leaveAll(int pagesOfAScreen) {
    const char* only = std::getenv("ONLY");
    std::map<std::string, int> met;
    std::vector<album::Page> pages;
    for (const album::Page& page : album::pages()) {
        if (only && page.name != only) continue;
        // The album holds the splash up by force, and before Play there is no map to go to.
        if (page.shows == "SplashScreenMediator" || !page.saved.plays) continue;
        if (++met[page.shows] <= pagesOfAScreen) pages.push_back(page);
    }
    REQUIRE_FALSE(pages.empty());
    test::whatIfEach(pages, faultsOf, [](const album::Page& page, const std::string& faults) {
        CHECK_MESSAGE(faults.empty(), page.name, ": ", faults);
    });
}

}  // namespace

TEST_CASE("nothing of a screen or window goes on when it is left, and in the background all waits") {
    leaveAll(1);
}

TEST_SUITE("long") {
    TEST_CASE("nor does anything of any page of the album") { leaveAll(100); }
}
