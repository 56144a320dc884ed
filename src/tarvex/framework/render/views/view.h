#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/scene/animation_clock.h"
#include "platform/scene/container.h"

namespace tarvex {

class Composition2D;
class IExtendable;
class ViewDefinition;

/// What every view is beside a display object of the scene. Position, name, visibility and bounds are those
/// of `display()`. A view hides itself while its picture or font is missing; `visible()` tells what its users
/// want.
class IView {
public:
    virtual ~IView();
    virtual platform::DisplayObject& display() = 0;
    virtual platform::Matrix matrix() const = 0;
    virtual void setMatrix(const platform::Matrix& matrix) = 0;

    /// The blueprint that made the view; null for one made directly.
    const platform::Ref<ViewDefinition>& definition() const { return definition_; }
    void setDefinition(platform::Ref<ViewDefinition> definition);

protected:
    IView();
    IView(const IView&) = delete;
    IView& operator=(const IView&) = delete;

private:
    platform::Ref<ViewDefinition> definition_;
};

/// Behaviour that is attached to one view and ends with it: `view->addComponent<Wobble>()`.
class ComponentBase : public platform::Object {
public:
    /// Null before the component is attached and after its end.
    platform::DisplayObject* view() const { return view_.get(); }
    /// Null also when the view is of another class.
    template <class View>
    View* view() const {
        return dynamic_cast<View*>(view_.get());
    }
    std::string compositionName() const;

    /// Ends the component and takes it off its view. Overrides let go of their own things first.
    void dispose() override;
    void destroy() { dispose(); }

protected:
    /// Called once there is a view.
    virtual void init() {}

private:
    friend class IExtendable;
    void internalInit(IExtendable& owner);

    platform::Weak<platform::DisplayObject> view_;
    platform::Weak<IExtendable> owner_;
};

/// A view that carries behaviour: at most one component of each class. They end with the view.
class IExtendable {
public:
    virtual ~IExtendable();
    IExtendable(const IExtendable&) = delete;
    IExtendable& operator=(const IExtendable&) = delete;

    void addComponent(const platform::Ref<ComponentBase>& component);
    /// `button.addComponent<ButtonComponent>().addDownListener({this, &Window::onClose});`
    template <class Component, class... Args>
    Component& addComponent(Args&&... args) {
        const auto made = platform::make<Component>(std::forward<Args>(args)...);
        addComponent(platform::Ref<ComponentBase>(made));
        return *made;
    }

    ComponentBase* getComponent(const platform::Class& componentClass) const;
    template <class Component>
    Component* getComponent() const {
        return static_cast<Component*>(getComponent(platform::classOf<Component>()));
    }
    template <class Component>
    bool hasComponent() const {
        return getComponent(platform::classOf<Component>()) != nullptr;
    }

    /// Nothing happens when there is none of the class.
    void removeComponent(const platform::Class& componentClass, bool dispose = true);
    template <class Component>
    void removeComponent(bool dispose = true) {
        removeComponent(platform::classOf<Component>(), dispose);
    }

protected:
    /// `where` ends the error about a second component of one class: "в Image2D".
    explicit IExtendable(std::string_view where) : where_(where) {}
    void disposeComponents();

private:
    std::string_view where_;
    std::vector<platform::Ref<ComponentBase>> components_;
};

/// A view that plays frames. Frames count from 0.
class IClip : public platform::Animatable {
public:
    virtual void play() = 0;
    virtual void stop() = 0;
    /// Turns the order of the frames round. The picture stays.
    virtual void reverseFrames() = 0;

    virtual int totalFrames() const = 0;
    virtual int currentFrame() const = 0;
    virtual void setCurrentFrame(int frame) = 0;
    virtual bool playing() const = 0;
    virtual void setPlaying(bool playing) = 0;
    virtual double fps() const = 0;
    virtual void setFps(double fps) = 0;
    virtual bool loop() const = 0;
    virtual void setLoop(bool loop) = 0;
    /// The clip shows the frame that the composition around it dictates, instead of playing by itself.
    virtual bool syncFrames() const = 0;
    virtual void setSyncFrames(bool sync) = 0;
};

/// What scripts and tweens may move of a clip: "currentFrame", "fps", "playing", "loop".
std::optional<double> clipNumber(const IClip& clip, std::string_view name);
bool setClipNumber(IClip& clip, std::string_view name, double value);

/// Joins a clip to the clock that moves it while it is on the stage: the composition that holds it, or the
/// scene's own.
class ClipClock {
public:
    void join(IClip& clip, platform::DisplayObject& view);
    void leave(IClip& clip);

private:
    platform::Weak<Composition2D> composition_;
    bool onSceneClock_ = false;
};

/// Makes a view of a display object of the scene.
template <class Kit>
class ViewOf : public Kit, public IView {
public:
    using Kit::Kit;

    platform::DisplayObject& display() final { return *this; }
    platform::Matrix matrix() const override { return this->transformationMatrix(); }
    void setMatrix(const platform::Matrix& matrix) override { this->setTransformationMatrix(matrix); }
};

/// The same for a view that carries components.
template <class Kit>
class ExtendableViewOf : public ViewOf<Kit>, public IExtendable {
public:
    template <class... Args>
    explicit ExtendableViewOf(std::string_view where, Args&&... args)
        : ViewOf<Kit>(std::forward<Args>(args)...), IExtendable(where) {}

    void dispose() override {
        disposeComponents();
        ViewOf<Kit>::dispose();
    }
};

/// A plain container: the root of a screen, a layer, a row of things.
class Sprite2D : public ExtendableViewOf<platform::Container> {
public:
    Sprite2D() : ExtendableViewOf("в контейнер") {}
};

}  // namespace tarvex
