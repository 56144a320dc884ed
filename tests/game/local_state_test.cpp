/*
 * Checks the player's state without a running game: how it is saved and read back, how lives,
 * offers, tasks and events catch up with the clock, how rewards are credited, and how a login
 * answer is merged into it. Most tests start from atLevel3, change some fields, pass an explicit
 * date and compare the result with numbers worked out by hand. The merge tests depend on pushes:
 * notePush records what the state held when it was sent, confirmPush and forgetPush settle that
 * record, and mergeLogin uses it to tell which changes the server has yet to hear of.
 */
#include "game/httpProtocol/local_state.h"

#include <doctest/doctest.h>

#include <ctime>

#include "game/httpProtocol/goods_merge.h"
#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/pushed_goods.h"
#include "game/httpProtocol/rewards.h"
#include "game/httpProtocol/saved_state.h"
#include "game/httpProtocol/state_fields.h"
#include "platform/core/clock.h"

using namespace game;
using platform::parseJson;
using platform::toJson;
using platform::Value;

namespace {

// Dates are in milliseconds, while ago takes seconds: ago(100) is 1799999900000, the liveTimeStamp
// in fileOfAPlayer. This moment is 8 o'clock in UTC, on which the test of the daily bonus relies.
constexpr TimeStamp now = 1'800'000'000'000;
constexpr TimeStamp ago(double seconds) { return now - static_cast<TimeStamp>(seconds * 1000); }

// A state without a player, but with a small catalogue: four levels in two episodes and two moon
// levels in one episode each. The merge and the repair of saved states measure level names against
// it, so level_4 and moon_2 are the last ones that exist.
LocalState emptyState() {
    LocalState state;
    state.cms = parseJson(R"({
        "game_config": {"init": {"level": "level_1", "lives": 5, "coins": 60, "coinsFb": 30},
                        "advertisingData": {"events": [{"alias": "fortune", "count": 2, "time": 300}]}},
        "gameplay_map": {"episodes": [
            {"alias": "episode_1", "levels": [{"alias": "level_1"}, {"alias": "level_2"}]},
            {"alias": "episode_2", "levels": [{"alias": "level_3"}, {"alias": "level_4"}]}]},
        "moon_data": {"locations": [{"alias": "moon_episode_1", "levels": ["moon_1"]},
                                    {"alias": "moon_episode_2", "levels": ["moon_2"]}]}})");
    return state;
}

/// Two levels won, with one star each.
LocalState atLevel3() {
    // Starting the player gives him what init names, 5 lives and 60 coins, on which many totals
    // below are built. The date is the authTimeStamp of fileOfAPlayer: now less 9000 seconds is
    // 1799991000000.
    LocalState state = emptyState();
    state.begin(ago(9000));
    state.curentOpenLevelAlias = "level_3";
    state.curentWorldEpisode = "episode_2";
    state.levelResults = {{"level_1", 100}, {"level_2", 200}};
    state.levelStars = {{"level_1", 1}, {"level_2", 1}};
    state.feather = 2;
    state.items = {{"Frog_Bubble", 2}};
    return state;
}

LocalState loaded(const Value& file, TimeStamp date = now) {
    LocalState state = emptyState();
    // The file goes through AMF and back before it is read, so a value that this format cannot
    // carry would be noticed. The date is the time of the start, up to which the state catches up
    // while it is read.
    SavedState::read(platform::parseAmf(platform::toAmf(file)), state, date);
    return state;
}

/// Names the fields that differ.
void checkSame(const LocalState& one, const LocalState& other) {
    // Fields are compared as JSON, one by one, so that a failure names the field. The comparison
    // of the whole states at the end also covers what forEachField might not visit.
    forEachField(one, [&](const auto& field, const auto& value) {
        CAPTURE(field.name);
        CHECK(toJson(toValue(value)) == toJson(toValue(other.*field.member)));
    });
    CHECK(one == other);
}

/// As it lies on his device. Its keys stay, whatever the fields are called here.
constexpr const char* fileOfAPlayer = R"({
    "isFbRewardRecived": true, "deviceId": "desk", "authTimeStamp": 1799991000000,
    "curentWorldEpisode": "episode_2", "curentMoonEpisode": "moon_episode_2", "openLevelAlias": "level_3",
    "curentOpenMoonLevelAlias": "moon_2", "feathers": 12, "tutorials": ["walls"],
    "level_results": [{"alias": "level_1", "score": 100}, {"alias": "level_2", "score": 200}, null, {"alias": "level_4", "score": 400}],
    "level_stars": [{"alias": "level_1", "star": 1}, {"alias": "level_2", "star": 1}],
    "moon_results": {"moon_1": 70}, "moon_stars": [{"alias": "moon_1", "star": 2}],
    "bonus_levels": [{"alias": "bonus_level_1", "done": 1}], "meta_quests": ["meta_3"],
    "global_quests": ["meadow"], "tucans": ["level_2"], "chests": ["episode_1"], "lives": 2,
    "livesBalloon": 3, "coins": 11, "fortunaSpins": 13, "lang": "de", "discontTimeStamp": 1800000090500,
    "liveTimeStamp": 1799999900000, "liveBalloonsTimeStamp": 1799999800000,
    "dayGift": {"day": 3, "status": true}, "unlimitLives": 31, "unlimitBalloons": 32,
    "unlimitLifeTimeStamp": 1799999999900, "unlimitLifeBalloonsTimeStamp": 1799999999800,
    "unlockEpisodeTimeStamp": 1799999999700, "unlockEpisodeTimeCount": 33, "lockedMoonEpisode": "moon_x",
    "boosterItems": [{"alias": "Frog_Bubble", "count": 2}], "userPaymentGroup": 5.98,
    "rotationDataVO": [{"alias": "earth", "index": 1, "timeStamp": 1800000050}],
    "lockedEpisodeAlias": "episode_2", "flagInGameActiveEarth": true, "flagInGameActiveMoon": true,
    "installValidation": true, "firstBuyEvent": true, "viralQuestDone": true, "viralQuestPosted": true,
    "FB_id": "7", "helpers": ["a", "b"], "privacyConsentShowed": true, "privacyRequestSent": true,
    "privacyRequestId": "A-1",
    "advOfflineArray": [{"alias": "fortune", "countUse": 1, "ticker": 36, "isReloading": true}],
    "lastOnlineTimeStamp": 1800000000000,
    "dailyQuestsProgressOffline": [{"id": 5, "cha": "father", "cooldown": 40}], "completedQuests": [4, 9],
    "questsTimeStamp": 1800000000000, "reroll": 34, "event_enable": true,
    "event_reward": [{"type": "coins", "count": 5}], "offline_event_data": {"type": "stars", "score": 4},
    "event_time_stamp": 1799999999600, "event_time_end_count": 35, "event_got_reward": "stars",
    "smartOffersLogic": {"Pool": {"cooldown": 8}}, "allRealPaymentsCount": 6.5,
    "creditedOrders": ["order-1"],
    "pushes": [{"number": 1799999000000, "goods": {"feather": 7, "fortuna_spins": 1, "items": {"Frog_Bubble": 4},
        "lives": {"count": 4, "since": 1799999900000}, "balloons": {"count": 6, "since": 0}, "repairs": ["meta_3"],
        "gate": ["episode_2", 1800000032000, ["a"]], "lang": "en"}}],
    "levelsProgressBuffer": [{"alias": "level_2", "score": 200, "star": 1}],
    "moonLevelsProgressBuffer": [{"alias": "moon_1", "score": 70, "star": 2}]})";

