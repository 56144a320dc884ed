/*
 * Exercises the two painters: the order of views, how they follow and end with their entity, and
 * when input reaches listeners. Scene ties a renderer, a SceneGraphPainter and a Field together,
 * the field's engine being given that same painter. An entity is spawned, dressed with a view, put
 * into a layer group, and then brought up to date by running frames of the field. The last two
 * cases use a DisplayListPainter instead, once updated by hand and once hung on a renderer's
 * stage.
 */
#include <doctest/doctest.h>

#include "platform/scene/mesh.h"
#include "platform/scene/renderer.h"
#include "support/field.h"
#include "support/folder.h"
#include "tarvex/bbshot/display_list_painter.h"
#include "tarvex/bbshot/scene_graph_painter.h"
#include "tarvex/framework/common/root_stage_mediator.h"

using namespace tarvex;
using platform::Quad;

namespace {

// The order of the members matters. The painter must exist before the field, whose engine takes
// it, and as members end in reverse order the field is destroyed before the references to painter
// and renderer are let go.
struct Scene {
    Ref<platform::Renderer> renderer =
        make<platform::Renderer>([] { return make<platform::Container>(); }, platform::Rect{0, 0, 650, 1156});
    Ref<SceneGraphPainter> painter = make<SceneGraphPainter>();
    Field field{{"0 1 2"}, 1, make<AimAndShoot>(painter)};

    Scene() {
        renderer->setStageSize(650, 1156);
        renderer->start();
        renderer->root()->addChild(painter->screen());
        painter->setContainerBox({10, 100, 630, 900});
    }
    // Runs while the field and its engine still exist, since members are destroyed only after this
    // body.
    ~Scene() { painter->clear(), renderer->dispose(); }

    Entity* entity() {
        Entity* made = field.engine->spawn();
        // Gives the entity its transform, which the cases below fetch with
        // get<TransformComponent>() and use without a null check.
        field.engine->transformer()->mutate(made);
        return made;
    }
    // Dresses the entity with a new quad and files it under the group. With inside the views of
    // one entity are ordered within their group: 1 comes to stand under 5 although it is added
    // later.
    Ref<DisplayObject> shown(Entity* entity, std::string_view group, int inside = 0) {
        const Ref<DisplayObject> view = make<Quad>(10, 10);
        painter->dress(entity, view, {}, inside);
        painter->addChild(entity, nullptr, group);
        return view;
    }
};

}  // namespace

TEST_CASE("views stand in the order of their layer groups, whatever the order of the calls") {
    Scene scene;
    scene.painter->addLayerGroup("above", 100);
    scene.painter->addLayerGroup("below", -1);
    Entity* first = scene.entity();
    const auto above = scene.shown(scene.entity(), "above");
    const auto middle = scene.shown(first, "default", 5);
    const auto below = scene.shown(scene.entity(), "below");
    const auto under = scene.shown(first, "default", 1);
    const auto nowhere = scene.shown(scene.entity(), "unknown");
    const Ref<DisplayObject> order[] = {below, under, middle, above, nowhere};
    // By group number: below (-1), then default with its inside values 1 and 5, then above (100).
    // The view of an unknown group is not refused but comes last.
    for (int i = 0; i < 5; ++i) CHECK(scene.painter->getChildIndex(order[i]) == i);
    CHECK(scene.painter->numChildren() == 6);  // with the area that takes touches

    above->removeFromParent();  // some leave by themselves
    const auto late = scene.shown(scene.entity(), "above");
    // With above gone, four views hold the indices 0 to 3, so the late one lands at 4, even past
    // the view without a group.
    CHECK(scene.painter->getChildIndex(late) == 4);  // above what has no group
    // A group's name and its number must both be new: here the name is taken, in the next line the
    // number 100.
    CHECK_THROWS(scene.painter->addLayerGroup("above", 7));
    CHECK_THROWS(scene.painter->addLayerGroup("other", 100));
}

