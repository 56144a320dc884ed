/*
 * Keeps the ordered list of children and takes objects through the steps of joining and leaving a
 * parent and a stage. Adding and removing by object end in the operations by index, which keep the
 * list and the child's `parent_`, `shownBy_` and `stage_` in step. Events go out in the middle of
 * these steps and their listeners may alter the tree, so the code holds references to what it
 * works on and looks again at where things stand. Touches and bounds go down the same list.
 */
#include "platform/scene/container.h"

#include <algorithm>

#include "platform/core/errors.h"
#include "platform/scene/painter.h"

namespace platform {

namespace {

/// The object and all that is inside it, outer ones first.
void gather(const Ref<DisplayObject>& object, std::vector<Ref<DisplayObject>>& found) {
    // The list holds references, so an object stays alive even when a listener takes it out of the
    // tree during the walk.
    found.push_back(object);
    if (const auto* container = dynamic_cast<const Container*>(object.get())) {
        for (const Ref<DisplayObject>& child : container->children()) gather(child, found);
    }
}

}  // namespace

// Others may hold the children longer.
Container::~Container() {
    for (const Ref<DisplayObject>& child : children_) {
        child->parent_ = nullptr;
        child->shownBy_ = nullptr;
    }
}

DisplayObject* Container::getChildAt(int index) const {
    return index >= 0 && index < numChildren() ? children_[static_cast<std::size_t>(index)].get() : nullptr;
}

DisplayObject* Container::getChildByName(std::string_view name) const {
    for (const Ref<DisplayObject>& child : children_) {
        if (child->name() == name) return child.get();
    }
    return nullptr;
}

int Container::getChildIndex(const Ref<DisplayObject>& child) const {
    const auto found = std::find(children_.begin(), children_.end(), child);
    return found == children_.end() ? -1 : static_cast<int>(found - children_.begin());
}

bool Container::contains(const DisplayObject* object) const {
    while (object && object != this) object = object->parent();
    return object != nullptr;
}

Ref<DisplayObject> Container::addChild(const Ref<DisplayObject>& child) {
    return addChildAt(child, numChildren());
}

Ref<DisplayObject> Container::addChildAt(const Ref<DisplayObject>& child, int index) {
    // `child` may refer to an entry of a list that changes below, such as `children()[0]`; the
    // copy keeps the object in hand.
    const Ref<DisplayObject> added = child;
    if (!added) return added;
    if (added->parent_ == this) {
        Container::setChildIndex(added, index);
        return added;
    }
    // Checked before the child leaves its old parent, so a refusal changes nothing.
    if (isWithin(*added)) throw ThrowError("An object cannot be put into itself.");
    added->removeFromParent();
    // Only now, since listeners told of the removal may have changed this list.
    index = std::clamp(index, 0, numChildren());
    children_.insert(children_.begin() + index, added);
    added->parent_ = this;
    added->shownBy_ = this;
    markChanged();
    added->dispatch(Event::added);
    // A listener for `added` may have taken the child out again.
    if (stage_ && added->parent_ == this) enterStage(added, stage_);
    return added;
}

Ref<DisplayObject> Container::removeChild(const Ref<DisplayObject>& child, bool dispose) {
    const Ref<DisplayObject> removed = child;
    const int index = getChildIndex(removed);
    if (index >= 0) removeChildAt(index, dispose);
    return removed;
}

Ref<DisplayObject> Container::removeChildAt(int index, bool dispose) {
    const Ref<DisplayObject> removed = getChildAt(index);
    if (!removed) return removed;
    // Comes before the erasure, so that listeners still find the parent and the stage.
    if (stage_) leaveStage(removed);
    // A listener may have taken it out already, or moved it.
    if (const int now = getChildIndex(removed); now >= 0) {
        children_.erase(children_.begin() + now);
        removed->parent_ = nullptr;
        removed->shownBy_ = nullptr;
        markChanged();
    }
    if (dispose) removed->dispose();
    return removed;
}

void Container::removeChildren(int first, int last, bool dispose) {
    if (last < 0 || last >= numChildren()) last = numChildren() - 1;
    // Going down keeps the lower indices valid. On an empty list `last` is -1 and nothing runs.
    for (int i = last; i >= std::max(first, 0); --i) removeChildAt(i, dispose);
}

void Container::setChildIndex(const Ref<DisplayObject>& child, int index) {
    const int from = getChildIndex(child);
    if (from < 0) return;
    index = std::clamp(index, 0, numChildren() - 1);
    if (from == index) return;
    const auto at = [&](int i) { return children_.begin() + i; };
    // With A B C D, moving 0 to 2 rotates the first three and gives B C A D; moving 3 to 1 rotates
    // the last three and gives A D B C.
    if (from < index) {
        std::rotate(at(from), at(from + 1), at(index + 1));
    } else {
        std::rotate(at(index), at(from), at(from + 1));
    }
    markChanged();
}

void Container::enterStage(const Ref<DisplayObject>& top, Stage* stage) {
    std::vector<Ref<DisplayObject>> all;
    gather(top, all);
    // The whole subtree gets its stage first, so whoever is told finds the others on it already.
    for (const Ref<DisplayObject>& object : all) object->stage_ = stage;
    for (const Ref<DisplayObject>& object : all) {
        if (object->stage_ != stage) continue;
        guarded(Event::addedToStage, [&] { object->onAddedToStage(); });
        if (object->stage_ == stage) object->dispatch(Event::addedToStage);
    }
}

void Container::leaveStage(const Ref<DisplayObject>& top) {
    std::vector<Ref<DisplayObject>> all;
    gather(top, all);
    Stage* const stage = top->stage_;
    for (const Ref<DisplayObject>& object : all) {
        if (object->stage_ != stage) continue;
        guarded(Event::removedFromStage, [&] { object->onRemovedFromStage(); });
        if (object->stage_ == stage) object->dispatch(Event::removedFromStage);
        // Comes last, so that the hook and the event can still read the stage.
        object->stage_ = nullptr;
    }
}

DisplayObject* Container::hitTest(Point local) {
    // The last child lies on top and is asked first.
    for (std::size_t i = children_.size(); i-- > 0;) {
        DisplayObject& child = *children_[i];
        if (!child.touchable_ || !child.shown()) continue;
        const Matrix& place = child.transformationMatrix();
        // An object squeezed to a line or a point has no inverse and cannot be hit.
        if (place.determinant() == 0) continue;
        const Point inside = place.inverse()(local);
        if (child.effects_ && child.effects_->mask && !child.effects_->maskInverted) {
            const DisplayObject& mask = *child.effects_->mask;
            // Only the mask's layout rectangle counts here, not its pixels. The point has to be in
            // the space that the mask is placed in: the child's own or this container's.
            const bool own = child.effects_->maskSpace == MaskSpace::own;
            if (!mask.bounds().contains(own ? inside : local)) continue;
        }
        if (DisplayObject* hit = child.hitTest(inside)) return touchGroup_ ? this : hit;
    }
    return nullptr;
}

Rect Container::contentBounds(const Matrix& toSpace, Extent extent) const {
    // With nothing to show, the result is an empty rectangle at this object's origin.
    Rect all{toSpace.tx, toSpace.ty, 0, 0};
    bool any = false;
    for (const Ref<DisplayObject>& child : children_) {
        if (!child->shown()) continue;
        const Rect one = child->contentBounds(child->transformationMatrix().then(toSpace), extent);
        // An empty child would stretch the union to its bare position. A line, with one side above
        // 0, still counts.
        if (one.width <= 0 && one.height <= 0) continue;
        all = any ? all.united(one) : one;
        any = true;
    }
    return all;
}

void Container::paint(Painter& painter) { painter.draw(children_); }

void Container::dispose() {
    // The list is read anew in each round, as listeners may change it.
    while (!children_.empty()) {
        const Ref<DisplayObject> child = children_.back();
        Container::removeChildAt(numChildren() - 1);
        child->dispose();
    }
    DisplayObject::dispose();
}

Stage::~Stage() {
    std::vector<Ref<DisplayObject>> all;
    // Objects may outlive the stage and would keep a pointer to it. `~Container` runs afterwards
    // and cuts the ties of the direct children.
    for (const Ref<DisplayObject>& child : children()) gather(child, all);
    for (const Ref<DisplayObject>& object : all) object->stage_ = nullptr;
}

void Stage::setSize(double width, double height) {
    width_ = std::max(width, 1.0);
    height_ = std::max(height, 1.0);
    markChanged();
}

DisplayObject* Stage::hitTest(Point local) {
    // `Container::hitTest` looks at the flags of children, so the stage has to ask for its own.
    if (!touchable()) return nullptr;
    DisplayObject* hit = Container::hitTest(local);
    return hit ? hit : this;
}

}  // namespace platform
