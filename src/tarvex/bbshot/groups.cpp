/*
 * Registered grid bubbles that touch are gathered under group entities, and destroying one member
 * or the group takes the others along. Registration queues bubbles in parts_; the
 * BUILDING_COMPLETE event then runs submitGroups, which lets fill follow the grid links from each
 * queued bubble that has no group yet. Bubbles and groups refer to each other by weak references,
 * so both sides are tested before use.
 */
#include "tarvex/bbshot/groups.h"

#include "platform/core/errors.h"
#include "tarvex/bbshot/aim_and_shoot.h"

namespace tarvex {

void GroupComponent::setColor(int color) {
    for (const Weak<Entity>& item : items) {
        auto* place = item && item->living() ? item->get<GridItemComponent>() : nullptr;
        if (place) place->setColor(color);
    }
}

void GroupsProcess::start() {
    parts_.clear();
    groups_.clear();
    shooterOf(*this)->addListener(EngineEvents::BUILDING_COMPLETE, {this, &GroupsProcess::submitGroups});
}

Object* GroupsProcess::onEntityConnected(Entity* bubble) {
    if (!bubble->has<GridItemComponent>()) {
        throw platform::ThrowError(
            "Для создания группы сущность должна владеть компонентомGridItemComponent.");
    }
    parts_.emplace_back(bubble);
    return bubble->add<GroupItemComponent>();
}

void GroupsProcess::submitGroups() {
    AimAndShoot* engine = shooterOf(*this);
    // Runs from the last registered bubble to the first. With A, B and C registered and only A and
    // C touching, C starts a group that takes in A, B starts its own, and A is then skipped.
    for (auto part = parts_.rbegin(); part != parts_.rend(); ++part) {
        // One that has left the field meanwhile belongs to nothing.
        if (!*part || !(*part)->has<GridItemComponent>() || (*part)->get<GroupItemComponent>()->group)
            continue;
        Entity* group = engine->spawn();
        engine->transformer()->mutate(group);
        group->add<GroupComponent>();
        groups_.emplace_back(group);
        fill(group, part->get());
    }
    parts_.clear();
    // Handling starts once all groups are filled, so a listener told of one group can already see
    // the members of the others.
    const std::vector<Weak<Entity>> made = std::exchange(groups_, {});
    for (const Weak<Entity>& group : made) {
        if (!group) continue;
        const Ref<GroupComponent> component = group->get<GroupComponent>();
        handle(component.get(), group.get());
        for (const Weak<Entity>& item : component->items) {
            if (item)
                engine->getProcess<GroupItemsProcess>()->handle(item->get<GroupItemComponent>(), item.get());
        }
        engine->dispatch(EngineEvents::GROUP_WAS_CREATED, group.get());
    }
}

// Everything that touches belongs together, reached depth first with the neighbours in their order.
void GroupsProcess::fill(Entity* group, Entity* from) {
    std::vector<Entity*> open{from};
    while (!open.empty()) {
        Entity* bubble = open.back();
        open.pop_back();
        auto* part = bubble->get<GroupItemComponent>();
        // A bubble may be stacked twice before its turn. The group set below turns the second
        // visit into a skip, which also ends the walk on cycles; unregistered neighbours stop it
        // too.
        if (!part || part->group) continue;
        part->group = group;
        group->get<GroupComponent>()->items.emplace_back(bubble);
        const auto& links = bubble->get<GridItemComponent>()->links();
        for (auto link = links.rbegin(); link != links.rend(); ++link) {
            if (*link && (*link)->owner()) open.push_back((*link)->owner());
        }
    }
}

void GroupsProcess::removeEntityNotification(Entity*, Object* component) {
    const std::vector<Weak<Entity>> items = static_cast<GroupComponent*>(component)->items;
    for (const Weak<Entity>& item : items) {
        if (item) item->destroy();
    }
}

void GroupsProcess::destroyGroupFull(Entity* entity) {
    // Destroying a member can destroy the group through GroupItemsProcess, so the items are copied
    // first and the group is tested again at the end.
    const Weak<Entity> group(entity);
    const std::vector<Weak<Entity>> items = entity->get<GroupComponent>()->items;
    for (const Weak<Entity>& item : items) {
        if (item) item->destroy();
    }
    if (group) group->destroy();
}

void GroupItemsProcess::removeEntityNotification(Entity*, GroupItemComponent* item) {
    // A bubble that goes before submitGroups has run has no group to take along.
    if (item->group) item->group->destroy();
}

}  // namespace tarvex
