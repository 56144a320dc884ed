/*
 * Fills the stall with packs of coins and starts the purchase of one. fill() takes the discounted
 * packs, or the default ones if there are none, and ties each to a lot through a
 * BankItemComponent. writeTexts() and buy() later read the pack back from that component instead
 * of choosing again, so what is priced and bought is what fill() placed. The first press on a buy
 * button locks them all for the rest of the window's life.
 */
#include "game/views/windows/shop/shop_window.h"

#include <algorithm>
#include <cmath>

#include "game/controller/shop/store_purchase.h"
#include "game/dataBase/common/user_control.h"
#include "game/dataBase/discount/discount.h"
#include "game/dataBase/shop/shop.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/views/widgets/texts.h"
#include "game/views/windows/viralQuest/viral_quest_window.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Ref;
using tarvex::Composition2D;
using tarvex::Text2D;

namespace {

/// Ties a place of the stall to the pack that stands in it.
struct BankItemComponent final : tarvex::ComponentBase {
    explicit BankItemComponent(Ref<BankItemData> item) : bankItem(std::move(item)) {}
    const Ref<BankItemData> bankItem;
};

const ShopProxy& shop() { return proxy<ShopProxy>(); }
// The pack must contain coins, as the product is used without a check. packsOf() drops the packs
// that have none before it sorts.
int coinsIn(const BankItemData& pack) { return pack.getProduct<CoinsProduct>()->count(); }

// ---- Which packs ----

BankSubData::Items packsOf(const BankSubData& list, std::string_view group) {
    const std::string_view here = screens::isOnMoon() ? BankItemLocation::MOON : BankItemLocation::EARTH;
    auto packs = list.generateItemsList([&](const BankItemData& item) {
        // The group may stand anywhere in the alias, so "bank_group" is also found in
        // "discount_bank_group". What keeps the two kinds apart is the list that is passed in.
        if (item.alias.find(group) == item.alias.npos || !item.getProduct<CoinsProduct>()) return false;
        if (item.location != BankItemLocation::ANYWHERE && item.location != here) return false;
        if (shop().isOnSale(item)) return true;
        tarvex::log::warning("The pack ", item.alias, " is not in the catalogue. It stays hidden.");
        return false;
    });
    // Packs with equal coins keep the order they had in the list, so the stall does not shuffle
    // them.
    std::ranges::stable_sort(packs, {}, [](const auto& pack) { return coinsIn(*pack); });
    return packs;
}

BankSubData::Items discountedPacks() {
    // An empty result means either no active discount or no discounted pack fit to show. fill()
    // treats both alike and turns to the default packs.
    if (!proxy<DiscountProxy>().isActive()) return {};
    return packsOf(shop().bankActive(), "discount_bank_group");
}

// ---- One pack ----

/// Nine icons share the six pictures. An unknown one gets the first.
int pictureOf(const BankItemData& pack) {
    constexpr int frames[]{0, 1, 2, 3, 4, 5, 3, 4, 5};
    // Only the last character of the icon's name counts. One ending in 7 gives frames[6], which is
    // picture 3. An empty name, a final 0 or a final letter gives picture 0.
    const int number = pack.icon.empty() ? 0 : pack.icon.back() - '0';
    return number >= 1 && number <= 9 ? frames[number - 1] : 0;
}

// Lives come before balloons: a pack with both shows only the lives. Null means that it has
// neither.
const IProduct* unlimitedTimeIn(const BankItemData& pack) {
    const IProduct* lives = pack.getProduct<InfinityLifeProduct>();
    return lives ? lives : pack.getProduct<InfinityBalloonsProduct>();
}

void showGoods(Composition2D& lot, const BankItemData& pack, bool discounted) {
    // The label depends on the list as well as on the pack: unlimited time changes it only among
    // discounted packs. The fields of the bonus are written for every label.
    lot.gotoLabel(!discounted ? "plain" : unlimitedTimeIn(pack) ? "bonusAndTime" : "bonus");
    lot.child<Composition2D>("iconPack").goTo(pictureOf(pack));
    lot.child<Composition2D>("bonus.iconPackBonus").goTo(pictureOf(pack));
    lot.child<Text2D>("txtCountCoins").setText(std::to_string(coinsIn(pack)));
    lot.child<Text2D>("bonus.txtCountCoinsBonus").setText(std::to_string(pack.countBonus));
}

void showUnlimitedTime(Composition2D& tag, const BankItemData& pack) {
    const IProduct* const time = unlimitedTimeIn(pack);
    tag.setVisible(time != nullptr);
    // Has to stand before the lines below, which read the product. The tag is already hidden at
    // this point.
    if (!time) return;
    tag.child("life").setVisible(time->is<InfinityLifeProduct>());
    tag.child("balloon").setVisible(!time->is<InfinityLifeProduct>());
    tag.child<Text2D>("addCount").setText(minutesText(time->count()));
}

/// How much less it costs than the price that is struck out, or how much more one gets.
std::string flagOf(const BankItemData& pack, int more) {
    // Without an old price there is nothing to compare, and the division below would have no valid
    // divisor. With a price of 7 and an old price of 10, part is 0.7 and the flag says 30.
    if (pack.oldPrice <= 0) return localized("window_shop_txt_percent", {more});
    const double part = ShopProxy::cataloguePrice(pack).amount / pack.oldPrice;
    return localized("window_shop_txt_cheaper", {static_cast<int>(std::lround(100 * (1 - part)))});
}

void showPrice(Composition2D& lot, const BankItemData& pack) {
    lot.child<Text2D>("btnBuy.txtCost").setText(shop().priceText(pack));
    lot.child("former").setVisible(pack.oldPrice > 0);
    lot.child<Text2D>("former.oldPrice")
        .setText(shop().formerPriceText(pack, pack.oldPrice, pack.salePercent));

    // The sale's percentage wins over the ordinary one. The flag is hidden when both are 0, even
    // if an old price would let flagOf() work out a number.
    const int more = pack.salePercent != 0 ? pack.salePercent : pack.percent;
    lot.child("iconPack2").setVisible(more != 0);
    lot.child<Text2D>("iconPack2.txtSale").setText(flagOf(pack, more));
}

// ---- The window ----

class ShopTextUpdateCommand final : public WindowTexts<ShopMediator> {
    void write(ShopMediator& window) override { window.writeTexts(); }
};

class ShopButtonsCommand final : public WindowButtons<ShopMediator> {
    void pressed(const std::string& name) override {
        // Every button other than btnBuy closes the window.
        if (name == "btnBuy") return window().buy(*buttonView());
        closeWindow();
    }
};

}  // namespace

