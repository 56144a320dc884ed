/*
 * Opens two debugging rooms of the stage on a running PictureGame, the draw-call probe and the
 * atlas viewer, and checks that the scene is afterwards what it was before. The renderer is
 * started before either room opens, and frames advance just when the test steps the application,
 * so touches and probe results depend on those steps.
 */
#include "tarvex/framework/render/debug_rooms.h"

#include <doctest/doctest.h>

#include "platform/scene/mesh.h"
#include "tarvex/framework/render/picture_game.h"
#include "tarvex/utils/log.h"

using platform::make;

TEST_CASE("the draw-call probe shows one object a frame and leaves everything as it was") {
    PictureGame game;
    std::string lines;
    const auto listener = tarvex::log::Listener::unowned([&lines](const std::vector<std::string>* parts) {
        // Joins the parts of a log entry from the second on, so the first part stays out of the
        // comparison. A null list adds an empty line.
        for (std::size_t i = 1; parts && i < parts->size(); ++i) lines += (*parts)[i];
        lines += '\n';
    });
    tarvex::log::addLogListener(listener);
    auto& root = *game.stage->root();
    root.removeChildren();
    const auto group = make<platform::Container>();
    group->setName("group");
    group->addChild(make<platform::Quad>(5, 5));
    const auto hidden = make<platform::Quad>(5, 5);
    hidden->setVisible(false);
    root.addChild(group);
    root.addChild(hidden);

    game.stage->startRenderer();
    game.stage->openCloseDCTestRoom();
    CHECK_FALSE(group->visible());
    for (int i = 0; i < 6; ++i) game.application.step();
    tarvex::log::removeLogListener(listener);
    CAPTURE(lines);
    // A child without a name is told by its index, so the quad in the group is "group/0" and the
    // hidden one, second under the root, is "1". Contains lets other log lines stand around these.
    CHECK(lines == doctest::Contains("0 root/group\n0 root/group/0\n0 root/1 [HIDDEN]\nCOMPLETE"));
    CHECK((group->visible() && group->getChildAt(0)->visible() && !hidden->visible() && root.touchable()));
    CHECK_FALSE(platform::Facade::instance().view.has<tarvex::TestDrawCallsMediator>());
}

TEST_CASE("the atlas viewer opens over the game and goes again") {
    PictureGame game;
    game.textures().retrieveGroup("Puzzles").addImage({std::make_shared<platform::Bitmap>(9, 9), 0, 0, -1},
                                                      "piece");
    game.textures().getGroup("Puzzles")->uploadTextures();
    const int children = game.stage->root()->numChildren();
    game.stage->setDebug(true);
    game.stage->startRenderer();
    game.stage->openCloseAtlasTestRoom();
    CHECK(game.stage->root()->numChildren() == children + 1);

    // A double tap on the only button opens the atlas in the middle; dragging moves it.
    auto& renderer = *game.stage->renderer();
    const auto tap = [&](platform::Point point) {
        renderer.touch(1, platform::TouchPhase::began, point);
        game.application.step();
        renderer.touch(1, platform::TouchPhase::ended, point);
        game.application.step();
    };
    tap({100, 630});
    tap({100, 630});
    // The old children keep the indexes 0 to children - 1, so the viewer's layer stands at index
    // children.
    auto& layer = static_cast<platform::Container&>(*game.stage->root()->getChildAt(children));
    platform::DisplayObject* const atlas = layer.getChildByName("Puzzles 0");
    REQUIRE(atlas);
    renderer.touch(1, platform::TouchPhase::began, atlas->position());
    game.application.step();
    renderer.touch(1, platform::TouchPhase::moved, atlas->position() + platform::Point{40, 30});
    game.application.step();
    // The drag is relative: the atlas stood at {325, 578}, the middle of a stage of 650 by 1156,
    // and moved by {40, 30}.
    CHECK(atlas->position() == platform::Point{365, 608});
    renderer.touch(1, platform::TouchPhase::ended, atlas->position());
    game.application.step();

    game.stage->openCloseAtlasTestRoom();
    CHECK(game.stage->root()->numChildren() == children);
}
