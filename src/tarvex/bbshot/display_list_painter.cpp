/*
 * Shows entities as plain circles and passes on touches and keys. `dress` makes a view, ties it to
 * the entity's transform and puts its display object under the root. From then on `update` copies
 * the transform to the display object, and the removal of the transform takes the view out again
 * through `onRemove`. The list of views and the children of the root are changed together, since a
 * child is traced back to its view by searching that list.
 */
#include "tarvex/bbshot/display_list_painter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/scene/mesh.h"
#include "platform/scene/renderer.h"
#include "tarvex/framework/common/root_stage_mediator.h"

namespace tarvex {

using platform::Event;
using platform::TouchPhase;

namespace {

struct NamedColor {
    std::string_view name;
    platform::Rgb color;
};
constexpr NamedColor colors[] = {{"blue", 0x0000FF}, {"green", 0x00FF00},  {"orange", 0xFFC76B},
                                 {"red", 0xFF0000},  {"violet", 0xFF31FE}, {"pink", 0xFFFC5F}};

// A fan of 22 triangles around corner 0. The points are shifted by the radius, so the circle spans
// -30 to 0 on both axes: corner 0 lies at (0,-15), corner 6 at (-15,0).
Ref<DisplayObject> circle(platform::Rgb color) {
    constexpr int corners = 24;
    constexpr double radius = 15;
    std::vector<platform::MeshVertex> vertices;
    std::vector<std::uint16_t> triangles;
    for (int i = 0; i < corners; ++i) {
        const double angle = 2 * std::numbers::pi * i / corners;
        vertices.push_back({static_cast<float>(radius * (std::cos(angle) - 1)),
                            static_cast<float>(radius * (std::sin(angle) - 1))});
        // The first two corners complete no triangle yet.
        if (i < 2) continue;
        for (const int corner : {0, i - 1, i}) triangles.push_back(static_cast<std::uint16_t>(corner));
    }
    const auto mesh = make<platform::Mesh>(std::move(vertices), std::move(triangles));
    mesh->setColor(color);
    return mesh;
}

}  // namespace

void DisplayListView::init(TransformComponent* transform) {
    transform_ = transform;
    transform->addRemoveListener({this, &DisplayListView::remove});
}

void DisplayListView::update() {
    platform::Container* parent = displayObject ? displayObject->parent() : nullptr;
    if (!parent) return;
    displayObject->setPosition(transform_->getPoint());
    displayObject->setRotation(transform_->angle());
    displayObject->setVisible(transform_->visible);
    // The depth is applied only when it changes, so a transform whose index stays -1 keeps the
    // place it was added at. The clamp below allows any index: with 5 children, 9 becomes 4.
    if (transform_->index == index_) return;
    index_ = transform_->index;
    parent->setChildIndex(displayObject, std::clamp(index_, 0, parent->numChildren() - 1));
}

DisplayListPainter::DisplayListPainter() {
    root_->addEventListener(Event::touched, {this, &DisplayListPainter::onTouch});
    root_->addEventListener(Event::addedToStage, {this, &DisplayListPainter::listenToKeys});
}

// The entity must have its transform already, because `init` registers with it at once.
void DisplayListPainter::dress(Entity* entity, const ViewKey& key, const OnReady&, int) {
    const auto view = make<DisplayListView>();
    const auto color = std::find_if(std::begin(colors), std::end(colors),
                                    [&key](const NamedColor& named) { return named.name == key.link(); });
    view->displayObject =
        color == std::end(colors) ? Ref<DisplayObject>(make<platform::Container>()) : circle(color->color);
    // The cast picks the overload that takes a view from those inherited from the base.
    view->onRemove = {
        this, static_cast<void (DisplayListPainter::*)(DisplayListView*)>(&DisplayListPainter::removeChild)};
    view->init(entity->get<TransformComponent>());
    addChild(view);
}

void DisplayListPainter::addChildAt(const Ref<DisplayListView>& view, int index) {
    if (!view->displayObject) return;
    root_->addChildAt(view->displayObject, index);
    // A view that is added again is not listed twice, so one erase is enough to forget it.
    if (std::find(views_.begin(), views_.end(), view) == views_.end()) views_.push_back(view);
}

void DisplayListPainter::removeChild(DisplayListView* view) {
    if (!view->displayObject || view->displayObject->parent() != root_) return;
    // The list may own the last reference; this one keeps the view alive until it has left both
    // the root and the list.
    const Ref<DisplayListView> held(view);
    held->displayObject->removeFromParent();
    std::erase(views_, held);
}

Ref<DisplayListView> DisplayListPainter::removeChildAt(int index) {
    // Has to be looked up while the child is still in place. A child without a view is removed all
    // the same, and the answer is null.
    const Ref<DisplayListView> view(getChildAt(index));
    root_->removeChildAt(index);
    std::erase(views_, view);
    return view;
}

DisplayListView* DisplayListPainter::viewOf(const DisplayObject* child) const {
    const auto found = std::find_if(views_.begin(), views_.end(), [child](const auto& view) {
        // Without the test for null, a missing child would match a view whose display object was
        // reset.
        return child && view->displayObject == child;
    });
    return found == views_.end() ? nullptr : found->get();
}

void DisplayListPainter::update() {
    // Works on a copy, so views may come or go meanwhile; one that has lost its parent skips
    // itself.
    for (const Ref<DisplayListView>& view : std::vector(views_)) view->update();
}

void DisplayListPainter::onTouch(const Event& event) {
    // One event may carry both phases, so both are tested, the press first.
    if (event.touch(*root_, TouchPhase::began)) touches_.dispatch(MOUSE_DOWN);
    if (event.touch(*root_, TouchPhase::ended)) touches_.dispatch(MOUSE_UP);
}

void DisplayListPainter::listenToKeys() {
    if (const auto* window = platform::Facade::instance().view.get<RootStageMediator>())
        window->stage().keyDown.add({this, &DisplayListPainter::onKey});
}

void DisplayListPainter::onKey(const platform::KeyPress& key) {
    // The listener stays with the window's stage when the root leaves it, hence the test.
    if (root_->stage()) keys_.dispatch(key.keyCode, key);
}

double DisplayListPainter::mouseX() const {
    const auto* renderer = platform::Renderer::current();
    return renderer ? root_->globalToLocal(renderer->pointerOnStage()).x : 0;
}

double DisplayListPainter::mouseY() const {
    const auto* renderer = platform::Renderer::current();
    return renderer ? root_->globalToLocal(renderer->pointerOnStage()).y : 0;
}

}  // namespace tarvex
