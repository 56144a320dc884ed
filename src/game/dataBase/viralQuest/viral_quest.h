#pragma once

#include "game/dataBase/data_proxy.h"

namespace game {

/// The quest that spreads the word: four tasks, one prize, once.
class ViralQuestProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "viralq", and the prizes in "game_config".
    void updateData(const platform::Value& data);

    /// So many levels must be passed.
    int level() const { return level_; }
    bool invited() const { return invited_ != 0; }
    /// As far as the server knows.
    bool posted() const { return posted_ != 0; }

    int prizeCoins() const { return prizeCoins_; }
    /// Minutes of unlimited lives.
    int prizeLife() const { return prizeLife_; }
    int prizeBoosterCount() const { return prizeBoosterCount_; }
    /// The coins for each invited friend who has come.
    int prizeInvited() const { return prizeInvited_; }

    /// The server offers the quest, and its prize has not been taken.
    bool showQuest = false;
    /// An invitation has gone out in this run. Whether it counts, the server tells at the next login.
    bool invitationSent = false;

private:
    int level_ = 0;
    int invited_ = 0;
    int posted_ = 0;
    int prizeCoins_ = 0;
    int prizeLife_ = 0;
    int prizeBoosterCount_ = 0;
    int prizeInvited_ = 0;
};

}  // namespace game
