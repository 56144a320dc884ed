/*
 * Runs the freely falling, bouncing and turning bodies of a space through a Box2D world, and lists
 * what a body touches. Each step, solve() first brings the Box2D copies (shadows) in line with the
 * bodies, then steps the world, then reads the results of the free ones back. During that step the
 * Solver's callbacks decide which pairs meet, mix their materials and append new touches to the
 * space's begun_ record. Bodies that are not free are given to Box2D as static ones, and only
 * while something free could meet them; shots get no shadow at all.
 */
#include <box2d/box2d.h>

#include "platform/physics/physics.h"

// Everything that falls, bounces and turns freely goes through the solver. It counts in metres: at 30 points
// to the metre a ball has a radius of about one, which is what it is made for.

namespace platform {

namespace {

constexpr double pointsPerMetre = 30;
// Makes Box2D's own mass agree with π r² / 1000 in points: a radius of 30 is 1 metre, and 0.9 · π
// · 1² equals π · 900 / 1000.
constexpr float density = static_cast<float>(pointsPerMetre * pointsPerMetre / 1000);

float metres(double points) { return static_cast<float>(points / pointsPerMetre); }
b2Vec2 metres(Point point) { return {metres(point.x), metres(point.y)}; }
Point points(const b2Vec2& vector) { return Point{vector.x, vector.y} * pointsPerMetre; }

// Relies on build() having stored the body's address in the user data; shapeOf() likewise reads
// the shape's index from the fixture.
PhysicsBody& bodyOf(b2Fixture* fixture) {
    return *reinterpret_cast<PhysicsBody*>(fixture->GetBody()->GetUserData().pointer);
}
const PhysicsShape& shapeOf(b2Fixture* fixture) {
    return bodyOf(fixture).shapes()[fixture->GetUserData().pointer];
}

}  // namespace

struct PhysicsSpace::Solver final : b2ContactFilter, b2ContactListener {
    Solver(PhysicsSpace& owner, Point gravity) : space(owner), world(metres(gravity)) {
        world.SetContactFilter(this);
        world.SetContactListener(this);
        // SetTransform does not wake a sleeping body, so a sleeper would miss that a static body
        // beside it was moved.
        world.SetAllowSleeping(false);
    }

    // Box2D creates no contact for a refused pair, so sensors have to pass here whatever their
    // filters say.
    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override {
        return a->IsSensor() || b->IsSensor() || shapeOf(a).filter.meets(shapeOf(b).filter);
    }

    // Runs inside world.Step, while the world is locked, so it only records. The normal of Box2D's
    // manifold points from A to B and the record wants second towards first, hence the minus
    // signs. A sensor contact has no manifold, so the second body's position stands in for the
    // point and the normal stays zero.
    void BeginContact(b2Contact* contact) override {
        b2Fixture *a = contact->GetFixtureA(), *b = contact->GetFixtureB();
        PhysicsContact begun{Ref<PhysicsBody>(&bodyOf(a)), Ref<PhysicsBody>(&bodyOf(b)), {}, {}, {}, 0};
        if (a->IsSensor() || b->IsSensor()) {
            begun.kind = PhysicsContact::Kind::sensor;
            begun.point = begun.second->position();
        } else {
            b2WorldManifold manifold;
            contact->GetWorldManifold(&manifold);
            begun.point = points(manifold.points[0]);
            begun.normal = {-manifold.normal.x, -manifold.normal.y};
        }
        // An index rather than a pointer, because begun_ may reallocate as it grows.
        beginnings.emplace_back(contact, space.begun_.size());
        space.begun_.push_back(std::move(begun));
    }

    // Replaces Box2D's own mixing with the product: elasticities 0.5 and 0.8 give 0.4. It is set
    // before each solving of the contact. The threshold of 0 lets slow impacts bounce too, which
    // Box2D would otherwise treat as inelastic.
    void PreSolve(b2Contact* contact, const b2Manifold*) override {
        const PhysicsMaterial& a = shapeOf(contact->GetFixtureA()).material;
        const PhysicsMaterial& b = shapeOf(contact->GetFixtureB()).material;
        contact->SetFriction(static_cast<float>(a.dynamicFriction * b.dynamicFriction));
        contact->SetRestitution(static_cast<float>(a.elasticity * b.elasticity));
        contact->SetRestitutionThreshold(0);
    }

