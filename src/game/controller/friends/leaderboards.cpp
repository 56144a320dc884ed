/*
 * Fetches the friends' results for an episode or for the moon without keeping the caller waiting
 * long. Both commands prepare their data and go through request(), which ends the caller's handle
 * on an answer, a failure or a timeout. After a failure the question is put again later for the
 * screen shown then.
 */
#include "game/controller/friends/leaderboards.h"

#include "game/callers.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/moon/moon_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/requests/friends.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"

namespace game {

namespace {

constexpr int patienceMs = 2000, betweenTriesMs = 30'000;

}  // namespace

void LeaderBoardCommand::request(const platform::Class& board, std::string_view name, platform::Value data,
                                 platform::Ref<tarvex::Progress> progress) {
    progress_ = std::move(progress);
    // The handle ends after two seconds at the latest, while the request itself goes on.
    platform::Timers::after(patienceMs, {this, &LeaderBoardCommand::letCallerGoOn});
    const bool serverKnowsHim = FBConnectManager::isFBConnected() && hasSessionKey();
    // onTold() is called just when the server was really asked, so an answer got without it does
    // not mark the results as loaded.
    const auto onAnswer = [this, serverKnowsHim] {
        if (serverKnowsHim) onTold();
        finish();
    };
    ask(board, name,
        {.data = std::move(data),
         .server = serverKnowsHim,
         .onAnswer = {this, onAnswer},
         .onFailure = {this, &LeaderBoardCommand::onLost}});
}

void LeaderBoardCommand::letCallerGoOn() { endHandle(progress_); }

void LeaderBoardCommand::finish() {
    letCallerGoOn();
    complete();
}

void LeaderBoardCommand::onLost() {
    letCallerGoOn();
    // With a retry already noted, a further failure simply completes instead of starting a second
    // wait.
    if (triesAgain_) return complete();
    triesAgain_ = this;
    const auto askAgain = [this] {
        // This command completes first, and the free function then sends a new request that needs
        // nothing from it.
        complete();
        askForFriendsResults();
    };
    platform::Timers::after(betweenTriesMs, {this, askAgain});
}

void RequestEpisodeFriendsCommand::execute(const platform::Notification& notification) {
    const auto& asked = bodyOf<RequestEpisodeFriendsVO>(
        notification,
        "Телом оповещения RequestEpisodeFriendsCommand должен быть объект RequestEpisodeFriendsVO.");
    const EpisodeData* episode = world().getEpisodeByAlias(asked.episodeAlias);
    // Zero stars stand for the episode's own count. With an unknown alias the 0 is passed on.
    const int stars = asked.stars == 0 && episode ? episode->starsCount() : asked.stars;
    request(platform::classOf<RequestEpisodeLeaderBoard>(), RequestEpisodeLeaderBoard::NAME,
            RequestEpisodeLeaderBoard::prepareRequestData(asked.episodeAlias, stars), asked.progress);
}

void RequestMoonFriendsCommand::execute(const platform::Notification& notification) {
    request(platform::classOf<RequestMoonLeaderBoard>(), RequestMoonLeaderBoard::NAME, nullptr,
            notification.body<tarvex::Progress>());
}

void RequestMoonFriendsCommand::onTold() { model().get<MoonMediatorProxy>()->friendsLoaded = true; }

void askForFriendsResults() {
    // Cleared before asking, and set again by onTold().
    proxy<MoonMediatorProxy>().friendsLoaded = false;
    if (screens::isOnMoon()) return send(GameNotifications::REQUEST_MOON_FRIENDS);
    send(GameNotifications::REQUEST_EPISODE_FRIENDS,
         platform::make<RequestEpisodeFriendsVO>(world().targetEpisode));
}

}  // namespace game
