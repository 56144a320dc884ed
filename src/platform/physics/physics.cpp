/*
 * Moves bodies through a space and tells listeners which of them began to touch. A step first runs
 * solve(), then flies the shots along exact lines and carries kinematic and pinned bodies on by
 * their velocities. Shots look ahead with sweep(), which finds the first solid shape on a way, and
 * with feel(), which notes sensors passed. Contacts are only gathered in begun_ meanwhile and told
 * at the end, when listeners may freely change the space. The geometry relies on convex polygons
 * whose corners run clockwise on a screen with y downwards, given relative to the body's position.
 */
#include "platform/physics/physics.h"

#include <algorithm>
#include <numbers>

#include "platform/core/errors.h"

namespace platform {

namespace {

// A circle of radius 10 weighs about 0.314, a rectangle of 10 by 20 weighs 0.2.
constexpr double massPerArea = 1.0 / 1000;
// Bounds the loop in fly(), so that a shot caught between two close walls cannot hold up the step;
// the time then left is dropped.
constexpr int maxBouncesInAStep = 16;

// Positive when `b` is turned clockwise from `a` on the screen: (1, 0) and (0, 1) give 1.
double cross(Point a, Point b) { return a.x * b.y - a.y * b.x; }
Point turned(Point p, double angle) {
    if (angle == 0) return p;
    const double cosine = std::cos(angle), sine = std::sin(angle);
    return {p.x * cosine - p.y * sine, p.x * sine + p.y * cosine};
}

// `part` is the share of the way covered at the touch, 0 to 1. `normal` has length 1 and points
// from what was hit towards the mover.
struct Touch {
    double part;
    Point normal;
};

// The first moment at which a moving point comes as near as `gap` to another one.
std::optional<Touch> meetPoint(Point from, Point way, Point target, double gap) {
    const Point away = from - target;
    const double approach = dot(away, way);
    // Moving away, sideways or not at all meets nothing. Past this line the way has a length, so
    // the divisions below are sound.
    if (approach >= 0) return {};
    const double square = dot(way, way);
    const double overlap = dot(away, away) - gap * gap;
    // Near enough from the start: the touch is at once. If both points coincide there is no
    // direction between them, and the normal points back against the way.
    if (overlap <= 0) {
        const double length = away.length();
        return Touch{0, length > 0 ? away / length : way * (-1 / std::sqrt(square))};
    }
    // Solves for the moment when the distance equals `gap`. From (0, 0) by (10, 0) towards (8, 0)
    // with gap 3: approach -80, square 100, overlap 55, root 900, so part is 55 / (80 + 30) = 0.5,
    // at x = 5. A negative root means that the line passes by at more than `gap`.
    const double root = approach * approach - square * overlap;
    if (root < 0) return {};
    // The stable form of the smaller solution: no difference of nearly equal numbers.
    const double part = overlap / (-approach + std::sqrt(root));
    if (part > 1) return {};
    return Touch{part, (away + way * part) / gap};
}

// Moves a circle against the outline: each edge pushed out by `radius`, and each corner as a point
// with that gap, which rounds off the ends. The earliest touch wins. Neighbouring corners must
// differ, for the length of an edge is a divisor.
std::optional<Touch> meetPolygon(Point from, Point way, const std::vector<Point>& corners, Point position,
                                 double angle, double radius) {
    std::optional<Touch> first;
    const auto keep = [&first](const std::optional<Touch>& touch) {
        if (touch && (!first || touch->part < first->part)) first = touch;
    };
    const std::size_t count = corners.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Point start = position + turned(corners[i], angle);
        const Point edge = position + turned(corners[(i + 1) % count], angle) - start;
        const double length = edge.length();
        const Point normal{edge.y / length,
                           -edge.x / length};  // outwards: the corners run clockwise on the screen
        const double approach = -dot(way, normal);
        // Only an edge that the way runs against can stop it. With height 15, radius 5 and
        // approach 20 the touch is at part 0.5. Overlap at the start is cut to part 0; a centre
        // that starts behind the edge's line is not stopped by this edge. Touches beyond the ends
        // of the edge are left to the corners.
        if (approach > 0) {
            const double height = dot(from - start, normal);
            const double part = std::max(0.0, (height - radius) / approach);
            const double along = dot(from + way * part - start, edge) / length;
            if (height >= 0 && part <= 1 && along >= 0 && along <= length) keep(Touch{part, normal});
        }
        keep(meetPoint(from, way, start, radius));
    }
    return first;
}

// For clockwise corners a point inside lies on the same side of every edge; one on the border
// counts as inside.
bool inside(Point point, const std::vector<Point>& corners) {
    for (std::size_t i = 0; i < corners.size(); ++i) {
        if (cross(corners[(i + 1) % corners.size()] - corners[i], point - corners[i]) < 0) return false;
    }
    return true;
}

// How near a way comes to a point.
double distanceToWay(Point point, Point from, Point way) {
    const double square = dot(way, way);
    // The nearest place is kept between both ends of the way. A way without length leaves the
    // distance to `from`.
    const double part = square > 0 ? std::clamp(dot(point - from, way) / square, 0.0, 1.0) : 0;
    return distance(point, from + way * part);
}

struct MassData {
    double mass = 0;
    double moment = 0;  // about the position
};
// Circles are centred on the body's position. A polygon is split into triangles between that
// position and each edge, whose masses and moments add up; an edge in line with the position adds
// nothing.
MassData massOf(const PhysicsShape& shape) {
    if (shape.isCircle()) {
        const double mass = std::numbers::pi * shape.radius * shape.radius * massPerArea;
        return {mass, mass * shape.radius * shape.radius / 2};
    }
    MassData sum;
    for (std::size_t i = 0; i < shape.corners.size(); ++i) {
        const Point a = shape.corners[i], b = shape.corners[(i + 1) % shape.corners.size()];
        const double mass = std::abs(cross(a, b)) / 2 * massPerArea;
        sum.mass += mass;
        sum.moment += mass * (dot(a, a) + dot(a, b) + dot(b, b)) / 6;
    }
    return sum;
}

// The farthest that the shape extends from the body's position. It holds for any rotation, so
// turning a body does not require a new one.
double reachOf(const PhysicsShape& shape) {
    double reach = shape.radius;
    for (const Point corner : shape.corners) reach = std::max(reach, corner.length());
    return reach;
}

}  // namespace

