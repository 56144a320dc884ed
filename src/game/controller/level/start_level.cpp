/*
 * Brings the prepared level onto the screen. A normal start checks the lives, covers the screen,
 * asks the server and transfers its answer, which must leave a permission behind; a test start
 * goes from the cover straight to loading. Then the old room is cleared, the resources are loaded,
 * the room is built and the level is opened for play. Refusals meet in refuse(), which takes the
 * cover off and frees the caller. A room that cannot be built goes through giveUp(), which also
 * returns the boosters.
 */
#include "game/controller/level/start_level.h"

#include "game/callers.h"
#include "game/controller/level/leave_level.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/hearts/lives.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/quest.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/level_start.h"
#include "game/lookup.h"
#include "game/mechanics/game_room.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/zovedu_reduzu.h"
#include "platform/core/clock.h"
#include "tarvex/framework/common/missing_part.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::classOf;
using platform::make;
using platform::Notification;
using platform::Value;
using tarvex::log;
using tarvex::Progress;

namespace {

CurrentLevelProxy& level() { return proxy<CurrentLevelProxy>(); }

}  // namespace

void StartLevelCommand::execute(const Notification& notification) {
    wish_ = notification.body<StartLevelVO>();
    // No body at all is allowed and means a start with the default wish; a body of another kind is
    // an error of the caller.
    if (!wish_ && !notification.body().empty())
        throw platform::ThrowError("Тело оповещения StartLevel может быть или null, или StartLevelVO.");
    if (!wish_) wish_ = make<StartLevelVO>();
    // Here the handle is finished, not failed, so a caller cannot tell from it that no level was
    // started.
    if (isRunning() || !level().levelData()) {
        finishHandle();
        return complete();
    }
    // Comes before running_ is set, so refuse() does not try to uncover a screen that this command
    // never covered.
    if (!wish_->testMode && !level().lives().canPlay()) return refuseForLives();

    running_ = this;
    // The loading time is measured from here, so it includes the wait for the server.
    ZoveduReduzu::startDate = platform::Clock::now();
    level().testMode = wish_->testMode;
    screens::cover(
        {this, wish_->testMode ? &StartLevelCommand::loadScene : &StartLevelCommand::askPermission});
}

void StartLevelCommand::askPermission() {
    const auto ask = [this]<class Request>() {
        // Remembered because onAnswer() has to transfer the answer under the name of the request
        // that was really sent.
        requestName_ = Request::NAME;
        sendRequest<Request>({.data = requestBody(),
                              .onAnswer = {this, &StartLevelCommand::onAnswer},
                              .onFailure = {this, &StartLevelCommand::refuse}});
    };
    // The bonus check comes first, so a level that is both a bonus and a moon level is asked for
    // as a bonus level.
    if (level().isBonus()) return ask.operator()<RequestStartBonusLevel>();
    if (level().isMoonLevel()) return ask.operator()<RequestStartMoonLevel>();
    ask.operator()<RequestStartLevel>();
}

Value StartLevelCommand::requestBody() const {
    // Sorts the boosters that can be chosen before a level by whether the wish contains them. With
    // three on offer and one taken, "items" gets one alias and "itemsDisabled" the other two.
    Value chosen = Value::list(), refused = Value::list();
    for (const auto& booster :
         model().get<BoostersProxy>()->generateItemsList(&BoosterItem::isChosenBeforeLevel)) {
        (contains(wish_->iItems, booster) ? chosen : refused).push(booster->alias());
    }
    return Value::object({{"key", model().get<PlayerProxy>()->authKey()},
                          {"items", chosen},
                          {"itemsDisabled", refused},
                          {"guid", level().ingameSessionGUID()},
                          {"alias", level().serverAlias()}});
}

void StartLevelCommand::onAnswer(const Value& answer) {
    if (answer.asText() == ServerErrorType::NO_LIVES) return refuseForLives();
    transferData(answer, requestName_, {this, &StartLevelCommand::onDataUpdated});
}

void StartLevelCommand::onDataUpdated() {
    auto& progress = *model().get<ProgressProxy>();
    // The permission comes with the transferred answer. It is used up at once, so it cannot open a
    // second start; refuse() clears it as well.
    if (!progress.permissionToStart()) {
        log::warning("The level \"", level().alias(), "\" is not open.");
        return refuse();
    }
    progress.clearPermissionToStart();
    for (const auto& booster : wish_->iItems) {
        if (booster->active()) Quest::add(QuestTaskAlias::USE_BOOSTERS);
    }
    loadScene();
}

