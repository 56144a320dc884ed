/*
 * Shows the aim line as a row of leaves that travel along it in the colour of the cannon's ball.
 * start reads the config and gives each cannon its line, so it has to come before the updates.
 * From then on updateBefore picks the colour, and updateComponent adds leaves where the line has
 * outgrown them, moves them by one shared offset and dresses those whose colour is out of date.
 */
#include "game/mechanics/aim_line.h"

#include <algorithm>
#include <cmath>

#include "game/mechanics/graphics_links.h"
#include "game/mechanics/slingshot.h"

namespace game {

using tarvex::AimComponent;
using tarvex::Entity;
using tarvex::TransformComponent;

namespace {

std::string_view leafOf(std::string_view color) {
    struct Row {
        std::string_view color, link;
    };
    constexpr Row rows[]{
        {"blue", GraphicsLinks::TRAVELER_BLUE},     {"green", GraphicsLinks::TRAVELER_GREEN},
        {"orange", GraphicsLinks::TRAVELER_ORANGE}, {"red", GraphicsLinks::TRAVELER_RED},
        {"violet", GraphicsLinks::TRAVELER_VIOLET}, {"pink", GraphicsLinks::TRAVELER_PINK},
    };
    const auto* row = std::ranges::find(rows, color, &Row::color);
    // An unknown colour, or none yet, gets the neutral leaf.
    return row == std::end(rows) ? GraphicsLinks::TRAVELER_NEUTRAL : row->link;
}

}  // namespace

void TravelersProcess::start() {
    const platform::Value& config = game()->config()["aimLine"];
    speed_ = config["travelers"].number("speed");
    distance_ = config["travelers"].number("distance", 30);
    maxLength_ = config.number("maxLength", std::numeric_limits<double>::max());
    ballRadius_ = game()->config()["bubble"].number("radius");
    offset_ = 0;
    game()->addListener(MechanicsEvents::DROP_ALL_BUBBLES, {this, [this] { pause(); }});
    game()->getProcess<tarvex::AimProcess>()->forEach([this](Entity* cannon, AimComponent* aim) {
        const auto* sling = cannon->get<SlingshotComponent>();
        aim->setStart(sling->sourceX(), sling->sourceY());
        auto* line = cannon->add<TravelersLineComponent>();
        line->aim = aim;
        aim->maxLength = maxLength_;
        handle(line, cannon);
    });
}

// Reaches the lines that exist already. A later start reads the config again and overwrites this
// length.
void TravelersProcess::setMaxLength(double length) {
    maxLength_ = length;
    forEach([length](Entity*, TravelersLineComponent* line) { line->aim->maxLength = length; });
}

void TravelersProcess::updateBefore() {
    const Entity* cannon = game()->cannon();
    const Entity* ball = cannon ? cannon->get<tarvex::CannonComponent>()->target() : nullptr;
    // Without a ball the last colour stays, so the leaves are not dressed anew between two shots.
    if (ball) color_ = game()->colors()->getColorName(ball->get<tarvex::BubbleVarsComponent>()->color);
}

void TravelersProcess::updateComponent(Entity* cannon, TravelersLineComponent* line) {
    const auto* sling = cannon->get<SlingshotComponent>();
    line->aim->setStart(sling->sourceX(), sling->sourceY());
    grow(line);
    // The speed is a distance for each update, not for each second.
    offset_ += speed_;
    const double span = static_cast<double>(line->travelers.size()) * distance_;
    for (std::size_t i = 0; i < line->travelers.size(); ++i) {
        auto& leaf = line->travelers[i];
        auto* place = leaf.entity ? leaf.entity->get<TransformComponent>() : nullptr;
        if (!place) continue;
        // The remainder sends a leaf that has passed the end back to the start and keeps the gaps
        // equal. With 4 leaves 30 apart the span is 120: at offset 50 they stand at 50, 80, 110
        // and 20.
        const double length = std::fmod(static_cast<double>(i) * distance_ + offset_, span);
        // The call to place stands first so that it runs for every leaf, hidden ones too. A leaf
        // nearer than the ball's radius or beyond the greatest length is not shown.
        place->visible =
            !line->aim->place(length, place) && length >= ballRadius_ && length <= line->aim->maxLength;
        if (!leaf.dressed || leaf.color != color_) dress(leaf);
    }
}

/// Makes more leaves when the line is longer than any before in this level.
void TravelersProcess::grow(TravelersLineComponent* line) const {
    if (!line->aim->ready()) return;
    const double length = std::min<double>(line->aim->length(), line->aim->maxLength);
    // For a length of 100 and a distance of 30 this stops at 4 leaves, as 3 cover only 90. Leaves
    // are not removed when the line gets shorter.
    while (static_cast<double>(line->travelers.size()) * distance_ < length) {
        Entity* leaf = game()->spawn();
        game()->transformer()->mutate(leaf);
        line->travelers.push_back({leaf, {}, false});
    }
}

void TravelersProcess::dress(TravelersLineComponent::Leaf& leaf) const {
    tarvex::BasePainter* painter = game()->painter();
    painter->undress(leaf.entity.get());
    painter->dress(leaf.entity.get(), leafOf(color_));
    painter->addChild(leaf.entity.get());
    leaf.color = color_;
    leaf.dressed = true;
}

void TravelersProcess::paused(Entity*, TravelersLineComponent* line) {
    for (auto& leaf : line->travelers) {
        if (leaf.entity) game()->painter()->undress(leaf.entity.get());
        // Makes the next update dress the leaf again even if the colour is still the same. The
        // entities stay in the list for reuse.
        leaf.dressed = false;
    }
}

}  // namespace game
