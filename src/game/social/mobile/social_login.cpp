/*
 * Brings the player's profile and friends from the social network into the game, and handles login
 * and logout. `InitFBUserDataCommand` registers the social commands, asks for the profile, then
 * walks through the pages of friends by way of `gather` and `onPage` until `finish` hands them
 * over. Meanwhile a timer lets the waiting caller go on, so `finish` has to serve both a game that
 * is still starting and one that already runs. `RenewNamesCommand` asks for the names again after
 * a change of language. A successful login or logout reloads the game.
 */
#include "game/social/mobile/social_login.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <utility>

#include "game/callers.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/friends/friends.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"
#include "game/social/mobile/social_dialogs.h"
#include "game/social/mobile/social_lookups.h"
#include "game/social/page_picture.h"
#include "game/social/reach_friends.h"
#include "game/social/social_commands.h"
#include "platform/app/timers.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Notification;
using platform::SocialReply;
using platform::Value;
using tarvex::log;

namespace {

/// Of more than the limit; the other places are for friends who could be invited.
constexpr std::size_t mostPlayingFriends = 90;
// The first is how long the start of the game waits for the network, 10 seconds; the second is the
// pause before the profile is asked for again, 30 seconds.
constexpr double patienceMs = 10'000, betweenTriesMs = 30'000;

/// "03/15/1990". Many tell only the day and the month, which is no date.
void readBirthday(const std::string& text, SocialDetails& details) {
    using namespace std::chrono;
    int m = 0, d = 0, y = 0;
    if (std::sscanf(text.c_str(), "%2d/%2d/%4d", &m, &d, &y) != 3) return;
    const year_month_day date = year(y) / m / d;
    // "02/30/1990" yields three numbers but no day of the calendar. The details are then left as
    // they were.
    if (!date.ok()) return;
    // Months count from 0 here: "03/15/1990" is stored as 1990, 2, 15.
    details.birth = {y, m - 1, d};
    // Milliseconds from the start of 1970 to midnight UTC of that day: "01/02/1970" gives
    // 86,400,000, and earlier years give negative numbers.
    details.birthDate = duration<double, std::milli>(sys_days(date).time_since_epoch()).count();
}

Value playerOfGraph(const Value& profile) {
    const FriendInfoVO person = friendOfGraph(profile);
    const auto player = platform::make<PlayerInfoProxy>();
    // Copies just the part that both types share. The identifier and the name have other field
    // names in the player and follow one by one.
    static_cast<SocialDetails&>(*player) = person;
    player->uid = person.id;
    player->namePlayer = person.nameF;
    player->religion = profile.text("religion");
    // A profile that does not tell the sex also ends up as `FEMALE`, so the player has one of two
    // values.
    if (player->sex != SocialGender::MALE) player->sex = SocialGender::FEMALE;
    readBirthday(profile.text("birthday"), *player);
    return player->data();
}

/// The network may write its members' names in the player's language. This is what a friend without a name
/// was called when they were asked for last: it tells which language was in force.
std::string formerUnnamed;

bool speaksAnotherLanguage() {
    const std::string& unnamed = proxy<tarvex::LocalizationProxy>().getText("friend_unnamed");
    // Stores the present word and compares the former one with it in a single step. A change is
    // thus reported once; asking again gives false until the language changes anew.
    return std::exchange(formerUnnamed, unnamed) != unnamed;
}

class RenewNamesCommand final : public platform::Command {
public:
    void execute(const Notification&) override {
        // The order matters: without a login the language is not noted, so the change still counts
        // at the next `LANGUAGE_CHANGED`.
        if (!FBConnectManager::isFBConnected() || !speaksAnotherLanguage()) return complete();
        SocialIds everybody;
        for (const auto& one : model().get<FriendsProxy>()->generateFriendsListInApp())
            everybody.push_back(one->id());
        send(ApiCommands::GET_ONE_FRIEND_INFO, platform::make<AddFriendVO>(everybody));
        // The friends' names are fetched by the command behind the notification. This one waits
        // for the player's own profile only.
        FBConnectManager::getMeFacebook({this, &RenewNamesCommand::onProfile});
    }

private:
    void onProfile(const SocialReply& reply) {
        if (reply) model().get<PlayerProxy>()->updateProfile(playerOfGraph(reply.data));
        complete();
    }
};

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
    control().reg<RenewNamesCommand>(tarvex::TextCommands::LANGUAGE_CHANGED);
    // The result is not needed. The call notes the language in which the names are about to be
    // fetched, so that the first `LANGUAGE_CHANGED` has something to compare with.
    speaksAnotherLanguage();
    // Set before the first request, so the caller is released after 10 seconds even if no reply
    // comes at all.
    platform::Timers::after(patienceMs, {this, &InitFBUserDataCommand::letCallerGoOn});
    askForProfile();
}

