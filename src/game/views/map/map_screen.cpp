/*
 * Builds the map of the world's target episode and runs what happens on it, from dragging to the
 * flight that follows a win. load() finds the episode's config and asks for its views, build()
 * places markers, friends, treasures and birds, and opened() begins to bring up waiting news
 * through catchUp(). The advance is a chain of callbacks from startAdvance() to finishAdvance(),
 * played when the stored active level differs from the reached one. Input is taken at its start
 * and given back at its end.
 */
#include "game/views/map/map_screen.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/dialogs/dialogs.h"
#include "game/dataBase/friends/friends.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/map/map_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/views/dialogs/story_dialog.h"
#include "game/views/map/bonus_level_spot.h"
#include "game/views/map/feather_flight.h"
#include "game/views/map/map_chicks.h"
#include "game/views/map/map_friends.h"
#include "game/views/map/map_repairs.h"
#include "game/views/map/map_toucan.h"
#include "game/views/map/mini_dialogs.h"
#include "game/views/mediators.h"
#include "game/views/splash_screen.h"
#include "game/views/stage.h"
#include "game/views/tutorial/free_stage.h"
#include "game/views/unions.h"
#include "game/views/windows/discount/discount_window.h"
#include "game/views/windows/level/won_windows.h"
#include "game/views/world/chest_controller.h"
#include "game/views/world/gestures.h"
#include "game/views/world/level_marker.h"
#include "tarvex/framework/common/missing_part.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/render/render.h"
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

// Stands in for the land's size when findLand() returns null.
constexpr Point usualMapSize{940, 1221};
constexpr double advanceDelayMs = 1500, smallTalkDelayMs = 1000;
constexpr double flightSeconds = 2, arrivalSeconds = 1, landingSeconds = 0.8;
// Where the birds go when the marker that they look for is on another map.
constexpr double heroWaitsAtX = -100, ravenLeavesToX = 1800, heroStraysBy = 500;
/// Of the land's edge, where neither he nor his portrait is seen any more.
constexpr double farBeyond = 160;

}  // namespace

MapMediator::MapMediator(Ref<Progress> built) : WorldScreen(NAME, std::move(built)) {}
MapMediator::~MapMediator() = default;

MapProxy& MapMediator::state() const { return *model().get<MapProxy>(); }

// Goes from order to alias to group. Asking for a level of another map leaves an empty group in
// groups_, whose null launcher is the answer. Before build() has gone through the elements, the
// answer is null for every level.
Composition2D* MapMediator::markerOf(int order) {
    const LevelData* level = world().getLevelByOrder(order);
    return level ? getLevelGroup(level->alias()).launcher.get() : nullptr;
}

// ---- Building ----

void MapMediator::load(Progress& loading) {
    const std::string alias = world().targetEpisode;
    episode_ = world().getEpisodeByAlias(alias);
    config_ = episode_ ? state().getEpisodeConfig(alias) : nullptr;
    // config_ stays null on this way out, so build() returns at once and map_ stays null too,
    // which is what opened() tests.
    if (!config_) {
        tarvex::log::errorWithoutStackTrace("There is no map of \"", alias, "\".");
        return tarvex::tellOfMissingPart("settings/map/common.json");
    }
    // Belongs to this visit: finishAdvance() sends the notification, and dispose() takes the
    // command away again.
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
    camera_ = MapCamera(land ? Point{land->width(), land->height()} : usualMapSize, screenAspect());
    map_->setPosition(camera_.firstPlace());
    map_->addEventListener(platform::Event::touched, {this, &MapMediator::onTouch});
    show(map_);

    for (const auto elements = map_->children(); const Ref<DisplayObject>& element : elements) {
        // buildElement() switches touch off for whatever it is given; the land is left out and
        // keeps its own setting.
        if (element != land) platform::guarded(element->name(), [&] { buildElement(*element); });
    }
    // The order from here on matters. The loop above has filled groups_, which markerOf() reads;
    // sights() needs the faces from placeFriends(); onHeroMove() needs the hero from
    // placeTravellers(); and the small talk needs the chicks from buildTreasures().
    reportMissingMarkers();
    buildTreasures();
    placeFriends();
    placeTravellers();
    onHeroMove();
    const Sights inView = sights();
    if (toucan_) toucan_->begin(inView);
    repairs_ = make<MapRepairs>(*map_, episode_->alias());
    Sights neverHidden = landmarksOf(*map_);
    std::ranges::copy(chicks_->calls(), std::back_inserter(neverHidden));
    // He is about to tap this one.
    if (const auto* next = markerOf(reachedLevelOrder())) neverHidden.push_back(markerArea(next->position()));
    smallTalk_ = make<MiniDialogs>(*map_, inView, std::move(neverHidden));

    // One of the two markers is enough. With level 5 active and 6 reached, the map that ends with
    // 5 shows the hero flying off, and the map that begins with 6 shows him arriving. A map with
    // neither shows nothing of it.
    const bool seesAdvance = markerOf(state().activeLevel()) || markerOf(reachedLevelOrder());
    if (state().activeLevel() != reachedLevelOrder() && seesAdvance) {
        startAdvance();
    } else {
        // After an advance that lands on this map, finishAdvance() ties the small talk to the
        // closing of a window instead.
        platform::Timers::after(smallTalkDelayMs, {smallTalk_.get(), &MiniDialogs::startMiniDialog});
    }
    addNotificationListener(GameNotifications::DATA_TRANSFER, {this, &MapMediator::onDataTransfer});
    addNotificationListener(tarvex::TextCommands::LANGUAGE_CHANGED, {this, &MapMediator::onLanguageChanged});
    addNotificationListener(GameNotifications::UPDATE_POS_MOVE_TUTORIAL,
                            {this, &MapMediator::tutorialBonusMove});
}

