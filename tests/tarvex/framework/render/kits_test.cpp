/*
 * Loads kits of pre-rasterised pictures from end to end and checks that requests are answered,
 * that textures return after a clear or a lost GPU context, and that unions of kits share and
 * release their sheet. The tests write kits into the folder of a PictureGame, ask through the
 * static Render calls with Answers as receivers, and settle the game until background work and
 * frames are through. The HBRVars switches are global, so a DirectLoading object heads each test.
 */
#include <doctest/doctest.h>

#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/hbr_vars.h"
#include "tarvex/framework/render/hbr_writer.h"
#include "tarvex/framework/render/picture_game.h"
#include "tarvex/framework/render/views/image.h"

using namespace tarvex;
using platform::make;
using platform::Ref;

namespace {

// Holds both switches on for one scope. The destructor also runs when a REQUIRE ends the test
// early, so the next test doesn't inherit them.
struct DirectLoading {
    DirectLoading() { HBRVars::ENABLE = HBRVars::DIRECT_HBR_LOADING = true; }
    ~DirectLoading() { HBRVars::ENABLE = HBRVars::DIRECT_HBR_LOADING = false; }
};

}  // namespace

TEST_CASE("a kit reaches the GPU on one sheet, and its items answer whoever asked for them") {
    const DirectLoading direct;
    PictureGame game;
    game.writeKit("room", {{"ball", PictureGame::plain(60, 50)},
                           {"same", PictureGame::plain(60, 50)},
                           {"wall", PictureGame::plain(30, 200)}});
    const auto item = make<Answers>(), kit = make<Answers>(), missing = make<Answers>();

    // Asking for an item does not load its library. Both requests stay open, even after settling,
    // until the kit itself is loaded below.
    Render::getView("kits/room.kit/ball", item->receiver());
    Render::getView("kits/room.kit/moon", missing->receiver());
    game.settle();
    CHECK(item->count == 0);
    Render::loadContentToGPU("kits/room.kit", kit->receiver());
    game.settle();

    CHECK(kit->last.object<TexturesProxy>() == &game.textures());
    auto* const ball = item->last.object<ImageDefinition>();
    REQUIRE(ball);
    CHECK(ball->urn == "ball");
    CHECK(ball->config()->getBounds() == platform::Rect{-1, -2, 60, 50});
    CHECK(ball->config()->texture()->width() == 60);
    // "moon" is not in the kit, and its request is answered once the kit is there, with an empty
    // body rather than with silence.
    CHECK((missing->count == 1 && missing->last.empty()));
    // "ball" and "same" have equal pixels and sizes, so both names point to one area of the sheet.
    const auto* const same = game.textures().getGroup("kits/room.kit")->getConfig("same");
    CHECK(same->texture()->area() == ball->config()->texture()->area());
    CHECK(game.textures().getGroup("kits/room.kit")->atlasesCount() == 1);

    SUBCASE("cleared content comes back under the same handles") {
        Render::clearContent("kits/room.kit");
        // Clearing takes the texture from the configuration but leaves the definition alive. That
        // is why the pointer taken before can be checked again after the reload.
        CHECK_FALSE(ball->config()->texture());
        CHECK_FALSE(Render::isGroupActive("kits/room.kit"));
        Render::loadContentToGPU("kits/room.kit");
        game.settle();
        CHECK(ball->config()->texture());
    }
    SUBCASE("a lost GPU context brings everything back") {
        platform::Facade::instance().control.reg<ContextRestoreCommand>("contextCreate");
        // The second loss comes before any step, while the first restoration is still under way,
        // and must not upset it.
        for (int losses = 0; losses < 2; ++losses) platform::Facade::instance().send("contextCreate");
        CHECK_FALSE(ball->config()->texture());
        game.settle();
        CHECK(ball->config()->texture());
    }
}

