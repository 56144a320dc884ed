/*
 * Turns what happens in a level into points and shows them as numbers that rise from the balls.
 * ScoresObserverProcess listens to the game's events, adds to total_ and dispatches
 * SCORE_COLLECTED with a short-lived record entity. ViewScoreProcess reads the points, place,
 * delay and font from that record, and either adds them to a number near by or raises a new one.
 * From then on updateComponent ages, moves and fades the number until its life is over. The factor
 * modeX_ doubles awards during a riot, and queueStep_ raises the price of balls with successive
 * matches.
 */
#include "game/mechanics/scoring.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/painter.h"
#include "game/mechanics/slingshot.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Random;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::ListenerPriority;
using tarvex::TransformComponent;

namespace {

constexpr int numberLife = 100;
constexpr int growing = 6, settling = 10;  // frames: a number jumps out of its ball a little too large
constexpr double numberTilt = std::numbers::pi / 12;
constexpr double numberSize = 29, sizePerAward = 1.5, largestSize = 40;
// An award is added to a number that stands so near and is so young.
constexpr double sameNumber = 60;  // points
constexpr int meanwhile = 18;      // frames
constexpr std::string_view colorless = "Minnie_30";

/// White figures with a rim of the ball's colour.
std::string_view fontOf(const Game& game, const Entity* ball) {
    const auto* vars = ball ? ball->get<tarvex::BubbleVarsComponent>() : nullptr;
    const std::string name = vars ? game.colors()->wornName(vars->color) : "";
    return name.empty() ? colorless : SimpleBubbleProcess::lookOf(name).figures;
}

// Grows from 0.4 at frame 0 to 1.2 at frame 6, then shrinks to 1 by frame 16 and stays there.
// Frame 3 gives 0.8, frame 11 gives 1.1.
double sizeAt(int frame) {
    constexpr double largest = 1.2, smallest = 0.4;
    if (frame < growing) return smallest + (largest - smallest) * frame / growing;
    return largest - (largest - 1) * std::min(1.0, static_cast<double>(frame - growing) / settling);
}

template <class... Parts>
void tell(const Parts&... parts) {
    if (tarvex::log::visible()) tarvex::log::logch(tarvex::LogChannel::SCORES, parts...);
}

}  // namespace

void ScoresObserverProcess::start() {
    Game* game = gameOf(*this);
    const platform::Value& config = game->config();
    const platform::Value& scores = config["scores"];
    matchesScoresQueue_.clear();
    for (const platform::Value& points : scores["hitQueue"].items())
        matchesScoresQueue_.push_back(points.asInt());
    // onMatch indexes the queue without a check, so it must hold at least one entry.
    if (matchesScoresQueue_.empty()) matchesScoresQueue_.push_back(0);
    // The values are matched to the fields by position, so their order here must follow the
    // struct.
    awards_ = {scores.integer("fountain"),     scores.integer("slimpleball"),
               scores.integer("specialball"),  config["chicks"].integer("score"),
               config["key"].integer("score"), config["boss"].integer("score")};
    queueStep_ = 0;
    fountainCounter_ = total_ = 0;
    modeX_ = 1;

    const auto listen = [game](std::string_view event, const tarvex::EventBus::Listener& listener,
                               std::string_view priority = ListenerPriority::NORMAL) {
        game->addListener(event, listener, priority);
    };
    // The balls of a match are all alive before anybody else has heard of it.
    listen(EngineEvents::HIT_TARGET, {this, &ScoresObserverProcess::onMatch}, ListenerPriority::FIRST);
    listen(EngineEvents::MISSED, {this, [this] { queueStep_ = 0; }}, ListenerPriority::FIRST);
    listen(MechanicsEvents::CHICKS_GROUP_RELEASED,
           {this, [this](Entity* group) { award("CHICKS = ", awards_.chicks * modeX_, group); }},
           ListenerPriority::FIRST);
    listen(MechanicsEvents::KEY_UNLOCKED, {this, [this] { award("KEY = ", awards_.key * modeX_, nullptr); }});
    listen(MechanicsEvents::BOSS_BUBBLE_DESTROYED,
           {this, [this](Entity* boss) { award("BOSS = ", awards_.boss * modeX_, boss); }});
    // onMatch hears a hit ahead of the riot's own listener, so the match that sets off the riot is
    // still paid singly and the doubling begins with the next award.
    listen(MechanicsEvents::START_RIOT_OF_COLORS, {this, [this] {
                                                       modeX_ = 2;
                                                       tarvex::log::info(">>>>>>>>>>>> start ROC");
                                                   }});
    listen(MechanicsEvents::FINISH_RIOT_OF_COLORS, {this, [this] {
                                                        // Every miss tells it, also without a riot.
                                                        if (std::exchange(modeX_, 1) == 2)
                                                            tarvex::log::info(">>>>>>>>>>>> finish ROC");
                                                    }});
    listen(MechanicsEvents::REVOKE_FAIL, {this, [this] { modeX_ = 1; }});
    listen(EngineEvents::FIRE, {this, &ScoresObserverProcess::onFire});
    listen(EngineEvents::BUBBLE_JUMP, {this, &ScoresObserverProcess::onFallen});
}