void MapMediator::opened() {
    if (!map_) return;
    // catchUp() gives up without a new timer when the stage is taken, so the removal of a view has
    // to call it again.
    addNotificationListener(platform::View::DELETED, {this, &MapMediator::catchUpSoon});
    const auto clearTheAir = [this] {
        if (isStageCovered()) feathers_->hurryHome();
    };
    addNotificationListener(platform::View::REGISTERED, {this, clearTheAir});
    // Whatever level he opens, he needs no more leading.
    addNotificationListener(GameNotifications::PREPARE_LEVEL, {this, [this] { invited_.clear(); }});
    catchUp();
    send(EventNotifications::MAP_START);
}

/// The first child, if it is large enough to be that.
DisplayObject* MapMediator::findLand() const {
    // On null, build() goes on with the usual size, and the first child is then built like any
    // other element.
    DisplayObject* const first = map_->getChildAt(0);
    if (first && first->width() >= stageSize.x) return first;
    reportMissing("land");
    return nullptr;
}

// The element's name finds its options, and their type decides the rest. A launcher becomes a
// marker to tap, a number plate gets its text as well as the scripts' config, and anything else
// gets that config alone.
void MapMediator::buildElement(DisplayObject& element) {
    element.setTouchable(false);
    const platform::Value options = config_->getViewElementOptions(element.name());
    const std::string type = options.text("type"), alias = options.text("level");
    if (type != EpisodeConfig::LAUNCHER) scripts->applyConfig(element, options);
    if (type != EpisodeConfig::LAUNCHER && type != EpisodeConfig::NUMBER) return;

    auto* const clip = dynamic_cast<Composition2D*>(&element);
    const LevelData* const level = world().getLevelByAlias(alias);
    // Such an element is hidden and does not enter groups_. For a launcher this means that
    // markerOf() stays null, and reportMissingMarkers() names the level if it is one of this
    // episode.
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
    // Opens the level at once, unless an invitation and a call of catchUp() are both pending. Then
    // the tapped level only takes the place of the invited one, and catchUp() opens it behind the
    // scenes and lessons that come first.
    const auto onTap = [this, alias = level.alias()] {
        if (auto* dialog = view().get<DialogMediator>()) dialog->close();
        if (invited_.empty() || !catchingUp_) return chooseLevel(alias);
        // Who taps as soon as the hero has landed sees first what the others see.
        invited_ = alias;
        if (ceremonies().on()) catchUpSoon();
        feathers_->hurryHome();
    };
    launcher.addComponent<TapComponent>(platform::Callback<>{this, onTap});
    launcher.setTouchable(reached);
    getLevelGroup(level.alias()).launcher = &launcher;
}

void MapMediator::reportMissingMarkers() {
    if (!episode_->firstLevel()) return;
    for (int order = episode_->firstLevel()->order(); order <= episode_->lastLevel()->order(); ++order) {
        if (markerOf(order)) continue;
        reportMissing("marker for level " + std::to_string(order));
        // There would be nothing to tap.
        if (order == reachedLevelOrder()) tarvex::tellOfMissingPart("map/" + episode_->alias());
    }
}

void MapMediator::reportMissing(const std::string& what) const {
    tarvex::log::warning("The map of \"", episode_->alias(), "\" has no ", what, ".");
}

