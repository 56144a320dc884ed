/*
 * Runs the processes of a level in order and keeps its entities from spawn to reuse. A frame goes
 * from `update` through `forEachProcess` into each process, which then walks its own links.
 * Spawned entities come out of the pool into a list, and `put` sends them back at the end of
 * `Entity::destroy`, leaving a gap. Processes and entities point back to the core with raw
 * pointers, which are cleared when they leave it or it dies.
 */
#include "tarvex/ecengine/core.h"

#include <algorithm>
#include <string>

#include "platform/core/errors.h"

namespace tarvex {

using platform::ThrowError;

void ManagerSettings::setEntitiesPool(std::shared_ptr<Pool> pool) {
    if (!pool || !(pool->type() == classOf<Entity>())) {  // a pool of something else
        throw ThrowError("Пул должен быть определен для объектов типа Entity.");
    }
    entities_ = std::move(pool);
}

EntityComponentCore::EntityComponentCore(const ManagerSettings* settings)
    : entityPool_(settings && settings->getEntitiesPool() ? settings->getEntitiesPool()
                                                          : std::make_shared<Pool>(&classOf<Entity>())) {}

// Without `destroy` nobody is told; what outlives the core just forgets it.
EntityComponentCore::~EntityComponentCore() {
    // The links live in `servants_` and die with the core, while a process may be held elsewhere.
    // Emptying its lists here keeps `~Process` from following pointers into freed links. An ended
    // link has no process and is skipped.
    for (const Servant& servant : servants_) {
        if (!servant.process) continue;
        servant.process->servants_.clear();
        servant.process->links_.clear();
        servant.process->handleCount_ = 0;
    }
    for (const Ref<Process>& process : processes_) process->core_ = nullptr;
    for (const Ref<Entity>& entity : entities_) {
        if (entity) entity->core_ = nullptr;
    }
}

Process* EntityComponentCore::addProcess(const Ref<Process>& process, int order) {
    const Class& type = process->exactClass();
    if (hasProcess(type)) {  // the process runs here already
        throw ThrowError("Процесс с назавнием \"" + std::string(type.name) + "\" уже запущен в этмо ядре.");
    }
    // `removeProcess` ends the life of a process, so one that is added again needs a new one.
    if (!process->alive()) process->beginLife();
    process->order_ = order;
    // Finds the first process of a higher order: with orders 0, 0 and 5, another 0 goes in at
    // index 2, behind its equals.
    const auto after =
        std::upper_bound(processes_.begin(), processes_.end(), order,
                         [](int wanted, const Ref<Process>& other) { return wanted < other->order_; });
    processes_.insert(after, process);
    process->enter(this);
    return process.get();
}

Process* EntityComponentCore::getProcess(const Class& type) const {
    for (const Ref<Process>& process : processes_) {
        if (&process->exactClass() == &type) return process.get();
    }
    return nullptr;
}

Ref<Process> EntityComponentCore::removeProcess(const Class& type) {
    const Ref<Process> process(getProcess(type));
    if (!process) return nullptr;
    process->leave();
    process->endLife();  // an event that is under way does not reach it any more
    std::erase(processes_, process);
    return process;
}

int EntityComponentCore::processOrder(const Class& type) const {
    const Process* process = getProcess(type);
    return process ? process->order_ : -1;
}

// Moves the process by taking it out and adding it again, so its `end` and `start` both run; its
// links stay.
void EntityComponentCore::setProcessOrder(const Class& type, int order) {
    if (const Ref<Process> process = removeProcess(type)) addProcess(process, order);
}

Servant* EntityComponentCore::takeServant() {
    // A deque keeps its elements in place as it grows at the end, so raw pointers to earlier links
    // stay good.
    if (freeServants_.empty()) return &servants_.emplace_back();
    Servant* servant = freeServants_.back();
    freeServants_.pop_back();
    return servant;
}

Entity* EntityComponentCore::spawn() {
    const Ref<Entity> entity = entityPool_->getWithParams<Entity>(ids_);
    entity->core_ = this;
    entity->living_ = true;
    entity->totalDestruction_ = false;
    // Compared with the frame number in `Process::update`: an entity born during frame 7 is passed
    // over in 7 and updated from 8 on.
    entity->bornTime_ = updateID_;
    entity->place_ = entities_.size();
    entities_.push_back(entity);
    ++entitiesCount_;
    return entity.get();
}

// The entity's life is over; its memory and its id wait for the next one.
void EntityComponentCore::put(Entity* entity) {
    const Ref<Entity> ended = std::move(entities_[entity->place_]);
    --entitiesCount_;
    entity->core_ = nullptr;
    entity->destruction_ = false;
    entityPool_->put(ended);
    // Gaps are closed only from 64 slots on, when no more than half of them hold the living: of
    // 100 slots, 51 living leave the list alone, 50 shrink it. `reset` walks the list by index, so
    // nothing may shift under it.
    if (entities_.size() < 64 || entities_.size() / 2 < static_cast<std::size_t>(entitiesCount_) ||
        resetting_)
        return;
    std::erase(entities_, nullptr);
    for (std::size_t i = 0; i < entities_.size(); ++i) entities_[i]->place_ = i;
}

void EntityComponentCore::removeEntity(Entity* entity) {
    entity->totalDestruction_ = true;
    entity->destroy();
}

Entity* EntityComponentCore::componentOwner(const Object* component) const {
    const auto owner = componentsOwners_.find(component);
    return owner == componentsOwners_.end() ? nullptr : owner->second;
}

// Processes come and go while the list is walked: each one that is there now and stays is visited once.
template <class F>
void EntityComponentCore::forEachProcess(F&& visit) {
    struct Walk {
        explicit Walk(EntityComponentCore& core) : owner(core), level(core.walks_++) {
            if (owner.walked_.size() == level) owner.walked_.emplace_back();
            owner.walked_[level] = owner.processes_;
        }
        ~Walk() {
            owner.walked_[level].clear();
            --owner.walks_;
        }
        EntityComponentCore& owner;
        const std::size_t level;
    };
    const Ref<EntityComponentCore> self(this);
    const Walk walk(*this);
    // `walked_` is indexed afresh each time, because a walk started by `visit` may grow it and
    // move its lists.
    for (std::size_t i = 0; i < walked_[walk.level].size(); ++i) {
        const Ref<Process> process = walked_[walk.level][i];
        if (process->core_ == this) visit(process.get());
    }
}

void EntityComponentCore::update() {
    ++updateID_;
    // A changed count means that the core was reset meanwhile; the processes still to come are
    // then not run.
    const std::uint32_t resets = resets_;
    forEachProcess([this, resets](Process* process) {
        if (resets == resets_) process->update();
    });
}

void EntityComponentCore::restart() {
    forEachProcess([this](Process* process) { process->enter(this); });
}

void EntityComponentCore::reset() {
    const Ref<EntityComponentCore> self(this);
    ++resets_;
    if (resetting_) return;  // from a notice of the reset that is running
    resetting_ = true;
    // The size is read again at each step, so entities spawned by notices of the reset are
    // destroyed too.
    for (std::size_t i = 0; i < entities_.size(); ++i) {
        if (const Ref<Entity> entity = entities_[i]) {
            platform::guarded("reset", [&] { removeEntity(entity.get()); });
        }
    }
    resetting_ = false;
    std::erase(entities_, nullptr);
    for (std::size_t i = 0; i < entities_.size(); ++i) entities_[i]->place_ = i;
    forEachProcess([](Process* process) {
        platform::guarded(process->exactClass().name, [process] { process->resetAll(); });
    });
}

void EntityComponentCore::destroy() {
    const Ref<EntityComponentCore> self(this);
    // While the processes still know each other.
    reset();
    // Each process takes itself out of `processes_` here, which the walk bears because it goes
    // over a copy.
    forEachProcess([](Process* process) {
        platform::guarded(process->exactClass().name, [process] { process->destroy(); });
    });
}

platform::Value EntityComponentCore::debugInfo() const {
    platform::Value counts = platform::Value::object();
    for (const Ref<Process>& process : processes_) {
        counts.set(std::string(process->exactClass().name), process->numComponents());
    }
    return platform::Value::object({{"processes", counts}});
}

}  // namespace tarvex
