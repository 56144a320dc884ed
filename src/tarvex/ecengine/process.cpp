/*
 * Links processes to components and drives the calls on them. `handle` makes a link that the
 * process and the entity both point to; `stopHandling` or the entity ends it, either way through
 * `releaseLink`. Frames, pauses, exports and resets go over the links with `walk`, during which an
 * ended link leaves a null in its slot. After `destroy`, the calls that begin with `checkUsable`
 * throw.
 */
#include "tarvex/ecengine/process.h"

#include <algorithm>
#include <string>

#include "platform/core/errors.h"
#include "tarvex/ecengine/core.h"

namespace tarvex {

using platform::guarded;
using platform::ThrowError;

Process::~Process() {
    // The entities would otherwise keep pointers to links of a process that is gone. No
    // `onHandlingOver` is called here.
    for (Servant* servant : servants_) {
        if (!servant) continue;
        std::erase(servant->owner->servants_, servant);
        servant->destroy();
    }
}

void Process::updateComponent(Entity*, Object*) {}
Object* Process::onEntityConnected(Entity*) { return nullptr; }
void Process::onHandlingStarted(Object*, Entity*) {}
void Process::onHandlingOver(Entity*, Object*) {}
void Process::paused(Entity*, Object*) {}
void Process::resumed(Entity*, Object*) {}
void Process::importing(Entity*, Object*) {}
void Process::call(Entity*, Object*) {}
void Process::preRemoveEntityNotification(Entity*, Object*) {}
void Process::removeEntityNotification(Entity*, Object*) {}

void Process::checkUsable() const {
    if (destroyed_) {  // the process was destroyed
        throw ThrowError("Процесс [object " + std::string(exactClass().name) +
                         "] уничтожен. Запрещена работа с уничтожеными процессами!");
    }
}

Object* Process::mutate(Entity* entity) {
    checkUsable();
    return onEntityConnected(entity);
}

void Process::handle(Object* component, Entity* owner) {
    checkUsable();
    if (dynamic_cast<Entity*>(component)) {  // an entity is no component
        throw ThrowError("Сущность не может использоватся в качестве компонента");
    }
    if (owner) {
        if (!component || !owner->has(component)) {  // not this entity's component
            throw ThrowError("Указаная сущность не является владельцем компонента.");
        }
    } else {
        // Without an owner the core's record of components is asked, so a process outside a core
        // cannot find one this way and throws.
        owner = component && core_ ? core_->componentOwner(component) : nullptr;
        if (!owner) {  // the component is on no entity
            const std::string name =
                component ? "[class " + std::string(component->exactClass().name) + "]" : "null";
            throw ThrowError("Компонент \"" + name + "\" должен быть добавлен в сущность.");
        }
    }
    for (const Servant* servant : owner->servants_) {
        if (servant->process == this && &servant->component->exactClass() == &component->exactClass()) return;
    }
    // The link's `place` is the index that `push_back` gives it below; `releaseLink` relies on it
    // to clear the right slot.
    Servant* servant = owner->core_->takeServant();
    *servant = {Ref<Object>(component), this, owner, servants_.size(), true};
    owner->servants_.push_back(servant);
    servants_.push_back(servant);
    links_[component] = servant;
    ++handleCount_;
    // Called last, so the link is complete and the process may already stop the handling from
    // inside.
    onHandlingStarted(component, owner);
}

void Process::stopHandling(Object* component) {
    checkUsable();
    if (dynamic_cast<Entity*>(component)) {  // an entity is no component
        throw ThrowError(
            "Осторожно! Для отписки слежения за компонентом была передана сущность! Что то не так.");
    }
    const auto link = links_.find(component);
    if (link == links_.end()) return;
    const Ref<Object> held(component);
    const Ref<Process> self(this);
    // False when `Entity::handOver` has told the process already, or when `onHandlingOver` itself
    // calls back into this method.
    if (link->second->notify) {
        link->second->notify = false;
        guarded(exactClass().name, [&] { onHandlingOver(link->second->owner, component); });
    }
    releaseLink(component);
}

void Process::releaseLink(Object* component) {
    const auto link = links_.find(component);
    if (link == links_.end()) return;
    Servant* servant = link->second;
    links_.erase(link);
    --handleCount_;
    std::erase(servant->owner->servants_, servant);
    // The slot stays, so that a walk under way keeps its indices; `compact` closes it later.
    servants_[servant->place] = nullptr;
    // Read before `destroy`, which clears the link's owner.
    EntityComponentCore* pool = servant->owner->core_;
    servant->destroy();
    if (pool) pool->freeServants_.push_back(servant);
}

void Process::compact() {
    // Equal numbers mean no gaps. With 5 slots and 3 handled, the two nulls go and the places
    // become 0 to 2. This runs only as the outermost walk begins, since a running one counts on
    // the slots.
    if (servants_.size() == static_cast<std::size_t>(handleCount_)) return;
    std::erase(servants_, nullptr);
    for (std::size_t i = 0; i < servants_.size(); ++i) servants_[i]->place = i;
}

void Process::exportTo(Process* process) {
    checkUsable();
    walk([process](Entity* entity, Object* component) { process->importing(entity, component); });
}

void Process::callEvery() {
    checkUsable();
    walk([this](Entity* entity, Object* component) { call(entity, component); });
}

void Process::pause() {
    checkUsable();
    walk([this](Entity* entity, Object* component) { paused(entity, component); });
    // From now on `update` returns at once; the links stay.
    working_ = false;
}

void Process::resume() {
    checkUsable();
    walk([this](Entity* entity, Object* component) { resumed(entity, component); });
    working_ = true;
}

void Process::update() {
    if (!working_) return;
    // Read up front, because a callback may take the process out of its core and leave `core_`
    // null; the checks below then skip the rest.
    const std::int32_t frame = core_->updateID_;
    guarded(exactClass().name, [this] { updateBefore(); });
    walk([this, frame](Entity* entity, Object* component) {
        if (!core_ || entity->bornTime_ >= frame) return;
        guarded(exactClass().name, [&] { updateComponent(entity, component); });
    });
    if (core_) guarded(exactClass().name, [this] { updateAfter(); });
}

void Process::enter(EntityComponentCore* core) {
    core_ = core;
    start();
}

void Process::leave() {
    guarded(exactClass().name, [this] { end(); });
    core_ = nullptr;
}

void Process::resetAll() {
    walk([this](Entity*, Object* component) { stopHandling(component); });
    reset();
}

void Process::destroy() {
    if (destroyed_) throw ThrowError("ng_update == null");
    // `removeProcess` drops the core's reference, which may be the last one.
    const Ref<Process> self(this);
    walk([this](Entity*, Object* component) { stopHandling(component); });
    dispose();
    if (core_) core_->removeProcess(exactClass());
    // Set only now, because `stopHandling` throws for a destroyed process.
    destroyed_ = true;
    working_ = false;
}

}  // namespace tarvex
