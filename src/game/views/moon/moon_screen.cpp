/*
 * Builds the moon as one tall land out of its episodes' pictures and keeps it current until it is
 * disposed of. load() asks for the kits, the shared views and the episodes' pictures; build()
 * stacks them, buildEpisode() ties controllers to the elements and markers inside, and
 * buildClouds() covers what the hero has not come to. The lists filled while building are the
 * shared state: notifications, openEpisode() and the questions of the actors are answered from
 * them. The command at the end opens this screen and chooses the windows that greet the player.
 */
#include "game/views/moon/moon_screen.h"

#include <utility>

#include "game/dataBase/moon/moon_proxy.h"
#include "game/dataBase/moon/moon_unlock.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/lookup.h"
#include "game/proxies.h"
#include "game/sounds/sounds.h"
#include "game/views/content_names.h"
#include "game/views/lobby/lobby_gui.h"
#include "game/views/moon/moon_actors.h"
#include "game/views/moon/moon_camera.h"
#include "game/views/moon/moon_markers.h"
#include "game/views/splash_screen.h"
#include "game/views/windows/moon/moon_treasure_window.h"
#include "game/views/windows/moon/unlock_moon_window.h"
#include "game/views/world/chest_controller.h"
#include "platform/core/clock.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::classOf;
using platform::DisplayObject;
using platform::make;
using platform::Ref;
using tarvex::Composition2D;
using tarvex::Progress;

namespace {

constexpr double cloudsDriftBy = 100;

MoonMediatorProxy& state() { return proxy<MoonMediatorProxy>(); }

}  // namespace

MoonMediator::MoonMediator(Ref<Progress> built) : WorldScreen(NAME, std::move(built)) {}
MoonMediator::~MoonMediator() = default;

// An episode of order 1 lies at y 0 and one of order 3 two whole heights above it, since y grows
// downwards.
double MoonMediator::topOf(const EpisodeData& episode) {
    return -MoonControlMediator::EPISODE_HEIGHT * (episode.order() - 1);
}

MoonLevelMarker* MoonMediator::markerOf(const LevelData* level) const {
    return level ? findIn(markers_, level->alias()) : nullptr;
}

Sights MoonMediator::sights() const {
    Sights all;
    for (const auto& [alias, marker] : markers_) all.push_back(markerArea(marker->position()));
    for (const Ref<Composition2D>& land : lands_) {
        for (platform::Rect landmark : landmarksOf(*land)) {
            // A marker's position already counts within the whole land, a landmark's within its
            // own picture. Adding the picture's y brings both to one scale: a landmark at 300 in
            // the second episode lies at 300 minus one height.
            landmark.y += land->y();
            all.push_back(landmark);
        }
    }
    return all;
}

// ---- Building ----

void MoonMediator::load(Progress& loading) {
    // The kits report by a callback, so they get a part of the loading that this callback
    // finishes. The lambda holds its own Ref, because the part is needed after this method has
    // returned.
    const Ref<Progress> kits = loading.concat({}, 6);
    kits_.hold({Content::MOON_COMMON, Content::MOON_OBJECTS, Content::CONTINENT_COMMON, Content::SMALL_HERO},
               {this, [kits] { kits->finishProcess(); }});
    const MapSettings& settings = state().settings();
    for (const std::string& link :
         {settings.hero, settings.raven, settings.playerFrame, settings.friendFrame, state().cloudsURN()})
        requestView(link, loading);
    // The part is concatenated together with the request. Without a request nobody would finish
    // it, and the loading would wait.
    if (canReachFriends() && !state().friendsLoaded)
        send(GameNotifications::REQUEST_MOON_FRIENDS, loading.concat());
    for (const EpisodeData* episode : moon().fillEpisodesList()) {
        // An episode without a config is passed over; buildEpisode() meets the same null later and
        // leaves a gap instead of stopping the moon.
        if (EpisodeConfig* config = state().getEpisodeConfig(episode->alias())) {
            requestView(config->compositionURN(), loading);
            config->waitForElements(loading.concat());
        }
    }
}

