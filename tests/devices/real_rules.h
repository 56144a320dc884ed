/*
 * Lets the search run on the game's own push and login merge, and on the practice server's
 * answers. push() puts a request among those a device has waiting, answer() has the server treat
 * it through ask(), and the result comes back through hearOfPush(), or through merge() for a
 * login. The Trial in `trial` says what the player does and how the outcome is judged, so
 * beginning(), which sets it, must come first. Clock and server state are shared by the whole
 * process, while worlds are many: enter() sets the clock to a world's time, and ask() swaps the
 * world's memory in and out.
 */
#pragma once

// The game's own functions, by which a device remembers, pushes and merges, and the practice server's rules.
// So search.h finds faults in the game itself, with all that is merged by rules of its own.

#include "devices/search.h"
#include "game/controller/server_sync.h"
#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/pushed_goods.h"
#include "game/lookup.h"
#include "platform/core/clock.h"
#include "server/feature.h"
#include "server/state.h"

namespace practice {
Feature session();
Feature progress();
Feature messages();
}  // namespace practice

namespace real {

using devices::Event;
using devices::Few;
using game::LocalState;
using game::TimeStamp;
using platform::Value;

// A login is answered from `from` alone; number and figures belong to a push.
struct Request {
    int from = 0;
    bool isLogin = false;
    Value body{};  // of a push
    TimeStamp number = 0;
    // The sender's figures when it pushed. They become the server's if the push is taken, so
    // nobody has to read them out of the body.
    std::string figures{};
};

// For a login, `figures` are those the server had at that moment; for a push they stay empty.
struct Answer {
    bool isThere = false;
    Value body{};
    std::string figures{};
};

// `state` is what the running game has in memory, `disk` what would survive a restart. save()
// copies the first to the second, start() goes back the other way.
struct Device {
    LocalState state;
    LocalState disk;
    bool diskIsFull = false;
    bool hasLetter = false;  // to be accepted
    // See rules.h
    bool hasMerged = false, isTold = false;
    Few<Request, 3> waiting{};
    bool isSecondTry = false;
    Answer answer{};

