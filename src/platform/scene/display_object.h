#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "platform/core/geometry.h"
#include "platform/scene/color.h"
#include "platform/scene/event.h"

namespace platform {

class Container;
class Filter;
class Painter;
class Stage;

/// How a picture meets what lies under it.
enum class BlendMode : std::uint8_t { automatic, none, normal, add, multiply, screen, erase };

/// In whose coordinates a mask lies: those of the masked object's parent, or its own.
enum class MaskSpace : std::uint8_t { parent, own };

/// Which rectangle is asked for: the one that layouts go by, or all that may be drawn (flying particles,
/// letters that reach out of their box).
enum class Extent : std::uint8_t { layout, drawn };

/// Everything that can stand on the stage. Positions are points in the parent, y downwards, angles radians.
class DisplayObject : public EventDispatcher {
public:
    ~DisplayObject() override;

    double x() const { return x_; }
    double y() const { return y_; }
    void setX(double x) { setPosition({x, y_}); }
    void setY(double y) { setPosition({x_, y}); }
    Point position() const { return {x_, y_}; }
    void setPosition(Point position);
    /// The point of the object itself that lies at its position and about which it turns and grows.
    Point pivot() const { return pivot_; }
    double pivotX() const { return pivot_.x; }
    double pivotY() const { return pivot_.y; }
    void setPivot(Point pivot);
    void setPivotX(double x) { setPivot({x, pivot_.y}); }
    void setPivotY(double y) { setPivot({pivot_.x, y}); }

    virtual double scaleX() const { return parts().scaleX; }
    virtual double scaleY() const { return parts().scaleY; }
    virtual void setScaleX(double scale);
    virtual void setScaleY(double scale);
    void setScale(double scale) {
        setScaleX(scale);
        setScaleY(scale);
    }
    /// Reads back within half a turn of 0, so that the next full turn turns again.
    double rotation() const { return parts().rotation; }
    void setRotation(double angle);

    /// The whole placement, slant included. Setting it moves the pivot back to (0, 0).
    const Matrix& transformationMatrix() const {
        if (matrixDue_) workOutMatrix();
        return matrix_;
    }
    virtual void setTransformationMatrix(const Matrix& matrix);

    /// Size in the parent's coordinates; setting it scales.
    virtual double width() const;
    virtual double height() const;
    virtual void setWidth(double width);
    virtual void setHeight(double height);

    /// Reads back as written; cut to 0…1 when drawn. An object of alpha 0 still takes touches.
    double alpha() const { return alpha_; }
    void setAlpha(double alpha);
    /// The wish of its users. See also `setReady`.
    bool visible() const { return visible_; }
    void setVisible(bool visible);
    /// An untouchable object lets touches through, all that is inside it included.
    bool touchable() const { return touchable_; }
    void setTouchable(bool touchable) { touchable_ = touchable; }
    /// On devices with a mouse.
    bool useHandCursor() const { return handCursor_; }
    void setUseHandCursor(bool use) { handCursor_ = use; }
    const std::string& name() const { return name_; }
    void setName(std::string name) { name_ = std::move(name); }
    void setBlendMode(BlendMode mode);

    const Ref<Filter>& filter() const;
    void setFilter(Ref<Filter> filter);

    /// Shows the object only where `mask` has pixels (or, inverted, where it has none). The mask may be any
    /// object, and masks one at a time. It is not drawn itself; one that stands in the same tree keeps its
    /// place.
    const Ref<DisplayObject>& mask() const;
    void setMask(Ref<DisplayObject> mask, MaskSpace space = MaskSpace::parent);
    bool maskInverted() const;
    void setMaskInverted(bool inverted);

    /// What lies still is drawn from one picture for as long as nothing inside changes. So clips that run for
    /// ever, and tweens that are scenery, rest in it; whatever somebody waits for goes on.
    void setStill(bool still);
    /// It, or something that it is in.
    bool isStill() const;

