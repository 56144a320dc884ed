#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/dataBase/player/user.h"

namespace tarvex {
class ViewDefinition;
}

namespace game {

class LevelData;
struct FriendInfoVO;

/// What may be sent to a friend now.
struct Permissions {
    bool sendLife = true;
    bool sendAskLife = true;
    bool sendEpisodeHelp = true;
    bool sendHelpMoon = true;
    bool sendAskBalloon = false;
    bool sendBalloon = false;
};

/// A friend's result on one level.
struct LevelProgressData {
    platform::Weak<LevelData> levelData;
    int score = 0;
};

/// One friend, as far as he is known: what is not is empty.
class FriendData final : public platform::Object, public UserProfile {
public:
    /// Only the friends' model has one.
    class FriendConstructorPermission {
        friend class FriendsProxy;
        FriendConstructorPermission() = default;
    };
    FriendData(FriendConstructorPermission, std::string id);
    ~FriendData() override;

    bool installed() const override { return installed_; }
    const Permissions& permissions() const { return permissions_; }

    /// Null when he has no result there.
    const LevelProgressData* getLevel(std::string_view alias) const;
    /// The furthest of his results; null without one.
    LevelData* currentWorldLevel() const { return currentWorldLevel_.get(); }
    LevelData* currentMoonLevel() const { return currentMoonLevel_.get(); }

    /// His picture; null until the next transfer of data has made it.
    tarvex::ViewDefinition* avatarDef() const { return avatarDef_.get(); }
    void setAvatarDef(tarvex::ViewDefinition* definition);

    /// An invitation has gone to him since the game was loaded.
    bool invited = false;

private:
    friend class FriendsProxy;
    void read(const platform::Value& entry);
    void readResult(const platform::Value& result, LevelData& level);

    bool installed_ = false;
    Permissions permissions_;
    std::map<std::string, LevelProgressData, std::less<>> levels_;
    platform::Weak<LevelData> currentWorldLevel_;
    platform::Weak<LevelData> currentMoonLevel_;
    platform::Ref<tarvex::ViewDefinition> avatarDef_;
};

using FriendList = std::vector<platform::Ref<FriendData>>;
using FriendFilter = std::function<bool(const FriendData&)>;

/// How much the social network has told of the player's friends since the start. Before it is `all`, who is
/// missing in the list may be a friend all the same.
enum class FriendsTold { nothing, some, all };

/// The player's friends. They are added and updated, and never removed.
class FriendsProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "friends": entries by id, whose keys are all optional.
    void updateData(const platform::Value& data);
    /// Takes in whom a look-up has found, by a transfer of data. Those whom it has missed are strangers.
    void addNeededFriend(const std::vector<FriendInfoVO>& infos, const std::vector<std::string>& missed = {});

    /// These three give the last added first.
    FriendList generateFriendsList(const FriendFilter& condition = {}) const;
    FriendList generateFriendsListInApp() const;
    FriendList generateFriendsListOutApp() const;
    /// The first added first; nobody without a filter.
    FriendList generateFriendsListForRequest(const FriendFilter& filter) const;
    FriendData* getFriendAt(std::size_t index) const;
    FriendData* getFriendByID(std::string_view id) const;

    FriendsTold told = FriendsTold::nothing;
    /// Whether he is certainly no friend: the network has told of all, or has been asked for him in vain.
    bool isStranger(std::string_view id) const;

private:
    FriendList friends_;
    std::set<std::string, std::less<>> strangers_;
    std::map<std::string, platform::Ref<FriendData>, std::less<>> byId_;
};

}  // namespace game
