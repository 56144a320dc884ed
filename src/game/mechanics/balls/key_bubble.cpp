/*
 * Holds the key in the hub of a wheel until its last neighbour has gone, then unlocks it and flies
 * it to the goal icon. updateComponent moves it one frame at a time through waiting, unlocking and
 * flying, and the states never go back. A destroy is cancelled as long as indestructible is set,
 * so whoever wants the key gone must clear that flag first. The win starts with the unlocking,
 * while the quest, the event count and KEY_UNLOCKED wait for the landing.
 */
#include "game/mechanics/balls/key_bubble.h"

#include <cmath>
#include <numbers>

#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/quests/quest.h"
#include "game/mechanics/graphics_links.h"
#include "game/mechanics/painter.h"
#include "game/mechanics/slingshot.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::Point;
using tarvex::Composition2D;
using tarvex::Entity;
using tarvex::GridItemComponent;

namespace {

constexpr std::string_view flyingKey = "kits/inGame.kit/kit$inGame$_buster_key$key";
constexpr int unlockFrames = 60;

}  // namespace

void KeyBubbleProcess::setConfigs(const platform::Value& config) {
    const platform::Value& idle = config["key"]["idle"];
    // The present values serve as defaults, so a config without the pair leaves 100 and 200 in
    // force.
    idleMin_ = idle.at(0).asInt(idleMin_);
    idleMax_ = idle.at(1).asInt(idleMax_);
}

// A level may be won with the key still in its place: by a developer.
void KeyBubbleProcess::start() {
    game()->addListener(MechanicsEvents::DROP_ALL_BUBBLES,
                        {this, [this] {
                             forEach([](Entity* bubble, KeyBubbleComponent* key) {
                                 // Cleared first, or preRemoveEntityNotification would cancel the
                                 // destroy in the next line.
                                 key->indestructible = false;
                                 bubble->destroy();
                             });
                         }});
}

bool KeyBubbleProcess::checkBubble(Entity* bubble) {
    if (typeOf(bubble) == BubbleType::KEY) return true;
    painter()->undress(bubble, GraphicsLinks::KEY);
    return false;
}

KeyBubbleComponent* KeyBubbleProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<KeyBubbleComponent>()) return known;
    // Added before the ball is dressed, because onReady looks it up. A key connected again returns
    // above and does not announce its goal twice.
    auto* key = bubble->add<KeyBubbleComponent>();
    wear(bubble, GraphicsLinks::KEY, {this, &KeyBubbleProcess::onReady});
    handle(key, bubble);
    game()->dispatch(MechanicsEvents::KEY_GOAL_INIT);
    return key;
}

void KeyBubbleProcess::onReady(Entity* entity, platform::DisplayObject* display) {
    auto* key = entity->get<KeyBubbleComponent>();
    auto* view = dynamic_cast<Composition2D*>(display);
    if (!key || !view) return;
    key->view_ = view;
    // The random part keeps glints from coming at a fixed beat: with 100 and 200 a wait is 100
    // frames and up to 100 more.
    key->idleTimeout_ = idleMin_ + platform::Random::below(idleMax_ - idleMin_);
    // These clips must stand still until glint or unlock plays them. One the picture lacks is
    // passed over.
    for (const char* name : {"idle", "idle.clear_bubble.blick", "unlock"}) {
        if (auto* clip = dynamic_cast<tarvex::IClip*>(view->getExemplarByName(name))) {
            clip->setLoop(false);
            clip->stop();
        }
    }
    // It stays upright while the wheel turns about it. A picture that is there at once comes before the hub
    // is pinned.
    view->setPosition(entity->get<tarvex::TransformComponent>()->getPoint());
    view->setVisible(true);
    follow(entity, GraphicsLinks::KEY, false);
}

// Whatever would destroy the key in its place leaves it there.
void KeyBubbleProcess::preRemoveEntityNotification(Entity* entity, KeyBubbleComponent* key) {
    if (key->indestructible) entity->breakDestroy();
}

void KeyBubbleProcess::updateComponent(Entity* entity, KeyBubbleComponent* key) {
    switch (key->state_) {
        case KeyBubbleComponent::State::waiting: {
            glint(key);
            const auto* item = entity->get<GridItemComponent>();
            // Asked anew in each frame, so it does not matter what removed the last neighbour. A
            // key without a grid item goes on waiting.
            if (item && item->neighborsCount() == 0) unlock(entity, key);
            break;
        }
        case KeyBubbleComponent::State::unlocking:
            if (--key->unlockTimeout_ <= 0) takeOff(entity, key);
            break;
        case KeyBubbleComponent::State::flying:
            fly(entity, key);
            break;
    }
}