PhysicsShape PhysicsShape::circle(double radius, PhysicsMaterial material, PhysicsFilter filter) {
    return {radius, {}, material, filter, false};
}

PhysicsShape PhysicsShape::rectangle(double width, double height, PhysicsMaterial material,
                                     PhysicsFilter filter) {
    // The position of the body is the first corner, not the middle. The corners run clockwise, as
    // meetPolygon() and inside() need.
    return {0, {{0, 0}, {width, 0}, {width, height}, {0, height}}, material, filter, false};
}

// Makes the convex hull, so dents are filled and the order of the points does not matter. The
// sorted points are walked once forwards for one side and once backwards for the other.
PhysicsShape PhysicsShape::polygon(std::vector<Point> points, PhysicsMaterial material,
                                   PhysicsFilter filter) {
    std::sort(points.begin(), points.end(),
              [](Point a, Point b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });
    std::vector<Point> hull;
    const auto wrap = [&hull](Point point, std::size_t fixed) {
        // Takes back the last point while it makes no clear clockwise turn, which also removes
        // doubles and points on a straight line. `fixed` protects the side that is finished: on
        // the way back nothing up to that index is removed.
        while (hull.size() >= fixed + 2 &&
               cross(hull.back() - hull[hull.size() - 2], point - hull[hull.size() - 2]) <= 0.01) {
            hull.pop_back();
        }
        hull.push_back(point);
    };
    for (const Point point : points) wrap(point, 0);
    const std::size_t upper = hull.empty() ? 0 : hull.size() - 1;
    for (std::size_t i = points.size(); i-- > 1;) wrap(points[i - 1], upper);
    // The way back ends on the first point again, so the repeated one is removed.
    if (!hull.empty()) hull.pop_back();
    double area = 0;
    for (std::size_t i = 0; i < hull.size(); ++i) area += cross(hull[i], hull[(i + 1) % hull.size()]) / 2;
    // Points that span no real area, such as a single one or a line, become a circle of radius 1.
    if (hull.size() < 3 || area < 1) return circle(1, material, filter);
    return {0, std::move(hull), material, filter, false};
}