void MapMediator::placeFriends() {
    // A friend whose level is unknown or lies on another map has no place here, which is told by
    // an empty optional and not by a point.
    const auto placeOf = [this](const FriendData& one) -> std::optional<Point> {
        const LevelData* const level = one.currentWorldLevel();
        const Composition2D* const marker = level ? markerOf(level->order()) : nullptr;
        return marker ? std::optional(marker->position()) : std::nullopt;
    };
    friends_ = make<MapFriends>(*this, *map_, state().settings(), landSights(), placeOf);
}

// Counts a strip of 200 beyond the left and the right edge as occupied, besides markers and
// landmarks. For a land of 940 by 1221 the strips are {-200, 0, 200, 1221} and {940, 0, 200,
// 1221}.
Sights MapMediator::landSights() {
    constexpr double beyond = 200;
    const Point land = camera_.landSize();
    // Nobody sees what hangs over the edge.
    Sights all{{-beyond, 0, beyond, land.y}, {land.x, 0, beyond, land.y}};
    std::ranges::copy(markersOf(*map_), std::back_inserter(all));
    std::ranges::copy(landmarksOf(*map_), std::back_inserter(all));
    return all;
}

// Reads friends_, so it can be called only after placeFriends(), which for that reason works with
// landSights() itself.
Sights MapMediator::sights() {
    Sights all = landSights();
    std::ranges::copy(friends_->faces(), std::back_inserter(all));
    return all;
}

// The places are those from before the advance: with level 5 active and 6 reached, the hero stands
// on 5 and the raven is given 6. If the active level is on another map, the hero waits left of the
// edge, at the height of the first marker.
void MapMediator::placeTravellers() {
    const Composition2D* const active = markerOf(state().activeLevel());
    const Composition2D* const next = markerOf(state().activeLevel() + 1);
    const Composition2D* const first =
        episode_->firstLevel() ? markerOf(episode_->firstLevel()->order()) : nullptr;
    const Point stand = active ? active->position() : Point{heroWaitsAtX, first ? first->y() : 0};
    party_ = Party(*this, *map_, state().settings(), stand,
                   next ? std::optional(next->position()) : std::nullopt, sights());
}

Composition2D* MapMediator::required(const char* name) const {
    auto* const clip = map_->getExemplarByName<Composition2D>(name);
    if (!clip) reportMissing(name);
    return clip;
}

void MapMediator::buildTreasures() {
    const int stars = episode_->starsCount();
    if (auto* chest = required("chest")) chest_ = make<ChestController>(*chest, episode_->alias(), stars);
    // Looked up without required(), so a map that has no balloon gives no warning.
    if (auto* balloon = map_->getExemplarByName<Composition2D>("bonusLevel"))
        bonusLevel_ = make<BonusLevelSpot>(*balloon, episode_->alias(), stars);
    if (auto* toucan = required("tucan")) toucan_ = make<MapToucan>(*toucan, episode_->alias());
    chicks_ = make<MapChicks>(*map_, episode_->alias());
}

void MapMediator::showNewFeathers() {
    ChicksTweenInfo& won = state().featherTweenInfo();
    if (!won.requestIsActual || won.newCount <= won.prevCount) return;
    if (isStageCovered()) return;
    // Until the repairs begin, feathers have no place to fly to.
    if (reachedLevelOrder() <= TutorialProxy::levelOrderOf(TutorialStep::META_GAME_1)) return;
    // Those of a level on another map wait for that map.
    const Ref<Composition2D> marker = getLevelGroup(won.levelAlias).launcher;
    if (!marker) return;
    // Cleared only now, just before the start: each return above leaves the request as it is, for
    // a later catchUp() or another map. The reference leads into the shared state, so the flag
    // outlives this map.
    won.requestIsActual = false;
    feathers_->start(*marker, won.prevCount, won.newCount);
}

// ---- While it stands ----

void MapMediator::onTouch(const platform::Event& event) {
    const platform::Touch* const touch = event.touch(*map_, platform::TouchPhase::moved);
    if (!touch || !CommonProxy::userControlEnable()) return;
    // Measured in the parent, because the map's own coordinates move along with the drag.
    const Point step = touch->movement(*map_->parent());
    updateMapPos(step.x, step.y);
}

void MapMediator::updateMapPos(double dx, double dy) {
    if (map_) map_->setPosition(camera_.moved(map_->position(), {dx, dy}));
}

void MapMediator::onMetaMove(double x, double y) {
    if (map_) map_->setPosition(camera_.centredOn(map_->position(), {x, y}));
}

