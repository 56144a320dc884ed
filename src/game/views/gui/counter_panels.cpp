/*
 * Shows the level's counters on the bar and keeps them current through change listeners. Both
 * panels get their counters in follow(), which stores them before it draws, because the drawing
 * methods read them without a check. A new score redraws the number, the groove and the stars
 * together, while shots and goal progress have listeners of their own. The star tooltip is placed
 * by onTouch() and then moved frame by frame by glideToStar().
 */
#include "game/views/gui/counter_panels.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "game/mechanics/counters.h"
#include "game/sounds/sounds.h"
#include "game/views/stage.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/texts.h"
#include "game/views/widgets/tooltip.h"
#include "tarvex/bbshot/level_definition.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::Tween;
using tarvex::Composition2D;
using tarvex::LevelMode;
using tarvex::Text2D;

namespace {

std::array<int, 3> starScores(const GameRoomProxy& level) {
    return {level.bronzeScoreGoal, level.silverScoreGoal, level.goldScoreGoal};
}

double middleOf(const platform::Rect& area) { return area.x + area.width / 2; }

}  // namespace

// ---- Score, stars and shots ----

ScorePanel::ScorePanel(Composition2D& layout, platform::Container& hints)
    : layout_(&layout), tooltip_(platform::make<Tooltip>(&hints)) {
    // The areas are numbered from 0 without a gap, and the first missing number ends the search.
    // Their index is also the index into starScores(): 0 bronze, 1 silver, 2 gold.
    while (auto* area = layout.getExemplarByName("primitiveForStar_" + std::to_string(starAreas_.size()))) {
        area->setTouchable(true);
        starAreas_.emplace_back(area);
    }
    tooltip_->setSide(Tooltip::TOP);
    layout.addEventListener(platform::Event::touched, {this, &ScorePanel::onTouch});
    everyFrame({this, &ScorePanel::glideToStar});
}

ScorePanel::~ScorePanel() = default;

void ScorePanel::dispose() {
    tooltip_->dispose();
    Object::dispose();
}

void ScorePanel::follow(GameRoomProxy& counters) {
    counters_ = &counters;
    counters.score().addChangeListener({this, &ScorePanel::showScore});
    counters.ballsInCannon().addChangeListener({this, &ScorePanel::showShots});
    showScore();
    showShots();
}

void ScorePanel::showScore() {
    layout_->child<Text2D>("scoreTxt").setText(groupedNumber(std::max(0, counters_->score().current())));
    fillGroove();
    showStars();
}

void ScorePanel::showStars() {
    constexpr std::array sounds{Sounds::SOUND_INGAME_APPBRONZE, Sounds::SOUND_INGAME_APPSILVER,
                                Sounds::SOUND_INGAME_APPGOLD};
    auto& row = layout_->child<Composition2D>("cmpStars");
    // The row's frame is the record of how many stars were shown, so it has to be read before
    // goTo() changes it.
    const int before = row.currentFrame(), stars = counters_->stars();
    row.goTo(stars);
    if (stars <= before) return;
    // If the score leaps from one star to three, stars 2 and 3 both replay, but only the gold
    // sound is heard.
    for (int number = before + 1; number <= stars; ++number) {
        replay(row.child<Composition2D>("star" + std::to_string(number)));
    }
    playSound(sounds.at(static_cast<std::size_t>(stars) - 1));
}

/// Each star has its place in the groove, however far apart the points for them are.
void ScorePanel::fillGroove() {
    constexpr double seconds = 0.3, narrowest = 24;
    // The width grows piecewise between the marks. With goals of 100, 200 and 400, a score of 150
    // fills the first stretch (32) and half of the second (0.5 * 62 = 31), which makes 63. A score
    // of 450 gives 156 plus half of the last 32, which is 172; from 500 on it stays at 188.
    const auto [bronze, silver, gold] = starScores(*counters_);
    const struct {
        double points, width;
    } marks[]{{0, 0}, {1.0 * bronze, 32}, {1.0 * silver, 94}, {1.0 * gold, 156}, {1.25 * gold, 188}};
    const int score = counters_->score().current();
    double width = 0;
    for (std::size_t i = 1; i < std::size(marks); ++i) {
        const double stretch = marks[i].points - marks[i - 1].points;
        // Two equal goals leave a stretch of zero points. It counts as filled, which avoids a
        // division by zero.
        const double part = stretch > 0 ? std::clamp((score - marks[i - 1].points) / stretch, 0.0, 1.0) : 1;
        width += part * (marks[i].width - marks[i - 1].width);
    }
    auto& fill = layout_->child("scoreFill");
    fill.setVisible(score > 0);
    // Without this an older tween would go on pulling the width towards the previous score.
    Tween::killAllOf(&fill);
    // The target width is never below 24, even for a tiny score; at zero or less the fill is
    // hidden instead.
    Tween::to(&fill, seconds, {{"width", std::max(narrowest, width)}});
}

