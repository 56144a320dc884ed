/*
 * Turns fingers, scroll buttons and calls of focus() into positions of the land. All of them end
 * in moveTo(), which keeps the land within its edges and hides the storeys far from the stage. A
 * drag and a glide exclude each other: step() stops the glide while a finger holds the land, and
 * glideTo() clears the velocity, so that coasting does not pull against it.
 */
#include "game/views/moon/moon_camera.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/game_notifications.h"
#include "game/views/lobby/travel_buttons.h"
#include "game/views/map/map_camera.h"
#include "game/views/stage.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/stage_render_mediator.h"

namespace game {

using platform::Point;
using platform::TouchPhase;

namespace {

// In each step: the part of its way to the finger that the land goes, and what slows it when it coasts.
constexpr double catchUp = 0.1, friction = 1.02;
// At 10 points a step, divided by 1.02 each time, the land coasts for some 314 steps before it
// falls below this.
constexpr double slowestCoasting = 0.02;

}  // namespace

MoonControlMediator::MoonControlMediator(tarvex::Composition2D& land, std::vector<Storey> storeys)
    : land_(&land), storeys_(std::move(storeys)) {}

void MoonControlMediator::onRegister() {
    const auto onPack = [this] {
        const auto onStage = tarvex::Progress::get({this, &MoonControlMediator::start});
        view().get<tarvex::StageRenderMediator>()->makeSureReady(onStage);
    };
    platform::Facade::instance().addPackReadyCallback(
        {&platform::classOf<tarvex::StageRenderMediator>(), &platform::classOf<MoonProxy>()}, {this, onPack});
}

void MoonControlMediator::start() {
    land_->addEventListener(platform::Event::touched, {this, &MoonControlMediator::onTouch});
    addNotificationListener(GameNotifications::NAVIGATION, {this, &MoonControlMediator::onNavigation});
    everyFrame({this, &MoonControlMediator::step});
    // Sets the first position and hides distant storeys. With two storeys or more, y is raised
    // from 0 to OFFSET_BOT, the lower end.
    moveTo({});
}

void MoonControlMediator::focus(Point point, double seconds) { glideTo(stageMiddle - point, seconds); }

void MoonControlMediator::onTouch(const platform::Event& event) {
    const platform::Touch* const touch = event.touch(*land_);
    // Only the drag is dropped. The velocity of the last step stays, and step() coasts on with it.
    if (!touch || touch->phase == TouchPhase::ended) return drag_.reset();
    const Point finger = touch->location(*land_->parent());
    if (touch->phase == TouchPhase::began) drag_ = Drag{finger - land_->position(), finger};
    // A drag starts only with a touch that begins: once step() has dropped it, further moves of
    // the same finger do nothing.
    if (drag_) drag_->finger = finger;
}

void MoonControlMediator::onNavigation(const platform::Notification& navigation) {
    const std::string word = navigation.value().asText();
    const bool up = word == LobbyNavigation::SCROLL_MOON_UP;
    if (storeys_.empty() || (!up && word != LobbyNavigation::SCROLL_MOON_DOWN)) return;
    // At rest, the storey whose top is nearest to the stage's top: y 1500 gives 2. During a glide
    // the count goes on from the last aim, so two quick taps lead two storeys on.
    if (!isGliding()) aimedAt_ = static_cast<int>(land_->y() / EPISODE_HEIGHT + 0.5);
    aimedAt_ = std::clamp(aimedAt_ + (up ? 1 : -1), 0, static_cast<int>(storeys_.size()) - 1);
    glideTo({land_->x(), stageMiddle.y + EPISODE_HEIGHT * (aimedAt_ - 0.5)}, 1);
}

void MoonControlMediator::step() {
    if (!CommonProxy::userControlEnable()) drag_.reset();
    if (drag_) {
        stopGliding();
        // A tenth of the way that is left: from 100 points off it goes 10, then 9, then 8.1.
        velocity_ = (drag_->finger - drag_->grip - land_->position()) * catchUp;
        moveTo(land_->position() + velocity_);
    } else if (std::hypot(velocity_.x, velocity_.y) > slowestCoasting) {
        moveTo(land_->position() + velocity_);
        velocity_ = velocity_ / friction;
    }
}

void MoonControlMediator::glideTo(Point place, double seconds) {
    stopGliding();
    velocity_ = {};
    if (seconds <= 0) return moveTo(place);
    target_ = land_->position();
    // The tween moves only `target_`; the land follows through moveTo(), so edges and visibility
    // hold in each update.
    glide_ = platform::Tween::to(this, seconds, {{target_.x, place.x}, {target_.y, place.y}},
                                 platform::ease::quadInOut)
                 ->onUpdate({this, [this] { moveTo(target_); }});
}

void MoonControlMediator::stopGliding() {
    if (const auto glide = std::exchange(glide_, nullptr)) glide->kill();
}

void MoonControlMediator::moveTo(Point place) {
    const MapCamera sideways({EPISODE_WIDTH, EPISODE_HEIGHT}, screenAspect());
    const double highest =
        EPISODE_HEIGHT * (static_cast<double>(storeys_.size()) - 1) - OFFSET_BOT + OFFSET_TOP;
    // Three storeys allow 148 to 1890. A single one gives a highest of 2, below OFFSET_BOT; the
    // minimum comes last, so 2 wins, where std::clamp would be undefined with its bounds crossed.
    const double y = std::min(std::max(place.y, OFFSET_BOT), highest);
    land_->setPosition({sideways.moved(place, {}).x, y});

    double inFront = 0;  // the land's y at which this storey begins at the top of the stage
    for (const Storey& storey : storeys_) {
        // The second storey, with `inFront` at 944, is drawn while y lies between 0 and 2186.
        const bool near =
            y > inFront - EPISODE_HEIGHT && y < inFront + EPISODE_HEIGHT + OFFSET_TOP + OFFSET_BOT;
        for (const auto& picture : {storey.land, storey.clouds}) {
            if (picture) picture->setVisible(near);
        }
        inFront += EPISODE_HEIGHT;
    }
}

}  // namespace game
