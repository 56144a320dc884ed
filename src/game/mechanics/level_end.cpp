/*
 * Takes a level from play to one reported result. A goal leads through beHappy and win to the
 * feast, and onFeastOver settles whether that counts as a win. An empty cannon leads through
 * onOutOfBalls and offerMore to fail, from which the player continues, gives up or still wins by a
 * late goal. state_ turns away events that come late or twice, while timer_, exclamation_ and
 * ceremony_ hold what is under way. Each level needs listenToOver anew, because revokeFail removes
 * that listener.
 */
#include "game/mechanics/level_end.h"

#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/gameplay/level_result.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/quests/quest.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/mechanics/boosters.h"
#include "game/mechanics/heroes.h"
#include "game/mechanics/scoring.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/sounds/sounds.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Facade;
using platform::Timers;
using Names = InGameNotifications;

namespace {

constexpr double pauseBeforeOffer = 1000;
constexpr double pauseBeforeLeaving = 1000;

}  // namespace

void LevelEnd::start() {
    reset();
    state_ = State::playing;
    goalMet_ = overWhilePaused_ = false;
}

void LevelEnd::listen() {
    Facade::instance().addListener(tarvex::BaseNotifications::APP_DEACTIVATED, {this, &LevelEnd::onGameLeft});
    Game& game = this->game();
    game.addListener(MechanicsEvents::ERASE_TOP_LINE_GOAL_READY, {this, &LevelEnd::onTopLineReady});
    game.addListener(MechanicsEvents::KEY_UNLOCKED, {this, &LevelEnd::onKey});
    game.addListener(MechanicsEvents::RELEASE_CHICKS_GOAL_COMPLETE, {this, &LevelEnd::onChicks});
    game.addListener(MechanicsEvents::BOSS_DEFEATED, {this, &LevelEnd::onBoss});
    game.addListener(MechanicsEvents::REVOKE_FAIL, {this, &LevelEnd::revokeFail});
}

void LevelEnd::listenToOver() {
    game().addListener(MechanicsEvents::BUBBLES_OVER_GOAL, {this, &LevelEnd::onOutOfBalls});
}

// Touches the waits only: state_ and goalMet_ stay, so win and complete can call it in the middle
// of a change.
void LevelEnd::reset() {
    if (auto* state = Facade::instance().model.get<OfflineProxy>()) state->assume({});
    Timers::cancel(std::exchange(timer_, 0));
    stopWaiting();
    ceremony_.release();
    Facade::instance().removeListener(Names::SESSION_CONTINUE, {this, &LevelEnd::onContinue});
    Facade::instance().removeListener(Names::SESSION_COMPLETE, {this, &LevelEnd::onGiveUp});
}

void LevelEnd::resumed() {
    // The flag is cleared before the call, because onOutOfBalls sets it again if the room is still
    // paused.
    if (std::exchange(overWhilePaused_, false)) onOutOfBalls();
}

// ---- The goals ----

void LevelEnd::onTopLineReady() {
    if (goalMet_) return;  // each further flower tells it again
    beHappy();
    Quest::add(QuestTaskAlias::CLEAR_BALL_LINE, 1);
    game().addListener(MechanicsEvents::ALL_TOP_CELLS_IN_PANEL, {this, &LevelEnd::onFlowersArrived});
}

void LevelEnd::onFlowersArrived() {
    game().removeListener(MechanicsEvents::ALL_TOP_CELLS_IN_PANEL, {this, &LevelEnd::onFlowersArrived});
    if (state_ == State::win || state_ == State::over) return;
    playSound(Sounds::SOUND_INGAME_APPTITLE);
    showText(BigText::YOU_DID_IT, {this, &LevelEnd::win});
}

// Unlike the flowers, the key does not wait for its text to end: the feast starts at once.
void LevelEnd::onKey() {
    room_->proxy().goalProgress().set(1);
    beHappy();
    send(Names::SHOW_BIG_TEXT, BigText::YOU_DID_IT);
    win();
}

void LevelEnd::onChicks() {
    beHappy();
    win();
}

