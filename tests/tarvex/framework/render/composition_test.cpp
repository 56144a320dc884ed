#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/views/definitions.h"

#include <doctest/doctest.h>

#include <functional>

#include "platform/core/errors.h"
#include "platform/scene/filter.h"
#include "support/scene.h"
#include "tarvex/framework/render/compositions/composition_reader.h"
#include "tarvex/framework/render/views/image.h"
#include "tarvex/framework/render/views/sequence.h"
#include "tarvex/framework/render/views/text.h"

using namespace tarvex;
using platform::Callback;
using platform::Event;
using platform::make;
using platform::Ref;

namespace {

Ref<TextureConfig> picture(int width = 10, int height = 10) {
    const auto config = make<TextureConfig>();
    config->build(platform::Texture::empty(width, height));
    return config;
}

Ref<CompositionDefinition> read(std::string_view json,
                                const std::function<Ref<ViewDefinition>(const std::string&)>& inner = {}) {
    CompositionParts parts;
    // Ignores the kit and decides by the item alone: "clip" gives a sequence of six frames, any
    // other name a single picture.
    parts.kitElement = [](const std::string&, const std::string& item) -> Ref<ViewDefinition> {
        if (item == "clip") {
            const auto clip = make<SequenceDefinition>();
            for (int i = 0; i < 6; ++i) clip->addFrame(picture());
            return clip;
        }
        const auto image = make<ImageDefinition>();
        image->setConfig(picture());
        return image;
    };
    // Without an inner resolver a nested composition is reported as not found.
    parts.composition = [&](const std::string& link) { return inner ? inner(link) : nullptr; };
    return readComposition(platform::parseJson(json), parts);
}

std::string names(const Composition2D& composition) {
    std::string all;
    // Lists the children from the lowest layer up. A child without a name leaves nothing between
    // its separators, so it shows as a double space.
    for (const auto& child : composition.children()) all += (all.empty() ? "" : " ") + child->name();
    return all;
}

// A higher "i" lies lower, so "back" with 5 is under "late" with 3 and "front" with 0. An "m" of 0
// repeats the child's earlier matrix, and "a" and "ta" are percentages.
constexpr std::string_view picturesOn3Frames = R"({"key": "three", "version": "1.1.2",
    "exemplars": {"front": {"t": "kit element", "k": "kit", "n": "a", "i": 0},
                  "back": {"t": "kit element", "k": "kit", "n": "a", "i": 5},
                  "late": {"t": "kit element", "k": "kit", "n": "a", "i": 3}},
    "frames": [{"c": [{"e": "front", "m": [1, 0, 0, 1, 10, 20]}, {"e": "back", "m": [1, 0, 0, 1, 0, 0], "a": 50}]},
               {"c": [{"e": "front", "m": 0}, {"e": "late", "m": [1, 0, 0, 1, 7, 7], "r": 200, "g": 100, "b": 0, "ta": 50}]},
               {"c": [{"e": "front", "m": [1, 0, 0, 1, 30, 20]}, {"e": "back", "m": 0}, {"e": "late", "m": 0}]}]})";

// Builds frames with one picture "p" whose x equals the index of the frame as written. Since a
// reversed view renumbers its frames, x is what tells which written frame is really shown.
std::string labelled(int frames, std::string_view labels) {
    std::string json =
        R"({"key": "labelled", "version": "1.1.2", "exemplars": {"p": {"t": "kit element", "k": "k", "n": "a"}}, "frames": [)";
    for (int i = 0; i < frames; ++i)
        json +=
            std::string(i ? "," : "") + R"({"c": [{"e": "p", "m": [1,0,0,1,)" + std::to_string(i) + ",0]}]}";
    return json + R"(], "labels": )" + std::string(labels) + "}";
}

}  // namespace

