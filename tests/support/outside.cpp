/*
 * Puts a practice world around a test's game: a server, sheets that answer themselves, and a
 * desktop that only notes what it should open. The game's requests go through a hook in UrlLoader
 * to rules in this process, or by socket to a server process, or to no server. Only one of
 * `rules_` and `process_` exists at a time, and post talks to that one, which is also how faults
 * and delays are ordered. The hooks are global and point back to this object, so the destructor
 * has to clear them. onStart belongs after each start of the game.
 */
#include "support/outside.h"

#include <stdexcept>

#include "platform/app/device.h"
#include "platform/core/clock.h"
#include "platform/services/other_apps.h"
#include "platform/services/services.h"
#include "server/server.h"
#include "support/player.h"
#include "support/server_process.h"

namespace test {

using platform::Device;
using platform::Files;
using platform::UrlLoader;
using platform::Value;

namespace {

/// No name server knows it.
constexpr std::string_view nowhere = "http://practice.invalid";

// Asks the rules directly and turns their delivery into what a loader would report: status 0 with
// an error text when no answer arrives, otherwise the answer with the delay that has to pass
// first.
UrlLoader::LateAnswer overTheWire(practice::Server& server, const platform::UrlRequest& request) {
    using Delivery = practice::Response::Delivery;
    // A request to any other host fails the test instead of reaching a real network.
    if (!request.url.starts_with(nowhere)) throw std::runtime_error("the game asks " + request.url);
    const practice::Response response =
        server.respond({request.url.substr(nowhere.size()), request.body, request.form});

    // A request without a limit of its own gives up after an hour.
    const double limit = request.timeLimit > 0 ? request.timeLimit : 3600;
    // With a limit of 15 seconds an answer delayed by 20 becomes a timeout after 15. The server
    // has been asked by then, so it may know of a request that the game believes lost.
    if (response.delivery == Delivery::never || response.delaySeconds > limit)
        return {{{}, 0, "Timeout was reached"}, limit};
    if (response.delivery == Delivery::dropped) return {{{}, 0, "The connection was closed"}};
    return {{{response.body.begin(), response.body.end()}, response.status, {}}, response.delaySeconds};
}

/// A test opens no browser and no mail program.
class Desktop final : public platform::OtherApps {
public:
    Desktop(std::shared_ptr<OtherApps> standIn, std::vector<std::string>& opened)
        : standIn_(std::move(standIn)), opened_(opened) {}

    void startApp(std::string_view id, platform::Callback<const std::string&> onError) override {
        standIn_->startApp(id, onError);
    }
    // Noted and reported as opened, so the game goes on as if a browser had come up.
    bool openPage(const std::string& url) override { return opened_.push_back(url), true; }
    bool writeMail(std::string_view address, std::string_view body) override {
        if (address.empty()) return standIn_->writeMail(address, body);
        return openPage("mailto:" + std::string(address) + "?body=" + std::string(body));
    }

private:
    std::shared_ptr<OtherApps> standIn_;
    // Belongs to Outside, which takes this object out of the services in its destructor.
    std::vector<std::string>& opened_;
};

}  // namespace

Outside::Outside(std::filesystem::path playersFolder) : folder_(std::move(playersFolder)) {
    platform::PracticeSheets::preset = [this](const platform::PracticeSheet& sheet) {
        // Noted before the answer is known, so a sheet that is shown because `agrees` is unset is
        // in the list too.
        sheets.push_back(sheet);
        return agrees;
    };
}

Outside::~Outside() {
    useNoServer();
    platform::PracticeSheets::preset = nullptr;
    platform::PracticeSheets::comesAfterMs = 0;
    platform::Services::instance().otherApps.reset();
}

void Outside::useServer() {
    // The server process must end before the rules open the same "practice" folder. Existing rules
    // are kept, so that the server remembers its players after a time without it.
    process_.reset();
    if (!rules_) rules_ = std::make_unique<practice::Server>(folder_ / "practice", true);
    UrlLoader::otherNetwork = [this](const platform::UrlRequest& request) {
        return overTheWire(*rules_, request);
    };
    Device::setLaunchParameter("server", std::string(nowhere));
}

void Outside::useSocket(std::vector<std::string> options) {
    // Removes the hook first, because it uses the `rules_` that are destroyed next.
    useNoServer();
    rules_.reset();
    // The old process goes before the new one is made; otherwise two would share one folder.
    process_.reset();
    options.push_back("--testing");
    process_ = std::make_unique<ServerProcess>(folder_ / "practice", std::move(options));
    Device::setLaunchParameter("server", process_->address);
}

// Cuts only the game's way to the server. The rules or the process live on, and post still reaches
// them.
void Outside::useNoServer() {
    UrlLoader::otherNetwork = nullptr;
    Device::setLaunchParameter("server", "");
}

void Outside::connect() {
    // Only the login changes; the other fields of the file are written back as they were.
    Value kept = platform::parseJson(file("social.json"));
    kept.set("loggedIn", true);
    Files::replace(folder_ / "stand-ins/social.json", platform::bytesOf(toJson(kept)));
}

void Outside::onStart() {
    auto& apps = platform::Services::instance().otherApps;
    // Wraps whatever is installed at this moment, so it has to come after the game's start.
    apps = std::make_shared<Desktop>(apps, opened);
    if (process_ && process_->id())
        post("/testing/clock", Value::object({{"now", platform::Clock::epochMs() / 1000}}));
}

Value Outside::post(const std::string& target, const Value& body) {
    if (!process_ && !rules_) throw std::runtime_error("this test has no server");
    const practice::Message message{target, toJson(body)};
    const practice::Response response = process_ ? process_->respond(message) : rules_->respond(message);
    // A refused testing call would leave the test without the fault it ordered, so it throws. For
    // other targets the body comes back whatever the status is.
    if (target.starts_with("/testing/") && response.status != 200)
        throw std::runtime_error("the server refuses " + target + ' ' + message.body);
    return platform::parseJson(response.body);
}

void Outside::fault(std::string_view request, std::string_view kind, int times, Value with) {
    post("/testing/fault",
         Value::object({{"request", request}, {"fault", kind}, {"times", times}, {"with", with}}));
}

void Outside::setDown(bool down) { post("/testing/down", Value::object({{"down", down}})); }

void Outside::slowDown(double seconds) {
    // Set even without a server, because the sheets wait too: 0.5 seconds become 500 ms.
    platform::PracticeSheets::comesAfterMs = seconds * 1000;
    if (!process_ && !rules_) return;
    const Value paths = contentFile("settings/requests.json");
    // "From now on" is made of a delay for the next 1000 calls of each request named in the
    // settings.
    for (const auto& [request, path] : paths.fields()) fault(request, "delay", 1000, seconds);
}

std::vector<Value> Outside::received(std::string_view request) {
    const Value all = post("/testing/received", Value::object());
    std::vector<Value> bodies;
    for (const Value& message : all.items()) {
        if (message.text("name") == request) bodies.push_back(message["body"]);
    }
    return bodies;
}

std::string Outside::file(const std::string& name) const {
    const auto bytes = Files::read(folder_ / "stand-ins" / name);
    return bytes ? std::string(platform::textOf(*bytes)) : std::string();
}

}  // namespace test