    // Adds up the impulse of touches that began in this step; older contacts are not in beginnings
    // and are passed over. Box2D may report a contact more than once per step, and once per
    // manifold point, hence the sum. The factor turns metres into points.
    void PostSolve(b2Contact* contact, const b2ContactImpulse* impulse) override {
        for (const auto& [begun, index] : beginnings) {
            if (begun != contact) continue;
            for (int i = 0; i < impulse->count; ++i) {
                space.begun_[index].impulse +=
                    static_cast<double>(impulse->normalImpulses[i]) * pointsPerMetre;
            }
        }
    }

    // Destroying a body also destroys its fixtures and contacts. Box2D forbids this during
    // world.Step, so neither this nor build() may be called from the callbacks above.
    void drop(PhysicsBody& body) {
        if (!body.shadow_) return;
        world.DestroyBody(body.shadow_);
        body.shadow_ = nullptr;
    }

    // Starts from nothing each time, so contacts of the old shadow end and touches that still hold
    // begin anew in the next step.
    void build(PhysicsBody& body, bool dynamic) {
        drop(body);
        b2BodyDef definition;
        definition.type = dynamic ? b2_dynamicBody : b2_staticBody;
        definition.position = metres(body.position_);
        definition.angle = static_cast<float>(body.rotation_);
        definition.userData.pointer = reinterpret_cast<uintptr_t>(&body);
        definition.bullet = body.fast_;
        if (dynamic) {
            definition.linearVelocity = metres(body.velocity_);
            definition.angularVelocity = static_cast<float>(body.angularVelocity_);
        }
        body.shadow_ = world.CreateBody(&definition);
        for (std::size_t i = 0; i < body.shapes_.size(); ++i) {
            const PhysicsShape& shape = body.shapes_[i];
            b2FixtureDef fixture;
            fixture.density = density;
            fixture.isSensor = shape.sensor;
            // shapeOf() looks the shape up by this index, so a change to the order or number of
            // shapes needs a rebuild before the next step.
            fixture.userData.pointer = i;
            // Locals are enough here, since CreateFixture clones the shape it is given.
            b2CircleShape circle;
            b2PolygonShape polygon;
            if (shape.isCircle()) {
                circle.m_radius = metres(shape.radius);
                fixture.shape = &circle;
            } else {
                b2Vec2 corners[b2_maxPolygonVertices];
                const int count =
                    std::min<int>(b2_maxPolygonVertices, static_cast<int>(shape.corners.size()));
                for (int k = 0; k < count; ++k)
                    corners[k] = metres(shape.corners[static_cast<std::size_t>(k)]);
                polygon.Set(corners, count);
                fixture.shape = &polygon;
            }
            body.shadow_->CreateFixture(&fixture);
        }
        // Gravity acts on Box2D's mass, so the scale corrects the force: a mass of 2 with a
        // gravity mass of 1 gets 0.5. A body without mass gets 0 instead of a division by zero.
        if (dynamic && body.gravityMass_) {
            const double mass = body.mass();
            body.shadow_->SetGravityScale(mass > 0 ? static_cast<float>(*body.gravityMass_ / mass) : 0.0F);
        }
        body.stale_ = body.moved_ = false;
    }

