/*
 * Builds one 650 by 1156 scene out of texts, panels, nested clips, birds and particles in a hidden
 * window, measures it and saves it as a PNG. Content arrives later than it is asked for, so a
 * request carries a receiver that counts answers, and the test pumps the application until the
 * count is reached. The views then go onto the stage root from back to front. Sizes, positions and
 * rotations are checked on the views themselves, colours on a screenshot taken at the end, so a
 * view that is moved may also need its pixel probe moved.
 */
#include <doctest/doctest.h>

#include <filesystem>

#include "platform/scene/mesh.h"
#include "tarvex/extensions/bitmapFonts/bitmap_fonts.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/compositions/compositions_proxy.h"
#include "tarvex/framework/render/hbr_vars.h"
#include "tarvex/framework/render/picture_game.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/render/views/particle.h"
#include "tarvex/framework/render/views/text.h"

// Everything that a screen is made of, out of the game's own content, on one picture: build/gallery.png.

using namespace tarvex;
using platform::make;
using platform::Ref;

namespace {

constexpr std::string_view uiKit = "kits/ui_common.kit", birdKit = "kits/Windows_back_panel.kit";

/// A star that turns, and a sledge that carries it to the right; ten frames each.
std::string moving(std::string_view key, std::string_view child, std::string_view frame) {
    // The frame argument is a matrix written with letters for the numbers that change; ten copies
    // of it, with the letters filled in, become the frames. For "1,0,0,1,X,0" the fourth frame (i
    // = 3) reads 1,0,0,1,36.000000,0.
    std::string json = R"({"version": "1.1.2", "key": ")" + std::string(key) +
                       R"(", "exemplars": {"child": )" + std::string(child) + R"(}, "frames": [)";
    for (int i = 0; i < 10; ++i) {
        std::string matrix(frame);
        // The search starts again from the beginning after each replacement. That ends, because
        // the printed number contains none of the letters, and it lets a sign such as C stand
        // twice in one matrix.
        const auto fill = [&](std::string_view sign, double value) {
            for (auto at = matrix.find(sign); at != matrix.npos; at = matrix.find(sign))
                matrix.replace(at, 1, std::to_string(value));
        };
        fill("C", std::cos(i * 0.2));
        fill("S", std::sin(i * 0.2));
        // The negative sine has a letter of its own, as the filling knows no arithmetic. C,S,N,C
        // is then a plain rotation by i * 0.2 radians, 1.8 in the last frame.
        fill("N", -std::sin(i * 0.2));
        fill("X", i * 12.0);
        json += (i ? "," : "") + std::string(R"({"c": [{"e": "child", "m": [)") + matrix + "]}]}";
    }
    return json + "]}";
}

// The star is both an exemplar and the mask of the first bird, which names it by its key. Tinted
// and plain are the same composition at the same scale, 200 apart, so that one spot of the girl
// can be compared with and without the tint.
constexpr std::string_view birds = R"({"version": "1.1.2", "key": "birds", "exemplars": {
    "masked": {"t": "composition", "n": "compositions/windows/start_level/boy", "mask": "star", "i": 0},
    "star": {"t": "kit element", "k": "kits/ui_common.kit", "n": "kit/ui/star", "i": 1},
    "tinted": {"t": "composition", "n": "compositions/windows/start_level/girl", "i": 2},
    "plain": {"t": "composition", "n": "compositions/windows/start_level/girl", "i": 3}},
    "frames": [{"c": [{"e": "masked", "m": [1.5, 0, 0, 1.5, 0, 0]}, {"e": "star", "m": [3.4, 0, 0, 3.4, 0, -105]},
        {"e": "tinted", "m": [1.5, 0, 0, 1.5, 200, 0], "r": 255, "g": 120, "b": 0, "ta": 60},
        {"e": "plain", "m": [1.5, 0, 0, 1.5, 400, 0]}]}]})";

}  // namespace

