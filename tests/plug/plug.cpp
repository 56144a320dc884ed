#include "plug/plug.h"

#include <fcntl.h>
#include <sys/inotify.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <cstdio>
#include <ctime>
#include <stdexcept>

#include "platform/app/files.h"
#include "platform/core/clock.h"

using platform::Random;
using platform::Value;
using test::Goods;

namespace {

void tell(Value report) {
    std::puts(toJson(report.set("now", platform::Clock::epochMs())).c_str());
    std::fflush(stdout);
}

template <class T, std::size_t count>
T oneOf(const std::array<T, count>& choices) {
    return choices[static_cast<std::size_t>(Random::below(count))];
}

// The kernel sends both kills: they come in the middle of whatever the game does, however busy the machine.

void killWithin(double mostMs) {
    sigevent event{};
    event.sigev_notify = SIGEV_SIGNAL;
    event.sigev_signo = SIGKILL;
    const auto ns = static_cast<long>(Random::between(0.001, mostMs) * 1e6);
    const itimerspec when{.it_interval = {}, .it_value = {ns / 1'000'000'000, ns % 1'000'000'000}};
    timer_t timer{};
    if (timer_create(CLOCK_MONOTONIC, &event, &timer) != 0 || timer_settime(timer, 0, &when, nullptr) != 0)
        throw std::runtime_error("there is no timer for the kill");
}

void killInNextWriteIn(const std::filesystem::path& folder) {
    const auto stage = oneOf(std::array<std::uint32_t, 4>{IN_CREATE, IN_MODIFY, IN_CLOSE_WRITE, IN_MOVED_TO});
    const int watch = inotify_init1(IN_CLOEXEC);
    if (fcntl(watch, F_SETOWN, getpid()) != 0 || fcntl(watch, F_SETSIG, SIGKILL) != 0 ||
        fcntl(watch, F_SETFL, O_ASYNC) != 0 || inotify_add_watch(watch, folder.c_str(), stage) < 0)
        throw std::runtime_error("cannot watch " + folder.string());
}

bool killsWhenSaved = false;

}  // namespace

/// Takes the place of the C library's. The saved state, the one file without an ending, has just got its
/// name.
extern "C" int rename(const char* from, const char* to) noexcept {
    const int result = renameat(AT_FDCWD, from, AT_FDCWD, to);
    const std::filesystem::path file(to);
    if (killsWhenSaved && !file.has_extension() && file.parent_path() == platform::Files::privateFolder())
        std::raise(SIGKILL);
    return result;
}

Plug::Plug(std::filesystem::path playersFolder, std::string moment)
    : folder_(std::move(playersFolder)), moment_(std::move(moment)) {
    if (moment_ == "start") killWithin(400);
}

void Plug::playIn(const std::filesystem::path& folder) {
    const std::filesystem::path his = platform::Files::privateFolder();
    if (std::filesystem::exists(folder)) {
        std::filesystem::remove_all(his);
    } else {
        std::filesystem::rename(his, folder);
    }
    std::filesystem::create_directory_symlink(folder, his);
}

void Plug::begins(const std::string& deed, const std::vector<Goods>& outcomes, const std::string& once) {
    Value list = Value::list();
    for (const Goods& outcome : outcomes) list.push(outcome.toValue());
    tell(Value::object({{"begins", deed}, {"outcomes", list}, {"once", once}}));

    if (!armed_ || std::exchange(fused_, true)) return;
    if (moment_ == "any") killWithin(oneOf(std::array{10.0, 40.0, 300.0}));
    // The store's goods, and the request that brings them, come once he has paid: see `owes`.
    if (moment_ == "request" && deed != "store") killInNextWriteIn(folder_ / "practice");
    if (moment_ == "saved" && deed != "store") killsWhenSaved = true;
    // A purchase goes from the store's file by way of one of its own to the saved state.
    if (moment_ == "write")
        killInNextWriteIn(folder_ /
                          (deed == "store" ? oneOf(std::array{"stand-ins", "validation", "."}) : "."));
}

void Plug::owes(const Goods& outcome) const {
    tell(Value::object({{"books", outcome.toValue()}}));
    if (fused_ && moment_ == "request") killInNextWriteIn(folder_ / "practice");
    if (fused_ && moment_ == "saved") killsWhenSaved = true;
}

void Plug::shows(const Goods& outcome) const {
    owes(outcome);
    if (fused_ && moment_ == "shown") std::raise(SIGKILL);
}

void Plug::holds(const Goods& goods) const { tell(Value::object({{"holds", goods.toValue()}})); }

void Plug::pull() const {
    tell(Value::object({{"idle", true}}));
    std::raise(SIGKILL);
    std::abort();
}
