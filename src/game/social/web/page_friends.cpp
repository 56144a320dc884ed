/*
 * Loads the player's friends from the page and sorts them into those who play and those who could
 * be invited. GetFriendsCommand asks in a chain, ids first, then who plays, then profiles, and
 * rebuilds FriendsInfoProxy each time it tells what it has. The first telling releases the start
 * of the game; a second one adds the late friends. GetOneFriendInfoCommand looks up given ids
 * later on and hands them to FriendsProxy.
 */
#include "game/callers.h"
#include "game/social/random_draw.h"
#include "game/social/reach_friends.h"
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

/// Draws from those of whom the page has told anything of what it was `asked`.
SocialProfiles cappedAt(std::size_t cap, const SocialProfiles& profiles, int asked) {
    // A list that fits is returned untouched, including profiles of which nothing is known.
    if (profiles.size() <= cap) return profiles;
    SocialProfiles playing, others;
    for (const auto& profile : profiles) {
        // A profile that lacks everything asked for is left out of the draw. With nothing asked,
        // missing(0) would equal 0 for everyone and drop them all, hence the first test.
        if (asked == 0 || profile->missing(asked) != asked)
            (profile->appUser ? playing : others).push_back(profile);
    }
    log::warning("friends in the game: ", playing.size(), ", others: ", others.size());

    // Rounded down: a cap of 50 gives 45 places to players, a cap of 5 gives 4. With 60 players
    // and a cap of 50, 45 are drawn and 5 places remain for others; with 30 players all are taken
    // and 20 remain.
    const std::size_t share = cap * playingPerCent / 100;
    SocialProfiles taken = playing.size() > share ? drawAtRandom(playing, share)
                                                  : SocialProfiles(playing.rbegin(), playing.rend());
    for (const auto& profile : drawAtRandom(others, cap - taken.size())) taken.push_back(profile);
    return taken;
}

/// The body is the settings "social". The start goes on without a page that is silent; what that tells later
/// is handed on then.
class GetFriendsCommand final : public PageCommand {
    void execute(const Notification& notification) override {
        mask_ = SocialProfile::maskOf(notification.value());
        whenUnanswered({Page::REQUEST_FRIENDS, Page::REQUEST_APP_FRIENDS, Page::REQUEST_PROFILES},
                       {this, &GetFriendsCommand::letStartGoOn});
        bridge().requestFriendsList({this, &GetFriendsCommand::onIds});
    }

    /// The list of those who play marks their profiles.
    void onIds(const SocialEvent& reply) {
        // The three calls must follow one another: the profiles are asked for after the players
        // are marked, and ids_ is set at that point, so a start released earlier knows of no
        // friends.
        bridge().requestAppFriends({this, [this, ids = reply.ids] {
                                        ids_ = ids;
                                        bridge().requestProfiles(ids, mask_,
                                                                 {this, &GetFriendsCommand::finish});
                                    }});
    }

    void letStartGoOn() {
        // A refusal and the time limit can both lead here, so an existing list means that the
        // start has been told already.
        if (!lists_) tell(ids_.empty() ? FriendsTold::nothing : FriendsTold::some);
    }

    void finish() {
        tell(FriendsTold::all);
        complete();
    }

    void tell(FriendsTold told) {
        // Drawn once and then kept, so a second telling lists the same friends with fuller
        // details. If the first telling had no ids, taken_ is still empty and is drawn now.
        if (taken_.empty()) {
            const int cap = bridge().friendCount() > 0 ? bridge().friendCount() : BasicData().FRIENDS_COUNT;
            taken_ = cappedAt(static_cast<std::size_t>(cap), bridge().knownProfiles(ids_), mask_);
        }
        // Overrides even a complete answer: 500 ids cut to 100 friends are still just some of
        // them.
        if (taken_.size() < ids_.size()) told = FriendsTold::some;
        model().get<FriendsProxy>()->told = told;

        // Must be read before lists_ is replaced below.
        const bool startHasGoneOn = lists_ != nullptr;
        // A fresh proxy for each telling, or the second would add the same friends to the lists
        // again.
        model().del<FriendsInfoProxy>();
        lists_ = model().reg<FriendsInfoProxy>();
        for (const auto& profile : taken_) list(friendOf(*profile));
        if (startHasGoneOn) {
            addLateFriends(lists_->generateVectorFriendsAll());
        } else {
            send(ApiCommands::FRIENDS_INFO_LOADED, lists_);
        }
    }

    // Everyone enters the list of all. A friend who does not play and has no name or no picture
    // goes into that list alone.
    void list(const FriendInfoVO& info) {
        lists_->addAllFriend(info);
        if (info.installed) {
            lists_->addInAppFriend(info);
        } else if (!info.nameF.empty() && !info.avatar.empty()) {
            lists_->addOutAppFriend(info);
        }
    }

    int mask_ = 0;
    /// Empty until it is known who of them plays.
    SocialIds ids_;
    SocialProfiles taken_;
    /// Null until the start has been told.
    platform::Ref<FriendsInfoProxy> lists_;
};

class GetOneFriendInfoCommand final : public PageCommand {
    void execute(const Notification& notification) override {
        const auto& asked = bodyOf<AddFriendVO>(notification);
        progress_ = asked.progress;
        whenUnanswered({Page::REQUEST_PROFILES}, {this, &GetOneFriendInfoCommand::complete});
        // Asks for all that can be requested, not for the fields chosen in the settings.
        bridge().requestProfiles(asked.targets, SocialProfile::REQUESTABLE,
                                 {this, &GetOneFriendInfoCommand::onProfiles});
    }

    void onProfiles(const SocialEvent& reply) {
        std::vector<FriendInfoVO> players;
        SocialIds others;
        for (const auto& profile : reply.profiles) {
            // Players are passed on with their details, the others by id alone.
            profile->appUser ? players.push_back(friendOf(*profile)) : others.push_back(profile->uid);
        }
        log::infoch(SOCIAL_CHANNEL, friendsBlock(players));
        // Stored before the completion is sent, so that listeners find the new friends in
        // FriendsProxy.
        model().get<FriendsProxy>()->addNeededFriend(players, others);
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
