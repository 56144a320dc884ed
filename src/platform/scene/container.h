#pragma once

#include <string_view>
#include <vector>

#include "platform/scene/display_object.h"

namespace platform {

/// An object made of others. Child 0 is drawn first, so it lies at the bottom. What is taken out is disposed
/// only where that is asked for. A class that keeps tables of its children overrides the operations by index
/// (`addChildAt`, `removeChildAt`, `setChildIndex`), to which the others lead, and reaches the plain ones as
/// `Container::…`.
class Container : public DisplayObject {
public:
    ~Container() override;

    int numChildren() const { return static_cast<int>(children_.size()); }
    const std::vector<Ref<DisplayObject>>& children() const { return children_; }
    /// Null outside the list.
    DisplayObject* getChildAt(int index) const;
    DisplayObject* getChildByName(std::string_view name) const;
    /// -1 when it is no child.
    int getChildIndex(const Ref<DisplayObject>& child) const;
    /// Whether it is this object or stands anywhere inside it.
    bool contains(const DisplayObject* object) const;

    /// On top. A child of another parent leaves that one, a child of this one moves.
    virtual Ref<DisplayObject> addChild(const Ref<DisplayObject>& child);
    /// An index past the end means the end.
    virtual Ref<DisplayObject> addChildAt(const Ref<DisplayObject>& child, int index);
    /// Gives the child back; what is no child stays as it is.
    virtual Ref<DisplayObject> removeChild(const Ref<DisplayObject>& child, bool dispose = false);
    /// Null outside the list.
    virtual Ref<DisplayObject> removeChildAt(int index, bool dispose = false);
    /// From `first` through `last`; -1 means the end. Last one first, through `removeChildAt`.
    virtual void removeChildren(int first = 0, int last = -1, bool dispose = false);
    /// Sends no events.
    virtual void setChildIndex(const Ref<DisplayObject>& child, int index);

    /// The container answers for its children as one touch target.
    bool touchGroup() const { return touchGroup_; }
    void setTouchGroup(bool group) { touchGroup_ = group; }

    DisplayObject* hitTest(Point local) override;
    /// Disposes the children, too.
    void dispose() override;

protected:
    Rect contentBounds(const Matrix& toSpace, Extent extent) const override;
    void paint(Painter& painter) override;

private:
    /// Sets the stage of a whole subtree, then tells its objects, as far as they are still where they were.
    static void enterStage(const Ref<DisplayObject>& top, Stage* stage);
    static void leaveStage(const Ref<DisplayObject>& top);

    std::vector<Ref<DisplayObject>> children_;
    bool touchGroup_ = false;
};

/// The top of a tree that is drawn.
class Stage : public Container {
public:
    Stage(double width, double height) : width_(width), height_(height) { stage_ = this; }
    ~Stage() override;

    /// The logical size in points, whatever stands on it.
    double width() const override { return width_; }
    double height() const override { return height_; }
    void setWidth(double width) override { setSize(width, height_); }
    void setHeight(double height) override { setSize(width_, height); }
    void setSize(double width, double height);

    /// The stage itself takes the touches that hit nothing.
    DisplayObject* hitTest(Point local) override;

private:
    double width_;
    double height_;
};

}  // namespace platform
