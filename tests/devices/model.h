#pragma once

// What the search needs of the model: the player's ledger, and which of its worlds are the same.

#include <cstring>
#include <numeric>
#include <type_traits>

#include "devices/rules.h"
#include "devices/search.h"

namespace model {

using devices::Event;
using World = devices::World<Side>;
static_assert(std::has_unique_object_representations_v<World>);

/// The clock is set back whenever it does harm.
inline bool clockIsWrong = false;

// ---- Visiting all figures of a kind ----

template <class Visit>
void forEachRequest(World& world, Visit visit) {
    for (Device& device : world.all) std::ranges::for_each(device.waiting, visit);
    std::ranges::for_each(world.late, visit);
}

template <class Visit>
void forEachNumber(World& world, int who, Visit visit) {
    Device& device = world[who];
    for (Push& push : device.pushes) visit(push.number);
    forEachRequest(world, [&](Request& request) {
        if (request.from == who && !request.isLogin) visit(request.number);
    });
    if (device.answer.isThere && device.waiting[0].isLogin) visit(device.answer.number);
    visit(world.server.numbers[static_cast<std::size_t>(who)]);
    if (world.server.newest == who) visit(world.server.number);
}

template <class Visit>
void forEachLogin(World& world, Visit visit) {
    for (Device& device : world.all) visit(device.login), visit(device.answer.login);
    forEachRequest(world, [&](Request& request) { visit(request.login); });
    visit(world.server.login);
}

// ---- Gaining, pushing ----

/// Feathers are written as what the ledger lacks: 0 is right, wherever it stands. So whatever he gains on one
/// device changes all figures but that device's own.
inline bool book(World& world, int who, int gained) {
    const Figure own = world[who].feathers;
    const auto move = [&](Figure& feathers) { feathers = feathers - gained; };
    for (int i = 0; i < world.count; ++i) {
        move(world[i].feathers);
        for (Push& push : world[i].pushes) move(push.feathers);
        if (world[i].answer.isThere && world[i].waiting[0].isLogin) move(world[i].answer.feathers);
    }
    forEachRequest(world, [&](Request& request) {
        if (!request.isLogin) move(request.feathers);
    });
    move(world.server.feathers);
    world[who].feathers = own;
    return true;
}

inline void playBetter(Device& device) { device.record = device.newRecord = device.record + 1; }

// The model has no clock, and only the troubles of world.h.
inline void enter(const World&) {}
inline bool letPass(const World&) { return false; }
inline bool mishap(const World&, Event) { return false; }

inline void push(World& world, int who) {
    Figure highest;
    const auto see = [&](Figure number) { highest = std::max(highest, number); };
    if (clockIsWrong) {
        for (const Push& push : world[who].pushes) see(push.number);
    } else {
        forEachNumber(world, who, see);
    }
    push(world[who], who, highest + 1);
}

// ---- What must be true ----

inline Figure bestRecord(const World& world) {
    Figure best = world.server.record;
    for (const Device& device : world.all) best = std::max(best, device.record);
    return best;
}

/// `last` is the same world when nobody has anything new.
inline bool agrees(const World& world, const World& last) {
    const Figure record = bestRecord(world);
    return std::all_of(last.all.begin(), last.all.begin() + last.count,
                       [&](const Device& device) { return device.feathers == 0 && device.record == record; });
}

inline bool goesBack(const World& before, const World& after) {
    for (int i = 0; i < before.count; ++i)
        if (after[i].record < before[i].record) return true;
    return false;
}

/// What each has too much or too little.
inline std::string figuresOf(const World& world) {
    std::string text;
    for (int i = 0; i < world.count; ++i) text += std::to_string(world[i].feathers) + ", ";
    return text + "server " + std::to_string(world.server.feathers);
}

// ---- Worlds that differ only in names are one ----

/// 3, 7, 9 become 1, 2, 3. What is 0 or less stays.
template <class ForEach>
void countAnew(ForEach forEach) {
    std::array<int, 128> places{};
    forEach([&](Figure& figure) {
        if (figure > 0) places[static_cast<std::size_t>(figure)] = 1;
    });
    std::partial_sum(places.begin(), places.end(), places.begin());
    forEach([&](Figure& figure) {
        if (figure > 0) figure = places[static_cast<std::size_t>(figure)];
    });
}

inline World renamed(const World& world, const std::array<int, devices::most>& names) {
    World result = world;
    const auto rename = [&](Figure& who) { who = names[static_cast<std::size_t>(who)]; };
    for (std::size_t i = 0; i < devices::most; ++i) {
        const auto name = static_cast<std::size_t>(names[i]);
        result.all[name] = world.all[i];
        result.server.numbers[name] = world.server.numbers[i];
    }
    forEachRequest(result, [&](Request& request) { rename(request.from); });
    rename(result.server.newest);
    if (result.late.isFull() && result.late[1] < result.late[0]) std::swap(result.late[0], result.late[1]);
    return result;
}

inline World normal(World world) {
    for (int who = 0; who < world.count && !clockIsWrong; ++who)
        countAnew([&](auto visit) { forEachNumber(world, who, visit); });
    if (!rules.keepsOrder) world.server.number = 0;
    if (!rules.namesLogin) world.server.login = 0;
    countAnew([&](auto visit) { forEachLogin(world, visit); });

    std::array<int, devices::most> names{0, 1, 2};
    World least = renamed(world, names);
    while (std::next_permutation(names.begin(), names.begin() + world.count)) {
        const World other = renamed(world, names);
        if (std::memcmp(&other, &least, sizeof(World)) < 0) least = other;
    }
    return least;
}

inline devices::Mark markOf(const World& world) {
    return devices::markOfBytes({reinterpret_cast<const char*>(&world), sizeof(World)});
}

/// All have logged in, one after the other, and know everything.
inline World beginning(World world) {
    for (int i = 0; i < world.count; ++i) {
        world[i].pushes.add({1, 0});
        world[i].hasMerged = world[i].isTold = true;
        world[i].login = rules.namesLogin ? i + 1 : 0;
        world.server.numbers[static_cast<std::size_t>(i)] = 1;
    }
    world.server.newest = world.count - 1;
    world.server.login = world.count;
    return world;
}

}  // namespace model
