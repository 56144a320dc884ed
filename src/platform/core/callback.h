#pragma once

#include <cstddef>
#include <memory>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/core/object.h"

namespace platform {

namespace detail {

/// Calls with as many of the offered arguments as the callee takes.
template <std::size_t N, class F, class Tuple>
void callWithFirst(F&& function, Tuple& offered) {
    constexpr bool fits = []<std::size_t... I>(std::index_sequence<I...>) {
        return std::is_invocable_v<F, std::tuple_element_t<I, Tuple>...>;
    }(std::make_index_sequence<N>());
    if constexpr (fits) {
        [&]<std::size_t... I>(std::index_sequence<I...>) {
            static_cast<void>(std::forward<F>(function)(std::get<I>(offered)...));
        }(std::make_index_sequence<N>());
    } else {
        static_assert(N > 0, "the callback takes other arguments than it is offered");
        if constexpr (N > 0) callWithFirst<N - 1>(std::forward<F>(function), offered);
    }
}

template <class F, class... Args>
void callFitting(F&& function, Args&... args) {
    std::tuple<Args&...> offered(args...);
    callWithFirst<sizeof...(Args)>(std::forward<F>(function), offered);
}

}  // namespace detail

/// The one type for listeners: `{this, &Window::onReady}` or `{this, lambda}`. It belongs to the life of its
/// owner and does nothing once that is over. Two are equal when they name the same member of the same life;
/// a lambda equals only its own copies. The callee may take fewer arguments than it is offered.
template <class... Args>
class Callback {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}

    template <class T, class Result, class C, class... Taken>
    Callback(T* owner, Result (C::*member)(Taken...))
        : body_(new Member(owner, static_cast<C*>(owner), member)) {}
    template <class T, class Result, class C, class... Taken>
    Callback(T* owner, Result (C::*member)(Taken...) const)
        : body_(new Member(owner, static_cast<C*>(owner), member)) {}
    template <class T, class F>
        requires(!std::is_member_pointer_v<F>)
    Callback(T* owner, F function) : body_(new Function<F>(ownerLife(owner), true, std::move(function))) {}

    /// A callback that takes fewer arguments serves where more are offered.
    template <class... Fewer>
        requires(sizeof...(Fewer) < sizeof...(Args))
    Callback(const Callback<Fewer...>& other) {
        if (other.isSet()) body_ = std::shared_ptr<const Body>(new Narrowed<Fewer...>(other));
    }

    /// For `main` and for tests: lives as long as it is registered.
    template <class F>
    static Callback unowned(F function) {
        Callback made;
        made.body_ = std::shared_ptr<const Body>(new Function<F>(LifeRef(), false, std::move(function)));
        return made;
    }

    void operator()(Args... args) const {
        if (!body_) return;
        const std::shared_ptr<const Body> body = body_;  // it may be unregistered while it runs
        const Ref<Object> owner = body->life.object();
        if (body->owned && !owner) return;
        body->call(args...);
    }

    bool isSet() const { return body_ != nullptr; }
    /// Whether a call would still reach anybody.
    explicit operator bool() const { return body_ && (!body_->owned || body_->life.object()); }
    Object* owner() const { return body_ ? body_->life.object() : nullptr; }

    bool operator==(const Callback& other) const {
        return body_ == other.body_ || (body_ && other.body_ && body_->same(*other.body_));
    }

private:
    template <class... Others>
    friend class Callback;

    struct Body {
        Body(LifeRef ownerLife, bool hasOwner) : life(std::move(ownerLife)), owned(hasOwner) {}
        virtual ~Body() = default;
        virtual void call(Args&... args) const = 0;
        virtual bool same(const Body&) const { return false; }
        LifeRef life;
        bool owned;
    };