void MoonMediator::build() {
    const auto root = make<Composition2D>(), land = make<Composition2D>(), actors = make<Composition2D>();
    land->setName("moonLand");
    root->addChild(land);
    // The actors go in first. Each picture is later put at index 0, beneath them, and each layer
    // of clouds at the end, above them.
    land->addChild(actors);
    show(root);

    using Storey = MoonControlMediator::Storey;
    std::vector<Storey> storeys;
    for (const EpisodeData* episode : moon().fillEpisodesList()) {
        // Either half may be null: the land when it has no config, the clouds where none are
        // needed. The storey is kept all the same, so the storeys stay in step with the list of
        // episodes.
        const auto& storey = storeys.emplace_back(Storey{buildEpisode(*episode), buildClouds(*episode)});
        // What stands at the upper edge of an episode reaches into the next.
        if (storey.land) land->addChildAt(storey.land, 0);
        if (storey.clouds) land->addChild(storey.clouds);
    }
    view().reg<MoonControlMediator>(*land, std::move(storeys));
    // The actors are handed this mediator, whose markerOf() and sights() answer in full only after
    // the loop above has built the episodes.
    actors_ = make<MoonActorsController>(*this, *actors);
    actors_->refreshPosition();
    addNotificationListener(GameNotifications::DATA_UPDATED, {this, &MoonMediator::onDataUpdated});
    addNotificationListener(tarvex::TextCommands::LANGUAGE_CHANGED, {this, &MoonMediator::onLanguageChanged});
}

Ref<Composition2D> MoonMediator::buildEpisode(const EpisodeData& episode) {
    const EpisodeConfig* const config = state().getEpisodeConfig(episode.alias());
    if (!config) {
        tarvex::log::warning("There is no picture of \"", episode.alias(), "\".");
        return nullptr;
    }
    const Ref<Composition2D> picture = makeView(config->compositionURN());
    picture->setName(episode.alias());
    picture->setY(topOf(episode));
    lands_.push_back(picture);
    // The lowest child counts as the ground. It is drawn without blending and skipped in the loop
    // below, so it gets neither options nor a controller. An empty picture has none.
    DisplayObject* const ground = picture->getChildAt(0);
    if (ground) ground->setBlendMode(platform::BlendMode::none);
    for (const auto elements = picture->children(); const Ref<DisplayObject>& element : elements) {
        if (element == ground) continue;
        platform::guarded(element->name(), [&] {
            buildElement(*element, config->getViewElementOptions(element->name()), episode);
        });
    }
    for (LevelData* level : episode.generateLevelsList()) {
        // A marker is found by its level's alias. A level without one is merely reported, and
        // markerOf() answers null for it afterwards.
        if (auto* marker = picture->getExemplarByName<Composition2D>(level->alias())) {
            markers_[level->alias()] = make<MoonLevelMarker>(*marker, *level);
        } else {
            tarvex::log::warning("В композиции лунного эпизода \"" + episode.alias() +
                                 "\" нет маркера для уровня \"" + level->alias() + "\"!");
        }
    }
    return picture;
}

void MoonMediator::buildElement(DisplayObject& element, const platform::Value& options,
                                const EpisodeData& episode) {
    // This comes first, so that whatever the options and the controllers set later has the last
    // word.
    element.setTouchable(false);
    scripts->applyConfig(element, options);
    // The keys below do not exclude one another: one element may get a crow, a chest and a
    // treasure. They count for compositions alone.
    auto* const clip = dynamic_cast<Composition2D*>(&element);
    if (!clip) return;
    if (options.has("level")) {
        LevelData* const level = moon().getLevelByAlias(options.text("level"));
        // An alias that the moon does not know hides the barrier, as there is no level for it to
        // guard.
        clip->setVisible(level != nullptr);
        if (level) crows_.push_back(make<LockCrowOnMoon>(*clip, *level));
    }
    if (options.has("chest"))
        chests_.push_back(make<ChestController>(*clip, episode.alias(), episode.starsCount()));
    if (options.has(MoonTreasureController::TREASURE_FLAG))
        treasures_.push_back(make<MoonTreasureController>(*clip, episode));
}

