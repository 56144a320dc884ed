#include "game/mechanics/scoring.h"

#include <cmath>
#include <numbers>

#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/painter.h"
#include "game/mechanics/slingshot.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Random;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::ListenerPriority;
using tarvex::TransformComponent;

namespace {

constexpr int numberLife = 100;
constexpr double numberTilt = std::numbers::pi / 12;
constexpr double numberSize = 26;
/// Light ones only: the figures have a dark rim, and between the two they stand out from any ground.
constexpr platform::Rgb numberColors[]{0xFFF4DA, 0xFFE14D, 0xFFB65C, 0xFFA8D4, 0xC4F56E, 0x8FE3FF, 0xDDB8FF};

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
    if (matchesScoresQueue_.empty()) matchesScoresQueue_.push_back(0);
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
           {this, [this](Entity* group) { award(awards_.chicks * modeX_, group); }}, ListenerPriority::FIRST);
    listen(MechanicsEvents::KEY_UNLOCKED, {this, [this] { award(awards_.key * modeX_, nullptr); }});
    listen(MechanicsEvents::BOSS_BUBBLE_DESTROYED,
           {this, [this](Entity* boss) { award(awards_.boss * modeX_, boss); }});
    listen(MechanicsEvents::START_RIOT_OF_COLORS, {this, [this] { modeX_ = 2; }});
    listen(MechanicsEvents::FINISH_RIOT_OF_COLORS, {this, [this] { modeX_ = 1; }});
    listen(MechanicsEvents::REVOKE_FAIL, {this, [this] { modeX_ = 1; }});
    listen(EngineEvents::FIRE, {this, &ScoresObserverProcess::onFire});
    listen(EngineEvents::BUBBLE_JUMP, {this, &ScoresObserverProcess::onFallen});
}

void ScoresObserverProcess::award(int points, const Entity* place, int delay) {
    total_ += points;
    const tarvex::Weak<Entity> record(gameOf(*this)->spawn());
    record->add<ScoreComponent>(points, total_, delay);
    const auto* transform = place ? place->get<TransformComponent>() : nullptr;
    record->add(transform ? transform->clone() : platform::make<TransformComponent>());
    tell("+", points, ", TOTAL = ", total_);
    gameOf(*this)->dispatch(MechanicsEvents::SCORE_COLLECTED, record.get());
    if (record) record->destroy();
}

void ScoresObserverProcess::onMatch(Entity* entity) {
    const platform::Ref<tarvex::SimilarDestrComponent> match = entity->get<tarvex::SimilarDestrComponent>();
    const int points = matchesScoresQueue_[queueStep_] * modeX_;
    const std::vector<Entity*> balls = match->getBalls();
    for (const Entity* ball : balls) award(points, ball, PopWaveProcess::delayOf(ball, balls.back()));
    // A frog matches several colours with one shot: they all count as one step.
    if (!match->getSpecialBall() && queueStep_ + 1 < matchesScoresQueue_.size()) ++queueStep_;
}

void ScoresObserverProcess::onFire(Entity* ball) {
    const auto* sling = gameOf(*this)->getProcess<SlingshotProcess>();
    if (!sling || !sling->fountain()) return;
    award(awards_.fountain * (1 + fountainCounter_++) * modeX_, ball);
}

void ScoresObserverProcess::onFallen(Entity* ball) {
    const auto* vars = ball ? ball->get<tarvex::BubbleVarsComponent>() : nullptr;
    if (!vars) return;
    award((vars->type == BubbleType::SIMPLE ? awards_.simpleBall : awards_.specialBall) * modeX_, ball);
}

void ViewScoreProcess::start() {
    GraphicsLayer::ensure(*game()->painter(), GraphicsLayer::SCORES);
    game()->addListener(MechanicsEvents::SCORE_COLLECTED, {this, &ViewScoreProcess::onScore});
}

void ViewScoreProcess::onScore(Entity* record) {
    const auto* place = record->get<TransformComponent>();
    if (place->getPoint() == platform::Point{0, 0}) return;
    const std::string digits = std::to_string(record->get<ScoreComponent>()->score);
    const auto text = platform::make<tarvex::Text2D>(digits, 1, 1);
    platform::TextFormat format;
    format.font = "Minnie_30";
    format.size = numberSize;
    format.color = numberColors[Random::below(std::size(numberColors))];
    text->setFormat(format);
    text->setAutoSize(platform::AutoSize::bothDirections);

    Entity* entity = game()->spawn();
    auto* transform = game()->transformer()->mutate(entity);
    transform->setPoint(place->getPoint());
    transform->setAngle(Random::between(-numberTilt, numberTilt));
    game()->painter()->dress(entity, platform::Ref<platform::DisplayObject>(text));
    game()->painter()->addChild(entity, nullptr, GraphicsLayer::SCORES.name);
    auto* number = entity->add<ScoreTextComponent>();
    number->time = -record->get<ScoreComponent>()->delay;
    transform->visible = number->time >= 0;
    handle(number, entity);
}

void ViewScoreProcess::updateComponent(Entity* entity, ScoreTextComponent* number) {
    auto* transform = entity->get<TransformComponent>();
    transform->visible = ++number->time >= 0;
    if (!transform->visible) return;
    const double part = static_cast<double>(number->time) / numberLife;
    if (number->time > numberLife) {
        entity->destroy();
        return;
    }
    if (auto* views = entity->get<tarvex::ViewComponent>()) views->alpha = 1 - part;
    const double direction = transform->angle() - std::numbers::pi / 2, speed = 2 - 2 * part;
    transform->setPoint(
        {transform->x() + std::cos(direction) * speed, transform->y() + std::sin(direction) * speed});
}

}  // namespace game
