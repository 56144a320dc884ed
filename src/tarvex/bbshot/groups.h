#pragma once

#include <vector>

#include "tarvex/bbshot/grid.h"

namespace tarvex {

/// Bubbles that live and die together, on an entity of their own.
class GroupComponent final : public Object {
public:
    std::vector<Weak<Entity>> items;  // the bubble registered last comes first
    void setColor(int color);
};

/// Ties a bubble to its group.
class GroupItemComponent final : public Object {
public:
    Weak<Entity> group;  // none while the level is being built
};

/// Links touching bubbles of the group types when a level has been built.
class GroupsProcess final : public Process {
public:
    static bool checkType(int type) { return type == 0 || type == 2 || type == 3; }
    /// Registers a grid bubble as part of a group.
    GroupItemComponent* mutate(Entity* bubble) {
        return static_cast<GroupItemComponent*>(Process::mutate(bubble));
    }
    void submitGroups();
    void destroyGroupFull(Entity* group);

protected:
    void start() override;
    Object* onEntityConnected(Entity* bubble) override;
    void removeEntityNotification(Entity* group, Object* component) override;

private:
    static void fill(Entity* group, Entity* from);

    std::vector<Weak<Entity>> parts_;
    std::vector<Weak<Entity>> groups_;
};

/// When one bubble of a group goes, the group goes.
class GroupItemsProcess final : public ShooterProcess<GroupItemComponent> {
protected:
    void removeEntityNotification(Entity* bubble, GroupItemComponent* item) override;
};

}  // namespace tarvex
