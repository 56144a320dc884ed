/*
 * Keeps the list of limited-time offers and the names of the two that have their turn. Data enters
 * through updateData, that of the settings file included, and OffersParser matches it to known
 * offers by alias, so a repeated one is updated in place. Commands remove offers and ask the
 * server for a rotation, while noteQuery and wantsRotation space those questions out.
 */
#include "game/dataBase/offers/offers.h"

#include <algorithm>

#include "game/dataBase/ask.h"
#include "game/dataBase/data_file.h"
#include "game/dataBase/shop/shop.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/shop.h"
#include "game/lookup.h"
#include "game/proxies.h"
#include "platform/core/clock.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Notification;
using platform::Ref;
using platform::Value;

namespace {

constexpr std::int64_t pauseBetweenQueriesMs = 60'000;

const ShopProxy& shop() { return proxy<ShopProxy>(); }

}  // namespace

// ---- One offer ----

void OfferShopItem::addReward(const Value& reward) {
    const Ref<IProduct> product = readReward(reward, true);
    if (product && !product->is<ChicksProduct>() && !product->is<DiscountProduct>())
        rewards.push_back(product);
}

Ref<BankItemData> OfferData::bankItem() const {
    // The catalogue key has three parts: offer "currency" with item "a1" is looked up as
    // "offer;currency;a1". An item found but not on sale counts as missing, too.
    auto item = shop().bankOffers().getItemByAlias("offer;" + alias + ";" + shopItem.alias);
    if (item && shop().isOnSale(*item)) return item;
    tarvex::log::warning("The offer ", alias, " is not in the catalogue. It stays hidden.");
    return nullptr;
}

std::string OfferData::priceText() const { return shop().priceText(*bankItem()); }

std::string OfferData::formerPriceText() const {
    return shopItem.hardOld > 0 ? shop().formerPriceText(*bankItem(), shopItem.hardOld, shopItem.hardSale)
                                : "";
}

// ---- Reading ----

struct OffersParser {
    static void parse(OffersProxy& offers, const Value& data) {
        // Rotations are read first, so a turn can set the time only of an offer known from earlier
        // data. Where "offers" has the same alias, its "time_left" is set afterwards and wins.
        for (const Value& turn : data["rotationOffers"].items()) readRotation(offers, turn);
        if (data["logicOffers"].isObject()) {
            // Saved for later: GetSmartOffersInfoCache sends this state to the server, and
            // wantsRotation reads its "Pool".
            OfflineProxy::get().smartOffersLogic = data["logicOffers"];
            OfflineProxy::get().save();
        }
        for (const Value& block : data["offers"].items()) readOffer(offers, block);
    }

    static void readRotation(OffersProxy& offers, const Value& turn) {
        if (!turn["offer"].isText()) return;
        // A name with "moon" in it, such as "bpack_moon", takes the moon's turn; any other takes
        // the planet's.
        const std::string alias = storeNameOf(turn.text("offer"));
        (alias.find("moon") == alias.npos ? offers.activeOfferPlanet_ : offers.activeOfferMoon_) = alias;
        if (const auto offer = offers.getOfferByAlias(alias))
            offer->time.setTimeLeft(turn.integer("seconds"));
    }

    static void readOffer(OffersProxy& offers, const Value& block) {
        const std::string alias = block.text("alias");
        if (alias.empty()) return;
        Ref<OfferData> offer = offers.getOfferByAlias(alias);
        // Both names are const, so "clientAlias" counts only when the offer is first made.
        if (!offer)
            offer = offers.offers_.emplace_back(platform::make<OfferData>(alias, block.text("clientAlias")));
        offer->time.setTimeLeft(block.integer("time_left"));
        readKey(block, "text_title", offer->title);
        readKey(block, "text_animal_say", offer->animalSay);
        readKey(block, "animal", offer->animal);
        readKey(block, "back_alias", offer->back);
        readKey(block, "icon_alias", offer->btnIcon);
        for (const Value& event : block["events"].items()) {
            for (const auto& field : event.fields()) {
                // The word may stand under any key: {"type": "level_complete", "value": 12} gives
                // 12. Of several such events the last one stands.
                if (field.second.asText() == "level_complete") offer->levelCompleted = event.integer("value");
            }
        }
        // The whole item is replaced, rewards included, so reading an offer twice does not double
        // its rewards.
        if (block["bank"].isObject()) offer->shopItem = readPrice(block["bank"]);
    }

