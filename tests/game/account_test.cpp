// What belongs to an account comes along to the player's other device, whatever has not been told yet, and is
// gone from this one when another player has logged in. Each field of the state is looked at, so a new one
// is, too.

#include <doctest/doctest.h>

#include <concepts>
#include <fstream>
#include <iterator>

#include "game/dataBase/options/local_options_proxy.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/httpProtocol/state_fields.h"
#include "game/lookup.h"
#include "support/alike.h"
#include "support/drawer.h"
#include "support/locks.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"
#include "tarvex/framework/data/texts/localization_proxy.h"

using namespace game;
using platform::Clock;
using platform::Value;

namespace {

using Names = std::vector<std::string_view>;

/// More of what the field holds, whatever that is. The mark tells whose it is.
template <class T>
void enrich(T& field, const std::string& mark) {
    if constexpr (std::same_as<T, bool>) {
        field = true;
    } else if constexpr (std::same_as<T, TimeStamp>) {
        field = Clock::epochMs();
    } else if constexpr (std::same_as<T, double>) {
        field += 7200;
    } else if constexpr (std::same_as<T, int>) {
        field += 7;
    } else if constexpr (std::same_as<T, std::string>) {
        field = mark;
    } else if constexpr (std::same_as<T, Value>) {
        field = Value::list({mark});
    } else if constexpr (std::same_as<T, std::optional<LocalState::DailyGift>>) {
        field = {2, true, Clock::epochMs()};
    } else if constexpr (std::same_as<T, std::map<std::string, int, std::less<>>>) {
        field[mark] = 7;
    } else if constexpr (std::same_as<T, std::vector<int>>) {
        field.push_back(7);
    } else if constexpr (std::same_as<T, std::vector<LocalState::BonusLevel>>) {
        for (LocalState::BonusLevel& level : field) level.done = 1;
        field.push_back({mark});
    } else if constexpr (requires { field.push_back({mark}); }) {
        field.push_back({mark});
    } else {
        field.emplace_back();
    }
}

/// Makes him richer in every field but these.
void enrichAll(LocalState& state, const std::string& mark, const Names& but) {
    forEachField(state, [&](const auto& field, auto& value) {
        if (!field.file.empty() && !contains(but, field.name)) enrich(value, mark);
    });
}

/// Names the fields that differ.
void checkSame(const LocalState& wanted, const LocalState& state, const Names& but) {
    forEachField(wanted, [&](const auto& field, const auto& value) {
        if (contains(but, field.name)) return;
        const Value expected = toValue(value), found = toValue(state.*field.member);
        CHECK_MESSAGE(test::isAlike(expected, found), field.name, " is ", toJson(found), " instead of ",
                      toJson(expected));
    });
}

/// Whether this is among it, or less than it. A list has each of its items.
bool includes(const Value& all, const Value& part) {
    const auto isThere = [&](const Value& item) {
        return std::ranges::any_of(all.items(), [&](const Value& one) { return includes(one, item); });
    };
    if (part.isNumber()) return all.asNumber() >= part.asNumber() || test::isAlike(all, part);
    if (part.isList()) return std::ranges::all_of(part.items(), isThere);
    if (!part.isObject()) return all == part;
    return std::ranges::all_of(part.fields(),
                               [&](const auto& field) { return includes(all[field.first], field.second); });
}

/// Names the fields of which something is missing.
void checkIncludes(const LocalState& state, const LocalState& part, const Names& but) {
    forEachField(part, [&](const auto& field, const auto& value) {
        if (contains(but, field.name)) return;
        const Value all = toValue(state.*field.member), wanted = toValue(value);
        CHECK_MESSAGE(includes(all, wanted), field.name, " is ", toJson(all), " and lacks some of ",
                      toJson(wanted));
    });
}

/// What the pushes tell of him now: by their names of the fields, and the results that are still to be told.
Value newsOf(const Player& player) {
    const auto& unconfirmed = player.proxy<ProgressBuffer>();
    Value news = Value::object({{"lvlResults", toValue(unconfirmed.levelsProgress)},
                                {"moonResults", toValue(unconfirmed.moonLevelsProgress)}});
    forEachField(player.state(), [&](const auto& field, const auto& value) {
        if (const Value now = toValue(value); !field.push.empty() && now != Value(false))
            news.set(field.push, now);
    });
    return news;
}

/// Names what no push has told the server. A list may be spread over several.
void checkTold(Player& player, const Value& news) {
    const std::vector<Value> pushes = player.outside.received("mergeProgress");
    for (const auto& [name, value] : news.fields()) {
        for (const Value& part : value.isList() ? value.items() : Value::List{value}) {
            const bool isTold = std::ranges::any_of(pushes, [&](const Value& push) {
                return includes(push[name], value.isList() ? Value::list({part}) : part);
            });
            CHECK_MESSAGE(isTold, "nobody has told of ", name, " ", toJson(part));
        }
    }
}

/// Fields that make sense only together: `playOn` changes them.
const Names world{"curentWorldEpisode",
                  "curentOpenLevelAlias",
                  "curentMoonEpisode",
                  "levelResults",
                  "levelStars",
                  "moonResults",
                  "moonStars",
                  "lives",
                  "balloons",
                  "lockedEpisodeAlias",
                  "unlockEpisodeTimeCont",
                  "unlockEpisodeTimeStamp",
                  "curentOpenMoonLevelAlias",
                  "lockedMoonEpisode",
                  "helpers"};

// clang-format off
/// What each of his devices has for itself.
const Names ofTheDevice{
    // what it is and was allowed, who plays on it, and a level that he has left there
    "deviceId", "attributionValidated", "privacyConsentShowed", "privacyRequestSent", "privacyRequestId", "fbId",
    "flagInGameActiveEarth", "flagInGameActiveMoon",
    // coins, and what he has bought or been paid with them
    "coins", "userPaymentGroup", "allRealPaymentsCount", "isFirstBuyMade", "creditedOrders", "discontTimeStamp",
    "rotationsVo", "smartOffersLogic", "paidInvitations", "viralQuestDone", "viralQuestPosted",
    // tasks and videos, which it counts
    "dailyQuestsArray", "completedQuests", "reroll", "questsTimeStamp", "advOfflineArray", "lastOnlineTimeStamp",
    // what it has told the server, or still has to hear
    "pushes", "takenMessages", "dailyGift", "openedGate", "eventEnable", "offlineEventData", "offlineEventReward",
    "eventTimeStamp", "eventTimeEndCount", "gotEventReward",
    // of this run alone
    "cms", "hasMergedLogin", "heardLogin", "login", "mergeData", "ignorRebootStatus", "discontTimeCount",
    "activeRotations", "gotEventInfo"};
// clang-format on

void playBetter(LocalState& state, ProgressBuffer& unconfirmed) {
    for (int level = 1; level < aliasNumber(state.curentOpenLevelAlias); ++level) {
        const std::string alias = levelAlias(level);
        state.setLevelScore(alias, state.levelScore(alias) + 1000);
        state.setStars(alias, LocalState::ALL_STARS);
        ProgressBuffer::add(unconfirmed.levelsProgress,
                            {alias, state.levelScore(alias), LocalState::ALL_STARS});
    }
    for (auto& [alias, score] : state.moonResults)
        ProgressBuffer::add(unconfirmed.moonLevelsProgress, {alias, score += 1000, LocalState::ALL_STARS});
}

/// Better results, and a life less. He opens the next level; at a gate a friend helps him to wait.
void playOn(LocalState& state, ProgressBuffer& unconfirmed, const std::string& mark) {
    --state.lives, --state.balloons;
    state.livesTimeStamp = state.balloonsTimeStamp = Clock::epochMs();
    if (state.lockedEpisodeAlias.empty()) {
        state.openLevel(aliasNumber(state.curentOpenLevelAlias) + 1);
        state.openMoonLevel(aliasNumber(state.curentOpenMoonLevelAlias) + 1);
    } else {
        state.unlockEpisodeTimeCont -= 1800;
        state.helpers.push_back(mark);
    }
    playBetter(state, unconfirmed);
}

/// What the device keeps beside the state: his language, how loud he likes it, and the like.
Value optionsOf(const Player& player) {
    return platform::parseJson(player.proxy<tarvex::LocalDataProxy>().getInfo());
}

}  // namespace

