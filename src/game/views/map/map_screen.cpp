#include "game/views/map/map_screen.h"

#include <utility>

#include "game/controller/level/level_vo.h"
#include "game/dataBase/dialogs/dialogs.h"
#include "game/dataBase/friends/friends.h"
#include "game/dataBase/map/map_proxy.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/views/dialogs/story_dialog.h"
#include "game/views/map/bonus_level_spot.h"
#include "game/views/map/feather_flight.h"
#include "game/views/map/map_actors.h"
#include "game/views/map/map_friends.h"
#include "game/views/map/map_toucan.h"
#include "game/views/map/mini_dialogs.h"
#include "game/views/splash_screen.h"
#include "game/views/tutorial/free_stage.h"
#include "game/views/unions.h"
#include "game/views/widgets/avatar.h"
#include "game/views/windows/discount/discount_window.h"
#include "game/views/world/chest_controller.h"
#include "game/views/world/friend_frame.h"
#include "game/views/world/gestures.h"
#include "game/views/world/level_marker.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/stage_render_mediator.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/framework/windows/windows_manager.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::DisplayObject;
using platform::make;
using platform::Point;
using platform::Ref;
using tarvex::Composition2D;
using tarvex::Progress;

namespace {

constexpr Point usualMapSize{940, 1221};
constexpr double advanceDelayMs = 1500, smallTalkDelayMs = 1000;
constexpr double flightSeconds = 2;
// Where the birds go when the marker that they look for is on another map.
constexpr double heroWaitsAtX = -100, ravenLeavesToX = 1800, heroStraysBy = 500;

WorldProxy& world() { return platform::Facade::instance().model.get<ProgressProxy>()->world(); }

}  // namespace

MapMediator::MapMediator(Ref<Progress> built) : WorldScreen(NAME, std::move(built)) {}
MapMediator::~MapMediator() = default;

MapProxy& MapMediator::state() const { return *model().get<MapProxy>(); }
const LevelData& MapMediator::lastUnlockedLevel() const { return *world().lastUnlockedLevel(); }

Composition2D* MapMediator::markerOf(int order) {
    const LevelData* level = world().getLevelByOrder(order);
    return level ? getLevelGroup(level->alias()).launcher.get() : nullptr;
}

// Building

void MapMediator::load(Progress& loading) {
    const std::string alias = world().targetEpisode;
    episode_ = world().getEpisodeByAlias(alias);
    config_ = episode_ ? state().getEpisodeConfig(alias) : nullptr;
    if (!config_) return tarvex::log::errorWithoutStackTrace("There is no map of \"", alias, "\".");
    control().reg<SetActiveLevelOnMapCommand>(MapProxy::SET_ACTIVE_LEVEL);

    UnitedGroupsMediator::loadKits(Unions::MAP_TEXTURES_UNION,
                                   {Content::CONTINENT_COMMON, Content::SMALL_HERO, "kits/" + alias + ".kit"},
                                   loading.concat({}, 6));
    const MapSettings& settings = state().settings();
    for (const std::string& link : {config_->compositionURN(), settings.hero, settings.raven,
                                    settings.playerFrame, settings.friendFrame})
        requestView(link, loading);
    config_->waitForElements(loading.concat());
    feathers_ = make<FeathersReceiveTween>(loading);
}

void MapMediator::build() {
    if (!config_) return;
    map_ = makeView(config_->compositionURN());
    map_->setName("map");
    DisplayObject* const land = findLand();
    if (land) land->setBlendMode(platform::BlendMode::none);
    // Clouds drift beyond the edges: the land alone says how large the map is.
    const platform::NativeStage& screen = view().get<tarvex::RootStageMediator>()->stage();
    camera_ = MapCamera(land ? Point{land->width(), land->height()} : usualMapSize,
                        static_cast<double>(screen.fullScreenHeight()) / screen.fullScreenWidth());
    map_->setPosition(camera_.firstPlace());
    map_->addEventListener(platform::Event::touched, {this, &MapMediator::onTouch});
    show(map_);

    for (const auto elements = map_->children(); const Ref<DisplayObject>& element : elements) {
        if (element != land) platform::guarded(element->name(), [&] { buildElement(*element); });
    }
    reportMissingMarkers();
    placeFriends();
    placeTravellers();
    onHeroMove();  // before the toucan speaks: he keeps his words on the stage
    buildTreasures();
    actors_ = make<MapActors>(*map_);
    smallTalk_ = make<MiniDialogs>(*map_);

    if (state().activeLevel() != lastUnlockedLevel().order()) {
        startAdvance();
    } else {
        platform::Timers::after(smallTalkDelayMs, {smallTalk_.get(), &MiniDialogs::startMiniDialog});
    }
    addNotificationListener(GameNotifications::DATA_TRANSFER, {this, &MapMediator::onDataTransfer});
    addNotificationListener(tarvex::TextCommands::LANGUAGE_CHANGED, {this, &MapMediator::onLanguageChanged});
    addNotificationListener(GameNotifications::UPDATE_POS_MOVE_TUTORIAL,
                            {this, &MapMediator::tutorialBonusMove});
}