    static bool canRemember() { return true; }
};

/// And what there is but once beside it.
struct Server {
    // Kept with the world and not in the server, so that worlds branching from one another do not
    // share it.
    practice::Memory memory;
    std::string figures;  // of the last push that it has taken
    TimeStamp now = 0;
    LocalState his;  // the ledger: what he has who does everything on one device
};

struct Side {
    using Device = real::Device;
    using Server = real::Server;
    using Request = real::Request;
};
using World = devices::World<Side>;

/// What he does, what goes wrong, and what must be true at the end.
struct Trial {
    const char* what;
    // The world to start from: it brings the count of devices and how many deeds, troubles, half
    // hours and mishaps are allowed.
    World budget{};
    void (*begin)(LocalState&);
    /// False where it cannot be done now.
    bool (*gain)(Device&, Server&);
    // Called by book() when the gain is not above zero.
    bool (*spend)(Device&, Server&);
    /// All that tells two states apart.
    std::string (*figures)(const LocalState&);
    bool (*isRight)(const LocalState& has, const LocalState& his);
    Event::Kind mishap = Event::forget;
    bool isCopied = false;  // the second device was restored from the first, and has its name
};
// Not owned: the Trial given to beginning() must live as long as any world is worked on. It is
// read without a check for null.
inline const Trial* trial = nullptr;

// Device 0 is "A" and device 1 is "B". With isCopied they share one name, so the server cannot
// tell their pushes apart.
inline std::string nameOf(int who) {
    return trial->isCopied ? "copied" : std::string(1, static_cast<char>('A' + who));
}

// ---- The server ----

inline Value ask(Server& server, std::string_view name, const Value& body) {
    static const std::vector<practice::Feature> features{practice::session(), practice::progress(),
                                                         practice::messages()};
    static practice::State state(platform::Files::privateFolder(), true);
    // From here to the copy back at the end, the shared state stands for this one world.
    state.memory = server.memory;
    const auto callOf = [&](const practice::Feature& feature) {
        return practice::Call(state, feature.name, body, platform::Clock::epochMs() / 1000, false);
    };
    Value answer;
    // A name that no feature knows leaves the answer empty.
    for (const practice::Feature& feature : features) {
        practice::Call call = callOf(feature);
        for (const practice::Request& request : feature.requests)
            if (request.name == name) answer = request.answer(call);
    }
    const bool isTaken = name == "mergeProgress" && answer.flag("status");
    // Hooks run after the request is answered and for each feature that has one, not just for the
    // feature that answered. A refused push reaches none of them.
    for (const practice::Feature& feature : features) {
        practice::Call call = callOf(feature);
        if (name == "auth" && feature.onLogin) feature.onLogin(call, answer);
        if (isTaken && feature.onPush) feature.onPush(call);
    }
    // Must come before the memory is copied back, or the world would lose the snapshot.
    if (isTaken) state.memory.snapshot = body;
    server.memory = state.memory;
    return answer;
}

inline Answer answer(Server& server, const Request& request) {
    if (request.isLogin) {
        const Value login = Value::object({{"device", nameOf(request.from)}, {"friends", Value::list()}});
        return {true, ask(server, "auth", login), server.figures};
    }
    Answer answer{true, ask(server, "mergeProgress", request.body)};
    // A refused push leaves the figures of the last one taken.
    if (answer.body.flag("status")) server.figures = request.figures;
    return answer;
}

// ---- A device ----

inline void save(Device& device) {
    // With a full disk the old copy stays and nobody is told, so a later start() falls back to it.
    if (!device.diskIsFull) device.disk = device.state;
}

inline void push(World& world, int who) {
    Device& device = world[who];
    static const auto unconfirmed = platform::make<game::ProgressBuffer>();
    Value snapshot = game::snapshotOf(device.state, *unconfirmed, "1000");
    // Notes the push in the state and gives its number. Saving comes after that and before the
    // request is queued, so a restart finds the push noted, unless the disk is full.
    const TimeStamp number = notePush(device.state, platform::Clock::epochMs());
    save(device);
    device.isTold = true;
    device.waiting.add({.from = who,
                        .body = snapshot.set("device", device.state.deviceId).set("number", number),
                        .number = number,
                        .figures = trial->figures(device.state)});
}

inline void hearOfPush(Device& device, const Request& push, const Answer& answer) {
    if (!answer.body.flag("status")) {
        // Refused: the push stays unconfirmed, and with both flags down the device no longer
        // counts as merged or told.
        device.hasMerged = device.isTold = false;
        return;
    }
    confirmPush(device.state, push.number);
    // Drops just the messages that this push carried. If it carried "a" and "b" was taken since,
    // "b" stays for the next push.
    std::erase_if(device.state.takenMessages, [&](const std::string& message) {
        return game::contains(push.body["takenMessages"].items(), Value(message));
    });
    save(device);
}

inline void merge(Device& device, const Answer& answer) {
    static const auto unconfirmed = platform::make<game::ProgressBuffer>();
    const Value told = mergeLogin(answer.body, device.state, *unconfirmed, platform::Clock::epochMs());
    device.hasLetter = told["messages"]["accept_life"].size() > 0;
    device.hasMerged = true;
    save(device);
}

inline void start(Device& device, int who) {
    // Requests, answer and flags fall back to their defaults, as after a real restart; a full disk
    // stays full. The new device is built in full before it overwrites the one it reads from.
    device = {.state = device.disk, .disk = device.disk, .diskIsFull = device.diskIsFull};
    device.state.login = {};
    devices::logIn(device, who);
}

// ---- What happens beside ----

inline void enter(const World& world) { platform::Clock::setEpochMs(world.server.now); }
inline void playBetter(const Device&) {}

// Just the sign of `gained` counts: 1 and 5 both call the trial's gain. The device is saved even
// if the deed could not be done, and the result tells which it was.
inline bool book(World& world, int who, int gained) {
    const auto deed = gained > 0 ? trial->gain : trial->spend;
    const bool isDone = deed(world[who], world.server);
    save(world[who]);
    return isDone;
}

/// No request lives that long: none may be under way, and what is late is lost.
inline bool letPass(World& world) {
    constexpr TimeStamp halfAnHour = 1800'000;
    if (std::ranges::any_of(world.all, [](const Device& device) { return !device.waiting.isEmpty(); }))
        return false;
    world.late = {};
    // The clock has to follow at once, before the ledger catches up to the same moment.
    world.server.now += halfAnHour;
    enter(world);
    world.server.his.catchUp(world.server.now);
    return true;
}

inline bool mishap(World& world, Event event) {
    if (event.kind != trial->mishap) return false;
    // Filling succeeds once; a disk that is full already gives false.
    if (event.kind == Event::fill) return !std::exchange(world[event.who].diskIsFull, true);
    world.server.memory = {};
    world.server.figures.clear();
    // The server's loss concerns no single device, so it counts for device 0 alone and not once
    // more for each of the others.
    return event.who == 0;
}

// ---- What must be true ----

inline bool agrees(const World& world, const World& last) {
    // Two tests: each device must be right by the ledger, and must show the same figures as the
    // first device of `last`.
    return std::all_of(last.all.begin(), last.all.begin() + last.count, [&](const Device& device) {
        return trial->isRight(device.state, world.server.his) &&
               trial->figures(device.state) == trial->figures(last[0].state);
    });
}
inline bool goesBack(const World&, const World&) { return false; }

inline std::string figuresOf(const World& world) {
    std::string text;
    for (int who = 0; who < world.count; ++who) text += trial->figures(world[who].state) + ", ";
    return text + "server " + world.server.figures + "; right is " + trial->figures(world.server.his);
}

// ---- Worlds that differ only in names are one ----

inline const World& normal(const World& world) { return world; }

class Digest {
public:
    // The bar keeps neighbours apart: "1" and "23" give 1|23|, while "12" and "3" give 12|3|.
    void add(std::string_view text) { text_.append(text).push_back('|'); }
    void add(std::int64_t figure) { add(std::to_string(figure)); }
    /// Of a login: it stands for when it was first met.
    void addName(const Value& name) {
        // The place in the list stands for the name: the first login met gives 0, the next new one
        // 1, and the first again 0. The place is written before push_back(), which may invalidate
        // `known`.
        const auto known = std::ranges::find(names_, name);
        add(known - names_.begin());
        if (known == names_.end()) names_.push_back(name);
    }
    void add(const Request& request) {
        // Logins are shifted by `most`, so that a login from device 1 cannot be taken for a push
        // from any device.
        add(request.from + (request.isLogin ? devices::most : 0));
        add(request.figures);
        addName(request.body["login"]);
    }
    const std::string& text() const { return text_; }

private:
    std::string text_;
    std::vector<Value> names_;
};

/// Only their order counts.
inline void addNumbers(const World& world, int who, Digest& digest) {
    std::vector<TimeStamp> numbers{
        static_cast<TimeStamp>(world.server.memory.features["progress"]["pushes"].number(nameOf(who)))};
    for (const LocalState::Push& push : world[who].state.pushes) numbers.push_back(push.number);
    for (const Request& request : world[who].waiting) numbers.push_back(request.number);
    for (const Request& request : world.late)
        if (request.from == who) numbers.push_back(request.number);
    // Each number is replaced by its place in the sorted copy, equal ones sharing a place: 500,
    // 900, 500 become 0, 2, 0. Worlds that differ just in when they pushed thus get the same text.
    std::vector<TimeStamp> order = numbers;
    std::ranges::sort(order);
    for (const TimeStamp number : numbers)
        digest.add(std::ranges::lower_bound(order, number) - order.begin());
}

// Worlds with the same text count as one, so whatever can change what happens later must be
// written here, new fields included. Logins go in by addName() and push numbers by addNumbers(),
// as their actual values do not matter.
inline devices::Mark markOf(const World& world) {
    Digest digest;
    const Value& kept = world.server.memory.features;
    for (const int budget : {world.deeds, world.troubles, world.halfHours, world.mishaps}) digest.add(budget);
    digest.add(world.server.figures);
    digest.add(trial->figures(world.server.his));
    digest.addName(kept["session"]["login"]);
    digest.add(kept["session"].text("device"));
    digest.add(toJson(kept["messages"]["letters"]));
    for (int who = 0; who < world.count; ++who) {
        const Device& device = world[who];
        addNumbers(world, who, digest);
        for (const LocalState::Push& push : device.state.pushes) digest.add(toJson(toValue(push)["goods"]));
        // The disk counts too: two devices alike in memory part ways after a restart if their
        // disks differ.
        for (const LocalState* state : {&device.state, &device.disk}) {
            digest.add(trial->figures(*state));
            digest.add(platform::toJson(game::toValue(state->takenMessages)));
        }
        digest.addName(device.state.login);
        digest.add(device.answer.figures);
        digest.addName(device.answer.body["login"]);
        for (const bool flag : {device.diskIsFull, device.hasLetter, device.hasMerged, device.isTold,
                                device.isSecondTry, device.answer.isThere, device.answer.body.flag("status")})
            digest.add(flag);
        for (const Request& request : device.waiting) digest.add(request);
    }
    for (const Request& request : world.late) digest.add(request);
    return devices::markOfBytes(digest.text());
}

/// All have logged in, one after the other, and know everything.
inline World beginning(const Trial& its, const Value& rules) {
    // Comes before all else, since nameOf() and the functions called below read it.
    trial = &its;
    World world = its.budget;
    world.server.now = 1'773'144'000'000;
    enter(world);
    LocalState& state = world.server.his;
    state.cms = rules;
    state.begin(world.server.now);
    state.isFBRewardRecived = true;
    its.begin(state);
    const Value letter = Value::object({{"type", "accept_life"}, {"from", "1002"}, {"due", 0}});
    world.server.memory.features.edit("messages").set("letters", Value::list({letter}));
    // Every device gets the ledger's state on its disk, with nothing but its name changed.
    for (int who = 0; who < world.count; ++who) {
        world[who].disk = state;
        world[who].disk.deviceId = nameOf(who);
    }
    // Two rounds: with two devices the order is 0, 1, 0, 1, so the first comes home again after
    // the second has been there.
    for (int who = 0; who < 2 * world.count; ++who) comeHome(world, who % world.count);
    return world;
}

}  // namespace real
