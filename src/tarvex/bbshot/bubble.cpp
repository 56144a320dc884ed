/*
 * Defines what a bubble is made of: its colour, type and modifiers, the palette its colour points
 * into, and the body it gets when an entity becomes a bubble. Colours are stored as slot indices,
 * so the palette flags slots as gone and appends new ones, but does not reorder them between two
 * mixes. Random draws and lookups by name see only the slots that are not gone, while wornName
 * also reads the others.
 */
#include "tarvex/bbshot/bubble.h"

#include <algorithm>

#include "platform/core/clock.h"
#include "platform/core/errors.h"
#include "tarvex/bbshot/aim_and_shoot.h"

namespace tarvex {

using platform::Random;
using platform::ThrowError;

namespace {

constexpr std::string_view noColor = "undefined";

}  // namespace

// Goes through all components and casts across to BubbleHolder, which is no Object itself. If
// several hold the bubble at once, the last one visited is returned.
const BubbleHolder* holderOf(const Entity* bubble) {
    const BubbleHolder* found = nullptr;
    bubble->forEach([&found](const Object* component) {
        const auto* holder = dynamic_cast<const BubbleHolder*>(component);
        if (holder && holder->holds()) found = holder;
    });
    return found;
}

// Counts the ids asked for, not the entries in modifiers: an id passed twice counts twice, and one
// stored twice counts once.
int BubbleVarsComponent::isModifiersExists(std::initializer_list<std::string_view> ids) const {
    return static_cast<int>(std::count_if(ids.begin(), ids.end(), [this](std::string_view id) {
        return std::find(modifiers.begin(), modifiers.end(), id) != modifiers.end();
    }));
}

// Takes out only the first match. addModifier adds no duplicates, but the constructor and the
// public list accept them.
void BubbleVarsComponent::removeModifier(std::string_view id) {
    const auto found = std::find(modifiers.begin(), modifiers.end(), id);
    if (found != modifiers.end()) modifiers.erase(found);
}

void BubbleVarsComponent::addModifier(std::string_view id) {
    if (!isModifiersExists({id})) modifiers.emplace_back(id);
}

std::string BubbleVarsComponent::info() const {
    std::string list;
    for (const std::string& id : modifiers) list += (list.empty() ? "" : ",") + id;
    return "\n      color = " + std::to_string(color) + " %COLOR_INDEX% (%COLOR_NAME%)" +  //
           "\n      type = " + std::to_string(type) + " %TYPE_INDEX% (%TYPE_NAME%)" +      //
           "\n      modifiers = " + list +                                                 //
           "\n      behaviour = " + std::to_string(behaviour);
}

BubblesColorsProcess::BubblesColorsProcess(std::vector<std::string> colors) : colors_(std::move(colors)) {
    if (colors_.empty()) throw ThrowError("В конструктор должен біть передан хотя бы один цвет");
}

// Checks only the upper bound, so zero and negative counts pass and make mix leave an empty
// palette.
void BubblesColorsProcess::checkCount(int count, int maximum) {
    if (count <= maximum) return;
    const std::string wanted = std::to_string(count), known = std::to_string(maximum);
    throw LevelRefused("Требуемое количество (" + wanted + ") превышает существующее количество цветов (" +
                           known + "). Разширьте количество цветов или укажите меншее количество требуемых.",
                       "\"randomColors\" is " + wanted + ", but there are only " + known + " colours");
}

void BubblesColorsProcess::mix(int count) {
    // Comes before the clearing, so a refused count leaves the old palette whole.
    checkCount(count, static_cast<int>(colors_.size()));
    slots_.clear();
    // Chance decides the order, not the choice: with the five base colours, a count of 3 always
    // means blue, red and pink.
    for (int i = 0; i < count; ++i) slots_.push_back({colors_[static_cast<std::size_t>(i)]});
    // A Fisher-Yates shuffle from the back: each round swaps the last open slot with a random one
    // up to it, and a single remaining slot needs no round.
    for (std::size_t i = slots_.size(); i > 1; --i) {
        std::swap(slots_[i - 1], slots_[static_cast<std::size_t>(Random::below(static_cast<int>(i)))]);
    }
    // The palette can be mixed before the process belongs to a core; then nobody is told.
    if (core()) shooterOf(*this)->dispatch(EngineEvents::COLORS_MIXED);
}

void BubblesColorsProcess::removeColorFromMixed(std::string_view name) {
    // Flagging instead of erasing keeps the later indices: with red, blue and pink, taking out
    // blue leaves pink at 2.
    if (const int index = getColorIndex(name); index >= 0)
        slots_[static_cast<std::size_t>(index)].gone = true;
}

void BubblesColorsProcess::addColorToMixed(std::string_view name) {
    if (std::find(colors_.begin(), colors_.end(), name) == colors_.end()) return;
    // A colour that was taken out comes back in a new slot at the end, not in its old one. In a
    // palette of three whose slot 1 was removed, it returns as 3, and bubbles that still store 1
    // keep pointing at the removed slot.
    if (getColorIndex(name) < 0) slots_.push_back({std::string(name)});
}

std::string BubblesColorsProcess::getColorName(int index) const {
    if (index == -1) return std::string(noColor);
    return index >= 0 && index < slots() && !slots_[static_cast<std::size_t>(index)].gone ? wornName(index)
                                                                                          : std::string();
}

std::string BubblesColorsProcess::wornName(int index) const {
    return index >= 0 && index < slots() ? slots_[static_cast<std::size_t>(index)].name : std::string();
}

int BubblesColorsProcess::getColorIndex(std::string_view name) const {
    // Slots that are gone are passed over, so a colour that was removed and added again is found
    // at its new index.
    const auto slot =
        std::ranges::find_if(slots_, [name](const Slot& its) { return !its.gone && its.name == name; });
    return slot == slots_.end() ? -1 : static_cast<int>(slot - slots_.begin());
}

std::string BubblesColorsProcess::getRandomColor() const {
    const std::vector<std::string> left = getMixedColors();
    if (left.empty()) return std::string(noColor);
    return left[static_cast<std::size_t>(Random::below(static_cast<int>(left.size())))];
}

std::vector<std::string> BubblesColorsProcess::getMixedColors() const {
    std::vector<std::string> left;
    for (const Slot& slot : slots_)
        if (!slot.gone) left.push_back(slot.name);
    return left;
}

BubbleComponent* BubblesProcess::onEntityConnected(Entity* entity) {
    auto* bubble = entity->add<BubbleComponent>();
    const auto* transform = entity->get<TransformComponent>();
    // The body starts at the transform's point, so a transform has to exist first. One that is
    // already there is kept, and with it the bubble's place.
    if (!transform) transform = engine()->transformer()->mutate(entity);
    const auto physics = make<PhysicsComponent>();
    physics->init(PhysicsBody::Type::dynamic, transform->getPoint());
    // Elasticity 1 and no friction hold for a plain bubble; becoming a shot replaces both, and the
    // radius too.
    physics->addShape(PhysicsShape::circle(radius, {1, 0}));
    entity->add(physics);
    engine()->physicWorld()->handle(physics.get(), entity);
    handle(bubble, entity);
    return bubble;
}

// Only a reset takes the roof away.
void BubblesProcess::preRemoveEntityNotification(Entity* entity, BubbleComponent*) {
    if (entity->has<RoofBobbleComponent>()) entity->breakDestroy();
}

}  // namespace tarvex