void LevelEnd::onBoss() {
    if (goalMet_) return;  // the raven tells it once more when he is gone
    playSound(Sounds::SOUND_INGAME_BOSSKILL);
    beHappy();
    win();
}

// goalMet_ is set before state_ becomes win, so onGameLeft already counts a game left in between,
// and revokeFail keeps the ceremony held here.
void LevelEnd::beHappy() {
    stopWaiting();  // who has just given up has won after all
    goalMet_ = true;
    send(Names::GOAL_REACHED);
    setMood(HeroCondition::CONDITION_HAPPY);
    ceremony_ = ceremonies().hold();
    game().setControl(false);
    block();
}

void LevelEnd::win() {
    // Sent before state_ changes, since revokeFail cancels a pending offer only while the state is
    // playing.
    game().dispatch(MechanicsEvents::REVOKE_FAIL);
    stopWaiting();
    if (state_ == State::win || state_ == State::over) return;
    const bool offered = state_ == State::fail;
    state_ = State::win;
    // A late effect of the last shot may still win: nobody is asked for more balls then.
    if (offered) {
        // Drops the listeners of the offer, and with them the hold on the ceremony, hence the new
        // hold below.
        reset();
        room_->resume();
    }
    ceremony_ = ceremonies().hold();
    game().removeProcess<SwapBubblesBoosterProcess>();
    game().startRiotOfColors({this, &LevelEnd::onFeastOver});
    send(Names::START_FOUNTAIN);
}

void LevelEnd::onFeastOver() {
    game().removeListener(MechanicsEvents::BUBBLES_OVER_GOAL, {this, &LevelEnd::onFeastOver});
    const GameRoomProxy& counters = room_->proxy();
    if (state_ == State::over) return;
    // A bonus level is won only by the gold score: with a goal of 5000, 4999 fails and 5000 wins.
    if (proxy<CurrentLevelProxy>().isBonus() && counters.score().current() < counters.goldScoreGoal) {
        setMood(HeroCondition::CONDITION_SORROW);
        send(Names::HAPPY_ENEMY, {}, BigText::DONT_SHOW_EXCLAMATION);
        // No text is asked for here, so a timer takes the place of the wait for
        // EXCLAMATION_COMPLETE.
        timer_ = Timers::after(pauseBeforeLeaving, {this, [this] { complete(LevelCompleteType::FAIL); }});
        return;
    }
    playSound(Sounds::SOUND_INGAME_LEVELCOMPLETE);
    showText(BigText::LEVEL_COMPLETE, {this, [this] {
                                           stopWaiting();
                                           send(Names::GAME_WIN);
                                           complete(LevelCompleteType::WIN);
                                       }});
}

/// The game may never come back from the background, so the win is written down with what the feast is sure
/// to bring, and with no less than the first star. When the game does come back, the feast goes on, and its
/// true end counts.
void LevelEnd::onGameLeft() {
    const GameRoomProxy& counters = room_->proxy();
    if (!goalMet_ || state_ == State::over || !counters.isActive()) return;
    const int score = counters.score().current() + game().getProcess<ScoresObserverProcess>()->stillToCome();
    // With 700 scored, 200 to come and a bronze goal of 1000, the win is written down with 1000.
    // In a bonus level with a gold goal of 3000, the same 900 writes nothing, as the feast would
    // end in a fail.
    if (proxy<CurrentLevelProxy>().isBonus() && score < counters.goldScoreGoal) return;
    assumeWin(std::max(score, counters.bronzeScoreGoal));
    OfflineProxy::get().saveNow();
}

// ---- Out of balls ----

void LevelEnd::onOutOfBalls() {
    // A timer already running means the offer is on its way, so a repeated event does not start a
    // second one.
    if (state_ != State::playing || timer_ != 0 || waitsForResume()) return;
    block();
    ceremony_ = ceremonies().hold();
    timer_ = Timers::after(pauseBeforeOffer, {this, &LevelEnd::offerMore});
}

