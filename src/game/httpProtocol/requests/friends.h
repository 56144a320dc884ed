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
class RequestEpisodeLeaderBoard : public HTTPRequestBase {
public:
    static constexpr std::string_view NAME = "leaderBoard";
    RequestEpisodeLeaderBoard() : HTTPRequestBase(NAME) {}

    static platform::Value prepareRequestData(std::string_view episodeAlias, int stars);
    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;

protected:
    explicit RequestEpisodeLeaderBoard(std::string_view name) : HTTPRequestBase(name) {}
};

struct RequestMoonLeaderBoard final : RequestEpisodeLeaderBoard {
    static constexpr std::string_view NAME = "moonLeaderBoard";
    RequestMoonLeaderBoard() : RequestEpisodeLeaderBoard(NAME) {}
};

/// The prize of the viral quest. Its rule pays at every call: the sender sees to it that there is only one.
struct RequestViralQuestDone final : HTTPRequestBase {
    static constexpr std::string_view NAME = "viralquestdone";
    RequestViralQuestDone() : HTTPRequestBase(NAME) {}

    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;
};

class RequestViralQuestDoneOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

struct RequestViralPostDone final : HTTPRequestBase {
    static constexpr std::string_view NAME = "viralpostdone";
    RequestViralPostDone() : HTTPRequestBase(NAME) {}

    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;
};

}  // namespace game
