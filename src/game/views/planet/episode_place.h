#pragma once

#include <vector>

#include "game/dataBase/common/user_control.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

class EpisodeData;

/// An episode's place on its continent: the land, its name, the thorns that cover it until it is reached, the
/// hero while he is there, and the gate before it. A tap opens the episode's map, or the window of the gate.
///
/// A land that is reached while the game runs wakes up before the player's eyes, once, and only when no
/// window is open. Input is off meanwhile.
class EpisodePlace final : public platform::Object {
public:
    /// Without an episode it is one that is still to come. Its parts in `continent` go by `number`.
    EpisodePlace(tarvex::Composition2D& continent, EpisodeData* episode, int number);
    ~EpisodePlace() override;

    /// Takes out the clips that it moves itself.
    void removeInteractiveFromList(std::vector<platform::Ref<platform::DisplayObject>>& clips) const;
    void updateContent();

private:
    bool isGated() const;
    bool hasHero() const;
    void playLand();
    void showHero(bool here);
    void updateGate();
    void removeGate();
    void openGate();
    void burstGate();
    void showGateFeast(bool shown) const;
    void onTap();

    // Waking up, in its order.
    void startAppearance();
    void burstCover();
    void wakeLand();
    void finishAppearance();
    void onGateShut();

    platform::Ref<EpisodeData> episode_;
    platform::Ref<tarvex::Composition2D> land_;
    platform::Ref<tarvex::Composition2D> cover_;
    platform::Ref<tarvex::Composition2D> hero_;
    platform::Ref<tarvex::Composition2D> plate_;
    platform::Ref<tarvex::Composition2D> gate_;  // null where none can stand
    /// Taken while it wakes up.
    InputLock appearing_;
};

}  // namespace game
