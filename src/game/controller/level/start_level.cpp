#include "game/controller/level/start_level.h"

#include <algorithm>

#include "game/analytics/track_event.h"
#include "game/callers.h"
#include "game/controller/open_screen_vo.h"
#include "game/controller/preloader.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/hearts/lives.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/quest.h"
#include "game/dataBase/update_data_vo.h"
#include "game/httpProtocol/requests/level_start.h"
#include "game/lookup.h"
#include "game/mechanics/balls/ball_ids.h"
#include "game/mechanics/game_room.h"
#include "game/proxies.h"
#include "game/remarketing/remarketing.h"
#include "game/screens.h"
#include "game/views/gui/fon.h"
#include "game/views/gui/goal_popup.h"
#include "game/views/gui/in_game_gui.h"
#include "game/views/splash_screen.h"
#include "game/views/unions.h"
#include "game/views/windows/level/start_windows.h"
#include "game/zovedu_reduzu.h"
#include "platform/core/clock.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::classOf;
using platform::Facade;
using platform::make;
using platform::Notification;
using platform::Ref;
using platform::Value;
using tarvex::log;
using tarvex::Progress;
using tarvex::Render;

namespace {

CurrentLevelProxy& level() { return proxy<CurrentLevelProxy>(); }

bool isArmed(std::string_view alias) {
    const BoosterItem* booster = proxy<BoostersProxy>().getItemByAlias(alias);
    return booster && booster->active();
}

}  // namespace

// ---- Preparing ----

void PrepareLevelCommand::execute(const Notification& notification) {
    const auto* wish = notification.body<PrepareLevelVO>();
    if (!wish) {
        throw platform::ThrowError(
            "Тело оповещения \"PrepareLevel\" должно быть PrepareLevelVO объектом, а не \"" +
            tarvex::toText(notification.value()) + "\"!");
    }
    const bool busy = view().has<StartLevelMediator>() || view().has<StartBonusLevelMediator>() ||
                      StartLevelCommand::isRunning();
    const bool prepared = !busy && platform::guarded("the level " + wish->levelKey, [wish] {
        Ref<tarvex::HexLevelDefinition> substitute;
        if (wish->substitute.isSet()) substitute = make<tarvex::HexLevelDefinition>("test", wish->substitute);
        level().prepareNewLevel(wish->levelKey, substitute);
    });
    if (prepared) {
        ZoveduReduzu::startDate = platform::Clock::now();
        if (wish->previewWinAsset == PrepareLevelVO::Window::start) openWindow<StartLevelMediator>();
        if (wish->previewWinAsset == PrepareLevelVO::Window::bonus) openWindow<StartBonusLevelMediator>();
        endHandle(wish->progress, Ref<CurrentLevelProxy>(&level()));
    } else if (wish->progress) {
        wish->progress->fail("the level was not prepared");
    }
    complete();
}

// ---- Starting ----

void StartLevelCommand::execute(const Notification& notification) {
    wish_ = notification.body<StartLevelVO>();
    if (!wish_ && !notification.body().empty())
        throw platform::ThrowError("Тело оповещения StartLevel может быть или null, или StartLevelVO.");
    if (!wish_) wish_ = make<StartLevelVO>();
    if (isRunning() || !level().levelData()) {
        finishHandle();
        return complete();
    }
    if (!wish_->testMode && !level().lives().canPlay()) return refuseForLives();

    running_ = this;
    level().testMode = wish_->testMode;
    coverScreen();
}

void StartLevelCommand::coverScreen() {
    const platform::Callback<> next(
        this, wish_->testMode ? &StartLevelCommand::loadScene : &StartLevelCommand::askPermission);
    if (view().has<SplashScreenMediator>() || view().has<PreloaderRenderMediator>() ||
        ZoveduReduzu::isCovered())
        return next();
    view().reg<SplashScreenMediator>(Progress::get(next));
}

void StartLevelCommand::askPermission() {
    const auto ask = [this]<class Request>() {
        requestName_ = Request::NAME;
        sendRequest<Request>({.data = requestBody(),
                              .onAnswer = {this, &StartLevelCommand::onAnswer},
                              .onFailure = {this, &StartLevelCommand::refuse}});
    };
    if (level().isBonus()) return ask.operator()<RequestStartBonusLevel>();
    if (level().isMoonLevel()) return ask.operator()<RequestStartMoonLevel>();
    ask.operator()<RequestStartLevel>();
}

