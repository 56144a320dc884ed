/*
 * Tests loading from files and servers, work in the background, and timers. A Reader starts a
 * UrlLoader, and Background::finish() then waits for the outstanding work and delivers its
 * answers, so that the checks can follow in a straight line. The Server answers a single
 * connection from its own thread on the loopback address. Timers are moved by hand with
 * Timers::advance, so their tests depend on no real time.
 */
#include <arpa/inet.h>
#include <doctest/doctest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <string>
#include <thread>

#include "platform/app/background.h"
#include "platform/app/files.h"
#include "platform/app/packed_text.h"
#include "platform/app/timers.h"
#include "platform/app/url_loader.h"
#include "support/folder.h"

using namespace platform;

namespace {

/// Answers one request on this machine with the given text.
class Server {
public:
    // The port is left at zero, so the system picks a free one and getsockname() tells which. The
    // thread starts last, when the socket already listens, so a client may connect as soon as the
    // constructor returns.
    explicit Server(std::string answer) : socket_(::socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        REQUIRE(::bind(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0);
        ::listen(socket_, 4);
        socklen_t size = sizeof address;
        ::getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/";
        thread_ = std::thread([this, text = std::move(answer)] {
            const int client = ::accept(socket_, nullptr, nullptr);
            char received[4096];
            const ssize_t count = ::read(client, received, sizeof received);
            // Stored before the answer is sent, so a test that has received the answer finds the
            // request complete here.
            request.assign(received, count > 0 ? static_cast<std::size_t>(count) : 0);
            // An empty text means a silent server: it holds the connection open until the client
            // closes it.
            if (!text.empty()) {
                [[maybe_unused]] const ssize_t written = ::write(client, text.data(), text.size());
            } else {
                ::read(client, received, 1);  // until the other side gives up
            }
            ::close(client);
        });
    }
    // The thread ends only after one client has come and been served, so a Server that nobody
    // connects to would block here.
    ~Server() {
        thread_.join();
        ::close(socket_);
    }

    std::string url;
    std::string request;

private:
    int socket_;
    std::thread thread_;
};

struct Reader : Object {
    Ref<UrlLoader> loader = make<UrlLoader>();
    int answers = 0;
    UrlAnswer answer;