TEST_CASE("a frame shows its children, the lowest layer first") {
    const auto view = read(picturesOn3Frames)->getNew<Composition2D>();
    CHECK(names(*view) == "back front");
    CHECK(view->child("front").x() == 10);
    CHECK(view->child("back").alpha() == doctest::Approx(0.5));
    view->goTo(1);
    CHECK(names(*view) == "late front");
    CHECK(view->child("front").position() == platform::Point{10, 20});  // the repeated matrix
    // Red 200 and green 100 at 50 per cent give 100 and 50, which are 0x64 and 0x32.
    CHECK(view->child<Image2D>("late").color() == 0x6432FF);  // a part that comes out as 0 counts as full
    view->goTo(2);
    CHECK(names(*view) == "back late front");
    // Frame 3 lies past the end of three frames, so the view stays on the last one, 2.
    view->goTo(3);
    CHECK(view->currentFrame() == 2);
    CHECK(view->getOption("late", 0) == nullptr);
    // The child first appears on frame 1, and this number stays with it on later frames. Nested
    // compositions are synchronised from it.
    CHECK(view->getOption("late")->syncFrame == 1);
    CHECK(view->getOption("front")->matrix().tx == 30);
}

TEST_CASE("a composition of another version, or data that is none, is refused") {
    CHECK_THROWS_WITH_AS(read(R"({"key": "old", "version": "1.1.1"})"),
                         "Версия 1.1.1 конфигурации \"old\" не поддерживается. Требуемая версия 1.1.2.",
                         platform::ThrowError);
    CHECK_THROWS(read("[]"));
    // What can be forgiven is.
    const auto odd = read(
        R"({"version": "1.1.2", "exemplars": {"x": {"t": "text"}, "y": 7, "m": {"t": "text", "mask": "m"},
        "a": {"t": "text", "mask": "b"}, "b": {"t": "text", "mask": "a"}},
        "frames": [{"c": [{"e": "x"}, {"e": "x"}, {"e": "nobody"}, {"e": "a", "m": [1e300]}]}, null], "labels": {"l": -5, "k": "x"}})");
    const auto view = odd->getNew<Composition2D>();
    CHECK(names(*view) == "x a");
    // A null frame keeps its place in the timeline and is simply empty.
    view->goTo(1);
    CHECK(view->numChildren() == 0);
}

TEST_CASE("playing") {
    Scene scene;
    const auto view = read(labelled(3, "null"))->getNew<Composition2D>();
    int completed = 0;
    std::vector<int> passed;
    for (int frame = 0; frame < 3; ++frame) {
        view->addFrameListener(frame,
                               Composition2D::FrameListener::unowned([&](int f) { passed.push_back(f); }));
    }
    scene.add(view);
    // Doctest runs the whole test anew for each subcase, so each of them starts with the view on
    // the stage at frame 0.
    scene.steps(5);
    CHECK(view->currentFrame() == 0);  // it stands until it is told to play

    SUBCASE("once: it stops on the last frame and says so") {
        view->playToEnd(Callback<>::unowned([&] { ++completed; }));
        // One tenth of a second and then another are more than the three frames need. The surplus
        // must neither wrap round nor report the end twice.
        view->advanceTime(0.1);
        view->advanceTime(0.1);
        CHECK(view->currentFrame() == 2);
        CHECK(completed == 1);
        CHECK(passed == std::vector{1, 2});
        // Windows close by playing backwards.
        view->reverseFrames();
        // Reversal keeps the picture on show, written frame 2, but numbers it 0, so a new
        // playToEnd() runs the full length back to x 0.
        CHECK(view->currentFrame() == 0);
        CHECK(view->child("p").x() == 2);
        view->playToEnd(Callback<>::unowned([&] { ++completed; }));
        scene.steps(5);
        CHECK(view->child("p").x() == 0);
        CHECK(completed == 2);
    }
    SUBCASE("round and round, each frame for one step") {
        view->play();
        std::string shown;
        for (int i = 0; i < 7; ++i) {
            scene.steps(1);
            shown += std::to_string(view->currentFrame());
        }
        // The first step still shows frame 0, so the starting frame gets its full time as well. It
        // was not entered by playing, which is why the listeners hear 1 first.
        CHECK(shown == "0120120");
        CHECK(passed == std::vector{1, 2, 0, 1, 2, 0});
    }
    SUBCASE("somebody who waits for the end is told at every round") {
        view->addEventListener(Event::complete, Callback<const Event&>::unowned([&] { ++completed; }));
        view->play();
        scene.steps(12);
        // Twelve steps are about four rounds of three frames; the lower bound leaves room for
        // where exactly the last one ends.
        CHECK(completed >= 3);
        CHECK(view->playing());
    }
    SUBCASE("at another speed") {
        view->play();
        view->setFps(30);
        scene.steps(3);
        // At half the rate a frame lasts two steps, so three steps reach frame 1 and not yet frame
        // 2.
        CHECK(view->currentFrame() == 1);
        CHECK_THROWS(view->setFps(0));
        // The frames are 0 to 2, so 3 is refused.
        CHECK_THROWS(view->setFrameDuration(3, 1));
    }
    SUBCASE("off the stage it stands still") {
        view->play();
        view->removeFromParent();
        scene.steps(2);
        CHECK(view->currentFrame() == 0);
    }
}

