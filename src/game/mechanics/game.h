#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/mechanics/names.h"
#include "platform/core/value.h"
#include "tarvex/bbshot/aim_and_shoot.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

class AudioProcess;
class BallType;

/// Which colours the balls in the cannon get, as levels name it.
struct AmmoSortMode {
    static constexpr std::string_view DEFAULT = "default";            // by chance
    static constexpr std::string_view UNREPEATABLE = "unrepeatable";  // never the same twice in a row
    static constexpr std::string_view ROYGBIV = "roygbiv";            // one after the other in a fixed order
};

/// The server's wish for the balls that the player cannot see yet. The keys are shares of the level's shots,
/// in per cent; while no more than that are spent, the three chances (high, middle, low, in per cent) tell
/// whether the next hidden ball gets one of the colours that the board shows most, middling or least. Empty
/// without a wish.
using ColorScenario = std::map<double, std::array<double, 3>>;

/// The body of "InGameAddBubbleInCannon".
class AddBubbleVO final : public platform::Object {
public:
    explicit AddBubbleVO(int bubbleType = 8, std::string bubbleColor = {}, bool fromInventory = true)
        : type(bubbleType), color(std::move(bubbleColor)), inventory(fromInventory) {}
    int type;           // 8: a plain ball of any colour
    std::string color;  // a colour's name; empty or "undefined" for none
    bool inventory;     // taken from the player's stock, which pays when the ball is shot
};

/// The engine of a level with all that plays in it. There is one, and it lives as long as the game room.
/// Which processes it runs stands in processes.cpp.
class Game final : public tarvex::AimAndShoot {
public:
    /// `config` is the checked content of "settings/mechanics.json" (see settings.h).
    Game(const tarvex::Ref<tarvex::BasePainter>& painter, platform::Value config);
    ~Game() override;

    // What the room does for each level, in this order, `prepareRoom` after the first.
    void setGraphics(const tarvex::Ref<tarvex::Composition2D>& composition);
    void applyConfigurations();
    tarvex::GridComponent* buildLevel(tarvex::HexLevelDefinition& definition,
                                      bool bottomPosition = true) override;

    void update() override;
    /// Puts a ball into the cannon's queue (at its end for -1), or in the place of one in the grid: the type
    /// decides. Null where it found no place.
    tarvex::Entity* addBubble(int type, std::string_view color = {}, tarvex::Entity* bubble = nullptr,
                              int stackPosition = 0);
    /// Takes a ball out of the cannon: the first that wears a component of this class, or just the first.
    void removeFirstBubble(const platform::Class* worn = nullptr);
    /// Offers the ball to every ball type: those that know it take it, the others let go of it.
    void bubbleSettings(tarvex::Entity* bubble);
    /// Another colour for a ball whose own has left the board; else nothing happens.
    void renewColor(tarvex::Entity* bubble);
    /// The level is won: what hangs drops, what is left in the cannon is shot. `onRiotComplete` is called
    /// when all is over.
    void startRiotOfColors(const tarvex::EventBus::Listener& onRiotComplete);
    void reset() override;

    /// Whether the player may shoot.
    bool control() const { return control_; }
    void setControl(bool on);
    /// From the beginning of a reset to the next level. What ends now ends without sounds, effects and
    /// scores.
    bool isResetProcessing() const { return resetProcessing_; }
    int frames() const { return frames_; }  // since the last reset
    int ammo() const;
    /// Whether some special ball has not come to rest, or the penguin is still bringing balls.
    bool ballsAtWork() const;

    tarvex::Entity* cannon() const { return cannon_.get(); }
    tarvex::Entity* grid() const { return grid_.get(); }
    tarvex::Entity* kessuGirl() const { return girl_.get(); }
    tarvex::Entity* kessuBoy() const { return boy_.get(); }
    AudioProcess* audio() const;

    /// The settings of the mechanics. A process reads its section when it starts.
    const platform::Value& config() const { return *config_; }
    /// The same, for whoever adds to them while the game runs (`GameRoomProxy::writeToConfig`).
    const std::shared_ptr<platform::Value>& sharedConfig() const { return config_; }
    /// Where the panels show the goal's icon, on the stage: what reaches the goal flies there. Without panels
    /// there is none.
    std::optional<platform::Point> goalIconPosition() const;
    /// The room's composition: the slingshot, the heroes, the places. Never null during a level.
    tarvex::Composition2D* graphics() const { return graphics_.get(); }

    tarvex::Weak<tarvex::Entity> room;  // carries the composition
    bool spacesuit = false;             // a level on the moon
    ColorScenario scenario;             // of this level alone

    tarvex::Ref<tarvex::Process> createBubbleOverGoal() override;
    void destroyGridGoals() override;
    tarvex::Object* specialBallOf(tarvex::Entity* ball) override;

    /// For the debug console: drops all lines after this one; the state of the grid as a text.
    void throwBubbles(int maxLine);
    std::string getGridMapInfo() const;

private:
    void addLevelProcesses(bool beforeGrid, std::string_view mode);
    void chooseSortMethod(std::string_view sort);
    tarvex::Entity* placeInGrid(tarvex::Entity* bubble);

    const std::shared_ptr<platform::Value> config_;
    std::vector<tarvex::Ref<BallType>> ballTypes_;
    tarvex::Ref<tarvex::Composition2D> graphics_;
    tarvex::Weak<tarvex::Entity> cannon_;
    tarvex::Weak<tarvex::Entity> grid_;
    tarvex::Weak<tarvex::Entity> girl_;
    tarvex::Weak<tarvex::Entity> boy_;
    bool control_ = false;
    bool resetProcessing_ = false;
    int frames_ = 0;
};

/// The game in which a process runs.
inline Game* gameOf(const tarvex::Process& process) { return static_cast<Game*>(process.core()); }

/// A process of the game that handles components of the class C.
template <class C>
class GameProcess : public tarvex::ComponentProcess<C> {
protected:
    Game* game() const { return gameOf(*this); }
};

}  // namespace game
