#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <unordered_map>
#include <vector>

#include "platform/core/value.h"
#include "tarvex/ecengine/entity.h"
#include "tarvex/ecengine/process.h"
#include "tarvex/utils/pool.h"

namespace tarvex {

/// The debugging switch of the entity-component engine.
struct DebugECSystem {
    static constexpr bool ENABLE = false;
};

/// Lets several cores share one pool of entities.
class ManagerSettings {
public:
    void setEntitiesPool(std::shared_ptr<Pool> pool);
    const std::shared_ptr<Pool>& getEntitiesPool() const { return entities_; }

private:
    std::shared_ptr<Pool> entities_;
};

/// Holds the entities and processes of a level, and runs its frames. Processes run in ascending order, those
/// of equal order as they were added.
class EntityComponentCore : public Object {
public:
    explicit EntityComponentCore(const ManagerSettings* settings = nullptr);
    ~EntityComponentCore() override;

    Process* addProcess(const Ref<Process>& process, int order = 0);
    template <class T>
    T* addProcess(const Ref<T>& process, int order = 0) {
        return static_cast<T*>(addProcess(Ref<Process>(process), order));
    }
    template <class T>
    T* addProcess(int order = 0) {
        return addProcess(make<T>(), order);
    }

    Process* getProcess(const Class& type) const;
    template <class T>
    T* getProcess() const {
        return static_cast<T*>(getProcess(classOf<T>()));
    }
    bool hasProcess(const Class& type) const { return getProcess(type) != nullptr; }
    template <class T>
    bool hasProcess() const {
        return hasProcess(classOf<T>());
    }
    /// Takes the process out of the frame. What it handles stays handled; null when none of the class runs.
    Ref<Process> removeProcess(const Class& type);
    template <class T>
    Ref<T> removeProcess() {
        return Ref<T>(static_cast<T*>(removeProcess(classOf<T>()).get()));
    }
    /// -1 when no process of the class runs.
    int processOrder(const Class& type) const;
    template <class T>
    int processOrder() const {
        return processOrder(classOf<T>());
    }
    void setProcessOrder(const Class& type, int order);

    Entity* spawn();
    /// Destroys the entity without asking anybody.
    void removeEntity(Entity* entity);
    Entity* componentOwner(const Object* component) const;
    int entitiesCount() const { return entitiesCount_; }

    /// One frame. An entity is first updated in the frame after its birth. A reset from inside ends the
    /// frame.
    virtual void update();
    void restart();
    virtual void reset();
    void destroy();
    void dispose() override {
        destroy();
        Object::dispose();
    }

protected:
    /// The number of handled components by process.
    platform::Value debugInfo() const;

private:
    friend class Entity;
    friend class Process;

    Servant* takeServant();
    void put(Entity* entity);
    template <class F>
    void forEachProcess(F&& visit);

    std::int32_t ids_ = 0;
    std::shared_ptr<Pool> entityPool_;
    std::deque<Servant> servants_;
    std::vector<Servant*> freeServants_;
    std::vector<Ref<Process>> processes_;
    std::vector<std::vector<Ref<Process>>>
        walked_;  // room for copies of the list, one for each walk within a walk
    std::size_t walks_ = 0;
    std::unordered_map<const Object*, Entity*> componentsOwners_;
    std::vector<Ref<Entity>> entities_;  // in order of spawn; the dead leave gaps
    int entitiesCount_ = 0;
    std::int32_t updateID_ = 0;
    std::uint32_t resets_ = 0;
    bool resetting_ = false;
};

}  // namespace tarvex
