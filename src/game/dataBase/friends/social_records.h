#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/player/user.h"
#include "platform/facade/facade.h"

// What both ways to a social network hand to the game, and take from it.

namespace game {

using SocialIds = std::vector<std::string>;

struct SocialGender {
    static constexpr std::string_view MALE = "male";
    static constexpr std::string_view FEMALE = "female";
    static constexpr std::string_view UNDEFINED = "undefined";
};

/// What a network tells of anybody; what it does not tell is empty.
struct SocialDetails {
    std::string avatar;
    std::string surname;
    std::optional<double> birthDate;  // ms since 1970
    BirthDate birth;
    std::string sex;
    std::string country;
    std::string city;
    std::string link;
};

/// The player's profile, and what the checks of his groups, likes and reposts have found.
class PlayerInfoProxy final : public platform::Proxy, public SocialDetails {
public:
    /// For `PlayerProxy::updateProfile`.
    platform::Value data() const;
    /// Looks for the player in `repostIds`. Once found, he stays so.
    bool checkRepost();

    std::string uid;
    std::string namePlayer;
    std::string religion;

    SocialIds groups;
    SocialIds likeIds;
    SocialIds repostIds;
    bool inGroup = false;
    bool wasLiked = false;
    bool wasReposted = false;
};

struct FriendInfoVO : SocialDetails {
    /// His entry in the "friends" block of the client state.
    platform::Value data() const;

    std::string id;
    std::string nameF;
    bool installed = false;
};

/// The friends as the network has listed them. The last added comes first.
class FriendsInfoProxy final : public platform::Proxy {
public:
    using Friends = std::vector<FriendInfoVO>;

    void addAllFriend(const FriendInfoVO& info) { all_.push_back(info); }
    void addInAppFriend(const FriendInfoVO& info) { inApp_.push_back(info); }
    void addOutAppFriend(const FriendInfoVO& info) { outApp_.push_back(info); }

    Friends generateVectorFriendsAll() const { return {all_.rbegin(), all_.rend()}; }
    Friends generateVectorFriendsInApp() const { return {inApp_.rbegin(), inApp_.rend()}; }
    Friends generateVectorFriendsOutApp() const { return {outApp_.rbegin(), outApp_.rend()}; }

private:
    Friends all_;
    Friends inApp_;
    Friends outApp_;
};

/// {"friends": {id: entry}}, as the friends' model reads it.
platform::Value friendsBlock(const std::vector<FriendInfoVO>& friends);

/// A request to friends.
struct NotificationData {
    SocialIds targets;
    std::string message;
    platform::Value hash = platform::Value::list();  // travels with the request
};

struct InviteFriendsData {
    std::string message;
    SocialIds targets;
};

/// Networks wrap an id in words of their own: whether any entry has `id` in it.
bool anyContains(const SocialIds& entries, std::string_view id);
platform::Value idList(const SocialIds& ids);
/// A number counts as its digits.
SocialIds idsOf(const platform::Value& list);

}  // namespace game