    template <class C, class M>
    struct Member final : Body {
        template <class T>
        Member(T* owner, C* object, M method)
            : Body(ownerLife(owner), true), target(object), member(method) {}
        void call(Args&... args) const override {
            detail::callFitting(
                [this]<class... Taken>(
                    Taken&... taken) -> decltype((static_cast<void>((target->*member)(taken...)))) {
                    static_cast<void>((target->*member)(taken...));
                },
                args...);
        }
        bool same(const Body& other) const override {
            const auto* its = dynamic_cast<const Member*>(&other);
            return its && its->life == this->life && its->target == target && its->member == member;
        }
        C* target;
        M member;
    };
    template <class T, class C, class M>
    Member(T*, C*, M) -> Member<C, M>;

    template <class F>
    struct Function final : Body {
        Function(LifeRef ownerLife, bool hasOwner, F code)
            : Body(std::move(ownerLife), hasOwner), function(std::move(code)) {}
        void call(Args&... args) const override { detail::callFitting(function, args...); }
        mutable F function;
    };

    template <class... Fewer>
    struct Narrowed final : Body {
        explicit Narrowed(const Callback<Fewer...>& callback)
            : Body(callback.body_->life, callback.body_->owned), inner(callback) {}
        void call(Args&... args) const override { detail::callFitting(inner, args...); }
        bool same(const Body& other) const override {
            const auto* its = dynamic_cast<const Narrowed*>(&other);
            return its && its->inner == inner;
        }
        Callback<Fewer...> inner;
    };

    template <class T>
    static LifeRef ownerLife(T* owner) {
        if constexpr (std::is_base_of_v<Object, T>) {
            return owner->life();
        } else {
            return dynamic_cast<Object*>(owner)->life();
        }
    }

    std::shared_ptr<const Body> body_;
};

/// The listeners of one event. A dispatch calls those that were there when it began, in order, and skips the
/// ones removed meanwhile; the list itself may go while it is walked.
template <class... Args>
class ListenerList {
public:
    /// A listener that is already there stays where it is; false then.
    bool add(Callback<Args...> listener) {
        if (!listener || contains(listener)) return false;
        if (!entries_) entries_ = std::make_shared<Entries>();
        entries_->forgetDead();
        entries_->list.push_back(std::move(listener));
        return true;
    }

    bool remove(const Callback<Args...>& listener) {
        if (!entries_) return false;
        for (auto& entry : entries_->list) {
            if (entry.isSet() && entry == listener) {
                entry = nullptr;
                entries_->forgetDead();
                return true;
            }
        }
        return false;
    }

    void clear() {
        if (!entries_) return;
        for (auto& entry : entries_->list) entry = nullptr;
        entries_->forgetDead();
    }

    bool contains(const Callback<Args...>& listener) const {
        if (!entries_) return false;
        for (const auto& entry : entries_->list) {
            if (entry && entry == listener) return true;
        }
        return false;
    }

    bool empty() const { return size() == 0; }
    std::size_t size() const {
        std::size_t count = 0;
        if (entries_) {
            for (const auto& entry : entries_->list) count += entry ? 1U : 0U;
        }
        return count;
    }

    /// An error of a listener reaches the caller; the listeners after it are not called.
    void dispatch(Args... args) const {
        walk([&](const Callback<Args...>& listener) { listener(args...); });
    }

    /// Hands each listener to `visit`, for callers that guard every call by itself.
    template <class F>
    void walk(F&& visit) const {
        if (!entries_) return;
        const std::shared_ptr<Entries> entries = entries_;
        const typename Entries::Walk walking(*entries);
        for (std::size_t i = 0, count = entries->list.size(); i < count; ++i) {
            const Callback<Args...> listener = entries->list[i];
            if (listener) visit(listener);
        }
    }

private:
    struct Entries {
        std::vector<Callback<Args...>> list;
        int walks = 0;

        struct Walk {
            explicit Walk(Entries& entries) : walked(entries) { ++walked.walks; }
            ~Walk() { --walked.walks; }
            Entries& walked;
        };
        void forgetDead() {
            if (walks == 0) std::erase_if(list, [](const auto& entry) { return !entry; });
        }
    };
    std::shared_ptr<Entries> entries_;
};

}  // namespace platform
