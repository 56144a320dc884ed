#pragma once

#include <string>
#include <string_view>

#include "game/dataBase/data_proxy.h"
#include "game/dataBase/player/user.h"

namespace tarvex {
class ViewDefinition;
}

namespace game {

/// The player: his profile, his wallet, the key of his session, and what the login had to tell him.
class PlayerProxy final : public DataProxy, public UserProfile {
public:
    /// The session key until the game server has given one.
    static constexpr std::string_view NO_KEY = "empty";

    PlayerProxy();
    ~PlayerProxy() override;
    void onRegister() override;

    /// Reads "playerData", "mobile_bonus", "birthday" and "religion_reward".
    void updateData(const platform::Value& data);
    /// Takes the record of the social login: the keys of "playerData", with "birthDate" in ms since 1970.
    void updateProfile(const platform::Value& profile);

    int coins() const { return coins_; }
    int feathers() const { return feathers_; }
    int chicks() const { return chicks_; }

    const std::string& authKey() const { return authKey_; }
    /// Takes the key only while there is none.
    void setAuthKey(std::string_view key);

    bool installed() const override { return true; }
    /// One of `PlayerReligionsAlias`, or empty.
    std::string_view religion() const { return religion_; }

    /// His picture; null until the friends' update has made it.
    tarvex::ViewDefinition* avatarDef() const { return avatarDef_.get(); }
    void setAvatarDef(tarvex::ViewDefinition* definition);

    /// The login has paid the reward for connecting the social account.
    bool isFBRewardRecived() const { return isFBRewardRecived_; }
    bool isBirthdayToday() const { return isBirthdayToday_; }
    bool isReligionHolidayToday() const { return isReligionHolidayToday_; }

private:
    friend struct PlayerDataDistributor;

    int coins_ = 0;
    int feathers_ = 0;
    int chicks_ = 0;
    std::string authKey_{NO_KEY};
    std::string_view religion_;
    platform::Ref<tarvex::ViewDefinition> avatarDef_;
    bool isFBRewardRecived_ = false;
    bool isBirthdayToday_ = false;
    bool isReligionHolidayToday_ = false;
};

}  // namespace game
