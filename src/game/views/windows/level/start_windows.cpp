/*
 * Runs the two windows that come before a level, one for ordinary and one for bonus levels, and
 * lets other code open, query and close them through screens. Each window hands its button presses
 * to its own command, which calls play() or closes the window. The ordinary one also obeys the
 * user control lock, shows friends and offers a connection; the bonus one shows its rewards
 * instead.
 */
#include "game/views/windows/level/start_windows.h"

#include "game/dataBase/common/user_control.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"
#include "game/views/mediators.h"
#include "game/views/tutorial/tutorial_window.h"
#include "game/views/widgets/connect_prompt.h"
#include "game/views/windows/inviteFriends/invite_window.h"

namespace game {

// ---- A level ----

namespace {

class StartLevelButtonsCommand final : public WindowButtons<StartLevelMediator> {
    void pressed(const std::string& button) override {
        // Neither play nor close works while control is locked or a tutorial is up, so a press
        // cannot pull the window away from under the lesson.
        if (!CommonProxy::userControlEnable() || view().has<TutorialMediator>()) return;
        if (button == "btnSendToAll") openWindow<InviteFriendMediator>();
        if (button == "btnPlay") {
            // Lessons meant for this window are marked as passed before play() starts closing it.
            TutorialProxy::passAll(TutorialType::TYPE_PRE_START_LEVEL);
            window().play();
        }
        if (button == "btnClose") closeWindow();
    }
};

class StartLevelTextUpdateCommand final : public WindowTexts<StartLevelMediator> {
    void write(StartLevelMediator& window) override {
        const CurrentLevelProxy& level = window.level();
        fillIn(window.part<tarvex::Text2D>("txtLevel"), {level.levelData()->order()});
        window.setText("txtHighScore",
                       window.bestScoreText("start_level_window_high_score", "start_level_window_no_score"));
        window.setText("txtGoal", localized(level.linkageGoal()));
    }
};

}  // namespace

StartLevelMediator::StartLevelMediator()
    : BoosterWindow(NAME, Priority::PRIORITY_LOW,
                    commands<StartLevelButtonsCommand, StartLevelTextUpdateCommand>()) {
    backdrop = Backdrop::whenOpen;
    // Both flags are set for this window only; the bonus window keeps the defaults.
    keepsPresented = obeysUserControl = true;
}

void StartLevelMediator::fill() {
    part("stars").goTo(level().levelData()->starsCount());
    showGoalIcon(part("neededIcon"), level().mode());
    const bool connected = FBConnectManager::isFBConnected();
    // Without a connection the list is given no level, hence no friends to show.
    showFriends(connected ? level().levelData() : nullptr);
    for (const char* name : {"woodPanel", "winRopeLeft", "winRopeRight"}) setVisible(name, true);
    part("connect").addComponent<ConnectFB>(*this);
    BoosterWindow::fill();
}

void StartLevelMediator::backdropTouched() {
    // Touching beside the window obeys the same lock as the buttons, though it does not ask about
    // the tutorial.
    if (CommonProxy::userControlEnable()) close();
}

// ---- A bonus level ----

namespace {

class StartBonusLevelButtonsCommand final : public WindowButtons<StartBonusLevelMediator> {
    void pressed(const std::string& button) override {
        if (button == "btnPlay") window().play();
        if (button == "btnClose") closeWindow();
    }
};

}  // namespace

StartBonusLevelMediator::StartBonusLevelMediator()
    : BoosterWindow(NAME, Priority::PRIORITY_LOW, commands<StartBonusLevelButtonsCommand>()) {
    backdrop = Backdrop::whenOpen;
}

void StartBonusLevelMediator::fill() {
    showBonusRewards();
    BoosterWindow::fill();
}

void screens::openLevelStart(bool bonusLevel) {
    bonusLevel ? openWindow<StartBonusLevelMediator>() : openWindow<StartLevelMediator>();
}

bool screens::levelStartIsOpen() { return isUp<StartLevelMediator>() || isUp<StartBonusLevelMediator>(); }

void screens::closeLevelStart() {
    // The caller need not know which of the two is up, so both are removed.
    auto& view = platform::Facade::instance().view;
    view.del<StartLevelMediator>();
    view.del<StartBonusLevelMediator>();
}

}  // namespace game
