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
    for (int swipe = 0; swipe < 12; ++swipe) {
        scene.touch(TouchPhase::began, {50, 250});
        scene.touch(TouchPhase::moved, {50, 50});
        scene.touch(TouchPhase::ended, {50, 50});
    }
    CHECK(list->y() == -1700);
    CHECK(list->children().back()->visible());
    bar->dispose();
}
