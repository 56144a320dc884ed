#pragma once

#include <string>

#include "platform/core/callback.h"
#include "platform/core/geometry.h"
#include "tarvex/bbshot/shooter_process.h"

namespace tarvex {

using platform::Callback;
using platform::ListenerList;
using platform::Matrix;
using platform::Point;
using platform::Rect;

/// The placement of an entity in the room. Its body and its views follow it.
class TransformComponent final : public Object, public IComponent {
public:
    explicit TransformComponent(double a = 1, double b = 0, double c = 0, double d = 1, double tx = 0,
                                double ty = 0)
        : global_{a, b, c, d, tx, ty}, local_(global_) {}

    bool visible = true;
    /// While on, every change is published at once. To change several values: off, write, on,
    /// `callChangeListeners`.
    bool tracking = true;
    int index = 0;  // the depth of the entity's view among its siblings

    /// The published position.
    double x() const { return global_.tx; }
    double y() const { return global_.ty; }
    Point getPoint() const { return {global_.tx, global_.ty}; }
    double scaleX() const { return local_.a; }
    double scaleY() const { return local_.d; }
    double angle() const { return angle_; }

    void setX(double value) { set(local_.tx, value); }
    void setY(double value) { set(local_.ty, value); }
    /// Both coordinates, published together.
    void setPoint(Point point);
    void setScaleX(double value) { set(local_.a, value); }
    void setScaleY(double value) { set(local_.d, value); }
    void setScale(double x, double y);
    void setAngle(double radians);
    void edit(double a, double b, double c, double d, double tx, double ty);
    /// Scale and position, not the angle.
    void copyFrom(const TransformComponent& other);
    Ref<TransformComponent> clone() const;

    void addChangeListener(const Callback<>& listener) { changeListeners_.add(listener); }
    void removeChangeListener(const Callback<>& listener) { changeListeners_.remove(listener); }
    /// Called when the entity is destroyed.
    void addRemoveListener(const Callback<>& listener) { removeListeners_.add(listener); }
    void callChangeListeners(bool globalized = false);

    /// The direction to a point, y growing downwards.
    double angleTo(double x, double y) const;
    double angleToEntity(const Entity* entity) const;
    double distanceTo(double x, double y) const { return distance(getPoint(), {x, y}); }
    /// Scale, rotation, position.
    Matrix getMatrix() const;
    Matrix getAngleMatrix() const { return Matrix::rotation(angle_); }

    std::string info() const;
    void dispose() override;

private:
    friend class TransformationProcess;

    void set(double& field, double value);
    void changed() {
        if (tracking) callChangeListeners();
    }

    Matrix global_;
    Matrix local_;
    double angle_ = 0;
    bool disposed_ = false;
    ListenerList<> changeListeners_;
    ListenerList<> removeListeners_;
};

/// Gives entities their transform, and tells its removal listeners when the entity is destroyed.
class TransformationProcess final : public ShooterProcess<TransformComponent> {
protected:
    TransformComponent* onEntityConnected(Entity* entity) override;
    void removeEntityNotification(Entity* entity, TransformComponent* transform) override;
};

}  // namespace tarvex
