#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "platform/core/object.h"
#include "platform/core/value.h"

namespace platform {

/// What a notification carries: nothing, plain data, or an object.
class Body {
public:
    Body() = default;
    Body(std::nullptr_t) {}
    template <class T>
        requires std::is_constructible_v<Value, T&&>
    Body(T&& value) : value_(std::forward<T>(value)) {}
    template <class T>
    Body(const Ref<T>& object) : object_(refCast<Object>(object)) {}

    const Value& value() const { return value_; }
    template <class T>
    T* object() const {
        return dynamic_cast<T*>(object_.get());
    }
    bool empty() const { return !object_ && !value_.isSet(); }

private:
    Value value_;
    Ref<Object> object_;
};

class Notification {
public:
    Notification(std::string_view name, Body body, std::string_view type)
        : name_(name), type_(type), body_(std::move(body)) {}

    const std::string& name() const { return name_; }
    /// Empty when the sender gave none.
    const std::string& type() const { return type_; }
    const Body& body() const { return body_; }
    /// The body as an object of the class, or null when it is something else.
    template <class T>
    T* body() const {
        return body_.object<T>();
    }
    const Value& value() const { return body_.value(); }

private:
    std::string name_;
    std::string type_;
    Body body_;
};

}  // namespace platform