    static OfferShopItem readPrice(const Value& bank) {
        OfferShopItem item;
        item.alias = bank.text("alias");
        item.hard = bank.number("hard");
        item.hardOld = bank.number("hard_old");
        item.hardSale = bank.number("hard_sale");
        item.soft = bank.number("soft");
        item.text = bank.text("text");
        for (const Value& reward : bank["rewards"].items()) item.addReward(reward);
        return item;
    }
};

// ---- Commands ----

/// Whoever buys the offer of one world has had that of the other, too.
struct OffersRemoveCommand final : platform::Command {
    void execute(const Notification& notification) override {
        OffersProxy& offers = *model().get<OffersProxy>();
        // With "bpack" and "bpack_moon" active, naming either removes both; an alias without a
        // turn removes nothing. The predicate compares names only, so it stays valid while the
        // list shrinks.
        if (offers.isActive(notification.value().asText()))
            std::erase_if(offers.offers_, [&](const auto& offer) { return offers.isActive(offer->alias); });
        complete();
    }
};

namespace {

struct UpdateOffersCommand final : UpdateCommand<OffersProxy> {
    std::string wrongBodyMessage() const override {
        return "В теле оповещения для OffersUpdateCommand ожидался объект UpdateDataVO.";
    }
};

struct GetSmartOffersInfoCache final : platform::Command {
    void execute(const Notification&) override {
        const OfflineProxy& state = OfflineProxy::get();
        if (ConnectionObserver::isOnline()) {
            // Noted before the request goes out, so wantsRotation is already false while the
            // answer is awaited. Offline, nothing is noted.
            model().get<OffersProxy>()->noteQuery();
            ask<RequestSmartOffersCache>({.data = Value::object({{"logic", state.smartOffersLogic},
                                                                 {"payments", state.allRealPaymentsCount}}),
                                          .server = true});
        }
        complete();
    }
};

}  // namespace

// ---- All offers ----

void OffersProxy::onRegister() {
    onTransfer<UpdateOffersCommand>();
    on<OffersRemoveCommand>(GameNotifications::OFFERS_REMOVE);
    on<GetSmartOffersInfoCache>(GET_SMART_OFFERS);
    tarvex::Sample::requestContent(
        "settings/offers.json", {this, [this](const tarvex::Result& file) { updateData(dataOfFile(file)); }});
}

void OffersProxy::updateData(const Value& data) { OffersParser::parse(*this, data); }

Ref<OfferData> OffersProxy::getOfferByAlias(std::string_view alias) const {
    return findBy(offers_, &OfferData::alias, alias);
}

bool OffersProxy::isActive(std::string_view alias) const {
    // Both names are empty until a rotation comes; without the first check an empty alias would
    // count as active.
    return !alias.empty() && (alias == activeOfferPlanet_ || alias == activeOfferMoon_);
}

void OffersProxy::noteQuery() { quietUntilMs_ = platform::Clock::epochMs() + pauseBetweenQueriesMs; }

bool OffersProxy::wantsRotation() const {
    // Whoever has started offline knows only the turn that the device begins with.
    if (const bool neverAsked = quietUntilMs_ == 0; neverAsked) return true;
    if (platform::Clock::epochMs() < quietUntilMs_) return false;
    const Value& pool = OfflineProxy::get().smartOffersLogic["Pool"];
    // Without a pool, a turn is wanted only while the earth or the moon lacks a name.
    if (pool.isAbsent()) return !isActiveOfferAvalible();
    // A moment in epoch seconds, not a length of time: with 1000, a turn is wanted from 1001 on.
    // At 0 this rule wants none.
    const double cooldown = pool.number("cooldown");
    return cooldown > 0 && static_cast<double>(epochSeconds()) > cooldown;
}

}  // namespace game
