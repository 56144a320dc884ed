/*
 * Keeps count of paid goods that have not yet landed. Each new object records its counts and
 * enters a weak list, flyFrom() announces it, land() lowers the counts, and awaitedIf() sums what
 * is left over the objects still alive.
 */
#include "game/views/prizes.h"

#include "game/views/mediators.h"

namespace game {

using platform::Point;
using platform::Ref;

namespace {

std::vector<platform::Weak<Prizes>>& allPrizes() {
    static std::vector<platform::Weak<Prizes>> all;
    return all;
}

std::vector<Ref<Prizes>>& travellers() {
    static std::vector<Ref<Prizes>> all;
    return all;
}

}  // namespace

Prizes::Prizes(Products goods) : goods_(std::move(goods)) {
    for (const auto& good : goods_) onTheWay_.push_back(good->count());
    // The list holds weak references, so entries whose object has gone are swept out here.
    std::erase_if(allPrizes(), [](const auto& other) { return !other.get(); });
    allPrizes().emplace_back(this);
}

void Prizes::flyFrom(std::vector<Point> places) {
    places_ = std::move(places);
    if (!goods_.empty() && !places_.empty()) send(TAKEN, Ref<Prizes>(this));
}

void Prizes::flyOnArrival(Point place) {
    places_ = {place};
    travellers().emplace_back(this);
}

void Prizes::letTravellersFly() {
    // The list is emptied before the first one flies, so a prize added meanwhile waits for the
    // next call.
    for (const Ref<Prizes>& prizes : std::exchange(travellers(), {})) prizes->flyFrom(prizes->places_);
}

void Prizes::land(std::size_t good, int count) {
    onTheWay_[good] -= count;
    send(COUNTED);
}

int Prizes::awaitedIf(bool (*counts)(const IProduct&)) {
    int sum = 0;
    for (const auto& each : allPrizes()) {
        const Ref<Prizes> prizes = each.lock();
        for (std::size_t i = 0; prizes && i < prizes->goods_.size(); ++i)
            if (counts(*prizes->goods_[i])) sum += prizes->onTheWay_[i];
    }
    return sum;
}

platform::Switch& Prizes::beingDrawn() {
    static platform::Switch drawn;
    return drawn;
}

}  // namespace game