TEST_CASE("labels") {
    const auto blueprint = read(labelled(10, R"({"hit": 5, "idle": 1})"));
    CHECK(blueprint->labels()[0].name == "idle");
    // The labels are sorted by frame, with "idle" on frames 0 to 3 and "hit" on 4 to 9. In reverse
    // a label starts where its last frame lands: for "idle" that is 9 - 3 = 6, for "hit" 9 - 9 =
    // 0.
    CHECK(blueprint->labels()[0].frameAs(true) == 6);
    CHECK(blueprint->labels()[1].frameAs(true) == 0);
    const auto view = blueprint->getNew<Composition2D>();
    int completed = 0, idles = 0, hits = 0;
    view->addFrameListener("idle", Composition2D::LabelListener::unowned([&](const std::string& label) {
                               CHECK(label == "idle");
                               ++idles;
                           }));
    view->addFrameListener("hit", Composition2D::LabelListener::unowned([&] { ++hits; }));

    view->playLabel("hit");
    CHECK(view->currentFrame() == 4);
    for (int i = 0; i < 100; ++i) {
        view->advanceTime(1.0 / 60);
        // A looping label goes round within its own frames and does not run on into others.
        CHECK(view->currentLabel() == "hit");
    }
    view->setLoop(false);
    view->playLabel("idle");
    view->addEventListener(Event::complete, Callback<const Event&>::unowned([&] { ++completed; }));
    for (int i = 0; i < 20; ++i) view->advanceTime(1.0 / 60);
    // Without looping, play ends on frame 3, the last one before "hit" begins at 4.
    CHECK(view->currentFrame() == 3);
    CHECK(completed == 1);
    CHECK(!view->playing());
    CHECK(idles == 0);  // a jump announces nothing
    CHECK(hits == 0);   // nor does it tell of the label behind the one that it has played

    view->reverseFrames();
    view->playLabel("hit");
    // Played in reverse, the label starts at its written end, frame 9, and the steps below take it
    // back to its first, frame 4.
    CHECK(view->child("p").x() == 9);
    for (int i = 0; i < 20; ++i) view->advanceTime(1.0 / 60);
    CHECK(view->child("p").x() == 4);
    CHECK_THROWS(view->gotoLabel("none"));
}

