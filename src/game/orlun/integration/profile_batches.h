#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

#include "game/orlun/integration/basic_data.h"
#include "game/orlun/integration/social_events.h"

namespace game {

/// Networks take only so many profiles at a time, only so often, and only with one list of fields. This keeps
/// who waits for what, and cuts what the cache lacks into such batches.
class ProfileBatches {
public:
    struct Batch {
        SocialIds uids;
        int mask = 0;
    };
    struct ProfilesRequest {
        SocialIds uids;
        int mask = 0;
        platform::Callback<const SocialEvent&> callback;
    };

    ProfileBatches(Cache& cache, const BasicData& limits) : cache_(cache), limits_(limits) {}

    /// True when the page need not be asked for any of it.
    bool add(ProfilesRequest request, bool useCache);
    /// The next batch waits a moment for further requests.
    void collect();
    /// The batch that may leave now.
    std::optional<Batch> nextBatch();
    /// The page's answer to a batch.
    void read(const platform::Value& profiles);
    /// Takes out the requests of which every field is known.
    std::vector<ProfilesRequest> takeComplete();

private:
    struct ProfileRequestData {
        std::string uid;
        int mask;
    };
    bool enqueue(const SocialProfile& profile, int mask);

    Cache& cache_;
    const BasicData& limits_;
    std::deque<ProfileRequestData> usersRequestQueue_;
    std::vector<ProfilesRequest> profileRequests_;
    std::int64_t lastUserRequest_ = 0;
};

}  // namespace game
