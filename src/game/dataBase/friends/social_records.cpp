/*
 * Turns what a social network tells into the keyed values that the game's models read, and matches
 * and converts lists of ids. The player and a friend share one set of keys, and each adds the
 * fields whose key names or meaning differ.
 */
#include "game/dataBase/friends/social_records.h"

#include <algorithm>

#include "game/dataBase/player/player_proxy.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::Value;

namespace {

Value sharedKeys(const SocialDetails& details) {
    return Value::object({{"avatar", details.avatar},
                          {"birthYear", details.birth.year},
                          {"birthMonth", details.birth.month},
                          {"birthDay", details.birth.day},
                          {"sex", details.sex},
                          {"country", details.country},
                          {"city", details.city}});
}

}  // namespace

Value PlayerInfoProxy::data() const {
    Value profile = sharedKeys(*this);
    profile.set("uid", uid);
    profile.set("namePlayer", namePlayer);
    profile.set("surname", surname);
    profile.set("link", link);
    // The key is left out when the date is unknown, since 0 is a real date, the start of 1970.
    if (birthDate) profile.set("birthDate", *birthDate);
    if (!religion.empty()) profile.set("religion", religion);
    return profile;
}

bool PlayerInfoProxy::checkRepost() {
    // A repost found earlier ends the search at once, so the flag survives a later change of
    // repostIds.
    wasReposted = wasReposted || anyContains(repostIds, model().get<PlayerProxy>()->id());
    return wasReposted;
}

Value FriendInfoVO::data() const {
    Value entry = sharedKeys(*this);
    entry.set("id", id);
    entry.set("firstName", nameF);
    entry.set("lastName", surname);
    entry.set("profileURL", link);
    entry.set("installed", installed);
    // Of a friend, this key holds only the day of the month.
    if (birthDate) entry.set("birthDate", birth.day);
    return entry;
}

Value friendsBlock(const std::vector<FriendInfoVO>& friends) {
    Value entries = Value::object();
    for (const FriendInfoVO& info : friends) entries.set(info.id, info.data());
    return Value::object({{"friends", entries}});
}

bool anyContains(const SocialIds& entries, std::string_view id) {
    // An empty id would be found in whatever entry there is, so a player without an id must be
    // ruled out first.
    return !id.empty() && std::ranges::any_of(entries, [&](const std::string& entry) {
        return entry.find(id) != entry.npos;
    });
}

Value idList(const SocialIds& ids) { return Value::List(ids.begin(), ids.end()); }

SocialIds idsOf(const Value& list) {
    SocialIds ids;
    for (const Value& id : list.items()) ids.push_back(tarvex::toText(id));
    return ids;
}

}  // namespace game