TEST_CASE("what stands on the stage looks the same after the GPU lost everything") {
    const DirectLoading direct;
    PictureGame game(platform::Application::Window::hidden);
    platform::Facade::instance().control.reg<ContextRestoreCommand>("contextCreate");
    game.stage->startRenderer();
    const auto green = platform::Bitmap::pixel(0, 200, 0), blue = platform::Bitmap::pixel(0, 0, 200);
    // writeKit places a picture at {-1, -2}, so the ball covers x up to 298 and y up to 297. The
    // point (298, 297) checked below is its last pixel, which would show a picture restored at a
    // wrong size or place.
    game.writeKit("room",
                  {{"ball", PictureGame::plain(300, 300, green)}, {"wall", PictureGame::plain(40, 40)}});
    game.write("bitmaps/sky.png", platform::encodePng(PictureGame::plain(100, 100, blue)));
    const auto ball = make<Answers>(), sky = make<Answers>();
    Render::loadContentToGPU("kits/room.kit");
    Render::getView("kits/room.kit/ball", ball->receiver());
    Render::getView("bitmaps/sky.png", sky->receiver());
    game.settle();
    game.stage->root()->addChild(ball->last.object<ViewDefinition>()->getNew());
    // The sky is added after the ball and so lies over it: (50, 50) is blue, while (200, 200),
    // outside its 100 by 100 pixels, stays green.
    game.stage->root()->addChild(sky->last.object<ViewDefinition>()->getNew());

    const auto looksRight = [&] {
        platform::Bitmap shot(650, 1156);
        game.stage->createScreenShot(shot);
        return shot.at(50, 50) == blue && shot.at(200, 200) == green && shot.at(298, 297) == green;
    };
    CHECK(looksRight());
    game.stage->renderer()->contextLost();
    game.stage->renderer()->contextRestored();
    // The restored context alone does not bring the pictures back; they need the steps and
    // background work that settle runs.
    CHECK_FALSE(looksRight());
    game.settle();
    CHECK(looksRight());
}

TEST_CASE("a kit comes whole although the GPU loses its first pictures") {
    const DirectLoading direct;
    PictureGame game(platform::Application::Window::hidden);
    platform::Facade::instance().control.reg<ContextRestoreCommand>("contextCreate");
    game.stage->startRenderer();
    // Fifteen tiles of 200 pixels make a block of 600 by 1000, which fits the screenshot of 650 by
    // 1156.
    constexpr int columns = 3, rows = 5, edge = 200;
    const auto green = platform::Bitmap::pixel(0, 200, 0);
    PictureGame::Pictures pictures;
    for (int i = 0; i < columns * rows; ++i) {
        pictures["tile" + std::to_string(i)] = PictureGame::plain(edge, edge, green);
        // Equal pictures would share one place on the sheet. One differing corner pixel makes
        // fifteen separate uploads, and leaves the centres, which are compared below, green.
        pictures["tile" + std::to_string(i)].row(0)[0] =
            platform::Bitmap::pixel(i, 0, 0);  // no two are equal
    }
    game.writeKit("tiles", pictures);

    // The memory in use tells when the first upload has happened. The loss has to fall after that,
    // while the kit is still loading, or the case would be no different from a plain reload.
    const std::int64_t before = platform::Texture::gpuMemoryUsed();
    Render::loadContentToGPU("kits/tiles.kit");
    while (platform::Texture::gpuMemoryUsed() == before) platform::Background::rest(1);
    platform::Background::rest(1000);  // until some are there
    game.stage->renderer()->contextLost();
    game.stage->renderer()->contextRestored();
    game.settle();

    for (int i = 0; i < columns * rows; ++i) {
        const auto tile = make<Answers>();
        Render::getView("kits/tiles.kit/tile" + std::to_string(i), tile->receiver());
        // The answer is read without settling in between: the kit is loaded by now, so getView
        // answers within the call.
        const auto view = tile->last.object<ViewDefinition>()->getNew();
        // Tile 7 goes to column 1 and row 2, at {200, 400}, and is sampled at (300, 500).
        view->setPosition({double(i % columns * edge), double(i / columns * edge)});
        game.stage->root()->addChild(view);
    }
    platform::Bitmap shot(650, 1156);
    game.stage->createScreenShot(shot);
    for (int i = 0; i < columns * rows; ++i) {
        CAPTURE(i);
        CHECK(shot.at(i % columns * edge + edge / 2, i / columns * edge + edge / 2) == green);
    }
}