void InitFBUserDataCommand::askForProfile() {
    FBConnectManager::getMeFacebook({this, &InitFBUserDataCommand::onProfile});
}

void InitFBUserDataCommand::onProfile(const SocialReply& reply) {
    // A reply without an id counts as a failure, since the player could not be bound to it. The
    // tries go on without a limit, but the caller is released at the first failure and not kept
    // for the next try.
    if (!reply || !reply.data["id"].isSet()) {
        log::errorch("errorch", "user profile failed:", reply.error);
        platform::Timers::after(betweenTriesMs, {this, &InitFBUserDataCommand::askForProfile});
        return letCallerGoOn();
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
    // The friends of the earlier pages are kept; false marks the list as incomplete.
    finish(false);
}

void InitFBUserDataCommand::gather(const Value& page) {
    const std::size_t before = friends_.size();
    for (const Value& profile : page["data"].items()) {
        FriendInfoVO info = friendOfGraph(profile);
        info.installed = true;  // the network lists no others here
        // An entry without an id is skipped, so a page made up of such entries adds nothing and
        // ends the walk like an empty one.
        if (!info.id.empty()) friends_.push_back(std::move(info));
    }
    const std::string next = nextPage(page);
    // An empty page may still name a next one, and so on for ever.
    const bool isLast = next.empty() || friends_.size() == before;
    // At the limit the walk stops even if a next page is named. `isLast` is then false, and
    // `finish` knows that there are more friends than it got.
    if (isLast || friends_.size() >= FRIENDS_LIMIT) return finish(isLast);
    FBConnectManager::customGraphRequest(next, {this, &InitFBUserDataCommand::onPage});
}

/// The game starts without a network that is silent.
void InitFBUserDataCommand::letCallerGoOn() { endHandle(progress_); }

void InitFBUserDataCommand::finish(bool wereAll) {
    FriendsProxy& friends = *model().get<FriendsProxy>();
    friends.told = wereAll && friends_.size() <= FRIENDS_LIMIT ? FriendsTold::all : FriendsTold::some;
    // Cut before the reversal, so the 90 that stay are those the network listed first. A list of
    // exactly `FRIENDS_LIMIT` is not cut. `mostPlayingFriends` must not exceed that limit, or
    // `resize` could add blank friends.
    if (friends_.size() > FRIENDS_LIMIT) friends_.resize(mostPlayingFriends);
    std::ranges::reverse(friends_);  // of one who is listed twice, the first entry counts
    log::infoch(SOCIAL_CHANNEL, "Friends who play: ", friends_.size());
    // While the progress is in use, the caller still waits and gets the whole list as one block.
    // Once it is back in the pool, or if there was none, the game is taken to be running and the
    // friends are added to what it has.
    if (progress_ && !progress_->inPool()) {
        friends.updateData(friendsBlock(friends_));
        letCallerGoOn();
    } else {
        addLateFriends(friends_);
    }
    complete();
}

void LoginFBCommand::execute(const Notification&) {
    if (!ConnectionObserver::isOnline()) {
        screens::openNoInternet();
        return complete();
    }
    FBConnectManager::loginFacebook({this, [this](bool connected) {
                                         // The command ends before the reload is asked for, so it
                                         // is not still at work when the game starts over. A login
                                         // that was refused ends it without a reload.
                                         complete();
                                         if (connected) send(GameNotifications::RELOAD_GAME);
                                     }});
}

void LogoutFBCommand::execute(const Notification&) {
    FBConnectManager::logoutFacebook({this, [this](bool connected) {
                                          complete();
                                          // False is the success here. It is also the answer where
                                          // there is no network, so the game reloads then too.
                                          if (!connected) send(GameNotifications::RELOAD_GAME);
                                      }});
}

}  // namespace game
