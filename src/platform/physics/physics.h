#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/core/callback.h"
#include "platform/core/geometry.h"
#include "platform/core/object.h"

class b2Body;

namespace platform {

class PhysicsSpace;

/// Two shapes collide when the group of each shares a bit with the mask of the other. A sensor meets
/// everything.
struct PhysicsFilter {
    std::uint32_t group = 1;
    std::uint32_t mask = ~0U;

    bool meets(const PhysicsFilter& other) const {
        return (group & other.mask) != 0 && (other.group & mask) != 0;
    }
};

/// Two materials combine by product.
struct PhysicsMaterial {
    double elasticity = 0;
    double dynamicFriction = 1;
};

/// A circle around the body's position, or a convex polygon given by its corners relative to it.
struct PhysicsShape {
    double radius = 0;
    std::vector<Point> corners;
    PhysicsMaterial material;
    PhysicsFilter filter;
    bool sensor = false;  // reports contacts, stops nothing

    bool isCircle() const { return corners.empty(); }

    static PhysicsShape circle(double radius, PhysicsMaterial material = {}, PhysicsFilter filter = {});
    static PhysicsShape rectangle(double width, double height, PhysicsMaterial material = {},
                                  PhysicsFilter filter = {});
    /// The convex hull of the points: any outline will do. Points that span no area give a small circle.
    static PhysicsShape polygon(std::vector<Point> points, PhysicsMaterial material = {},
                                PhysicsFilter filter = {});
};

/// Marks bodies, so that listeners can ask for the contacts of one kind of body.
class CallbackType final : public Object {};

/// A rigid body in points, seconds and radians. It keeps its state outside any space too, and may be changed
/// at any time, also by a contact listener.
class PhysicsBody final : public Object {
public:
    enum class Type { fixed, kinematic, dynamic };

    explicit PhysicsBody(Type type = Type::dynamic, Point position = {}) : type_(type), position_(position) {}
    ~PhysicsBody() override;

    Type type() const { return type_; }
    void setType(Type type);

    Point position() const { return position_; }
    void setPosition(Point position);
    double rotation() const { return rotation_; }
    void setRotation(double angle);
    Point velocity() const { return velocity_; }
    void setVelocity(Point velocity);
    double angularVelocity() const { return angularVelocity_; }
    void setAngularVelocity(double velocity);

    /// Gravity pulls with the force of this mass, whatever the body weighs. Its own mass unless set.
    double gravityMass() const { return gravityMass_.value_or(mass()); }
    void setGravityMass(double mass);
    /// π r² / 1000 for a circle, and by the same measure for a polygon.
    double mass() const;
    /// Resistance to turning: ½ m r² for a circle.
    double moment() const;

    /// A fast body without gravity is a shot: it is moved by the exact sweep that also draws the aim line,
    /// and bounces as the line does.
    bool fast() const { return fast_; }
    void setFast(bool fast);

    void applyImpulse(Point impulse);
    /// At a point of the world, which also changes the spin at once.
    void applyImpulse(Point impulse, Point at);

    /// Pins the centre to a point of the world: the body only turns from then on, until it leaves its space.
    void pin(Point at);
    void unpin();
    bool pinned() const { return pinned_; }

    const std::vector<PhysicsShape>& shapes() const { return shapes_; }
    void addShape(PhysicsShape shape);
    /// Changes every shape in place.
    template <class F>
    void editShapes(F&& edit) {
        for (PhysicsShape& shape : shapes_) edit(shape);
        shapesChanged();
    }
    /// The upright box around all shapes.
    Rect bounds() const;

    void addCallbackType(const Ref<CallbackType>& type);
    void removeCallbackType(const CallbackType* type);
    bool hasCallbackType(const CallbackType* type) const;

    void setUserData(std::string_view key, Object* value);  // null takes the key away
    Object* userData(std::string_view key) const;