TEST_CASE("whatever is wrong with a kit, everybody is answered and the next kit loads") {
    const DirectLoading direct;
    PictureGame game(platform::Application::Window::hidden);
    game.writeKit("good", {{"ball", PictureGame::plain(9, 9)}});
    // One row of difference keeps the two pictures from counting as equal. They need two places,
    // and the kit is expected to fail.
    game.writeKit("huge", {{"a", PictureGame::plain(1500, 1500)}, {"b", PictureGame::plain(1500, 1499)}});
    game.writeKit("empty", {});
    // A first byte of 7 names the reserved block type of deflate, so unpacking fails at once.
    game.write("hbr/kits/broken.hbr", platform::Bytes(100, 7));
    HbrWriter noPicture;
    // The list of items is sound and just the picture's bytes are no image. The kit then counts as
    // loaded, as an empty one does.
    noPicture.text("sp").numbers({5, 5, 0, 0}).text("ball").text("end").block({1, 2, 3});
    game.write("hbr/kits/undecodable.hbr", platform::deflateRaw(noPicture.bytes()));

    struct Case {
        const char* kit;
        bool loads;
    };
    for (const Case& c : {Case{"absent", false},
                          {"broken", false},
                          {"huge", false},
                          {"empty", true},
                          {"undecodable", true}}) {
        CAPTURE(c.kit);
        const std::string link = std::string("kits/") + c.kit + ".kit";
        const auto kit = make<Answers>(), item = make<Answers>(), next = make<Answers>();
        Render::getView(link + "/ball", item->receiver());
        Render::loadContentToGPU(link, kit->receiver());
        // Requested in the same breath as the faulty kit, so a failure that blocked the loading
        // queue would leave this one without an answer.
        Render::loadContentToGPU("kits/good.kit", next->receiver());
        game.settle();
        CHECK(kit->count == 1);
        // Success is told by the TexturesProxy in the answer. A failed load is answered as well,
        // but without it.
        CHECK((kit->last.object<TexturesProxy>() != nullptr) == c.loads);
        CHECK(item->count == 1);
        CHECK(next->last.object<TexturesProxy>());
        // Without this the good kit would still be there in the next round, and its request would
        // prove nothing about loading after a failure.
        Render::clearContent("kits/good.kit");
    }
    SUBCASE("a file that has come meanwhile is loaded at the next request") {
        game.writeKit("absent", {{"ball", PictureGame::plain(9, 9)}});
        const auto item = make<Answers>();
        Render::loadContentToGPU("kits/absent.kit");
        game.settle();
        Render::getView("kits/absent.kit/ball", item->receiver());
        REQUIRE(item->last.object<ImageDefinition>());
        CHECK(item->last.object<ImageDefinition>()->isComplete());
    }
}

TEST_CASE("the kits of a union share one sheet, which comes with the last of them") {
    const DirectLoading direct;
    PictureGame game;
    const std::vector<std::string> kits{"kits/a.kit", "kits/b.kit", "kits/c.kit"};
    for (const char* name : {"a", "b"}) {
        game.writeKit(name, {{std::string("own-") + name, PictureGame::plain(9, 9)},
                             {"common", PictureGame::plain(8, 8)}});
    }
    const auto together = make<Answers>(), first = make<Answers>();
    const auto picture = [&game](const char* item, int kit) {
        // A missing definition counts as no picture, so the lambda may be asked before anything is
        // loaded. Kit number 1 becomes "kits/b.kit".
        const auto definition = game.textures().getDefinition(
            item, "kits/" + std::string(1, static_cast<char>('a' + kit)) + ".kit");
        return definition && platform::refCast<ImageDefinition>(definition)->isComplete();
    };

    SUBCASE("in the usual order") { Render::registerUnion("map", kits, together->receiver()); }
    SUBCASE("declared while a member is being decoded") {
        Render::loadContentToGPU(kits[0], first->receiver());
        game.application.step();
        // Waits for the background work but makes no further step, so the union is declared before
        // a frame can take up the result.
        platform::Background::finish();
        Render::registerUnion("map", kits, together->receiver());
    }
    SUBCASE("declared when a member is there already") {
        Render::loadContentToGPU(kits[0], first->receiver());
        game.settle();
        Render::registerUnion("map", kits, together->receiver());
    }
    for (int i = 0; i < 2; ++i) Render::loadContentToGPU(kits[static_cast<std::size_t>(i)]);
    game.settle();
    // Two of the three kits have been asked for, and the union still waits for the third. Until
    // then even the finished members show nothing.
    CHECK(together->count == 0);
    CHECK_FALSE(picture("own-b", 1));

    Render::loadContentToGPU(kits[2]);  // its file is missing: the others go on without it
    game.settle();
    CHECK(together->last.value().asText() == "map");
    CHECK((picture("own-a", 0) && picture("common", 0) && picture("own-b", 1) && picture("common", 1)));

    // The sheet belongs to the union, so clearing a single member leaves its pictures in place.
    // They go with clearUnion, after which the kit can be loaded alone again.
    Render::clearContent(kits[0]);
    CHECK(picture("own-a", 0));
    Render::clearUnion("map");
    CHECK_FALSE(Render::isUnionExists("map"));
    CHECK_FALSE(picture("own-a", 0));
    Render::loadContentToGPU(kits[0]);
    game.settle();
    CHECK(picture("own-a", 0));
}