void MapMediator::opened() {
    if (!map_) return;
    showNewFeathers();
    const auto catchUpSoon = [this] { platform::Timers::after(0, {this, &MapMediator::catchUp}); };
    addNotificationListener("onMediatorDeleted", {this, catchUpSoon});
    catchUpSoon();
    send(EventNotifications::MAP_START);
}

/// The first child, if it is large enough to be that.
DisplayObject* MapMediator::findLand() const {
    DisplayObject* const first = map_->getChildAt(0);
    if (first && first->width() >= tarvex::StageRenderMediator::SCREEN_WIDTH) return first;
    reportMissing("land");
    return nullptr;
}

void MapMediator::buildElement(DisplayObject& element) {
    element.setTouchable(false);
    const platform::Value options = config_->getViewElementOptions(element.name());
    const std::string type = options.text("type"), alias = options.text("level");
    if (type != EpisodeConfig::LAUNCHER) scripts->applyConfig(element, options);
    if (type != EpisodeConfig::LAUNCHER && type != EpisodeConfig::NUMBER) return;

    auto* const clip = dynamic_cast<Composition2D*>(&element);
    const LevelData* const level = world().getLevelByAlias(alias);
    if (!clip || !level) {
        tarvex::log::warning("\"", element.name(), "\" cannot stand for \"", alias, "\" on the map.");
        element.setVisible(false);
    } else if (type == EpisodeConfig::LAUNCHER) {
        buildLauncher(*clip, *level);
    } else {
        clip->child<tarvex::Text2D>("txt").setText(levelNumber(alias));
        clip->child("light").setVisible(false);
        getLevelGroup(alias).numplate = clip;
    }
}

void MapMediator::buildLauncher(Composition2D& launcher, const LevelData& level) {
    const bool reached = level.state() != LevelState::NOT_AVAILABLE;
    // The level that has just been unlocked stays covered until the advance comes to it.
    dressMarker(launcher, level, !reached || (!level.isPassed() && level.order() > state().activeLevel()));
    const auto onTap = [this, alias = level.alias()] {
        if (auto* dialog = view().get<DialogMediator>()) dialog->close();
        chooseLevel(alias);
    };
    launcher.addComponent<TapComponent>(platform::Callback<>{this, onTap});
    launcher.setTouchable(reached);
    getLevelGroup(level.alias()).launcher = &launcher;
}

void MapMediator::reportMissingMarkers() {
    if (!episode_->firstLevel()) return;
    for (int order = episode_->firstLevel()->order(); order <= episode_->lastLevel()->order(); ++order) {
        if (!markerOf(order)) reportMissing("marker for level " + std::to_string(order));
    }
}

void MapMediator::reportMissing(const std::string& what) const {
    tarvex::log::warning("The map of \"", episode_->alias(), "\" has no ", what, ".");
}

void MapMediator::placeFriends() {
    friends_ = make<MapFriends>(*map_);
    for (const auto& one : model().get<FriendsProxy>()->generateFriendsListInApp()) {
        const Composition2D* marker =
            one->currentWorldLevel() ? markerOf(one->currentWorldLevel()->order()) : nullptr;
        if (!marker) continue;
        const auto frame = makeView(state().settings().friendFrame);
        frame->addComponent<AvatarCmp>(*one);
        friends_->add(frame, marker->position());
    }
}