void KeyBubbleProcess::glint(KeyBubbleComponent* key) const {
    // Without a view the counter stands still, so the wait only begins to run once there is a
    // picture.
    if (!key->view_ || --key->idleTimeout_ > 0) return;
    key->idleTimeout_ = idleMin_ + platform::Random::below(idleMax_ - idleMin_);
    playOnce(key->view_->getExemplarByName<Composition2D>("idle"));
    playOnce(key->view_->getExemplarByName<tarvex::Sequence>("idle.clear_bubble.blick"));
}

// The state changes first, so this runs once per key. The earlier fail is revoked before the win
// is started. The cannon is stopped and the bullets are removed because the goal is already
// reached.
void KeyBubbleProcess::unlock(Entity* entity, KeyBubbleComponent* key) {
    key->state_ = KeyBubbleComponent::State::unlocking;
    if (auto* physics = entity->get<tarvex::PhysicsComponent>()) physics->sensorState(true);
    play(Sounds::SOUND_INGAME_KEYAPP);
    game()->dispatch(MechanicsEvents::REVOKE_FAIL);
    game()->dispatch(tarvex::EngineEvents::START_WIN);
    showLabel(key->view_.get(), "unlock");
    auto* animation = key->view_ ? key->view_->getExemplarByName<Composition2D>("unlock") : nullptr;
    // With no view the clip is null, and the unlocking still takes its time and ends.
    key->unlockTimeout_ = framesOf(animation, unlockFrames);
    playOnce(animation);
    if (Entity* cannon = game()->cannon()) cannon->get<SlingshotComponent>()->deactivate(AimBreaker::KEY);
    game()->bulletsProcess()->killBullets();
}

void KeyBubbleProcess::takeOff(Entity* entity, KeyBubbleComponent* key) {
    key->state_ = KeyBubbleComponent::State::flying;
    auto* request = entity->add<AddToGUIComponent>(std::string(flyingKey));
    game()->dispatch(MechanicsEvents::ADD_VIEW_TO_GUI, entity);
    // Read only after the dispatch, which gives the listener its turn to fill it in.
    key->unit_ = request->viewGUIUnit;
    // Both ends start at the key's own place, so without a goal icon the flight has somewhere to
    // end. The ball's place is in the painter's local coordinates and is turned into global ones
    // for the panel.
    key->from_ = key->to_ = entity->get<tarvex::TransformComponent>()->getPoint();
    if (const auto* screen = dynamic_cast<tarvex::SceneGraphPainter*>(painter())) {
        key->from_ = key->to_ = screen->localToGlobal(key->from_);
    }
    key->to_ = game()->goalIconPosition().value_or(key->to_);
    if (key->unit_) {
        key->unit_->setX(key->from_.x);
        key->unit_->setY(key->from_.y);
    }
    painter()->undress(entity);
    // The picture has just been taken off; from here on only unit_ shows the key.
    key->view_ = nullptr;
}

void KeyBubbleProcess::fly(Entity* entity, KeyBubbleComponent* key) {
    // Each step is larger than the last: 0.01, then 0.0205, then about 0.0315. The sum passes 1 on
    // the 37th update, and the key lands.
    key->outTime_ += 0.01 + 0.05 * key->outTime_;
    if (key->unit_ && key->outTime_ < 1) {
        // Starts slowly and gathers speed: at an outTime_ of 0.5 only about 0.29 of the way is
        // done.
        const double way = 1 - std::cos(key->outTime_ * std::numbers::pi / 2);
        const Point place = key->from_ + (key->to_ - key->from_) * way;
        key->unit_->setRotation(-5 * way);
        key->unit_->setX(place.x);
        // Bends the path: the offset is 0 at both ends and 50 half way.
        key->unit_->setY(place.y + 50 * std::sin(std::numbers::pi * way));
        return;
    }
    // Without a panel there is nothing to see fly.
    if (key->unit_) key->unit_->remove();
    key->indestructible = false;
    // Taken before the destroy, so the last dispatch need not ask the process again.
    Game* level = game();
    entity->destroy();
    Quest::add(QuestTaskAlias::COLLECT_KEYS, 1);
    EventDataInfo::add(EventsDataAliases::TYPE_PICKLOCK, 1);
    level->dispatch(MechanicsEvents::KEY_UNLOCKED);
}

}  // namespace game
