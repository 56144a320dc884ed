/*
 * Builds views from small handmade definitions and pictures and reads back their bounds, frames or
 * formats. The helper picture makes an empty texture, whose size serves as its mark in the checks.
 * The particle settings are read from XML instead, and the last test goes through the facade,
 * whose settings and pools are shared and therefore reset before and after.
 */
#include <doctest/doctest.h>

#include <numbers>

#include "support/scene.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/pool_proxy.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/views/nine_slice.h"
#include "tarvex/framework/render/views/particle.h"
#include "tarvex/framework/render/views/sequence.h"
#include "tarvex/framework/render/views/text.h"

using namespace tarvex;
using platform::Callback;
using platform::Event;
using platform::make;
using platform::Rect;
using platform::Ref;
using platform::Value;

namespace {

// Without bounds the size of the view comes from the texture and the quality: 40 pixels at quality
// 2 show as 20.
Ref<TextureConfig> picture(int width, int height, std::optional<Rect> bounds = {}, double quality = 1) {
    const auto config = make<TextureConfig>();
    config->build(platform::Texture::empty(width, height), {}, bounds, quality);
    return config;
}

}  // namespace

TEST_CASE("an image follows its texture, and only the one that it shows") {
    Scene scene;
    const auto first = picture(20, 10, Rect{-5, -3, 20, 10}), second = picture(40, 40, {}, 2);
    const auto image = make<Image2D>();
    scene.add(image);
    CHECK(scene.renderer->root()->bounds().empty());
    image->setTexture(first);
    CHECK(image->bounds() == Rect{-5, -3, 20, 10});

    first->build();  // its group has left the GPU
    CHECK(image->visible());
    CHECK(scene.renderer->root()->bounds().empty());
    first->build(platform::Texture::empty(30, 10));
    CHECK(image->bounds().width == 30);

    image->setTexture(second);
    CHECK(image->bounds().width == 20);  // two pixels for each point
    CHECK(first->usersCount() == 0);
    // The image has moved on to the second picture, so rebuilding the first must leave its width
    // at 20.
    first->build(platform::Texture::empty(7, 7));
    CHECK(image->bounds().width == 20);
    image->dispose();
    image->dispose();
    CHECK(second->usersCount() == 0);
    CHECK(scene.renderer->root()->numChildren() == 0);
}

TEST_CASE("a sequence") {
    Scene scene;
    const auto definition = make<SequenceDefinition>();
    // Picture n is n wide, so the width tells which one is shown. The clip counts its frames from
    // 0: frame 2 has the width 3.
    for (int width = 1; width <= 4; ++width) definition->addFrame(picture(width, 1));
    const auto clip = definition->getNew<Sequence>();
    int completed = 0;
    std::string passed;
    for (int frame = 0; frame < 4; ++frame) {
        clip->addFrameListener(frame,
                               Sequence::FrameListener::unowned([&](int f) { passed += std::to_string(f); }));
    }
    const auto onComplete = Callback<const Event&>::unowned([&] { ++completed; });

    SUBCASE("plays by itself on the stage") {
        scene.add(clip);
        scene.steps(3);
        CHECK(clip->currentFrame() == 2);
        CHECK(clip->width() == 3);
    }
    SUBCASE("without a listener on a frame that has been taken off") {
        clip->removeFrameListener(2);
        clip->play();
        // At 60 frames a second, 0.06 seconds are 3.6 frames: the clip enters 1, 2 and 3, and the
        // 2 goes unheard.
        clip->advanceTime(0.06);
        CHECK(passed == "13");
    }
    SUBCASE("once") {
        clip->setLoop(false);
        clip->addEventListener(Event::complete, onComplete);
        clip->play();
        // A second would be 60 frames. Without the loop the clip stops on the last of its four,
        // and the second call adds neither a frame nor another completion.
        clip->advanceTime(1);
        clip->advanceTime(1);
        CHECK(passed == "123");
        CHECK(completed == 1);
        CHECK(!clip->playing());
    }
    SUBCASE("round and round") {
        clip->play();
        // Six whole steps lead through 1, 2, 3, 0, 1 and 2. The return to 0 is not reported
        // although it has a listener, hence 12312.
        clip->advanceTime(6.5 / 60);
        CHECK(clip->currentFrame() == 2);
        CHECK(passed == "12312");
        clip->addEventListener(Event::complete, onComplete);
        // Eight more steps are two rounds of four. The round before does not count, as the
        // listener came after it.
        clip->advanceTime(8.0 / 60);
        CHECK(completed == 2);
        CHECK(clip->playing());
    }
    SUBCASE("a stopped one keeps its frame when its pictures come again") {
        clip->setCurrentFrame(2);
        clip->setCurrentFrame(1);
        // getFrame counts from 1 and the clip from 0, so the clip's frame 1 is the second picture,
        // which becomes 20 wide here.
        for (int i = 1; i <= 4; ++i) definition->getFrame(i)->build(platform::Texture::empty(i * 10, 1));
        CHECK(clip->width() == 20);
        // Reversing four frames moves index 1 to 3 - 1 = 2, so the same picture stays in view.
        clip->reverseFrames();
        CHECK(clip->currentFrame() == 2);
        CHECK(clip->width() == 20);
    }
}

