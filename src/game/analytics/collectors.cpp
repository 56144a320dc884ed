/*
 * Fills the payloads of five analytics events from the hub and the game's proxies, as they stand
 * when the call is made. The sender's keys go in first, and each collector then adds, replaces or
 * removes keys, so the order of the writes matters. The level events and purchases share the hub's
 * gameGuid: the start stores it, the finish reports and then clears it, and a purchase in between
 * carries it. A purchase is described by three separate answers drawn from one BuyInfo: what was
 * received, what was spent and where. Wares without a fixed name here are labelled by the server's
 * tags.
 */
#include "game/analytics/collectors.h"

#include <algorithm>
#include <array>

#include "game/analytics/analytics_proxy.h"
#include "game/dataBase/balloons/balloons.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/lookup.h"
#include "game/proxies.h"
#include "platform/core/clock.h"
#include "platform/core/date.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::Clock;
using platform::Value;
using screens::SalesPlace;

namespace {

using Service = ServiceTrackingData;
using Social = SocialTrackingData;
using Words = GameTrackingData;
using Payment = PaymentTrackingData;

/// The analysts' clocks are ahead of UTC.
std::string dateText(int hoursAhead) {
    // The offset is added to the instant before it is formatted as UTC, so the device's time zone
    // plays no part: epoch 0 with 3 hours ahead reads "1970-01-01 03:00:00".
    return platform::utcTimeText(Clock::epochMs() + hoursAhead * 3'600'000LL, "%Y-%m-%d %H:%M:%S");
}

bool isSummer() {
    const std::string month = platform::localTimeText(Clock::epochMs(), "%m");
    // Two-digit months sort as text in calendar order, so "04" to "10" are in while "03" and "11"
    // are out.
    return month >= "04" && month <= "10";
}

/// What is not known is left out.
Value entry(std::string_view currency, std::string_view type, double amount = 1) {
    Value made;
    if (!currency.empty()) made.set(Words::CURRENCY, currency);
    if (!type.empty()) made.set(Words::TYPE, type);
    // The amount is written even when both names are missing: entry({}, {}) holds nothing but an
    // amount of 1.
    made.set(Words::AMOUNT, amount);
    return made;
}

void addSender(const Service& service, Value& data) {
    data.set(Service::GUID, service.guid);
    data.set(Service::VERSION, service.version);
    data.set(Service::APPLICATION, Value::object({{Service::APP_ALIAS, service.application.appAlias},
                                                  {Service::APP_VERISON, service.application.appVersion}}));
    data.set(Service::PLATFORM, service.platform);
    data.set(Social::SOCIAL_USER_ID, proxy<PlayerProxy>().id());
}

void addFurthestLevel(Value& data) {
    // Without an unlocked level the key is not touched.
    if (const LevelData* level = world().lastUnlockedLevel()) data.set(Words::LEVEL, level->alias());
}

}  // namespace

// ---- The start ----

void CollectorPreload::collect(AnalyticsProxy& hub, Value& data) {
    const PlayerProxy& player = proxy<PlayerProxy>();
    addSender(hub.service, data);
    // addSender wrote the id whatever it was, so an empty one has to be taken out after that call.
    if (player.id().empty()) data.erase(Social::SOCIAL_USER_ID);
    data.set(Service::IS_INSTALL, hub.service.isInstall);
    // The two accepted values shrink to their first letter, "male" to "m"; for others the key is
    // left out.
    if (player.sex() == "male" || player.sex() == "female")
        data.set(Social::GENDER, player.sex().substr(0, 1));
    // A year of 0 stands for an unknown birthday. The stored month counts from 0 and nothing is
    // padded, so year 1990, month 0, day 5 becomes "1990-1-5".
    if (const BirthDate& born = player.birthDate(); born.year > 0) {
        data.set(Social::BIRTHDAY, std::to_string(born.year) + '-' + std::to_string(born.month + 1) + '-' +
                                       std::to_string(born.day));
    }
    if (!hub.service.installDate.empty()) data.set(Service::INSTALL_DATE, hub.service.installDate);
    addFurthestLevel(data);
    data.set(Service::SESSION_DATE, dateText(isSummer() ? 3 : 2));
}

void CollectorSession::collect(AnalyticsProxy& hub, Value& data) {
    CollectorPreload::collect(hub, data);
    data.set(Service::HARDWARE_ID, "");
}

// ---- Levels ----

