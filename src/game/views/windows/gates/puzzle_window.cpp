/*
 * Runs the windows round an episode's picture: the landing of new pieces, the browsing through
 * earlier episodes, and the passage to the next one. The base window collects the new pieces in
 * fresh_ and requests the picture; the landing starts when both the picture is there and the
 * window is open, and onLanded ends it. While fresh_ is not empty, browsing is barred.
 * Puzzle1Mediator opens Puzzle3Mediator once no piece is missing, and leaving that one runs
 * completeEpisodePassage.
 */
#include "game/views/windows/gates/puzzle_window.h"

#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/planet/planet_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/lookup.h"
#include "game/services/fb_connect_manager.h"
#include "game/social/reach_friends.h"
#include "game/sounds/sounds.h"
#include "game/views/mediators.h"
#include "game/views/planet/planet_screen.h"
#include "game/views/widgets/texts.h"
#include "game/views/windows/gates/piece_flight.h"
#include "game/views/windows/gates/puzzle_picture.h"
#include "platform/tween/tween.h"

namespace game {

using platform::Event;
using platform::Timers;
using Names = GameNotifications;

namespace {

// The step is measured between two touch events, not over the whole swipe, so a slow drag turns no
// page.
constexpr double swipeStep = 15, swipePauseMs = 300;

PuzzleDataProxy& pieces() { return proxy<PuzzleDataProxy>(); }

}  // namespace

PuzzleWindow::PuzzleWindow(std::string_view name, std::string_view priority, Commands its,
                           std::string episodeAlias)
    : GameWindow(name, priority, its) {
    const EpisodeData* episode = world().getEpisodeByAlias(episodeAlias);
    // An empty or unknown alias ends here. The episode is used without a check, so one must be
    // unlocked by now.
    if (!episode) episode = world().lastUnlockedEpisode();
    episodeAlias_ = episode->alias();
    // order_ stays with the window's own episode and is the upper limit of browsing; num_ follows
    // the picture on show.
    num_ = order_ = episode->order();
    backdrop = Backdrop::whenOpen;
}

PuzzleWindow::~PuzzleWindow() = default;

void PuzzleWindow::fill() {
    // Must come before requestPicture, which may answer at once and builds the jigsaw from fresh_.
    if (isJigsaw()) takeFreshPieces();
    part("puzzle").addEventListener(Event::touched, {this, &PuzzleWindow::onSlotTouched});
    requestPicture();
}

void PuzzleWindow::refresh() { setText("txtEpisodeName", localized("puzzle_window_" + shownEpisode())); }

std::string PuzzleWindow::shownEpisode() const { return EpisodeAlias::of(num_); }

std::string PuzzleWindow::missingText(std::string_view key) const {
    const int count = pieces().closedPuzzlesInEpisode(episodeAlias_);
    return count == 0 ? "" : localized(key, {count});
}

// ---- The picture ----

/// Those of the level's window, and those that came quietly: an episode's last, or a friend's.
void PuzzleWindow::takeFreshPieces() {
    for (const PuzzleItem& piece : pieces().getEpisodePuzzleList(episodeAlias_)) {
        const PuzzleItem* const seen = findBy(pieces().oldList(), &PuzzleItem::alias, piece.alias);
        const bool wasMissing = seen && !seen->opened;
        // Erased for every piece, opened or not, so that a win is shown landing only once. Folding
        // this into the condition below would skip the erasure whenever wasMissing is true.
        const bool wasWon = PuzzleProxy::get().vecOpenedPuz.erase(piece.alias) > 0;
        // A piece that the old list does not know at all is fresh only if it was won.
        if (piece.opened && (wasMissing || wasWon)) fresh_.push_back(piece.position - 1);
    }
}

void PuzzleWindow::showNewPieces() {
    // Returning before takeFreshPieces leaves the won aliases in place for a later call.
    if (piecesAreLanding() || !showsOwnEpisode()) return;
    takeFreshPieces();
    // The picture is built anew, now with gaps where the new pieces will land.
    if (piecesAreLanding()) requestPicture();
}

void PuzzleWindow::requestPicture() {
    const auto onArt = [this, asked = num_](const PuzzleArt& art) {
        // The player may have browsed on while the picture was loading; an answer for another
        // episode is dropped.
        if (asked == num_) showPicture(art);
    };
    PuzzleProxy::get().initPuzzle(shownEpisode(), {this, onArt});
}

void PuzzleWindow::showPicture(const PuzzleArt& art) {
    if (const auto former = std::exchange(shown_, nullptr)) part("puzzle").removeChild(former, true);
    // Without a picture nothing can land, so the landing counts as done. Otherwise fresh_ would
    // stay full and bar browsing and closing.
    if (!art.picture) return onLanded();

    if (isJigsaw() && showsOwnEpisode()) {
        const auto jigsaw =
            platform::make<PuzzleImage>(art, pieces().getEpisodePuzzleList(episodeAlias_), fresh_);
        jigsaw_ = jigsaw.get();
        shown_ = jigsaw;
    } else {
        shown_ = art.picture->getNew();
        shown_->setTouchable(false);
    }
    part("puzzle").addChild(shown_);
    // Before the window is open the pieces wait for opened(); afterwards a late picture fades in
    // and starts the landing itself.
    if (!isOpen_) return;
    shown_->setAlpha(0.3);
    platform::Tween::to(shown_.get(), 0.25, {{"alpha", 1}});
    openParts();
}

void PuzzleWindow::opened() {
    isOpen_ = mayBrowse_ = true;
    openParts();
}

void PuzzleWindow::openParts() {
    // The image gives up its own list here, but fresh_ stays full until onLanded, and so
    // piecesAreLanding holds through the whole landing.
    if (jigsaw_ && piecesAreLanding()) jigsaw_->openParts({this, &PuzzleWindow::onLanded});
}

void PuzzleWindow::onLanded() {
    // Only the first call after a landing does anything, so the notification is sent once for each
    // batch of pieces.
    if (std::exchange(fresh_, {}).empty()) return;
    send(Names::PUZZLE_ANIM_COMPLETE);
    if (!isClosing()) landed();
}

// If the window is left during the landing, the end is still announced, but landed() is not called
// for a closing window.
void PuzzleWindow::leaving() { onLanded(); }

// ---- Browsing ----

void PuzzleWindow::onSlotTouched(const Event& event) {
    const auto touches = event.touches(part("puzzle"));
    if (touches.empty() || touches.front().phase != platform::TouchPhase::moved) return;
    const double moved = touches.front().position.x - touches.front().previousPosition.x;
    // A swipe to the right brings the earlier episode, as if turning back a page.
    if (moved > swipeStep) clickLeft();
    if (moved < -swipeStep) clickRight();
}

void PuzzleWindow::browse(int step) {
    // With an order of 5 the numbers 1 to 5 can be reached. The pause keeps the many move events
    // of one swipe from turning several pages.
    if (!mayBrowse_ || piecesAreLanding() || isClosing() || num_ + step < 1 || num_ + step > order_) return;
    mayBrowse_ = false;
    Timers::after(swipePauseMs, {this, [this] { mayBrowse_ = true; }});
    // Comes before the two calls below, since both read num_ to find the episode.
    num_ += step;
    requestPicture();
    refresh();
}

// ---- The picture so far ----

Puzzle1Mediator::Puzzle1Mediator(std::string episodeAlias, bool showTextPanel)
    : PuzzleWindow(NAME, Priority::PRIORITY_HIGH, commands<PuzzleTexts<Puzzle1Mediator>>(),
                   std::move(episodeAlias)),
      showTextPanel_(showTextPanel) {}

void Puzzle1Mediator::fill() {
    PuzzleWindow::fill();
    // Barred until landed() frees it, because the last piece may lead on to the next window.
    part("btnClose").setTouchable(!piecesAreLanding());
    if (!view().has<PuzzleRelocationMediator>()) return;
    // While the piece from the level is still flying, the window's animation waits; onScreenClosed
    // resumes it when the flight's screen closes.
    display()->stop();
    addNotificationListener(tarvex::LayersNotifications::CLOSE_SCREEN,
                            {this, &Puzzle1Mediator::onScreenClosed});
}

void Puzzle1Mediator::onScreenClosed(const platform::Notification& notification) {
    const auto* screen = notification.body<tarvex::CloseLayerWithNameVO>();
    if (screen && screen->screenName == PuzzleRelocationMediator::NAME) display()->setPlaying(true);
}

void Puzzle1Mediator::refresh() {
    PuzzleWindow::refresh();
    // Counts the pieces of the window's own episode, so it is left out while an earlier one is on
    // show. The hint below speaks of the episode on show.
    const std::string missing =
        showTextPanel_ && showsOwnEpisode() ? missingText("puzzle_01_window_description1") : "";
    setText("txtDescription1", missing);
    setText("hint.txtDescription2",
            localized(pieces().closedPuzzlesInEpisode(shownEpisode()) > 0 ? "puzzle_01_window_description2"
                                                                          : "puzzle_01_window_complete"));
    part("hint").gotoLabel(missing.empty() ? "alone" : "below");
}

void Puzzle1Mediator::landed() {
    part("btnClose").setTouchable(true);
    if (pieces().closedPuzzlesInEpisode(episodeAlias()) > 0) return;
    // Stays off until completeEpisodePassage turns it on again for the new episode.
    model().get<PlanetProxy>()->showEpisodeMarker = false;
    openWindow<Puzzle3Mediator>(episodeAlias());
    close();
}

// ---- The whole picture ----

namespace {

class Puzzle3ButtonsCommand final : public WindowButtons<Puzzle3Mediator> {
    void pressed(const std::string& button) override {
        // Sharing does not replace the way on: this button, like any other, ends in goOn.
        if (button == "btnFullscreen") window().share();
        window().goOn();
    }
};

}  // namespace

Puzzle3Mediator::Puzzle3Mediator(std::string neededAlias)
    : PuzzleWindow(NAME, Priority::PRIORITY_HIGH,
                   commands<Puzzle3ButtonsCommand, PuzzleTexts<Puzzle3Mediator>>(), std::move(neededAlias)) {}

void Puzzle3Mediator::fill() {
    constexpr double seamsStayMs = 2000;
    PuzzleWindow::fill();
    const auto melt = [this] {
        part("overlay").playToEnd();
        playSound(Sounds::SOUND_MAP_PUZZLE_COLLECTION);
    };
    // The melting overlay reveals the whole picture two seconds after the window is filled.
    Timers::after(seamsStayMs, {this, melt});
}

void Puzzle3Mediator::refresh() {
    PuzzleWindow::refresh();
    if (!showsOwnEpisode()) setVisible("overlay", false);
}

void Puzzle3Mediator::share() {
    if (!FBConnectManager::isFBConnected()) return send(Names::LOGIN_FB_AND_RELOAD);
    sharePost(localized("puzzle_03_window_post"), PostReason::EPISODE_COMPLETE, "postIcon_puzzle");
}

void Puzzle3Mediator::goOn() {
    proxy<EpisodesProxy>().celebrated();
    closeThen({this, [] { completeEpisodePassage(true); }});
}

void completeEpisodePassage(bool toPlanet) {
    EpisodesProxy& gate = proxy<EpisodesProxy>();
    PlanetProxy& planet = proxy<PlanetProxy>();
    // The gate to be opened on the planet is noted before setUnlock. All the planet's fields are
    // set before the notifications below, so that listeners find the new state.
    if (gate.isToBeCelebrated()) planet.openingGate = world().lastUnlockedEpisode()->alias();
    gate.setUnlock();
    planet.showEpisodeMarker = true;
    planet.targetContinent = world().lastUnlockedContinent();
    send(Names::DATA_UPDATED);
    send(Names::PROGRESS_UPDATE);
    // Also empties the won aliases, so that no piece of the finished episode lands again.
    PuzzleProxy::get().clearAll();
    pieces().updatePuzzleOldData();
    // A planet screen that is already there just moves to the continent. Otherwise one is opened
    // only on request: Puzzle3Mediator asks for it, the piece's flight does not.
    if (auto* const screen = mediator<PlanetMediator>()) {
        screen->goTo(planet.targetContinent);
    } else if (toPlanet && PlanetProxy::isKnown()) {
        send(Names::OPEN_PLANET);
    }
    send(Names::GO_PLANET_ANIM);
}

}  // namespace game
