/*
 * Runs a quest of four tasks: passing levels, inviting friends, joining the group and posting to
 * the wall. Without a connected network, fill() offers only the connection. With one, it shows the
 * tasks and settles the question of the group, at once where it goes unchecked and otherwise by a
 * request. tasksDone() gathers the state from the quest's proxy, the offline data and inGroup_,
 * and the views, texts and analytics are all derived from it. take() hands out the prize.
 */
#include "game/views/windows/viralQuest/viral_quest_window.h"

#include <algorithm>

#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/common/common_configs.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/viralQuest/viral_quest.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/friends.h"
#include "game/lookup.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"
#include "game/services/outside.h"
#include "game/social/reach_friends.h"
#include "game/social/social_commands.h"
#include "game/sounds/sounds.h"
#include "game/views/prizes.h"
#include "game/views/widgets/connect_prompt.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/texts.h"
#include "game/views/windows/inviteFriends/invite_window.h"
#include "platform/scene/filter.h"
#include "tarvex/framework/common/app_proxy.h"

namespace game {

using platform::make;
using tarvex::Composition2D;

namespace {

constexpr int offeredFromLevel = 7;
// The order must match that of tasksDone(), because checkCompleted() uses one index for both.
constexpr std::string_view taskEvents[]{
    TrackEvent::VIRAL_QUEST_TASK_1_COMPLETE, TrackEvent::VIRAL_QUEST_TASK_2_COMPLETE,
    TrackEvent::VIRAL_QUEST_TASK_3_COMPLETE, TrackEvent::VIRAL_QUEST_TASK_4_COMPLETE};

// The level reached is not passed yet: having reached the 8th means 7 are passed.
int levelsPassed() { return reachedLevelOrder() - 1; }

/// There the game cannot see who is in its group: having connected is enough.
bool groupGoesUnchecked() { return proxy<tarvex::AppProxy>().isMob() || proxy<tarvex::AppProxy>().isFB(); }

class ViralQuestButtonsCommand final : public WindowButtons<ViralQuestMediator> {
    void pressed(const std::string& button) override {
        // Taking the prize leaves the window open, so that it can show that the prize is taken.
        if (button == "btnTakePrize") window().take();
        if (button == "btnClose") closeWindow();
    }
};

class ViralQuestTextUpdateCommand final : public WindowTexts<ViralQuestMediator> {
    void write(ViralQuestMediator& window) override { window.writeTexts(); }
};

}  // namespace

ViralQuestMediator::ViralQuestMediator()
    : GameWindow(NAME, Priority::PRIORITY_NORMAL,
                 commands<ViralQuestButtonsCommand, ViralQuestTextUpdateCommand>()) {
    backdrop = Backdrop::whenOpen;
}

bool ViralQuestMediator::isOffered() {
    // The 1 added here undoes the one taken off in levelsPassed(), so it is the level reached that
    // counts: the quest is offered from the 7th on, with 6 passed. It stays away while a level is
    // on the screen.
    return proxy<ViralQuestProxy>().showQuest && !OfflineProxy::get().viralQuestDone &&
           !screens::levelIsOnScreen() && levelsPassed() + 1 >= offeredFromLevel;
}

void ViralQuestMediator::fill() {
    const bool connected = FBConnectManager::isFBConnected();
    part("connect").addComponent<ConnectFB>(*this);
    setVisible("vacancy", !connected);
    setVisible("txtTakenPrize", false);
    for (const char* name : {"task_0", "task_1", "task_2", "task_3", "txtPrizes", "prize", "btnTakePrize"})
        setVisible(name, connected);
    if (!connected) return;

    onTap(part("task_1.btn_1"), {this, &ViralQuestMediator::invite});
    onTap(part("task_2.btn_2"), {this, &ViralQuestMediator::visitGroup});
    onTap(part("task_3.btn_3"), {this, &ViralQuestMediator::post});
    inGroup_ = groupGoesUnchecked();
    // Where the group goes unchecked no answer is awaited, so the tasks can be shown and reported
    // right away.
    if (inGroup_) return checkCompleted();
    // Shows the tasks before the group is asked about. Until the answer comes, the third one
    // counts as not done and the prize stays locked.
    showTasks();
    checkGroup();
}

void ViralQuestMediator::writeTexts() const {
    const auto& quest = proxy<ViralQuestProxy>();
    const bool allDone = !contains(tasksDone(), false);
    // Progress is capped at the goal: with a goal of 10 and 12 levels passed, it shows 10 out of
    // 10.
    setText("task_0.txtCount", fractionText(std::min(levelsPassed(), quest.level()), quest.level()));
    // An invitation that was sent but does not count yet gets its own text, as the task would
    // otherwise look untouched.
    if (quest.invitationSent && !quest.invited()) setText("task_1.text", localized("viral_task_1_sent"));
    if (groupGoesUnchecked()) setText("task_2.text", localized("viral_task_2_FB"));
    setText("txtPrizes", localized(allDone ? "viral_quest_description2" : "viral_quest_description1"));
    setText("prize.coins", 'x' + std::to_string(quest.prizeCoins()));
    setText("prize.life", minutesText(quest.prizeLife()));
}

std::array<bool, 4> ViralQuestMediator::tasksDone() const {
    const auto& quest = proxy<ViralQuestProxy>();
    // A post counts if either the quest's proxy or the offline data knows of it.
    // onWallPostComplete() sets only the latter.
    return {levelsPassed() >= quest.level(), quest.invited(), inGroup_,
            quest.posted() || OfflineProxy::get().viralQuestPosted};
}

void ViralQuestMediator::showTasks() {
    const auto done = tasksDone();
    for (std::size_t i = 0; i < done.size(); ++i) {
        Composition2D& task = part("task_" + std::to_string(i));
        task.child<Composition2D>("ground").gotoLabel(done[i] ? "on" : "off");
        task.child("check").setVisible(done[i]);
        // A finished task loses what led to it. Task 0 has no button, so its count is hidden
        // instead. Task 2 hides btn_2.
        task.child(i == 0 ? "txtCount" : "btn_" + std::to_string(i)).setVisible(!done[i]);
    }
    const bool allDone = !contains(done, false);
    Composition2D& button = part("btnTakePrize");
    button.setTouchable(allDone);
    // Also clears the filter when the last task gets done while the window is open, so the button
    // wakes up without being built anew.
    allDone ? button.setFilter(nullptr) : fallAsleep(button);
    writeTexts();
}

// Call it only when the question of the group is settled, since it reports as well as shows. It
// sends an event for each task done at that moment, not just for the one that has changed.
void ViralQuestMediator::checkCompleted() {
    showTasks();
    const auto done = tasksDone();
    for (std::size_t i = 0; i < done.size(); ++i) {
        if (done[i]) sendAnalytics(taskEvents[i]);
    }
    if (!contains(done, false)) sendAnalytics(TrackEvent::VIRAL_QUEST_COMPLETE);
}

void ViralQuestMediator::checkGroup() {
    const auto onAnswer = [this](const tarvex::Result& isMember) {
        // Has to be set before checkCompleted(), which reads it through tasksDone().
        inGroup_ = isMember.data().value().asFlag();
        checkCompleted();
    };
    send(SocialCommands::PLAYER_GROUPS_INFO, tarvex::Progress::get({this, onAnswer}));
}

void ViralQuestMediator::invite() {
    closeThen({this, [] { openWindow<InviteFriendMediator>(); }});
}

// Only opens the page and does not touch inGroup_. Membership is asked about when the window is
// filled. On a network other than these two, nothing opens.
void ViralQuestMediator::visitGroup() const {
    const auto& app = proxy<tarvex::AppProxy>();
    const std::string& group = proxy<CommonConfigsProxy>().appGroup();
    if (app.isVK()) Outside::open(Outside::VK_GROUPS, group);
    if (app.isOK()) Outside::open(Outside::OK_GROUPS, group);
}

void ViralQuestMediator::post() {
    if (!canReachFriends()) return screens::openNoInternet();
    // Listens before the post is sent, so that an answer arriving during the call is not missed.
    addNotificationListener(SocialCommands::POST_TO_WALL_COMPLETE,
                            {this, &ViralQuestMediator::onWallPostComplete});
    sharePost(localized("viral_quest_post"), PostReason::VIRAL_QUEST_TASK, "postIcon_daily");
}

void ViralQuestMediator::onWallPostComplete(const platform::Notification& notification) {
    const platform::Value& result = notification.value();
    // Either sign of success is enough: the type, or an id in the result. Without both, the task
    // stays open and its button can be pressed again.
    if (result["type"] != SocialCommands::WALL_POST_SUCCEEDED && !result["id"].isSet()) return;
    OfflineProxy::get().viralQuestPosted = true;
    OfflineProxy::get().save();
    checkCompleted();
}

void ViralQuestMediator::take() {
    // Marks the quest as done and reads the old mark in one step, so a second press gives nothing.
    // isOffered() reads the same mark and stops offering the quest.
    if (std::exchange(OfflineProxy::get().viralQuestDone, true)) return;
    auto& quest = proxy<ViralQuestProxy>();
    quest.showQuest = false;
    const auto prizes = make<Prizes>(
        Products{make<CoinsProduct>(quest.prizeCoins()), make<InfinityLifeProduct>(quest.prizeLife())});
    ask<RequestViralQuestDone>();
    setVisible("btnTakePrize", false);
    setVisible("txtTakenPrize", true);
    std::vector<platform::Point> places;
    for (const char* icon : {"prize.iconCoins", "prize.iconLife"}) {
        // An icon's position is relative to "prize", so it is that view which turns it into a
        // global point. The points follow the order of the products above: coins, then lives.
        places.push_back(part("prize").localToGlobal(part<platform::DisplayObject>(icon).position()));
        setVisible(icon, false);
    }
    prizes->flyFrom(std::move(places));
    playSound(Sounds::SOUND_INGAME_DONETASK);
}

}  // namespace game
