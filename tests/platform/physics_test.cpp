/*
 * Runs the physics space in a closed room and compares the outcome with sums done by hand or with
 * the space's own sweep. Room builds the walls, hands out balls and shots, and listens for
 * contacts of bodies marked with its watched type. Each contact goes into told first and then to
 * onContact, through which a test can act in the middle of a step. Time moves in steps of 1/60 s,
 * and y grows downwards.
 */
#include "platform/physics/physics.h"

#include <doctest/doctest.h>

#include <functional>

#include "platform/core/clock.h"

using namespace platform;

namespace {

constexpr double frame = 1.0 / 60;

// A room of 600 × 800 whose walls stand around it.
struct Room {
    Ref<PhysicsSpace> space = make<PhysicsSpace>(Point{0, 1200});
    Ref<CallbackType> watched = make<CallbackType>();
    std::vector<PhysicsContact> told;

    Room() {
        // The walls lie outside the room and overlap at the corners: this one covers x from -50 to
        // 0, so the inner edge is exactly 0.
        wall({-50, -50}, 50, 900);
        wall({600, -50}, 50, 900);
        wall({-50, 800}, 700, 50);
        wall({-50, -50}, 700, 50);
        space->addBeginListener(
            watched.get(), nullptr,
            Callback<const PhysicsContact&>::unowned([this](const PhysicsContact& contact) {
                told.push_back(contact);
                if (onContact) onContact(contact);
            }));
    }
    std::function<void(const PhysicsContact&)> onContact;

    Ref<PhysicsBody> wall(Point corner, double width, double height) {
        auto body = make<PhysicsBody>(PhysicsBody::Type::fixed, corner);
        body->addShape(PhysicsShape::rectangle(width, height, {1, 1}));
        body->setSpace(space.get());
        return body;
    }
    Ref<PhysicsBody> ball(Point at, PhysicsBody::Type type = PhysicsBody::Type::dynamic,
                          double elasticity = 1) {
        auto body = make<PhysicsBody>(type, at);
        body->addShape(PhysicsShape::circle(30, {elasticity, 0}));
        body->setSpace(space.get());
        return body;
    }
    // With no gravity mass the shot flies straight between bounces, which lets a plain sweep
    // foretell its way.
    Ref<PhysicsBody> shot(Point at, Point velocity) {
        auto body = ball(at);
        body->setGravityMass(0);
        body->setFast(true);
        body->setVelocity(velocity);
        body->addCallbackType(watched);
        return body;
    }
};

}  // namespace

TEST_CASE("a shot comes to rest exactly where the sweep along its way says") {
    // A fixed seed gives the same 200 rooms on each run.
    Random::seed(1);
    for (int i = 0; i < 200; ++i) {
        Room room;
        // The ball's radius is 30, so x from 60 to 540 leaves at least 30 between target and side
        // walls.
        const auto target = room.ball({Random::between(60, 540), 100}, PhysicsBody::Type::kinematic);
        // Negative angles point upwards here, towards the target.
        const double angle = Random::between(-2.8, -0.4);
        const Point start{300, 700}, direction{std::cos(angle), std::sin(angle)};

        Point from = start, way = direction * 3000;
        std::optional<PhysicsHit> hit;
        for (int leg = 0; leg < 20; ++leg) {
            hit = room.space->sweep(from, way, 30, {});
            REQUIRE(hit);
            if (hit->body == target) break;
            from = hit->centre;
            // Mirrors the way at the wall. With the normal (0, 1), a way of (3, -4) has the dot
            // product -4 and becomes (3, 4).
            way = way - hit->normal * (2 * dot(way, hit->normal));
        }
        const auto shot = room.shot(start, direction * 1000);
        Point landed;
        room.onContact = [&](const PhysicsContact& contact) {
            // Bounces off the walls are reported too; only the target counts.
            if (contact.second != target) return;
            // The place is read before the shot leaves the space, which also ends the loop below.
            landed = contact.first->position();
            contact.first->setSpace(nullptr);
        };
        for (int step = 0; step < 1200 && shot->space(); ++step) room.space->step(frame);
        if (hit->body != target) continue;  // it went to and fro past the target
        CHECK(distance(landed, hit->centre) < 1e-6);
    }
}

