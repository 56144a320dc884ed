#pragma once

// What several devices of one player and their server do, and what they remember: the rules of
// docs/devices.md, each of which can be left out. A feather stands for all that is counted.

#include <algorithm>
#include <array>
#include <cstdint>

#include "devices/world.h"

namespace model {

using devices::Few;
using devices::Figure;

struct Rules {
    bool writesDown = true;        // a push is on its device's disk before it leaves
    bool remembersRefused = true;  // a refused push is not forgotten: its first try may have arrived
    bool keepsOrder = true;        // the server refuses a push that a newer one has overtaken
    bool namesLogin = true;        // … and one that does not follow the last login
    bool refuses = true;           // without this it takes whatever comes
    bool namesNumbers = true;      // a login answer tells the device's last push that has arrived
};
inline Rules rules;

constexpr int unnamed = -1;

/// A push as its device remembers it: with how many feathers it has left.
struct Push {
    Figure number = 0, feathers = 0;
};

struct Request {
    Figure from = 0;
    bool isLogin = false;
    Figure number = 0, feathers = 0, record = 0;  // of a push
    Figure login = 0;                             // which it follows
    bool hasNewNumber = false;                    // its sender's note

    auto operator<=>(const Request&) const = default;
};

struct Answer {
    bool isThere = false;
    bool isYes = false;                                      // to a push
    Figure number = 0, feathers = 0, record = 0, login = 0;  // to a login
};

struct Device {
    // On its disk
    Figure feathers = 0;
    Figure record = 0;      // the best result of a level
    Figure newRecord = 0;   // the same, until the server has confirmed it
    Few<Push, 6> pushes{};  // the last that arrived, and those in doubt
    // Gone with the next start
    bool hasMerged = false;     // a login answer: before that it pushes nothing
    bool isTold = false;        // nothing has changed since the last push left
    Figure login = 0;           // the one that it has merged
    Few<Request, 3> waiting{};  // one after the other: the first is under way
    bool isSecondTry = false;
    Answer answer{};  // is on its way back

    bool canRemember() const { return !pushes.isFull(); }
};

struct Server {
    Figure feathers = 0, record = 0;
    std::array<Figure, devices::most> numbers{};  // of each device's last push
    Figure newest = 0;                            // the device that has logged in last
    Figure login = 0;                             // the name of that login
    Figure number = 0;                            // of the last push since
};

struct Side {
    using Device = model::Device;
    using Server = model::Server;
    using Request = model::Request;
};

// ---- The server ----

inline Answer answerLogin(Server& server, int device) {
    server.newest = device;
    server.login = server.login + 1;
    server.number = 0;
    return {.isThere = true,
            .number = rules.namesNumbers ? server.numbers[static_cast<std::size_t>(device)] : Figure(unnamed),
            .feathers = server.feathers,
            .record = server.record,
            .login = rules.namesLogin ? server.login : Figure()};
}

inline Answer answerPush(Server& server, const Request& push) {
    const bool isOutdated = rules.namesLogin ? push.login != server.login : push.from != server.newest;
    const bool isOvertaken = rules.keepsOrder && push.number < server.number;
    if (rules.refuses && (isOutdated || isOvertaken)) return {.isThere = true};
    server.feathers = push.feathers;
    server.record = std::max(server.record, push.record);
    server.numbers[static_cast<std::size_t>(push.from)] = server.number = push.number;
    return {.isThere = true, .isYes = true};
}

inline Answer answer(Server& server, const Request& request) {
    return request.isLogin ? answerLogin(server, request.from) : answerPush(server, request);
}

// ---- A device ----

inline void forget(Device& device, Figure number) {
    for (int i = device.pushes.count - 1; i >= 0; --i)
        if (device.pushes[i].number == number) device.pushes.remove(i);
}

/// `newNumber` is the time, and so higher than any that this device has used.
inline void push(Device& device, int name, Figure newNumber) {
    const bool isSame = device.pushes.last().number > 0 && device.pushes.last().feathers == device.feathers;
    if (!isSame) device.pushes.add({newNumber, device.feathers});
    device.isTold = true;
    device.waiting.add({.from = name,
                        .number = device.pushes.last().number,
                        .feathers = device.feathers,
                        .record = device.newRecord,
                        .login = device.login,
                        .hasNewNumber = !isSame});
}

inline void hearOfPush(Device& device, const Request& push, const Answer& answer) {
    if (answer.isYes) {
        while (device.pushes.count > 1 && device.pushes[0].number != push.number) device.pushes.remove(0);
        if (device.newRecord == push.record) device.newRecord = 0;
        return;
    }
    // Where no login will tell whether its first try has arrived, it has not.
    if (push.hasNewNumber && (!rules.remembersRefused || device.login == 0)) forget(device, push.number);
    device.hasMerged = device.isTold = false;
}

/// How many of the feathers here are among the server's. False when nobody can tell.
inline bool findHeard(const Device& device, int number, Figure& heard) {
    if (number == unnamed) return heard = device.pushes[0].feathers, device.pushes.count == 1;
    for (const Push& push : device.pushes)
        if (push.number == number) return heard = push.feathers, true;
    heard = device.feathers;
    return number > device.pushes.last().number;  // this device is an older copy of the one that has pushed
}

inline void merge(Device& device, const Answer& login) {
    if (Figure heard; findHeard(device, login.number, heard))
        device.feathers = login.feathers + device.feathers - heard;
    device.pushes = {};
    device.pushes.add({std::max(login.number, Figure()), login.feathers});
    if (login.record > 0) {
        device.record = std::max(login.record, device.newRecord);
    } else {
        device.newRecord = device.record;
    }
    device.login = login.login;
    device.hasMerged = true;
}

/// What was on its disk is all that is left of it.
inline void start(Device& device, int name) {
    // Whatever changes after it has left is saved, and it with that.
    const bool isNoted = rules.writesDown || !device.isTold || device.waiting.isEmpty();
    if (!isNoted && device.waiting.last().hasNewNumber) forget(device, device.waiting.last().number);
    device = {.feathers = device.feathers,
              .record = device.record,
              .newRecord = device.newRecord,
              .pushes = device.pushes};
    devices::logIn(device, name);
}

}  // namespace model
