/*
 * Sells or gives a spin, lets the wheel act out a result that is already drawn, and then hands
 * over the prize. The ways with coins and with a video meet in twistTheWheel, whose request is
 * answered through spinToPrize before the sending returns. showPrize follows when the wheel rests.
 * Between the two, prizes_ keeps what was won, and iProcessing holds off buttons and backdrop.
 */
#include "game/views/windows/fortune/fortune_window.h"

#include "game/dataBase/advertising/advertising.h"
#include "game/dataBase/analytics/buy_info.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/fortune/fortune.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/screens.h"
#include "game/services/advertising_manager.h"
#include "game/sounds/sounds.h"
#include "game/views/mediators.h"
#include "game/views/prizes.h"
#include "game/views/widgets/product_icon.h"
#include "game/views/widgets/texts.h"
#include "game/views/windows/fortune/fortune_wheel.h"
#include "game/views/windows/rewards/reward_windows.h"
#include "platform/core/clock.h"

namespace game {

using platform::make;

namespace {

constexpr std::string_view severalPrizes = "kits/prizes.kit/kit$great$gift";
constexpr int sayingsCount = 3;

FortuneProxy& fortune() { return proxy<FortuneProxy>(); }

// A kind of product without words here gives an empty text, which rewardsInWords leaves out.
std::string inWords(const IProduct& good) {
    if (good.is<CoinsProduct>() || good.is<FortuneProduct>())
        return localized("product_" + good.type(), {good.count()});
    if (good.is<ItemProduct>()) return localized("product_" + good.alias(), {good.count()});
    if (good.is<InfinityLifeProduct>())
        return localized("product_" + good.type(), {minutesText(good.count())});
    return {};
}

class FortuneTextUpdateCommand final : public WindowTexts<FortuneMediator> {
    void write(FortuneMediator& window) override {
        window.setText(
            "text", localized("window_fortune_say_" + std::to_string(platform::Random::below(sayingsCount))));
    }
};

class FortuneButtonsCommand final : public WindowButtons<FortuneMediator> {
    void pressed(const std::string& button) override {
        // This comes before the names are compared, so even btnClose does nothing during a spin or
        // a video.
        if (window().iProcessing()) return;
        if (button == "btnClose") return closeWindow();
        if (button == "btnRoll") return window().spinForCoins();
        if (button == "btnAd") window().spinForVideo();
    }
};

}  // namespace

std::string rewardsInWords(const Products& rewards) {
    std::vector<std::string> named;
    for (const auto& good : rewards) {
        // Goods without words are dropped before the joining, so that the connector stands before
        // the last one that is really named.
        if (std::string words = inWords(*good); !words.empty()) named.push_back(std::move(words));
    }
    std::string list;
    for (std::size_t i = 0; i < named.size(); ++i) {
        // With three names, the second gets a comma (2 < 3) and the third the connector (3 < 3
        // fails). With two, there is only the connector.
        if (i > 0) list += i + 1 < named.size() ? ", " : ' ' + localized("product_connector") + ' ';
        list += named[i];
    }
    return list;
}

FortuneMediator::FortuneMediator()
    : GameWindow(NAME, Priority::PRIORITY_NORMAL,
                 commands<FortuneButtonsCommand, FortuneTextUpdateCommand>()) {
    backdrop = Backdrop::whenOpen;
}

FortuneMediator::~FortuneMediator() = default;

void FortuneMediator::fill() {
    // A video that does not come leaves the way with coins.
    const auto onFailed = [this] {
        // It stays set as long as this window lives, so btnAd does not come back after one
        // failure.
        videoFailed_ = true;
        updateContent();
    };
    addNotificationListener(GameNotifications::ADV_VIDEO_FAILED, {this, onFailed});
    wheel_ = make<FortuneWheel>(part("rollAll"), fortune().generateSlotsList());
    setBirdCheering(false);
    updateContent();
}

void FortuneMediator::opened() {
    if (ConnectionObserver::isOnline()) return;
    closeThen({this, [] { screens::openNoInternet(); }});
}

void FortuneMediator::updateContent() {
    const bool free = fortune().spinCost() == 0;
    // A free spin goes before a video, and a video before coins. btnRoll serves both the free spin
    // and the paid one, with a different label.
    const bool byVideo = !free && !videoFailed_ && OfflineProxy::get().checkActiveByAlias(AdvType::FORTUNE);
    setVisible("rollAll.midlRoll.btnAd", byVideo);
    setVisible("rollAll.midlRoll.btnRoll", !byVideo);
    setVisible("rollAll.midlRoll.btnRoll.free", free);
    setVisible("rollAll.midlRoll.btnRoll.paid", !free);
    setText("rollAll.midlRoll.btnRoll.paid.txtPrice", Filling(fortune().spinCost()).text);
}

void FortuneMediator::setBirdCheering(bool cheering) {
    setVisible("kessu.idle", !cheering);
    setVisible("kessu.cheer", cheering);
}

bool FortuneMediator::iProcessing() const {
    return wheel_->isTurning() || model().get<AdvertisingProxy>()->isShowing();
}

void FortuneMediator::backdropTouched() {
    if (!iProcessing()) close();
}

void FortuneMediator::spinForCoins() {
    // Read before the spin, since the next one may cost something else. A free spin takes this way
    // too, with a cost of 0.
    const double cost = fortune().spinCost();
    if (model().get<PlayerProxy>()->coins() < cost) return screens::openBank();
    if (!twistTheWheel(false)) return;
    // There is a target here: without one spinToPrize would not have started the wheel, and
    // twistTheWheel would have returned false.
    const FortuneSlot& slot = *fortune().lastTarget();
    const auto purchase = BuyInfo::forCoins(cost, "wheel" + slot.alias, slot.rewards);
    purchase->expandInfo(BuyInfo::ID, slot.alias);
    sendAnalytics(TrackEvent::BUY, purchase);
}

void FortuneMediator::spinForVideo() {
    // The spin is handed over as the callback of the video, and the view is reported only if the
    // wheel did start.
    const auto spin = [this] {
        if (twistTheWheel(true)) sendAnalytics(TrackEvent::ADVERTISING, AdvertisingManager::FORTUNE);
    };
    model().get<AdvertisingProxy>()->startShowVideo(AdvertisingManager::FORTUNE, {this, spin});
}

bool FortuneMediator::twistTheWheel(bool paidByVideo) {
    if (!fortune().isEnable()) return false;
    // Held while the request is answered, so that spinToPrize makes prizes_ under it, and released
    // before COUNTED goes out.
    auto drawing = Prizes::beingDrawn().hold();
    // The device draws, so the answer is there before the sending returns.
    const auto drawn = make<tarvex::Progress>();
    // The listener has to be in place before the sending, because the answer comes during it.
    drawn->addReadyListener({this, &FortuneMediator::spinToPrize});
    send(GameNotifications::FORTUNE_SPIN, make<RequestFortuneSpinVO>(drawn, paidByVideo));
    drawing.release();
    send(Prizes::COUNTED);
    setBirdCheering(wheel_->isTurning());
    // The turning wheel is the sign of success: when no slot was drawn, spinToPrize leaves it
    // idle.
    return wheel_->isTurning();
}

void FortuneMediator::spinToPrize() {
    const FortuneSlot* const slot = fortune().lastTarget();
    if (!slot) return;
    prizes_ = make<Prizes>(slot->rewards);
    wheel_->setTargetPart(slot->id, {this, &FortuneMediator::showPrize});
}

void FortuneMediator::showPrize() {
    setBirdCheering(false);
    // The spin may have used up a free one or a view, so the way to the next spin is chosen anew.
    updateContent();
    send(GameNotifications::DATA_UPDATED);
    const Products& won = fortune().lastTarget()->rewards;
    if (won.empty()) return;
    playSound(Sounds::SOUND_BOOSTER_CLICKACTIVE);
    // The prizes move on to the new window, and the exchange leaves prizes_ empty. One good is
    // shown by its own icon, several by a common picture.
    openWindow<GoodJobMediator>(
        won.size() == 1 ? ProductIcon::getIconLink(won.front().get()) : std::string(severalPrizes),
        localized("window_fortune_reward", {rewardsInWords(won)}), std::string(), std::exchange(prizes_, {}));
}

void FortuneMediator::dispose() {
    // There is no wheel when the window goes before fill has run. Otherwise it is disposed before
    // the base class.
    if (wheel_) wheel_->dispose();
    wheel_.reset();
    GameWindow::dispose();
}

}  // namespace game
