/*
 * Picks the tutorial step that fits the moment in the lobby and offers it. The ends of windows,
 * dialogs, flights and repair effects lead to `checkTutorial`, which gives up or waits while
 * something is going on, and then looks at the map or the planet. Steps that point into a window
 * take another path: input is held when its mediator registers, and the step is offered once it
 * shows. Comics have looser conditions and are also tried when a screen closes.
 */
#include "game/views/lobby/lobby_lessons.h"

#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/map/map_proxy.h"
#include "game/dataBase/metaGame/meta_game.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/views/dialogs/story_dialog.h"
#include "game/views/mediators.h"
#include "game/views/preloader.h"
#include "game/views/stage.h"
#include "game/views/tutorial/comics_screen.h"
#include "game/views/tutorial/free_stage.h"
#include "game/views/tutorial/lessons.h"
#include "game/views/tutorial/tutorial_window.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/gates/gate_window.h"
#include "game/views/windows/gates/piece_flight.h"
#include "game/views/windows/metaGame/meta_game_window.h"
#include "game/views/windows/metaGame/meta_news_window.h"
#include "game/views/windows/quests/quests_window.h"
#include "game/views/windows/shop/purchase_result_windows.h"

namespace game {

using platform::Notification;
using tarvex::WindowsPriority;
using Names = GameNotifications;
using Step = TutorialStep;

namespace {

// Strictly beyond: a step of level order 12 counts from 13 on, not at 12.
bool isBeyond(std::string_view step) { return reachedLevelOrder() > TutorialProxy::levelOrderOf(step); }

void offer(std::string_view step, std::string_view priority = WindowsPriority::PRIORITY_NORMAL) {
    // Callers may offer without asking first; a step that is not due sends nothing.
    if (!TutorialProxy::isDue(step)) return;
    const auto options = platform::make<TutorialOptions>(step);
    options->addWinPriority(priority);
    send(Names::TRY_SHOW_TUTORIAL, options);
}

void offerTasks() {
    const auto* const overlay = mediator<TutorialMediator>();
    // While the overlay shows the step that leads to the puzzle window, a second step for the
    // tasks would pull the other way.
    const bool leadsAway = overlay && overlay->step() == Step::SHOW_PUZZLE_WINDOW;
    if (isUp<QuestsWindowMediator>() && ConnectionObserver::isOnline() && !leadsAway)
        offer(Step::CLICK_QUEST, WindowsPriority::PRIORITY_HIGH);
}

// Null when there is no such quest; both tests below then answer no.
const MetaQuestDataVO* firstRepair() { return proxy<MetaGameProxy>().getQuest(TUTORIAL_META_ALIAS); }

bool isFirstRepairMade() { return firstRepair() && firstRepair()->isComplited; }

bool isFirstRepairHere() { return firstRepair() && firstRepair()->episode == world().targetEpisode; }

}  // namespace

LobbyLessons::LobbyLessons(LobbyGUI& gui) : LobbyPiece(gui) {
    listen(EventNotifications::KESSU_FLY_FINISH, {this, &LobbyLessons::checkTutorial});
    listen(Names::DIALOG_COMPLETE, {this, &LobbyLessons::checkTutorial});
    listen(tarvex::WindowsCommands::WINDOW_CLOSED, {this, &LobbyLessons::onWindowClosed});
    listen(tarvex::LayersNotifications::CLOSE_SCREEN, {this, &LobbyLessons::onScreenClosed});
    listen(tarvex::WindowsCommands::WINDOW_SHOWED, {this, &LobbyLessons::onWindowShowed});
    listen(Names::SHOW_TUTOR_GLOBAL,
           {this, [] { offer(Step::GLOBAL_QUEST, WindowsPriority::PRIORITY_HIGH); }});
    listen(Names::SHOW_TUTOR_QUEST, {this, [] { offerTasks(); }});
    listen(Names::META_QUEST_RESTORE_EFFECT_COMPLETE, {this, &LobbyLessons::lookAround});
    listen(platform::View::REGISTERED, {this, &LobbyLessons::onMediatorRegistered});
    listen(Names::SHOW_TUTOR_TUCAN, {this, [] { offer(Step::TUCAN_IN_LOBBY); }});
    listen(Names::SHOW_TUTOR_BONUS_LEVEL, {this, [] { offer(Step::BONUS_LEVEL); }});
}

void LobbyLessons::lookAround() {
    // Read again at the end of the effect, so that `META_GAME_3` follows what he has seen, and the
    // effect of another repair does not count while the first is unmade.
    repairSeen_ = isFirstRepairMade();
    checkTutorial();
}

/// Nothing interrupts a window, a dialog or the hero's flight: their ends ask again. It also waits while a
/// repair is made, a gate opens, or the screen is being left.
void LobbyLessons::checkTutorial() {
    if (anyWindow() || isUp<DialogMediator>() || proxy<MapProxy>().mapMoving) return;
    // Before the test for a free stage, since comics have conditions of their own.
    offerComics();
    // The question is put off, not dropped: it runs from the top again, because a window may have
    // opened meanwhile.
    if (!isStageFree()) return whenStageRests({this, &LobbyLessons::checkTutorial});
    if (isOver(LobbyMode::map)) checkMap();
    // A gate that has opened meanwhile has its feast first, whose end asks again.
    if (!isOver(LobbyMode::planet) || proxy<EpisodesProxy>().isToBeCelebrated()) return;
    const std::string_view step = dueOnPlanet();
    if (step == Step::OPEN_MOON_1) send(Names::ON_MOON_LIGHT);
    offer(step);
}

// The first due step decides alone, and those after it wait. Say its level order is 40: at 41 it
// is returned; at 40 only if the last unlocked level is passed, and for `OPEN_MOON_1` only if a
// gate window has been closed as well. Otherwise the result is empty.
std::string_view LobbyLessons::dueOnPlanet() const {
    for (const std::string_view step : {Step::OPEN_MOON_1, Step::OPEN_MOON_2, Step::OPEN_MOON_3}) {
        if (!TutorialProxy::isDue(step)) continue;
        const bool justPassed = reachedLevelOrder() == TutorialProxy::levelOrderOf(step) &&
                                world().lastUnlockedLevel()->isPassed();
        return isBeyond(step) || (justPassed && (gateSeen_ || step != Step::OPEN_MOON_1)) ? step : "";
    }
    return {};
}

// The order is the precedence, and at most one thing is offered or opened in a call.
void LobbyLessons::checkMap() {
    const auto hasCome = [](std::string_view step) { return TutorialProxy::isDue(step) && isBeyond(step); };
    if (repairSeen_ && TutorialProxy::isDue(Step::META_GAME_3) && isFirstRepairHere())
        return offer(Step::META_GAME_3);
    if (hasCome(Step::BTN_QUEST)) return offer(Step::BTN_QUEST);
    if (hasCome(Step::META_GAME_1)) {
        if (isFirstRepairHere()) return offer(Step::META_GAME_1);
        // The repair lies in another episode, so there is nothing here to point at. The news opens
        // once in this object's life; later calls fall through to the puzzle step.
        if (!std::exchange(repairsAnnounced_, true)) return openWindow<MetaGameNewsMediator>();
    }
    offer(Step::PUZZLE_IN_LOBBY_GUI);
}

/// The first step that points into this window; empty when none is due.
std::string_view LobbyLessons::dueInside(const Notification& window) const {
    // The body's type is the test: `body` gives null for another window, and no step is found.
    if (window.body<QuestsWindowMediator>()) {
        if (TutorialProxy::isDue(Step::GLOBAL_QUEST)) return Step::GLOBAL_QUEST;
        // Measured by the level of a different step, and reaching it is enough, where `isBeyond`
        // would ask for one more.
        if (TutorialProxy::isDue(Step::SHOW_PUZZLE_WINDOW) &&
            reachedLevelOrder() >= TutorialProxy::levelOrderOf(Step::PUZZLE_IN_LOBBY_GUI))
            return Step::SHOW_PUZZLE_WINDOW;
        if (TutorialProxy::isDue(Step::CLICK_QUEST) && ConnectionObserver::isOnline())
            return Step::CLICK_QUEST;
    } else if (window.body<MetaGameMediator>() && TutorialProxy::isDue(Step::META_GAME_2)) {
        const MetaQuestDataVO* next = proxy<MetaGameProxy>().getEpisodeActiveQuest(world().targetEpisode);
        // The step is meant for the tutorial's own quest, so it waits while another one is next in
        // the episode.
        if (next && next->key() == TUTORIAL_META_ALIAS) return Step::META_GAME_2;
    }
    return {};
}

/// A window with a step inside cannot be tapped away while it opens.
void LobbyLessons::onMediatorRegistered(const Notification& notification) {
    // A step was found, so the body is one of the two windows and not null.
    if (!dueInside(notification).empty()) input_.take(*notification.body<platform::Mediator>());
}

void LobbyLessons::onWindowShowed(const Notification& notification) {
    // Comes first and for any window, so that input is not held on when no step is due after all.
    input_.release();
    // For its other two steps the quests window asks by itself.
    const std::string_view step = dueInside(notification);
    if (step == Step::SHOW_PUZZLE_WINDOW || step == Step::META_GAME_2)
        offer(step, WindowsPriority::PRIORITY_HIGH);
}

void LobbyLessons::onWindowClosed(const Notification& notification) {
    if (notification.body<Puzzle2Mediator>() || notification.body<Puzzle3Mediator>() ||
        notification.body<AskMediator>())
        gateSeen_ = true;
    // Who has bought coins goes back to the gate with them.
    if (notification.body<PurchaseSuccessMediator>()) gateSeen_ = false;
    // Comes last, because `dueOnPlanet` reads `gateSeen_` within this same call.
    checkTutorial();
}

void LobbyLessons::onScreenClosed(const Notification& notification) {
    const auto* const screen = notification.body<tarvex::CloseLayerWithNameVO>();
    // The feathers of the level may still be on their way.
    if (screen && screen->screenName == PuzzleRelocationMediator::NAME)
        whenStageRests({this, [] { offer(Step::GO_TO_WORLD_MAP); }});
    // Asked after any screen, since the preloader or the puzzle flight may have been what held the
    // comics back.
    offerComics();
}

void LobbyLessons::offerComics() const {
    if (anyWindow() || isUp<PreloaderRenderMediator>() || !isOver(LobbyMode::map) ||
        proxy<MapProxy>().mapMoving)
        return;
    // Stops at the first one due; the next has its turn when something closes again.
    for (const TutorialStepData& step : proxy<TutorialProxy>().getTutorsByType(TutorialType::TYPE_COMICS)) {
        if (TutorialProxy::isDue(step.alias)) return openWindow<TutorialComicsMediator>(step.alias);
    }
}

}  // namespace game
