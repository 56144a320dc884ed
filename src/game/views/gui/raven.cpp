/*
 * Plays the raven's moods and decides when each is due. The settings and the level's appearance
 * may come in either order, and whichever is second starts the watching. From then on a shot may
 * bring a tip, which needs both the help pose and the bubble, while idles follow one another after
 * random pauses. A mood asked for before the settings have come is dropped, not kept for later.
 */
#include "game/views/gui/raven.h"

#include <algorithm>
#include <deque>

#include "game/dataBase/data_file.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/progress/world.h"
#include "game/mechanics/game_room.h"
#include "game/views/gui/raven_speech.h"
#include "game/views/mediators.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/texts.h"
#include "platform/core/clock.h"

namespace game {

using platform::Random;
using platform::Ref;
using platform::Timers;
using platform::Tween;
using platform::Value;
using tarvex::Composition2D;

// ---- His moods ----

/// Plays one mood at a time, and his idle at random intervals between them.
class AnimationEnemy final : public platform::Object {
public:
    // The shortest pause is at least 1 millisecond and the longest never less than the shortest,
    // so the random range is never empty: 3000 and 2000 in the settings give 3000 for both.
    AnimationEnemy(Composition2D& raven, const Value& config)
        : raven_(&raven),
          names_(config["animations"]),
          shortestPause_(std::max(1, config["intervalBetweenIdles"].integer("min"))),
          longestPause_(std::max(shortestPause_, config["intervalBetweenIdles"].integer("max"))) {
        raven.setInnerFPS(std::clamp(config.number("fps", 30), 1.0, 60.0));
    }

    void playIdles() { playWhenFree("idle"); }
    void playAnimationSorrow() { playWhenFree("sorrow"); }
    void playAnimationHappy() {
        // Only a happy clip that has really started may loop; otherwise current_ could be another
        // mood, or null.
        if (playForGood("happy")) current_->setLoop(true);
    }
    void playAnimationBlock() { playForGood("block"); }
    /// He holds the pose until his next idle. False when he is past talking.
    bool playAnimationHelp() { return playAtOnce("help", {this, &AnimationEnemy::onHelped}); }

private:
    // A mood that is playing is never cut off here: the new one waits in the queue, unless a final
    // mood has been set.
    void playWhenFree(const char* mood) {
        if (current_ && current_->playing()) {
            if (!final_) queue_.push_back(mood);
        } else {
            start(mood, {this, &AnimationEnemy::onComplete});
        }
    }

    bool playAtOnce(const char* mood, const platform::Callback<>& then = {}) {
        queue_.clear();
        return start(mood, then);
    }

    bool playForGood(const char* mood) {
        const bool started = playAtOnce(mood);
        // This comes after the start, because start refuses everything once it is set. It is set
        // even if the mood has no label, and then no other mood begins either.
        final_ = true;
        return started;
    }

    bool start(const char* mood, const platform::Callback<>& then) {
        const std::string name = names_.text(mood);
        // Refusing comes before anything is touched, so whatever is playing goes on.
        if (final_ || !raven_->hasLabel(name)) return false;
        // Ends the wait for the next idle, which would otherwise break into this mood's time.
        Tween::killAllOf(this);
        if (current_) current_->stop();
        raven_->gotoLabel(name);
        current_ = &raven_->child<Composition2D>(name);
        replay(*current_, then);
        return true;
    }

    // With nothing queued he keeps the pose, and the end of the tooltip's time calls the next
    // idle. A sorrow that was asked for meanwhile goes first.
    void onHelped() {
        if (!queue_.empty()) onComplete();
    }

