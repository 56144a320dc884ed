#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/value.h"

namespace game {

class EventState;

/// Milliseconds since 1970, as `Clock::epochMs` gives them; 0 = not set, not running.
using TimeStamp = std::int64_t;

/// "level_12" → 12, "moon_episode_2" → 2; 0 where no number follows the last "_".
int aliasNumber(std::string_view alias);
/// 12 → "level_12".
std::string levelAlias(int number);
/// 3 → "moon_3".
std::string moonLevelAlias(int number);
/// A rotation names its offers without the prefix that they have in the store.
std::string storeNameOf(std::string_view rotatedOffer);

/// Prices come as numbers, or as texts with a decimal comma. Not a number where it is neither.
double priceOf(const platform::Value& price);
/// In whole cents. A price that is no number adds nothing.
double addMoney(double total, double price);

/// Everything that the server in the player's pocket knows of him, and the rules that need nothing else.
/// Plain data: `OfflineProxy` is the one of the running game. An empty text stands for "none"; counts of time
/// are seconds.
struct LocalState {
    static constexpr int LIVE_MAX_COUNT = 5;
    static constexpr int BALLOONS_MAX_COUNT = 5;
    static constexpr int LIVE_RESTORE_TIME = 1800;
    static constexpr int BALLOONS_RESTORE_TIME = 1800;
    static constexpr int ALL_STARS = 3;
    /// In the request of a spin of the wheel that a video has paid.
    static constexpr std::string_view ADV_MARKER = "Adv";

    // The types of rewards. Time is given in minutes.
    static constexpr std::string_view RWRD_COINS = "coins";
    static constexpr std::string_view RWRD_FEATHER = "feather";
    static constexpr std::string_view RWRD_FEATHERS = "feathers";
    static constexpr std::string_view RWRD_ITEM = "item";    // boosters of one kind
    static constexpr std::string_view RWRD_ITEMS = "items";  // and of several
    static constexpr std::string_view RWRD_LIFE = "life";
    static constexpr std::string_view RWRD_UNLIMIT_LIFE = "unlimit_life";
    static constexpr std::string_view RWRD_BALLOON = "balloon";
    static constexpr std::string_view RWRD_UNLIMIT_BALLOON = "balloon_unlimit";
    static constexpr std::string_view RWRD_FORTUNA_SPINS = "fortuna_spins";
    static constexpr std::string_view RWRD_DISCOUNT = "discount_bank";

    struct Item {
        std::string alias;
        int count = 0;
        bool operator==(const Item&) const = default;
    };
    struct LevelScore {
        std::string alias;  // empty: a hole in the list
        int score = 0;
        bool operator==(const LevelScore&) const = default;
    };
    struct LevelStars {
        std::string alias;
        int star = 0;
        bool operator==(const LevelStars&) const = default;
    };
    struct BonusLevel {
        std::string alias;
        int done = 0;  // 1 when won
        bool operator==(const BonusLevel&) const = default;
    };
    struct DailyGift {
        int day = 0;
        bool status = false;  // taken
        TimeStamp date = 0;   // when it was offered, or taken
        bool operator==(const DailyGift&) const = default;
    };
    struct Rotation {
        std::string alias;
        int index = 0;
        std::int64_t timeStamp = 0;  // the end of that entry, in seconds since 1970
        bool operator==(const Rotation&) const = default;
    };
    struct VideoViews {
        std::string alias;
        int countUse = 0;  // views left
        int ticker = 0;    // until they are refilled
        bool isReloading = false;
        bool operator==(const VideoViews&) const = default;
    };
    using Aliases = std::vector<std::string>;

    /// Lives or balloons: so many, since when the next one grows, and until when they are unlimited.
    struct GrowingSet {
        int count = 0;
        TimeStamp since = 0;                        // 0: the set is full
        std::optional<TimeStamp> unlimitedUntil{};  // unknown where an older game has noted the set
        bool operator==(const GrowingSet&) const = default;
        /// Grows what has grown until now.
        void catchUp(TimeStamp now);
        /// The next one comes in so many seconds.
        void growIn(int seconds, TimeStamp now);
    };
    struct Gate {
        std::string episode;  // empty: none waits
        TimeStamp opens = 0;  // 0: not by itself
        Aliases helpers;
        bool operator==(const Gate&) const = default;
    };
    /// What he can gain or spend on each of his devices.
    struct Goods {
        int feather = 0;
        int fortunaSpins = 0;
        std::vector<Item> items;
        GrowingSet lives;
        GrowingSet balloons;
        std::optional<Aliases> repairs;  // unknown where an older game has noted them
        Gate gate;
        std::string lang;
        bool operator==(const Goods&) const = default;
    };
    /// What the server was told, see docs/devices.md. The number is the time, and higher than the last.
    struct Push {
        TimeStamp number = 0;
        Goods goods;
        bool operator==(const Push&) const = default;
    };

    /// The rules data, "offline/cms.json": a block for each feature.
    platform::Value cms;

