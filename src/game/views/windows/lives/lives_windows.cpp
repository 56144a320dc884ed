/*
 * Sells lives for the earth and balloons for the moon through one shared set of code. What differs
 * is kept in two constant Stalls, and each window passes its own to the common base. The texts are
 * written from the shop and the stock, and the stock alone is redrawn when a tick or new data
 * arrives. A press closes the window first and then refills, asks friends, goes to the store or
 * makes a last offer.
 */
#include "game/views/windows/lives/lives_windows.h"

#include <array>
#include <cmath>

#include "game/controller/buy_lives.h"
#include "game/controller/shop/store_purchase.h"
#include "game/dataBase/balloons/balloons.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/shop/shop.h"
#include "game/game_notifications.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/views/offers/offers_content.h"
#include "game/views/windows/ask/ask_window.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::make;
using platform::Ref;

// Whatever the two windows do not share belongs in here, so that the functions below need few
// branches of their own.
struct LivesWindow::Stall {
    /// A time without limit: its bank item, and its parts in the layout.
    struct Ware {
        std::string_view alias, button, arch, length;
    };
    bool moon;
    std::array<Ware, 2> wares;  // the short one, the long one
    std::string_view savingKey;
    std::string_view nextKey;
    std::string_view tickNotification;
    std::string_view tagCurrency;
};