namespace {

void addLevel(const Service& service, Value& data) {
    addSender(service, data);
    data.set(Service::GAME_GUID, service.gameGuid);
    data.set(Words::LEVEL, proxy<CurrentLevelProxy>().alias());
}

Value::List balances() {
    Value::List entries;
    const auto add = [&](std::string_view currency, std::string_view type, int amount) {
        // Goods that the player has none of are skipped, so the list can end up empty; the finish
        // event then leaves its key out.
        if (amount > 0) entries.push_back(entry(currency, type, amount));
    };
    add(Words::SOFT, Words::COINS, proxy<PlayerProxy>().coins());
    add(Words::SOFT, Words::FEATHERS, proxy<PlayerProxy>().feathers());
    add(Words::LIFE, Words::LIFE, proxy<HeartsProxy>().count());
    add(Words::BALLOON, Words::BALLOON, proxy<BalloonsProxy>().count());
    for (const auto& booster : proxy<BoostersProxy>().generateItemsList())
        add(Words::BOOSTER, booster->alias(), booster->count());
    return entries;
}

/// An empty one for what the analysts have no name for.
Value entityEntry(const std::string& id, int amount) {
    if (id == Words::COINS || id == Words::SCORE) return entry(Words::SOFT, id, amount);
    // The whole id goes on as the type under the one currency "stars", so the text after the
    // prefix can vary freely.
    if (id.starts_with("stars_")) return entry(Words::STARS, id, amount);
    if (proxy<BoostersProxy>().getItemByAlias(id)) return entry(Words::BOOSTER, id, amount);
    return Value::object();
}

Value entities(const InGameSessionInfo* attempt) {
    // Both lists are there from the start, so even without an attempt the event has "received" and
    // "spent", each empty.
    Value both = Value::object({{Words::RECEIVED, Value::list()}, {Words::SPENT, Value::list()}});
    if (!attempt) return both;
    for (const std::string& id : attempt->generateEntityIDList()) {
        const auto add = [&](const char* side, const EntityInfo* amount) {
            // An id may be known on one side only, hence the null check. A count of 0 is dropped;
            // an id without a name still adds its empty object.
            if (amount && amount->count() != 0) both.edit(side).push(entityEntry(id, amount->count()));
        };
        add(Words::RECEIVED, attempt->receivedEntityByID(id));
        add(Words::SPENT, attempt->spentEntityByID(id));
    }
    return both;
}

}  // namespace

void CollectorLevelStart::collect(AnalyticsProxy& hub, Value& data) {
    // addLevel reads the guid from the hub, so it has to be stored there first.
    hub.service.gameGuid = proxy<CurrentLevelProxy>().ingameSessionGUID();
    addLevel(hub.service, data);
}

void CollectorLevelFinish::collect(AnalyticsProxy& hub, Value& data) {
    addLevel(hub.service, data);
    if (Value::List held = balances(); !held.empty()) data.set(Words::USER_CURRENCY, std::move(held));
    data.set(Words::ENTITY, entities(proxy<CurrentLevelProxy>().info()));
    // Cleared last, since addLevel reports it above. CollectorBuy takes an empty guid to mean that
    // no level is running and leaves the key out.
    hub.service.gameGuid.clear();
}

// ---- Purchases ----

