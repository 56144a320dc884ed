#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/physics/physics.h"
#include "tarvex/bbshot/debug_drawing.h"
#include "tarvex/bbshot/transform.h"

namespace tarvex {

using platform::CallbackType;
using platform::PhysicsBody;
using platform::PhysicsContact;
using platform::PhysicsFilter;
using platform::PhysicsShape;
using platform::PhysicsSpace;

class GridComponent;

/// Which kinds of bodies meet: two shapes collide when each one's group is in the other's mask.
struct PhysicsGroups {
    enum : std::uint32_t {
        GRID_ITEMS = 1,
        BASKETS = 2,
        BULLETS = 4,
        WALLS = 8,
        AIM_GUIDE = 16,
        FALLING = 32,
        MULTIPLIER = 64
    };

    /// Clears the groups from the filter's mask: bodies of these groups are passed through.
    static void ignore(std::vector<std::uint32_t> groups, PhysicsFilter& filter);
    /// Flips the groups in the filter's mask: it meets those that it has ignored, and the other way round.
    static void collide(std::vector<std::uint32_t> groups, PhysicsFilter& filter);
};

/// Ties an entity to a rigid body: the body follows the transform when the game moves the entity, the
/// transform follows the body when physics does.
class PhysicsComponent final : public Object, public IComponent {
public:
    PhysicsComponent() : body_(make<PhysicsBody>()) {}

    /// A new body without shapes; the former one leaves its space.
    void init(PhysicsBody::Type type = PhysicsBody::Type::dynamic, Point position = {});
    void addShape(PhysicsShape shape) { body_->addShape(std::move(shape)); }
    template <class F>
    void forEachShape(F&& edit) {
        body_->editShapes(std::forward<F>(edit));
    }
    /// Every shape becomes a sensor, or solid again.
    void sensorState(bool enabled);
    void addMask(std::uint32_t bits);
    void removeMask(std::uint32_t bits);
    void impulse(double x = 0, double y = 0) { body_->applyImpulse({x, y}); }

    void syncTransform(TransformComponent* transform);
    /// Writes the body's place into the transform, which tells its listeners once.
    void updateTransform();
    /// Takes a copy of the other's body, in that body's space.
    void copyFrom(const PhysicsComponent& other);

    /// Null after `destroy`.
    PhysicsBody* body() const { return body_.get(); }
    /// The new body takes the place of the former one in its space.
    void setBody(const Ref<PhysicsBody>& body);
    double x() const { return position().x; }
    double y() const { return position().y; }
    Point position() const { return body_ ? body_->position() : Point(); }
    void setX(double x) { setPosition({x, y()}); }
    void setY(double y) { setPosition({x(), y}); }
    void setPosition(Point position);
    /// As the last frame left it.
    double velocityX() const { return iVelocity_.x; }
    double velocityY() const { return iVelocity_.y; }
    Point velocity() const { return iVelocity_; }

    void destroy();

private:
    friend class PhysicsProcess;
    void followTransform();

    Ref<PhysicsBody> body_;
    Ref<TransformComponent> transform_;
    bool blocked_ = false;  // while it writes the transform itself
    Point iVelocity_;
};

/// The physics of the room: one step a frame, and every handled body in step with its transform.
class PhysicsProcess final : public ShooterProcess<PhysicsComponent> {
public:
    static constexpr std::string_view ENTITY = "entity";  // under which a body knows its entity

    explicit PhysicsProcess(double stepDeltaTime = 1.0 / 60, double gravityX = 0, double gravityY = 600);

    const double deltaTime;
    const Ref<CallbackType> bubblesCbType = make<CallbackType>();
    const Ref<CallbackType> bulletCbType = make<CallbackType>();

    PhysicsSpace* space() const { return space_.get(); }
    /// A second space for trial runs. It holds the walls.
    PhysicsSpace* virtualSpace() const { return virtualSpace_.get(); }
    /// The entity of a body, or null.
    static Entity* entityOf(const PhysicsBody& body);

