/*
 * Describes each field of `LocalState` once, with the names it goes by in the saved file, in the
 * snapshot for the server, in the answer to a login and in the support's record. Code that handles
 * the whole state walks this table with `forEachField` instead of naming fields, so one row is
 * enough to have a new field saved and read. The columns are independent: a field may be in the
 * file and not in the snapshot, or the other way round. A check at the end stops the build when
 * the number of rows differs from the number of fields.
 */
#pragma once

#include <tuple>

#include "game/httpProtocol/local_state.h"

namespace game {

/// A field of the player's state, and what it is called elsewhere; what has no name there is not there.
/// Players' files and the game's server hold these names, however they are spelt.
template <class T>
struct StateField {
    // Points to the field within the class, not within a certain player's state, which is why one
    // constant table serves every state. Its type `T` also decides how the value is handled:
    // `SavedState` relies on overloads of `toValue` and `readField` for it, so a field of a new
    // type needs both before the code will build.
    T LocalState::* member;
    // The field's name as the code spells it. The support's record uses this name, so that column
    // needs only a yes or no.
    std::string_view name;
    // Empty for a field that is not saved, such as `cms`: reading a file leaves the rules data in
    // place, and the repair of level names depends on that. The names must differ from each other,
    // or one field would overwrite another. A changed name makes players' existing files lose the
    // field. `SavedState` also spells some of them out, "authTimeStamp", "deviceId",
    // "installValidation", "creditedOrders", "questsTimeStamp" and "lastOnlineTimeStamp", so those
    // have to change in both places.
    std::string_view file;   // in the saved state
    // Often another word than in the file: `curentOpenLevelAlias` is "openLevelAlias" there and
    // "curentLvl" here. `discontTimeCount` has a name here but none in the file, while `coins` is
    // saved but has no name here.
    std::string_view push;   // in the snapshot that goes to the server
    // Cannot be derived from the other columns: `bonusLevels` is "bonus_levels" in the file,
    // "bonusLevels" in the snapshot and "eplv" here. Some names do agree, such as "items" here and
    // in the snapshot, but changing one does not change the other.
    std::string_view login;  // in the answer to a login
    // Rows write `kept` for true and `{}` for false. The values of a row go to the members by
    // position, so the order of the members here and of the columns below must stay the same. Two
    // neighbouring names that were swapped would still compile, since they have the same type.
    bool isInRecord;         // of the support, by its own name
};
// Lets a row be written without the type of its field: `T` is taken from the pointer alone, so
// `&LocalState::coins` is enough. The other parameters have fixed types, which is what allows a
// plain literal for a name and `{}` for an empty one.
template <class T>
StateField(T LocalState::*, std::string_view, std::string_view, std::string_view, std::string_view, bool)
    -> StateField<T>;

// Stands for true in the last column, where a bare true would tell a reader little.
constexpr bool kept = true;

// clang-format off
/// Every field has its row. One that has no name in the file begins anew with each run.
constexpr std::tuple stateFields{
    //                                                 name                         file                            push               login             record
    StateField{&LocalState::isFBRewardRecived,         "isFBRewardRecived",        "isFbRewardRecived",            {},                {},               kept},
    StateField{&LocalState::deviceId,                  "deviceId",                 "deviceId",                     {},                {},               kept},
    StateField{&LocalState::firstAuthTimeStamp,        "firstAuthTimeStamp",       "authTimeStamp",                {},                "InstallDate",    kept},
    StateField{&LocalState::curentWorldEpisode,        "curentWorldEpisode",       "curentWorldEpisode",           {},                {},               kept},
    StateField{&LocalState::curentMoonEpisode,         "curentMoonEpisode",        "curentMoonEpisode",            {},                {},               kept},
    StateField{&LocalState::curentOpenLevelAlias,      "curentOpenLevelAlias",     "openLevelAlias",               "curentLvl",       "level",          kept},
    StateField{&LocalState::curentOpenMoonLevelAlias,  "curentOpenMoonLevelAlias", "curentOpenMoonLevelAlias",     "curentLvlMoon",   {},               kept},
    StateField{&LocalState::feather,                   "feather",                  "feathers",                     "feather",         "feather",        kept},
    StateField{&LocalState::tutorials,                 "tutorials",                "tutorials",                    "tutorials",       "tutorials",      kept},
    StateField{&LocalState::levelResults,              "levelResults",             "level_results",                {},                "level_results",  {}},
    StateField{&LocalState::levelStars,                "levelStars",               "level_stars",                  {},                "level_stars",    {}},
    StateField{&LocalState::moonResults,               "moonResults",              "moon_results",                 {},                {},               {}},
    StateField{&LocalState::moonStars,                 "moonStars",                "moon_stars",                   {},                {},               {}},
    StateField{&LocalState::bonusLevels,               "bonusLevels",              "bonus_levels",                 "bonusLevels",     "eplv",           kept},
    StateField{&LocalState::metaQuests,                "metaQuests",               "meta_quests",                  "metaQ",           "meta",           kept},
    StateField{&LocalState::globalQuests,              "globalQuests",             "global_quests",                "globQ",           "globq",          kept},
    StateField{&LocalState::tucans,                    "tucans",                   "tucans",                       "tucans",          "tucans",         kept},
    StateField{&LocalState::chests,                    "chests",                   "chests",                       "chests",          "opened_chests",  kept},
    StateField{&LocalState::lives,                     "lives",                    "lives",                        "lives",           {},               kept},
    StateField{&LocalState::balloons,                  "balloons",                 "livesBalloon",                 "balloons",        {},               kept},
    StateField{&LocalState::coins,                     "coins",                    "coins",                        {},                "coins",          kept},
    StateField{&LocalState::fortunaSpins,              "fortunaSpins",             "fortunaSpins",                 "fortunaSpins",    "fortuna_spins",  kept},
    StateField{&LocalState::lang,                      "lang",                     "lang",                         "lang",            "lang",           kept},
    StateField{&LocalState::discontTimeStamp,          "discontTimeStamp",         "discontTimeStamp",             {},                {},               kept},
    StateField{&LocalState::livesTimeStamp,            "livesTimeStamp",           "liveTimeStamp",                {},                {},               kept},
    StateField{&LocalState::balloonsTimeStamp,         "balloonsTimeStamp",        "liveBalloonsTimeStamp",        {},                {},               kept},
    StateField{&LocalState::dailyGift,                 "dailyGift",                "dayGift",                      "dailyBonus",      {},               kept},
    StateField{&LocalState::unlimitLivesCount,         "unlimitLivesCount",        "unlimitLives",                 "unlimitLC",       {},               kept},
    StateField{&LocalState::unlimitBalloonsCount,      "unlimitBalloonsCount",     "unlimitBalloons",              "unlimitBC",       {},               kept},
    StateField{&LocalState::unlimitLivesTimeStamp,     "unlimitLivesTimeStamp",    "unlimitLifeTimeStamp",         {},                {},               kept},
    StateField{&LocalState::unlimitBalloonsTimeStamp,  "unlimitBalloonsTimeStamp", "unlimitLifeBalloonsTimeStamp", {},                {},               kept},
    StateField{&LocalState::unlockEpisodeTimeStamp,    "unlockEpisodeTimeStamp",   "unlockEpisodeTimeStamp",       {},                {},               kept},
    StateField{&LocalState::unlockEpisodeTimeCont,     "unlockEpisodeTimeCont",    "unlockEpisodeTimeCount",       "unlockETC",       {},               kept},
    StateField{&LocalState::lockedMoonEpisode,         "lockedMoonEpisode",        "lockedMoonEpisode",            "lockedMoonEp",    {},               kept},
    StateField{&LocalState::items,                     "items",                    "boosterItems",                 "items",           "items",          kept},
    StateField{&LocalState::userPaymentGroup,          "userPaymentGroup",         "userPaymentGroup",             "userPG",          {},               kept},
    StateField{&LocalState::rotationsVo,               "rotationsVo",              "rotationDataVO",               {},                {},               {}},
    StateField{&LocalState::lockedEpisodeAlias,        "lockedEpisodeAlias",       "lockedEpisodeAlias",           "lockedEA",        {},               kept},
    StateField{&LocalState::openedGate,                "openedGate",               "openedGate",                   {},                {},               {}},
    StateField{&LocalState::flagInGameActiveEarth,     "flagInGameActiveEarth",    "flagInGameActiveEarth",        {},                {},               kept},
    StateField{&LocalState::flagInGameActiveMoon,      "flagInGameActiveMoon",     "flagInGameActiveMoon",         {},                {},               kept},
    StateField{&LocalState::attributionValidated,      "attributionValidated",     "installValidation",            {},                {},               {}},
    StateField{&LocalState::isFirstBuyMade,            "isFirstBuyMade",           "firstBuyEvent",                {},                {},               {}},
    StateField{&LocalState::viralQuestDone,            "viralQuestDone",           "viralQuestDone",               "viralquestdone",  {},               kept},
    StateField{&LocalState::viralQuestPosted,          "viralQuestPosted",         "viralQuestPosted",             "viralpostdone",   {},               kept},
    StateField{&LocalState::fbId,                      "fbId",                     "FB_id",                        {},                {},               kept},
    StateField{&LocalState::helpers,                   "helpers",                  "helpers",                      "helpers",         {},               kept},
    StateField{&LocalState::privacyConsentShowed,      "privacyConsentShowed",     "privacyConsentShowed",         {},                {},               {}},
    StateField{&LocalState::privacyRequestSent,        "privacyRequestSent",       "privacyRequestSent",           {},                {},               {}},
    StateField{&LocalState::privacyRequestId,          "privacyRequestId",         "privacyRequestId",             {},                {},               {}},
    StateField{&LocalState::advOfflineArray,           "advOfflineArray",          "advOfflineArray",              {},                {},               {}},
    StateField{&LocalState::lastOnlineTimeStamp,       "lastOnlineTimeStamp",      "lastOnlineTimeStamp",          {},                {},               {}},
    StateField{&LocalState::dailyQuestsArray,          "dailyQuestsArray",         "dailyQuestsProgressOffline",   {},                {},               {}},
    StateField{&LocalState::completedQuests,           "completedQuests",          "completedQuests",              {},                {},               {}},
    StateField{&LocalState::questsTimeStamp,           "questsTimeStamp",          "questsTimeStamp",              {},                {},               {}},
    StateField{&LocalState::reroll,                    "reroll",                   "reroll",                       {},                {},               {}},
    StateField{&LocalState::eventEnable,               "eventEnable",              "event_enable",                 {},                {},               {}},
    StateField{&LocalState::offlineEventReward,        "offlineEventReward",       "event_reward",                 {},                {},               {}},
    StateField{&LocalState::offlineEventData,          "offlineEventData",         "offline_event_data",           {},                {},               {}},
    StateField{&LocalState::eventTimeStamp,            "eventTimeStamp",           "event_time_stamp",             {},                {},               {}},
    StateField{&LocalState::eventTimeEndCount,         "eventTimeEndCount",        "event_time_end_count",         {},                {},               {}},
    StateField{&LocalState::gotEventReward,            "gotEventReward",           "event_got_reward",             {},                {},               {}},
    StateField{&LocalState::smartOffersLogic,          "smartOffersLogic",         "smartOffersLogic",             {},                {},               {}},
    StateField{&LocalState::allRealPaymentsCount,      "allRealPaymentsCount",     "allRealPaymentsCount",         {},                {},               {}},
    StateField{&LocalState::creditedOrders,            "creditedOrders",           "creditedOrders",               {},                {},               {}},
    StateField{&LocalState::pushes,                    "pushes",                   "pushes",                       {},                {},               {}},
    StateField{&LocalState::paidInvitations,           "paidInvitations",          "paidInvitations",              {},                {},               {}},
    StateField{&LocalState::takenMessages,             "takenMessages",            "takenMessages",                "takenMessages",   {},               {}},
    StateField{&LocalState::cms,                       "cms",                      {},                             {},                {},               {}},
    StateField{&LocalState::hasMergedLogin,            "hasMergedLogin",           {},                             {},                {},               {}},
    StateField{&LocalState::heardLogin,                "heardLogin",               {},                             {},                {},               {}},
    StateField{&LocalState::login,                     "login",                    {},                             "login",           {},               {}},
    StateField{&LocalState::mergeData,                 "mergeData",                {},                             {},                {},               {}},
    StateField{&LocalState::ignorRebootStatus,         "ignorRebootStatus",        {},                             {},                {},               {}},
    StateField{&LocalState::discontTimeCount,          "discontTimeCount",         {},                             "discontTC",       {},               {}},
    StateField{&LocalState::activeRotations,           "activeRotations",          {},                             "activeRotations", {},               {}},
    StateField{&LocalState::gotEventInfo,              "gotEventInfo",             {},                             {},                {},               {}},
};
// clang-format on

/// Calls `visit(field, value)` for each row and the state's value.
template <class State, class Visit>
void forEachField(State& state, Visit visit) {
    // `apply` spreads the rows out as arguments, and the fold over the comma calls `visit` for
    // them one after another, in the order of the table. The rows have different types, so `visit`
    // must be generic, and its body must compile for each field type, even for rows that it skips
    // at run time because a name is empty. The state may be const: `SavedState::write` then gets
    // values it can only read, while `SavedState::read` passes a changeable state and fills the
    // fields through the same call.
    std::apply([&](const auto&... field) { (visit(field, state.*field.member), ...); }, stateFields);
}

// No field can be forgotten: this counts them.
struct AnyField {
    // Claims to turn into whatever type is asked for, so it can stand in for the value of any
    // field. It has no body and needs none: it appears only inside a `requires` expression, which
    // is checked by the compiler and never run. Using it in code that runs would fail when
    // linking.
    template <class T>
    operator T() const;
};
// Asks whether `LocalState` can be made from as many values as there are numbers in the sequence.
// Only how many there are matters, not what they are: the sequence 0, 1, 2 tries `LocalState` with
// three values.
template <std::size_t... Place>
constexpr bool hasFields(std::index_sequence<Place...>) {
    // An aggregate accepts fewer values than it has fields and gives the rest their defaults, but
    // refuses more. So the answer is true up to the number of fields and false beyond it.
    // `requires` turns the refusal into false only because the expression depends on a template
    // parameter; outside a template it would be a plain error. The cast to void uses up the
    // number, so that the pack repeats `AnyField()` once for each.
    return requires { LocalState{(static_cast<void>(Place), AnyField())...}; };
}
// Taken from the table itself, so it follows when a row is added or removed.
constexpr std::size_t fieldCount = std::tuple_size_v<decltype(stateFields)>;
// The first half fails when there are more rows than fields, the second when there are fewer. With
// 3 rows, a state of 3 fields passes: three values fit and four do not. With 4 fields, four values
// fit too and the build stops; with 2, three are already too many. This compares numbers, not
// names, so each field still has to have exactly one row. It also relies on `LocalState` staying
// an aggregate: with a constructor of its own or a private field, it could no longer be counted
// this way.
static_assert(hasFields(std::make_index_sequence<fieldCount>()) &&
                  !hasFields(std::make_index_sequence<fieldCount + 1>()),
              "A new field of the state needs a row above.");

}  // namespace game
