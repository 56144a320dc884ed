#pragma once

#include "game/dataBase/boosters/boosters.h"
#include "game/views/world/gestures.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

class Tooltip;

/// The button of one booster below a level. A tap puts a shot booster into the sling or takes it back, starts
/// the swap booster, or opens the stall when none is left.
class BoosterPanel final : public platform::Object {
public:
    /// The board is shut on its first frame and open on its last. The booster's description is shown in
    /// `hints`.
    BoosterPanel(tarvex::Composition2D& board, platform::Ref<BoosterItem> item, platform::Container& hints);
    ~BoosterPanel() override;
    void dispose() override;

    /// Shows the stock and the state as they are now.
    void updateInfo();
    /// Opens the board of a booster that the player has not met, uses it, and then sends
    /// "BoosterShowComplete". A shot booster waits for the level that gives it for free. False when there is
    /// nothing to open.
    bool unveilIfNew();

    void activate() { setEnabled(true); }
    void deactivate() { setEnabled(false); }

private:
    void setEnabled(bool enabled);
    void unveil();
    void onUnveiled();
    void onTap();
    void onTouch(const platform::Event& event);
    void use();
    void startSwap();
    void welcomeMore();

    bool isArmed() const;
    bool isFree() const;

    platform::Ref<tarvex::Composition2D> board_;
    platform::Ref<BoosterItem> item_;
    platform::Ref<Tooltip> tooltip_;
    FingerWay finger_;
    int count_;  // as it was last shown
    bool enabled_ = false;
    bool hasIcon_ = false;
    bool unveiling_ = false;
    bool spent_ = false;  // the swap booster serves for the rest of the level
};

}  // namespace game