TEST_CASE("a panel grows without its edges growing thicker") {
    const auto definition = make<NineSliceDefinition>();
    // Both arrays follow the order of SliceType: corners, sides, middle. The columns are 5, 20 and
    // 7 wide, the rows 4, 10 and 6 high.
    const int widths[] = {5, 7, 7, 5, 20, 7, 20, 5, 20}, heights[] = {4, 4, 6, 6, 4, 10, 6, 10, 10};
    for (int i = 0; i < sliceCount; ++i) {
        definition->setConfig(picture(widths[i], heights[i]), sliceName(static_cast<SliceType>(i)));
    }
    definition->setEdges(5, 4, 7, 6);
    definition->setScale9Grid({5, 4, 20, 10});
    definition->setScaleOffsets(-16, -10);
    const auto panel = definition->getNew<NineSlice2D>();
    // 5 + 20 + 7 = 32 and 4 + 10 + 6 = 20. The offsets are half of each, which centres the panel
    // on its origin.
    CHECK(panel->bounds() == Rect{-16, -10, 32, 20});

    panel->setWidth(100);
    panel->setHeight(50);
    CHECK(panel->width() == 100);
    CHECK(panel->height() == 50);
    const auto part = [&](std::string_view row, std::string_view column) {
        return panel->getPartBounds(row, column);
    };
    CHECK(part("top", "left").width == doctest::Approx(5));
    CHECK(part("top", "left").height == doctest::Approx(4));
    // The middle takes up all the growth: 100 - 5 - 7 = 88.
    CHECK(part("middle", "middle").width == doctest::Approx(88));
    CHECK(part("bottom", "right").right() == doctest::Approx(part("top", "left").x + 100));
    CHECK(part("bottom", "right").bottom() == doctest::Approx(part("top", "left").y + 50));

    // The panel keeps the scale apart from its matrix, which is left with the shift alone. The
    // left edge then lies at 30 - 2 * 16 = -2.
    panel->setMatrix({2, 0, 0, 2, 30, 40});
    CHECK(panel->scaleX() == 2);
    CHECK(panel->matrix() == platform::Matrix::translation(30, 40));
    CHECK(panel->bounds().x == doctest::Approx(30 - 2 * 16));
}

TEST_CASE("a text exemplar") {
    const auto definition = make<TextFieldDefinition>();
    // Of the two asterisks in the face only the leading one is dropped. Inside the raw string \n
    // is an escape of JSON, so the parsed description contains real line breaks.
    definition->setConfig(
        platform::parseJson(R"({"text": "Hi", "width": 90, "height": 30, "face": "*Te*xt_30", "size": 25,
        "fillColor": "#6b3a1e", "alignment": "right", "lineSpacing": 4, "description": "a  b\nc \n d"})"));
    const auto text = definition->getNew<Text2D>();
    CHECK(text->format().font == "Te*xt_30");
    CHECK(text->format().color == 0x6B3A1E);
    CHECK(text->format().horizontalAlign == platform::HorizontalAlign::right);
    CHECK(text->boxSize() == platform::Point{90, 30});
    // Two blanks shrink to one. The bare line break between b and c stays, while the one with
    // blanks around it, between c and d, becomes a single blank.
    CHECK(text->textURN() == "a b\nc d");
}

TEST_CASE("a particle effect") {
    // Adds the elements that both readings share. A maximum of 200 particles over a lifespan of 2
    // gives the rate of 100 that is checked below.
    const auto read = [](std::string text) {
        text =
            "<p><blendFuncSource value='770'/><blendFuncDestination value='771'/><maxParticles "
            "value='200'/>" +
            text + "</p>";
        return readParticleSettings(*platform::parseXml(text));
    };
    const auto settings =
        read("<particleLifespan value='2'/><angle value='180'/><finishParticleSizeVariance value='3'/>");
    CHECK(settings.lifespan == 2);
    CHECK(settings.emissionRate == 100);
    CHECK(settings.emitAngle == doctest::Approx(std::numbers::pi));
    CHECK(settings.endSizeVariance == 3);
    CHECK(settings.blendFactorSource == platform::BlendFactor::sourceAlpha);
    CHECK(read("<particleLifeSpan value='0'/>").lifespan == 0.01);
    CHECK_THROWS_WITH(readParticleSettings(*platform::parseXml("<p><blendFuncSource value='7'/></p>")),
                      "unsupported blending function: 7");
}

TEST_CASE("blueprints give out the views that the settings have had made ahead") {
    auto& facade = platform::Facade::instance();
    facade.reset();
    const std::pair<const platform::Class*, Ref<ViewDefinition>> views[] = {
        {&platform::classOf<Image2D>(), make<ImageDefinition>()},
        {&platform::classOf<Sequence>(), make<SequenceDefinition>()},
        {&platform::classOf<NineSlice2D>(), make<NineSliceDefinition>()},
        {&platform::classOf<Text2D>(), make<TextFieldDefinition>()},
        {&platform::classOf<Composition2D>(), make<CompositionDefinition>()}};
    Value wanted;
    for (const auto& [type, blueprint] : views)
        wanted.set("tarvex.framework.render.views::" + std::string(type->name), 1);
    facade.model.reg<AppProxy>()->setConfig(Value::object({{"values", Value::object({{"pool", wanted}})}}),
                                            {});
    auto& pools = *facade.model.reg<PoolProxy>();
    pools.fillPools();
    for (const auto& [type, blueprint] : views) {
        CAPTURE(type->name);
        const Pool& madeAhead = Pool::getGlobal(*type);
        CHECK(madeAhead.inPool() == 1);
        // The view is taken from the global pool, which falls from 1 to 0. The temporary Ref has
        // ended before the next check, so letting go of a view does not put it back.
        CHECK(blueprint->getNew()->alive());
        CHECK(madeAhead.inPool() == 0);
        CHECK(&pools.getPool(*type) != &madeAhead);
        CHECK(&pools.getPool(*type) == &pools.registerPool(*type));
    }
    facade.reset();
}