TEST_CASE("children that code adds, takes out and replaces") {
    const auto view = read(picturesOn3Frames)->getNew<Composition2D>();
    const auto star = make<Image2D>(), under = make<Image2D>();
    star->setName("star");
    view->addChild(star);
    star->setX(99);
    // Position 1 lies between "back" and "front", and the child has no name, hence the double
    // space in the list.
    view->addChildAt(under, 1);
    CHECK(names(*view) == "back  front star");
    // A child without a name gets a generated key for lookup, while its own name stays empty.
    CHECK(view->getExemplarByName("added0") == under.get());
    // The star already belongs to this frame, and adding it there twice is refused.
    CHECK_THROWS(view->addChildToFrame(star, view->currentFrame()));

    view->goTo(1);
    CHECK(names(*view) == "late front");
    // Belonging and being shown are two things: the star is kept for frame 0 although frame 1 does
    // not display it.
    CHECK(view->hasChild(star.get()));
    view->goTo(0);
    CHECK(names(*view) == "back  front star");
    // The position set by code survives leaving the frame and coming back.
    CHECK(star->x() == 99);

    star->removeFromParent();
    // Taking the child off its parent while it is shown ends its belonging too, so later frames
    // will not bring it back.
    CHECK(!view->hasChild(star.get()));
    view->removeChild(Ref(&view->child("late")));  // not shown now, and gone for good
    view->goTo(1);
    CHECK(names(*view) == "front");

    const auto other = make<Sprite2D>();
    view->replace(view->getExemplarByName("front"), other);
    CHECK(view->getExemplarByName("front") == other.get());
    // The newcomer takes over the place in the timeline along with its matrices: x is 10 on this
    // frame and 30 on frame 2.
    CHECK(other->x() == 10);
    view->goTo(2);
    CHECK(other->x() == 30);
    CHECK_THROWS(view->removeChildAt(7));
}

TEST_CASE("compositions inside compositions") {
    Scene scene;
    const auto inner = read(
        R"({"key": "inner", "version": "1.1.2", "exemplars": {"txt": {"t": "text", "text": "hi", "width": 50},
        "clip": {"t": "kit element", "k": "k", "n": "clip", "i": 1}},
        "frames": [{"c": [{"e": "txt", "m": [1,0,0,1,0,0]}, {"e": "clip", "m": [1,0,0,1,0,0]}]},
                   {"c": [{"e": "txt", "m": [1,0,0,1,5,0]}, {"e": "clip", "m": 0}]}]})");
    const auto outer = read(
        R"({"key": "outer", "version": "1.1.2", "exemplars": {"in": {"t": "composition", "n": "inner", "description": "d"},
        "gone": {"t": "composition", "n": "missing"}},
        "frames": [{"c": []}, {"c": [{"e": "in", "m": [1,0,0,1,0,0]}]}, {"c": [{"e": "in", "m": 0}]}, {"c": [{"e": "in", "m": 0}]}]})",
        [&](const std::string& link) { return link == "inner.json" ? inner : nullptr; });
    // The exemplar whose composition cannot be found is left out, and the rest of the outer one is
    // still read.
    CHECK(outer->exemplars().size() == 1);
    const auto view = outer->getNew<Composition2D>();
    scene.add(view);

    // Dots lead through nested compositions, and the path works although frame 0 shows none of
    // this yet.
    CHECK(view->child<Text2D>("in.txt").text() == "hi");
    CHECK(view->getExemplarByName("in.txt.x") == nullptr);
    CHECK(view->getExemplarByName("in.nothing") == nullptr);
    // child() gives a usable object even where getExemplarByName() gives null, so this call is
    // harmless and has no visible effect.
    view->child<Text2D>("in.nothing").setText("nobody sees it");
    CHECK(view->child<Composition2D>("in").description() == "d");

    auto& clip = view->child<Sequence>("in.clip");
    auto& middle = view->child<Composition2D>("in");
    CHECK(!clip.playing());
    view->goTo(1);  // on the stage it plays by itself
    scene.steps(3);
    CHECK(clip.currentFrame() == 2);
    // The clip runs by itself once it is on the stage, but a nested composition stands until it is
    // told to play.
    CHECK(middle.currentFrame() == 0);

    middle.syncInnerClips();
    view->syncInnerClips();
    scene.steps(1);
    CHECK(middle.currentFrame() == 0);
    middle.goTo(1);
    scene.steps(1);
    CHECK(middle.currentFrame() == 1);  // one that stands leaves its clips to the code
    view->goTo(3);
    // At one frame per second the outer view is still on frame 3 after the step below.
    view->setFps(1);
    view->play();
    scene.steps(1);
    // The child appeared on frame 1, so frame 3 asks for its index 3 - 1 = 2, and with two frames
    // that wraps to 0.
    CHECK(middle.currentFrame() == 0);  // its third frame, of two

    view->dispose();
    CHECK(scene.renderer->root()->numChildren() == 0);
    CHECK(view->exemplarsCount() == 0);
}

