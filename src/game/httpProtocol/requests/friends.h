#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/httpProtocol/request.h"

namespace game {

/// Tells the server whom an invitation has reached.
struct RequestInvite final : HTTPRequestBase {
    static constexpr std::string_view NAME = "invite";
    RequestInvite() : HTTPRequestBase(NAME) {}

    static platform::Value prepareRequestData(std::string_view id, const std::vector<std::string>& users);
    platform::Value packing(const platform::Value& data) const override { return data; }
    platform::Value response(const platform::Value&) override { return platform::Value::object(); }
};

/// The friends' results on the levels of an episode.
class RequestEpisodeLeaderBoard : public KeyedRequest {
public:
    static constexpr std::string_view NAME = "leaderBoard";
    RequestEpisodeLeaderBoard() : RequestEpisodeLeaderBoard(NAME) {}

    static platform::Value prepareRequestData(std::string_view episodeAlias, int stars);
    platform::Value response(const platform::Value& answer) override;

protected:
    explicit RequestEpisodeLeaderBoard(std::string_view name) : KeyedRequest(name, {"alias", "stars"}) {}
};

struct RequestMoonLeaderBoard final : RequestEpisodeLeaderBoard {
    static constexpr std::string_view NAME = "moonLeaderBoard";
    RequestMoonLeaderBoard() : RequestEpisodeLeaderBoard(NAME) {}
};

/// The prize of the viral quest. Its rule pays at every call: the sender sees to it that there is only one.
struct RequestViralQuestDone final : KeyedRequest {
    static constexpr std::string_view NAME = "viralquestdone";
    RequestViralQuestDone() : KeyedRequest(NAME) {}

    platform::Value response(const platform::Value& answer) override;
};

class RequestViralQuestDoneOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

struct RequestViralPostDone final : KeyedRequest {
    static constexpr std::string_view NAME = "viralpostdone";
    RequestViralPostDone() : KeyedRequest(NAME) {}

    platform::Value response(const platform::Value& answer) override;
};

}  // namespace game
