// What belongs to an account comes along to the player's other device, and is gone from this one when another
// player has logged in. Each field of the state is looked at, so a new one is, too.

#include <doctest/doctest.h>

#include <concepts>
#include <fstream>
#include <iterator>

#include "game/dataBase/player/player_proxy.h"
#include "game/httpProtocol/state_fields.h"
#include "game/lookup.h"
#include "support/alike.h"
#include "support/drawer.h"
#include "support/locks.h"
#include "tarvex/framework/base_notifications.h"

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

TEST_CASE("the next player finds nothing of the former one") {
    LocalState beginner;
    {
        Player first({.level = 0});
        first.restart();
        beginner = first.state();
    }
    // What is the device's, and stars of the moon that nobody sees without results.
    Names kept{"deviceId", "attributionValidated", "creditedOrders", "activeRotations", "moonStars"};
    Player player({.level = 40, .moonLevel = 5});
    enrichAll(player.state(), "former", kept);
    auto& unconfirmed = player.proxy<ProgressBuffer>();
    unconfirmed.levelsProgress = unconfirmed.moonLevelsProgress = {{"former", 100, 1}};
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
    for (const auto& file : std::filesystem::recursive_directory_iterator(platform::Files::privateFolder())) {
        if (!file.is_regular_file()) continue;
        std::ifstream stream(file.path(), std::ios::binary);
        const std::string all(std::istreambuf_iterator<char>(stream), {});
        CHECK_MESSAGE(all.find("former") == all.npos, file.path());
    }
}
