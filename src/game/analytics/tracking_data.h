#pragma once

#include <string>
#include <string_view>

#include "game/dataBase/analytics/buy_info.h"

// What the analytics know beside the game's own data, and the words that their reports share.

namespace game {

/// Who is reporting.
struct ServiceTrackingData {
    using Key = const char* const;
    static constexpr Key GUID = "Guid", GAME_GUID = "GameGuid", VERSION = "Version", PLATFORM = "Platform";
    static constexpr Key APPLICATION = "Application", APP_ALIAS = "AppAlias", APP_VERISON = "AppVersion";
    static constexpr Key HARDWARE_ID = "Hardware_Id", LOAD_PERCENT = "LoadPercent";
    static constexpr Key IS_INSTALL = "IsInstall", INSTALL_DATE = "InstallDate", SESSION_DATE = "SessionDate";

    struct Application {
        std::string appAlias;
        std::string appVersion;
    };

    /// Of this run.
    std::string guid;
    /// Of the level that is being played; empty between levels.
    std::string gameGuid;
    int version = 0;
    Application application;
    std::string platform;
    // Only a hosting page knows these two.
    bool isInstall = false;
    std::string installDate;
    /// The login has said whether this is an install.
    bool canSandInstallValue = false;
};

struct SocialTrackingData {
    using Key = const char* const;
    static constexpr Key SOCIAL_USER_ID = "SocialUser_Id", GENDER = "Gender", BIRTHDAY = "Birthday";
    static constexpr Key FB_TOKEN_FOR_BUISNESS = "fb_token_for_business", EMAIL = "Email";

    /// As the login has told it.
    std::string installDate;
};

struct GameTrackingData {
    using Key = const char* const;
    static constexpr Key LEVEL = "Level", USER_CURRENCY = "UserCurrency", ENTITY = "Entity";
    static constexpr Key STATUS_FINISH = "StatusFinish";
    static constexpr Key FINISH_STATUS_SUCCESS = "success", FINISH_STATUS_FAIL = "fail";
    static constexpr Key RECEIVED = "received", SPENT = "spent";

    // An entry of the lists of goods: {"currency": "soft", "type": "coins", "amount": 5}.
    static constexpr Key CURRENCY = "currency", TYPE = "type", AMOUNT = "amount";
    static constexpr Key SOFT = "soft", STARS = "stars", BOOSTER = "buster";
    static constexpr Key COINS = "coins", SCORE = "score", FEATHERS = "feathers";
    static constexpr Key LIFE = "life", BALLOON = "moon_life";
};

struct PaymentTrackingData {
    using Key = const char* const;
    static constexpr Key TAG_PLACE = "TagPlace", TAG_CURRENCY = "TagCurrency", TAG_TYPE = "TagType";
    static constexpr Key PURCHASE_DETAILS = "PurchaseDetails", BUY_GUID = "BuyGuid", TIME = "time";
    static constexpr Key PLACE_START_LEVEL = "level_start", PLACE_LOBBY = "lobby", PLACE_INGAME = "ingame";
    static constexpr Key PLACE_BANK = "bank", PLACE_SALE = "sale", PLACE_FORTUNE = "wheel";
    static constexpr Key CONTINUE_GAME = "continue_game", REAL = "real";

    /// The latest purchase.
    platform::Ref<BuyInfo> paymentInfo;
    /// How the server wants each ware labelled: its three tags under "life", "moon_life", "fortune", or the
    /// alias of a booster, of more shots or of a gated episode. The "TagType" of "fortune" has one per slot.
    platform::Value dsMetricsFields;

    /// Takes the tags of all wares that a client state lists.
    void readTags(const platform::Value& state);
};

}  // namespace game
