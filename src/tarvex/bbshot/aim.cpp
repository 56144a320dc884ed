/*
 * Traces the way the next shot would take and places things along it. Each update sweeps a circle
 * of the bullet radius from the cannon's start and reflects it where it hits, until it meets a
 * grid item, nothing at all, or a limit on length or segments. The vertices gather in building_
 * and become path_ only in the refresh that opens the next update, so readers get a finished way
 * that is one update old.
 */
#include "tarvex/bbshot/aim.h"

#include <cmath>
#include <numbers>

#include "tarvex/bbshot/aim_and_shoot.h"

namespace tarvex {

namespace {

constexpr double reach = 1000;         // of the first sweep
constexpr double reachAfterWall = 60;  // of each one after a bounce
constexpr double longestWay = 2000;
constexpr int mostSegments = 64;

}  // namespace

void AimComponent::addVertex(double x, double y) {
    // The start is copied in with the first vertex, so a later setStart does not move a way
    // already begun.
    if (building_.empty()) building_.push_back(start_);
    building_.push_back({x, y});
}

void AimComponent::refresh() {
    std::swap(path_, building_);
    building_.clear();
    length_ = 0;
    // The sum is cut to a whole number after each segment: two segments of 10.6 give 10 and then
    // 20, not 21.
    for (std::size_t i = 1; i < path_.size(); ++i)
        length_ = static_cast<int>(length_ + distance(path_[i - 1], path_[i]));
    ready_ = true;
}

bool AimComponent::place(double length, TransformComponent* transform) const {
    const auto put = [transform](Point at, Point from, Point to) {
        transform->setPoint(at);
        transform->setAngle(std::atan2(to.y - from.y, to.x - from.x));
    };
    double sum = 0;
    for (std::size_t i = 1; i < path_.size(); ++i) {
        const Point from = path_[i - 1], to = path_[i];
        const double segment = distance(from, to);
        sum += segment;
        // For lengths from zero up, a segment of no length is skipped here, before the division by
        // segment below.
        if (sum <= length) continue;
        // With segments of 100 and 50 and a length of 120, sum is 150 and the factor 1 - 30 / 50 =
        // 0.4 of the second segment.
        put(from + (to - from) * (1 - (sum - length) / segment), from, to);
        return false;
    }
    // With fewer than two points there is no direction to look in, so the transform stays
    // untouched and the answer is still true.
    if (path_.size() >= 2) put(path_.back(), path_[path_.size() - 2], path_.back());
    return true;
}

AimComponent* AimProcess::onEntityConnected(Entity* cannon) {
    auto* aim = cannon->add<AimComponent>();
    aim->angle = -std::numbers::pi / 2;
    handle(aim, cannon);
    return aim;
}

void AimProcess::updateComponent(Entity*, AimComponent* aim) {
    aim->refresh();
    PhysicsProcess* world = engine()->physicWorld();
    DebugDrawing* debug = world->debugging() ? world->debugWrapper() : nullptr;
    const double radius = engine()->bulletsProcess()->bulletRadius;
    Point centre{aim->startX(), aim->startY()}, contact = centre;
    Point way = Point{std::cos(aim->angle), std::sin(aim->angle)} * reach;
    double travelled = 0;
    for (int segment = 0; segment < mostSegments && travelled <= longestWay; ++segment) {
        const auto hit = world->space()->sweep(centre, way, radius, filter);
        if (!hit) {
            aim->addVertex(centre.x + way.x, centre.y + way.y);
            break;
        }
        if (debug) {
            debug->drawCircle(hit->centre, radius, 0xAA0000);
            debug->drawLine(centre, hit->centre, 0xAA0000);
            debug->drawFilledCircle(hit->point, 3, 0x00AA00);
            debug->drawLine(hit->point, hit->point + hit->normal * 15, 0x00AA00);
        }
        travelled += distance(contact, hit->point);
        contact = hit->point;
        centre = hit->centre;
        aim->addVertex(centre.x, centre.y);
        const Entity* touched = PhysicsProcess::entityOf(*hit->body);
        // The vertex for this contact is already added, so the way ends on the grid item.
        if (touched && touched->has<GridItemComponent>()) break;
        const Point direction = way / way.length();
        // Mirrors the direction at the surface: (0.6, -0.8) against the normal (-1, 0) becomes
        // (-0.6, -0.8), then (-36, -48) at a reach of 60. If that short sweep meets nothing, the
        // way ends there.
        way = (direction - hit->normal * (2 * dot(direction, hit->normal))) * reachAfterWall;
    }
    if (debug) debug->flush();
}

}  // namespace tarvex
