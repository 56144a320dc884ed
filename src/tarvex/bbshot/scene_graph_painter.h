#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/scene/container.h"
#include "platform/scene/renderer.h"
#include "tarvex/bbshot/painter.h"
#include "tarvex/framework/render/views/view.h"

namespace tarvex {

using platform::Container;

/// Views that lie together: above those of every group with a lower index.
struct LayerGroup {
    std::string name;
    int index = 0;
    std::vector<Ref<DisplayObject>> children;  // as they are drawn
};

/// The layer group of the painter's root in which an entity's views stand; none while they stand elsewhere.
class LayerChildComponent final : public Object {
public:
    std::string group;
};

/// Draws the entities of a level on the stage, and turns touches into the painter's events.
class SceneGraphPainter : public BasePainter {
public:
    static constexpr std::string_view DEFAULT_GROUP = "default";

    /// `keys` brings the keyboard, where there is one.
    explicit SceneGraphPainter(platform::NativeStage* keys = nullptr);

    bool active = false;  // raised by the game while a level stands

    void dress(Entity* entity, const ViewKey& key, const OnReady& onReady = {}, int insideIndex = 0) override;
    void undress(Entity* entity, const ViewKey& key) override;
    void undress(Entity* entity) override;
    ViewComponent* addChild(Entity* entity, Container* container = nullptr,
                            std::string_view layerGroup = DEFAULT_GROUP) override;
    void removeChild(Entity* entity) override;
    void removeChild(Entity* entity, const ViewKey& key) override;
    void addLayerGroup(std::string_view name, int index) override;
    bool hasLayerGroup(std::string_view name) const override;

    /// Empties the painter for the next room. The groups stay; views that are on their way are not shown.
    void clear() override;
    void immediatelyUpdate(Entity* entity) override;
    /// Puts the root at the corner of the box and lets the whole stage take touches.
    void setContainerBox(const Rect& box);

    double mouseX() const override { return pointer().x; }
    double mouseY() const override { return pointer().y; }
    /// The painter as a view, for the screen layer that shows it.
    const Ref<Sprite2D>& screen() const { return root_; }
    int numChildren() const { return root_->numChildren(); }
    double rootX() const { return root_->x(); }
    double rootY() const { return root_->y(); }
    int getChildIndex(const Ref<DisplayObject>& child) const { return root_->getChildIndex(child); }
    Point localToGlobal(Point point) const { return root_->localToGlobal(point); }
    Point globalToLocal(Point point) const { return root_->globalToLocal(point); }

protected:
    /// The root has come onto the stage, or left it.
    virtual void addedToStage();
    virtual void removedFromStage();

    void onHandlingOver(Entity* entity, ViewComponent* views) override;
    void removeEntityNotification(Entity* entity, ViewComponent* views) override;
    void updateBefore() override;
    void updateComponent(Entity* entity, ViewComponent* views) override;
    void updateAfter() override;

    Ref<Sprite2D> root_ = make<Sprite2D>();

private:
    class Loading;
    class Waiting;
    friend class Loading;

    void arrive(const Ref<ViewComponent>& views, const ViewKey& key, const OnReady& onReady,
                const Ref<DisplayObject>& view);
    void addWaiting(const Ref<ViewComponent>& views);
    void takeOff(const Entity* entity, DisplayObject* view);
    LayerGroup* groupOf(std::string_view name);
    Point pointer() const;
    void onTouch(const platform::Event& event);
    void onKey(const platform::KeyPress& key);

    Weak<platform::NativeStage> nativeStage_;
    std::vector<LayerGroup> groups_;  // in ascending index
    Ref<DisplayObject> touchArea_;
    int generation_ = 0;  // of what `clear` has ended
    bool began_ = false;
    bool ended_ = false;
    std::string_view touch_;  // to be reported at the end of the frame
};

}  // namespace tarvex