PhysicsBody::~PhysicsBody() = default;

void PhysicsBody::setType(Type type) {
    if (type == type_) return;
    type_ = type;
    rebuild();
}

void PhysicsBody::setPosition(Point position) {
    if (position == position_) return;
    position_ = position;
    moved_ = true;
}

void PhysicsBody::setRotation(double angle) {
    if (angle == rotation_) return;
    rotation_ = angle;
    moved_ = true;
}

void PhysicsBody::setVelocity(Point velocity) {
    velocity_ = velocity;
    // Set even for an unchanged velocity, unlike with position and rotation.
    moved_ = true;
}

void PhysicsBody::setAngularVelocity(double velocity) {
    angularVelocity_ = velocity;
    moved_ = true;
}

void PhysicsBody::setGravityMass(double mass) {
    gravityMass_ = mass;
    rebuild();
}

double PhysicsBody::mass() const {
    double sum = 0;
    for (const PhysicsShape& shape : shapes_) sum += massOf(shape).mass;
    return sum;
}

double PhysicsBody::moment() const {
    double sum = 0;
    for (const PhysicsShape& shape : shapes_) sum += massOf(shape).moment;
    return sum;
}

void PhysicsBody::setFast(bool fast) {
    if (fast == fast_) return;
    fast_ = fast;
    // Forgets which bodies it was touching, so that as a shot it reports them anew.
    felt_.clear();
    rebuild();
}

void PhysicsBody::applyImpulse(Point impulse) {
    const double heavy = mass();
    // An impulse of 1 on a mass of 0.2 adds 5 to the velocity. Bodies that are not dynamic, are
    // pinned or have no mass ignore it.
    if (type_ == Type::dynamic && !pinned_ && heavy > 0) setVelocity(velocity_ + impulse / heavy);
}

void PhysicsBody::applyImpulse(Point impulse, Point at) {
    applyImpulse(impulse);
    const double resistance = moment();
    // The spin depends on how far the impulse passes from the position; one straight through it
    // adds none. A pinned body does not shift but can still be turned.
    if (type_ == Type::dynamic && resistance > 0) {
        setAngularVelocity(angularVelocity_ + cross(at - position_, impulse) / resistance);
    }
}

void PhysicsBody::pin(Point at) {
    pinned_ = true;
    // Only the movement is stopped; the angular velocity stays, and step() goes on turning the
    // pinned body by it.
    velocity_ = {};
    setPosition(at);
    rebuild();
}

void PhysicsBody::unpin() {
    if (!pinned_) return;
    pinned_ = false;
    rebuild();
}

void PhysicsBody::addShape(PhysicsShape shape) {
    shapes_.push_back(std::move(shape));
    shapesChanged();
}

// `reach_` has to follow each change of the shapes: sweep() and feel() use it to pass over distant
// bodies, and one too small would let shots through.
void PhysicsBody::shapesChanged() {
    reach_ = 0;
    for (const PhysicsShape& shape : shapes_) reach_ = std::max(reach_, reachOf(shape));
    rebuild();
}

Rect PhysicsBody::bounds() const {
    Rect box;
    for (const PhysicsShape& shape : shapes_) {
        if (shape.isCircle()) {
            box = box.united(
                {position_.x - shape.radius, position_.y - shape.radius, 2 * shape.radius, 2 * shape.radius});
            continue;
        }
        // A polygon is measured by its turned corners, so the box grows and shrinks with the
        // rotation; a circle's does not.
        Point low = position_ + turned(shape.corners[0], rotation_), high = low;
        for (const Point corner : shape.corners) {
            const Point at = position_ + turned(corner, rotation_);
            low = {std::min(low.x, at.x), std::min(low.y, at.y)};
            high = {std::max(high.x, at.x), std::max(high.y, at.y)};
        }
        box = box.united({low.x, low.y, high.x - low.x, high.y - low.y});
    }
    return box;
}

void PhysicsBody::addCallbackType(const Ref<CallbackType>& type) {
    if (!hasCallbackType(type.get())) callbackTypes_.push_back(type);
}