void MapMediator::placeTravellers() {
    const MapSettings& settings = state().settings();
    const auto place = [this](const Traveller& bird, const char* name, Point where) {
        bird.view()->setName(name);
        bird.view()->setPosition(where);
        map_->addChild(bird.view());
    };
    if (const Composition2D* next = markerOf(state().activeLevel() + 1)) {
        raven_ = Traveller(makeView(settings.raven), Traveller::Drawn::left, settings.ravenFPS, false);
        place(raven_, "raven", next->position());
    }
    const Composition2D* const active = markerOf(state().activeLevel());
    const Composition2D* const first =
        episode_->firstLevel() ? markerOf(episode_->firstLevel()->order()) : nullptr;
    const Point stand = active ? active->position() : Point{heroWaitsAtX, first ? first->y() : 0};
    buildPlayerFrame(stand);
    hero_ = Traveller(makeView(settings.hero), Traveller::Drawn::right, settings.heroFPS, false);
    place(hero_, "hero", stand);
}

void MapMediator::buildPlayerFrame(Point marker) {
    const MapSettings& settings = state().settings();
    playerFrame_ = makeView(settings.playerFrame);
    showAvatar(*playerFrame_, model().get<PlayerProxy>()->avatarDef());
    playerFrame_->setName("player");
    playerFrame_->setTouchable(false);
    playerFrame_->setPosition(marker - Point{0, settings.avatarOffsetY});
    map_->addChild(playerFrame_);
}

void MapMediator::buildTreasures() {
    const int stars = episode_->starsCount();
    const auto required = [this](const char* name) {
        auto* const clip = map_->getExemplarByName<Composition2D>(name);
        if (!clip) reportMissing(name);
        return clip;
    };
    if (auto* chest = required("chest")) chest_ = make<ChestController>(*chest, episode_->alias(), stars);
    if (auto* toucan = required("tucan")) toucan_ = make<MapToucan>(*toucan, episode_->alias());
    if (auto* balloon = map_->getExemplarByName<Composition2D>("bonusLevel"))
        bonusLevel_ = make<BonusLevelSpot>(*balloon, episode_->alias(), stars);
}

void MapMediator::showNewFeathers() {
    ChicksTweenInfo& won = state().featherTweenInfo();
    if (!won.requestIsActual || won.newCount <= won.prevCount) return;
    // Until the repairs begin, feathers have no place to fly to.
    if (lastUnlockedLevel().order() <= TutorialProxy::levelOrderOf(TutorialStep::META_GAME_1)) return;
    // Those of a level on another map wait for that map.
    const Ref<Composition2D> marker = getLevelGroup(won.levelAlias).launcher;
    if (!marker) return;
    won.requestIsActual = false;
    feathers_->start(*marker, won.prevCount, won.newCount);
}

// While it stands

void MapMediator::onTouch(const platform::Event& event) {
    const platform::Touch* const touch = event.touch(*map_, platform::TouchPhase::moved);
    if (!touch || !CommonProxy::userControlEnable()) return;
    const Point step = touch->movement(*map_->parent());
    updateMapPos(step.x, step.y);
}

void MapMediator::updateMapPos(double dx, double dy) {
    if (map_) map_->setPosition(camera_.moved(map_->position(), {dx, dy}));
}

void MapMediator::onMetaMove(double x, double y) {
    if (map_) map_->setPosition(camera_.centredOn(map_->position(), {x, y}));
}

void MapMediator::onHeroMove() { onMetaMove(hero_.view()->x(), hero_.view()->y()); }

void MapMediator::tutorialBonusMove() {
    removeNotificationListener(GameNotifications::UPDATE_POS_MOVE_TUTORIAL,
                               {this, &MapMediator::tutorialBonusMove});
    onHeroMove();
}

void MapMediator::chooseLevel(const std::string& alias) {
    send(GameNotifications::PREPARE_LEVEL, make<PrepareLevelVO>(alias));
}

void MapMediator::onDataTransfer() {
    if (chest_) chest_->refresh();
}

void MapMediator::onLanguageChanged() {
    actors_->writeTexts();
    if (bonusLevel_) bonusLevel_->writeHint();
    if (chest_) chest_->dataText();
}

// The advance

void MapMediator::startAdvance() {
    state().mapMoving = true;
    input.take(*this);
    if (Composition2D* const won = markerOf(state().activeLevel())) {
        raiseStars(*won);
        hero_.cheer();
    }
    platform::Timers::after(advanceDelayMs, {this, &MapMediator::moveRaven});
}

