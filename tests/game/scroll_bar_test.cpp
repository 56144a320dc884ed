/*
 * Drives two scroll widgets with touches in a bare scene, dragging past the end to check where the
 * content stops.
 */
#include "game/views/widgets/scroll_bar.h"

#include <doctest/doctest.h>

#include "platform/scene/mesh.h"
#include "support/scene.h"

using platform::make;
using platform::TouchPhase;

TEST_CASE("a swiped list goes to its last row, although the far rows are hidden") {
    tarvex::Scene scene;
    const auto list = make<tarvex::Composition2D>();
    const auto metrics = make<game::PanelListMetrics>();
    metrics->linesCount = 20;
    metrics->offsets = {0, 100};
    for (int row = 0; row < metrics->linesCount; ++row)
        list->addChild(make<platform::Quad>(300, 100))->setY(100 * row);
    scene.add(list);
    const auto bar = make<game::ScrollBar>(nullptr, list, metrics, 3, true);
    // Twelve swipes of 200 ask for 2400, but 20 rows of 100 less the 3 in view leave 1700 to go.
    for (int swipe = 0; swipe < 12; ++swipe) {
        scene.touch(TouchPhase::began, {50, 250});
        scene.touch(TouchPhase::moved, {50, 50});
        scene.touch(TouchPhase::ended, {50, 50});
    }
    CHECK(list->y() == -1700);
    CHECK(list->children().back()->visible());
    bar->dispose();
}

TEST_CASE("a plain knob moves its container in proportion, and no further than its end") {
    tarvex::Scene scene;
    const auto rows = make<platform::Container>();
    rows->addChild(make<platform::Quad>(300, 1000));
    const auto knob = make<platform::Quad>(40, 100);
    scene.add(knob);
    const auto scroll = make<game::BaseScroll>(rows, make<platform::Quad>(10, 400), knob, 300);
    scene.touch(TouchPhase::began, {20, 50});
    scene.touch(TouchPhase::moved, {20, 150});
    CHECK(rows->y() == -200);
    // Far beyond the track: the knob stops at its length, 400, and the rows at 300 - 1000 = -700,
    // where their lower edge meets that of the view.
    scene.touch(TouchPhase::moved, {20, 900});
    CHECK(knob->y() == 400);
    CHECK(rows->y() == -700);
    scroll->goTop();
    CHECK(rows->y() == 0);
}
