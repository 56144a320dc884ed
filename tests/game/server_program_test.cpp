/*
 * Runs the practice server as a process of its own and speaks to it over TCP on the loopback
 * address. Raw sockets carry the requests that a proper client would not send, and
 * ServerProcess::respond carries the others; tables pair requests with the status they must get.
 * The last test starts the game by its start script and follows the server from outside, by its
 * command line and its files. The folder is made before the server that uses it, so it is
 * destroyed after it.
 */
#include <arpa/inet.h>
#include <doctest/doctest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <deque>
#include <fstream>
#include <memory>

#include "platform/core/value.h"
#include "support/folder.h"
#include "support/server_process.h"

using platform::parseJson;
using platform::Value;
using test::comesTrue;
namespace fs = std::filesystem;

namespace {

/// Whether a process has these words in its command line.
bool runs(const std::string& words) {
    // The kernel puts a NUL after each argument, and getline stops only at a line feed, so the
    // NULs stay in the line and can be part of the words. An entry without a readable cmdline
    // leaves the line empty, which is no match.
    for (const auto& process : fs::directory_iterator("/proc")) {
        std::string line;
        std::getline(std::ifstream(process.path() / "cmdline"), line);
        if (line.find(words) != std::string::npos) return true;
    }
    return false;
}

/// Whoever finds the server's port, and says what he likes.
class Visitor {
public:
    explicit Visitor(const test::ServerProcess& server) : socket_(::socket(AF_INET, SOCK_STREAM, 0)) {
        const std::string port = server.address.substr(server.address.rfind(':') + 1);
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_port = htons(static_cast<std::uint16_t>(std::stoi(port)));
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        REQUIRE(::connect(socket_, reinterpret_cast<const sockaddr*>(&place), sizeof place) == 0);
    }
    Visitor(const Visitor&) = delete;
    Visitor& operator=(const Visitor&) = delete;
    ~Visitor() { ::close(socket_); }

    // The server may have closed the connection already. MSG_NOSIGNAL turns that into a failed
    // send, where SIGPIPE would end the test program.
    void say(const std::string& words) const { ::send(socket_, words.data(), words.size(), MSG_NOSIGNAL); }
    /// The answer's status; 0 when there is none.
    int hear() const {
        std::string answer(4096, 0);
        // MSG_WAITALL returns when 4096 bytes have come or the server has closed, so a short
        // answer is complete only once the connection ends. In "HTTP/1.1 403 ..." the status
        // stands at positions 9 to 11; a failed or empty read gives 0.
        const ssize_t size = ::recv(socket_, answer.data(), answer.size(), MSG_WAITALL);
        return size > 12 ? std::stoi(answer.substr(9, 3)) : 0;
    }

private:
    int socket_;
};

}  // namespace

