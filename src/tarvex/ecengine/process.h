#pragma once

#include <cstddef>
#include <unordered_map>
#include <vector>

#include "tarvex/ecengine/entity.h"

namespace tarvex {

/// The link between a component, the entity that holds it and a process that handles it.
struct Servant {
    Ref<Object> component;  // empty once the link has ended
    Process* process = nullptr;
    Entity* owner = nullptr;
    std::size_t place = 0;  // in the process's list
    bool notify = false;    // the process has yet to be told that the handling ends

    void destroy() { *this = Servant(); }
};

/// A system of the engine: it acts on the components that it handles, once a frame and when it is told of
/// changes. It learns of an entity only by `mutate` or `handle`. At most one process of a class runs in a
/// core.
///
/// Subclasses that handle one class of component derive from `ComponentProcess`.
class Process : public Object {
public:
    ~Process() override;

    /// Connects the entity: the process adds what it needs to it and answers its main component.
    Object* mutate(Entity* entity);
    /// Starts handling a component of an entity. A second one of its class in the same entity is ignored.
    void handle(Object* component, Entity* owner = nullptr);
    void stopHandling(Object* component);
    /// Hands every handled component to the other process's `importing`.
    void exportTo(Process* process);
    /// Calls `call` for every handled component now, also while paused.
    void callEvery();

    void pause();
    void resume();
    bool working() const { return working_; }
    int numComponents() const { return handleCount_; }
    template <class T>
    int numComponents() const {
        int count = 0;
        for (const Servant* servant : servants_)
            count += servant && dynamic_cast<T*>(servant->component.get());
        return count;
    }

    /// Ends all handling, disposes the process and leaves the core, for good.
    void destroy();

    EntityComponentCore* core() const { return core_; }

protected:
    Process() = default;

    /// When added to a core, and again at every restart of it.
    virtual void start() {}
    /// At a reset of the core, after all handling has ended.
    virtual void reset() {}
    /// When it leaves its core.
    virtual void end() {}

    virtual void updateBefore() {}
    virtual void updateComponent(Entity* entity, Object* component);
    virtual void updateAfter() {}

    virtual Object* onEntityConnected(Entity* entity);
    virtual void onHandlingStarted(Object* component, Entity* owner);
    /// Once for every handling, just before it ends.
    virtual void onHandlingOver(Entity* entity, Object* component);
    virtual void paused(Entity* entity, Object* component);
    virtual void resumed(Entity* entity, Object* component);
    virtual void importing(Entity* entity, Object* component);
    virtual void call(Entity* entity, Object* component);
    /// Before an entity with a handled component is destroyed; `entity->breakDestroy()` keeps it.
    virtual void preRemoveEntityNotification(Entity* entity, Object* component);
    virtual void removeEntityNotification(Entity* entity, Object* component);

    /// Visits the links that there are now: one that ends meanwhile is passed over, a new one waits for the
    /// next walk.
    template <class F>
    void walk(F&& visit) {
        struct Walking {
            explicit Walking(Process& process) : self(&process) {
                if (process.walks_++ == 0) process.compact();
            }
            ~Walking() { --self->walks_; }
            const Ref<Process> self;
        } const walking(*this);
        for (std::size_t i = 0, count = servants_.size(); i < count; ++i) {
            if (const Servant* servant = servants_[i]) {
                const Ref<Object> component = servant->component;
                visit(servant->owner, component.get());
            }
        }
    }

private:
    friend class Entity;
    friend class EntityComponentCore;

    void enter(EntityComponentCore* core);
    void leave();
    void resetAll();
    void update();
    void releaseLink(Object* component);
    void checkUsable() const;
    void compact();

    EntityComponentCore* core_ = nullptr;
    int order_ = 0;
    std::unordered_map<const Object*, Servant*> links_;
    std::vector<Servant*> servants_;  // in order of handling; a null is a link that ended during a walk
    int walks_ = 0;
    int handleCount_ = 0;
    bool working_ = true;
    bool destroyed_ = false;
};

/// A process that handles components of the class C. `Base` is Process, or derives from it.
template <class C, class Base = Process>
class ComponentProcess : public Base {
public:
    C* mutate(Entity* entity) { return static_cast<C*>(this->Process::mutate(entity)); }
    /// Every component that it handles now, with its owner.
    template <class F>
    void forEach(F&& visit) {
        this->walk(
            [&visit](Entity* entity, Object* component) { visit(entity, static_cast<C*>(component)); });
    }

protected:
    C* onEntityConnected(Entity*) override { return nullptr; }
    virtual void onHandlingStarted(C*, Entity*) {}
    virtual void onHandlingOver(Entity*, C*) {}
    virtual void updateComponent(Entity*, C*) {}
    virtual void paused(Entity*, C*) {}
    virtual void resumed(Entity*, C*) {}
    virtual void call(Entity*, C*) {}
    virtual void preRemoveEntityNotification(Entity*, C*) {}
    virtual void removeEntityNotification(Entity*, C*) {}

private:
    void onHandlingStarted(Object* c, Entity* e) final { onHandlingStarted(static_cast<C*>(c), e); }
    void onHandlingOver(Entity* e, Object* c) final { onHandlingOver(e, static_cast<C*>(c)); }
    void updateComponent(Entity* e, Object* c) final { updateComponent(e, static_cast<C*>(c)); }
    void paused(Entity* e, Object* c) final { paused(e, static_cast<C*>(c)); }
    void resumed(Entity* e, Object* c) final { resumed(e, static_cast<C*>(c)); }
    void call(Entity* e, Object* c) final { call(e, static_cast<C*>(c)); }
    void preRemoveEntityNotification(Entity* e, Object* c) final {
        preRemoveEntityNotification(e, static_cast<C*>(c));
    }
    void removeEntityNotification(Entity* e, Object* c) final {
        removeEntityNotification(e, static_cast<C*>(c));
    }
};

}  // namespace tarvex
