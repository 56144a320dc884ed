/*
 * Takes a level through its life in the game room: it loads the composition, builds the level in
 * an engine that is made once and then reused, and clears both afterwards. Notifications from the
 * rest of the game become calls on the engine, and the engine's events become values in the room's
 * proxy, sounds, quest counts and new notifications. Starts and resets go through a queue of
 * steps, so that they do not run while a frame or a build is under way. The flags `active_`,
 * `building_`, `previewOver_` and `starting_` tell which stage the level has reached, and most
 * handlers look at them first. The player can shoot once the level is built, its preview is over
 * and `resume` has been called.
 */
#include "game/mechanics/game_room.h"

#include "game/callers.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/boosters/use_booster.h"
#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/quests/quest.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/mechanics/balls/boss.h"
#include "game/mechanics/balls/chicks.h"
#include "game/mechanics/boosters.h"
#include "game/mechanics/colors_monitor.h"
#include "game/mechanics/debug_cursor.h"
#include "game/mechanics/heroes.h"
#include "game/mechanics/level_end.h"
#include "game/mechanics/processes.h"
#include "game/mechanics/riot.h"
#include "game/mechanics/room_sounds.h"
#include "game/mechanics/scoring.h"
#include "game/mechanics/settings.h"
#include "game/mechanics/slingshot.h"
#include "game/mechanics/taken_boosters.h"
#include "game/screens.h"
#include "game/sounds/sounds.h"
#include "platform/scene/renderer.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/tickers_mediator.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/stage_render_mediator.h"