TEST_CASE("a union takes what is there, and leaves other unions what they have") {
    const DirectLoading direct;
    PictureGame game;
    for (const char* name : {"a", "b"}) game.writeKit(name, {{"ball", PictureGame::plain(9, 9)}});
    const auto ready = make<Answers>(), other = make<Answers>(), kits = make<Answers>();
    // doctest runs the test once for each subcase, so one of the two blocks comes before the
    // registration, and the kits are answered twice in either run.
    SUBCASE("everything was loaded before") {
        for (const char* kit : {"kits/a.kit", "kits/b.kit"}) Render::loadContentToGPU(kit, kits->receiver());
        game.settle();
    }
    SUBCASE("another union wants the same kit") {
        // Nothing is settled here: "map" is registered while "other" has a claim on kit a and both
        // loads are still on their way.
        Render::registerUnion("other", {"kits/a.kit"}, other->receiver());
        for (const char* kit : {"kits/a.kit", "kits/b.kit"}) Render::loadContentToGPU(kit, kits->receiver());
    }
    Render::registerUnion("map", {"kits/a.kit", "kits/b.kit"}, ready->receiver());
    game.settle();
    CHECK(kits->count == 2);
    CHECK(ready->last.value().asText() == "map");
}

TEST_CASE("a listener may clear the union that it waited for") {
    const DirectLoading direct;
    PictureGame game;
    for (const char* name : {"a", "b"}) game.writeKit(name, {{"ball", PictureGame::plain(9, 9)}});
    const auto listener = make<Answers>(), ready = make<Answers>();
    Render::registerUnion("map", {"kits/a.kit", "kits/b.kit"}, ready->receiver());
    // The callback runs while the answers for kit a are being given out and removes the union in
    // the middle of it. The union's own receiver must then never be told, and kit b must not stay
    // active.
    Render::waitFor("kits/a.kit", {listener.get(), [] { Render::clearUnion("map"); }});
    for (const char* kit : {"kits/a.kit", "kits/b.kit"}) Render::loadContentToGPU(kit);
    game.settle();
    CHECK(ready->count == 0);
    CHECK_FALSE(Render::isGroupActive("kits/b.kit"));
}

TEST_CASE("a union that is cleared while it loads gives way to the next") {
    const DirectLoading direct;
    // Each number of steps clears the union at another stage, from before the first frame to well
    // after it is complete.
    for (int steps = 0; steps < 8; ++steps) {
        CAPTURE(steps);
        PictureGame game;
        for (const char* name : {"a", "b"}) game.writeKit(name, {{"ball", PictureGame::plain(9, 9)}});
        const auto first = make<Answers>(), second = make<Answers>();
        Render::registerUnion("first", {"kits/a.kit", "kits/b.kit"}, first->receiver());
        Render::loadContentToGPU("kits/a.kit");
        Render::loadContentToGPU("kits/b.kit");
        for (int i = 0; i < steps; ++i) {
            platform::Background::finish();
            game.application.step();
        }
        // The first union may or may not have been answered by now, depending on steps. What
        // counts is that clearing it adds no later answer.
        const int told = first->count;
        Render::clearUnion("first");
        Render::registerUnion("second", {"kits/a.kit"}, second->receiver());
        Render::loadContentToGPU("kits/a.kit");
        game.settle();
        CHECK((first->count == told && second->count == 1));
        CHECK(platform::refCast<ImageDefinition>(game.textures().getDefinition("ball", "kits/a.kit"))
                  ->isComplete());
    }
}

TEST_CASE("a screen gets the pictures of a kit that came late, also deep inside") {
    const DirectLoading direct;
    PictureGame game;
    // Writes a composition with a single exemplar, "child", shown in one frame with the identity
    // matrix. "window" holds "panel", which holds the ball, so the kit's picture lies two levels
    // deep.
    const auto writeComposition = [&game](const std::string& name, const std::string& child) {
        const std::string json = R"({"version": "1.1.2", "key": "compositions/)" + name +
                                 R"(", "exemplars": {"child": )" + child +
                                 R"(}, "frames": [{"c": [{"e": "child", "m": [1, 0, 0, 1, 0, 0]}]}]})";
        game.write("compositions/" + name + ".json", {json.begin(), json.end()});
    };
    writeComposition("panel", R"({"t": "kit element", "k": "kits/room.kit", "n": "ball"})");
    writeComposition("window", R"({"t": "composition", "n": "compositions/panel"})");
    const auto picture = [&game] {
        // Each call builds a new window from the definition. The first finds no kit, yet must get
        // a window whose image has no texture; the second must find the texture through the same
        // links.
        const auto answer = make<Answers>();
        Render::loadContentToGPU("kits/room.kit");
        Render::getView("compositions/window.json", answer->receiver());
        game.settle();
        REQUIRE(answer->last.object<CompositionDefinition>());
        const auto window = answer->last.object<CompositionDefinition>()->getNew<Composition2D>();
        REQUIRE(window->getExemplarByName<Image2D>("child.child"));
        return window->getExemplarByName<Image2D>("child.child")->texture();
    };
    CHECK_FALSE(picture());
    game.writeKit("room", {{"ball", PictureGame::plain(9, 9)}});
    CHECK(picture());
}
