#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "platform/app/native_stage.h"
#include "platform/scene/display_object.h"
#include "tarvex/bbshot/transform.h"
#include "tarvex/utils/dispatcher.h"

namespace tarvex {

using platform::DisplayObject;

class BasePainter;

/// Under which an entity keeps a view: a text, as a rule the link it is loaded from, or the view itself.
class ViewKey {
public:
    ViewKey(std::string_view link) : link_(link) {}
    ViewKey(const std::string& link) : link_(link) {}
    ViewKey(const char* link) : link_(link) {}
    ViewKey(const Ref<DisplayObject>& view) : view_(view) {}
    ViewKey(DisplayObject* view) : view_(view) {}

    const std::string& link() const { return link_; }
    const Ref<DisplayObject>& view() const { return view_; }
    std::string text() const { return view_ ? std::string(view_->exactClass().name) : link_; }
    bool operator==(const ViewKey&) const = default;

private:
    std::string link_;
    Ref<DisplayObject> view_;
};

/// The views of an entity.
class ViewComponent final : public Object {
public:
    struct View {
        ViewKey key;
        Ref<DisplayObject> view;  // null while it is loading
        int inside = 0;           // its order among the entity's views, the lowest at the bottom
        bool insideAuto = true;   // it follows the transform
        Ref<Object> loading;      // the painter's record of a view that is on its way
    };

    Ref<TransformComponent> transform;
    double alpha = 1;       // given to every view that follows the transform
    bool automatic = true;  // the painter moves the views at all
    int index = -1;         // for callers to keep and compare

    const std::vector<View>& views() const { return views_; }
    /// Null for a key that it lacks.
    View* find(const ViewKey& key);
    /// The view of the key; null while it is loading.
    DisplayObject* view(const ViewKey& key);
    int viewsCount() const { return static_cast<int>(views_.size()); }
    Entity* owner() const { return owner_.get(); }
    BasePainter* painter() const { return painter_.get(); }

    void setAutoTransform(const ViewKey& key, bool flag);
    bool exists(std::initializer_list<ViewKey> keys);
    bool exists(const ViewKey& key) { return find(key) != nullptr; }
    /// Changes the view of each key. One that is still loading is left as it is.
    template <class F>
    void edit(F&& change, std::initializer_list<ViewKey> keys) {
        for (const Ref<DisplayObject>& view : viewsToEdit(keys)) change(*view);
    }
    void rename(const ViewKey& key, const ViewKey& newKey);
    /// Takes over every view of the other component, which is then disposed.
    void absorb(ViewComponent* other);
    std::string info() const;
    void dispose() override;

private:
    friend class BasePainter;
    friend class SceneGraphPainter;

    std::vector<Ref<DisplayObject>> viewsToEdit(std::initializer_list<ViewKey> keys);
    void erase(const ViewKey& key);

    std::vector<View> views_;
    Weak<Entity> owner_;
    Weak<BasePainter> painter_;
    Ref<Object> addWhenComplete_;  // a request that waits for a view
};

/// Gives entities views, keeps these in step with the transforms, and reports touches and keys. The base
/// class draws nothing, which is all that a level without a screen needs.
class BasePainter : public ShooterProcess<ViewComponent> {
public:
    static constexpr std::string_view MOUSE_DOWN = "mouseDown";
    static constexpr std::string_view MOUSE_UP = "mouseUp";
    using OnReady = Callback<Entity*, DisplayObject*>;

    /// Listeners run at the end of a frame, once a frame at most.
    void addTouchListener(const Callback<>& listener, std::string_view type);
    /// From one type, or from all; without a listener, every listener of the type.
    void removeTouchListener(const Callback<>& listener = {}, std::string_view type = {});
    void addKeyboardListener(const Callback<const platform::KeyPress&>& listener, int keyCode);
    void removeKeyboardListener(const Callback<const platform::KeyPress&>& listener = {}, int keyCode = -1);

    /// Gives the entity, which has a transform, a view. `onReady` hears of it when it is there, possibly
    /// later.
    virtual void dress(Entity* entity, const ViewKey& key, const OnReady& onReady = {}, int insideIndex = 0);
    /// Takes away one view, or all.
    virtual void undress(Entity* entity, const ViewKey& key);
    virtual void undress(Entity* entity);
    /// Shows the entity's views in a container, or on the painter's root within a layer group.
    virtual ViewComponent* addChild(Entity* entity, platform::Container* container = nullptr,
                                    std::string_view layerGroup = "default");
    virtual void removeChild(Entity* entity);
    virtual void removeChild(Entity* entity, const ViewKey& key);
    virtual void addLayerGroup(std::string_view name, int index);
    virtual bool hasLayerGroup(std::string_view name) const;

    /// Drops every listener.
    virtual void clear();
    /// Moves the entity's views now instead of at the end of the frame.
    virtual void immediatelyUpdate(Entity*) {}
    /// The pointer, in the painter's own coordinates.
    virtual double mouseX() const { return 0; }
    virtual double mouseY() const { return 0; }

protected:
    ViewComponent* onEntityConnected(Entity* entity) override;
    void removeEntityNotification(Entity* entity, ViewComponent* views) override;

    Dispatcher<> touches_;
    Dispatcher<const platform::KeyPress&> keys_;
};

}  // namespace tarvex
