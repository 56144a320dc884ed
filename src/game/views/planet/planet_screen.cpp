/*
 * Loads, shows and turns the ring of continents. load() picks the target and requests its kit and
 * layout along with the sky; build() then makes the scene, puts that continent in front and starts
 * listening. A turn begins in turnBy(), which loads the next continent if its slot is empty, and
 * startSpin() tweens the old and the new one along mirrored paths until endSpin() makes the
 * newcomer the front. While the order of front_ differs from target_, a turn is under way, and new
 * turns and refreshes are held back. Continents once made stay in their slots until dispose().
 */
#include "game/views/planet/planet_screen.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "game/dataBase/planet/planet_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/sounds/sounds.h"
#include "game/views/lobby/travel_buttons.h"
#include "game/views/planet/continent.h"
#include "game/views/stage.h"
#include "game/views/unions.h"
#include "game/views/widgets/living.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/windows/windows_manager.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::classOf;
using platform::DisplayObject;
using platform::make;
using platform::Point;
using platform::Ref;
using tarvex::Composition2D;
using tarvex::Progress;
namespace ease = platform::ease;

namespace {

constexpr Point FRONT_PLANET_POSITION = stageMiddle;
/// Where a continent goes when it leaves the front.
constexpr Point PLANET_OFFSET{1000, -200};
constexpr double spinSeconds = 1;
constexpr double swipePauseMs = 300;
constexpr int swipeThreshold = 10;

// loadContinent() requests the view under this path and continent() makes it from the same path,
// so the two must agree.
std::string layoutOf(int continent) {
    return "compositions/planets/" + world().getPlanetAliasByID(continent) + "/planet.json";
}

/// The carousel is a ring: the first continent lies to the right of the last.
int directionOf(int from, int to, int last) {
    // With 5 continents, 1 to 5 gives -1 and 5 to 1 gives 1, the reverse of what the plain
    // comparison below would say.
    if (from == 1 && to == last) return -1;
    if (from == last && to == 1) return 1;
    return from > to ? -1 : 1;
}

/// `away` is 0 in front and 1 out of sight; `side` is 1 to the right.
void placeOnCarousel(DisplayObject& continent, double away, int side) {
    // Halfway out to the right (away 0.5, side 1) x has moved by 500 but y by only -50, as quadIn
    // squares the 0.5, and the scale is 0.5 + 0.5 * 0.75 = 0.875. Fully away it is half size.
    continent.setPosition(FRONT_PLANET_POSITION +
                          Point{PLANET_OFFSET.x * side * away, PLANET_OFFSET.y * ease::quadIn(away)});
    continent.setScale(0.5 + 0.5 * ease::quadOut(1 - away));
}

struct LobbyNavigationCommand final : platform::Command {
    void execute(const platform::Notification& notification) override {
        // Without a planet screen the word is ignored, but the command still completes.
        if (auto* planet = view().get<PlanetMediator>()) obey(*planet, notification.value().asText());
        complete();
    }

    static void obey(PlanetMediator& planet, const std::string& word) {
        if (word == LobbyNavigation::GO_TO_NEXT_CONTINENT) return planet.goToNext();
        if (word == LobbyNavigation::GO_TO_PREVIOUS_CONTINENT) return planet.goToPrev();
        // An unknown word is dropped without a sound unless debugging is enabled.
        if (!tarvex::Debug::ENABLE) return;
        throw platform::ThrowError("Передана неправильная команда \"" + word +
                                   "\" в качестве команды контроля лобби. Все доступные команды "
                                   "зарезервированы в справочнике LobbyNavigation.");
    }
};

}  // namespace

OpenPlanetCommand::OpenPlanetCommand()
    : ScreenSwitchCommand(classOf<PlanetMediator>(), classOf<OpenPlanetVO>(), &LobbyGUI::worldGUIMode) {}

void OpenPlanetCommand::openScreen(const Ref<Progress>& built) { view().reg<PlanetMediator>(built); }

PlanetMediator::PlanetMediator(Ref<Progress> built) : WorldScreen(NAME, std::move(built)) {}
PlanetMediator::~PlanetMediator() = default;

// ---- Building ----

