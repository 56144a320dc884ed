#pragma once

// Several devices of one player, their server, and all that can happen between them: he gains and spends on
// any of them, requests and answers are lost, late, or overtake each other, and games are closed in the midst
// of one. search.h tries every order of that.
//
// What devices and server do is a `Side`: the model of rules.h, or the game's own functions in real_rules.h.

#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>

namespace devices {

constexpr int most = 3, mostLate = 2;

/// A small number: a world of the model is a row of bytes.
struct Figure {
    constexpr Figure(int figure = 0) : byte(static_cast<std::int8_t>(figure)) {}
    constexpr operator int() const { return byte; }
    std::int8_t byte;
};

/// A short list. What it does not use is empty, or equal worlds would differ.
template <class T, int room>
struct Few {
    std::array<T, room> all{};
    Figure count = 0;

    bool isEmpty() const { return count == 0; }
    bool isFull() const { return count == room; }
    T* begin() { return all.data(); }
    T* end() { return all.data() + count; }
    const T* begin() const { return all.data(); }
    const T* end() const { return all.data() + count; }
    T& operator[](int at) { return begin()[at]; }
    const T& operator[](int at) const { return begin()[at]; }
    const T& last() const { return begin()[count - 1]; }
    void add(T one) { begin()[count] = std::move(one), count = count + 1; }
    void remove(int at) {
        std::move(begin() + at + 1, end(), begin() + at);
        count = count - 1;
        *end() = {};
    }
};

struct Event {
    enum Kind {
        gain,
        spend,
        record,  // a better result of a level
        push,
        login,
        arrive,
        hear,
        holdUp,  // or lose: what is late may never arrive
        loseAnswer,
        lateArrives,
        start,
        wake,         // it will push once more
        hearFriends,  // the login has named none to the server: another must follow it
        pass,         // half an hour, for all of them
        forget,       // the server has lost its memory
        fill          // the device's disk takes nothing more
    };
    static constexpr std::array names{"gains",
                                      "spends",
                                      "plays a better result",
                                      "pushes",
                                      "logs in",
                                      "has its request arrive",
                                      "hears the answer",
                                      "gives up a request that is late",
                                      "gives up a request that has arrived",
                                      "late request arrives",
                                      "is closed and started",
                                      "will push once more",
                                      "will log in once more",
                                      "sees half an hour pass",
                                      "is there when the server loses its memory",
                                      "has a full disk"};
    Kind kind = gain;
    int who = 0;  // a device; of a late request its place
};

/// A `Side` names what a device, the server and a request are. What they do are functions in its namespace:
/// `push`, `hearOfPush`, `merge`, `start` and `answer`; `book`, by which he gains or spends, and
/// `playBetter`; `letPass` and `mishap` for what happens to all. `enter` is called before each event.
template <class Side>
struct World {
    using Device = typename Side::Device;
    using Request = typename Side::Request;

    std::array<Device, most> all{};
    typename Side::Server server{};
    Few<Request, mostLate> late{};  // their senders have given up, but they may still arrive
    Figure count = 2;               // of the devices
    // How many may still happen
    Figure deeds = 0, records = 0, troubles = 0, halfHours = 0, mishaps = 0;

    Device& operator[](int device) { return all[static_cast<std::size_t>(device)]; }
    const Device& operator[](int device) const { return all[static_cast<std::size_t>(device)]; }
};

/// The next request is under way.
template <class Device>
auto endRequest(Device& device) {
    auto ended = std::move(device.waiting[0]);
    device.waiting.remove(0);
    device.isSecondTry = false;
    device.answer = {};
    return ended;
}

/// Ten seconds have passed: a push is tried a second time, a login is not.
template <class Device>
void giveUp(Device& device) {
    if (!device.waiting[0].isLogin && !device.isSecondTry) {
        device.isSecondTry = true;
        device.answer = {};
    } else if (!endRequest(device).isLogin) {
        device.isTold = false;
    }
}

template <class Device>
void logIn(Device& device, int name) {
    device.waiting.add({.from = name, .isLogin = true});
}

template <class Side>
void hear(World<Side>& world, int who) {
    auto& device = world[who];
    const auto answer = device.answer;
    const auto request = endRequest(device);
    if (!request.isLogin) return hearOfPush(device, request, answer);
    merge(device, answer);
    push(world, who);
}

/// False where it cannot happen now.
template <class Side>
bool happen(World<Side>& world, Event event) {
    enter(world);
    if (event.kind == Event::lateArrives) {
        if (event.who >= world.late.count) return false;
        answer(world.server, world.late[event.who]);
        world.late.remove(event.who);
        return true;
    }
    if (event.who >= world.count) return false;
    auto& device = world[event.who];
    const auto spend = [](Figure& budget) { return std::exchange(budget, budget - 1) > 0; };
    const auto mayBeLate = [&] {
        if (!world.late.isFull()) world.late.add(device.waiting[0]);
    };
    const bool hasRoom = !device.waiting.isFull() && device.canRemember();
    const bool isUnderWay = !device.waiting.isEmpty() && !device.answer.isThere;
    switch (event.kind) {
        case Event::gain:
        case Event::spend:
            if (!spend(world.deeds)) return false;
            device.isTold = false;
            return book(world, event.who, event.kind == Event::gain ? 1 : -1);
        case Event::record:
            if (!spend(world.records)) return false;
            device.isTold = false;
            playBetter(device);
            return true;
        case Event::push:
            if (!device.hasMerged || device.isTold || !hasRoom) return false;
            push(world, event.who);
            return true;
        case Event::login:
            if (device.hasMerged || !hasRoom) return false;
            if (std::ranges::any_of(device.waiting, [](const auto& request) { return request.isLogin; }))
                return false;
            logIn(device, event.who);
            return true;
        case Event::arrive:
            if (!isUnderWay) return false;
            device.answer = answer(world.server, device.waiting[0]);
            return true;
        case Event::hear:
            if (!device.answer.isThere || !device.canRemember()) return false;
            hear(world, event.who);
            return true;
        case Event::holdUp:
            if (!isUnderWay || !spend(world.troubles)) return false;
            mayBeLate();
            giveUp(device);
            return true;
        case Event::loseAnswer:
            if (!device.answer.isThere || !spend(world.troubles)) return false;
            giveUp(device);
            return true;
        case Event::start:
            if (!spend(world.troubles)) return false;
            if (isUnderWay) mayBeLate();
            start(device, event.who);
            return true;
        case Event::wake:
            if (!device.isTold || !spend(world.troubles)) return false;
            device.isTold = false;
            return true;
        case Event::hearFriends:
            if (!device.hasMerged || !spend(world.troubles)) return false;
            device.hasMerged = false;
            return true;
        case Event::pass:
            return event.who == 0 && spend(world.halfHours) && letPass(world);
        default:
            return spend(world.mishaps) && mishap(world, event);
    }
}

}  // namespace devices