    Reader() { loader->complete.add({this, &Reader::onComplete}); }
    // Moves the answer out of the loader's hands, which spares a copy of the bytes.
    void onComplete(UrlAnswer& got) {
        ++answers;
        answer = std::move(got);
    }
    // Returns only when the answer is there; the loader must count as loading from the call of
    // load() until then.
    void read(UrlRequest request) {
        loader->load(std::move(request));
        CHECK(loader->loading());
        Background::finish();
        CHECK_FALSE(loader->loading());
    }
    std::string text() const { return std::string(textOf(answer.bytes)); }
};

}  // namespace

TEST_CASE("files are read by link") {
    const test::Folder folder;
    Files::setContentFolder(folder / "content");
    Files::replace(folder / "content" / "levels" / "1.json", bytesOf("level one"));
    Files::replace(folder / "secret", bytesOf("secret"));
    const std::string file = (folder / "secret").string();

    // An empty text stands for an expected failure. What follows '?' is dropped from an app link,
    // and "app:/../secret" must fail although the file exists and can be read by its full path.
    const struct {
        std::string url;
        std::string text;
    } cases[] = {{"app:/levels/1.json", "level one"},
                 {"app:/levels/1.json?revision=30", "level one"},
                 {"file://" + file, "secret"},
                 {file, "secret"},
                 {"app:/../secret", ""},
                 {"app:/levels/2.json", ""}};
    for (const auto& [url, text] : cases) {
        CAPTURE(url);
        const Ref<Reader> reader = make<Reader>();
        reader->read({url});
        CHECK(reader->answers == 1);
        CHECK(reader->text() == text);
        CHECK(reader->answer.error.empty() == !text.empty());
    }
    Files::setContentFolder({});
}

TEST_CASE("servers are asked and answer") {
    const Ref<Reader> reader = make<Reader>();
    SUBCASE("a posted text") {
        Server server("HTTP/1.1 500 Oops\r\nContent-Length: 2\r\n\r\nhi");
        reader->read({server.url, "{\"a\":1}"});
        CHECK(reader->answer);
        // A status of 500 with a body still counts as an answer; only failOnStatus, set in the
        // next case, turns a bad status into a failure.
        CHECK(reader->answer.status == 500);
        CHECK(reader->text() == "hi");
        CHECK(server.request.ends_with("{\"a\":1}"));
    }
    SUBCASE("a missing picture") {
        Server server("HTTP/1.1 404 No\r\nContent-Length: 2\r\n\r\nno");
        reader->loader->failOnStatus = true;
        reader->read({server.url});
        CHECK_FALSE(reader->answer);
    }
    SUBCASE("a cut answer") {
        // The header promises 200 bytes, but the connection closes after two, which must not pass
        // as a short answer.
        Server server("HTTP/1.1 200 Yes\r\nContent-Length: 200\r\n\r\nhi");
        reader->read({server.url});
        CHECK_FALSE(reader->answer);
    }
    SUBCASE("a small answer that unpacks to a huge one") {
        // 20 MiB of spaces shrink to less than 100,000 bytes, so a limit on the received size
        // alone would let them through. Unpacking has to stop at 16 MiB.
        const std::string packed(textOf(gzip(std::string(std::size_t{20} << 20, ' '), 0)));
        CHECK(packed.size() < 100'000);
        Server server("HTTP/1.1 200 Yes\r\nContent-Encoding: gzip\r\nContent-Length: " +
                      std::to_string(packed.size()) + "\r\n\r\n" + packed);
        reader->read({server.url});
        CHECK_FALSE(reader->answer);
        CHECK(reader->answer.bytes.size() <= std::size_t{16} << 20);
    }
    SUBCASE("silence beyond the limit") {
        Server server("");
        reader->read({.url = server.url, .body = {}, .timeLimit = 0.05});
        CHECK_FALSE(reader->answer);
    }
    SUBCASE("closed before the answer") {
        Server server("");
        reader->loader->load({server.url});
        // Gives the loader time to connect, as the server's thread waits for a client and its
        // destructor for the thread.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        reader->loader->close();
        Background::finish();
        // After close() no answer comes, not even an error.
        CHECK(reader->answers == 0);
    }
}

TEST_CASE("a loader that loads lives until it has answered") {
    const test::Folder folder;
    Files::replace(folder / "a", bytesOf("a"));
    const Ref<Reader> reader = make<Reader>();
    reader->loader->load({(folder / "a").string()});
    // Drops the only reference the test holds while the file is still being read; the answer must
    // arrive all the same.
    reader->loader.reset();
    Background::finish();
    CHECK(reader->text() == "a");
}

TEST_CASE("background work answers in a later step") {
    const test::QuietLog quiet;
    struct Asker : Object {
        std::vector<int> answers;
        void onDone(int& result) { answers.push_back(result); }
    };
    const Ref<Asker> asker = make<Asker>();
    for (int i = 1; i <= 40; ++i) Background::run([i] { return i; }, {asker.get(), &Asker::onDone});
    // run() does not call back by itself, however quickly the work is done; answers come only when
    // they are delivered, here by finish().
    CHECK(asker->answers.empty());
    Background::finish();
    CHECK(asker->answers.size() == 40);

    Background::run([]() -> int { throw std::runtime_error("no"); }, {asker.get(), &Asker::onDone});
    Background::run([] { return 7; }, {asker.get(), &Asker::onDone});
    Background::finish();
    // The job that throws calls back too, so both count: 40 + 2 = 42. The error itself goes to the
    // log, once.
    CHECK(asker->answers.size() == 42);
    CHECK(quiet.errors == 1);

    Background::run([] { return 8; }, {asker.get(), &Asker::onDone});
    // The work may still be done, but its answer finds no owner and is dropped. The reference
    // keeps the object readable for the check below.
    asker->dispose();
    Background::finish();
    CHECK(asker->answers.size() == 42);
}

TEST_CASE("timers") {
    struct Counter : Object {
        int calls = 0;
        Timers::Id own = 0;
        void count() { ++calls; }
        void countOnce() { ++calls, Timers::cancel(own); }
    };
    constexpr double step = 1000.0 / 60.0;
    const auto advance = [](int steps, bool background = false) {
        for (int i = 0; i < steps; ++i) Timers::advance(step, background);
    };
    const Ref<Counter> counter = make<Counter>();
    Callback<> count{counter.get(), &Counter::count};

    SUBCASE("once") {
        Timers::after(100, count);
        // Five steps are 83.3 ms, short of 100; the sixth would reach it. The hundred steps after
        // that show that it fires only once.
        advance(5);
        CHECK(counter->calls == 0);
        advance(100);
        CHECK(counter->calls == 1);
    }
    SUBCASE("sixty steps are a second") {
        const auto id = Timers::every(1000, count);
        // 3600 steps are 60 seconds. A step of 1000 / 60 has no exact binary value, so the timer
        // must not lose a firing to the rounding.
        advance(60 * 60);
        CHECK(counter->calls == 60);
        Timers::cancel(id);
        advance(60);
        CHECK(counter->calls == 60);
    }
    SUBCASE("late firings are not made up for") {
        const auto id = Timers::every(100, count);
        // This jump spans ten periods but may bring only one call, and the 83.3 ms after it are
        // too short for another.
        Timers::advance(1000);
        advance(5);
        CHECK(counter->calls == 1);
        Timers::cancel(id);
    }
    SUBCASE("only some go on in the background") {
        const auto still = Timers::every(100, count);
        const auto going = Timers::always(1000, count);
        // In the background these 1000 ms would be worth ten calls to the first timer, which
        // stands still; the one call is from the second.
        advance(60, true);
        CHECK(counter->calls == 1);
        Timers::cancel(still), Timers::cancel(going);
    }
    SUBCASE("one may end itself, and ends with its owner") {
        counter->own = Timers::every(10, {counter.get(), &Counter::countOnce});
        // Each step is longer than the 10 ms period, so without the cancelling there would be a
        // call in every one of the ten.
        advance(10);
        CHECK(counter->calls == 1);
        // The id is not kept, since disposing of the owner has to end the timer.
        Timers::every(10, count);
        counter->dispose();
        advance(10);
        CHECK(counter->calls == 1);
    }
}

// A suite of its own can be left out by name, as this test lasts until the loader itself gives up
// on a silent server.
TEST_SUITE("long") {
    TEST_CASE("a download that stands still ends, although it has no time limit") {
        const Ref<Reader> reader = make<Reader>();
        Server server("");
        reader->read({server.url});
        CHECK_FALSE(reader->answer);
    }
}
