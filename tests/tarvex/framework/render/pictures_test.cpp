/*
 * Follows single pictures, groups and drawn libraries from their files to textures. The tests ask
 * through Render or fill a ContentGroup directly, settle a PictureGame, and compare sizes, areas
 * and definitions with worked-out values. For libraries, DataLibrary::reader is replaced by a
 * function that returns PlainItem objects, whose shared counter shows how often something was
 * really drawn.
 */
#include <doctest/doctest.h>

#include "tarvex/framework/common/raster/vector_item.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/render/hbr_vars.h"
#include "tarvex/framework/render/picture_game.h"
#include "tarvex/framework/render/views/definitions.h"

using namespace tarvex;
using platform::make;
using platform::Rect;
using platform::Ref;

namespace {

// Ends the test if the answer holds no image definition or the definition has no configuration, so
// callers can use the result without checks.
const TextureConfig& config(const Answers& answer) {
    const auto* definition = answer.last.object<ImageDefinition>();
    REQUIRE(definition);
    REQUIRE(definition->config());
    return *definition->config();
}

/// Fills its bounds with one colour for each frame.
class PlainItem final : public VectorItem {
public:
    PlainItem(std::string itemName, Rect itemBounds, int frames = 1, std::optional<Rect> itemGrid = {})
        : name_(std::move(itemName)), bounds_(itemBounds), frames_(frames), grid_(itemGrid) {}

    const std::string& name() const override { return name_; }
    int totalFrames() const override { return frames_; }
    Rect bounds(int) const override { return bounds_; }
    std::optional<Rect> scale9Grid() const override { return grid_; }
    void draw(platform::Bitmap& canvas, platform::Point, int frame) const override {
        ++drawn;
        // The frame number serves as the colour, which gives the frames of one item different
        // pixels.
        std::fill(canvas.pixels.begin(), canvas.pixels.end(), static_cast<uint32_t>(frame));
    }

    // Shared by all items, and static so that the const draw can raise it. A test that reads it
    // sets it to 0 first.
    static inline int drawn = 0;

private:
    std::string name_;
    Rect bounds_;
    int frames_;
    std::optional<Rect> grid_;
};

}  // namespace

TEST_CASE("a picture becomes a texture of its own, or one of a group that comes and goes") {
    PictureGame game;
    game.write("bitmaps/cake.png", platform::encodePng(PictureGame::plain(100, 50)));
    game.write("bitmaps/pie.png", platform::encodePng(PictureGame::plain(20, 30)));
    const auto first = make<Answers>(), again = make<Answers>();

    SUBCASE("alone") {
        Render::getView("bitmaps/cake.png", first->receiver());
        game.settle();
        CHECK(config(*first).texture()->width() == 100);
        CHECK_FALSE(config(*first).atlas());
        Render::getView("bitmaps/cake.png", again->receiver());
        // Read without settling: a picture that is loaded is answered within the call, and with
        // the same definition.
        CHECK(again->last.object<ImageDefinition>() == first->last.object<ImageDefinition>());
    }
    SUBCASE("in a group") {
        Render::getView("bitmaps/cake.png", first->receiver(), {}, nullptr, "Puzzles");
        game.settle();
        const auto& atlas = *config(*first).atlas();
        // Each picture has a border of 2 pixels on every side of the sheet, so 100 by 50 needs 104
        // by 54 and begins at {2, 2}.
        CHECK((atlas.texture()->width() == 104 && atlas.texture()->height() == 54));
        CHECK(config(*first).texture()->area() == Rect{2, 2, 100, 50});
        Render::getView("bitmaps/pie.png", again->receiver(), {}, nullptr, "Puzzles");
        game.settle();
        // The first sheet is already uploaded when the pie arrives, so the group adds a second one
        // and leaves the first usable.
        CHECK(game.textures().getGroup("Puzzles")->atlasesCount() == 2);
        CHECK((config(*first).texture()->usable() && config(*again).texture()->usable()));

        Render::clearContent("Puzzles");
        CHECK_FALSE(config(*first).texture());
        Render::getView("bitmaps/cake.png", first->receiver(), {}, nullptr, "Puzzles");
        game.settle();
        // The second count shows that the repeated request was answered, and the texture comes
        // back into the definition handed out before.
        CHECK((first->count == 2 && config(*first).texture()));
        Render::getView("bitmaps/pie.png", again->receiver(), {}, nullptr, "Puzzles");
        game.settle();
        CHECK(config(*again).texture());
    }
    SUBCASE("a lost GPU context brings both back") {
        Render::getView("bitmaps/cake.png", first->receiver());
        Render::getView("bitmaps/pie.png", again->receiver(), {}, nullptr, "Puzzles");
        game.settle();
        game.stage->restoreContent();
        CHECK_FALSE(config(*first).texture());
        game.settle();
        CHECK((config(*first).texture() && config(*again).texture()));
    }
}

TEST_CASE("a file that is no picture, or is not there, is answered") {
    PictureGame game;
    game.write("bitmaps/broken.png", platform::Bytes(50, 1));
    game.write("notes.txt", platform::Bytes(50, 'a'));
    const std::string_view effect = "<effect><blendFuncSource value='7'/></effect>";
    game.write("particles/odd/particle.pex", {effect.begin(), effect.end()});
    for (const char* link :
         {"bitmaps/broken.png", "bitmaps/absent.jpg", "particles/absent/particle.pex",
          "particles/odd/particle.pex", "notes.txt", "compositions/absent.json", "no extension"}) {
        CAPTURE(link);
        const auto answer = make<Answers>();
        const auto waiting = Progress::get();
        const auto parent = Progress::get({answer.get(), &Answers::take});
        // The request gets an empty receiver, so the answer can come just through the progress:
        // the parent reports once the joined one is over, whether or not the file was any good.
        parent->concat(waiting);
        Render::getView(link, {}, waiting);
        game.settle();
        CHECK(answer->count == 1);
    }
}

