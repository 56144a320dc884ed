/*
 * Holds what the views share: their components, the clip values that can be set by name, the clock
 * that moves a clip, and the list of content groups a blueprint needs. A component and its view
 * can each end the other's tie, so removal first takes the component off the list and only then
 * disposes it. A clip sits on one clock at a time, either its composition's or the scene's.
 */
#include "tarvex/framework/render/views/view.h"

#include <algorithm>

#include "platform/core/errors.h"
#include "platform/scene/renderer.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/views/definitions.h"

namespace tarvex {

using platform::Class;
using platform::Ref;

IView::IView() = default;
IView::~IView() = default;
void IView::setDefinition(Ref<ViewDefinition> definition) { definition_ = std::move(definition); }

IExtendable::~IExtendable() = default;

void IExtendable::addComponent(const Ref<ComponentBase>& component) {
    if (!component) return;
    if (getComponent(component->exactClass())) {
        throw platform::ThrowError("Компонент типа " + std::string(component->exactClass().name) +
                                   " уже добавлен " + std::string(where_) + ".");
    }
    // Listed before init() runs, so that init() can already find the component through its owner.
    components_.push_back(component);
    component->internalInit(*this);
}

ComponentBase* IExtendable::getComponent(const Class& componentClass) const {
    for (const Ref<ComponentBase>& component : components_) {
        if (component->exactClass() == componentClass) return component.get();
    }
    return nullptr;
}

void IExtendable::removeComponent(const Class& componentClass, bool dispose) {
    // A reference of its own, since erasing may drop the last other one.
    const Ref<ComponentBase> component = getComponent(componentClass);
    if (!component) return;
    // Erased before dispose(), which then finds nothing to remove and does not come back here.
    std::erase(components_, component);
    if (dispose) component->dispose();
}

void IExtendable::disposeComponents() {
    while (!components_.empty()) removeComponent(components_.back()->exactClass());
}

void ComponentBase::internalInit(IExtendable& owner) {
    owner_ = &owner;
    view_ = dynamic_cast<platform::DisplayObject*>(&owner);
    init();
}

std::string ComponentBase::compositionName() const { return view_ ? view_->name() : std::string(); }

void ComponentBase::dispose() {
    const Ref<ComponentBase> self = this;
    const Ref<IExtendable> owner = owner_.lock();
    owner_.reset();
    view_.reset();
    // Reached when dispose() is called directly. The comparison spares a successor of the same
    // class, and false keeps dispose() from running twice.
    if (owner && owner->getComponent(exactClass()) == this) owner->removeComponent(exactClass(), false);
    Object::dispose();
}

std::optional<double> clipNumber(const IClip& clip, std::string_view name) {
    if (name == "currentFrame") return clip.currentFrame();
    if (name == "fps") return clip.fps();
    if (name == "playing") return clip.playing();
    if (name == "loop") return clip.loop();
    return {};
}

bool setClipNumber(IClip& clip, std::string_view name, double value) {
    if (name == "currentFrame") {
        // The clamp keeps the conversion to int defined. -7 becomes -1, which a Sequence ignores;
        // 2.9 becomes 2.
        clip.setCurrentFrame(static_cast<int>(std::clamp(value, -1.0, 1e6)));
    } else if (name == "fps") {
        clip.setFps(value);
    } else if (name == "playing") {
        clip.setPlaying(value > 0);
    } else if (name == "loop") {
        clip.setLoop(value > 0);
    } else {
        return false;
    }
    return true;
}

void ClipClock::join(IClip& clip, platform::DisplayObject& view) {
    // Joining twice must not leave the clip on two clocks.
    leave(clip);
    composition_ = dynamic_cast<Composition2D*>(view.parent());
    if (composition_) {
        composition_->connectInnerClip(clip);
    } else if (auto* renderer = platform::Renderer::current()) {
        renderer->clock().add(&clip);
        onSceneClock_ = true;
    }
}

void ClipClock::leave(IClip& clip) {
    if (composition_) composition_->disconnectInnerClip(clip);
    composition_.reset();
    auto* const renderer = platform::Renderer::current();
    // The flag falls even when there is no renderer any more, so a later leave() does nothing.
    if (std::exchange(onSceneClock_, false) && renderer) renderer->clock().remove(&clip);
}

void ViewDefinition::fillRequiredGroups(std::vector<std::string>& list, bool checkExistence) const {
    for (auto group = requiredGroups_.rbegin(); group != requiredGroups_.rend(); ++group) {
        // With "a" and "b" required and "b" already listed, only "a" is appended.
        if (!checkExistence || std::find(list.begin(), list.end(), *group) == list.end())
            list.push_back(*group);
    }
}

}  // namespace tarvex
