/*
 * Runs masks that open an eye for each shot and add balls to the grid at the third. start() counts
 * the shots in step_, which all masks share, while each mask keeps in stepID_ how far it has
 * followed. updateComponent() closes that gap through openEye(), which at the third eye starts the
 * laughter and calls addBalls(). When the laughter has run down, the mask starts again with its
 * eyes shut.
 */
#include "game/mechanics/balls/shaman.h"

#include "game/dataBase/quests/quest_task_alias.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::Random;
using tarvex::Entity;
using tarvex::Sequence;

namespace {

// Label, sound and count go together: openedEyes_ is the index into both arrays.
constexpr std::string_view eyeLabels[]{"eye_1", "eye_2", "eye_3"};
constexpr std::string_view eyeSounds[]{Sounds::SOUND_BOOSTER_SHAMANMASK1, Sounds::SOUND_BOOSTER_SHAMANMASK2,
                                       Sounds::SOUND_BOOSTER_SHAMANMASK3};
constexpr int laughter = 100;  // frames, as in its layout

}  // namespace

void ShamanBubbleProcess::start() {
    step_ = 0;
    game()->addListener(tarvex::EngineEvents::GRID_COMBINED_BUBBLE, {this, [this] { ++step_; }});
}

bool ShamanBubbleProcess::checkBubble(Entity* bubble) {
    return checkType(bubble, BubbleType::SHAMAN, {GraphicsLinks::SHAMAN});
}

ShamanBubbleComponent* ShamanBubbleProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<ShamanBubbleComponent>()) return known;
    auto* mask = bubble->add<ShamanBubbleComponent>();
    // Shots from before the mask appeared do not count for it.
    mask->stepID_ = step_;
    wear(bubble, GraphicsLinks::SHAMAN,
         whenWorn<ShamanBubbleComponent>([](Entity*, auto* its, tarvex::Composition2D* look) {
             its->view_ = look;
             look->setLoop(false);
             look->setFps(24);
             constexpr const char* names[]{"eyeLeft", "eyeTop", "eyeRight"};
             for (std::size_t i = 0; i < its->eyes_.size(); ++i) {
                 its->eyes_[i].view = &look->child<Sequence>(names[i]);
                 its->eyes_[i].view->setFps(10);
             }
         }));
    handle(mask, bubble);
    return mask;
}

void ShamanBubbleProcess::updateComponent(Entity* bubble, ShamanBubbleComponent* mask) {
    if (bubble->get<tarvex::TransformComponent>()->y() < 0) return;  // it counts when it comes into sight
    // Shots during the laughter are lost: the loop below moves stepID_ on, but with three eyes
    // open it does not call openEye().
    if (mask->laughing_ > 0 && --mask->laughing_ == 0) {
        mask->openedEyes_ = 0;
        mask->stepID_ = step_;
        if (mask->view_ && mask->view_->hasLabel("none")) mask->view_->playLabel("none");
    }
    // Catches up in a single update. A mask that stood at 4 and comes into sight when step_ is 6
    // opens two eyes at once.
    while (mask->stepID_ < step_) {
        ++mask->stepID_;
        if (mask->openedEyes_ < 3) openEye(bubble, mask);
    }
    for (ShamanBubbleComponent::Eye& eye : mask->eyes_) {
        // A timeout of 50 lets 50 updates pass and blinks on the next. It starts at 0, so the
        // first update in sight blinks already.
        if (--eye.timeout >= 0) continue;
        playOnce(eye.view.get());
        eye.timeout = 50 + Random::below(100);
    }
}

void ShamanBubbleProcess::openEye(Entity* bubble, ShamanBubbleComponent* mask) {
    // The caller must make sure that fewer than three eyes are open, or the index leaves the
    // arrays.
    const auto eye = static_cast<std::size_t>(mask->openedEyes_++);
    playAlone(eyeSounds[eye]);
    auto* view = mask->view_.get();
    if (view && view->hasLabel(eyeLabels[eye])) view->playLabel(eyeLabels[eye]);
    if (mask->openedEyes_ < 3) return;
    // At least 1, because at 0 the countdown would not run and the eyes would stay open.
    mask->laughing_ = std::max(1, framesOf(view, laughter) - framesOf(view, 0, eyeLabels[eye]));
    if (const auto* item = bubble->get<tarvex::GridItemComponent>()) addBalls(item->grid());
}

void ShamanBubbleProcess::addBalls(tarvex::GridComponent* gridComponent) {
    const platform::Ref<tarvex::GridComponent> grid(gridComponent);
    for (int i = 0; i < game()->config()["shaman"].integer("swapBubbles"); ++i) {
        // Looked up anew for each ball, since the one before has taken its cell. Without a free
        // cell the rest are not made.
        const auto cell = freeCellInSight(*grid);
        if (!cell) return;
        Entity* ball = game()->spawn();
        game()->getProcess<tarvex::BubblesProcess>()->mutate(ball);
        ball->add<tarvex::BubbleVarsComponent>(-1, BubbleType::SIMPLE_RANDOM);
        offer(ball);
        game()->gridProcess()->addBubbleToGrid(ball, grid.get(), cell->line, cell->order);
    }
}

void ShamanBubbleProcess::onHandlingOver(Entity*, ShamanBubbleComponent*) {
    count(QuestTaskAlias::COLLECT_SHAMAN);
}

}  // namespace game