TEST_CASE("whatever the player has on one device he has on the other, too, and back") {
    const auto waits = [](LocalState& state) {
        waitAtGate(state), waitAtMoonLock(state);
        std::erase_if(state.levelResults, [](const auto& result) { return result.alias == "level_40"; });
    };
    for (const Saved& saved : {Saved{.level = 42, .moonLevel = 3, .connected = true},
                               Saved{.level = 40, .moonLevel = 5, .also = waits, .connected = true}}) {
        CAPTURE(saved.level);
        Player player(saved);
        push(player);
        Drawer drawer(player);
        Names others = world;
        others.insert(others.end(), ofTheDevice.begin(), ofTheDevice.end());
        for (const std::string mark : {"one", "other"}) {
            CAPTURE(mark);
            auto& unconfirmed = player.proxy<ProgressBuffer>();
            enrichAll(player.state(), mark, others);
            playOn(player.state(), unconfirmed, mark);
            player.state().dailyGift = {1, true, Clock::epochMs()};
            const LocalState told = player.state();
            push(player);
            CHECK(unconfirmed.levelsProgress.empty());
            CHECK(unconfirmed.moonLevelsProgress.empty());
            drawer.changeDevice(60);
            checkSame(told, player.state(), ofTheDevice);
            const auto& gift = player.state().dailyGift;
            CHECK((!gift || gift->status));  // there is one a day
        }
    }
}