void PhysicsBody::removeCallbackType(const CallbackType* type) {
    std::erase_if(callbackTypes_, [type](const Ref<CallbackType>& held) { return held == type; });
}

bool PhysicsBody::hasCallbackType(const CallbackType* type) const {
    return std::any_of(callbackTypes_.begin(), callbackTypes_.end(),
                       [type](const Ref<CallbackType>& held) { return held == type; });
}

void PhysicsBody::setUserData(std::string_view key, Object* value) {
    // The old entry goes first, so a key is there once at most; a null value just removes it.
    std::erase_if(userData_, [key](const auto& entry) { return entry.first == key; });
    if (value) userData_.emplace_back(key, value);
}

Object* PhysicsBody::userData(std::string_view key) const {
    for (const auto& [name, value] : userData_) {
        if (name == key) return value.get();
    }
    return nullptr;
}

void PhysicsBody::setSpace(PhysicsSpace* space) {
    if (space == space_) return;
    // The space holds a reference to its bodies. Leaving it could free this one before it has
    // entered the next.
    const Ref<PhysicsBody> self(this);
    if (space_) space_->leave(this);
    if (space) space->enter(this);
}

// The twin gets no space, is not pinned and remembers no touches. Callback types and user data are
// the same objects, not copies of them. `reach_` is taken along because the shapes are set without
// addShape().
Ref<PhysicsBody> PhysicsBody::copy() const {
    auto twin = make<PhysicsBody>(type_, position_);
    twin->rotation_ = rotation_;
    twin->velocity_ = velocity_;
    twin->angularVelocity_ = angularVelocity_;
    twin->gravityMass_ = gravityMass_;
    twin->fast_ = fast_;
    twin->shapes_ = shapes_;
    twin->callbackTypes_ = callbackTypes_;
    twin->userData_ = userData_;
    twin->reach_ = reach_;
    return twin;
}

void PhysicsSpace::enter(PhysicsBody* body) {
    bodies_.emplace_back(body);
    body->space_ = this;
    body->stale_ = true;
    // Touches remembered from an earlier space must not keep sensors here from being reported.
    body->felt_.clear();
}

void PhysicsSpace::addBeginListener(const CallbackType* one, const CallbackType* other,
                                    const Callback<const PhysicsContact&>& listener) {
    // A callback is known by itself alone: adding it again with other types changes nothing.
    if (!hasBeginListener(listener)) listeners_.push_back({one, other, listener});
}

bool PhysicsSpace::hasBeginListener(const Callback<const PhysicsContact&>& listener) const {
    return std::any_of(listeners_.begin(), listeners_.end(),
                       [&listener](const Listener& held) { return held.callback == listener; });
}

void PhysicsSpace::step(double seconds, int velocityIterations, int positionIterations) {
    // A listener may give up the last reference to the space while the step still runs.
    const Ref<PhysicsSpace> self(this);
    begun_.clear();
    solve(seconds, velocityIterations, positionIterations);
    // Bodies move in the order of the list, so a shot meets a kinematic body that comes later in
    // it where that one stood before this step. No listener is called in this loop, so the list
    // holds still.
    for (const Ref<PhysicsBody>& body : bodies_) {
        if (body->isShot()) {
            fly(*body, seconds);
        } else if (body->type_ == PhysicsBody::Type::kinematic || body->pinned_) {
            if (body->velocity_ != Point{}) body->setPosition(body->position_ + body->velocity_ * seconds);
            if (body->angularVelocity_ != 0)
                body->setRotation(body->rotation_ + body->angularVelocity_ * seconds);
        }
    }
    tellContacts();
}