ShopMediator::ShopMediator()
    : GameWindow(NAME, Priority::PRIORITY_HIGH, commands<ShopButtonsCommand, ShopTextUpdateCommand>()) {}

std::vector<Composition2D*> ShopMediator::lots() const {
    std::vector<Composition2D*> all;
    // Looks for lot_1, lot_2 and so on, and stops at the first name that is missing. The lots must
    // therefore be numbered without a gap.
    while (auto* lot = display()->getExemplarByName<Composition2D>("lot_" + std::to_string(all.size() + 1)))
        all.push_back(lot);
    return all;
}

void ShopMediator::fill() {
    BankSubData::Items packs = discountedPacks();
    const bool discounted = !packs.empty();
    if (!discounted) packs = packsOf(shop().bankDefault(), "bank_group");

    auto pack = packs.begin();
    for (Composition2D* lot : lots()) {
        lot->setVisible(pack != packs.end());
        // A lot without a pack is hidden and gets no component, which is how writeTexts() knows to
        // skip it. With more packs than lots, the ones left out are those with the most coins,
        // since the packs are sorted upwards.
        if (pack == packs.end()) continue;
        lot->addComponent<BankItemComponent>(*pack);
        // The pack is shown first and the iterator moves on afterwards, so it advances only when a
        // lot has been filled.
        showGoods(*lot, **pack++, discounted);
    }
    setVisible("btnViralQuest", ViralQuestMediator::isOffered());
    onTap(part("btnViralQuest"), {this, &ShopMediator::leadToViralQuest});
}

void ShopMediator::writeTexts() const {
    for (Composition2D* lot : lots()) {
        const auto* pack = lot->getComponent<BankItemComponent>();
        if (!pack) continue;
        showUnlimitedTime(lot->child<Composition2D>("unlimited"), *pack->bankItem);
        showPrice(*lot, *pack->bankItem);
    }
}

void ShopMediator::leadToViralQuest() {
    if (CommonProxy::userControlEnable()) closeThen({this, [] { openWindowIfOnline<ViralQuestMediator>(); }});
}

void ShopMediator::buy(const Composition2D& button) {
    // Sets the flag and reads its old value in one step, so a second press ends here. Nothing sets
    // it back.
    if (std::exchange(buying_, true)) return;
    Ref<BankItemData> pack;
    for (Composition2D* lot : lots()) {
        auto& its = lot->child<Composition2D>("btnBuy");
        its.setTouchable(false);
        // The lot is found by comparing the address of its button with the one pressed, so the
        // caller must pass the btnBuy view of a filled lot itself. The other buttons fade, and the
        // chosen one keeps its look.
        if (&its == &button) {
            pack = lot->getComponent<BankItemComponent>()->bankItem;
        } else {
            its.setAlpha(0.45);
        }
    }
    buyInStore(pack, TagPlace::BANK, TagCurrency::PACK, {this, [this] { close(); }});
}

void screens::openBank() { openWindow<ShopMediator>(); }

}  // namespace game