Ref<Composition2D> MoonMediator::buildClouds(const EpisodeData& episode) {
    const LevelData* const hero = moon().getLevelByAlias(state().heroLevelPosition);
    // A locked episode is covered wherever the hero is. An unlocked one is covered while it lies
    // above him: with the hero in episode 2, episode 3 keeps its clouds until openEpisode(3).
    // Without a level for the hero, the lock alone decides.
    if (!episode.locked() && (!hero || episode.order() <= hero->episode()->order())) return nullptr;
    const Ref<Composition2D> clouds = makeView(state().cloudsURN());
    clouds->setName("clouds");
    clouds->setY(topOf(episode));
    clouds->setTouchable(false);
    return clouds_[episode.order()] = clouds;
}

// ---- While it stands ----

void MoonMediator::onDataUpdated() {
    actors_->refreshPosition();
    for (const auto& crow : crows_) crow->refresh();
    for (const auto& chest : chests_) chest->refresh();
}

void MoonMediator::onLanguageChanged() {
    for (const auto& chest : chests_) chest->dataText();
    for (const auto& treasure : treasures_) treasure->writeHint();
}

bool MoonMediator::openEpisode(int episodeID) {
    // Taking the clouds out of the map makes a second call for the same episode return false, so
    // sound and drift do not start twice. The land still holds the layer as its child, so the
    // clouds live on through their tweens.
    const auto cover = clouds_.extract(episodeID);
    if (!cover) return false;
    playSound(Sounds::SOUND_MAP_LOCATION_OPEN);
    for (const Ref<DisplayObject>& cloud : cover.mapped()->children()) {
        // Each cloud draws its own side: one at x 250 ends at 150 or at 350.
        const double drift = platform::Random::unit() < 0.5 ? -cloudsDriftBy : cloudsDriftBy;
        platform::Tween::to(cloud.get(), CLOUDS_SECONDS, {{"alpha", 0}, {"x", cloud->x() + drift}},
                            platform::ease::quadInOut)
            ->onComplete({cloud.get(), [gone = cloud.get()] { gone->setVisible(false); }});
    }
    for (const auto& crow : crows_) {
        const LevelData& level = crow->iMoonLevel();
        // Of this episode's barriers, the one before the first level goes. It stays in the list,
        // so later refreshes still reach it.
        if (level.isFirst() && level.episode()->order() == episodeID) crow->hide();
    }
    for (const auto& [alias, marker] : markers_) marker->refreshLevelTouchable();
    return true;
}

void MoonMediator::dispose() {
    // The actors end while the markers and lands they may ask for are still there. The field is
    // emptied beforehand, so a second dispose() would not end them twice.
    if (const auto actors = std::exchange(actors_, nullptr)) actors->dispose();
    view().del<MoonControlMediator>();
    clouds_.clear();
    lands_.clear();
    markers_.clear();
    crows_.clear();
    chests_.clear();
    treasures_.clear();
    kits_.release();
    WorldScreen::dispose();
}

// ---- The way there ----

OpenMoonCommand::OpenMoonCommand()
    : ScreenSwitchCommand(classOf<MoonMediator>(), classOf<OpenMoonVO>(), &LobbyGUI::moonGUIMode) {}

void OpenMoonCommand::onSplashRegistered() { view().get<SplashScreenMediator>()->flyByNight(); }

void OpenMoonCommand::openScreen(const Ref<Progress>& built) { view().reg<MoonMediator>(built); }

void OpenMoonCommand::onArrival() {
    // This does not end the method: the treasure and the tasks may both open on one arrival, the
    // treasure first.
    if (state().needShowTreasure) openWindow<MoonTreasureMediator>();
    const LevelData* const reached = moon().serverLevelData();
    if (!reached || state().lockWinShowed) return;
    // One open task is enough. With the second complete but the level not yet matched by the
    // world, the window still opens; it stays away when both hold.
    if (!model().get<MoonUnlockProxy>()->isSecondTaskComplete() ||
        !moon().conformityByWorld(reached->alias()))
        openWindow<UnlockMoonLevelMediator>();
}

}  // namespace game