void ScoresObserverProcess::award(std::string_view name, int points, const Entity* place) {
    add(name, points, place);
    tell("TOTAL = ", total_);
}

// Adds to the total without logging it, so that onMatch can pay many balls and log the total once.
void ScoresObserverProcess::add(std::string_view name, int points, const Entity* place, int delay) {
    total_ += points;
    // The record lives just as long as the dispatch. The reference is weak because a listener may
    // destroy the entity first, hence the test before destroy.
    const tarvex::Weak<Entity> record(gameOf(*this)->spawn());
    record->add<ScoreComponent>(points, total_, delay, fontOf(*gameOf(*this), place));
    // The record gets a copy of the place, independent of the ball. Without a place, as for the
    // key, it gets a fresh transform.
    const auto* transform = place ? place->get<TransformComponent>() : nullptr;
    record->add(transform ? transform->clone() : platform::make<TransformComponent>());
    tell(name, points);
    gameOf(*this)->dispatch(MechanicsEvents::SCORE_COLLECTED, record.get());
    if (record) record->destroy();
}

void ScoresObserverProcess::onMatch(Entity* entity) {
    // A counted reference keeps the component alive while the listeners to SCORE_COLLECTED run
    // inside the loop.
    const platform::Ref<tarvex::SimilarDestrComponent> match = entity->get<tarvex::SimilarDestrComponent>();
    // With a queue of 10, 20, 30 the first match pays 10 a ball, the second 20, the third and
    // later ones 30. In a riot, four balls of the second match bring 4 * 20 * 2 = 160.
    const int points = matchesScoresQueue_[queueStep_] * modeX_;
    const std::vector<Entity*> balls = match->getBalls();
    const std::string name = "BUBBLE [" + std::to_string(queueStep_) + "] +";
    // The delay lets a ball's number wait until the pop wave gets to it. With no balls the loop
    // does not run, so back() is not called on an empty vector.
    for (const Entity* ball : balls) add(name, points, ball, PopWaveProcess::delayOf(ball, balls.back()));
    tell("TOTAL = ", total_);
    // A frog matches several colours with one shot: they all count as one step.
    if (!match->getSpecialBall() && queueStep_ + 1 < matchesScoresQueue_.size()) ++queueStep_;
}

// Shots count here only while the slingshot is in its fountain. Each pays one step more than the
// last: with an award of 100 they bring 100, 200, 300.
void ScoresObserverProcess::onFire(Entity* ball) {
    const auto* sling = gameOf(*this)->getProcess<SlingshotProcess>();
    if (!sling || !sling->fountain()) return;
    award("REST = ", awards_.fountain * (1 + fountainCounter_++) * modeX_, ball);
}

void ScoresObserverProcess::onFallen(Entity* ball) {
    const auto* vars = ball ? ball->get<tarvex::BubbleVarsComponent>() : nullptr;
    if (!vars) return;
    award("BUBBLE FALL = ",
          (vars->type == BubbleType::SIMPLE ? awards_.simpleBall : awards_.specialBall) * modeX_, ball);
}

// Foretells the points of the simple balls left and of the unspent ammo, at the present factor. It
// must follow the same sums as onFallen and onFire, or the forecast drifts from what is then paid.
int ScoresObserverProcess::stillToCome() const {
    const Game* game = gameOf(*this);
    int points = 0;
    game->getProcess<SimpleBubbleProcess>()->forEach([&](const Entity* ball, auto*) {
        // A ball that already jumps is left out, since its award comes with BUBBLE_JUMP and would
        // be counted twice.
        const auto* fall = ball->get<tarvex::BubbleInTheFall>();
        if (!fall || !fall->jumping) points += awards_.simpleBall;
    });
    // With an award of 100, one fountain shot already fired and 2 left, this adds 200 + 300.
    for (int shot = 1; shot <= game->ammo(); ++shot) points += awards_.fountain * (fountainCounter_ + shot);
    return points * modeX_;
}

void ViewScoreProcess::start() {
    const platform::Value& room = game()->config()["roomBox"];
    left_ = room.number("left");
    right_ = room.number("right");
    GraphicsLayer::ensure(*game()->painter(), GraphicsLayer::SCORES);
    game()->addListener(MechanicsEvents::SCORE_COLLECTED, {this, &ViewScoreProcess::onScore});
}

void ViewScoreProcess::onScore(Entity* record) {
    const auto* points = record->get<ScoreComponent>();
    const platform::Point place = record->get<TransformComponent>()->getPoint();
    // A record at the origin counts in the total but shows no number.
    if (place == platform::Point{0, 0}) return;
    // The delay becomes a negative age: a delay of 12 starts the number at -12, and it appears
    // when its time has counted up to 0.
    ScoreTextComponent* number = numberAt(place, -points->delay);
    if (!number) number = rise(place, -points->delay);
    number->score_ += points->score;
    ++number->awards_;
    // The whole number takes the font of the latest award, so its rim may change colour as awards
    // join.
    write(number, points->font);
}

