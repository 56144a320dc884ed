#pragma once

#include <array>

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// A mask with three eyes.
class ShamanBubbleComponent final : public platform::Object {
private:
    friend class ShamanBubbleProcess;
    struct Eye {
        tarvex::Ref<tarvex::Sequence> view;
        int timeout = 0;  // frames to the next blink
    };
    tarvex::Ref<tarvex::Composition2D> view_;
    std::array<Eye, 3> eyes_;
    int openedEyes_ = 0;
    int stepID_ = 0;    // the shots that it has seen
    int laughing_ = 0;  // frames until the eyes shut again
};

/// Opens an eye for every shot. At the third one it puts more balls into the grid.
class ShamanBubbleProcess final : public BallProcess<ShamanBubbleComponent> {
public:
    bool checkBubble(tarvex::Entity* bubble) override;

protected:
    void start() override;
    ShamanBubbleComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateComponent(tarvex::Entity* bubble, ShamanBubbleComponent* mask) override;
    void onHandlingOver(tarvex::Entity* bubble, ShamanBubbleComponent* mask) override;

private:
    void openEye(tarvex::Entity* bubble, ShamanBubbleComponent* mask);
    void addBalls(tarvex::GridComponent* grid);

    int step_ = 0;  // shots of this level
};

}  // namespace game