TEST_CASE("what the server has yet to hear of is not lost, nor is what it tells of the other device") {
    Names counted{"lives", "balloons", "livesTimeStamp", "balloonsTimeStamp"};
    counted.insert(counted.end(), ofTheDevice.begin(), ofTheDevice.end());
    Names others = world;
    others.insert(others.end(), counted.begin(), counted.end());
    Player player({.level = 42, .moonLevel = 3, .connected = true});
    push(player);
    Drawer drawer(player);

    // While a push is under way
    player.outside.fault("mergeProgress", "delay", 1, 1);
    enrichAll(player.state(), "first", others);
    player.facade.send(GameNotifications::SEND_OFFLINE_PROGRESS);
    player.wait(0.5);
    enrichAll(player.state(), "meanwhile", others);
    enrich(player.state().takenMessages, "meanwhile");
    enrich(player.state().dailyGift, "meanwhile");
    playBetter(player.state(), player.proxy<ProgressBuffer>());
    const Value meanwhile = newsOf(player);
    player.wait(1);
    push(player);
    checkTold(player, meanwhile);

    // Right before he closes the game
    enrichAll(player.state(), "last", others);
    playBetter(player.state(), player.proxy<ProgressBuffer>());
    const LocalState last = player.state();
    player.restart(5);
    checkIncludes(player.state(), last, counted);

    // Here he has got further than there
    playOn(player.state(), player.proxy<ProgressBuffer>(), "further");
    drawer.changeDevice(5);
    enrichAll(player.state(), "there", others);
    const LocalState there = player.state();
    push(player);
    drawer.changeDevice(5);
    checkIncludes(player.state(), there, others);
}

TEST_CASE("the next player finds nothing of the former one") {
    LocalState beginner;
    Value options;
    {
        Player first({.level = 0});
        first.restart();
        beginner = first.state();
        options = optionsOf(first);
    }
    // What is the device's, and stars of the moon that nobody sees without results.
    Names kept{"deviceId", "attributionValidated", "creditedOrders", "activeRotations", "moonStars"};
    Player player({.level = 40, .moonLevel = 5});
    enrichAll(player.state(), "former", kept);
    auto& unconfirmed = player.proxy<ProgressBuffer>();
    unconfirmed.levelsProgress = unconfirmed.moonLevelsProgress = {{"former", 100, 1}};
    player.proxy<tarvex::LocalizationProxy>().setLanguage("de");
    player.proxy<LocalOptionsProxy>().setMusicVolume(0);
    std::vector<platform::Weak<platform::Proxy>> proxies;
    for (const auto& proxy : player.facade.model.all()) proxies.emplace_back(proxy.get());

    player.proxy<PlayerProxy>().updateProfile(Value::object({{"uid", "next"}}));
    player.facade.send(tarvex::BaseNotifications::BIND_FB_ID);
    player.run(1);
    player.play();
    CHECK(unconfirmed.levelsProgress.empty());
    CHECK(unconfirmed.moonLevelsProgress.empty());
    // These know of no player, or forget him.
    const Names mayLiveOn{"OfflineProxy",        "ProgressBuffer",         "CommonConfigsProxy", "HTTPProxy",
                          "MergeTimerProxy",     "ShutdownTimerProxy",     "FullLocalLogProxy",  "KitsProxy",
                          "FullSupportLogProxy", "PaymentValidationProxy", "ConnectionObserver"};
    for (const auto& proxy : proxies) {
        if (!proxy || !proxy->exactClass().fullName.starts_with("game::")) continue;
        CHECK_MESSAGE(contains(mayLiveOn, proxy->exactClass().name), proxy->exactClass().name);
    }
    player.restart();
    // His own, and what is empty in another way.
    for (const char* field : {"fbId", "questsTimeStamp", "offlineEventReward", "offlineEventData"})
        kept.emplace_back(field);
    checkSame(beginner, player.state(), kept);
    CHECK(test::difference(options, optionsOf(player)) == "");
    for (const auto& file : std::filesystem::recursive_directory_iterator(platform::Files::privateFolder())) {
        if (!file.is_regular_file()) continue;
        std::ifstream stream(file.path(), std::ios::binary);
        const std::string all(std::istreambuf_iterator<char>(stream), {});
        CHECK_MESSAGE(all.find("former") == all.npos, file.path());
    }
}
