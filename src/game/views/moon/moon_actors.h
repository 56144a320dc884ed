#pragma once

#include "game/dataBase/common/user_control.h"
#include "game/views/world/traveller.h"

namespace game {

class LevelData;
class MapFriends;
class MoonMediator;

/// Who is about on the moon: the hero on the level that he has reached, the raven on the next, and the
/// portraits of the player and his friends.
///
/// When a further level has opened it plays the advance: the clouds part, the raven gives way, the marker
/// bursts open, the hero flies there, and the level's window opens. Input is off meanwhile.
class MoonActorsController final : public platform::Object {
public:
    /// They go onto `layer`, which lies over the episodes.
    MoonActorsController(MoonMediator& screen, tarvex::Composition2D& layer);
    ~MoonActorsController() override;

    /// Plays the advance, when one is due.
    void refreshPosition();

private:
    void placeFriends();
    Sights sights() const;

    // The advance, in its order.
    void partClouds();
    void moveRaven();
    void moveHero();
    void finishAdvance();

    platform::Weak<MoonMediator> screen_;
    platform::Ref<tarvex::Composition2D> layer_;
    Party party_;
    platform::Ref<MapFriends> friends_;
    /// Where the advance leads; null while there is none.
    platform::Ref<LevelData> goal_;
    InputLock input_;
    bool invites_ = false;
};

}  // namespace game
