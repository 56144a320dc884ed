// A level designer's tool sends levels to the running game.

#include "game/controller/level/tool_link.h"

#include <doctest/doctest.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include "game/views/map/map_screen.h"
#include "platform/app/files.h"
#include "platform/console/console.h"
#include "support/game_room.h"
#include "support/levels.h"
#include "tarvex/utils/log.h"

using namespace game;

namespace {

constexpr RoomInsides room;

// The header is four bytes, the alias length with its high byte first: "ёж" is 4 bytes in UTF-8,
// so 0 0 0 4, and 257 letters give 0 0 1 1. The braces pick the string's list constructor, which
// keeps the zero bytes.
std::string message(const std::string& alias, const std::string& design) {
    return std::string{0, 0, static_cast<char>(alias.size() >> 8), static_cast<char>(alias.size())} + alias +
           design + "%end%";
}

std::string designOf(const std::string& alias) {
    return std::string(platform::textOf(
        *platform::Files::read(platform::Files::contentFolder() / "levels" / (alias + ".json"))));
}

/// It waits on a free port, and the game is told to call it.
class Tool {
public:
    // Port 0 lets the system choose a free port, which getsockname then reads back for the
    // command. The socket listens before the game is told to call, so the call finds somebody
    // there. It does not block, so accept gives -1 until the game has called, and the wait can go
    // on looking.
    explicit Tool(Player& player) : player_(player) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        const int door = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
        REQUIRE(bind(door, reinterpret_cast<sockaddr*>(&address), size) == 0);
        REQUIRE(listen(door, 1) == 0);
        getsockname(door, reinterpret_cast<sockaddr*>(&address), &size);
        call = "/ss " + std::to_string(ntohs(address.sin_port));
        tarvex::log::console()->run(call);
        player.waitUntil([&] { return (line_ = accept(door, nullptr, nullptr)) >= 0; });
        // One call is all it takes. With the door closed, a second call to the same port is
        // refused, which the first level test relies on.
        close(door);
        // Without this the system may hold back small writes and join them, and the cuts between
        // the pieces would be lost.
        const int on = 1;
        setsockopt(line_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    }
    ~Tool() { close(line_); }

    /// The game takes a step after each piece.
    void send(std::string_view bytes, std::size_t piece = 4096) {
        for (std::size_t at = 0; at < bytes.size(); at += piece) {
            const std::string_view part = bytes.substr(at, piece);
            // A short write fails the test, since the next piece would otherwise start behind
            // bytes that never left.
            REQUIRE(write(line_, part.data(), part.size()) == std::ssize(part));
            player_.run(1);
        }
    }

    std::string call;

private:
    Player& player_;
    int line_ = -1;
};

void waitForTest(Player& player, const std::string& alias, const std::string& mode) {
    player.waitUntil([&] {
        const auto& level = player.proxy<CurrentLevelProxy>();
        return level.alias() == alias && level.completeEnable && room.counters().mode == mode;
    });
    CHECK(player.proxy<CurrentLevelProxy>().testMode);
}

std::string modeOf(const std::string& design) { return platform::parseJson(design)["level"].text("mode"); }

}  // namespace

TEST_CASE("the tool's messages are found wherever their bytes are cut") {
    // Among the traps are "%en", which only begins like the end mark, a length of ff ff ff fe,
    // which reads as -2, and an alias that is itself "%end%" and so must be taken by its length.
    // With the limit of 16, 17 bytes of design are refused and 16 pass.
    const std::string stream = message("ёж", "{\"a\":\"%en\"}") + std::string("\xff\xff\xff\xfejunk%end%") +
                               message("long", std::string(17, 'x')) + message("", "{}") +
                               message("%end%", std::string(16, 'y')) + message(std::string(257, 'z'), "") +
                               message("b", "");
    const std::vector<ToolMessage> expected{{"ёж", "{\"a\":\"%en\"}", ""},
                                            {"", "", "its alias would have -2 bytes"},
                                            {"", "", "it is too long"},
                                            {"", "", "its alias would have 0 bytes"},
                                            {"%end%", std::string(16, 'y'), ""},
                                            {"", "", "its alias would have 257 bytes"},
                                            {"b", "", ""}};
    // The cuts go from single bytes up to the whole stream in one read. Each size gets a fresh
    // reader, because a reader keeps the unfinished message between reads.
    for (std::size_t piece = 1; piece <= stream.size(); ++piece) {
        ToolMessageReader reader(16);
        std::vector<ToolMessage> found;
        for (std::size_t at = 0; at < stream.size(); at += piece) {
            for (const ToolMessage& each : reader.read(stream.substr(at, piece))) found.push_back(each);
        }
        CAPTURE(piece);
        REQUIRE(found == expected);
    }
}

TEST_CASE("levels from the tool start at once, and cost the player nothing") {
    Player player({.level = 3, .lives = 2});
    const std::string first = designOf("level_1"), second = designOf("level_11");
    // waitForTest knows a design by its mode, so two equal modes would prove nothing here.
    REQUIRE(modeOf(first) != modeOf(second));
    std::string call;
    {
        Tool tool(player);
        call = tool.call;
        const std::string whole = message("сад", first);
        // Twelve bytes are the header, the 6 bytes of "сад" and 2 of the design. The last six are
        // one byte of the design and the end mark, so before them nothing may have been taken as a
        // level.
        tool.send(whole.substr(0, 12), 1);
        tool.send(whole.substr(12, whole.size() - 18), 97);
        CHECK_FALSE(player.logged("data: {"));
        tool.send(whole.substr(whole.size() - 6), 1);
        // The level was sent as "сад" but runs as "test", while "level_2" below keeps its alias.
        waitForTest(player, "test", modeOf(first));
        waitForFirstShot(player);

        player.expectError("Отсудствует переменная \"level\"");
        tool.send(message("level_2", "{broken") + message("level_2", "[1]"));
        player.wait(1);
        CHECK(player.logged("dropped: it is not a level"));
        CHECK(room.ready());

        tool.send(message("level_2", second));
        waitForTest(player, "level_2", modeOf(second));
    }
    // Leaving the block has destroyed the tool and closed its line.
    player.waitUntil([&] { return player.logged("Socket closed"); });
    tarvex::log::console()->run(call);
    player.waitUntil([&] { return player.logged("Socket error: Connection refused"); });

    tarvex::log::console()->run("/test level_1");
    waitForTest(player, "level_1", modeOf(first));
    tarvex::log::console()->run("/failLevel");
    player.waitFor<MapMediator>();
    CHECK(player.state().lives == 2);
}

TEST_CASE("a level from the tool waits until the tester has left his own") {
    Player player({.level = 3, .lives = 4});
    startLevel(player, "level_3");
    const std::string mode = room.counters().mode, design = designOf("level_11");
    Tool tool(player);
    tool.send(message("level_7", design));
    player.wait(2);
    CHECK(room.counters().mode == mode);
    winLevel(player);
    player.tap("btnContinue");
    waitForTest(player, "level_7", modeOf(design));
    waitForFirstShot(player);
    // He leaves in the middle of the tool's level. His lives stay at 4, and the open level is the
    // one his own win of level 3 has brought.
    player.restart();
    CHECK(player.state().lives == 4);
    CHECK(player.state().curentOpenLevelAlias == "level_4");
}
