/*
 * Keeps the friends that transfers of data bring, and answers look-ups and filtered lists about
 * them. A transfer reaches updateData through the command, which then has the avatars made;
 * addNeededFriend takes the same path by sending a transfer of its own. Each friend is held twice
 * by reference, in byId_ for finding and in friends_ for the order of arrival, so both must be
 * filled together.
 */
#include "game/dataBase/friends/friends.h"

#include <algorithm>

#include "game/dataBase/friends/avatars.h"
#include "game/dataBase/friends/social_records.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/lookup.h"
#include "tarvex/framework/render/views/definitions.h"

namespace game {

using platform::Value;

namespace {

class UpdateFriendsDataCommand final : public UpdateDataCommand {
    void update(const UpdateDataVO& transfer) override {
        model().get<FriendsProxy>()->updateData(transfer.data);
        // This comes after the update, since the new friends and the changed links must be in
        // place before anyone is checked for a missing avatar.
        makeAvatars();
    }
};

}  // namespace

FriendData::FriendData(FriendConstructorPermission, std::string id) { id_ = std::move(id); }
FriendData::~FriendData() = default;

const LevelProgressData* FriendData::getLevel(std::string_view alias) const { return findIn(levels_, alias); }

void FriendData::setAvatarDef(tarvex::ViewDefinition* definition) { avatarDef_ = definition; }

void FriendData::read(const Value& entry) {
    readKey(entry, "id", id_);
    readKey(entry, "avatar", avatar_);
    readKey(entry, "firstName", firstName_);
    readKey(entry, "lastName", lastName_);
    readKey(entry, "birthDate", age_);
    readKey(entry, "birthYear", birthDate_.year);
    readKey(entry, "birthMonth", birthDate_.month);
    readKey(entry, "birthDay", birthDate_.day);
    readKey(entry, "sex", sex_);
    readKey(entry, "country", country_);
    readKey(entry, "city", city_);
    readKey(entry, "profileURL", profileURL_);
    readKey(entry, "installed", installed_);
    readKey(entry, "availableSendLife", permissions_.sendLife);
    readKey(entry, "availableAskLife", permissions_.sendAskLife);
    readKey(entry, "availableHelpEpisode", permissions_.sendEpisodeHelp);
    readKey(entry, "availableHelpMoon", permissions_.sendHelpMoon);
    readKey(entry, "availableAskBalloon", permissions_.sendAskBalloon);
    readKey(entry, "availableSendBalloon", permissions_.sendBalloon);
}

void FriendData::readResult(const Value& result, LevelData& level) {
    // A level that he has no record for gets one here with score 0, and a later result for the
    // same level goes into the same record.
    LevelProgressData& record = levels_[level.alias()];
    record.levelData = &level;
    readCount(result, "levelScore", record.score);
    platform::Weak<LevelData>& furthest = level.isOnMoon() ? currentMoonLevel_ : currentWorldLevel_;
    // Bonus levels are recorded but do not move the furthest mark. Results may come in any order:
    // after orders 5, 9 and 7 the mark stays at 9. The world and the moon are measured apart.
    if (!level.isBonus() && (!furthest || level.order() > furthest->order())) furthest = &level;
}

void FriendsProxy::onRegister() { onTransfer<UpdateFriendsDataCommand>(); }

void FriendsProxy::updateData(const Value& data) {
    const auto* progress = model().get<ProgressProxy>();
    for (const auto& [id, entry] : data["friends"].fields()) {
        // The reference is to the map's own entry, so filling it below also stores the friend. A
        // known id keeps its object, and pointers held elsewhere see the new data.
        platform::Ref<FriendData>& one = byId_[id];
        if (!one) {
            one = platform::make<FriendData>(FriendData::FriendConstructorPermission(), id);
            friends_.push_back(one);
        }
        one->read(entry);
        for (const Value& result : entry["progress"].items()) {
            // A newer game than this one may know more levels.
            LevelData* level = progress ? progress->getLevelByAlias(result.text("levelAlias")) : nullptr;
            // Results are dropped when the level is unknown or there is no progress model yet;
            // they are not kept for later.
            if (level) one->readResult(result, *level);
        }
    }
}

void FriendsProxy::addNeededFriend(const std::vector<FriendInfoVO>& infos,
                                   const std::vector<std::string>& missed) {
    // The missed ids go in before the transfer is sent, so that whoever reacts to it already gets
    // the right answer from isStranger.
    strangers_.insert(missed.begin(), missed.end());
    send(GameNotifications::DATA_TRANSFER, platform::make<UpdateDataVO>(friendsBlock(infos)));
}

FriendList FriendsProxy::generateFriendsList(const FriendFilter& condition) const {
    // The empty condition is handled here because generateFriendsListForRequest takes it to mean
    // nobody. Reversing works on a copy and leaves friends_ in its order of arrival.
    FriendList list = condition ? generateFriendsListForRequest(condition) : friends_;
    std::ranges::reverse(list);
    return list;
}

FriendList FriendsProxy::generateFriendsListInApp() const {
    return generateFriendsList([](const FriendData& one) { return one.installed(); });
}

FriendList FriendsProxy::generateFriendsListOutApp() const {
    return generateFriendsList([](const FriendData& one) { return !one.installed(); });
}

FriendList FriendsProxy::generateFriendsListForRequest(const FriendFilter& filter) const {
    FriendList list;
    for (const auto& one : friends_) {
        if (filter && filter(*one)) list.push_back(one);
    }
    return list;
}

FriendData* FriendsProxy::getFriendAt(std::size_t index) const {
    // Counts from the first added: of three friends, index 0 is the one that generateFriendsList
    // puts last.
    return index < friends_.size() ? friends_[index].get() : nullptr;
}

FriendData* FriendsProxy::getFriendByID(std::string_view id) const { return findIn(byId_, id); }

bool FriendsProxy::isStranger(std::string_view id) const {
    // Being a known friend outweighs the rest, so an id once missed stops being a stranger as soon
    // as his entry arrives.
    return !getFriendByID(id) && (told == FriendsTold::all || strangers_.contains(id));
}

}  // namespace game
