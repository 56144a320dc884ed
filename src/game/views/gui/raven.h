#pragma once

#include <string>
#include <vector>

#include "platform/app/timers.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

class AnimationEnemy;
class TooltipEnemy;

/// The raven beside the field. He fidgets now and then, has a word for some shots, gloats over a loss and
/// sulks at a win. His times and words stand in "settings/data/animations.json"; without it he sits still.
class EnemyController final : public platform::Object {
public:
    /// `raven` has a label and a clip for each of his moods; `speech` is the bubble for his words.
    EnemyController(tarvex::Composition2D& raven, tarvex::Composition2D& speech);
    ~EnemyController() override;
    void dispose() override;

    /// The level is on the screen: he begins to watch it.
    void onEnemyReady();
    /// He says nothing more.
    void blockTips() { tipsEnabled_ = false; }
    /// He grieves, as soon as he has finished what he is doing.
    void playSorrow();
    /// He gloats for good.
    void playHappy();
    /// He hides behind his wings for good.
    void blockState();

private:
    struct Tip {
        int leftShots;    // -1 for any number
        int accessLevel;  // how far the player must have come
        bool forBonusLevels;
        std::string key;
        double milliseconds;
    };

    void onConfig(const tarvex::Result& file);
    void startWatching();
    void onShot();

    platform::Ref<tarvex::Composition2D> raven_;
    platform::Ref<AnimationEnemy> animation_;  // once the settings are there
    platform::Ref<TooltipEnemy> tooltip_;
    std::vector<Tip> tips_;
    double firstIdleDelay_ = 0;
    platform::Timers::Id firstIdle_ = 0;
    bool levelShown_ = false;
    bool tipsEnabled_ = true;
};

}  // namespace game
