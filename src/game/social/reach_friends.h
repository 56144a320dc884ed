#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/friends/friends.h"

// What screens do with the social network, whichever way leads to it. All of it goes on when the screen that
// has begun it is gone.

namespace game {

/// What is shared; it names the page that the post links to.
struct PostReason {
    static constexpr std::string_view DAILY_BONUS = "dailyBonus";
    static constexpr std::string_view LEVEL_COMPLETE = "levelComplete";
    static constexpr std::string_view EPISODE_COMPLETE = "episodeComplete";
    static constexpr std::string_view DAILY_QUEST = "dailyQuest";
    static constexpr std::string_view VIRAL_QUEST_TASK = "viralQuestTask";
};

/// Offers the player a post with these words; "postToWallComplete" follows when he has made it. `pagePicture`
/// names one of a hosting page's pictures ("postIcon_daily"); a device shows none.
void sharePost(const std::string& message, std::string_view reason, std::string_view pagePicture = {});

/// Gets the ids of those whom a request has reached. It is always called, if need be before the call returns.
using OnReached = platform::Callback<const std::vector<std::string>&>;

/// The network's request to each friend, then the game's message of this `SendType` to those whom it has
/// reached. For `SendType::INVITE` they are marked as invited instead.
void sendToFriends(const std::string& message, std::string_view sendType, FriendList friends,
                   OnReached onReached = {});
void sendLife(FriendList friends, OnReached onReached = {});
void inviteFriend(FriendData& one, OnReached onReached = {});
/// The network's own dialog for friends who do not play. A device lets the player choose there.
void inviteByDialog(std::vector<std::string> ids = {});

/// The words of a sent life.
std::string lifeGreeting();

// ---- For the commands of both networks ----

constexpr std::size_t mostInvitedAtOnce = 50;
constexpr std::string_view nothingToSend = "Сообщение не должно быть пустым";

/// Tells the analytics and the quests of a round of requests. A dialog counts also when it was cancelled.
void countRequests(const std::string& sendType, std::size_t dialogs);
/// The network has named them after the start had gone on without it: the screens hear of them now, the
/// server with the next login.
void addLateFriends(const std::vector<FriendInfoVO>& friends);
/// Tells the game's server whom an invitation has reached.
void reportInvited(const std::vector<std::string>& ids);

}  // namespace game
