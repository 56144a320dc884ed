#pragma once

#include <string>
#include <string_view>

#include "game/dataBase/gameplay/level_vo.h"
#include "platform/facade/facade.h"

namespace game {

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
    void giveBoostersBack() const;
    void finishHandle();

    static inline platform::Weak<StartLevelCommand> running_;
    platform::Ref<StartLevelVO> wish_;
    std::string_view requestName_;
};

}  // namespace game
