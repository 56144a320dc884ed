#pragma once

#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "platform/core/callback.h"
#include "platform/tween/ease.h"

namespace platform {

/// An object whose numbers can be moved by their names, beside those that every view has (x, y, pivotX,
/// pivotY, scaleX, scaleY, scale, rotation, alpha, width, height, visible).
class Tweenable {
public:
    virtual ~Tweenable() = default;
    /// Nothing and false where there is no such number.
    virtual std::optional<double> tweenedNumber(std::string_view name) const = 0;
    virtual bool setTweenedNumber(std::string_view name, double value) = 0;
};

/// Sets such a number at once; false where the object has none of the name.
bool setNumber(Object& target, std::string_view name, double value);

/// One number of the target, and where it goes.
class Goal {
public:
    template <class Number>
        requires std::is_arithmetic_v<Number>
    Goal(std::string_view name, Number to) : name_(name), values_{static_cast<double>(to)} {}
    /// A number of the target itself, or of something that lives as long.
    Goal(double& number, double to);
    /// Gets whole values, cut.
    Goal(int& number, int to);
    template <class T>
    Goal(T* object, double (T::*get)() const, void (T::*set)(double), double to)
        : get_([=] { return (object->*get)(); }),
          set_([=](double value) { (object->*set)(value); }),
          values_{to} {}

    /// Smoothly from the first value through all others to the last.
    static Goal through(std::string_view name, std::vector<double> values);
    /// From `start` to `end`, bent towards `control`.
    static Goal bent(std::string_view name, double start, double control, double end);

private:
    friend class Tween;
    enum class Way { straight, through, bent };
    double at(double part) const;

    std::string name_;
    std::function<double()> get_;
    std::function<void(double)> set_;
    std::vector<double> values_;  // the straight way gets its first value when it begins
    Way way_ = Way::straight;
};

/// Moves numbers of an object over time. It ends with the life of its target, and may be killed by anybody at
/// any moment. Tweens of one object run beside each other.
class Tween final : public Object {
public:
    static Ref<Tween> to(Object* target, double seconds, std::initializer_list<Goal> goals,
                         Ease ease = ease::standard);
    static Ref<Tween> to(Object* target, double seconds, std::vector<Goal> goals, Ease ease = ease::standard);
    /// Changes nothing, and completes.
    static Ref<Tween> wait(Object* target, double seconds) { return to(target, seconds, {}); }

    // Right after the start; they return the tween.
    Ref<Tween> ease(Ease curve);
    /// The first values are read when the delay is over.
    Ref<Tween> delay(double seconds);
    Ref<Tween> onUpdate(Callback<> f);
    Ref<Tween> onComplete(Callback<> f);
    /// It only adorns the place: while its view lies still (`DisplayObject::setStill`), it rests.
    Ref<Tween> scenery();

    /// Stops where it is, without completing.
    void kill();
    void pause() { paused_ = true; }
    void resume() { paused_ = false; }
    bool running() const { return running_; }
    void dispose() override;

    static void killAllOf(const Object* target);
    static void pauseAll();
    static void resumeAll();
    /// For the main loop.
    static void advance(double seconds);

private:
    template <class T, class... Args>
    friend Ref<T> make(Args&&... args);
    Tween(Object* target, double seconds, std::vector<Goal> goals, Ease curve);
    void begin(Object& target);
    void advanceBy(double seconds);

    Weak<Object> target_;
    std::vector<Goal> goals_;
    Callback<> onUpdate_;
    Callback<> onComplete_;
    Ease ease_;
    double seconds_;
    double elapsed_ = 0;  // below 0 during the delay
    bool begun_ = false;
    bool running_ = true;
    bool paused_ = false;
    bool scenery_ = false;
};

}  // namespace platform
