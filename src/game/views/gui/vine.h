#pragma once

#include <vector>

#include "tarvex/framework/render/compositions/composition.h"

namespace game {

class EnemyController;

/// The raven's branch. While a win is celebrated, paint flies at him there.
class VineTweenMediator final : public platform::Object {
public:
    VineTweenMediator(tarvex::Composition2D& vine, EnemyController& raven);

    void startThrowing();
    /// What is in the air flies on.
    void throwingComplete() { throwing_ = false; }

private:
    void update();

    std::vector<platform::Ref<tarvex::Composition2D>> paints_;  // seen only while they fly
    platform::Weak<EnemyController> raven_;
    int countdown_ = 0;  // in frames
    bool throwing_ = false;
};

}  // namespace game
