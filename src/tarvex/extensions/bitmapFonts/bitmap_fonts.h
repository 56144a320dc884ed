#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>

#include "platform/core/value.h"
#include "platform/facade/facade.h"
#include "platform/scene/text.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/views/texture_config.h"

namespace tarvex {

class BitmapFontsProxy;

/// A font put together from glyph pictures ("fonts$Title_42$id_65") and a file of metrics
/// ("fonts/Title_42.json"). Texts can use it as soon as every letter that the metrics list has its texture;
/// they go on doing so while textures come and go.
class BmpFont final : public platform::BitmapFont {
public:
    BmpFont(const std::string& fontName, BitmapFontsProxy& service, int fontSize = -1);

    void addGlyph(int id, const platform::Ref<TextureConfig>& texture);
    /// The metrics, or whatever the loader says when there are none.
    void addFontConfig(const platform::Body& answer);
    bool isReady() const { return metrics_.isObject() && waiting_.empty(); }

private:
    /// Follows the texture of one letter.
    class Glyph final : public TextureUser {
    public:
        Glyph(BmpFont& font, int id) : font_(font), id_(id) {}
        using TextureUser::follow;

    private:
        void onTextureBuilt() override { font_.include(id_); }
        BmpFont& font_;
        const int id_;
    };

    void include(int id);

    const platform::Weak<BitmapFontsProxy> service_;
    platform::Value metrics_;
    std::map<int, std::unique_ptr<Glyph>> glyphs_;
    std::set<int> waiting_;
    bool registered_ = false;
};

/// Collects the glyphs of the font library and tells when a font is complete.
class BitmapFontsProxy final : public platform::Proxy {
public:
    /// Both conversion proxies must be there already.
    void onRegister() override;

    /// `progress` ends as soon as the font can be used.
    void addFontReadyProgress(const std::string& fontName, const platform::Ref<Progress>& progress);

    // For the converter of glyphs and for the fonts.
    void addGlyph(const std::string& fontName, const platform::Ref<TextureConfig>& texture, int id);
    void fontReady(const BmpFont& font);

private:
    std::map<std::string, platform::Ref<BmpFont>> fonts_;
    std::map<std::string, platform::Ref<Progress>> waiting_;
};

}  // namespace tarvex