std::optional<PhysicsHit> PhysicsSpace::sweep(Point from, Point way, double radius,
                                              const PhysicsFilter& filter, const PhysicsBody* except) const {
    const Point to = from + way;
    const double left = std::min(from.x, to.x) - radius, right = std::max(from.x, to.x) + radius;
    const double top = std::min(from.y, to.y) - radius, bottom = std::max(from.y, to.y) + radius;
    std::optional<PhysicsHit> first;
    for (const Ref<PhysicsBody>& body : bodies_) {
        const Point at = body->position_;
        const double reach = body->reach_;
        // A cheap test first: the box around the whole way, widened by `radius`, against the
        // square that `reach_` spans around the body.
        if (at.x + reach < left || at.x - reach > right || at.y + reach < top || at.y - reach > bottom)
            continue;
        if (body == except) continue;
        for (const PhysicsShape& shape : body->shapes_) {
            // Sensors stop nothing; feel() deals with them.
            if (shape.sensor || !filter.meets(shape.filter)) continue;
            const auto touch = shape.isCircle()
                                   ? meetPoint(from, way, at, radius + shape.radius)
                                   : meetPolygon(from, way, shape.corners, at, body->rotation_, radius);
            if (touch && (!first || touch->part < first->part)) {
                const Point centre = from + way * touch->part;
                // The normal points back at the mover, so going `radius` against it from the
                // centre gives the place of contact. Of two equal parts the one found first stays.
                first = {touch->part, centre, centre - touch->normal * radius, touch->normal, body.get()};
            }
        }
    }
    return first;
}

// A shot follows the line that the aim has shown. It goes on after a wall; at anything that could hold it, it
// waits in the place of the impact until the contact has been told.
void PhysicsSpace::fly(PhysicsBody& shot, double seconds) {
    // The first solid circle decides what the shot hits. Without one nothing stops it, but it is
    // still checked against sensors.
    const auto solid = std::find_if(shot.shapes_.begin(), shot.shapes_.end(), [](const PhysicsShape& shape) {
        return shape.isCircle() && !shape.sensor;
    });
    double left = seconds;
    for (int bounces = 0; bounces < maxBouncesInAStep && left > 0; ++bounces) {
        const Point from = shot.position_, way = shot.velocity_ * left;
        const auto hit = solid != shot.shapes_.end() ? sweep(from, way, solid->radius, solid->filter, &shot)
                                                     : std::optional<PhysicsHit>();
        // Each leg between two hits is felt on its own, and only as far as the shot really came.
        feel(shot, from, hit ? hit->centre - from : way);
        if (!hit) {
            shot.position_ = from + way;
            return;
        }
        shot.position_ = hit->centre;
        // A hit at part 0.25 with 0.02 seconds left leaves 0.015 for the way after the bounce.
        left *= 1 - hit->part;
        PhysicsBody& other = *hit->body;
        const double speed = dot(shot.velocity_, hit->normal);
        double elasticity = solid->material.elasticity;
        if (!other.shapes_.empty()) elasticity *= other.shapes_[0].material.elasticity;
        // The impulse is the change of momentum in a bounce off something fixed: speed 10,
        // elasticity 0.5 and mass 0.3 give 4.5. It is computed before the velocity changes.
        begun_.push_back({Ref<PhysicsBody>(&shot), Ref<PhysicsBody>(&other), PhysicsContact::Kind::collision,
                          hit->point, hit->normal, std::abs(speed) * (1 + elasticity) * shot.mass()});
        if (other.isShot()) {
            // Equal balls exchange their speeds along the line between them.
            const Point exchanged = hit->normal * (dot(other.velocity_, hit->normal) - speed);
            // A head-on hit with speed 10 on a resting ball stops the shot and sends the other off
            // with 10. Speed across the line stays with each, and the rest of this shot's time is
            // dropped.
            shot.velocity_ += exchanged;
            other.velocity_ -= exchanged;
            return;
        }
        // The direction is that of the line; what the materials swallow is taken from the speed alone.
        const double before = dot(shot.velocity_, shot.velocity_);
        // Squares of speeds: with velocity (6, 8), the wall across the second axis and elasticity
        // 0.5, 100 falls to 100 - 64 * 0.75 = 52. The mirrored (6, -8) is then scaled by the root
        // of 0.52 to about (4.3, -5.8), so the angle stays that of the mirror.
        const double after = before - speed * speed * (1 - elasticity * elasticity);
        shot.velocity_ -= hit->normal * (2 * speed);
        if (after < before) shot.velocity_ = shot.velocity_ * std::sqrt(std::max(0.0, after) / before);
        // The velocity is mirrored already, so the shot flies off in the next step unless a
        // listener changes that.
        if (other.type_ != PhysicsBody::Type::fixed) return;
    }
}