    // Who plays
    TimeStamp firstAuthTimeStamp = 0;  // 0: nobody has yet
    std::string fbId;
    std::string deviceId;
    std::string lang;
    bool hasMergedLogin = false;     // see login_merge.h
    platform::Value heardLogin;      // the server's answer to a late login, for the start that is to merge it
    platform::Value login;           // the server's name for the login that was merged, if it has one
    std::string mergeData;           // the snapshot that was last pushed
    bool ignorRebootStatus = false;  // the server has every level's result: it may refuse pushes
    std::vector<Push> pushes;        // the last that arrived, and those in doubt
    Aliases paidInvitations;         // the friends whose coming was rewarded
    Aliases takenMessages;           // "accept_life/1002": since the last push that arrived
    bool isFBRewardRecived = false;

    // Wallet, purchases and offers
    int coins = 0;
    int feather = 0;
    int fortunaSpins = 0;
    std::vector<Item> items;
    double userPaymentGroup = 0;  // the sum of the prices of all packs bought
    double allRealPaymentsCount = 0;
    bool isFirstBuyMade = false;
    Aliases creditedOrders;  // the purchases whose goods the player has got
    platform::Value smartOffersLogic = platform::Value::object();
    TimeStamp discontTimeStamp = 0;  // the end of the bank's discount
    double discontTimeCount = 0;
    std::vector<Rotation> rotationsVo;
    platform::Value activeRotations =
        platform::Value::list();  // {"seconds", "offer"} of each that he is shown

    // Lives, and the moon's balloons. `earth()` and `moon()` treat them alike.
    int lives = 0;
    TimeStamp livesTimeStamp = 0;  // the start of the period in which the next one grows
    double unlimitLivesCount = 0;
    TimeStamp unlimitLivesTimeStamp = 0;  // when that count was true
    bool flagInGameActiveEarth = false;   // a level was started and has not ended
    int balloons = 0;
    TimeStamp balloonsTimeStamp = 0;
    double unlimitBalloonsCount = 0;
    TimeStamp unlimitBalloonsTimeStamp = 0;
    bool flagInGameActiveMoon = false;

    // The world and its gate
    std::string curentOpenLevelAlias = "level_0";
    std::string curentWorldEpisode;
    std::vector<LevelScore> levelResults;  // level n at place n - 1
    std::vector<LevelStars> levelStars;
    std::string lockedEpisodeAlias;
    double unlockEpisodeTimeCont = 0;
    TimeStamp unlockEpisodeTimeStamp = 0;  // when that count was true
    Aliases helpers;
    /// The episode whose gate has opened on this device, until the player has seen it open.
    std::string openedGate;
    Aliases tutorials;
    std::vector<BonusLevel> bonusLevels;
    Aliases chests;

    // The moon
    std::string curentOpenMoonLevelAlias = "moon_1";
    std::string curentMoonEpisode;
    std::map<std::string, int, std::less<>> moonResults;
    std::vector<LevelStars> moonStars;
    std::string lockedMoonEpisode;

    // Quests and gifts
    Aliases metaQuests;
    Aliases globalQuests;
    Aliases tucans;
    std::optional<DailyGift> dailyGift;
    platform::Value dailyQuestsArray = platform::Value::list();  // in the form in which the server sends them
    std::vector<int> completedQuests;
    double reroll = 0;
    TimeStamp questsTimeStamp = 0;  // of the save that was loaded
    bool viralQuestDone = false;
    bool viralQuestPosted = false;

    // The rating event. `event()` alone reads and writes these.
    bool eventEnable = false;
    bool gotEventInfo = false;  // in this run
    platform::Value offlineEventData = nullptr;
    double eventTimeEndCount = 0;
    TimeStamp eventTimeStamp = 0;  // when that count was true
    platform::Value offlineEventReward = nullptr;
    std::string gotEventReward = "empty";

    // Rewarded videos
    std::vector<VideoViews> advOfflineArray;
    TimeStamp lastOnlineTimeStamp = 0;  // of the save that was loaded, until the videos have caught up

    // Privacy
    bool privacyConsentShowed = false;
    bool privacyRequestSent = false;
    std::string privacyRequestId;
    bool attributionValidated = false;

    bool operator==(const LocalState&) const = default;

    /// What a new player begins with.
    void begin(TimeStamp now);
    /// Empties the state for another player; what belongs to the device stays.
    void clearData();

    // The rules data. What is not found is absent.
    const platform::Value& getWorldEpisodeData(std::string_view aliasLevel) const;
    const platform::Value& getNextWorldEpisodeData(std::string_view aliasLevel) const;
    const platform::Value& getMoonEpisodeData(std::string_view aliasLevel) const;
    int worldLevelCount() const;
    int moonLevelCount() const;
    /// Makes this level the open one, and its episode the current one.
    void openLevel(int number);
    void openMoonLevel(int number);
    /// This level of the moon is won: the next one opens, or the lock before it shuts.
    void leadOnMoon(int won);
    /// The lock of the moon is paid for, or a friend has helped: the next level opens.
    void passMoonLock();
    /// The bank of this player: the entries for everybody, then those of his group in this category ("new",
    /// "discount_new"). Absent when he has none.
    platform::Value bankEntries(std::string_view category) const;
    /// What an item of the store costs and gives.
    const platform::Value& storeEntry(std::string_view storeId) const;