TEST_CASE("a gallery of all kinds of views") {
    // These switches are static and outlive the test, so they are set before the game is created
    // and put back in the last line.
    HBRVars::ENABLE = HBRVars::DIRECT_HBR_LOADING = true;
    PictureGame game(platform::Application::Window::hidden);
    platform::Files::setContentFolder({});
    auto& facade = platform::Facade::instance();
    auto& fonts = *facade.model.reg<BitmapFontsProxy>();
    game.stage->startRenderer();

    // The condition is looked at before each round, so something already there costs no step.
    // After 2000 rounds without success the REQUIRE ends the case, rather than letting it hang or
    // go on with content that is absent.
    const auto until = [&](const auto& ready) {
        for (int i = 0; i < 2000 && !ready(); ++i) {
            platform::Background::finish();
            game.application.step();
        }
        REQUIRE(ready());
    };
    // The three kits share one counter and the two fonts another, so the wait below is for the
    // sums 3 and 2, in whatever order the answers come.
    const auto kits = make<Answers>(), font = make<Answers>();
    for (const std::string_view kit : {std::string_view("kits/font.kit"), uiKit, birdKit}) {
        Render::loadContentToGPU(std::string(kit), kits->receiver());
    }
    fonts.addFontReadyProgress("Text_30", Progress::get(font->receiver()));
    fonts.addFontReadyProgress("Title_52", Progress::get(font->receiver()));
    until([&] { return kits->count == 3 && font->count == 2; });

    // Returns only when the definition is there, so a composition built later may refer to it by
    // its key. The Ref keeps the definition after the local answer has gone.
    const auto build = [&](const std::string& json) {
        const auto answer = make<Answers>();
        facade.send(RenderNotifications::BUILD_COMPOSITION,
                    make<BuildCompositionVO>(json, Progress::get(answer->receiver())));
        until([&] { return answer->count > 0; });
        REQUIRE(answer->last.object<CompositionDefinition>());
        return Ref<CompositionDefinition>(answer->last.object<CompositionDefinition>());
    };
    auto& root = *game.stage->root();
    // A view added later is drawn over the earlier ones, so the order of the calls is the order of
    // the layers. The view is handed back for checks.
    const auto put = [&](const Ref<platform::DisplayObject>& view, double x, double y) {
        view->setPosition({x, y});
        root.addChild(view);
        return view;
    };
    // The paper has the size of the screenshot and goes in first; any other colour in the picture
    // comes from a view above it.
    put(make<platform::Quad>(650, 1156, 0xFFF1D6), 0, 0);

    // Words.
    const auto write = [&](std::string text, const char* face, double size, platform::Rgb color, double y) {
        const auto field = make<Text2D>(std::move(text), 610, 80);
        // Without automatic sizing the field stays 610 by 80, so the width checked below is that
        // of the words and not of the field.
        field->setAutoSize(platform::AutoSize::none);
        field->setFormat({face, size, color});
        put(field, 20, y);
        CHECK(field->textBounds().width > 300);
        return field;
    };
    write("Zovedu Reduzu", "Title_52", 52, 0xFFFFFF, 20);
    // These three lines try Cyrillic, German and Turkish letters in one face. They stand 80 apart,
    // the height of a field, so they do not overlap.
    write("Съешь ещё этих мягких французских булок, да выпей чаю.", "Text_30", 26, 0x6B3A1E, 110);
    write("Zwölf Boxkämpfer jagen Viktor quer über den großen Deich.", "Text_30", 26, 0x6B3A1E, 190);
    write("Pijamalı hasta yağız şoföre çabucak güvendi; İzmir'de.", "Text_30", 26, 0x6B3A1E, 270);

    // One panel in three sizes.
    const auto panel = game.textures().getDefinition("kit$ui$panel", uiKit);
    REQUIRE(panel);
    double x = 20;
    // The left edges come out at 20, 160 and 360, so the last panel reaches from 360 to 630 across
    // and from 370 to 520 down. The pixel probe at (560, 450) relies on this.
    for (const platform::Point size : {platform::Point{120, 120}, {180, 240}, {270, 150}}) {
        const auto view = panel->getNew();
        view->setWidth(size.x);
        view->setHeight(size.y);
        put(view, x, 370);
        // The tolerance is relative: about 2.4 for a side of 120 and 5.4 for one of 270.
        CHECK(view->bounds().width == doctest::Approx(size.x).epsilon(0.02));
        CHECK(view->bounds().height == doctest::Approx(size.y).epsilon(0.02));
        x += size.x + 20;
    }

    // Clips in clips, on their way back: five moments.
    build(moving("star", R"({"t": "kit element", "k": "kits/ui_common.kit", "n": "kit/ui/star"})",
                 "C,S,N,C,0,0"));
    // The sledge names its child "star", the key of the composition built just before; the order
    // of the two builds matters.
    const auto sledge = build(moving("sledge", R"({"t": "composition", "n": "star"})", "1,0,0,1,X,0"));
    for (int moment = 0; moment < 5; ++moment) {
        const auto view = sledge->getNew<Composition2D>();
        put(view, 60 + moment * 105, 690);
        // Both compositions call their exemplar "child": the sledge's is the turning star clip,
        // and the star's own is the picture that is rotated.
        auto& star = view->child<Composition2D>("child");
        // The two clips have separate playheads, so both are sent to the last frame and turned
        // round. Setting up the sledge alone would leave the star out of step.
        for (Composition2D* clip : {view.get(), &star}) {
            clip->setLoop(false);
            clip->goTo(9);
            clip->reverseFrames();
            clip->play();
        }
        // Only the sledge is advanced by hand, and the star has to follow through it. A step of
        // 1/60 takes one frame off: at moment 2, four steps lead from frame 9 to 5, which gives x
        // = 60 and a rotation of 1.0.
        for (int i = 0; i < moment * 2; ++i) view->advanceTime(1.0 / 60);
        // The application is stepped many more times before the screenshot. Clips still playing
        // would leave the moments they are meant to show.
        view->setPlaying(false);
        star.setPlaying(false);
        CHECK(star.x() == doctest::Approx((9 - moment * 2) * 12));
        CHECK(star.child("child").rotation() == doctest::Approx((9 - moment * 2) * 0.2));
    }

    // A masked and a tinted bird, and one as she is.
    put(build(std::string(birds))->getNew(), 120, 960);

    // Petals.
    const auto petals = make<Answers>();
    Render::getView("particles/effects/confetti/particle.pex", petals->receiver());
    until([&] { return petals->count > 0; });
    REQUIRE(petals->last.object<ParticleDefinition>());
    const auto effect = petals->last.object<ParticleDefinition>()->getNew<Particle2D>();
    put(effect, 0, 0);
    // The matrix is set after put and takes the place of the position given there; 325 is the
    // middle of the paper.
    effect->setMatrix(platform::Matrix::translation(325, 960));
    effect->start();
    // Particles are born over time, so the effect gets 120 steps before they are counted.
    for (int i = 0; i < 120; ++i) game.application.step();
    CHECK(effect->numParticles() > 30);

    platform::Bitmap picture(650, 1156);
    game.stage->createScreenShot(picture);
    const auto place = [&](int px, int py) { return picture.at(px, py); };
    // This corner lies above and to the left of the texts, so it gives the colour of bare paper to
    // compare with.
    const auto paper = place(5, 5);
    CHECK(place(560, 450) != paper);  // inside the widest panel
    CHECK(place(120, 870) != paper);  // the masked bird, in the star
    CHECK(place(60, 740) == paper);   // his helmet, outside the star
    // The birds' origins are at x = 320 and 520 and y = 960, so both probes hit the same spot, 90
    // above the origin, and only the tint can make them differ.
    CHECK(place(320, 870) != place(520, 870));
    platform::Files::replace(platform::Files::contentFolder().parent_path() / "gallery.png",
                             platform::encodePng(picture));
    HBRVars::ENABLE = HBRVars::DIRECT_HBR_LOADING = false;
}