/// Whoever reads a window is not asked for more balls yet.
bool LevelEnd::waitsForResume() {
    if (!room_->paused()) return false;
    tarvex::log::warning("CONTROL IS BLOCKING!!!!");
    overWhilePaused_ = true;
    return true;
}

void LevelEnd::offerMore() {
    // The timer has fired; a zero id lets onOutOfBalls start a new one after a pause or when the
    // balls run out again.
    timer_ = 0;
    if (state_ != State::playing) return;
    ceremony_.release();
    if (waitsForResume()) return;
    if (game().ammo() > 0) {  // they came in the last moment
        send(Names::UNBLOCK_CONTROL);
        return;
    }
    state_ = State::fail;
    room_->pause();
    sendAnalytics(TrackEvent::OUT_OF_BUBBLES);
    if (screens::levelIsOnScreen()) screens::offerMoreShots();
    Facade::instance().addListener(Names::SESSION_COMPLETE, {this, &LevelEnd::onGiveUp});
    Facade::instance().addListener(Names::SESSION_CONTINUE, {this, &LevelEnd::onContinue});
    send(Names::GAME_FAIL);
}

/// The goal is met, or sure to be: no want of balls fails the level any more.
void LevelEnd::revokeFail() {
    game().removeListener(MechanicsEvents::BUBBLES_OVER_GOAL, {this, &LevelEnd::onOutOfBalls});
    overWhilePaused_ = false;
    // Only the pause before the offer is undone below; an offer already made is cleared by win.
    if (state_ != State::playing) return;
    Timers::cancel(std::exchange(timer_, 0));
    // When the goal is met, the hold belongs to beHappy and must last into the feast; otherwise it
    // is the one from onOutOfBalls.
    if (!goalMet_) ceremony_.release();
}

void LevelEnd::onContinue() {
    if (state_ != State::fail) return;
    state_ = State::playing;
    room_->resume();
    send(Names::UNBLOCK_CONTROL);
}

// state_ stays fail until the exclamation ends, so a goal met in that time can still win: beHappy
// drops the wait, and win treats the level as one on offer.
void LevelEnd::onGiveUp() {
    if (state_ != State::fail) return;
    room_->resume();
    setMood(HeroCondition::CONDITION_SORROW);
    ceremony_ = ceremonies().hold();
    awaitExclamation({this, [this] { complete(LevelCompleteType::FAIL); }});
    send(Names::HAPPY_ENEMY);
    game().setControl(false);
    block();
}

// ---- Helpers ----

void LevelEnd::setMood(std::string_view mood) const {
    game().kessuGirl()->get<KessuGirlComponent>()->condition = mood;
    game().kessuBoy()->get<KessuBoyComponent>()->condition = mood;
}

void LevelEnd::block() const { send(Names::BLOCK_CONTROL); }

// Listens before it sends, so an answer that comes at once is not missed.
void LevelEnd::showText(std::string_view text, const Listener& then) {
    awaitExclamation(then);
    send(Names::SHOW_BIG_TEXT, text);
}

// There is one wait at a time: a new one replaces the old. The callback is kept so that
// stopWaiting can remove the same one.
void LevelEnd::awaitExclamation(const Listener& then) {
    stopWaiting();
    exclamation_ = then;
    Facade::instance().addListener(Names::EXCLAMATION_COMPLETE, exclamation_);
}

void LevelEnd::stopWaiting() {
    if (exclamation_.isSet()) Facade::instance().removeListener(Names::EXCLAMATION_COMPLETE, exclamation_);
    exclamation_ = nullptr;
}

void LevelEnd::complete(std::string_view type, std::optional<int> score) {
    // The exchange lets the first caller report and ends later calls here, until start sets the
    // state back to playing.
    if (std::exchange(state_, State::over) == State::over) return;
    reset();
    send(GameNotifications::LEVEL_COMPLETE,
         platform::make<LevelCompleteVO>(type, score.value_or(room_->proxy().score().current())));
    tarvex::log::logch("lvlComplete", "Notification sending from GameRoomMediator.",
                       type == LevelCompleteType::WIN ? "levelComplete()" : "outLevel()");
}

}  // namespace game