TEST_CASE("masks and tints of any child") {
    const auto view = read(R"({"key": "m", "version": "1.1.2", "exemplars": {
        "a": {"t": "kit element", "k": "k", "n": "a", "mask": "hole"}, "b": {"t": "kit element", "k": "k", "n": "a", "mask": "hole", "i": 1},
        "hole": {"t": "kit element", "k": "k", "n": "a", "i": 2}, "txt": {"t": "text", "i": 3}},
        "frames": [{"c": [{"e": "a", "m": [1,0,0,1,0,0]}, {"e": "b", "m": [1,0,0,1,0,0]}, {"e": "hole", "m": [1,0,0,1,3,4]},
                          {"e": "txt", "m": [1,0,0,1,0,0], "r": 255, "g": 0, "b": 0, "ta": 50}]},
                   {"c": [{"e": "a", "m": 0}, {"e": "txt", "m": 0, "r": 0, "g": 0, "b": 0, "ta": 0}]}]})")
                          ->getNew<Composition2D>();
    // The shape used as a mask is not among the children, and "a", which has no "i", lies on top
    // like a child with 0.
    CHECK(names(*view) == "txt b a");
    REQUIRE(view->child("a").mask());
    REQUIRE(view->child("b").mask());
    CHECK(view->child("a").mask()->position() == platform::Point{3, 4});
    // Two children name the same mask, and each has one at the place given by the frame.
    CHECK(view->child("b").mask()->position() == platform::Point{3, 4});
    // A text takes its tint through a colour filter, unlike a picture, which takes it as its
    // colour.
    const auto* filter = dynamic_cast<platform::ColorMatrixFilter*>(view->child("txt").filter().get());
    REQUIRE(filter);
    CHECK(filter->matrix() == platform::ColorMatrix::tint(0xFF0000, 0.5));
    view->goTo(1);
    // Frame 1 does not place the hole, so the mask is lifted from the child, and a tint of
    // strength 0 takes the filter away.
    CHECK(!view->child("a").mask());
    CHECK(!view->child("txt").filter());
}

TEST_CASE("a composition without frames does nothing, and keeps nobody waiting") {
    const auto disposed = read(labelled(4, "{}"))->getNew<Composition2D>();
    disposed->dispose();
    // A disposed view and one made without a definition both have no frames. Here an unknown label
    // is ignored, whereas a view with frames throws.
    for (const Ref<Composition2D>& view : {disposed, make<Composition2D>()}) {
        view->goTo(2);
        view->gotoLabel("open");
        view->playLabel("open");
        CHECK(view->totalFrames() == 0);
        bool ended = false;
        view->playToEnd(Callback<>::unowned([&] { ended = true; }));
        // The callback must come during the call itself, since no later step could ever reach an
        // end.
        CHECK(ended);
    }
}

TEST_CASE("a child that code added to one frame may be added to another") {
    const auto view = read(picturesOn3Frames)->getNew<Composition2D>();
    const auto tip = make<Sprite2D>(), twin = make<Sprite2D>();
    tip->setName("tip");
    twin->setName("tip");
    view->addChild(tip);
    view->goTo(2);
    CHECK_FALSE(tip->parent());
    // The same child is added to a second frame, which widens where it is shown instead of
    // counting as a duplicate.
    view->addChild(tip);
    // Another object under a name already taken is refused, because lookup by name could not tell
    // the two apart.
    CHECK_THROWS_AS(view->addChild(twin), platform::ThrowError);
    for (const int frame : {0, 1, 2}) {
        view->goTo(frame);
        // The child was added on frames 0 and 2 and has a parent only there; frame 1 between them
        // stays without it.
        CHECK((tip->parent() != nullptr) == (frame != 1));
    }
}
