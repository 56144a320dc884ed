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
class PlayerProxy final : public DataProxy, public IUser {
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

    const std::string& avatar() const override { return avatar_; }
    const std::string& id() const override { return id_; }
    const std::string& firstName() const override { return firstName_; }
    const std::string& lastName() const override { return lastName_; }
    double age() const override { return age_; }
    const std::string& sex() const override { return sex_; }
    const std::string& country() const override { return country_; }
    const std::string& city() const override { return city_; }
    const std::string& profileURL() const override { return profileURL_; }
    bool installed() const override { return true; }
    const BirthDate& birthDate() const { return birthDate_; }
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
    std::string avatar_;
    std::string id_;
    std::string firstName_;
    std::string lastName_;
    double age_ = 0;
    std::string sex_;
    std::string country_;
    std::string city_;
    std::string profileURL_;
    BirthDate birthDate_;
    std::string_view religion_;
    platform::Ref<tarvex::ViewDefinition> avatarDef_;
    bool isFBRewardRecived_ = false;
    bool isBirthdayToday_ = false;
    bool isReligionHolidayToday_ = false;
};

}  // namespace game