TEST_CASE("a picture too large for a sheet is left out, and the rest of its group shows") {
    PictureGame game;
    ContentGroup& group = game.textures().retrieveGroup("Puzzles");
    const auto add = [&group](const char* name, int width) {
        return group.addImage({std::make_shared<platform::Bitmap>(width, 3), 0, 0, -1}, name);
    };
    // With the border of 2 on both sides, 2044 takes up 2048 pixels and still fits, while 2045
    // would take 2049.
    const auto large = add("large", 2045), largest = add("largest", 2044), small = add("small", 1);
    group.uploadTextures();
    CHECK(group.active());
    CHECK_FALSE(large->texture());
    CHECK((largest->texture() && small->texture()));
}

TEST_CASE("a library is drawn once, and comes back from what was drawn") {
    PictureGame game;
    // A global hook, set back to null before the checks below, so a failed REQUIRE cannot leave it
    // to later tests. It ignores its argument, so the content of the zip does not matter.
    DataLibrary::reader = [](const auto&) -> DataLibrary::Exemplars {
        return {make<PlainItem>("ball", Rect{-5.5, -3, 20.9, 10}),
                make<PlainItem>("walk", Rect{0, 0, 8, 8}, 3),
                make<PlainItem>("panel", Rect{-10.6, 3.9, 100.8, 50.2}, 1, Rect{0, 13, 30, 20}),
                make<PlainItem>("nothing", Rect{})};
    };
    game.write("kits/toys.kit", platform::writeZip({{"item", {}}}));
    PlainItem::drawn = 0;
    const auto answer = make<Answers>();
    Render::loadContentToGPU("kits/toys.kit", answer->receiver());
    game.settle();
    for (int i = 0; i < 20; ++i) game.application.step();
    DataLibrary::reader = nullptr;
    CHECK(answer->last.object<TexturesProxy>());
    // One drawing for the ball, three for the frames of walk and one for the panel. "nothing" has
    // empty bounds and is not drawn, though it still gets a definition.
    CHECK(PlainItem::drawn == 5);

    const auto definition = [&game](const char* name) {
        return game.textures().getDefinition(name, "kits/toys.kit");
    };
    const auto ball = platform::refCast<ImageDefinition>(definition("ball"));
    REQUIRE(ball);
    CHECK(ball->config()->getBounds() == Rect{-5.5, -3, 20.9, 10});
    // The bounds keep their fractions, but the texture has whole pixels: 20.9 becomes 20.
    CHECK(ball->config()->texture()->width() == 20);
    const auto walk = platform::refCast<SequenceDefinition>(definition("walk"));
    REQUIRE(walk);
    // Frames are counted from 1, so 3 is the last of three.
    CHECK((walk->getFrames().size() == 3 && walk->getFrame(3)->name() == "walk/frame_3"));
    const auto panel = platform::refCast<NineSliceDefinition>(definition("panel"));
    REQUIRE(panel);
    // Fractions are cut towards zero: {-10.6, 3.9} becomes {-10, 3}, and the size 100 by 50.
    CHECK(panel->shape().offset == platform::Point{-10, 3});
    // The grid is told from that offset: 0 + 10 = 10 across and 13 - 3 = 10 down. What remains is
    // 100 - 10 - 30 = 60 on the right and 50 - 10 - 20 = 20 at the bottom.
    CHECK(panel->shape().grid == Rect{10, 10, 30, 20});
    CHECK((panel->shape().right == 60 && panel->shape().bottom == 20));
    CHECK(definition("nothing"));

    Render::clearContent("kits/toys.kit");
    Render::loadContentToGPU("kits/toys.kit");
    game.settle();
    // The count stands still over a clear and a new load, so the pictures came from what was kept
    // of the first drawing.
    CHECK(PlainItem::drawn == 5);
    CHECK(ball->isComplete());
}

TEST_CASE("the first run draws a library and fetches its pictures, the next run loads them") {
    HBRVars::ENABLE = true;
    for (int run = 0; run < 2; ++run) {
        PictureGame game;
        game.writeKit("toys", {{"ball", PictureGame::plain(5, 5)}});
        game.write("kits/toys.kit", platform::writeZip({{"item", {}}}));
        auto& store = *platform::Facade::instance().model.get<LocalDataProxy>();
        // Each run has a new game with a store of its own, so the mark that the first run leaves
        // has to be written by hand for the second.
        if (run == 1) {
            store.setData(platform::Value::object({{"revision", ""}, {"group_kits/toys.kit", "hbrComplete"}}),
                          "hbrData");
        }
        DataLibrary::reader = [](const auto&) -> DataLibrary::Exemplars {
            return {make<PlainItem>("ball", Rect{0, 0, 9, 9})};
        };
        Render::loadContentToGPU("kits/toys.kit");
        game.settle();
        for (int i = 0; i < 20; ++i) game.application.step();
        // Takes in whatever the steps before have started, so that the mark is in the store when
        // it is read.
        game.settle();
        // Just the second run takes the fast way, while both end with the mark set.
        CHECK(game.textures().getGroup("kits/toys.kit")->isUploadedFast() == (run == 1));
        CHECK(store.getData("hbrData").text("group_kits/toys.kit") == "hbrComplete");
    }
    DataLibrary::reader = nullptr;
    HBRVars::ENABLE = false;
}
