/*
 * Gives plain coloured balls their look, lets them burst and counts them for quests. A match first
 * writes a delay into its plain balls, by their distance from the last ball of the list. When a
 * ball is handed over, that delay goes to the wave process: without one the ball bursts at once,
 * otherwise a double of it waits, swells and then bursts. So the delays must be written before the
 * balls are handed over. Listeners also keep whether the present shot touched a wall and how many
 * matches came in a row.
 */
#include "game/mechanics/balls/simple_bubble.h"

#include <algorithm>

#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/quests/quest.h"
#include "game/mechanics/graphics_links.h"
#include "game/mechanics/painter.h"
#include "game/sounds/sounds.h"
#include "tarvex/framework/audio/audio.h"

namespace game {

using platform::Random;
using tarvex::Audio;
using tarvex::AudioGroup;
using tarvex::BubbleVarsComponent;
using tarvex::EngineEvents;
using tarvex::Entity;

namespace {

// A colour with its look and the quest task it counts for; the task is empty where there is none,
// as for orange. lookOf() gives the first row for an unknown name, so the order of the table
// matters.
struct ColorRow {
    std::string_view color;
    PlainLook look;
    std::string_view quest;
};
// clang-format off
constexpr ColorRow colors[]{
    {BubbleColor::BLUE,   {GraphicsLinks::BUBBLE_BLUE,   0x0098FF, 0x2BA0F6, "Points_blue_30"},   QuestTaskAlias::COLLECT_BLUE_BALL},
    {BubbleColor::RED,    {GraphicsLinks::BUBBLE_RED,    0xFF0000, 0xF03C34, "Points_red_30"},    QuestTaskAlias::COLLECT_RED_BALL},
    {BubbleColor::PINK,   {GraphicsLinks::BUBBLE_PINK,   0xF848AB, 0xF07AB4, "Points_pink_30"},   QuestTaskAlias::COLLECT_PINK_BALL},
    {BubbleColor::GREEN,  {GraphicsLinks::BUBBLE_GREEN,  0xB0FF2E, 0x84D236, "Points_green_30"},  QuestTaskAlias::COLLECT_GREEN_BALL},
    {BubbleColor::VIOLET, {GraphicsLinks::BUBBLE_VIOLET, 0xC107FF, 0x7F42DB, "Points_violet_30"}, QuestTaskAlias::COLLECT_VIOLET_BALL},
    {BubbleColor::ORANGE, {GraphicsLinks::BUBBLE_ORANGE, 0xFF9E0B, 0xFF9E0B, "Minnie_30"},        {}},
};
// clang-format on

constexpr std::string_view popSounds[]{Sounds::SOUND_BALL_DEVOUR1, Sounds::SOUND_BALL_DEVOUR2,
                                       Sounds::SOUND_BALL_DEVOUR3, Sounds::SOUND_BALL_DEVOUR4};
constexpr std::string_view fallSounds[]{Sounds::SOUND_BALL_FALL1, Sounds::SOUND_BALL_FALL2,
                                        Sounds::SOUND_BALL_FALL3, Sounds::SOUND_BALL_FALL4};
constexpr int soundsAtOnce = 3;
constexpr double popVolume = 0.6;
constexpr double pointsOfWaveInFrame = 24;
constexpr int swellFrames = 4;
constexpr double swell = 0.04;  // of its size, in a frame

// Null for a name that has no row, so callers check before they read it.
const ColorRow* rowOf(std::string_view color) {
    const auto* row = std::ranges::find(colors, color, &ColorRow::color);
    return row == std::end(colors) ? nullptr : row;
}

}  // namespace

// ---- Bursting ----

void PopWaveProcess::pop(const Entity* ball, const PlainLook& look, int delay) {
    // The ball is on its way out, so what the wave needs later is taken from it now: place, tint,
    // view and layer.
    const platform::Point place = ball->get<tarvex::TransformComponent>()->getPoint();
    if (delay <= 0) return burst(place, look.tint);
    Entity* entity = game()->spawn();
    game()->transformer()->mutate(entity)->setPoint(place);
    auto* popping = entity->add<PoppingComponent>();
    popping->tint = look.tint;
    popping->wait = delay;
    handle(popping, entity);
    if (const auto* layer = ball->get<ViewLayerComponent>())
        entity->add<ViewLayerComponent>(layer->layerName);
    game()->painter()->dress(entity, look.view);
    game()->painter()->addChild(entity);
    game()->painter()->immediatelyUpdate(entity);
}

// The result is cut to whole frames, so the wave moves in rings 24 points wide: at 60 points, 60 /
// 24 = 2.5 gives 2 frames, and below 24 points it gives 0, a burst at once.
int PopWaveProcess::delayOf(const Entity* ball, const Entity* shot) {
    using tarvex::TransformComponent;
    const double way =
        distance(ball->get<TransformComponent>()->getPoint(), shot->get<TransformComponent>()->getPoint());
    return static_cast<int>(way / pointsOfWaveInFrame);
}

// Forgets one sound per frame. Ten bursts in one frame sound three times; in the next the count
// has sunk from 3 to 2, so one more may sound.
void PopWaveProcess::updateBefore() { soundsOfLate_ = std::max(0, soundsOfLate_ - 1); }

void PopWaveProcess::updateComponent(Entity* entity, PoppingComponent* popping) {
    auto* transform = entity->get<tarvex::TransformComponent>();
    // Tests the old value and then lowers it: a delay of 2 shows the double for two updates, and
    // the third one bursts it.
    if (popping->wait-- > 0) {
        // Works with the lowered value: at 4 or more the size stays 1, then 3, 2, 1 and 0 give
        // 1.04, 1.08, 1.12 and 1.16 before the burst.
        const double size = 1 + swell * std::max(0, swellFrames - popping->wait);
        transform->setScale(size, size);
        return;
    }
    burst(transform->getPoint(), popping->tint);
    entity->destroy();
}

void PopWaveProcess::burst(platform::Point place, std::uint32_t tint) {
    if (soundsOfLate_ < soundsAtOnce) {
        ++soundsOfLate_;
        Audio::play(popSounds[Random::below(std::size(popSounds))], false, AudioGroup::BALLS_DEVOUR)
            ->setVolume(popVolume);
    }
    game()->getProcess<OneTimeAnimationProcess>()->add(GraphicsLinks::DESTROY_AS_COMMON, place.x, place.y, 60,
                                                       {}, tint);
}

// ---- The ball ----

void SimpleBubbleProcess::start() {
    if (platform::Facade::instance().view.has<tarvex::AudioMediator>()) {
        Audio::group(AudioGroup::BALLS_DEVOUR).limit = soundsAtOnce;
        Audio::group(AudioGroup::BALLS_FALL).limit = soundsAtOnce;
    }
    game()->addListener(EngineEvents::BULLET_COLLISION, {this, &SimpleBubbleProcess::onBulletCollision});
    game()->addListener(EngineEvents::HIT_TARGET, {this, &SimpleBubbleProcess::onMatch});
    game()->addListener(EngineEvents::GRID_ITEM_CONNECTED, {this, &SimpleBubbleProcess::onConnected});
    game()->addListener(EngineEvents::BUBBLE_JUMP, {this, &SimpleBubbleProcess::onJump});
    // A bounce of an earlier shot must not count for the match of a later one.
    game()->addListener(EngineEvents::FIRE, {this, [this] { wallCollideFlag_ = false; }});
    game()->addListener(EngineEvents::MISSED, {this, [this] { matchesInARow_ = 0; }});
    wallCollideFlag_ = false;
    matchesInARow_ = 0;
}

// A ball that has become another type loses both component and colour here; otherwise code that
// looks for the component would still take it for a plain one.
bool SimpleBubbleProcess::checkBubble(Entity* bubble) {
    const int type = typeOf(bubble);
    if (type == BubbleType::SIMPLE || type == BubbleType::SIMPLE_RANDOM) return true;
    if (bubble->has<SimpleBubbleComponent>()) {
        bubble->remove<SimpleBubbleComponent>();
        undress(bubble);
    }
    return false;
}

SimpleBubbleComponent* SimpleBubbleProcess::onEntityConnected(Entity* bubble) {
    auto* vars = bubble->get<BubbleVarsComponent>();
    const auto* palette = game()->colors();
    // The random type is settled once: a colour is drawn and the type becomes SIMPLE, so a later
    // pass keeps that colour.
    if (vars->type == BubbleType::SIMPLE_RANDOM) {
        vars->color = palette->getColorIndex(palette->getRandomColor());
        vars->type = BubbleType::SIMPLE;
    }
    auto* ball = bubble->retrieve<SimpleBubbleComponent>();
    ball->useDestructionMovie = true;
    // With -1 for a colour the ball has the component, but is neither dressed nor given to
    // handle().
    if (vars->color == -1) return ball;
    std::string color = palette->getColorName(vars->color);
    if (color.empty()) color = palette->getRandomColor();
    bubble->get<tarvex::TransformComponent>()->setAngle(0);
    // The ball may still wear a former colour, so all of them come off before the new one goes on.
    undress(bubble);
    if (const ColorRow* row = rowOf(color)) wear(bubble, row->look.view, {}, INSIDE_INDEX);
    handle(ball, bubble);
    return ball;
}

PlainLook SimpleBubbleProcess::lookOf(std::string_view color) {
    const ColorRow* row = rowOf(color);
    return row ? row->look : colors[0].look;
}

void SimpleBubbleProcess::undress(Entity* bubble) const {
    for (const ColorRow& row : colors) painter()->undress(bubble, row.look.view);
}

// However the ball goes: matched, blown up, fallen, or turned into another one.
void SimpleBubbleProcess::onHandlingOver(Entity* bubble, SimpleBubbleComponent* ball) {
    // A reset clears the balls without bursts or counts, and a ball with useDestructionMovie off
    // goes just as quietly.
    if (!ball->useDestructionMovie || game()->isResetProcessing()) return;
    const ColorRow* row = rowOf(game()->colors()->wornName(bubble->get<BubbleVarsComponent>()->color));
    if (!row) return;
    if (!row->quest.empty()) count(row->quest);
    // A falling ball has counted for its colour above, but adds nothing to the total of all balls
    // or to the supplies. It still bursts below.
    if (!bubble->has<tarvex::BubbleInTheFall>()) {
        count(QuestTaskAlias::COLLECT_ALL_BALL);
        EventDataInfo::add(EventsDataAliases::TYPE_SUPPLIES, 1);
    }
    game()->getProcess<PopWaveProcess>()->pop(bubble, row->look, ball->popDelay);
}

void SimpleBubbleProcess::onBulletCollision(Entity* bullet) {
    const auto* contact = bullet->get<tarvex::CollisionComponent>();
    if (!bullet->has<SimpleBubbleComponent>() || !contact->member->has<tarvex::WallComponent>()) return;
    playAlone(Sounds::SOUND_BALL_BOUNCEWALL);
    wallCollideFlag_ = true;
}

void SimpleBubbleProcess::onConnected() const {
    if (game()->gridProcess()->buildingComplete()) playAlone(Sounds::SOUND_BALL_STICK);
}

void SimpleBubbleProcess::onMatch(Entity* match) {
    const std::vector<Entity*> balls = match->get<tarvex::SimilarDestrComponent>()->getBalls();
    // The first match after a miss passes 1, the next one 2.
    Audio::setInARow(++matchesInARow_);
    // The last ball is the centre of the wave, so its own delay is 0. Balls that are not plain are
    // passed over.
    for (const Entity* ball : balls) {
        auto* plain = ball->get<SimpleBubbleComponent>();
        if (plain) plain->popDelay = PopWaveProcess::delayOf(ball, balls.back());
    }
    playAlone(Sounds::SOUND_BALL_MATCH);
    if (wallCollideFlag_) count(QuestTaskAlias::MATCH_WALL_CALLIDE);
}

void SimpleBubbleProcess::onJump() const {
    Audio::play(fallSounds[Random::below(std::size(fallSounds))], false, AudioGroup::BALLS_FALL);
}

}  // namespace game