namespace {

Value spentEntry(const BuyInfoItem& paid, std::string_view network) {
    // Soft currency is reported as coins, whatever alias the item has.
    if (paid.type == Words::SOFT) return entry(Words::SOFT, CoinsProduct::ALIAS, paid.amount);
    if (paid.type != Payment::REAL) return entry(paid.type, paid.alias, paid.amount);
    // Real money is named after the network: "vk" gives the type "vk_voice" and "ok" gives "ok".
    // For another network the type is empty, so entry leaves it out.
    return entry(paid.type, network == "vk" ? "vk_voice" : network == "ok" ? "ok" : "", paid.amount);
}

Value tagged(const Value& tags) {
    return entry(tags.text(Payment::TAG_CURRENCY), tags.text(Payment::TAG_TYPE));
}

// Picks the label by the item's type. The item's own amount is not passed on: the entries made
// here have an amount of 1.
Value receivedEntry(const BuyInfoItem& item, const Value& tags) {
    if (item.type == ItemProduct::TYPE) {
        const BoosterItem* booster = proxy<BoostersProxy>().getItemByAlias(item.alias);
        if (!booster) return entry({}, {});
        return booster->isChosenBeforeLevel() ? tagged(tags[item.alias]) : entry(item.alias, item.type);
    }
    if (item.type == Words::SOFT) return entry(Words::SOFT, CoinsProduct::ALIAS);
    if (item.type == InfinityLifeProduct::TYPE) return entry(Words::LIFE, InfinityLifeProduct::TYPE);
    if (item.type == InfinityBalloonsProduct::TYPE) return entry(Words::BALLOON, InfinityLifeProduct::TYPE);
    // readTags files these two wares under the same words, so the item's type serves directly as
    // the key.
    if (item.type == Words::LIFE || item.type == Words::BALLOON) return tagged(tags[item.type]);
    return entry(item.type, item.type == Words::FEATHERS ? item.type : item.alias);
}

std::string_view offerCurrency(std::string_view offerType) {
    if (offerType == "currency") return "sale";
    if (offerType == "bpack") return "beginner";
    // An offer type not listed here gives an empty text, and the entry then has no currency.
    return offerType == "lifeoffer" ? "lifes_refill" : "";
}

std::string bankPack(const std::string& name) {
    // Matches "bank;coins_001" to "bank;coins_005" and turns them into "pack1" to "pack5". Another
    // name gives an empty text, so the bank entry goes without a type.
    for (const char number : {'1', '2', '3', '4', '5'}) {
        if (name == std::string("bank;coins_00") + number) return std::string("pack") + number;
    }
    return {};
}

/// From the window at the end of the shots, or from the panel that slides in before it.
bool isContinue(const BuyInfo& purchase) {
    return purchase.wasAt(SalesPlace::outOfShots) ||
           std::ranges::count(purchase.receivedItems(), Payment::CONTINUE_GAME, &BuyInfoItem::type) > 0;
}

/// Null for other wares. The purchase names it: by the time of the report the player is past the gate.
const EpisodeData* gatedEpisode(const BuyInfo& purchase) {
    const BuyInfoItem* const gate = findBy(purchase.receivedItems(), &BuyInfoItem::type, "unlock");
    return gate ? proxy<ProgressProxy>().getEpisodeByAlias(gate->alias) : nullptr;
}

bool isForMoney(const BuyInfo& purchase) { return purchase.generateCurrencyInfo().type == Payment::REAL; }

/// Most wares are named after the place where they were bought.
Value::List received(const BuyInfo& purchase, const Value& tags) {
    // The first case that fits decides: an offer, a spin, the bank, a continued level, then the
    // goods themselves. One purchase can fit several, so moving a test changes what is reported.
    const std::string pack = purchase.getAddition(BuyInfo::PRODUCT_PACK_NAME).asText();
    if (purchase.hasAddition(BuyInfo::OFFER_TYPE))
        return {entry(offerCurrency(purchase.getAddition(BuyInfo::OFFER_TYPE).asText()), "pack1")};
    // The bank may have been opened from the wheel; a spin is never paid with money.
    if (purchase.wasAt(SalesPlace::wheel) && !isForMoney(purchase)) {
        // The wheel has one currency but a type for each slot, keyed by the slot's number as text.
        // A purchase with the ID "3" takes the type stored under "3".
        const Value& wheel = tags["fortune"];
        const std::string slot = purchase.getAddition(BuyInfo::ID).asText();
        return {entry(wheel.text(Payment::TAG_CURRENCY), wheel[Payment::TAG_TYPE].text(slot))};
    }
    if (purchase.wasAt(SalesPlace::bank)) return {entry("pack", bankPack(pack))};
    // The tags for more shots are filed under the alias of the attempt, and the pack's name is
    // looked up as that alias.
    if (isContinue(purchase)) return {tagged(tags[pack])};

    Value::List entries;
    if (const EpisodeData* gated = gatedEpisode(purchase)) {
        // The tags are those of the episode after the one that the purchase names. Where none
        // follows, the list stays empty.
        if (gated->next()) entries.push_back(tagged(tags[gated->next()->alias()]));
    } else {
        for (const BuyInfoItem& item : purchase.receivedItems()) entries.push_back(receivedEntry(item, tags));
    }
    return entries;
}

/// Null where nothing is known to be sold.
const char* placeOf(const BuyInfo& purchase) {
    struct Place {
        bool forMoney;
        SalesPlace screen;
        const char* tag;
    };
    // Searched from the top, so the first fitting row counts. The kind of payment is part of the
    // match: "lobby" is given for money at extraLives and for other payment at lobby, while money
    // spent at level alone finds no row.
    const std::array places{
        Place{true, SalesPlace::bank, Payment::PLACE_BANK},
        Place{true, SalesPlace::offer, Payment::PLACE_SALE},
        Place{true, SalesPlace::extraLives, Payment::PLACE_LOBBY},
        Place{false, SalesPlace::wheel, Payment::PLACE_FORTUNE},
        Place{false, SalesPlace::level, Payment::PLACE_INGAME},
        Place{false, SalesPlace::levelStart, Payment::PLACE_START_LEVEL},
        Place{false, SalesPlace::lobby, Payment::PLACE_LOBBY},
    };
    const bool forMoney = isForMoney(purchase);
    for (const Place& place : places) {
        if (place.forMoney == forMoney && purchase.wasAt(place.screen)) return place.tag;
    }
    return nullptr;
}

}  // namespace

void CollectorBuy::collect(AnalyticsProxy& hub, Value& data) {
    // The purchase must be in the hub before this event is collected, because it is dereferenced
    // at once.
    const BuyInfo& purchase = *hub.payment.paymentInfo;
    addSender(hub.service, data);
    if (!hub.service.gameGuid.empty()) data.set(Service::GAME_GUID, hub.service.gameGuid);
    addFurthestLevel(data);
    // Replaces the furthest level written just above, so the two steps must keep this order. An
    // order of -1 means there is no current level, and the furthest one stays.
    if (const auto& level = proxy<CurrentLevelProxy>(); level.order() != -1)
        data.set(Words::LEVEL, level.alias());
    if (const char* place = placeOf(purchase)) data.set(Payment::TAG_PLACE, place);
    data.set(Payment::BUY_GUID, tarvex::GloballyUniqueIdentifier::create());
    data.set(Payment::PURCHASE_DETAILS,
             Value::object({{Words::RECEIVED, received(purchase, hub.payment.dsMetricsFields)},
                            {Words::SPENT, spentEntry(purchase.generateCurrencyInfo(), hub.service.platform)},
                            {Payment::TIME, dateText(3)}}));
}

}  // namespace game
