/*
 * Plays the events of world.h against running games and a practice server. An order goes to a game
 * as a line of JSON, and its reports are then read until it is quiet or stops at an auth or merge
 * request. Such a request is held here, and later events decide whether it reaches the server,
 * whether its answer reaches the game, or whether it arrives late. Since every order waits for
 * that point, the feathers read afterwards are up to date.
 */
#pragma once

// The devices of one player as real games, each a process of its own (steered_game.cpp), and the practice
// server. Whatever happens to the model can happen to them.

#include <deque>
#include <optional>

#include "devices/world.h"
#include "platform/core/clock.h"
#include "server/server.h"
#include "support/player.h"
#include "support/server_process.h"

namespace devices {

class SteeredGames {
    using Value = platform::Value;

public:
    /// All have logged in, and know of the same ten feathers.
    explicit SteeredGames(int count) {
        platform::Files::setContentFolder({});
        openServer();
        // One after the other: device 0 brings the ten feathers, and must have told the server
        // before the next, which starts with none, logs in.
        for (int who = 0; who < count; ++who) games_.emplace_back(), start(who), comeHome(who);
    }

    // Unlike the model's, this does not refuse what cannot happen now: an arrival without a
    // request, or hearing without an answer, throws.
    void happen(Event event) {
        if (event.kind == Event::lateArrives) {
            // Here `who` is a place in `late_`, not a device. The server's response is dropped, as
            // the sender has given up.
            const auto late = late_.begin() + event.who;
            server_->respond(*late);
            late_.erase(late);
            return;
        }
        Game& game = games_.at(static_cast<std::size_t>(event.who));
        switch (event.kind) {
            case Event::gain:
                return book(game, 1);
            case Event::spend:
                return book(game, -1);
            case Event::wake:
                return;  // the next push is told to leave
            case Event::push:
            case Event::login:
                return order(game, Value::object({{"do", "push"}}));
            case Event::arrive:
                // The server has acted on it from here on, though the game knows nothing yet;
                // losing the answer does not undo that.
                game.answer = answerTo(game.asks.value());
                return;
            case Event::hear:
                return end(game, Value::object({{"answer", game.answer.value()}}));
            case Event::holdUp:
                mayBeLate(game);
                return end(game, Value::object({{"lost", true}}));
            case Event::loseAnswer:
                return end(game, Value::object({{"lost", true}}));
            case Event::forget:
                server_.reset();
                std::filesystem::remove_all(disk_ / "server");
                return openServer();
            case Event::start:
                // Once there is an answer the request has arrived, and cannot arrive late as well.
                if (game.asks && !game.answer) mayBeLate(game);
                return start(event.who);
            default:
                throw std::runtime_error("the real games have not learnt this");
        }
    }

    /// It is started, and nothing gets lost.
    void comeHome(int who) {
        Game& game = games_.at(static_cast<std::size_t>(who));
        while (game.asks) happen({Event::arrive, who}), happen({Event::hear, who});
    }

    int feathersOf(int who) const { return games_.at(static_cast<std::size_t>(who)).feathers; }
    int feathersOfServer() const {
        const auto file = platform::Files::read(disk_ / "server/state.json");
        return file ? platform::parseJson(platform::textOf(*file))["snapshot"].integer("feather") : 0;
    }

private:
    // Without `asks` no request is held; with `asks` alone it has yet to arrive; with both, its
    // answer is waiting to be heard.
    struct Game {
        std::unique_ptr<test::Process> process;
        std::optional<practice::Message> asks;  // the request that is under way
        std::optional<std::string> answer;      // is on its way back
        int feathers = 0;
    };

    void openServer() { server_.emplace(disk_ / "server", true); }

    void mayBeLate(const Game& game) {
        // When two are late already, this one is lost for good.
        if (late_.size() < mostLate) late_.push_back(game.asks.value());
    }

    void start(int who) {
        Game& game = games_.at(static_cast<std::size_t>(who));
        game = {};
        // Each start, of whichever device, is a minute later for all: 60,000 milliseconds for the
        // game, 60 seconds more for the server.
        now_ += 60'000;
        server_->respond({"/testing/clock", toJson(Value::object({{"now", now_ / 1000}}))});
        const std::string folder = disk_ / std::to_string(who);
        const Value setting = Value::object({{"folder", folder}, {"now", now_}, {"isFirst", who == 0}});
        game.process = std::make_unique<test::Process>(
            std::vector<std::string>{test::buildFolder() / "tests/steered_game", toJson(setting)});
        listen(game);
    }

    void book(Game& game, int feathers) {
        order(game, Value::object({{"do", "book"}, {"feathers", feathers}}));
    }
    void order(Game& game, const Value& order) {
        game.process->tell(toJson(order));
        listen(game);
    }
    void end(Game& game, const Value& answer) {
        // Cleared before the order is sent, for the game may ask again at once, and `listen` then
        // fills `asks` anew.
        game.asks.reset();
        game.answer.reset();
        order(game, answer);
    }

    /// Its own pushes are far apart: the test says when it pushes.
    std::string answerTo(const practice::Message& message) {
        Value answer = platform::parseJson(server_->respond(message).body);
        if (answer.has("checkpointDelay")) answer.set("checkpointDelay", 1e6);
        return toJson(answer);
    }

    /// Until it is quiet, or waits for an answer that the test has a say in.
    void listen(Game& game) {
        for (std::string line; !(line = game.process->readLine()).empty();) {
            const Value report = platform::parseJson(line);
            game.feathers = report.integer("feathers", game.feathers);
            if (report.has("done")) return;
            if (!report.has("asks")) throw std::runtime_error("the game says: " + line);
            practice::Message message{report.text("asks"), report.text("body")};
            // Only these two are left to the events. Any other request is answered at once, and
            // the reading goes on.
            if (message.target == "/api/auth" || message.target == "/api/mergeProgress") {
                game.asks = std::move(message);
                return;
            }
            game.process->tell(toJson(Value::object({{"answer", answerTo(message)}})));
        }
        throw std::runtime_error("the game has ended");
    }

    // Declared first and so destroyed last: the games and the server, which keep their folders in
    // it, end before it.
    test::Folder disk_;
    std::optional<practice::Server> server_;
    std::int64_t now_ = Player::firstDate;
    std::deque<Game> games_;
    std::deque<practice::Message> late_;
};

}  // namespace devices
