/*
 * Shows what follows a win and leads the player on to the map, the planet or the moon.
 * openLevelWon() picks the bonus or the ordinary window. The ordinary one drops its stars, counts
 * up the score and may show a puzzle piece; windows meant for the next screen gather in
 * postWindows_ meanwhile. Leaving goes through goOn(), which closes the window first and then runs
 * switchScreen(), where the requests are handed over with the notification that opens the next
 * screen. The window for the very last level is one of those requests.
 */
#include "game/views/windows/level/won_windows.h"

#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/planet/planet_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"
#include "game/social/reach_friends.h"
#include "game/sounds/sounds.h"
#include "game/views/lobby/lobby_gui.h"
#include "game/views/mediators.h"
#include "game/views/offers/offers_content.h"
#include "game/views/prizes.h"
#include "game/views/stage.h"
#include "game/views/tutorial/free_stage.h"
#include "game/views/widgets/picture.h"
#include "game/views/windows/gates/piece_flight.h"
#include "game/views/windows/gates/puzzle_picture.h"
#include "game/views/windows/gates/puzzle_window.h"
#include "game/views/windows/inviteFriends/invite_window.h"
#include "platform/app/timers.h"
#include "platform/core/clock.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/particle.h"

namespace game {

using platform::make;
using platform::Timers;
using tarvex::Composition2D;

namespace {

constexpr const char* wonEvent = "2";  // for the banners
constexpr int sayingsCount = 3;        // the last of them looks forward to another level

/// Of the earth, or of the moon.
bool isTheVeryLast(const LevelData* level) { return level && level->isLast() && !level->episode()->next(); }

}  // namespace

// The word is drawn once, on construction, so rewriting the texts does not change it. A key looks
// like level_complete_window_kessu_say_moon_1. After the very last level the draw is among two
// instead of three, which leaves out the word that looks forward to another level.
WonWindow::WonWindow(std::string_view name, Commands its)
    : LevelWindow(name, Priority::PRIORITY_NORMAL, its),
      saying_(std::string("level_complete_window_kessu_say_") + (level().isMoonLevel() ? "moon_" : "") +
              std::to_string(platform::Random::below(isTheVeryLast(level().levelData()) ? sayingsCount - 1
                                                                                        : sayingsCount))) {
    backdrop = Backdrop::whenOpen;
}

void WonWindow::fill() {
    const auto scatter = [this](const tarvex::Result& result) {
        const auto petals = viewFrom<tarvex::Particle2D>(result);
        // When the particles cannot be had, the window simply goes without petals.
        if (!petals) return;
        part("particleContainer").addChild(petals);
        petals->start();
    };
    tarvex::Render::getView("particles/finish_lvl/particle.pex", {this, scatter});
}

// ---- A level ----

namespace {

/// From the level on where the tutorial tells of the puzzle.
bool knowsPieces(const LevelData& reached) {
    return reached.order() >= TutorialProxy::levelOrderOf(TutorialStep::PUZZLE_IN_LEVEL_COMPLETE);
}

void shareLevel(const CurrentLevelProxy& level) {
    const bool moon = level.isMoonLevel();
    sharePost(localized(moon ? "level_complete_window_moon_post" : "level_complete_window_post",
                        {level.levelData()->order()}),
              PostReason::LEVEL_COMPLETE, moon ? "postIcon_lvlCompleteMoon" : "postIcon_lvlComplete");
}

class LevelCompleteButtonsCommand final : public WindowButtons<LevelCompleteMediator> {
    void pressed(const std::string& button) override {
        // Inviting friends returns before goOn(), so this window is not left. Sharing and the
        // other buttons lead on.
        if (button == "btnSendToAll") return openWindow<InviteFriendMediator>();
        if (button == "btnShare") shareLevel(window().level());
        window().goOn();
    }
};

class LevelCompleteTextUpdateCommand final : public WindowTexts<LevelCompleteMediator> {
    void write(LevelCompleteMediator& window) override {
        fillIn(window.part<tarvex::Text2D>("txtLevel"), {window.level().levelData()->order()});
        window.setText("kessuSay.text", localized(window.saying()));
        // Writes the running count and not the final score, so a refresh of the texts during the
        // count does not jump ahead.
        window.writeScore();
    }
};

}  // namespace

LevelCompleteMediator::LevelCompleteMediator()
    : WonWindow(NAME, commands<LevelCompleteButtonsCommand, LevelCompleteTextUpdateCommand>()) {}

void LevelCompleteMediator::fill() {
    // opened() gives the touch back.
    display()->setTouchable(false);  // the finger of the last shot may still be tapping
    WonWindow::fill();
    showFriends(canReachFriends() ? level().levelData() : nullptr);
    setVisible("btnShare", canReachFriends());
    // Hidden by default, and before showPiece(), which shows them again only if this win has
    // earned a piece.
    for (const char* name : {"puzzleBoard", "puzzlePart"}) setVisible(name, false);
    showGoal();
    dropStars();
    showPiece();
    OffersContentMediator::get().countWin();
}

void LevelCompleteMediator::opened() {
    display()->setTouchable(true);
    // The visible board is the sign that showPiece() has found a piece; without one the lesson
    // would have nothing to point at.
    if (!part<platform::DisplayObject>("puzzleBoard").visible() ||
        !TutorialProxy::isDue(TutorialStep::PUZZLE_IN_LEVEL_COMPLETE))
        return;
    const auto lesson = make<TutorialOptions>(TutorialStep::PUZZLE_IN_LEVEL_COMPLETE);
    lesson->addPressSimulation(exactClass(), "btnContinue");
    lesson->addWinPriority(Priority::PRIORITY_HIGH);
    send(GameNotifications::TRY_SHOW_TUTORIAL, lesson);
}

void LevelCompleteMediator::goOn() {
    // The buttons and the backdrop both come through here, so the lessons of this window count as
    // passed whichever way the player leaves.
    TutorialProxy::passAll(TutorialType::TYPE_FINISH_LEVEL);
    closeThen({this, &LevelCompleteMediator::switchScreen});
}

void LevelCompleteMediator::showGoal() const {
    constexpr double fps = 45;
    Composition2D& goals = part("animType");
    // A mode without a picture of its own leaves the animation as it is.
    if (!goals.hasLabel(level().mode())) return;
    goals.gotoLabel(level().mode());
    auto& goal = goals.child<Composition2D>(level().mode());
    goal.setFps(fps);
    goal.playToEnd();
}

/// One after the other, each with a higher note, while the score counts up to the last of them.
void LevelCompleteMediator::dropStars() {
    // Star one starts at 350 and lands at 510, star two at 730 and 890, star three at 1110 and
    // 1270.
    constexpr double first = 350, between = 380, fall = 160;  // milliseconds
    // Held until the score has finished counting, and released by the tween below.
    counting_ = ceremonies().hold();
    const auto land = [this](int star) {
        // The timers go on when the player leaves early; a closing window must not sound its
        // stars.
        if (isClosing()) return;
        tarvex::Audio::setInARow(star);
        playSound(Sounds::SOUND_INGAME_STARLAND);
    };
    const int score = level().resultScore();
    const int stars = level().levelData()->calculateStars(score);
    for (int i = 0; i < 3; ++i) {
        Composition2D& star = part("stars.star" + std::to_string(i + 1));
        // Stars that were not earned are hidden and get no timers.
        star.setVisible(i < stars);
        if (i >= stars) continue;
        Timers::after(first + between * i, {&star, [&star] { star.playToEnd(); }});
        Timers::after(first + between * i + fall, {this, [=] { land(i + 1); }});
    }
    // The time grows with the stars: three give 350 + 3 * 380 = 1490 milliseconds, so the count
    // ends shortly after the last landing at 1270. Tweens take seconds, hence the division.
    platform::Tween::to(this, (first + between * stars) / 1000, {platform::Goal(counted_, score)})
        ->onUpdate({this, &LevelCompleteMediator::writeScore})
        ->onComplete({this, [this] { counting_.release(); }});
}

/// Only the first win at the head of the way earns one.
void LevelCompleteMediator::showPiece() {
    const LevelData& won = *level().levelData();
    // AVAILABLE means that the next level is open but not yet passed. This test must come first in
    // the condition below, because it also guards the dereference of next() there.
    const bool leadsOn = won.next() && won.next()->state() == LevelState::AVAILABLE;
    if (!leadsOn || level().isReplay() || won.isOnMoon() || !knowsPieces(*won.next())) return;
    const auto item = model().get<PuzzleDataProxy>()->getPuzzleBy(PuzzleReceptionType::LEVEL, won.order());
    if (!item) return;
    // Noted before the picture is asked for, so the piece counts as opened even if the picture
    // never comes.
    PuzzleProxy::get().vecOpenedPuz.insert(item->alias);
    part("result").gotoLabel("withPiece");
    for (const char* name : {"puzzleBoard", "puzzlePart"}) setVisible(name, true);
    // Positions count from one and the cut from zero, so the piece at position 5 has index 4.
    // Without a picture piece_ stays empty, and later no flight is queued.
    const auto cut = [this, index = item->position - 1](const PuzzleArt& art) {
        if (!art.picture) return;
        piece_ = make<PuzzlePart>(art, index, PuzzlePart::Look::won);
        piece_->setPosition({});
        part("puzzlePart").addChild(piece_);
    };
    PuzzleProxy::get().initPuzzle(item->episode, {this, cut});
}

/// The flight of the piece, and the finished picture when a new episode has opened without a gate.
void LevelCompleteMediator::queuePuzzleWindows() {
    // Taking the piece out of piece_ hands it to the request, and a second call would find nothing
    // to queue.
    if (const auto piece = std::exchange(piece_, nullptr)) {
        piece->removeFromParent();
        const tarvex::ViewConfig& place = *display()->getOption("puzzlePart");
        // Inside puzzlePart the piece stood at the origin. Taken out of it, it needs the place
        // which the layout gives to that part, or its flight would start from the corner.
        piece->setPosition({place.tx, place.ty});
        addPostWindow(OpenWinRequest::of<PuzzleRelocationMediator>(piece));
    }
    const EpisodeData& reached = *world().lastUnlockedEpisode();
    const LevelData& first = *reached.firstLevel();
    // New means that its first level is open but unplayed, and that the planet has not shown the
    // episode yet.
    const bool isNew =
        first.state() == LevelState::AVAILABLE && !model().get<PlanetProxy>()->isShown(reached.alias());
    const bool isTaught = first.order() == TutorialProxy::levelOrderOf(TutorialStep::GO_TO_WORLD_MAP);
    // The picture is that of the episode before the new one, which has just been completed. It is
    // left out where the tutorial leads to the world map, before the player knows of pieces, and
    // while a gate is locked.
    if (isNew && !isTaught && knowsPieces(first) && !model().get<EpisodesProxy>()->isLock())
        addPostWindow(OpenWinRequest::of<Puzzle1Mediator>(reached.prev()->alias()));
}

/// The gate has shut, and the player has not seen it yet.
bool LevelCompleteMediator::leadsToGate() const {
    const EpisodeData* const behind = world().lastUnlockedEpisode()->next();
    // All three must hold: the gate is shut, the episode of this level is passed to its end, and
    // the episode behind the gate has not been shown on the planet. If there is no episode behind,
    // it counts as not shown.
    return model().get<EpisodesProxy>()->isShut() &&
           level().levelData()->episode()->lastLevel()->isPassed() &&
           !(behind && model().get<PlanetProxy>()->isShown(behind->alias()));
}

void LevelCompleteMediator::switchScreen() {
    // Returns before the puzzle windows are queued, so the moon gets only the requests that were
    // added earlier.
    if (level().isMoonLevel())
        return send(GameNotifications::OPEN_MOON, make<OpenMoonVO>(nullptr, postWindows_, wonEvent));

    // Must come before either screen is opened below, since postWindows_ travels with the
    // notification.
    queuePuzzleWindows();
    if (leadsToGate()) {
        PlanetProxy& planet = *model().get<PlanetProxy>();
        // Set before OPEN_PLANET is sent, so that the planet finds them when it opens.
        planet.showEpisodeMarker = false;
        planet.targetContinent = planet.heroEpisode()->continent();
        return send(GameNotifications::OPEN_PLANET, make<OpenPlanetVO>(nullptr, postWindows_, wonEvent));
    }
    // Before he knows the planet, the map goes straight on to the next episode.
    const EpisodeData& own = *level().levelData()->episode();
    const EpisodeData& reached = *world().lastUnlockedEpisode();
    // If the last level of an episode opens the next one, the map shows the next. Once the planet
    // is known, or when the first level there is already passed, it stays with the episode of the
    // level just won.
    const bool goesOn = !PlanetProxy::isKnown() && reached.firstLevel()->state() == LevelState::AVAILABLE;
    world().targetEpisode = (goesOn ? reached : own).alias();
    send(GameNotifications::OPEN_MAP, make<OpenMapVO>(nullptr, postWindows_, wonEvent));
}

// ---- A bonus level ----

namespace {

class BonusLevelCompleteButtonsCommand final : public WindowButtons<BonusLevelCompleteMediator> {
    void pressed(const std::string&) override { window().goOn(); }
};

class BonusLevelCompleteTextUpdateCommand final : public WindowTexts<BonusLevelCompleteMediator> {
    void write(BonusLevelCompleteMediator& window) override {
        window.setText("kessuSay.text", localized(window.saying()));
    }
};

}  // namespace

BonusLevelCompleteMediator::BonusLevelCompleteMediator()
    : WonWindow(NAME, commands<BonusLevelCompleteButtonsCommand, BonusLevelCompleteTextUpdateCommand>()) {
    ceremonious = true;
    openingSound = {};
}

void BonusLevelCompleteMediator::fill() {
    WonWindow::fill();
    showBonusRewards();
}

void BonusLevelCompleteMediator::goOn() {
    // Runs only after the window has closed. The prizes are set up to fly on arrival before the
    // map is asked for.
    const auto toMap = [this] {
        make<Prizes>(bonusRewards())->flyOnArrival(stageMiddle);
        send(GameNotifications::OPEN_MAP, make<OpenMapVO>(nullptr, WindowRequests{}, wonEvent));
    };
    closeThen({this, toMap});
}

// ---- The last level ----

namespace {

class GameEndButtonsCommand final : public WindowButtons<GameEndMediator> {
    void pressed(const std::string&) override {
        closeWindow();
        if (!window().asksToConnect) return;
        // The login starts the game anew, and the treasure of the moon and an offer have yet to be seen.
        if (const auto pack = OffersContentMediator::get().takeParting()) pack->open();
        // The login reloads the game, so it waits until the stage rests and whatever was opened
        // above has had its turn.
        whenStageRests({view().get<LobbyGUI>(),
                        [] { platform::Facade::instance().send(GameNotifications::LOGIN_FB_AND_RELOAD); }});
    }
};

class GameEndTextUpdateCommand final : public WindowTexts<GameEndMediator> {
    void write(GameEndMediator& window) override {
        std::string key = window.level().isMoonLevel() ? "window_game_end_moon_description"
                                                       : "window_game_end_planet_description";
        // One of four keys results, for example window_game_end_moon_description_connect.
        if (window.asksToConnect) key += "_connect";
        window.setText("txtDescription", localized(key));
    }
};

}  // namespace

// Whether to ask is decided once, here, so the text and the button agree even if the connection
// changes while the window is open.
GameEndMediator::GameEndMediator()
    : LevelWindow(NAME, Priority::PRIORITY_NORMAL,
                  commands<GameEndButtonsCommand, GameEndTextUpdateCommand>()),
      asksToConnect(ConnectionObserver::isOnline() && !FBConnectManager::isFBConnected()) {
    backdrop = Backdrop::never;
}

void screens::openLevelWon() {
    const CurrentLevelProxy& current = LevelWindow::level();
    // A bonus level never reaches the check for the very last level below.
    if (current.isBonus()) return openWindow<BonusLevelCompleteMediator>();
    openWindow<LevelCompleteMediator>();
    auto* window = mediator<LevelCompleteMediator>();
    // The window is looked up because opening it does not return it, and it may be missing. The
    // request is added right at the start, so it stands before the puzzle windows, which are
    // queued only on leaving.
    if (window && isTheVeryLast(current.levelData()))
        window->addPostWindow(OpenWinRequest::of<GameEndMediator>());
}

}  // namespace game
