#pragma once

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

class WoodenBubbleComponent final : public platform::Object {};

/// A ball without a colour: it only goes when it falls or something blows it up.
class WoodenBubbleProcess final : public BallProcess<WoodenBubbleComponent> {
public:
    bool checkBubble(tarvex::Entity* bubble) override;

protected:
    WoodenBubbleComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateComponent(tarvex::Entity* bubble, WoodenBubbleComponent* wood) override;
    void preRemoveEntityNotification(tarvex::Entity* bubble, WoodenBubbleComponent* wood) override;
    void onHandlingOver(tarvex::Entity* bubble, WoodenBubbleComponent* wood) override;
};

}  // namespace game
