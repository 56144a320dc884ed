/*
 * Books the end of an attempt with the server and then shows what came of it. The first steps note
 * the score and the state before the attempt, because the answer later overwrites the stars and
 * the unlocked map that the quests are compared with. The answer is corrected, completed and
 * transferred; then the command waits for an open quit window and, after the very first level, for
 * the friends' results. Every path ends in finish(), which gives the caller's handle back.
 */
#include "game/controller/level/level_complete.h"

#include <algorithm>

#include "game/callers.h"
#include "game/controller/friends/leaderboards.h"
#include "game/controller/level/leave_level.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/gameplay/level_result.h"
#include "game/dataBase/map/map_proxy.h"
#include "game/dataBase/moon/moon_proxy.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/dataBase/quests/quest.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/local_state.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/level_complete.h"
#include "game/httpProtocol/requests/level_start.h"
#include "game/mechanics/counters.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/sounds/sounds.h"
#include "tarvex/framework/audio/audio.h"

namespace game {

using platform::Value;
using Type = LevelCompleteType;

namespace {

CurrentLevelProxy& current() { return proxy<CurrentLevelProxy>(); }
LevelData& level() { return *current().levelData(); }

}  // namespace

// ---- Booking ----

void LevelCompleteCommand::execute(const platform::Notification& notification) {
    const auto& end =
        bodyOf<LevelCompleteVO>(notification, "Тело оповещения должно быть экземпляром LevelCompleteVO.");
    progress_ = end.iProgress;
    // StartLevelCommand sets the flag once the level is shown. The first end takes it away in the
    // same step, so a second one goes straight to finish() and books nothing.
    if (!std::exchange(current().completeEnable, false)) return finish();

    tarvex::Audio::stop(Sounds::SOUND_INGAME_RIOTMODE);
    resultScore_ = std::max(0, end.iResultScore);  // who leaves at once has none yet
    // A win below bronze counts as a loss. With bronze at 1000, a win with 900 points becomes
    // FAIL, and notEnoughScore_ lets the window of the lost level know the cause.
    notEnoughScore_ = end.iCompleteType == Type::WIN && resultScore_ < level().stars().bronze;
    completeType_ = notEnoughScore_ ? Type::FAIL : end.iCompleteType;
    // These values must be taken before the server's answer is transferred: countWin() needs the
    // stars from before, and the win itself may move the last unlocked episode on.
    oldStars_ = level().starsCount();
    endsMap_ = level().isLast() && level().episode() == world().lastUnlockedEpisode();
    isVeryFirst_ = current().order() == 1 && !level().isPassed();
    recordScore();
    report();
}

void LevelCompleteCommand::recordScore() const {
    InGameSessionInfo& info = *current().info();
    info.received("score", resultScore_);
    // A test level keeps its score in the record but touches neither quests nor events.
    if (current().testMode) return;
    // No stars still count as band 1, so a score below bronze is recorded as "stars_1" with 1, and
    // a three-star score as "stars_3" with 3.
    const int band = std::max(1, level().calculateStars(resultScore_));
    info.received("stars_" + std::to_string(band), band);

    const auto* counters = model().get<GameRoomProxy>();
    // Saved chicks count whatever the end was, also when the level was lost or left. A negative
    // counter is taken as zero.
    if (counters && level().mode() == tarvex::LevelMode::SAVE) {
        const int chicks = std::max(0, counters->goalProgress().current());
        Quest::add(QuestTaskAlias::SAVE_BIRD, chicks);
        EventDataInfo::add(EventsDataAliases::TYPE_EAGLES, chicks);
    }
}

void LevelCompleteCommand::report() {
    sendRequest(resultRequest(completeType_ == Type::WIN),
                {.data = requestBody(),
                 .onAnswer = {this, &LevelCompleteCommand::onAnswer},
                 .onFailure = {this, &LevelCompleteCommand::onFailure}});
}

/// Nobody stays in a level whose end could not be booked.
void LevelCompleteCommand::onFailure() {
    // EXIT makes showResult() leave the level without a result window and without counting a win.
    completeType_ = Type::EXIT;
    showResult();
}

Value LevelCompleteCommand::requestBody() const {
    Value body = Value::object({{"tutorials", model().get<TutorialProxy>()->takeCompleteStack()},
                                {"key", model().get<PlayerProxy>()->authKey()}});
    // The type has been corrected for bronze by now, so a win with too few points is sent without
    // the data of a win.
    if (completeType_ == Type::WIN) addWin(body, resultScore_, oldStars_);
    if (!current().testMode) body.set("alias", current().serverAlias());
    return body;
}

void LevelCompleteCommand::onAnswer(Value state) {
    model().get<BoostersProxy>()->refreshBoosters();
    // The server may overrule a win too. Its progress is then dropped before the transfer, so the
    // lost level is not stored as passed.
    if (state.has(RequestLevelComplete::NOT_ENOUGH_SCORE)) {
        notEnoughScore_ = true;
        completeType_ = Type::FAIL;
        state.erase("progress");
    } else if (!current().testMode) {
        addResult(state);
    }
    state.edit("currentLevelData").set("score", resultScore_);
    sendAnalytics(TrackEvent::LEVEL_FINISH, completeType_);
    // The session is renewed only after the end has been reported to the analytics.
    current().newSession();
    send(GameNotifications::SEND_OFFLINE_PROGRESS);
    // The result waits for the transfer, since countWin() reads the new number of stars from the
    // level.
    transferData(state, RequestLevelComplete::NAME, {this, &LevelCompleteCommand::awaitQuitWindow});
}

/// No server repeats the score and the feathers of the level; the map needs both.
void LevelCompleteCommand::addResult(Value& state) {
    // Builds an object with the current alias as its only key, for example {"level_12": 4200} for
    // a score of 4200.
    const auto ofLevel = [](int figure) { return Value::object({{current().alias(), figure}}); };
    Value& way = state.edit("progress").edit(current().isMoonLevel() ? "moon_progress" : "world_progress");
    // The answer may lack this part; set() needs an object to write into.
    if (!way.isObject()) way = Value::object();
    // isPassed() still tells the state before this win, because the transfer comes later. So the
    // treasure is shown for the first win of the last moon level, not for a repeated one.
    if (completeType_ == Type::WIN) way.set("score", ofLevel(resultScore_));
    if (completeType_ == Type::WIN && current().isMoonLevel() && level().isLast() && !level().isPassed())
        model().get<MoonMediatorProxy>()->needShowTreasure = true;

    // The number in playerData only tells that feathers were given. How many belong to this level
    // follows from its stars: a score worth three stars gives three.
    if (state["playerData"].number("feathers") > 0) {
        receivedFeathers_ = level().calculateStars(resultScore_);
        // The tween gets the feathers reached so far and the new ones apart, so it has to be set
        // up before the transfer.
        model().get<MapProxy>()->initFeathersReceiveTween(level().alias(), level().reachedFeathers(),
                                                          receivedFeathers_);
        state.edit("progress").edit("world_progress").set("level_feathers", ofLevel(receivedFeathers_));
    }
}

// ---- The result ----

/// The last shot may end the level while the player thinks of leaving it.
void LevelCompleteCommand::awaitQuitWindow() {
    constexpr double lookAgain = 300;
    // As long as the quit window is open, the command looks again and again, so the result never
    // opens over it.
    if (screens::asksToQuitLevel()) {
        platform::Timers::after(lookAgain, {this, &LevelCompleteCommand::awaitQuitWindow});
    } else if (isVeryFirst_ && completeType_ != Type::EXIT && canReachFriends()) {
        // No map has been open yet that would have asked for the friends' results.
        const std::string& episode = world().targetEpisode;
        // showResult() hangs on this handle, which ends after two seconds at the latest, so lost
        // results of friends cannot hold the player up.
        const auto known = tarvex::Progress::get({this, &LevelCompleteCommand::showResult});
        send(GameNotifications::REQUEST_EPISODE_FRIENDS,
             platform::make<RequestEpisodeFriendsVO>(episode, known, LocalState::ALL_STARS));
    } else {
        showResult();
    }
}

// The quests, the maintenance notice and DATA_UPDATED follow every outcome, a left level and a
// test level included. A win opens its window first and is counted after that.
void LevelCompleteCommand::showResult() {
    if (current().testMode || completeType_ == Type::EXIT) {
        leaveLevel();
    } else if (completeType_ == Type::WIN) {
        screens::openLevelWon();
        countWin();
    } else {
        screens::openLevelLost(notEnoughScore_);
    }
    model().get<DailyQuestsProxy>()->closeLevel();
    screens::announceMaintenance();
    send(GameNotifications::DATA_UPDATED);
    finish();
}

void LevelCompleteCommand::countWin() const {
    if (endsMap_) {
        const EpisodeData& episode = *level().episode();
        Quest::add(QuestTaskAlias::COMPLETE_EPISODE, 1);
        // A planet is complete when no episode follows, or when the next one lies on another
        // continent.
        if (!episode.next() || episode.next()->continent() != episode.continent())
            Quest::add(QuestTaskAlias::COMPLETE_PLANET, 1);
    }
    // No stars before means that the level had not been won yet; a repeated win does not count
    // here.
    if (oldStars_ == 0) {
        Quest::add(QuestTaskAlias::FIRST_TRY_WIN, 1);
        Quest::add(current().isMoonLevel() ? QuestTaskAlias::PASS_LEVELS_MOON : QuestTaskAlias::PASS_LEVELS,
                   1);
        if (!current().isMoonLevel()) EventDataInfo::add(EventsDataAliases::TYPE_WORKOUT, 1);
    }
    if (current().isBonus())
        Quest::add(QuestTaskAlias::COMPLETE_BONUS_LEVEL, 1);
    else
        send(GameNotifications::UPDATE_CHICKS_MONEY);
    // Only the gain counts. Going from one star to three adds 2, and winning again with the same
    // stars adds 0. The quest for three stars likewise counts only when they are reached for the
    // first time.
    const int stars = level().starsCount();
    Quest::add(QuestTaskAlias::COLLECT_STARS, stars - oldStars_);
    EventDataInfo::add(EventsDataAliases::TYPE_RIBBON, stars - oldStars_);
    if (stars == LocalState::ALL_STARS && oldStars_ < LocalState::ALL_STARS)
        Quest::add(QuestTaskAlias::COMPLETE_LEVEL_3_STAR, 1);
    if (receivedFeathers_ > 0) Quest::add(QuestTaskAlias::COLLECT_FEATHER, receivedFeathers_);
}

void LevelCompleteCommand::finish() {
    endHandle(progress_);
    complete();
}

}  // namespace game
