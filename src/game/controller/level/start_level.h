#pragma once

#include <string>
#include <vector>

#include "game/controller/level/level_vo.h"
#include "platform/facade/facade.h"

namespace tarvex {
class HexLevelDefinition;
}

namespace game {

/// "PrepareLevel". While the window of one level is open, or one is being started, no other is prepared.
class PrepareLevelCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

/// "StartLevel": from whatever is on the screen into the prepared level, behind the splash. A player without
/// lives stays where he is and is offered some; a level that cannot be built costs none and leads to the map.
class StartLevelCommand final : public platform::Command {
public:
    static constexpr std::string_view IN_GAME_RESOURCES[]{"Внутриигровой интерфейс", "Картина фона",
                                                          "Туториал"};
    /// Says in the log that one of them has its pictures.
    static void reportReady(std::string_view resource);

    void execute(const platform::Notification& notification) override;
    static bool isRunning() { return static_cast<bool>(running_); }

private:
    void coverScreen();
    void askPermission();
    platform::Value requestBody() const;
    void onAnswer(const platform::Value& answer);
    void onDataUpdated();
    void loadScene();
    void onLoading(double fraction);
    void buildRoom();
    void onRoom();
    void showLevel();
    void reportLoadingTime() const;
    void uncoverScreen();

    void refuseForLives();
    void refuse();
    void giveUp();
    void finishHandle();

    static inline platform::Weak<StartLevelCommand> running_;
    platform::Ref<StartLevelVO> wish_;
    std::string_view requestName_;
};

/// Launches the boosters that came along, once the goal or the tutorial of the level has been read. It acts
/// once after each `arm()`.
class AfterTutorialOrPopUpCommand final : public platform::Command {
public:
    static void arm();
    void execute(const platform::Notification& notification) override;
};

/// "ResetRoom": takes the level, its ground and its panels off the screen. The room stays for the next one.
class ResetGameRoomCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

/// The kits that a level is drawn from.
std::vector<std::string> kitsOfLevel(const tarvex::HexLevelDefinition& design, bool withPenguin);

/// Back to the moon after one of its levels, else to the map.
void leaveLevel();

}  // namespace game
