#pragma once

#include <string>
#include <string_view>

#include "game/mechanics/game.h"

namespace game {

/// How the two birds beside the slingshot feel.
struct HeroCondition {
    static constexpr std::string_view CONDITION_IN_PLAY = "inPlay";
    static constexpr std::string_view CONDITION_HAPPY = "happy";
    static constexpr std::string_view CONDITION_SORROW = "sorrow";
};

/// What both birds have: a view for play, and one for their feelings.
class HeroComponent : public platform::Object {
public:
    std::string condition{HeroCondition::CONDITION_IN_PLAY};  // as wished; the view follows in the next frame

protected:
    friend class KessuBoyProcess;
    friend class KessuGirlProcess;
    void connect(tarvex::Composition2D& room, std::string_view actor, std::string_view emotions,
                 std::string_view maskInActor, bool masked);
    /// Shows the wished condition; true when it has changed.
    bool follow();

    std::string shown_{HeroCondition::CONDITION_IN_PLAY};
    tarvex::Ref<tarvex::Composition2D> actor_;
    tarvex::Ref<tarvex::Composition2D> emotions_;
};

class KessuBoyComponent final : public HeroComponent {
    friend class KessuBoyProcess;
    int idleCounter_ = 0;
};

class KessuGirlComponent final : public HeroComponent {
    friend class KessuGirlProcess;
    tarvex::Ref<tarvex::Composition2D> reload_;
    tarvex::Ref<tarvex::Composition2D> carry_;       // moves the next ball to the sling
    tarvex::Ref<tarvex::Composition2D> nextBubble_;  // where its views stand
    tarvex::Ref<tarvex::Composition2D> thirdBubble_;
    tarvex::Weak<tarvex::Entity> next_;  // the balls that these show
    tarvex::Weak<tarvex::Entity> third_;
    bool wantsToLoad_ = false;
};

/// He stands by, and looks round now and then.
class KessuBoyProcess final : public GameProcess<KessuBoyComponent>, public HeroCondition {
protected:
    KessuBoyComponent* onEntityConnected(tarvex::Entity* boy) override;
    void updateComponent(tarvex::Entity* entity, KessuBoyComponent* boy) override;
};

/// She holds the next ball and brings it to the sling.
class KessuGirlProcess final : public GameProcess<KessuGirlComponent>, public HeroCondition {
public:
    /// The second ball of the cannon is another one now.
    void chargeTargetIn(tarvex::Entity* girl);
    /// Hands her the ball of the sling, which she carries back there.
    void put(tarvex::Entity* girl);

protected:
    void start() override;
    KessuGirlComponent* onEntityConnected(tarvex::Entity* girl) override;
    void updateComponent(tarvex::Entity* entity, KessuGirlComponent* girl) override;

private:
    void reload();
    void onCarried();
    void hold(tarvex::Entity* ball, tarvex::Weak<tarvex::Entity>& shown, tarvex::Composition2D& holder) const;
};

}  // namespace game
