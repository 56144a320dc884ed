#include "game/mechanics/riot.h"

#include "game/dataBase/quests/quest.h"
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
constexpr std::string_view great = "greatDropGoal", incredible = "incredibleDropGoal";

double drawSpeed() { return Random::between(0.001, 0.01); }

}  // namespace

// ---- The riot ----

void RiotOfColorsProcess::start() {
    Game* game = gameOf(*this);
    hitsGoal_ = game->config()["hotPot"].integer("hits");
    hitsInARow_ = 0;
    playing_ = false;
    lights_ = {{{&game->graphics()->child("floodlightLeft"), -drawSpeed()},
                {&game->graphics()->child("floodlightRight"), drawSpeed()}}};
    darkness_ = &game->graphics()->child("fonRiot");
    game->addListener(EngineEvents::HIT_TARGET, {this, &RiotOfColorsProcess::onHit});
    game->addListener(EngineEvents::MISSED, {this, &RiotOfColorsProcess::onMiss});
}

void RiotOfColorsProcess::end() {
    Audio::stop(Sounds::SOUND_INGAME_RIOTMODE);
    lights_ = {};
    darkness_ = nullptr;
}

void RiotOfColorsProcess::onHit() {
    if (++hitsInARow_ != hitsGoal_) return;
    playing_ = true;
    for (const Floodlight& light : lights_) light.view->setVisible(true);
    gameOf(*this)->dispatch(MechanicsEvents::START_RIOT_OF_COLORS);
    gameOf(*this)->dispatch(MechanicsEvents::SHOW_RIOT_OF_COLORS);
    Audio::play(Sounds::SOUND_INGAME_RIOTINCLUSION, false, tarvex::AudioGroup::SOUND);
    Quest::add("color_rampage", 1);
    EventDataInfo::add("rainbow", 1);
}

void RiotOfColorsProcess::onMiss() {
    hitsInARow_ = 0;
    playing_ = false;
    gameOf(*this)->dispatch(MechanicsEvents::FINISH_RIOT_OF_COLORS);
    Audio::stop(Sounds::SOUND_INGAME_RIOTMODE);
}

void RiotOfColorsProcess::updateBefore() {
    const double dark = darkness_->alpha();
    if (!playing_ && dark <= 0) return;
    darkness_->setAlpha(std::clamp(dark + (playing_ ? fadeStep : -fadeStep), 0.0, 1.0));
    for (Floodlight& light : lights_) {
        light.view->setAlpha(darkness_->alpha());
        light.view->setVisible(darkness_->alpha() > 0);
        light.view->setRotation(light.view->rotation() + light.speed);
        if (light.view->rotation() < -sweep) light.speed = drawSpeed();
        if (light.view->rotation() > sweep) light.speed = -drawSpeed();
    }
}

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
                                    Quest::add("takeoff_balls", balls);
                                    if (reaches(balls, greatGoal_, great))
                                        gameOf(*this)->dispatch(MechanicsEvents::SHOW_GREAT);
                                    if (reaches(balls, incredibleGoal_, incredible))
                                        gameOf(*this)->dispatch(MechanicsEvents::SHOW_INCREDIBLE);
                                }});
}

bool ExclamationProcess::reaches(int balls, int& goal, std::string_view key) const {
    if (balls < goal) return false;
    goal = drawGoal(key);
    return true;
}

int ExclamationProcess::drawGoal(std::string_view key) const {
    const platform::Value& range = gameOf(*this)->config()["exclamations"][key];
    const int least = range.integer("min"), most = range.integer("max");
    return most > least ? least + Random::below(most - least) : least;
}

}  // namespace game