TEST_CASE("views follow their entity and end with it") {
    Scene scene;
    Entity* entity = scene.entity();
    const auto view = scene.shown(entity, "default");
    // A new view stays hidden until frames have run, so it is not seen at a place its entity does
    // not have.
    CHECK_FALSE(view->visible());
    auto* transform = entity->get<TransformComponent>();
    transform->setPoint({30, 40});
    transform->setAngle(0.5);
    scene.field.run(1);
    scene.field.run(1);
    CHECK(view->visible());
    CHECK(view->x() == 30);
    CHECK(view->rotation() == doctest::Approx(0.5));
    // Switches off following for this one view: the entity goes to 60 and the view stays at 30.
    entity->get<ViewComponent>()->setAutoTransform(view, false);
    transform->setX(60);
    scene.field.run(1);
    CHECK(view->x() == 30);
    entity->destroy();
    CHECK(view->parent() == nullptr);
    // The one child left is the area that takes touches.
    CHECK(scene.painter->numChildren() == 1);
}

TEST_CASE("a link dressed again gets a key of its own, and what never arrives does no harm") {
    Scene scene;
    Entity* entity = scene.entity();
    // The first dress keeps the plain link as its key, the repeats get 0 and 1 appended.
    for (int i = 0; i < 3; ++i) scene.painter->dress(entity, "kits/none.kit/ball");
    auto* views = entity->get<ViewComponent>();
    CHECK(views->exists({"kits/none.kit/ball", "kits/none.kit/ball0", "kits/none.kit/ball1"}));
    scene.painter->undress(entity, "kits/none.kit/ball0");
    CHECK(views->viewsCount() == 2);
    // Without a key all views of the entity go, and the component with them.
    scene.painter->undress(entity);
    CHECK_FALSE(entity->has<ViewComponent>());
}

TEST_CASE("touches reach the listeners once, at the end of the frame") {
    Scene scene;
    std::string told;
    const auto note = [&told](const char* mark) {
        return Callback<>::unowned([&told, mark] { told += mark; });
    };
    scene.painter->addTouchListener(note("d"), BasePainter::MOUSE_DOWN);
    scene.painter->addTouchListener(note("u"), BasePainter::MOUSE_UP);
    const auto touch = [&](platform::TouchPhase phase) {
        scene.renderer->touch(1, phase, {110, 300});
        scene.renderer->deliverTouches();
    };
    // Delivering the touch is not enough: the listener is told only when the field runs its
    // frames, and once, though two are run.
    touch(platform::TouchPhase::began);
    CHECK(told.empty());
    scene.field.run(2);
    CHECK(told == "d");
    // Counted from the corner of the container box: 110 - 10 = 100 and 300 - 100 = 200.
    CHECK(scene.painter->mouseX() == doctest::Approx(100));
    CHECK(scene.painter->mouseY() == doctest::Approx(200));
    touch(platform::TouchPhase::ended);
    scene.field.run(2);
    CHECK(told == "du");
}

TEST_CASE("without a painter the engine draws circles") {
    const auto engine = make<AimAndShoot>();
    // The cast is unchecked and relies on the engine making a DisplayListPainter when it is given
    // none.
    auto* painter = static_cast<DisplayListPainter*>(engine->painter());
    Entity* entity = engine->spawn();
    engine->transformer()->mutate(entity)->setPoint({70, 80});
    painter->dress(entity, "orange");
    // No frame is run here, so the painter has to be updated by hand before the circle takes the
    // entity's place.
    painter->update();
    REQUIRE(painter->numChildren() == 1);
    CHECK(painter->getChildAt(0)->displayObject->x() == 70);
    entity->destroy();
    CHECK(painter->numChildren() == 0);
    engine->dispose();
}

TEST_CASE("the plain painter hears keys while it is shown") {
    const auto window = make<platform::NativeStage>();
    // The window is registered before the painter is shown. The facade is shared by the whole
    // process, hence the reset at the end of the case.
    platform::Facade::instance().view.reg<RootStageMediator>(window);
    Scene stage;
    const auto painter = make<DisplayListPainter>();
    int heard = 0;
    painter->addKeyboardListener(Callback<>::unowned([&] { ++heard; }), 27);
    stage.renderer->root()->addChild(painter->displayObject());
    window->keyDown.dispatch({27, 0});
    painter->displayObject()->removeFromParent();
    // The same key after the painter has left the stage must not be counted, so heard stays at 1.
    window->keyDown.dispatch({27, 0});
    CHECK(heard == 1);
    platform::Facade::instance().reset();
}
