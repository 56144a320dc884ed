// Whatever sends, pays or gives does so once, however long the answer takes and whatever is pressed
// meanwhile. No list says which buttons those are: the test turns the pages of the album, and tries what each
// of them does.

#include <doctest/doctest.h>

#include <algorithm>
#include <filesystem>
#include <map>

#include "album/page.h"
#include "game/httpProtocol/request.h"
#include "game/httpProtocol/saved_state.h"
#include "platform/core/clock.h"
#include "support/alike.h"
#include "support/ledger.h"
#include "support/levels.h"
#include "support/wanderer.h"
#include "support/what_if.h"

using platform::Value;
using test::difference;
using test::isAlike;

namespace {

/// What he presses, and how long after the former.
struct Press {
    const Button* button;  // null: Escape
    double pause = 0.1;
};
constexpr double untilAllIsDone = 0;

/// A page of the album, on which one thing after the other is tried, each as if it were the first.
class Trials {
public:
    explicit Trials(const album::Page& page)
        : player_(album::turnTo(page, "en")), hasServer_(page.saved.online || page.saved.connected) {
        player_->outside.agrees = true;
        player_->expectError("");
    }

    /// Whether this press asks anything, of the game's rules, its server or a stand-in, or changes his goods.
    bool asks(const Button& button) {
        const auto deed = [&]() -> std::string {
            const auto requests = platform::make<Told>(game::HTTPNotifications::REQUEST);
            const test::Goods goods = test::Goods::heldIn(player_->state());
            const std::size_t sheets = player_->outside.sheets.size();
            player_->tap(button.place);
            player_->wait(3);
            const bool nothing = requests->times == 0 && player_->outside.sheets.size() == sheets &&
                                 test::Goods::heldIn(player_->state()) == goods;
            return nothing ? "no" : "yes";
        };
        return test::whatIf(deed) != "no";
    }

    Value outcomeOf(const std::vector<Press>& presses) {
        return platform::parseJson(test::whatIf([&] {
            keepFilesApart();
            player_->outside.slowDown(2);
            for (const auto& [button, pause] : presses) {
                if (pause == untilAllIsDone) letAllBeDone();
                player_->wait(pause);
                if (button) {
                    player_->tap(button->place);
                } else {
                    player_->application.stage().keyDown.dispatch({27, 0});
                }
            }
            letAllBeDone();
            return toJson(outcome());
        }));
    }

private:
    /// Several answers, and what flies and opens after them.
    void letAllBeDone() {
        for (int i = 0; i < 10; ++i) player_->run(30), player_->idle(1);
    }
    void keepFilesApart() {
        const auto own = player_->folder / "trial";
        std::filesystem::remove_all(own);
        std::filesystem::copy(platform::Files::privateFolder(), own,
                              std::filesystem::copy_options::recursive);
        platform::Files::setPrivateFolder(own);
    }

    /// All that is saved of him, and how often each thing was asked outside.
    Value outcome() {
        Value all = game::SavedState::write(player_->state(), platform::Clock::epochMs());
        // What the pushes have told, which may come earlier or later, and that he has seen the gate open.
        for (const char* field : {"pushes", "takenMessages", "openedGate"}) all.erase(field);
        all.set("creditedOrders", all["creditedOrders"].size());  // their names are drawn by chance
        using Kind = platform::PracticeSheet::Kind;
        all.set("sheets", std::ranges::count_if(player_->outside.sheets, [](const auto& sheet) {
                    return sheet.kind != Kind::otherGame && sheet.kind != Kind::letter;
                }));
        if (!hasServer_) return all;
        for (const char* request :
             {"paymentMobile", "sendMessage", "acceptMessage", "removeMessage", "invite", "dailyquestdone",
              "viralquestdone", "viralpostdone", "cacheEventReward"})
            all.set(request, player_->outside.received(request).size());
        return all;
    }

    std::unique_ptr<Player> player_;
    bool hasServer_;
};

struct Deed {
    const Button* button;
    Value outcome;
};

/// What comes of pressing `other`, or Escape, right after a deed's button: one of the two, or both, as in
/// turn.
std::string faultsOfBoth(Trials& trials, const Deed& first, const Button* other, const Value& itsOutcome) {
    const Value both = trials.outcomeOf({{first.button}, {other}});
    if (isAlike(both, first.outcome) || isAlike(both, itsOutcome)) return {};
    const Value inTurn = trials.outcomeOf({{first.button}, {other, untilAllIsDone}});
    if (isAlike(both, inTurn)) return {};
    return "\n" + first.button->path + ", then " + (other ? other->path : "Escape") + ": " +
           difference(inTurn, both);
}

std::string faultsOf(const album::Page& page) {
    // A blurred picture lies over the screen until the network's dialog has closed; without a window there is
    // none.
    constexpr std::string_view covered = "task_3.btn_3";
    Trials trials(page);
    const std::vector<Button> buttons = buttonsInReach();
    std::vector<Deed> deeds;
    std::map<std::string, int> met;
    Value nothing;
    for (const Button& button : buttons) {
        // The lobby has pages of its own, and of a list's rows a few will do.
        const bool isElsewhere = button.path.starts_with("lobby.") && page.shows != "LobbyGUI";
        std::string kind = button.path;
        std::erase_if(kind, [](char letter) { return letter >= '0' && letter <= '9'; });
        if (isElsewhere || button.path == covered || ++met[kind] > 2 || !trials.asks(button)) continue;
        if (nothing.isAbsent()) nothing = trials.outcomeOf({});
        const Value outcome = trials.outcomeOf({{&button}});
        if (!isAlike(outcome, nothing)) deeds.push_back({&button, outcome});
    }
    std::string faults;
    for (const Deed& deed : deeds) {
        const Value twice = trials.outcomeOf({{deed.button}, {deed.button, 0.6}});
        if (!isAlike(twice, deed.outcome))
            faults += "\n" + deed.button->path + " twice: " + difference(deed.outcome, twice);
        faults += faultsOfBoth(trials, deed, nullptr, deed.outcome);
        for (const auto& [other, itsOutcome] : deeds) {
            if (other != deed.button) faults += faultsOfBoth(trials, deed, other, itsOutcome);
        }
    }
    return faults;
}

void tryAll(int pagesOfAWindow) {
    const char* only = std::getenv("ONLY");
    std::map<std::string, int> met;
    std::vector<album::Page> pages;
    for (const album::Page& page : album::pages()) {
        if (only && page.name != only) continue;
        int& count = met[page.shows];
        const bool isScene = page.way.empty() && count > 0;
        // Before Play there is nothing to lose.
        if (page.saved.plays && !isScene && ++count <= pagesOfAWindow) pages.push_back(page);
    }
    REQUIRE_FALSE(pages.empty());
    test::whatIfEach(pages, faultsOf, [](const album::Page& page, const std::string& faults) {
        CHECK_MESSAGE(faults.empty(), page.name, ": ", faults);
    });
}

}  // namespace

TEST_CASE("what a button does it does once, though its answer is slow and he presses on") { tryAll(3); }

TEST_SUITE("long") {
    TEST_CASE("so does each button on every page of the album") { tryAll(100); }
}
