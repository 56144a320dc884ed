#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "game/mechanics/game.h"
#include "tarvex/framework/render/views/image.h"
#include "tarvex/framework/render/views/sequence.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

/// Why the player may not shoot. Any other text will do, too.
struct AimBreaker {
    static constexpr std::string_view CONTROL = "control";
    static constexpr std::string_view PAUSE = "pause";
    static constexpr std::string_view BOOSTER_SHOW_COMPLETE = "boosterShowComplete";
    static constexpr std::string_view SURPRISE = "surprise";
    static constexpr std::string_view PANDA = "panda";
    static constexpr std::string_view PENGUIN = "penguin";
    static constexpr std::string_view FOUNTAIN = "fountain";
    static constexpr std::string_view KEY = "key";
    static constexpr std::string_view APPEARANCE = "appearance";
};

/// The slingshot, on the entity of the cannon. It works while nobody has a reason against it.
class SlingshotComponent final : public platform::Object {
public:
    /// Takes a reason back.
    void activate(std::string_view breaker);
    /// Gives a reason; the same one twice counts once. A ball that is being drawn back leaves nevertheless.
    void deactivate(std::string_view breaker);
    bool active() const { return breakers_.empty(); }

    double rotation() const { return rotation_; }
    double sourceX() const { return source_.x; }
    double sourceY() const { return source_.y; }
    /// Where the views of the loaded ball stand.
    tarvex::Composition2D* ballHolder() const { return targetBubble_.get(); }

private:
    friend class SlingshotProcess;

    tarvex::Ref<tarvex::Composition2D> appearance_;
    tarvex::Ref<platform::DisplayObject> sling_;
    tarvex::Ref<tarvex::Composition2D> rope_;
    tarvex::Ref<tarvex::Sequence> leftRope_;
    tarvex::Ref<tarvex::Sequence> rightRope_;
    tarvex::Ref<tarvex::Composition2D> bubbleTween_;
    tarvex::Ref<tarvex::Composition2D> targetBubble_;
    tarvex::Ref<tarvex::Text2D> ammoText_;

    double rotation_ = 0;     // 0 is to the right, up is negative
    platform::Point source_;  // where shots leave
    bool activated_ = false;  // it has begun to appear
    bool fire_ = false;       // the ball leaves in the next frame
    std::int64_t drawStart_ = -1;
    std::int64_t drawTime_ = 0;
    std::int64_t lastFire_ = 0;
    std::int64_t emptySince_ = 0;  // asks for a ball some time after this; `never` once it has
    int fountainTimeout_ = 0;
    double fountainMove_ = 0;
    int viewedAmmo_ = 0;
    double alarmTime_ = 0;
    std::uint32_t ammoColor_ = 0;
    std::vector<std::string> breakers_;

    void logBreakers() const;
};

/// Aims where the player points, draws the ball back, and lets go. After a win it shoots by itself what is
/// left.
class SlingshotProcess final : public GameProcess<SlingshotComponent> {
public:
    /// Shows the cannon's head ball in the sling; false when there is none.
    bool chargeTargetIn(tarvex::Entity* slingshot);
    /// What a tap at the next ball does.
    void swapByTap();
    /// From the win to the end of the level.
    bool fountain() const { return fountain_; }

protected:
    void start() override;
    void end() override;
    SlingshotComponent* onEntityConnected(tarvex::Entity* cannon) override;
    void updateBefore() override;
    void updateComponent(tarvex::Entity* entity, SlingshotComponent* sling) override;

private:
    enum class Pointer { fire, swap, rest };

    void onPress();
    void onRelease();
    void onSpace();
    void onFire(tarvex::Entity* ball);
    void onAppeared();
    void draw(tarvex::Entity* entity, SlingshotComponent* sling);
    void swap(tarvex::Entity* entity);
    void shoot(tarvex::Entity* entity, SlingshotComponent* sling);
    void aim(tarvex::Entity* entity, SlingshotComponent* sling) const;
    void appear(SlingshotComponent* sling);
    void showAimLine(const SlingshotComponent* sling);
    void showAmmo(SlingshotComponent* sling, int ammo) const;
    void showBall(tarvex::Entity* ball, SlingshotComponent* sling) const;
    void refreshSource(SlingshotComponent* sling) const;
    void sweepFountain(SlingshotComponent* sling) const;
    void uncoverBasket();
    platform::Point inRoom(const platform::DisplayObject& view) const;

    struct Settings {
        double leftLimit, rightLimit;
        int fountainDelay;
        double fountainPower;
        int timeLimit, emptyTimeout;
    } settings_{};
    std::int64_t now_ = 0;
    Pointer pointer_ = Pointer::fire;
    bool hurrying_ = false;  // the finger went down while there was something to watch
    bool alarm_ = false;
    bool fountain_ = false;
    bool basketUncovered_ = false;
    tarvex::Ref<platform::DisplayObject> switchArrow_;
    std::int64_t swappedAt_ = 0;
};

}  // namespace game
