/*
 * Keeps the views of an entity in a component, filed by key, and ties them to its transform. The
 * component comes with the first view that dress gives and goes with the last one that undress
 * takes. Connecting an entity that was never dressed is an error. The painter here only keeps
 * records and listeners, so an entry that its dress makes has no display object.
 */
#include "tarvex/bbshot/painter.h"

#include <algorithm>

#include "platform/core/errors.h"
#include "tarvex/bbshot/aim_and_shoot.h"

namespace tarvex {

using platform::KeyPress;
using platform::ThrowError;

// The pointer leads into views_, so adding or erasing a view can make it invalid.
ViewComponent::View* ViewComponent::find(const ViewKey& key) {
    const auto found =
        std::find_if(views_.begin(), views_.end(), [&key](const View& view) { return view.key == key; });
    return found == views_.end() ? nullptr : &*found;
}

// Null stands for an unknown key as well as for a view still loading; exists() tells them apart.
DisplayObject* ViewComponent::view(const ViewKey& key) {
    const View* held = find(key);
    return held ? held->view.get() : nullptr;
}

void ViewComponent::setAutoTransform(const ViewKey& key, bool flag) {
    View* held = find(key);
    if (!held) {
        throw ThrowError(
            "ViewComponent.setAutoTransform(): В сущности нет элемента визуализации с названием \"" +
            key.text() + "\"");
    }
    held->insideAuto = flag;
}

bool ViewComponent::exists(std::initializer_list<ViewKey> keys) {
    return std::all_of(keys.begin(), keys.end(), [this](const ViewKey& key) { return find(key) != nullptr; });
}

// All keys are checked before edit changes the first view, so one bad key leaves every view
// unchanged. An entry with neither a view nor a loading record counts as missing.
std::vector<Ref<DisplayObject>> ViewComponent::viewsToEdit(std::initializer_list<ViewKey> keys) {
    if (keys.size() == 0) throw ThrowError("Не указаны ключи объектов отображения.");
    std::vector<Ref<DisplayObject>> found;
    for (const ViewKey& key : keys) {
        const View* held = find(key);
        if (!held || (!held->view && !held->loading)) {
            throw ThrowError("В списке визуализации сущности нет элемента с названием \"" + key.text() +
                             "\".");
        }
        if (held->view) found.push_back(held->view);
    }
    return found;
}

void ViewComponent::erase(const ViewKey& key) {
    std::erase_if(views_, [&key](const View& view) { return view.key == key; });
}

// Equal keys must leave first, or erase would remove the very entry to be renamed. Another entry
// under newKey is dropped, and since that can shift the vector, the entry is looked up again.
void ViewComponent::rename(const ViewKey& key, const ViewKey& newKey) {
    if (key == newKey || !find(key)) return;
    erase(newKey);
    find(key)->key = newKey;
}

// On an equal key the other's view wins and goes to the end of the list.
void ViewComponent::absorb(ViewComponent* other) {
    for (const View& view : other->views_) {
        erase(view.key);
        views_.push_back(view);
    }
    other->dispose();
}

std::string ViewComponent::info() const {
    std::string text;
    for (const View& view : views_) {
        text += "\n      " + view.key.text() + " = " +
                (view.view ? std::string(view.view->exactClass().name) : std::string("null"));
    }
    return text;
}

void ViewComponent::dispose() {
    views_.clear();
    transform = nullptr;
    owner_.reset();
    painter_.reset();
    addWhenComplete_ = nullptr;
    alpha = 1;
    automatic = true;
    index = -1;
    Object::dispose();
}

void BasePainter::addTouchListener(const Callback<>& listener, std::string_view type) {
    touches_.addListener(listener, type);
}

// An empty type is tested first, so dropping a whole type takes a type and an unset listener.
void BasePainter::removeTouchListener(const Callback<>& listener, std::string_view type) {
    if (type.empty()) {
        touches_.removeListener(listener);
    } else if (listener.isSet()) {
        touches_.removeListener(listener, type);
    } else {
        touches_.removeKey(type);
    }
}

void BasePainter::addKeyboardListener(const Callback<const KeyPress&>& listener, int keyCode) {
    keys_.addListener(listener, keyCode);
}

void BasePainter::removeKeyboardListener(const Callback<const KeyPress&>& listener, int keyCode) {
    if (keyCode == -1) {
        keys_.removeListener(listener);
    } else if (listener.isSet()) {
        keys_.removeListener(listener, keyCode);
    } else {
        keys_.removeKey(keyCode);
    }
}

void BasePainter::dress(Entity* entity, const ViewKey& key, const OnReady&, int insideIndex) {
    auto* views = entity->get<ViewComponent>();
    const bool first = !views;
    if (first) {
        auto* transform = entity->get<TransformComponent>();
        if (!transform) throw ThrowError("Сущность должна владеть компонентом TransformComponent.");
        views = entity->add<ViewComponent>();
        views->transform = transform;
        views->owner_ = entity;
        views->painter_ = this;
    }
    // A key already present keeps its view, but its order is replaced and it follows the transform
    // again, even after setAutoTransform turned that off.
    ViewComponent::View* held = views->find(key);
    if (!held) held = &views->views_.emplace_back(ViewComponent::View{key, nullptr, 0, true, nullptr});
    held->inside = insideIndex;
    held->insideAuto = true;
    // Called last, so that mutate meets a component with its fields and first view in place.
    if (first) mutate(entity);
}

void BasePainter::undress(Entity* entity, const ViewKey& key) {
    auto* views = entity->get<ViewComponent>();
    if (!views) return;
    views->erase(key);
    if (views->views_.empty()) undress(entity);
}

// The local reference keeps the component alive after it has left the entity, until dispose is
// done.
void BasePainter::undress(Entity* entity) {
    if (const Ref<ViewComponent> views = entity->remove<ViewComponent>()) views->dispose();
}

ViewComponent* BasePainter::addChild(Entity* entity, platform::Container*, std::string_view) {
    return entity->get<ViewComponent>();
}
void BasePainter::removeChild(Entity*) {}
void BasePainter::removeChild(Entity*, const ViewKey&) {}
void BasePainter::addLayerGroup(std::string_view, int) {}
// Answers true for any name, as no groups are kept here.
bool BasePainter::hasLayerGroup(std::string_view) const { return true; }

void BasePainter::clear() {
    touches_.clear();
    keys_.clear();
}

ViewComponent* BasePainter::onEntityConnected(Entity* entity) {
    auto* views = entity->get<ViewComponent>();
    if (!views)
        throw ThrowError("Добавить сущность в процесс рендеринга возможно только через функцию dress.");
    handle(views, entity);
    return views;
}

void BasePainter::removeEntityNotification(Entity*, ViewComponent* views) { views->dispose(); }

}  // namespace tarvex