TEST_CASE("a falling ball reports the floor with the force of the blow, and bounces") {
    Room room;
    const auto ball = room.ball({300, 400}, PhysicsBody::Type::dynamic, 0.5);
    ball->addCallbackType(room.watched);
    bool listed = false;
    double up = 0;
    for (int i = 0; i < 90; ++i) {
        room.space->step(frame);
        // Upward speed is negative, so the smallest value is the fastest rise.
        up = std::min(up, ball->velocity().y);
        if (room.told.size() == 1) listed = listed || !ball->contacts().empty();
    }
    REQUIRE(room.told.size() >= 1);
    CHECK(listed);
    // The centre falls from 400 to 770, 30 above the floor, so the speed is the root of 2 * 1200 *
    // 370, about 942. Half of it comes back, and stopping plus bouncing takes 1.5 times the speed
    // times the mass.
    const double speed = std::sqrt(2 * 1200 * 370.0);
    CHECK(up == doctest::Approx(-speed / 2).epsilon(0.05));
    CHECK(room.told[0].impulse == doctest::Approx(1.5 * speed * ball->mass()).epsilon(0.05));
    CHECK(room.told[0].normal.y == doctest::Approx(-1));
}

TEST_CASE("bodies meet only when each one's group is in the other's mask") {
    Room room;
    const auto shelf = room.ball({300, 500}, PhysicsBody::Type::kinematic);
    const auto ball = room.ball({300, 300});
    // The mask lets through every bit but the lowest.
    ball->editShapes([](PhysicsShape& shape) { shape.filter = {32, ~1U}; });
    // Empty on purpose: doctest runs the case once for each subcase, and this run keeps the mask
    // set above.
    SUBCASE("through") {}
    SUBCASE("and a changed mask counts from the next step on") {
        ball->editShapes([](PhysicsShape& shape) { shape.filter.mask = ~0U; });
    }
    const bool meets = ball->shapes()[0].filter.meets(shelf->shapes()[0].filter);
    for (int i = 0; i < 40; ++i) room.space->step(frame);
    // In 40 steps a free fall covers about 267, from 300 to well below the shelf's centre at 500.
    CHECK((ball->position().y > 500) == !meets);
}

TEST_CASE("a pinned body turns at the push and stays where it is") {
    Room room;
    const auto hub = room.ball({300, 300});
    hub->pin({300, 300});
    hub->applyImpulse({0, 10}, {330, 300});
    // The push of 10 acts 30 to the right of the pin, a turning impulse of 300.
    CHECK(hub->angularVelocity() == doctest::Approx(10 * 30 / hub->moment()));
    for (int i = 0; i < 60; ++i) room.space->step(frame);
    CHECK(hub->position() == Point{300, 300});
    // 60 steps make one second, so the angle equals the speed of turning.
    CHECK(hub->rotation() == doctest::Approx(hub->angularVelocity()));
}

TEST_CASE("a shot feels a sensor once while it passes through") {
    Room room;
    const auto sensor = room.ball({300, 400}, PhysicsBody::Type::kinematic);
    // The sensor must report even with an empty group and mask.
    sensor->editShapes([](PhysicsShape& shape) { shape.sensor = true, shape.filter = {0, 0}; });
    room.shot({300, 700}, {0, -1000});
    // Half a second takes the shot from 700 to 200, right through the sensor and short of the top
    // wall.
    for (int i = 0; i < 30; ++i) room.space->step(frame);
    REQUIRE(room.told.size() == 1);
    CHECK(room.told[0].kind == PhysicsContact::Kind::sensor);
}

TEST_CASE("a listener may take everything out of the world") {
    Room room;
    // The balls stand 80 apart, so they don't touch one another, and start level, so they reach
    // the floor together. The first report clears the space, and the other four must not follow.
    for (int i = 0; i < 5; ++i) room.ball({100.0 + 80 * i, 740})->addCallbackType(room.watched);
    room.onContact = [&](const PhysicsContact&) { room.space->clear(); };
    for (int i = 0; i < 60; ++i) room.space->step(frame);
    CHECK(room.told.size() == 1);
    CHECK(room.space->bodies().empty());
}
