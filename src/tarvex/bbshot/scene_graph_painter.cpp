/*
 * Keeps the views of a level's entities as children of one root sprite and passes touches and keys
 * on as events. `dress` reserves a place in the entity's component; a picture at hand goes
 * straight to `arrive`, any other comes there through a `Loading` request. While one of an
 * entity's views is still loading, `addChild` only leaves a `Waiting` request, which `arrive`
 * carries out later. Drawing order on the root follows from the sizes of the layer groups' lists,
 * so those lists and the root's children have to change together. Touches are gathered as flags,
 * turned into one event in `updateBefore` and sent in `updateAfter`.
 */
#include "tarvex/bbshot/scene_graph_painter.h"

#include <algorithm>

#include "platform/core/errors.h"
#include "platform/scene/mesh.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/definitions.h"

namespace tarvex {

using platform::Event;
using platform::KeyPress;
using platform::ThrowError;
using platform::TouchPhase;

/// A view on its way. It stands in the entity's component; taken out of there, it comes to nothing.
class SceneGraphPainter::Loading final : public Object {
public:
    // The painter and the component are held weakly, so a slow load keeps neither alive. The
    // generation is noted here for `onLoaded` to compare.
    Loading(SceneGraphPainter* painter, ViewComponent* views, OnReady onReady)
        : painter_(painter), views_(views), onReady_(std::move(onReady)), generation_(painter->generation_) {}