Value StartLevelCommand::requestBody() const {
    Value chosen = Value::list(), refused = Value::list();
    for (const auto& booster :
         model().get<BoostersProxy>()->generateItemsList(&BoosterItem::isChosenBeforeLevel)) {
        const bool comes = contains(wish_->iItems, booster);
        (comes ? chosen : refused).push(booster->alias());
        if (comes) Quest::add(QuestTaskAlias::USE_BOOSTERS, 1);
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
    if (!progress.permissionToStart()) {
        log::warning("The level \"", level().alias(), "\" is not open.");
        return refuse();
    }
    progress.clearPermissionToStart();
    loadScene();
}

void StartLevelCommand::loadScene() {
    screens::closeMetaScreens();
    send(GameNotifications::RESET_GAME_ROOM);
    for (const char* name : {Unions::WINDOWS_IN_LOBBY, Unions::LOBBY_UI_UG, Unions::NEWS_UNION})
        Render::clearUnion(name);
    const std::vector<std::string> kits = kitsOfLevel(*level().definition(), isArmed(BoosterAlias::PENGUIN));
    // Another try needs what is there already.
    if (!std::ranges::all_of(kits, Render::isGroupActive)) Render::clearUnion(Unions::GAME_PLAY_UG);

    const auto loading = Progress::get({this, &StartLevelCommand::buildRoom});
    loading->addProgressVarianceListener({this, &StartLevelCommand::onLoading});
    loading->setFinishWithChildren(false);
    UnitedGroupsMediator::loadKits(Unions::GAME_PLAY_UG, kits, loading->concat({}, 3));
    for (const char* name : {Unions::IN_GAME_UI_UG, Unions::WINDOWS_IN_GAME})
        view().get<UnitedGroupsMediator>()->loadUnion(name, loading->concat());
    log::info("Ожидание рессурсов (", IN_GAME_RESOURCES[0], ",", IN_GAME_RESOURCES[1], ",",
              IN_GAME_RESOURCES[2], ")...");
    if (!view().has<GameRoomMediator>()) view().reg<GameRoomMediator>();
    view().reg<FonMediator>(loading->concat());
    view().reg<InGameGUI>(loading->concat());
    loading->setFinishWithChildren(true);
}

void StartLevelCommand::onLoading(double fraction) {
    constexpr double beforeRoom = 0.9;
    if (auto* splash = view().get<SplashScreenMediator>()) splash->onProgress(fraction);
    if (wish_->iProgress) wish_->iProgress->setTime(fraction * beforeRoom);
}

void StartLevelCommand::reportReady(std::string_view resource) { log::info(resource, ": готов."); }

void StartLevelCommand::buildRoom() {
    view().get<GameRoomMediator>()->startLevel(Progress::get({this, &StartLevelCommand::onRoom}));
}

void StartLevelCommand::onRoom() {
    if (!view().get<GameRoomMediator>()->active()) return giveUp();
    showLevel();
    finishHandle();
    auto* preloader = view().get<PreloaderRenderMediator>();
    if (!preloader || !view().has<SplashScreenMediator>() || preloader->progress()->inPool())
        return uncoverScreen();
    constexpr double afterPreloader = 200;
    preloader->progress()->addReadyListener(
        {this, [this] {
             platform::Timers::after(afterPreloader, {this, &StartLevelCommand::uncoverScreen});
         }});
}

void StartLevelCommand::showLevel() {
    level().completeEnable = true;
    sendAnalytics(TrackEvent::LEVEL_START);
    reportLoadingTime();
    send(InGameNotifications::SHOW_CONTENT);
    send(GameNotifications::LEVEL_STARTED);
    send(EventNotifications::IN_GAME_START);
}

void StartLevelCommand::reportLoadingTime() const {
    const auto seconds = static_cast<int>((platform::Clock::now() - ZoveduReduzu::startDate) / 1000);
    const bool first = reachedLevelOrder() == 1;
    log::info(first ? "Время первой загрузки: " : "Время загрузки ингейма: ", seconds, " секунд");
    sendAnalytics(
        TrackEvent::LOADING_EVENT,
        make<LoadingAddition>(first ? LoadingAddition::FIRST_LOAD : LoadingAddition::INGAME_LOAD, seconds));
}

void StartLevelCommand::uncoverScreen() {
    view().del<SplashScreenMediator>();
    complete();
}

void StartLevelCommand::refuseForLives() {
    screens::openLivesWindow(level().isMoonLevel());
    refuse();
}

void StartLevelCommand::refuse() {
    if (running_ == this) view().del<SplashScreenMediator>();
    model().get<ProgressProxy>()->clearPermissionToStart();
    finishHandle();
    complete();
}

/// A loss without an alias only takes back the mark of a running level, for which the next login would
/// charge.
void StartLevelCommand::giveUp() {
    log::warning("The level \"", level().alias(), "\" cannot be built.");
    sendRequest(level().isMoonLevel() ? classOf<RequestFailMoonLevel>() : classOf<RequestLevelFail>(), {});
    model().get<BoostersProxy>()->refreshBoosters();
    refuse();
    leaveLevel();
}

void StartLevelCommand::finishHandle() { endHandle(wish_->iProgress); }

std::vector<std::string> kitsOfLevel(const tarvex::HexLevelDefinition& design, bool withPenguin) {
    const tarvex::TeskLevelConfig& balls = design.getConfig();
    const std::string& mode = design.level().mode;
    const std::pair<const char*, bool> choices[]{
        {Content::IN_GAME_INIT, true},
        {Content::IN_GAME, true},
        {Content::IN_GAME_KESSUS, true},
        {Content::SNOWBALL, true},
        {Content::FIREBALL, true},
        {Content::IN_GAME_PENGUIN, withPenguin},
        {Content::POISON, balls.checkTypeExistence({BubbleType::POISON})},
        {Content::MOUSE, balls.checkTypeExistence({BubbleType::MOUSE})},
        {Content::FLASK, balls.checkTypeExistence({BubbleType::FLASK})},
        {Content::BEE, balls.checkTypeExistence({BubbleType::BEE})},
        {Content::BOA, balls.checkModifierExistence({BubbleModifier::BOA_HEAD, BubbleModifier::BOA_BODY})},
        {Content::WEB, balls.checkModifierExistence({BubbleModifier::WEB})},
        {Content::CRYSTAL, balls.checkModifierExistence({BubbleModifier::CRYSTAL})},
        {Content::CHICKS, mode == tarvex::LevelMode::SAVE},
        {Content::HENCHMAN, mode == tarvex::LevelMode::HIT},
        {Content::SHELLS, mode != tarvex::LevelMode::CLASSIC},
    };
    std::vector<std::string> kits;
    for (const auto& [kit, needed] : choices) {
        if (needed) kits.emplace_back(kit);
    }
    return kits;
}

// ---- The first moment of play ----

void AfterTutorialOrPopUpCommand::arm() {
    for (const auto name :
         {tarvex::WindowsCommands::WINDOW_CLOSED, tarvex::LayersNotifications::CLOSE_SCREEN})
        Facade::instance().control.reg<AfterTutorialOrPopUpCommand>(name);
}

void AfterTutorialOrPopUpCommand::execute(const Notification& notification) {
    constexpr std::pair<std::string_view, std::string_view> launches[]{
        {BoosterAlias::PENGUIN, InGameNotifications::USE_PENGUIN_BOOSTER},
        {BoosterAlias::FAIRY, InGameNotifications::USE_FAIRY_BOOSTER},
        {BoosterAlias::HEDGEHOG, InGameNotifications::USE_HEDGEHOG_BOOSTER},
    };
    const auto* window = notification.body<tarvex::WindowBaseMediator>();
    const auto* screen = notification.body<tarvex::CloseLayerWithNameVO>();
    if ((window && window->name() == "TutorialMediator") ||
        (screen && screen->screenName == PopupStartLevelMediator::NAME)) {
        control().del<AfterTutorialOrPopUpCommand>();
        for (const auto& [alias, launch] : launches) {
            if (isArmed(alias)) send(launch);
        }
        send(InGameNotifications::SHOW_NEW_BOOSTERS);
    }
    complete();
}

// ---- Leaving ----

void ResetGameRoomCommand::execute(const Notification&) {
    if (auto* room = view().get<GameRoomMediator>()) {
        level().completeEnable = false;
        control().del<AfterTutorialOrPopUpCommand>();
        view().del<PopupStartLevelMediator>();
        view().del<FonMediator>();
        view().del<InGameGUI>();
        room->resetRoom();
    }
    complete();
}

void leaveLevel() {
    const std::string lost(RemarketingProxy::EVENT_FAIL);  // the moment for a banner
    if (level().isMoonLevel()) {
        Facade::instance().send(GameNotifications::OPEN_MOON,
                                make<OpenMoonVO>(nullptr, WindowRequests{}, lost));
    } else {
        Facade::instance().send(GameNotifications::OPEN_MAP,
                                make<OpenMapVO>(nullptr, WindowRequests{}, lost));
    }
}

}  // namespace game
