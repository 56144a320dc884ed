/*
 * Gives ball types their common tools: measuring and playing clips, finding a free cell, dressing
 * balls, turning one into another, and passing sounds, quest counts and effects on to the game.
 * The functions that take a clip or a view accept null, so the rules run the same without
 * pictures. The methods keep no state and reach the painter, the grid and the listeners through
 * game(). A changed ball goes out again through offer(), so that ball types can take it or let go
 * of it.
 */
#include "game/mechanics/balls/base_bubble_process.h"

#include <algorithm>
#include <cmath>

#include "game/dataBase/quests/quest.h"
#include "game/mechanics/room_sounds.h"
#include "game/sounds/sounds.h"
#include "tarvex/framework/audio/audio.h"

namespace game {

using tarvex::Composition2D;
using tarvex::Entity;

void playOnce(tarvex::IClip* clip, double fps) {
    if (!clip) return;
    if (fps > 0) clip->setFps(fps);
    clip->setLoop(false);
    clip->setCurrentFrame(0);
    clip->play();
}

void showLabel(Composition2D* view, std::string_view label) {
    if (view && view->hasLabel(label)) view->gotoLabel(label);
}

int framesOf(const Composition2D* clip, int otherwise, std::string_view label) {
    if (!clip || clip->totalFrames() < 2) return otherwise;
    int frame = clip->totalFrames() - 1;
    if (!label.empty()) {
        const auto* blueprint = dynamic_cast<const tarvex::CompositionDefinition*>(clip->definition().get());
        const int place = blueprint ? blueprint->findLabel(label) : -1;
        if (place < 0) return otherwise;
        frame = blueprint->labels()[static_cast<std::size_t>(place)].frontFrame;
    }
    // Converts the clip's own frames into game frames at 60 a second, rounded up: a clip of 31
    // frames at 30 fps ends on frame 30 and takes 30 * 60 / 30 = 60.
    return static_cast<int>(std::ceil(frame * 60 / clip->fps()));
}

double drawn(const platform::Value& range) {
    return platform::Random::between(range.at(0).asNumber(), range.at(1).asNumber());
}

std::optional<tarvex::GridCell> BaseBubbleProcess::freeCellInSight(const tarvex::GridComponent& grid) const {
    // Each ball offers its first free side; all balls that have one are drawn alike.
    std::vector<tarvex::GridCell> cells;
    const int top = std::max(0, grid.linesCount() - game()->gridProcess()->visibleLines());
    grid.forEachItem([&](const tarvex::GridItemComponent* item) {
        if (item->line() < top) return;
        for (int side = tarvex::Neighbors::FIRST; side <= tarvex::Neighbors::LAST; ++side) {
            const tarvex::GridCell cell = item->getNeighborCellPosition(side);
            if (cell.line < 1 || !grid.isValidPosition(cell.line, cell.order) ||
                grid.existItem(cell.line, cell.order)) {
                continue;
            }
            // Two balls may offer the same cell; it is then in the list twice and is drawn more
            // often.
            cells.push_back(cell);
            return;
        }
    });
    if (cells.empty()) return {};
    return cells[static_cast<std::size_t>(platform::Random::below(static_cast<int>(cells.size())))];
}

void BaseBubbleProcess::follow(Entity* bubble, std::string_view link, bool on) {
    auto* views = bubble->get<tarvex::ViewComponent>();
    if (auto* worn = views ? views->find(link) : nullptr) worn->insideAuto = on;
}

void BaseBubbleProcess::wear(Entity* bubble, std::string_view link,
                             const tarvex::BasePainter::OnReady& onReady, int insideIndex) const {
    painter()->dress(bubble, link, onReady, insideIndex);
    // A ball that is in the charger is dressed but not added to the display here.
    if (!bubble->has<tarvex::InChargerComponent>()) painter()->addChild(bubble);
}

void BaseBubbleProcess::offer(Entity* bubble) const {
    game()->dispatch(tarvex::EngineEvents::ON_BUBBLE_GENERATION, bubble);
}

// The vars must be rewritten before offer(), because checkType() reads the type from them to
// decide who keeps the ball.
void BaseBubbleProcess::turnInto(Entity* bubble, int type, int color) const {
    auto* vars = bubble->get<tarvex::BubbleVarsComponent>();
    vars->type = type;
    vars->color = color;
    vars->modifiers.clear();
    vars->attributes = {};
    offer(bubble);
}

void BaseBubbleProcess::checkAnchors(const tarvex::GridComponent* grid) const {
    if (grid && grid->owner()) game()->dispatch(tarvex::EngineEvents::CHECK_ANCHOR_CONNECTION, grid->owner());
}

void BaseBubbleProcess::count(std::string_view quest) const {
    if (!game()->isResetProcessing()) Quest::add(quest, 1);
}

void BaseBubbleProcess::play(std::string_view sound) const { playSound(sound); }

void BaseBubbleProcess::playAlone(std::string_view sound, std::string_view group) const {
    // Without a group the sound's own name is used, so different sounds do not silence one
    // another.
    const std::string_view own = group.empty() ? sound : group;
    if (auto* audio = game()->audio())
        audio->play(sound, std::string(tarvex::AudioGroup::SOUND) + "." + std::string(own));
}

Entity* BaseBubbleProcess::burst(const Entity* bubble, std::string_view link, int fps) const {
    const platform::Point place = bubble->get<tarvex::TransformComponent>()->getPoint();
    return game()->getProcess<OneTimeAnimationProcess>()->add(link, place.x, place.y, fps);
}

}  // namespace game