    PhysicsSpace* space() const { return space_; }
    void setSpace(PhysicsSpace* space);

    /// A copy outside any space: shapes, callback types and user data included.
    Ref<PhysicsBody> copy() const;

    /// The bodies it touches, those included that it touched only for a moment during the last step.
    std::vector<Ref<PhysicsBody>> contacts() const;

private:
    friend class PhysicsSpace;

    bool isShot() const { return type_ == Type::dynamic && fast_ && !pinned_ && gravityMass_ == 0.0; }
    void shapesChanged();
    void rebuild() { stale_ = true; }

    Type type_;
    Point position_;
    double rotation_ = 0;
    Point velocity_;
    double angularVelocity_ = 0;
    std::optional<double> gravityMass_;
    bool fast_ = false;
    bool pinned_ = false;
    std::vector<PhysicsShape> shapes_;
    std::vector<Ref<CallbackType>> callbackTypes_;
    std::vector<std::pair<std::string, Weak<Object>>> userData_;

    PhysicsSpace* space_ = nullptr;        // written by the space alone
    b2Body* shadow_ = nullptr;             // the same body in the solver, where that has to know it
    bool stale_ = true;                    // the shadow must be made anew
    bool moved_ = false;                   // the shadow must be put in place
    double reach_ = 0;                     // no shape lies farther from the position
    std::vector<Weak<PhysicsBody>> felt_;  // what a shot touched through a sensor at the end of the last step
};

/// The beginning of a touch, told after the step in which it happened.
struct PhysicsContact {
    enum class Kind { collision, sensor, fluid };

    Ref<PhysicsBody> first;  // carries the callback type that was asked for
    Ref<PhysicsBody> second;
    Kind kind = Kind::collision;
    Point point;   // where they touch
    Point normal;  // from the second body towards the first
    double impulse = 0;
};

/// Where a moving circle first touches something.
struct PhysicsHit {
    double part = 0;  // of the way, 0 to 1
    Point centre;     // of the circle at that moment
    Point point;      // on the touched surface
    Point normal;     // from there towards the centre
    PhysicsBody* body = nullptr;
};

class PhysicsSpace final : public Object {
public:
    explicit PhysicsSpace(Point gravity = {});
    ~PhysicsSpace() override;

    /// Moves everything on by `seconds`, then tells the contacts that began. Listeners may change the world.
    void step(double seconds, int velocityIterations = 10, int positionIterations = 10);
    /// Every body leaves and every listener is dropped.
    void clear();

    /// Hears the beginning of every contact between a body of type `one` and one of type `other` (null: any
    /// body).
    void addBeginListener(const CallbackType* one, const CallbackType* other,
                          const Callback<const PhysicsContact&>& listener);
    bool hasBeginListener(const Callback<const PhysicsContact&>& listener) const;

    /// The exact way of a circle, other bodies taken as standing. Sensors stop nothing, nor does what the
    /// circle already moves away from.
    std::optional<PhysicsHit> sweep(Point from, Point way, double radius, const PhysicsFilter& filter,
                                    const PhysicsBody* except = nullptr) const;

    const std::vector<Ref<PhysicsBody>>& bodies() const { return bodies_; }

private:
    friend class PhysicsBody;
    struct Solver;  // the library behind it
    struct Listener {
        const CallbackType* one;
        const CallbackType* other;
        Callback<const PhysicsContact&> callback;
    };

    void enter(PhysicsBody* body);
    void leave(PhysicsBody* body);
    void solve(double seconds, int velocityIterations, int positionIterations);
    void fly(PhysicsBody& shot, double seconds);
    void feel(PhysicsBody& shot, Point from, Point way);
    void tellContacts();

    Point gravity_;
    std::vector<Ref<PhysicsBody>> bodies_;
    std::vector<Listener> listeners_;
    std::vector<PhysicsContact> begun_;
    std::unique_ptr<Solver> solver_;
};

}  // namespace platform