    // Paying
    bool isCredited(std::string_view orderId) const;
    /// Credits a list of {"type", "count", "alias"} and answers the new totals: the "rewards" block of an
    /// answer. Counts of time are minutes. An entry that makes no sense is skipped, with a line in the log.
    platform::Value credit(const platform::Value& rewards);
    /// Credits the "rewards" of an entry of the rules data, if it has any, and puts the totals into the
    /// answer.
    void payPrize(const platform::Value& entry, platform::Value& answer);
    /// False, and nothing is taken, when he has too few.
    [[nodiscard]] bool takeCoins(int price);
    int stockOf(std::string_view itemAlias) const;
    void addItem(const Item& item);
    void delOneItem(std::string_view itemAlias);

    // Results in the world
    /// 0 for a level that was never won.
    int levelScore(std::string_view alias) const;
    int starsOf(std::string_view alias) const;
    void setLevelScore(std::string_view alias, int score);
    void setStars(std::string_view alias, int star);
    /// The open level is the last one before a gate that is still shut.
    bool standsAtGate() const;
    /// No gate waits any more. The open level stays what it is.
    void clearGate();
    /// The same, and the level behind the gate is open.
    void passGate();

    // Daily tasks and the event
    void questSetProgress(std::string_view character, int count);
    void questSetCooldownById(int id, double count);
    /// Credits the first reward of that task, and answers `data` with the totals as its "rewards".
    platform::Value getRewardsDQ(int idTask, platform::Value data);

    // Rewarded videos; the placements are those of the rules data.
    VideoViews* getAdbEventByAlias(std::string_view alias);
    bool checkActiveByAlias(std::string_view alias) const;
    /// One view less; the first starts the time after which all come back.
    void reduceAdvData(std::string_view alias);
    /// Makes the records that are missing, and counts the time away.
    void actualizationAdvData();

    /// The lives or the balloons: the fields of a state, under common names. Their stamps are the only clock:
    /// every dial is worked out from them.
    struct Stock {
        int& count;
        TimeStamp& timeStamp;
        double& unlimited;
        TimeStamp& unlimitedTimeStamp;
        bool& inLevel;

        /// Grows what has grown until now, and lets the unlimited time run. It ends with a life.
        void catchUp(TimeStamp now);
        /// Seconds until the next one; 0 with a full set.
        int restoreTime(TimeStamp now) const;
        /// Seconds without limit that are left.
        int unlimitedTime(TimeStamp now) const;
        void put(const GrowingSet& set) { count = set.count, timeStamp = set.since; }
        /// The price of a level that was not won: one less, unless they are unlimited or none is left.
        void charge(TimeStamp now);
    };
    Stock earth();
    Stock moon();
    EventState event();

    // Time. A stamp that lies in the future, as the device's clock was set back, counts as now.

    /// Brings all that always runs up to now: both kinds of lives, the discount, the gate and the event.
    void catchUp(TimeStamp now);
    /// Ending the game in a level costs what giving up does. `then` is when it ended: what he lost grows back
    /// from there on.
    void payForLeftLevel(TimeStamp then);
    /// Tasks count down by themselves while the game runs: this takes the time since the save, once a start.
    void countTasksAway(TimeStamp now);
    /// The same for the rewarded videos. Without a stamp it does nothing.
    void countVideosAway(TimeStamp now);
    /// Which offer of each rotation he is shown.
    void turnOffers(TimeStamp now);

private:
    const platform::Value& placement(std::string_view alias) const;
    void catchUpDiscount(TimeStamp now);
};

// The records and their lists as answers, snapshots and the saved state hold them.
platform::Value toValue(const LocalState::Item& item);
platform::Value toValue(const LocalState::LevelScore& result);
platform::Value toValue(const LocalState::LevelStars& stars);
platform::Value toValue(const LocalState::BonusLevel& level);
platform::Value toValue(const LocalState::Rotation& rotation);
platform::Value toValue(const LocalState::VideoViews& views);
platform::Value toValue(const std::optional<LocalState::DailyGift>& gift);
platform::Value toValue(const LocalState::Push& push);
platform::Value toValue(const std::map<std::string, int, std::less<>>& scores);
inline platform::Value toValue(platform::Value plain) { return plain; }
template <class T>
platform::Value toValue(const std::vector<T>& records) {
    platform::Value::List list;
    list.reserve(records.size());
    for (const T& record : records) list.push_back(toValue(record));
    return list;
}

/// The first entry of a list whose `key` is this text; absent when there is none.
const platform::Value& findEntry(const platform::Value& list, std::string_view text,
                                 std::string_view key = "alias");

}  // namespace game
