#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/mechanics/view_gui_unit.h"
#include "platform/app/timers.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {
class Composition2D;
}

namespace game {

class BoosterPanel;
class EnemyController;
class GoalsPanel;
class OutOfBubblesOffer;
class ScorePanel;
class VineTweenMediator;

/// All that lies over a level: its panels, the raven, the big texts. There is a new one for each start, and
/// while it is registered, a level is on the screen.
///
/// It stays hidden until "ShowAllContent", and its buttons rest until the goal or the tutorial has been read.
class InGameGUI final : public platform::Mediator {
public:
    static constexpr std::string_view NAME = "InGameGUI";

    /// The handle ends when its pictures are there.
    explicit InGameGUI(platform::Ref<tarvex::Progress> ready);
    ~InGameGUI() override;
    void onRegister() override;
    void dispose() override;

    /// Shows something of the level above the panels.
    platform::Ref<ViewGUIUnit> addGraphics(const std::string& linkage);

private:
    using Notification = platform::Notification;

    void build(const tarvex::Result& result);
    void chooseTouchableParts();
    void buildPanels();
    void buildRaven();
    void listen();

    void showLevel();
    void showAll();
    void onIntroductionOver();
    void setBlocked(bool blocked);
    void askToLeave();
    void refreshBoosters();
    void showNewBoosters();

    void showBigText(const Notification& notification);
    void onBigTextOver();
    void onHappyEnemy(const Notification& notification);

    platform::Ref<tarvex::Progress> ready_;
    platform::Ref<tarvex::Sprite2D> screen_;
    platform::Ref<tarvex::Composition2D> layout_;
    platform::Weak<tarvex::Composition2D> exclamation_;
    platform::Timers::Id gloatingOver_ = 0;

    platform::Ref<ScorePanel> score_;
    platform::Ref<GoalsPanel> goals_;
    std::vector<platform::Ref<BoosterPanel>> boosters_;
    platform::Ref<OutOfBubblesOffer> offer_;
    platform::Ref<EnemyController> raven_;
    platform::Ref<VineTweenMediator> vine_;
};

}  // namespace game
