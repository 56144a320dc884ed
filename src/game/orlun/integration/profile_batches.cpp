/*
 * Gathers profile requests, queues the fields that the cache lacks, and cuts the queue into
 * batches of one mask. A request passes through add, nextBatch, read and takeComplete; it is
 * finished when the cache has its fields, whichever batch brought them.
 */
#include "game/orlun/integration/profile_batches.h"

#include <algorithm>

#include "platform/core/clock.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::Clock;

namespace {
constexpr int collectMs = 50;
}

bool ProfileBatches::add(ProfilesRequest request, bool useCache) {
    bool ready = true;
    for (const auto& profile : cache_.getProfiles(request.uids)) {
        // Without the cache the full mask is queued, whatever is already known.
        if (!useCache) usersRequestQueue_.push_back({profile->uid, request.mask});
        if (!useCache || enqueue(*profile, request.mask)) ready = false;
    }
    profileRequests_.push_back(std::move(request));
    // Equal masks must be neighbours, because nextBatch takes only a run from the front.
    std::ranges::stable_sort(usersRequestQueue_, {}, &ProfileRequestData::mask);
    return ready;
}

/// False when the record can be used as it is.
bool ProfileBatches::enqueue(const SocialProfile& profile, int mask) {
    const int missing = profile.missing(mask);
    const auto queued = std::ranges::find(usersRequestQueue_, profile.uid, &ProfileRequestData::uid);
    if (queued != usersRequestQueue_.end()) {
        // One entry per player is enough here: the missing fields join its mask.
        queued->mask |= missing;
    } else if (missing != 0) {
        usersRequestQueue_.push_back({profile.uid, missing});
    } else if (profile.requested > 0) {
        usersRequestQueue_.push_back({profile.uid, profile.mask()});
    } else {
        return false;
    }
    return true;
}

void ProfileBatches::collect() {
    // With a delay of 500 the last request is set to at least 450 ms ago, so the batch waits 50 ms
    // more. The maximum keeps a longer wait that is already running.
    lastUserRequest_ = std::max(lastUserRequest_, Clock::now() - limits_.PROFILE_REQUESTS_DELAY + collectMs);
}

std::optional<ProfileBatches::Batch> ProfileBatches::nextBatch() {
    if (usersRequestQueue_.empty() || Clock::now() - lastUserRequest_ < limits_.PROFILE_REQUESTS_DELAY)
        return {};
    lastUserRequest_ = Clock::now();
    Batch batch{{}, usersRequestQueue_.front().mask};
    do {
        batch.uids.push_back(std::move(usersRequestQueue_.front().uid));
        usersRequestQueue_.pop_front();
        // Counts the answers still to come; read takes one off again.
        ++cache_.profile(batch.uids.back()).requested;
    } while (!usersRequestQueue_.empty() && usersRequestQueue_.front().mask == batch.mask &&
             std::ssize(batch.uids) != limits_.PROFILE_REQUESTS_COUNT);
    return batch;
}

void ProfileBatches::read(const platform::Value& profiles) {
    for (const platform::Value& object : profiles.items()) {
        if (!object["uid"].isSet()) continue;
        SocialProfile& profile = cache_.profile(tarvex::toText(object["uid"]));
        profile.read(object);
        profile.requested = std::max(profile.requested - 1, 0);
    }
}

std::vector<ProfileBatches::ProfilesRequest> ProfileBatches::takeComplete() {
    std::vector<ProfilesRequest> complete;
    // The list is emptied first, and requests that still lack fields are put back.
    for (ProfilesRequest& request : std::exchange(profileRequests_, {})) {
        const bool known = std::ranges::none_of(request.uids, [&](const std::string& uid) {
            return cache_.profile(uid).missing(request.mask) != 0;
        });
        (known ? complete : profileRequests_).push_back(std::move(request));
    }
    return complete;
}

}  // namespace game
