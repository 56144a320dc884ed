#pragma once

// Tries every order of what can happen between several devices and their server, the shortest first, and
// looks for one after which something is missing or doubled. Of a `World<Side>` it needs, beside what world.h
// needs:
//     normal    the same for all worlds that differ only in names
//     markOf    which stands for a normal world
//     agrees    whether the devices have what the ledger says, once nobody has anything new

#include <bit>
#include <cstring>
#include <numeric>
#include <string>
#include <string_view>
#include <vector>

#include "devices/world.h"

namespace devices {

/// Stands for a world in a hundred and twenty-eight bits.
struct Mark {
    std::uint64_t high = 0, low = 0;
    bool operator==(const Mark&) const = default;
};

inline Mark markOfBytes(std::string_view bytes) {
    Mark mark{0x9E3779B97F4A7C15, 0xC2B2AE3D27D4EB4F};
    for (; !bytes.empty(); bytes.remove_prefix(std::min(bytes.size(), sizeof(std::uint64_t)))) {
        std::uint64_t word = 0;
        std::memcpy(&word, bytes.data(), std::min(bytes.size(), sizeof word));
        mark.high = std::rotl((mark.high ^ word) * 0xFF51AFD7ED558CCD, 31);
        mark.low = std::rotl((mark.low + word) * 0xC4CEB9FE1A85EC53, 29) ^ mark.high;
    }
    mark.low = (mark.low ^ (mark.low >> 32)) * 0xFF51AFD7ED558CCD;
    mark.low ^= mark.low >> 29;
    return mark;
}

/// The worlds that were seen, each with the one that it came from.
class Seen {
public:
    static constexpr std::uint32_t none = 0;

    /// Its number; `none` when it was there already.
    std::uint32_t add(const Mark& mark, std::uint32_t from) {
        if (2 * marks_.size() >= places_.size()) grow();
        std::uint32_t& place = find(mark);
        if (place != none) return none;
        marks_.push_back(mark);
        from_.push_back(from);
        return place = static_cast<std::uint32_t>(marks_.size());
    }
    std::size_t size() const { return marks_.size(); }
    /// Without the first world.
    std::vector<Mark> wayTo(std::uint32_t world) const {
        std::vector<Mark> way;
        for (; from_[world - 1] != none; world = from_[world - 1]) way.push_back(marks_[world - 1]);
        std::ranges::reverse(way);
        return way;
    }

private:
    std::uint32_t& find(const Mark& mark) {
        std::size_t at = mark.low & (places_.size() - 1);
        while (places_[at] != none && marks_[places_[at] - 1] != mark) at = (at + 1) & (places_.size() - 1);
        return places_[at];
    }
    void grow() {
        places_.assign(std::max(places_.size() * 2, std::size_t{1} << 12), none);
        for (std::uint32_t i = 0; i < marks_.size(); ++i) find(marks_[i]) = i + 1;
    }

    std::vector<Mark> marks_;
    std::vector<std::uint32_t> from_, places_;
};

template <class World, class Visit>
void forEachEvent(const World& world, Visit visit) {
    for (int kind = 0; kind < static_cast<int>(Event::names.size()); ++kind) {
        for (int who = 0; who < most; ++who) {
            const Event event{static_cast<Event::Kind>(kind), who};
            if (World next = world; happen(next, event)) visit(next, event);
        }
    }
}

/// The device is started, logs in and pushes, and nothing gets lost.
template <class World>
void comeHome(World& world, int who) {
    start(world[who], who);
    while (!world[who].waiting.isEmpty()) {
        world[who].answer = answer(world.server, world[who].waiting[0]);
        hear(world, who);
    }
}

/// In whichever order they come home, and however often.
template <class World>
bool isRight(const World& world) {
    std::array<int, most> order{0, 1, 2};
    do {
        World last = world;
        last.late = {};
        for (int i = 0; i < 2 * last.count; ++i)
            comeHome(last, order[static_cast<std::size_t>(i % last.count)]);
        if (!agrees(world, last)) return false;
    } while (std::next_permutation(order.begin(), order.begin() + world.count));
    return true;
}

struct Found {
    std::vector<Event> way;  // to a fault, and none is shorter; empty: there is no fault
    std::size_t worlds = 0;  // that were tried
};

template <class World>
Found searchFault(const World& first) {
    Seen seen;
    std::vector<std::pair<World, std::uint32_t>> now, next;
    std::uint32_t fault = Seen::none;
    now.emplace_back(normal(first), seen.add(markOf(normal(first)), Seen::none));
    for (; !now.empty() && !fault; std::swap(now, next), next.clear()) {
        for (const auto& [world, number] : now) {
            forEachEvent(world, [&](const World& reached, Event) {
                if (fault) return;
                World one = normal(reached);
                const std::uint32_t its = seen.add(markOf(one), number);
                if (its == Seen::none) return;
                if (!isRight(one) || goesBack(world, reached)) fault = its;
                next.emplace_back(std::move(one), its);
            });
        }
    }
    if (!fault) return {{}, seen.size()};

    // Once more from the beginning, so that each device keeps its name.
    Found found{{}, seen.size()};
    World world = first;
    for (const Mark& mark : seen.wayTo(fault)) {
        bool isFound = false;
        forEachEvent(world, [&](const World& reached, Event event) {
            if (isFound || markOf(normal(reached)) != mark) return;
            isFound = true;
            found.way.push_back(event);
            world = reached;
        });
    }
    return found;
}

/// The way in words, a line an event, with what `figuresOf` says after each.
template <class World>
std::string told(World world, const std::vector<Event>& way) {
    std::string text;
    for (const Event event : way) {
        happen(world, event);
        const bool isOfADevice = event.kind != Event::lateArrives;
        text += "\n  " + std::string(1, isOfADevice ? static_cast<char>('A' + event.who) : 'a') + ' ' +
                Event::names[static_cast<std::size_t>(event.kind)] + ": " + figuresOf(world);
    }
    return text;
}

}  // namespace devices
