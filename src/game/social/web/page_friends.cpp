
#include "game/callers.h"
#include "game/social/random_draw.h"
#include "game/social/web/page_command.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Notification;
using tarvex::log;
using Page = ConnectorConstants;

namespace {

/// Of a list that is too long; the other places are for friends who could be invited.
constexpr std::size_t playingPerCent = 90;

FriendInfoVO friendOf(const SocialProfile& profile) {
    return {profile.details(), profile.uid, profile.text(SocialProfile::FIRST_NAME), profile.appUser};
}

SocialProfiles cappedAt(std::size_t cap, const SocialProfiles& profiles) {
    if (profiles.size() <= cap) return profiles;
    SocialProfiles playing, others;
    for (const auto& profile : profiles) (profile->appUser ? playing : others).push_back(profile);
    log::warning("friends in the game: ", playing.size(), ", others: ", others.size());

    const std::size_t share = cap * playingPerCent / 100;
    SocialProfiles taken = playing.size() > share ? drawAtRandom(playing, share)
                                                  : SocialProfiles(playing.rbegin(), playing.rend());
    for (const auto& profile : drawAtRandom(others, cap - taken.size())) taken.push_back(profile);
    return taken;
}

/// The body is the settings "social".
class GetFriendsCommand final : public PageCommand {
    void execute(const Notification& notification) override {
        mask_ = SocialProfile::maskOf(notification.value());
        whenUnanswered({Page::REQUEST_FRIENDS, Page::REQUEST_APP_FRIENDS, Page::REQUEST_PROFILES},
                       {this, &GetFriendsCommand::giveUp});
        bridge().requestFriendsList({this, &GetFriendsCommand::onIds});
    }

    /// The list of those who play marks their profiles.
    void onIds(const SocialEvent& reply) {
        bridge().requestAppFriends(
            {this, [this, ids = reply.ids] {
                 ids_ = ids;
                 bridge().requestProfiles(ids, mask_, {this, &GetFriendsCommand::finish});
             }});
    }

    void giveUp() {
        model().get<FriendsProxy>()->listIsIncomplete = true;
        finish();
    }

    void finish() {
        model().del<FriendsInfoProxy>();
        const platform::Ref<FriendsInfoProxy> lists = model().reg<FriendsInfoProxy>();
        const int cap = bridge().friendCount() > 0 ? bridge().friendCount() : BasicData().FRIENDS_COUNT;
        const SocialProfiles all = bridge().knownProfiles(ids_);
        const SocialProfiles taken = cappedAt(static_cast<std::size_t>(cap), all);
        if (taken.size() < all.size()) model().get<FriendsProxy>()->listIsIncomplete = true;
        for (const auto& profile : taken) lists->addAllFriend(friendOf(*profile));
        send(ApiCommands::FRIENDS_INFO_LOADED, lists);
        complete();
    }

    int mask_ = 0;
    /// Empty until it is known who of them plays.
    SocialIds ids_;
};

class GetOneFriendInfoCommand final : public PageCommand {
    void execute(const Notification& notification) override {
        const auto& asked = bodyOf<AddFriendVO>(notification);
        progress_ = asked.progress;
        whenUnanswered({Page::REQUEST_PROFILES}, {this, &GetOneFriendInfoCommand::complete});
        bridge().requestProfiles(asked.targets, SocialProfile::REQUESTABLE,
                                 {this, &GetOneFriendInfoCommand::onProfiles});
    }

    void onProfiles(const SocialEvent& reply) {
        std::vector<FriendInfoVO> players;
        for (const auto& profile : reply.profiles) {
            if (profile->appUser) players.push_back(friendOf(*profile));
        }
        log::infoch(SOCIAL_CHANNEL, friendsBlock(players));
        model().get<FriendsProxy>()->addNeededFriend(players);
        send(ApiCommands::GET_ONE_FRIEND_INFO_COMPLETE);
        endHandle(progress_);
        complete();
    }

    platform::Ref<tarvex::Progress> progress_;
};

}  // namespace

void registerPageFriends(platform::Control& control) {
    control.reg<GetFriendsCommand>(ApiCommands::GET_FRIENDS_INFO);
    control.reg<GetOneFriendInfoCommand>(ApiCommands::GET_ONE_FRIEND_INFO);
}

}  // namespace game
