/*
 * Turns the page's loosely typed profile objects into records and keeps one record per user. A
 * single table ties each field's bit to its name in the settings and its name on the page, and the
 * request names, the settings mask and the reading of replies all walk it. Reading sets a bit for
 * each field that came, and the getters use those bits to tell "not sent yet" from "sent, but of
 * no use".
 */
#include "game/orlun/integration/social_profile.h"

#include <algorithm>
#include <charconv>
#include <ctime>

#include "platform/core/clock.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::Value;

namespace {

struct FieldRow {
    SocialProfile::Field field;
    std::string_view setting;
    std::string_view onPage;
};

constexpr FieldRow fieldsList[] = {
    {SocialProfile::FIRST_NAME, "FIRST_NAME", "firstName"},
    {SocialProfile::LAST_NAME, "LAST_NAME", "lastName"},
    {SocialProfile::PROFILE_URL, "PROFILE_URL", "urlProfile"},
    {SocialProfile::SMALL_PHOTO, "SMALL_PHOTO", "photoSmall"},
    {SocialProfile::PHOTO, "PHOTO", "photoMedium"},
    {SocialProfile::BIG_PHOTO, "BIG_PHOTO", "photoBig"},
    {SocialProfile::ONLINE, "ONLINE", "online"},
    {SocialProfile::BIRTH_DATE, "BIRTH_DATE", "birthDate"},
    {SocialProfile::GENDER, "GENDER", "gender"},
    {SocialProfile::COUNTRY, "COUNTRY", "country"},
    {SocialProfile::CITY, "CITY", "city"},
    {SocialProfile::RELIGION, "RELIGION", "religion"},
};

/// 0 for a text that is no number, or none that a date could hold.
int datePart(const Value& text) {
    const std::string digits = tarvex::toText(text);
    int number = 0;
    // Parsing stops at the first character that is no digit, so "12th" gives 12. On a failure or
    // an overflow `number` keeps its 0.
    std::from_chars(digits.data(), digits.data() + digits.size(), number);
    return number > 0 && number < 10'000 ? number : 0;
}

}  // namespace

Value SocialProfile::fieldNames(int mask) {
    Value names = Value::list();
    for (const FieldRow& row : fieldsList) {
        // `REQUESTABLE` is 2047, all bits below `RELIGION`, so a mask of 2049 yields only
        // "firstName".
        if (row.field & mask & REQUESTABLE) names.push(row.onPage);
    }
    return names;
}

int SocialProfile::maskOf(const Value& settings) {
    int mask = 0;
    for (const FieldRow& row : fieldsList) {
        if (settings.flag(row.setting)) mask |= row.field;
    }
    return mask & REQUESTABLE;
}

void SocialProfile::read(const Value& object) {
    for (const FieldRow& row : fieldsList) {
        const Value& value = object[row.onPage];
        // A field that is absent keeps its bit clear, so `missing` goes on reporting it, and what
        // an earlier reply brought stays.
        if (!value.isSet()) continue;
        mask_ |= row.field;
        if (row.field == BIRTH_DATE) {
            readBirthDate(value);
        } else {
            texts_[row.field] = tarvex::toText(value);
        }
    }
}

void SocialProfile::readBirthDate(const Value& date) {
    // Months are kept from 0, as `std::tm` counts them: "5" becomes 4. The `max` keeps an
    // unreadable month from becoming -1.
    birth_ = {datePart(date["year"]), std::max(datePart(date["month"]) - 1, 0), datePart(date["day"])};
    std::tm day{};
    // `tm_year` counts from 1900, so 1985 and a two-digit 85 both give 85.
    day.tm_year = birth_.year < 100 ? birth_.year : birth_.year - 1900;
    day.tm_mon = birth_.month;
    day.tm_mday = birth_.day;
    day.tm_isdst = -1;
    // `mktime` gives seconds of local time, hence the factor for milliseconds. A date that is not
    // full yields the present moment instead.
    birthDate_ = static_cast<double>(birth_.isFull() ? std::mktime(&day) * 1000 : platform::Clock::epochMs());
}

std::string SocialProfile::text(Field field) const {
    const auto found = texts_.find(field);
    return found == texts_.end() ? std::string() : found->second;
}

SocialProfile::Online SocialProfile::online() const {
    if (missing(ONLINE)) return ONLINE_UNDEFINED;
    const std::string state = text(ONLINE);
    return state == "online" ? ONLINE_TRUE : state == "offline" ? ONLINE_FALSE : ONLINE_UNAVAILABLE;
}

SocialProfile::Gender SocialProfile::gender() const {
    if (missing(GENDER)) return GENDER_UNDEFINED;
    const std::string sex = text(GENDER);
    return sex == SocialGender::MALE     ? GENDER_MALE
           : sex == SocialGender::FEMALE ? GENDER_FEMALE
                                         : GENDER_UNAVAILABLE;
}

SocialDetails SocialProfile::details() const {
    // Only the two known words are passed on; an unsent or unknown gender goes out as `UNDEFINED`.
    const bool told = gender() == GENDER_MALE || gender() == GENDER_FEMALE;
    return {.avatar = text(SMALL_PHOTO),
            .surname = text(LAST_NAME),
            .birthDate = birthDate_,
            .birth = birth_,
            .sex = told ? text(GENDER) : std::string(SocialGender::UNDEFINED),
            .country = text(COUNTRY),
            .city = text(CITY),
            .link = text(PROFILE_URL)};
}

SocialProfile& Cache::profile(const std::string& uid) {
    // `[]` puts an empty reference in the map for a new id, which the next line fills.
    auto& record = profiles_[uid];
    if (!record) record = platform::make<SocialProfile>(uid);
    return *record;
}

SocialProfiles Cache::getProfiles(const SocialIds& uids) {
    SocialProfiles records;
    for (const std::string& uid : uids) records.emplace_back(&profile(uid));
    return records;
}

}  // namespace game
