#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/core/value.h"
#include "platform/services/practice/sheets.h"

namespace practice {
class Server;
}

namespace test {

class ServerProcess;

/// The world around a test's game: the practice server, and what the stand-ins show and open.
///
///     Player player({.connected = true});
///     player.outside.fault("sendMessage", "dropAfter");
///     …
///     CHECK(player.outside.received("sendMessage").size() == 2);
class Outside {
public:
    using Value = platform::Value;

    explicit Outside(std::filesystem::path playersFolder);
    Outside(const Outside&) = delete;
    Outside& operator=(const Outside&) = delete;
    ~Outside();

    // From the next start of the game on
    /// The server's rules, without a socket: they go by the game's clock, and so do its delays.
    void useServer();
    /// The server's program, with these options too. Its clock is set at each start of the game; the game's
    /// stands still while it waits for an answer.
    void useSocket(std::vector<std::string> options = {});
    /// As with --offline. The server keeps what it knows.
    void useNoServer();
    /// The player is logged in to the practice network.
    void connect();

    // The server
    /// Spoils the next calls of a request; tools/server/testing.h lists the kinds.
    void fault(std::string_view request, std::string_view kind, int times = 1, Value with = {});
    /// The next call gets this instead of what the rules say.
    void answerWith(std::string_view request, Value answer) {
        fault(request, "answer", 1, std::move(answer));
    }
    void setDown(bool down);
    /// From now on every answer of the server takes so long, and so does every sheet of a stand-in.
    void slowDown(double seconds);
    /// The bodies of all its calls that have arrived, oldest first.
    std::vector<Value> received(std::string_view request);
    /// Posts JSON past the game: `post("/api/serverTest", body)`.
    Value post(const std::string& target, const Value& body);
    /// Null unless it runs on a socket.
    ServerProcess* process() const { return process_.get(); }

    // The stand-ins
    /// How every sheet ends, unseen. Unset: it is shown as "practiceSheet", with "btnYes" and "btnNo", or
    /// "btnOnly".
    std::optional<bool> agrees;
    std::vector<platform::PracticeSheet> sheets;
    /// The pages and "mailto:" addresses that the desktop would have opened.
    std::vector<std::string> opened;
    /// One of their files, "device.json" or "analytics.log"; empty when there is none.
    std::string file(const std::string& name) const;

    /// For the player: the game has just been started.
    void onStart();

private:
    std::filesystem::path folder_;
    std::unique_ptr<practice::Server> rules_;
    std::unique_ptr<ServerProcess> process_;
};

}  // namespace test