    Container* parent() const { return parent_; }
    /// The topmost object above this one, itself if it has no parent.
    DisplayObject* root();
    /// Null when it is not on a stage.
    Stage* stage() const { return stage_; }
    /// Through the parent's `removeChild`. Without a parent nothing happens.
    virtual void removeFromParent(bool dispose = false);

    /// The upright rectangle around all that is visible in it, in its parent's coordinates.
    Rect bounds() const;
    /// The same in the coordinates of any object of the same tree; null means those of the topmost.
    Rect getBounds(const DisplayObject* space) const;
    /// From the coordinates of this object to those of `space`; null means the topmost object's.
    Matrix matrixTo(const DisplayObject* space) const;
    /// To and from the coordinates of the topmost object, the stage.
    Point localToGlobal(Point point) const { return matrixTo(nullptr)(point); }
    Point globalToLocal(Point point) const { return matrixTo(nullptr).inverse()(point); }

    /// The topmost touchable object at a point given in this object's own coordinates, or null.
    virtual DisplayObject* hitTest(Point local);

    /// Asks for a new picture where the change cannot be seen by the scene itself. Every setter does it.
    void requireRedraw() { markChanged(); }

    /// Takes it off its parent, lets go of filter and mask and drops the listeners. May come twice.
    void dispose() override;

protected:
    DisplayObject();

    /// A view that has nothing to show yet (no texture, no font) is neither drawn nor touched, whatever its
    /// users wish.
    void setReady(bool ready);
    bool ready() const { return ready_; }

    /// Called before the events of the same names; the stage and the parent are set in both.
    virtual void onAddedToStage() {}
    virtual void onRemovedFromStage() {}

    /// What the object itself covers, in the coordinates that `toSpace` leads to.
    virtual Rect contentBounds(const Matrix& toSpace, Extent extent) const = 0;
    /// Draws the object in its own coordinates.
    virtual void paint(Painter& painter) = 0;

    EventDispatcher* eventParent() const override;
    /// Something inside the object has changed: whatever shows it has to be drawn again.
    void markChanged();

private:
    friend class Container;
    friend class Filter;
    friend class MeshBatch;
    friend class Painter;
    friend class Renderer;
    friend class Stage;
    friend class TouchProcessor;

    struct Parts {
        double scaleX = 1;
        double scaleY = 1;
        double rotation = 0;
        double slant = 0;
    };
    struct Effects;

    void workOutMatrix() const;
    void workOutParts() const;
    const Parts& parts() const {
        if (partsDue_) workOutParts();
        return parts_;
    }
    Effects& effects();
    void effectsChanged();
    bool shown() const { return visible_ && ready_ && !isMask_; }
    /// Whether it is `other`, or is drawn in the course of drawing `other`.
    bool isWithin(const DisplayObject& other) const;
    void setMaskFor(DisplayObject* masked) {
        maskFor_ = masked;
        isMask_ = masked != nullptr;
    }
    /// Its place or its look as a whole has changed, not what is inside it.
    void markPlaced();
    void placeChanged() {
        matrixDue_ = true;
        markPlaced();
    }

    // What every drawing reads stands together at the front: with thousands of objects the memory is what
    // counts.
    DisplayObject* shownBy_ = nullptr;  // the container or batch that it stands in
    std::uint64_t changedAt_ = 0;       // in `Changes::now`
    bool visible_ = true;
    bool ready_ = true;
    bool isMask_ = false;
    bool touchable_ = true;
    bool handCursor_ = false;
    BlendMode blendMode_ = BlendMode::automatic;
    // The matrix and its parts follow from each other: which one is due is noted, and worked out when asked
    // for.
    mutable bool matrixDue_ = false;
    mutable bool partsDue_ = false;
    mutable Matrix matrix_;
    double alpha_ = 1;
    std::unique_ptr<Effects> effects_;
    double x_ = 0;
    double y_ = 0;
    Point pivot_;
    mutable Parts parts_;

    // Written by the container and the masked object concerned.
    Container* parent_ = nullptr;
    Stage* stage_ = nullptr;
    DisplayObject* maskFor_ = nullptr;
    std::string name_;
};

}  // namespace platform