TEST_CASE("web pages in the player's browser get no answer, and neither does nonsense") {
    const test::Folder folder;
    const test::ServerProcess server(folder / "practice", {});
    const std::string address = server.address.substr(7, server.address.size() - 8);
    const std::string post = "POST /api/serverTest HTTP/1.1\r\nContent-Length: 2\r\n",
                      host = "Host: " + address;
    // The first case passes, so the refusals after it come from the one thing that differs: an
    // Origin, be it only "null", or a foreign Host with the right port. The multipart body has
    // exactly the 53 bytes it declares, so its 400 is not for a body cut short.
    const struct {
        std::string request;
        int status;
    } cases[] = {
        {post + host + "\r\n\r\n{}", 200},
        {post + host + "\r\nOrigin: https://page.invalid\r\n\r\n{}", 403},
        {post + host + "\r\nOrigin: null\r\n\r\n{}", 403},
        {post + "Host: page.invalid" + address.substr(address.find(':')) + "\r\n\r\n{}", 403},
        {"POST /api/serverTest HTTP/1.0\r\nContent-Length: 2\r\n\r\n{}", 403},
        {"GET /pages/terms HTTP/1.1\r\n" + host + "\r\n\r\n", 200},
        {"POST /logs/upload.php HTTP/1.1\r\nContent-Type: multipart/form-data; boundary=x\r\n" + host +
             "\r\nContent-Length: 53\r\n\r\n--x\r\nContent-Disposition: form-data\r\n\r\nno name\r\n--x--",
         400},
        {"GET / HTTP/9.9\r\n\r\n", 505},
        {"GET /" + std::string(100'000, 'a') + "\r\n\r\n", 414},
    };
    for (const auto& sent : cases) {
        CAPTURE(sent.request.substr(0, 200));
        const Visitor visitor(server);
        visitor.say(sent.request);
        CHECK(visitor.hear() == sent.status);
    }
}

TEST_CASE("silent and slow visitors do not hold up the game") {
    const test::Folder folder;
    const test::ServerProcess server(folder / "practice", {});
    std::deque<Visitor> idlers;
    // Half of them stop in the middle of the request line, the others send nothing. The deque
    // keeps the 200 connections open until the test ends.
    for (int i = 0; i < 200; ++i) idlers.emplace_back(server).say(i % 2 ? "" : "POST /api/ser");
    const auto start = std::chrono::steady_clock::now();
    CHECK(server.respond({"/api/serverTest", "{}"}).status == 200);
    CHECK(std::chrono::steady_clock::now() - start < std::chrono::seconds(3));
}

TEST_CASE("bad bodies get an error answer, and the server lives on") {
    const test::Folder folder;
    const test::ServerProcess server(folder / "practice", {});
    const std::string longPush =
        R"({"social_id": "1", "curentLvl": "level_1", "a": ")" + std::string(50'000, 'a') + "\"}";
    // One server takes these in turn, so a body that brought it down would fail the cases after
    // it. The 100'000 brackets are JSON nested very deeply, the two blank bodies have 2 and 17
    // MiB, and "%2e%2e" is ".." in disguise.
    const struct {
        std::string target, body;
        int status;
    } cases[] = {
        {"/api/auth", "", 400},
        {"/api/auth", "no JSON", 400},
        {"/api/auth", "[1]", 400},
        {"/api/auth", R"({"id": 5, "friends": "all"})", 400},
        {"/api/auth", std::string(100'000, '['), 400},
        {"/api/mergeProgress", std::string(2 << 20, ' ') + "{}", 413},
        {"/api/mergeProgress", std::string(17 << 20, ' '), 413},
        {"/api/dailyquest", "{}", 404},
        {"/logs/upload.php", "file=1", 400},
        {"/%2e%2e/state.json", "", 404},
        {"/gdpr/opengdpr_requests?api_token=", "{}", 200},
        {"/logs/install?p=zq&s=0", "{}", 200},
        {"/pages/privacy", "", 200},
        {"/api/mergeProgress", longPush, 200},
    };
    for (const auto& sent : cases) {
        CAPTURE(sent.target);
        CAPTURE(sent.body.substr(0, 40));
        const practice::Response response = server.respond({sent.target, sent.body});
        CHECK(response.status == sent.status);
        if (sent.status == 400 || sent.status == 413) CHECK(parseJson(response.body).integer("error") == 1);
    }
}

TEST_CASE("two players on one machine do not meet") {
    const test::Folder folder;
    const test::ServerProcess one(folder / "one", {}), other(folder / "other", {});
    const practice::Message login{"/api/auth", R"({"id": "1000", "friends": []})"};
    const Value key = parseJson(one.respond(login).body)["key"];
    one.respond(
        {"/api/mergeProgress", R"({"social_id": "1000", "curentLvl": "", "dailyBonus": {"day": 1}})"});
    CHECK_FALSE(parseJson(one.respond(login).body).has("daily"));
    CHECK(parseJson(other.respond(login).body).has("daily"));
    // The key comes from the first server, so the second must refuse it with error 3, although the
    // same player has logged in at both.
    CHECK(other.respond({"/api/serverTest", toJson(Value::object({{"key", key}}))}).body == R"({"error":3})");
    CHECK_THROWS(test::ServerProcess(folder / "one"));
}

TEST_CASE("the server starts with the game, and ends with it however that ends") {
    const test::Folder folder;
    const fs::path data = folder / "zovedu-reduzu";
    const auto launch = [&](std::vector<std::string> words) {
        words.insert(words.begin(), {"tools/server/start", test::buildFolder()});
        // A proxy that is not there must not come between the game and its server.
        return std::make_unique<test::Process>(
            words, std::vector<std::string>{"XDG_DATA_HOME=" + data.parent_path().string(),
                                            "SDL_VIDEODRIVER=offscreen", "SDL_AUDIODRIVER=dummy",
                                            "http_proxy=http://127.0.0.1:1", "no_proxy=", "NO_PROXY="});
    };
    const auto start = [&](const std::vector<std::string>& words) {
        // The file may be left from an earlier start. Only when it is removed does its return show
        // that this game has come up.
        fs::remove(data / "stand-ins/device.json");
        auto game = launch(words);
        REQUIRE(comesTrue([&] { return fs::exists(data / "stand-ins/device.json"); }));
        return game;
    };

    start({"--offline"});
    CHECK_FALSE(fs::exists(data / "practice"));

    auto game = start({});
    // The NUL after the number is needed: without it, process 123 would also be found in the
    // command line of a server whose parent is 1234.
    const std::string itsServer = std::string("--parent") + '\0' + std::to_string(game->id()) + '\0';
    CHECK(runs(itsServer));
    CHECK(comesTrue([&] { return fs::exists(data / "practice/state.json"); }));  // it has been asked
    CHECK(launch({})->readLine() == "the game is running already");
    // A killed game can tell its server nothing, so the server has to notice by itself that its
    // parent is gone.
    game->kill();
    CHECK(comesTrue([&] { return !runs(itsServer); }));

    const test::ServerProcess inTheWay(data / "practice");
    game = start({});
    CHECK(game->readLine() ==
          "The practice server did not start (it is running already): the game goes on offline.");
}
