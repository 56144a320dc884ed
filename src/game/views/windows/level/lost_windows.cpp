/*
 * Offers more shots when they have run out, and shows the loss when a level is over. In the first
 * window coins, the pack and the video all end in `playOn()`, which continues the session, while
 * `giveUp()` completes it. `isPaying()` holds back the buttons while a purchase or video is under
 * way. The second window adds goal, friends and a verdict to the booster boxes, and leads to
 * another try or out of the level.
 */
#include "game/views/windows/level/lost_windows.h"

#include "game/controller/level/buy_out_bubbles.h"
#include "game/controller/level/leave_level.h"
#include "game/dataBase/advertising/advertising.h"
#include "game/dataBase/hearts/lives.h"
#include "game/dataBase/offers/offers.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/shop/shop.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/mechanics/counters.h"
#include "game/mechanics/names.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/services/advertising_manager.h"
#include "game/sounds/sounds.h"
#include "game/views/offers/booster_pack_offer.h"
#include "game/views/offers/offers_content.h"
#include "game/views/widgets/product_icon.h"
#include "game/views/windows/inviteFriends/invite_window.h"

namespace game {

// ---- Out of shots ----

namespace {

class OutOfBubblesButtonCommand final : public WindowButtons<OutOfBubblesMediator> {
    void pressed(const std::string& button) override {
        if (button == "btnGoOn") window().buyWithCoins();
        if (button == "panelAd") window().watchVideo();
        if (button == "btnClose") window().giveUp();
    }
};

class OutOfBubblesTextUpdateCommand final : public WindowTexts<OutOfBubblesMediator> {
    void write(OutOfBubblesMediator& window) override {
        fillIn(window.part<tarvex::Text2D>("offer.offerInfo.txt"), {window.packShots()});
    }
};

const AdvDataVO* videoOffer() { return proxy<AdvertisingProxy>().getEventByAlias(AdvType::CONTINUE_LEVEL); }

}  // namespace

OutOfBubblesMediator::OutOfBubblesMediator()
    : LevelWindow(NAME, Priority::PRIORITY_NORMAL,
                  commands<OutOfBubblesButtonCommand, OutOfBubblesTextUpdateCommand>()) {
    backdrop = Backdrop::never;
    openingSound = {};
    closingSound = false;
    // Also while it still loads.
    for (const auto end : {InGameNotifications::GOAL_REACHED, GameNotifications::RESET_GAME_ROOM})
        addNotificationListener(end, {this, [this] { close(); }});
}

OutOfBubblesMediator::~OutOfBubblesMediator() = default;

void OutOfBubblesMediator::fill() {
    playSound(Sounds::SOUND_INGAME_FAILURELOSE);
    showLifeIcon(*display());
    showGoal();
    showCoins();
    showLives();
    showWare();
    showPack();
    showVideo();

    // Effects of the last shot may still raise the progress while the window is open.
    model().get<GameRoomProxy>()->goalProgress().addChangeListener({this, &OutOfBubblesMediator::showGoal});
    addNotificationListener(GameNotifications::DATA_UPDATED, {this, &OutOfBubblesMediator::showCoins});
    for (const auto tick : {GameNotifications::HEART_TICK, GameNotifications::BALLOONS_TICK})
        addNotificationListener(tick, {this, &OutOfBubblesMediator::showLives});
}

/// The very first purchase is cheaper, and nothing else is offered beside it.
bool OutOfBubblesMediator::isFirstBuy() const {
    return level().attemptStep() == 1 && ShopProxy::isFirstBuyFailend();
}

/// Two boosters that come along stand side by side.
void OutOfBubblesMediator::showWare() {
    constexpr double apart = 68;
    // The price depends on the mode and on how often the player has gone on in this attempt; the
    // first purchase has an entry of its own.
    const std::string mode(isFirstBuy() ? BuyOutBubblesCommand::FIRST_BUY : level().mode());
    shopItem_ = model().get<ShopProxy>()->failEnd().getShopItem(mode, level().attemptStep());
    setVisible("btnGoOn", shopItem_ != nullptr);
    setVisible("gain", shopItem_ != nullptr);
    // `buyWithCoins()` reads `shopItem_` unchecked, so without an item its button must stay
    // hidden.
    if (!shopItem_) return;
    setText("btnGoOn.txtPrice", std::to_string(shopItem_->cost));
    setText("gain.txt_x", '+' + std::to_string(shopItem_->countBalls));

    Products boosters;
    for (const SpecialBallOption& ball : shopItem_->generateSpecialBallsList()) {
        if (const BoosterItem* booster = model().get<BoostersProxy>()->getItemByAlias(ball.alias))
            boosters.emplace_back(booster->product());
    }
    part("gain").gotoLabel(boosters.empty() ? "alone" : "withBooster");
    // Starts one step left of the first icon, as the loop moves before it places. One booster:
    // -68, then 0. Two: -102, then -34 and 34, so the row is centred.
    ViewPrecept place(1, -apart * static_cast<double>(boosters.size() + 1) / 2);
    for (const auto& booster : boosters) {
        place.xOffset += apart;
        ProductIcon::getIcon(booster, &part("gain.bonusBooster"), {}, {}, &place);
    }
}

// Used for the text, for the decision to show the pack and for the shots granted. Without an item
// it gives 0, and `showPack()` hides the offer.
int OutOfBubblesMediator::packShots() const {
    const auto item = model().get<ShopProxy>()->failEnd().getShopItem("offer", 0);
    return item ? item->countBalls : 0;
}

void OutOfBubblesMediator::showPack() {
    // `offer()` is asked last, and not at all on a first buy or when the pack brings no shots.
    const bool due = !isFirstBuy() && packShots() > 0 && BoosterPackOfferModule::offer();
    setVisible("offer", due);
    if (!due) return;
    pack_ = platform::make<BoosterPackOfferModule>(
        part("offer.oldPrice"), part("offer.btnBuy"), part("offer.goods"),
        part<platform::DisplayObject>("offer.cross"), TagPlace::SALE, TagCurrency::FINISH_PACK);
    pack_->onBuySuccessCallback = {this, [this] { playOn(packShots()); }};
}

void OutOfBubblesMediator::showVideo() const {
    const AdvDataVO* video = videoOffer();
    setVisible("panelAd", video && !isFirstBuy() && OfflineProxy::get().checkActiveByAlias(video->alias));
    if (video) setText("panelAd.count", '+' + std::to_string(video->balls));
}

void OutOfBubblesMediator::showCoins() const {
    setText("playerMoney.txtPlayerMoney", groupedNumber(model().get<PlayerProxy>()->coins()));
}

void OutOfBubblesMediator::showLives() const {
    const LivesProxy& lives = level().lives();
    // Unlimited lives show their remaining time beside the "∞". Otherwise the dial needs a running
    // countdown and a text; failing that, the lives are called full.
    const bool counting = lives.isUnLimit() || (lives.restoreTimeout() > 0 && !lives.dial().empty());
    setText("playerLifes.txtPlayerLifes", lives.isUnLimit() ? "∞" : std::to_string(lives.count()));
    showTime(part<tarvex::Text2D>("timer.txtTimer"),
             counting ? lives.dial() : localized("common_hearts_full"));
}

// `pack_` stays null when no pack was due.
bool OutOfBubblesMediator::isPaying() const {
    return (pack_ && pack_->isPaying()) || model().get<AdvertisingProxy>()->isShowing();
}

void OutOfBubblesMediator::buyWithCoins() {
    if (isPaying()) return;
    // The window stays open behind the bank, and DATA_UPDATED renews the coins shown, so the
    // player can press again. Coins equal to the price are enough.
    if (model().get<PlayerProxy>()->coins() < shopItem_->cost) return screens::openBank();
    // `playOn()` gets no shots here, because the item itself goes with the notification; the
    // window waits for `bought` before it continues.
    const auto bought = tarvex::Progress::get({this, [this] { playOn(); }});
    send(GameNotifications::BUY_OUT_BUBBLES, platform::make<OutBubblesVO>(shopItem_, bought));
}

void OutOfBubblesMediator::watchVideo() {
    if (isPaying()) return;
    model().get<AdvertisingProxy>()->startShowVideo(AdvertisingManager::CONTINUE_LEVEL,
                                                    {this, [this] { playOn(videoOffer()->balls); }});
}

void OutOfBubblesMediator::playOn(int moreShots) {
    // The goal may have been reached while a purchase or video was running. The window is closing
    // then, and the session must not be continued.
    if (isClosing()) return;
    // Before the notification, so that whoever continues the session finds the new shots.
    addShots(moreShots);
    send(InGameNotifications::SESSION_CONTINUE);
    close();
}

// Ignored while paying, or the session would be over before the shots arrive.
void OutOfBubblesMediator::giveUp() {
    if (isPaying()) return;
    playSound(Sounds::SOUND_INGAME_FULL_FAILURELOSE);
    send(InGameNotifications::SESSION_COMPLETE);
    close();
}

// ---- The level is lost ----

namespace {

class LevelFailedButtonsCommand final : public WindowButtons<LevelFailedMediator> {
    void pressed(const std::string& button) override {
        if (button == "btnRetry") window().retry();
        if (button == "btnSendToAll") openWindow<InviteFriendMediator>();
        if (button == "btnClose") window().leave();
    }
};

class LevelFailedTextUpdateCommand final : public WindowTexts<LevelFailedMediator> {
    void write(LevelFailedMediator& window) override {
        const CurrentLevelProxy& level = window.level();
        const bool bonus = window.bonusLevel();
        window.setText("txtLevel",
                       bonus ? localized("failed_bonus_level_window_title")
                             : localized("level_failed_window_title", {level.levelData()->order()}));
        window.setText("txtFailed",
                       localized(window.wasClose() ? "level_failed_window_fail" : "level_failed_window_far"));
        window.setText("txtHighScore",
                       window.bestScoreText("level_failed_window_high_score", "level_failed_window_courage"));
        window.setText("goal.txtGoal", localized(bonus ? "goal_bonus" : level.linkageGoal()));
    }
};

}  // namespace

LevelFailedMediator::LevelFailedMediator(bool notEnoughScore, bool bonusLevel)
    : BoosterWindow(NAME, Priority::PRIORITY_NORMAL,
                    commands<LevelFailedButtonsCommand, LevelFailedTextUpdateCommand>()),
      notEnoughScore_(notEnoughScore),
      bonusLevel_(bonusLevel) {
    backdrop = Backdrop::whenOpen;
    // The boxes choose when the finger goes down, not when it lifts.
    choosesOnPress = true;
}

void LevelFailedMediator::fill() {
    showGoalProgress(part("neededCmp"));
    // When the goal was reached but the score fell short, the goal and its progress make way for
    // an explanation.
    setVisible("neededCmp", !notEnoughScore_);
    setVisible("goal", !notEnoughScore_);
    setVisible("failedDesc", notEnoughScore_);
    showLifeIcon(part("btnRetry"));
    // Null takes the boards off the window: on bonus levels, and when friends cannot be reached.
    showFriends(canReachFriends() && !bonusLevel() ? level().levelData() : nullptr);
    // Sets up the booster boxes; without this call they would have no components and `opened()`
    // would present nothing.
    BoosterWindow::fill();
}

/// Three quarters of the goal, or of the gold that a bonus level asks for.
bool LevelFailedMediator::wasClose() const {
    const auto& counters = *model().get<GameRoomProxy>();
    const int reached = bonusLevel_ ? counters.score().current() : counters.goalProgress().current();
    const int goal = bonusLevel_ ? counters.goldScoreGoal : counters.goal;
    // Multiplied out to stay in whole numbers. With a goal of 10, 8 is close (32 >= 30) and 7 is
    // not (28 < 30). The lower bound of 1 keeps 0 of 0 from counting as close. A score that fell
    // short is close in any case.
    return notEnoughScore_ || 4 * reached >= 3 * std::max(1, goal);
}

void LevelFailedMediator::retry() {
    // Without a life to play with, this window stays open and the player can retry after getting
    // one.
    if (!level().lives().canPlay()) return screens::openLivesWindow(level().isMoonLevel());
    // The boosters chosen here go into the new try through `BoosterWindow::startLevel()`.
    closeThen({this, &LevelFailedMediator::startLevel});
}

void LevelFailedMediator::leave() {
    closeThen({this, [] { leaveLevel(); }});
    // The offer comes when exactly one life is left, not at none or two.
    if (level().lives().count() == 1) openLifeOffer(onMoon());
}

void screens::offerMoreShots() { openWindow<OutOfBubblesMediator>(); }

void screens::openLevelLost(bool notEnoughScore) {
    // Whether it is a bonus level is read now and kept by the window.
    openWindow<LevelFailedMediator>(notEnoughScore, LevelWindow::level().isBonus());
}

}  // namespace game