void StartLevelCommand::loadScene() {
    screens::closeMetaScreens();
    // The previous level has to leave the room before the next one is loaded into it.
    send(GameNotifications::RESET_GAME_ROOM);
    const auto loading = Progress::get({this, &StartLevelCommand::buildRoom});
    loading->addProgressVarianceListener({this, &StartLevelCommand::onLoading});
    // Keeps the handle from ending with its first children while openLevel() may still be adding
    // more. Only after that call may the children finish it and so lead to buildRoom().
    loading->setFinishWithChildren(false);
    log::info("Ожидание рессурсов (", IN_GAME_RESOURCES[0], ",", IN_GAME_RESOURCES[1], ",",
              IN_GAME_RESOURCES[2], ")...");
    // The mediator outlives a level, so it is registered for the first one and reused afterwards.
    if (!view().has<GameRoomMediator>()) view().reg<GameRoomMediator>();
    screens::openLevel(loading);
    loading->setFinishWithChildren(true);
}

void StartLevelCommand::onLoading(double fraction) {
    constexpr double beforeRoom = 0.9;
    screens::showLoading(fraction);
    // Loading fills the caller's bar up to 0.9 only: a fraction of 0.5 shows as 0.45. The rest is
    // left for building the room, after which finishHandle() ends it.
    if (wish_->iProgress) wish_->iProgress->setTime(fraction * beforeRoom);
}

void StartLevelCommand::reportReady(std::string_view resource) { log::info(resource, ": готов."); }

void StartLevelCommand::buildRoom() {
    view().get<GameRoomMediator>()->startLevel(Progress::get({this, &StartLevelCommand::onRoom}));
}

void StartLevelCommand::onRoom() {
    // An inactive room means that building has failed, although the callback came.
    if (!view().get<GameRoomMediator>()->active()) return giveUp();
    showLevel();
    // The caller goes on while the screen is still covered; the command itself lasts until
    // uncoverScreen().
    finishHandle();
    screens::afterStartScreen({this, &StartLevelCommand::uncoverScreen});
}

void StartLevelCommand::showLevel() {
    // From here on LevelCompleteCommand accepts one end for this attempt.
    level().completeEnable = true;
    sendAnalytics(TrackEvent::LEVEL_START);
    reportLoadingTime();
    send(InGameNotifications::SHOW_CONTENT);
    send(GameNotifications::LEVEL_STARTED);
    send(EventNotifications::IN_GAME_START);
}

void StartLevelCommand::reportLoadingTime() const {
    // The cast cuts the fraction off, so 4700 milliseconds are reported as 4 seconds.
    const auto seconds = static_cast<int>((platform::Clock::now() - ZoveduReduzu::startDate) / 1000);
    // It is the first load only if the player is still at level 1 and the game itself was loaded
    // for the first time; otherwise it counts as an ordinary one.
    const bool first = reachedLevelOrder() == 1 && ZoveduReduzu::loadingType == "first";
    log::info(first ? "Время первой загрузки: " : "Время загрузки ингейма: ", seconds, " секунд");
    sendAnalytics(
        TrackEvent::LOADING_EVENT,
        make<LoadingAddition>(first ? LoadingAddition::FIRST_LOAD : LoadingAddition::INGAME_LOAD, seconds));
}

void StartLevelCommand::uncoverScreen() {
    screens::uncover();
    complete();
}

void StartLevelCommand::refuseForLives() {
    screens::openLivesWindow(level().isMoonLevel());
    refuse();
}

void StartLevelCommand::refuse() {
    // Refusals can come before the screen was covered; only the command that covered it may
    // uncover it.
    if (running_ == this) screens::uncover();
    model().get<ProgressProxy>()->clearPermissionToStart();
    finishHandle();
    complete();
}

void StartLevelCommand::giveBoostersBack() const {
    OfflineProxy& state = OfflineProxy::get();
    Value boosters;
    for (const auto& booster : wish_->iItems) {
        // Adds one of each wished booster and then reads the stock, so the transfer carries the
        // new total: a stock of 2 is sent on as 3. Without boosters nothing is transferred.
        state.addItem({booster->alias(), 1});
        boosters.edit(booster->alias()).set("count", state.stockOf(booster->alias()));
    }
    if (boosters.isSet()) transferData(Value::object({{"boosters", boosters}}));
    state.save();
}

/// A loss without an alias only takes back the mark of a running level, for which the next login would
/// charge.
void StartLevelCommand::giveUp() {
    log::warning("The level \"", level().alias(), "\" cannot be built.");
    sendRequest(level().isMoonLevel() ? classOf<RequestFailMoonLevel>() : classOf<RequestLevelFail>(), {});
    model().get<BoostersProxy>()->refreshBoosters();
    giveBoostersBack();
    // Follows the return of the boosters, because it ends the command. leaveLevel() comes last,
    // when the cover is off and the handle is finished.
    refuse();
    leaveLevel();
    // Only a regular level is reported as a missing file; a test level may have come from a design
    // that has none.
    if (!level().testMode) tarvex::tellOfMissingPart("levels/" + level().alias() + ".json");
}

void StartLevelCommand::finishHandle() { endHandle(wish_->iProgress); }

}  // namespace game
