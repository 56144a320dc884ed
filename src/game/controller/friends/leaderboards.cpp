#include "game/controller/friends/leaderboards.h"

#include "game/callers.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/httpProtocol/requests/friends.h"
#include "game/services/fb_connect_manager.h"

namespace game {

namespace {

constexpr int patienceMs = 2000;

}  // namespace

void LeaderBoardCommand::request(const platform::Class& board, std::string_view name, platform::Value data,
                                 platform::Ref<tarvex::Progress> progress) {
    progress_ = std::move(progress);
    const platform::Callback<> goOn{this, &LeaderBoardCommand::letCallerGoOn};
    platform::Timers::after(patienceMs, goOn);
    const bool serverKnowsHim = FBConnectManager::isFBConnected() && hasSessionKey();
    ask(board, name,
        {.data = std::move(data), .server = serverKnowsHim, .onAnswer = goOn, .onFailure = goOn});
}

void LeaderBoardCommand::letCallerGoOn() {
    endHandle(progress_);
    complete();
}

void RequestEpisodeFriendsCommand::execute(const platform::Notification& notification) {
    const auto& asked = bodyOf<RequestEpisodeFriendsVO>(
        notification,
        "Телом оповещения RequestEpisodeFriendsCommand должен быть объект RequestEpisodeFriendsVO.");
    const EpisodeData* episode = world().getEpisodeByAlias(asked.episodeAlias);
    const int stars = asked.stars == 0 && episode ? episode->starsCount() : asked.stars;
    request(platform::classOf<RequestEpisodeLeaderBoard>(), RequestEpisodeLeaderBoard::NAME,
            RequestEpisodeLeaderBoard::prepareRequestData(asked.episodeAlias, stars), asked.progress);
}

void RequestMoonFriendsCommand::execute(const platform::Notification& notification) {
    request(platform::classOf<RequestMoonLeaderBoard>(), RequestMoonLeaderBoard::NAME, nullptr,
            notification.body<tarvex::Progress>());
}

}  // namespace game
