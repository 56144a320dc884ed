/*
 * Plays the social network of a connected player, with friends whose pages can fail, lag or go on
 * without end. join lets the test set the fields first, then installs the network and reloads the
 * game. The profile carries the first page of friends, and the "next" link in a page leads to the
 * following one through graph. Replies go through a timer, even those without a delay. What the
 * game asked for stays in pagesAsked and dialogs for the test to read.
 */
#pragma once

#include <functional>
#include <string>

#include "game/game_notifications.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/messages/messages_window.h"
#include "platform/app/timers.h"
#include "platform/services/services.h"
#include "platform/services/social_network.h"
#include "support/player.h"

/// A social network with any number of friends ("2000", "2001" …), told in pages.
struct Crowd final : platform::SocialNetwork {
    using Value = platform::Value;
    using Outcome = platform::SocialReply::Outcome;

    int count = 0;
    int pageSize = 25;
    bool pagesFail = false;
    bool pagesNeverEnd = false;
    // Compared with the whole recipients text of a request, not with each name in it.
    std::string cancelsFor;
    int profileAfterMs = 0;     // the first time
    bool profileFails = false;  // the first time
    // Delays only the pages that graph delivers; with pagesFail the error comes without this
    // delay.
    int lookUpAfterMs = 0;
    /// May change what is told of friend number i.
    std::function<void(int, Value&)> edit;

    // Counts calls of graph, failed ones too, but not the page inside the profile: 60 friends at
    // 25 a page take two calls, from 25 and from 50.
    int pagesAsked = 0;
    std::string dialogs;  // the recipient of each, in turn

    /// The game of a connected player starts anew with this network.
    static std::shared_ptr<Crowd> join(Player& player, const std::function<void(Crowd&)>& prepare) {
        const auto crowd = std::make_shared<Crowd>();
        prepare(*crowd);
        platform::Services::instance().social = crowd;
        player.facade.send(game::GameNotifications::RELOAD_GAME);
        player.play();
        return crowd;
    }

    void start(std::string_view, platform::Callback<Login>) override {}
    bool isAuthenticated() const override { return true; }
    void login(std::string_view) override {}
    void logout() override {}
    void shareDialog(const Value&, Reply reply) override { answer(reply, {Outcome::cancelled}); }

    void ownProfile(std::string_view, Reply reply) override {
        Value profile = Value::object(
            {{"id", "1000"}, {"first_name", "Robin"}, {"birthday", "03/15/1990"}, {"friends", page(0)}});
        profile.edit("picture").edit("data").set("url", "bitmaps/friends/chick.png");
        // Both exchanges come before any answer, so a first call that fails uses up the delay as
        // well, and the second succeeds without one.
        const int after = std::exchange(profileAfterMs, 0);
        if (std::exchange(profileFails, false)) return answer(reply, {.error = "busy"}, after);
        answer(reply, {Outcome::finished, profile}, after);
    }
    void graph(std::string_view path, const Value&, std::string_view, Reply reply) override {
        ++pagesAsked;
        if (pagesFail) return answer(reply, {.error = "busy"});
        // "friends?after=25" gives the page from 25; a path without "=" gives the first page.
        const std::size_t from = path.find('=');
        answer(
            reply,
            {Outcome::finished, page(from == path.npos ? 0 : std::stoi(std::string(path.substr(from + 1))))},
            lookUpAfterMs);
    }
    void gameRequestDialog(const GameRequest& request, Reply reply) override {
        dialogs += request.recipients + ' ';
        if (request.recipients == cancelsFor) return answer(reply, {Outcome::cancelled});
        answer(reply, {Outcome::finished, Value::object({{"to", Value::list({request.recipients})}})});
    }

private:
    Value page(int first) const {
        Value result = Value::object({{"data", Value::list()}});
        for (int i = first; i < std::min(first + pageSize, count); ++i) {
            Value one = Value::object({{"id", std::to_string(2000 + i)},
                                       {"first_name", "Bird " + std::to_string(100 + i)},
                                       {"installed", true}});
            // Comes after the defaults are set, so it can override any of them, even the id.
            if (edit) edit(i, one);
            result.edit("data").push(one);
        }
        // Past count the loop above adds nobody, but with pagesNeverEnd even such an empty page
        // links to another.
        if (first + pageSize < count || pagesNeverEnd)
            result.edit("paging").set(
                "next", "https://graph.test/1000/friends?after=" + std::to_string(first + pageSize));
        return result;
    }
    static void answer(const Reply& reply, const platform::SocialReply& with, int afterMs = 0) {
        // The callback keeps copies, because the references may be gone when the timer fires.
        platform::Timers::after(afterMs, platform::Callback<>::unowned([=] { reply(with); }));
    }
};

/// In the ask window; their replies come with the next start.
inline void askEverybodyAndComeBack(Player& player) {
    player.waitFor<game::AskMediator>();
    player.tap("selectAll");
    player.tap("btnSend");
    player.waitUntilGone<game::AskMediator>();
    player.wait(1);
    player.restart(10 * 60);
    player.waitFor<game::MessagesMediator>();
}