    void onComplete() {
        // Marks him as free, so that playWhenFree below starts the next mood and does not queue it
        // again.
        current_ = nullptr;
        if (queue_.empty()) {
            // No timer: he must stand still with all else when the screen dozes.
            const int pause = shortestPause_ + Random::below(longestPause_ - shortestPause_ + 1);
            // Limits of 3000 and 5000 give a wait of 3 to 5 seconds, both ends included.
            Tween::wait(this, pause / 1000.0)->onComplete({this, &AnimationEnemy::playIdles});
        } else {
            const char* next = queue_.front();
            queue_.pop_front();
            playWhenFree(next);
        }
    }

    Ref<Composition2D> raven_;
    // It may still point to a clip that has ended, as after the help pose, so playing() has to be
    // asked as well.
    Ref<Composition2D> current_;
    const Value names_;
    const int shortestPause_;
    const int longestPause_;
    // Only string literals go in, so the bare pointers stay valid.
    std::deque<const char*> queue_;
    bool final_ = false;
};

// ---- When he does what ----

EnemyController::EnemyController(Composition2D& raven, Composition2D& speech)
    : raven_(&raven), tooltip_(platform::make<TooltipEnemy>(speech)) {
    requestDataFile("animations", {this, &EnemyController::onConfig});
}

EnemyController::~EnemyController() = default;

void EnemyController::dispose() {
    // There are no moods yet if the level is left before the settings arrive.
    if (animation_) animation_->dispose();
    tooltip_->dispose();
    Object::dispose();
}

void EnemyController::onConfig(const tarvex::Result& file) {
    constexpr int bonusTip = 5;
    const Value config = dataOfFile(file);
    for (const Value& tip : config["idlesTooltips"].items()) {
        tips_.push_back({.leftShots = tip["conditions"].integer("leftShots"),
                         .accessLevel = tip["conditions"].integer("accessLevel"),
                         .forBonusLevels = tip.integer("id") == bonusTip,
                         .key = tip.text("tooltipKey"),
                         .milliseconds = std::max(0.0, tip.number("delayShow"))});
    }
    firstIdleDelay_ = config["delayStartIdle"].number("time");
    animation_ = platform::make<AnimationEnemy>(*raven_, config);
    if (levelShown_) startWatching();
}

void EnemyController::onEnemyReady() {
    levelShown_ = true;
    if (animation_) startWatching();
}

void EnemyController::startWatching() {
    mediator<GameRoomMediator>()->game()->addListener(tarvex::EngineEvents::FIRE,
                                                      {this, &EnemyController::onShot});
    firstIdle_ = Timers::after(firstIdleDelay_, {animation_.get(), &AnimationEnemy::playIdles});
}

void EnemyController::onShot() {
    const int shots = mediator<GameRoomMediator>()->game()->ammo();
    const int reached = reachedLevelOrder();
    const bool bonus = proxy<CurrentLevelProxy>().isBonus();
    std::vector<const Tip*> fitting;
    for (const Tip& tip : tips_) {
        // A tip with leftShots 10 and accessLevel 20 fits only when exactly 10 shots are left and
        // level 20 has been reached.
        if ((tip.leftShots == -1 || tip.leftShots == shots) && tip.accessLevel <= reached &&
            (bonus || !tip.forBonusLevels))
            fitting.push_back(&tip);
    }
    // The pose is asked for last because asking already starts it. If he refuses, no words appear
    // either.
    if (!tipsEnabled_ || fitting.empty() || !animation_->playAnimationHelp()) return;

    const Tip& tip = *fitting[static_cast<std::size_t>(Random::below(static_cast<int>(fitting.size())))];
    // The tooltip's end will start the idles now; the first one, still waiting, would come on top
    // of it.
    Timers::cancel(std::exchange(firstIdle_, 0));
    tooltip_->show(localized(tip.key), tip.milliseconds, {animation_.get(), &AnimationEnemy::playIdles});
}

void EnemyController::playSorrow() {
    if (animation_) animation_->playAnimationSorrow();
}

void EnemyController::playHappy() {
    if (animation_) animation_->playAnimationHappy();
}

void EnemyController::blockState() {
    if (animation_) animation_->playAnimationBlock();
}

}  // namespace game