void PlanetMediator::load(Progress& loading) {
    // The lesson of the planet points at its episode when that has woken up.
    if (TutorialProxy::isDue(TutorialStep::GO_TO_EPISODE)) {
        send(GameNotifications::MANUAL_SHUTDOWN_TUTORIAL_STEP, TutorialStep::GO_TO_WORLD_MAP);
        model().get<PlanetProxy>()->episodes[world().lastUnlockedEpisode()->alias()] = false;
    }
    const std::string& wanted = model().get<PlanetProxy>()->targetContinent;
    // Continents count from 1, so the floor keeps an id of 0 or less from becoming the target.
    // With no wanted continent, the last unlocked one is shown.
    target_ =
        std::max(1, world().getPlanetIDByAlias(wanted.empty() ? world().lastUnlockedContinent() : wanted));
    // Slots are indexed by continent number and slot 0 stays empty, so 5 continents take 6 slots.
    // There are at least two, so that number 1 can be looked up even when the world counts no
    // planets.
    continents_.resize(static_cast<std::size_t>(std::max(1, world().planetsCount())) + 1);

    UnitedGroupsMediator::loadKits(Unions::PLANETS_COMMON_LAYER,
                                   {Content::PLANETS_COMMON, Content::SMALL_HERO}, loading.concat());
    kits_.hold({Content::PLANETS_SPACE});
    // Only the definition is kept; addSky() makes its copies from it, and does without if none
    // arrived.
    const auto keepSky = [this](const tarvex::Result& sky) {
        sky_ = sky.data().object<tarvex::ViewDefinition>();
    };
    tarvex::Render::getView(std::string(Content::PLANETS_SPACE) + "/space", {this, keepSky},
                            loading.concat());
    loadContinent(target_, loading);
}

void PlanetMediator::loadContinent(int number, Progress& loading) {
    kits_.hold({"kits/planets/" + world().getPlanetAliasByID(number) + ".kit"});
    requestView(layoutOf(number), loading);
}

void PlanetMediator::build() {
    scene_ = make<platform::Container>();
    scene_->setName("planet");
    show(scene_);
    addSky();
    front_ = continent(target_);
    front_->view().setPosition(FRONT_PLANET_POSITION);
    scene_->addChild(&front_->view());
    front_->activate();

    scene_->addEventListener(platform::Event::touched, {this, &PlanetMediator::onTouch});
    // refresh() reads front_ unchecked, so these listeners may be added only after the front
    // continent has been set.
    for (const std::string_view change :
         {GameNotifications::DATA_UPDATED, tarvex::TextCommands::LANGUAGE_CHANGED,
          tarvex::WindowsCommands::MANAGER_CHANGED})
        addNotificationListener(change, {this, &PlanetMediator::refresh});
    control().reg<LobbyNavigationCommand>(GameNotifications::NAVIGATION);
}

void PlanetMediator::opened() { send(EventNotifications::PLANET_START); }

void PlanetMediator::addSky() {
    if (!sky_) return tarvex::log::warning(NAME, " has to do without its sky.");
    // One copy is placed a stage width to the left of the middle and the other at the middle, so
    // that they stand side by side.
    for (const int half : {-1, 0}) {
        const Ref<DisplayObject> sky = sky_->getNew();
        // It is as large as the stage, but has no width while the graphics card has lost it.
        sky->setX(FRONT_PLANET_POSITION.x + half * stageSize.x);
        sky->setBlendMode(platform::BlendMode::none);
        scene_->addChild(sky);
    }
}

const Ref<PlanetManager>& PlanetMediator::continent(int number) {
    // The returned reference points into continents_, which is sized once in load() and must not
    // be resized while the screen stands. at() throws for a number without a slot.
    Ref<PlanetManager>& slot = continents_.at(static_cast<std::size_t>(number));
    if (slot) return slot;
    const Ref<Composition2D> land = makeView(layoutOf(number));
    showAirMasks(*land, false);
    // Touch is switched off before btnNext becomes a button and before PlanetManager takes over
    // the land; run later, this loop would undo any touch they turn on.
    land->forEachExemplar([this](DisplayObject& element) {
        element.setTouchable(false);
        const platform::Value& script = model().get<PlanetProxy>()->getElementConfig(element.name());
        if (script.isSet()) scripts->applyConfig(element, script);
    });
    if (auto* neighbour = land->getExemplarByName("btnNext"))
        makeButton(*neighbour, {this, &PlanetMediator::goToNext});
    slot = make<PlanetManager>(*land, world().getPlanetAliasByID(number));
    // refresh() reaches only the continent in front, so a new one is brought up to date here,
    // before it slides in.
    slot->updateContent();
    return slot;
}

