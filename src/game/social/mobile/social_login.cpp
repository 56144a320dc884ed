#include "game/social/mobile/social_login.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "game/callers.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/friends/friends.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"
#include "game/social/mobile/social_dialogs.h"
#include "game/social/mobile/social_lookups.h"
#include "game/social/page_picture.h"
#include "game/social/social_commands.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Notification;
using platform::SocialReply;
using platform::Value;
using tarvex::log;

namespace {

/// Of more than the limit; the other places are for friends who could be invited.
constexpr std::size_t mostPlayingFriends = 90;

/// "03/15/1990". Many tell only the day and the month, which is no date.
void readBirthday(const std::string& text, SocialDetails& details) {
    using namespace std::chrono;
    int m = 0, d = 0, y = 0;
    if (std::sscanf(text.c_str(), "%2d/%2d/%4d", &m, &d, &y) != 3) return;
    const year_month_day date = year(y) / m / d;
    if (!date.ok()) return;
    details.birth = {y, m - 1, d};
    details.birthDate = duration<double, std::milli>(sys_days(date).time_since_epoch()).count();
}

Value playerOfGraph(const Value& profile) {
    const FriendInfoVO person = friendOfGraph(profile);
    const auto player = platform::make<PlayerInfoProxy>();
    static_cast<SocialDetails&>(*player) = person;
    player->uid = person.id;
    player->namePlayer = person.nameF;
    player->religion = profile.text("religion");
    if (player->sex != SocialGender::MALE) player->sex = SocialGender::FEMALE;
    readBirthday(profile.text("birthday"), *player);
    return player->data();
}

/// The graph names the next page by its whole address; empty when there is none.
std::string nextPage(const Value& page) {
    constexpr std::string_view edge = "friends";
    const std::string link = page["paging"].text("next");
    const std::size_t found = link.find(edge);
    if (found == link.npos) return {};
    const std::size_t start = found + edge.size();
    return "/me/friends" + link.substr(start, link.find(edge, start) - start);
}

}  // namespace

void InitFBUserDataCommand::execute(const Notification& notification) {
    const auto& start = bodyOf<InitSocialApiVO>(
        notification, "Тело оповещения \"InitFBUserDataCommand\" должно быть экземпляром InitSocialApiVO.");
    progress_ = start.progress;
    control().reg<FBWallPostCommand>(SocialCommands::POST_TO_WALL);
    control().reg<FBSendNotificationCommand>(SocialCommands::SEND_NOTIFICATION);
    control().reg<FBCheckGroupsCommand>(SocialCommands::PLAYER_GROUPS_INFO);
    control().reg<FBInviteFriendCommand>(ApiCommands::SEND_INVITE);
    control().reg<ShowPictureCommand>(ApiCommands::SHOW_PICTURE);
    control().reg<HidePictureCommand>(ApiCommands::HIDE_PICTURE);
    control().reg<FBGetOneFriendInfoCommand>(ApiCommands::GET_ONE_FRIEND_INFO);
    FBConnectManager::getMeFacebook({this, &InitFBUserDataCommand::onProfile});
}

void InitFBUserDataCommand::onProfile(const SocialReply& reply) {
    if (!reply || !reply.data["id"].isSet()) {
        log::errorch("errorch", "user profile failed:", reply.error);
        model().get<FriendsProxy>()->listIsIncomplete = true;
        return finish();
    }
    auto& player = *model().get<PlayerProxy>();
    player.updateProfile(playerOfGraph(reply.data));
    send(tarvex::BaseNotifications::BIND_FB_ID, player.id());
    sendAnalytics(TrackEvent::SOCIAL_NETWORK_CONNECT);
    gather(reply.data["friends"]);
}

void InitFBUserDataCommand::onPage(const SocialReply& reply) {
    if (reply) return gather(reply.data);
    log::errorch("errorch", "user friends request failed:", reply.error);
    model().get<FriendsProxy>()->listIsIncomplete = true;
    finish();
}

void InitFBUserDataCommand::gather(const Value& page) {
    const std::size_t before = friends_.size();
    for (const Value& profile : page["data"].items()) {
        FriendInfoVO info = friendOfGraph(profile);
        info.installed = true;  // the network lists no others here
        if (!info.id.empty()) friends_.push_back(std::move(info));
    }
    const std::string next = nextPage(page);
    // An empty page may still name a next one, and so on for ever.
    if (next.empty() || friends_.size() == before || friends_.size() >= FRIENDS_LIMIT) return finish();
    FBConnectManager::customGraphRequest(next, {this, &InitFBUserDataCommand::onPage});
}

void InitFBUserDataCommand::finish() {
    if (friends_.size() > FRIENDS_LIMIT) friends_.resize(mostPlayingFriends);
    std::ranges::reverse(friends_);  // of one who is listed twice, the first entry counts
    model().get<FriendsProxy>()->updateData(friendsBlock(friends_));
    log::infoch(SOCIAL_CHANNEL, "Friends who play: ", friends_.size());
    endHandle(progress_);
    complete();
}

void LoginFBCommand::execute(const Notification&) {
    if (!ConnectionObserver::isOnline()) {
        screens::openNoInternet();
        return complete();
    }
    FBConnectManager::loginFacebook({this, [this](bool connected) {
                                         complete();
                                         if (connected) send(GameNotifications::RELOAD_GAME);
                                     }});
}

void LogoutFBCommand::execute(const Notification&) {
    FBConnectManager::logoutFacebook({this, [this](bool connected) {
                                          complete();
                                          if (!connected) send(GameNotifications::RELOAD_GAME);
                                      }});
}

}  // namespace game
