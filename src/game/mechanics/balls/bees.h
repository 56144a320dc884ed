#pragma once

#include <optional>
#include <vector>

#include "game/mechanics/balls/base_bubble_process.h"
#include "tarvex/framework/audio/audio_controllers.h"

namespace game {

/// A queen, asleep in her cell or out of it.
class BeeQueenComponent final : public platform::Object, public tarvex::BubbleHolder {
public:
    bool holds() const override { return state_ != State::hibernate; }

    bool destructible = false;  // else whatever would destroy her wakes her
    int activationsLeft = 1;
    std::vector<platform::Weak<tarvex::Entity>> servants;  // that are out

private:
    friend class BeeQueenProcess;
    enum class State { hibernate, awakening, working, deactivation, fallingAsleep, leaving };
    bool works() const { return holds() && state_ != State::leaving; }
    State state_ = State::hibernate;
    int started_ = 0;  // when the state began
    platform::Point startPoint_, exitPoint_;
    std::optional<tarvex::GridCell> target_;
    tarvex::Ref<tarvex::Composition2D> view_;
    tarvex::Ref<tarvex::SoundController> idleSound_, bandSound_;
};

/// She wakes when a shot lands beside her or something would destroy her, sends out her bees, and goes to
/// sleep elsewhere, until she has had enough.
class BeeQueenProcess final : public BallProcess<BeeQueenComponent> {
public:
    bool checkBubble(tarvex::Entity* bubble) override;
    void activateQueen(tarvex::Entity* queen);
    /// How many queens are at work: from the moment when one wakes until she sleeps again or flies away.
    /// Each tells its end by "BeeQueenWorkComplete".
    int workingBeesCount();

protected:
    void start() override;
    BeeQueenComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateComponent(tarvex::Entity* bubble, BeeQueenComponent* queen) override;
    void call(tarvex::Entity* bubble, BeeQueenComponent* queen) override;
    void preRemoveEntityNotification(tarvex::Entity* bubble, BeeQueenComponent* queen) override;
    void onHandlingOver(tarvex::Entity* bubble, BeeQueenComponent* queen) override;

private:
    using State = BeeQueenComponent::State;

    void enter(BeeQueenComponent* queen, State state) const;
    void awake(tarvex::Entity* bubble, BeeQueenComponent* queen);
    void work(tarvex::Entity* bubble, BeeQueenComponent* queen);
    void flyBack(tarvex::Entity* bubble, BeeQueenComponent* queen);
    void fallAsleep(tarvex::Entity* bubble, BeeQueenComponent* queen);
    void leave(tarvex::Entity* bubble, BeeQueenComponent* queen);
    void startLeaving(tarvex::Entity* bubble, BeeQueenComponent* queen) const;
    void hum(BeeQueenComponent* queen) const;
    double partOf(const BeeQueenComponent* queen, const platform::Value& time) const;
    const platform::Value& config() const { return game()->config()["bee"]; }
};

/// One of her bees.
class BeeComponent final : public platform::Object {
private:
    friend class BeeProcess;
    platform::Weak<tarvex::Entity> grid_, victim_, queen_;
    bool leaving_ = false;
    int startTime_ = 0;
    platform::Point startPoint_, exitPoint_;
    platform::Point wobbleFrom_, wobbleTo_;
    int wobbleTime_ = 0;
};

/// Bees fly at one ball each, strike it, and are off.
class BeeProcess final : public GameProcess<BeeComponent> {
public:
    tarvex::Entity* spawnBee(tarvex::Entity* victimGrid, tarvex::Entity* queen);

protected:
    void updateComponent(tarvex::Entity* entity, BeeComponent* bee) override;

private:
    void attack(tarvex::Entity* entity, BeeComponent* bee);
    bool findVictim(BeeComponent* bee) const;
    void startLeaving(const tarvex::Entity* entity, BeeComponent* bee) const;
    void place(tarvex::Entity* entity, BeeComponent* bee, platform::Point lead, double part) const;
};

}  // namespace game