struct Fixture {
    // The members are built before this body runs, so atLevel3 cannot count on the clock being
    // set; it gets its date from ago. The destructor sets -1, so that the frozen time does not
    // reach the next test.
    Fixture() { platform::Clock::setEpochMs(now); }
    ~Fixture() { platform::Clock::setEpochMs(-1); }
    LocalState state = atLevel3();
    platform::Ref<ProgressBuffer> buffer = platform::make<ProgressBuffer>();

    // Returns what is left of the answer for the client. The state and the buffer are changed in
    // place, and the merge happens at the moment now.
    Value merge(std::string_view answer) { return mergeLogin(parseJson(answer), state, *buffer, now); }
};

}  // namespace

TEST_CASE_FIXTURE(Fixture,
                  "every field comes back from a player's file, also from one of the first version") {
    LocalState& s = state;
    // Nearly every number from here on is different, such as 11 coins, 12 feathers and 13 spins,
    // so two fields that were mixed up in the file would be noticed.
    s.fbId = "7", s.deviceId = "desk", s.lang = "de", s.privacyRequestId = "A-1", s.gotEventReward = "stars";
    s.isFBRewardRecived = s.isFirstBuyMade = s.flagInGameActiveEarth = s.flagInGameActiveMoon = true;
    s.viralQuestDone = s.viralQuestPosted = s.eventEnable = true;
    s.privacyConsentShowed = s.privacyRequestSent = s.attributionValidated = true;
    s.coins = 11, s.feather = 12, s.fortunaSpins = 13, s.userPaymentGroup = 5.98,
    s.allRealPaymentsCount = 6.5;
    s.pushes = {{.number = ago(1000),
                 .goods = {.feather = 7,
                           .fortunaSpins = 1,
                           .items = {{"Frog_Bubble", 4}},
                           .lives = {4, ago(100)},
                           .balloons = {6, 0},
                           .repairs = LocalState::Aliases{"meta_3"},
                           .gate = {"episode_2", now + 32'000, {"a"}},
                           .lang = "en"}}};
    s.creditedOrders = {"order-1"}, s.helpers = {"a", "b"}, s.tutorials = {"walls"}, s.chests = {"episode_1"};
    s.metaQuests = {"meta_3"}, s.globalQuests = {"meadow"}, s.tucans = {"level_2"},
    s.completedQuests = {4, 9};
    // The stamp is the end of the discount and the count is what remains of it in seconds: 90'500
    // milliseconds ahead are 90.5. Only the stamp is in the file, so the count has to be worked
    // out on reading.
    s.discontTimeStamp = now + 90'500, s.discontTimeCount = 90.5;
    // Unlike the other stamps this one is in seconds, hence the division by 1000.
    s.rotationsVo = {{"earth", 1, now / 1000 + 50}};
    s.lives = 2, s.livesTimeStamp = ago(100);
    s.balloons = 3, s.balloonsTimeStamp = ago(200);
    s.unlimitLivesCount = 31, s.unlimitLivesTimeStamp = ago(0.1);
    s.unlimitBalloonsCount = 32, s.unlimitBalloonsTimeStamp = ago(0.2);
    s.lockedEpisodeAlias = "episode_2", s.unlockEpisodeTimeCont = 33, s.unlockEpisodeTimeStamp = ago(0.3);
    // Scores are kept by the level's place, so level_3 gets an empty entry. In the file that is
    // the null between level_2 and level_4, and it must survive the way there and back.
    s.setLevelScore("level_4", 400);  // leaves a hole
    s.bonusLevels = {{"bonus_level_1", 1}};
    s.curentOpenMoonLevelAlias = "moon_2", s.curentMoonEpisode = "moon_episode_2",
    s.lockedMoonEpisode = "moon_x";
    s.moonResults = {{"moon_1", 70}}, s.moonStars = {{"moon_1", 2}};
    s.dailyGift = {3, true};
    s.dailyQuestsArray = parseJson(R"([{"id": 5, "cha": "father", "cooldown": 40}])");
    s.reroll = 34, s.questsTimeStamp = now;
    s.smartOffersLogic = parseJson(R"({"Pool": {"cooldown": 8}})");
    s.offlineEventData = parseJson(R"({"type": "stars", "score": 4})");
    s.offlineEventReward = parseJson(R"([{"type": "coins", "count": 5}])");
    s.eventTimeEndCount = 35, s.eventTimeStamp = ago(0.4);
    s.advOfflineArray = {{"fortune", 1, 36, true}}, s.lastOnlineTimeStamp = now;
    buffer->levelsProgress = {{"level_2", 200, 1}};
    buffer->moonLevelsProgress = {{"moon_1", 70, 2}};

    // State and buffer share one file: the first call creates it, the second adds the keys of the
    // levels still to be reported.
    Value file = SavedState::write(state, now);
    SavedState::write(*buffer, file);
    // Who reads the file has paid for the levels that the game ended in. Here they cost nothing.
    s.flagInGameActiveEarth = s.flagInGameActiveMoon = false;
    // The file just written and the one kept as text must lead to the same state. The first shows
    // that nothing is lost, the second that the key names have not changed, which would cost
    // players their progress. No life is taken for the interrupted levels because unlimited time
    // is still running for both kinds.
    for (const Value& each : {file, parseJson(fileOfAPlayer)}) {
        checkSame(loaded(each), state);
        const auto other = platform::make<ProgressBuffer>();
        SavedState::read(each, *other);
        CHECK(other->levelsProgress == buffer->levelsProgress);
        CHECK(other->moonLevelsProgress == buffer->moonLevelsProgress);
    }

    // Without a start date the file counts as having no player. Everything falls back to the empty
    // state except the device, the validated attribution and the credited orders, which belong to
    // the installation.
    file.set("authTimeStamp", 0);
    LocalState nobody = emptyState();
    nobody.deviceId = "desk", nobody.attributionValidated = true, nobody.creditedOrders = {"order-1"};
    checkSame(loaded(file), nobody);
}

TEST_CASE_FIXTURE(Fixture, "impossible values of a saved state are brought into range") {
    Value file = SavedState::write(state, now);
    const Value damage = parseJson(R"({"coins": -5, "feathers": 1e300, "lives": 1, "liveTimeStamp": 1e300,
        "openLevelAlias": "level_900", "curentOpenMoonLevelAlias": "crater", "tutorials": 7, "lang": [],
        "boosterItems": [{"alias": "Frog_Bubble", "count": -2}, null, {"count": 1}],
        "level_stars": [{"alias": "level_1", "star": 9}]})");
    // The damaged keys are laid over a file that is otherwise sound, so the checks also show that
    // one bad value does not spoil its neighbours: the score of level_2 is still 200.
    for (const auto& [key, value] : damage.fields()) file.set(key, value);

    LocalState repaired = loaded(file);
    CHECK(repaired.coins == 0);
    CHECK(repaired.feather == 1'000'000'000);
    // An unknown level becomes the last one of the catalogue, while an unknown moon level becomes
    // the first. Numbers go to the nearest limit: -5 coins to 0, 1e300 feathers to a billion, 9
    // stars to 3. Items that are null or have no alias are dropped.
    CHECK(repaired.curentOpenLevelAlias == "level_4");
    CHECK(repaired.curentOpenMoonLevelAlias == "moon_1");
    CHECK(toJson(toValue(repaired.items)) == R"([{"alias":"Frog_Bubble","count":0}])");
    CHECK(repaired.starsOf("level_1") == 3);
    CHECK(repaired.levelScore("level_2") == 200);
    // The stamp 1e300 must not hold the next life back for ever. It is brought near enough that
    // half an hour after now one life has grown, 1 to 2.
    repaired.earth().catchUp(now + 1'800'000);
    CHECK(repaired.lives == 2);
}

TEST_CASE_FIXTURE(Fixture, "a life grows every half hour, up to five") {
    struct Case {
        int lives, secondsAgo, livesThen, untilNext;
    };
    // After 4200 seconds two lives have grown and 600 seconds are over, which leaves 1200 to wait.
    // Seven lives, more than the five that grow, stay seven and wait for nothing. A stamp 100
    // seconds in the future counts as now, so the wait is 1800 and not 1900.
    for (const Case& it : {Case{2, 1799, 2, 1},
                           {2, 1800, 3, 1800},
                           {2, 4200, 4, 1200},
                           {4, 10'800, 5, 0},
                           {7, 60, 7, 0},
                           {3, -100, 3, 1800}}) {
        CAPTURE(it.secondsAgo);
        state.lives = it.lives;
        state.livesTimeStamp = ago(it.secondsAgo);
        // The second call must add nothing, which holds only if the first has moved the stamp on
        // by the lives it gave.
        for (int again = 0; again < 2; ++again) state.earth().catchUp(now);
        CHECK(state.lives == it.livesThen);
        CHECK(state.earth().restoreTime(now) == it.untilNext);
        // A stamp of 0 means that nothing is growing, so it has to be 0 exactly when there is no
        // wait.
        CHECK((state.livesTimeStamp == 0) == (it.untilNext == 0));
    }
}

TEST_CASE_FIXTURE(Fixture, "unlimited time lasts as long, however often it is looked at") {
    state.credit(parseJson(R"([{"type": "unlimit_life", "count": 1}])"));
    // The credit is one minute. Looks come every 700 milliseconds, so losing a fraction at each
    // would end the minute early. The last look, at 59.5 seconds, leaves half a second, and that
    // counts as 1.
    for (TimeStamp date = now; date < now + 60'000; date += 700) state.earth().catchUp(date);
    CHECK(state.unlimitLivesCount == 1);
    // One millisecond before the end a level is still free. At the end itself it costs a life, and
    // the half hour to the next one starts at the charge.
    state.earth().charge(now + 59'999);
    CHECK(state.lives == 5);
    state.earth().charge(now + 60'000);
    CHECK(state.lives == 4);
    CHECK(state.earth().restoreTime(now + 60'000) == 1800);

    // With its end comes a life.
    state.lives = 2, state.livesTimeStamp = now;
    state.unlimitLivesCount = 60, state.unlimitLivesTimeStamp = now;
    // Only one minute of the half hour has passed, so the third life cannot have grown; it comes
    // from the end of the unlimited time.
    state.earth().catchUp(now + 60'000);
    CHECK(state.lives == 3);
}

TEST_CASE_FIXTURE(Fixture, "new unlimited time and a new discount are added to what is left of the old") {
    // Of 600 seconds 500 are left after 100, and the new hour makes 4100. After 700 nothing is
    // left, and the 100 seconds too many must not be taken from the new hour.
    for (const auto& [secondsAgo, then] : {std::pair{100, 500 + 3600}, {700, 3600}}) {
        CAPTURE(secondsAgo);
        state.unlimitLivesCount = state.unlimitBalloonsCount = 600;
        state.unlimitLivesTimeStamp = state.unlimitBalloonsTimeStamp = ago(secondsAgo);
        // The discount stores its end and not its start. With secondsAgo at 100 this is ago(-500),
        // 500 seconds ahead, the same rest as for the lives.
        state.discontTimeStamp = ago(secondsAgo - 600);
        state.credit(parseJson(R"([{"type": "unlimit_life", "count": 60},
            {"type": "balloon_unlimit", "count": 60}, {"type": "discount_bank", "count": 60}])"));
        CHECK(state.earth().unlimitedTime(now) == then);
        CHECK(state.moon().unlimitedTime(now) == then);
        CHECK(state.discontTimeCount == then);
    }
}

TEST_CASE_FIXTURE(Fixture, "tasks, videos and the event count the time away once, over several starts") {
    state.reroll = 100;
    state.dailyQuestsArray = parseJson(R"([{"cooldown": 500, "timeout": 0}, {"timeout": 101}])");
    CHECK(toJson(loaded(SavedState::write(state, now), now + 100'000).dailyQuestsArray) ==
          toJson(state.dailyQuestsArray));  // he has not been shown any tasks
    // From here on the tasks count, since the state holds the tutorial that shows them to the
    // player.
    state.tutorials = {"btn_quest"};
    state.eventEnable = true, state.eventTimeEndCount = 1000, state.eventTimeStamp = now;
    // The first call sets up the list of videos from the catalogue, the second uses up one of the
    // two views and starts the 300 seconds until it comes back.
    state.actualizationAdvData();
    state.reduceAdvData("fortune");

    // The second start ends on the start screen, before the videos have caught up.
    const LocalState second = loaded(SavedState::write(state, now), now + 100'000);
    // The second state is saved at the date of its own start, so this start may count just the 100
    // seconds since then. Counted from the first save, the tasks would lose 300 seconds in all
    // instead of 200.
    LocalState third = loaded(SavedState::write(second, now + 100'000), now + 200'000);
    CHECK(third.reroll == 0);
    // The cooldown goes from 500 to 300. The timeout of 101 would fall below zero after 200
    // seconds and ends at 3, while a timeout of 0 stays as it is.
    CHECK(toJson(third.dailyQuestsArray) == R"([{"cooldown":300,"timeout":0},{"timeout":3}])");
    CHECK(third.eventTimeEndCount == 800);
    // A copy, so that the same waiting video can be looked at for two dates. After 200 seconds 100
    // of the 300 are left; after 300 the view is back, two again, and nothing is reloading.
    LocalState later = third;
    third.countVideosAway(now + 200'000);
    CHECK(third.advOfflineArray[0] == LocalState::VideoViews{"fortune", 1, 100, true});
    later.countVideosAway(now + 300'000);
    CHECK(later.advOfflineArray[0] == LocalState::VideoViews{"fortune", 2, 0, false});
}

TEST_CASE_FIXTURE(Fixture,
                  "after a start with the clock a year ahead nothing waits longer than it does anyway") {
    // The suffix makes the last product 64 bits wide. A year has 31'536'000'000 milliseconds, too
    // many for an int of 32 bits.
    constexpr TimeStamp ahead = now + 365 * 24 * 3600'000LL;
    state.lives = 1, state.livesTimeStamp = ahead;
    state.unlimitBalloonsCount = 600, state.unlimitBalloonsTimeStamp = ahead;
    state.lockedEpisodeAlias = "episode_1", state.curentOpenLevelAlias = "level_2";
    state.curentWorldEpisode = "episode_1";
    state.unlockEpisodeTimeCont = 4 * 3600, state.unlockEpisodeTimeStamp = ahead;
    state.reroll = 3600;
    state.dailyQuestsArray = parseJson(R"([{"cooldown": 500}])");
    state.eventEnable = true, state.eventTimeEndCount = 1000, state.eventTimeStamp = ahead;
    state.cms.set("offers_rotations", parseJson(R"({"is_enabled": true, "offers": [
        {"alias": "earth", "group_min": 0, "group_max": 9, "rotation": [
            {"alias": "a", "seconds": 100}, {"alias": "b", "seconds": 200}]}]})"));
    state.turnOffers(ahead);

    // The state itself is copied instead of calling loaded, because the read needs the offers that
    // were added to its catalogue. The file is written with the clock ahead and read with the
    // right one, so the stamps in it lie a year in the future.
    LocalState back = state;
    SavedState::read(SavedState::write(state, ahead), back, now);
    CHECK(back.reroll == 3600);
    CHECK(toJson(back.dailyQuestsArray) == R"([{"cooldown":500}])");
    // The first offer gets its own 100 seconds again, not a year and 100 seconds.
    CHECK(toJson(back.activeRotations) == R"([{"seconds":100,"offer":"a"}])");
    // Four hours are enough for everything: eight half hours fill the lives from 1 to 5, the 600
    // seconds for balloons and the 1000 of the event are over, and the gate, which had exactly
    // four hours to wait, opens level_3.
    back.catchUp(now + 4 * 3600'000);
    CHECK(back.lives == 5);
    CHECK(back.unlimitBalloonsCount == 0);
    CHECK(back.curentOpenLevelAlias == "level_3");
    CHECK(back.eventTimeEndCount == 0);
}

TEST_CASE_FIXTURE(Fixture, "offers take turns, and the first never comes again") {
    // Only the offer named earth may show up in the results. The others have a single step, a step
    // of no length, or a payment group that ends at 0, and are left out.
    state.cms.set("offers_rotations", parseJson(R"({"is_enabled": true, "offers": [
        {"alias": "earth", "group_min": 0, "group_max": 9, "rotation": [
            {"alias": "a", "seconds": 100}, {"alias": "b", "seconds": 200}, {"alias": "c", "seconds": 300}]},
        {"alias": "lonely", "group_min": 0, "group_max": 9, "rotation": [{"alias": "a", "seconds": 1}]},
        {"alias": "endless", "group_min": 0, "group_max": 9, "rotation": [{"seconds": 1}, {"seconds": 0}]},
        {"alias": "rich", "group_min": -1, "group_max": 0, "rotation": [{"seconds": 1}, {"seconds": 1}]}]})"));
    struct Case {
        int index, endedAgo;
        const char* shown;
    };
    // The first step, a, runs once; after it b and c alternate in rounds of 200 + 300 seconds.
    // Ended 500'000'250 seconds ago leaves 250 after whole rounds, which falls into c. A step
    // found this way is shown with its full length, so 10 seconds after c comes b with 200 and not
    // 190. An index of 7 has no step, and the rotation starts again with a.
    for (const Case& it : {Case{0, -40, R"([{"seconds":40,"offer":"a"}])"},
                           {0, 0, R"([{"seconds":200,"offer":"b"}])"},
                           {0, 200, R"([{"seconds":300,"offer":"c"}])"},
                           {2, 10, R"([{"seconds":200,"offer":"b"}])"},
                           {0, 500'000'250, R"([{"seconds":300,"offer":"c"}])"},
                           {7, 10, R"([{"seconds":100,"offer":"a"}])"}}) {
        CAPTURE(it.endedAgo);
        state.rotationsVo = {{"earth", it.index, now / 1000 - it.endedAgo}};
        state.turnOffers(now);
        CHECK(toJson(state.activeRotations) == it.shown);
    }
}

TEST_CASE_FIXTURE(Fixture, "a reward reaches the state, and the client state as a new total") {
    struct Case {
        const char *rewards, *clientState;
    };
    for (
        const Case& it : {
            // The totals build on atLevel3: 60 + 5 + 1 coins, 2 + 1 + 2 feathers under both
            // spellings, 1 + 2 spins. Lives and balloons may go beyond five. Counts of unlimited
            // time and of the discount are minutes, so 30 become 1800 seconds. In the last case no
            // entry is usable, whether negative, broken, text, far too large, without an alias, of
            // an unknown type or no object, so the client is told nothing.
            Case{R"([{"type": "coins", "count": 5}, {"type": "coins", "count": 1}])",
                 R"({"playerData":{"coins":66}})"},
            {R"([{"type": "feather", "count": 1}, {"type": "feathers", "count": 2}])",
             R"({"playerData":{"feathers":5}})"},
            {R"([{"type": "fortuna_spins", "count": 2}])", R"({"fortuna":{"spins":3}})"},
            {R"([{"type": "item", "alias": "Frog_Bubble", "count": 1},
                  {"type": "items", "items": [{"alias": "Owl", "count": 4}]}])",
             R"({"boosters":{"Frog_Bubble":{"alias":"Frog_Bubble","count":3},"Owl":{"alias":"Owl","count":4}}})"},
            {R"([{"type": "life", "count": 2}, {"type": "unlimit_life", "count": 30}])",
             R"({"lives":{"lives":7,"unlimit_life":1800}})"},
            {R"([{"type": "balloon", "count": 1}, {"type": "balloon_unlimit", "count": 2}])",
             R"({"balloons":{"balloons_count":6,"balloons_unlimit_time":120}})"},
            {R"([{"type": "discount_bank", "count": 10}])",
             R"({"DiscountData":{"discount_bank":600,"flag_show":false}})"},
            {R"([{"type": "coins", "count": -5}, {"type": "coins", "count": 1.5}, {"type": "coins", "count": "9"},
                  {"type": "coins", "count": 1e300}, {"type": "item", "count": 1}, {"type": "gold", "count": 1}, 7])",
             "{}"},
        }) {
        // Each case starts afresh, or the rewards of one would add to the totals of the next.
        state = atLevel3();
        // Both ran out long ago, and nobody has looked since.
        state.unlimitLivesCount = 60, state.unlimitLivesTimeStamp = ago(5000),
        state.discontTimeStamp = ago(5000);
        // The credit changes the state and returns the rewards with their new totals, which
        // readRewards turns into the shape the client keeps.
        const Value answer = Value::object({{"rewards", state.credit(parseJson(it.rewards))}});
        CHECK(toJson(SrvReward::readRewards(answer)) == it.clientState);
    }
    // A price above the 60 coins or below zero is refused and takes nothing, so the full 60 can
    // still be paid afterwards.
    CHECK_FALSE(state.takeCoins(61));
    CHECK_FALSE(state.takeCoins(-1));
    CHECK(state.takeCoins(60));
    // There are two of them, so the third use finds none. The count has to stop at 0.
    for (int use = 0; use < 3; ++use) state.delOneItem("Frog_Bubble");
    CHECK(state.items[0].count == 0);
}

TEST_CASE_FIXTURE(Fixture,
                  "the merge takes the world of a server that is ahead or level, and not of one behind") {
    struct Case {
        const char *server, *then;
        bool taken;
    };
    // The player is at level_3. A server at level_2 is behind, so its lives, scores, stars and
    // helpers are ignored. One at level_120 is ahead, but the catalogue ends earlier, so the
    // player lands on level_4.
    for (const Case& it : {Case{"level_4", "level_4", true},
                           {"level_3", "level_3", true},
                           {"level_2", "level_3", false},
                           {"level_120", "level_4", true}}) {
        CAPTURE(it.server);
        state = atLevel3();
        // With everything noted as pushed, nothing remains that the server has not heard of, and
        // its 9 feathers are taken as they are instead of being added to.
        notePush(state, now);
        merge(R"({"level": ")" + std::string(it.server) + R"(", "lives": 2, "life_time": 600, "coins": 999,
            "level_results": [{"alias": "level_1", "score": 555}], "level_stars": [{"alias": "level_1", "star": 2}],
            "ep_unlock": {"alias": "episode_2", "time_end": 50, "helpers": [8]},
            "feather": 9, "items": [{"alias": "Owl", "count": 1}]})");
        CHECK(state.curentOpenLevelAlias == it.then);
        CHECK(state.lives == (it.taken ? 2 : 5));
        // The server sends the seconds until the next life, the state keeps when its half hour
        // began: 600 to go means that it began 1200 seconds ago. If the server's world is not
        // taken, the five lives stay full and the stamp stays 0.
        CHECK(state.livesTimeStamp == (it.taken ? ago(1200) : 0));
        CHECK(state.levelScore("level_1") == (it.taken ? 555 : 100));
        CHECK(state.starsOf("level_1") == (it.taken ? 2 : 1));
        // The server sends helpers as numbers, the state keeps them as text.
        CHECK(state.helpers == (it.taken ? LocalState::Aliases{"8"} : LocalState::Aliases{}));
        // These two always come from the server, the coins never.
        CHECK(state.feather == 9);
        CHECK(state.items[0].alias == "Owl");
        CHECK(state.coins == 60);
    }
}

TEST_CASE_FIXTURE(Fixture, "a gate for which the server names no time does not open by itself") {
    state = atLevel3();
    notePush(state, now);
    merge(R"({"level": "level_3", "ep_unlock": {"alias": "episode_2", "time_end": 0}})");
    // A time_end of 0 taken as a time that has run out would open the gate here, a second later.
    state.catchUp(now + 1000);
    CHECK(state.lockedEpisodeAlias == "episode_2");
}

TEST_CASE_FIXTURE(Fixture, "what the server has not heard of lies over what it has") {
    const auto change = [&] {
        // After this the player has 5 feathers, 3 frogs, 2 spins and 4 lives. It runs before or
        // after a push is noted, and that order decides whether the server counts as knowing of
        // it.
        state.feather += 3, state.fortunaSpins += 1;
        state.addItem({"Frog_Bubble", 1});
        state.earth().charge(now);
        state.lockedEpisodeAlias = "episode_2", state.unlockEpisodeTimeCont = 600;
        state.lang = "de";
        state.setLevelScore("level_2", 900), state.setStars("level_2", 3);
        buffer->levelsProgress = {{"level_1", 100, 1}, {"level_2", 900, 3}};
    };
    // The closing brace is left out, so that a case can append what the server says about pushes.
    const std::string login = R"({"level": "level_3", "feather": 10, "fortuna_spins": 4, "lang": "en",
        "items": [{"alias": "Frog_Bubble", "count": 5}], "lives": 5, "ep_unlock": {},
        "level_results": [{"alias": "level_1", "score": 555}, {"alias": "level_2", "score": 200}],
        "level_stars": [{"alias": "level_1", "star": 2}, {"alias": "level_2", "star": 1}])";
    struct Case {
        const char* what;
        std::function<std::string()> happened;  // and what the login says of it
        int feathers, frogs, spins;
    };
    // When only the state before the change was noted, the difference is added to the server's
    // numbers: 10 + 3 feathers, 5 + 1 frogs, 4 + 1 spins. When the server is known to have had the
    // change, its numbers stand. When it cannot be told how much of the change has arrived, the
    // numbers here are kept, 5, 3 and 2, so that nothing is counted twice.
    for (const Case& it : {
             Case{"the last push has arrived, and the other device has gained something since",
                  [&] { return notePush(state, now), change(), std::string(); }, 13, 6, 5},
             {"a push got no answer, but has arrived",
              [&] {
                  // The push noted after the change got no answer, but the login names its number
                  // for this device. So the change is already in the 10 feathers and must not be
                  // added again.
                  notePush(state, now), change();
                  return R"(, "pushes": {"desk": )" + std::to_string(notePush(state, now)) + "}";
              },
              10, 5, 4},
             {"a push has arrived, but the server has an older memory back",
              [&] {
                  // The login names the older push although the newer one was confirmed. The
                  // difference to the older is not added once more, and the server's numbers
                  // stand.
                  const std::string old = std::to_string(notePush(state, now));
                  change(), confirmPush(state, notePush(state, now));
                  return R"(, "pushes": {"desk": )" + old + "}";
              },
              10, 5, 4},
             {"a push got no answer, and a server does not tell",
              [&] { return notePush(state, now), change(), notePush(state, now), std::string(); }, 5, 3, 2},
             {"the server kept no progress until now",
              [&] { return change(), state.isFBRewardRecived = true, std::string(R"(, "pushes": {})"); }, 5,
              3, 2},
         }) {
        CAPTURE(it.what);
        state = atLevel3();
        state.deviceId = "desk";
        const std::string told = it.happened();
        merge(login + told + "}");
        CHECK(state.feather == it.feathers);
        CHECK(state.stockOf("Frog_Bubble") == it.frogs);
        CHECK(state.fortunaSpins == it.spins);
        // Whatever became of the pushes, each level keeps its better score: 555 from the server
        // over 100, and 900 from here over 200. The stars follow the same rule.
        CHECK(state.levelScore("level_1") == 555);
        CHECK(state.starsOf("level_1") == 2);
        CHECK(state.levelScore("level_2") == 900);
        CHECK(state.starsOf("level_2") == 3);
        CHECK(buffer->levelsProgress.size() == 2);
        // In the cases with 10 feathers the server has had the change, so its own lives, gate and
        // language stand and the checks below do not apply.
        if (it.feathers == 10) continue;
        CHECK(state.lives == 4);
        CHECK(state.lockedEpisodeAlias == "episode_2");
        CHECK(state.lang == "de");
    }
    // This goes on from the last case, which left 5 feathers and 3 frogs. Another change makes 8
    // and 4, and a server that is still at level_1 with none of either must not wipe them out.
    change();
    merge(R"({"level": "level_1", "feather": 0, "fortuna_spins": 1, "items": [], "lives": 5})");
    CHECK(state.feather == 8);
    CHECK(state.stockOf("Frog_Bubble") == 4);
}

TEST_CASE_FIXTURE(Fixture, "a push that the server has refused says nothing of what it knows") {
    confirmPush(state, notePush(state, now));
    state.feather += 3;
    // The confirmed push with 2 feathers stays the one to compare with, so the 3 gained since are
    // added to the server's 10. If the refused push still counted, they might be taken for known
    // and be lost.
    forgetPush(state, notePush(state, now));
    merge(R"({"level": "level_3", "feather": 10})");
    CHECK(state.feather == 13);
}

TEST_CASE_FIXTURE(Fixture,
                  "a purchase that tells of the server's goods brings nothing twice, and nothing back") {
    confirmPush(state, notePush(state, now));
    state.unlimitLivesCount = 3600, state.unlimitLivesTimeStamp = now;
    // The same piece of JSON serves as what the purchase tells and as what the next login tells,
    // which is how a double credit would come about. Every subcase has to end with one feather,
    // one frog and 3600 seconds.
    const std::string goods =
        R"("unlimit_life": 3600, "feather": 1, "items": [{"alias": "Frog_Bubble", "count": 1}])";
    SUBCASE("given here") {
        state.feather = 0;
        state.items.clear();
        confirmPush(state, notePush(state, now));
        // There is nothing here yet, so the server's feather and frog are taken over. The login
        // then tells of the same goods and must leave them at one instead of making two.
        takeGiven(parseJson('{' + goods + '}'), goodsOf(state), state, now);
        merge(R"({"level": "level_3", )" + goods + '}');
    }
    SUBCASE("given here, while a login is on its way") {
        state.feather = 0;
        state.items.clear();
        state.unlimitLivesCount = 0;
        confirmPush(state, notePush(state, now));
        takeGiven(parseJson('{' + goods + '}'), goodsOf(state), state, now);
        // The bought time is put in by hand here. The first login was answered before the purchase
        // and knows of no goods, so it must take nothing away; the second knows of them and must
        // add nothing.
        state.unlimitLivesCount = 3600;
        merge(R"({"level": "level_3", "feather": 0, "items": []})");
        merge(R"({"level": "level_3", )" + goods + '}');
    }
    SUBCASE("spent on another device") {
        // There are two feathers and two frogs here, and the server has one of each although a
        // push of two was confirmed. The missing ones were spent elsewhere, so the smaller number
        // is right.
        takeGiven(parseJson('{' + goods + '}'), goodsOf(state), state, now);
        merge(R"({"level": "level_3", )" + goods + '}');
    }
    SUBCASE("spent here, as a push on its way tells") {
        const Value before = parseJson(R"({"feather": 2, "items": [{"alias": "Frog_Bubble", "count": 2}]})");
        state.deviceId = "desk";
        state.feather = 1;
        state.delOneItem("Frog_Bubble");
        const std::string number = std::to_string(notePush(state, now));
        // The purchase was answered before the push that tells of the spending arrived, so it
        // still names two of each. Taking these over would bring back what was spent. The login
        // then confirms the push by its number.
        takeGiven(before, goodsOf(state), state, now);
        merge(R"({"level": "level_3", "pushes": {"desk": )" + number + "}, " + goods + '}');
    }
    SUBCASE("spent here, as a push on its way tells, while a gift comes") {
        state.deviceId = "desk";
        state.feather = 1;
        state.items = {{"Frog_Bubble", 1}};
        const std::string number = std::to_string(notePush(state, now));
        // The answer still holds both frogs, of which one was spent here, and an Owl that is new.
        // The gift must not serve as a reason to bring the spent frog back.
        takeGiven(
            parseJson(R"({"items": [{"alias": "Frog_Bubble", "count": 2}, {"alias": "Owl", "count": 1}]})"),
            goodsOf(state), state, now);
        merge(R"({"level": "level_3", "pushes": {"desk": )" + number + "}, " + goods + '}');
    }
    CHECK(state.feather == 1);
    CHECK(state.stockOf("Frog_Bubble") == 1);
    CHECK(state.unlimitLivesCount == 3600);
}

TEST_CASE_FIXTURE(Fixture,
                  "no clock that goes wrong between a push and the next login gives or takes lives") {
    // The wrong clock shows five minutes after the epoch, less than one half hour, so a stamp
    // reckoned back from it by a whole period falls below zero.
    constexpr TimeStamp hour = 3600'000, in1970 = 5 * 60'000;
    struct Case {
        const char* what;
        TimeStamp wrong, then;  // what it shows first, and at the login
        int here, serverHas;
        int left;
    };
    for (const Case& it : {Case{"two hours back", now - 2 * hour, now - 2 * hour, 2, 2, 2},
                           {"two hours back, and one hour of play", now - 2 * hour, now - hour, 2, 4, 4},
                           {"two hours ahead, and right again", now + 2 * hour, now, 2, 2, 2},
                           {"in January 1970", in1970, in1970 + 1000, 4, 4, 4},
                           {"in January 1970 with a full set", in1970, in1970 + 1000, 5, 5, 5},
                           {"in January 1970, and right again", in1970, now, 4, 4, 4}}) {
        for (const bool isOldFile : {false, true}) {
            CAPTURE(it.what);
            CAPTURE(isOldFile);
            state = atLevel3();
            // A life that grows is 10 minutes under way, which matches the life_time of 1200
            // seconds in the login. A full set has the stamp 0.
            state.lives = it.here, state.livesTimeStamp = it.here < 5 ? now - 600'000 : 0;
            state.unlimitLivesCount = 4 * 3600, state.unlimitLivesTimeStamp = now;
            confirmPush(state, notePush(state, now));
            Value file = SavedState::write(state, now);
            // Old files note the lives as a single number: 5 for a full set, otherwise the moment
            // at which the set will be full. With 2 lives three are missing, 5400 seconds less the
            // 600 gone by, so that moment is 4800 seconds after now.
            if (isOldFile)
                file.edit("pushes").edit(0).edit("goods").set(
                    "lives", it.here == 5 ? Value(5) : Value(now - 600'000 + (5 - it.here) * hour / 2));
            // The state is read under the wrong clock and then caught up to the clock of the
            // login, so whatever time seems to pass between the two acts on it before the merge.
            state = loaded(file, it.wrong);
            state.catchUp(it.then);
            // Of the time left here and the server's hour the longer one must remain. A sum would
            // give the player time twice.
            const double unlimited = std::max(state.unlimitLivesCount, 3600.0);
            mergeLogin(
                parseJson(R"({"level": "level_3", "unlimit_life": 3600, "life_time": 1200, "lives": )" +
                          std::to_string(it.serverHas) + "}"),
                state, *buffer, it.then);
            CHECK(state.lives == it.left);
            CHECK(state.unlimitLivesCount == unlimited);
        }
    }
}

TEST_CASE_FIXTURE(Fixture,
                  "a push that an old file has noted in January 1970 tells a time, not millions of lives") {
    // The full set is due 35 minutes after the epoch, which is 2'100'000 milliseconds. Read as a
    // count instead of a date, this small number would mean as many lives.
    constexpr TimeStamp then = 5 * 60'000, full = then + 30 * 60'000;
    state.lives = 4, state.livesTimeStamp = then;
    confirmPush(state, notePush(state, then));
    Value file = SavedState::write(state, then);
    file.edit("pushes").edit(0).edit("goods").set("lives", full);
    state = loaded(file, then);
    mergeLogin(parseJson(R"({"level": "level_3", "life_time": 1200, "lives": 4})"), state, *buffer, then);
    CHECK(state.lives == 4);
}

TEST_CASE_FIXTURE(Fixture, "what was repaired twice gives feathers back only where both prices are known") {
    struct Row {
        bool isOldFile;  // it has noted the push without the repairs
        const char* answer;
        int feathers;
    };
    // The repair was done here after the confirmed push, and the server has it as well, so it was
    // paid for twice and 5 feathers are added to the server's 2. A note without repairs cannot
    // show this, and an answer without feathers gives no number to add to, so both leave 2.
    for (const auto& [isOldFile, answer, feathers] :
         {Row{false, R"({"level": "level_3", "feather": 2, "meta": ["meta_3"]})", 7},
          {true, R"({"level": "level_3", "feather": 2, "meta": ["meta_3"]})", 2},
          {false, R"({"level": "level_3", "meta": ["meta_3"]})", 2}}) {
        CAPTURE(isOldFile);
        CAPTURE(answer);
        state = atLevel3();
        confirmPush(state, notePush(state, now));
        state.metaQuests = {"meta_3"};
        Value file = SavedState::write(state, now);
        if (isOldFile) file.edit("pushes").edit(0).edit("goods").erase("repairs");
        state = loaded(file);
        // The price of the repair is added after the load, because loaded starts from the small
        // catalogue, which has no meta.
        state.cms.set("meta", parseJson(R"({"metas": [{"alias": "meta_3", "feather": 5}]})"));
        merge(answer);
        CHECK(state.feather == feathers);
    }
}

TEST_CASE_FIXTURE(Fixture, "the merge keeps the better of both where it can") {
    state.moonResults = {{"moon_1", 90}};
    state.lockedMoonEpisode = "moon_episode_2";
    state.openedGate = "episode_2";
    state.unlimitLivesCount = state.unlimitBalloonsCount = 3000;
    state.unlimitLivesTimeStamp = state.unlimitBalloonsTimeStamp = now;
    state.bonusLevels = {{"a", 1}, {"b", 0}};
    // The answer mixes worse, missing and unknown results: level_1 scores less than here, level_2
    // is null, level_3 and level_4 have no stars, and level_5 is not in the catalogue.
    merge(R"({"level": "level_4", "unlimit_life": 30,
        "level_results": [{"alias": "level_1", "score": 1}, null, {"alias": "level_3"}, {"alias": "level_4"},
                          {"alias": "level_5"}],
        "eplv": [{"alias": "a", "done": 0}, {"alias": "b", "done": 1}, {"alias": "c", "done": 0}],
        "moon": {"level": "moon_7", "unlimit_life": 1000, "lives": 1, "life_time": 600,
                 "level_results": {"moon_1": 10, "moon_2": 20, "moon_6": 60}}})");
    // The 90 from here beats the server's 10, moon_2 is new, and moon_6 is dropped because the
    // catalogue does not know it. For the same reason the server's moon_7 becomes moon_2, the last
    // one there is.
    CHECK(toJson(toValue(state.moonResults)) == R"({"moon_1":90,"moon_2":20})");
    CHECK(state.curentOpenMoonLevelAlias == "moon_2");
    CHECK(state.curentMoonEpisode == "moon_episode_2");
    CHECK(state.lockedMoonEpisode.empty());
    CHECK(state.openedGate.empty());  // no feast for a gate that he has long passed
    CHECK(state.balloons == 1);
    // With these numbers the lives keep their 3000 seconds against the server's 30, while the
    // balloons end with 4000 from 3000 here and 1000 there.
    CHECK(state.unlimitLivesCount == 3000);
    CHECK(state.unlimitBalloonsCount == 4000);
    // A bonus level is done if either side says so; the one that only the server knows is added as
    // it is.
    CHECK(state.bonusLevels == std::vector<LocalState::BonusLevel>{{"a", 1}, {"b", 1}, {"c", 0}});
    // Results without stars get all three, and go back to the server.
    CHECK(state.levelResults.size() == 4);
    // The size of 4 shows that level_5 has not been taken. All four go back to the server: level_1
    // is better here, level_2 was null in the answer, and the other two have gained stars.
    CHECK(state.starsOf("level_3") == 3);
    // So does the one that it has not named.
    CHECK(buffer->levelsProgress.size() == 4);
    CHECK(state.ignorRebootStatus);
    // Nor is the moon of a server that is behind taken.
    merge(R"({"level": "level_4", "moon": {"level": "moon_1", "lives": 4}})");
    // The moon is judged by its own level: moon_1 is behind the moon_2 reached above, so the 4
    // balloons are ignored although the earth of this server is level.
    CHECK(state.balloons == 1);
}

TEST_CASE_FIXTURE(Fixture, "what was done on either device is done after the merge") {
    // The server's key stands next to the field it is merged into. The two can differ, as with
    // opened_chests and chests.
    constexpr std::pair<const char*, LocalState::Aliases LocalState::*> lists[]{
        {"tutorials", &LocalState::tutorials},
        {"tucans", &LocalState::tucans},
        {"opened_chests", &LocalState::chests},
        {"meta", &LocalState::metaQuests},
        {"globq", &LocalState::globalQuests}};
    for (const auto& [key, done] : lists) {
        CAPTURE(key);
        state.*done = {"here", "on both"};
        mergeLogin(Value::object({{key, Value::list({"on both", "there"})}}), state, *buffer, now);
        // Entries from here come first and keep their order, new ones from the server follow, and
        // what both have appears once.
        CHECK(state.*done == LocalState::Aliases{"here", "on both", "there"});
    }
}

TEST_CASE_FIXTURE(Fixture, "in the merge a key that is absent or of a wrong type changes nothing") {
    for (const char* answer :
         {"{}", R"({"level": "level_3"})", R"({"level": 4, "lives": 0, "moon": []})",
          R"({"level": "level_3", "lives": "0", "level_results": {}, "level_stars": 0, "feather": null,
              "items": "none", "lang": 1, "mobile_bonus": "yes", "ep_unlock": 1, "daily": {"day": "one"},
              "moon": {"level": "moon_1", "lives": [], "level_results": 5, "lock": "x"}})"}) {
        CAPTURE(answer);
        // The state is not reset between the answers, so a change made by one of them would still
        // show up after the next. In the third the level is a number, and so even its valid 0
        // lives are not taken.
        merge(answer);
        // The merge may leave a note in pushes. It is cleared, since atLevel3 has none and the
        // comparison covers every field.
        state.pushes.clear();
        checkSame(state, atLevel3());
    }
}

TEST_CASE_FIXTURE(Fixture, "lives that the server gives without a time grow all the same") {
    for (const char* answer :
         {R"({"level": "level_3", "lives": 0})", R"({"level": "level_3", "lives": 0, "life_time": 0})"}) {
        CAPTURE(answer);
        state = atLevel3();
        merge(answer);
        // A missing time and a time of 0 both mean that the half hour begins at the merge, so one
        // period later there is one life. Without a stamp the player would stay at 0.
        state.earth().catchUp(now + LocalState::LIVE_RESTORE_TIME * 1000);
        CHECK(state.lives == 1);
    }
}

TEST_CASE_FIXTURE(Fixture,
                  "the next daily bonus comes with the player's midnight, and a missed day is missed") {
    struct Case {
        const char* zone;  // the sign counts westwards
        int hoursAgo;      // when the last one was offered or taken
        bool taken;
        int last, next;  // 0: none today
    };
    // Calendar days count, not 24 hours. At 8 o'clock, 7 hours ago is today and 9 hours ago is
    // yesterday; 31 hours are still yesterday, but 33 reach the day before, so the series starts
    // again at 1. After day 5 comes day 1. A bonus offered today and not taken stays at 3, one
    // left since yesterday is lost. In the zone EAST-10 it is 18 o'clock, so the border lies
    // between 17 and 19 hours.
    for (const Case& it : {Case{"UTC0", 7, true, 3, 0},  // it is 8 o'clock there
                           {"UTC0", 9, true, 3, 4},
                           {"UTC0", 31, true, 3, 4},
                           {"UTC0", 33, true, 3, 1},
                           {"UTC0", 9, true, 5, 1},
                           {"UTC0", 7, false, 3, 3},
                           {"UTC0", 9, false, 3, 1},
                           {"EAST-10", 17, true, 3, 0},
                           {"EAST-10", 19, true, 3, 4},
                           {"WEST10", 21, true, 3, 0},
                           {"WEST10", 23, true, 3, 4}}) {
        CAPTURE(it.zone);
        CAPTURE(it.hoursAgo);
        CAPTURE(it.taken);
        // The call of tzset makes the C library take over the new zone; setting the variable alone
        // need not be enough.
        setenv("TZ", it.zone, 1), tzset();
        state.dailyGift = {it.last, it.taken, ago(it.hoursAgo * 3600)};
        // The server names day 1 in each case. The day in the answer is replaced by the one worked
        // out from dailyGift, with 0 when there is nothing to take today.
        const Value answer = merge(R"({"daily": {"day": 1, "days": [1, 2, 3, 4, 5]}})");
        CHECK(answer["daily"].integer("day") == it.next);
    }
    // The zone holds for the whole process, so it is removed before other tests run.
    unsetenv("TZ"), tzset();
}

TEST_CASE_FIXTURE(Fixture, "the reward for connecting is paid once, however often it is announced") {
    // The key stays in the answer when the reward is paid and is gone the second time, so the
    // client can show it once. The coins rise once too, from 60 by the 30 of coinsFb.
    CHECK(merge(R"({"mobile_bonus": true})").has("mobile_bonus"));
    CHECK_FALSE(merge(R"({"mobile_bonus": true})").has("mobile_bonus"));
    CHECK(state.coins == 90);
    state = atLevel3();
    // An announcement with false is removed as well and pays nothing, even to a player who has not
    // had the reward yet.
    CHECK_FALSE(merge(R"({"mobile_bonus": false})").has("mobile_bonus"));
    CHECK(state.coins == 60);
}
