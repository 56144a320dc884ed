#include "game/mechanics/balls/simple_bubble.h"

#include <algorithm>

#include "game/mechanics/graphics_links.h"

namespace game {

using tarvex::BubbleVarsComponent;
using tarvex::Entity;

namespace {

struct ColorRow {
    std::string_view color, view;
};
constexpr ColorRow colors[]{
    {BubbleColor::BLUE, GraphicsLinks::BUBBLE_BLUE},     {BubbleColor::RED, GraphicsLinks::BUBBLE_RED},
    {BubbleColor::PINK, GraphicsLinks::BUBBLE_PINK},     {BubbleColor::GREEN, GraphicsLinks::BUBBLE_GREEN},
    {BubbleColor::VIOLET, GraphicsLinks::BUBBLE_VIOLET}, {BubbleColor::ORANGE, GraphicsLinks::BUBBLE_ORANGE},
};

}  // namespace

bool SimpleBubbleProcess::checkBubble(Entity* bubble) {
    const int type = bubble->get<BubbleVarsComponent>()->type;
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
    if (vars->type == BubbleType::SIMPLE_RANDOM) {
        vars->color = palette->getColorIndex(palette->getRandomColor());
        vars->type = BubbleType::SIMPLE;
    }
    auto* ball = bubble->retrieve<SimpleBubbleComponent>();
    ball->useDestructionMovie = true;
    if (vars->color == -1) return ball;
    std::string color = palette->getColorName(vars->color);
    if (color.empty()) color = palette->getRandomColor();
    bubble->get<tarvex::TransformComponent>()->setAngle(0);
    undress(bubble);
    if (const auto* row = std::ranges::find(colors, color, &ColorRow::color); row != std::end(colors)) {
        game()->painter()->dress(bubble, row->view,
                                 {this,
                                  [this](Entity* dressed) {
                                      if (!dressed->has<tarvex::InChargerComponent>())
                                          game()->painter()->addChild(dressed);
                                  }},
                                 INSIDE_INDEX);
    }
    handle(ball, bubble);
    return ball;
}

void SimpleBubbleProcess::undress(Entity* bubble) const {
    for (const ColorRow& row : colors) game()->painter()->undress(bubble, row.view);
}

}  // namespace game
