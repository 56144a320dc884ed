/*
 * Feeds one text to the readers of views and plays whatever they accept, to see that bad input is
 * refused and good input runs. tryView picks the reader by the text's first character; a
 * composition gets its elements from kitElement and its nested compositions from one fixed
 * blueprint, and play then drives it through frames, labels and disposal. The scene, the font
 * store and the shared texture config are static and live on from call to call.
 */
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "platform/app/xml.h"
#include "platform/core/errors.h"
#include "support/scene.h"
#include "tarvex/extensions/bitmapFonts/bitmap_fonts.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/compositions/composition_reader.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/render/views/particle.h"

namespace trial {

using namespace tarvex;
using platform::make;
using platform::Ref;

inline Ref<TextureConfig> texture() {
    static const auto config = make<TextureConfig>();
    // Asked on each call, not just the first, so a config that has lost its texture gets a new
    // one.
    if (!config->texture()) config->build(platform::Texture::empty(10, 10));
    return config;
}

/// Any kind of view by the item's name, so that each can stand everywhere.
inline Ref<ViewDefinition> kitElement(const std::string&, const std::string& item) {
    if (item == "clip") {
        const auto clip = make<SequenceDefinition>();
        for (int i = 0; i < 4; ++i) clip->addFrame(texture());
        return clip;
    }
    if (item == "panel") {
        const auto panel = make<NineSliceDefinition>();
        for (int i = 0; i < sliceCount; ++i)
            panel->setConfig(texture(), sliceName(static_cast<SliceType>(i)));
        panel->setScale9Grid({5, 5, 10, 10});
        panel->setEdges(5, 5, 5, 5);
        return panel;
    }
    // Any other name ends here, so no element is refused for its name.
    const auto image = make<ImageDefinition>();
    image->setConfig(texture());
    return image;
}

inline void play(Scene& scene, const Ref<CompositionDefinition>& blueprint) {
    const auto view = blueprint->getNew<Composition2D>();
    scene.add(view);
    // The caps keep big input quick: with 50 frames and 5 labels it visits frames 0 to 19, then
    // plays 3 labels, 12 scene steps in all.
    for (int i = 0; i < std::min(view->totalFrames(), 20); ++i) view->goTo(i);
    view->syncInnerClips();
    view->addChild(make<Sprite2D>());
    view->play();
    scene.steps(3);
    view->reverseFrames();
    for (std::size_t i = 0; i < std::min<std::size_t>(blueprint->labels().size(), 3); ++i) {
        view->playLabel(blueprint->labels()[i].name);
        scene.steps(3);
    }
    if (view->numChildren() > 0) view->removeChildAt(0);
    view->goTo(0);
    view->dispose();
}

}  // namespace trial

/// Reads a particle effect (XML), or else a composition and the metrics of a font (JSON), and uses what it
/// gets. Answers the reason of a refusal; anything but a refusal or success is a fault.
inline std::string tryView(std::string_view text) {
    using namespace trial;
    static Scene scene;
    static const auto fonts = make<BitmapFontsProxy>();
    const auto former = platform::Log::redirect([](auto...) {});
    std::string refusal;
    try {
        if (text.starts_with('<')) {
            const auto xml = platform::parseXml(text);
            // parseXml can answer null instead of throwing, so that is turned into a refusal like
            // the others.
            if (!xml) throw platform::ThrowError("no XML");
            const auto effect = make<Particle2D>(readParticleSettings(*xml), texture());
            scene.add(effect);
            effect->start();
            scene.steps(5);
            effect->dispose();
        } else {
            const platform::Value json = platform::parseJson(text);
            const auto font = make<BmpFont>("Trial_30", *fonts, 30);
            font->addGlyph(65, texture());
            font->addFontConfig(make<DataJSON>(json));
            platform::BitmapFont::unregisterFont("Trial_30");
            // Stands for each nested composition, whatever its name. Its element "a" is in the
            // first frame and gone in the second, so moving through the frames has something to
            // change.
            static const auto inner = readComposition(
                platform::parseJson(
                    R"({"version": "1.1.2", "exemplars": {"a": {"t": "text", "text": "a"}}, "frames": [{"c": [{"e": "a"}]}, {}]})"),
                {});
            const CompositionParts parts{&kitElement, [](const std::string&) { return inner; }};
            play(scene, readComposition(json, parts));
        }
    } catch (const platform::ThrowError& error) {
        refusal = error.what();
    }
    platform::Log::redirect(former);
    return refusal;
}
