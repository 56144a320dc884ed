/*
 * Turns glyph pictures of the font library into bitmap fonts for texts. One converter rasterizes a
 * glyph item; the next makes a texture of that raster and hands it to the proxy, which files it by
 * font name. The first glyph creates the font and requests its metrics, and the two may arrive in
 * either order. Once the metrics are there and the letters they list have textures, the font
 * registers itself and the proxy announces it and ends the progress waiting for it.
 */
#include "tarvex/extensions/bitmapFonts/bitmap_fonts.h"

#include <charconv>

#include "platform/scene/renderer.h"
#include "tarvex/framework/common/raster/rasterization_proxy.h"
#include "tarvex/framework/common/raster/vector_item.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/render/conversion/textures_building_proxy.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/sample.h"

namespace tarvex {

using platform::make;
using platform::Ref;
using platform::Value;

namespace {

/// 0 for a text that is no whole number.
int wholeNumber(std::string_view text) {
    int number = 0;
    // The number must reach the end of the text: "42" gives 42, while "42a", an empty text and a
    // number too big for int give 0.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? number : 0;
}

/// "Title_42" is of size 42.
int sizeOf(const std::string& fontName) {
    const std::size_t last = fontName.rfind('_');
    // In "Title_42" the last underscore is at 5, so "42" is read. A name without an underscore has
    // size 0.
    return last == fontName.npos ? 0 : wholeNumber(std::string_view(fontName).substr(last + 1));
}

/// Items of the font library, where it is drawn at run time.
class BitmapGlyphConverter final : public BaseConverter {
public:
    bool check(const Object& vector) const override {
        const auto* item = dynamic_cast<const VectorItem*>(&vector);
        return item && BitmapGlyphRaster::forItem(item->name());
    }
    Ref<BaseConversionResult> generateSubObject() const override { return make<BitmapGlyphRaster>(); }
    void convert(BaseConversionResult* job, Object& target) override {
        const auto& item = static_cast<const VectorItem&>(target);
        // The same forItem call let the item through in check, so name is not null here.
        const auto name = BitmapGlyphRaster::forItem(item.name());
        auto& glyph = static_cast<BitmapGlyphRaster&>(*job);
        glyph.fontName = name->fontName;
        glyph.id = name->id;
        glyph.image = rasterize(item)->image;
        job->setProgress(1);
        job->completeConvertation();
    }
};

class TextureGlyphConverter final : public TextureConverter<BitmapGlyphRaster> {
public:
    explicit TextureGlyphConverter(BitmapFontsProxy& fonts) : fonts_(&fonts) {}

private:
    Ref<ViewDefinition> build(BitmapGlyphRaster& glyph, const RasterToTextureVO& request,
                              TexturesProxy& textures) override {
        const auto texture =
            textures.addBitmap(glyph.image, request.objectName, request.groupName, glyph.bounds);
        // Once a definition stands under this name it is returned as it is, and the font is not
        // told of the glyph again.
        if (Ref<ViewDefinition> present = textures.getDefinition(request.objectName, request.groupName))
            return present;
        const auto definition = make<ImageDefinition>();
        definition->setConfig(texture);
        textures.addDefinition(definition, request.objectName, request.groupName);
        if (fonts_) fonts_->addGlyph(glyph.fontName, texture, glyph.id);
        return definition;
    }

    const platform::Weak<BitmapFontsProxy> fonts_;
};

}  // namespace

BmpFont::BmpFont(const std::string& fontName, BitmapFontsProxy& service, int fontSize)
    : BitmapFont(fontName, fontSize), service_(&service) {}

void BmpFont::addGlyph(int id, const Ref<TextureConfig>& texture) {
    std::unique_ptr<Glyph>& glyph = glyphs_[id];
    if (!glyph) glyph = std::make_unique<Glyph>(*this, id);
    // include reads the texture through the glyph's config, so follow has to come first.
    glyph->follow(texture);
    include(id);
}

void BmpFont::addFontConfig(const platform::Body& answer) {
    metrics_ = loadedData(answer);
    if (!metrics_.isObject()) {
        platform::Log::warning("Конфигурация шрифта \"" + name() + "\" отсутсвует!");
        return;
    }
    for (const auto& [key, metrics] : metrics_.fields()) {
        // Keys that are no number, such as "xOffset", give 0 and are left out. The ids must all be
        // waiting before the loop below: with 65 and 66 listed and 65 at hand, 66 keeps the font
        // from being declared ready too early.
        if (const int id = wholeNumber(key)) waiting_.insert(id);
    }
    setOffsetX(metrics_.number("xOffset"));
    setOffsetY(metrics_.number("yOffset"));
    // Takes up the glyphs that came before the metrics, which include had passed over until now.
    for (const auto& [id, glyph] : glyphs_) include(id);
}

void BmpFont::include(int id) {
    if (!metrics_.isObject()) return;
    const Value& metrics = metrics_[std::to_string(id)];
    if (!metrics.isObject()) return;  // a letter without a place in the font
    const Ref<platform::Texture>& texture = glyphs_[id]->config()->texture();
    addChar(static_cast<char32_t>(id),
            {texture, metrics.number("xfs"), metrics.number("yfs"), metrics.number("xdv")});
    if (texture) {
        waiting_.erase(id);
    } else {
        // A letter that lost its texture waits again, so isReady is false until it is rebuilt,
        // though the font stays registered.
        waiting_.insert(id);
    }
    if (!isReady()) return;
    // Registration happens once, but the service is told after every include that leaves the font
    // ready.
    if (!std::exchange(registered_, true)) registerFont(this);
    if (service_) service_->fontReady(*this);
}

void BitmapFontsProxy::onRegister() {
    model().get<RasterizationProxy>()->addConverter(make<BitmapGlyphConverter>(), 0);
    model().get<TexturesBuildingProxy>()->addConverter(make<TextureGlyphConverter>(*this));
}

void BitmapFontsProxy::addGlyph(const std::string& fontName, const Ref<TextureConfig>& texture, int id) {
    Ref<BmpFont>& font = fonts_[fontName];
    if (!font) {
        font = make<BmpFont>(fontName, *this, sizeOf(fontName));
        Sample::requestContent(
            "fonts/" + fontName + ".json",
            {font.get(), [its = font.get()](const Result& result) { its->addFontConfig(result.data()); }});
    }
    font->addGlyph(id, texture);
}

void BitmapFontsProxy::fontReady(const BmpFont& font) {
    if (auto* root = platform::Renderer::currentRoot())
        root->dispatch(RenderEvents::FONT_COMPLETE, true, font.name());
    // extract takes the entry out before ending it, so a later report for the same font finds
    // nothing to end twice.
    if (const auto waiting = waiting_.extract(font.name())) waiting.mapped()->finishProcess();
}

void BitmapFontsProxy::addFontReadyProgress(const std::string& fontName, const Ref<Progress>& progress) {
    const auto font = fonts_.find(fontName);
    if (font != fonts_.end() && font->second->isReady()) return progress->finishProcess();
    Ref<Progress>& waiting = waiting_[fontName];
    // Callers that wait for the same font share one progress, and the font need not exist yet.
    if (!waiting) waiting = Progress::get();
    progress->concat(waiting);
}

}  // namespace tarvex