    void onLoaded(const Result& result) {
        const Ref<SceneGraphPainter> painter = painter_.lock();
        const Ref<ViewComponent> views = views_.lock();
        if (!painter || !views || painter->generation_ != generation_) return;
        // The place is found by this request's identity, not by its key: if the key was erased or
        // given to another request meanwhile, nothing matches and the result is dropped.
        const auto place =
            std::find_if(views->views().begin(), views->views().end(),
                         [this](const ViewComponent::View& view) { return view.loading == this; });
        if (place == views->views().end()) return;
        // A copy, because `arrive` may erase the place that holds the key.
        const ViewKey key = place->key;
        auto* blueprint = result.data().object<ViewDefinition>();
        // A result that is no `ViewDefinition` is passed on as an empty view, which `arrive`
        // treats as a failed load.
        painter->arrive(views, key, onReady_, blueprint ? blueprint->getNew() : nullptr);
    }

private:
    Weak<SceneGraphPainter> painter_;
    Weak<ViewComponent> views_;
    OnReady onReady_;
    int generation_;
};

/// Where an entity's views go as soon as they are complete.
class SceneGraphPainter::Waiting final : public Object {
public:
    // The container is held strongly and the group name copied, since both must last until the
    // final view has come, long after the call to `addChild` is over.
    Waiting(Container* wanted, std::string_view group) : container(wanted), layerGroup(group) {}
    Ref<Container> container;
    std::string layerGroup;
};

SceneGraphPainter::SceneGraphPainter(platform::NativeStage* keys) : nativeStage_(keys) {
    // This first group takes index 0 for good, and it means `groups_` is never empty, which the
    // fallback to `groups_.back()` in `addChild` relies on.
    groups_.push_back({std::string(DEFAULT_GROUP), 0, {}});
    root_->addEventListener(Event::addedToStage, {this, &SceneGraphPainter::addedToStage});
    root_->addEventListener(Event::removedFromStage, {this, &SceneGraphPainter::removedFromStage});
}

// ---- Views ----

void SceneGraphPainter::dress(Entity* entity, const ViewKey& wanted, const OnReady& onReady,
                              int insideIndex) {
    // A key without a view of its own may be asked for twice. If "ball" is taken, the places
    // become "ball0", then "ball1"; the picture is still loaded by the link that was asked for.
    ViewKey key = wanted;
    if (auto* views = entity->get<ViewComponent>(); views && !wanted.view()) {
        for (int number = 0; views->exists(key); ++number) key = wanted.link() + std::to_string(number);
    }
    BasePainter::dress(entity, key, onReady, insideIndex);
    const Ref<ViewComponent> views = entity->get<ViewComponent>();
    ViewComponent::View* place = views->find(key);
    // A place that is already filled or loading is left as it is, and `onReady` is not called from
    // here.
    if (place->view || place->loading) return;
    if (key.view()) {
        arrive(views, key, onReady, key.view());
        return;
    }
    const auto loading = make<Loading>(this, views.get(), onReady);
    // Stored before the request is made: `onLoaded` looks for itself in this field, so an answer
    // given within `getView` would otherwise find no place.
    place->loading = loading;
    Render::getView(wanted.link(), {loading.get(), &Loading::onLoaded});
}

// Settles a place that was waiting for its picture, with a view or with none. The key must still
// be in the component, as the place found is used unchecked.
void SceneGraphPainter::arrive(const Ref<ViewComponent>& views, const ViewKey& key, const OnReady& onReady,
                               const Ref<DisplayObject>& view) {
    // Held weakly and tested again further down, because adding the views can run other code that
    // ends the entity.
    const Weak<Entity> entity(views->owner());
    if (!entity) return;
    ViewComponent::View* place = views->find(key);
    // Cleared before `addWaiting`; otherwise `addChild` would still count this view as loading and
    // put the request back.
    place->loading = nullptr;
    if (!view) {
        // Without its picture the entity goes on with the views that it has.
        views->erase(key);
        // The failed view may have been the last one the others waited for, so the request is
        // tried here too.
        addWaiting(views);
        if (entity && views->viewsCount() == 0) undress(entity.get());
        return;
    }
    view->setVisible(false);  // until the next update has put it in its place
    place->view = view;
    // Comes before `onReady`, so that if this was the last view awaited, the callback finds it
    // already under its parent.
    addWaiting(views);
    if (entity) onReady(entity.get(), view.get());
}

void SceneGraphPainter::addWaiting(const Ref<ViewComponent>& views) {
    // The field is emptied before `addChild` runs, since that call stores a new request if another
    // view is still loading. The cast needs the field to hold nothing but a `Waiting`.
    const Ref<Waiting> request(static_cast<Waiting*>(std::exchange(views->addWhenComplete_, nullptr).get()));
    if (request && views->owner()) addChild(views->owner(), request->container.get(), request->layerGroup);
}

void SceneGraphPainter::undress(Entity* entity, const ViewKey& key) {
    auto* views = entity->get<ViewComponent>();
    if (!views || !views->exists(key)) return;
    // `removeChild` finds the view by its key, so it has to run while the key is still in the
    // component.
    removeChild(entity, key);
    BasePainter::undress(entity, key);
}

void SceneGraphPainter::undress(Entity* entity) {
    removeChild(entity);
    BasePainter::undress(entity);
}

// Puts all of the entity's views into a container, or into a layer group of the root if the
// container is null or the root itself. It can be called again to move them.
ViewComponent* SceneGraphPainter::addChild(Entity* entity, Container* container,
                                           std::string_view layerGroup) {
    auto* views = entity->get<ViewComponent>();
    if (!views) {
        throw ThrowError(
            "В сущности должена быть определена вьюха через метод dress(), после чего владеть компонентом "
            "ViewComponent.");
    }
    if (!container) container = root_.get();
    std::vector<ViewComponent::View> ready;
    bool loading = false, shown = false;
    for (const ViewComponent::View& view : views->views()) {
        loading = loading || view.loading;
        if (!view.view) continue;
        shown = shown || view.view->parent() == root_.get();
        ready.push_back(view);
    }
    // Views already on the root leave it first, so that a move to another group leaves no entry
    // behind in the old one. This happens even if the rest must wait for a load.
    if (shown) removeChild(entity);
    if (loading) {
        // A later call replaces the request of an earlier one, so the last container and group
        // asked for win.
        views->addWhenComplete_ = make<Waiting>(container, layerGroup);
        return views;
    }
    if (ready.empty()) return views;
    // Stable, so views with equal `inside` keep the component's order: values 1, 0, 1 give the
    // second view, then the first, then the third.
    std::stable_sort(ready.begin(), ready.end(),
                     [](const auto& a, const auto& b) { return a.inside < b.inside; });
    auto* membership = entity->retrieve<LayerChildComponent>();

    if (container != root_.get()) {
        for (const ViewComponent::View& view : ready) {
            // A view already in this container keeps its position among its siblings.
            if (view.view->parent() == container) continue;
            takeOff(entity, view.view.get());
            container->addChild(view.view);
        }
        // The views stand outside the root now, so `takeOff` must not look for them in a group.
        membership->group.clear();
        return views;
    }
    LayerGroup* group = groupOf(layerGroup);
    // An unknown name falls back to the group with the highest index, which is drawn on top.
    if (!group) group = &groups_.back();
    // The place on the root is the number of views in all groups up to and including this one.
    // With 3 views in the first group and 2 in the second, new ones for the second go in at 5, 6
    // and so on. Views that have left the root are swept out first, or the count would be too
    // high.
    int place = 0;
    for (LayerGroup* lower = groups_.data(); lower <= group; ++lower) {
        // Some views leave by themselves.
        std::erase_if(lower->children,
                      [this](const Ref<DisplayObject>& view) { return view->parent() != root_.get(); });
        place += static_cast<int>(lower->children.size());
    }
    for (const ViewComponent::View& view : ready) {
        root_->addChildAt(view.view, place++);
        group->children.push_back(view.view);
    }
    // The name of the group really used, which after the fallback differs from the one asked for;
    // `takeOff` needs the real one.
    membership->group = group->name;
    return views;
}

// Removes a view from its group's list and from its parent in one go, so that the two stay in
// step. Without a group only the parent is left.
void SceneGraphPainter::takeOff(const Entity* entity, DisplayObject* view) {
    if (const auto* membership = entity->get<LayerChildComponent>()) {
        if (LayerGroup* group = groupOf(membership->group)) {
            std::erase_if(group->children, [view](const Ref<DisplayObject>& child) { return child == view; });
        }
    }
    view->removeFromParent();
}

void SceneGraphPainter::removeChild(Entity* entity) {
    auto* views = entity->get<ViewComponent>();
    if (!views) return;
    // Runs over a copy, so a change to the component's list while a view is taken off cannot upset
    // the loop.
    for (const ViewComponent::View& view : std::vector(views->views())) {
        if (view.view) takeOff(entity, view.view.get());
    }
    // Cleared only after the loop, because `takeOff` reads the name to find the list.
    if (auto* membership = entity->get<LayerChildComponent>()) membership->group.clear();
}

void SceneGraphPainter::removeChild(Entity* entity, const ViewKey& key) {
    auto* views = entity->get<ViewComponent>();
    // The group name stays, as the entity's other views may still stand there.
    if (const Ref<DisplayObject> view = views ? views->view(key) : nullptr) takeOff(entity, view.get());
}

// Returns null for an unknown name. The pointer leads into `groups_` and does not outlast an
// insertion by `addLayerGroup`.
LayerGroup* SceneGraphPainter::groupOf(std::string_view name) {
    const auto found = std::find_if(groups_.begin(), groups_.end(),
                                    [name](const LayerGroup& group) { return group.name == name; });
    return found == groups_.end() ? nullptr : &*found;
}

bool SceneGraphPainter::hasLayerGroup(std::string_view name) const {
    return const_cast<SceneGraphPainter*>(this)->groupOf(name) != nullptr;
}

void SceneGraphPainter::addLayerGroup(std::string_view name, int index) {
    if (hasLayerGroup(name)) throw ThrowError("Группа с названием " + std::string(name) + " уже существует!");
    // Finds the first group whose index is not lower, which keeps `groups_` ascending. With groups
    // at 0 and 10, index 5 goes between them, while a second 10 is refused.
    const auto place =
        std::lower_bound(groups_.begin(), groups_.end(), index,
                         [](const LayerGroup& group, int wanted) { return group.index < wanted; });
    if (place != groups_.end() && place->index == index) {
        throw ThrowError("Индексы групп не должны быть похожими. Группы \"" + place->name + "\" и \"" +
                         std::string(name) + "\".");
    }
    groups_.insert(place, {std::string(name), index, {}});
}

void SceneGraphPainter::clear() {
    active = false;
    root_->removeChildren(0, -1, true);
    for (LayerGroup& group : groups_) group.children.clear();
    // The touch area was a child of the root and went with the rest; there is none until
    // `setContainerBox` is called again.
    touchArea_ = nullptr;
    // Makes each load begun before this point fail the comparison in `onLoaded`.
    ++generation_;
    BasePainter::clear();
}

// Only takes the views off the stage. They are not disposed of here, unlike in
// `removeEntityNotification`.
void SceneGraphPainter::onHandlingOver(Entity* entity, ViewComponent* views) {
    for (const ViewComponent::View& view : std::vector(views->views())) {
        if (view.view) takeOff(entity, view.view.get());
    }
}

void SceneGraphPainter::removeEntityNotification(Entity* entity, ViewComponent* views) {
    // Copied before the base class runs, so the loop below does not depend on what that leaves in
    // the component. An entry that remains in a group's list is swept out by `addChild`.
    const std::vector<ViewComponent::View> ended = views->views();
    BasePainter::removeEntityNotification(entity, views);
    for (const ViewComponent::View& view : ended) {
        if (!view.view) continue;
        view.view->removeFromParent();
        view.view->dispose();
    }
}

// ---- Every frame ----

void SceneGraphPainter::updateComponent(Entity*, ViewComponent* views) {
    // Views without a transform, or with `automatic` off, keep whatever their owner has set;
    // `insideAuto` exempts a single view in the same way.
    if (!views->automatic || !views->transform) return;
    const TransformComponent& transform = *views->transform;
    for (const ViewComponent::View& held : views->views()) {
        if (!held.view || !held.insideAuto) continue;
        DisplayObject& view = *held.view;
        view.setVisible(transform.visible);
        view.setAlpha(views->alpha);
        view.setPosition(transform.getPoint());
        view.setScaleX(transform.scaleX());
        view.setScaleY(transform.scaleY());
        view.setRotation(transform.angle());
    }
}

void SceneGraphPainter::immediatelyUpdate(Entity* entity) {
    if (auto* views = entity->get<ViewComponent>()) updateComponent(entity, views);
}

// Both flags can be up after a quick tap: this frame then reports the press and leaves `ended_`
// standing for the next. Several presses between two frames merge into one.
void SceneGraphPainter::updateBefore() {
    // Of a tap that was over before this frame, the end is told in the next one.
    if (std::exchange(began_, false)) {
        touch_ = MOUSE_DOWN;
    } else if (std::exchange(ended_, false)) {
        touch_ = MOUSE_UP;
    }
}

void SceneGraphPainter::updateAfter() {
    // Emptied before the listeners run, so each event is reported once.
    if (const std::string_view touch = std::exchange(touch_, {}); !touch.empty()) touches_.dispatch(touch);
}

// ---- Input ----

void SceneGraphPainter::setContainerBox(const Rect& box) {
    root_->setPosition({box.x, box.y});
    const platform::Renderer* renderer = platform::Renderer::current();
    const double width = renderer ? renderer->stageWidth() : 650,
                 height = renderer ? renderer->stageHeight() : 1156;
    // A repeated call replaces the earlier area instead of stacking a second one.
    if (touchArea_) touchArea_->removeFromParent(true);
    // Added behind the last child, so it does not shift the places that `addChild` counts from 0.
    touchArea_ = root_->addChild(make<platform::Quad>(width, height));
    touchArea_->setAlpha(0);
    // Cancels the root's own offset: with the box at x = 40 the area stands at -40 within the
    // root.
    touchArea_->setPosition({-box.x, -box.y});
}

// Input is listened to only while the root is on the stage; `removedFromStage` takes back the same
// pairs. An override that does not call this one gets neither touches nor keys.
void SceneGraphPainter::addedToStage() {
    root_->addEventListener(Event::touched, {this, &SceneGraphPainter::onTouch});
    if (nativeStage_) nativeStage_->keyDown.add({this, &SceneGraphPainter::onKey});
}

void SceneGraphPainter::removedFromStage() {
    root_->removeEventListener(Event::touched, {this, &SceneGraphPainter::onTouch});
    if (nativeStage_) nativeStage_->keyDown.remove({this, &SceneGraphPainter::onKey});
}

void SceneGraphPainter::onTouch(const Event& event) {
    for (const platform::Touch& touch : event.touches(*root_)) {
        const platform::Renderer& renderer = *platform::Renderer::current();
        if (!renderer.isPointing(touch)) continue;
        // The flags are only ever raised here and stay up until `updateBefore` takes them, so a
        // touch between two frames is not lost.
        began_ = began_ || touch.phase == TouchPhase::began;
        ended_ = ended_ || (touch.phase == TouchPhase::ended && !renderer.isSecondTap(touch));
    }
}

// Keys go out at once, without waiting for the end of the frame as touches do.
void SceneGraphPainter::onKey(const KeyPress& key) { keys_.dispatch(key.keyCode, key); }

Point SceneGraphPainter::pointer() const {
    const platform::Renderer* renderer = platform::Renderer::current();
    return renderer ? root_->globalToLocal(renderer->pointerOnStage()) : Point();
}

}  // namespace tarvex
