/*
 * Holds an entity's placement twice: setters write the local matrix, and publishing copies it to
 * the global one and calls the change listeners. Position is read from the published copy, whereas
 * scale and angle are read as last written. With `tracking` off nothing is published until
 * `callChangeListeners` is called. The process at the end connects the component to entities and
 * closes it down when they go.
 */
#include "tarvex/bbshot/transform.h"
#include "platform/core/errors.h"

#include <cmath>
#include <sstream>

namespace tarvex {

void TransformComponent::set(double& field, double value) {
    // Writing the value already held publishes nothing, so listeners that write back the same
    // value do not set off an endless round.
    if (disposed_ || field == value) return;
    field = value;
    changed();
}

void TransformComponent::setPoint(Point point) {
    // Both coordinates are compared and written before the one notification, so no listener sees a
    // half-moved point.
    if (disposed_ || (local_.tx == point.x && local_.ty == point.y)) return;
    local_.tx = point.x;
    local_.ty = point.y;
    changed();
}

void TransformComponent::setScale(double x, double y) {
    if (disposed_ || (local_.a == x && local_.d == y)) return;
    local_.a = x;
    local_.d = y;
    changed();
}

void TransformComponent::setAngle(double radians) { set(angle_, radians); }

// Unlike the single setters, this notifies even if nothing differs.
void TransformComponent::edit(double a, double b, double c, double d, double tx, double ty) {
    local_ = {a, b, c, d, tx, ty};
    changed();
}

void TransformComponent::copyFrom(const TransformComponent& other) {
    // Takes the other's local matrix, so changes it has not yet published come along.
    local_ = other.local_;
    changed();
}

Ref<TransformComponent> TransformComponent::clone() const {
    // Both matrices are copied, which keeps unpublished changes unpublished in the twin.
    // Listeners, `visible`, `tracking` and `index` are not carried over.
    auto twin = make<TransformComponent>();
    twin->local_ = local_;
    twin->global_ = global_;
    twin->angle_ = angle_;
    return twin;
}

void TransformComponent::callChangeListeners(bool globalized) {
    // With `globalized` set, the global matrix is kept as it stands and the listeners are merely
    // told.
    if (!globalized) global_ = local_;
    changeListeners_.dispatch();
}

double TransformComponent::angleTo(double x, double y) const {
    // Measured from the published position: a point to the right gives 0, one straight below gives
    // about 1.57.
    return std::atan2(y - this->y(), x - this->x());
}

double TransformComponent::angleToEntity(const Entity* entity) const {
    const auto* other = entity->get<TransformComponent>();
    if (!other) {
        throw platform::ThrowError(
            "У другой сущности не оказалось компонента TransformComponent для расчета угла.");
    }
    return angleTo(other->x(), other->y());
}

Matrix TransformComponent::getMatrix() const {
    Matrix placed = global_.then(getAngleMatrix());
    // The rotation would also turn the position, taking (10, 0) to (0, 10) at 90 degrees, so the
    // published one is put back.
    placed.tx = global_.tx;
    placed.ty = global_.ty;
    return placed;
}

std::string TransformComponent::info() const {
    const auto text = [](const Matrix& m) {
        std::ostringstream out;
        out << "(a=" << m.a << ", b=" << m.b << ", c=" << m.c << ", d=" << m.d << ", tx=" << m.tx
            << ", ty=" << m.ty << ")";
        return out.str();
    };
    std::ostringstream out;
    out << "\n      visible = " << (visible ? "true" : "false")     //
        << "\n      removeListener = " << removeListeners_.size()   //
        << "\n      globalMatrix = " << text(global_)               //
        << "\n      matrix = " << text(local_)                      //
        << "\n      rotation = " << text(getAngleMatrix())          //
        << "\n      changeListeners = " << changeListeners_.size()  //
        << "\n      index = " << index;
    return out.str();
}

void TransformComponent::dispose() {
    // From here on the single setters do nothing, so a late write cannot revive the placement.
    disposed_ = true;
    index = -1;
    visible = true;
    global_ = local_ = {0, 0, 0, 0, 0, 0};
    changeListeners_.clear();
    removeListeners_.clear();
    Object::dispose();
}

TransformComponent* TransformationProcess::onEntityConnected(Entity* entity) {
    auto* transform = entity->retrieve<TransformComponent>();
    handle(transform, entity);
    return transform;
}

void TransformationProcess::removeEntityNotification(Entity*, TransformComponent* transform) {
    // Told before `dispose`, which clears these listeners and zeroes the matrices; they can still
    // read the last placement.
    transform->removeListeners_.dispatch();
    transform->dispose();
}

}  // namespace tarvex
