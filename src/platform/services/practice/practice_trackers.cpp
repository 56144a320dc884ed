/*
 * Turns calls for analytics and attribution into records, each made of an event name and, for
 * most, an object with the call's arguments. Tables of resources pass through written first.
 * Callers get nothing back, so a call ends with its record.
 */
#include "platform/services/practice/practice_trackers.h"

namespace platform {

namespace {

// An empty table becomes an empty object, so the key it is stored under is still there. Names are
// unique in the map, so no amount overwrites another.
Value written(const AnalyticsService::Resources& resources) {
    Value amounts = Value::object();
    for (const auto& [name, amount] : resources) amounts.set(name, amount);
    return amounts;
}

}  // namespace

void PracticeAnalytics::customEvent(std::string_view name, const Value& parameters) {
    // The parameters stay nested under their own key, so one that is itself called "name" cannot
    // replace the event's name.
    record("customEvent", Value::object({{"name", name}, {"parameters", parameters}}));
}

void PracticeAnalytics::progressionStart(std::string_view location, std::string_view source, int difficulty) {
    record("progressionStart",
           Value::object({{"location", location}, {"source", source}, {"difficulty", difficulty}}));
}

void PracticeAnalytics::progressionEnd(std::string_view location, bool success, const Resources& earned,
                                       const Resources& spent) {
    // Earned and spent stay apart and are not netted: 10 gold won and 4 used remain visible as
    // both numbers.
    record("progressionEnd", Value::object({{"location", location},
                                            {"success", success},
                                            {"earned", written(earned)},
                                            {"spent", written(spent)}}));
}

void PracticeAnalytics::levelUp(int level, const Resources& resources) {
    record("levelUp", Value::object({{"level", level}, {"resources", written(resources)}}));
}

void PracticeAnalytics::realPayment(std::string_view orderId, double price, std::string_view productId,
                                    std::string_view currencyCode) {
    // The price is recorded as given, with its currency beside it and no conversion.
    record("realPayment",
           Value::object(
               {{"order", orderId}, {"price", price}, {"product", productId}, {"currency", currencyCode}}));
}

void PracticeAnalytics::inAppPurchase(std::string_view id, std::string_view type, int amount,
                                      const Resources& spent) {
    record("inAppPurchase",
           Value::object({{"id", id}, {"type", type}, {"amount", amount}, {"spent", written(spent)}}));
}

void PracticeAnalytics::userProfile(const Profile& profile) {
    // Gender and age are 0 unless the caller sets them, so a 0 in the record can mean that nothing
    // was given.
    record("userProfile", Value::object({{"name", profile.name},
                                         {"photo", profile.photo},
                                         {"gender", profile.gender},
                                         {"age", profile.age}}));
}

// The developer key is not recorded; the launch carries the kept id instead.
void PracticeAttribution::start(std::string_view) { record("launch", keptId()); }

void PracticeAttribution::event(std::string_view name, std::string_view value) {
    // The value stays text: "5" is recorded as a string, not as a number.
    record("event", Value::object({{"name", name}, {"value", value}}));
}

}  // namespace platform
