#pragma once

#include <cstdint>
#include <limits>
#include <vector>

#include "platform/facade/notification.h"

namespace tarvex {

/// Told when a pool gives the object out and takes it back.
class IImmortal {
public:
    virtual ~IImmortal() = default;
    /// At every take, of a new object too, with the arguments queued for it.
    virtual void onUse(const std::vector<platform::Body>& arguments) = 0;
    virtual void onSave() = 0;
};

/// Keeps objects of one class and gives them out again, the last returned first, and none that somebody still
/// holds. A life ends with the return and begins anew with the next take. For objects that are dear to make
/// (entities, views with buffers of their own); everything else is simply made and freed.
class Pool {
public:
    explicit Pool(const platform::Class* type);
    /// The one pool of a class that all code shares.
    static Pool& getGlobal(const platform::Class& type);
    template <class T>
    static Pool& getGlobal() {
        return getGlobal(platform::classOf<T>());
    }

    /// The most objects that the pool keeps; more are let go.
    std::int32_t limit = std::numeric_limits<std::int32_t>::max();

    void put(const platform::Ref<platform::Object>& object);
    /// Queues an argument for the `onUse` of the next take.
    Pool& a(platform::Body argument);
    platform::Ref<platform::Object> get();
    template <class T>
    platform::Ref<T> get() {
        return platform::refCast<T>(get());
    }
    /// Passes the arguments to the constructor when a new object is needed.
    template <class T, class... Args>
    platform::Ref<T> getWithParams(Args&&... args) {
        return hasFree() ? get<T>() : platform::make<T>(std::forward<Args>(args)...);
    }

    const platform::Class& type() const { return *type_; }
    std::int32_t inPool() const { return static_cast<std::int32_t>(kept_.size()); }
    /// Lets all kept objects go.
    void dispose();

private:
    /// Whether it keeps an object that nobody else holds.
    bool hasFree() const;

    const platform::Class* type_;
    std::vector<platform::Ref<platform::Object>> kept_;
    std::vector<platform::Body> arguments_;
};

/// One of those that the settings have had made ahead (`PoolProxy`), else a new one.
template <class T>
platform::Ref<T> madeAhead() {
    static Pool& pool = Pool::getGlobal<T>();
    return pool.getWithParams<T>();
}

}  // namespace tarvex
