/*
 * Keeps the components of an entity and takes them off again, together with the links of the
 * processes that handle them. A component leaves in two steps: `handOver` tells the handling
 * processes while it is still attached, then `release` cuts the links and drops it. `destroy`
 * first asks the processes, then takes these steps for all components and gives the entity back to
 * the core. Callbacks may change the entity meanwhile, so the loops work on copies or search anew.
 */
#include "tarvex/ecengine/entity.h"

#include <algorithm>
#include <string>

#include "platform/core/errors.h"
#include "tarvex/ecengine/core.h"

namespace tarvex {

using platform::guarded;
using platform::ThrowError;

void Entity::checkOwned() const {
    if (!core_) throw ThrowError("Сущность была удалена из системы");  // the entity was removed
}

// Compares the exact class by address, so a component of a derived class is not found under its
// base.
Object* Entity::get(const Class& type) const {
    checkOwned();
    for (const Held& held : components_) {
        if (held.type == &type) return held.object.get();
    }
    return nullptr;
}

Object* Entity::add(const Ref<Object>& component) {
    checkOwned();
    if (dynamic_cast<Entity*>(component.get())) {  // an entity is no component
        throw ThrowError("Сущность не может быть компонентом!");
    }
    const Class& type = component->exactClass();
    if (has(type)) {  // it has one already
        throw ThrowError("Компонент \"" + std::string(type.name) + "\" в сущности уже есть.");
    }
    if (dynamic_cast<Process*>(component.get())) {  // a process is no component
        throw ThrowError("Процесс не может выступать в качестве компонента сущности");
    }
    components_.push_back({&type, component});
    // The new owner is written after this, since `remove` on the former one erases the component's
    // entry in `componentsOwners_`.
    if (Entity* former = core_->componentOwner(component.get())) former->remove(type);
    core_->componentsOwners_[component.get()] = this;
    return component.get();
}

Ref<Object> Entity::remove(const Class& type) {
    const Ref<Object> component = get(type);
    if (!component) return nullptr;
    handOver(component.get());
    release(component);
    return component;
}

std::vector<Ref<Object>> Entity::components() const {
    checkOwned();
    std::vector<Ref<Object>> all;
    all.reserve(components_.size());
    for (const Held& held : components_) all.push_back(held.object);
    return all;
}

void Entity::clear(std::initializer_list<const Class*> exceptions) {
    // Does nothing for an entity outside a core, where `components` would throw.
    if (!core_) return;
    for (const Ref<Object>& component : components()) {
        const Class* type = &component->exactClass();
        if (std::find(exceptions.begin(), exceptions.end(), type) == exceptions.end()) remove(*type);
    }
}

Object* Entity::mutate(Process* process) {
    checkOwned();
    return process->mutate(this);
}

void Entity::handle(Process* process, Object* component) {
    checkOwned();
    if (component) process->handle(component);
}

// Each link is told once that its handling ends, whatever ends it. The error of one process keeps no entity
// alive.
void Entity::handOver(Object* component) {
    const auto untold = [component](const Servant* servant) {
        return servant->component == component && servant->notify;
    };
    // The mark is cleared before the call, so no link is told twice. The search starts over after
    // it, as `onHandlingOver` may add or drop links.
    for (auto next = std::find_if(servants_.begin(), servants_.end(), untold); next != servants_.end();
         next = std::find_if(servants_.begin(), servants_.end(), untold)) {
        (*next)->notify = false;
        const Ref<Process> process((*next)->process);
        guarded(process->exactClass().name, [&] { process->onHandlingOver(this, component); });
    }
}

void Entity::release(const Ref<Object>& component) {
    const auto linked = [&component](const Servant* servant) { return servant->component == component; };
    for (auto next = std::find_if(servants_.begin(), servants_.end(), linked); next != servants_.end();
         next = std::find_if(servants_.begin(), servants_.end(), linked)) {
        const Ref<Process> process((*next)->process);
        process->releaseLink(component.get());
        // Only an entity under destruction reports here; the link is cut by now, but the component
        // is still in the entity.
        if (!destruction_) continue;
        guarded(process->exactClass().name,
                [&] { process->removeEntityNotification(this, component.get()); });
    }
    std::erase_if(components_, [&component](const Held& held) { return held.object == component; });
    if (core_) core_->componentsOwners_.erase(component.get());
}

void Entity::destroy() {
    if (!living_) return;
    const Ref<Entity> self(this);
    // The entity's memory is used again after its end, so a pointer alone cannot show whether this
    // life is over.
    const platform::LifeRef thisLife = life();
    destruction_ = true;
    if (!totalDestruction_) {
        struct Receiver {
            Ref<Process> process;
            Ref<Object> component;
        };
        std::vector<Receiver> receivers;
        for (const Held& held : components_) {
            for (const Servant* servant : servants_) {
                if (servant->component == held.object) receivers.push_back({servant->process, held.object});
            }
        }
        // A refusal does not stop the round: the remaining receivers are still asked, and the flag
        // is read afterwards.
        for (const Receiver& receiver : receivers) {
            guarded(receiver.process->exactClass().name,
                    [&] { receiver.process->preRemoveEntityNotification(this, receiver.component.get()); });
            // Somebody else has finished the destruction; the entity may already live again.
            if (!thisLife.object() || !living_) return;
        }
        if (!destruction_) return;
    }
    // All components are handed over before the first is released here, so a process can still
    // read the others in `onHandlingOver`.
    for (const Ref<Object>& component : components()) {
        handOver(component.get());
        if (!thisLife.object() || !living_) return;
    }
    // From here on a nested `destroy` returns at once.
    living_ = false;
    // Taking the front each time also catches components that a notification adds.
    while (!components_.empty()) {
        release(Ref<Object>(components_.front().object));
        if (!thisLife.object() || !core_) return;
    }
    core_->put(this);
}

}  // namespace tarvex