// ---- While it stands ----

void PlanetMediator::refresh() {
    // Nothing may begin to wake up on a continent that is leaving.
    if (front_->order() == target_) front_->updateContent();
}

void PlanetMediator::onTouch(const platform::Event& event) {
    const platform::Touch* const touch = event.touch(*scene_);
    if (!touch) return;
    if (touch->phase == platform::TouchPhase::began) swiped_ = false;
    const int toTheRight = static_cast<int>(finger_.follow(*touch).x);
    // The cast drops the fraction, so 10.9 counts as 10 and is no swipe yet, while -11 brings the
    // next continent. A move made while swipes are off does not use up the finger's one turn,
    // because swiped_ is then left alone.
    if (touch->phase != platform::TouchPhase::moved || std::abs(toTheRight) <= swipeThreshold) return;
    // One finger turns the carousel once, however long it stays.
    if (takesSwipes_ && !std::exchange(swiped_, true)) turnBy(toTheRight < 0 ? 1 : -1);
}

void PlanetMediator::goTo(std::string_view continent) {
    // The step may pass over several continents: from 2 to 4 it is 2, and still a single spin.
    if (const int number = world().getPlanetIDByAlias(continent); number > 0 && number != target_)
        turnBy(number - target_);
}

void PlanetMediator::turnBy(int step) {
    const int count = world().planetsCount();
    // The order differs from target_ from the assignment below until endSpin(), so this test
    // covers the loading as well as the spin.
    if (!front_ || front_->order() != target_ || count < 2 || !CommonProxy::userControlEnable()) return;
    takesSwipes_ = false;
    // Adding count keeps the sum from going negative: of 5, one step back from 1 gives (0 - 1 + 5)
    // % 5 + 1 = 5, and one step on from 5 gives 10 % 5 + 1 = 1.
    target_ = (target_ - 1 + step + count) % count + 1;
    if (continents_.at(static_cast<std::size_t>(target_))) return startSpin();
    loadContinent(target_, *Progress::get({this, &PlanetMediator::startSpin}));
}

void PlanetMediator::startSpin() {
    spinner_ = {0, front_, continent(target_), directionOf(front_->order(), target_, world().planetsCount())};
    scene_->addChild(&spinner_.planetB->view());
    spinner_.planetA->deactivate();
    spinner_.planetB->activate();
    // Puts the newcomer at its starting place at once; until the tween's first step it would
    // otherwise stand wherever it was left.
    updateSpin();
    playSound(Sounds::SOUND_MAP_PLANET_CHANGE);
    // The tween writes straight into spinner_.time, so spinner_ must not be replaced before
    // endSpin().
    platform::Tween::to(this, spinSeconds, {{spinner_.time, 1.0}}, ease::cubicOut)
        ->onUpdate({this, &PlanetMediator::updateSpin})
        ->onComplete({this, &PlanetMediator::endSpin});
}

void PlanetMediator::updateSpin() {
    placeOnCarousel(spinner_.planetA->view(), spinner_.time, -spinner_.direction);
    placeOnCarousel(spinner_.planetB->view(), 1 - spinner_.time, spinner_.direction);
}

void PlanetMediator::endSpin() {
    // front_ is still the old continent here, so it has to leave the scene before the next line
    // overwrites it. Its slot keeps it for a later visit.
    front_->view().removeFromParent();
    front_ = std::exchange(spinner_, {}).planetB;
    model().get<PlanetProxy>()->targetContinent = front_->alias();
    // Catches up on the updates that refresh() skipped during the turn.
    refresh();
    // Only swipes wait for this pause; a button or command may turn again sooner. In that case the
    // order no longer matches target_ and swipes stay off until the new turn has ended.
    platform::Timers::after(swipePauseMs, {this, [this] { takesSwipes_ = front_->order() == target_; }});
}

// The continents and the scene are let go before the kits that were loaded for them.
void PlanetMediator::dispose() {
    spinner_ = {};
    front_.reset();
    for (const Ref<PlanetManager>& each : std::exchange(continents_, {})) {
        if (each) each->dispose();
    }
    scene_.reset();
    sky_.reset();
    kits_.release();
    tarvex::Render::clearUnion(Unions::PLANETS_COMMON_LAYER);
    WorldScreen::dispose();
}

}  // namespace game
