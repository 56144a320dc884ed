#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/products/products.h"
#include "tarvex/utils/lists/map.h"

namespace game {

// ---- What is bought with coins ----

struct ShopItemType {
    static constexpr std::string_view SIMPLE = "simple";
    static constexpr std::string_view SPECIAL = "special";
    static constexpr std::string_view BOOSTER_PACK_IN_GAME = "shop_items_ingame";
    static constexpr std::string_view SHOP_ITEMS_STARTLEVEL = "shop_items_startlevel";
    static constexpr std::string_view LIFE_REFILL = "shop_life_refill";
    static constexpr std::string_view BALLOONS_REFILL = "shop_balloons_refill";
    static constexpr std::string_view CONTINUE_GAME = "shop_level_failend";
    static constexpr std::string_view LEVEL_UNLOCK = "shop_level_unlock";
    static constexpr std::string_view BUY_COINS = "buyCoins";
};

struct ShopItem : platform::Object {
    explicit ShopItem(std::string itemAlias) : alias(std::move(itemAlias)) {}

    /// What the request of a purchase names.
    const std::string alias;
    int cost = 0;
    /// Shown crossed out; 0 where there is none.
    int oldCost = 0;
    /// The kind of goods, for the analytics.
    std::string type;
};

/// So many boosters of one kind.
struct BoosterShopItem final : ShopItem {
    using ShopItem::ShopItem;

    /// `BOOSTER_PACK_IN_GAME` or `SHOP_ITEMS_STARTLEVEL`.
    std::string place;
    std::string boosterAlias;
    int count = 0;
    int sale = 0;
    std::string nameLocalization;
    std::string descriptionLocalization;
    std::string iconLink;
};

class BoostersShopSubData {
public:
    using Items = std::vector<platform::Ref<BoosterShopItem>>;
    using Filter = std::function<bool(const BoosterShopItem&)>;

    /// Before a level, an item has the alias of its booster. An empty place means either.
    platform::Ref<BoosterShopItem> getItem(std::string_view place, std::string_view alias) const;
    /// In the order of the catalogue.
    Items generateItemsList(std::string_view place = {}, const Filter& filter = {}) const;

    /// In the stead of an item of the same place and alias.
    void put(platform::Ref<BoosterShopItem> item);

private:
    Items items_;
};

struct SpecialBallOption {
    std::string alias;
    int count = 0;
};

/// More shots for a level that has run out of them.
struct FailEndShopItem final : ShopItem {
    using ShopItem::ShopItem;
    const std::vector<SpecialBallOption>& generateSpecialBallsList() const { return specialBalls; }

    /// A mode of play, the same with "_popup", "first_buy" or "offer".
    std::string mode;
    int attempt = 0;
    int countBalls = 0;
    std::vector<SpecialBallOption> specialBalls;
};

class FailEndShopSubData {
public:
    /// The last item of a mode prices all later attempts, too. Null for a mode without items.
    platform::Ref<FailEndShopItem> getShopItem(std::string_view mode, int attempt) const;

    void put(const platform::Ref<FailEndShopItem>& item) { items_.put(item, item->mode, item->attempt); }

private:
    tarvex::Map<platform::Ref<FailEndShopItem>, std::string, int> items_;
};

/// `count` lives or balloons for `cost` coins.
struct RefillSubData {
    int cost = 0;
    int count = 0;
};
using LifesRefillSubData = RefillSubData;
using BalloonsRefillSubData = RefillSubData;

// ---- What is bought in the store ----

struct BankItemLocation {
    static constexpr std::string_view ANYWHERE = "anywhere";
    static constexpr std::string_view EARTH = "earth";
    static constexpr std::string_view MOON = "moon";
};

struct Spent {
    std::string currencyType;
    double count = 0;
};

struct BankItemData final : platform::Object {
    explicit BankItemData(std::string itemAlias) : alias(std::move(itemAlias)) {}

    /// The name under which the store sells it: the second field of the alias.
    std::string storeId() const;
    Products getProductList(const std::function<bool(const IProduct&)>& filter = {}) const;
    /// Null when the item holds none of that kind.
    template <class Kind>
    const Kind* getProduct() const {
        for (const auto& product : receive) {
            if (const auto* found = dynamic_cast<const Kind*>(product.get())) return found;
        }
        return nullptr;
    }

    /// "bank;STORE-ID" or "offer;STORE-ID;BUTTON".
    const std::string alias;
    Spent spent;
    /// At most one of each kind.
    Products receive;
    std::string location;
    std::string icon;
    std::string textDescription;
    /// The badge: so much more than usual.
    int percent = 0;
    int salePercent = 0;
    double oldPrice = 0;
    /// Coins on top while a discount runs.
    int countBonus = 0;
};

class BankSubData {
public:
    using Items = std::vector<platform::Ref<BankItemData>>;
    /// The analytics' word for money.
    static constexpr std::string_view TYPE = "real";

    BankSubData() = default;
    explicit BankSubData(Items items) : items_(std::move(items)) {}

    platform::Ref<BankItemData> getItemByAlias(std::string_view alias) const;
    Items generateItemsList(const std::function<bool(const BankItemData&)>& filter = {}) const;
    bool empty() const { return items_.empty(); }

    void append(const Items& items) { items_.insert(items_.end(), items.begin(), items.end()); }

private:
    Items items_;
};

// ---- The words with which a purchase is reported ----

/// Where a purchase in the store began.
struct TagPlace {
    static constexpr std::string_view BANK = "bank";
    static constexpr std::string_view SALE = "sale";
    static constexpr std::string_view LOBBY = "lobby";
    static constexpr std::string_view INGAME = "ingame";
    static constexpr std::string_view LEVEL_START = "level_start";
};

/// What kind of thing it was.
struct TagCurrency {
    static constexpr std::string_view PACK = "pack";
    static constexpr std::string_view SALE = "sale";
    static constexpr std::string_view STARTERPACK = "starterpack";
    static constexpr std::string_view BEGINNER = "beginner";
    static constexpr std::string_view LIFE = "life";
    static constexpr std::string_view BALLOON = "moon_life";
    static constexpr std::string_view FINISH_PACK = "finish_pack";
    static constexpr std::string_view LIFES_REFILL = "lifes_refill";
    static constexpr std::string_view DYNAMIC = "dynamic";
    static constexpr std::string_view SMART = "smart";
};

}  // namespace game