// Tells what the shot passes through: its own sensors or those of others, each body once for as long as they
// touch.
void PhysicsSpace::feel(PhysicsBody& shot, Point from, Point way) {
    const bool feeler = std::any_of(shot.shapes_.begin(), shot.shapes_.end(),
                                    [](const PhysicsShape& shape) { return shape.sensor; });
    std::vector<Weak<PhysicsBody>> felt;
    for (const Ref<PhysicsBody>& body : bodies_) {
        if (body == &shot) continue;
        bool passed = false, touching = false;
        for (const PhysicsShape& shape : body->shapes_) {
            // A pair matters only if at least one of its two shapes is a sensor; solid pairs
            // belong to sweep().
            if (!feeler && !shape.sensor) continue;
            for (const PhysicsShape& own : shot.shapes_) {
                if (!own.isCircle() || !(own.sensor || shape.sensor)) continue;
                const double gap = own.radius + (shape.isCircle() ? shape.radius : 0);
                const Point to = from + way;
                if (shape.isCircle()) {
                    // `passed` covers the whole leg, so that a fast shot cannot skip a small
                    // sensor; `touching` looks only at its end.
                    passed = passed || distanceToWay(body->position_, from, way) <= gap;
                    touching = touching || distance(body->position_, to) <= gap;
                } else if (distance(body->position_, from) <= body->reach_ + gap + way.length()) {
                    // The leg is turned into the body's own frame, so the corners can be used as
                    // they are, with position and angle zero.
                    const Point start = turned(from - body->position_, -body->rotation_);
                    const Point end = turned(to - body->position_, -body->rotation_);
                    // The end touches when it lies inside or within `gap` of an edge; inside()
                    // alone would miss a circle that overlaps from outside.
                    bool near = inside(end, shape.corners);
                    for (std::size_t i = 0; i < shape.corners.size(); ++i) {
                        const Point corner = shape.corners[i];
                        const Point edge = shape.corners[(i + 1) % shape.corners.size()] - corner;
                        near = near || distanceToWay(end, corner, edge) <= gap;
                    }
                    touching = touching || near;
                    passed = passed || near || meetPolygon(start, end - start, shape.corners, {}, 0, gap);
                }
            }
        }
        // Only what is touched at the end of the leg is remembered. A sensor crossed and left in
        // one leg is reported, and reported again when the shot comes back.
        if (touching) felt.emplace_back(body);
        if ((passed || touching) &&
            std::find(shot.felt_.begin(), shot.felt_.end(), body.get()) == shot.felt_.end()) {
            // A sensor contact has no true place of impact: it carries the position of the other
            // body, no normal and no impulse.
            begun_.push_back(
                {Ref<PhysicsBody>(&shot), body, PhysicsContact::Kind::sensor, body->position_, {}, 0});
        }
    }
    shot.felt_ = std::move(felt);
}

void PhysicsSpace::tellContacts() {
    // Copied because a listener may run another step, which clears `begun_`. The listeners are
    // copied anew for each contact, so one added during a contact hears of the next.
    const std::vector<PhysicsContact> begun = begun_;
    for (const PhysicsContact& contact : begun) {
        const std::vector<Listener> listeners = listeners_;
        for (const Listener& listener : listeners) {
            // One that has left the space meanwhile touches nothing any more.
            if (contact.first->space_ != this || contact.second->space_ != this) break;
            const auto fits = [&listener](const PhysicsBody& one, const PhysicsBody& other) {
                // The first type is required on one of the bodies; a null second type accepts any
                // partner.
                return one.hasCallbackType(listener.one) &&
                       (!listener.other || other.hasCallbackType(listener.other));
            };
            if (fits(*contact.first, *contact.second)) {
                guarded("contact", [&] { listener.callback(contact); });
            } else if (fits(*contact.second, *contact.first)) {
                // The bodies fit the other way round, so they are swapped and the normal is
                // reversed with them: a listener gets the body of its first type first. If both
                // orders fit, it is called once.
                guarded("contact", [&] {
                    listener.callback({contact.second, contact.first, contact.kind, contact.point,
                                       contact.normal * -1.0, contact.impulse});
                });
            }
        }
    }
}

}  // namespace platform
