/*
 * Lists the repairs of one episode and lets the player pay for them in feathers. MetaGameProxy
 * holds the quests; fill sets up the list, the progress bar and the feather count, and writeTexts
 * fills the rows through fillRow. A tap on an open repair leads to buy, which closes the window
 * and then sends the quest's key, or offers more feathers if there are too few. With no active
 * quest left, the window plays the reward animation and closes by itself.
 */
#include "game/views/windows/metaGame/meta_game_window.h"

#include "game/controller/quest_claims.h"
#include "game/dataBase/metaGame/meta_game.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "game/proxies.h"
#include "game/views/widgets/list_view.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/reward_row.h"
#include "game/views/windows/metaGame/buy_feathers_window.h"

namespace game {

using platform::make;
using tarvex::Composition2D;
using tarvex::Text2D;

namespace {

constexpr double rowPitch = 126;

const MetaGameProxy& repairs() { return proxy<MetaGameProxy>(); }

class MetaGameButtonsCommand final : public WindowButtons<MetaGameMediator> {
    void pressed(const std::string& button) override {
        if (button == "btnClose" && CommonProxy::userControlEnable()) closeWindow();
    }
};

class MetaGameTextCommand final : public WindowTexts<MetaGameMediator> {
    void write(MetaGameMediator& window) override { window.writeTexts(); }
};

// The order of the tests matters: a finished quest is ticked without asking whether it is reached,
// and one that is not reached is locked without asking whether it is open. A quest that is reached
// but not open is waiting, and fillRow puts its button to sleep.
std::string_view labelOf(const MetaQuestDataVO& quest) {
    if (quest.isComplited) return "check";
    if (!repairs().isReached(quest)) return "lock";
    return repairs().isOpen(quest) ? "open" : "waiting";
}

std::string descriptionOf(const MetaQuestDataVO& quest) {
    if (quest.isComplited) return localized("meta_game_window_task_complited");
    if (!repairs().isReached(quest))
        return localized("meta_game_window_available_from", {quest.availableFrom});
    return localized(quest.panelText);
}

}  // namespace

MetaGameMediator::MetaGameMediator(std::string episodeAlias)
    : GameWindow(NAME, Priority::PRIORITY_NORMAL, commands<MetaGameButtonsCommand, MetaGameTextCommand>()),
      episodeAlias_(std::move(episodeAlias)) {
    backdrop = Backdrop::whenOpen;
}

void MetaGameMediator::fill() {
    showLater(repairs().episodesData.at(episodeAlias_).icon, part("meta_episode_pic.img_container"));
    // The ListView is made here and only fetched in writeTexts, so fill has to run before the
    // texts are written.
    part("tasksList").addComponent<ListView>(part("task"), rowPitch);
    showProgress(part("progressBar"), repairs().doneCount(episodeAlias_),
                 static_cast<int>(repairs().questsOf(episodeAlias_).size()));
    setText("feathersPanel.txtChick", std::to_string(model().get<PlayerProxy>()->feathers()));
    const auto offerMore = [this] {
        if (CommonProxy::userControlEnable()) sellFeathers();
    };
    onTap(part("feathersPanel"), {this, offerMore});
    send(GameNotifications::OPEN_META_WINDOW);
}

void MetaGameMediator::writeTexts() {
    // No active quest means that the episode is complete: the title says so here, and opened
    // starts the reward on the same test.
    const MetaQuestDataVO* const next = repairs().getEpisodeActiveQuest(episodeAlias_);
    setText("txtTitle", localized(next ? next->windowTitle : "meta_game_window_episode_complete"));
    setText("txt_episode", localized(repairs().episodesData.at(episodeAlias_).name));
    ListView& list = *part("tasksList").getComponent<ListView>();
    list.show(repairs().questsOf(episodeAlias_).size(), {this, &MetaGameMediator::fillRow});
    // With 3 repairs done the list is sent to row 3, past as many rows as there are finished
    // repairs.
    list.goToRow(repairs().doneCount(episodeAlias_));
}

void MetaGameMediator::fillRow(Composition2D& row, int index) {
    const MetaQuestDataVO& quest = *repairs().questsOf(episodeAlias_)[static_cast<std::size_t>(index)];
    row.gotoLabel(labelOf(quest));
    row.child<Text2D>("task_description").setText(descriptionOf(quest));
    row.child<Text2D>("btn.txt_price").setText(std::to_string(quest.cost));
    showLater(quest.icon, row.child<Composition2D>("icon_container"));
    Composition2D& button = row.child<Composition2D>("btn");
    if (quest.isComplited) {
        row.child<Composition2D>("check_icon").playToEnd();
    } else if (repairs().isOpen(quest)) {
        // The callback keeps a reference to the quest and not a copy, so the proxy's quest must
        // outlive the button.
        onTap(button, {this, [this, &quest] { buy(quest); }});
    } else {
        fallAsleep(button);
    }
}

// The picture is loaded once the episode's library is held. The link is copied because the
// caller's string may be gone by then; the place is kept by reference, and the callback is bound
// to it.
void MetaGameMediator::showLater(const std::string& link, Composition2D& place) {
    const auto show = [link, &place] { loadPicture(place, link); };
    pictures_.hold({repairs().episodesData.at(episodeAlias_).libraryPath}, {&place, show});
}

void MetaGameMediator::opened() {
    send(tarvex::WindowsCommands::WINDOW_SHOWED, platform::Ref<WindowBaseMediator>(this));
    if (repairs().getEpisodeActiveQuest(episodeAlias_)) return;
    // The window closes from the end of the animation, so nothing has to be pressed once the
    // episode is complete.
    part("rewardAnim").setFps(24);
    part("rewardAnim").playToEnd({this, [this] { close(); }});
}

void MetaGameMediator::buy(const MetaQuestDataVO& quest) {
    if (model().get<PlayerProxy>()->feathers() < quest.cost) return sellFeathers();
    // Only the key goes into the callback, which closeThen runs later, so the notification does
    // not depend on the row that was tapped.
    const auto repair = [this, key = quest.key()] {
        send(GameNotifications::SEND_META_QUEST_DONE, make<SendMetaVO>(key));
    };
    closeThen({this, repair});
}

void MetaGameMediator::sellFeathers() {
    openWindow<BuyMoreChicksMediator>();
    close();
}

void MetaGameMediator::dispose() {
    GameWindow::dispose();
    // Gives back the library that showLater held for the pictures; without it the hold would last
    // beyond dispose.
    pictures_.release();
}

}  // namespace game