// Compares with from_, where the number began, not with where it has risen to. If several fit, the
// last one visited is taken.
ScoreTextComponent* ViewScoreProcess::numberAt(platform::Point place, int time) {
    ScoreTextComponent* found = nullptr;
    forEach([&](Entity*, ScoreTextComponent* number) {
        if (std::abs(number->time - time) <= meanwhile && distance(number->from_, place) <= sameNumber)
            found = number;
    });
    return found;
}

ScoreTextComponent* ViewScoreProcess::rise(platform::Point place, int time) {
    Entity* entity = game()->spawn();
    auto* transform = game()->transformer()->mutate(entity);
    transform->setPoint(place);
    transform->setAngle(Random::between(-numberTilt, numberTilt));
    auto* number = entity->add<ScoreTextComponent>();
    number->figures_ = platform::make<tarvex::Text2D>();
    number->from_ = place;
    number->time = time;
    game()->painter()->dress(entity, platform::Ref<platform::DisplayObject>(number->figures_));
    game()->painter()->addChild(entity, nullptr, GraphicsLayer::SCORES.name);
    // Set before the first update, so that a delayed number is not seen too early.
    transform->visible = time >= 0;
    handle(number, entity);
    return number;
}

/// The more awards a number sums up, the larger it is written.
void ViewScoreProcess::write(ScoreTextComponent* number, std::string_view font) const {
    platform::TextFormat format;
    format.font = font;
    // One award gives 29, two 30.5, and from the ninth on the size stays at 40.
    format.size = number->size_ = std::min(largestSize, numberSize + sizePerAward * (number->awards_ - 1));
    format.color = 0xFFFFFF;
    number->figures_->setFormat(format);
    number->figures_->setText(std::to_string(number->score_));
    number->figures_->setAutoSize(platform::AutoSize::bothDirections);
    const platform::Point box = number->figures_->boxSize();
    // The pivot is the middle of the box, so scale and tilt work around the centre. It must be set
    // after the text, whose size decides the box.
    number->figures_->setPivot({box.x / 2, box.y / 2});
    // Half the width the box takes up at its greatest tilt: a box of 60 by 40 gives about 35. The
    // walls and the overlap test use it.
    number->reach_ = (box.x + box.y * std::sin(numberTilt)) / 2;
}

// Pushes older numbers up when this one comes too close beneath them. Numbers of the same age do
// not push each other, and the equal time also excludes the number itself.
void ViewScoreProcess::liftFormer(const ScoreTextComponent& number, platform::Point place) {
    constexpr double withTilt = 1.35, lift = 4;  // points a frame
    forEach([&](Entity* entity, const ScoreTextComponent* former) {
        auto* above = entity->get<TransformComponent>();
        const double aside = std::abs(above->x() - place.x), up = place.y - above->y();
        const double room = withTilt * (number.size_ + former->size_) / 2;
        if (former->time <= number.time || aside >= number.reach_ + former->reach_) return;
        // Two numbers of size 29 need about 39 points between them. At a distance of 20 the upper
        // one moves by 4, at 37 by the missing 2 or so, which spreads the push over several
        // frames.
        if (up >= 0 && up < room) above->setPoint({above->x(), above->y() - std::min(lift, room - up)});
    });
}

void ViewScoreProcess::updateComponent(Entity* entity, ScoreTextComponent* number) {
    auto* transform = entity->get<TransformComponent>();
    transform->visible = ++number->time >= 0;
    if (!transform->visible) return;
    const double part = static_cast<double>(number->time) / numberLife;
    // The return matters: past numberLife, part exceeds 1, and opacity and speed would turn
    // negative.
    if (number->time > numberLife) {
        entity->destroy();
        return;
    }
    // Numbers that fade slowly look like dirt on the balls: they stay opaque for half of their time.
    if (auto* views = entity->get<tarvex::ViewComponent>()) views->alpha = std::min(1.0, 2 - 2 * part);
    // A quarter turn back makes angle 0 point up, so a tilted number drifts to the side it leans
    // to. The speed falls from 2 points a frame to 0, about 100 points in a whole life.
    const double direction = transform->angle() - std::numbers::pi / 2, speed = 2 - 2 * part;
    const double size = sizeAt(number->time);
    transform->setScale(size, size);
    // A wall hides no part of the number.
    const double x = transform->x() + std::cos(direction) * speed;
    // The room must be at least twice reach_ wide, as std::clamp requires its lower bound not to
    // exceed the upper.
    transform->setPoint({std::clamp(x, left_ + number->reach_, right_ - number->reach_),
                         transform->y() + std::sin(direction) * speed});
    // Comes after the move, so that the former numbers give way to the new position.
    liftFormer(*number, transform->getPoint());
}

}  // namespace game
