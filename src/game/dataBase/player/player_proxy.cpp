/*
 * Holds the player's profile, wallet and session key, and fills them from server data or a social
 * login. Both ways end in updateData, where PlayerDataDistributor writes the private fields and a
 * changed coin balance is reported to the quests. sessionKey and hasSessionKey give the rest of
 * the game the key without the proxy.
 */
#include "game/dataBase/player/player_proxy.h"

#include "game/dataBase/quests/quest.h"
#include "game/httpProtocol/request.h"
#include "game/proxies.h"
#include "platform/core/clock.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;

struct PlayerDataDistributor {
    static void parse(PlayerProxy& player, const Value& data) {
        bool birthday = false;
        readKey(data, "birthday", birthday);
        // These three flags are only ever raised: a later update that lacks the key does not take
        // them back. They are read before the check for "playerData", so they count even in data
        // without that block.
        player.isBirthdayToday_ |= birthday;
        player.isFBRewardRecived_ |= data.has("mobile_bonus");
        player.isReligionHolidayToday_ |= data.has("religion_reward");

        const Value& block = data["playerData"];
        if (!block.isObject()) return;
        readKey(block, "key", player.authKey_);
        readKey(block, "coins", player.coins_);
        readKey(block, "chicks", player.chicks_);
        readKey(block, "feathers", player.feathers_);
        readProfile(player, block);
        readBirth(player, block);
        readReligion(player, block);
    }

    static void readProfile(PlayerProxy& player, const Value& block) {
        readKey(block, "uid", player.id_);
        readKey(block, "avatar", player.avatar_);
        readKey(block, "namePlayer", player.firstName_);
        readKey(block, "surname", player.lastName_);
        readKey(block, "sex", player.sex_);
        readKey(block, "country", player.country_);
        readKey(block, "city", player.city_);
        readKey(block, "link", player.profileURL_);
    }

    static void readBirth(PlayerProxy& player, const Value& block) {
        constexpr double yearMs = 1000.0 * 60 * 60 * 24 * 365;
        if (double bornMs = 0; readKey(block, "birthDate", bornMs)) {
            // Years are of 365 days, so 10950 days give exactly 30. Leap days are not taken out,
            // and the age runs ahead by about one day in four years. A birth before 1970 has a
            // negative time and adds up correctly.
            player.age_ = (static_cast<double>(platform::Clock::epochMs()) - bornMs) / yearMs;
        }
        readCount(block, "birthYear", player.birthDate_.year);
        readCount(block, "birthMonth", player.birthDate_.month);
        readCount(block, "birthDay", player.birthDate_.day);
    }

    static void readReligion(PlayerProxy& player, const Value& block) {
        std::string words;
        if (!readKey(block, "religion", words)) return;
        // Words that are not recognized leave the former religion in place. religion_ is a view
        // that owns no text, so it must not point into the local words.
        if (const auto religion = PlayerReligionsAlias::of(words); !religion.empty())
            player.religion_ = religion;
        tarvex::log::warning("RELIGION = ", player.religion_.empty() ? "null" : player.religion_);
    }
};

namespace {

struct UpdatePlayerDataCommand final : UpdateCommand<PlayerProxy> {};

}  // namespace

PlayerProxy::PlayerProxy() = default;
PlayerProxy::~PlayerProxy() = default;

void PlayerProxy::onRegister() { onTransfer<UpdatePlayerDataCommand>(); }

void PlayerProxy::updateData(const Value& data) {
    // Taken before parsing, which overwrites coins_. A fall from 500 to 420 adds 80 to the quest
    // task.
    const double before = coins_;
    PlayerDataDistributor::parse(*this, data);
    if (coins_ != before) Quest::add(QuestTaskAlias::SPENT_COINS, Value(before - coins_).asInt());
}

void PlayerProxy::updateProfile(const Value& profile) {
    // Wrapped as "playerData" so that a social profile takes the same path as the server's data.
    updateData(Value::object({{"playerData", profile}}));
}

std::string sessionKey() { return proxy<PlayerProxy>().authKey(); }
bool hasSessionKey() { return sessionKey() != PlayerProxy::NO_KEY; }

void PlayerProxy::setAuthKey(std::string_view key) {
    // A key already held wins over this one, while a "key" in "playerData" is read without this
    // check.
    if (authKey_ != NO_KEY) return;
    authKey_ = key;
    tarvex::log::warning("setAuthKey");
}

void PlayerProxy::setAvatarDef(tarvex::ViewDefinition* definition) { avatarDef_ = definition; }

}  // namespace game
