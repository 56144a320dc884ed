#pragma once

#include <string>

#include "game/dataBase/gameplay/level_vo.h"
#include "platform/facade/facade.h"

namespace game {

/// "LevelComplete": books the end of an attempt, then shows its result or leaves the level. Each attempt ends
/// once; whoever tells another end only gets his handle back.
class LevelCompleteCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void recordScore() const;
    void report();
    platform::Value requestBody() const;
    void onAnswer(platform::Value state);
    void onFailure();
    void addResult(platform::Value& state);
    void awaitQuitWindow();
    void showResult();
    void countWin() const;
    void finish();

    platform::Ref<tarvex::Progress> progress_;
    std::string completeType_;
    int resultScore_ = 0;
    bool notEnoughScore_ = false;
    bool isVeryFirst_ = false;
    int oldStars_ = 0;
    bool endsMap_ = false;  // the last level of the furthest map; the win may open the next one
    int receivedFeathers_ = 0;
};

}  // namespace game
