#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "game/dataBase/friends/social_records.h"

namespace game {

/// What the bridge knows of one user of the network. `mask` tells which fields the page has sent, empty ones
/// too, so that only the others are asked for.
class SocialProfile final : public platform::Object {
public:
    enum Field {
        FIRST_NAME = 1,
        LAST_NAME = 2,
        PROFILE_URL = 4,
        SMALL_PHOTO = 8,
        PHOTO = 16,
        BIG_PHOTO = 32,
        ONLINE = 64,
        BIRTH_DATE = 128,
        GENDER = 256,
        COUNTRY = 512,
        CITY = 1024,
        RELIGION = 2048,  // never asked for, but taken when it comes
    };
    static constexpr int REQUESTABLE = RELIGION - 1;
    enum Gender { GENDER_UNDEFINED = -1, GENDER_MALE, GENDER_FEMALE, GENDER_UNAVAILABLE };
    enum Online { ONLINE_UNDEFINED = -1, ONLINE_FALSE, ONLINE_TRUE, ONLINE_UNAVAILABLE };

    explicit SocialProfile(std::string id) : uid(std::move(id)) {}

    /// The page's names of the fields that can be asked for.
    static platform::Value fieldNames(int mask);
    /// The fields that the settings switch on by the names of their constants, as far as they can be asked
    /// for.
    static int maskOf(const platform::Value& settings);

    /// Takes the fields that one of the page's profile objects has.
    void read(const platform::Value& object);
    int mask() const { return mask_; }
    int missing(int wanted) const { return wanted & ~mask_; }

    /// Empty until the page has sent it.
    std::string text(Field field) const;
    Online online() const;
    Gender gender() const;
    /// With the small photo as the avatar.
    SocialDetails details() const;

    const std::string uid;
    /// Batches with this user in them that the page has yet to answer.
    int requested = 0;
    bool invited = false;
    bool appUser = false;
    platform::Value userData = platform::Value::object();

private:
    void readBirthDate(const platform::Value& date);

    int mask_ = 0;
    std::map<Field, std::string> texts_;
    std::optional<double> birthDate_;
    BirthDate birth_{-1, -1, -1};
};

using SocialProfiles = std::vector<platform::Ref<SocialProfile>>;

/// All that the page has answered. A list that was never loaded differs from an empty one.
class Cache {
public:
    /// One id always gives the same record; an unknown one gets an empty record.
    SocialProfile& profile(const std::string& uid);
    SocialProfiles getProfiles(const SocialIds& uids);

    std::optional<SocialIds> friends;
    std::optional<SocialIds> appFriends;
    std::optional<SocialIds> groups;
    std::optional<SocialIds> likeList;

private:
    std::map<std::string, platform::Ref<SocialProfile>> profiles_;
};

}  // namespace game
