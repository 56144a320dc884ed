/*
 * Shows a shut gate with the ways to open it, and gives way to Puzzle3Mediator once it is open.
 * follow is the hub: it runs on each tick, on each change of the data and once soon after filling,
 * and either refreshes the window or closes it. Buying and watching a video only ask for a change;
 * follow is what notices the result.
 */
#include "game/views/windows/gates/gate_window.h"

#include "game/dataBase/advertising/advertising.h"
#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/screens.h"
#include "game/services/advertising_manager.h"
#include "game/views/mediators.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/messages/messages_window.h"
#include "platform/app/timers.h"
#include "tarvex/framework/windows/windows_manager.h"

namespace game {

using Names = GameNotifications;

namespace {

EpisodesProxy& gate() { return proxy<EpisodesProxy>(); }
AdvertisingProxy& videos() { return proxy<AdvertisingProxy>(); }

/// The seconds that a video would take off the wait; 0 when none is on offer.
double videoSaving() {
    const AdvDataVO* const video = videos().getEventByAlias(AdvType::EPISODE_UNLOCK);
    // All three must hold: the video is known, a clock still runs that it could shorten, and the
    // offline check lets it be shown.
    const bool offered =
        video && gate().dialSeconds() > 0 && OfflineProxy::get().checkActiveByAlias(AdvType::EPISODE_UNLOCK);
    return offered ? video->reduceTime : 0;
}

class Puzzle2ButtonsCommand final : public WindowButtons<Puzzle2Mediator> {
    void pressed(const std::string& button) override {
        if (button == "btnAsk") return window().askFriends();
        if (button == "btnGet") return window().buy();
        if (button == "advertising") return window().watchVideo();
        // A name that is not listed above closes the window.
        closeWindow();
    }
};

}  // namespace

Puzzle2Mediator::Puzzle2Mediator()
    : PuzzleWindow(NAME, Priority::PRIORITY_NORMAL,
                   commands<Puzzle2ButtonsCommand, PuzzleTexts<Puzzle2Mediator>>(),
                   gate().lockedEpisodeAlias()) {}

void Puzzle2Mediator::fill() {
    PuzzleWindow::fill();
    for (const std::string_view name : {Names::EPISODE_UNLOCK_TICK, Names::DATA_UPDATED})
        addNotificationListener(name, {this, &Puzzle2Mediator::follow});
    // The gate may have opened while nobody was looking.
    platform::Timers::after(1, {this, &Puzzle2Mediator::follow});
}

void Puzzle2Mediator::follow() {
    // Ticks still arrive while the window plays backwards; its pieces and texts are then left
    // alone.
    if (isClosing()) return;
    // The alias is read when the action runs, which is before the window is let go.
    if (!gate().isShut()) return closeThen({this, [this] { openWindow<Puzzle3Mediator>(episodeAlias()); }});
    showNewPieces();
    refresh();
}

void Puzzle2Mediator::refresh() {
    PuzzleWindow::refresh();
    const double saving = videoSaving();
    setVisible("live", showsOwnEpisode());
    offerWays(gate().opensForFriends(), gate().price() > 0);
    // The clock and its texts show only while there are seconds left to wait.
    for (const char* name : {"live.clock", "live.txtUnlockIn", "live.txtTimer"})
        setVisible(name, gate().dialSeconds() > 0);
    setVisible("past", !showsOwnEpisode());
    setVisible("advertising", saving > 0);
    setText("live.txtDescription", missingText("puzzle_02_window_description"));
    showTime(part<tarvex::Text2D>("live.txtTimer"), gate().dial());
    setText("get.btnGet.txtGet", localized("puzzle_02_window_get", {gate().price()}));
    // The seconds are cut down to whole minutes: 150 become 2.
    setText("advertising.time", "-" + minutesText(static_cast<int>(saving / 60)));
}

/// A button that is alone stands in the middle, and where no clock runs, in its place.
void Puzzle2Mediator::offerWays(bool asks, bool sells) {
    constexpr double toTheMiddle = 139, toTheClock = -102;
    setVisible("ask.btnAsk", asks && showsOwnEpisode());
    setVisible("get.btnGet", sells && showsOwnEpisode());
    // Each button is at x = 0 when both ways are offered. If there is only asking, it moves by
    // 139; if only buying, that button moves by -139. Without opening by time both go to y = -102.
    part("ask.btnAsk").setX(sells ? 0 : toTheMiddle);
    part("get.btnGet").setX(asks ? 0 : -toTheMiddle);
    for (const char* button : {"ask.btnAsk", "get.btnGet"})
        part(button).setY(gate().opensByTime() ? 0 : toTheClock);
}

void Puzzle2Mediator::askFriends() {
    closeThen({this, [] { openWindowIfOnline<AskMediator>(ConfigWindows::ASK_HELP); }});
}

void Puzzle2Mediator::buy() {
    // Too few coins lead to the bank after closing. Otherwise the window stays open after the
    // request, until follow finds the gate open.
    if (model().get<PlayerProxy>()->coins() < gate().price())
        return closeThen({this, [] { screens::openBank(); }});
    send(Names::UNLOCK_EPISODE, platform::make<EpisodeUnlockVO>(EpisodeUnlockType::UNLOCK_BY_COINS));
}

void Puzzle2Mediator::watchVideo() {
    // The gate's own callback: the reward is owed even when the window has gone meanwhile.
    videos().startShowVideo(AdvertisingManager::EPISODE_UNLOCK,
                            {&gate(), [saving = videoSaving()] { gate().shortenWait(saving); }});
}

void screens::celebrateFriendsHelp(const std::string& episodeAlias) {
    // The letters may not be open, so they are looked up first.
    if (auto* letters = mediator<MessagesMediator>()) letters->clearAndClose();
    tarvex::WindowsManager& windows = *mediator<tarvex::WindowsManager>();
    // The gate's window is removed here and does not pass through follow; the celebration is
    // opened below, with the alias that was given.
    windows.removeWindow<Puzzle2Mediator>();
    windows.removeWindow<AskMediator>();
    openWindow<Puzzle3Mediator>(episodeAlias);
}

}  // namespace game