/// Nobody speaks or offers anything meanwhile.
void MapMediator::glideTo(Point onMap) {
    constexpr double seconds = 0.6;
    const Point place = camera_.centredOn(map_->position(), onMap);
    // With no way to go, neither the ceremony nor the input is held for a tween that would change
    // nothing.
    if (place == map_->position()) return;
    // While this is held, catchUp() only puts itself off, so no window or lesson comes up during
    // the glide.
    gliding_ = ceremonies().hold();
    glide(seconds, {{"x", place.x}, {"y", place.y}}, platform::ease::quadInOut,
          {this, [this] { gliding_.release(); }});
}

void MapMediator::glide(double seconds, std::initializer_list<platform::Goal> place, platform::Ease ease,
                        const platform::Callback<>& then) {
    // Input is given back before then() runs, so that a lesson started there does not find it
    // still taken.
    const auto arrive = [this, then] {
        input.release();
        then();
    };
    input.take(*this);
    platform::Tween::to(map_.get(), seconds, place, ease)->onComplete({this, arrive});
}

void MapMediator::onHeroMove() { onMetaMove(party_.hero.view()->x(), party_.hero.view()->y()); }

void MapMediator::tutorialBonusMove() {
    // The listener takes itself off, so only the first such notification of a visit moves the map.
    removeNotificationListener(GameNotifications::UPDATE_POS_MOVE_TUTORIAL,
                               {this, &MapMediator::tutorialBonusMove});
    glideTo(party_.hero.view()->position());
}

void MapMediator::chooseLevel(const std::string& alias) {
    send(GameNotifications::PREPARE_LEVEL, make<PrepareLevelVO>(alias));
}

void MapMediator::onDataTransfer() {
    if (chest_) chest_->refresh();
    if (toucan_) toucan_->refresh();
}

void MapMediator::onLanguageChanged() {
    // The chicks are made for every map; balloon and chest exist only where their clips were
    // found.
    chicks_->writeTexts();
    if (bonusLevel_) bonusLevel_->writeHint();
    if (chest_) chest_->dataText();
}

// ---- The advance ----

void MapMediator::startAdvance() {
    state().mapMoving = true;
    input.take(*this);
    const platform::Callback<> goOn{this, &MapMediator::moveRaven};
    // build() starts the advance only if the marker of the active or of the reached level is here.
    // When this one is null the other must exist, which is why it is used below without a test.
    Composition2D* const won = markerOf(state().activeLevel());
    // A new land: the raven gives way as soon as the hero is there.
    if (!won) return party_.hoverAbove(markerOf(reachedLevelOrder())->position(), arrivalSeconds, goOn);
    raiseStars(*won);
    party_.hero.cheer();
    platform::Timers::after(advanceDelayMs, goOn);
}

void MapMediator::moveRaven() {
    send(EventNotifications::RAVEN_FLY_START);
    // Listeners run inside send() and may close the map, so each step of the advance asks again
    // before it touches the birds or markers.
    if (!alive()) return;
    if (!party_.raven.view()) return openNewLevel();
    // The raven keeps one level ahead: when 6 has been reached it flies to marker 7. If 7 is not
    // on this map, it leaves to the right at its present height.
    const Composition2D* const next = markerOf(reachedLevelOrder() + 1);
    party_.raven.flyTo(next ? next->position() : Point{ravenLeavesToX, party_.raven.view()->y()},
                       flightSeconds, {this, &MapMediator::openNewLevel});
}

void MapMediator::openNewLevel() {
    send(EventNotifications::RAVEN_FLY_FINISH);
    if (!alive()) return;
    party_.raven.lookAsDrawn();
    Composition2D* const marker = markerOf(reachedLevelOrder());
    // On the last map of the old level there is nothing to uncover, and the hero sets off at once.
    if (!marker) return moveHero();
    uncoverMarker(*marker, state().settings().splashFPS, {this, &MapMediator::moveHero});
}

void MapMediator::moveHero() {
    send(EventNotifications::KESSU_FLY_START);
    if (!alive()) return;
    const Composition2D* const marker = markerOf(reachedLevelOrder());
    if (!marker) {
        tarvex::log::warning("MAP MEDIATOR:", tarvex::StringUtility::format(
                                                  "На карте \"{0}\" нет маркера для уровня \"{1}\".",
                                                  episode_->alias(), world().lastUnlockedLevel()->alias()));
    }
    const Point from = party_.hero.view()->position();
    // Without a marker he must end out of sight and at least 500 further on. On a land 940 wide,
    // from x = 300 the larger of 800 and 1100 is 1100; from x = 700 the larger of 1200 and 1100 is
    // 1200.
    const Point target =
        marker ? marker->position()
               : Point{std::max(from.x + heroStraysBy, camera_.landSize().x + farBeyond), from.y};
    // On a new land startAdvance() has already sent him above the marker, so only the landing of
    // 0.8 seconds is left; a flight from marker to marker takes 2.
    const bool isNewLand = !markerOf(state().activeLevel());
    party_
        .flyHeroTo(target, isNewLand && marker ? landingSeconds : flightSeconds,
                   {this, &MapMediator::finishAdvance}, sights())
        ->onUpdate({this, &MapMediator::onHeroMove});
}

