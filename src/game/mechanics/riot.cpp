/*
 * Runs the riot of colours, the cheers for large groups and the feast after a win. HIT_TARGET and
 * MISSED drive a counter of hits, whose state decides how dark the riot's Floodlights are to get;
 * the feast asks its own Floodlights for a fixed darkness. The lights move a little in each
 * updateBefore, between connect in start and disconnect in end. The cheers compare the balls of a
 * match or a loose group with goals drawn from the config, and answer with events.
 */
#include "game/mechanics/riot.h"

#include <algorithm>

#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/quests/quest.h"
#include "game/mechanics/effects.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"
#include "tarvex/framework/audio/audio.h"

namespace game {

using platform::Random;
using tarvex::Audio;
using tarvex::EngineEvents;
using tarvex::Entity;

namespace {

constexpr double fadeStep = 0.02;  // a frame
constexpr double sweep = 0.5;      // radians to either side
constexpr double evening = 0.7;    // how dark the feast after a win is
constexpr std::string_view great = "greatDropGoal", incredible = "incredibleDropGoal";

// The result is positive; callers add the sign for the direction.
double drawSpeed() { return Random::between(0.001, 0.01); }

}  // namespace

// ---- The lights ----

void Floodlights::connect(tarvex::Composition2D& room) {
    // The fans set out in opposite directions, each at its own speed, so they do not sweep in
    // step.
    fans_ = {{{&room.child("floodlightLeft"), -drawSpeed()}, {&room.child("floodlightRight"), drawSpeed()}}};
    darkness_ = &room.child("fonRiot");
}

// Needs connect first, as the views are used without a check.
void Floodlights::update(double night) {
    const double dark = darkness_->alpha();
    // In full daylight there is nothing to fade or turn, so the frame costs nothing.
    if (dark == night && dark == 0) return;
    // From 0 to 1 takes 50 frames. The last step is cut to what remains, so a fade to day ends at
    // exactly 0, which hides the fans and lets the test above succeed.
    darkness_->setAlpha(dark + std::clamp(night - dark, -fadeStep, fadeStep));
    for (Fan& fan : fans_) {
        fan.view->setAlpha(darkness_->alpha());
        fan.view->setVisible(darkness_->alpha() > 0);
        fan.view->setRotation(fan.view->rotation() + fan.speed);
        // A fan past its limit gets a new speed that points back inwards. It may be drawn again
        // for several frames until the fan is inside, but its direction stays the same.
        if (fan.view->rotation() < -sweep) fan.speed = drawSpeed();
        if (fan.view->rotation() > sweep) fan.speed = -drawSpeed();
    }
}

// ---- The riot ----

void RiotOfColorsProcess::start() {
    Game* game = gameOf(*this);
    hitsGoal_ = game->config()["hotPot"].integer("hits");
    hitsInARow_ = 0;
    playing_ = false;
    lights_.connect(*game->graphics());
    game->addListener(EngineEvents::HIT_TARGET, {this, &RiotOfColorsProcess::onHit});
    game->addListener(EngineEvents::MISSED, {this, &RiotOfColorsProcess::onMiss});
}

void RiotOfColorsProcess::end() {
    Audio::stop(Sounds::SOUND_INGAME_RIOTMODE);
    lights_.disconnect();
}

void RiotOfColorsProcess::onHit() {
    // Equality makes the riot start once in a row of hits: with a goal of 5 the fifth hit starts
    // it, and the sixth, counted as 6, does not start it again. A miss sets the count back.
    if (++hitsInARow_ != hitsGoal_) return;
    playing_ = true;
    gameOf(*this)->dispatch(MechanicsEvents::START_RIOT_OF_COLORS);
    gameOf(*this)->dispatch(MechanicsEvents::SHOW_RIOT_OF_COLORS);
    playSound(Sounds::SOUND_INGAME_RIOTINCLUSION);
    Quest::add(QuestTaskAlias::COLOR_RAMPAGE, 1);
    EventDataInfo::add(EventsDataAliases::TYPE_RAINBOW, 1);
}

// Runs at every miss, with or without a riot, so listeners to FINISH_RIOT_OF_COLORS must bear
// hearing it without a start.
void RiotOfColorsProcess::onMiss() {
    hitsInARow_ = 0;
    playing_ = false;
    gameOf(*this)->dispatch(MechanicsEvents::FINISH_RIOT_OF_COLORS);
    Audio::stop(Sounds::SOUND_INGAME_RIOTMODE);
}

void RiotOfColorsProcess::updateBefore() { lights_.update(playing_ ? 1 : 0); }

// ---- Cheers ----

void ExclamationProcess::start() {
    greatGoal_ = drawGoal(great);
    incredibleGoal_ = drawGoal(incredible);
    gameOf(*this)->addListener(EngineEvents::HIT_TARGET,
                               {this, [this](Entity* match) {
                                    const int balls = match->get<tarvex::SimilarDestrComponent>()->count();
                                    reaches(balls, greatGoal_, great);
                                    if (reaches(balls, incredibleGoal_, incredible))
                                        gameOf(*this)->dispatch(MechanicsEvents::SHOW_INCREDIBLE);
                                }});
    gameOf(*this)->addListener(EngineEvents::UNCONNECTED_GROUP,
                               {this, [this](Entity* group) {
                                    const int balls =
                                        group->get<tarvex::UnconnectedGroupComponent>()->count();
                                    Quest::add(QuestTaskAlias::TAKEOFF_BALLS, balls);
                                    // The two goals are tested apart, so one large group can bring
                                    // both cheers: 15 balls against goals of 8 and 12 dispatch
                                    // SHOW_GREAT and then SHOW_INCREDIBLE.
                                    if (reaches(balls, greatGoal_, great))
                                        gameOf(*this)->dispatch(MechanicsEvents::SHOW_GREAT);
                                    if (reaches(balls, incredibleGoal_, incredible))
                                        gameOf(*this)->dispatch(MechanicsEvents::SHOW_INCREDIBLE);
                                }});
}

// The goal is the caller's own field, passed by reference. It changes only when reached, so
// smaller groups meet the same goal until then.
bool ExclamationProcess::reaches(int balls, int& goal, std::string_view key) const {
    if (balls < goal) return false;
    goal = drawGoal(key);
    return true;
}

int ExclamationProcess::drawGoal(std::string_view key) const {
    const platform::Value& range = gameOf(*this)->config()["exclamations"][key];
    const int least = range.integer("min"), most = range.integer("max");
    // When max is not above min, the result is min, and Random is not asked for a number below
    // zero or less.
    return most > least ? least + Random::below(most - least) : least;
}

// ---- The win ----

void LevelWinEffectProcess::start() {
    Game* game = gameOf(*this);
    lights_.connect(*game->graphics());
    const double middle = game->getProcess<tarvex::WallsProcess>()->roomWidth() / 2;
    confetti_ = game->getProcess<ParticlesProcess>()->startParticle(GraphicsLinks::CONFETTI, middle, 0);
}

void LevelWinEffectProcess::end() {
    lights_.disconnect();
    // The reference is weak, as the confetti may be gone before the level ends.
    if (confetti_) confetti_->destroy();
}

void LevelWinEffectProcess::updateBefore() { lights_.update(evening); }

}  // namespace game