    PhysicsSpace& space;
    b2World world;
    std::vector<std::pair<b2Contact*, std::size_t>>
        beginnings;  // of the running step, with their place in the record
};

PhysicsSpace::PhysicsSpace(Point gravity)
    : gravity_(gravity), solver_(std::make_unique<Solver>(*this, gravity)) {}

// Bodies may outlive the space. Their shadows are freed with the Box2D world, so the pointers are
// only cleared, not dropped one by one; leave() would also erase from the list being walked.
PhysicsSpace::~PhysicsSpace() {
    for (const Ref<PhysicsBody>& body : bodies_) {
        body->space_ = nullptr;
        body->shadow_ = nullptr;
    }
}

// The Ref is erased last, because it may be the one that keeps the body alive.
void PhysicsSpace::leave(PhysicsBody* body) {
    solver_->drop(*body);
    body->space_ = nullptr;
    body->unpin();
    const auto place = std::find(bodies_.begin(), bodies_.end(), body);
    if (place != bodies_.end()) bodies_.erase(place);
}

// The loop relies on setSpace(nullptr) taking the body out of bodies_.
void PhysicsSpace::clear() {
    listeners_.clear();
    begun_.clear();
    while (!bodies_.empty()) bodies_.back()->setSpace(nullptr);
}

void PhysicsSpace::solve(double seconds, int velocityIterations, int positionIterations) {
    // Only what moves freely needs the solver, and only what it can meet has to stand there. Mostly nothing
    // falls, and a full grid costs nothing here.
    const auto isFree = [](const PhysicsBody& body) {
        return body.type_ == PhysicsBody::Type::dynamic && !body.pinned_ && !body.isShot();
    };
    // The union of all free filters, a generous first test. Free shapes with groups 1 and 2 and
    // masks 4 and 8 give group 3 and mask 12, which a shape of group 8 and mask 1 meets although
    // neither of the two does; ShouldCollide then refuses the pair.
    PhysicsFilter reached{0, 0};
    bool sensors = false;
    for (const Ref<PhysicsBody>& body : bodies_) {
        if (!isFree(*body)) continue;
        for (const PhysicsShape& shape : body->shapes_) {
            reached.group |= shape.filter.group;
            reached.mask |= shape.filter.mask;
            sensors = sensors || shape.sensor;
        }
    }
    // With nothing free no bit is gathered, and the world is not stepped; existing shadows stay as
    // they are.
    if (reached.group == 0) return;

    for (const Ref<PhysicsBody>& body : bodies_) {
        if (isFree(*body)) {
            if (body->stale_ || !body->shadow_) {
                solver_->build(*body, true);
            } else if (body->moved_) {
                body->shadow_->SetTransform(metres(body->position_), static_cast<float>(body->rotation_));
                body->shadow_->SetLinearVelocity(metres(body->velocity_));
                body->shadow_->SetAngularVelocity(static_cast<float>(body->angularVelocity_));
                body->moved_ = false;
            }
            continue;
        }
        const bool met =
            !body->isShot() &&
            std::any_of(body->shapes_.begin(), body->shapes_.end(), [&](const PhysicsShape& shape) {
                // One sensor on a free body is enough to bring in every standing body that has a
                // shape, since sensors ignore filters.
                return sensors || shape.sensor || reached.meets(shape.filter);
            });
        if (!met) {
            solver_->drop(*body);
        } else if (body->stale_ || !body->shadow_) {
            solver_->build(*body, false);
        } else if (body->moved_) {
            body->shadow_->SetTransform(metres(body->position_), static_cast<float>(body->rotation_));
            body->moved_ = false;
        }
    }

    solver_->beginnings.clear();
    solver_->world.Step(static_cast<float>(seconds), velocityIterations, positionIterations);
    // Each free body got a shadow in the loop above, so none is null here. The fields are written
    // directly and moved_ stays false, as the shadow already holds these values.
    for (const Ref<PhysicsBody>& body : bodies_) {
        if (!isFree(*body)) continue;
        body->position_ = points(body->shadow_->GetPosition());
        body->rotation_ = static_cast<double>(body->shadow_->GetAngle());
        body->velocity_ = points(body->shadow_->GetLinearVelocity());
        body->angularVelocity_ = static_cast<double>(body->shadow_->GetAngularVelocity());
    }
}

std::vector<Ref<PhysicsBody>> PhysicsBody::contacts() const {
    std::vector<Ref<PhysicsBody>> touched;
    if (!space_) return touched;
    const auto add = [&touched](PhysicsBody* body) {
        if (std::find(touched.begin(), touched.end(), body) == touched.end()) touched.emplace_back(body);
    };
    // Box2D lists a contact as soon as the bounding boxes overlap, so IsTouching() has to confirm
    // it.
    for (b2ContactEdge* edge = shadow_ ? shadow_->GetContactList() : nullptr; edge; edge = edge->next) {
        if (edge->contact->IsTouching())
            add(reinterpret_cast<PhysicsBody*>(edge->other->GetUserData().pointer));
    }
    // Adds touches that began and already ended, which have left the contact list. This body may
    // stand on either side of the record.
    for (const PhysicsContact& contact : space_->begun_) {
        if (contact.first == this) add(contact.second.get());
        if (contact.second == this) add(contact.first.get());
    }
    return touched;
}

}  // namespace platform
