/*
 * Reads the price lists into ShopProxy and answers what a thing costs and what a purchase gives.
 * Data enters through `updateData`: ShopParser fills the lists for coins and for money, then the
 * store is asked for its own prices, which arrive later through a callback. Until they do, `price`
 * falls back to the catalogue, so the same item may show another price on a later call. Goods of
 * bank items and products made on request both go through `readReward`.
 */
#include "game/dataBase/shop/shop.h"

#include <algorithm>
#include <typeindex>

#include "game/dataBase/texts/localized.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/lookup.h"
#include "game/services/in_app_billing_manager.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/words.h"

namespace game {

using platform::make;
using platform::Ref;
using platform::Value;
using tarvex::AppProxy;

// ---- Reading ----

namespace {

// The alias of the shop item comes from the entry, that of the booster from its "object"; the two
// may differ. Place and alias must be set before `put`, which looks for a former item by both.
void readBooster(BoostersShopSubData& boosters, std::string_view place, const Value& entry) {
    const Value& object = entry["object"];
    const auto item = make<BoosterShopItem>(entry.text("item_alias"));
    item->place = place;
    item->type = object.text("type");
    item->boosterAlias = object.text("alias");
    item->count = object.integer("count");
    item->cost = object.integer("cost");
    item->sale = object.integer("sale");
    item->nameLocalization = object.text("name");
    item->descriptionLocalization = object.text("description");
    item->iconLink = object.text("icon");
    boosters.put(item);
}

void readContinue(FailEndShopSubData& continues, const std::string& mode, const Value& entry) {
    const Value& object = entry["object"];
    const auto item = make<FailEndShopItem>(entry.text("alias"));
    // Mode and attempt are the keys under which `put` files the item, so they have to be filled in
    // before it is called.
    item->mode = mode;
    item->attempt = entry.integer("attempt");
    item->type = entry.text("type");
    item->cost = object.integer("cost");
    item->oldCost = object.integer("oldCost");
    item->countBalls = object.integer("count_balls");
    for (const Value& ball : object["special_balls"].items())
        item->specialBalls.push_back({ball.text("alias"), ball.integer("count")});
    continues.put(item);
}

void readRefill(RefillSubData& refill, const Value& block) {
    // An answer without this block keeps the former refill, where reading it anyway would
    // overwrite cost and count.
    if (block.isObject()) refill = {block.integer("buyCost"), block.integer("buyCount")};
}

/// A later product of a kind takes the place of the earlier one.
void readGoods(BankItemData& item, const Value& goods) {
    const std::string type = goods.text("type_currency");
    // Only goods of type "item" name an alias of their own; the others are given that of the bank
    // item.
    const std::string alias = type == "item" ? goods.text("item_alias") : item.alias;
    const auto product =
        readReward(Value::object({{"type", type}, {"count", goods["count"]}, {"alias", alias}}), true);
    if (!product) return;
    // The bonus is kept on the bank item, not in the product, so the product's count stays without
    // it.
    if (type == "coins") item.countBonus = goods.integer("count_bonus");
    // The kind is the dynamic class of the product; alias and count play no part. Coins of 100
    // followed by coins of 250 leave one product of 250, in the position of the first.
    const auto kindOf = [](const IProduct& one) { return std::type_index(typeid(one)); };
    const auto former = std::ranges::find_if(
        item.receive, [&](const auto& each) { return kindOf(*each) == kindOf(*product); });
    if (former == item.receive.end()) {
        item.receive.push_back(product);
    } else {
        *former = product;
    }
}

BankSubData::Items readBankItems(const Value& entries) {
    BankSubData::Items items;
    for (const Value& entry : entries.items()) {
        const std::string alias = entry.text("alias");
        // The prefix makes the store's name the second field, where `storeId` looks for it:
        // "gold5" becomes "bank;gold5". An alias containing "offer" is taken as it stands.
        const auto item = make<BankItemData>(alias.find("offer") == alias.npos ? "bank;" + alias : alias);
        item->icon = entry.text("icon");
        item->percent = entry.integer("percent");
        item->salePercent = entry.integer("sale");
        item->oldPrice = entry.number("oldPrice");
        item->textDescription = entry.text("text");
        item->location = entry.text("location");
        if (item->location.empty()) item->location = BankItemLocation::ANYWHERE;
        item->spent = {entry["spent"].text("type_currency"), entry["spent"].number("count")};
        for (const Value& goods : entry["receive"].items()) readGoods(*item, goods);
        items.push_back(item);
    }
    return items;
}

}  // namespace

struct ShopParser {
    static void parse(ShopProxy& shop, const Value& data);
    static void fillBank(ShopProxy& shop, const Value& block);
};

void ShopParser::parse(ShopProxy& shop, const Value& data) {
    for (const auto place : {ShopItemType::BOOSTER_PACK_IN_GAME, ShopItemType::SHOP_ITEMS_STARTLEVEL}) {
        const Value& entries = data[place]["items"];  // a list, or an object by any keys
        for (const Value& entry : entries.items()) readBooster(shop.boosters_, place, entry);
        for (const auto& field : entries.fields()) readBooster(shop.boosters_, place, field.second);
    }
    readRefill(shop.lifesRefill_, data["game_config"]["lives"]);
    readRefill(shop.balloonsRefill_, data["game_config"]["balloon"]);
    for (const Value& group : data["level_failend"]["modes"].items()) {
        for (const Value& entry : group["attempts"].items())
            readContinue(shop.failEnd_, group.text("alias"), entry);
    }
    // The order matters when both blocks bring an active list: the second replaces `bankActive_`,
    // while the first has already filled an empty `bankDefault_`.
    fillBank(shop, data["bank"]);
    fillBank(shop, data["bankOffers"]);
}

void ShopParser::fillBank(ShopProxy& shop, const Value& block) {
    const Value& options = block["options"];
    // Without an active list both the active and the default bank stay as they were, even if the
    // block has a "default".
    if (options["active"].isSet()) {
        shop.bankActive_ = BankSubData(readBankItems(options["active"]));
        // Filled only while empty, so later answers that change the active bank leave the
        // undiscounted one alone. If the block has no default entries, the active ones serve as
        // the default.
        if (shop.bankDefault_.empty())
            shop.bankDefault_.append(
                readBankItems(options[options["default"].size() ? "default" : "active"]));
    }
    shop.bankOffers_.append(readBankItems(block["bankOffersOptions"]));
}

// ---- The catalogue ----

struct UpdateShopDataCommand final : UpdateCommand<ShopProxy> {};

void ShopProxy::onRegister() { onTransfer<UpdateShopDataCommand>(); }

void ShopProxy::updateData(const Value& data) {
    ShopParser::parse(*this, data);
    askStoreForPrices();
}

/// Nothing waits for the answer.
void ShopProxy::askStoreForPrices() {
    // One request at a time, and none once details are known. A reply without details leaves the
    // list empty, so the next `updateData` asks again.
    if (askingStore_ || !storeItems_.empty()) return;
    // Returning before the flag is set lets a later update try again once the player is online and
    // billing is ready.
    if (!ConnectionObserver::isOnline() || !InAppBillingManager::isReady()) return;
    std::vector<std::string> ids;
    for (const Value& entry : OfflineProxy::get().cms["bank_mobile"]["entries"].items())
        ids.push_back(entry.text("storeId"));
    // Set before the call: if the callback ran at once, setting it afterwards would leave it true
    // and block further requests.
    askingStore_ = true;
    InAppBillingManager::loadItemDetails(ids, {this, [this](const platform::StoreReply& reply) {
                                                   tarvex::log::info("InAppBillingManager.loadItemDetails = ",
                                                                     reply.toValue());
                                                   askingStore_ = false;
                                                   storeItems_ = reply.itemDetails;
                                               }});
}

const platform::ItemDetails* ShopProxy::getProductDItailsByAlias(std::string_view storeId) const {
    return findBy(storeItems_, &platform::ItemDetails::itemId, storeId);
}

namespace {

/// The other social networks have a money of their own, and no store.
bool sellsThroughStore(const AppProxy& app) { return app.isMob() || app.isFB(); }

}  // namespace

bool ShopProxy::isFirstBuyFailend() { return TutorialProxy::isDue(TutorialStep::FIRST_BUY_FAILEND); }

bool ShopProxy::isOnSale(const BankItemData& item) const {
    // Written as a negation so that a count that is not a number is refused along with zero and
    // negative ones.
    if (!(item.spent.count > 0)) return false;
    // On mobile a price is not enough: the offline data must also hold an entry for the store id.
    return !model().get<AppProxy>()->isMob() || OfflineProxy::get().storeEntry(item.storeId()).isObject();
}

Price ShopProxy::price(const BankItemData& item) const {
    const AppProxy& app = *model().get<AppProxy>();
    if (!sellsThroughStore(app)) {
        const std::string network = tarvex::upperCase(app.platform());
        // The blank belongs to the currency, because Price joins figure and currency with nothing
        // between them.
        return {item.spent.count, " " + localized("window_shop_icon_" + network)};
    }
    // The store counts in millionths: 2990000 becomes 2.99. Dividing by a floating-point number
    // keeps the cents.
    if (const auto* details = getProductDItailsByAlias(item.storeId()))
        return {details->priceAmountMicros / 1e6, details->priceCurrencyCode};
    return cataloguePrice(item);
}

Price ShopProxy::cataloguePrice(const BankItemData& item) {
    return {item.spent.count, InAppBillingManager::catalogueCurrency()};
}

std::string ShopProxy::formerPriceText(const BankItemData& item, double oldPrice, double salePercent) const {
    const Price now = price(item);
    // The percentage is applied only to a price the store itself has named; otherwise the caller's
    // `oldPrice` is shown in the currency of the current price.
    if (!sellsThroughStore(*model().get<AppProxy>()) || !getProductDItailsByAlias(item.storeId()))
        return Price{oldPrice, now.currency}.text();
    // The percentage is added to the current price: 2.00 with 50 gives 3.00, not 4.00. Cents are
    // always written here, unlike in the branch above.
    return Price{now.amount + now.amount * salePercent / 100, now.currency}.textWithCents();
}

Ref<IProduct> ShopProxy::makeProduct(std::string_view type, int count, std::string_view alias) {
    constexpr std::string_view sold[] = {CoinsProduct::TYPE, ItemProduct::TYPE, InfinityLifeProduct::TYPE,
                                         FortuneProduct::TYPE};
    // Types outside this list give null before any record is read, even if `readReward` would know
    // them.
    if (!contains(sold, type)) return {};
    return readReward(Value::object({{"type", type}, {"count", count}, {"alias", alias}}), true);
}

Ref<IProduct> ShopProxy::makeProductFromObject(const Value& reward) {
    // Read first only to learn type, count and alias, whatever the form of the record;
    // `makeProduct` then applies its list of types and builds the product that is returned.
    const auto any = readReward(reward, true);
    if (!any || any->is<ChicksProduct>()) return {};
    return makeProduct(any->type(), any->count(), any->alias());
}

}  // namespace game
