#pragma once

#include <string_view>
#include <vector>

#include "platform/scene/container.h"
#include "tarvex/bbshot/painter.h"

namespace tarvex {

/// One circle of the plain painter.
class DisplayListView final : public Object {
public:
    Ref<DisplayObject> displayObject;
    Callback<DisplayListView*> onRemove;

    /// Follows the transform, and goes with it.
    void init(TransformComponent* transform);
    void update();

private:
    void remove() { onRemove(this); }

    Ref<TransformComponent> transform_;
    int index_ = -1;  // the depth last applied
};

/// Draws every entity as a circle of its colour: enough to watch the rules at work. The core takes it when it
/// is given no painter. Whoever shows it calls `update`.
class DisplayListPainter final : public BasePainter {
public:
    DisplayListPainter();

    /// The key is the name of a colour; any other gives an empty view.
    void dress(Entity* entity, const ViewKey& key, const OnReady& onReady = {}, int insideIndex = 0) override;
    using BasePainter::addChild;
    using BasePainter::removeChild;
    void addChild(const Ref<DisplayListView>& view) { addChildAt(view, numChildren()); }
    void addChildAt(const Ref<DisplayListView>& view, int index);
    void removeChild(DisplayListView* view);
    Ref<DisplayListView> removeChildAt(int index);
    DisplayListView* getChildAt(int index) const { return viewOf(root_->getChildAt(index)); }
    DisplayListView* getChildByName(std::string_view name) const {
        return viewOf(root_->getChildByName(name));
    }
    int numChildren() const { return root_->numChildren(); }
    void update();

    double mouseX() const override;
    double mouseY() const override;
    const Ref<platform::Container>& displayObject() const { return root_; }

private:
    DisplayListView* viewOf(const DisplayObject* child) const;
    void onTouch(const platform::Event& event);
    void listenToKeys();
    void onKey(const platform::KeyPress& key);

    Ref<platform::Container> root_ = make<platform::Container>();
    std::vector<Ref<DisplayListView>> views_;
};

}  // namespace tarvex
