#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <vector>

#include "platform/core/object.h"

namespace tarvex {

using platform::Class;
using platform::classOf;
using platform::make;
using platform::Object;
using platform::Ref;
using platform::Weak;

class EntityComponentCore;
class Process;
struct Servant;

/// Marks the components that the engine itself brings; any object may be a component.
class IComponent {};

/// Everything that takes part in a level: a bag of components, one of a class. It does nothing by itself;
/// processes act on the components that they handle. Entities come from `EntityComponentCore::spawn` alone
/// and are used again after their end, with their id; a `Weak<Entity>` belongs to one life.
class Entity final : public Object {
public:
    explicit Entity(std::int32_t& ids) : id_(ids++) {}

    /// Adds a component; one that another entity holds is taken from it. No process learns of it by that.
    Object* add(const Ref<Object>& component);
    template <class T>
    T* add(const Ref<T>& component) {
        return static_cast<T*>(add(Ref<Object>(component)));
    }
    template <class T, class... Args>
    T* add(Args&&... args) {
        return add(make<T>(std::forward<Args>(args)...));
    }

    /// Ends the handling of the component of this class and gives it; null when there is none.
    Ref<Object> remove(const Class& type);
    Ref<Object> remove(const Object* component) { return remove(component->exactClass()); }
    template <class T>
    Ref<T> remove() {
        return Ref<T>(static_cast<T*>(remove(classOf<T>()).get()));
    }

    Object* get(const Class& type) const;
    template <class T>
    T* get() const {
        return static_cast<T*>(get(classOf<T>()));
    }
    /// The component of this class, a new one when there is none.
    template <class T>
    T* retrieve() {
        T* held = get<T>();
        return held ? held : add<T>();
    }
    template <class T>
    bool has() const {
        return get(classOf<T>()) != nullptr;
    }
    bool has(const Class& type) const { return get(type) != nullptr; }
    /// Whether it holds this very object.
    bool has(const Object* component) const { return get(component->exactClass()) == component; }

    /// The last added component that is a T or derives from it.
    template <class T>
    T* getWithImplements() const {
        checkOwned();
        for (auto held = components_.rbegin(); held != components_.rend(); ++held) {
            if (T* found = dynamic_cast<T*>(held->object.get())) return found;
        }
        return nullptr;
    }
    template <class T>
    bool hasWithImplements() const {
        return getWithImplements<T>() != nullptr;
    }
    template <class T>
    void removeWithImplements() {
        for (const Ref<Object>& component : components()) {
            if (dynamic_cast<T*>(component.get())) remove(component->exactClass());
        }
    }

    /// The components of this moment, in order of addition.
    std::vector<Ref<Object>> components() const;
    template <class F>
    void forEach(F&& receiver) const {
        for (const Ref<Object>& component : components()) receiver(component.get());
    }
    /// Removes every component whose class is not among the exceptions.
    void clear(std::initializer_list<const Class*> exceptions = {});

    Object* mutate(Process* process);
    void handle(Process* process, Object* component);

    /// Tells the processes, which may refuse; then hands over, releases and ends the entity.
    void destroy();
    /// Refuses the destruction under way. Only inside `preRemoveEntityNotification`.
    void breakDestroy() { destruction_ = false; }

    std::int32_t id() const { return id_; }
    bool living() const { return living_; }
    bool destruction() const { return destruction_; }
    EntityComponentCore* core() const { return core_; }

private:
    friend class EntityComponentCore;
    friend class Process;
    struct Held {
        const Class* type;
        Ref<Object> object;
    };

    void checkOwned() const;
    void handOver(Object* component);
    void release(const Ref<Object>& component);

    EntityComponentCore* core_ = nullptr;
    std::vector<Servant*> servants_;  // in the order in which they were made
    bool living_ = false;
    bool totalDestruction_ = false;  // ordered by the core: nobody is asked
    bool destruction_ = false;
    std::int32_t bornTime_ = 0;
    std::int32_t id_;
    std::size_t place_ = 0;  // in the core's list
    std::vector<Held> components_;
};

}  // namespace tarvex