void MapMediator::moveRaven() {
    send(EventNotifications::RAVEN_FLY_START);
    if (!alive()) return;
    if (!raven_.view()) return openNewLevel();
    const Composition2D* const next = markerOf(lastUnlockedLevel().order() + 1);
    raven_.flyTo(next ? next->position() : Point{ravenLeavesToX, raven_.view()->y()}, flightSeconds,
                 {this, &MapMediator::openNewLevel});
}

void MapMediator::openNewLevel() {
    send(EventNotifications::RAVEN_FLY_FINISH);
    if (!alive()) return;
    if (raven_.view()) raven_.view()->setScaleX(1);
    Composition2D* const marker = markerOf(lastUnlockedLevel().order());
    if (!marker) return moveHero();
    uncoverMarker(*marker, state().settings().splashFPS, {this, &MapMediator::moveHero});
}

void MapMediator::moveHero() {
    send(EventNotifications::KESSU_FLY_START);
    if (!alive()) return;
    const Composition2D* const marker = markerOf(lastUnlockedLevel().order());
    if (!marker) {
        tarvex::log::warning("MAP MEDIATOR:",
                             tarvex::StringUtility::format("На карте \"{0}\" нет маркера для уровня \"{1}\".",
                                                           episode_->alias(), lastUnlockedLevel().alias()));
    }
    const Point target = marker ? marker->position() : hero_.view()->position() + Point{heroStraysBy, 0};
    Traveller::carry(*playerFrame_, target - Point{0, state().settings().avatarOffsetY}, flightSeconds);
    hero_.flyTo(target, flightSeconds, {this, &MapMediator::finishAdvance})
        ->onUpdate({this, &MapMediator::onHeroMove});
}

void MapMediator::finishAdvance() {
    state().mapMoving = false;
    send(EventNotifications::KESSU_FLY_FINISH);
    input.release();
    // Without the marker the hero has not arrived, and will try again on the map that has it.
    Composition2D* const marker = alive() ? markerOf(lastUnlockedLevel().order()) : nullptr;
    if (!marker) return;
    marker->setTouchable(true);
    send(MapProxy::SET_ACTIVE_LEVEL, lastUnlockedLevel().order());
    if (!view().get<tarvex::WindowsManager>()->isWindowExists()) offerWhatComesNext();
    addNotificationListener(tarvex::WindowsCommands::WINDOW_CLOSED,
                            {smallTalk_.get(), &MiniDialogs::startMiniDialog});
}

void MapMediator::offerWhatComesNext() {
    if (DiscountWindowMediator::openIfDue() || panForDueLesson()) return;
    chooseLevel(lastUnlockedLevel().alias());
}

/// The scene or the lesson of a landing comes as soon as the map is free, also when the game was closed
/// before it or a window was in the way.
void MapMediator::catchUp() {
    if (!isStageFree() || !markerOf(lastUnlockedLevel().order()) || panForDueLesson()) return;
    model().get<DialogsProxy>()->checkEvent(EventNotifications::KESSU_FLY_FINISH);
}

bool MapMediator::panForDueLesson() {
    return panForLesson(TutorialStep::TUCAN_IN_LOBBY, "tucan", GameNotifications::SHOW_TUTOR_TUCAN) ||
           panForLesson(TutorialStep::BONUS_LEVEL, "bonusLevel", GameNotifications::SHOW_TUTOR_BONUS_LEVEL);
}

/// False when the step is not due, or this map lacks what it is about.
bool MapMediator::panForLesson(std::string_view step, std::string_view element, std::string_view then) {
    const DisplayObject* const thing = map_->getExemplarByName(element);
    if (!thing || !thing->visible() || !TutorialProxy::isDue(step)) return false;
    input.take(*this);
    platform::Tween::to(map_.get(), flightSeconds,
                        {{"x", camera_.centredOn(map_->position(), thing->position()).x}})
        ->onComplete({this, [this, then] {
                          input.release();
                          send(then);
                      }});
    return true;
}

void MapMediator::dispose() {
    platform::Facade& game = platform::Facade::instance();
    if (auto* shared = game.model.get<MapProxy>()) shared->mapMoving = false;
    game.control.del<SetActiveLevelOnMapCommand>();
    if (const auto feathers = std::exchange(feathers_, nullptr)) feathers->dispose();
    chest_.reset();
    bonusLevel_.reset();
    actors_.reset();
    toucan_.reset();
    friends_.reset();
    smallTalk_.reset();
    tarvex::Render::clearUnion(Unions::MAP_TEXTURES_UNION);
    WorldScreen::dispose();
}

}  // namespace game
