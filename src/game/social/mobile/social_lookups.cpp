/*
 * Asks the network's graph for the player's groups and for those of his friends who play, and
 * hands the answers to the game's models. Each command keeps the caller's handle, sends its
 * request through FBConnectManager and goes on in onReply. A failed reply fails the handle if
 * there is one, and the command completes either way. The look-up of friends may ask several
 * times, page after page, with its state kept between the replies.
 */
#include "game/social/mobile/social_lookups.h"

#include "game/callers.h"
#include "game/dataBase/common/common_configs.h"
#include "game/services/fb_connect_manager.h"
#include "game/social/social_bodies.h"
#include "game/social/social_commands.h"

namespace game {

using platform::Notification;
using platform::SocialReply;
using platform::Value;

FriendInfoVO friendOfGraph(const Value& profile) {
    FriendInfoVO info;
    readKey(profile, "id", info.id);
    info.avatar = profile["picture"]["data"].text("url");
    info.nameF = profile.text("first_name");
    info.surname = profile.text("last_name");
    info.link = profile.text("link");
    info.installed = profile.flag("installed");
    const std::string gender = profile.text("gender");
    // Any other text, an empty one too, becomes UNDEFINED.
    info.sex =
        gender == SocialGender::MALE || gender == SocialGender::FEMALE ? gender : SocialGender::UNDEFINED;
    return info;
}

std::string nextPage(const Value& page) {
    // The graph names it by its whole address.
    constexpr std::string_view edge = "friends";
    const std::string link = page["paging"].text("next");
    const std::size_t found = link.find(edge);
    if (found == link.npos) return {};
    const std::size_t start = found + edge.size();
    // The part between the first "friends" and a second one, if there is any, is kept. Without a
    // second, find gives npos, and the huge count makes substr take all the rest:
    // "/friends?limit=25&after=X" becomes "/me/friends?limit=25&after=X".
    return "/me/friends" + link.substr(start, link.find(edge, start) - start);
}

void FBCheckGroupsCommand::execute(const Notification& notification) {
    progress_ = notification.body<tarvex::Progress>();
    FBConnectManager::customGraphRequest("/me/likes", {this, &FBCheckGroupsCommand::onReply}, {},
                                         "user_likes");
}

void FBCheckGroupsCommand::onReply(const SocialReply& reply) {
    if (reply) {
        auto* player = model().get<PlayerInfoProxy>();
        if (player) {
            player->groups = idsOf(reply.data["groupsList"]);
            // An earlier true stays: a reply without the group does not take the player out again.
            player->inGroup |= anyContains(player->groups, model().get<CommonConfigsProxy>()->appGroup());
        }
        send(SocialCommands::PLAYER_GROUPS_INFO_COMPLETE, reply.data);
        endHandle(progress_, player && player->inGroup);
    } else if (progress_) {
        progress_->fail(reply.error);
    }
    complete();
}

void FBGetOneFriendInfoCommand::execute(const Notification& notification) {
    if (const auto* asked = notification.body<AddFriendVO>()) {
        progress_ = asked->progress;
        missing_ = asked->targets;
    }
    const Value params =
        Value::object({{"fields", "id,installed,first_name,link,picture,last_name,email,birthday,gender"}});
    FBConnectManager::customGraphRequest("/me/friends", {this, &FBGetOneFriendInfoCommand::onReply}, params);
}

void FBGetOneFriendInfoCommand::onReply(const SocialReply& reply) {
    if (reply) {
        const Value& page = reply.data["data"];
        for (const Value& profile : page.items()) {
            FriendInfoVO info = friendOfGraph(profile);
            if (!info.installed || info.id.empty()) continue;
            const bool isMissing = std::erase(missing_, info.id) > 0;
            // The first page brings in everyone who plays, later ones only those looked for. With
            // 7 missing, a first page of 3 and 5 keeps both, and a second of 7 and 9 keeps just 7.
            if (isFirstPage_ || isMissing) players_.push_back(std::move(info));
        }
        isFirstPage_ = false;
        const std::string next = nextPage(reply.data);
        // An empty page ends the reading even when it names a next one. Until then the command
        // stays open, without complete().
        if (!missing_.empty() && !next.empty() && page.size() > 0)
            return FBConnectManager::customGraphRequest(next, {this, &FBGetOneFriendInfoCommand::onReply});
        model().get<FriendsProxy>()->addNeededFriend(players_, missing_);
        send(ApiCommands::GET_ONE_FRIEND_INFO_COMPLETE);
        endHandle(progress_);
    } else if (progress_) {
        progress_->fail(reply.error);
    }
    complete();
}

}  // namespace game