    /// While a trial runs, the room stands still and the virtual space is stepped, until the operation
    /// answers false.
    using Operation = std::function<bool()>;
    PhysicsSpace* simulate(Operation operation);
    /// The same within the call, as far as that goes in 1002 steps.
    void simulateInFrame(Operation operation);
    bool simulation() const { return static_cast<bool>(operation_); }

    /// A new debug picture takes the place of the former one.
    DebugDrawing& initDebug();
    DebugDrawing* debugWrapper() const { return debug_.get(); }
    Ref<platform::DisplayObject> debugDisplay() const { return debug_ ? debug_->display() : nullptr; }
    bool debugging() const { return debugging_; }
    void setDebugging(bool on);

protected:
    void start() override;
    void reset() override;
    PhysicsComponent* onEntityConnected(Entity* entity) override;
    void onHandlingStarted(PhysicsComponent* component, Entity* owner) override;
    void onHandlingOver(Entity* entity, PhysicsComponent* component) override;
    void removeEntityNotification(Entity* entity, PhysicsComponent* component) override;
    void updateBefore() override;
    void updateComponent(Entity* entity, PhysicsComponent* component) override;

private:
    void checkNoSimulation() const;
    bool continueSimulation();

    const Point gravity_;
    Ref<PhysicsSpace> space_;
    Ref<PhysicsSpace> virtualSpace_;
    Operation operation_;
    std::unique_ptr<DebugDrawing> debug_;
    bool debugging_ = false;
};

/// One contact of a bullet.
class CollisionComponent final : public Object {
public:
    std::optional<Point> point;  // the first of the contact; of a collision only
    std::optional<Point> power;  // its normal
    Ref<GridComponent> grid;     // of the touched bubble
    Weak<Entity> bullet;
    Weak<Entity> member;  // what it touched: a bubble or a wall
    int newItemLine = 0;  // where the bullet was placed
    int newItemOrder = 0;
    bool breakConnection = false;  // set by a "collideStart" listener: the bullet does not join
    PhysicsContact::Kind type = PhysicsContact::Kind::collision;

    std::string info() const;
};

/// Marks a wall of the room.
class WallComponent final : public Object {
public:
    static constexpr std::string_view LEFT = "left";
    static constexpr std::string_view RIGHT = "right";
    static constexpr std::string_view FLOOR = "floor";
    static constexpr std::string_view ROOF = "roof";

    explicit WallComponent(std::string_view type) : type_(type) {}
    std::string_view type() const { return type_; }

private:
    std::string_view type_;
};

/// Builds the room: four walls around it, in coordinates that begin at its corner.
class WallsProcess final : public Process {
public:
    static constexpr std::string_view WALLS = "walls";

    void buildRoom(const Rect& roomBox);
    Entity* createLeftWall(double x, double roomHeight);
    Entity* createRightWall(double x, double height);
    Entity* createFloor(double y, double width);
    Entity* createRoof(double y, double width);

    Entity* leftWall() const { return leftWall_.get(); }
    Entity* rightWall() const { return rightWall_.get(); }
    Entity* floor() const { return floor_.get(); }
    Entity* roof() const { return roof_.get(); }
    double roomWidth() const { return box_.width; }
    double roomHeight() const { return box_.height; }
    double roomLeft() const { return box_.left(); }
    double roomTop() const { return box_.top(); }
    double roomRight() const { return box_.right(); }
    double roomBottom() const { return box_.bottom(); }
    const Ref<CallbackType> WALLS_CB_TYPE = make<CallbackType>();

protected:
    void reset() override;

private:
    Entity* createWall(std::string_view type, Point corner, double width, double height);

    Weak<Entity> leftWall_;
    Weak<Entity> rightWall_;
    Weak<Entity> floor_;
    Weak<Entity> roof_;
    Rect box_;
};

}  // namespace tarvex
