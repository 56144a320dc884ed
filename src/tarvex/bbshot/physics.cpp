/*
 * Steps the room's physics and keeps bodies and transforms together in both directions. A moved
 * transform pushes its place into the body, and updates write the body's place back, with a flag
 * that stops the echo. Of two spaces one is stepped a frame: the room, or the virtual space while
 * an operation is set. The process's start creates both and so must come before the walls are
 * built, as a wall goes into both.
 */
#include "tarvex/bbshot/physics.h"

#include <sstream>

#include "tarvex/bbshot/aim_and_shoot.h"

namespace tarvex {

void PhysicsGroups::ignore(std::vector<std::uint32_t> groups, PhysicsFilter& filter) {
    for (const std::uint32_t group : groups) filter.mask &= ~group;
}

// A flip, not a switch-on: with mask 8, group 16 gives 24, and a second call gives 8 again.
void PhysicsGroups::collide(std::vector<std::uint32_t> groups, PhysicsFilter& filter) {
    for (const std::uint32_t group : groups) filter.mask ^= group;
}

// The new body is in no space and knows no entity until handling sets both.
void PhysicsComponent::init(PhysicsBody::Type type, Point position) {
    if (body_) body_->setSpace(nullptr);
    body_ = make<PhysicsBody>(type, position);
}

void PhysicsComponent::sensorState(bool enabled) {
    forEachShape([enabled](PhysicsShape& shape) { shape.sensor = enabled; });
}

void PhysicsComponent::addMask(std::uint32_t bits) {
    forEachShape([bits](PhysicsShape& shape) { shape.filter.mask |= bits; });
}

void PhysicsComponent::removeMask(std::uint32_t bits) {
    forEachShape([bits](PhysicsShape& shape) { shape.filter.mask &= ~bits; });
}

// The old transform lets go first, so that only one drives the body. On binding, the body takes
// the transform's place, not the other way round.
void PhysicsComponent::syncTransform(TransformComponent* transform) {
    const Callback<> listener{this, &PhysicsComponent::followTransform};
    if (transform_) transform_->removeChangeListener(listener);
    transform_ = transform;
    if (!transform_) return;
    transform_->addChangeListener(listener);
    followTransform();
}

void PhysicsComponent::followTransform() {
    if (blocked_ || !body_) return;
    body_->setPosition(transform_->getPoint());
    if (body_->type() != PhysicsBody::Type::fixed) body_->setRotation(transform_->angle());
}

void PhysicsComponent::updateTransform() {
    if (!transform_ || !body_) return;
    // Setting point and angle with tracking off leaves one notice, sent by hand. followTransform
    // is among its listeners, and blocked_ keeps it from writing the same values back to the body.
    blocked_ = true;
    transform_->tracking = false;
    transform_->setPoint(body_->position());
    transform_->setAngle(body_->rotation());
    transform_->tracking = true;
    transform_->callChangeListeners();
    blocked_ = false;
}

// The other component must still have a body. The copy answers to no entity until it is handled.
void PhysicsComponent::copyFrom(const PhysicsComponent& other) {
    if (body_) body_->setSpace(nullptr);
    body_ = other.body_->copy();
    body_->setUserData(PhysicsProcess::ENTITY, nullptr);
    body_->setSpace(other.body_->space());
}

void PhysicsComponent::setBody(const Ref<PhysicsBody>& body) {
    // Read before the old body leaves, or the space would be lost. Without an old body, the new
    // one ends up in no space.
    PhysicsSpace* space = body_ ? body_->space() : nullptr;
    if (body_) body_->setSpace(nullptr);
    body_ = body;
    if (body_) body_->setSpace(space);
}

void PhysicsComponent::setPosition(Point position) {
    if (!body_) return;
    body_->setPosition(position);
    updateTransform();
}

// Unbinds in both directions, so later moves of the transform no longer reach here; a second call
// does nothing.
void PhysicsComponent::destroy() {
    if (body_) {
        body_->setUserData(PhysicsProcess::ENTITY, nullptr);
        body_->setSpace(nullptr);
    }
    syncTransform(nullptr);
    body_ = nullptr;
}

PhysicsProcess::PhysicsProcess(double stepDeltaTime, double gravityX, double gravityY)
    : deltaTime(stepDeltaTime), gravity_{gravityX, gravityY} {}

Entity* PhysicsProcess::entityOf(const PhysicsBody& body) {
    return static_cast<Entity*>(body.userData(ENTITY));
}

void PhysicsProcess::start() {
    space_ = make<PhysicsSpace>(gravity_);
    if (!virtualSpace_) virtualSpace_ = make<PhysicsSpace>(gravity_);
}

void PhysicsProcess::reset() {
    if (debug_) debug_->clear();
    if (space_) space_->clear();
    if (virtualSpace_) virtualSpace_->clear();
    debugging_ = false;
    operation_ = nullptr;
}

PhysicsComponent* PhysicsProcess::onEntityConnected(Entity* entity) {
    auto* component = entity->retrieve<PhysicsComponent>();
    handle(component, entity);
    return component;
}

void PhysicsProcess::onHandlingStarted(PhysicsComponent* component, Entity* owner) {
    component->body()->setUserData(ENTITY, owner);
    // A body that already has a space, say from copyFrom, stays there.
    if (!component->body()->space()) component->body()->setSpace(space_.get());
    if (auto* transform = owner->get<TransformComponent>()) component->syncTransform(transform);
}

void PhysicsProcess::onHandlingOver(Entity*, PhysicsComponent* component) {
    if (component->body()) component->body()->setSpace(nullptr);
}

void PhysicsProcess::removeEntityNotification(Entity*, PhysicsComponent* component) { component->destroy(); }

void PhysicsProcess::updateBefore() {
    if (operation_) {
        virtualSpace_->step(deltaTime);
        continueSimulation();
    } else {
        // This reference holds the space through the step, even if a callback replaces space_.
        const Ref<PhysicsSpace> space = space_;
        space->step(deltaTime);
    }
    if (debug_ && debugging_) {
        debug_->clear();
        debug_->draw(*space_);
        debug_->draw(*virtualSpace_);
        debug_->flush();
    }
}

void PhysicsProcess::updateComponent(Entity*, PhysicsComponent* component) {
    if (!component->body()) return;
    component->updateTransform();
    // velocity() reads this stored value, so an impulse shows there only after the next update.
    component->iVelocity_ = component->body()->velocity();
}

void PhysicsProcess::checkNoSimulation() const {
    if (operation_) throw platform::ThrowError("Одновременно можно производить лишь одну симуляцию.");
}

// An error ends the trial too, or the room would stand still for ever.
bool PhysicsProcess::continueSimulation() {
    // A copy runs, since the operation may set off a reset that clears operation_ under it.
    const Operation operation = operation_;
    bool goesOn = false;
    platform::guarded("simulation", [&] { goesOn = operation(); });
    if (!goesOn) operation_ = nullptr;
    return goesOn;
}

PhysicsSpace* PhysicsProcess::simulate(Operation operation) {
    checkNoSimulation();
    operation_ = std::move(operation);
    return virtualSpace_.get();
}

void PhysicsProcess::simulateInFrame(Operation operation) {
    constexpr int stepsInACall = 1002;
    checkNoSimulation();
    operation_ = std::move(operation);
    // The operation is asked before each step: if it refuses on the third call, two steps are
    // done. If 1002 steps, about 16.7 seconds at 1/60, do not suffice, it stays set and
    // updateBefore carries it on frame by frame.
    for (int step = 0; step < stepsInACall && continueSimulation(); ++step) virtualSpace_->step(deltaTime);
}

DebugDrawing& PhysicsProcess::initDebug() {
    debug_ = std::make_unique<DebugDrawing>();
    return *debug_;
}

void PhysicsProcess::setDebugging(bool on) {
    debugging_ = on;
    if (debug_) debug_->display()->setVisible(on);
}

std::string CollisionComponent::info() const {
    std::ostringstream out;
    const auto line = [&out](std::string_view name, const std::string& value) {
        out << "\n      " << name << " = " << value;
    };
    const auto place = [](const std::optional<Point>& p) {
        if (!p) return std::string("null");
        std::ostringstream text;
        text << "(x=" << p->x << ", y=" << p->y << ")";
        return text.str();
    };
    const auto entity = [](const Weak<Entity>& e) {
        return e ? "Entity " + std::to_string(e->id()) : "null";
    };
    line("point", place(point));
    line("power", place(power));
    line("bullet", entity(bullet));
    line("member", entity(member));
    line("newItemLine", std::to_string(newItemLine));
    line("newItemOrder", std::to_string(newItemOrder));
    line("breakConnection", breakConnection ? "true" : "false");
    return out.str();
}

// ---- The room ----

namespace {

constexpr double thickness = 50;
constexpr double heightAboveRoom = 10050;  // bubbles fly and hang far above the screen

}  // namespace

// Only the size of the box places the walls; its corner does not shift them.
void WallsProcess::buildRoom(const Rect& roomBox) {
    box_ = roomBox;
    createLeftWall(0, box_.height);
    createRightWall(box_.width, box_.height);
    createFloor(box_.height, box_.width);
    createRoof(0, box_.width);
}

Entity* WallsProcess::createWall(std::string_view type, Point corner, double width, double height) {
    PhysicsProcess* physics = shooterOf(*this)->physicWorld();
    Entity* wall = core()->spawn();
    const auto component = make<PhysicsComponent>();
    component->init(PhysicsBody::Type::fixed);
    component->addShape(PhysicsShape::rectangle(width, height, {1, 1}, {PhysicsGroups::WALLS, ~0U}));
    component->body()->addCallbackType(WALLS_CB_TYPE);
    component->body()->setUserData(WALLS, wall);
    wall->add(component);
    component->setPosition(corner);
    wall->add<WallComponent>(type);
    physics->handle(component.get(), wall);
    // Copied last, so that the twin for trial runs has the shape, place and callback type.
    component->body()->copy()->setSpace(physics->virtualSpace());
    return wall;
}

// For x 0 and height 600 the wall covers x from -50 to 0 and y from -10050 to 650, the floor's
// lower edge.
Entity* WallsProcess::createLeftWall(double x, double roomHeight) {
    leftWall_ = createWall(WallComponent::LEFT, {x - thickness, -heightAboveRoom}, thickness,
                           roomHeight + heightAboveRoom + thickness);
    return leftWall_.get();
}

Entity* WallsProcess::createRightWall(double x, double height) {
    rightWall_ = createWall(WallComponent::RIGHT, {x, -heightAboveRoom}, thickness,
                            height + heightAboveRoom + thickness);
    return rightWall_.get();
}

// One thickness more on either side closes the corners: width 400 gives a floor from -50 to 450.
Entity* WallsProcess::createFloor(double y, double width) {
    floor_ = createWall(WallComponent::FLOOR, {-thickness, y}, width + 2 * thickness, thickness);
    return floor_.get();
}

Entity* WallsProcess::createRoof(double y, double width) {
    roof_ = createWall(WallComponent::ROOF, {-thickness, y - thickness}, width + 2 * thickness, thickness);
    // Groups 16 and 32 leave the mask, and as both sides must agree to meet, these bodies pass the
    // roof in the room's space.
    roof_->get<PhysicsComponent>()->removeMask(PhysicsGroups::AIM_GUIDE | PhysicsGroups::FALLING);
    return roof_.get();
}

// Building again only overwrites the weak references and leaves the old walls standing, so this
// has to run first.
void WallsProcess::reset() {
    for (const Weak<Entity>& wall : {leftWall_, rightWall_, floor_, roof_}) {
        if (wall) wall->destroy();
    }
}

}  // namespace tarvex