void MapMediator::finishAdvance() {
    // Flag and input are given back before the notification and before any return, so they do not
    // stay taken when the map has closed or lacks the marker.
    state().mapMoving = false;
    input.release();
    send(EventNotifications::KESSU_FLY_FINISH);
    // Without the marker the hero has not arrived, and will try again on the map that has it.
    Composition2D* const marker = alive() ? markerOf(reachedLevelOrder()) : nullptr;
    if (!marker) return;
    marker->setTouchable(true);
    send(MapProxy::SET_ACTIVE_LEVEL, reachedLevelOrder());
    // catchUp() opens this level when nothing else is waiting. The PREPARE_LEVEL that it sends
    // clears the name again, so the window is not opened a second time.
    invited_ = world().lastUnlockedLevel()->alias();
    catchUpSoon();
    addNotificationListener(tarvex::WindowsCommands::WINDOW_CLOSED,
                            {smallTalk_.get(), &MiniDialogs::startMiniDialog});
}

/// The scene or the lesson of a landing comes as soon as the map is free, also when the game was closed
/// before it or a window was in the way. Behind them all comes the window of the level that he has landed on.
void MapMediator::catchUp() {
    // Zero means that no call is pending, which the tap on a marker tests.
    catchingUp_ = 0;
    showNewFeathers();
    // A prize flies home, a repair is made.
    if (ceremonies().on()) return catchUpSoon();
    // No timer is set here: whatever covers the stage calls catchUp() again through the DELETED
    // listener when it goes.
    if (!isStageFree() || DiscountWindowMediator::openIfDue()) return;
    if (!markerOf(reachedLevelOrder()) || panForDueLesson()) return;
    model().get<DialogsProxy>()->checkEvent(EventNotifications::KESSU_FLY_FINISH);
    // The stage is tested again because checkEvent() may just have put a dialog on it. The
    // invitation then stays for the next call.
    if (!invited_.empty() && isStageFree()) chooseLevel(invited_);
}

/// Behind whoever waits for the stage already.
void MapMediator::catchUpSoon() {
    constexpr double momentMs = 100;
    // Calls in quick succession become one, 100 ms after the last of them.
    platform::Timers::cancel(catchingUp_);
    catchingUp_ = platform::Timers::after(momentMs, {this, &MapMediator::catchUp});
}

bool MapMediator::panForDueLesson() {
    // The second lesson is tried only if the first did not start, so one call pans to one thing at
    // most.
    return panForLesson(TutorialStep::TUCAN_IN_LOBBY, "tucan", GameNotifications::SHOW_TUTOR_TUCAN) ||
           panForLesson(TutorialStep::BONUS_LEVEL, "bonusLevel", GameNotifications::SHOW_TUTOR_BONUS_LEVEL);
}

/// False when the step is not due, or this map lacks what it is about.
bool MapMediator::panForLesson(std::string_view step, std::string_view element, std::string_view then) {
    const DisplayObject* const thing = map_->getExemplarByName(element);
    if (!thing || !thing->visible() || !TutorialProxy::isDue(step)) return false;
    const Point centred = camera_.centredOn(map_->position(), thing->position());
    // Only x is a goal, so the map keeps its height. The lesson's notification goes out when the
    // map has arrived.
    glide(flightSeconds, {{"x", centred.x}}, platform::ease::standard, {this, [this, then] { send(then); }});
    return true;
}

void MapMediator::dispose() {
    // A map closed in mid-advance does not reach finishAdvance(), and the flag is shared state
    // that would stay set for the next map.
    if (auto* shared = model().get<MapProxy>()) shared->mapMoving = false;
    control().del<SetActiveLevelOnMapCommand>();
    // Null if load() stopped before making them. Emptying the member first also keeps a second
    // dispose() from disposing of them again.
    if (const auto feathers = std::exchange(feathers_, nullptr)) feathers->dispose();
    // These parts work on clips of the map, so they go before the textures and before the base
    // class is disposed of.
    chest_.reset();
    bonusLevel_.reset();
    chicks_.reset();
    repairs_.reset();
    toucan_.reset();
    friends_.reset();
    smallTalk_.reset();
    tarvex::Render::clearUnion(Unions::MAP_TEXTURES_UNION);
    WorldScreen::dispose();
}

}  // namespace game
