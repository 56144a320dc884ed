#pragma once

#include <cstddef>
#include <cstdint>
#include <new>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/core/class.h"

namespace platform {

class Object;

/// One span of an object's existence, from its making (or its leaving a pool) to its end. `Weak` and
/// `Callback` belong to a life, not to the memory behind it: they fall silent when the life is over.
class Life {
public:
    explicit Life(Object* object) : object_(object) {}
    Object* object() const { return object_; }

private:
    friend class Object;
    friend class LifeRef;
    Object* object_;
    std::uint32_t holders_ = 0;
};

class LifeRef {
public:
    LifeRef() = default;
    explicit LifeRef(Life* life) : life_(life) {
        if (life_) ++life_->holders_;
    }
    LifeRef(const LifeRef& other) : LifeRef(other.life_) {}
    LifeRef(LifeRef&& other) noexcept : life_(std::exchange(other.life_, nullptr)) {}
    LifeRef& operator=(LifeRef other) noexcept {
        std::swap(life_, other.life_);
        return *this;
    }
    ~LifeRef() {
        if (life_ && --life_->holders_ == 0) delete life_;
    }

    /// The living object, or null once this life is over.
    Object* object() const { return life_ ? life_->object_ : nullptr; }
    bool operator==(const LifeRef&) const = default;

private:
    friend class Object;
    Life* life_ = nullptr;
};

template <class T>
class Ref;
template <class T, class... Args>
Ref<T> make(Args&&... args);

/// The base of everything that has an identity. Objects are made by `make<T>(…)` only, counted by their
/// holders (`Ref`), and belong to one thread.
class Object {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    /// The end of work: overrides tell others and stop tweens and timers, then call their base's. May come
    /// twice.
    virtual void dispose() { endLife(); }

    /// Silences every `Weak` and `Callback` of the present life.
    void endLife();
    /// A pooled object that is given out again, or a registered one that comes back, starts anew.
    void beginLife();
    bool alive() const { return alive_; }
    LifeRef life() const;

    const Class& exactClass() const { return *class_; }
    std::uint32_t holders() const { return holders_; }

    static void operator delete(void* memory) { ::operator delete(memory); }

protected:
    Object();

private:
    template <class T, class... Args>
    friend Ref<T> make(Args&&... args);
    template <class T>
    friend class Ref;

    static void* operator new(std::size_t size) { return ::operator new(size); }
    void hold() { ++holders_; }
    void release();

    const Class* class_;
    mutable LifeRef life_;
    std::uint32_t holders_ = 1;
    bool alive_ = true;
};

/// Holds an object. `T` may also be an interface that the object implements.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* pointer) : pointer_(pointer) {
        if (pointer_) object(pointer_)->hold();
    }
    Ref(const Ref& other) : Ref(other.pointer_) {}
    Ref(Ref&& other) noexcept : pointer_(std::exchange(other.pointer_, nullptr)) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.get())) {}
    Ref& operator=(Ref other) noexcept {
        std::swap(pointer_, other.pointer_);
        return *this;
    }
    ~Ref() {
        if (pointer_) object(pointer_)->release();
    }

    T* get() const { return pointer_; }
    T* operator->() const { return pointer_; }
    T& operator*() const { return *pointer_; }
    explicit operator bool() const { return pointer_ != nullptr; }
    template <class U>
    bool operator==(const Ref<U>& other) const {
        return pointer_ == other.get();
    }
    bool operator==(const T* other) const { return pointer_ == other; }
    bool operator==(std::nullptr_t) const { return pointer_ == nullptr; }
    void reset() { *this = Ref(); }

private:
    template <class U, class... Args>
    friend Ref<U> make(Args&&... args);

    static Object* object(T* pointer) {
        if constexpr (std::is_base_of_v<Object, T>) {
            return const_cast<std::remove_const_t<T>*>(pointer);
        } else {
            return dynamic_cast<Object*>(const_cast<std::remove_const_t<T>*>(pointer));
        }
    }

    T* pointer_ = nullptr;
};

/// Knows an object without holding it; empty once the object's life is over.
template <class T>
class Weak {
public:
    Weak() = default;
    Weak(std::nullptr_t) {}
    Weak(T* pointer) : pointer_(pointer) {
        if (pointer_) life_ = asObject(pointer_)->life();
    }
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Weak(const Ref<U>& ref) : Weak(static_cast<T*>(ref.get())) {}

    T* get() const { return life_.object() ? pointer_ : nullptr; }
    Ref<T> lock() const { return Ref<T>(get()); }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }
    bool operator==(const T* other) const { return get() == other; }
    void reset() { *this = Weak(); }

private:
    static const Object* asObject(const T* pointer) {
        if constexpr (std::is_base_of_v<Object, T>) {
            return pointer;
        } else {
            return dynamic_cast<const Object*>(pointer);
        }
    }

    LifeRef life_;
    T* pointer_ = nullptr;
};

/// Makes an object and holds it while its constructor runs.
template <class T, class... Args>
Ref<T> make(Args&&... args) {
    detail::Making making(classOf<T>());
    Ref<T> made;
    made.pointer_ = new T(std::forward<Args>(args)...);
    return made;
}

inline const Class& classOf(const Object& object) { return object.exactClass(); }

/// A `Ref` to the same object seen as another class, or null when it is none.
template <class T, class U>
Ref<T> refCast(const Ref<U>& ref) {
    return Ref<T>(dynamic_cast<T*>(ref.get()));
}

}  // namespace platform