void ScorePanel::showShots() {
    layout_->child<Text2D>("shotsTxt")
        .setText(std::to_string(std::max(0, counters_->ballsInCannon().current())));
}

void ScorePanel::onTouch(const platform::Event& event) {
    const platform::Touch* const touch = event.touch(*layout_);
    if (touch && finger_.isSway(*touch)) return;
    const auto pressed = std::ranges::find_if(
        starAreas_, [&](const auto& area) { return event.touch(*area, platform::TouchPhase::began); });
    // Before follow() there are no points to tell, so a press on a star shows nothing.
    const bool asked = pressed != starAreas_.end() && counters_;
    if (asked) {
        askedStar_ = (*pressed)->bounds();
        const auto star = static_cast<std::size_t>(pressed - starAreas_.begin());
        tooltip_->setText(localized("hud_star_points", {starScores(*counters_).at(star)}));
        tooltip_->y = askedStar_.bottom();
    }
    tooltip_->setVisible(asked);
}

void ScorePanel::glideToStar() {
    constexpr double easing = 0.1, reach = 1000;
    if (!tooltip_->visible()) return;
    // Each frame covers a tenth of the way that is left. From 100 away, x moves by 10, and the
    // offset becomes 0.5 + 90 / 1000 = 0.59; it returns to 0.5 as the tooltip arrives.
    tooltip_->x += (middleOf(askedStar_) - tooltip_->x) * easing;
    tooltip_->offset = 0.5 + (middleOf(askedStar_) - tooltip_->x) / reach;
    tooltip_->refresh();
}

// ---- The goal ----

void GoalsPanel::follow(GameRoomProxy& counters) {
    constexpr std::pair<std::string_view, std::string_view> labels[]{{LevelMode::CLASSIC, "clearTop"},
                                                                     {LevelMode::WHEEL, "key"},
                                                                     {LevelMode::SAVE, "chicks"},
                                                                     {LevelMode::HIT, "boss"}};
    for (const auto& [mode, label] : labels) {
        if (mode == counters.mode) panel_->gotoLabel(label);
    }
    // The icon clip has its frames in the same order as the panel, so the panel must have been
    // turned to its label first.
    panel_->child<Composition2D>("icon").goTo(panel_->currentFrame());
    counters_ = &counters;
    counters.goalProgress().addChangeListener({this, &GoalsPanel::showProgress});
    showProgress();
}

platform::Point GoalsPanel::iconGlobalPosition() const { return panel_->child("icon").localToGlobal({0, 0}); }

void GoalsPanel::showProgress() {
    const int goal = counters_->goal;
    // Progress beyond the goal is cut off: 9 of 7 reads as 7 of 7, and a negative value as 0.
    const int reached = std::max(0, std::min(counters_->goalProgress().current(), goal));
    panel_->child<Text2D>("txtGoalProgress").setText(fractionText(reached, goal));
    // shown_ starts at -1, which reached can never be, so the first showing flashes too.
    if (std::exchange(shown_, reached) != reached) flash();
}

void GoalsPanel::flash() {
    constexpr double seconds = 10.0 / 60, brightest = 0.25;
    const auto light = platform::make<platform::ColorMatrixFilter>();
    panel_->setFilter(light);
    flashTime_ = -1;
    const auto shine = [this, its = light.get()] {
        // The filter is reset on each update, so that the brightness is set anew instead of adding
        // up. It is 0 at time -1, 0.25 at 0, 0.125 at 0.5 and 0 again at 1.
        its->reset();
        its->adjustBrightness((1 - std::abs(flashTime_)) * brightest);
    };
    // A flash that is still running has to go first, or its end would take the new filter off too
    // early.
    Tween::killAllOf(this);
    Tween::to(this, seconds, {platform::Goal(flashTime_, 1)}, platform::ease::linear)
        ->onUpdate({light.get(), shine})
        ->onComplete({this, [this] { panel_->setFilter(nullptr); }});
}

}  // namespace game