namespace {

using Stall = LivesWindow::Stall;

// The number in the name of a part says nothing about the time on sale: txtSale24h belongs to the
// 48h item, and the length shown is read from the item itself.
constexpr Stall earth{false,
                      {{{"bank;zq_1h_unlim", "btnBuySale1", "buyInfinity1h", "txtSale1h"},
                        {"bank;zq_48h_unlim", "btnBuySale24", "buyInfinity24h", "txtSale24h"}}},
                      "window_get_extra_lives_title_sale",
                      "window_lives_next",
                      GameNotifications::HEART_TICK,
                      TagCurrency::LIFE};

constexpr Stall moon{true,
                     {{{"bank;zq_1h_moon_unlim", "btnBuySale1", "buyInfinity1", "txtSale1h"},
                       {"bank;zq_48h_moon_unlim", "btnBuySale2", "buyInfinity2", "txtSale24h"}}},
                     "window_get_balloons_title_sale",
                     "window_balloons_next",
                     GameNotifications::BALLOONS_TICK,
                     TagCurrency::BALLOON};

// ---- What it shows ----

int refillCost(const Stall& stall) {
    const ShopProxy& shop = proxy<ShopProxy>();
    return stall.moon ? shop.balloonsRefill().cost : shop.lifesRefill().cost;
}

const LivesProxy& livesOf(const Stall& stall) {
    // Two returns instead of a conditional expression, as the two proxies are different types that
    // share only their base.
    if (stall.moon) return proxy<BalloonsProxy>();
    return proxy<HeartsProxy>();
}

/// Not on sale when the bank lacks the item, or the item its time.
struct Sale {
    Ref<BankItemData> item;
    int minutes = 0;
    explicit operator bool() const { return minutes > 0; }
};

Sale saleOf(const Stall& stall, const Stall::Ware& ware) {
    const Ref<BankItemData> item = proxy<ShopProxy>().bankDefault().getItemByAlias(ware.alias);
    if (!item) return {};
    const IProduct* time = item->getProduct<InfinityLifeProduct>();
    if (stall.moon) time = item->getProduct<InfinityBalloonsProduct>();
    // An item without the fitting product gets zero minutes and thus counts as not on sale, even
    // though item is set.
    return {item, time ? time->count() : 0};
}

/// What the long time would cost at the short one's rate, less its price; in whole units.
Price savingOf(const Stall& stall) {
    const Sale brief = saleOf(stall, stall.wares[0]), lasting = saleOf(stall, stall.wares[1]);
    // This also keeps the division below from meeting zero minutes.
    if (!brief || !lasting) return {};
    Price low = proxy<ShopProxy>().price(*brief.item), high = proxy<ShopProxy>().price(*lasting.item);
    // Amounts in different currencies cannot be subtracted, so both then come from the catalogue,
    // not just the missing one.
    if (low.currency != high.currency) {  // the store has named only one of them
        low = ShopProxy::cataloguePrice(*brief.item);
        high = ShopProxy::cataloguePrice(*lasting.item);
    }
    // If 60 minutes cost 1.99 and 2880 cost 49.99, the long time would come to 95.52 at the short
    // rate; the difference of 45.53 is cut to 45.
    return {std::trunc(low.amount * lasting.minutes / brief.minutes - high.amount), low.currency};
}

/// Who can wait is told how long. Nobody is to pay for a refill that brings nothing.
void showStock(const LivesWindow& window) {
    // Ticks may still arrive while the window is closing.
    if (window.isClosing()) return;
    const LivesProxy& lives = livesOf(window.stall());
    const int seconds = lives.restoreTimeout();
    window.setVisible("btnBuyFull", !lives.isFull());
    window.setVisible("txtFull", lives.isFull());
    // Nothing is awaited when no time is left to run, nor while lives are without limit.
    window.setVisible("next", seconds > 0 && !lives.isUnLimit());
    showTime(window.part<tarvex::Text2D>("next.txtNext"),
             localized(window.stall().nextKey, {tarvex::StringUtility::convertSeconds(seconds)}));
}

/// The words and the amount meet in the middle of their flag. Whichever is longer pushes both aside.
void centreTogether(tarvex::Composition2D& saving) {
    auto& words = saving.child<tarvex::Text2D>("txtTitleSale");
    auto& amount = saving.child<tarvex::Text2D>("txtCountSale");
    // If the words are 120 wide and the amount 80, the surplus is 40 and both pivots become -20.
    // Sharing one shift, the two still meet, and the pair as a whole sits in the middle.
    const double surplus = words.textBounds().width - amount.textBounds().width;
    for (auto* text : {&words, &amount}) text->setPivotX(-surplus / 2);
}

void writeStall(const LivesWindow& window) {
    showStock(window);
    const Stall& stall = window.stall();
    fillIn(window.part<tarvex::Text2D>("btnBuyFull.txtPriceSet"), {refillCost(stall)});

    for (const Stall::Ware& ware : stall.wares) {
        const Sale sale = saleOf(stall, ware);
        window.setVisible(ware.button, bool(sale));
        window.setVisible(ware.arch, bool(sale));
        // Without a sale the parts stay hidden, and there may be no item to take a price from.
        if (!sale) continue;
        window.setText(std::string(ware.button) + ".txtPriceSet", proxy<ShopProxy>().priceText(*sale.item));
        window.part(ware.arch).child<tarvex::Text2D>(ware.length).setText(minutesText(sale.minutes));
    }

    const Price saving = savingOf(stall);
    // The amount is in whole units, so the flag appears only when at least one unit is saved.
    window.setVisible("actionSale", saving.amount > 0);
    window.setText("actionSale.txtTitleSale", localized(stall.savingKey));
    window.setText("actionSale.txtCountSale", saving.text());
    centreTogether(window.part("actionSale"));
}

class ExtraLivesTextUpdateCommand final : public WindowTexts<ExtraLivesMediator> {
    void write(ExtraLivesMediator& window) override { writeStall(window); }
};
class GetBalloonsTextUpdateCommand final : public WindowTexts<GetBalloonsMediator> {
    void write(GetBalloonsMediator& window) override { writeStall(window); }
};

// ---- What its buttons do ----

/// For a player who leaves empty-handed.
void makeLastOffer(const Stall& stall) {
    // With a full stock there is nothing to offer.
    if (!livesOf(stall).isFull()) openLifeOffer(stall.moon);
}

/// Each of them also closes the window.
class LivesButtons : public WindowButtons<LivesWindow> {
    // Final, so that the two windows cannot differ in anything but refill().
    void pressed(const std::string& button) final {
        // Fetched before closing, because everything below still needs it.
        const Stall& stall = window().stall();
        closeWindow();
        if (button == "btnClose") return makeLastOffer(stall);
        if (button == "btnBuyFull") {
            // Coins that exactly match the cost are enough; with fewer the bank opens instead.
            return proxy<PlayerProxy>().coins() < refillCost(stall) ? screens::openBank() : refill();
        }
        // Asking for lives needs a connection, while asking for balloons opens the window
        // regardless.
        if (button == "btnGetLives") return openWindowIfOnline<AskMediator>(ConfigWindows::ASK_LIFE);
        if (button == "btnGetBalloons") return openWindow<AskMediator>(ConfigWindows::ASK_BALLOON);
        for (const Stall::Ware& ware : stall.wares) {
            if (button == ware.button)
                buyInStore(saleOf(stall, ware).item, TagPlace::LOBBY, stall.tagCurrency);
        }
    }
    virtual void refill() = 0;
};

class ExtraLivesButtonsCommand final : public LivesButtons {
    void refill() override {
        send(GameNotifications::BUY_LIFE, make<BuyLifeVO>(std::string(ShopItemType::LIFE_REFILL)));
    }
};
class GetBalloonsButtonsCommand final : public LivesButtons {
    void refill() override {
        send(GameNotifications::BUY_BALLOONS, make<BuyBalloonVO>(std::string(ShopItemType::BALLOONS_REFILL)));
    }
};

}  // namespace

// ---- The windows ----

LivesWindow::LivesWindow(std::string_view name, Commands its, const Stall& stall)
    : GameWindow(name, Priority::PRIORITY_HIGH, its), stall_(stall) {}

void LivesWindow::fill() {
    // The last life may come back while the stall is open.
    for (const auto news : {stall_.tickNotification, GameNotifications::DATA_UPDATED})
        addNotificationListener(news, {this, [this] { showStock(*this); }});
}

void LivesWindow::backdropTouched() {
    // Touching beside the window counts as leaving empty-handed, just as btnClose does.
    makeLastOffer(stall_);
    close();
}

ExtraLivesMediator::ExtraLivesMediator()
    : LivesWindow(NAME, commands<ExtraLivesButtonsCommand, ExtraLivesTextUpdateCommand>(), earth) {}

GetBalloonsMediator::GetBalloonsMediator()
    : LivesWindow(NAME, commands<GetBalloonsButtonsCommand, GetBalloonsTextUpdateCommand>(), moon) {}

void screens::openLivesWindow(bool forMoon) {
    forMoon ? openWindow<GetBalloonsMediator>() : openWindow<ExtraLivesMediator>();
}

}  // namespace game
