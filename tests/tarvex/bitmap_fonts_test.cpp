/*
 * Follows one bitmap font from its parts to its registration and back. Metrics arrive through
 * addFontConfig and textures through the glyphs' TextureConfig objects, in either order, and the
 * font becomes ready, can be found by name and is announced on the renderer's root once the parts
 * agree.
 */
#include "tarvex/extensions/bitmapFonts/bitmap_fonts.h"

#include <doctest/doctest.h>

#include "support/scene.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/render/render_notifications.h"

using namespace tarvex;
using platform::BitmapFont;
using platform::make;
using platform::Ref;

TEST_CASE("a font is complete when every letter of its metrics has a texture") {
    auto& facade = platform::Facade::instance();
    // The facade outlives each test, so whatever an earlier one left in it is cleared before the
    // scene is made.
    facade.reset();
    Scene scene;
    const Ref<BitmapFontsProxy> fonts = make<BitmapFontsProxy>();
    int announced = 0;
    scene.renderer->root()->addEventListener(
        RenderEvents::FONT_COMPLETE,
        platform::Callback<const platform::Event&>::unowned([&](const platform::Event& event) {
            CHECK(event.data == "Test_30");
            ++announced;
        }));
    const auto metrics = make<DataJSON>(platform::parseJson(
        R"({"65": {"xfs": 1, "yfs": 2, "xdv": 20}, "66": {"xfs": 0, "yfs": 0, "xdv": 10}, "xOffset": 2})"));
    const auto a = make<TextureConfig>(), b = make<TextureConfig>(), unknown = make<TextureConfig>();
    const auto font = make<BmpFont>("Test_30", *fonts, 30);
    const auto texture = platform::Texture::empty(8, 8);
    bool metricsFirst = false;
    SUBCASE("metrics last") {}
    SUBCASE("metrics first") { metricsFirst = true; }

    if (metricsFirst) font->addFontConfig(metrics);
    font->addGlyph(65, a);
    font->addGlyph(66, b);
    // The metrics know only 65 and 66, so this letter must neither stand in for a missing one nor
    // hold the font up.
    font->addGlyph(67, unknown);
    a->build(texture);
    unknown->build(texture);
    // The texture of 66 is still missing, whether or not the metrics are there.
    CHECK(!font->isReady());
    CHECK(!BitmapFont::findFont("Test_30"));
    b->build(texture);
    if (!metricsFirst) font->addFontConfig(metrics);

    CHECK(font->isReady());
    CHECK(BitmapFont::findFont("Test_30") == font.get());
    // The number of announcements may depend on the order of arrival, so only the first is
    // required here.
    CHECK(announced >= 1);
    CHECK(font->offsetX() == 2);
    CHECK(font->offsetY() == 0);
    CHECK(font->getChar(65)->xAdvance == 20);

    announced = 0;
    // Building without a texture takes the old one away and the font is no longer ready; giving it
    // back announces the font exactly once more.
    a->build();  // the graphics card has lost it
    CHECK(!font->isReady());
    a->build(texture);
    CHECK(font->isReady());
    CHECK(announced == 1);
    // Fonts are registered for the whole process, so the name is freed for other tests.
    BitmapFont::unregisterFont("Test_30");
}