namespace game {

using tarvex::Audio;
using tarvex::AudioGroup;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::LayersNotifications;
using tarvex::LevelMode;
using tarvex::Progress;
using tarvex::Ref;
using Names = GameNotifications;

namespace {

// A mode that is not named here, the classic one among them, gets the flower music.
std::string_view musicOf(std::string_view mode) {
    if (mode == LevelMode::HIT) return Sounds::MUSIC_LEVEL_BOSS;
    if (mode == LevelMode::SAVE) return Sounds::MUSIC_LEVEL_HOSTAGE;
    if (mode == LevelMode::WHEEL) return Sounds::MUSIC_LEVEL_KEY;
    return Sounds::MUSIC_LEVEL_FLOWER;
}

// The empty alias means that a ball of this type is not paid for when it is shot. `onAddBubble`
// relies on this to decide which balls get the stock mark. The panda is missing because it is
// charged by its own notification, not by a shot.
std::string_view aliasOf(int type) {
    switch (type) {
        case BubbleType::TURTLE:
            return BoosterAlias::TURTLE;
        case BubbleType::FROG:
            return BoosterAlias::FROG;
        default:
            return {};
    }
}

/// The shot booster from the player's stock that waits in the cannon; empty for none.
std::string_view armedBooster(const Game& game) {
    // There is no check for a missing cannon, so callers must be sure that a level stands.
    const auto* queue = game.cannon()->get<tarvex::CannonComponent>();
    for (int place = 0; place < queue->queueLength(); ++place) {
        // A place in the queue can be empty, and such a place is skipped. The search runs from
        // place 0 upwards, so with two marked balls the lower place decides.
        const Entity* ball = queue->getBubbleAt(place);
        if (ball && ball->has<FromInventoryComponent>())
            return aliasOf(ball->get<tarvex::BubbleVarsComponent>()->type);
    }
    return {};
}

/// The lesson of swapping is about two balls which can be told apart.
void varyNextBall(Game& game) {
    // Without this the queue might still be short when the level has just been built, and there
    // would be no next ball to recolour.
    game.getProcess<tarvex::CannonsProcess>()->callFireImmediately();  // fills the queue
    const auto* queue = game.cannon()->get<tarvex::CannonComponent>();
    if (queue->queueLength() < 2) return;
    Entity* next = queue->next();
    const int former = queue->target()->get<tarvex::BubbleVarsComponent>()->color;
    const auto* palette = game.colors();
    auto* vars = next->get<tarvex::BubbleVarsComponent>();
    // The palette needs two colours, or the loop below would never end. With a former colour 3 and
    // a palette of 3 and 5, it draws until 5 comes; a next ball that already differs is left as it
    // is.
    if (vars->color != former || palette->count() < 2) return;
    while (vars->color == former) vars->color = palette->getColorIndex(palette->getRandomColor());
    // The colour was changed behind the engine's back, so the generation event is sent again for
    // this ball, and the girl's process is called after it.
    game.dispatch(EngineEvents::ON_BUBBLE_GENERATION, next);
    game.getProcess<KessuGirlProcess>()->chargeTargetIn(game.kessuGirl());
}

/// The great moments that the engine tells of: what is written, and what is heard.
struct GreatMoment {
    // An empty `sound` means that the moment is only written, not heard. `loop` is passed on to
    // the audio as it stands.
    std::string_view event, text, sound;
    bool loop;
};
constexpr GreatMoment greatMoments[]{
    {MechanicsEvents::SHOW_GREAT, BigText::GREAT, Sounds::SOUND_INGAME_TITLEGREAT, false},
    {MechanicsEvents::SHOW_INCREDIBLE, BigText::INCREDIBLE, {}, false},
    {MechanicsEvents::SHOW_RIOT_OF_COLORS, BigText::RIOT_OF_COLORS, Sounds::SOUND_INGAME_RIOTMODE, true},
};

}  // namespace

GameRoomMediator::GameRoomMediator() = default;
GameRoomMediator::~GameRoomMediator() = default;

// Everything made here outlives the single level: proxy, painter, engine and end of level are
// created once, and `clear` only empties them between levels.
void GameRoomMediator::onRegister() {
    proxy_ = model().reg<GameRoomProxy>().get();
    auto* stage = view().get<tarvex::StageRenderMediator>();
    painter_ = platform::make<RederoDederud>(stage ? stage->nativeStage() : nullptr);
    game_ = platform::make<Game>(
        painter_, checkedMechanics(model().get<tarvex::AppProxy>()->getTypeConfig(CONFIG_NAME)));
    // The proxy gets the same shared settings object as the engine, not a copy, so what is written
    // through the proxy reaches processes that read their section later.
    proxy_->addConfig(game_->sharedConfig());
    game_->addProcess<AudioProcess>();
    end_ = platform::make<LevelEnd>(*this);

    for (const std::string_view name : {Names::TUTORIAL_OPENED, Names::POPUP_OPENED, Names::PAUSE_IN_GAME}) {
        addNotificationListener(name, {this, [this] { pause(); }});
    }
    for (const std::string_view name : {Names::TUTORIAL_CLOSED, Names::POPUP_CLOSED, Names::RESUME_IN_GAME}) {
        addNotificationListener(name, {this, [this] { resume(); }});
    }
    // The layer is opened under `NAME`, and `clear` closes it by the same name, so the two must
    // stay alike.
    addNotificationListener(InGameNotifications::SHOW_CONTENT,
                            {this, [this] {
                                 send(LayersNotifications::OPEN_LAYER,
                                      platform::make<tarvex::OpenLayerVO>(
                                          painter_->screen(), std::string(NAME), tarvex::GameLayer::MAIN_2));
                             }});
    addNotificationListener(InGameNotifications::ADD_BUBBLE, {this, &GameRoomMediator::onAddBubble});
    addNotificationListener(InGameNotifications::REMOVE_BUBBLE, {this, &GameRoomMediator::onRemoveBubble});
    addNotificationListener(
        InGameNotifications::BOOSTER_SHOW_COMPLETE,
        {this, [this] {
             // The room keeps listening between levels, when there may be no cannon.
             if (Entity* cannon = game_->cannon()) {
                 cannon->get<SlingshotComponent>()->activate(AimBreaker::BOOSTER_SHOW_COMPLETE);
             }
         }});
    addNotificationListener(InGameNotifications::PANDA_BOOSTER_USED,
                            {this, [this] { charge(BoosterAlias::PANDA); }});
    addNotificationListener(InGameNotifications::DEACTIVATE_PANDA,
                            {this, [this] { game_->removeProcess<SwapBubblesBoosterProcess>(); }});
    // The listener keeps a pointer into the list of boosters, so that list must live as long as
    // the listeners do.
    for (const GameProcesses::Booster& booster : GameProcesses::boosters()) {
        addNotificationListener(booster.notification,
                                {this, [this, its = &booster.its] {
                                     // A second notification while the booster's process is still
                                     // running is ignored, so the process is not added twice.
                                     // Outside a level nothing is added at all.
                                     if (active_ && !game_->hasProcess(*its)) {
                                         game_->addProcess(platform::refCast<tarvex::Process>(its->create()));
                                     }
                                 }});
    }
}

void GameRoomMediator::dispose() {
    // The clearing comes first because it still writes to the proxy, which the next line takes out
    // of the model.
    if (game_) clear();
    model().del<GameRoomProxy>();
    if (game_) game_->dispose();
    Mediator::dispose();
}

void GameRoomMediator::updateDebugEnabling() { game_->removeProcess<CursorKillerProcess>(); }

// ---- A level begins ----

void GameRoomMediator::betweenFrames(std::function<void()> step) {
    // When nothing is running the step is taken at once, before this call returns. During a frame
    // or a build it waits until that has ended.
    steps_.push_back(std::move(step));
    if (!busy_) takeSteps();
}

void GameRoomMediator::takeSteps() {
    // The flag is looked at before each step, because a step may itself begin a build. The step
    // leaves the queue before it runs, so a nested call from inside it cannot take it a second
    // time.
    while (!busy_ && !steps_.empty()) {
        const auto step = std::move(steps_.front());
        steps_.pop_front();
        step();
    }
}

void GameRoomMediator::onFrame() {
    // While the flag is set, a reset asked for by something inside the update is only queued.
    // Otherwise `clear` would empty the engine in the middle of its own update.
    busy_ = true;
    platform::guarded("the level's frame", [this] { game_->update(); });
    busy_ = false;
    takeSteps();
}

void GameRoomMediator::startLevel(const Ref<Progress>& progress) {
    const auto starting = Progress::get();
    // The caller's progress is joined to the new one before the step is queued, so it also covers
    // the time spent waiting for the frame to end.
    if (progress) progress->concat(starting);
    betweenFrames([this, starting] {
        // This is set inside the step and not earlier. If a reset is queued ahead of this start,
        // its `clear` then fails the progress of the old level and not this one.
        starting_ = starting;
        begin();
    });
}

void GameRoomMediator::begin() {
    proxy_->active = true;
    end_->start();
    // The wish is moved out and an empty one left behind, so that the next level does not inherit
    // it.
    if (auto* wish = model().get<GameScenarioProxy>()) game_->scenario = std::exchange(wish->scenario, {});
    // The answer may come when this level has been left, and another one begun.
    tarvex::Render::getView(game_->config().text("composition"), {},
                            Progress::get({this, &GameRoomMediator::onComposition}, starting_));
}

void GameRoomMediator::onComposition(const tarvex::Result& result) {
    // Each request carries its own progress as user data. If level A was left and B begun, A's
    // late answer brings A's progress, which is not `starting_`, and is dropped; after a mere
    // reset `starting_` is null and the answer is dropped as well.
    if (!starting_ || result.userData().object<Progress>() != starting_.get()) return;
    auto* blueprint = result.data().object<tarvex::ViewDefinition>();
    const Ref<Composition2D> composition = blueprint ? blueprint->getNew<Composition2D>() : nullptr;
    // From here on the progress belongs to this call. Were it left in `starting_`, the `clear`
    // after a failed build would fail it as a level that was left, and the true reason would be
    // lost.
    const Ref<Progress> starting = std::exchange(starting_, nullptr);
    if (!composition) {
        starting->fail("there is no composition for the game room");
        return;
    }
    // `busy_` holds back resets until the build is done, and `building_` makes `onPreviewComplete`
    // merely take note.
    busy_ = building_ = true;
    const bool built = platform::guarded("the level", [&] { build(composition); });
    // `build` lowers `building_` itself near its end, but a build that fails halfway does not get
    // that far.
    busy_ = building_ = false;
    if (built) {
        starting->finishProcess();
    } else {
        clear();
        starting->fail("the level cannot be built");
    }
    // A reset that came during the build runs now, after the progress has been told how the build
    // ended.
    takeSteps();
}

void GameRoomMediator::build(const Ref<Composition2D>& composition) {
    const auto& current = *model().get<CurrentLevelProxy>();
    tarvex::HexLevelDefinition& definition = *current.definition();
    const platform::Value& config = game_->config();
    // This must come before the level is built, since the preview can end during the build and
    // would then be forgotten.
    previewOver_ = false;

    showComposition(composition);
    game_->spacesuit = current.isMoonLevel();
    game_->setGraphics(composition);
    const platform::Value& box = config["roomBox"];
    const double left = box.number("left"), top = box.number("top");
    // The settings give the four edges, while the rectangle wants a size: left 10 and right 110
    // make a width of 100.
    const platform::Rect room{left, top, box.number("right") - left, box.number("bottom") - top};
    game_->prepareRoom(room);
    painter_->setContainerBox(room);
    // The physics drawing hangs on the stage itself and not in the painter, so `clear` has to
    // remove it separately.
    if (const auto* renderer = platform::Renderer::current())
        renderer->stage()->addChild(game_->physicWorld()->debugDisplay())->setPosition({room.x, room.y});
    // The radius and the gap must be in the definition before `buildLevel` lays out the grid from
    // it.
    definition.setBubbleRadius(config["bubble"].number("radius"));
    definition.setBubblesGap(config["bubble"].number("gap"));
    game_->applyConfigurations();
    readLevel(definition.level());

    // The engine already sends events while it builds the level, such as the end of a preview, so
    // the listeners have to be in place before.
    listenToEngine();
    tarvex::GridComponent* grid = game_->buildLevel(definition);
    // With a `minLevel` of 20, the level of order 19 loses the riot and that of order 20 keeps it.
    // A test level loses it too, without its level data being asked for.
    if (current.testMode || current.levelData()->order() < config["hotPot"].integer("minLevel"))
        game_->removeProcess<RiotOfColorsProcess>();
    proxy_->ballsOnTopLine().set(grid->itemsOnLine(0));
    end_->listenToOver();

    send(Names::GAME_ROOM_COMPLETE);
    // `pause` touches the slingshot only in an active level, so this flag has to be set before it.
    active_ = true;
    // Must be lowered before the preview is caught up with below, or `onPreviewComplete` would
    // return early again.
    building_ = false;
    // The slingshot stays off until `resume`, which the end of the preview leads to.
    pause();
    view().get<tarvex::TickersMediator>()->subscribe({this, &GameRoomMediator::onFrame});
    // Catches up with a preview that ended during the build and could only be noted then.
    if (previewOver_) onPreviewComplete();
    for (int frame = 0; frame < 2; ++frame)
        game_->update();  // everything is in its place when it is first seen
}

void GameRoomMediator::showComposition(const Ref<Composition2D>& composition) {
    Entity* entity = game_->spawn();
    game_->transformer()->mutate(entity);
    painter_->dress(entity, Ref<platform::DisplayObject>(composition));
    painter_->addChild(entity);
    // The reference is weak: the engine that spawned the entity keeps it, not this field.
    game_->room = entity;
}

void GameRoomMediator::readLevel(const tarvex::Level& level) {
    proxy_->ballsInCannon().set(level.shots());
    // A threshold that the level does not give counts as 0, so with two entries the gold goal is
    // 0.
    const auto star = [&level](std::size_t i) {
        return i < level.starlevel.size() ? static_cast<int>(level.starlevel[i]) : 0;
    };
    proxy_->bronzeScoreGoal = star(0);
    proxy_->silverScoreGoal = star(1);
    proxy_->goldScoreGoal = star(2);
    proxy_->mode = level.mode;
    // Only the classic goal is known from the level's data. Keys, chicks and the boss are reported
    // by the engine, and `onGoal` sets the goal then.
    if (level.mode == LevelMode::CLASSIC) proxy_->goal = level.gaps;
    Audio::play(musicOf(level.mode), true, AudioGroup::MUSIC);
}

void GameRoomMediator::listenToEngine() {
    for (const std::string_view event :
         {MechanicsEvents::TOP_LINE_INIT, MechanicsEvents::TOP_CELL_REACHED,
          MechanicsEvents::ALL_TOP_CELLS_IN_PANEL, MechanicsEvents::TOP_LINE_FILLED}) {
        game_->addListener(event, {this, &GameRoomMediator::onTopLine});
    }
    for (const std::string_view event :
         {MechanicsEvents::KEY_GOAL_INIT, MechanicsEvents::CHICK_ADDED_TO_GOAL,
          MechanicsEvents::ONE_OF_CHICKS_RELEASED, MechanicsEvents::BOSS_GOAL_INIT,
          MechanicsEvents::BOSS_BUBBLE_DESTROYED}) {
        game_->addListener(event, {this, &GameRoomMediator::onGoal});
    }
    for (const GreatMoment& moment : greatMoments) {
        // The listener holds a reference to the table's entry, which is fine because the table
        // lives as long as the program.
        game_->addListener(moment.event, {this, [this, &moment] {
                                              if (!moment.sound.empty())
                                                  Audio::play(moment.sound, moment.loop, AudioGroup::SOUND);
                                              send(InGameNotifications::SHOW_BIG_TEXT, moment.text);
                                          }});
    }
    game_->addListener(MechanicsEvents::SCORE_COLLECTED,
                       {this, [this](Entity* record) {
                            const auto* points = record->get<ScoreComponent>();
                            // The proxy shows the running total, while the quest adds up the
                            // single gains: a record with total 500 and score 50 sets 500 here and
                            // adds 50 to the quest.
                            proxy_->score().set(points->total);
                            Quest::add(QuestTaskAlias::RAISE_SCORE, points->score);
                        }});
    // For whoever gives or takes points otherwise than by play; the game itself does not.
    game_->addListener(EngineEvents::SCORE_CHANGED,
                       {this, [this](Entity* record) {
                            if (const auto* points = record ? record->get<ScoreComponent>() : nullptr)
                                proxy_->score().set(points->total);
                        }});
    game_->addListener(MechanicsEvents::ADD_VIEW_TO_GUI, {this, &GameRoomMediator::onAddViewToGUI});
    game_->addListener(MechanicsEvents::PANDA_BOOSTER_USE, {this, [this] {
                                                                // This notification also comes back to the room
                                                                // itself, where the listener from `onRegister`
                                                                // charges the panda.
                                                                send(InGameNotifications::PANDA_BOOSTER_USED);
                                                                screens::brightenGround();
                                                            }});
    game_->addListener(MechanicsEvents::PREVIEW_COMPLETE, {this, &GameRoomMediator::onPreviewComplete});
    game_->addListener(EngineEvents::FIRE, {this, &GameRoomMediator::onFire});
    game_->addListener(EngineEvents::AMMO, {this, &GameRoomMediator::onAmmo});
    end_->listen();
}

/// Short levels need no preview: it is over before the level stands.
void GameRoomMediator::onPreviewComplete() {
    // Noted before the return below, because `build` reads it when it has finished.
    previewOver_ = true;
    if (building_) return;
    // When the level is not on the screen, neither lesson nor goal is shown, and play goes on at
    // once.
    if (!screens::levelIsOnScreen()) return resume();
    AfterTutorialOrPopUpCommand::arm();
    // The player may shoot when the lesson or the goal has been read.
    if (!startLesson()) screens::announceGoal();
}

/// The shot booster that a lesson shows is free in its level.
bool GameRoomMediator::startLesson() {
    const CurrentLevelProxy& level = *model().get<CurrentLevelProxy>();
    const std::string step = model().get<TutorialProxy>()->onLevelStartTutorial(level.alias());
    // False tells the caller to announce the goal instead, so a level opens with either the lesson
    // or the goal.
    if (level.testMode || !TutorialProxy::isDue(step)) return false;
    if (step == TutorialStep::USE_SWAPPING) varyNextBall(*game_);
    // The alias stays free until `clear` empties it, so further shots of this booster in the same
    // level cost nothing either.
    if (step == TutorialStep::TURTLE_BOOSTER) unlimBooster_ = BoosterAlias::TURTLE;
    if (step == TutorialStep::USE_FROG_BOOSTER) unlimBooster_ = BoosterAlias::FROG;
    send(Names::PREPARE_TUTORIAL, platform::make<TutorialOptions>(step));
    send(Names::TRY_SHOW_TUTORIAL);
    return true;
}

void GameRoomMediator::pause() {
    paused_ = true;
    // Outside an active level only the flag is set.
    if (Entity* cannon = active_ ? game_->cannon() : nullptr) {
        cannon->get<SlingshotComponent>()->deactivate(AimBreaker::PAUSE);
    }
}

void GameRoomMediator::resume() {
    // A popup that closes during the preview must not hand the slingshot to the player. The room
    // stays paused, and the end of the preview comes back here later.
    if (!active_ || !previewOver_) return;
    paused_ = false;
    if (Entity* cannon = game_->cannon()) cannon->get<SlingshotComponent>()->activate(AimBreaker::PAUSE);
    end_->resumed();
}

void GameRoomMediator::onAddViewToGUI(Entity* owner) {
    auto* wish = owner ? owner->get<AddToGUIComponent>() : nullptr;
    if (!wish) {
        throw platform::ThrowError(
            "Для добавления графического элемента на игровой интерфейс"
            "вместе с сущностью надо передать компонент AddToGUIComponent.");
    }
    // The answer goes back through the component: whoever sent the event finds the new view in it.
    wish->viewGUIUnit = screens::addToPanels(wish->linkage);
}

// ---- The cannon ----

void GameRoomMediator::onAddBubble(const Notification& notification) {
    const auto& wish = bodyOf<AddBubbleVO>(
        notification,
        "Тело оповещения \"addBubbleInCannonCommand\" должно быть объектом AddBubbleInCannonVO");
    // The body is read before this check, so a wrong body is reported even when no level is
    // running.
    if (!active_) return;
    Entity* ball = game_->addBubble(wish.type, wish.color);
    // The mark makes `onFire` charge the booster at the shot, not now, so a ball that is taken out
    // again costs nothing. A plain ball stays unmarked even with `inventory` set, as its type has
    // no alias.
    if (ball && wish.inventory && !aliasOf(wish.type).empty()) ball->add<FromInventoryComponent>();
    proxy_->bulletBooster = armedBooster(*game_);
    // The proxy is brought up to date even when the ball found no place, and before the alarm
    // event, so its listeners see the new number.
    proxy_->ballsInCannon().set(game_->ammo());
    game_->dispatch(MechanicsEvents::ALARM_AMMO_FINISH);
}

void GameRoomMediator::onRemoveBubble() {
    if (!active_ || proxy_->bulletBooster.empty()) return;
    game_->removeFirstBubble(&platform::classOf<FromInventoryComponent>());
    // The queue is searched again instead of just clearing the name, since another marked ball may
    // wait further back.
    proxy_->bulletBooster = armedBooster(*game_);
}

void GameRoomMediator::onAmmo() {
    // An unchanged number is not set again.
    if (proxy_->ballsInCannon().current() != game_->ammo()) proxy_->ballsInCannon().set(game_->ammo());
}

void GameRoomMediator::onFire(Entity* ball) {
    proxy_->bulletBooster = armedBooster(*game_);
    // The mark travels with the ball, so the payment depends on the ball that was fired and not on
    // what is now in the queue.
    if (ball->has<FromInventoryComponent>()) charge(aliasOf(ball->get<tarvex::BubbleVarsComponent>()->type));
    onAmmo();
    // Balls fired while the slingshot's `fountain` holds do not count as shots of the player.
    if (!game_->getProcess<SlingshotProcess>()->fountain()) ++proxy_->shots;
}

void GameRoomMediator::charge(std::string_view alias) {
    // The free booster of a lesson is not used up; the others are only told that data has changed.
    // An alias that the player's boosters do not know charges nothing.
    if (alias == unlimBooster_) {
        send(Names::DATA_UPDATED);
    } else if (BoosterItem* booster = model().get<BoostersProxy>()->getItemByAlias(alias)) {
        send(Names::USE_BOOSTER, platform::make<UseBoosterVO>(booster));
    }
}

void GameRoomMediator::onTopLine(Entity* grid) {
    const auto* cells = grid->get<tarvex::GridComponent>();
    // In this goal the progress is the number of empty cells in the top line: 11 cells with 4
    // balls give 7.
    proxy_->goalProgress().set(cells->maxLineLength() - cells->itemsOnLine(0));
}

void GameRoomMediator::onGoal(Entity* owner) {
    // These values stand when the owner carries neither chicks nor a boss, or is null: a goal of
    // one with nothing reached.
    int goal = 1, reached = 0;  // one key
    if (const auto* chicks = owner ? owner->get<ChicksGoalComponent>() : nullptr) {
        goal = chicks->count();
        reached = chicks->released();
    }
    if (const auto* boss = owner ? owner->get<BossComponent>() : nullptr) {
        goal = boss->bubblesTotal();
        // A boss with 6 balls of which 4 are left gives 2 reached.
        reached = goal - boss->bubblesLeft();
        // The first report of a boss has nothing reached and must not count for quest and event.
        // Each later one adds 1, not the whole number reached so far.
        if (reached > 0) {
            Quest::add(QuestTaskAlias::BEAT_BOSS, 1);
            EventDataInfo::add(EventsDataAliases::TYPE_SHAMAN, 1);
        }
    }
    // The goal is set before the progress, so whoever reacts to the progress compares it with the
    // right goal.
    proxy_->goal = goal;
    proxy_->goalProgress().set(reached);
}

// ---- The end ----

void GameRoomMediator::resetRoom() {
    betweenFrames([this] { clear(); });
}

// Runs after a level, after a failed build and on disposal, so it must cope with a room that is
// only partly set up or already empty.
void GameRoomMediator::clear() {
    if (const auto physics = game_->physicWorld()->debugDisplay()) physics->removeFromParent();
    // The field is emptied before the failure is told, so a composition that still arrives finds
    // no start waiting and is ignored.
    if (const Ref<Progress> starting = std::exchange(starting_, nullptr))
        starting->fail("the level was left");
    proxy_->active = false;
    end_->reset();
    game_->reset();
    painter_->clear();
    proxy_->refresh();
    send(LayersNotifications::CLOSE_SCREEN, platform::make<tarvex::CloseLayerWithNameVO>(std::string(NAME)));
    // On disposal the tickers may already be gone. Within a level this undoes the subscription
    // from `build`, or frames would go on in an empty room.
    if (auto* tickers = view().get<tarvex::TickersMediator>())
        tickers->unsubscribe({this, &GameRoomMediator::onFrame});
    unlimBooster_.clear();
    active_ = paused_ = false;
}

}  // namespace game
